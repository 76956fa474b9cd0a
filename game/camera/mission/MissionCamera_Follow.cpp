// The part of the mission camera that follows the character, when there is no path for the camera.
#include "CameraProbes.h"
#include "MissionCamera.h"
#include "ObjectMove_Z.h"
#include "RtcScriptAgent_G.h"
#include "Trigo_Z.h"

namespace {

constexpr f32 WideFov = 95 * CameraDegree, SlideFov = 90 * CameraDegree, ApprenticeFov = 80 * CameraDegree;
constexpr f32 TurnRate = 1.3f;
constexpr f32 Moving = 0.1f; ///< the square of the speed above which the character counts as moving
constexpr f32 LeastDistance = 0.1f;

/// Turns `from` a little towards `to`. The result has length 1.
Vec3f TurnTowards(const Vec3f& from, const Vec3f& to, f32 dt) {
    return Unit(Smooth(QUAT_NULL, Quat(from, to), TurnRate, dt) * from);
}

} // namespace

// Goes from the look-at to the side and then to the height, as each step builds on the one before.
// The side starts from last frame's wanted eye, seen from the new look-at, so the eye trails
// behind the character as if on a lead. A zone, a climb, the stick and his running then change
// that direction in turn.
void MissionCamera::Follow(Shot& shot, const Doings& doings, Framing framing) {
    constexpr f32 LeftBehind = 4, FastestFall = 6, Hurried = 3;
    const f32 haste = doings.raft || doings.slide ? Hurried : 1.0f;
    FitFraming(doings, framing);
    // A character who is suddenly more than 4 units from the eye, for example after being moved
    // elsewhere, gets a new start even if nobody asked for a restart.
    const bool first = shot.restart || (ChasePlayerPos - view.CurPos).GetNorm() > LeftBehind;
    if (first) CAM_ChaseFirstFrame(shot);

    AimAtHim(shot, doings, framing.lookUp, first);
    ChaseSpeed = shot.dt > 0 ? (ChasePlayerPos - ChasePrevPlayerPos) / shot.dt : VEC3F_NULL;
    // TurnAway uses the direction of this speed, and a fast fall would hide the running. At 3
    // forwards and 20 down the level part of the unit vector is only 0.15; with the fall limited
    // to 6 it is 0.45.
    ChaseSpeed.y = Max(ChaseSpeed.y, -FastestFall);
    ChasePrevPlayerPos = ChasePlayerPos;
    const Vec3f ofZone = UpdateFar(shot);
    if (PresetIndex == Preset::Fish) return WatchFish(shot, haste);

    // Choose the side to look from.
    Vec3f away = view.WantedPos - view.WantedTarget;
    ImposeDirection(shot, doings, ofZone, away);
    if (!doings.raft && !RtcScriptAgent_G::IsPlayingANonInteractiveRtc()) ObeyStick(shot, away, framing);
    if (!shot.stick.Moved) TurnAway(shot.dt, away);
    away = Unit(Level(away));

    // Choose the height.
    EyeGoal = EyeAt(away, doings.slide ? framing.distance : Min(framing.distance, MiddlePoint.x), framing.slope);
    // A reset or a forced direction has to take effect in full, so the turn isn't slowed down
    // then.
    if (!shot.stick.ResetPressed && !shot.forceDirection) KeepView(shot.dt, framing, away);
    // Goes before FeelGround, which probes towards the EyeGoal that this may lower. The final
    // EyeAt also reads the ExtraHeight that it leaves.
    DuckCeiling(shot, doings, framing, away);
    const Vec3f alongGround = FeelGround(shot, doings);
    view.WantedPos = EyeOnGround && !doings.raft ? view.WantedTarget + alongGround
                                                 : EyeAt(away, Max(framing.distance, LeastDistance), framing.slope);

    CAM_ChaseSmoothParams(shot, haste, doings.slide);
    view.Fov = PresetIndex == Preset::Apprentice ? ApprenticeFov : doings.slide ? SlideFov : WideFov;
}

