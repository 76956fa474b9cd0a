/*
 * Loads the boxes, messages, parameters and animations of a volume and hands them out or starts
 * them on request. Load reads the links and EndLoad updates them afterwards. The methods that
 * start or reset animations pass over links that give null.
 */
#include "CollisionVol_Z.h"

/// Count and boxes (a matrix, then 64 bytes that nothing reads), the two messages, twelve nodes, their numbers, node
/// animations, material animations, the agent's class, the start of the node animations.
void CollisionVol_Z::Load(DataReader_Z& in) {
    constexpr u32 Unread = 64;
    boxes.SetSize(in.Count(64 + Unread));
    // The assignment comes before the comma, so the matrix is read first and the unread bytes are
    // skipped after it.
    for (Mat4x4& box : boxes) box = in.M44(), in.Skip(Unread);
    inMessage = in.S32();
    outMessage = in.S32();
    for (Link_Z<Node_Z>& node : nodeParams) node.Load(in);
    for (f32& param : floatParams) param = in.F32();
    ::LoadLinks(nodeAnims, in);
    ::LoadLinks(materialAnims, in);
    agentClass = in.Name();
    startDelay = in.F32();
}

void CollisionVol_Z::EndLoad() {
    Object_Z::EndLoad();
    for (Link_Z<Node_Z>& node : nodeParams) node.Update();
    UpdateLinks(nodeAnims);
    UpdateLinks(materialAnims);
}

bool CollisionVol_Z::MarkHandles() {
    // When the base class answers false, the animations aren't marked and the caller gets the same
    // answer.
    if (!Object_Z::MarkHandles()) return false;
    for (const Link_Z<AnimFrame_Z>& animation : nodeAnims) animation.MarkHandles();
    for (const Link_Z<MaterialAnim_Z>& animation : materialAnims) animation.MarkHandles();
    return true;
}

// A message of 0 means none. `out` then keeps its value, so a caller can put a default there
// first.
static bool CopyUnless0(s32 message, s32& out) {
    if (message != 0) out = message;
    return message != 0;
}

bool CollisionVol_Z::GetInMessage(s32& id) const { return CopyUnless0(inMessage, id); }

bool CollisionVol_Z::GetOutMessage(s32& id) const { return CopyUnless0(outMessage, id); }

bool CollisionVol_Z::HasAgentClass(Name_Z& cls) const {
    if (!agentClass.IsNull()) cls = agentClass;
    return !agentClass.IsNull();
}

void CollisionVol_Z::StartNodeAnims() {
    // The delay applies to node animations only; StartMatAnims starts its animations without one.
    for (const Link_Z<AnimFrame_Z>& link : nodeAnims)
        if (AnimFrame_Z* animation = link.Get()) animation->DoStart(startDelay, 0.0f, -1.0f);
}

void CollisionVol_Z::StartMatAnims() {
    for (const Link_Z<MaterialAnim_Z>& link : materialAnims)
        if (MaterialAnim_Z* animation = link.Get()) animation->DoStart();
}

void CollisionVol_Z::ResetNodeAnims() {
    for (const Link_Z<AnimFrame_Z>& link : nodeAnims)
        if (AnimFrame_Z* animation = link.Get()) animation->ResetAnim();
}

Node_ZHdl CollisionVol_Z::GetNodeParam(s32 index) const {
    // As a u32, -1 becomes 4294967295, so one comparison refuses indices on both sides of the
    // range.
    return u32(index) < u32(NbParams) ? nodeParams[index].GetHandle() : Node_ZHdl();
}

f32 CollisionVol_Z::GetFloatParam(s32 index) const { return u32(index) < u32(NbParams) ? floatParams[index] : 0.0f; }

AnimFrame_ZHdl CollisionVol_Z::GetNodeAnim(s32 index) const {
    return u32(index) < u32(nodeAnims.GetSize()) ? nodeAnims[index].GetHandle() : AnimFrame_ZHdl();
}
