/*
 * Turns the distance between camera and node into an alpha. Apply combines the cut, both fades and
 * the data's own alpha.
 */
#include "DistanceFade_Z.h"
#include "DrawInfo_Z.h"
#include "Node_Z.h"

static f32 GetDistance(const DrawInfo_Z& info) {
    return (Vec3f(info.cameraPosition) - info.node->GetWorldTranslation()).GetNorm();
}

void DistanceFade_Z::Apply(DrawInfo_Z& info, const Object_Z& object, const ObjectDatas_Z* data) const {
    const f32 out = object.GetFadeOut();
    const f32 alpha = data ? data->GetDfltColor().a : 1.0f;
    // With nothing to fade, info.alpha keeps the value it had.
    if (out == 0.0f && Cut == 0.0f && In == 0.0f && alpha >= 1.0f) return;

    const bool isCut = Cut != 0.0f && info.LodFadeDist * Cut < GetDistance(info);
    info.alpha = isCut ? 0.0f : GetShown(info, out * info.LodFadeDist, In) * alpha;
}

f32 DistanceFade_Z::GetShown(const DrawInfo_Z& info, f32 out, f32 in) {
    const f32 distance = GetDistance(info), scale = info.InvDTang * info.node->GetWorldScale();
    f32 shown = 1.0f;
    // With `out` 20 and scale 1, a distance of 20.25 gives 0.75, and 21 or more gives 0.
    if (out != 0.0f) shown = Clamp(1.0f - (distance - out * scale), 0.0f, 1.0f);
    if (in != 0.0f && shown >= 1.0f) shown = Clamp(distance - in * scale, 0.0f, 1.0f);
    return shown;
}
