// When a body sleeps, and when its agent does.
#include "Camera_Z.h"
#include "IT_DYNBASE_G.h"
#include "ItemMgr_G.h"
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"
#include "PlayerQueries_G.h"
#include "Random_Z.h"

constexpr f32 RestlessSpeed = 0.1f; ///< in units per second; a body whose Activity is above this isn't at rest
constexpr f32 RestRadius = 0.05f;   ///< a body no farther than this from its RestPoint hasn't moved
constexpr f32 ShadowDistance = 15;  ///< bodies nearer to the player than this keep their shadow while they aren't drawn

bool PhysicObj_G::HasMoved() const { return (State.Pos - RestPoint).GetNorm2() > RestRadius * RestRadius; }

bool PhysicObj_G::IsSeenInWater() const {
    const Camera_Z* camera = PlayerKnown && ReachesWater() ? GetPlayerCamera() : nullptr;
    if (!camera) return false;
    const FrustrumPlane_Z& view = camera->GetFrustrum().View;
    const Sphere_Z bound = GetMarginSphere();
    // The sphere is out of view as soon as it lies wholly behind one plane. With a radius of 2, a
    // signed distance of -1 still passes and -3 doesn't.
    for (s32 i = 0; i < FrustrumPlane_Z::NbPlanes; ++i)
        if (view.World[i] * bound.Centre - view.Dist[i] < -bound.Radius) return false;
    return true;
}

// The first test that applies decides. ForcedSleep and the end of the world therefore win over
// NeverSleep, and NeverSleep wins over the distance to the player.
bool PhysicObj_G::TestSleeping(f32 dt) {
    constexpr f32 EndOfWorld = 2000, AfloatDistance = 5, RestTime = 2;
    if (ForcedSleep || State.Pos.GetNorm2() >= EndOfWorld * EndOfWorld) return true;
    if (NeverSleep) return false;

    if (PlayerKnown) {
        const bool afloat = IsSeenInWater();
        // For a body seen in water, both distances below are at least 5: with a FarSleepDistance
        // of 3 it still stays awake at 4.
        const f32 least = afloat ? AfloatDistance : 0;
        if (FarSleep && PlayerDistance > Max(FarSleepDistance, least)) return true;
        if ((afloat || AlwaysInView) && PlayerDistance < Max(NearAwakeDistance, least)) return false;
    }
    if (HasMoved() || Activity > RestlessSpeed) return false;
    if (World) {
        const auto push = World->GetForceField(GetNode().Get(), {State.Pos, Radius}, Mass);
        // A field that pushes hard enough keeps the body awake but leaves SleepTimer as it is, so
        // the count goes on from there when the push ends.
        if (push && push->force.GetNorm2() > 1) return false;
    }
    // Nothing resets the timer while the body lies still, so once it has reached RestTime, later
    // calls keep answering true.
    SleepTimer += dt;
    return SleepTimer >= RestTime;
}

bool PhysicObj_G::IsSleeping(f32 dt) {
    if (TestSleeping(dt) || !TestStreamGroundUnderFeed()) return true;
    // RestPoint follows only after the body has left its radius, so slow creeping adds up. At 0.02
    // per step, the third step reaches 0.06 and counts as a move.
    if (HasMoved()) RestPoint = State.Pos, SleepTimer = 0;
    if (Activity > RestlessSpeed) SleepTimer = 0;
    return false;
}

bool PhysicObj_G::FindGround() const {
    constexpr f32 Above = 0.5f, Depth = 100;
    ColLineResult_Z hit;
    // The line starts above the body's position, so that ground into which the body has sunk a
    // little is still found. It ends 99.5 below that position.
    return LookDown(State.Pos + VEC3F_UP * Above, Depth, {GroundProbeMask, 0}, hit);
}

bool PhysicObj_G::TestStreamGroundUnderFeed() {
    // A found ground is remembered until the state of the stream zones changes. A failed search is
    // repeated at each call, so the body can wake once its ground is there.
    if (GroundAlwaysValid || (GroundUnderFound && !HasStreamZoneStateChanged(State.Pos, StreamZones))) return true;
    return GroundUnderFound = FindGround();
}

void PhysicObj_G::SleepMe() {
    // Only the call that changes the state goes on, so repeated calls don't suspend the agent
    // again.
    if (std::exchange(Asleep, true)) return;
    SleepAgent();
    UpdateEngineWorldPos();
}

void PhysicObj_G::WakeMe() {
    // The group is woken even if this body is already awake, whereas the agent is restored only if
    // the body was asleep.
    if (PWorldGroup* company = World ? World->GetGroupOf(*this) : nullptr) company->Asleep = false;
    if (std::exchange(Asleep, false)) WakeAgent();
}

