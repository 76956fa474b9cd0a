/// The table behind all handles. It finds the object of a handle, and deletes objects that are no longer needed.
/// A handle to a deleted object gives null. Its record is reused under a new key, until it has had all 255 keys.
/// The garbage collection marks the objects that can be reached from a fixed list of roots, and deletes those that
/// aren't marked. It never runs while the agents are being updated. While the manipulators are being updated, it can
/// only run in the group of the scripts (GroupScript), since a line of a script may ask for it.
#pragma once

#include "BaseObject_Z.h"
#include "HashTable_Z.h"

class HandleStream_Z;
struct DrawInfo_Z;

class HandleManager_Z : public HeapObject_Z {
public:
    HandleManager_Z();
    virtual ~HandleManager_Z();

    /// Adds a new object, which belongs to the table from now on, and runs its Init. Null when the object is null, or
    /// when the table (262,143 records) or the heap is full; the object is deleted then.
    BaseObject_ZHdl CreateNewHandle(BaseObject_Z* object, const Name_Z& name, s16 classId, u8 flags);
    /// Deletes the object and frees its record. In the game, only the collection calls it. With a stale handle, it does
    /// nothing.
    virtual void DeleteHandle(const BaseObject_ZHdl& handle);
    /// Renames the record. A resource keeps its old name in the resource index.
    virtual void ChangeHandleName(const BaseObject_ZHdl& handle, const Name_Z& name);
    /// The record's name; no name when the handle is stale.
    Name_Z GetHandleName(const BaseObject_ZHdl& handle) const;

    /// Record index of a loaded resource, or -1.
    s32 IsResourceRef(const Name_Z& name) const;
    /// The handle of a record.
    BaseObject_ZHdl HandleAt(s32 index) const;
    const HandleRec_Z* RecordOf(const BaseObject_ZHdl& handle) const; ///< null when stale
    HandleRec_Z* RecordOf(const BaseObject_ZHdl& handle);
    s32 GetNbRecords() const { return HandleRecDA.GetSize(); }
    s32 GetNbLive() const { return HandleRecDA.GetSize() - nbFree - nbUsedUp; }

    // Marking. Objects override BaseObject_Z::MarkHandles; managers mark what they hold with these.
    virtual void ClearMark();
    /// Marks only the record. True when it wasn't marked yet.
    bool MarkHandle(const BaseObject_ZHdl& handle);
    /// Marks the object and everything that it keeps alive, unless it is marked already.
    void MarkHandles(const BaseObject_ZHdl& handle);
    s8 IsMarked(const BaseObject_ZHdl& handle) const;
    static constexpr s32 NbMarkRoots = 12;
    /// Marks the root with the number `step`, or all roots if `step` is negative. Answers the next step; -1 when there
    /// is no root with that number.
    virtual s32 MarkRoots(s32 step);

    /// Deletes all unreachable objects at once; answers how many. While collections are forbidden, it deletes nothing,
    /// and the collection runs when they are allowed again. It also does nothing during a collection that is spread
    /// over several frames.
    virtual s32 CheckHandles();
    /// Starts a collection that is spread over several frames. False while queued console lines have to wait, for
    /// example for a load or a cutscene: the collection then doesn't start.
    bool AsynchCheckHandles();
    // Such a collection can be stopped early. What it has deleted stays deleted.
    bool IsAsynchChecking() const { return asynchCheck; }
    void StopAsynchCheck() { asynchCheck = false; }
    /// Answers whether collections were forbidden before.
    bool ForbidCheckHandles(bool forbid);
    bool IsAsynchDelHandle(const BaseObject_ZHdl&) const { return false; }
    /// Whether CheckHandles has run since the last call of this function.
    bool TakeCheckDone();

    virtual void Update(f32 dt);
    virtual void Draw(DrawInfo_Z& info);
    /// Frees memory that the managers can do without.
    virtual void Minimize();

    /// The secondary archive; null before the first one is opened.
    HandleStream_Z* GetHandleStream() const { return HandleStream; }

    // Data that is kept in auxiliary RAM.
    /// The record's object. Loads its data into main memory, unless it is there; null when there is no room for it.
    BaseObject_Z* GetPtrXRam(HandleRec_Z& record);
    /// If the object has any of these `flags` (HandleFlag), clears them and removes the object's data from main memory;
    /// the data stays in auxiliary RAM. Otherwise, does nothing and answers false.
    bool RemovedXRamResource(const BaseObject_ZHdl& handle, u8 flags);

protected:
    DynArray_Z<HandleRec_Z> HandleRecDA;
    HandleStream_Z* HandleStream = nullptr; ///< the secondary archive; created when one is first opened

private:
    bool ExpandSize();
    void AddResourceRef(const HandleRec_Z& record, const BaseObject_ZHdl& handle);
    void RemoveResourceRef(const HandleRec_Z& record, const BaseObject_ZHdl& handle);
    bool IsGarbage(s32 index) const { return HandleRecDA[index].ObjPtr && HandleRecDA[index].Mark == 0; }
    s32 DeleteUnmarked(bool first);
    void UpdateAsynchCheck(f32 dt);
    void MarkFromNewObjects();
    void Sweep(f32 budget);

    /// A stack with room for every record, so that a deletion never needs memory.
    DynArray_Z<s32> freeIndices;
    s32 nbFree = 0;
    s32 nbUsedUp = 0; ///< records that have had all keys
    HashTableBase_Z<S32Hash_Z> resourceIndex;
    bool checkDone = false;
    bool asynchCheck = false;
    bool checkForbidden = false;
    bool checkRequested = false;
    s32 sweepIndex = -1; ///< below 0: not deleting
    s32 markStep = 0;
    s32 markDepth = 0; ///< how deeply the calls to MarkHandles are nested
    bool anyPostponed = false;
};
