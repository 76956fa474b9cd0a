/// How a state brings the hero to the place where he takes hold of something. The way begins with the state and is
/// timed by `TimeInState`; its numbers stay in his mover (PlayerLink).
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"

class PlayerMove_G;

/// In a straight line, at his run speed as seen from above.
void PST_TOOLS_CalcTimeForLinkNoUp(PlayerMove_G* c, const Vec3f& target);
/// The target may have moved since.
void PST_TOOLS_UpdateTimeForLinkNoUp(PlayerMove_G* c, const Vec3f& target);

/// The same in an arc that rises 0.8 of his height above the higher end.
void PST_TOOLS_CalcTimeForLink(PlayerMove_G* c, const Vec3f& target);
void PST_TOOLS_UpdateTimeForLink(PlayerMove_G* c, const Vec3f& target);
/// The start of a state that is such a leap.
void BeginLeapTo(PlayerMove_G* c, const Vec3f& target, s32 anim);

/// In a straight line, at `SmoothMoveSpeed`. With `takeSpeed` that is the speed that he has now, and loses.
void PST_ToolsInitSmoothPos(PlayerMove_G* c, const Vec3f& target, bool takeSpeed);
/// Faster, where it would take longer than that. `LinkTarget` may have been moved since.
void PST_Tools_SmoothPos(PlayerMove_G* c, f32 maxTime);
f32 PST_Tools_DistToSmoothPos(const PlayerMove_G* c);
bool HasArrived(const PlayerMove_G* c);

/// The lines that he may say when he is there.
constexpr Name_Z TookHold("CONTEXT_MOVE");
