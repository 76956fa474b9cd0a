/*
 * Draws meshes from display lists and builds the volumes of their shadows. Load reads a list and a
 * material for each part; Draw sets the transform and the lights, and DrawWithMaterials calls the
 * lists at once or queues them. For a shadow, DrawCastingShadow leads through CastShadow, which
 * gets the vertex memory, to DrawVolume, which fills it and queues the draws. Queued draws are
 * given pointers to the streams and lists, which is why these are members and not locals.
 */
#include "MeshGC_Z.h"
#include "AnimationManager_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "Omni_Z.h"
#include "SystemDatas_Z.h"

// ---- Vertices

void MeshStreamList_Z::SetStream() {
    const u32 nbCoordinates = u32(coordinates->GetSize() / PerCoordinate);
    bindArray(GXAttribute::Position, positions->GetArrayPtr(), sizeof(Vec3f_S16_Z), u32(positions->GetSize()));
    bindArray(GXAttribute::Normal, normals->GetArrayPtr(), PerNormal, u32(normals->GetSize() / PerNormal));
    for (GXAttribute texture : {GXAttribute::Texture0, GXAttribute::Texture1})
        bindArray(texture, coordinates->GetArrayPtr(), PerCoordinate * sizeof(s16), nbCoordinates);
}

void MeshStreamList_Z::SetVtxDesc() {
    constexpr GXSource Index = GXSource::Index16;
    describeVertex({.position = Index, .normal = Index, .texture0 = Index, .texture1 = Index});
}

void StencilStreamList_Z::SetStream() { bindArray(GXAttribute::Position, positions, sizeof(Vec3f), u32(count)); }
// RecordInOrder writes a single index for each vertex, so nothing but the position may be
// described here.
void StencilStreamList_Z::SetVtxDesc() { describeVertex({.position = GXSource::Index16}); }

// ---- Lifecycle

MeshGC_Z::MeshGC_Z() {
    // These point to the array objects, not to their contents, so Load can refill the arrays;
    // SetStream asks for the address each time.
    streams.positions = &colVertices;
    streams.normals = &packedNormals;
    streams.coordinates = &packedCoordinates;
}

/// The data: the record of Mesh_Z, then texture coordinates, normals, display lists, and a material for each list.
void MeshGC_Z::Load(DataReader_Z& in) {
    Mesh_Z::Load(in);
    LoadArray(in, packedCoordinates, 2, &DataReader_Z::S16);
    LoadArray(in, packedNormals, 1, &DataReader_Z::S8);
    LoadSize(in, parts, 8);
    for (Part& part : parts) part.list.Load(in);

    if (in.Count(4) != parts.GetSize()) in.Fail("display lists without materials");
    for (Part& part : parts) {
        part.materialName = in.Name();
        // For a mesh that isn't a skin, the name's ID is itself the index into `materials`. A
        // skin's index is looked up in AfterEndLoad.
        part.material = s32(part.materialName.GetID());
        if (HasFlag(ObjectFlag::SkinMesh)) part.list.MakeBent(); // a skin's vertices move with its bones
        if (!HasFlag(ObjectFlag::SkinMesh) && u32(part.material) >= u32(materials.GetSize()))
            in.Fail("a display list without its material");
    }
}

void MeshGC_Z::AfterEndLoad() {
    Mesh_Z::AfterEndLoad();
    if (!HasFlag(ObjectFlag::SkinMesh)) return;
    for (Part& part : parts) part.material = gData.AnimMgr->GetMaterialByName(part.materialName);
}

void MeshGC_Z::Clean() {
    Mesh_Z::Clean();
    packedNormals.Flush();
    packedCoordinates.Flush();
    parts.Flush();
}

// ---- Drawing

namespace {
/// Makes a display list's material active (plain white if it has none), and answers the material's render flags.
u32 BindMaterial(GCRenderer_Z& renderer, const MaterialLinks& materials, s32 index) {
    // An index of -1 becomes 4294967295 and so counts as out of range, which leads to the default
    // material.
    Material_Z* material = u32(index) < u32(materials.GetSize()) ? materials[index].Get() : nullptr;
    if (!material) material = gData.SystemDatas->GetDefaultMaterial().Get();
    if (!material) return RenderFlag::NotDrawn;
    renderer.SetMaterial(material, GXChannelID::Lit);
    return material->GetRdrFlag();
}
} // namespace

