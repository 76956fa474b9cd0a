/*
 * Keeps bit i at position i % 32 of word i / 32, and handles whole words at once where it can.
 * Searches invert the words when looking for clear bits, so that matches become ones, then count
 * zeros to reach the nearest. GetDABits repeats the upward search, while SetDABits resizes first.
 */
#include "BitArray_Z.h"
#include <bit>

bool BitArray_Z::SetSize(s32 newSize) {
    // Multiples of 32 get a spare word: 64 bits take 3 words.
    s32 nbWords = newSize / 32 + 1;
    if (newSize != 0 && nbWords > words.GetSize() && !words.SetSize(nbWords)) return false;
    size = newSize;
    return true;
}

void BitArray_Z::SetAllBits() {
    for (u32& word : words) word = ~0u;
}

void BitArray_Z::ClearAllBits() {
    for (u32& word : words) word = 0;
}

void BitArray_Z::ClearBitRange(s32 first, s32 last) {
    if (first > last) return;
    s32 firstWord = first >> 5, lastWord = last >> 5;
    u32 below = Mask(first) - 1;                  // the bits to keep in the first word
    // Mask(last + 1) - 1 would be 0 for bit 31, hence the OR. With last = 7, ~(128 | 127) keeps
    // bits 8 to 31.
    u32 above = ~(Mask(last) | (Mask(last) - 1)); // the bits to keep in the last word
    if (firstWord == lastWord) {
        words[firstWord] &= below | above;
        return;
    }
    words[firstWord] &= below;
    for (s32 i = firstWord + 1; i < lastWord; ++i) words[i] = 0;
    words[lastWord] &= above;
}

s32 BitArray_Z::FindFirstBit(bool value, s32 start) const {
    if (start >= size) return -1;
    u32 flip = value ? 0 : ~0u;
    u32 candidates = (words[start >> 5] ^ flip) & ~(Mask(start) - 1);
    for (s32 word = start >> 5;; candidates = words[word] ^ flip) {
        if (candidates) {
            s32 found = word * 32 + std::countr_zero(candidates);
            // The last word can hold matches beyond the size. This one is the lowest, so no valid
            // match remains.
            return found < size ? found : -1;
        }
        if (++word * 32 >= size) return -1;
    }
}

s32 BitArray_Z::FindLastBit(bool value, s32 start) const {
    if (start < 0 || size == 0) return -1;
    if (start >= size) start = size - 1;
    u32 flip = value ? 0 : ~0u;
    // Bits above `start` are dropped here, so the result needs no check against the size.
    u32 candidates = (words[start >> 5] ^ flip) & (Mask(start) | (Mask(start) - 1));
    for (s32 word = start >> 5;; candidates = words[word] ^ flip) {
        if (candidates) return word * 32 + 31 - std::countl_zero(candidates);
        if (--word < 0) return -1;
    }
}

s32 BitArray_Z::GetDABits(DynArray_Z<s32>& out, bool value) const {
    out.Empty();
    for (s32 i = FindFirstBit(value, 0); i >= 0; i = FindFirstBit(value, i + 1)) out.Add(i);
    return out.GetSize();
}

void BitArray_Z::SetDABits(const DynArray_Z<s32>& list, s32 newSize, bool clear) {
    if (!SetSize(newSize)) return;
    if (clear) ClearAllBits();
    for (s32 i : list) SetBit(i);
}

void BitArray_Z::Flush() {
    words.Flush();
    size = 0;
}
