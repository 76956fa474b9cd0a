// How skeletons, skins and objects with levels of detail answer collision queries.

#include "Lod_Z.h"
#include "Node_Z.h"
#include "OverlapTests.h"
#include "Skel_Z.h"
#include "Skin_Z.h"

// The kinds that lead to the bones: a skin, or a skinned object with levels of detail, turns to
// them only when the masks include these.
constexpr u64 BoneKinds = ColKind::BoneBoxes | ColKind::BoneSpheres;

// ---- Skeletons

static bool Meets(const Segment_Z& segment, const Box_Z& box, CollisionReport_Z& report) {
    return SegmentVsBox(segment, box, report);
}
static bool Meets(const Segment_Z& segment, const Sphere_Z& sphere, CollisionReport_Z& report) {
    return SegmentVsSphere(segment, sphere, report);
}
// Unlike the segment tests, the sphere tests put the kind into the contact themselves, so their
// caller passes only the shape's own flags.
static bool Meets(const Sphere_Z& around, const Box_Z& box, ColSphereResults& contacts, u32 flags) {
    return SphereVsBox(around, box, contacts, ColKind::BoneBoxes | flags);
}
static bool Meets(const Sphere_Z& around, const Sphere_Z& sphere, ColSphereResults& contacts, u32 flags) {
    return SphereVsSphere(around, sphere, contacts, ColKind::BoneSpheres | flags);
}

/// Calls `visit(shape, index, kind | its flags)` for the shapes that the masks select and whose bone can be touched.
template <class Visit>
static void ForBoneShapes(const Skel_Z& skeleton, ColMasks masks, Visit visit) {
    // Visitors use the bone without a check, so a shape that has none must be dropped here.
    const auto touch = [&](const auto& shape, s32 index, u64 flags) {
        if (shape.Bone && !shape.Bone->HasBoneFlag(BoneFlag::NoCollision)) visit(shape, index, flags);
    };
    // Each list counts its indexes from 0. An index therefore identifies a shape only together
    // with the kind in the flags.
    ForSelected(skeleton.GetColBoxes(), ColKind::BoneBoxes, masks, touch);
    ForSelected(skeleton.GetColSpheres(), ColKind::BoneSpheres, masks, touch);
    ForSelected(skeleton.GetNamedSpheres(), ColKind::MoreBoneSpheres, masks, touch);
}

// Takes the segment from world space to the node's space, and from there to the space of each
// bone. A hit goes back in two steps: here to the node's space, where the nearest is chosen, then
// to world space in KeepNearerHit.
bool Skel_Z::GetCollisionLines(Node_Z* node, const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks) {
    Segment_Z local;
    node->GetLocal(segment, local);
    // Each bone has a scale of its own, so hits are compared in the skeleton's space.
    CollisionReport_Z nearest;
    ForBoneShapes(*this, masks, [&](const auto& shape, s32 index, u64 flags) {
        BoneNode_Z& bone = *shape.Bone;
        CollisionReport_Z hit;
        // The bone's matrices lead to and from the node's space here, not the world's, so they
        // must be applied to the local segment.
        if (!Meets(bone.GetInverseWorldMatrix() * local, shape.Shape, hit)) return;
        const Vec3f point = bone.GetWorldMatrix() * Vec3f(hit.Point);
        // The distance is measured again between points in the node's space, because hit.Dist is
        // in the bone's units. With a bone scale of 2, a hit at 3 in the bone's space is 6 away
        // here.
        const f32 distance = (point - local.Origin).GetNorm();
        // Of two shapes at the same distance the later one wins. Written this way, the test also
        // drops a distance that isn't a number.
        if (!(distance <= nearest.Dist)) return;
        nearest.Set(distance, point, bone.GetWorldRotationMatrix() * Vec3f(hit.Normal));
        nearest.Index = index, nearest.Flags = flags, nearest.SubNode = &bone;
    });
    // The skeleton itself goes in as the object's data, while the object comes from the node. The
    // bone that was hit travels along as the report's SubNode.
    return KeepNearerHit(result, nearest, node, node->GetObject(), this);
}

// Collects a contact for each shape that is touched instead of choosing the nearest. Contacts pass
// through the node's space on their way to the world, as hits of a segment do.
bool Skel_Z::GetCollisionSphere(Node_Z* node, const Sphere_Z& around, ColSphereResults& results, ColMasks masks) {
    Sphere_Z local;
    node->GetLocal(around, local);
    const s32 before = results.GetSize();
    ForBoneShapes(*this, masks, [&](const auto& shape, s32 index, u64) {
        BoneNode_Z& bone = *shape.Bone;
        if (!Meets(bone.GetInverseWorldMatrix() * local, shape.Shape, results, shape.Flags)) return;
        // This relies on Meets leaving its new contact in the last entry.
        ColSphereResult_Z& contact = results[results.GetSize() - 1];
        contact.Index = index;
        contact.Point = bone.GetWorldMatrix() * contact.Point;
        contact.Normal = bone.GetWorldRotationMatrix() * contact.Normal;
        // The length of the matrix's first row serves as the bone's scale, so the scale has to be
        // the same along all axes. A first row of (0, 2, 0) turns a distance of 0.5 into 1.
        contact.Dist *= bone.GetWorldMatrix().Row(0).GetNorm();
    });
    // The contacts are still in the node's space here. `before` was taken ahead of the first
    // shape, so this converts the contacts of all bones together, and each just once.
    return UpdateLocalCollisionSphereSA(results, before, node);
}

