/*
 * Lends agents from the item pool to a place in the level and judges whether that place is in
 * view. The constructor stores the node's position, Borrow takes an agent and marks the dummy as
 * out, and UnRegister hands the agent back. PointVisibleInFrustrum tells whether the agent may
 * appear or stay, and scores how soon it should appear.
 */
#include "DummyGen.h"
#include "Camera_Z.h"
#include "EditorText_G.h"
#include "Globals_Z.h"
#include "ItemMgr_G.h"
#include "Occluder_Z.h"
#include "SystemDatas_Z.h"

DummyGen::DummyGen(Node_Z& place, const Name_Z& kind)
    : node(place.GetHandle()), kindName(kind), forced(Says(&place, Words["FORCED"])) {
    PutNextAt(place);
}

void DummyGen::PutNextAt(const Node_Z& place) {
    nextPosition = place.GetWorldTranslation();
    nextRotation = place.GetWorldRotation();
}

Node_Z* DummyGen::FindKind() const { return gData.SystemDatas->GetObjectByName(kindName, LOD_Z).Get(); }

bool DummyGen::Borrow() {
    CHECK_Z(!agent.IsValid(), "Creation d'un ennemi deja generé");
    ItemMgr_G* items = ItemMgr();
    agent = items ? items->UseItem(kindName) : Agent_ZHdl();
    // When the agent has no node, the result is false although `agent` stays set, so the caller
    // has to call UnRegister.
    Node_Z* body = agent.IsValid() ? agent.Get()->GetNode().Get() : nullptr;
    if (!body) return false;
    if (UserDefine_Z* text = node.IsValid() ? node.Get()->GetUserDefine() : nullptr) body->SetUserDefine(text);
    state = DUMMY_STATES::Out;
    return true;
}

void DummyGen::UnRegister() {
    const Agent_ZHdl lent = std::exchange(agent, {});
    if (!lent.IsValid()) return;
    // The agent's node still has this dummy's text. Restore the original text, because the next dummy that gets the
    // agent may have no text of its own.
    const Node_Z* kind = FindKind();
    if (Node_Z* body = lent.Get()->GetNode().Get()) body->SetUserDefine(kind ? kind->GetUserDefine() : nullptr);
    if (ItemMgr_G* items = ItemMgr()) items->LetItem(lent, kindName);
}

bool DummyGen::PointVisibleInFrustrum(const Vec3f& point, const CameraInfos& view, f32& score) const {
    constexpr f32 BehindFactor = 5;
    const Node_Z* place = node.Get();
    if (!place || place->HasFlag(NodeFlag::Hidden)) return false;
    if (forced || DummyTemporarlyForced()) {
        score = 0;
        return true;
    }

    const Vec3f fromEye = point - view.camera.GetPosition();
    const f32 depth = fromEye * view.direction, distance2 = fromEye.GetNorm2();
    // A point behind the eye counts five times its depth: 1.5 units behind gives 7.5, a worse
    // score than 7 units ahead.
    score = depth > 0 ? depth : -BehindFactor * depth;
    if (distance2 < alwaysVisibleDist2) return true;
    if (distance2 > appearDist2) return false;

    const bool seen = IsInView(point, depth, view.camera);
    if (!seen) score *= 2;
    // A bigger radius lowers the score: at depth 8, radius 2 gives 4, and radius 1 gives 8.
    if (radius > 0) score /= radius;
    return seen;
}

bool DummyGen::IsInView(const Vec3f& point, f32 depth, const Camera_Z& camera) const {
    const Frustrum_Z& frustrum = camera.GetFrustrum();
    const bool occludes = camera.GetOccluder().IsValid();
    // The sphere may reach over either limit: with radius 1, a point 0.5 behind the eye still
    // passes.
    if (depth < -radius || depth > (occludes ? frustrum.OccludedFar : frustrum.Far) + radius) return false;
    u32 clipFlags = 0;
    if (!SphereVsFrustrum(frustrum, {camera.GetViewMatrix() * point, radius}, clipFlags)) return false;
    return !occludes || !Occluder_Z::IsOccludedPoint(camera.GetOccludedFrustum(), {point.x, point.z});
}