void PhysicObj_G::SleepAgent() {
    Agent_Z* item = GetAgent().Get();
    if (!item) return;
    // WakeAgent reverses both flags and then restores the agent. Keep the two methods in step.
    item->EnableFlag(AgentFlag::StaysSuspended);
    item->DisableFlag(AgentFlag::KeptBySuspend);
    item->Suspend();
}

void PhysicObj_G::WakeAgent() {
    Agent_Z* item = GetAgent().Get();
    if (!item) return;
    item->DisableFlag(AgentFlag::StaysSuspended);
    item->EnableFlag(AgentFlag::KeptBySuspend);
    item->Restore();
}

// ---- As an item

void PhysicObj_G::InitSleepItem() {
    if (Node_Z* own = GetNode().Get()) own->Hide(false);
    // Otherwise TestSleeping would report the body as awake, since this method doesn't set
    // ForcedSleep.
    NeverSleep = false;
    Asleep = ItemAsleep = true;
    Stop();
    SleepAgent();
    DisableFlag(ActiveFlags);
}

void PhysicObj_G::ExitSleepItem() {
    InitSleepItem();
    // TestSleeping checks this first, so no other option can keep the body awake. InitPhysics
    // clears it once the node is visible again.
    ForcedSleep = true;
}

void PhysicObj_G::SleepItem() {
    if (ItemMgr_G* items = ItemMgr()) items->LetItem(GetAgent());
    ExitSleepItem();
}

void PhysicObj_G::WakeItem() {
    // Unlike WakeMe, this restores the agent whatever the state was, and leaves the body's group
    // alone.
    Asleep = ItemAsleep = false;
    WakeAgent();
}

// ---- Its agent

void PhysicObj_G::FindPlayer() {
    if (!PositionValid) return;
    Vec3f player;
    PlayerKnown = GetPlayerPos(player);
    // When the player isn't found, PlayerDistance keeps its last value.
    if (PlayerKnown) PlayerDistance = (player - State.Pos).GetNorm();
}

void PhysicObj_G::SwitchOn(bool withShadow) {
    if (ActSetB) EnableFlag(MoverFlag::Depth);
    // Without `withShadow`, the shadow flag stays as it was; it isn't cleared.
    if (ActSetNear && withShadow) EnableFlag(MoverFlag::Shadow);
    if (ActSetA) EnableFlag(GroundFlagsOfStep);
    WakeAgent();
    AgentActive = true;
}

void PhysicObj_G::SwitchOff() {
    AgentActive = false;
    DisableFlag(MoverFlag::Depth | GroundFlagsOfStep);
    if (!ActSetNear || PlayerDistance > ShadowDistance) DisableFlag(MoverFlag::Shadow);
    if (!ActKeepAgent) SleepAgent();
}

void PhysicObj_G::UpdateLighting(f32 dt) {
    const Node_Z* own = GetNode().Get();
    if (!own || own->HasFlag(NodeFlag::Hidden)) return;
    if (IT_DYNBASE_G* item = AgentActive ? GetItem() : nullptr) item->UpdateReplaceObject();
    if (ActKeepAgent) EnableFlag(MoverFlag::Volumes);

    // At first the agent runs until the body knows whether there is water.
    if (ActEveryFrame || !LightInit || (!DepthFound && ActSetB)) {
        FindPlayer();
        SwitchOn(true);
        LightInit = true;
        // Without ground the body goes to sleep and its steps can't look for water. Counting the
        // depth as found lets it leave this branch, so its agent needn't run in every frame.
        if (!NeverSleep && ActSetB && !TestStreamGroundUnderFeed()) DepthFound = true;
        return;
    }
    if (ObjectDatas_Z* data = own->GetObjectDatas(); data && data->HasFlag(ObjectDataFlag::WasDrawn)) {
        // The flag is cleared here, so finding it set next time means that the body was drawn
        // again in between.
        data->DisableFlag(ObjectDataFlag::WasDrawn);
        // Update the distance to the player. Otherwise, a body that fell asleep because he was far away would stay
        // asleep when he comes near.
        FindPlayer();
        if (!AgentActive) SwitchOn(true);
        return;
    }
    WakeCheckTimer -= dt;
    if (WakeCheckTimer <= 0) {
        // The random part spreads the checks of many bodies over different frames.
        WakeCheckTimer = 1 + 0.1f * f32(Alea(0, 10));
        FindPlayer();
        if (!AgentActive) SwitchOn(PlayerDistance < ShadowDistance);
    } else if (AgentActive) {
        // The frame after a check ends up here, because the timer is positive again. That limits
        // the agent of a body that isn't drawn to a single frame.
        SwitchOff();
    }
}