/// Changes the framing to suit what the character is doing. Later lines override earlier ones.
void MissionCamera::FitFraming(const Doings& doings, Framing& framing) {
    constexpr f32 Closer = 0.6f;
    constexpr Framing OnRaft{0.2f, 0.3f, 0.1f}, OnSlide{0.23f, 0.45f, 0}, OnWall{0.6f, 0.15f, 0},
        OnPole{0.6f, 0.3f, 0.1f};
    constexpr f32 BallLookUp = 0.25f, BallHeight = 0.65f, RopeLookUp = 0.1f, RopeHeight = 0.8f;
    if (doings.raft) framing = OnRaft, ExtraHeight = 0;
    if (doings.slide) framing = OnSlide, ExtraHeight = 0;
    // The runner's default distance of 0.41 becomes 0.246 and his slope 0.1 + 0.65 = 0.75, so the
    // eye is about 0.18 above the look-at. With a ball and a rope together the distance shrinks
    // twice, to 0.36 of its value.
    if (doings.ball) framing = {framing.distance * Closer, framing.slope, BallLookUp}, ExtraHeight = BallHeight;
    if (doings.rope) framing = {framing.distance * Closer, framing.slope, RopeLookUp}, ExtraHeight = RopeHeight;
    if (ClimbTime < 0) return;
    // ClimbTime goes on for a while after he lets go. `climb` is None by then, so the framing for
    // a pole is used.
    framing = doings.climb == Climb::Wall ? OnWall : OnPole;
    ExtraHeight = 0;
}

void MissionCamera::AimAtHim(const Shot& shot, const Doings& doings, f32 lookUp, bool first) {
    constexpr f32 Head = 0.2f, ApprenticeTaller = 1, SlideRate = 4;
    Vec3f& lookAt = view.WantedTarget;
    if (doings.slide) {
        // Only the height is smoothed; sideways the look-at stays exactly on him.
        const f32 height = Smooth(lookAt.y, ChasePlayerPos.y + lookUp + Head, SlideRate, shot.dt);
        lookAt = {ChasePlayerPos.x, height, ChasePlayerPos.z};
    } else if (doings.climb == Climb::Pole) {
        lookAt = ChasePlayerPos;
    } else {
        const bool isPlain = PresetIndex == Preset::Runner && !doings.raft && !doings.ball && CurRatio == DefaultRatio;
        lookAt = CAM_GetHeadChase(shot, shot.dt, isPlain && !first) + VEC3F_UP * (Head + lookUp);
    }
    if (PresetIndex == Preset::Apprentice) lookAt.y += ApprenticeTaller;

    // Keep the look-at below a ceiling. To find one, test a line from the character up to just above the look-at. A
    // line shorter than `Short` has hardly any direction, so make it longer by `Longer`.
    constexpr f32 Short = 0.1f, Longer = 0.05f;
    const Vec3f from = ChasePlayerPos + VEC3F_UP * Head;
    Vec3f to = lookAt + VEC3F_UP * Head;
    if ((to - from).GetNorm() < Short) to.y += Longer;
    // A look-at that is already lower than `from`, as during a jump with much lag, stays where it
    // is.
    if (from.y < lookAt.y && shot.probes.IsBlocked(from, to)) lookAt.y = from.y;
}

void MissionCamera::WatchFish(const Shot& shot, f32 haste) {
    constexpr Vec3f Above(0, 0.95f, 0), Look(0, -0.4f, 0.6f);
    // The eye hangs over a stored point and doesn't follow the fish; a restart puts that point at
    // his starting place. The subject can't be null, because this preset is chosen only when there
    // is a player.
    if (shot.restart) shot.order.Pos = shot.subject->mover.GetStartingLocalPos();
    view.WantedPos = shot.order.Pos + Above;
    view.WantedTarget = view.WantedPos + Look;
    CAM_ChaseSmoothParams(shot, haste, false);
    view.Fov = WideFov;
}

// ---- The side to look from

