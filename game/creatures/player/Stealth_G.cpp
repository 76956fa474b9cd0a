/*
 * Turns the reports of viewers into a gauge that fills until the player is caught. Reports only
 * change the two lists. Update first drops absent viewers, then Notice raises SeenLevel for the
 * first one on the sight list, or Drain lowers it when nobody sees him. The danger sign comes
 * after this, because it shows only while the gauge is empty, and the catch is last. lastViewer
 * links the two paths: Notice compares it with the current viewer, and Drain clears it once the
 * gauge is empty.
 */
#include "Stealth_G.h"
#include "Enemies_G.h"
#include "GuardAgent_G.h"
#include "HitTests_G.h"
#include "IT_Carrying.h"
#include "InGamePlayer_G.h"
#include "LevelAgent_G.h"
#include "LevelManipulator_G.h"
#include "MaterialAnim_Z.h"
#include "NodeTools_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "States_G.h"
#include <algorithm>

namespace {

InGamePlayer_G* MainHud() {
    const Player_G* first = MainPlayer();
    return first ? first->GetPlayerHud() : nullptr;
}

bool IsGuard(const Agent_ZHdl& viewer) { return AgentCast<GuardAgent_G>(viewer.Get()) != nullptr; }

// A creature without a mover counts as absent, as does one whose mover is Dead. Other agents only
// need a node that isn't hidden.
bool IsPresent(Agent_Z* viewer) {
    const Node_Z* node = viewer ? viewer->GetNode().Get() : nullptr;
    if (!node || node->HasFlag(NodeFlag::Hidden)) return false;
    const Creatures_G* creature = AgentCast<Creatures_G>(viewer);
    return !creature || (creature->GetMover() && !creature->GetMover()->Dead);
}

MaterialAnim_ZHdl PortraitOf(Agent_Z& viewer) {
    const Enemies_G* enemy = AgentCast<Enemies_G>(&viewer);
    return GuardAgent_G::GetVolumeMaterial(enemy ? enemy->GetDummyNode() : viewer.GetNode().Get(), 0);
}

/// The seconds that the viewer needs to catch him from where it is.
f32 TimeToBeCaught(const PlayerMove_G& player, Agent_Z& viewer) {
    GuardLimits_G limits{.distMin = player.GetPlayerPP(Slot::SeenNearDistance),
                         .distMax = player.GetPlayerPP(Slot::SeenFarDistance),
                         .valueMin = player.GetPlayerPP(Slot::SeenNearTime),
                         .valueMax = player.GetPlayerPP(Slot::SeenFarTime)};
    if (const GuardAgent_G* guard = AgentCast<GuardAgent_G>(&viewer)) {
        if (guard->Kills()) return guard->GetKillTime();
        guard->UpdateGuardParameters(limits);
    } else if (const Enemies_G* enemy = AgentCast<Enemies_G>(&viewer)) {
        enemy->UpdateGuardParameters(limits);
    }
    const f32 distance = (PlaceOf(viewer) - player.Position).HGetNorm();
    // With limits of 2 and 10, a distance of 4 gives 0.25. The first two cases also keep the
    // division from being reached when both limits are equal.
    const f32 remoteness = distance <= limits.distMin ? 0
                           : distance >= limits.distMax
                               ? 1
                               : (distance - limits.distMin) / (limits.distMax - limits.distMin);

    // A player who keeps failing gets more time before he is caught: `pace`, the speed at which the gauge rises, sinks
    // as `setbacks` grows. It would be 0 at `Standstill`, but never falls below `Slowest`.
    constexpr f32 Standstill = 200, Slowest = 0.5f;
    const f32 setbacks = LevelManipulator_G::Get().GetDifficulty(Setback::Fight);
    // At 50 setbacks the pace is 0.75, so 3 seconds become 4. From 100 on it stays at 0.5, which
    // doubles the time.
    const f32 pace = Clamp((Standstill - setbacks) / Standstill, Slowest, 1.0f);
    return std::lerp(limits.valueMin, limits.valueMax, remoteness) / pace;
}

void Catch(PlayerMove_G& player) {
    IT_Carrying* stick = IT_Carrying::CarriedBy(player);
    // A stick that has hit a mouse trap (StateFlag) is used up. Remove it, because ForceCurrentState would throw it.
    if (stick && player.CurrentState == State::CARRYUSESTICK && player.StateFlag) {
        stick->StopCarryObject(false, false);
        stick->TakeAway();
    }
    player.ForceCurrentState(State::SEENBYHUMAN);
}

} // namespace

// ---- The lists

bool Stealth_G::Viewers::Has(const Agent_Z& viewer) const {
    return agents.Contains(Agent_ZHdl(viewer.GetHandle())) >= 0;
}

// Guards stay together at the front: with two guards and a creature listed, a new guard goes to
// index 2 and a new creature to index 3. A viewer that is already listed keeps its place, so
// repeated reports don't change who is first.
void Stealth_G::Viewers::Set(const Agent_Z& viewer, bool listed) {
    const Agent_ZHdl handle(viewer.GetHandle());
    const s32 index = agents.Contains(handle);
    if (index >= 0 && !listed) agents.Remove(index);
    if (index >= 0 || !listed) return;
    const s32 behindGuards = s32(std::ranges::count_if(agents, IsGuard));
    agents.Insert(IsGuard(handle) ? behindGuards : agents.GetSize(), handle);
}

