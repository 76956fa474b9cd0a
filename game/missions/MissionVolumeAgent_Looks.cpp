// How the things around a volume show whether its mission is open, running or won.
#include "ActionHelper_G.h"
#include "ActiveMissions_G.h"
#include "CollisionVol_Z.h"
#include "Creatures_G.h"
#include "EnemyDummyGen.h"
#include "EnemyGenerator_G.h"
#include "GroupTriggerZone_G.h"
#include "IT_Carrying.h"
#include "MissionInfo_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "ThingTools_G.h"

// Makes the level show whether a mission is closed, open, running or won. The child volumes do
// this in two ways: they start and reset animations, or they hide and show the nodes to which they
// link. HideThings and InitLooks set up the picture when the level starts or is reset, and
// CheckAnims brings it up to date later. They share the `started` flags of the child volumes,
// which keep an animation from starting again at every check. ShowStart, AbandonMission and
// BringBack accompany the start and the end of a mission.
static bool LinksTo(const CollisionVol_Z& volume, const Node_Z& node) {
    for (s32 i = 0; const Node_Z* linked = volume.GetNodeParam(i).Get(); ++i)
        if (linked == &node) return true;
    return false;
}

void MissionVolumeAgent_G::VolumeHide(const CollisionVol_Z& volume, bool hide) {
    // Nodes that are gone are left alone, so showing the links doesn't bring back what was broken
    // or taken.
    for (s32 i = 0; Node_Z* linked = volume.GetNodeParam(i).Get(); ++i)
        if (!IsGone(*linked)) hide ? linked->Hide(false) : linked->UnHide(false);
}

void MissionVolumeAgent_G::CheckAnims() {
    for (MissionVolumeAgent_G* volume : instances) {
        // When an open mission is won, OPEN stays as it is, the animations of WIN start and those
        // of OPENNOTWON are reset.
        volume->ShowState(StateVolume::Open, volume->mission && volume->mission->IsOpened());
        volume->StartVolumeWin(false);
        volume->ShowState(StateVolume::OpenNotWon, volume->IsToBeWon());
        volume->KillEnemyIfWon();
    }
}

void MissionVolumeAgent_G::HideThings() {
    if (IsMissionActive(*this)) return;
    // Whether the things below the volume are hidden depends on the mission's type, but the crowds
    // are hidden for every type.
    if (MissionInfo_G::Of(id.type).HideSonsAtInit) HideBelow(GetNode().Get());
    HideGroups(true);
}

void MissionVolumeAgent_G::InitLooks() {
    // Without this, ShowState would take the animations for started after a reset of the level and
    // not start them again.
    for (StateSon& son : stateSons) son.started = false;
    ShowState(StateVolume::OpenNotWon, IsToBeWon());
    ShowState(StateVolume::Open, mission && mission->IsOpened());
    // Also sets the flag `started` of a won mission, so that a later CheckAnims doesn't play the
    // animations of an old win.
    StartVolumeWin(true);
    // `passed` is set only when there is a mission, so `mission` needs no test of its own here.
    if (passed && mission->IsWon() && GetVolume()) GetVolume()->PlayAnimsThrough();
    // The node isn't tested, because InitVolume returns early without one.
    for (const Node_Z* son = GetNode().Get()->GetHeadSon(); son; son = son->GetNext())
        if (!son->GetObject() && son->GetName() == Name_Z("ACTIONHELPER"))
            ActionHelper().AddActionHelper({.node = Node_ZHdl(son->GetHandle()), .mission = mission});
}

CollisionVol_Z* MissionVolumeAgent_G::GetStateVolume(StateVolume which) {
    return CollisionVol_Z::Of(SonOf(which).node.Get());
}

void MissionVolumeAgent_G::ShowState(StateVolume which, bool holds) {
    CollisionVol_Z* volume = GetStateVolume(which);
    if (!volume) return;
    // Stores the new state and gets that of the last call, so a state that goes on holding doesn't
    // start the animations twice.
    const bool wasStarted = std::exchange(SonOf(which).started, holds);
    if (!holds) volume->ResetNodeAnims();
    if (holds && !wasStarted) volume->StartNodeAnims();
}

void MissionVolumeAgent_G::StartVolumeWin(bool atEnd) {
    CollisionVol_Z* volume = GetStateVolume(StateVolume::Win);
    // The exchange must stay the last test. It then sets the flag only once the mission is won;
    // placed earlier, it would mark the animations as started before the win, and they would never
    // play.
    if (!volume || !mission || !mission->IsWon() || std::exchange(SonOf(StateVolume::Win).started, true)) return;
    if (!atEnd) return volume->StartNodeAnims();
    for (s32 i = 0; i < volume->GetNbNodeAnim(); ++i)
        if (AnimFrame_Z* animation = volume->GetNodeAnim(i).Get()) animation->SetAnimOnTime(animation->GetDuration());
}

void MissionVolumeAgent_G::StartVolumeStart() {
    // Doesn't use the flag `started`, so the animations start at each call, also when a reset of
    // the level repeats the start.
    if (CollisionVol_Z* volume = GetStateVolume(StateVolume::Start)) volume->StartNodeAnims();
}

