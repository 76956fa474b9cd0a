/// Draws nodes of one viewport one after the other, the same way wherever they come from.
#pragma once

#include "DrawInfo_Z.h"
#include "Node_Z.h"

class NodeDraw_Z {
public:
    explicit NodeDraw_Z(DrawInfo_Z& context);

    /// Flags of nodes that this viewport leaves out.
    u32 GetExcluded() const { return excluded; }
    /// Whether there is anything to draw: the object, or its data when they carry a flag of `dataDraws`.
    bool IsShown(const Node_Z& node, u32 dataDraws = ObjectDataFlag::DrawsItself) const;
    /// For what no test against the view has placed: fills in the node's place before the camera.
    void Place(const Node_Z& node);
    /// The object, then its data when they draw themselves.
    void Draw(Node_Z& node, u32 dataDraws = ObjectDataFlag::DrawsItself);

private:
    DrawInfo_Z& info;
    u32 excluded;
    u32 hiddenData;
};
