/// What the game manager keeps for each viewport, whatever game it shows.
#pragma once

#include "Manipulator_Z.h"

class ViewportManipulator_Z : public Manipulator_Z {
public:
    void SetViewport(s32 index) { viewport = index; }

protected:
    explicit ViewportManipulator_Z(ActivableGroup_Z group) : Manipulator_Z(group) {}
    /// Null while the viewport isn't shown.
    class Viewport_Z* GetShownViewport() const;

    s32 viewport = -1;
};

/// Lets nobody wait for parts of the level that can be used (Game_Z::Stream). It loads nothing.
class CameraStream_Z : public ViewportManipulator_Z {
public:
    CameraStream_Z() : ViewportManipulator_Z(GroupCameraStream) {}
    void Update(f32 dt) override;
};

/// Works out what the camera sees, and what the level's occluder hides from it.
class CameraOccluder_Z : public ViewportManipulator_Z {
public:
    CameraOccluder_Z() : ViewportManipulator_Z(GroupCameraOccluder) {}
    void Update(f32 dt) override;
};

/// The free camera of development. "SwitchCameraUser" gives it to a controller; how it flies is the game's business.
class CameraUser_Z : public ViewportManipulator_Z {
public:
    CameraUser_Z() : ViewportManipulator_Z(GroupCamera) {}
    void Update(f32 dt) override {}

protected:
    s32 pad = 0; ///< the controller that steers it
};
