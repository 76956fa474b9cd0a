// Sliding down on the belly. Gravity, drag and the stick are forces on `SlideVelocity`. This velocity also follows the
// creature's real movement, so that the slope and its banks steer the creature. A slide of the second kind is a chute:
// there a creature can't jump, steers less, and crosses short gaps.
#include "AirSteps_G.h"
#include "CommandFuncs_G.h"
#include "MissionVolumeAgent_G.h"
#include "Missions_G.h"
#include "ScriptExternals_G.h"
#include "Smooth_Z.h"
#include "StateTools_G.h"

namespace {

// A slide counts as right below the creature if it is at most 0.2 + `RightBelow` of the creature's height below its
// feet: see FindSlideBelow.
constexpr f32 RightBelow = 0.1f;
constexpr f32 Leaning = 0.2f;       // how far the stick must be pushed for the creature to lean, from 0 to 1
constexpr f32 ChuteSteering = 0.3f; // the steering in a chute, as a fraction of that on an open slide
constexpr f32 LongestGap = 0.3f;    // seconds off a chute after which the creature stops sliding
constexpr f32 CrashCosine = 0.85f;
// Units a second.
constexpr f32 CreepingSpeed = 0.05f, StalledSpeed = 0.2f, CrashSpeed = 1, LoudestSpeed = 2, FastSpeed = 2.5f;
// Seconds into a jump before the creature braces for the ground, and before it can land.
constexpr f32 BracesAfter = 0.2f, LeastFlight = 0.25f;
// Rates for Smooth: how fast gravity tilts with the slide and turns back again, and how fast `SlideVelocity` follows
// the creature's real movement.
constexpr f32 TiltRate = 1.25f, RightRate = 1.05f, FollowRate = 1.2f, FollowRateInAir = 1.3f;

bool IsSlide(u64 flags) {
    return GroundKindOf(flags) == GroundKind::Slide || GroundKindOf(flags) == GroundKind::SecondSlide;
}

bool IsOverSlide(CreaturesMove_G* c, f32 extra = RightBelow) {
    ColLineResult_Z slide;
    return FindSlideBelow(c, slide, extra);
}

bool HasGroundUnder(const CreaturesMove_G* c) {
    return c->HasFlag(MoverFlag::OnGround | MoverFlag::Repelled | MoverFlag::HitFloor | MoverFlag::HitWall);
}

/// Tilts the creature's gravity towards the slide below it. False when there is none: its gravity slowly returns to
/// straight down.
bool PST_Tools_GetNormGround(CreaturesMove_G* c, f32 dt) {
    constexpr f32 HipHeight = 0.2f, Reach = 1;                  // `HipHeight` is a fraction of the creature's height
    constexpr f32 SteepestCosine = 0.5f, SteepestSine = 0.866f; // 60 degrees
    const Vec3f hips = c->Position - c->down * (HipHeight * c->Agent->GetPersoHeight());
    ColLineResult_Z ground;
    if (!c->GetCollisionLinesGround(Segment_Z::Along(hips, c->down, Reach), &ground) || !IsSlide(ground.Flags)) {
        c->down = Smooth(c->down, VEC3F_DOWN, RightRate, dt);
        return false;
    }
    Vec3f normal(ground.Normal);
    if (normal.y < SteepestCosine) {
        normal.y = 0;
        normal.CNormalize();
        normal = normal * SteepestSine + VEC3F_UP * SteepestCosine;
        normal.CNormalize();
    }
    c->GroundNormal = c->AlignNormal = normal;
    c->SetMoverGroundNormal(normal);
    c->down = Smooth(c->down, -normal, TiltRate, dt);
    return true;
}

/// Finds the direction of the slide course at the creature's position. False in a level without a slide course.
bool GLISSADE_GetDirection(Vec3f& direction, const CreaturesMove_G* c) {
    const MissionVolumeAgent_G* course = MissionVolumeAgent_G::GetVolumeType(MISSION_TYPE::GLISSADE, 0);
    const SplineInfo_G track = course ? course->GetSpline() : SplineInfo_G();
    if (!track.spline) return false;
    const f32 ratio = NearestRatio(*track.spline, *track.node.Get(), c->GetPos());
    direction = EXT_GetTangentFromSpline(*track.spline, ratio, track.node);
    return true;
}

/// On a slide course, removes the part of the force that would push the creature back up.
Vec3f AlongTrack(const CreaturesMove_G* c, const Vec3f& force) {
    Vec3f track = VEC3F_NULL;
    return GLISSADE_GetDirection(track, c) && force * track < 0 ? force - track * (force * track) : force;
}

// ---- Beginning and end

/// From now on, the mover sets MoverFlag::Repelled when a wall turns the creature by more than 60 degrees. In other
/// states, this takes 135 degrees. The mover also no longer returns the creature's gravity to straight down.
void InitSlideState(CreaturesMove_G* c) {
    // SetReflexLimitAngle takes a cosine with its sign reversed. This one is for 60 degrees.
    constexpr f32 SlideReflexLimit = -0.5f;
    InitAirborneState(c);
    c->MovingObjectFlag = false;
    c->SetReflexLimitAngle(SlideReflexLimit);
}

void LieDown(CreaturesMove_G* c) {
    constexpr f32 LongAgo = 1000;
    if (c->CurrentAnim != Anim::SlideLand) PST_TOOLS_SetAnim(c, Anim::SlideStart);
    InitSlideState(c);
    c->AlignBodyOnGround = c->AlignBodyAlways = true;
    c->SlideVelocity = c->VerySmoothEffectiveSpeed;
    c->SlideForce = VEC3F_NULL;
    c->SlideBoostTime = c->SlideOffTime = 0;
    c->SlideStopTime = LongAgo;
}

bool GetUp(CreaturesMove_G* c) {
    c->EnableFlag(MoverFlag::SticksToGround);
    c->AlignBodyOnGround = c->AlignBodyAlways = false;
    c->MovingObjectFlag = true;
    c->SetReflexLimitAngle(CreaturesMove_G::UsualReflexLimit);
    return false;
}

/// Makes `SlideVelocity` follow the creature's real movement. GLISMOVE and GLISMOVEONOBJECT call this first in every
/// frame.
void FollowRealSpeed(CreaturesMove_G* c, f32 dt) {
    constexpr f32 Upright = 0.99f;
    if (c->StateEntered)
        LieDown(c);
    else
        c->SlideVelocity = Smooth(c->SlideVelocity, c->EffectiveSpeed, FollowRate, dt);
    const bool stalled = c->EffectiveSpeed.GetNorm() < StalledSpeed && Abs(c->down.y) < Upright;
    c->SlideStopTime = stalled ? 0 : c->SlideStopTime + dt;
}

// ---- Steering

/// The stick as seen from the sliding creature.
struct Reins {
    static constexpr f32 HardPull = -0.8f;
    static constexpr f32 GathersSpeedFor = 1; ///< seconds after a stall until the creature can be steered again

