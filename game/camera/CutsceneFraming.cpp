#include "CutsceneFraming.h"
#include "CameraProbes.h"
#include "EditedCamera.h"
#include "Trigo_Z.h"

namespace {
struct ShotMeasures {
    f32 focusDistance, travelDistance;
    // The place of the eye in a dialogue, measured from the listener's head.
    f32 back, aside, up;
    f32 slope; ///< 1: `back` follows the line through both heads; 0: it is horizontal
};
constexpr ShotMeasures Close = {2, 3, -0.2f, 0.3f, 0.15f, 1};
constexpr ShotMeasures Medium = {4, 5, 1.5f, 1, 0, 1};
constexpr ShotMeasures Wide = {6, 7, 3, 2, 0, 0.75f};

const ShotMeasures& MeasuresOf(const CAM_COMMUNICATION& order) {
    return order.ShotSize == 0 ? Close : order.ShotSize == 2 ? Wide : Medium;
}

/// Finds the point that a travelling shot swings around: a head, or the middle between two heads. With two heads it
/// also sets `distance`, which grows with the gap between them. Without a focus, both values stay the same.
void CAM_RTC_GetFocus(const CAM_COMMUNICATION& order, Vec3f& focus, f32& distance) {
    constexpr f32 AroundBoth = 3;
    if (!order.Focus.IsValid()) return;
    focus = CAM_GetHeadPos(order.Focus);
    if (!order.TalkingTo.IsValid()) return;
    const Vec3f between = CAM_GetHeadPos(order.TalkingTo) - focus;
    focus += between * 0.5f;
    distance = AroundBoth + between.GetNorm();
}

Vec3f Glide(const Vec3f& from, const Vec3f& to, f32 rate, f32 dt) {
    return rate == 0 ? to : Smooth(from, to, rate, dt);
}

constexpr f32 LeastFov = 0.01f;
} // namespace

bool CutsceneFraming::Frames(CameraCommand mode) {
    using enum CameraCommand;
    return mode == Focus || mode == Dialog || mode == Travelling || mode == Forced || mode == FixedEye ||
           mode == LookAt;
}

void CutsceneFraming::CAM_RTC_Reset() {
    RtcTime = 0;
    DialogSide = PosSmooth = TargetSmooth = 1;
    OldVecteur_180 = VEC3F_RIGHT;
}

void CutsceneFraming::CAM_RTC_PosInit(const Shot& shot) {
    RtcTime = 0;
    CAM_RTC_CalcPos(shot);
    if (Cut) view.CurPos = view.WantedPos, view.CurTarget = view.WantedTarget;
}

void CutsceneFraming::CAM_RTC_CalcPos(const Shot& shot) {
    if (!Frames(shot.mode) || shot.mode == CameraCommand::LookAt) return;
    view.Fov = CameraView::DefaultFov;
    switch (shot.mode) {
    case CameraCommand::Focus:
        view.WantedTarget = CAM_GetHeadPos(shot.order.Focus);
        shot.probes.CAM_GetBestPos(view.WantedTarget, view.WantedPos, MeasuresOf(shot.order).focusDistance,
                                   view.HeightRatio);
        break;
    case CameraCommand::Dialog: return BeginDialog(shot);
    case CameraCommand::Travelling: return BeginTravelling(shot);
    case CameraCommand::Forced: return FrameForced(shot.order);
    default: // FixedEye: the command has already placed the eye
        if (shot.order.Fov > LeastFov) view.Fov = shot.order.Fov;
    }
}

void CutsceneFraming::CAM_RTC_Update(const Shot& shot, f32 dt) {
    constexpr f32 EyeRate = 1.02f, TargetRate = 1.03f, TravelRate = 1.5f;
    RtcTime += dt;
    const bool travels = shot.mode == CameraCommand::Travelling;
    if (travels) Travel(shot.order);
    if (shot.mode == CameraCommand::Dialog) FollowDialog(shot);
    if (shot.mode == CameraCommand::Forced) FrameForced(shot.order);

    view.CurPos = Glide(view.CurPos, view.WantedPos, travels ? TravelRate : EyeRate * PosSmooth, dt);
    view.CurTarget = Glide(view.CurTarget, view.WantedTarget, travels ? TravelRate : TargetRate * TargetSmooth, dt);
    view.Near = CameraView::DefaultNear;
    view.WantedFar = CAM_EditedCameraFar(shot.probes.world, view.CurPos);
}

