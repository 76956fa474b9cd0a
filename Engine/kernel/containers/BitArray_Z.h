/// A set of bits that can grow. The value of new bits is undefined until the owner sets or clears them.
#pragma once

#include "DynArray_Z.h"

class BitArray_Z {
public:
    using Relocatable_Z = void;

    constexpr BitArray_Z() = default;
    explicit BitArray_Z(s32 size) { SetSize(size); }

    /// Gets more memory when needed, but never gives any back. False when the heap is full; the size then stays as it
    /// was.
    bool SetSize(s32 size);
    s32 GetSize() const { return size; }

    void SetBit(s32 i) { words[i >> 5] |= Mask(i); }
    void ClearBit(s32 i) { words[i >> 5] &= ~Mask(i); }
    /// Not 0 when the bit is set. (It is the bit's mask within its word.)
    u32 GetBit(s32 i) const { return words[i >> 5] & Mask(i); }

    void SetAllBits();
    void ClearAllBits();
    /// Clears the bits from `first` to `last`, both included.
    void ClearBitRange(s32 first, s32 last);

    /// Lowest index from `start` up whose bit equals `value`, or -1.
    s32 FindFirstBit(bool value, s32 start = 0) const;
    /// Highest index from `start` down whose bit equals `value`, or -1.
    s32 FindLastBit(bool value, s32 start) const;

    /// Lists the indices of all bits that equal `value`, in increasing order. Answers how many there are.
    s32 GetDABits(DynArray_Z<s32>& out, bool value) const;
    /// Changes the size and sets the listed bits. `clear`: clears all others.
    void SetDABits(const DynArray_Z<s32>& list, s32 size, bool clear);

    void Minimize() { words.Minimize(); }
    void Flush();

private:
    static constexpr u32 Mask(s32 i) { return 1u << (u32(i) & 31); }

    DynArray_Z<u32> words;
    s32 size = 0;
};
