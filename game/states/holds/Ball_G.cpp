// The hero on a ball. He steers it, and it carries him. With several players in the game he can't get off.
#include "IT_BallWalk_G.h"
#include "LinkMoves_G.h"
#include "PlayerMove_G.h"
#include "ScriptManager_G.h"
#include "StateTools_G.h"
#include "Steering.h"

namespace {

// Takes the hero from landing on a ball to walking on it. PST_DoesLandBall stores the ball it
// finds in `RiddenBall`, and the states look it up again through BallOf on every frame, going to
// WAIT if it is gone. PST_Func_LandBall brings him to the ball's top, PST_Func_LandBallEnd makes
// him its creature and plays the landing, and PST_Func_BallWalking then lets him steer. Both of
// these last two states release the ball in EndRide, so each has to call SetCreature on entry.
constexpr s32 Sectors = 8;
constexpr f32 Rolling = 0.1f; // units a second; a slower ball counts as still

// Null when no ball is stored or its agent is no longer valid. The cast isn't checked, so
// `RiddenBall` must hold nothing but balls.
IT_BallWalkMove_G* BallOf(const PlayerMove_G* c) {
    ObjectMove_Z* ball = c->RiddenBall.Get();
    return ball && ball->GetAgent().IsValid() ? static_cast<IT_BallWalkMove_G*>(ball) : nullptr;
}

void RestOn(PlayerMove_G* c, const IT_BallWalkMove_G& ball) {
    c->SetSupportNode(ball.GetNode());
    c->DisableFlag(MoverFlag::SticksToGround);
}

void Ride(PlayerMove_G* c, const IT_BallWalkMove_G& ball) {
    RestOn(c, ball);
    c->AlignBodyAlways = true;
    c->Node->DisableFlag(NodeFlag::Collides);
}

/// Cleans up in the last call of a state. Always false, so that the state can return it.
bool EndRide(PlayerMove_G* c) {
    c->SetSupportNode({});
    c->AlignBodyAlways = false;
    if (IT_BallWalkMove_G* ball = BallOf(c)) ball->UnSetCreature();
    return false;
}

void Tread(PlayerMove_G* c, const IT_BallWalkMove_G& ball) {
    constexpr f32 SlowestTread = 0.2f;
    if (ball.GetRollingSpeed() <= Rolling) {
        PST_TOOLS_SwitchAnim(c, Anim::BallWait);
        return;
    }
    // A negative sector means that the ball has no clear direction, and the current animation
    // stays. The remainder turns sector 8, a full turn, back into 0.
    if (const s32 sector = PST_TOOLS_GetBallAnimation(c); sector >= 0)
        PST_TOOLS_SetSameTimeAnim(c, Anim::BallWalk + sector % Sectors, UsualBlend);
    // Steps keep pace with the ball but never drop below `SlowestTread`: at a rolling speed of
    // 0.15 the animation still plays at 0.2.
    PST_TOOLS_SetAnimSpeed(c, Max(ball.GetRollingSpeed(), SlowestTread));
}

} // namespace

bool PST_DoesLandBall(CreaturesMove_G* c, PCommand_Z& command) {
    PlayerMove_G* player = c->AsPlayer();
    if (!player) return false;
    for (IT_BallWalk_G* ball : IT_BallWalk_G::instances) {
        // The first ball that accepts the landing wins. If none does, `RiddenBall` keeps its old
        // value.
        if (!ball->CanLand(c->GetPos(), c->GetNode())) continue;
        player->RiddenBall = ball->GetObjectMove();
        return true;
    }
    return false;
}

// Gives the direction of the ball's motion relative to the hero's front, rounded to the nearest
// eighth of a turn, or -1 for a ball that is nearly still. The result can be 8: -10 degrees
// becomes 350, which gives 7.78, and adding 0.5 and truncating yields 8. Callers must wrap it.
s32 PST_TOOLS_GetBallAnimation(const PlayerMove_G* player) {
    constexpr f32 Turn = 2 * Pi;
    const IT_BallWalkMove_G* ball = BallOf(player);
    if (!ball || ball->GetSpeed().GetNorm() < Rolling) return -1;
    const f32 angle = YawBetween(ball->GetSpeed(), Facing(player));
    return TruncToS32((angle < 0 ? angle + Turn : angle) * Sectors / Turn + 0.5f);
}

bool PST_Func_LandBall(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->SetSupportNode({});
        return false;
    }
    IT_BallWalkMove_G* ball = BallOf(c);
    if (!ball) return c->Request(State::WAIT);
    if (c->StateEntered) {
        PlaySound(c, Sound::JumpOnto);
        BeginTimedState(c, Anim::BallLand);
        PST_TOOLS_CalcTimeForLink(c, ball->GetTopPoint());
        ball->SetRiderNode(c->GetNode());
    }
    // The ball may roll on during the jump, so the target is taken anew each frame.
    PST_TOOLS_UpdateTimeForLink(c, ball->GetTopPoint());
    RestOn(c, *ball);
    return CheckPlayerHit(c) || (c->TimeInState > c->LinkTime && c->Request(State::LANDBALLEND));
}

bool PST_Func_LandBallEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndRide(c);
    IT_BallWalkMove_G* ball = BallOf(c);
    if (!ball) return c->Request(State::WAIT);
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PlaySound(c, Sound::Land);
        StartTimedAnim(c, Anim::BallLandEnd);
        ball->SetCreature(c);
    }
    Ride(c, *ball);
    c->SetMyFuturePos(ball->GetTopPoint());
    if (CheckPlayerHit(c)) return true;
    c->SetWatchTotalSpeed(c->GetFront());
    return CheckTimeUp(c, State::BALLWALKING);
}

bool PST_Func_BallWalking(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Steered2 = 0.5f; // how far the stick must be pushed for the hero to turn in its direction, squared
    if (c->StateLeaving) return EndRide(c);
    IT_BallWalkMove_G* ball = BallOf(c);
    if (!ball) return c->Request(State::WAIT);
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PST_TOOLS_SetAnim(c, Anim::BallWait);
        ball->SetCreature(c);
    }
    // With several players the hit check is skipped along with the jump, so a hit doesn't end the
    // ride either.
    if (ScriptMgr().GetNbPlayer() <= 1 && (CheckJump(c, command) || CheckPlayerHit(c))) return true;

    // The line from the centre to the top serves as the ground normal, since the hero stands on
    // the ball and not on the level's ground.
    Vec3f up = ball->GetTopPoint() - ball->GetCentre();
    up.Normalize();
    c->AlignNormal = c->GroundNormal = up;
    c->SetMoverGroundNormal(up);
    Ride(c, *ball);
    if (command.Buttons[Button::Dash].JustPressed) ball->SetTurbo();
    // The limit is a push of about 0.71: at 0.7 the square is 0.49 and he keeps his direction, at
    // 0.75 it is 0.56 and he turns.
    c->SetWatchTotalSpeed(c->RunForce.GetNorm2() > Steered2 ? c->RunForce : c->GetFront());
    Tread(c, *ball);
    return false;
}
