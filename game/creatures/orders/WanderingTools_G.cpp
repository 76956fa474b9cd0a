/*
 * Keeps a wandering creature on one of the level's splines by means of two fields of its mover:
 * WanderIndex, a position in WanderingPath's list, and WanderForward, the direction. Choosing a
 * spline sets the index alone; until PST_TOOL_SetUpWanderingSpline has run, the direction is still
 * that of the old spline. The questions about animation, waiting and missions look up the end to
 * which this direction leads, so their answers change with either field.
 */
#include "WanderingTools_G.h"
#include "CreaturesMove_G.h"
#include "MissionDef_G.h"
#include "Spline_Z.h"
#include "WanderingPath_G.h"

namespace {

const auto& Splines() { return WanderingPath().splines; }

const WanderingSpline_G* CurrentSpline(const CreaturesMove_G* c) {
    return c->WanderIndex >= 0 && c->WanderIndex < Splines().GetSize() ? &Splines()[c->WanderIndex] : nullptr;
}

// Until the creature has arrived, this is the end that it is heading for. Null without a spline.
const WanderingSpline_G::End* EndReached(const CreaturesMove_G* c) {
    const WanderingSpline_G* way = CurrentSpline(c);
    if (!way) return nullptr;
    return c->WanderForward ? &way->end : &way->start;
}

} // namespace

bool PST_TOOL_GetNearestExtremitySpline(const CreaturesMove_G* c, const Node_Z* splineNode, f32& dist, bool& atStart) {
    const Spline_Z* spline = Spline_Z::Of(splineNode);
    if (!spline) return false;
    const auto distanceAt = [&](f32 ratio) {
        Vec3f point = VEC3F_NULL;
        spline->GetValueOnTrack(Node_ZHdl(splineNode->GetHandle()), ratio, point);
        return (point - c->GetPos()).GetNorm2();
    };
    // The ratios 0 and 1 are the two ends. With squared distances of 9 to the start and 4 to the
    // end, dist is 4 and atStart is false; it is false for a tie, too.
    const f32 toStart = distanceAt(0), toEnd = distanceAt(1);
    dist = Min(toStart, toEnd);
    atStart = toStart < toEnd;
    return true;
}

bool PST_TOOL_GetNearestWanderingSpline(CreaturesMove_G* c) {
    // Cleared first, so that a failed search leaves the creature without a spline. In the loop, -1
    // means that nothing has been found yet, and the first usable spline is taken at any distance.
    c->WanderIndex = -1;
    f32 nearest = 0;
    for (s32 i = 0; i < Splines().GetSize(); ++i) {
        f32 dist = 0;
        bool atStart = false;
        if (!PST_TOOL_GetNearestExtremitySpline(c, Splines()[i].spline.Get(), dist, atStart)) continue;
        if (c->WanderIndex >= 0 && dist >= nearest) continue;
        c->WanderIndex = i;
        nearest = dist;
    }
    return c->WanderIndex >= 0;
}

bool PST_TOOL_SetUpWanderingSpline(CreaturesMove_G* c) {
    const WanderingSpline_G* way = CurrentSpline(c);
    f32 dist = 0;
    // The answer atStart goes straight into WanderForward: a creature nearer to the start walks
    // forward, to the end.
    return way && PST_TOOL_GetNearestExtremitySpline(c, way->spline.Get(), dist, c->WanderForward);
}

bool PST_TOOL_GetNextWanderingSpline(CreaturesMove_G* c) {
    const WanderingSpline_G::End* end = EndReached(c);
    const Node_Z* next = end ? WanderingSpline_G::GetNextSpline(end->next).Get() : nullptr;
    for (s32 i = 0; next && i < Splines().GetSize(); ++i) {
        // The next spline comes as a node, so its index has to be searched for. If the list
        // doesn't have it, WanderIndex stays as it was.
        if (Splines()[i].spline.Get() != next) continue;
        c->WanderIndex = i;
        return true;
    }
    return false;
}

// ---- The end that it walks to

s32 PST_TOOL_GetWanderingSplineAnim(const CreaturesMove_G* c) {
    const WanderingSpline_G::End* end = EndReached(c);
    return end ? end->anim : 0;
}

f32 PST_TOOL_GetWanderingSplineWait(const CreaturesMove_G* c) {
    const WanderingSpline_G::End* end = EndReached(c);
    return end ? end->wait : 0;
}

bool PST_TOOL_HasCondMissionSpline(const CreaturesMove_G* c) {
    const WanderingSpline_G::End* end = EndReached(c);
    return end && (end->wonMission || end->openMission);
}

bool PST_TOOL_CondMissionSplineWin(const CreaturesMove_G* c) {
    const WanderingSpline_G::End* end = EndReached(c);
    // An end that demands no victory counts as won, but a creature without a spline gets false.
    return end && (!end->wonMission || end->wonMission->IsWon());
}

bool PST_TOOL_CondMissionSplineOpen(const CreaturesMove_G* c) {
    const WanderingSpline_G::End* end = EndReached(c);
    return end && (!end->openMission || end->openMission->IsOpened());
}

bool PST_TOOL_CondMissionSpline(const CreaturesMove_G* c) {
    return PST_TOOL_CondMissionSplineWin(c) && PST_TOOL_CondMissionSplineOpen(c);
}