    Vec3f front, side;
    f32 ahead, aside;

    explicit Reins(const CreaturesMove_G* c) : front(Facing(c)), side(front.z, 0, -front.x) {
        ahead = c->RunForce * front;
        aside = c->SlideStopTime < GathersSpeedFor ? 0 : c->RunForce * side;
    }
    bool PullsHard() const { return ahead < HardPull; }
    s32 Lean(s32 straight, s32 right, s32 left) const {
        return aside > Leaning ? right : aside < -Leaning ? left : straight;
    }
};

struct Drive {
    Vec3f push;
    f32 drag;
    bool boosts;
};

Drive Boost(CreaturesMove_G* c, const Reins& reins) {
    constexpr f32 Slack = 0.25f; // how far the stick must point to the side to steer, from 0 to 1
    c->SlideBoostTime = 0;
    const f32 steer = Abs(reins.aside) > Slack ? reins.aside * c->GetPlayerPP(Slot::SlideSteer) : 0;
    return {reins.front * c->GetPlayerPP(Slot::SlideBoostPush) + reins.side * steer,
            c->GetPlayerPP(Slot::SlideBoostDrag), true};
}

Drive Steer(CreaturesMove_G* c, const Reins& reins, const PCommand_Z& command, f32 dt) {
    const f32 slack = c->GetPlayerPP(Slot::SlideBrakeStick);
    const bool brakes = reins.ahead < -slack;
    if (!brakes && command.Buttons[Button::Dash].Pressed) return Boost(c, reins);

    const f32 drag = c->GetPlayerPP(Slot::SlideDrag), recovery = c->GetPlayerPP(Slot::SlideBoostRecoverTime);
    const f32 braking = brakes ? RatioOrZero(-reins.ahead - slack, 1 - slack) : 0;
    c->SlideBoostTime = Min(c->SlideBoostTime + dt, recovery);
    const f32 grip = 1 + (c->GetPlayerPP(Slot::SlideSteerRecovered) - 1) * RatioOrZero(c->SlideBoostTime, recovery);
    return {reins.side * (reins.aside * c->GetPlayerPP(Slot::SlideSteer) * grip),
            drag + (c->GetPlayerPP(Slot::SlideBrakeDrag) - drag) * braking, false};
}

void Accelerate(CreaturesMove_G* c, const Vec3f& force, f32 dt) {
    c->SlideForce = force;
    c->SlideVelocity += force * dt;
}

Vec3f WithoutCreep(const Vec3f& velocity) {
    return velocity.HGetNorm() < CreepingSpeed ? VEC3F_UP * velocity.y : velocity;
}

// ---- What is seen and heard

void KeepSound(CreaturesMove_G* c, s32 sound, bool wanted) {
    if (!wanted)
        c->Agent->StopSound(sound);
    else if (!c->Agent->GetSoundIsPlaying(sound))
        PlaySound(c, sound);
}

void SoundSliding(CreaturesMove_G* c) {
    KeepSound(c, Sound::Slide, true);
    c->Agent->SetSoundVolumeFactor(Sound::Slide, Min(1.0f, c->SlideVelocity.GetNorm() / LoudestSpeed));
}

void TakePose(CreaturesMove_G* c, s32 anim) {
    if (c->CurrentAnim != Anim::SlideStart)
        PST_TOOLS_SwitchAnim(c, anim);
    else if (HasAnimEnded(c, Anim::SlideStart))
        PST_TOOLS_SetAnim(c, Anim::Slide);
}

void ShowDrive(CreaturesMove_G* c, const Reins& reins, bool boosts) {
    const bool fast = boosts && !reins.PullsHard() && c->EffectiveSpeed.GetNorm() >= FastSpeed;
    KeepSound(c, Sound::SlideBrake, reins.PullsHard());
    KeepSound(c, Sound::SlideFast, fast);
    SoundSliding(c);
    if (reins.PullsHard())
        TakePose(c, Anim::SlideBrake);
    else if (fast)
        TakePose(c, reins.Lean(Anim::SlideBoostFast, Anim::SlideBoostRight, Anim::SlideBoostLeft));
    else
        TakePose(c, boosts ? Anim::SlideBoost : reins.Lean(Anim::Slide, Anim::SlideRight, Anim::SlideLeft));
}

void Spray(CreaturesMove_G* c, f32 dt) {
    constexpr f32 Spraying2 = 0.04f; // the square of the speed above which sliding raises dust
    PST_TOOLS_ManageEffects(c, dt, c->EffectiveSpeed.GetNorm2() > Spraying2 ? Gait::Sliding : Gait::Still);
}

// ---- The ways off a slide

/// Handles a frame in which there is no slide right below the creature.
bool LeaveSlide(CreaturesMove_G* c, f32 dt, const PCommand_Z& command) {
    constexpr f32 FarBelow = 2; // in the creature's heights
    const bool landed = HasGroundUnder(c) && !IsSlide(c->GroundFlags) && !IsOverSlide(c, FarBelow);
    if (c->SlideKind2) {
        if ((c->SlideOffTime += dt) > LongestGap) return c->Request(State::WAIT);
        if (landed) Spray(c, dt);
        return false;
    }
    if (landed) return c->Request(State::WAIT);
    if (command.Buttons[Button::Dash].Pressed)
        PST_TOOLS_SetAnim(c, Anim::SlideLeaveBoosting);
    else
        PST_TOOLS_SetAnim(c, c->CurrentAnim == Anim::SlideBrake ? Anim::SlideLeaveBraking : Anim::SlideLeave);
    return c->Request(State::GLISJUMP);
}

/// Whether the creature crashes into a wall. If it only grazes one, the pad shakes.
bool CheckCrash(CreaturesMove_G* c) {
    // The wall cuts the last movement short. So the creature's speed towards the wall just before that counts, too.
    const f32 speed = Max(c->EffectiveSpeed.GetNorm(), -(c->PreviousEffectiveSpeed * c->LastWallNormal));
    if (!c->HasFlag(MoverFlag::HitWall) || !c->WallHitThisFrame || speed <= CrashSpeed) return false;
    Vec3f going = c->EffectiveSpeed, wall = c->LastWallNormal;
    if (going.CHNormalize() && wall.CHNormalize() && going * wall < -CrashCosine)
        return c->Request(State::GLISMOVEIMPACT);
    RumblePad(c, Rumble::Short);
    return false;
}

/// Starts a jump that pushes the creature away from the surface of the slide. The horizontal part of this push is
/// multiplied by `horizontalShare`, from 0 to 1.
bool PushOff(CreaturesMove_G* c, f32 horizontalShare) {
    const f32 speed = c->GetPlayerPP(Slot::SlideJumpImpulse) - GetExtraFall() * c->GetPlayerPP(Slot::SlideJumpGravity);
    const Vec3f push = c->down * -(c->SlideVelocity * c->down + speed);
    c->SlideVelocity += Vec3f(push.x * horizontalShare, push.y, push.z * horizontalShare);
    PST_TOOLS_SetAnim(c, Anim::SlideJump);
    return c->Request(State::GLISJUMP);
}

bool CheckSlideJump(CreaturesMove_G* c, const PCommand_Z& command) {
    // The creature's speed in units a second. Below `Slow`, it makes an ordinary jump. From `Fast` on, the horizontal
    // part of the push counts in full: see PushOff.
    constexpr f32 Slow = 0.75f, Fast = 2;
    if (!command.Buttons[Button::Jump].JustPressed || c->SlideKind2 || c->StateEntered) return false;
    const f32 speed = c->EffectiveSpeed.GetNorm();
    if (speed < Slow) return c->Request(State::JUMP);
    const f32 haste = Min(1.0f, (speed - Slow) / (Fast - Slow));
    return PushOff(c, haste * haste);
}

/// Handles the frames of a slide jump in which the landing animation plays.
bool CheckSlideOn(CreaturesMove_G* c, const PCommand_Z& command) {
    if (command.Buttons[Button::Jump].JustPressed && IsOverSlide(c))
        return c->SlideKind2 ? c->Request(State::GLISMOVE) : PushOff(c, 1);
    SoundSliding(c);
    return HasAnimEnded(c, Anim::SlideLand) && c->Request(State::GLISMOVE);
}

/// Handles the frames of a slide jump before the landing animation.
bool CheckSlideLanding(CreaturesMove_G* c) {
    c->Agent->StopSound(Sound::Slide);
    Vec3f going = c->SlideVelocity;
    const f32 reach = going.GetNorm() * c->GetPlayerPP(Slot::SlideLandLookAhead);
    if (c->CurrentAnim != Anim::SlideBeforeLanding && c->TimeInState > BracesAfter && going.CNormalize() &&
        c->GetCollisionLinesGround(Segment_Z::Along(c->Position, going, reach)))
        PST_TOOLS_SetAnim(c, Anim::SlideBeforeLanding);

    if (c->TimeInState <= LeastFlight || !HasGroundUnder(c)) return false;
    if (PST_DoesImpactHeight(c) && !IsOverSlide(c)) return c->Request(State::IMPACTFALL);
    RumblePad(c, Rumble::Short);
    PST_TOOLS_SetAnim(c, Anim::SlideLand);
    SoundLanding(c);
    return false;
}

} // namespace

