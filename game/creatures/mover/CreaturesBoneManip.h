/// Turns some bones of a creature on top of its animation. A turn lasts one frame: before the animations run again, the
/// bones are put back.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class BoneNode_Z;
class Creatures_G;
class Skel_Z;

class CreaturesBoneManip : public Manipulator_Z {
public:
    struct BoneManipInfo {
        bool Pending = false; ///< the bone has been turned in this frame
        s32 BoneIndex = -1;
        Quat SavedRot = QUAT_NULL; ///< the rotation that the animation gave it
    };

    CreaturesBoneManip() : Manipulator_Z(GroupBoneOverride) {}
    /// Prepares a bone, so that it can be turned. Does nothing if the skeleton lacks it.
    void AddBone(s32 index);
    /// Null for a bone that wasn't added.
    BoneManipInfo* GetBoneInfo(s32 index);
    /// Turns a bone by the fraction `factor` of `rotation`. The axes are those of the skeleton at rest.
    void ChangeBoneRotation(s32 index, const Quat& rotation, f32 factor);
    /// Moves a bone by an offset in the skeleton's space. Only one bone can be moved at a time; it needs no AddBone.
    void ShiftBone(s32 index, const Vec3f& offset);
    void Update(f32 dt) override;

    Creatures_G* Owner = nullptr; ///< null once the creature has been deleted

private:
    /// The skeleton that its owner's animations move.
    Skel_Z* GetSkel() const;
    BoneNode_Z* GetBone(s32 index) const;
    void PutShiftedBack();

    DynArray_Z<BoneManipInfo, 4> Bones;
    s32 shifted = -1;
    Vec3f savedTranslation = VEC3F_NULL;
};
