/*
 * Turns commands into a mode and its operands, and the mode into a picture. SendCAMCommand fills
 * NextMode and Com; Update reads the stick, and RunMode then takes over the waiting mode and lets
 * the chase camera, the mission camera or the cutscene framing write to `view`. CAM_SetCamera is
 * the step that copies `view` to the viewport's lens and node, so a mode that doesn't reach it
 * leaves the picture where it was. The fog and the particle check come last, because they use the
 * placed camera.
 */
#include "CameraMove_G.h"
#include "CameraAgent_G.h"
#include "CameraFxVolumeAgent_G.h"
#include "CameraProbes.h"
#include "Flags_G.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "MissionManager_G.h"
#include "Mission_Chase.h"
#include "MovingAgent_Z.h"
#include "QueryMasks.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"
#include "Trigo_Z.h"

/// Blurs the screen outwards, for a feeling of speed. `amount`: 0 to 1.
static void ShowBlur(f32 amount) {
    constexpr f32 Unseen = 0.01f, FullOpacity = 0.75f, Reach = 64;
    // Below one percent the effect is switched off altogether. Above that the opacity grows with
    // `amount`: 0.5 gives 0.375.
    if (amount < Unseen) return gData.MainRdr->DisableEffectFlag(EffectFlag::RadialBlur);
    gData.MainRdr->EnableEffectFlag(EffectFlag::RadialBlur);
    Material_Z* material = gData.SystemDatas->GetRadialBlurMaterial().Get();
    if (!material) return;
    material->SetDiffuse(VEC3F_ONE);
    material->SetEmissive(VEC3F_ONE);
    material->GetParams().Set(Reach, Reach, Reach, Reach);
    material->SetOpacity(FullOpacity * amount);
}

static const Mission_Chase* GetChase() { return Missions().GetActive<Mission_Chase>(); }

CameraMove_G* CameraMove_G::Of(const Game_Z* game) {
    const CameraAgent_G* agent = game ? AgentCast<CameraAgent_G>(game->GetCameraAgent(0).Get()) : nullptr;
    // The cast isn't checked. It relies on CameraAgent_G::Init, which gives the agent a
    // CameraMove_G; an agent with another manipulator would break it.
    return agent ? static_cast<CameraMove_G*>(agent->GetCameraManipulator().Get()) : nullptr;
}

void CameraMove_G::Init() {
    Restart();
    CameraEngineZone_Z::Init();
}

void CameraMove_G::Reset() {
    CameraEngineZone_Z::Reset();
    Restart();
}

void CameraMove_G::Restart() {
    constexpr f32 FirstFar = 10;
    CurMode = CameraCommand::BackToGame;
    NextMode.reset();
    // Drops a command that is still waiting, so that it can't end the chase mode at the next
    // update.
    Com = {.ShotSize = 0, .PosSmooth = 0, .TargetSmooth = 0};
    ChaseRestart = true;
    ForceDir = NoHeadLag = JoyOff = false;
    ShakeTime = 0;
    Far = FirstFar;
    view.Fov = CameraView::DefaultFov;
    framing.Cut = true;
    framing.CAM_RTC_Reset();
    missionCamera.Reset();
    Fog.Reset();
}

void CameraMove_G::SetGame(const Game_ZHdl& newGame) {
    CameraEngineZone_Z::SetGame(newGame);
    Fog.SetGame(newGame);
}

/// Switches the blur off, because a camera that takes over during a dash doesn't do it.
void CameraMove_G::ActionOnDeactivate() { ShowBlur(0); }

// ---- Commands

void CameraMove_G::SendCAMCommand(CameraCommand command, const CAM_COMMUNICATION* with) {
    ShowBlur(0);
    // Commands that act at once end here, so they leave a waiting mode in place and change only
    // single fields.
    if (ActAtOnce(command, with)) return;
    NextMode = command;
    if (command == CameraCommand::BackToGame) Com.Focus = {};
    if (!with) return;
    Com = *with;
    // Com.Dir belongs to ForceDirection, so a direction among a mode's operands is ignored. A
    // ForceDirection sent before this command loses its direction here; send it afterwards.
    Com.Dir = VEC3F_NULL;
    // Both the wanted and the current value are set, so the eye is there at once and has no way
    // left to glide. The next line does the same for the target.
    if (command == CameraCommand::FixedEye) view.WantedPos = view.CurPos = with->Pos;
    if (command == CameraCommand::LookAt) view.WantedTarget = view.CurTarget = with->Pos;
}

