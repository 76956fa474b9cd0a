/*
 * Decides whether a node has something to draw in one viewport, and draws it through a DrawInfo_Z
 * that the caller shares. Draw needs a node with an object, which IsShown checks, and leaves the
 * placement in `info` as it finds it.
 */
#include "NodeDraw_Z.h"

NodeDraw_Z::NodeDraw_Z(DrawInfo_Z& context)
    : info(context), excluded(NodeFlag::Hidden | ViewportExclusion(context.worldViewports)),
      hiddenData(ObjectDataFlag::Hidden | ObjectDataFlag::HiddenInViewport << context.viewportIndex) {}

// Hidden object data hides the object, too.
bool NodeDraw_Z::IsShown(const Node_Z& node, u32 dataDraws) const {
    const Object_Z* object = node.GetObject();
    const ObjectDatas_Z* data = node.GetObjectDatas();
    if (!object || (data && data->HasFlag(hiddenData))) return false;
    return object->HasFlag(ObjectFlag::Draws) || (data && data->HasFlag(dataDraws));
}

void NodeDraw_Z::Place(const Node_Z& node) {
    info.localToCamera = info.worldToCamera * node.GetWorldMatrix();
    info.clip.sphere = {info.worldToCamera * node.GetWorldSphere().Centre, node.GetWorldSphere().Radius};
    info.clip.flags = 0;
}

void NodeDraw_Z::Draw(Node_Z& node, u32 dataDraws) {
    info.node = &node;
    info.light = node.GetLight();
    info.fog = node.GetHFog();
    info.alpha = 1;
    ObjectDatas_Z* data = node.GetObjectDatas();
    // If UseObject gives no object, the data is still drawn.
    if (node.GetObject()->HasFlag(ObjectFlag::Draws))
        if (Object_Z* object = node.UseObject()) object->Draw(info, data);
    if (data && data->HasFlag(dataDraws)) data->Draw(info);
}
