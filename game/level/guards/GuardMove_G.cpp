/*
 * Plays a guard's reactions as one episode, a record whose flags and times decide what each Update
 * does. Catching comes first, then the release animation, then giving up, after which ResumeRound
 * restores the round and deactivates the manipulator. `noticingTime` also serves as the flag for
 * having noticed the hero, so clearing it lets SeesPlayer begin anew even before the guard is back
 * on its round.
 */
#include "GuardMove_G.h"
#include "Anim_G.h"
#include "CreaturesMove_G.h"
#include "GuardAgent_G.h"
#include "Player_G.h"
#include "States_G.h"

namespace {

// A missing animation counts as 0 seconds, so the episode goes on without waiting for it.
f32 LengthOf(const GuardAgent_G& guard, s32 anim) {
    const Animation_Z* animation = guard.GetAnimation(anim).Get();
    return animation ? animation->GetDuration() : 0.0f;
}

} // namespace

void GuardMove_G::SetGuard(const GuardAgent_G& owner) {
    guard = Handle_Z<GuardAgent_G>(owner.GetHandle());
    Deactivate();
}

void GuardMove_G::SeesPlayer() {
    GuardAgent_G* owner = guard.Get();
    if (!owner || IsNoticing()) return;
    // Remember at which point of its round the guard is, so that it can continue there later. If it is still turning
    // back from the last time that it noticed the hero, this point is already known.
    if (const PlayAnim_Z* playing = owner->GetPlayer().Get(); playing && !IsActive()) {
        episode.roundTime = playing->GetLayer(0).time;
        episode.part = owner->GetAnimationPart();
    }
    Activate();
    // A finished release leaves a negative time here, which would keep the head from following the
    // hero.
    episode.releaseTime = 0;
    episode.givingUp = episode.catching = false;
    owner->SetAnim(Anim::Startled + episode.part, 0);
}

void GuardMove_G::End() {
    constexpr f32 LeastNoticingTime = 0.7f;
    const GuardAgent_G* owner = guard.Get();
    // A call that comes too early is simply dropped. The guard's watch calls again at later looks
    // while the hero stays unseen.
    if (!owner || episode.noticingTime < LeastNoticingTime || episode.givingUp || episode.catching) return;
    episode.givingUp = true;
    episode.giveUpTime = 0;
    episode.turnedAway = false;
    episode.turnAwayTime = LengthOf(*owner, Anim::GiveUp + episode.part);
}

void GuardMove_G::CatchPlayer() {
    episode.releaseTime = 0;
    episode.givingUp = episode.holding = false;
    episode.catching = true;
    episode.part = 0;
    if (GuardAgent_G* owner = guard.Get()) owner->SetAnimNoSmooth(Anim::Catch);
}

void GuardMove_G::Abandon() {
    // Must come before ResumeRound, which reads the `roundTime` that this sets to 0.
    Reset();
    if (GuardAgent_G* owner = guard.Get(); owner && IsActive()) ResumeRound(*owner);
}

void GuardMove_G::Update(f32 dt) {
    GuardAgent_G* owner = guard.Get();
    if (!owner) return Deactivate();
    episode.noticingTime += dt;
    if (episode.catching) {
        Hold(*owner);
    } else if (episode.releaseTime > 0) {
        episode.giveUpTime = 0;
        episode.turnedAway = false;
        episode.releaseTime -= dt;
    } else if (episode.givingUp) {
        GiveUp(*owner, dt);
    }
    if (!episode.holding && episode.releaseTime == 0)
        CreaturesMove_G::TurnHeadTowardsPlayer(dt, episode.headReset, episode.headDirection, owner->GetNode().Get(),
                                               episode.givingUp);
}

void GuardMove_G::Hold(GuardAgent_G& owner) {
    const Player_G* hero = Player_G::GetIndAgent(0);
    const State state = hero && hero->GetMover() ? hero->GetMover()->CurrentState : State::INVALIDSTATE;
    // The catch animation goes on until the hero leaves this state.
    if (state == State::SEENBYHUMAN) return;
    // The exchange starts the Hold animation only once. Any state other than the two below, also
    // INVALIDSTATE when there is no hero, leads on to the release.
    if (!std::exchange(episode.holding, true)) owner.SetAnimNoSmooth(Anim::Hold);
    if (state == State::CAUGHTBYHUMAN || state == State::DEATHBLUR) return;

    episode.catching = episode.holding = false;
    owner.SetAnim(Anim::Release, 0);
    episode.releaseTime = LengthOf(owner, Anim::Release);
    episode.roundTime = 0;
}

/// Turns the guard's head back first, then the rest of its body.
void GuardMove_G::GiveUp(GuardAgent_G& owner, f32 dt) {
    constexpr f32 HeadTime = 0.3f;
    if ((episode.giveUpTime += dt) <= HeadTime) return;
    episode.headReset = true;
    // From here on the guard can notice the hero again. SeesPlayer then keeps the stored point of
    // the round, because the manipulator is still active.
    episode.noticingTime = 0;
    if (!std::exchange(episode.turnedAway, true)) return owner.SetAnim(Anim::GiveUp + episode.part, 0);
    if ((episode.turnAwayTime -= dt) >= 0) return;
    episode.givingUp = false;
    ResumeRound(owner);
}

void GuardMove_G::ResumeRound(GuardAgent_G& owner) {
    owner.SetSeq({.animation = owner.GetAnimation(Anim::Round), .startTime = episode.roundTime}, 0);
    Deactivate();
}
