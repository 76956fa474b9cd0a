/// What the renderer needs to know about a point light: a record for the whole view, and one for each object that the
/// light reaches.
#pragma once

#include "Sphere_Z.h"
#include "StaticArray_Z.h"

class Node_Z;
class Omni_Z;

/// A point light that touches the view. Filled each time the view is drawn.
struct OmniFrust_Z {
    Sphere_Z sphere; ///< centre in camera space; radius: how far the light reaches
    Vec3f position;  ///< in the world
    Vec3f direction; ///< in the world
    f32 start2 = 0;  ///< the distance at which the light is as bright as its colour, squared
    Node_Z* node = nullptr;
    Omni_Z* omni = nullptr;
};
inline constexpr s32 MaxOmnisInView = 64; ///< when there are more, the last one found replaces the last entry
using OmnisInView = StaticArray_Z<OmniFrust_Z, MaxOmnisInView>;

/// A point light in the space of the object being drawn.
struct OmniStruct_Z {
    Vec3f position;
    f32 end;
    f32 start2;
    f32 inverseRange2; ///< 1 / (end squared - start squared)
    u32 flags;         ///< of the light object
    const OmniFrust_Z* source = nullptr;
};
