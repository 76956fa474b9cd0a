/// Finds where the animation has put a bone of a figure.
#pragma once

#include "Node_Z.h"
#include "Skel_Z.h"
#include <optional>

/// The bone's position in the world; nothing when the node has no skeleton, or its skeleton lacks the bone.
inline std::optional<Vec3f> GetBonePlace(const Node_Z& node, s32 bone) {
    const Skel_Z* skeleton = Skel_Z::Of(&node);
    const BoneNode_Z* found = skeleton ? skeleton->GetBoneNode(bone) : nullptr;
    if (!found) return {};
    return node.GetWorldMatrix() * found->GetWorldTranslation();
}
