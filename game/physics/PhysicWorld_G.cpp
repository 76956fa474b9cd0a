/*
 * Keeps the list of bodies and runs their frame. Update first sorts the bodies into groups, then
 * steps the groups, and only then ages the force fields and the contact storage. The world doesn't
 * own its bodies: it only links them through their World pointer and group numbers, which have to
 * be cleared whenever a body leaves or the world ends.
 */
#include "PhysicWorld_G.h"
#include "DebugSwitches_G.h"
#include "Globals_Z.h"
#include "IT_DYNBASE_G.h"
#include "Movie_Z.h"
#include "PhysicObj_G.h"
#include "PlayerQueries_G.h"
#include "ScriptManager_G.h"

PhysicWorld_G* PhysicWorld() { return ScriptMgr().GetPhysicWorld(); }

PhysicWorld_G::~PhysicWorld_G() {
    for (PhysicObj_G* body : Bodies) body->World = nullptr;
}

void PhysicWorld_G::Reset() {
    PhysWorldTime = SleepingGroupUpdateTime = 0;
    // The bodies stay in the world. Their group numbers are cleared before the groups vanish, so
    // the next Regroup places them anew.
    for (PhysicObj_G* body : Bodies) Groups.RemoveObj(*body);
    Groups.Empty();
    Fields.Empty();
}

void PhysicWorld_G::AddPWObj(PhysicObj_G* body) {
    if (body->World == this || !Bodies.Add(body)) return;
    // Must come before the lines below: the old world needs the body's group numbers to take it
    // out, and it sets World to null.
    if (body->World) body->World->RemovePWObj(body);
    if (Agent_Z* item = body->GetAgent().Get()) item->EnableKind(AgentKind::PhysicObject);
    body->GroupIndex = body->IndexInGroup = 0;
    body->World = this;
}

void PhysicWorld_G::RemovePWObj(PhysicObj_G* body) {
    const s32 index = GetPWObj(body);
    if (!index) return;
    Bodies.Remove(index);
    // Clears old marks, so that UpdateBounding recomputes only the group that loses this body.
    Groups.FlushInits();
    Groups.RemoveObj(*body);
    Groups.UpdateBounding();
    body->World = nullptr;
}

s32 PhysicWorld_G::GetPWObj(const PhysicObj_G* body) const {
    s32 index = Bodies.GetFirst();
    while (index && Bodies[index] != body) index = Bodies.GetNext(index);
    return index;
}

PWorldGroup* PhysicWorld_G::GetGroupOf(const PhysicObj_G& body) {
    return body.GroupIndex ? &Groups[body.GroupIndex] : nullptr;
}

bool PhysicWorld_G::IsHalted() { return gDebug.PauseDynamics || gData.MovieMgr->IsPlaying(); }

void PhysicWorld_G::Update(f32 dt) {
    constexpr f32 ShortestFrame = 0.001f;
    if (IsHalted()) return;
    dt = Max(dt, ShortestFrame);
    PhysWorldTime += dt;
    Regroup(dt);
    StepGroups(dt);
    for (PhysicObj_G* body : Bodies) body->UpdateLighting(dt);
    // Runs after the step, so a field that was added before this frame with a lifetime of 0 still
    // pushes once. Its time left then falls below 0 and it is removed.
    UpdateForceFields(dt);
    step.UpdatePenetrationList(dt);
}

void PhysicWorld_G::Regroup(f32 dt) {
    Groups.FlushInits();
    PendingPlace.Empty();
    for (PhysicObj_G* body : Bodies) {
        body->PermanentUpdate(dt);
        if (IT_DYNBASE_G* item = body->GetItem()) item->UpdateReplaceObjectTransp(dt);
        if (body->NeedsRegroup) {
            // Leaving the old group and joining again is what lets a group split when its bodies
            // have moved apart.
            Groups.RemoveObj(*body);
            PendingPlace.Add(body);
        } else if (!body->InitPhysics()) {
            Groups.RemoveObj(*body);
        } else if (!body->GroupIndex) {
            PendingPlace.Add(body);
        }
    }
    // Waits until all removals are done, and comes before AddObj, which tests and extends these
    // bounds.
    Groups.UpdateBounding();
    for (PhysicObj_G* body : PendingPlace)
        if (body->InitPhysics()) Groups.AddObj(*body);
    Groups.FlushGroups();
    Groups.MergeGroups();
}

void PhysicWorld_G::StepGroups(f32 dt) {
    constexpr f32 SleepersPeriod = 0.25f, SleepersDistance = 20;
    Vec3f player;
    const bool hasPlayer = GetPlayerPos(player);
    SleepingGroupUpdateTime -= dt;
    const bool isSleepersTurn = SleepingGroupUpdateTime <= 0;
    // The timer restarts at the full period, whatever it overshot. With frames of 0.1 s it goes
    // 0.15, 0.05, -0.05, so sleeping groups get a turn in every third frame.
    if (isSleepersTurn) SleepingGroupUpdateTime = SleepersPeriod;
    for (PWorldGroup& company : Groups)
        if (!company.Asleep ||
            (isSleepersTurn && (!hasPlayer || (company.Bound.Centre - player).GetNorm() <= SleepersDistance)))
            step.UpdateGroup(*this, company, dt);
}
