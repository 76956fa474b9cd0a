/// Moves the hero to the place where he lands on something or takes hold of it. He can get there in three ways, with
/// two functions for each. A state calls the first function when it begins, and the second in every frame. The start
/// and the target of the move are in PlayerLink.
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"

class PlayerMove_G;

/// Starts a move in a straight line. It takes as long as running the horizontal distance.
void PST_TOOLS_CalcTimeForLinkNoUp(PlayerMove_G* c, const Vec3f& target);
/// Moves him for this frame. `target` may have changed since the start.
void PST_TOOLS_UpdateTimeForLinkNoUp(PlayerMove_G* c, const Vec3f& target);

/// Starts a move in an arc, whose top is 0.8 of his height above the higher end.
void PST_TOOLS_CalcTimeForLink(PlayerMove_G* c, const Vec3f& target);
void PST_TOOLS_UpdateTimeForLink(PlayerMove_G* c, const Vec3f& target);
/// Starts a state in which he leaps to `target` in an arc, as PST_TOOLS_CalcTimeForLink says.
void BeginLeapTo(PlayerMove_G* c, const Vec3f& target, s32 anim);

/// Starts a move in a straight line at the speed `SmoothMoveSpeed`. `takeSpeed`: first copies the hero's current speed
/// to `SmoothMoveSpeed`, and sets his own velocity to 0.
void PST_ToolsInitSmoothPos(PlayerMove_G* c, const Vec3f& target, bool takeSpeed);
/// Moves him for this frame. The whole move takes at most `maxTime` seconds. `LinkTarget` may be changed on the way.
void PST_Tools_SmoothPos(PlayerMove_G* c, f32 maxTime);
f32 PST_Tools_DistToSmoothPos(const PlayerMove_G* c);
bool HasArrived(const PlayerMove_G* c);

/// When he has arrived, he may say a line from this group.
constexpr Name_Z TookHold("CONTEXT_MOVE");
