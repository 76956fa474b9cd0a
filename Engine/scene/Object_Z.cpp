/*
 * Loads an object's bounds, flags and default data, and copies per-node data. LoadLinks reads the
 * link to the default data, and EndLoad then updates it with the kind from GetDataKind, which
 * subclasses can override. Accepts tests a node's data against that same kind.
 */
#include "Object_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Node_Z.h"

// ---- Object_Z

/// link block of a resource, default object data
/// sphere, box, fade-out distance, flags, geometry type (16 bits; skipped, since the class sets it)
void Object_Z::LoadLinks(DataReader_Z& in) {
    ResourceObject_Z::LoadLinks(in);
    defaultDatas.Load(in);
    sphere.Load(in);
    box.Load(in);
    fadeOut = in.F32();
    flags = in.U32();
    in.Skip(2);
}

void Object_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    defaultDatas.Update(GetDataKind());
}

// Resets only the fade-out distance; bounds, flags and default data keep their values.
void Object_Z::Clean() { fadeOut = 0; }

bool Object_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    defaultDatas.MarkHandles();
    return true;
}

Object_Z* Object_Z::ShownBy(const Node_Z* node, GeometryType_Z type) {
    Object_Z* object = node ? node->GetObject() : nullptr;
    return object && object->geometryType == type ? object : nullptr;
}

bool Object_Z::Accepts(const ObjectDatas_Z* data) const { return data && IsOfKind(data->GetHandle(), GetDataKind()); }

void Object_Z::GrowSphere(const Sphere_Z& other) {
    // With the flag set, growing by A and then B leaves A + B, without the old sphere.
    sphere = HasFlag(ObjectFlag::SphereRestarts) ? other : sphere + other;
    DisableFlag(ObjectFlag::SphereRestarts);
}

void Object_Z::UpdateObject(Node_Z* node, ObjectDatas_Z*) { node->SetWorldSphere(node->GetWorldMatrix() * sphere); }

bool Object_Z::GetCollisionVLines(Node_Z* node, ObjectDatas_Z* data, const Vec4f& from, ColLineResult_Z& result,
                                  ColMasks masks) {
    const Vec3f top(from.x, from.y, from.z);
    // The call is virtual, so a subclass that overrides only GetCollisionLines answers vertical
    // queries too.
    return GetCollisionLines(node, data, Segment_Z(top, top + VEC3F_DOWN * from.w), result, masks);
}

// ---- ObjectDatas_Z

/// Flags, colour. Subclasses read their own fields after these.
void ObjectDatas_Z::Load(DataReader_Z& in) {
    flags = in.U32();
    color = in.Color4();
}

ObjectDatas_ZHdl ObjectDatas_Z::Clone(const Object_ZHdl&) {
    // The class name comes from this object's own handle, so a subclass instance yields its own
    // class here.
    ObjectDatas_ZHdl copy(gData.ClassMgr->NewObject(gData.ClassMgr->GetClassName(GetHandle()), GetName()));
    if (ObjectDatas_Z* data = copy.Get()) CloneCommon(*data);
    return copy;
}

void ObjectDatas_Z::CloneCommon(ObjectDatas_Z& copy) const {
    // Overwrites the copy's flags, so a clone of a clone is still marked as one.
    copy.flags = flags | ObjectDataFlag::IsClone;
    copy.color = color;
    copy.SetName(GetName(), false);
}
