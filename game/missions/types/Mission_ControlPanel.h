/// Switches to set as the lights say.
#pragma once

#include "Mission_WithoutRules.h"

class IT_Switch;

class Mission_ControlPanel : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CONTROLPANEL;
    // To build: its rules. Nothing fills `places` and `switches` yet.

    // ---- For the hero's states. Null for an index that it hasn't.
    Node_Z* GetPlace(s32 index) const;
    /// Two to a place, the left one first.
    IT_Switch* GetSwitch(s32 index) const;
    /// The level speed that takes him from his place to that one in so many seconds; none without a way or a time.
    Vec3f GetStrafSpeed(s32 place, f32 seconds) const;

    s32 CurrentPlace = 0;
    bool ActionDone = false; ///< a reach has flipped its switch

private:
    Nodes places, switches;
};
