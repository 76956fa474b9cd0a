// How a player takes hold of a rope, a beam, a spot or a ball, and lets go of it.
#include "ActionHelper_G.h"
#include "AnimTools_G.h"
#include "IT_BallWalk_G.h"
#include "IT_Condition.h"
#include "JumpTools_G.h"
#include "MotionTools_G.h"
#include "NodeTools_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "PointJump_G.h"
#include "Ropes_G.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "Smooth_Z.h"
#include "States_G.h"
#include "Surfaces_G.h"
#include "V_RaftMove.h"

void PlayerMove_G::HideSignsOn(const Node_ZHdl& held) {
    if (const Node_Z* before = SignsHiddenOn.Get()) ActionHelper().HideAllHelpersOnNode(before, nullptr, false);
    SignsHiddenOn = held;
    if (held.IsValid()) ActionHelper().HideAllHelpersOnNode(held.Get(), nullptr, true);
}

void PlayerMove_G::SetCurrentRope(ObjRopes_G* rope) {
    if (rope || CurrentRope) HideSignsOn(rope ? rope->node : Node_ZHdl());
    if (CurrentRope && !rope) NoteLeaving(CurrentRope->node);
    CurrentRope = rope;
}

void PlayerMove_G::NoteLeaving(const Node_ZHdl& hold) {
    constexpr f32 NotCaughtFor = 0.3f;
    if (!LastCommand.Buttons[Button::Context].Pressed) return;
    JustLeft = hold;
    JustLeftTimer = NotCaughtFor;
}

/// Lets go of a rope or a spot that he still holds from an earlier state, if his current state doesn't use it. Other
/// code can change his state without releasing them.
void PlayerMove_G::ReleaseStaleHolds() {
    const bool onSpot = CurrentState >= State::LANDPOINTJUMP && CurrentState <= State::WAITPOINTJUMP;
    if (!onSpot) CurrentPointJump = nullptr;
    if (onSpot || !IsInState(SP_ROPE | SP_POLE | SP_LANDING)) SetCurrentRope(nullptr);
}

/// Lets him fall when his rope, beam, pole, spot, wall or raft has vanished.
void PlayerMove_G::FallIfHoldVanished() {
    V_RaftMove* raft = CurrentState == State::RAFT ? V_RAFT::RiddenBy(*this) : nullptr;
    const auto hasVanished = [&] {
        return (CurrentRope && !IsShown(CurrentRope->node.Get())) ||
               (CurrentPointJump && !IsShown(CurrentPointJump->node.Get())) ||
               (raft && !IsShown(raft->GetNode().Get())) || HasLostWall(this);
    };
    if (!hasVanished() || RtcScriptAgent_G::GetPlaying()) return; // a cutscene may hide things for a moment
    // What a cutscene or a rule about an event has hidden stays hidden until the rules are checked again. Do this now.
    Conditions().CheckOneCondition({});
    if (!hasVanished()) return;
    if (raft) raft->SetControllingPlayer(nullptr);
    ForceCurrentState(State::FALL);
}

// ---- Catching

void PlayerMove_G::CatchHolds(const PCommand_Z& command) {
    constexpr s32 PathPoints = 10;
    constexpr f32 PathStep = 0.051f; // seconds between two points of the path that his jump will take
    if (!Agent->HasRope() || !command.Buttons[Button::Context].Pressed || IsInState(SP_NOCATCH)) return;
    const bool mayCatchRope = !CurrentRope && RopeCatchTimer <= 0;
    if (IsInState(SP_JUMP) || CurrentState == State::IMPACTWATER) {
        Vec3f path[PathPoints];
        PST_TOOLS_GetNextJumpPositions(this, PathPoints, path, 0, PathStep);
        if (mayCatchRope) CatchRopeFromJump(path);
        if (!CurrentPointJump) CatchSpot(path);
    } else if (mayCatchRope && speed.y < 0) {
        CatchRopeFromFall();
    }
}

void PlayerMove_G::CatchRopeFromJump(std::span<const Vec3f> path) {
    constexpr f32 Reach = 0.38f;
    constexpr f32 HighestAbove = 0.1f; // how far above his feet the rope may be, as a fraction of his height
    Ropes_G& ropes = Ropes();
    const Vec3f here = GetPos(), front = Facing(this);
    Vec3f hit;
    ObjRopes_G* rope = ropes.GetNearestRopeFromArrayPos(path, &front, Reach, ROPE_TYPE::Balance, hit, true);
    if (!rope) {
        rope = ropes.GetNearestRopeFromPos(here, &front, Reach, ROPE_TYPE::Balance, nullptr, false);
        hit = here;
    }
    if (!rope || HasJustLeft(rope->node)) return;
    ColRopeInfo_G place;
    if (hit.y - here.y <= HighestAbove * Agent->GetPersoHeight() && rope->GetNearestRopeInfos(hit, place))
        LandOn(*rope, place.ratio, rope->IsBeam() ? State::LANDBEAMRUNJUMP : State::LANDROPEJUMP);
}

void PlayerMove_G::CatchRopeFromFall() {
    constexpr f32 Reach = 0.15f;
    // He grabs a rope that is more than this above his feet, and lands on a lower one. As a fraction of his height.
    constexpr f32 GrabsFrom = 0.25f;
    const Vec3f here = GetPos(), front = Facing(this);
    ObjRopes_G* rope = Ropes().GetNearestRopeFromPos(here, &front, Reach, ROPE_TYPE::Balance, nullptr, false);
    ColRopeInfo_G place;
    if (!rope || HasJustLeft(rope->node) || !rope->GetNearestRopeInfos(here, place)) return;
    const bool overhead = place.position.y - here.y > GrabsFrom * Agent->GetPersoHeight();
    LandOn(*rope, place.ratio, rope->IsBeam() ? State::LANDBEAMRUN : overhead ? State::AGGRIPROPE : State::LANDROPE);
}

