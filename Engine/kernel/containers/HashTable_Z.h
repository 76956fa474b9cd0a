/// A hash table with open addressing and linear probing. Its number of slots is a power of two, and at most half of
/// them are full after a rebuild.
/// An entry must be plain data, with a function `HashBase()` that gives its 32-bit key. The first insertion allocates
/// the storage.
#pragma once

#include "DynArray_Z.h"
#include <algorithm>

template <class Entry>
class HashTableBase_Z {
public:
    using Relocatable_Z = void;

    constexpr HashTableBase_Z() = default;
    HashTableBase_Z(HashTableBase_Z&& other) noexcept { Swap(other); }
    HashTableBase_Z& operator=(HashTableBase_Z&& other) noexcept {
        Swap(other);
        return *this;
    }
    ~HashTableBase_Z() { Flush(); }
    void Swap(HashTableBase_Z& other) {
        std::swap(slots, other.slots);
        std::swap(size, other.size);
        std::swap(count, other.count);
        std::swap(neverUsed, other.neverUsed);
    }

    s32 GetCount() const { return count; }
    s32 GetSlots() const { return size; }

    /// False when the heap is full, or when there is an entry with the same key already. That entry stays.
    bool Insert(const Entry& entry) {
        if (size == 0 && !Resize(FirstSize)) return false;
        Slot* target = nullptr;
        for (s32 probe = 0; probe < size; ++probe) {
            Slot& slot = At(entry.HashBase(), probe);
            if (slot.state == Used) {
                if (slot.entry.HashBase() == entry.HashBase()) return false;
                continue;
            }
            if (!target) target = &slot;
            if (slot.state == Never) break;
        }
        if (!target) return false;
        if (target->state == Never) --neverUsed;
        *target = {entry, Used};
        ++count;
        if (neverUsed == 0 || neverUsed < size / 4) Resize(count);
        return true;
    }
    /// The entry with this key, or null. The pointer is valid until the next insertion or rebuild.
    const Entry* Find(u32 key) const {
        const Slot* slot = FindSlot(key);
        return slot ? &slot->entry : nullptr;
    }
    Entry* Find(u32 key) {
        Slot* slot = FindSlot(key);
        return slot ? &slot->entry : nullptr;
    }
    bool Remove(u32 key) {
        Slot* slot = FindSlot(key);
        if (!slot) return false;
        slot->state = Removed;
        --count;
        return true;
    }
    /// Calls `visit(entry)` for every entry, in slot order.
    template <class Visit>
    void ForEach(Visit visit) {
        for (s32 i = 0; i < size; ++i)
            if (slots[i].state == Used) visit(slots[i].entry);
    }

    /// Rebuilds the table, large enough that `wanted` entries fill at most half of it. This also frees the slots of
    /// removed entries. False when the heap is full; the table then stays as it was.
    bool Resize(s32 wanted) {
        u32 newSize = 2;
        while (newSize < 2 * u32(std::max(wanted, count))) newSize *= 2;
        HashTableBase_Z rebuilt;
        rebuilt.slots = static_cast<Slot*>(Z_Alloc(newSize * u32(sizeof(Slot)), "HashTable_Z"));
        if (!rebuilt.slots) return false;
        rebuilt.size = rebuilt.neverUsed = s32(newSize);
        for (u32 i = 0; i < newSize; ++i) rebuilt.slots[i].state = Never;
        ForEach([&rebuilt](const Entry& entry) { rebuilt.Insert(entry); });
        Swap(rebuilt);
        return true;
    }
    void Minimize() {
        if (size > 0) Resize(count);
    }
    void Flush() {
        Z_Free(slots);
        slots = nullptr;
        size = count = neverUsed = 0;
    }

private:
    static_assert(std::is_trivially_copyable_v<Entry>);
    static constexpr s32 FirstSize = 16;
    enum State : u8 { Never, Used, Removed };
    struct Slot {
        Entry entry;
        State state;
    };

    Slot& At(u32 key, s32 probe) const { return slots[(key + u32(probe)) & u32(size - 1)]; }
    Slot* FindSlot(u32 key) const {
        for (s32 probe = 0; probe < size; ++probe) {
            Slot& slot = At(key, probe);
            if (slot.state == Never) return nullptr;
            if (slot.state == Used && slot.entry.HashBase() == key) return &slot;
        }
        return nullptr;
    }

    Slot* slots = nullptr;
    s32 size = 0; ///< a power of two, or 0
    s32 count = 0;
    s32 neverUsed = 0;
};

/// An entry that maps the id of a name to a number, such as a table index or a raw handle.
struct S32Hash_Z {
    u32 key = 0;
    s32 value = 0;
    u32 HashBase() const { return key; }
};
