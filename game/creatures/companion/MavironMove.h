/// Flies the companion: out of the camera to the hero, round him while it talks, and into thin air. It also runs while
/// the game is paused. `ScriptMgr().GetMavironMove()` is the level's.
#pragma once

#include "LodMove_Z.h"

class MavironMove : public LodMove_Z {
public:
    void Init() override;
    void Update(f32 dt) override;

    /// Calls it, or sends it away without a fade.
    void SetMavironActivFlag(bool on);
    bool IsMavironActive() const { return Active; }
    /// The talk is over.
    void FadeOut(f32 seconds = 1) { FadingOut = true, FadeDuration = seconds, FadeTime = 0; }

private:
    void SetAgentAwake(bool awake);
    void Hover(Node_Z& own, Node_Z& hero, f32 dt);
    /// The most that the fade leaves of its opacity.
    f32 StepFade(f32 dt);

    f32 HoverPhase = 0; ///< seconds
    f32 FadeTime = 0, FadeDuration = 0;
    Vec3f LastPos = VEC3F_NULL;
    bool Active = false;
    bool SnapToCamera = false; ///< it has just been called
    bool FadingOut = false;
};