void MissionCamera::ImposeDirection(Shot& shot, const Doings& doings, const Vec3f& ofZone, Vec3f& away) {
    Vec3f& imposed = shot.order.Dir;
    if (ofZone != VEC3F_NULL) {
        // Leads from the zone's point to the eye. With the eye on that side, the camera looks past
        // the character towards the point.
        imposed = TurnTowards(away, view.WantedPos - ofZone, shot.dt);
        shot.forceDirection = true;
    }
    if (ClimbTime >= 0 && shot.subject && shot.subject->player) {
        imposed = shot.subject->player->contactNormal;
        if (doings.climb == Climb::Pole) {
            constexpr f32 Ahead = 0.2f, Up = 0.1f, Aside = 0.314159f;
            const Vec3f front = shot.node.GetWorldRotation() * VEC3F_FRONT;
            view.WantedTarget += front * Ahead + VEC3F_UP * Up;
            // The look-at has just moved, so the direction must be measured again before
            // TurnTowards starts from it.
            away = view.WantedPos - view.WantedTarget;
            // Tilts the contact normal by 0.314 radians, about 18 degrees, so that the camera
            // doesn't look straight along it.
            imposed = Quat(Aside, Unit(front ^ imposed)) * imposed;
        }
        if (doings.climb != Climb::None) {
            imposed = TurnTowards(away, imposed, shot.dt);
            shot.forceDirection = true;
        }
    }
    if (doings.rope && shot.stick.X == 0 && (Level(ChaseSpeed).GetNorm2() > Moving || doings.uTurn))
        away = Smooth(away, -ChaseFacing, TurnRate, shot.dt);
    // A forced direction beats the reset button. Without one, or when it is null, the eye goes
    // behind him.
    if (shot.stick.ResetPressed || shot.forceDirection)
        away = shot.forceDirection && imposed != VEC3F_NULL ? imposed : -ChaseFacing;
}

void MissionCamera::ObeyStick(const Shot& shot, Vec3f& away, Framing& framing) {
    constexpr f32 TurnSpeed = 4, RatioSpeed = 2, LeastRatio = 0.18f;
    if (shot.stick.X != 0 && !shot.forceDirection) away = Quat(TurnSpeed * shot.dt * shot.stick.X, VEC3F_UP) * away;
    if (shot.stick.Y == 0 && CurRatio == DefaultRatio) return;

    const f32 step = RatioSpeed * shot.dt;
    // Without the stick the ratio returns to the default and lands on it exactly, which the
    // comparisons with DefaultRatio need. In a frame of 0.02 seconds the step is 0.04: from 0.55
    // it goes to 0.51, and then to a default of 0.5.
    CurRatio =
        shot.stick.Y != 0 ? CurRatio - step * shot.stick.Y : Clamp(DefaultRatio, CurRatio - step, CurRatio + step);
    CurRatio = Clamp(CurRatio, LeastRatio, 1.0f);
    const Framing chosen = GetFraming();
    // Replaces the distance and slope that FitFraming chose; only its lookUp remains.
    framing = {chosen.distance, chosen.slope, framing.lookUp};
}

/// Makes way for a character who runs towards the camera, and moves behind one who runs away.
void MissionCamera::TurnAway(f32 dt, Vec3f& away) const {
    constexpr f32 AtIt = 0.5f, FromIt = -0.2f, MakingWay = 4, FallingIn = 0.6f;
    if (EyeOnGround || ChaseSpeed.GetNorm2() <= Moving) return;
    const Vec3f run = Unit(ChaseSpeed), toEye = Unit(view.CurPos - view.WantedTarget);
    const f32 towards = Level(run) * toEye, side = run.x * toEye.z - run.z * toEye.x <= 0 ? 1.0f : -1.0f;
    // Straight at the eye `towards` is 1, which gives 4 * 0.5 = 2 radians a second. Between -0.2
    // and 0.5 nothing turns. Below that the turn is 0.6 * 0.8 = 0.48 at -0.2 and fades to 0 at -1,
    // where the eye is already behind him.
    if (towards >= AtIt) away = Quat(side * MakingWay * dt * (towards - AtIt), VEC3F_UP) * away;
    if (towards < FromIt) away = Quat(side * FallingIn * dt * (1 + towards), VEC3F_UP) * away;
}