void MeshGC_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {
    // When the mesh is drawn as a part of another object, that object has already set the alpha.
    if (info.node && info.node->GetObject() == this) {
        Mesh_Z::Draw(info, data);
        if (info.alpha < MinDrawnAlpha) return;
    }
    // A skin's material indices come from AnimMgr and aren't meant for `materials`, so its parts
    // can't be drawn here.
    if (HasFlag(ObjectFlag::SkinMesh)) return;

    GCRenderer_Z& renderer = GetGCRenderer();
    renderer.SetLocal2Cam(info.localToCamera);
    Omni_Z::SetOmnis(GetBox(), info);
    const bool fading = renderer.SetLights(info, data ? data->GetDfltColor() : Color(1, 1, 1, 1));
    renderer.PushOrder(SortDepth(info.clip.sphere));
    // DrawWithMaterials sets the arrays but not the vertex description, which the lists it calls
    // at once depend on.
    streams.SetVtxDesc();
    renderer.SetRenderContext(RenderContext::LitMesh);
    DrawWithMaterials(info, streams, materials, 0, fading);
}

// Goes through the parts in order and answers whether any was queued; if so, `vertices` must stay
// alive until the queue has been drawn. Solid materials are tested first, so they are queued as
// solid even while the object fades.
bool MeshGC_Z::DrawWithMaterials(DrawInfo_Z& info, StreamList_Z& vertices, const MaterialLinks& drawMaterials,
                                 u32 drawFlags, bool fading) {
    using namespace DrawStateFlag;
    constexpr u16 DepthOnly = DepthTest | DepthWrite | CullBack;
    constexpr u16 Transparent = DepthTest | ColorWrite;

    GCRenderer_Z& renderer = GetGCRenderer();
    vertices.SetStream();
    bool deferred = false;
    u32 flags = 0;
    const Part* previous = nullptr;
    for (Part& part : parts) {
        // Neighbouring parts with the same material share one binding, and `flags` keeps its value
        // for them.
        if (!previous || part.material != previous->material)
            flags = BindMaterial(renderer, drawMaterials, part.material);
        previous = &part;
        const u16 opaque = OpaqueStateOf(flags);

        if (flags & RenderFlag::NotDrawn) continue;
        if ((flags & RenderFlag::CodeMask) == MaterialCode::Solid) {
            renderer.SetRenderBlendOp(RenderFlag::AlphaTest);
            renderer.PushDo(DrawGroup::SolidMesh);
            renderer.PushDs(opaque);
            renderer.PushADraw(&vertices, &part.list, RenderContext::LitMeshSolid);
        } else if (fading || flags & RenderFlag::Blend) {
            renderer.PushDo(TransparentGroupOf(flags));
            // A fading object must hide its own back, so its depth is drawn before its colour.
            s32 depthDraw = -1;
            if (fading && !(flags & (RenderFlag::Add | RenderFlag::Subtract))) {
                renderer.PushDs(DepthOnly);
                depthDraw = renderer.PushADraw(&vertices, &part.list);
            }
            // Blend is added to the material's own operation, since a fading object may have an
            // opaque material.
            renderer.SetRenderBlendOp(renderer.GetRenderBlendOp() | RenderFlag::Blend);
            renderer.PushDs(Transparent);
            renderer.PushLinkedDraw(depthDraw, &vertices, &part.list);
        } else if (drawFlags & ObjectFlag::DeferDraws) {
            renderer.PushDo(DrawGroup::Opaque);
            renderer.PushDs(opaque);
            renderer.PushADraw(&vertices, &part.list);
        } else {
            part.list.Call();
            continue;
        }
        deferred = true;
    }
    return deferred;
}

// ---- Shadows

