/// How a creature finds its way along the level's wandering paths (WanderingPath_G). It walks spline `WanderIndex` to
/// the end that `WanderForward` names, waits there, draws the next, and is set up again.
/// While it has no spline, all that asks about one answers false or 0.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
class Node_Z;

/// `dist` is squared. False, and nothing written, when the node shows no spline.
bool PST_TOOL_GetNearestExtremitySpline(const CreaturesMove_G* c, const Node_Z* splineNode, f32& dist, bool& atStart);
/// It takes the one with the nearest end; false when the level has none.
bool PST_TOOL_GetNearestWanderingSpline(CreaturesMove_G* c);
/// It will walk away from the nearer end.
bool PST_TOOL_SetUpWanderingSpline(CreaturesMove_G* c);
/// False when nothing goes on from the end that it has reached: it keeps its spline.
bool PST_TOOL_GetNextWanderingSpline(CreaturesMove_G* c);

// ---- The end that it walks to
s32 PST_TOOL_GetWanderingSplineAnim(const CreaturesMove_G* c);
f32 PST_TOOL_GetWanderingSplineWait(const CreaturesMove_G* c);
bool PST_TOOL_HasCondMissionSpline(const CreaturesMove_G* c);
// Whether it may go on, as far as the mission to win, the mission to open, and both are concerned.
bool PST_TOOL_CondMissionSplineWin(const CreaturesMove_G* c);
bool PST_TOOL_CondMissionSplineOpen(const CreaturesMove_G* c);
bool PST_TOOL_CondMissionSpline(const CreaturesMove_G* c);
