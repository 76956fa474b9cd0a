/// Reads a secondary archive, which stays open so that data can be loaded from it later.
/// The first load creates all resources of the archive. Classes with ClassFlag::DataDeferrable can leave their data in
/// the archive until Queue asks for it. Scripts and queued console lines wait until the first load has ended.
/// A group is the part of the archive that contains one resource. It is read as a whole.
#pragma once

#include "BigFileRsc_Z.h"
#include "GCStream_Z.h"
#include "String_Z.h"

struct DrawInfo_Z;

class HandleStream_Z : public HeapObject_Z {
public:
    ~HandleStream_Z() { Close(); }

    void Open(const char* newPath);
    void Close();
    void Update(f32 dt);
    /// Asks for a group. Groups with a smaller priority are read first, those with the same priority in the order of
    /// the requests. `withDependencies`: also asks for the groups that it needs, unless their data is loaded.
    void Queue(s32 group, f32 priority, bool withDependencies);
    s32 GetNbQueued() const { return orders.GetSize(); }
    void MarkHandles() const { loaded.MarkHandles(); }
    /// Draws a map of the archive: its groups, and below them the last ones that were read.
    void Draw(DrawInfo_Z& info) const;

private:
    enum class State : u8 { Closed, Open, ReadHeader, CheckHeader, TakeTable, Load, Passes, Serve };
    struct Group {
        Name_Z resource;
        s32 dependencies; ///< index in `words`, -1 for none
        u32 first;        ///< sector, counted from the first data sector
        u32 end;
    };
    struct RscOrder_Z {
        f32 priority;
        /// The number of the call to Queue. Groups that the same call has asked for are read in the order in which they
        /// are on the disc.
        u32 request;
        s32 group;
    };
    struct ReadBuffer {
        u8* memory = nullptr;
        u32 size = 0;
        s32 group = -1; ///< the group that is being read into the buffer, or -1
    };

    void CheckHeader();
    void TakeTable();
    void QueueRsc(const RscOrder_Z& order);
    /// Starts the next read, then loads what the last one has read. False when nothing is left to do.
    bool ReadAndLoad();
    void Read(ReadBuffer& into);
    void LoadGroup(ReadBuffer& from, u32 size);
    void Fail(const char* why);

    State state = State::Closed;
    u32 nbTries = 0;
    String_Z<256> path;
    GCStream_Z stream;
    LoadedResources_Z loaded;
    DynArray_Z<Group> groups;
    DynArray_Z<s32> words; ///< the dependency lists: for each its length, then group numbers
    u32 firstDataSector = 0;
    u32 endSector = 0;

    DynArray_Z<RscOrder_Z> orders; ///< the first is read next
    u32 nbRequests = 0;
    ReadBuffer buffers[2]; ///< used in turn
    u32 current = 0;
    u8 header[BigFileSector];
    static constexpr s32 HistorySize = 10;
    DynArray_Z<s32, HistorySize> history; ///< groups of the last reads
};
