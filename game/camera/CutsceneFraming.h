/// The camera's shots of characters: in cutscenes, in dialogues and at fixed places in missions. Each shot has a place
/// for the camera (the eye) and a point to look at (the look-at). The camera glides to the new view, or jumps there.
#pragma once

#include "CameraView.h"
#include "Camera_G.h"

class CameraProbes;

class CutsceneFraming {
public:
    /// The mode of the shot, with the operands of its command.
    struct Shot {
        CameraCommand mode;
        const CAM_COMMUNICATION& order;
        CameraProbes& probes;
    };

    explicit CutsceneFraming(CameraView& newView) : view(newView) {}
    static bool Frames(CameraCommand mode);

    void CAM_RTC_Reset();
    /// Starts a shot.
    void CAM_RTC_PosInit(const Shot& shot);
    void CAM_RTC_Update(const Shot& shot, f32 dt);

    bool Cut = true; ///< the camera jumps to each new shot instead of gliding there
    /// How fast the eye and the look-at glide. At 1, the eye covers 2% of its way in 33 ms, and the look-at 3%; a
    /// greater value is faster. With 0.97 or less they don't move at all, but with 0 they jump.
    f32 PosSmooth = 1, TargetSmooth = 1;

private:
    void CAM_RTC_CalcPos(const Shot& shot);
    void FrameForced(const CAM_COMMUNICATION& order);

    void BeginTravelling(const Shot& shot);
    void Travel(const CAM_COMMUNICATION& order);

    void BeginDialog(const Shot& shot);
    void FollowDialog(const Shot& shot);
    void CAM_SetDialogCamera(const Shot& shot);

    CameraView& view;
    f32 RtcTime = 0;                 ///< seconds since the shot started
    Vec3f TravelOffset = VEC3F_NULL; ///< from the focus to the eye, in the middle of the swing
    Vec3f DialogTalkPos = VEC3F_NULL, DialogFocusPos = VEC3F_NULL; ///< where the heads were when they were last framed
    f32 DialogSide = 1;
    /// The direction of the line between two speakers. It is kept until another line differs by more than 60 degrees.
    /// The camera stays on one side of the line, so that the speakers don't seem to change places.
    static inline constinit Vec3f OldVecteur_180 = VEC3F_RIGHT;
};
