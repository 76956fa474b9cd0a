/// Open addressing with linear probing in a power-of-two number of slots, at most half full after a rebuild.
/// An entry type gives its 32-bit key by `HashBase()`. Storage is taken at the first insertion.
#pragma once

#include "DynArray_Z.h"

template <class Entry>
class HashTableBase_Z {
public:
    using Relocatable_Z = void;

    s32 GetCount() const { return count; }
    s32 GetSlots() const { return slots.GetSize(); }

    /// False when an entry with the same key is already stored (it stays), or the heap is full.
    bool Insert(const Entry& entry) {
        if (slots.IsEmpty() && !Resize(16)) return false;
        s32 target = -1;
        for (u32 at = entry.HashBase() & Mask();; at = (at + 1) & Mask()) {
            Slot& slot = slots[s32(at)];
            if (slot.state == Used && slot.entry.HashBase() == entry.HashBase()) return false;
            if (slot.state == Removed && target < 0) target = s32(at);
            if (slot.state != Never) continue;
            if (target < 0) {
                target = s32(at);
                --neverUsed;
            }
            break;
        }
        slots[target] = {entry, Used};
        ++count;
        if (neverUsed < slots.GetSize() / 4) Resize(count);
        return true;
    }
    /// The entry with this key, or null. The pointer holds until the next insertion.
    const Entry* Find(u32 key) const {
        s32 at = FindSlot(key);
        return at < 0 ? nullptr : &slots[at].entry;
    }
    Entry* Find(u32 key) {
        s32 at = FindSlot(key);
        return at < 0 ? nullptr : &slots[at].entry;
    }
    bool Remove(u32 key) {
        s32 at = FindSlot(key);
        if (at < 0) return false;
        slots[at].state = Removed;
        --count;
        return true;
    }
    /// Calls `visit(entry)` for every entry, in slot order.
    template <class Visit>
    void ForEach(Visit visit) {
        for (Slot& slot : slots)
            if (slot.state == Used) visit(slot.entry);
    }

    /// Rebuilds with twice the next power of two of `wanted` slots; forgets removed entries.
    bool Resize(s32 wanted) {
        s32 size = 2;
        while (size < 2 * wanted) size *= 2;
        DynArray_Z<Slot> old;
        old.Swap(slots);
        if (!slots.SetSize(size)) {
            slots.Swap(old);
            return false;
        }
        for (Slot& slot : slots) slot.state = Never;
        count = 0;
        neverUsed = size;
        for (const Slot& slot : old)
            if (slot.state == Used) Insert(slot.entry);
        return true;
    }
    void Minimize() {
        if (!slots.IsEmpty()) Resize(count);
    }
    void Flush() {
        slots.Flush();
        count = neverUsed = 0;
    }

private:
    enum State : u8 { Never, Used, Removed };
    struct Slot {
        using Relocatable_Z = void;
        Entry entry;
        State state;
    };

    u32 Mask() const { return u32(slots.GetSize()) - 1; }
    s32 FindSlot(u32 key) const {
        if (count == 0) return -1;
        for (u32 at = key & Mask();; at = (at + 1) & Mask()) {
            const Slot& slot = slots[s32(at)];
            if (slot.state == Never) return -1;
            if (slot.state == Used && slot.entry.HashBase() == key) return s32(at);
        }
    }

    DynArray_Z<Slot> slots;
    s32 count = 0;
    s32 neverUsed = 0;
};

/// Name id to number: a table index, another name id or a raw handle.
struct S32Hash_Z {
    u32 key = 0;
    s32 value = 0;
    u32 HashBase() const { return key; }
};
