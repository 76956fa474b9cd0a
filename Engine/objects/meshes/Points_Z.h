/// The base of what carries vertices of its own: meshes, patch surfaces and turning shapes.
#pragma once

#include "Object_Z.h"
#include <array>

/// Carried as stored: no drawer of this console reads them.
using PointRecord_Z = std::array<u32, 4>;

/// A shape that the vertices can take on; animations set its weight.
struct MorphTargetDesc_Z {
    using Relocatable_Z = void;

    Name_Z name;
    s16 channel = 0; ///< the animations' number for the name
    DynArray_Z<PointRecord_Z> records;

    void Load(DataReader_Z& in);
};

struct Morpher_Z {
    DynArray_Z<PointRecord_Z> baseRecords; ///< shared by all targets
    DynArray_Z<MorphTargetDesc_Z, 64> targets;

    void Load(DataReader_Z& in);
};

class Points_Z : public Object_Z {
public:
    void Load(DataReader_Z& in) override;
    /// Morph targets stay.
    void Clean() override;

    const DynArray_Z<Vec3f>& GetPoints() const { return points; }
    const Morpher_Z& GetMorpher() const { return morpher; }

protected:
    DynArray_Z<Vec3f> points; ///< in object space
    DynArray_Z<PointRecord_Z> pointRecords;
    Morpher_Z morpher;
};

/// The base of a node's own data of them.
class PointsDatas_Z : public ObjectDatas_Z {};
