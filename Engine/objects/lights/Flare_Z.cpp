/*
 * Loads the elements of a flare and works out how the camera sees its node. EndLoad updates the
 * links to the material animations, and AfterEndLoad then follows them to the materials.
 * GetFlareParams fills its outputs in steps, so use them only when it answers true.
 */
#include "Flare_Z.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"

/// Colour, size, place, four pairs, material animation.
void FlareElement_Z::Load(DataReader_Z& in) {
    color = in.Color4();
    size = in.F32();
    place = in.F32();
    for (Vec2f& pair : pairs) pair = in.V2();
    materialAnim.Load(in);
}

Flare_Z::Flare_Z() {
    geometryType = FLARE_Z;
    EnableFlag(ObjectFlag::Ambience | ObjectFlag::NoCollisionGrid | ObjectFlag::NoDrawGrid);
}

/// Mode (8 bits), elements.
void Flare_Z::Load(DataReader_Z& in) {
    mode = in.U8();
    LoadArray(in, elements, FlareElement_Z::FileSize);
}

void Flare_Z::EndLoad() {
    Object_Z::EndLoad();
    for (FlareElement_Z& element : elements) element.materialAnim.Update();
}

void Flare_Z::AfterEndLoad() {
    for (FlareElement_Z& element : elements)
        if (const MaterialAnim_Z* animation = element.materialAnim.Get()) element.material = animation->GetMaterial();
}

void Flare_Z::Clean() {
    Object_Z::Clean();
    elements.Empty();
}

bool Flare_Z::MarkHandles() {
    if (!Object_Z::MarkHandles()) return false;
    for (const FlareElement_Z& element : elements) element.materialAnim.MarkHandles();
    return true;
}

f32 Flare_Z::GetFacing(const DrawInfo_Z& info) {
    // Opposite directions have a dot product of -1, which the minus sign turns into 1.
    return -(Vec3f(info.cameraDirection) * info.node->GetWorldRotationMatrix().Row(2));
}

bool Flare_Z::GetFlareParams(DrawInfo_Z& info, Vec4f& position, Vec4f& direction, f32* facing, f32* inverseDepth,
                             f32* scale) {
    const Vec3f source = info.camera->GetViewMatrix() * info.node->GetWorldTranslation();
    position = Vec4f(source);
    // Also keeps the division by `source.z` below away from zero.
    if (source.z <= 0) return false;
    direction = Vec4f(source * InvSqrt(source.GetNorm2()));
    // `direction.z` is the cosine of the angle off the view axis: at 60 degrees it halves the
    // value.
    const f32 seen = GetFacing(info) * direction.z;
    if (seen <= MinFacing) return false;
    *inverseDepth = 1 / source.z;
    *facing = Min(seen, 1.0f);
    *scale = info.node->GetWorldScale();
    return *scale >= 0;
}

void Flare_Z::GetFarPos(const Vec3f& point, f32 far, Vec3f& out) {
    // Scaling all three coordinates keeps the point's place on the screen: (2, 4, 20) with `far`
    // 10 becomes (1, 2, 10).
    out = point.z > far ? point * (far / point.z) : point;
}
