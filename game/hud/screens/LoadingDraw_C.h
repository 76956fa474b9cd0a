/// What the player sees while a level is being loaded: the picture "LOADING_BITMAP" with the level's caption, and in a
/// corner a spinning coin and a word. It exists for the whole run, and is updated even in a pause.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class Material_Z;

/// Whether a language has been chosen, so that the disc's texts can be shown.
inline constinit bool DrawLoadingText = false;

class LoadingDraw_C : public ManipulatorDraw_Z {
public:
    void Init() override;
    bool MarkHandles() override;
    void Update(f32 dt) override;
    using ManipulatorDraw_Z::Draw;
    void Draw(const DrawInfo_Z& info) override;

    void StartDrawLoadingBitmap();
    /// Removes the picture. Does nothing before the first StartDrawLoadingBitmap: the picture is also shown when the
    /// program starts, and has to stay until then.
    void EndDrawLoadingBitmap();
    /// Switches the coin and the word off or on. They are off until a script wants them.
    void StopAnimLoading(bool stop) { animationStopped = stop; }
    /// Draws the picture. False when there is none.
    static bool DrawLoadingBitmap(const Viewport_Z& viewport, f32 alpha);

private:
    static constexpr f32 NotStarted = -1;

    void ShowPicture(bool show);
    void DrawPicture(const Viewport_Z& viewport);
    void DrawCoin(const Vec2f& corner, f32 opacity) const;

    bool pictureRequested = false, pictureShown = true;
    f32 fadeTime = NotStarted; ///< seconds since the picture began to appear or disappear
    bool animationStopped = true;
    f32 lingerTime = -1; ///< seconds for which the coin still stays
    f32 spinTime = 0;    ///< seconds since the current turn began
    bool oddTurn = false;
    Handle_Z<Material_Z> coin;
};

/// The only instance, which exists for the whole run.
LoadingDraw_C& LoadingDraw();
