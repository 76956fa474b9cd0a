/*
 * Turns and shifts single bones on top of the pose that they have, and undoes this later.
 * ChangeBoneRotation and ShiftBone save a bone's own value before they first change it, and Update
 * writes the saved values back. The skeleton is looked up through the owner at each call, so
 * without an owner, an animation player or a skeleton, nothing is changed.
 */
#include "CreaturesBoneManip.h"
#include "Creatures_G.h"
#include "PlayAnim_Z.h"
#include "Skel_Z.h"

Skel_Z* CreaturesBoneManip::GetSkel() const {
    const PlayAnim_Z* player = Owner ? Owner->GetPlayer().Get() : nullptr;
    return player ? player->GetSkel().Get() : nullptr;
}

BoneNode_Z* CreaturesBoneManip::GetBone(s32 index) const {
    const Skel_Z* skel = GetSkel();
    return skel ? skel->GetBoneNode(index) : nullptr;
}

void CreaturesBoneManip::AddBone(s32 index) {
    if (GetBone(index)) Bones.Add({.BoneIndex = index});
}

CreaturesBoneManip::BoneManipInfo* CreaturesBoneManip::GetBoneInfo(s32 index) {
    for (BoneManipInfo& info : Bones)
        if (info.BoneIndex == index) return &info;
    return nullptr;
}

void CreaturesBoneManip::ChangeBoneRotation(s32 index, const Quat& rotation, f32 factor) {
    BoneManipInfo* info = GetBoneInfo(index);
    BoneNode_Z* bone = GetBone(index);
    if (!info || !bone) return;
    // Saved only at the first turn since the bone was put back. A second turn adds to the first,
    // and saving again would take the turned pose for the animation's.
    if (!std::exchange(info->Pending, true)) info->SavedRot = bone->GetRotation();

    // The bone is turned in this order: its pose at rest, then `rotation`, then what the animation adds to the pose at
    // rest.
    const BoneNode_Z* restBone = GetSkel()->GetOrgBoneNode(index);
    const Quat rest = restBone ? restBone->GetWorldRotation() : QUAT_NULL;
    const Quat posed = bone->GetWorldRotation() * rest.Conjugate();
    Quat turned = posed * rotation;
    turned.Normalize();
    // A factor of 1 or more gives the full turn, and 0 leaves the bone as it was posed.
    if (factor < 1) turned = Slerp(posed, turned, factor);
    turned.Normalize();
    bone->SetFromWorldRot(turned * rest);
    GetSkel()->Update(bone, false);
}

void CreaturesBoneManip::ShiftBone(s32 index, const Vec3f& offset) {
    BoneNode_Z* bone = GetBone(index);
    if (!bone) return;
    // Shifts of the same bone add up, and the translation from before the first one stays saved.
    if (shifted != index) {
        PutShiftedBack();
        shifted = index;
        savedTranslation = bone->GetTranslation();
    }
    bone->SetFromWorldTrans(bone->GetWorldTranslation() + offset);
    GetSkel()->Update(bone, true);
}

void CreaturesBoneManip::PutShiftedBack() {
    if (BoneNode_Z* bone = GetBone(std::exchange(shifted, -1))) bone->SetTranslation(savedTranslation);
}

void CreaturesBoneManip::Update(f32 dt) {
    PutShiftedBack();
    for (BoneManipInfo& info : Bones)
        if (BoneNode_Z* bone = GetBone(info.BoneIndex); bone && std::exchange(info.Pending, false))
            bone->SetRotation(info.SavedRot);
}
