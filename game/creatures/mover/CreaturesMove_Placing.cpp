// Where the creature is and what it faces: after each step, and when other code puts it somewhere.
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "Smooth_Z.h"
#include "States_G.h"
#include "Steering.h"

// ---- After a step

void CreaturesMove_G::Place(const MoveStep_Z& step, f32 dt) {
    if (!UpdateFastPtrs()) return;
    const Vec3f& wanted = step.wanted;
    // Taken and cleared before the early exits below, so that the ground's turn counts in this
    // frame or is dropped, not added to a later one.
    const Quat groundTurn = std::exchange(turn, QUAT_NULL);

    // In these two cases the creature doesn't choose what it faces: other code has set its rotation, or the engine's
    // mover is moving it along a curve.
    if (std::exchange(FuturePosRotPending, false)) {
        SetMyPosAndRot(FuturePos, FutureRot);
        FacingPosition = false;
        return;
    }
    if (HasFlag(MoverFlag::Goes)) {
        SetMyPosAndRot(wanted, Quat(GetFront(), step.faced - wanted) * GetRot());
        // Read back from the new rotation, so that TurnBody later starts its smoothing from the
        // real tilt.
        BodyUp = GetRot() * VEC3F_UP;
        FacingPosition = false;
        return;
    }

    if (MovesSimply() && !HasFlag(MoverFlag::HitsWorld)) RecallGround();
    f32 turned;
    const Quat rotation = TurnBody(wanted, groundTurn, dt, turned);
    if (FuturePosPending) {
        SetMyPosAndRot(FuturePos, rotation);
        FacingPosition = false;
    } else {
        // A ForcedY of 0 means none: with a `wanted.y` of 2, a ForcedY of 3.5 gives 3.5, and 0
        // gives 2. Linked objects wait for their update after EndStep, and the speed measurement
        // isn't restarted, because this is real movement.
        SetMyPosAndRot({wanted.x, ForcedY != 0 ? ForcedY : wanted.y, wanted.z}, rotation, false, false);
    }
    ForcedY = 0;

    EndStep(turned, dt);
    CurrentState == State::INACTIVE ? Agent->StopParticles() : Agent->UpdateParticles();
    Agent->UpdateLinkedObjects();
    Node->EnableFlag(NodeFlag::TransformChanged);
}

/// Its rotation for this frame. `turned`: by how much it has turned itself around the vertical axis.
Quat CreaturesMove_G::TurnBody(const Vec3f& position, const Quat& groundTurn, f32 dt, f32& turned) {
    constexpr f32 Reached2 = 0.0001f, Aligned2 = 0.001f, AlignRate = 1.12f;
    EnableFlag(MoverFlag::FacingSet);

    // The directions that it faces and wants to face, as if it stood upright.
    Vec3f facing = Quat(VEC3F_UP, BodyUp).Conjugate() * GetRot() * VEC3F_FRONT;
    Vec3f goal = PositionToFace - position;
    if (!FacingPosition) {
        // Turning ground carries both the facing and the goal along, so the creature keeps its
        // heading on it and `turned` holds only its own turning.
        facing = groundTurn * facing;
        WatchTotalSpeed = groundTurn * WatchTotalSpeed;
        WatchTotalSpeed.y = 0;
        goal = WatchTotalSpeed;
    }
    facing.CHNormalize();
    if (!goal.CHNormalize()) goal = facing;
    // From the next frame on, the goal is WatchTotalSpeed again. SetPositionToFace has zeroed it,
    // so the creature holds its facing unless a new velocity has been set.
    if ((goal - facing).GetNorm2() < Reached2) FacingPosition = false;

    const bool aligned = AlignBodyAlways || (AlignBodyOnGround && IsOnGround());
    const Vec3f up = aligned ? AlignNormal : VEC3F_UP;
    BodyUp = (up - BodyUp).GetNorm2() < Aligned2 ? up : Smooth(BodyUp, up, AlignRate, dt);

    // With a TurnSpeed of 6 and a `dt` of 0.02, a yaw of 0.5 is cut to 0.12; a still goal is
    // reached in the fifth frame.
    turned = Clamp(YawBetween(facing, goal), -TurnSpeed * dt, TurnSpeed * dt);
    return Quat(VEC3F_UP, BodyUp) * YawRotation(YawBetween(VEC3F_FRONT, facing) + turned);
}

// ---- Facing

bool CreaturesMove_G::GetPersoHDir(Vec3f& front) const {
    front = GetFront();
    return front.CHNormalize();
}

// Keeps the last direction for a while after a stop, so that the creature can finish its turn. A
// horizontal speed of 0.04 (squared 0.0016) is taken at once; 0.03 (0.0009) is too slow, and waits
// until WatchTime exceeds Patience or the creature already faces the old direction.
void CreaturesMove_G::SetWatchTotalSpeed(const Vec3f& velocity) {
    constexpr f32 Least2 = 0.001f, Patience = 0.25f, Reached2 = 0.0001f;
    if (velocity.x * velocity.x + velocity.z * velocity.z > Least2 || WatchTime > Patience) {
        WatchTotalSpeed = velocity;
        WatchTime = 0;
        return;
    }
    Vec3f front, watched = WatchTotalSpeed;
    GetPersoHDir(front);
    watched.CHNormalize();
    if ((watched - front).GetNorm2() < Reached2) WatchTotalSpeed = velocity;
}

void CreaturesMove_G::SetPositionToFace(const Vec3f& point) {
    WatchTotalSpeed = VEC3F_NULL;
    PositionToFace = point;
    FacingPosition = true;
}

// ---- Putting it somewhere

void CreaturesMove_G::EndPlacing(bool updateLinked, bool resetSpeed) {
    FuturePosPending = FuturePosRotPending = false;
    UpdateNode();
    if (resetSpeed) ResetEffectiveSpeed = true;
    if (updateLinked && UpdateFastPtrs()) Agent->UpdateLinkedObjects();
}

void CreaturesMove_G::SetMyPos(const Vec3f& position, bool resetSpeed) {
    SetPos(position);
    EndPlacing(true, resetSpeed);
}

void CreaturesMove_G::SetMyPosAndRot(const Vec3f& position, Quat rotation, bool updateLinked, bool resetSpeed) {
    rotation.Normalize();
    ObjectMove_Z::SetPosAndRot(position, rotation);
    UpdateNode();
    LinkCarrying(position, rotation);
    EndPlacing(updateLinked, resetSpeed);
}

void CreaturesMove_G::SetMyPositionToFaceNow(const Vec3f& target) {
    Quat rotation(VEC3F_FRONT, target - GetPos());
    rotation.Normalize();
    ObjectMove_Z::SetPosAndRot(ObjectMove_Z::GetPos(), rotation);
    WatchTotalSpeed = VEC3F_NULL;
    EndPlacing(true, false);
}

// EndPlacing, called through SetMyPos, clears the pending flags, so this one must be set last.
// Place then uses this position instead of the step's, but still turns the body.
void CreaturesMove_G::SetMyFuturePos(const Vec3f& position) {
    SetMyPos(position);
    FuturePos = position;
    FuturePosPending = true;
}

void CreaturesMove_G::SetMyFuturePosAndRot(const Vec3f& position, const Quat& rotation) {
    SetMyPosAndRot(position, rotation);
    FuturePos = position;
    FutureRot = rotation;
    FuturePosRotPending = LightVolumeDirty = LightVolumeSnap = true;
}

void CreaturesMove_G::ResetPosAndRot(const Vec3f& position, const Quat& rotation) {
    LodMove_Z::ResetPosAndRot(position, rotation);
    EndPlacing(true, false);
}
