/*
 * Holds a trigger volume's data, answers its agent's questions and tests spheres against its
 * boxes. Load reads the record with its links by name, and EndLoad then looks the links up, so the
 * animation methods have something to act on only after both. They pass over a link that leads to
 * no object. Boxes are stored relative to a node and are placed in the world anew for each query,
 * so they follow a node that moves.
 */
#include "CollisionVol_Z.h"
#include "OverlapTests.h"
#include <algorithm>

/// Count and boxes (a matrix, then 64 unused bytes), the two messages, twelve nodes, twelve numbers, node animations,
/// material animations, the agent's class, the delay of the node animations.
void CollisionVol_Z::Load(DataReader_Z& in) {
    constexpr u32 Unread = 64;
    // Each box takes 128 bytes: 64 for the matrix, which is sixteen floats, and 64 that are
    // skipped to reach the next box.
    LoadSize(in, boxes, 64 + Unread);
    for (Mat4x4& box : boxes) {
        box = in.M44();
        in.Skip(Unread);
    }
    inMessage = in.S32();
    outMessage = in.S32();
    for (Link_Z<Node_Z>& node : nodeParams) node.Load(in);
    for (f32& param : floatParams) param = in.F32();
    ::LoadLinks(nodeAnims, in);
    ::LoadLinks(materialAnims, in);
    agentClass = in.Name();
    startDelay = in.F32();
    // Without boxes, GetCollisions finds nothing and GetVolumeBox answers 0.
    if (in.IsFailed()) boxes.Flush(); // so that nobody triggers a damaged volume
}

void CollisionVol_Z::EndLoad() {
    Object_Z::EndLoad();
    for (Link_Z<Node_Z>& node : nodeParams) node.Update();
    UpdateLinks(nodeAnims);
    UpdateLinks(materialAnims);

    // An empty name is a link left unused on purpose, so only a name without an object counts as
    // broken. This has to follow the updates above.
    const auto anyBroken = [](const auto& links) {
        return std::ranges::any_of(links, [](const auto& link) { return !link.GetName().IsNull() && !link.Get(); });
    };
    hasBrokenLink = anyBroken(nodeParams) || anyBroken(nodeAnims) || anyBroken(materialAnims);
}

bool CollisionVol_Z::MarkHandles() {
    if (!Object_Z::MarkHandles()) return false;
    for (const Link_Z<AnimFrame_Z>& animation : nodeAnims) animation.MarkHandles();
    for (const Link_Z<MaterialAnim_Z>& animation : materialAnims) animation.MarkHandles();
    return true;
}

// Zero stands for no message. `out` then keeps its value, so a caller can put a default in it
// beforehand.
static bool CopyIfAny(s32 message, s32& out) {
    if (message != 0) out = message;
    return message != 0;
}

bool CollisionVol_Z::GetInMessage(s32& id) const { return CopyIfAny(inMessage, id); }

bool CollisionVol_Z::GetOutMessage(s32& id) const { return CopyIfAny(outMessage, id); }

bool CollisionVol_Z::HasAgentClass(Name_Z& cls) const {
    if (!agentClass.IsNull()) cls = agentClass;
    return !agentClass.IsNull();
}

void CollisionVol_Z::StartNodeAnims() {
    for (const Link_Z<AnimFrame_Z>& link : nodeAnims)
        if (AnimFrame_Z* animation = link.Get()) animation->DoStart(startDelay, 0.0f, -1.0f);
}

void CollisionVol_Z::StartMatAnims() {
    for (const Link_Z<MaterialAnim_Z>& link : materialAnims)
        if (MaterialAnim_Z* animation = link.Get()) animation->DoStart();
}

void CollisionVol_Z::PlayAnimsThrough() {
    for (const Link_Z<AnimFrame_Z>& link : nodeAnims)
        if (AnimFrame_Z* animation = link.Get()) animation->PlayThrough();
    // Material animations are started first, then advanced by their whole duration in one step.
    StartMatAnims();
    for (const Link_Z<MaterialAnim_Z>& link : materialAnims)
        if (MaterialAnim_Z* animation = link.Get()) animation->Update(animation->GetDuration());
}

void CollisionVol_Z::ResetNodeAnims() {
    for (const Link_Z<AnimFrame_Z>& link : nodeAnims)
        if (AnimFrame_Z* animation = link.Get()) animation->ResetAnim();
}

Node_ZHdl CollisionVol_Z::GetNodeParam(s32 index) const {
    // As unsigned, a negative index becomes huge: -1 turns into 4294967295, so one comparison
    // guards both ends.
    return u32(index) < u32(NbParams) ? nodeParams[index].GetHandle() : Node_ZHdl();
}

f32 CollisionVol_Z::GetFloatParam(s32 index) const { return u32(index) < u32(NbParams) ? floatParams[index] : 0.0f; }

AnimFrame_ZHdl CollisionVol_Z::GetNodeAnim(s32 index) const {
    return u32(index) < u32(nodeAnims.GetSize()) ? nodeAnims[index].GetHandle() : AnimFrame_ZHdl();
}

MaterialAnim_ZHdl CollisionVol_Z::GetMatAnim(s32 index) const {
    return u32(index) < u32(materialAnims.GetSize()) ? materialAnims[index].GetHandle() : MaterialAnim_ZHdl();
}

// ---- The boxes

f32 CollisionVol_Z::GetVolumeBox(const Node_Z* node, s32 index, Box_Z& box) const {
    // Only the upper end is checked, so `index` must not be negative.
    if (index >= boxes.GetSize()) {
        box = Box_Z{};
        return 0;
    }
    Box_Z cube;
    cube.Axis[0] = VEC3F_RIGHT, cube.Axis[1] = VEC3F_UP, cube.Axis[2] = VEC3F_FRONT;
    cube.Centre = VEC3F_NULL;
    cube.HalfExtents = VEC3F_ONE * 0.5f;
    // The box's own matrix applies first, then the node's.
    box = cube.MatMulNonUniformScale(node->GetWorldMatrix() * boxes[index]);
    // This is an eighth of the volume: a box of 2 by 4 by 6 gives 1 * 2 * 3 = 6, not 48.
    return box.HalfExtents.x * box.HalfExtents.y * box.HalfExtents.z;
}

Vec3f CollisionVol_Z::GetWorldFromLocal(const Node_Z* node, const Vec3f& point, s32 index) const {
    // An index beyond the last gives the node's own origin.
    return node->GetWorldMatrix() * (index < boxes.GetSize() ? boxes[index] * point : VEC3F_NULL);
}

s32 CollisionVol_Z::GetCollisions(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& sphere, const Vec3f& direction,
                                  f32 length, ColLineResult_Z* results, s32 capacity, ColMasks masks) {
    // Leaves `results` untouched, so the caller should go by the returned count.
    if (!masks.Includes(ColKind::VolumeBoxes)) return 0;
    ColLineResult_Z& result = results[0];
    result.Hit = false;
    for (s32 i = 0; i < boxes.GetSize(); ++i) {
        Box_Z box;
        CollisionReport_Z report;
        GetVolumeBox(node, i, box);
        if (!SphereVsBox(sphere, box, report)) continue;
        result.Hit = true;
        result.Flags = ColKind::VolumeBoxes;
        result.Index = i;
        result.Node = node;
        result.Object = this;
        // The first box in array order wins, even if the sphere is deeper in a later one.
        return 1;
    }
    return 0;
}
