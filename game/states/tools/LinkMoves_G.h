/// How a state brings a creature to the place where it takes hold of something. The way begins with the state and is
/// timed by `TimeInState`; its numbers stay in the creature (CreatureLink).
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"

class CreaturesMove_G;

/// In a straight line, at its run speed as seen from above.
void PST_TOOLS_CalcTimeForLinkNoUp(CreaturesMove_G* c, const Vec3f& target);
/// The target may have moved since.
void PST_TOOLS_UpdateTimeForLinkNoUp(CreaturesMove_G* c, const Vec3f& target);

/// The same in an arc that rises 0.8 of its height above the higher end.
void PST_TOOLS_CalcTimeForLink(CreaturesMove_G* c, const Vec3f& target);
void PST_TOOLS_UpdateTimeForLink(CreaturesMove_G* c, const Vec3f& target);
/// The start of a state that is such a leap.
void BeginLeapTo(CreaturesMove_G* c, const Vec3f& target, s32 anim);

/// In a straight line, at `SmoothMoveSpeed`. With `takeSpeed` that is the speed that it has now, and loses.
void PST_ToolsInitSmoothPos(CreaturesMove_G* c, const Vec3f& target, bool takeSpeed);
/// Faster, where it would take longer than that. `LinkTarget` may have been moved since.
void PST_Tools_SmoothPos(CreaturesMove_G* c, f32 maxTime);
f32 PST_Tools_DistToSmoothPos(const CreaturesMove_G* c);
bool HasArrived(const CreaturesMove_G* c);

/// The lines that he may say when he is there.
constexpr Name_Z TookHold("CONTEXT_MOVE");
