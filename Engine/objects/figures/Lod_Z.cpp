/*
 * Loads the object, picks the level to show and grows the bounding sphere around its contents.
 * Load reads links that EndLoad must update before the levels are used. Draw leaves its choices in
 * the DrawInfo_Z: first the alpha, then the level, then the light. Whatever belongs to a single
 * node comes in as `data`, and UseLevel pairs it with a level and checks that the two fit.
 */
#include "Lod_Z.h"
#include "DrawInfo_Z.h"
#include "Node_Z.h"
#include "Skel_Z.h"
#include "Skin_Z.h"
#include "UserDefine_Z.h"
#include <bit>

// ---- Lifecycle

/// whether it has a shadow sphere, and if so its bone and the sphere
/// spheres, boxes, cylinders, fade-in and cut distance, factor, levels, shadow object
/// animations (with ObjectFlag::AnimationTable), sounds, text
void Lod_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    if (in.U32()) {
        shadowSphere = SphereColNode_Z{};
        // The bone comes before the sphere in the file, so it is read here and not by the sphere's
        // own Load.
        shadowSphere->BoneIndex = in.S32();
        shadowSphere->Load(in);
    }
    LoadArray(in, primitives.Spheres, SphereCol_Z::FileSize);
    LoadArray(in, primitives.Boxes, BoxCol_Z::FileSize);
    LoadArray(in, primitives.Cylinders, CylindreCol_Z::FileSize);
    fade.In = in.F32();
    fade.Cut = in.F32();
    lodFactor = in.F32();
    LoadArray(in, levels, 4);
    shadowObject.Load(in);
    tables.Load(in, *this, HasFlag(ObjectFlag::AnimationTable));
    userDefine.Load(in);
    if (in.IsFailed()) Clean();
}

void Lod_Z::EndLoad() {
    Object_Z::EndLoad();
    UpdateLinks(levels);
    shadowObject.Update();
    tables.UpdateLinks();
    userDefine.Update();
}

void Lod_Z::Clean() {
    Object_Z::Clean();
    primitives.Flush();
    shadowSphere.reset();
    fade = {};
    lodFactor = 1;
    userDefine = {};
    levels.Flush();
    shadowObject = {};
}

bool Lod_Z::MarkHandles() {
    if (!Object_Z::MarkHandles()) return false;
    for (const Link_Z<Object_Z>& level : levels) level.MarkHandles();
    shadowObject.MarkHandles();
    tables.MarkHandles();
    if (userDefine) userDefine->MarkHandles();
    return true;
}

// ---- Levels

Object_ZHdl Lod_Z::GetLevelHandle(s32 level) const {
    // As unsigned, a negative level becomes huge (-1 is 4294967295), so one comparison rejects
    // both ends of the range.
    return u32(level) < u32(levels.GetSize()) ? levels[level].GetHandle() : Object_ZHdl();
}

Lod_Z::Level Lod_Z::UseLevel(s32 level, const ObjectDatas_Z* data) const {
    Object_Z* object = GetLevel(level);
    // The cast doesn't check the kind: `data` must be null or a LodData_Z. UpdateBSphere makes
    // sure of that with Accepts before it calls this.
    ObjectDatas_Z* own = data ? static_cast<const LodData_Z*>(data)->GetLevelData(level) : nullptr;
    return object && object->Accepts(own) ? Level{object, own} : Level{};
}

/// Chooses the level of detail. Each level is used up to twice the distance of the one before it.
s32 Lod_Z::ChooseLevel(const DrawInfo_Z& info) const {
    const f32 distance = (Vec3f(info.cameraPosition) - info.node->GetWorldTranslation()).GetNorm();
    // The distance in units of the range of level 0, so anything below 1 is still level 0. A
    // larger `lodFactor` makes the result smaller and keeps the finer levels in use for longer.
    const f32 steps = distance / (info.InvDTang * info.node->GetWorldScale() * (info.LodDist * lodFactor));
    // Read the base-2 logarithm of `steps`, rounded down, from the float's exponent. A NaN has the highest exponent,
    // which gives the last level.
    constexpr s32 MantissaBits = 23, Bias = 127;
    // For 0.7 the exponent is -1, which gives level 0; 1.5 gives 0 and level 1; 5 gives 2 and
    // level 3, or level 2 if there are only three. A distance of 0 gives -127, which the clamp
    // turns into level 0. The mask also removes the sign bit.
    const s32 exponent = s32(std::bit_cast<u32>(steps) >> MantissaBits & 0xFF) - Bias;
    return Clamp(exponent + 1, 0, levels.GetSize() - 1);
}

