/// How a mesh, a level-of-detail object or a turning shape fades with its distance from the camera.
#pragma once

#include "NumberTypes.h"

class Object_Z;
class ObjectDatas_Z;
struct DrawInfo_Z;

struct DistanceFade_Z {
    f32 In = 0;  ///< nearer than this the object fades in; 0: never
    f32 Cut = 0; ///< farther than this it isn't drawn; 0: always

    /// Sets the alpha of the draw from these distances, the object's own fade-out distance and the alpha of its data.
    /// Each fade takes one unit of distance.
    void Apply(DrawInfo_Z& info, const Object_Z& object, const ObjectDatas_Z* data) const;
    /// How much shows, from 0 to 1, of the node being drawn, if it fades at these distances; 0: never.
    static f32 GetShown(const DrawInfo_Z& info, f32 out, f32 in);
};
