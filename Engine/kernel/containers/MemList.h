/// A list whose entries have a number, which never changes while the entry is in the list. 0 means no entry. The newest
/// entry comes first.
/// Entries move in memory when the list grows. Don't keep pointers to them across an Add; keep their numbers.
#pragma once

#include "DynArray_Z.h"

template <class T>
class MemList {
public:
    using Relocatable_Z = void;
    static constexpr s32 MaxCapacity = 65530;

    /// Adds an entry and answers its number, or 0 when there is no room. The entry's value isn't reset: it may still be
    /// that of a removed entry. An array in it then keeps its memory, and can be filled again.
    s32 Add() {
        if (!firstFree && !Grow()) return 0;
        const u16 index = firstFree;
        Entry& entry = At(index);
        firstFree = entry.next;
        entry.next = first, entry.previous = 0;
        if (first) At(first).previous = index;
        first = index;
        ++count;
        return index;
    }
    s32 Add(const T& value) {
        const s32 index = Add();
        if (index) At(index).value = value;
        return index;
    }
    void Remove(s32 index) {
        Entry& entry = At(index);
        (entry.previous ? At(entry.previous).next : first) = entry.next;
        if (entry.next) At(entry.next).previous = entry.previous;
        entry.next = firstFree;
        firstFree = u16(index);
        --count;
    }
    /// Removes all entries, but keeps the storage.
    void Empty() {
        while (first) Remove(first);
    }

    s32 GetSize() const { return count; }
    bool IsEmpty() const { return !first; }
    s32 GetFirst() const { return first; }
    s32 GetNext(s32 index) const { return entries[index - 1].next; }
    T& operator[](s32 index) { return At(index).value; }
    const T& operator[](s32 index) const { return entries[index - 1].value; }

    /// An iterator. It doesn't reach entries that are added after it has started.
    template <class List>
    struct Walk {
        List* list;
        s32 index;

        auto& operator*() const { return (*list)[index]; }
        void operator++() { index = list->GetNext(index); }
        bool operator!=(const Walk& other) const { return index != other.index; }
    };
    Walk<MemList> begin() { return {this, first}; }
    Walk<MemList> end() { return {this, 0}; }
    Walk<const MemList> begin() const { return {this, first}; }
    Walk<const MemList> end() const { return {this, 0}; }

private:
    struct Entry {
        using Relocatable_Z = void;
        static_assert(IsRelocatable_Z<T>);
        T value{};
        u16 next = 0, previous = 0;
    };

    Entry& At(s32 index) { return entries[index - 1]; }
    bool Grow() {
        const s32 before = entries.GetSize(), wanted = before * 5 / 4 + 4;
        if (before == MaxCapacity || !entries.SetSize(wanted < MaxCapacity ? wanted : MaxCapacity)) return false;
        for (s32 index = entries.GetSize(); index > before; --index)
            At(index).next = std::exchange(firstFree, u16(index));
        return true;
    }

    DynArray_Z<Entry> entries;
    u16 first = 0, firstFree = 0, count = 0;
};