// ---- Skins

bool Skin_Z::GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                               ColMasks masks) {
    // A skin has no other shapes to test here: without a skeleton, or when the masks leave out the
    // bones, the answer is no hit.
    Skel_Z* skeleton = masks.Includes(BoneKinds) ? Skel_Z::From(data) : nullptr;
    return skeleton && SegmentVsSphere(segment, Loosen(node->GetWorldSphere())) &&
           skeleton->GetCollisionLines(node, segment, result, masks);
}

bool Skin_Z::GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, ColSphereResults& results,
                                ColMasks masks) {
    Skel_Z* skeleton = masks.Includes(BoneKinds) ? Skel_Z::From(data) : nullptr;
    return skeleton && skeleton->GetCollisionSphere(node, around, results, masks);
}

// ---- Levels of detail

static bool IsHidden(const ObjectDatas_Z* data) { return data && data->HasFlag(ObjectDataFlag::Hidden); }

// Tests the object's own shapes and its most detailed level against one shared result, which keeps
// the nearest hit of both. The level gets the segment in world space, because it does its own
// conversion.
bool Lod_Z::GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                              ColMasks masks) {
    if (!masks.Includes(ColKind::Lod | BoneKinds) || IsHidden(data)) return false;
    if (!SegmentVsSphere(segment, Loosen(node->GetWorldSphere()))) return false;
    const bool isSkinned = HasFlag(ObjectFlag::Skinned);
    // A skinned object asks for its level only if bones are wanted; otherwise the empty Level
    // leaves `first.object` null.
    const Level first = !isSkinned || masks.Includes(BoneKinds) ? UseLevel(0, data) : Level();
    bool hit = false;
    // The bones of a skinned object take the place of its own shapes. Those are tested only when
    // no level was fetched or there is none.
    if (!isSkinned || !first.object) {
        Segment_Z local;
        node->GetLocal(segment, local);
        CollisionReport_Z report;
        primitives.Intersect(local, report, masks);
        hit = KeepNearerHit(result, report, node, this, data);
    }
    // The level has to stand before `hit`: in the other order, a hit on the object's own shapes
    // would skip the level, which may have a nearer one.
    return (first.object && first.object->GetCollisionLines(node, first.data, segment, result, masks)) || hit;
}

// A skinned object is tested only by its own shapes here, and its level isn't asked. For other
// objects both are tested, as with a segment.
bool Lod_Z::GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& capsule,
                                     ColLineResult_Z& result, ColMasks masks) {
    if (!masks.Includes(ColKind::Lod) || IsHidden(data)) return false;
    Capsule_Z local;
    node->GetLocal(capsule, local);
    if (!SphereVsCapsule(sphere, local)) return false;
    CollisionReport_Z report;
    primitives.Intersect(local, report, masks);
    const bool hit = KeepNearerHit(result, report, node, this, data);
    const Level first = HasFlag(ObjectFlag::Skinned) ? Level() : UseLevel(0, data);
    return (first.object && first.object->GetCollisionMovingSphere(node, first.data, capsule, result, masks)) || hit;
}

bool Lod_Z::GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, ColSphereResults& results,
                               ColMasks masks) {
    if (!masks.Includes(ColKind::Lod) || IsHidden(data)) return false;
    Sphere_Z local;
    node->GetLocal(around, local);
    if (!SphereVsSphere(local, sphere)) return false;
    const bool isSkinned = HasFlag(ObjectFlag::Skinned);
    const Level first = !isSkinned || masks.Includes(BoneKinds) ? UseLevel(0, data) : Level();
    bool hit = false;
    if (!isSkinned || !first.object) {
        // Counted right before the object's own shapes, so that only their contacts are converted.
        // The level converts the contacts that it adds; doing it twice would apply the node's
        // scale twice.
        const s32 before = results.GetSize();
        primitives.Intersects(local, results, masks);
        hit = UpdateLocalCollisionSphereSA(results, before, node);
    }
    return (first.object && first.object->GetCollisionSphere(node, first.data, around, results, masks)) || hit;
}

s32 Lod_Z::GetCollisionBoxes(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, DynArray_Z<BoxFlag_Z, 8>& out,
                             ColMasks masks) {
    // Only the object's own boxes are gathered, not those of its levels.
    return IsHidden(data) ? 0 : primitives.Gather(node, sphere, around, out, masks);
}

s32 Lod_Z::GetCollisionSpheres(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                               DynArray_Z<SphereFlag_Z, 8>& out, ColMasks masks) {
    return IsHidden(data) ? 0 : primitives.Gather(node, sphere, around, out, masks);
}

// Gives one hit at most, however large `capacity` is. The caller must set up results[0]
// beforehand, because a new hit is written only if it is nearer than the one there.
s32 Lod_Z::GetCollisions(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, const Vec3f&, f32,
                         ColLineResult_Z* results, s32 capacity, ColMasks masks) {
    if (!masks.Includes(PrimitiveFlag::Listed) || IsHidden(data) || capacity < 1) return 0;
    Sphere_Z local;
    node->GetLocal(around, local);
    CollisionReport_Z report;
    primitives.Intersect(local, report, masks);
    return KeepNearerHit(results[0], report, node, this, node->GetObjectDatas()) ? 1 : 0;
}
