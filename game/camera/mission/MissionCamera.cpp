/*
 * Turns the character's position and movement into a wanted eye and look-at, then moves the
 * current ones towards them. Update first picks the preset and lets Observe store the position,
 * the facing and the climbing time, because both ways of filming read these. RunAhead then places
 * the eye ahead on the path, or Follow places it around him. Both use CAM_ChaseFirstFrame for a
 * new start and CAM_ChaseSmoothParams for the final movement. Reset has to come before the first
 * Update, since it builds the curve.
 */
#include "MissionCamera.h"
#include "CameraProbes.h"
#include "EditedCamera.h"
#include "Node_Z.h"
#include "ObjectMove_Z.h"

namespace {

/// A curve for the place of the eye, from near and low to far and high. x is the distance, y the slope.
struct PresetCurve {
    Vec3f nearest, middle, farthest;
};
// The eye's height over the look-at is slope times distance. For the runner that is 0.25 * -0.5 =
// -0.125 at the nearest point, so the eye is below the look-at, and 1.1 at the farthest.
constexpr PresetCurve RunnerCurve = {{0.25f, -0.5f, 0}, {0.41f, 0.1f, 0}, {1, 1.1f, 0}};
constexpr PresetCurve ApprenticeCurve = {{0.2f, -0.5f, 0}, {1, 0.2f, 0}, {1, 1.1f, 0}};

constexpr u32 Chords = 16; ///< in each segment, when searching for the nearest point

const FollowedPlayer* PlayerOf(const MissionCamera::Shot& shot) {
    return shot.subject && shot.subject->player ? &*shot.subject->player : nullptr;
}

Vec3f PointAt(const Spline_Z& spline, f32 ratio) {
    Vec3f point = VEC3F_NULL;
    spline.GetValueOnTrack(ratio, point);
    return point;
}

/// Finds the point of the path that is about one unit ahead of `place`. `ratio` is where the path is nearest to
/// `place`. Points are in the path's space.
Vec3f PointAhead(const Spline_Z& path, f32 length, const Vec3f& place, f32 ratio) {
    constexpr f32 Stretch = 0.8f; // the length over which the path's direction is measured
    // Turns the stretch into a share of the path. With a length of 8 the step is 0.1, so at ratio
    // 0.5 the direction is measured from 0.4 to 0.5. Near the start, at 0.05, there is no room
    // behind, and it is measured from 0.05 to 0.15.
    const f32 step = length > 0 ? Min(Stretch / length, 1.0f) : 0.0f;
    const f32 from = ratio < step ? ratio : ratio - step;
    const Vec3f along = Unit(PointAt(path, Min(from + step, 1.0f)) - PointAt(path, from));
    return PointAt(path, path.GetNearestRatio(place + along, Chords));
}

} // namespace

void MissionCamera::Reset() {
    PresetIndex = Preset::Runner;
    // ChoosePreset builds a curve only when the preset changes, so a camera that begins with the
    // runner gets its curve from this call.
    RebuildParameters();
    GroundNormal = GroundNormalHit = VEC3F_UP;
    ExtraHeight = view.HeightRatio = 0;
    ClimbTime = -1;
    SmoothFar.reset();
}

void MissionCamera::Update(Shot shot) {
    ObjectMove_Z* mover = shot.subject ? &shot.subject->mover : nullptr;
    // Paired with RestoreCollision at the end of this method. A return between the two would leave
    // the character's collision off.
    if (mover) mover->DisableCollision(0);

    const Framing framing = GetFraming();
    ChoosePreset(shot);
    const Doings doings = Observe(shot);
    view.Near = CameraView::DefaultNear;
    if (shot.path && shot.pathNode) {
        shot.cut = true; // no gliding to the first place ahead: the camera would pass through the character
        RunAhead(shot);
    } else {
        Follow(shot, doings, framing);
    }
    // The shot is a copy, but its order is a reference and outlives the frame. Clearing the
    // direction makes it count for one frame.
    shot.order.Dir = VEC3F_NULL;

    if (mover) mover->RestoreCollision(shot.probes.zone);
}

// ---- Presets

/// Builds the preset's curve. Preset::Fish, for the playable fish, has no curve of its own and keeps the last one.
void MissionCamera::RebuildParameters() {
    if (PresetIndex != Preset::Fish) {
        const PresetCurve& curve = PresetIndex == Preset::Runner ? RunnerCurve : ApprenticeCurve;
        DynArray_Z<Vec3f> points;
        for (const Vec3f& point : {curve.nearest, curve.middle, curve.farthest}) points.Add(point);
        PresetSpline.BuildSpline(points);
        MiddlePoint = curve.middle;
    }
    // Starts the framing at the curve's middle point. For the runner this is about 0.41 away, with
    // the eye 0.41 * 0.1 = 0.041 above the look-at.
    CurRatio = DefaultRatio = PresetSpline.GetNearestRatio(MiddlePoint, Chords);
    EyeOnGround = false;
}

