/// The camera of a level: it takes commands, and once a frame lets the mode that they ask for place its viewport's
/// camera.
///
/// - The modes are the chase camera of normal play (chase/), that of chase missions (mission/) and the framings of
/// cutscenes (CutsceneFraming). They hand the picture on to each other through one CameraView. In any other mode the
/// camera holds still.
/// - A command that names a mode waits for the next update, and a later one takes its place; the others act at once.
/// - It runs after everything that moves, so it frames the places of this frame.
/// - It meets only what has PrimitiveFlag::StopsCamera (CameraProbes).
#pragma once

#include "CamFog_C.h"
#include "CameraEngineZone_Z.h"
#include "ChaseCamera.h"
#include "CutsceneFraming.h"
#include "MissionCamera.h"

class CameraMove_G : public CameraEngineZone_Z {
public:
    /// The first player's; null when the game has another kind of camera, or there is no game.
    static CameraMove_G* Of(const Game_Z* game);

    void Init() override;
    /// Back to the chase camera, which places itself afresh.
    void Reset() override;
    void SetGame(const Game_ZHdl& newGame) override;
    void ActionOnDeactivate() override;
    void Update(f32 dt) override;

    /// Without a record a mode keeps the last one, and what needs its values is ignored.
    void SendCAMCommand(CameraCommand command, const CAM_COMMUNICATION* with = nullptr);
    /// A cutscene begins: its framings start afresh.
    void CAM_RTC_Reset() { framing.CAM_RTC_Reset(); }
    /// Without the shaking.
    const Vec3f& GetEye() const { return view.CurPos; }
    CameraCommand GetMode() const { return CurMode; }

protected:
    /// Rain and the like pause while the camera looks into a volume that shelters from them.
    void UpdateFX(f32 dt) override;

private:
    void Restart();
    /// False for a command that names a mode.
    bool ActAtOnce(CameraCommand command, const CAM_COMMUNICATION* with);
    bool IsChasing() const { return CurMode == CameraCommand::BackToGame || CurMode == CameraCommand::ChaseNode; }
    void RunMode(World_Z& world, f32 dt);
    void CAM_Chase_Update(CameraProbes& probes, f32 dt);
    void FilmMission(const Node_Z& node, const CameraSubject* subject, CameraProbes& probes, f32 dt);
    ObjectMove_Z* GetChasedMover() const;
    void CAM_SetCamera();
    void AdaptFar();
    Vec3f GetShake() const;

    CameraCommand CurMode = CameraCommand::BackToGame;
    std::optional<CameraCommand> NextMode;
    CAM_COMMUNICATION Com; ///< of the mode

    CameraView view;
    CutsceneFraming framing{view};
    ChaseCamera chase{view};
    MissionCamera missionCamera{view};
    bool filmedMission = false; ///< in the last frame of chasing
    CamFog_C Fog;

    bool ChaseRestart = true;
    bool ForceDir = false, NoHeadLag = false; ///< for the camera of chase missions
    CamJoy Joy;
    bool JoyOff = false;
    f32 ShakeTime = 0; ///< seconds left
    f32 ShakeStrength = 1;
    f32 Far = 0; ///< the far clip that the machine can afford
};
