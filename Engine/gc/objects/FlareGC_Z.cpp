#include "FlareGC_Z.h"
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"

namespace {

/// Elements are drawn one unit in front of the camera. A source nearer than that has no flare.
constexpr f32 ElementDepth = 1;
constexpr u32 ListSize = 160;

void RecordQuad(DisplayList_Z& list, const Vec2f& centre, f32 half, const GXColor& color, const Vec2f (&pairs)[4]) {
    if (!list.SetSize(ListSize)) return;
    list.BeginRecord();
    begin(GXPrimitive::TriangleStrip, VertexFormat::UVOnly, 4);
    for (s32 n = 0; n < 4; ++n) {
        vertexF32(centre.x + (n & 1 ? -half : half), centre.y + (n & 2 ? -half : half), -ElementDepth);
        vertexColor(color);
        vertexF32(pairs[n].x, pairs[n].y);
    }
    end();
    list.EndRecord();
}

/// Prepares the renderer and the material for one element of a masked flare. The first element is the mask: it isn't
/// seen itself, but writes the frame's alpha. The second element ignores the mask. All others shine only where the mask
/// is, in proportion to its alpha.
void PrepareMasked(GCRenderer_Z& renderer, s32 element, Material_Z& material) {
    using namespace DrawStateFlag;
    renderer.PushDs(element == 0 ? u16(AlphaWrite | NoAlphaTest | KeepAlpha) : u16(ColorWrite));
    if (element == 0) return;
    material.DisableRenderFlag(RenderFlag::Add | RenderFlag::AddByFrame);
    material.EnableRenderFlag(element == 1 ? RenderFlag::Add : RenderFlag::AddByFrame);
}

GXColor GetColor(const FlareElement_Z& element, const Material_Z& material, f32 facing) {
    const Vec3f light = material.GetDiffuse() + material.GetEmissive();
    const Color& c = element.color;
    return ToGXColor({c.r * light.x, c.g * light.y, c.b * light.z, c.a * facing});
}

} // namespace

ObjectDatas_ZHdl FlareDataGC_Z::Clone(const Object_ZHdl& object) {
    const ObjectDatas_ZHdl copy = ObjectDatas_Z::Clone(object);
    if (ObjectDatas_Z* data = copy.Get()) data->UpdatePointers(object.Get());
    return copy;
}

void FlareDataGC_Z::UpdatePointers(Object_Z* object) {
    if (!object || object->GetGeometryType() != FLARE_Z) return;
    lists.SetSize(static_cast<Flare_Z*>(object)->GetElements().GetSize());
    if (HasFlag(ObjectFlag::MaskedFlare)) RecordQuad(mask, VEC2F_NULL, 1, {255, 255, 255, 0}, {});
}

void FlareGC_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {
    if (!IsEnabled() || !info.node || !data) return;
    if (gData.ClassMgr->GetClassName(data->GetHandle()) != Name_Z("FlareData_Z")) return;
    auto& own = static_cast<FlareDataGC_Z&>(*data);
    // Clone prepares the data. If it couldn't, for example because the heap was full, try again.
    if (own.lists.IsEmpty()) own.UpdatePointers(this);

    const Vec3f source = info.worldToCamera * info.node->GetWorldTranslation();
    const f32 facing = GetFacing(info);
    if (facing <= MinFacing || source.z <= ElementDepth) return;
    const Vec2f seenAt = Vec2f(source.x, source.y) * (ElementDepth / source.z);

    constexpr f32 SortedAt = 10, BeforeFarClip = 0.9f;
    GCRenderer_Z& renderer = GetGCRenderer();
    info.chosenOmnis.Empty();
    renderer.NoOmnis();
    renderer.DisableFog();
    renderer.PushOrder(SortedAt);
    renderer.SetIdentity();
    Vec3f asked;
    GetFarPos(source, BeforeFarClip * info.camera->GetFarClip(), asked);
    renderer.PushDo(DrawGroup::VizQuery);
    s32 last = renderer.PushVizQuery(info, asked);
    renderer.SetRenderContext(last < 0 ? RenderContext::Textured : RenderContext::Flare);

    const bool masked = HasFlag(ObjectFlag::MaskedFlare);
    if (masked) {
        renderer.SetActiveMaterial(nullptr);
        renderer.PushDs(DrawStateFlag::AlphaWrite | DrawStateFlag::NoAlphaTest | DrawStateFlag::KeepAlpha);
        last = renderer.PushLinkedDraw(last, &DirectStreams, &own.mask);
    } else {
        renderer.PushDs(OverAllState);
    }
    for (s32 i = 0; i < Min(own.lists.GetSize(), GetElements().GetSize()); ++i) {
        const FlareElement_Z& element = GetElements()[i];
        Material_Z* material = element.material.Get();
        if (!material) continue;
        if (masked) PrepareMasked(renderer, i, *material);
        renderer.SetMaterial(material, GXChannelID::Lit);
        RecordQuad(own.lists[i], seenAt * element.place, info.node->GetWorldScale() * element.size,
                   GetColor(element, *material, facing), element.pairs);
        last = renderer.PushLinkedDraw(last, &DirectStreams, &own.lists[i]);
    }
}