static bool NoteSlide(CreaturesMove_G* c, u64 ground) {
    if (!IsSlide(ground)) return false;
    c->SlideKind2 = GroundKindOf(ground) == GroundKind::SecondSlide;
    return true;
}

bool PST_Tools_IsGlissadeUnder(CreaturesMove_G* c) { return NoteSlide(c, c->GroundFlags); }

bool FindSlideBelow(CreaturesMove_G* c, ColLineResult_Z& slide, f32 extra) {
    constexpr f32 RayStart = 0.3f, RayLength = 0.5f; // in the creature's heights
    const f32 height = c->Agent->GetPersoHeight();
    const Vec3f from = c->Position + c->GroundNormal * (RayStart * height);
    const Segment_Z ray = Segment_Z::Along(from, -c->GroundNormal, (RayLength + extra) * height);
    return PST_TOOLS_GetCreatureCollisionRay(c, ray, slide) && NoteSlide(c, slide.Flags);
}

bool PST_Tools_IsGlissadeObjectUnder(const CreaturesMove_G* c) {
    const Node_Z* ground = c->GroundNode.Get();
    return ground && ground->HasFlag(NodeFlag::MovesItself) && c->TotalSpeed.y <= 0;
}

bool PST_Func_GlisMove(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        for (const s32 sound : {Sound::Slide, Sound::SlideFast, Sound::SlideBrake}) c->Agent->StopSound(sound);
        return GetUp(c);
    }
    FollowRealSpeed(c, dt);
    PST_Tools_GetNormGround(c, dt);
    ColLineResult_Z slide;
    if (!FindSlideBelow(c, slide, RightBelow)) return LeaveSlide(c, dt, command);
    c->SlideOffTime = 0;
    if (CheckCrash(c) || CheckSlideJump(c, command)) return true;

    const Reins reins(c);
    const Drive drive = Steer(c, reins, command, dt);
    Vec3f push = Quat(VEC3F_UP, Vec3f(slide.Normal)) * drive.push;
    push.y = Min(push.y, 0.0f);
    if (c->SlideKind2) push = push * ChuteSteering;
    Accelerate(c, AlongTrack(c, push + VEC3F_DOWN * c->GetPlayerPP(Slot::SlideGravity)) - c->SlideVelocity * drive.drag,
               dt);
    c->SetWatchTotalSpeed(WithoutCreep(c->VerySmoothEffectiveSpeed));
    c->SetTotalSpeed(WithoutCreep(c->SlideVelocity));

    ShowDrive(c, reins, drive.boosts);
    Spray(c, dt);
    return false;
}