bool CameraMove_G::ActAtOnce(CameraCommand command, const CAM_COMMUNICATION* with) {
    constexpr f32 ShakeDuration = 1, UsualShake = 0.3f, ViewDownLimit = 0.2f, ViewUpLimit = 0.1f;
    switch (command) {
    case CameraCommand::Cut: framing.Cut = true; break;
    case CameraCommand::Smooth:
        framing.Cut = false;
        if (with) framing.PosSmooth = with->PosSmooth, framing.TargetSmooth = with->TargetSmooth;
        break;
    case CameraCommand::ForceDirection:
        if (with) ForceDir = true, Com.Dir = Unit(with->Dir);
        break;
    case CameraCommand::ViewDirection:
        // A null vector has no direction, and the division below would be by zero.
        if (!with || with->ViewDir == VEC3F_NULL) break;
        Com.ViewDir = with->ViewDir / with->ViewDir.GetNorm();
        CAM_LimitAngle(Com.ViewDir, ViewDownLimit, ViewUpLimit);
        break;
    case CameraCommand::StickOff: JoyOff = true; break;
    case CameraCommand::StickOn: JoyOff = false; break;
    case CameraCommand::HeadLag:
        if (with) NoHeadLag = with->NoHeadLag;
        break;
    case CameraCommand::Shake:
        ShakeTime = ShakeDuration;
        ShakeStrength = with ? with->ShakeStrength : UsualShake;
        break;
    case CameraCommand::SetPosition:
        if (with) Com.Pos = with->Pos;
        break;
    case CameraCommand::Idle7:
    case CameraCommand::Idle8:
    case CameraCommand::Idle15: break;
    // Whatever has no case above counts as a mode and goes into NextMode. A new command that
    // should act at once therefore needs a case here, even if it does nothing, like the idle ones.
    default: return false;
    }
    return true;
}

// ---- A frame

void CameraMove_G::Update(f32 dt) {
    World_Z* world = GetWorld().Get();
    if (!world || !GetViewport()->GetCameraObject()) return;
    if (!JoyOff) CAM_GetJoystick(Joy, GetLodMove().Get());
    ShakeTime = Max(ShakeTime - dt, 0.0f);
    RunMode(*world, dt);
    Fog.UpdateFog(GetWorld(), GetCameraNode(), dt);
    UpdateFX(dt);
}

void CameraMove_G::RunMode(World_Z& world, f32 dt) {
    // Both values must be read before CurMode and NextMode change in the next lines. `begins` is
    // also true when the current mode is ordered again, which starts its shot anew.
    const bool begins = NextMode.has_value(), wasFraming = CutsceneFraming::Frames(CurMode);
    CurMode = NextMode.value_or(CurMode);
    NextMode.reset();

    CameraProbes probes(world);
    if (IsChasing()) {
        if (begins && CurMode == CameraCommand::ChaseNode) ChaseRestart = true;
        // True only in the first chase frame after a cutscene shot, and only if the framing was
        // set to cut.
        view.Jumps = wasFraming && framing.Cut;
        return CAM_Chase_Update(probes, dt);
    }
    const CutsceneFraming::Shot shot = {CurMode, Com, probes};
    if (begins) framing.CAM_RTC_PosInit(shot);
    if (!CutsceneFraming::Frames(CurMode)) return;
    framing.CAM_RTC_Update(shot, dt);
    CAM_SetCamera();
}

ObjectMove_Z* CameraMove_G::GetChasedMover() const {
    if (CurMode == CameraCommand::BackToGame) return GetLodMove().Get();
    return MovingAgent_Z::MoverOf(AgentOf(Com.Focus.Get()));
}

void CameraMove_G::CAM_Chase_Update(CameraProbes& probes, f32 dt) {
    ChaseRestart |= Com.ResetChase;
    ObjectMove_Z* mover = GetChasedMover();
    if (!mover || !mover->GetNode().IsValid()) {
        // A focus without a mover can still be filmed, but only by the mission camera during a
        // chase mission. Otherwise the camera stays where it is.
        if (!Com.Focus.IsValid() || !GetChase()) return;
        FilmMission(*Com.Focus.Get(), nullptr, probes, dt);
        return CAM_SetCamera();
    }

    const CameraSubject subject = DescribeSubject(*mover, CurMode == CameraCommand::BackToGame, Joy);
    if (subject.inChase || (subject.player && subject.player->isFish)) {
        FilmMission(*mover->GetNode().Get(), &subject, probes, dt);
    } else {
        // The exchange makes the chase camera restart once after the mission camera. It must stand
        // before `||`: behind a true ChaseRestart it would be skipped, and filmedMission would
        // cause a second restart in the next frame.
        chase.Update(subject, probes, *GetViewport(), dt, std::exchange(filmedMission, false) || ChaseRestart);
        ChaseRestart = Com.ResetChase = false;
        ShowBlur(chase.GetBlur());
    }
    CAM_SetCamera();
}

