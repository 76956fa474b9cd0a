/// How a creature finds its way along the level's wandering paths (WanderingPath_G). It walks along the spline
/// `WanderIndex`: to its end if `WanderForward` is set, else to its start. There it waits, then continues on a spline
/// that is chosen at random.
/// For a creature without a spline, the functions about its spline answer false or 0.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
class Node_Z;

/// Finds which end of a node's spline is nearer to the creature. `dist` is the squared distance. When the node has no
/// spline, answers false and leaves the results as they are.
bool PST_TOOL_GetNearestExtremitySpline(const CreaturesMove_G* c, const Node_Z* splineNode, f32& dist, bool& atStart);
/// Chooses the spline with the nearest end; false when the level has none.
bool PST_TOOL_GetNearestWanderingSpline(CreaturesMove_G* c);
/// Makes it walk away from the nearer end of its spline.
bool PST_TOOL_SetUpWanderingSpline(CreaturesMove_G* c);
/// Chooses the next spline at random. False when none continues from the end that it has reached; then it keeps its
/// spline.
bool PST_TOOL_GetNextWanderingSpline(CreaturesMove_G* c);

// ---- The end that it walks to
s32 PST_TOOL_GetWanderingSplineAnim(const CreaturesMove_G* c);
f32 PST_TOOL_GetWanderingSplineWait(const CreaturesMove_G* c);
bool PST_TOOL_HasCondMissionSpline(const CreaturesMove_G* c);
// Whether the creature may go on to the next spline when it reaches the end of this one. The level can demand two
// things first: that one mission is won, and that another one is open.
// - PST_TOOL_CondMissionSplineWin only checks the mission that must be won.
// - PST_TOOL_CondMissionSplineOpen only checks the mission that must be open.
// - PST_TOOL_CondMissionSpline checks both.
bool PST_TOOL_CondMissionSplineWin(const CreaturesMove_G* c);
bool PST_TOOL_CondMissionSplineOpen(const CreaturesMove_G* c);
bool PST_TOOL_CondMissionSpline(const CreaturesMove_G* c);
