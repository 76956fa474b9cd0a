/// The shapes of the level near one group of bodies. GroupStep gathers them before it moves the group.
#pragma once

#include "ObjectQueries.h"

class World_Z;

/// A shape that a body may touch in this step. Valid until the next Gather.
template <class Shape>
struct Candidate {
    const Shape* shape;
    const Node_Z* node;
    bool ofCreature;
};
template <class Shape>
using Candidates = DynArray_Z<Candidate<Shape>, 16>;

class NearScenery {
public:
    /// Finds the shapes near the sphere, except those of rigid bodies. False when there are none.
    bool Gather(const World_Z* level, const Sphere_Z& around);

    Candidates<FastBox_Z> boxes;
    Candidates<Sphere_Z> spheres;
    Candidates<CollisionFastTriangle_Z> triangles;

private:
    void GatherFrom(Node_Z& node, const Sphere_Z& around);

    DynArray_Z<BoxFlag_Z, 8> foundBoxes;
    DynArray_Z<SphereFlag_Z, 8> foundSpheres;
    DynArray_Z<TriangleFlag_Z, 8> foundTriangles;
};