MissionCamera::Framing MissionCamera::GetFraming() const {
    const Vec3f point = PointAt(PresetSpline, CurRatio);
    return {point.x, point.y, point.z};
}

void MissionCamera::ChoosePreset(const Shot& shot) {
    Preset wanted = Preset::Runner;
    if (const FollowedPlayer* player = PlayerOf(shot); player && (player->isFennimar || player->isFish))
        wanted = player->isFennimar ? Preset::Apprentice : Preset::Fish;
    // Rebuilds on a change only, because rebuilding also takes CurRatio back to the default and so
    // drops the framing that the player chose with the stick.
    if (std::exchange(PresetIndex, wanted) != wanted) RebuildParameters();
    view.HeightRatio = MiddlePoint.y;
}

// ---- Shared by RunAhead and Follow

MissionCamera::Doings MissionCamera::Observe(const Shot& shot) {
    using enum MOVE_STATES;
    // Seconds for which the camera still treats the character as climbing after he has let go, unless he lands.
    constexpr f32 CountsAsClimbingFor = 2;
    const ObjectMove_Z* mover = shot.subject ? &shot.subject->mover : nullptr;
    ChasePlayerPos = mover ? mover->GetPos() : shot.node.GetWorldTranslation();
    ChaseFacing = mover ? Unit(Level(mover->GetRot() * VEC3F_FRONT)) : Vec3f(1, 0, 0);
    ClimbTime -= shot.dt;
    const FollowedPlayer* player = PlayerOf(shot);
    if (!player) return {};

    // Relies on the order of MOVE_STATES: the states of one activity must stay next to each other
    // in the enum.
    const auto between = [&](State first, State last) { return player->state >= first && player->state <= last; };
    const auto has = [&](u32 property) { return (player->properties & property) != 0; };
    Doings doings = {.raft = has(SP_RAFT),
                     .rope = has(SP_ROPE),
                     .uTurn = has(SP_UTURN),
                     .ball = between(LANDBALL, BALLWALKING),
                     .slide = has(SP_SLIDE)};
    if (between(WALLCLIMBWAIT, WALLCLIMBLAND)) {
        doings.climb = Climb::Wall;
        // Climbing raises the head, which CAM_GetHeadChase would count as lag. This takes some of
        // it off again.
        headLag.EaseOut(shot.dt);
    } else if (has(SP_POLE)) {
        doings.climb = Climb::Pole;
    }
    if (doings.climb != Climb::None) ClimbTime = CountsAsClimbingFor;
    // Comes last so that standing on the ground beats a climbing state and ends the time that is
    // left. `mover` can't be null here, since a player exists only within a subject.
    if (mover->HasFlag(MoverFlag::OnGround)) doings.climb = Climb::None, ClimbTime = -1;
    return doings;
}

Vec3f MissionCamera::CAM_GetHeadChase(const Shot& shot, f32 dt, bool keepOnScreen) {
    if (shot.withoutLag) return HeadLag::WithoutLag(ChasePlayerPos);
    const FollowedPlayer* player = PlayerOf(shot);
    if (!player) return ChasePlayerPos;
    return headLag.CAM_GetHeadChase(ChasePlayerPos, {ChasePrevPlayerPos, ChasePlayerPos, player->aboveGround, dt},
                                    keepOnScreen ? &shot.viewport : nullptr);
}

// `direction` should be level and of length 1. ExtraHeight is a slope too: at distance 0.4 and
// slope 0.1, an ExtraHeight of 0.65 puts the eye 0.4 * 0.75 = 0.3 above the look-at. WantedTarget
// must be up to date.
Vec3f MissionCamera::EyeAt(const Vec3f& direction, f32 distance, f32 slope) const {
    return view.WantedTarget + (direction + VEC3F_UP * (ExtraHeight + slope)) * distance;
}

void MissionCamera::CAM_ChaseFirstFrame(const Shot& shot) {
    CurRatio = DefaultRatio;
    const Framing framing = GetFraming();
    ExtraHeight = 0;
    ClimbTime = -1;
    GroundNormal = GroundNormalHit = VEC3F_UP;
    EyeOnGround = false;
    // Makes the movement of this frame zero. Otherwise a jump to a new place would count as speed
    // and as lag.
    ChasePrevPlayerPos = ChasePlayerPos;
    headLag.Clear();

    const Vec3f lookAt = view.WantedTarget = CAM_GetHeadChase(shot, 0, false);
    if (const Node_Z* other = shot.order.TalkingTo.Get()) {
        // Leads from the other one to the character and beyond, so the eye looks past him at the
        // one he talks to.
        const Vec3f away = Unit(Level(lookAt - other->GetWorldTranslation()));
        view.WantedPos = shot.probes.CAM_GetNearestPos(lookAt, EyeAt(away, framing.distance, framing.slope));
    } else {
        view.WantedPos = EyeAt(-ChaseFacing, framing.distance, framing.slope);
        if (!shot.probes.CAM_IsPositionOK(lookAt, view.WantedPos, CAM_TEST_FLAGS::BothSides))
            shot.probes.CAM_GetBestPos(lookAt, view.WantedPos, framing.distance, view.HeightRatio);
    }
    ChaseSpeed = VEC3F_NULL;
    view.CurTarget = lookAt;
    view.CurPos = view.WantedPos;
}

