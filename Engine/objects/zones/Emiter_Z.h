/// Meant to mark the region that an emitter reaches: a slice of an upright cylinder around its node. It isn't drawn,
/// and no emitter of this program uses it.
#pragma once

#include "Object_Z.h"

class Emiter_Z : public Object_Z {
public:
    Emiter_Z() { geometryType = EMITER_Z; }

    void Load(DataReader_Z& in) override;
    /// Whether the sphere's centre is in the region. In any case, sets `Dist` of the first result: 0 for a centre on
    /// the cylinder's axis, 1 at the cylinder's radius, more outside.
    virtual bool GetCollision(Node_Z* node, const Sphere_Z& around, const Vec3f& direction, f32 length,
                              ColLineResult_Z* results, s32 capacity);

private:
    f32 baseWidth = 0; ///< width of the slice at the node
    f32 height = 1;
    f32 radius = 1;
    f32 angle = 40; ///< of the slice, in radians; the default is never used, since Load sets the angle
};
