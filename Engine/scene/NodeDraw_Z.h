/// Draws nodes in a viewport, one at a time: those of the world, of its sky, and of small windows on the screen
/// (InGameObjects_Z).
#pragma once

#include "DrawInfo_Z.h"
#include "Node_Z.h"

class NodeDraw_Z {
public:
    explicit NodeDraw_Z(DrawInfo_Z& context);

    /// The flags that keep a node from being drawn in this viewport.
    u32 GetExcluded() const { return excluded; }
    /// Whether there is anything to draw for the node: its object, or its object data. The data is only drawn if it has
    /// one of the flags in `dataDraws`.
    bool IsShown(const Node_Z& node, u32 dataDraws = ObjectDataFlag::DrawsItself) const;
    /// Fills in where the node is relative to the camera. Not needed after SphereVsFrustrum has been called for the
    /// node: it fills this in, too.
    void Place(const Node_Z& node);
    /// Draws the object, then the object data if that has one of the flags `dataDraws`.
    void Draw(Node_Z& node, u32 dataDraws = ObjectDataFlag::DrawsItself);

private:
    DrawInfo_Z& info;
    u32 excluded;
    u32 hiddenData;
};
