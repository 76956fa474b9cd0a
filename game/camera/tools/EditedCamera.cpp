#include "EditedCamera.h"
#include "CameraMath.h"
#include "CameraView.h"
#include "CameraZone_Z.h"
#include "World_Z.h"

// Indices of values that the engine stores in a zone for the game's cameras.
constexpr s32 BlendedAngle = 0;                ///< the value for EditedCamera::angle, in degrees
constexpr s32 LookAmount = Trigger_Z::Far + 2; ///< the value for EditedCamera::amount, in per cent

std::optional<EditedCamera> CAM_EditedCamera(const World_Z& world, const Vec3f& place) {
    // Degrees. EditedCamera::angle is the difference between the zone's angle and RightAngle, or 0 if they differ by
    // MostOff or more.
    constexpr f32 RightAngle = 90, MostOff = 45;
    CameraZoneData_Z data;
    CameraZoneInterpolData_Z blend;
    const CameraZone_Z* zones = world.GetCameraZone(place, data, -1) ? data.object.Get() : nullptr;
    // Pass the origin as the character's position, which isn't known here. So if the zone has several sets of camera
    // values, they are blended as for a character at the origin.
    if (!zones || !zones->GetCameraZoneInterpol(VEC3F_NULL, VEC3F_NULL, data, blend)) return {};

    EditedCamera edited = {.position = blend.position, .far = blend.far};
    if (const f32 off = blend.values[BlendedAngle] - RightAngle; Abs(off) < MostOff) edited.angle = off * CameraDegree;
    for (s32 i = 0; i < data.nbSets; ++i) {
        const Trigger_Z& set = data.sets[i];
        if (set.Flags & TriggerFlag::AtPoint) edited.imposesPosition = true;
        if (set.Flags & TriggerFlag::Opposite) {
            edited.lookTowards = zones->GetPoint(set.Point);
            edited.amount = set.Values[LookAmount] / 100;
        }
    }
    return edited;
}

f32 CAM_EditedCameraFar(const World_Z& world, const Vec3f& place) {
    const auto edited = CAM_EditedCamera(world, place);
    return edited ? edited->far : CameraView::DefaultFar;
}

Vec3f CAM_EditedCameraPos(const World_Z& world, const Vec3f& place) {
    const auto edited = CAM_EditedCamera(world, place);
    return edited && edited->imposesPosition ? edited->position : place;
}