void MissionVolumeAgent_G::ShowStart() {
    StartVolumeStart();
    // Showing comes before hiding, so a node to which both volumes link ends up hidden.
    HideLinksOf(StateVolume::MissionUnHide, false);
    HideLinksOf(StateVolume::MissionHide, true);
}

void MissionVolumeAgent_G::AbandonMission() {
    if (CollisionVol_Z* volume = GetStateVolume(StateVolume::Abandon)) volume->ResetNodeAnims();
    const Node_Z* own = GetNode().Get();
    // Takes only the sons that are visible now. One that was hidden for another reason isn't noted
    // and stays hidden at the next start.
    for (Node_Z* son = own ? own->GetHeadSon() : nullptr; son; son = son->GetNext())
        if (CollisionVol_Z::Of(son) && !son->HasFlag(NodeFlag::Hidden)) son->Hide(false), BringBackAtStart(*son);
}

void MissionVolumeAgent_G::BringBack() {
    // Resets things that can be carried and shows other nodes. Handles whose node no longer exists
    // are passed over.
    for (const Node_ZHdl& taken : toBringBack) {
        if (IT_Carrying* thing = AgentOf<IT_Carrying>(taken.Get()))
            thing->Reset();
        else if (Node_Z* node = taken.Get())
            node->UnHide(false);
    }
    // Each request holds for one start. Whatever is to come back next time has to be noted again.
    toBringBack.Flush();
    // The nearest volume above the creature must be this one, so creatures that belong to a volume
    // nested in this one aren't shown.
    for (const Creatures_G* creature : Creatures_G::instances)
        if (Node_Z* body = creature->GetNode().Get(); body && GetVolumeAbove(*body) == this) ShowBelow(body);
}

void MissionVolumeAgent_G::HideLinksOf(StateVolume which, bool hide) {
    // Noted even if there is no such child volume. ShowAfterRtc relies on this flag to know that
    // there is something to show again.
    if (which == StateVolume::HideByRtc) hidesByRtc = hide;
    if (const CollisionVol_Z* volume = GetStateVolume(which)) VolumeHide(*volume, hide);
}

void MissionVolumeAgent_G::ShowAfterRtc() {
    // The flag is cleared only when no mission is on the volume any more. Until then it stays set,
    // and the end of a later cutscene can still show the nodes.
    for (MissionVolumeAgent_G* volume : instances) {
        // A mission that goes on decides for itself: a chase keeps its nodes hidden until it ends.
        if (Missions().GetMissionOn(*volume) || !std::exchange(volume->hidesByRtc, false)) continue;
        const CollisionVol_Z* hidden = volume->GetStateVolume(StateVolume::HideByRtc);
        const CollisionVol_Z* onlyInMission = volume->GetStateVolume(StateVolume::MissionUnHide);
        for (s32 i = 0; Node_Z* linked = hidden ? hidden->GetNodeParam(i).Get() : nullptr; ++i)
            if (!IsGone(*linked) && (!onlyInMission || !LinksTo(*onlyInMission, *linked))) linked->UnHide(false);
    }
}

void MissionVolumeAgent_G::HideAllVolumesSon(bool hide) {
    const Node_Z* own = GetNode().Get();
    // Unlike AbandonMission, this doesn't note which sons were visible. Showing them therefore
    // also shows those that something else has hidden.
    for (Node_Z* son = own ? own->GetHeadSon() : nullptr; son; son = son->GetNext())
        if (CollisionVol_Z::Of(son)) hide ? son->Hide(false) : son->UnHide(false);
}

void MissionVolumeAgent_G::HideGroups(bool hide) {
    const Node_Z* own = GetNode().Get();
    for (const Node_Z* son = own ? own->GetHeadSon() : nullptr; son; son = son->GetNext())
        if (auto* zone = AgentOf<GroupTriggerZone_G>(son)) zone->HideManagement(hide);
}

void MissionVolumeAgent_G::KillEnemyIfWon() {
    if (!Options.KillEnemyIfWon || !mission || !mission->IsWon()) return;
    const MissionTemplate_G* running = Missions().GetMissionTemplate(mission);
    // Leave the enemies alone while the mission is being played again: it needs them.
    if (running && running->Started && !running->Won) return;
    const EnemyGenerator_G* generator = EnemyGenerator();
    const Node_Z* own = GetNode().Get();
    for (const Node_Z* son = own && generator ? own->GetHeadSon() : nullptr; son; son = son->GetNext()) {
        // Only a son without an object is looked up as the place of an enemy.
        EnemyDummyGen* dummy = son->GetObject() ? nullptr : generator->GetDummyForNode(Node_ZHdl(son->GetHandle()));
        if (!dummy || dummy->GetState() == DUMMY_STATES::Finished) continue; // this enemy has already been counted
        // Comes before the enemy is reported as killed. The state Finished makes later checks pass
        // it over, so that it counts once.
        dummy->Remove(DUMMY_STATES::Finished);
        MissionManager_G::EnemyKilled(generator->GetDummyId(dummy));
    }
    HideGroups(true);
}
