/// The ribbon behind a blow: the band that two bones of a creature have just swept.
/// Give it its creature with SetOwner, call InitTextures, then ActivateDatas.
#pragma once

#include "InGameDatas_Z.h"

class BoneNode_Z;
class MaterialAnim_Z;

class InGameCreatures_G : public InGameDatas_Z {
public:
    /// Without the material "FX_TRAINEE" nothing is drawn.
    void InitTextures();
    // Each sets the owner's bone at one edge of the ribbon; null for none. The ribbon grows while both are set, and is
    // drawn while the first one is.
    void SetBone1(const BoneNode_Z* bone) { Bone1 = bone, Active = Bone1 && Bone2; }
    void SetBone2(const BoneNode_Z* bone) { Bone2 = bone, Active = Bone1 && Bone2; }

    void Reset() override;
    void Update(f32 dt) override;
    using InGameDatas_Z::Draw;
    void Draw(const Viewport_Z* viewport) override;

    /// A line across the ribbon, from the first bone to the second.
    struct Rung {
        Vec3f first, second;
    };
    /// The samples smoothed into a curve, in the world, the oldest first; empty while there are fewer than four.
    void BuildCurve(DynArray_Z<Rung>& out) const;

private:
    struct Sample : Rung {
        f32 time;
    };

    const BoneNode_Z *Bone1 = nullptr, *Bone2 = nullptr;
    bool Active = false;
    f32 Fade = 0;               ///< limits the ribbon's length: 0 allows none, FadeTime (in seconds) the full length
    DynArray_Z<Sample> samples; ///< the oldest first
    Handle_Z<MaterialAnim_Z> Material;
    DynArray_Z<Rung> curve; ///< kept to reuse its memory in the next draw
};
