/// A point light on its way to an object: what a draw found of it this frame, and what one object takes of that.
#pragma once

#include "Sphere_Z.h"

class Node_Z;
class Omni_Z;

/// A point light that touches the view. Filled once per draw of a world.
struct OmniFrust_Z {
    Sphere_Z sphere;     ///< centre in camera space, radius the end distance
    Vec3f viewDirection; ///< of a spot light, in camera space; null for a point light
    f32 spotFactor = 0;  ///< 1 / sine of the cone angle; 0 for a point light
    f32 sine2 = 0, cosine2 = 0;
    Vec3f position;  ///< in the world
    Vec3f direction; ///< in the world
    f32 start2 = 0;  ///< full light up to this distance, squared
    Node_Z* node = nullptr;
    Omni_Z* omni = nullptr;
    u8 mark = 0; ///< the caller's own
};

/// The same light in the space of the object being drawn.
struct OmniStruct_Z {
    Vec3f position;
    f32 end;
    Vec3f direction;
    f32 spotFactor = 0; ///< 0 for a point light
    f32 sine2 = 0, cosine2 = 0;
    f32 start2;
    f32 inverseRange2; ///< 1 / (end squared - start squared)
    f32 params[2];
    u32 flags; ///< of the light object
    const OmniFrust_Z* source = nullptr;
};
