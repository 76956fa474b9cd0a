/*
 * Draws a surface patch by patch, from vertices that are computed when a patch first passes the
 * visibility tests and are then reused through its id in `cacheIds`. Draw sets up matrix, lights
 * and material, Fetch gets the entry and fills it if it is new, and Submit either draws it at once
 * or defers it. Water patches use a finer grid, and their heights are refreshed at each fetch.
 * Load must have sized the ids before Draw, which visits one patch for each id.
 */
#include "SurfaceGC_Z.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "Omni_Z.h"
#include "SurfaceCache_Z.h"
#include "SystemDatas_Z.h"
#include "WaterHeightMap_Z.h"
#include <algorithm>

// ---- Lifecycle

void SurfaceGC_Z::Load(DataReader_Z& in) {
    Surface_Z::Load(in);
    if (!cacheIds.SetSize(patches.GetSize())) in.FailForRoom();
    std::ranges::fill(cacheIds, SurfaceCache_Z::NoEntry);
}

void SurfaceGC_Z::Clean() {
    // The ids have to go back to the cache while the list of them still exists. It is flushed
    // afterwards, so the destructor's second call finds nothing to free.
    FreeCacheEntries();
    Surface_Z::Clean();
}

void SurfaceGC_Z::FreeCacheEntries() {
    for (u16 id : cacheIds)
        if (id != SurfaceCache_Z::NoEntry) gData.SurfaceCache->FreeEntry(id);
    cacheIds.Flush();
}

// ---- Vertices

/// Interpolates between the values at the four corners of a patch. `u` and `v` go from 0 to 1.
template <class T>
static T Blend(const DynArray_Z<T>& values, const u16 (&corners)[4], f32 u, f32 v) {
    const auto between = [](const T& from, const T& to, f32 part) { return from + (to - from) * part; };
    // The corners run around the patch: 0 and 1 lie on the edge v = 0, 3 and 2 on the edge v = 1.
    // So u = 1, v = 1 gives corner 2, and u = 0, v = 1 gives corner 3.
    return between(between(values[corners[0]], values[corners[1]], u),
                   between(values[corners[3]], values[corners[2]], u), v);
}

void SurfaceGC_Z::FillCache(SurfaceCacheGCEntry_Z& entry, const Patch& patch) const {
    constexpr f32 UnitNormal = 63;
    const s32 level = entry.GetLevel();
    QuadCtrlPoint_Z net;
    GetQuadPatchCtrlPoint(patch, net);
    SurfaceCacheGCEntry_Z::Vertex* next = entry.GetVertices().data();
    // Positions come from the curved control net, while normals, colors and coordinates are
    // blended from the corners. `next` simply advances, so the points must arrive row by row, the
    // order in which the shared strip numbers them: at level 3, row 1, column 2 is vertex 6.
    net.ForGrid(level, level, [&](s32 row, s32 column, const Vec3f& point) {
        const f32 u = f32(column) / f32(level), v = f32(row) / f32(level);
        const Vec3f normal = Blend(normals, patch.Normals, u, v) * UnitNormal;
        *next = {.position = point,
                 .restHeight = point.y,
                 .color = ToGXColor(Color(Blend(colors, patch.Colors, u, v))),
                 .normal = {TruncToS8(normal.x), TruncToS8(normal.y), TruncToS8(normal.z)},
                 .coordinates = {}};
        for (s32 set = 0; set < 2; ++set)
            next->coordinates[set] = PackCoordinates(Blend(coordinates, patch.Coordinates[set], u, v));
        ++next;
    });
}

void SurfaceGC_Z::UpdateCacheWater(SurfaceCacheGCEntry_Z& entry, const Material_Z& material) {
    using Wave = WaterHeightMap_Z::Vertex;
    const auto* map = static_cast<const WaterHeightMap_Z*>(material.GetUser());
    VertexBuffer_Z* buffer = map ? map->GetVertexBuffer() : nullptr;
    const u32 size = u32(entry.GetVertices().size() * sizeof(Wave));
    const auto* wave = buffer ? static_cast<const Wave*>(buffer->Lock(0, size)) : nullptr;
    // Without a wave map or a locked buffer, the water keeps the heights it had.
    if (!wave) return;
    // Waves are added to the rest height, not to the last position, so they don't pile up: with a
    // rest height of 2, waves of 0.5 and then 0.25 give 2.5 and then 2.25.
    for (SurfaceCacheGCEntry_Z::Vertex& vertex : entry.GetVertices())
        vertex.position.y = vertex.restHeight + wave++->height;
    buffer->Unlock();
    entry.SetMoving();
}

SurfaceCacheGCEntry_Z* SurfaceGC_Z::Fetch(s32 patch, const Material_Z& material) {
    const bool isWater = material.GetCode() == MaterialCode::Water;
    const s32 level = isWater ? SurfaceCache_Z::WaterLevel : SurfaceCache_Z::CoarseLevel;
    SurfaceCacheGCEntry_Z* entry;
    // GetEntry answers true only for a new entry. The fill has to precede the water update, which
    // needs the rest heights.
    if (gData.SurfaceCache->GetEntry(cacheIds[patch], level, entry)) FillCache(*entry, patches[patch]);
    if (entry && isWater) UpdateCacheWater(*entry, material);
    return entry;
}

