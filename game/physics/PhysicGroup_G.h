/// Bodies that may touch each other form a group, which steps and sleeps as one. In every frame, each body that is
/// awake is put into a group again, so groups split and merge as their bodies move.
#pragma once

#include "MemList.h"
#include "Sphere_Z.h"

class PhysicObj_G;

class PWorldGroup {
public:
    using Relocatable_Z = void;
    struct Member {
        PhysicObj_G* body;
        Sphere_Z reach; ///< a sphere around the body and its margin, as of the body's last AddObj
    };

    /// Whether the `reach` of a member touches the sphere.
    bool Touches(const Sphere_Z& sphere) const;
    void UpdateBounding();

    MemList<Member> Members;
    Sphere_Z Bound = {VEC3F_NULL, 0}; ///< around the `reach` of all members
    bool NeedsBound = false;
    bool Changed = false; ///< a body has joined or left the group in this frame
    bool Asleep = false;
};

/// All groups of a world.
class PhysicGroup_G : public MemList<PWorldGroup> {
public:
    // ---- Called in each frame, in this order
    /// Marks all groups as unchanged.
    void FlushInits();
    /// Takes the body out of its group, if it is in one.
    void RemoveObj(PhysicObj_G& body);
    void UpdateBounding();
    void AddObj(PhysicObj_G& body);
    /// Removes the empty groups.
    void FlushGroups();
    void MergeGroups();

private:
    s32 FindGroupFor(const Sphere_Z& reach);
    void Join(s32 index, const PWorldGroup::Member& member);
    bool AbsorbNeighbours(s32 index);
};
