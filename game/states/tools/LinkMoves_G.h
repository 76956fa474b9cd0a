/// How a state brings a creature to the place where it takes hold of something. The way begins with the state and is
/// timed by `TimeInState`; its numbers stay in the creature (CreatureLink).
#pragma once

#include "Math_Z.h"

class CreaturesMove_G;

/// In a straight line, at its run speed as seen from above.
void PST_TOOLS_CalcTimeForLinkNoUp(CreaturesMove_G* c, const Vec3f& target);
/// The target may have moved since.
void PST_TOOLS_UpdateTimeForLinkNoUp(CreaturesMove_G* c, const Vec3f& target);