void MeshGC_Z::DrawCastingShadow(DrawInfo_Z& info, ObjectDatas_Z* data) {
    MeshDataGC_Z* shadow = MeshDataGC_Z::From(data);
    if (!shadow) return;
    GetGCRenderer().SetLocal2Cam(info.localToCamera);
    Omni_Z::SetOmnis(GetBox(), info, false, ObjectFlag::CastsShadow);
    // The extrusion runs away from the light, so its negative points back towards it.
    const Vec3f back = -Vec3f(MeshVolume_Z::GetExtrusionDir(info));
    MeshDataGC_Z::BeginVolumes(info);
    if (shadow->GetVolume().Vertices.IsEmpty()) return;

    // Allocate memory for this many edges on the outline and faces towards the light, as fractions of `shadowSize`.
    constexpr f32 Edges = 0.7f, Faces = 0.8f;
    // A `shadowSize` of 1000 allows 700 edges with 4 vertices each and 800 faces with 6 each: 2800
    // and 4800 vertices.
    shadow->CastShadow(back, -1, Edges * f32(shadowSize), Faces * f32(shadowSize));
}

MeshDataGC_Z* MeshDataGC_Z::From(ObjectDatas_Z* data) {
    return data && IsOfKind(data->GetHandle(), LinkKind<MeshData_Z>()) ? static_cast<MeshDataGC_Z*>(data) : nullptr;
}

void MeshDataGC_Z::BeginVolumes(const DrawInfo_Z& info) {
    GCRenderer_Z& renderer = GetGCRenderer();
    renderer.PushOrder(SortDepth(info.clip.sphere));
    renderer.PushDo(DrawGroup::ShadowVolume);
    renderer.SetActiveMaterial(nullptr);
    renderer.DisableFog();
    renderer.NoOmnis();
    renderer.SetRenderContext(RenderContext::ShadowVolume);
}

// Answers the last draw of the chain, or `previous` unchanged if no shadow could be queued, so
// that the caller can go on linking to it.
s32 MeshDataGC_Z::CastShadow(const Vec3f& back, s32 previous, f32 edges, f32 faces) {
    constexpr s32 PerEdge = 4, PerFace = 6, MaxVertices = 0xFFFF;
    // RecordInOrder counts and indexes vertices in 16 bits, so at most 65535 / 4 = 16383 edges and
    // 65535 / 6 = 10922 faces are allowed.
    const s32 nbEdges = Clamp(TruncToS32(edges), 0, MaxVertices / PerEdge);
    const s32 nbFaces = Clamp(TruncToS32(faces), 0, MaxVertices / PerFace);
    GCRenderer_Z& renderer = GetGCRenderer();
    const auto allocate = [&](s32 vertices) { return renderer.AllocBlock(vertices * s32(sizeof(Vec3f))); };
    const s16 silhouette = allocate(nbEdges * PerEdge), caps = allocate(nbFaces * PerFace);
    // One of the two may have succeeded, so both are given back.
    if (silhouette < 0 || caps < 0) {
        renderer.FreeBlock(silhouette);
        renderer.FreeBlock(caps);
        return previous;
    }
    return DrawVolume(back, previous, {static_cast<Vec3f*>(renderer.GetBlockPtr(silhouette)), nbEdges * PerEdge},
                      {static_cast<Vec3f*>(renderer.GetBlockPtr(caps)), nbFaces * PerFace});
}

/// Records one primitive with the vertices 0, 1, 2...
static void RecordInOrder(DisplayList_Z& list, GXPrimitive primitive, s32 count) {
    constexpr u32 Slack = 5120; // bytes; a list that is too large by less than this keeps its memory
    const u32 needed = DisplayList_Z::SizeFor(u32(count) * u32(sizeof(u16)));
    // A list that needs 1000 bytes keeps a block of 1000 to 6119 bytes; outside that range it gets
    // a new size.
    if (list.GetSize() < needed || list.GetSize() >= needed + Slack) list.SetSize(needed);
    list.BeginRecord();
    begin(primitive, VertexFormat::PositionOnly, u16(count));
    for (s32 i = 0; i < count; ++i) vertexIndex16(u16(i));
    end();
    list.EndRecord();
}