// Runs from the back, so that a removal doesn't shift entries that are still to be checked.
void Stealth_G::Viewers::DropAbsent() {
    for (s32 i = agents.GetSize(); i-- > 0;)
        if (!IsPresent(agents[i].Get())) agents.Remove(i);
}

void Stealth_G::OnSightGuard(bool add, const GuardAgent_G& guard) { sight.Set(guard, add); }
void Stealth_G::OnDangerGuard(bool add, const GuardAgent_G& guard) { danger.Set(guard, add); }

// Two passes over the list turn its order round. Presence is checked again, because a viewer may
// have vanished since the last Update. When there are more than 32, the creatures get the places
// first.
Stealth_G::Places Stealth_G::GetOnSightViewer() const {
    Places places;
    for (const bool guards : {false, true})
        for (const Agent_ZHdl& viewer : sight.agents)
            if (IsGuard(viewer) == guards && IsPresent(viewer.Get()) && !places.IsFull())
                places.Add(PlaceOf(*viewer.Get()));
    return places;
}

f32 Stealth_G::GetPaintTimeHumanInterface() { return MainHud() ? MainHud()->humanSight.GetSightTime() : 0; }

bool Stealth_G::IsStartingHumanInterface() {
    const f32 time = GetPaintTimeHumanInterface();
    return time > 0 && time <= 1;
}

// ---- A frame

void Stealth_G::Update(PlayerMove_G& player, f32 dt) {
    constexpr f32 HoldTime = 0.6f;
    const bool frozen = LevelAgent().PlayerInteractionsFreezed();
    sight.DropAbsent();
    danger.DropAbsent();
    if (SightHoldTime > 0) SightHoldTime -= dt;

    Seen = sight.First() && !frozen;
    if (Seen)
        Notice(player, *sight.First(), dt);
    else if (SeenLevel > 0)
        Drain(player, dt);
    if (!Seen && SeenLastFrame) SightHoldTime = HoldTime;
    // Notice has to see the value of the frame before, so this is set after it.
    SeenLastFrame = Seen;

    InDanger = SeenLevel <= 0 && danger.First() && !frozen;
    if (InGamePlayer_G* hud = InDanger ? MainHud() : nullptr) {
        hud->humanDanger.UpdateNeedToBeDrawn();
        hud->humanDanger.ChangeMaterial(PortraitOf(*danger.First()));
    }

    if (!player.IsInState(SP_HIT) && PST_IsSeenByHuman(&player)) {
        Catch(player);
        // Empty the list of those who see him. A viewer that stays on it would make the gauge rise again until it next
        // looks for him.
        FlushOnSight();
    }
    UnseenTime = Max(UnseenTime - dt, 0.0f);
    AttackGraceTime = Max(AttackGraceTime - dt, 0.0f);
}

void Stealth_G::StartGraceTime() {
    constexpr f32 Always = 2.5f, PerSetback = 0.005f, LeastMore = 3;
    // The minimum of 3 holds up to 600 setbacks; 800 give 2.5 + 4 = 6.5 seconds. The result
    // replaces whatever was left of an earlier grace time.
    AttackGraceTime = Always + Max(PerSetback * LevelManipulator_G::Get().GetDifficulty(Setback::Fight), LeastMore);
}

void Stealth_G::Notice(const PlayerMove_G& player, Agent_Z& viewer, f32 dt) {
    const Agent_ZHdl handle(viewer.GetHandle());
    const bool isNew = !(std::exchange(lastViewer, handle) == handle);
    if (InGamePlayer_G* hud = MainHud()) {
        hud->humanSight.UpdateNeedToBeDrawn();
        hud->humanSight.ChangeMaterial(PortraitOf(viewer));
        if (isNew || (!SeenLastFrame && SightHoldTime <= 0)) hud->humanSight.StartOver();
    }
    if (isNew) ForgetSeen();
    CatcherGuard = IsGuard(handle) ? handle : Agent_ZHdl();
    CatcherCreature = IsGuard(handle) ? Agent_ZHdl() : handle;

    const f32 time = TimeToBeCaught(player, viewer);
    // With a time of 2 seconds, a frame of 0.02 adds 0.01. A time of 0 fills the gauge at once and
    // avoids the division.
    SeenLevel = time > 0 ? Min(SeenLevel + dt / time, 1.0f) : 1;
    ForgetDelay = player.GetPlayerPP(Slot::SeenForgetDelay);
}

void Stealth_G::Drain(const PlayerMove_G& player, f32 dt) {
    constexpr f32 LongestDelay = 0.9f;
    // Notice refills the delay in each frame, so it counts from the last sight. However long the
    // tuned delay is, no more than 0.9 seconds of it remain after the first step.
    ForgetDelay = Clamp(ForgetDelay - dt, 0.0f, LongestDelay);
    if (ForgetDelay > 0) return;
    const f32 time = player.GetPlayerPP(Slot::SeenDecayTime);
    SeenLevel = time > 0 ? Max(SeenLevel - dt / time, 0.0f) : 0;
    if (SeenLevel > 0) return;
    SightHoldTime = 0;
    lastViewer = {};
}