/// Slows down the turn of the view when the look-at has jumped to the side.
void MissionCamera::KeepView(f32 dt, const Framing& framing, Vec3f& away) {
    constexpr f32 FreeSpeed = 6; // radians a second; a turn up to this speed isn't slowed down
    constexpr f32 LeastShare = 0.3f;
    const Vec3f wanted = Unit(Level(view.CurPos - view.WantedTarget)), now = Unit(Level(view.CurPos - view.CurTarget));
    // Rounding can take the product of two unit vectors just past 1, where the arc cosine has no
    // value, hence the clamp.
    const f32 angle = O_ACos(Clamp(wanted * now, -1.0f, 1.0f)), excess = angle - FreeSpeed * dt;
    if (excess <= 0 || wanted == VEC3F_NULL || now == VEC3F_NULL) return;
    // The fraction of the turn that is made in this frame: nearly all of a small turn, about half of a large one.
    const f32 share = LeastShare + 2 / (3 * (1 + excess));
    // Replaces the direction chosen so far. The share is 0.97 for an excess near 0, 0.63 for 1
    // radian and 0.46 for half a turn.
    away = Unit(Level(Quat(now, wanted) * share * now));
    EyeGoal = EyeAt(away, Max(framing.distance, MiddlePoint.x), framing.slope);
}

// ---- The height

void MissionCamera::DuckCeiling(const Shot& shot, const Doings& doings, const Framing& framing, const Vec3f& away) {
    constexpr f32 Headroom = 0.5f, Rising = 0.01f, DuckRate = 1.1f, RecoverRate = 1.2f;
    const Vec3f above = EyeGoal + VEC3F_UP * Headroom;
    if ((above - view.WantedTarget).GetNorm() < LeastDistance) return;
    ColLineResult_Z hit;
    if (doings.raft || doings.slide || !shot.probes.CAM_Collision(Segment_Z(view.WantedTarget, above), hit)) {
        ExtraHeight = Smooth(ExtraHeight, 0.0f, RecoverRate, shot.dt);
        return;
    }
    const f32 excess = EyeGoal.y - hit.Point.y;
    // The ceiling is above the eye but within the headroom. ExtraHeight then neither falls nor
    // recovers, which keeps the eye from bobbing up and down.
    if (excess <= 0) return;
    const f32 lower = ExtraHeight - excess;
    ExtraHeight = ChaseSpeed.y > Rising ? lower : Smooth(ExtraHeight, lower, DuckRate, shot.dt);
    EyeGoal = EyeAt(away, framing.distance, framing.slope);
}

Vec3f MissionCamera::FeelGround(const Shot& shot, const Doings& doings) {
    constexpr f32 Chest = 0.15f, Clear = 0.05f, Shorter = 0.2f, Lower = 0.1f;
    constexpr f32 Steep = 0.2f, Flat = 0.99f; // the y of the ground's normal: 1 is level, 0 a wall
    constexpr f32 SlideRate = 1.03f, SlopeRate = 2, UprightRate = 1.2f;
    Vec3f from = ChasePlayerPos + VEC3F_UP * Chest;
    from += Unit(EyeGoal - from) * Clear;
    const Vec3f toEye = Unit(EyeGoal - from);
    const f32 length = (EyeGoal - from).GetNorm();
    const auto leanTo = [&](const Vec3f& normal, f32 rate) {
        GroundNormal = Unit(Smooth(GroundNormal, normal, rate, shot.dt));
    };

    ColLineResult_Z hit;
    const Segment_Z probe = Segment_Z::Along(from - VEC3F_UP * Lower, toEye, length - Shorter);
    if (doings.slide) {
        // Looks for the ground below the eye. If there is none within 1 unit, or it is too steep,
        // the last good normal stays in use.
        if (shot.probes.CAM_Collision(Segment_Z::Along(EyeGoal, VEC3F_DOWN, 1), hit) && hit.Normal.y > Steep)
            GroundNormalHit = Vec3f(hit.Normal);
        leanTo(GroundNormalHit, SlideRate);
        EyeOnGround = true;
    } else if (!doings.raft && length > Shorter && shot.probes.CAM_Collision(probe, hit)) {
        // Counts slopes between about 8 and 78 degrees. Level ground and walls leave the eye to
        // the normal framing.
        EyeOnGround = hit.Normal.y > Steep && hit.Normal.y < Flat;
        if (EyeOnGround) leanTo(Vec3f(hit.Normal), SlopeRate);
    } else {
        leanTo(VEC3F_UP, UprightRate);
        // After the probe loses the slope, the eye stays in this mode until the smoothed normal is
        // nearly upright, so one miss doesn't switch it off.
        EyeOnGround = GroundNormal.y < Flat;
    }
    return toEye * Max(length, LeastDistance);
}
