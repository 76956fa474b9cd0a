// What is below a mover: the ground that takes it along, its shadow, and water.
#include "ObjectMove_Z.h"
#include "World_Z.h"

ObjectMoveCollNode_Z::ObjectMoveCollNode_Z(const ColLineResult_Z& hit, const Vec3f& offset)
    : worldPoint(hit.Point), patch(hit.Index), u(hit.U), v(hit.V), flags(hit.Flags) {
    if (!hit.Node) return;
    node = Node_ZHdl(hit.Node->GetHandle());
    front = hit.Node->GetWorldRotation() * VEC3F_FRONT;
    const Mat4x4& toLocal = hit.Node->GetInverseWorldMatrix();
    localPoint = toLocal * worldPoint;
    localOffsetPoint = toLocal * (worldPoint + offset);
}

void ObjectMove_Z::InitLinkCollisionNode(const ColLineResult_Z& hit, const Vec3f& offset, s32 index) {
    link = ObjectMoveCollNode_Z(hit, offset);
}

bool ObjectMove_Z::EndCollisionNode(bool force, s32 index) {
    link.node = {};
    return true;
}

void ObjectMove_Z::UpdateCollisionShadow(const World_Z& world, f32 dt) {
    WorldZone_Z zone(world);
    UpdateShadow(zone, dt);
}

// To build: all that asks the world.
void ObjectMove_Z::SnapToGround(SeadZone_Z&, const Vec3f&, Vec3f&) const {}
void ObjectMove_Z::UpdateShadow(SeadZone_Z&, f32, s32) {}
void ObjectMove_Z::UpdateDepth(SeadZone_Z&, const Vec3f&) {}
bool ObjectMove_Z::FindShadowGround(const World_Z&, SeadZone_Z&, const Vec3f&, f32, ColLineResult_Z&) { return false; }
Vec3f ObjectMove_Z::GetCollisionNodeDepl(const Vec3f&, Vec3f&, Vec3f&) { return VEC3F_NULL; }
Node_Z* ObjectMove_Z::GetLinkCollisionNode(Vec3f&, Vec3f&, Vec3f&, Vec3f&, s32) { return nullptr; }
Vec3f ObjectMove_Z::UpdateCollisionNode(SeadZone_Z&, const Vec3f&, const Sphere_Z&, Vec3f&, Vec3f&, s32, bool) {
    return VEC3F_NULL;
}
