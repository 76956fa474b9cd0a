/// An array whose elements never change their index. Removing one leaves a hole, and Add fills the lowest hole first.
#pragma once

#include "BitArray_Z.h"

template <class T, u32 Grow = 32>
class HoleArray_Z {
public:
    using Relocatable_Z = void;

    /// The element's index, or -1 when the heap is full.
    s32 Add(T value = T()) {
        s32 slot = TakeSlot();
        if (slot >= 0) items[slot] = std::move(value);
        return slot;
    }
    /// Removes the element, and resets its slot to `T()`. False when there is no such element.
    bool Remove(s32 index) {
        if (!IsUsed(index)) return false;
        items[index] = T();
        used.ClearBit(index);
        --live;
        return true;
    }
    bool IsUsed(s32 index) const { return u32(index) < u32(used.GetSize()) && used.GetBit(index); }
    T& Get(s32 index) { return items[index]; }
    T& operator[](s32 index) { return items[index]; }
    const T& operator[](s32 index) const { return items[index]; }

    /// Number of slots, holes included.
    s32 GetSize() const { return used.GetSize(); }
    s32 GetLive() const { return live; }
    /// Walks the elements in index order: for (i = FindFirst(); i >= 0; i = FindNext(i)).
    s32 FindFirst() const { return used.FindFirstBit(true, 0); }
    s32 FindNext(s32 index) const { return used.FindFirstBit(true, index + 1); }

    /// Changes the number of slots, and removes the elements that were beyond it. False when the heap is full.
    bool SetReserve(s32 slots) {
        s32 old = used.GetSize();
        for (s32 i = slots; i < old; ++i) Remove(i);
        if (!items.SetSize(slots)) return false;
        if (!used.SetSize(slots)) {
            items.SetSize(old);
            return false;
        }
        used.ClearBitRange(old, slots - 1);
        return true;
    }
    void Minimize() {
        s32 last = used.GetSize() > 0 ? used.FindLastBit(true, used.GetSize() - 1) : -1;
        items.SetSize(last + 1);
        used.SetSize(last + 1);
        items.Minimize();
        used.Minimize();
    }
    void Flush() {
        items.Flush();
        used.Flush();
        live = 0;
    }

private:
    s32 TakeSlot() {
        s32 slot = used.FindFirstBit(false, 0);
        if (slot < 0) {
            slot = items.Add();
            if (slot < 0) return -1;
            if (!used.SetSize(slot + 1)) {
                items.Remove(slot);
                return -1;
            }
        }
        used.SetBit(slot);
        ++live;
        return slot;
    }

    DynArray_Z<T, Grow> items;
    BitArray_Z used;
    s32 live = 0;
};
