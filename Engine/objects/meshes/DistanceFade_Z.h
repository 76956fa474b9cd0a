/// How a mesh, an object with levels of detail (Lod_Z) or a flat shape that faces the camera (RotShape_Z) fades with
/// its distance from the camera.
#pragma once

#include "NumberTypes.h"

class Object_Z;
class ObjectDatas_Z;
struct DrawInfo_Z;

struct DistanceFade_Z {
    /// At a smaller distance, the object is hidden; over the next unit it fades in. The node's scale and the camera's
    /// zoom multiply this distance. 0: never hidden.
    f32 In = 0;
    f32 Cut = 0; ///< beyond 10 times this distance, the object isn't drawn; 0: no limit

    /// Computes the alpha to draw with. It depends on these distances, on the object's own fade-out distance and on the
    /// alpha of its data. Each fade takes one unit of distance.
    void Apply(DrawInfo_Z& info, const Object_Z& object, const ObjectDatas_Z* data) const;
    /// How visible the node being drawn is, from 0 to 1, if it fades out beyond the distance `out` and fades in beyond
    /// `in`. The node's scale and the camera's zoom multiply both distances. A distance of 0 means no fade.
    static f32 GetShown(const DrawInfo_Z& info, f32 out, f32 in);
};
