/*
 * Holds the settings of point lights and picks the few that light an object. InFrustrum records a
 * light for the whole view, and SetOmnis converts the candidates into the space of the node being
 * drawn. It then chooses among them itself or, with `keepAll`, leaves that to SubOmnis, which can
 * run once for each part on the same list. The choice is kept in DrawInfo_Z as pointers into that
 * list.
 */
#include "Omni_Z.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "MaterialAnim_Z.h"
#include "OverlapTests.h"
#include "SystemDatas_Z.h"

Omni_Z::Omni_Z() {
    geometryType = OMNI_Z;
    DisableFlag(ObjectFlag::LightGroups | ObjectFlag::HasBox);
    EnableFlag(ObjectFlag::SwitchedOn | ObjectFlag::NoCollisionGrid);
    sphere = {VEC3F_NULL, end};
}

/// A matrix for the projected picture, colour, effective colour, a word, cone angle, two words, start, end; the link
/// to the picture.
void Omni_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    DataReader_Z block = in.Sub(116);
    materialAnim.Load(in);
    if (in.IsFailed()) return;
    block.Skip(64);
    color = block.Color4();
    effectiveColor = block.V3();
    block.Skip(4);
    coneAngle = block.F32();
    block.Skip(8);
    start = block.F32();
    end = block.F32();
}

void Omni_Z::EndLoad() {
    Object_Z::EndLoad();
    materialAnim.Update();
}

bool Omni_Z::MarkHandles() {
    if (!Object_Z::MarkHandles()) return false;
    materialAnim.MarkHandles();
    return true;
}

void Omni_Z::Changed() { effectiveColor = Vec3f(Min(color.r, 1.0f), Min(color.g, 1.0f), Min(color.b, 1.0f)) * color.a; }

void Omni_Z::SetTint(const Vec3f& c) {
    color = {c.x, c.y, c.z, color.a};
    Changed();
}

void Omni_Z::SetEnd(f32 distance) {
    end = distance;
    sphere.Radius = distance;
}

const MaterialAnim_ZHdl& Omni_Z::GetMaterialAnim() const {
    const MaterialAnim_Z* animation = materialAnim.Get();
    const bool isComplete = animation && animation->GetMaterial().IsValid();
    return isComplete ? materialAnim.GetHandle() : gData.SystemDatas->GetDefaultMaterialAnim();
}

void Omni_Z::InFrustrum(const Sphere_Z& sphere, Node_Z* node, Omni_Z* omni, OmniFrust_Z& record) {
    const f32 start = node->GetWorldScale() * omni->start;
    record = {.sphere = sphere,
              .position = node->GetWorldTranslation(),
              .direction = -node->GetWorldMatrix().Row(2),
              .start2 = start * start,
              .node = node,
              .omni = omni};
}

/// The order in which lights are chosen when there are too many: 0 comes first.
static s32 GetRank(const OmniStruct_Z& light) {
    if (light.flags & ObjectFlag::MostPreferred) return 0;
    return light.flags & ObjectFlag::Preferred ? 1 : 2;
}

template <class Touches>
static s32 ChooseOmnis(DrawInfo_Z& info, Touches touches) {
    info.chosenOmnis.Empty();
    // One pass for each rank, so a preferred light wins wherever it stands, and lights of equal
    // rank keep the order of the list. Ranks 2, 0, 1, 2 yield the second, third and first light.
    for (s32 rank = 0; rank <= 2; ++rank)
        for (const OmniStruct_Z& light : info.omnis) {
            if (info.chosenOmnis.GetSize() == Omni_Z::MaxChosen) break;
            if (GetRank(light) == rank && touches(light)) info.chosenOmnis.Add(&light);
        }
    return info.chosenOmnis.GetSize();
}

/// The light in the space of a node.
OmniStruct_Z Omni_Z::ToLocal(const OmniFrust_Z& light, Node_Z& node) {
    const Omni_Z& omni = *light.omni;
    const f32 scale = node.GetInverseWorldScale();
    // A squared distance needs the scale twice. For a node of scale 2, a start2 of 16 becomes 4,
    // while an end of 10 becomes 5.
    const f32 start2 = light.start2 * scale * scale;
    const f32 end = omni.end * scale;
    return {.position = node.GetInverseWorldMatrix() * light.position,
            .end = end,
            .start2 = start2,
            .inverseRange2 = 1.0f / (end * end - start2),
            .flags = omni.GetFlag(),
            .source = &light};
}

s32 Omni_Z::SetOmnis(const Box_Z& box, DrawInfo_Z& info, bool keepAll, u32 include) {
    // The chosen lights are pointers into info.omnis, so both lists are emptied together, and
    // pointers are taken only once the list is complete.
    info.omnis.Empty();
    info.chosenOmnis.Empty();
    if (!info.node) return 0;
    const Object_Z* object = info.node->GetObject();
    // The group bits of the object name the lights that it refuses: one shared bit is enough to
    // leave a light out.
    const u32 exclude = object ? object->GetFlag() & ObjectFlag::LightGroups : 0;
    for (const OmniFrust_Z* light : info.omniCandidates) {
        const u32 flags = light->omni->GetFlag();
        if ((flags & exclude) || !(flags & include)) continue;
        info.omnis.Add(ToLocal(*light, *info.node));
    }
    if (keepAll) return info.omnis.GetSize();
    // Up to three lights are taken without testing them against the box. The test only matters
    // when some must be dropped.
    if (info.omnis.GetSize() > MaxChosen)
        return ChooseOmnis(info, [&](const OmniStruct_Z& light) {
            return SphereVsBox({light.position, light.end}, box);
        });
    for (const OmniStruct_Z& light : info.omnis) info.chosenOmnis.Add(&light);
    return info.chosenOmnis.GetSize();
}

// Needs the list that SetOmnis has made for the same node, and a sphere and box in that node's
// space. Each call replaces the previous choice.
s32 Omni_Z::SubOmnis(const Sphere_Z& sphere, const Box_Z& box, DrawInfo_Z& info, u32 include, u32 exclude) {
    return ChooseOmnis(info, [&](const OmniStruct_Z& light) {
        const f32 reach = light.end + sphere.Radius;
        return (light.flags & include) && !(light.flags & exclude) &&
               (light.position - sphere.Centre).GetNorm2() < reach * reach &&
               SphereVsBox({light.position, light.end}, box);
    });
}
