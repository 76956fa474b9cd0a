#include "GuardAgent_G.h"
#include "BoneIds.h"
#include "EditorText_G.h"
#include "Skel_Z.h"

bool GuardAgent_G::GetLinkPosAndRot(Vec3f& position, Quat& rotation, const Node_ZHdl& figure) {
    const Node_Z* node = figure.Get();
    const Skel_Z* skeleton = node && node->GetAgent().IsValid() ? Skel_Z::Of(node) : nullptr;
    const BoneNode_Z* hand = skeleton ? skeleton->GetBoneNode(BoneId::Link) : nullptr;
    if (!hand) return false;
    position = node->GetWorldMatrix() * hand->GetWorldTranslation();
    rotation = node->GetWorldRotation() * hand->GetWorldRotation();
    return true;
}

bool GuardAgent_G::Kills() const { return EXT_Getparameter(GetNode().Get(), "KILLS").has_value(); }
