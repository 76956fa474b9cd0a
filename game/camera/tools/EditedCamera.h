/// What the level's camera zones demand of the game's camera at a place. Outside of the zones they demand nothing.
/// No camera uses `angle` and `amount` yet.
#pragma once

#include "Math_Z.h"
#include <optional>

class World_Z;

struct EditedCamera {
    Vec3f position = VEC3F_NULL;
    bool imposesPosition = false; ///< the eye must be at `position`
    f32 far = 0;
    /// An angle in radians. It has no meaning yet, because no camera uses it.
    f32 angle = 0;
    Vec3f lookTowards = VEC3F_NULL; ///< the point towards which the camera turns; null for none
    f32 amount = 0;                 ///< the weight of `lookTowards`, 0 to 1
};

std::optional<EditedCamera> CAM_EditedCamera(const World_Z& world, const Vec3f& place);
/// The far clip at that place; CameraView::DefaultFar outside of the zones.
f32 CAM_EditedCameraFar(const World_Z& world, const Vec3f& place);
/// The position for an eye that wants to be at `place`.
Vec3f CAM_EditedCameraPos(const World_Z& world, const Vec3f& place);
