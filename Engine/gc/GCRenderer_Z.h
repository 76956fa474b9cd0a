/// Draws with the console's graphics library and shows each frame on the video output.
#pragma once

#include "Renderer_Z.h"

class GCRenderer_Z : public Renderer_Z {
public:
    bool Init(s32 width, s32 height) override;
    void Shut() override;
    void BeginRender() override;
    void EndRender(f32 dt) override;
    void WaitForRetrace(f32 dt) override;
    // To build: the scene draw.
};
