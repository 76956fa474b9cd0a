/// Keeps the chase camera out of walls and the character visible. Both steps change the offset from the pivot to the
/// camera.
#pragma once

#include "CameraContext.h"

class ChaseCollision {
public:
    /// Avoids obstacles before the camera reaches them: climbs over what hides the character, slides away from walls
    /// and moves down under ceilings. If nothing else helps, jumps to a free place.
    void CAM_Chase_PushCamForCollision(const CameraContext& ctx, const Vec3f& pivot, Vec3f& offset);
    /// Stops the camera at obstacles: it is a sphere that moves from its last place towards the wanted one, as far as
    /// it can.
    void CAM_Chase_ConstrainToCollision(const CameraContext& ctx, const Vec3f& pivot, Vec3f& offset);

private:
    static constexpr f32 Due = 10; ///< a probe whose time is set to this runs in the next frame

    struct Side {
        f32 Clear = 0;        ///< the free distance from the pivot
        bool Blocked = false; ///< the camera slides away from this side
        bool hitNow = false;
    };
    /// The values that the steps of one frame share.
    struct Placing {
        const CameraContext& ctx;
        const Vec3f& pivot;
        Vec3f& offset;
        Vec3f side, up;      ///< at right angles to the offset at the start of the frame
        f32 elapsed = 0;     ///< seconds since the last probes
        bool lifted = false; ///< the camera is climbing over what hides the character
        f32 patience = 1.5f; ///< seconds for which the character may be hidden before the camera jumps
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

    f32 SideProbeTime = Due, LowProbeTime = Due, SphereProbeTime = Due; ///< seconds since the last probes
    f32 HiddenTime = 0;
    Side plus, minus;
    f32 SideSpeed = 0, SlideWeight = 1;

    Vec3f SpherePos = VEC3F_NULL;
    Vec3f PushDir = VEC3F_NULL; ///< points away from what the sphere touches; null when it touches nothing
    bool SpherePushed = false;
    bool OneStep = false; ///< the camera jumps: its sphere goes to the new place without a test for walls on the way
};
