/// Keeps the chase camera out of the level and the character in its sight. Both steps change the camera's offset from
/// its pivot.
#pragma once

#include "CameraContext.h"

class ChaseCollision {
public:
    /// Looks ahead: climbs over what hides him, slides along walls, ducks under ceilings, and jumps to a free place
    /// when nothing else helps.
    void CAM_Chase_PushCamForCollision(const CameraContext& ctx, const Vec3f& pivot, Vec3f& offset);
    /// Enforces: the camera is a sphere that goes from its last place to the wanted one, as far as it comes.
    void CAM_Chase_ConstrainToCollision(const CameraContext& ctx, const Vec3f& pivot, Vec3f& offset);

private:
    static constexpr f32 Due = 10; ///< a probe's time that has it run in the next frame

    struct Side {
        f32 Clear = 0;        ///< how far from the pivot there is room
        bool Blocked = false; ///< the camera slides away from it
        bool hitNow = false;
    };
    /// What the steps of one frame share.
    struct Placing {
        const CameraContext& ctx;
        const Vec3f& pivot;
        Vec3f& offset;
        Vec3f side, up;      ///< of the offset, as it was given
        f32 elapsed = 0;     ///< seconds since the last probes
        bool lifted = false; ///< it climbs over what hides him
        f32 patience = 1.5f; ///< seconds without sight of him, before it jumps
        Vec3f Eye() const { return pivot + offset; }
    };

    void Restart(const Placing& placing);
    void Probe(Placing& placing);
    void WatchHidden(Placing& placing);
    void ProbeSide(const Placing& placing, const Vec3f& aside, Side& side, f32& stickBlock);
    void Slide(const Placing& placing);
    void DuckUnderCeiling(const Placing& placing);
    void JumpToFreePlace(const Placing& placing);

    void PushOut(const CameraContext& ctx);
    void FeelAround(const CameraContext& ctx);

    f32 SideProbeTime = Due, LowProbeTime = Due, SphereProbeTime = Due; ///< seconds since they ran
    f32 HiddenTime = 0;
    Side plus, minus;
    f32 SideSpeed = 0, SlideWeight = 1;

    Vec3f SpherePos = VEC3F_NULL;
    Vec3f PushDir = VEC3F_NULL; ///< away from what it touches; null in the open
    bool SpherePushed = false;
    bool OneStep = false; ///< the sphere jumps, whatever is in between
};
