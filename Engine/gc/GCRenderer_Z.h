/// Draws with the console's graphics library and shows each frame on the video output.
#pragma once

#include "Renderer_Z.h"

class GCRenderer_Z : public Renderer_Z {
public:
    bool Init(s32 width, s32 height) override;
    void Shut() override;
    void BeginRender() override;
    /// Delivers the frame and waits until it may be followed by the next.
    void EndRender(f32 dt) override;
    // To build: the scene draw.

private:
    /// The frame being shown and the one being drawn take turns. Only their addresses count: the pictures are the
    /// video output's.
    u8 frameBuffers[2] = {};
    u8* CurrentBuffer() { return &frameBuffers[frameCount % 2]; }

    u32 frameCount = 0;
    u32 retraceAtBegin = 0;
    bool blanked = true;
};
