/// The base class of objects with vertices of their own: meshes, patch surfaces and turning shapes.
#pragma once

#include "Object_Z.h"

class Points_Z : public Object_Z {
public:
    void Load(DataReader_Z& in) override;
    void Clean() override;

    const DynArray_Z<Vec3f>& GetPoints() const { return points; }

protected:
    DynArray_Z<Vec3f> points; ///< in object space
};

/// The base class of a node's own data for a patch surface or for turning shapes.
class PointsDatas_Z : public ObjectDatas_Z {};
