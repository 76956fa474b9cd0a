/// What the player sees while a level is loaded: the picture "LOADING_BITMAP" with the level's caption, and in a corner
/// a spinning coin and a word. It is there for the whole run, and goes on in a pause.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class Material_Z;

/// A language has been chosen: the game's own texts may be shown.
inline constinit bool DrawLoadingText = false;

class LoadingDraw_C : public ManipulatorDraw_Z {
public:
    void Init() override;
    bool MarkHandles() override;
    void Update(f32 dt) override;
    using ManipulatorDraw_Z::Draw;
    void Draw(const DrawInfo_Z& info) override;

    void StartDrawLoadingBitmap();
    /// Only after a start: the picture with which the program begins stays until both were called.
    void EndDrawLoadingBitmap();
    /// The coin is off until a script wants it.
    void StopAnimLoading(bool stop) { animationStopped = stop; }
    /// False when there is no picture.
    static bool DrawLoadingBitmap(const Viewport_Z& viewport, f32 alpha);

private:
    static constexpr f32 NotStarted = -1;

    void ShowPicture(bool show);
    void DrawPicture(const Viewport_Z& viewport);
    void DrawCoin(const Vec2f& corner, f32 opacity) const;

    bool pictureRequested = false, pictureShown = true;
    f32 fadeTime = NotStarted; ///< seconds since the picture came, or began to go
    bool animationStopped = true;
    f32 lingerTime = -1; ///< for which the coin still stays
    f32 spinTime = 0;    ///< within a turn
    bool oddTurn = false;
    Handle_Z<Material_Z> coin;
};

/// The one of the whole run.
LoadingDraw_C& LoadingDraw();
