/// A small window in a viewport that shows a few nodes, such as a thing that turns in a panel of the HUD. The window
/// has its own camera, which is at the origin and looks along +Z. The HUD of this game has no such window.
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
    /// Lists the root, its later siblings, and all nodes below them. Only these are drawn until the next call.
    void GetAllNodes();
    /// Any of them may be null. Without a directional light, nodes that have no light of their own get the system's
    /// default light.
    virtual void SetLights(const Node_ZHdl& directional, const Node_ZHdl& point1, const Node_ZHdl& point2,
                           const Node_ZHdl& point3);
    /// In fractions of the viewport. A window that isn't completely inside it isn't drawn.
    void SetPosAndSize(f32 x, f32 y, f32 width, f32 height) { corner = {x, y}, size = {width, height}; }
    void SetNearClip(f32 distance);
    void SetFarClip(f32 distance);
    void SetFov(f32 radians);

    /// The window in pixels, with its camera, for this viewport; null when it isn't completely inside.
    const Viewport_Z* GetInGameVpDrawParams(const Viewport_Z& viewport);

protected:
    /// Draws the nodes. The renderer must be set up for the window. `outer`: the information for drawing the viewport's
    /// overlays.
    void DrawNodes(const DrawInfo_Z& outer);

private:
    Vec2f corner = {0.1f, 0.1f}, size = {0.3f, 0.3f};
    Viewport_Z window;
    Node_ZHdl root;
    NodeArray nodes;
    Node_ZHdl directionalLight, pointLights[3];
};
using InGameObjects_ZHdl = Handle_Z<InGameObjects_Z>;

/// Turns the root of such a window, one full turn in six seconds. All these manipulators share one angle.
class InGameObjectsManipulator_Z : public Manipulator_Z {
public:
    void SetTarget(const InGameObjects_ZHdl& window) { target = window; }
    const InGameObjects_ZHdl& GetTarget() const { return target; }
    void Update(f32 dt) override;

private:
    static inline constinit f32 angle = 0;
    InGameObjects_ZHdl target;
};
