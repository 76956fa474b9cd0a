/// A small window within a viewport that shows a few nodes through a camera of its own, which stands at the origin and
/// looks along +Z: a thing that turns in a panel of the HUD. It is for HUDs with such panels; this game's has none.
#pragma once

#include "Node_Z.h"
#include "Overlay_Z.h"
#include "Viewport_Z.h"

class InGameObjects_Z : public Overlay_Z {
public:
    void Init() override;
    bool MarkHandles() override;

    void SetRoot(const Node_ZHdl& top);
    const Node_ZHdl& GetRoot() const { return root; }
    /// What stands at and below the root now is what is drawn from now on.
    void GetAllNodes();
    /// Any may be null. Without the first, the system's default light shines.
    virtual void SetLights(const Node_ZHdl& directional, const Node_ZHdl& point1, const Node_ZHdl& point2,
                           const Node_ZHdl& point3);
    /// In fractions of the viewport; a window that reaches beyond it isn't drawn.
    void SetPosAndSize(f32 x, f32 y, f32 width, f32 height) { corner = {x, y}, size = {width, height}; }
    void SetNearClip(f32 distance);
    void SetFarClip(f32 distance);
    void SetFov(f32 radians);

    /// The window within that viewport, in pixels and with its lens; null when it doesn't fit.
    const Viewport_Z* GetInGameVpDrawParams(const Viewport_Z& viewport);

protected:
    /// With the processor set up for the window. `outer`: what the viewport's overlays are drawn with.
    void DrawNodes(const DrawInfo_Z& outer);

private:
    Vec2f corner = {0.1f, 0.1f}, size = {0.3f, 0.3f};
    Viewport_Z window;
    Node_ZHdl root;
    NodeArray nodes;
    Node_ZHdl directionalLight, pointLights[3];
};
using InGameObjects_ZHdl = Handle_Z<InGameObjects_Z>;

/// Turns what such a window shows, once in six seconds. All of them turn the same angle on.
class InGameObjectsManipulator_Z : public Manipulator_Z {
public:
    void SetTarget(const InGameObjects_ZHdl& window) { target = window; }
    const InGameObjects_ZHdl& GetTarget() const { return target; }
    void Update(f32 dt) override;

private:
    static inline constinit f32 angle = 0;
    InGameObjects_ZHdl target;
};
