/// Draws the nodes of InGameObjects_Z into a window over the viewport.
#pragma once

#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "InGameObjects_Z.h"

class InGameObjectsGC_Z : public InGameObjects_Z {
public:
    void Draw(const DrawInfo_Z& info) override {
        const Viewport_Z* view = IsActive() && info.viewport ? GetInGameVpDrawParams(*info.viewport) : nullptr;
        if (!view) return;
        GCRenderer_Z& renderer = GetGCRenderer();
        renderer.EnterWindow(*view);
        DrawNodes(info);
        renderer.RestoreViewport();
    }
};
