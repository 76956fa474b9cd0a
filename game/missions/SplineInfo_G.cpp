/*
 * Pairs a node with its spline, so that a route can be asked for a point, a direction or the ratio
 * nearest to a position. Of leaves both members empty when there is no spline.
 */
#include "SplineInfo_G.h"
#include "CommandFuncs_G.h"
#include "Node_Z.h"
#include "ScriptExternals_G.h"
#include "Spline_Z.h"

SplineInfo_G SplineInfo_G::Of(const Node_Z* node) {
    Spline_Z* spline = Spline_Z::Of(node);
    return spline ? SplineInfo_G{Node_ZHdl(node->GetHandle()), spline} : SplineInfo_G{};
}

Vec3f SplineInfo_G::GetPoint(f32 ratio) const {
    Vec3f point = VEC3F_NULL;
    spline->GetValueOnTrack(node, ratio, point);
    return point;
}

Vec3f SplineInfo_G::GetTangent(f32 ratio) const { return EXT_GetTangentFromSpline(*spline, ratio, node); }

f32 SplineInfo_G::GetNearestRatio(const Vec3f& point) const { return NearestRatio(*spline, *node.Get(), point); }
