/// Moves the companion: it flies from the camera to the hero, circles around him while it talks, and fades away. It
/// moves even while the game is paused. `ScriptMgr().GetMavironMove()` finds this mover in the current level.
#pragma once

#include "LodMove_Z.h"

class MavironMove : public LodMove_Z {
public:
    void Init() override;
    void Update(f32 dt) override;

    /// Makes the companion appear, or hides it without a fade.
    void SetMavironActivFlag(bool on);
    bool IsMavironActive() const { return Active; }
    /// Starts to fade the companion out, over `seconds`.
    void FadeOut(f32 seconds = 1) { FadingOut = true, FadeDuration = seconds, FadeTime = 0; }

private:
    void SetAgentAwake(bool awake);
    void Hover(Node_Z& own, Node_Z& hero, f32 dt);
    /// Continues the fade. Answers the highest opacity that the fade still allows.
    f32 StepFade(f32 dt);

    f32 HoverPhase = 0; ///< a clock for its circling, in seconds
    f32 FadeTime = 0, FadeDuration = 0;
    Vec3f LastPos = VEC3F_NULL;
    bool Active = false;
    bool SnapToCamera = false; ///< it has just appeared, and will start from the camera
    bool FadingOut = false;
};