void CameraMove_G::FilmMission(const Node_Z& node, const CameraSubject* subject, CameraProbes& probes, f32 dt) {
    const SplineInfo_G path = GetChase() ? GetChase()->GetCameraSpline() : SplineInfo_G{};
    missionCamera.Update({.node = node,
                          .subject = subject,
                          .order = Com,
                          .probes = probes,
                          .viewport = *GetViewport(),
                          .stick = Joy,
                          .dt = dt,
                          .restart = ChaseRestart || !filmedMission,
                          .cut = framing.Cut,
                          .forceDirection = ForceDir,
                          .withoutLag = NoHeadLag && CurMode == CameraCommand::BackToGame,
                          .path = path.spline,
                          .pathNode = path.node.Get()});
    filmedMission = true;
    // These requests are used up once the mission camera has seen them. The chase camera doesn't
    // clear ForceDir, so a forced direction waits until a mission is filmed.
    ChaseRestart = Com.ResetChase = ForceDir = false;
    ShowBlur(0);
}

void CameraMove_G::CAM_SetCamera() {
    constexpr f32 LeastNear = Renderer_Z::DefaultNear + 0.01f;
    Camera_Z& lens = *GetViewport()->GetCameraObject();
    Node_Z& node = *GetCameraNode().Get();
    // The shake is added to a copy. In view.CurPos it would feed into the next frame's movement
    // and into GetEye.
    const Vec3f eye = view.CurPos + GetShake();
    AdaptFar();
    lens.SetNearClip(Max(view.Near, LeastNear));
    lens.SetFarClip(Far);
    lens.SetTarget(view.CurTarget);
    lens.SetFov(view.Fov);
    node.SetTranslation(eye);
    node.Changed();
    node.Update();
}

/// In a split screen, shortens the view while frames take too long, and lengthens it again when they don't.
void CameraMove_G::AdaptFar() {
    // In refreshes of the screen: how long a frame may take, and how much more is tolerated.
    constexpr f32 InTime = 2, Tolerance = 0.2f;
    constexpr f32 Nearer = 3, Farther = 0.8f, LeastPart = 0.4f;
    if (gData.MainRdr->GetNbViewport() == 1) {
        Far = view.WantedFar;
        return;
    }
    // Dividing by TimeFactor takes slow motion out of the measure. A FrameStep of 0.05 s at normal
    // speed and 60 refreshes a second gives 3, which is over 2.2, so Far shrinks by 3.
    const f32 retraces = gData.FrameStep / (gData.TimeFactor * gData.GetOneFrameTime());
    Far += retraces > InTime + Tolerance ? -Nearer : Farther;
    // With a WantedFar of 100, Far stays between 40 and 100.
    Far = Clamp(Far, LeastPart * view.WantedFar, view.WantedFar);
}

Vec3f CameraMove_G::GetShake() const {
    constexpr Vec3f Rates(30, 40, 50); // frequency of the shaking along x, y and z, in radians a second
    constexpr f32 Reach = 0.05f;
    const f32 t = ShakeTime; // falls from 1 to 0; `t * (1 - t)` makes the shaking strongest halfway
    // The factor is 0 at both ends, so the shaking starts and stops without a jump, and there is
    // none when ShakeTime is 0. At its peak of 0.25, a strength of 0.3 moves the eye by at most
    // 0.00375 along each axis.
    return Vec3f(O_Cos(Rates.x * t), O_Cos(Rates.y * t), O_Cos(Rates.z * t)) * (Reach * ShakeStrength * t * (1 - t));
}

void CameraMove_G::UpdateFX(f32 dt) {
    constexpr f32 Ahead = 3, Radius = 1;
    constexpr s32 MaxHits = 8;
    CameraEngine_Z::UpdateFX(dt);
    if (CameraFxVolumeAgent_G::GetAgentCount() == 0) return;
    CameraAgent_Z* agent = AgentOf<CameraAgent_Z>(GetCameraNode().Get());
    if (!agent) return;

    const Camera_Z& lens = *GetViewport()->GetCameraObject();
    // The sphere reaches from 2 to 4 units ahead of the lens.
    const Sphere_Z seen(lens.GetPosition() + lens.GetDirection() * Ahead, Radius);
    ColLineResult_Z hits[MaxHits];
    const s32 count = GetWorld().Get()->GetCollisions(seen, lens.GetDirection(), 0, hits, MaxHits, VolumeQuery);
    // Only the first `count` entries hold hits. One sheltering volume among them is enough to
    // pause; without any, the particles resume below.
    for (const ColLineResult_Z& hit : std::span(hits, size_t(count))) {
        const Agent_Z* volume = hit.Node->GetAgent().Get();
        if (volume && volume->IsKind(AgentKind::CameraFxVolume)) return agent->FxPause();
    }
    agent->FxResume();
}
