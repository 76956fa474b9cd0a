/// A draw that waits until its viewport's scene is complete: a display list with everything it depends on.
#pragma once

#include "RenderStates_Z.h"
#include "Sphere_Z.h"

class BaseDisplayList_Z;
class Material_Z;
class StreamList_Z;

/// Groups of deferred draws, drawn in this order; inside a group the farthest comes first.
namespace DrawGroup {
enum : u8 {
    First = 1, ///< what a viewport starts with
    SolidMesh = 2,
    ShadowVolume = 9,
    Opaque = 10, ///< behind the shadows, which are laid over the picture before it
    TransparentFirst = 11,
    Transparent = 12,
    Never = 13,    ///< this and the next are left out
    VizQuery = 15, ///< with what depends on it
    Effects = 16,  ///< shown only where the frame's effects are
    AfterEffects = 18,
    AfterScene = 19,
    Count = 20,
};
}
/// The group of a blended material with these render flags.
constexpr u8 TransparentGroupOf(u32 renderFlags) {
    return renderFlags & RenderFlag::BeforeOthers ? DrawGroup::TransparentFirst : DrawGroup::Transparent;
}
/// The depth by which something is sorted: that of its far side. `bounds`: in camera space.
inline f32 SortDepth(const Sphere_Z& bounds) { return bounds.Centre.z + bounds.Radius; }

/// What a viewport defers beyond that isn't drawn; the log then says so.
inline constexpr s32 MaxDeferredDraws = 16'384;

struct ExtPrimitiveInfo_Z {
    u8 order;
    u16 drawState; ///< DrawStateFlag
    u16 sortValue; ///< grows towards the camera
    RenderContext context;
    u32 blend; ///< RenderFlag
    ObjectMatrix_Z matrix;
    Lighting_Z lighting;
    Fog_Z fog;
    Material_Z* material;
    // The caller's; they live until the viewport is finished.
    StreamList_Z* streams;
    BaseDisplayList_Z* list;
    // A chain is drawn as one, where its first draw stands. -1: none.
    s32 previousLinked;
    s32 nextLinked;
};
