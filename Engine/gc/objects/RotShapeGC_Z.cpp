/*
 * Draws flat shapes that turn to the camera, each as a strip of four corners with its own matrix.
 * The display lists belong to the shape object and hold only indices, so they are recorded once;
 * the arrays behind those indices belong to the data object and are rewritten at each draw.
 * UpdatePointers must size the arrays before Draw can fill them. For each visible shape, Draw
 * writes corners and colour, sets the matrix, then submits.
 */
#include "RotShapeGC_Z.h"
#include "ClassManager_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "Light_Z.h"
#include "Node_Z.h"

constexpr s32 NbCorners = RotShape_Z::NbCorners;

// ---- Vertices

void RotShapeStreamList_Z::SetStream() {
    bindArray(GXAttribute::Position, positions.GetArrayPtr(), sizeof(Vec3f_S16_Z), u32(positions.GetSize()));
    bindArray(GXAttribute::Color, colors.GetArrayPtr(), sizeof(GXColor), u32(colors.GetSize()));
    bindArray(GXAttribute::Texture0, coordinates.GetArrayPtr(), sizeof(PackedCoordinates), u32(coordinates.GetSize()));
}

void RotShapeStreamList_Z::SetVtxDesc() {
    constexpr GXSource Index = GXSource::Index16;
    describeVertex({.position = Index, .color = Index, .texture0 = Index});
}

void RotShapeGCData_Z::UpdatePointers(Object_Z* object) {
    if (!object || object->GetGeometryType() != ROTSHAPE_Z) return;
    auto& shapes = static_cast<RotShapeGC_Z&>(*object);
    if (shapes.lists.IsEmpty()) shapes.BuildDisplayLists();
    const s32 count = Min(GetNbShapes(), shapes.GetNbShapes());
    const bool fits = streams.positions.SetSize(NbCorners * count) && streams.coordinates.SetSize(NbCorners * count);
    // Colours are sized last and stand for success. If corners or coordinates got no memory, there
    // are 0 colours, so Draw has nothing to draw and tries again next time.
    streams.colors.SetSize(fits ? count : 0);
}

void RotShapeGC_Z::BuildDisplayLists() {
    // The indices take 4 * 3 * 2 = 24 bytes, which leaves room for the strip's header and padding.
    constexpr u32 ListSize = 64;
    lists.SetSize(GetNbShapes());
    for (s32 shape = 0; shape < lists.GetSize(); ++shape) {
        if (!lists[shape].SetSize(ListSize)) continue;
        lists[shape].BeginRecord();
        begin(GXPrimitive::TriangleStrip, VertexFormat::RotShape, NbCorners);
        // The indices follow the order position, colour, coordinates. Shape 2 writes 8 2 8, 9 2 9,
        // 10 2 10, 11 2 11: its four corners share colour 2.
        for (s32 corner = NbCorners * shape; corner < NbCorners * (shape + 1); ++corner)
            for (s32 index : {corner, shape, corner}) vertexIndex16(u16(index));
        end();
        lists[shape].EndRecord();
    }
}

void RotShapeGC_Z::WriteCorners(s32 shape, const Material_Z& material, RotShapeStreamList_Z& streams) const {
    // The stored coordinates run round the shape, but a strip zigzags, so the first two swap
    // places.
    constexpr s32 CoordinatesOfCorner[NbCorners] = {1, 0, 2, 3};
    const Vec3f &a = corners[2 * shape], &b = corners[2 * shape + 1];
    // Only two opposite corners are stored; the others mirror them in x. From a = (-1, 1, 0) and b
    // = (1, -1, 0) come (-1, 1), (1, 1), (-1, -1), (1, -1), the zigzag a strip needs.
    const Vec3f allCorners[NbCorners] = {a, {-a.x, a.y, a.z}, {-b.x, b.y, b.z}, b};
    const Vec3f(&m)[3] = material.GetTMatrix();
    for (s32 k = 0; k < NbCorners; ++k) {
        const Vec2f& uv = coordinates[NbCorners * shape + CoordinatesOfCorner[k]];
        const Vec3f moved = m[0] * uv.x + m[1] * uv.y + m[2];
        streams.coordinates[NbCorners * shape + k] = PackCoordinates({moved.x, moved.y});
        streams.positions[NbCorners * shape + k].Set(allCorners[k]);
    }
}

// ---- Drawing

