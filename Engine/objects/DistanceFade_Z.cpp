/*
 * Sets the alpha of a draw from the object's distance to the camera and the alpha of its data's
 * colour.
 */
#include "DistanceFade_Z.h"
#include "DrawInfo_Z.h"
#include "Node_Z.h"

void DistanceFade_Z::Apply(DrawInfo_Z& info, const Object_Z& object, const ObjectDatas_Z* data) const {
    const f32 out = object.GetFadeOut();
    const f32 alpha = data ? data->GetDfltColor().a : 1.0f;
    if (out == 0.0f && Cut == 0.0f && In == 0.0f && alpha >= 1.0f) return;

    const f32 distance = (Vec3f(info.cameraPosition) - info.node->GetWorldTranslation()).GetNorm();
    if (Cut != 0.0f && info.LodFadeDist * Cut < distance) {
        info.alpha = 0.0f;
        return;
    }
    const f32 scale = info.InvDTang * info.node->GetWorldScale();
    f32 shown = 1.0f;
    // The fade is one unit long: if it starts at 50, a distance of 50.25 gives 0.75, and 51 gives
    // 0.
    if (out != 0.0f) shown = Clamp(1.0f - (distance - out * scale * info.LodFadeDist), 0.0f, 1.0f);
    if (In != 0.0f && shown >= 1.0f) shown = Clamp(distance - In * scale, 0.0f, 1.0f);
    info.alpha = shown * alpha;
}
