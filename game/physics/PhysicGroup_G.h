/// Bodies that may touch each other form a group, which steps and sleeps as one. A body that is awake is placed anew in
/// every frame, so groups part and join as their bodies move.
#pragma once

#include "MemList.h"
#include "Sphere_Z.h"

class PhysicObj_G;

class PWorldGroup {
public:
    using Relocatable_Z = void;
    struct Member {
        PhysicObj_G* body;
        Sphere_Z reach; ///< the body with its margin, as it was placed
    };

    /// Whether a member reaches into the sphere.
    bool Touches(const Sphere_Z& sphere) const;
    void UpdateBounding();

    MemList<Member> Members;
    Sphere_Z Bound = {VEC3F_NULL, 0}; ///< around all that they reach
    bool NeedsBound = false;
    bool Changed = false; ///< somebody came or went in this frame
    bool Asleep = false;
};

/// All groups of a world.
class PhysicGroup_G : public MemList<PWorldGroup> {
public:
    // In a frame, in this order.
    void FlushInits();
    /// Nothing happens to a body that is in no group.
    void RemoveObj(PhysicObj_G& body);
    void UpdateBounding();
    void AddObj(PhysicObj_G& body);
    /// Removes the empty ones.
    void FlushGroups();
    void MergeGroups();

private:
    s32 FindGroupFor(const Sphere_Z& reach);
    void Join(s32 index, const PWorldGroup::Member& member);
    bool AbsorbNeighbours(s32 index);
};
