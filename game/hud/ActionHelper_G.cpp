/*
 * Keeps the list of signs and finds them by node, so that an owner can add, look up or hide its
 * own.
 */
#include "ActionHelper_G.h"
#include "Node_Z.h"

void ActionHelper_G::AddActionHelper(const ActionHelperInfos& marker) {
    for (ActionHelperInfos& known : markers) {
        // Node and offset identify a sign. A hidden one stays hidden when it is added again.
        if (known.node != marker.node || known.offset != marker.offset) continue;
        known.withAction = marker.withAction;
        return;
    }
    markers.Add(marker);
}

ActionHelperInfos* ActionHelper_G::GetActionHelper(const Node_Z* node) {
    for (ActionHelperInfos& marker : markers)
        if (node && marker.node.Get() == node) return &marker;
    return nullptr;
}

void ActionHelper_G::HideAllHelpersOnNode(const Node_Z* node, const BoneNode_Z* bone, bool hide) {
    for (ActionHelperInfos& marker : markers)
        if (marker.node.Get() == node && (!bone || marker.bone == bone)) marker.hidden = hide;
}
