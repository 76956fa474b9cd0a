#include "JumpTools_G.h"
#include "Exact_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "MotionTools_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Smooth_Z.h"

namespace {

constexpr f32 Decay = 0.1f;        // the horizontal speed fades by exp(-Decay * t / JumpDecayTime)
constexpr f32 SlowestSink = -0.1f; // vertical speed when hovering or after a bump of the head, in units a second
constexpr f32 TakeOffTime = 0.1f;  // seconds after taking off before the creature can land

/// The fraction of the horizontal speed that is left `time` seconds after taking off.
f32 SpeedLeft(const CreaturesMove_G* c, f32 time) { return ExactExp(-Decay * RatioOrZero(time, c->JumpDecayTime)); }

/// The velocity for this frame of a jump. The horizontal speed is multiplied by `share` and by the length of
/// `direction`. Both are usually at most 1.
Vec3f Advance(CreaturesMove_G* c, f32 dt, const Vec3f& direction, f32 share) {
    c->JumpHSpeed = c->JumpHSpeed0 * SpeedLeft(c, c->JumpTime) * share;
    f32 fall = dt;
    // If something holds the creature in place in a jump's first frame, the jump loses three times as much height. If
    // the state has already moved it for a frame without gravity, the jump gains height instead.
    if (c->JumpTime == 0) fall += GetExtraFall() * (c->TimeInState > 0 ? -1.0f : c->FuturePosPending ? 3.0f : 1.0f);
    c->JumpTime += dt;
    Vec3f velocity = direction * c->JumpHSpeed;
    velocity.y = c->TotalSpeed.y - c->JumpGravity * fall;
    StopCreeping(c, velocity);
    return velocity;
}

void StopAtCeiling(CreaturesMove_G* c) {
    if (PST_TOOLS_CheckCeil(c)) c->SetTotalSpeed({c->TotalSpeed.x, SlowestSink, c->TotalSpeed.z});
}

} // namespace

f32 GetExtraFall() { return (TunedFrame - gData.FrameStep) / 2; }

void PST_TOOLS_DynamicJump(CreaturesMove_G* c, f32 height, f32 length, f32 speed, f32 loss, f32 rise) {
    constexpr f32 Shortest = 0.1f; // the least duration in seconds: for a jump straight up, length / speed is 0
    if (const PlayerMove_G* player = c->AsPlayer(); player && player->Speeded)
        length *= player->GetPlayer()->RunSpeedFactor;
    if (speed <= 0) length = 0;
    const f32 duration = Max(RatioOrZero(length, speed), Shortest);

    c->JumpDecayTime = Decay * duration / -ExactLog(1 - loss);
    c->JumpHSpeed0 = Decay * length / loss / c->JumpDecayTime;

    // A parabola. After half of the time, it is `height` above the straight line from start to end.
    c->JumpGravity = 8 * height / (duration * duration);
    c->JumpTime = 0;
    const f32 takeOff = (4 * height + rise) / duration;
    c->SetTotalSpeed({c->TotalSpeed.x, takeOff, c->TotalSpeed.z});
    c->SetWatchTotalSpeed(c->TotalSpeed);
    c->EffectiveSpeed.y = takeOff;
}

void StartTunedJump(CreaturesMove_G* c, Slot height) {
    const auto tuned = [&](s32 offset) { return c->GetPlayerPP(Slot(s32(height) + offset)); };
    const f32 length = tuned(1), speed = tuned(2) * c->GetRunSpeed();
    if ((length <= 0 || speed <= 0) && !std::exchange(c->JumpReported, true))
        LogLine("A jump has no length or no speed: see the tuning values %d, %d and %d", s32(height) + 1,
                s32(height) + 2, s32(Slot::RunSpeed));
    PST_TOOLS_DynamicJump(c, tuned(0), length, speed);
}

void PST_TOOLS_DynamicJumpGoto(CreaturesMove_G* c, const Vec3f& target, f32 height, f32 speed) {
    c->JumpDir = target - c->GetPos();
    PST_TOOLS_DynamicJump(c, height, c->JumpDir.HGetNorm(), speed, UsualJumpLoss, c->JumpDir.y);
    c->JumpDir.CHNormalize();
    c->SetTotalSpeed({c->JumpDir.x * c->JumpHSpeed0, c->TotalSpeed.y, c->JumpDir.z * c->JumpHSpeed0});
    c->SetWatchTotalSpeed(c->TotalSpeed);
    c->SetEffectiveSpeed(c->TotalSpeed);
}

void PST_TOOLS_UpdateDynamicJumpSpeed(CreaturesMove_G* c, f32 dt, bool useJumpDir, bool reverseFacing, bool hover) {
    Vec3f velocity = Advance(c, dt, useJumpDir ? c->JumpDir : c->RunForce, 1);
    if (hover) velocity.y = Max(velocity.y, SlowestSink);
    c->SetTotalSpeed(velocity);
    c->SetWatchTotalSpeed(reverseFacing ? -velocity : velocity);
    StopAtCeiling(c);
}

void PST_TOOLS_UpdateDynamicConstraintJumpSpeed(CreaturesMove_G* c, f32 dt, bool setFacing, bool useJumpDir, f32 brake,
                                                f32 steer) {
    Vec3f direction = useJumpDir ? c->JumpDir : Vec3f(c->TotalSpeed.x, 0, c->TotalSpeed.z);
    f32 share = 1;
    if (brake > 0) {
        Vec3f unit = direction;
        unit.CNormalize();
        share += Min(c->RunForce * unit, 0.0f);
    }
    if (steer > 0) direction += c->RunForce * (steer * dt);
    direction.CNormalize();

    c->SetTotalSpeed(Advance(c, dt, direction, share));
    if (setFacing) c->SetWatchTotalSpeed(c->TotalSpeed);
    StopAtCeiling(c);
}

bool PST_TOOLS_CheckCeil(CreaturesMove_G* c) {
    constexpr f32 Ankles = 0.05f;
    if (!c->AsPlayer() || c->TotalSpeed.y <= 0) return false;
    const Segment_Z body = Segment_Z::Along(c->GetPos() + VEC3F_UP * Ankles, VEC3F_UP, c->Agent->GetPersoHeight());
    ColLineResult_Z ceiling;
    return c->CastLine(body, ceiling, WALLCOLFLAGS);
}

void PST_TOOLS_GetNextJumpPositions(const CreaturesMove_G* c, s32 count, Vec3f* out, f32 first, f32 step) {
    const Vec3f position = c->GetPos();
    for (s32 i = 0; i < count; ++i) {
        const f32 time = first + f32(i) * step;
        const f32 reach = c->JumpHSpeed0 / Decay * (SpeedLeft(c, c->JumpTime) - SpeedLeft(c, c->JumpTime + time));
        const f32 rise = c->TotalSpeed.y * time - 0.5f * c->JumpGravity * time * time;
        out[i] = position + Vec3f(c->RunForce.x * reach, rise, c->RunForce.z * reach);
    }
}

bool HasTakenOff(const CreaturesMove_G* c) { return c->TimeInState > TakeOffTime; }
bool TouchesDown(const CreaturesMove_G* c) { return HasTakenOff(c) && c->IsOnGround(); }

void WatchJumpTop(CreaturesMove_G* c) { c->JumpTopHeight = Max(c->JumpTopHeight, c->Position.y); }

void WatchDescent(CreaturesMove_G* c) {
    if (HasTakenOff(c) && c->EffectiveSpeed.y < 0) c->JumpDescending = true;
}
