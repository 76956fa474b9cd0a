/*
 * Sends a ghost along the volume's spline ahead of the hero on his raft. UpdateGhost moves it by
 * time, hurries it when the hero comes close, and stores its distance, which Update compares with
 * the volume's limit to decide on a loss. The ghost's state is saved together with the hero's
 * place, so that CancelCheckPoint can bring both back through SetUpMission(true). StartCourseAgain
 * instead resets the level and begins with a new ghost.
 */
#include "Mission_Raft.h"
#include "AnimFrame_Z.h"
#include "Console_Z.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "Lod_Z.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "NodeTools_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Spline_Z.h"
#include "States_G.h"
#include "Steering.h"
#include "Trigo_Z.h"
#include "V_RaftMove.h"

namespace {

/// Turns the ghost in the direction of the route, and leans it into the bends.
void TurnAlong(const SplineInfo_G& route, f32 ratio, Node_Z& ghost) {
    constexpr f32 LookAhead = 0.005f, LastTurn = 1 - LookAhead, SharpestBend = 0.2f;
    // Beyond 0.995 there is no point far enough ahead to compare with, so the ghost keeps its last
    // rotation.
    if (ratio >= LastTurn) return;
    Vec3f front = route.GetTangent(ratio);
    Vec3f ahead = route.GetPoint(ratio + LookAhead) - route.GetPoint(ratio);
    const Quat heading = YawRotation(O_Atan2(front.x, front.z));
    front.CHNormalize();
    ahead.CHNormalize();
    // The value grows with the angle between the direction here and the one a little further on,
    // and its sign tells the side. The clamp limits the lean to 2 * 0.2 = 0.4.
    const f32 bend = Clamp(ahead.x * front.z - ahead.z * front.x, -SharpestBend, SharpestBend);
    // The lean fades before the turning stops, so that it doesn't freeze at an angle: it is full
    // up to 0.99, half at 0.9925 and gone at 0.995.
    const f32 fadeOut = Min((LastTurn - ratio) / LookAhead, 1.0f);
    ghost.SetFromWorldRot(heading * Quat(-2 * bend * fadeOut, VEC3F_FRONT));
}

/// Puts a free raft back at its starting point if that is nearer to `place` than any free raft is now. After earlier
/// rides, the rafts may have drifted off, or be at the finish.
void FetchRaftTo(const Vec3f& place) {
    constexpr f32 Anywhere = 3e5f;
    const V_RaftMove* nearest = V_RAFT::NearestFree(place, Anywhere);
    // Without a free raft the limit is 0, which no distance can be below, so nothing is fetched.
    f32 least = nearest ? (nearest->GetPos() - place).GetNorm() : 0;
    V_RaftMove* fetched = nullptr;
    for (V_RAFT* agent : V_RAFT::instances) {
        V_RaftMove* raft = V_RaftMove::Of(agent);
        const Node_Z* body = raft && !raft->IsControlledByPlayer() ? raft->GetNode().Get() : nullptr;
        if (!body || !body->GetParent()) continue;
        // The starting place is relative to the raft's parent, so it follows a parent that has
        // moved.
        const Vec3f beginning = body->GetParent()->GetWorldMatrix() * raft->GetStartingLocalPos();
        const f32 distance = (beginning - place).GetNorm();
        if (distance < least) fetched = raft, least = distance;
    }
    if (fetched) fetched->ResetWithItem();
}

} // namespace

// ---- Starting

static constexpr Words_G RaftWords({{"DISTANCEKILLEDFROMRAFT", Takes::Number}});

void Mission_Raft::TellWords(WordList_G& words) { words.Add(RaftWords); }

void Mission_Raft::CheckNeeds(MissionNeeds_G& needs) {
    needs.EndVolume();
    needs.That(needs.CountRafts() > 0, "a raft");
    needs.Ornaments();
    needs.FailureCutscene();
}

