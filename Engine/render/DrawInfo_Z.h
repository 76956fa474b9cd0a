/// The draw context: what a draw function needs to know about the viewport, the camera and the object being drawn.
/// The viewport fills in the camera's part. The world fills in the object's part before it draws the object.
#pragma once

#include "Box_Z.h"
#include "Handle_Z.h"
#include "OmniStruct_Z.h"
#include "StaticArray_Z.h"

class BitArray_Z;
class Camera_Z;
class HFogData_Z;
class LightData_Z;
class Node_Z;
class Occluder_Z;
class Viewport_Z;

/// Which planes of the view a sphere crosses; 0: it is completely inside.
namespace ClipFlag {
enum : u32 { Near = 1, Side = 2, Far = 4 };
}

/// The bounds of an object in the view.
struct ClipSphere_Z {
    Sphere_Z sphere; ///< in camera space
    u32 flags = 0;   ///< ClipFlag
};

namespace DrawFlag {
enum : u32 {
    Scene = 0x4, ///< the viewport's world is being drawn, not the sky or an overlay
    NoFog = 0x8,
    NoLighting = 0x10, ///< never set
};
}

struct DrawInfo_Z {
    // ---- The viewport
    Viewport_Z* viewport = nullptr;
    s32 viewportIndex = 0;   ///< 0 to 3: a player's; 6: the full screen
    s32 worldViewports = -1; ///< the number of viewports that show the world
    f32 x = 0, y = 0, width = 0, height = 0;
    f32 Tang = 0, InvDTang = 0, HRatio = 0, VRatio = 0; ///< the camera's angles (as tangents) and zoom; see Viewport_Z
    f32 dt = 0;

    // ---- The camera
    Camera_Z* camera = nullptr;
    Node_Z* cameraNode = nullptr;
    Vec4f cameraPosition;
    Vec4f cameraDirection;
    Mat4x4 worldToCamera;
    const Occluder_Z* occluder = nullptr;
    const BitArray_Z* occludedZones = nullptr; ///< a bit for each zone that the occluder hides

    // ---- Factors for the distances at which things lose detail or fade (Renderer_Z)
    f32 LodDist = 0, LodFadeDist = 0, ParticlesFadeDist = 0;

    // ---- The object being drawn
    Node_Z* node = nullptr;
    Mat4x4 localToCamera;
    ClipSphere_Z clip;
    LightData_Z* light = nullptr;
    HFogData_Z* fog = nullptr;
    HFogData_Z* fogSource = nullptr; ///< the world's fog (World_Z::SetFog)
    f32 alpha = 1;
    s32 lodLevel = 0;
    u32 flags = 0; ///< DrawFlag

    // ---- Point lights: those that may reach the object, the same lights in its space, and the few that light it
    StaticArray_Z<OmniFrust_Z*, MaxOmnisInView> omniCandidates;
    StaticArray_Z<OmniStruct_Z, MaxOmnisInView> omnis;
    StaticArray_Z<const OmniStruct_Z*, MaxOmnisInView> chosenOmnis;
};
