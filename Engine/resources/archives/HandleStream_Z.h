/// Reads a secondary archive: every resource is a group of its own that is read by itself. A first pass brings them all
/// in; the data of classes that allow it is left behind and comes when somebody asks for the group.
/// The console waits during the first pass. Afterwards the archive stays open for requests.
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
    /// Asks for a group; smaller priorities are read first, equal ones in the order of asking. With dependencies, the
    /// groups that it needs come along, unless their data is there.
    void Queue(s32 group, f32 priority, bool withDependencies);
    s32 GetNbQueued() const { return orders.GetSize(); }
    void MarkHandles() const { loaded.MarkHandles(); }
    /// A map of the archive: its groups, and below them the last reads.
    void Draw(DrawInfo_Z& info) const;

private:
    enum class State : u8 { Closed, Open, ReadHeader, CheckHeader, TakeTable, Load, Passes, Serve };
    struct Group {
        Name_Z resource;
        s32 dependencies; ///< index in the words, -1 for none
        u32 first;        ///< sector, from the first data sector on
        u32 end;
    };
    struct RscOrder_Z {
        f32 priority;
        u32 request; ///< orders of one request are read in the order of the disc
        s32 group;
    };
    struct ReadBuffer {
        u8* memory = nullptr;
        u32 size = 0;
        s32 group = -1; ///< that is being read into it
    };

    void CheckHeader();
    void TakeTable();
    void QueueRsc(const RscOrder_Z& order);
    /// Starts the next read, then loads what the last one brought. False when nothing is left to do.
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
    DynArray_Z<s32> words; ///< for each list its length, then group numbers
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
