/// Moves the bodies of one group through a frame. It keeps its storage for the next group, so that a step rarely
/// allocates memory.
#pragma once

#include "Contact_G.h"
#include "NearScenery.h"
#include "SphereGrid.h"
#include <span>

class PWorldGroup;
class PhysicWorld_G;

class GroupStep {
public:
    /// Puts the group to sleep, or moves it in sub-steps.
    void UpdateGroup(const PhysicWorld_G& world, PWorldGroup& group, f32 dt);
    /// Call once a frame. Frees the storage for contacts that hasn't been used for a second.
    void UpdatePenetrationList(f32 dt);

private:
    struct ContactBlock {
        using Relocatable_Z = void;
        DynArray_Z<Contact_G> contacts;
        f32 age = 0;
    };

    std::span<Contact_G> GetContactBlock(s32 index);
    void StabilizeHeight(const PhysicWorld_G& world, const Sphere_Z& bound);
    bool FallAsleep(PWorldGroup& group, f32 dt);
    /// Finds what the bodies may touch in this step. False when there is nothing to touch.
    bool InitObjectInfo(const PhysicWorld_G& world, const Sphere_Z& bound);
    void FindNeighbours();
    void UpdateInteractionInfo(bool mirrored);
    void SolveLinks();
    void SubStep(f32 h);

    DynPtrArray_Z<PhysicObj_G*> bodies; ///< the bodies of the group that is being moved
    DynArray_Z<Sphere_Z> reaches;       ///< spheres around the bodies' shapes, for `grid`
    SphereGrid grid;
    NearScenery scenery;
    DynArray_Z<ContactBlock> contactBlocks; ///< storage for contacts: a block for each body, reused by the next group
};