void Mission_Raft::SetUpMission(bool restart) {
    constexpr f32 FadeTime = 0.2f;
    if (restart && Won) return StartCourseAgain(); // the rafts are at the finish
    ghost = {};
    ghostDistance = 0;
    lost = resetAfterCutscene = false;
    MissionTemplate_G::SetUpMission(restart);
    if (PlayerMove_G* hero = HeroMove()) PutHeroOnRaft(*hero, restart);

    const auto kill = EXT_Getparameter(GetVolumeNode(), RaftWords["DISTANCEKILLEDFROMRAFT"]);
    // A negative distance turns the check in HasLeftTheRafts off.
    killDistance = kill ? kill->Number(1) : -1;
    // This must follow PutHeroOnRaft, which brings back the saved ghost on a restart: its progress
    // decides which animations are rewound.
    FindStartActions();
    // A step of no time puts the ghost in its place and measures its distance before the first
    // frame.
    UpdateGhost(0);
    FadeIn(FadeTime);
}

void Mission_Raft::PutHeroOnRaft(PlayerMove_G& hero, bool restart) {
    if (!restart) {
        // The raft must be fetched before the next call looks for the nearest one. A hero who
        // already rides needs none.
        if (!V_RAFT::RiddenBy(hero)) FetchRaftTo(hero.GetPos());
        hero.ForcePlayerOnNearestRaft(false);
        // The start serves as the first checkpoint, so there is a place to return to before any
        // other is reached.
        return SaveCheckPoint(*Hero());
    }
    hero.PutAt(saved.position, saved.rotation);
    ghost = saved.ghost;
    hero.ForcePlayerOnNearestRaft(true);
}

void Mission_Raft::SaveCheckPoint(const Player_G& player) {
    if (const Node_Z* body = player.GetNode().Get()) saved = {ghost, body->GetWorldTranslation(), body->GetRotation()};
}

/// Finds the child nodes named STARTACTION, and rewinds the animations of those that the ghost hasn't passed yet.
void Mission_Raft::FindStartActions() {
    constexpr Name_Z StartAction("STARTACTION");
    startActions.Empty();
    const SplineInfo_G route = Volume->GetSpline();
    if (!route.spline) return;
    for (s32 i = 0; i < GetNbObjectSon(StartAction) && !startActions.IsFull(); ++i) {
        Node_Z* node = GetObjectSonId(StartAction, i);
        const PosActionGhost action{route.GetNearestRatio(node->GetWorldTranslation()), Node_ZHdl(node->GetHandle())};
        startActions.Add(action);
        // With the ghost at 0.5, an action at 0.3 keeps its animation as it is, and one at 0.7 is
        // rewound to be started later.
        if (action.ratio < ghost.progress) continue;
        if (Agent_Z* agent = node->GetAgent().Get(); agent && Lod_Z::Of(node)) agent->Reset();
        if (AnimFrame_Z* animation = AnimationOf(node)) animation->ResetAnim();
    }
}

void Mission_Raft::StartCourseAgain() {
    resetAfterCutscene = Won = false;
    // The reset comes before the set-up, which looks for a raft near the hero and saves his place
    // anew.
    RunLine("ResetGame 1");
    SetUpMission(false);
}

// ---- The ride

void Mission_Raft::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (interactionsFrozen || !HeroMove()) return;
    UpdateGhost(dt);
    // After a win the ghost still moves on, but the hero can no longer lose.
    if (IsSuccessUnderWay()) return;
    if (ghostDistance > Volume->GetGhostDistance() && !lost)
        Lose();
    else if (HasLeftTheRafts())
        StartCourseAgain();
}

Node_Z* Mission_Raft::GetGhostNode() const {
    // The ghost is the first child of the spline's node. Without one UpdateGhost does nothing, and
    // the distance stays 0.
    const Node_Z* route = Volume->GetSpline().node.Get();
    return route ? route->GetHeadSon() : nullptr;
}

