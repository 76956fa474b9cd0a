/// Keeps the vertices of the patches that were drawn in the last frames. All patches with the same number of cells
/// share a display list.
#pragma once

#include "BnkCacheEntryFrame_Z.h"
#include "DisplayList_Z.h"
#include "RenderStates_Z.h"
#include "StreamList_Z.h"

/// A patch cut into cells: its vertices, row by row, and the call that draws them.
class SurfaceCacheGCEntry_Z final : public StreamList_Z, public BaseDisplayList_Z {
public:
    struct Vertex {
        Vec3f position;
        f32 restHeight; ///< the height when there are no waves
        GXColor color;
        s8 normal[4]; ///< 63 for a length of 1; the last is unused
        PackedCoordinates coordinates[2];
    };
    static_assert(sizeof(Vertex) == 32);

    void SetStream() override;
    void SetVtxDesc() override;
    void Call() override;

    s32 GetLevel() const { return level; }
    std::span<Vertex> GetVertices() { return {vertices.begin(), vertices.end()}; }
    /// Marks the vertices as changing from draw to draw.
    void SetMoving() { moving = true; }

private:
    friend class SurfaceCache_Z;

    s32 level = 0; ///< cells along each side
    DynArray_Z<Vertex> vertices;
    const DisplayList_Z* list = nullptr;
    bool moving = false;
    KeptVertices kept;
};

class SurfaceCache_Z : public HeapObject_Z {
    using Entries = BnkCacheEntryFrame_Z<SurfaceCacheGCEntry_Z, 128>;

public:
    static constexpr s32 CoarseLevel = 3, WaterLevel = 8;
    static constexpr u16 NoEntry = Entries::NoEntry;

    /// Builds the display lists. Call it before the first GetEntry.
    void Reset();
    /// Call it once a frame. The third call after an entry's last use frees it.
    void Update();

    /// Finds the entry that `id` names. If that is NoEntry, makes a new entry for a patch with `level` cells along each
    /// side, and answers true: the caller has to fill it. `entry` is null when there is no room.
    bool GetEntry(u16& id, s32 level, SurfaceCacheGCEntry_Z*& entry);
    void FreeEntry(u16 id) { entries.Free(id); }
    CacheState_Z GetState() const;

private:
    static void BuildDisplayList(DisplayList_Z& list, s32 level);

    DisplayList_Z coarseList, waterList;
    Entries entries;
    s32 peak = 0; ///< the most entries in use so far; kept here because `entries` forgets it when it frees a bank
};