/// The matrix that turns a shape towards the camera. `centre`: the shape's, in camera space.
static Mat4x4 FaceCamera(const DrawInfo_Z& info, const Vec3f& centre, bool upright) {
    const auto unit = [](const Vec3f& v) { return v * InvSqrt(v.GetNorm2()); };
    // Row 1 is the world's up axis in camera space. An upright shape keeps it as its own y and
    // only swings round it; any other shape points z along the line from the camera to its centre.
    const Vec3f up = info.worldToCamera.Row(1);
    const Vec3f x = unit(upright ? centre ^ up : up ^ centre);
    const Vec3f z = upright ? -unit(x ^ up) : unit(centre);
    // This matrix takes the place of the node's, so the node's scale has to be put back into the
    // axes.
    const f32 scale = info.node->GetWorldScale();
    Mat4x4 matrix = Mat4x4::Identity();
    matrix.SetRow(0, x * scale);
    matrix.SetRow(1, (upright ? up : z ^ x) * scale);
    matrix.SetRow(2, z * scale);
    matrix.SetRow(3, centre);
    return matrix;
}

/// The colour of a shape. The light counts in full, whatever its direction.
static GXColor GetColor(const DrawInfo_Z& info, const Material_Z& material) {
    const Vec3f light = info.light ? info.light->Values.Color + info.light->Values.Ambient : VEC3F_NULL;
    const Vec3f &diffuse = material.GetDiffuse(), &glow = material.GetEmissive();
    return ToGXColor({light.x * diffuse.x + glow.x, light.y * diffuse.y + glow.y, light.z * diffuse.z + glow.z,
                      material.GetOpacity() * info.alpha});
}

static void Submit(const DrawInfo_Z& info, const Vec3f& centre, const Material_Z& material, StreamList_Z& streams,
                   DisplayList_Z& list) {
    GCRenderer_Z& renderer = GetGCRenderer();
    const u32 flags = material.GetRdrFlag();
    const bool blended = flags & RenderFlag::Blend;
    if (blended && material.GetCode() == MaterialCode::Halo) {
        renderer.PushDo(DrawGroup::VizQuery);
        // The halo's draw is tied to a visibility query at its centre. If the query is negative,
        // the halo is drawn as an ordinary textured shape.
        const s32 query = renderer.PushVizQuery(info, centre);
        renderer.PushDs(OverAllState);
        renderer.SetRenderContext(query < 0 ? RenderContext::Textured : RenderContext::Flare);
        renderer.PushLinkedDraw(query, &streams, &list);
        return;
    }
    renderer.PushDo(blended ? TransparentGroupOf(flags) : u8(DrawGroup::SolidMesh));
    renderer.PushDs(blended ? TransparentState : OpaqueStateOf(flags));
    renderer.PushADraw(&streams, &list, RenderContext::Textured);
}

void RotShapeGC_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {
    if (!info.node || !data || gData.ClassMgr->GetClassName(data->GetHandle()) != Name_Z("RotShapeData_Z")) return;
    RotShape_Z::Draw(info, data);
    if (info.alpha < MinDrawnAlpha) return;
    auto& own = static_cast<RotShapeGCData_Z&>(*data);
    // Clone prepares the data. If it couldn't, for example because the heap was full, try again.
    if (own.streams.colors.IsEmpty()) own.UpdatePointers(this);

    GCRenderer_Z& renderer = GetGCRenderer();
    info.chosenOmnis.Empty();
    renderer.SetLights(info, own.GetDfltColor());
    renderer.PushOrder(SortDepth(info.clip.sphere));

    const Material_Z* bound = nullptr;
    const s32 count = Min(own.streams.colors.GetSize(), Min(lists.GetSize(), GetNbShapes()));
    for (s32 i = 0; i < count; ++i) {
        Material_Z* material = GetMaterial(i);
        if (own.IsHidden(i) || !material || material->HasRenderFlag(RenderFlag::NotDrawn)) continue;
        // Neighbouring shapes with the same material set it once: A, A, B makes two calls.
        if (material != std::exchange(bound, material)) renderer.SetMaterial(material, GXChannelID::Vertex);
        WriteCorners(i, *material, own.streams);
        own.streams.colors[i] = GetColor(info, *material);

        const Vec3f centre = info.localToCamera * points[i];
        renderer.SetLocal2Cam(FaceCamera(info, centre, IsUpright()));
        Submit(info, centre, *material, own.streams, lists[i]);
    }
}
