/// A pool of items of the same type that several users share.
///
/// - A user registers an entry for a number of items. The entry gets these items when it is first used. They are
///   called its run.
/// - An entry that hasn't been used for two seconds may lose its run to another. It gets a new run at its next use.
/// - An item is always on exactly one list: the pool's free list, or the used or the free list of an entry.
/// - Items are referred to by index, since their array moves when it grows.
#pragma once

#include "DynArray_Z.h"

/// The bookkeeping, which is the same for items of any type.
class DataManagerBase_Z : public HeapObject_Z {
public:
    using Hdl = s32; ///< of an entry
    static constexpr s16 None = -1;
    static constexpr s32 MaxItems = 32'000;

    struct CList {
        s16 first = None, last = None, count = 0;
    };
    enum class State { HoldsItems, Released, Registered };
    struct Entry {
        State state = State::Released;
        s16 wanted = 0; ///< the number of items that it was registered for
        CList used;     ///< the oldest first
        CList free;
        f32 lastUse = 0;
    };

    explicit DataManagerBase_Z(const char* poolName) : name(poolName) {}
    virtual ~DataManagerBase_Z() = default;

    /// Answers a new entry for `count` items; None when `count` isn't positive or memory runs out.
    Hdl RegisterObject(s16 count);
    void ReleaseObject(Hdl handle);
    /// The entry, which gets a run if it has none; null when it was released or the pool is full. `reallocated` tells
    /// whether the run is new. The pointer is valid until an entry is registered or Minimize runs.
    Entry* UpdateObjectEntry(Hdl handle, bool* reallocated = nullptr);
    /// The entry if it has a run, otherwise null. Unlike UpdateObjectEntry, this never gives it a new run.
    Entry* GetObjectEntry(Hdl handle);

    /// Moves a free item of the entry to the end of its used list and answers it; None when all are in use.
    s16 Take(Entry& entry);
    void Return(Entry& entry, s16 item);
    s16 GetNext(s16 item) const { return links[item].next; }

    /// Advances the clock.
    virtual void Update(f32 dt);
    /// Takes back the runs of idle entries, and removes the unused items at the end of the array.
    virtual void Minimize();

    const char* GetName() const { return name; }
    s32 GetNbItems() const { return links.GetSize(); }
    s32 GetNbFree() const { return free.count; }

protected:
    /// Adds new items to the pool's free list; false when there is no room for them.
    bool Grow(s32 count);
    virtual bool SetNbItems(s32 count) = 0;

private:
    struct Link {
        s16 previous, next;
    };

    bool AllocMem(Entry& entry);
    void FreeMem(Entry& entry, State state);
    void DoObjectsCulling(s32 count);
    /// The entry that has been idle the longest; null when none has been idle for more than `minAge` seconds.
    Entry* GetLRUObjectEntry(f32 minAge);

    CList CreateList(s16 first, s16 count);
    /// Moves all of `tail` to the end of `list`.
    void LinkList(CList& list, CList& tail);
    void Unlink(CList& list, s16 item);
    /// Moves the first item of `from` to the end of `to`.
    s16 MoveFirst(CList& from, CList& to);

    const char* name;
    CList free;
    f32 clock = 0;
    DynArray_Z<Entry, 16> entries;
    DynArray_Z<Link> links; ///< one for each item
};

template <class T>
class DataManager_Z : public DataManagerBase_Z {
public:
    explicit DataManager_Z(const char* poolName) : DataManagerBase_Z(poolName) { Grow(2); }
    T& operator[](s16 item) { return items[item]; }

protected:
    bool SetNbItems(s32 count) final { return items.SetSize(count); }

    DynArray_Z<T> items;
};