bool PST_Func_GlisMoveOnObject(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return GetUp(c);
    FollowRealSpeed(c, dt);
    if (CheckPlayerHit(c)) return true;
    PST_Tools_GetNormGround(c, dt);
    if (c->GroundNode.IsValid() && !PST_Tools_IsGlissadeObjectUnder(c)) return c->Request(State::WAIT);
    if (command.Buttons[Button::Jump].JustPressed) return c->Request(State::JUMP);

    const Reins reins(c);
    const Drive drive = Boost(c, reins);
    Accelerate(c, drive.push + VEC3F_DOWN * c->GetPlayerPP(Slot::SlideGravity) - c->SlideVelocity * (drive.drag / 2),
               dt);
    c->SetWatchTotalSpeed(c->VerySmoothEffectiveSpeed);
    c->SetTotalSpeed(c->SlideVelocity);

    TakePose(c, reins.PullsHard() ? Anim::Slide : reins.Lean(Anim::Slide, Anim::SlideRight, Anim::SlideLeft));
    Spray(c, dt);
    return false;
}

bool PST_Func_GlisJump(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->SetReflexLimitAngle(CreaturesMove_G::UsualReflexLimit);
        c->Agent->StopSound(Sound::Slide);
        return false;
    }
    if (c->StateEntered) {
        InitSlideState(c);
        c->JumpTopHeight = c->Position.y;
        SoundTakeOff(c);
    } else {
        c->SlideVelocity = Smooth(c->SlideVelocity, c->EffectiveSpeed, FollowRateInAir, dt);
    }
    WatchJumpTop(c);
    PST_Tools_GetNormGround(c, dt);

    const Vec3f side = Reins(c).side;
    const f32 steer = c->RunForce.GetNorm() > Leaning ? c->RunForce * side * c->GetPlayerPP(Slot::SlideAirSteer) : 0;
    const Vec3f drag = c->SlideVelocity * c->GetPlayerPP(Slot::SlideDrag);
    Accelerate(c, AlongTrack(c, VEC3F_DOWN * c->GetPlayerPP(Slot::SlideJumpGravity) - drag + side * steer), dt);
    c->SetWatchTotalSpeed(c->SlideVelocity);
    c->SetTotalSpeed(c->SlideVelocity);

    if (c->CurrentAnim == Anim::SlideLand ? CheckSlideOn(c, command) : CheckSlideLanding(c)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_GlisMoveImpact(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->MovingObjectFlag = true;
        c->SetReflexLimitAngle(CreaturesMove_G::UsualReflexLimit);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PST_TOOLS_SetAnim(c, Anim::SlideCrash);
        c->SetTotalSpeed(VEC3F_NULL);
        c->Agent->SetImpactSound();
        RumblePad(c, Rumble::Pulses);
    }
    return HasAnimEnded(c, Anim::SlideCrash) && c->Request(State::GLISMOVE);
}