s32 MeshDataGC_Z::DrawVolume(const Vec3f& back, s32 previous, Block silhouette, Block caps) {
    const auto at = [&](u32 vertex) { return Vec3f(volume.Vertices[s32(vertex)]); };

    // Faces towards the light close the volume at both ends.
    s32 nbCaps = 0;
    for (MeshVolume_Z::Face& face : volume.Faces) {
        const Vec3f a = at(face.Vertices[0]), b = at(face.Vertices[1]), c = at(face.Vertices[2]);
        // The cross product is the face's normal. For a = (0, 0, 0), b = (1, 0, 0), c = (0, 1, 0)
        // it is (0, 0, 1), and a `back` of (0, 0, 5) gives 5: towards the light. The loop over the
        // edges reads this value, so all faces must be done first.
        face.Facing = back * ((b - a) ^ (c - a));
        if (face.Facing <= 0) continue;
        // With caps missing, the volume would be open and the count in the alpha wrong, so no
        // shadow is drawn at all.
        if (nbCaps + 6 > caps.limit) return previous;
        // The far cap is the same triangle moved along the extrusion, with b and c exchanged so
        // that it faces the other way.
        for (const Vec3f& corner : {a, b, c, a - back, c - back, b - back}) caps.vertices[nbCaps++] = corner;
    }

    // The edge between a face towards the light and a face away from it is extended into a wall.
    s32 nbSilhouette = 0;
    for (const MeshVolume_Z::Edge& edge : volume.Edges) {
        // The limit is a multiple of 4 and each wall adds 4 vertices, so one check before the wall
        // is enough.
        if (nbSilhouette >= silhouette.limit) break;
        const bool firstLit = volume.Faces[s32(edge.Faces[0])].Facing > 0;
        const bool secondLit = volume.Faces[s32(edge.Faces[1])].Facing > 0;
        if (firstLit == secondLit) continue;
        Vec3f a = at(edge.Vertices[0]), b = at(edge.Vertices[1]);
        // All walls must wind the same way, as the passes below cull by side. An edge whose second
        // face is the lit one is therefore taken the other way round from one whose first face is
        // lit.
        if (!secondLit) std::swap(a, b);
        for (const Vec3f& corner : {a, b, b - back, a - back}) silhouette.vertices[nbSilhouette++] = corner;
    }
    // A full block may mean that edges were left out, so it counts as too small even if the last
    // one just fitted.
    if (nbSilhouette == silhouette.limit) return previous;

    silhouetteStreams.positions = silhouette.vertices, silhouetteStreams.count = nbSilhouette;
    capStreams.positions = caps.vertices, capStreams.count = nbCaps;
    if (nbSilhouette > 0) RecordInOrder(silhouetteList, GXPrimitive::Quads, nbSilhouette);
    if (nbCaps > 0) RecordInOrder(capList, GXPrimitive::Triangles, nbCaps);

    // The frame's alpha counts how many shadow volumes each pixel is in: plus one for each that begins in front of the
    // pixel, minus one for each that ends in front of it.
    using namespace DrawStateFlag;
    // Neither ColorWrite nor DepthWrite is set, so the volumes change nothing but the alpha.
    constexpr u16 Count = DepthTest | AlphaWrite | NoAlphaTest | KeepAlpha;
    GCRenderer_Z& renderer = GetGCRenderer();
    const auto push = [&](u32 blend, u16 state) {
        renderer.SetRenderBlendOp(blend);
        renderer.PushDs(state);
        if (nbSilhouette > 0) previous = renderer.PushLinkedDraw(previous, &silhouetteStreams, &silhouetteList);
        if (nbCaps > 0) previous = renderer.PushLinkedDraw(previous, &capStreams, &capList);
    };
    // Adding comes first because the alpha can't go below 0. For a pixel behind a whole volume, 0
    // + 1 - 1 gives 0; subtracting first would stay at 0 and then end at 1.
    push(RenderFlag::Add, Count | CullFront);
    push(RenderFlag::Subtract, Count | CullBack);
    return previous;
}
