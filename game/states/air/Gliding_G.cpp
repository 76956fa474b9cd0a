// Flying under a glider: the hero sinks slowly, steers, and is lifted by updrafts.
#include "FlyUpVolumeAgent_G.h"
#include "IT_Carrying.h"
#include "StateTools_G.h"

namespace {

/// Whether the hero has sunk by less than `LeastDescent` since the last check. The flight is over then, and he lands.
/// `StateTimer` is the time since that check, and `StatePos` where he was then.
bool HasStoppedSinking(PlayerMove_G* c, f32 dt) {
    // For example, a hero who goes from a height of 10 to 9.99 within the second has sunk by 0.01,
    // less than 0.02, so he lands.
    constexpr f32 Period = 1, LeastDescent = 0.02f;
    c->StateTimer += dt;
    if (c->StateTimer < Period) return false;
    if (c->StatePos.y - c->Position.y < LeastDescent) return true;
    // The next period is measured from here, so a long flight is judged by its latest stretch and
    // not by its whole descent.
    c->StateTimer = 0;
    c->StatePos = c->Position;
    return false;
}

void ChooseAnim(PlayerMove_G* c, bool rises, f32 sideways) {
    constexpr f32 Banks = 0.1f, Blend = 0.1f;
    // A sideways push of 0.05 keeps him level, 0.3 picks the `positive` animation and -0.3 the
    // `negative` one.
    const auto banked = [&](s32 level, s32 positive, s32 negative) {
        return sideways > Banks ? positive : sideways < -Banks ? negative : level;
    };
    // Only rising cuts the take-off short. Otherwise it plays on, and PST_Func_Fly changes to
    // Glide when it ends.
    if (c->CurrentAnim == Anim::FlyTakeOff) {
        if (rises) PST_TOOLS_SetAnim(c, Anim::Rise);
    } else if (!rises) {
        PST_TOOLS_SwitchAnim(c, banked(Anim::Glide, Anim::GlideRight, Anim::GlideLeft));
    } else if (const s32 wanted = banked(Anim::Rise, Anim::RiseRight, Anim::RiseLeft);
               c->CurrentAnim >= Anim::Rise && c->CurrentAnim <= Anim::RiseLeft) {
        // The blend is only for changes among the rising animations. The range test above needs
        // their numbers to be consecutive, from Rise to RiseLeft.
        PST_TOOLS_SwitchAnimSmooth(c, wanted, Blend);
    } else {
        PST_TOOLS_SetAnim(c, wanted);
    }
}

} // namespace

bool PST_DoesFly(CreaturesMove_G* c) {
    // The test serves both to begin a flight and to continue it. With a glider, a hero who isn't
    // falling can fly too, if the updraft is stronger than FlyGravity.
    const IT_Carrying* load = c->AsPlayer() ? IT_Carrying::CarriedBy(*c) : nullptr;
    return load && load->IsOfKind(CarryKind::Glider) &&
           (PST_TOOLS_IsFalling(c, false) ||
            FlyUpVolumeAgent_G::GetForceVolumes(c->Position) > c->GetPlayerPP(Slot::FlyGravity));
}

bool PST_Func_Fly(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    bool& inUpdraft = c->StateFlag; // also true while he still rises after leaving one
    if (c->StateLeaving) {
        // Undoes what the entry did, whichever way the flight ends.
        c->EnableFlag(MoverFlag::SticksToGround);
        c->Agent->StopSound(Sound::Fly);
        return false;
    }
    if (c->StateEntered) {
        c->DisableFlag(MoverFlag::SticksToGround);
        PST_TOOLS_SetAnim(c, Anim::FlyTakeOff);
        inUpdraft = false;
        c->StateTimer = 0;
        c->StatePos = c->Position;
    }
    if (HasStoppedSinking(c, dt)) return c->Request(State::FLYLAND);
    if (c->CurrentAnim == Anim::FlyTakeOff && HasAnimEnded(c, Anim::FlyTakeOff)) PST_TOOLS_SetAnim(c, Anim::Glide);
    if (!PST_DoesFly(c)) return c->Request(State::FLYLAND);
    // Asked again in later frames, so the sound starts anew if it has run out during a long
    // flight.
    if (!c->Agent->GetSoundIsPlaying(Sound::Fly)) PlaySound(c, Sound::Fly);

    // The forces on the hero
    const Vec3f front = c->GetFront(), side = {front.z, 0, -front.x};
    // Multiplying two vectors gives their dot product. With front (0, 0, 1), side is (1, 0, 0), so
    // `sideways` is RunForce.x.
    const f32 sideways = c->RunForce * side, updraft = FlyUpVolumeAgent_G::GetForceVolumes(c->Position);
    Vec3f velocity = c->EffectiveSpeed;
    // Drag grows with speed, so he settles at a steady pace: a forward push of 6 and a drag of 2
    // balance at a speed of 3.
    Vec3f push = front * ((c->RunForce * front) * c->GetPlayerPP(Slot::FlyForwardForce)) +
                 side * (sideways * c->GetPlayerPP(Slot::FlySteer)) -
                 Vec3f{velocity.x, 0, velocity.z} * c->GetPlayerPP(Slot::FlyHorizontalDrag);
    // CarriedBy can't be null here, because PST_DoesFly has just required a glider. Damping limits
    // the sinking: with a weight of 4, a damping of 2 and no updraft, the forces cancel at a
    // vertical speed of -2.
    push.y += updraft - IT_Carrying::CarriedBy(*c)->GetFlyCoefGravity() * c->GetPlayerPP(Slot::FlyGravity) -
              velocity.y * c->GetPlayerPP(Slot::FlyVerticalDamping);

    // Nothing but an updraft lets him rise
    if (updraft > 0)
        inUpdraft = true;
    else if (velocity.y <= 0)
        inUpdraft = false;
    else if (!inUpdraft)
        velocity.y = push.y = 0;

    // The force decides, not the speed, so he takes the rising pose as soon as an updraft wins,
    // even while he still sinks.
    ChooseAnim(c, push.y > 0, sideways);
    velocity += push * dt;
    c->SetWatchTotalSpeed(velocity);
    c->SetTotalSpeed(velocity);
    return false;
}

bool PST_Func_FlyLand(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        // Done in the last call, so the glider is sent home even if something interrupts the
        // landing.
        SendLoadHome(c);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_SetAnim(c, Anim::FlyLand);
        c->SetTotalSpeed(VEC3F_NULL);
    }
    return HasAnimEnded(c, Anim::FlyLand) && c->Request(State::WAIT);
}
