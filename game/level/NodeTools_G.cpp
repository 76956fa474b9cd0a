/*
 * Each lookup goes from the node to its object or world and checks every step, so a missing link
 * gives an empty result or no action.
 */
#include "NodeTools_G.h"
#include "AnimFrame_Z.h"
#include "World_Z.h"

Name_Z ModelOf(const Node_Z* node) { return node && node->GetObject() ? node->GetObject()->GetName() : Name_Z(); }

AnimFrame_Z* AnimationOf(const Node_Z* node) {
    const World_Z* world = node ? node->GetWorld() : nullptr;
    return world ? world->GetAnimationOnNode(Node_ZHdl(node->GetHandle())).Get() : nullptr;
}

void StartAnimationOf(const Node_Z* node) {
    if (World_Z* world = node ? node->GetWorld() : nullptr) world->StartAnimationOnNode(Node_ZHdl(node->GetHandle()));
}
