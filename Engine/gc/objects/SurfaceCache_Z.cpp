/*
 * Records one triangle strip for each of the two grid sizes and hands out vertex blocks that the
 * strips are run over. The strips hold only indices, so Reset can build them before there are
 * patches. GetEntry then finds or makes a patch's entry, the caller fills a new one, and drawing
 * binds its vertices before Call runs the strip.
 */
#include "SurfaceCache_Z.h"

void SurfaceCacheGCEntry_Z::SetStream() {
    const Vertex& first = vertices[0];
    const auto bind = [&](GXAttribute attribute, const void* field) {
        bindArray(attribute, field, sizeof(Vertex), u32(vertices.GetSize()));
    };
    bind(GXAttribute::Position, &first.position);
    bind(GXAttribute::Normal, first.normal);
    bind(GXAttribute::Color, &first.color);
    bind(GXAttribute::Texture0, &first.coordinates[0]);
    bind(GXAttribute::Texture1, &first.coordinates[1]);
}

void SurfaceCacheGCEntry_Z::SetVtxDesc() {
    constexpr GXSource Index = GXSource::Index8;
    describeVertex({Index, Index, Index, Index, Index});
}

void SurfaceCacheGCEntry_Z::Call() { callList({list->GetData(), list->GetCurSize()}, moving ? nullptr : &kept); }

void SurfaceCache_Z::Reset() {
    BuildDisplayList(coarseList, CoarseLevel);
    BuildDisplayList(waterList, WaterLevel);
}

/// Records one strip, row by row. Two repeated vertices lead from the end of a row to the start of the next.
void SurfaceCache_Z::BuildDisplayList(DisplayList_Z& list, s32 level) {
    constexpr s32 NbAttributes = 5;
    // A row takes 2 * (level + 1) vertices, and each of the level - 1 joins takes 2 more: 24 + 4 =
    // 28 at level 3, 144 + 14 = 158 at level 8.
    const s32 count = 2 * (level * level + 2 * level - 1);
    if (!list.SetSize(DisplayList_Z::SizeFor(u32(NbAttributes * count)))) return;
    const auto vertex = [&](s32 row, s32 column) {
        for (s32 i = 0; i < NbAttributes; ++i) vertexIndex8(u8(row * (level + 1) + column));
    };
    list.BeginRecord();
    begin(GXPrimitive::TriangleStrip, VertexFormat::Patch, u16(count));
    for (s32 row = 0; row < level; ++row) {
        // At level 3 the first row ends with 7, 3; this adds 3, 8, and the next row starts with 8,
        // 4. The triangles in between have no area, and the even number of extra vertices keeps
        // the winding.
        if (row > 0) vertex(row - 1, level), vertex(row + 1, 0);
        for (s32 column = 0; column <= level; ++column) vertex(row + 1, column), vertex(row, column);
    }
    end();
    list.EndRecord();
}

void SurfaceCache_Z::Update() {
    // Must come before the entries are updated, since that can free a bank and lose its count.
    peak = GetState().peak;
    entries.Update();
}

CacheState_Z SurfaceCache_Z::GetState() const {
    CacheState_Z state = entries.GetState();
    state.peak = Max(state.peak, peak);
    return state;
}

bool SurfaceCache_Z::GetEntry(u16& id, s32 level, SurfaceCacheGCEntry_Z*& entry) {
    if (id != NoEntry) {
        entry = &entries.Use(id);
        return false;
    }
    entry = entries.GetNewData(id);
    if (!entry) return false;
    if (!entry->vertices.SetSize((level + 1) * (level + 1), true)) {
        FreeEntry(id);
        entry = nullptr;
        return false;
    }
    entry->level = level;
    entry->list = level == CoarseLevel ? &coarseList : &waterList;
    // The slot may have served another patch, whose state must not carry over.
    entry->moving = false;
    entry->kept.Release();
    return true;
}
