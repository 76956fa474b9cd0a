/// A pool of equal items that lends them out in runs. Who registers gets an entry; the entry takes its run when it is
/// first used. After two seconds without use it may lose the run to another, and gets an empty one at its next use.
/// An item is always on exactly one list: the pool's, or an entry's used or free one. Items are named by index, since
/// their array moves when it grows.
#pragma once

#include "DynArray_Z.h"

/// The book-keeping, whatever the items are.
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
        s16 wanted = 0; ///< the length of its run
        CList used;     ///< the oldest first
        CList free;
        f32 lastUse = 0;
    };

    explicit DataManagerBase_Z(const char* poolName) : name(poolName) {}
    virtual ~DataManagerBase_Z() = default;

    /// None for a run without items.
    Hdl RegisterObject(s16 count);
    void ReleaseObject(Hdl handle);
    /// The entry with its run; null when it is released or the pool is full. `reallocated`: the run is new. The pointer
    /// lasts until somebody registers.
    Entry* UpdateObjectEntry(Hdl handle, bool* reallocated = nullptr);
    /// The same, but null for an entry that has no run now.
    Entry* GetObjectEntry(Hdl handle);

    /// Moves an item to the end of the used list; None when the run is used up.
    s16 Take(Entry& entry);
    void Return(Entry& entry, s16 item);
    s16 GetNext(s16 item) const { return links[item].next; }

    /// Advances the clock.
    virtual void Update(f32 dt);
    /// Takes back the runs of idle entries and gives up the memory behind the last item that is lent.
    virtual void Minimize();

    const char* GetName() const { return name; }
    s32 GetNbItems() const { return links.GetSize(); }
    s32 GetNbFree() const { return free.count; }

protected:
    /// Adds items to the pool's own list; false when they don't fit.
    bool Grow(s32 count);
    virtual bool SetNbItems(s32 count) = 0;

private:
    struct Link {
        s16 previous, next;
    };

    bool AllocMem(Entry& entry);
    void FreeMem(Entry& entry, State state);
    void DoObjectsCulling(s32 count);
    /// Null when none has been idle for that long.
    Entry* GetLRUObjectEntry(f32 minAge);

    CList CreateList(s16 first, s16 count);
    /// Moves all of `tail` to the end of `list`.
    void LinkList(CList& list, CList& tail);
    void Unlink(CList& list, s16 item);
    /// The first item of `from` goes to the end of `to`.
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
