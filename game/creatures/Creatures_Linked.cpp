// The objects that follow a creature's bones.
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "Game_Z.h"
#include "LodData_Z.h"
#include "Skel_Z.h"
#include "Trigo_Z.h"

namespace {
constexpr f32 LeastScale = 0.001f;
// These two belong together: 2 s at 3.1415 rad/s is one full turn, so wrapping the phase causes no
// visible jump. Change one and the other must follow.
constexpr f32 BobPeriod = 2, BobRate = 3.1415f; // seconds; radians a second
constexpr f32 BobGrowth = 0.2f, BobHeight = 0.1f;

bool IsHidden(const Node_Z* node) { return !node || node->HasFlag(NodeFlag::Hidden); }

void Hide(const ObjectLinked_Z& linked) {
    if (Node_Z* node = linked.Node.Get(); !IsHidden(node)) node->Hide(false);
}

// The entry and its agent stay in the list, where AddLinkedObject finds them and shows them again
// instead of creating a new agent.
void Remove(ObjectLinked_Z& linked) {
    Hide(linked);
    linked.Wanted = false;
}
} // namespace

void Creatures_G::AddLinkedObject(s32 boneIndex, const Name_Z& name) {
    Game_Z* played = GetGame().Get();
    if (!played) return;
    for (ObjectLinked_Z& linked : LinkedObjects) {
        // Bone and name must both match, so one object name can hang on two bones as two entries.
        if (linked.BoneIndex != boneIndex || linked.ObjectName != name) continue;
        linked.Wanted = true;
        if (Node_Z* shown = linked.Node.Get(); shown && IsHidden(shown)) shown->UnHide(false);
        return;
    }

    const Skel_Z* skeleton = Skel_Z::Of(GetNode().Get());
    // Checked before the agent is created, so a missing bone leaves nothing behind.
    if (!skeleton || !skeleton->GetBoneNode(boneIndex)) return;
    const Agent_ZHdl created =
        played->CreateAgentForSystemObject(name, Name_Z("Agent_Z"), NodeFlag::CastsShadow | NodeFlag::NoCollisionGrid);
    Agent_Z* agent = created.Get();
    Node_Z* shown = agent ? agent->GetNode().Get() : nullptr;
    if (!shown) return;
    agent->DisableFlag(AgentFlag::KeptBySuspend);
    agent->EnableFlag(AgentFlag::StaysSuspended);
    agent->Suspend();
    // Hide the object until UpdateLinkedObject has placed it. `false`: the node's children keep their own state.
    shown->Hide(false);
    shown->DisableFlag(NodeFlag::Collides);
    LinkedObjects.Add({created, agent->GetNode(), boneIndex, name});
}

void Creatures_G::RemoveLinkedObject(const Name_Z& name) {
    for (ObjectLinked_Z& linked : LinkedObjects)
        if (linked.ObjectName == name) Remove(linked);
}

void Creatures_G::RemoveLinkedObjects() {
    for (ObjectLinked_Z& linked : LinkedObjects) Remove(linked);
}

void Creatures_G::HideLinkedObjects() {
    for (const ObjectLinked_Z& linked : LinkedObjects) Hide(linked);
}

void Creatures_G::DeleteLinkedObjects() {
    if (Game_Z* played = GetGame().Get())
        for (const ObjectLinked_Z& linked : LinkedObjects) played->DeleteAgentOfSystemObject(linked.Agent);
    LinkedObjects.Flush();
}

// The first entry with this name decides, even if others hang on other bones. An unknown name
// counts as hidden.
bool Creatures_G::IsLinkedObjectHidden(const Name_Z& name) const {
    for (const ObjectLinked_Z& linked : LinkedObjects)
        if (linked.ObjectName == name) return IsHidden(linked.Node.Get());
    return true;
}

void Creatures_G::UpdateLinkedObjects() {
    if (LinkedObjects.IsEmpty()) return;
    const Node_Z* body = GetNode().Get();
    const Skel_Z* skeleton = Skel_Z::Of(body);
    // The objects vanish with their creature. Wanted is kept, so the loop below shows them again
    // once the body is visible.
    if (IsHidden(body) || !skeleton) return HideLinkedObjects();
    for (const ObjectLinked_Z& linked : LinkedObjects) {
        const BoneNode_Z* bone = skeleton->GetBoneNode(linked.BoneIndex);
        if (Node_Z* shown = linked.Node.Get(); linked.Wanted && shown && bone)
            UpdateLinkedObject(*bone, *shown, linked.Offset, QUAT_NULL, linked.Floating, false);
    }
}

void Creatures_G::UpdateLinkedObject(const BoneNode_Z& bone, Node_Z& linked, Vec3f offset, Quat rotation, bool floating,
                                     bool absolute) {
    Node_Z* body = GetNode().Get();
    const CreaturesMove_G* mover = GetMover();
    if (!body || !mover) return;
    LinkedObjectScale = Max(LinkedObjectScale, LeastScale);
    // Bone matrices are relative to the body, so the body's scale has to be multiplied in. The
    // length of row 0 serves as the bone's own scale: 1 * 2 * 0.5 gives 1.
    f32 scale = LinkedObjectScale * body->GetWorldScale() * bone.GetWorldMatrix().Row(0).GetNorm();

    if (floating) {
        LinkedBobPhase += mover->LastDt;
        if (LinkedBobPhase > BobPeriod) LinkedBobPhase -= BobPeriod;
        const f32 angle = BobRate * LinkedBobPhase, wave = O_Sin(angle);
        // Growth is added, not multiplied: at phase 0.5 the wave is about 1, which gives 0.2 more
        // scale and 0.1 more height; at 1.5 both are taken away.
        scale += BobGrowth * wave;
        offset.y += BobHeight * wave;
        rotation *= Quat(angle, VEC3F_UP);
    }
    // With `absolute`, both are world values already, and the bone contributes only its scale.
    // Otherwise the offset is added after the body's matrix, so it runs along the world's axes and
    // doesn't turn with the bone.
    if (!absolute) {
        offset += body->GetWorldMatrix() * bone.GetWorldTranslation();
        rotation = body->GetWorldRotation() * bone.GetWorldRotation() * rotation;
    }
    linked.SetFromWorldTransRotScale(offset, rotation, scale);

    // The object gets the creature's light, fog and reflections.
    const LodData_Z* look = LodData_Z::Of(body);
    linked.SetLight(body->GetLight());
    linked.SetHFog(body->GetHFog());
    if (look) look->CopyLightningData(body, &linked);
    // Shown only once it is placed, so that a new object doesn't flash up where it was created.
    linked.UnHide(false);
    linked.Update();
    if (look) look->HeritReflectData(body, &linked);
}
