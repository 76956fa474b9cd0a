/// Manipulators that belong to a viewport, not to the game that it shows. The game manager creates them for each
/// viewport.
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

/// Calls Game_Z::Stream for the game in its viewport. If an agent is waiting for the streamed parts of the level, and
/// they can be used now, it gets its message.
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

/// The free camera of development. The command "SwitchCameraUser" switches it on and off. The game's subclass moves it.
class CameraUser_Z : public ViewportManipulator_Z {
public:
    CameraUser_Z() : ViewportManipulator_Z(GroupCamera) {}
    void Update(f32 dt) override {}

protected:
    s32 pad = 0; ///< without a controller of this number, the camera doesn't move
};
