// What an enemy that keeps watch (GuardVision_G.h) does once it has noticed the hero. There are two kinds: a wanderer
// is startled, and catches the hero when it has seen him for long enough; a thrower throws something at him. Without a
// hero, both go back to WAIT.
#include "CommandFuncs_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "RtcScriptAgent_G.h"
#include "StateTools_G.h"

namespace {

using Step = bool(CreaturesMove_G* c, f32 dt, const PlayerMove_G& hero);

/// Runs any of these states: does what they share, and calls `step` for the rest. `step` answers true when it has asked
/// for another state.
bool Watch(CreaturesMove_G* c, f32 dt, Step* step) {
    // Comes before the test for the hero, so the position to face is cleared even when he is gone.
    if (c->StateLeaving) {
        c->ClearPositionToFace();
        return false;
    }
    const PlayerMove_G* hero = GetHeroMover();
    if (!hero) return c->Request(State::WAIT);
    if (c->StateEntered) PST_TOOLS_InitNormalState(c);
    // A step that answers true ends the frame here, without effects or a change of speed.
    if (step(c, dt, *hero)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    if (c->IsInState(SP_THROWINGGUARD))
        PST_TOOLS_ResetSpeed(c);
    else
        PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

// ---- The wanderer

void FollowWithHead(CreaturesMove_G* c, f32 dt) {
    CreaturesMove_G::TurnHeadTowardsPlayer(dt, c->HeadLookReset, c->HeadLookDir, c->Node, false);
}

bool Startle(CreaturesMove_G* c, f32 dt, const PlayerMove_G& hero) {
    constexpr f32 Ahead = 0.8f;     // the cosine of the angle within which the hero counts as ahead
    constexpr f32 LeastTime = 0.1f; // seconds until the enemy can lose sight of him
    if (RtcScriptAgent_G::IsPlayingRtc) return c->Request(State::WAIT);
    if (c->StateEntered) {
        StartTimedAnim(c, Anim::Startled);
        c->HeadLookReset = true;
        FaceHero(c);
    }
    FollowWithHead(c, dt);
    // A cosine of 0.8 allows about 37 degrees to either side. If the hero is at the enemy's own
    // position there is no direction, and the enemy doesn't turn.
    if (Vec3f way = hero.GetPos() - c->Position; way.CHNormalize() && FrontOf(*c->Node) * way < Ahead)
        return c->Request(State::SURPRISEDBYRUNNERTURN);
    if (c->TimeInState > LeastTime && !hero.Stealth.IsOnSightInterface())
        return c->Request(State::SURPRISEDBYRUNNEREND);
    if (c->TimeInState > c->StateDuration && Stealth_G::IsStartingHumanInterface()) {
        StartTimedAnim(c, Anim::Startled);
        // TimeInState isn't reset when the animation starts again, so the time that has passed is
        // added to the limit. An animation of 1 s that restarts at 1.02 s ends at 2.02 s.
        c->StateDuration += c->TimeInState;
    }
    return false;
}

bool TurnToHero(CreaturesMove_G* c, f32 dt, const PlayerMove_G& hero) {
    if (c->StateEntered) {
        PST_TOOLS_SetAnim(c, Anim::Startled);
        FaceHero(c);
        Vec3f way = hero.GetPos() - c->Position;
        if (!way.CHNormalize()) return c->Request(State::SURPRISEDBYRUNNER);
        // The sign of the dot product with the enemy's right tells the side. A hero straight
        // behind gives 0, and the enemy turns left.
        StartTimedAnim(c, way * (c->GetRot() * VEC3F_RIGHT) > 0 ? Anim::StartledTurnRight : Anim::StartledTurnLeft);
    }
    FollowWithHead(c, dt);
    return CheckTimeUp(c, State::SURPRISEDBYRUNNER);
}

bool GiveUp(CreaturesMove_G* c, f32 dt, const PlayerMove_G&) {
    if (c->StateEntered) StartTimedAnim(c, Anim::GiveUp);
    FollowWithHead(c, dt);
    return CheckTimeUp(c);
}

// Has no time limit: the hero's state drives it. The catch lasts while he is in SEENBYHUMAN, the
// hold while he is in CAUGHTBYHUMAN or DEATHBLUR. With any other state he has got away or started
// again, and the enemy lets go.
bool HoldHero(CreaturesMove_G* c, f32, const PlayerMove_G& hero) {
    if (c->StateEntered) {
        PST_TOOLS_SwitchAnimNoSmooth(c, Anim::Catch);
        FaceHeroNow(c);
    }
    if (hero.CurrentState == State::SEENBYHUMAN) return false;
    PST_TOOLS_SwitchAnimNoSmooth(c, Anim::Hold);
    return hero.CurrentState != State::CAUGHTBYHUMAN && hero.CurrentState != State::DEATHBLUR &&
           c->Request(State::SURPRISEDBYRUNNERCAUGHTEND);
}

bool LetGo(CreaturesMove_G* c, f32, const PlayerMove_G&) {
    if (c->StateEntered) StartTimedAnim(c, Anim::Release);
    return CheckTimeUp(c);
}

// ---- The thrower

bool SeesHero(const CreaturesMove_G* c) { return c->HasEvent(CreatureEvent::GuardSeesPlayer); }

void BeginFacingHero(CreaturesMove_G* c, s32 anim) {
    if (!c->StateEntered) return;
    StartTimedAnim(c, anim);
    FaceHero(c);
}

// The animation is a template argument because Watch takes a plain function pointer, which can't
// carry a value along. Whether the hero is seen matters only in the frame when the time is up.
template <s32 anim>
bool Gesture(CreaturesMove_G* c, f32, const PlayerMove_G&) {
    BeginFacingHero(c, anim);
    return CheckTimeUp(c, SeesHero(c) ? State::PREPARETHROWINGGUARD : State::WAIT);
}

// Waits without a time limit until the hero is fully seen and his grace time after a hit is over.
// Losing sight of him ends the wait at once.
bool TakeAim(CreaturesMove_G* c, f32, const PlayerMove_G& hero) {
    BeginFacingHero(c, Anim::Alarm);
    if (!SeesHero(c)) return c->Request(State::WAIT);
    return hero.Stealth.SeenLevel >= 1 && hero.Stealth.AttackGraceTime <= 0 && c->Request(State::SHOOTTHROWINGGUARD);
}

// The taunt that follows leads back to PREPARETHROWINGGUARD while the hero is seen, so the thrower
// goes on aiming and throwing until it loses him.
bool Shoot(CreaturesMove_G* c, f32, const PlayerMove_G&) {
    BeginFacingHero(c, Anim::Throw);
    return CheckTimeUp(c, State::TAUNTTHROWINGGUARD);
}

} // namespace

bool PST_Func_SurprisedByRunner(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    // Watch returns on leaving before it calls the step, so Startle can't do this itself.
    if (c->StateLeaving) c->HeadLookReset = true;
    return Watch(c, dt, Startle);
}
bool PST_Func_SurprisedByRunnerTurn(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    return Watch(c, dt, TurnToHero);
}
bool PST_Func_SurprisedByRunnerEnd(CreaturesMove_G* c, f32 dt, PCommand_Z& command) { return Watch(c, dt, GiveUp); }
bool PST_Func_SurprisedByRunnerCaught(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    return Watch(c, dt, HoldHero);
}
bool PST_Func_SurprisedByRunnerCaughtEnd(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    return Watch(c, dt, LetGo);
}

bool PST_Func_SurpriseThrowingGuard(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    return Watch(c, dt, Gesture<Anim::Notice>);
}
bool PST_Func_PrepareThrowingGuard(CreaturesMove_G* c, f32 dt, PCommand_Z& command) { return Watch(c, dt, TakeAim); }
bool PST_Func_ShootThrowingGuard(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    // Turns the grab on at the entry and off on leaving. It stands outside Shoot because Watch
    // doesn't call the step on leaving, and the enemy would go on listening in its next state.
    if (c->StateEntered || c->StateLeaving) ListenForGrab(c, !c->StateLeaving);
    return Watch(c, dt, Shoot);
}
bool PST_Func_TauntThrowingGuard(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    return Watch(c, dt, Gesture<Anim::Gloat>);
}