// ---- Drawing

bool SurfaceGC_Z::IsOccluded(const DrawInfo_Z& info, const Patch& patch) const {
    const BitArray_Z* hidden = info.occludedZones;
    // One visible zone is enough to keep the patch: if it lies in zones 2 and 5, both must be
    // hidden. A patch without a zone list, or with a zone beyond the bits, counts as visible.
    return hidden && patch.ZoneList != 0 && std::ranges::all_of(GetList(patch.ZoneList), [&](u16 zone) {
               return zone < hidden->GetSize() && hidden->GetBit(zone);
           });
}

/// Whether the patch can be seen. `clip`: its bounds in camera space.
static bool IsInView(const DrawInfo_Z& info, const Patch& patch, ClipSphere_Z& clip) {
    if (info.clip.flags == 0) {
        // No test is needed here, but Draw still takes the sort depth from this sphere.
        clip.sphere = info.localToCamera * patch.Sphere;
        return true;
    }
    const Frustrum_Z& frustrum = info.camera->GetFrustrum();
    const f32 scale = info.node->GetWorldScale();
    if (!SphereVsFrustrum(frustrum, info.localToCamera, patch.Sphere, clip, scale)) return false;
    // The box is tested only if the sphere test left a near or side flag; otherwise the sphere's
    // answer stands.
    return !(clip.flags & (ClipFlag::Near | ClipFlag::Side)) ||
           BoxVsFrustrumAndFlags(frustrum, info.localToCamera, patch.Box, clip.flags, scale);
}

static void LightPatch(GCRenderer_Z& renderer, DrawInfo_Z& info, const Patch& patch) {
    // A point or spot light needs one of these flags (ObjectFlag) to shine on patches.
    constexpr u32 LightsOfPatches = 0x1F00000;
    Omni_Z::SubOmnis(patch.Sphere, patch.Box, info, LightsOfPatches, 0);
    renderer.SetOmnis(info);
    renderer.SetRenderContext(RenderContext::LitPatch);
}

static void Submit(GCRenderer_Z& renderer, SurfaceCacheGCEntry_Z& entry, const Material_Z& material, f32 depth) {
    const u32 flags = material.GetRdrFlag();
    if (material.GetCode() == MaterialCode::Solid) {
        renderer.PushOrder(depth);
        renderer.SetRenderBlendOp(RenderFlag::AlphaTest);
        renderer.PushDo(DrawGroup::SolidMesh);
        renderer.PushDs(OpaqueStateOf(flags) | DrawStateFlag::NoAlphaTest);
        // The entry is both the vertex streams and the list. It is passed by pointer and must
        // outlive the deferred draw.
        renderer.PushADraw(&entry, &entry, RenderContext::LitPatchSolid);
    } else if (flags & RenderFlag::Blend) {
        renderer.PushOrder(depth);
        renderer.PushDo(TransparentGroupOf(flags));
        renderer.PushDs(TransparentState);
        renderer.PushADraw(&entry, &entry);
    } else {
        entry.SetVtxDesc();
        entry.SetStream();
        entry.Call();
    }
}

void SurfaceGC_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {
    if (!info.node) return;
    GCRenderer_Z& renderer = GetGCRenderer();
    // The patch cones are in the surface's own space, so the eye is brought there once instead of
    // turning each cone.
    const Vec4f eye = info.node->GetInverseWorldMatrix() * info.cameraPosition;
    info.chosenOmnis.Empty();
    renderer.SetLocal2Cam(info.localToCamera);
    renderer.SetLights(info, data ? data->GetDfltColor() : Color(1, 1, 1, 1));
    const bool hasOmnis = Omni_Z::SetOmnis(GetBox(), info, true) > 0;
    renderer.SetRenderContext(RenderContext::LitPatch);

    const Material_Z* bound = nullptr;
    for (s32 i = 0; i < cacheIds.GetSize(); ++i) {
        const Patch& patch = patches[i];
        ClipSphere_Z clip;
        if (!patch.IsQuad() || IsOccluded(info, patch) || !IsInView(info, patch, clip) || patch.Cone.IsCulled(eye))
            continue;

        Material_Z* material = patch.Material.Get();
        if (!material) material = gData.SystemDatas->GetDefaultMaterial().Get();
        if (!material || material->HasRenderFlag(RenderFlag::NotDrawn)) continue;
        // Binds only on a change from the last patch that got this far: materials A, A, B, A take
        // three binds.
        if (material != std::exchange(bound, material)) renderer.SetMaterial(material, GXChannelID::Lit);
        if (hasOmnis) LightPatch(renderer, info, patch);

        if (SurfaceCacheGCEntry_Z* entry = Fetch(i, *material))
            Submit(renderer, *entry, *material, SortDepth(clip.sphere));
    }
}
