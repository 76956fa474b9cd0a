// Turns what the pad asks for into the speed of the engine's mover, and measures how fast the creature really went.
#include "AnimTools_G.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "Flags_G.h"
#include "Smooth_Z.h"
#include "States_G.h"
#include "Steering.h"

f32 CreaturesMove_G::GetRunSpeed() { return Agent ? Agent->GetParameterSPEED() : 0; }

void CreaturesMove_G::SetTotalSpeed(const Vec3f& velocity) {
    constexpr f32 FastestFall = 4;
    speed = TotalSpeed = {velocity.x, Max(velocity.y, -FastestFall), velocity.z};
}

void CreaturesMove_G::SetVerySmoothEffectiveSpeed(const Vec3f& velocity) {
    VerySmoothEffectiveSpeed = velocity;
    SmoothSpeedNorm = velocity.HGetNorm();
}

void CreaturesMove_G::ComputeRunForce(f32 dt, const PCommand_Z& command) {
    constexpr f32 Least = 0.1f;             // a weaker push of the stick counts as none
    constexpr f32 TurnsFreelyBelow = 0.33f; // a creature with a weaker RunForce turns without running a curve
    constexpr f32 DashTurnShare = 0.15f;
    CommandMove = command.WantedMove;
    const Vec3f wanted = CommandMove.GetNorm2() < Least * Least ? VEC3F_NULL : CommandMove;
    const f32 wantedLength = wanted.GetNorm();
    const bool steered = wantedLength > Least;
    const f32 maxTurn = GetPlayerPP(Slot::TurnRate) * dt;

    const Response response = GetResponse();
    f32 length = RunForce.GetNorm();
    if (length < TurnsFreelyBelow) {
        RunForce =
            FastSmooth(RunForce, wanted, Max(1 + (GetPlayerPP(Slot::StartSmoothing) - 1) * response.haste, 1.0f), dt);
    } else {
        Vec3f direction = RunForce / length;
        if (steered) direction = TurnTowards(direction, wanted / wantedLength, maxTurn);
        const f32 maxChange = response.acceleration * response.haste * dt;
        length += Clamp(wantedLength - length, -maxChange, maxChange);
        RunForce = direction * length;
    }

    // A dash has a direction of its own, which turns in wide curves.
    if (CurrentState != State::DASH) {
        DashForce = RunForce;
        return;
    }
    if (length < Least || !DashForce.CNormalize()) DashForce = GetFront();
    if (steered) DashForce = TurnTowards(DashForce, wanted / wantedLength, DashTurnShare * maxTurn);
}

void CreaturesMove_G::ComputeEffectiveSpeed(f32 dt) {
    constexpr f32 VerySmooth = 1.2f; // how fast the smooth speeds follow the real one: see FastSmooth
    const Vec3f position = Node->GetWorldTranslation();
    if (std::exchange(ResetEffectiveSpeed, false)) {
        LastPosition = position;
        LastDt = dt;
    }

    // This movement took place during the last frame, which was `LastDt` long.
    PreviousEffectiveSpeed = EffectiveSpeed;
    if (LastDt > 0) EffectiveSpeed = (position - LastPosition) / LastDt;
    const f32 part = PartOfTunedFrame(LastDt);
    RiseSpeed = part * EffectiveSpeed.y + (1 - part) * PreviousEffectiveSpeed.y;
    VerySmoothEffectiveSpeed = FastSmooth(VerySmoothEffectiveSpeed, EffectiveSpeed, VerySmooth, dt);
    SmoothSpeedNorm = FastSmooth(SmoothSpeedNorm, EffectiveSpeed.GetNorm(), VerySmooth, dt);

    LastPosition = position;
    LastDt = dt;
}

void CreaturesMove_G::LimitTotalSpeed() {
    constexpr f32 MaxVertical = 15, Fastest = 30, Moving = 1e-6f;
    if (CurrentState == State::IMPACTEJECTENEMIES) return;
    speed.y = Clamp(speed.y, -MaxVertical, MaxVertical);
    const f32 length = speed.GetNorm();
    if (length > Fastest) speed *= Fastest / length;

    // A creature that is ordered to stand still only checks for collisions in frames in which it moves nonetheless.
    const CommandType order = GetCommandType();
    if (length > Moving && (order == CommandType::StayAttack || order == CommandType::DontMove))
        EnableFlag(MoverFlag::Hits);

    if (MovesSimply() && !IsOnGround() && order != CommandType::ChaseOnSpline && !HasEvent(CreatureEvent::NoDecor))
        speed.x = speed.z = 0;
}

/// While an animation holds a bone in place, makes the creature turn around that bone, not around its own middle.
void CreaturesMove_G::MoveNodeFromAnim(f32 dt) {
    const s32 bone = PST_TOOLS_GetAnimLockNode(this);
    if (bone >= 0) {
        const Vec3f place = GetBoneOrgPosInWorldRot(bone);
        if (bone == LockNode && dt > 0) speed -= (place - LockNodePos) / dt;
        LockNodePos = place;
    }
    LockNode = bone;
}

void CreaturesMove_G::SetNodeDepl(const Vec3f& displacement, f32 dt) {
    linkSpeed = dt > 0 ? displacement / dt : VEC3F_NULL;
    // Leave the ground's movement out of a player's speed. For other creatures, it counts: otherwise, those that stand
    // on a moving thing would rest (IsResting), and be left behind.
    if (AsPlayer()) LastPosition += displacement;
}
