/*
 * Looks after the ball as a thing in the game: it joins and leaves the list of balls, lets
 * creatures land, goes away and comes back. Explode hides the ball, starts the behaviour
 * CheckRespawn and sends a message timed for two seconds later. While that behaviour is active,
 * the ball counts as away and CanLand refuses everyone. CheckRespawn ends it only once the ball is
 * back and shown again.
 */
#include "IT_BallWalk_G.h"
#include "ActionHelper_G.h"
#include "Flags_G.h"
#include "Game_Z.h"
#include "IT_Carrying.h"
#include "Log_Z.h"
#include "Message_G.h"
#include "ReturnToStart_G.h"
#include "ScriptManager_G.h"
#include "ThingTools_G.h"
#include <algorithm>

IT_BallWalk_G::IT_BallWalk_G() {
    DisableFlag(AgentFlag::Mover);
    EnableKind(AgentKind::WalkingBall);
}

void IT_BallWalk_G::Init() {
    MovingAgent_Z::Init();
    NewObjectMove("IT_BallWalkMove_G");
}

void IT_BallWalk_G::RegisterWithGame(const Game_ZHdl& newGame) {
    constexpr f32 ActiveInARace = 10; // how near a camera must be for a ball without a rider to move
    MovingAgent_Z::RegisterWithGame(newGame);
    const Node_Z* own = GetNode().Get();
    if (!own || !GetMover() || !newGame.IsValid()) return;
    if (!GetMover()->HasBody()) return LogLine("Node %s: it can't roll without the sphere DURL", own->GetDebugName());

    instances.Add(this);
    if (newGame.Get()->GetNbVp() > 1) {
        EnableFlag(AgentFlag::KeptBySuspend);
        Restore();
    }
    ActionHelper().AddActionHelper({.node = GetNode(), .offset = VEC3F_UP * IT_BallWalkMove_G::Height});
    // The distance is stored squared, so 10 units become 100.
    if (ScriptMgr().GetNbPlayer() > 1) maxActiveDistance = ActiveInARace * ActiveInARace;
}

void IT_BallWalk_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    if (IT_BallWalkMove_G* ball = GetMover()) {
        // The rider must go first: UnSetCreature stops the rolling sound through the agent, which
        // the next line takes away.
        ball->UnSetCreature();
        ball->SetAgent({}); // this tells the rider that the ball is gone
    }
    MovingAgent_Z::UnRegisterFromGame(oldGame);
}

void IT_BallWalk_G::Reset() {
    MovingAgent_Z::Reset();
    if (GetMover()) SetPresent(true);
}

bool IT_BallWalk_G::CanLand(const Vec3f& position, const Node_ZHdl& creature) {
    constexpr f32 AboveOrBelow = 0.25f, Near = 0.3f, Reach = 0.2f;
    IT_BallWalkMove_G* ball = GetMover();
    if (!ball || !IsShown(GetNode().Get()) || !ball->IsFree() || IsAway()) return false;
    const Vec3f fromTop = position - (ball->GetPos() + VEC3F_UP * IT_BallWalkMove_G::Height);
    if (Abs(fromTop.y) > AboveOrBelow || fromTop.HGetNorm() >= Near) return false;
    // Between 0.2 and 0.3 to the side, the creature can't land yet, but the ball already stops
    // colliding with it, so that it can come closer. The first one keeps this place while its node
    // exists.
    if (!ball->GetRiderNode().IsValid()) ball->SetRiderNode(creature);
    return fromTop.HGetNorm() < Reach;
}

void IT_BallWalk_G::SetPresent(bool present) {
    // The caller must have checked that there is a mover.
    SetThingPresent(*GetMover(), present);
    if (ObjectDatas_Z* look = LookOf(GetNode().Get())) {
        Color color = look->GetDfltColor();
        color.a = present ? 1.0f : 0.0f;
        look->SetDfltColor(color);
    }
}

void IT_BallWalk_G::Explode() {
    constexpr f32 TimeAway = 2;
    if (!GetMover()) return;
    const Vec3f place = GetMover()->GetPos();
    PlayEffectOn(nullptr, Name_Z("FX_BallExplode"), &place);
    SetSound(Sound::Explosion);
    SetPresent(false);
    ActivateBehavior(&IT_BallWalk_G::CheckRespawn);
    SendTimed(msg_respawn, this, TimeAway);
}

void IT_BallWalk_G::SetOnGround() {
    constexpr f32 Above = 0.3f, Length = 0.35f;
    IT_BallWalkMove_G& ball = *GetMover();
    // The line starts 0.3 above the ball's origin and ends 0.05 below it, so the ball can be
    // lifted out of the ground but hardly lowered. If nothing is found, it stays where it is.
    const Segment_Z line = Segment_Z::Along(ball.GetPos() + VEC3F_UP * Above, VEC3F_DOWN, Length);
    if (ColLineResult_Z ground; ball.FindGround(line, ground)) ball.ResetPosAndRot(Vec3f(ground.Point), ball.GetRot());
}

void IT_BallWalk_G::CheckRespawn() {
    constexpr f32 Clearance = 0.3f, ClearanceWithLoad = 0.5f;
    if (!Message(msg_respawn)) return;
    const bool withLoad = std::ranges::any_of(IT_Carrying::instances, &IT_Carrying::IsUnderWay);
    // If the return is refused, the behaviour stays active, and the ball stays hidden and away.
    if (!ReturnToStart(*this, withLoad ? ClearanceWithLoad : Clearance)) return;

    const Vec3f place = GetMover()->GetPos();
    SetOnGround();
    PlayEffectOn(GetNode().Get(), Name_Z("FX_Respawn"), &place);
    SetSound(Sound::ThingReturns);
    SetPresent(true);
    DeactivateBehavior(&IT_BallWalk_G::CheckRespawn);
}
