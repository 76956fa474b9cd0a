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
    First = 1, ///< the group until PushDo chooses one
    SolidMesh = 2,
    ShadowVolume = 9,
    Opaque = 10, ///< opaque things drawn after the shadows, which therefore don't fall on them
    TransparentFirst = 11,
    Transparent = 12,
    Never = 13,    ///< draws in this group, and in group 14, are skipped; nothing uses them
    VizQuery = 15, ///< visibility queries, and the draws linked to them
    Effects = 16,  ///< drawn only in viewports that show the frame's effects
    AfterEffects = 18,
    AfterScene = 19,
    Count = 20,
};
}
/// The group of a blended material with these render flags.
constexpr u8 TransparentGroupOf(u32 renderFlags) {
    return renderFlags & RenderFlag::BeforeOthers ? DrawGroup::TransparentFirst : DrawGroup::Transparent;
}
/// The depth to sort an object by: that of its far side. `bounds`: in camera space.
inline f32 SortDepth(const Sphere_Z& bounds) { return bounds.Centre.z + bounds.Radius; }

/// How many draws a viewport can defer. Further draws are left out, and the log says so.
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
    // Owned by the caller. They must stay until the viewport is finished.
    StreamList_Z* streams;
    BaseDisplayList_Z* list;
    // The neighbours in a chain, -1 for none. When the first draw of a chain is due, the others follow at once, unless
    // the chain begins with a visibility query that sees nothing.
    s32 previousLinked;
    s32 nextLinked;
};
