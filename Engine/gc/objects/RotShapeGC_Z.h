/// Draws shapes that turn to face the camera. Each is a deferred draw with a matrix of its own.
#pragma once

#include "DisplayList_Z.h"
#include "RenderStates_Z.h"
#include "RotShape_Z.h"
#include "StreamList_Z.h"
#include "Vec3f_S16_Z.h"

/// The corners of the shapes as they were last drawn.
class RotShapeStreamList_Z final : public StreamList_Z {
public:
    void SetStream() override;
    void SetVtxDesc() override;

    DynArray_Z<Vec3f_S16_Z> positions;         ///< four for each shape, along its own axes
    DynArray_Z<GXColor> colors;                ///< one for each shape
    DynArray_Z<PackedCoordinates> coordinates; ///< four for each shape
};

class RotShapeGCData_Z final : public RotShapeData_Z {
public:
    void UpdatePointers(Object_Z* object) override;

private:
    friend class RotShapeGC_Z;
    RotShapeStreamList_Z streams;
};

class RotShapeGC_Z final : public RotShape_Z {
public:
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;

private:
    friend class RotShapeGCData_Z;
    void BuildDisplayLists();
    void WriteCorners(s32 shape, const Material_Z& material, RotShapeStreamList_Z& streams) const;

    DynArray_Z<DisplayList_Z> lists; ///< one for each shape
};
