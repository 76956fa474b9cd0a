/// What the level's camera zones say to the game's camera at a place. Outside of them they say nothing.
/// No camera asks for `angle` and `amount` today.
#pragma once

#include "Math_Z.h"
#include <optional>

class World_Z;

struct EditedCamera {
    Vec3f position = VEC3F_NULL;
    bool imposesPosition = false; ///< the eye is to stand there
    f32 far = 0;
    f32 angle = 0;                ///< radians off the right angle, within 45 degrees
    Vec3f direction = VEC3F_NULL; ///< null: none is imposed
    f32 amount = 0;               ///< how much the direction counts
};

std::optional<EditedCamera> CAM_EditedCamera(const World_Z& world, const Vec3f& place);
/// CameraView::DefaultFar outside of the zones.
f32 CAM_EditedCameraFar(const World_Z& world, const Vec3f& place);
/// Where an eye that wants to be at `place` stands.
Vec3f CAM_EditedCameraPos(const World_Z& world, const Vec3f& place);
