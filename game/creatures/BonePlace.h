/// Finds the place of a figure's bone, as its animation moves it.
#pragma once

#include "Node_Z.h"
#include "Skel_Z.h"
#include <optional>

/// In the world; nothing when the node has no skeleton, or the skeleton no such bone.
inline std::optional<Vec3f> GetBonePlace(const Node_Z& node, s32 bone) {
    const Skel_Z* skeleton = Skel_Z::Of(&node);
    const BoneNode_Z* found = skeleton ? skeleton->GetBoneNode(bone) : nullptr;
    if (!found) return {};
    return node.GetWorldMatrix() * found->GetWorldTranslation();
}