void Lod_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {
    fade.Apply(info, *this, data);
    // With a single level, or with data that asks for the finest one, the distance isn't computed.
    // Draw calls ChooseLevel only with two or more levels, so the upper bound of its clamp is at
    // least 1.
    const bool chooses = levels.GetSize() > 1 && !(data && data->HasFlag(ObjectDataFlag::FinestLevel));
    info.lodLevel = chooses ? ChooseLevel(info) : 0;
    // The level is set before this, so it is valid even for a node without data.
    if (!data) return;
    data->EnableFlag(ObjectDataFlag::WasDrawn);
    if (data->HasFlag(ObjectDataFlag::NoFog)) info.fog = nullptr;
    if (ActorData_Z* actor = static_cast<LodData_Z*>(data)->GetActorData()) actor->Lightning(info);
}

// ---- Shapes

static auto Named(const Name_Z& name) {
    return [name](const auto& shape) { return shape.Name == name; };
}
static auto Flagged(u32 any, u32 none) {
    return [any, none](const auto& shape) { return ColMasks{any, none}.Selects(shape.Flags); };
}

const SphereCol_Z* Lod_Z::ItSphere(s32& index, const Name_Z& name) const {
    // To go through all matches, start with `index` at 0 and pass it again unchanged. A match at
    // number 2 leaves it at 3, and a search that finds nothing leaves it at the number of shapes.
    return NextPrimitive(primitives.Spheres, index, Named(name));
}
const SphereCol_Z* Lod_Z::ItSphere(s32& index, u32 any, u32 none) const {
    return NextPrimitive(primitives.Spheres, index, Flagged(any, none));
}
const BoxCol_Z* Lod_Z::ItBox(s32& index, const Name_Z& name) const {
    return NextPrimitive(primitives.Boxes, index, Named(name));
}
const BoxCol_Z* Lod_Z::ItBox(s32& index, u32 any, u32 none) const {
    return NextPrimitive(primitives.Boxes, index, Flagged(any, none));
}

bool Lod_Z::GetWorldShadowSphere(const Node_Z* node, Sphere_Z& out) const {
    if (!shadowSphere) return false;
    const Skel_Z* skeleton = shadowSphere->BoneIndex < 0 ? nullptr : Skel_Z::Of(node);
    const BoneNode_Z* bone = skeleton ? skeleton->GetBoneNode(shadowSphere->BoneIndex) : nullptr;
    // Read from right to left: the bone's matrix takes the sphere into the skeleton's space, and
    // the node's matrix takes it into the world. If the skeleton or the bone isn't found, the
    // sphere moves with the node.
    out = (bone ? node->GetWorldMatrix() * bone->GetWorldMatrix() : node->GetWorldMatrix()) * shadowSphere->Shape;
    return true;
}

void Lod_Z::UpdateBSphere(const ObjectDatas_ZHdl& data) {
    // Data that doesn't fit this object is treated as none, because UseLevel casts it unchecked.
    const ObjectDatas_Z* own = Accepts(data.Get()) ? data.Get() : nullptr;
    for (s32 i = 0; i < levels.GetSize(); ++i) {
        const Level level = UseLevel(i, own);
        if (!level.object || level.object->GetGeometryType() != SKIN_Z) continue;
        // The skin has to renew its own sphere first, since the next line reads it. The sphere
        // here only grows, so it still covers earlier poses.
        static_cast<Skin_Z*>(level.object)->UpdateBSphere(ObjectDatas_ZHdl(level.data->GetHandle()));
        GrowSphere(level.object->GetSphere());
    }
    ConcatPrimitiveToBSphere();
}

// Adds to the sphere that is already there and doesn't reset it. Boxes and cylinders count with
// the sphere around them, so the result can be larger than the shapes need.
void Lod_Z::ConcatPrimitiveToBSphere() {
    for (const SphereCol_Z& each : primitives.Spheres) sphere += each.Shape;
    for (const BoxCol_Z& each : primitives.Boxes) sphere += each.Shape.GetSphere();
    for (const CylindreCol_Z& each : primitives.Cylinders) sphere += each.Shape.GetSphere();
}
