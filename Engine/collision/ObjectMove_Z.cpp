#include "ObjectMove_Z.h"

Vec3f ObjectMove_Z::GetPos(s32 index) const {
    const Node_Z* moved = GetNode(index).Get();
    return moved ? moved->GetWorldTranslation() : VEC3F_NULL;
}

Quat ObjectMove_Z::GetRot(s32 index) const {
    const Node_Z* moved = GetNode(index).Get();
    return moved ? moved->GetWorldRotation() : QUAT_NULL;
}

void ObjectMove_Z::SetPosAndRot(const Vec3f& position, const Quat& rotation, s32 index) {
    if (Node_Z* moved = GetNode(index).Get()) moved->SetFromWorldTransRot(position, rotation);
}

void ObjectMove_Z::ResetPosAndRot(const Vec3f& position, const Quat& rotation) {
    SetPosAndRot(position, rotation);
    if (Node_Z* moved = GetNode().Get()) moved->Update();
}
