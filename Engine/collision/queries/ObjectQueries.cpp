/*
 * Carries what a query found from the node's space to world space, and decides which triangles a
 * rigid body gets. A line query passes one result from object to object, and KeepNearerHit
 * replaces it only with a nearer hit. A sphere query collects contacts and converts them in place,
 * so a contact must go through the conversion just once.
 */
#include "ObjectQueries.h"
#include "Globals_Z.h"
#include "Node_Z.h"

static Vec3f GetWorldNormal(const Node_Z* node, const Vec3f& local) {
    Vec3f normal = node->GetWorldRotationMatrix() * local;
    // Saves the square root when the length is already close to 1. A length of 1.001 has the
    // square 1.002, which is off by 0.002 and gets corrected.
    if (Abs(1 - normal.GetNorm2()) > 0.0001f) normal.Normalize();
    return normal;
}

bool KeepNearerHit(ColLineResult_Z& result, const CollisionReport_Z& report, Node_Z* node, Object_Z* object,
                   ObjectDatas_Z* data) {
    // Nodes differ in scale, so distances are compared in world units: 3 at a scale of 2 competes
    // as 6.
    return KeepNearerHit(result, report, report.Dist * node->GetWorldScale(), node, object, data);
}

bool KeepNearerHit(ColLineResult_Z& result, const CollisionReport_Z& report, f32 distance, Node_Z* node,
                   Object_Z* object, ObjectDatas_Z* data) {
    if (!report.HasHit() || !result.IsNearer(distance)) return false;
    result = {.Point = node->GetWorldMatrix() * report.Point,
              .Normal = Vec4f(GetWorldNormal(node, Vec3f(report.Normal))),
              .Dist = distance,
              .U = 0,
              .V = 0,
              .Index = report.Index,
              .Flags = report.Flags,
              .Node = node,
              .Object = object,
              .ObjectData = data,
              .SubNode = report.SubNode,
              .Hit = true};
    return true;
}

void UpdateLocalCollisionSphere(ColSphereResult_Z* first, s32 count, Node_Z* node) {
    for (ColSphereResult_Z* contact = first; contact < first + count; ++contact) {
        contact->Dist *= node->GetWorldScale();
        contact->Normal = GetWorldNormal(node, contact->Normal);
        contact->Point = node->GetWorldMatrix() * contact->Point;
        // The node also marks a contact as converted: UpdateLocalCollisionSphereSA recognises a
        // new last entry by its missing node.
        contact->Node = node;
    }
}

bool UpdateLocalCollisionSphereSA(ColSphereResults& contacts, s32 before, Node_Z* node) {
    // In an array that was full before, a new contact has replaced the last entry.
    if (contacts.IsFull() && before == contacts.GetSize() && !contacts[before - 1].Node) --before;
    UpdateLocalCollisionSphere(contacts.begin() + before, contacts.GetSize() - before, node);
    return contacts.GetSize() > before;
}

void GatherTriangle(const CollisionFastTriangle_Z& triangle, u32 flags, const Sphere_Z& sphere,
                    DynArray_Z<TriangleFlag_Z, 8>& out) {
    const f32 height = triangle.GetPlaneDistance(sphere.Centre), reach = triangle.Radius + sphere.Radius;
    // A sphere wholly in front of the plane is dropped in any case, one wholly behind it only
    // while TriangleCollision is on.
    if (height >= sphere.Radius || (gData.TriangleCollision && height <= -sphere.Radius)) return;
    if (triangle.Degenerate || (sphere.Centre - triangle.Centre).GetNorm2() > reach * reach) return;
    PENETRATION unused{};
    if (CompSphereVsFastTriPen(sphere, triangle, unused, true, height)) out.Add({triangle, flags});
}