void Mission_Raft::UpdateGhost(f32 dt) {
    constexpr f32 CatchUpRate = 3, LeastLead = 3, LeastLeadAtEnd = 6;
    // The ghost's time for the whole route, in seconds, if the mission's total time is 0.
    constexpr f32 DefaultTime = 10;
    Node_Z* node = GetGhostNode();
    const Node_Z* body = Hero() ? Hero()->GetNode().Get() : nullptr;
    if (!node || !body) return;
    const SplineInfo_G route = Volume->GetSpline();
    const Vec3f hero = body->GetWorldTranslation();
    const f32 totalTime = GetEditedTotalTime(), length = route.spline->GetBestLength(route.node);
    ghost.elapsed += dt;
    const f32 onSchedule = ghost.elapsed / (totalTime > 0 ? totalTime : DefaultTime);

    // The ghost hurries when the hero has passed it or comes too near.
    const f32 due = Min(onSchedule + ghost.offset, 1.0f);
    const Vec3f gap = route.GetPoint(due) - hero;
    const bool isPassed = gap * route.GetTangent(due) < 0;
    // A passed ghost has the whole gap to make up, otherwise only what its lead lacks. With the
    // hero 1 behind, 2 is missing; on a route of 300 and with dt 0.1, the offset grows by 3 * 0.1
    // / 300 * 2 = 0.002, or 0.6 along the route. A lead that is long enough changes nothing, so
    // the ghost never gives back what it gained.
    const f32 missing = isPassed ? gap.GetNorm() : (IsSuccessUnderWay() ? LeastLeadAtEnd : LeastLead) - gap.GetNorm();
    if (missing > 0 && length > 0) ghost.offset += CatchUpRate * dt / length * missing;

    const f32 before = std::exchange(ghost.progress, Min(onSchedule + ghost.offset, 1.0f));
    for (const PosActionGhost& action : startActions)
        if (action.ratio > before && action.ratio <= ghost.progress) StartAnimationOf(action.node.Get());

    const Vec3f place = route.GetPoint(ghost.progress);
    ghostDistance = (place - hero).GetNorm();
    TurnAlong(route, ghost.progress, *node);
    node->SetFromWorldTrans(place);
    node->Changed();
    node->Update();
}

void Mission_Raft::Lose() {
    // Set first, because the distance stays too great in the next frames and Update would lose the
    // mission again.
    lost = true;
    if (GetFailureCutscene().IsEmpty()) return MissionFailure(true);
    // If the cutscene doesn't play, its end can't restart the course through RtcShut, so that
    // happens at once.
    if (!PlayFailureCutscene()) return StartCourseAgain();
    RunLine("StartStrip");
    PushLine("EndStrip");
    resetAfterCutscene = true;
}

bool Mission_Raft::HasLeftTheRafts() const {
    constexpr f32 AlwaysNear = 2;
    if (killDistance < 0 || HeroMove()->IsInState(SP_RAFT)) return false;
    bool anyRaft = false;
    for (V_RAFT* agent : V_RAFT::instances) {
        const V_RaftMove* raft = V_RaftMove::Of(agent);
        if (!raft) continue;
        if ((raft->GetPos() - HeroMove()->GetPos()).GetNorm2() <= Max(killDistance, AlwaysNear)) return false;
        anyRaft = true;
    }
    // In a level without rafts, the hero can't have left them.
    return anyRaft;
}

// ---- What happens on the way

void Mission_Raft::RtcShut(const Name_Z& cutscene) {
    MissionTemplate_G::RtcShut(cutscene);
    if (resetAfterCutscene) StartCourseAgain();
}

void Mission_Raft::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    if (Started && IsFirstEnd(end)) MissionSuccess();
}

void Mission_Raft::PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G&) { SaveCheckPoint(player); }

bool Mission_Raft::CancelCheckPoint(Creatures_G&) {
    if (!Started || IsSuccessUnderWay()) return false; // no place has been saved yet, or none is needed any more
    FadeIn(UsualFadeTime);
    // The argument makes PutHeroOnRaft use the saved place and ghost instead of saving new ones.
    SetUpMission(true);
    ResetHeroCamera();
    return true;
}
