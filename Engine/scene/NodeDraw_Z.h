/// Draws single nodes in a viewport, by the same rules for those of the world and of its surroundings.
#pragma once

#include "DrawInfo_Z.h"
#include "Node_Z.h"

class NodeDraw_Z {
public:
    explicit NodeDraw_Z(DrawInfo_Z& context);

    /// Nodes with one of these flags aren't drawn in this viewport.
    u32 GetExcluded() const { return excluded; }
    /// Whether the node shows anything: its object, or its object data if that has a flag of `dataDraws`.
    bool IsShown(const Node_Z& node, u32 dataDraws = ObjectDataFlag::DrawsItself) const;
    /// Fills in the node's place relative to the camera, unless SphereVsFrustrum has already done so.
    void Place(const Node_Z& node);
    /// Draws the object, then the object data if that has a flag of `dataDraws`.
    void Draw(Node_Z& node, u32 dataDraws = ObjectDataFlag::DrawsItself);

private:
    DrawInfo_Z& info;
    u32 excluded;
    u32 hiddenData;
};