void CutsceneFraming::FrameForced(const CAM_COMMUNICATION& order) {
    if (order.Fov > LeastFov) view.Fov = order.Fov;
    view.WantedPos = order.TalkingTo.IsValid() ? CAM_GetHeadPos(order.TalkingTo) : order.Pos;
    view.WantedTarget = CAM_GetHeadPos(order.Focus);
}

// ---- Travelling

void CutsceneFraming::BeginTravelling(const Shot& shot) {
    constexpr f32 FreeWithin = 7;
    f32 distance = MeasuresOf(shot.order).travelDistance;
    CAM_RTC_GetFocus(shot.order, view.WantedTarget, distance);
    Vec3f freePlace;
    shot.probes.CAM_GetBestPos(view.WantedTarget, freePlace, FreeWithin, view.HeightRatio);
    TravelOffset = (freePlace - view.WantedTarget) * (distance / FreeWithin);
    Travel(shot.order);
}

/// Swings to and fro, once in half a minute, and follows the focus horizontally.
void CutsceneFraming::Travel(const CAM_COMMUNICATION& order) {
    constexpr f32 HalfSwing = 0.5f, Pace = 0.2f;
    Vec3f focus = view.WantedTarget;
    f32 distance = 0;
    CAM_RTC_GetFocus(order, focus, distance);
    view.WantedTarget.x = focus.x, view.WantedTarget.z = focus.z;
    view.WantedPos = view.WantedTarget + Quat(-HalfSwing * O_Cos(Pace * RtcTime), VEC3F_UP) * TravelOffset;
}

// ---- Dialogue

void CutsceneFraming::BeginDialog(const Shot& shot) {
    // OldVecteur_180 is kept unless the line between the heads differs by more than 60 degrees (this is the cosine).
    constexpr f32 SameLine = 0.5f;
    DialogTalkPos = CAM_GetHeadPos(shot.order.TalkingTo);
    DialogFocusPos = CAM_GetHeadPos(shot.order.Focus);
    DialogSide = -1;
    if (Vec3f line = DialogFocusPos - DialogTalkPos; line.CHNormalize()) {
        if (const f32 alike = line * OldVecteur_180; Abs(alike) < SameLine) OldVecteur_180 = alike > 0 ? line : -line;
        if (OldVecteur_180 * line > 0) DialogSide = 1;
    }
    CAM_SetDialogCamera(shot);
}

void CutsceneFraming::FollowDialog(const Shot& shot) {
    constexpr f32 Leeway = 0.5f;
    const auto follow = [&](const Node_ZHdl& node, Vec3f& framed) {
        const Vec3f head = CAM_GetHeadPos(node);
        if ((head - framed).GetNorm() <= Leeway) return;
        framed = head;
        CAM_SetDialogCamera(shot);
    };
    follow(shot.order.TalkingTo, DialogTalkPos);
    follow(shot.order.Focus, DialogFocusPos);
}

void CutsceneFraming::CAM_SetDialogCamera(const Shot& shot) {
    constexpr f32 Together = 1e-6f, FallbackDistance = 5;
    const ShotMeasures& measures = MeasuresOf(shot.order);
    const Vec3f &speaker = DialogFocusPos, &partner = DialogTalkPos;
    const Vec3f between = speaker - partner;
    const f32 distance = between.GetNorm();
    view.WantedPos = partner, view.WantedTarget = speaker;
    if (distance <= Together) return;

    // Look over the partner's shoulder, or in a close shot from just in front of his face.
    const Vec3f axis = Vec3f(between.x, between.y * measures.slope, between.z) / distance;
    const Vec3f aside = Vec3f(axis.z, 0, -axis.x) * (DialogSide * measures.aside);
    view.WantedPos = partner - axis * measures.back + aside + VEC3F_UP * measures.up;
    const f32 back = Max(measures.back, 0.0f);
    if (back > 0) view.WantedTarget = partner + between * (back / (distance + back));

    // If something is in the way, look over the other shoulder, or else from any place with a free view.
    const Vec3f head = CAM_GetHeadPos(shot.order.Focus);
    if (!shot.probes.IsBlocked(head, view.WantedPos)) return;
    view.WantedPos = partner - axis * back - aside;
    if (shot.probes.IsBlocked(head, view.WantedPos))
        shot.probes.CAM_GetBestPos(head, view.WantedPos, FallbackDistance, view.HeightRatio);
}
