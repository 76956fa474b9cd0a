/// Moves a figure's jaw while it speaks. The jaw is the bone "JawDown"; it opens around the Y axis of its parent bone.
#pragma once

#include "NumberTypes.h"

class PlayAnim_Z;

class LipSynchData {
public:
    void GetLipParam();
    /// Call it after the animation has posed the figure. Does nothing for a figure without a jaw.
    void DoLip(const PlayAnim_Z& figure, f32 dt);

private:
    s32 bone = -1;
    f32 jaw = 0;  ///< radians; 0 when closed
    f32 time = 0; ///< seconds since the first call of DoLip
};
