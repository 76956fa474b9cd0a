/// Draws information for developers over the finished frame: the frame rate, memory and caches
/// (ProgramFlag::DisplayFps), and the last messages of the command console (ProgramFlag::KeepMessages).
#pragma once

#include "CacheState_Z.h"
#include "String_Z.h"

class Renderer_Z;

class RendererOverlay_Z {
public:
    void Draw(Renderer_Z& renderer, f32 dt);

    // How full three caches are. The renderer updates two at the end of each frame: lightC1 is the memory for the
    // vertices of figures and shadow volumes, patchCD the surface cache. Nothing fills lightC2, so the overlay shows
    // 0/0 for it.
    CacheState_Z lightC1, lightC2, patchCD;

private:
    enum Line : s32 {
        Time,
        Rate,
        Fragments,
        LargestBlock,
        FreeMemory,
        Tracks,
        Matrices,
        LightC1,
        LightC2,
        PatchCD,
        NbLines
    };

    void BuildLines(bool peaks);
    void DrawStatistics(Renderer_Z& renderer, f32 dt);
    void DrawMessages(Renderer_Z& renderer);

    f32 smoothedRate = 60; ///< frames per second
    /// How long the caches' current use has been shown, in seconds. Negative while their peaks are shown instead.
    f32 phase = 0;
    f32 untilRefresh = 0; ///< seconds
    String_Z<256> lines[NbLines];
};
