/// The camera of a level. It takes commands, which choose its mode; once a frame the mode places the viewport's camera.
///
/// - The modes are the chase camera of normal play (chase/), the camera of chase missions (mission/) and the shots of
///   cutscenes (CutsceneFraming). They share one CameraView, so that one can continue where another stopped.
/// - A command that changes the mode waits for the next update; a later one replaces it. Others act at once.
/// - It runs after the movers, so it shows the positions of the current frame.
/// - Surfaces with PrimitiveFlag::StopsCamera are in its way, and so are invisible walls (CameraProbes).
#pragma once

#include "CamFog_C.h"
#include "CameraEngineZone_Z.h"
#include "ChaseCamera.h"
#include "CutsceneFraming.h"
#include "MissionCamera.h"

class CameraMove_G : public CameraEngineZone_Z {
public:
    /// The camera of the first player. Null without a game, or when the game has another kind of camera.
    static CameraMove_G* Of(const Game_Z* game);

    void Init() override;
    /// Goes back to the chase camera, which starts again behind the hero.
    void Reset() override;
    void SetGame(const Game_ZHdl& newGame) override;
    void ActionOnDeactivate() override;
    void Update(f32 dt) override;

    /// Gives the camera a command, with its operands. If `with` is null, a command that changes the mode uses the
    /// operands of the last one, and any other command that needs operands does nothing.
    void SendCAMCommand(CameraCommand command, const CAM_COMMUNICATION* with = nullptr);
    /// Call when a cutscene starts: its shots begin with default values.
    void CAM_RTC_Reset() { framing.CAM_RTC_Reset(); }
    /// The position of the eye, without the shaking.
    const Vec3f& GetEye() const { return view.CurPos; }
    CameraCommand GetMode() const { return CurMode; }

protected:
    /// Pauses rain and other particles in front of the camera while a volume that shelters from them
    /// (CameraFxVolumeAgent_G) is just ahead.
    void UpdateFX(f32 dt) override;

private:
    void Restart();
    /// Runs a command that doesn't change the camera's mode. False for one that does.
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
    CAM_COMMUNICATION Com; ///< the operands of the mode's command

    CameraView view;
    CutsceneFraming framing{view};
    ChaseCamera chase{view};
    MissionCamera missionCamera{view};
    bool filmedMission = false; ///< the mission camera was used last, not the chase camera
    CamFog_C Fog;

    bool ChaseRestart = true;
    bool ForceDir = false, NoHeadLag = false; ///< set by the commands ForceDirection and HeadLag
    CamJoy Joy;
    bool JoyOff = false;
    f32 ShakeTime = 0; ///< seconds left
    f32 ShakeStrength = 1;
    f32 Far = 0; ///< the far clip; nearer in a split screen while frames take too long
};