Vec3f MissionCamera::UpdateFar(const Shot& shot) {
    constexpr f32 Rate = 1.1f, Fastest = 10;
    const auto edited = CAM_EditedCamera(shot.probes.world, ChasePlayerPos);
    const f32 far = edited ? edited->far : CameraView::DefaultFar;
    // The first value after Reset is taken as it is. Later ones change by at most Fastest units a
    // second, which is 0.2 in a frame of 0.02 seconds.
    view.WantedFar = SmoothFar ? CAM_SpeedSmooth(*SmoothFar, far, Rate, shot.dt, Fastest) : far;
    SmoothFar = view.WantedFar;
    return edited ? edited->lookTowards : VEC3F_NULL;
}

void MissionCamera::CAM_ChaseSmoothParams(const Shot& shot, f32 haste, bool orbit) {
    constexpr f32 TooFar = 20, EyeRate = 1.45f, LookRate = 1.4f, Fastest = 20;
    if ((shot.restart && shot.cut) || (view.CurPos - view.WantedPos).GetNorm() > TooFar) {
        view.CurPos = view.WantedPos;
        view.CurTarget = view.WantedTarget;
    } else if (orbit) {
        const Vec3f look = Unit(view.CurTarget - view.CurPos), wanted = view.WantedTarget - view.WantedPos;
        // Makes a part of the turn from the present line of sight to the wanted one. Look-at and
        // distance are taken over at once, so the eye swings around the character and doesn't cut
        // through the arc.
        const Quat turn = Smooth(QUAT_NULL, Quat(look, wanted), LookRate * haste, shot.dt);
        view.CurTarget = view.WantedTarget;
        view.CurPos = view.CurTarget - turn * look * wanted.GetNorm();
    } else {
        view.CurPos = CAM_SpeedSmooth(view.CurPos, view.WantedPos, EyeRate * haste, shot.dt, Fastest);
        view.CurTarget = Smooth(view.CurTarget, view.WantedTarget, LookRate * haste, shot.dt);
    }
}

// ---- On the path

void MissionCamera::RunAhead(const Shot& shot) {
    constexpr f32 Distance = 1.5625f, EyeUp = 0.3f, LookUp = 0.15f, Fov = 55 * CameraDegree;
    Node_Z& space = *shot.pathNode;
    const f32 length = shot.path->GetBestLength(Node_ZHdl(space.GetHandle()));
    const Vec3f place = space.GetInverseWorldMatrix() * ChasePlayerPos;
    const f32 ratio = shot.path->GetNearestRatio(place, Chords);
    const Vec3f ahead = space.GetWorldMatrix() * PointAhead(*shot.path, length, place, ratio);
    const f32 pathHeight = (space.GetWorldMatrix() * PointAt(*shot.path, ratio)).y;
    if (shot.restart) CAM_ChaseFirstFrame(shot);

    // Don't follow a character down when he falls off the path: the player would see nothing but walls.
    const bool isInAir = shot.subject && !shot.subject->mover.HasFlag(MoverFlag::OnGround);
    const f32 lowest = pathHeight + AbovePath;
    const bool fallsOff = isInAir && !shot.restart && ChasePlayerPos.y < lowest;
    Vec3f &eye = view.WantedPos, &lookAt = view.WantedTarget;
    // While he falls off the path he isn't kept on the screen, because that would pull the look-at
    // down after him.
    lookAt = CAM_GetHeadChase(shot, shot.dt, !shot.restart && !fallsOff);
    if (fallsOff) lookAt.y = Max(lookAt.y, lowest);
    // Must stay before LookUp is added, or the stored height would be 0.15 too large. It keeps its
    // value in the air: if the path is at 10 and the look-at last stood at 11, a fall below 11
    // holds the look-at at 11 or higher.
    if (!isInAir || shot.restart) AbovePath = lookAt.y - pathHeight;
    eye = lookAt + Unit(ahead - lookAt) * Distance;
    // Since the look-at is raised by 0.15 afterwards, the eye ends up at least 0.3 - 0.15 = 0.15
    // above it.
    eye.y = Max(eye.y, lookAt.y) + EyeUp;
    lookAt.y += LookUp;

    UpdateFar(shot);
    CAM_ChaseSmoothParams(shot, 1, false);
    view.Fov = Fov;
    // Comes after CAM_GetHeadChase, which measures the frame's movement from the previous
    // position.
    ChasePrevPlayerPos = ChasePlayerPos;
}
