/// Frames characters for cutscenes, dialogues and the fixed shots of missions. A framing says where eye and look-at
/// belong; they glide there, or jump.
#pragma once

#include "CameraView.h"
#include "Camera_G.h"

class CameraProbes;

class CutsceneFraming {
public:
    /// What is framed, and how.
    struct Shot {
        CameraCommand mode;
        const CAM_COMMUNICATION& order;
        CameraProbes& probes;
    };

    explicit CutsceneFraming(CameraView& newView) : view(newView) {}
    static bool Frames(CameraCommand mode);

    void CAM_RTC_Reset();
    /// A shot begins.
    void CAM_RTC_PosInit(const Shot& shot);
    void CAM_RTC_Update(const Shot& shot, f32 dt);

    bool Cut = true; ///< the next shot jumps to its place
    /// How briskly eye and look-at glide: 1 covers a fiftieth of the way in 33 ms, 0 jumps.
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
    f32 RtcTime = 0;                 ///< seconds into the shot
    Vec3f TravelOffset = VEC3F_NULL; ///< from the focus to the eye, in the middle of its swing
    Vec3f DialogTalkPos = VEC3F_NULL, DialogFocusPos = VEC3F_NULL; ///< the heads, when they were last framed
    f32 DialogSide = 1;
    /// The line between the last speakers. The camera stays on its side of it, so that nobody seems to turn round.
    static inline constinit Vec3f OldVecteur_180 = VEC3F_RIGHT;
};
