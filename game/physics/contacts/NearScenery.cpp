/*
 * Asks the level for the nodes around a sphere and sorts their collision shapes into boxes,
 * spheres and triangles. The shapes themselves go into private arrays, while parallel lists of
 * candidates record the node of each shape and whether it belongs to a creature. Entry i of a list
 * belongs to entry i of its array, and the pointers that join them are filled in at the end.
 */
#include "NearScenery.h"
#include "Agent_Z.h"
#include "Flags_G.h"
#include "World_Z.h"

constexpr ColMasks BoxQuery = {ColKind::MeshBoxes | ColKind::LodBoxes | PrimitiveFlag::Solid, PrimitiveFlag::Liquid};
constexpr ColMasks SphereQuery = {ColKind::MeshSpheres | ColKind::LodSpheres | PrimitiveFlag::Solid,
                                  PrimitiveFlag::Liquid};

void NearScenery::GatherFrom(Node_Z& node, const Sphere_Z& around) {
    const Agent_Z* agent = AgentOf(&node);
    // A body meets other rigid bodies through its Neighbours. Listed here, they would be touched a
    // second time, as scenery.
    if (!node.HasFlag(NodeFlag::Collides) || (agent && agent->IsKind(AgentKind::PhysicObject))) return;
    Object_Z* object = node.UseObject();
    if (!object) return;
    ObjectDatas_Z* data = node.GetObjectDatas();
    // Relies on `count` being the number of shapes that the object has just appended. That keeps
    // the candidates in step with the found array.
    const auto list = [&](auto& candidates, s32 count) {
        while (count-- > 0) candidates.Add({nullptr, &node, agent && agent->IsKind(AgentKind::Creature)});
    };
    list(boxes, object->GetCollisionBoxes(&node, data, around, foundBoxes, BoxQuery));
    list(spheres, object->GetCollisionSpheres(&node, data, around, foundSpheres, SphereQuery));
    list(triangles,
         object->GetCollisionTriangles(&node, data, around, foundTriangles, SphereQuery.Without(PrimitiveFlag::Thin)));
}

template <class Shape, class Found>
static void PointTo(Candidates<Shape>& candidates, const DynArray_Z<Found, 8>& found, Shape Found::*shape) {
    // If the two lengths differ, the surplus is cut off, so that no candidate is left with a null
    // shape.
    candidates.SetSize(Min(candidates.GetSize(), found.GetSize()), true);
    for (s32 i = 0; i < candidates.GetSize(); ++i) candidates[i].shape = &(found[i].*shape);
}

bool NearScenery::Gather(const World_Z* level, const Sphere_Z& around) {
    boxes.Empty(), spheres.Empty(), triangles.Empty();
    foundBoxes.Empty(), foundSpheres.Empty(), foundTriangles.Empty();
    if (!level) return false;

    LocalZone_Z<> zone(NodeFlag::Collides, NodeFlag::Hidden);
    // The zone is a rectangle in x and z that ignores height. A centre at x 10, z 4 with radius 3
    // covers x 7 to 13 and z 1 to 7. GatherFrom then passes the sphere itself to each object.
    const Vec2f middle(around.Centre.x, around.Centre.z), reach(around.Radius, around.Radius);
    level->GetCollisionZone(zone, middle - reach, middle + reach);
    for (const SeadZoneData_Z& entry : zone)
        if (entry.node) GatherFrom(*entry.node, around);

    // Point to the shapes only now that the arrays no longer grow, because growing may move the shapes.
    PointTo(boxes, foundBoxes, &BoxFlag_Z::Box);
    PointTo(spheres, foundSpheres, &SphereFlag_Z::Sphere);
    PointTo(triangles, foundTriangles, &TriangleFlag_Z::Triangle);
    return !boxes.IsEmpty() || !spheres.IsEmpty() || !triangles.IsEmpty();
}
