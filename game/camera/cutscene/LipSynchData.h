/// Moves a figure's jaw with the line that it speaks. The jaw is the bone "JawDown"; it opens about the Y of the bone
/// above.
#pragma once

#include "NumberTypes.h"

class PlayAnim_Z;

class LipSynchData {
public:
    void GetLipParam();
    /// After its animation has posed it. Nothing happens to a figure without a jaw.
    void DoLip(const PlayAnim_Z& figure, f32 dt);

private:
    s32 bone = -1;
    f32 jaw = 0;  ///< radians that it is open
    f32 time = 0; ///< seconds
};