void PlayerMove_G::LandOn(ObjRopes_G& rope, f32 ratio, State landing) {
    // The margin that keeps him away from the rope's ends (see GetRopePos), as a multiple of his height.
    constexpr f32 MarginOnBeam = 1.1f, MarginOnRope = 1;
    ForceCurrentState(landing);
    SetCurrentRope(&rope);
    RopePos = ratio;
    RopeHeight = Agent->GetPersoHeight() * (rope.IsBeam() ? MarginOnBeam : MarginOnRope);
}

void PlayerMove_G::CatchSpot(std::span<const Vec3f> path) {
    constexpr f32 Reach = 0.23f;
    const ObjPointJump_G* spot = PointJumps().GetNearestPointJumpFromArrayPos(GetPos(), path, Reach);
    if (!spot || HasJustLeft(spot->node)) return;
    ForceCurrentState(State::LANDPOINTJUMPJUMP);
    CurrentPointJump = spot;
}

/// Keeps two players on a rope from walking through each other. The second player's mover does this.
void PlayerMove_G::KeepApartOnRope(f32 dt) {
    // A rate for Smooth; the distance between them, as a fraction of the first player's height.
    constexpr f32 Rate = 3, Apart = 0.9f;
    const Player_G* first = CurrentRope && GetPlayerId() == 1 ? MainPlayer() : nullptr;
    PlayerMove_G* other = first ? first->GetPlayerMove() : nullptr;
    if (!other || other->CurrentRope != CurrentRope) return;
    const f32 room = Apart * first->GetPersoHeight(), gap = Min(room / CurrentRope->length, 1.0f);
    if (Abs(RopePos - other->RopePos) >= gap || (GetPos() - other->GetPos()).GetNorm() >= room) return;

    const f32 middle = Clamp((RopePos + other->RopePos) / 2, gap / 2, 1 - gap / 2);
    const f32 aside = RopePos > other->RopePos ? gap / 2 : -gap / 2;
    RopePos = Smooth(RopePos, Clamp(middle + aside, 0.0f, 1.0f), Rate, dt);
    other->RopePos = Smooth(other->RopePos, Clamp(middle - aside, 0.0f, 1.0f), Rate, dt);
}

// ---- For missions

bool PlayerMove_G::ForcePlayerOnNearestRope() {
    constexpr f32 Reach = 10;
    ObjRopes_G* rope = Ropes().GetNearestRopeFromPos(GetPos(), nullptr, Reach, ROPE_TYPE::Balance, nullptr, true);
    ColRopeInfo_G place;
    if (!rope || !rope->GetNearestRopeInfos(GetPos(), place)) return false;
    SetCurrentRope(rope);
    RopePos = place.ratio;
    RopeHeight = LeanAngle = 0;
    return Request(rope->IsBeam() ? State::WAITBEAMRUN : State::WAITROPE);
}

static bool IsRidden(const IT_BallWalk_G& ball) {
    for (s32 i = 0; i < ScriptMgr().GetNbPlayer(); ++i) {
        const Player_G* player = MainPlayer(i);
        const PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr;
        if (mover && mover->RiddenBall.Get() == ball.GetObjectMove().Get()) return true;
    }
    return false;
}

IT_BallWalk_G* PlayerMove_G::ForcePlayerOnNearestBall() {
    const auto placeOf = [](const IT_BallWalk_G* ball) { return ball->GetNode().Get()->GetWorldTranslation(); };
    IT_BallWalk_G* nearest = nullptr;
    for (IT_BallWalk_G* ball : IT_BallWalk_G::instances) {
        if (!ball->GetNode().IsValid() || IsRidden(*ball)) continue;
        if (!nearest || (placeOf(ball) - GetPos()).GetNorm2() < (placeOf(nearest) - GetPos()).GetNorm2())
            nearest = ball;
    }
    if (!nearest) return nullptr;
    RiddenBall = nearest->GetObjectMove();
    SetPos(placeOf(nearest) + VEC3F_UP);
    Request(State::BALLWALKING);
    return nearest;
}

bool PlayerMove_G::ForcePlayerOnNearestRaft(bool moveRaft) {
    constexpr f32 Anywhere = 3e5f;
    if (V_RAFT::RiddenBy(*this)) return false;
    // The hero would fall off a hidden raft, so prefer one that is shown. But if he is put onto the raft because a
    // mission starts, that raft may still be hidden until the next frame.
    V_RaftMove* raft = V_RAFT::NearestFree(GetPos(), Anywhere, moveRaft);
    if (!raft) return false;
    moveRaft ? raft->ResetAndSetPos(GetPos()) : SetMyPos(raft->GetPos());
    raft->ForceControlledByPlayer(this);
    // Texts may follow at once. They would stop a blend in mid-step.
    PST_TOOLS_SwitchAnimNoSmooth(this, raft->GetRiderAnim(RaftAnim::Wait));
    return true;
}

bool PlayerMove_G::GetNearestRaftSpeed(Vec3f& out) const {
    constexpr f32 Reach = 1.5f;
    const V_RaftMove* raft = V_RAFT::NearestFree(GetPos(), Reach);
    out = raft ? raft->State.Speed : VEC3F_NULL;
    return raft != nullptr;
}
