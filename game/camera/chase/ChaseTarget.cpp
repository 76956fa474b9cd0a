/*
 * Finds the look-at from a bone of the character plus a smoothed offset, then smooths its height
 * separately.
 */
#include "ChaseTarget.h"
#include "BoneIds.h"
#include "BonePlace.h"
#include "ObjectMove_Z.h"

/// The character's place, taken from a bone: an animation may move him away from his node.
static Vec3f CAM_Chase_GetPersoSol(const CameraContext& ctx) {
    const Node_Z* node = ctx.subject.mover.GetNode().Get();
    // PersoPos stands in when he is not the player, has no node or the bone yields no place.
    if (!ctx.subject.player || !node) return ctx.PersoPos;
    return GetBonePlace(*node, ctx.IsGrabbing ? BoneId::Hips : BoneId::Ground).value_or(ctx.PersoPos);
}

static Vec3f CAM_Chase_GetRelativeTarget(const CameraContext& ctx) {
    if (ctx.IsWallClimbing) return VEC3F_UP * ctx.PersoHeight;
    return ctx.PersoFront * ctx.Heights(ctx.TargetFront) + VEC3F_UP * ctx.Heights(ctx.TargetUp);
}

Vec3f ChaseTarget::CAM_Chase_ComputeTarget(const CameraContext& ctx) {
    constexpr f32 MostAbove = 1, MostBelow = 3;
    const Vec3f relative = CAM_Chase_GetRelativeTarget(ctx);
    // Smoothing the offset apart from his place makes the look-at swing gradually when he turns,
    // without trailing his movement.
    RelTarget = ctx.first ? relative : Smooth(RelTarget, relative, ctx.RelTargetRate, ctx.dt);
    const Vec3f target = CAM_Chase_GetPersoSol(ctx) + RelTarget - VEC3F_UP * ctx.RefHeight;
    if (ctx.first)
        height = TargetYLead = target.y;
    else
        height = SpeedSmooth(height, target.y, ctx.TargetYRate, ctx.dt, TargetYLead, ctx.Heights(ctx.TargetYSpeed),
                             ctx.Heights(MostAbove), ctx.Heights(MostBelow));
    // CAM_Chase_FinalSmoothStep smooths x and z but copies the height unchanged, so the height
    // must be smooth here.
    return {target.x, height, target.z};
}
