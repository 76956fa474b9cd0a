/// A rectangle of the screen that shows a world through a camera, and the manipulators drawn over it.
#pragma once

#include "DynArray_Z.h"
#include "Manipulator_Z.h"

class Viewport_Z {
public:
    void RegisterManip(const ManipulatorDraw_ZHdl& manipulator) {
        if (manipulators.Contains(manipulator) < 0) manipulators.Add(manipulator);
    }
    void UnregisterManip(const ManipulatorDraw_ZHdl& manipulator) {
        s32 index = manipulators.Contains(manipulator);
        if (index >= 0) manipulators.Remove(index);
    }
    // To build: world, camera, frustum and drawing.

private:
    DynArray_Z<ManipulatorDraw_ZHdl> manipulators;
};
