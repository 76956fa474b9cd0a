/*
 * Sorts bodies into groups whose reach spheres overlap. Group and body refer to each other: the
 * member list holds the body and its reach, while the body holds GroupIndex and IndexInGroup,
 * where 0 means no group. RemoveObj only marks a group's Bound as outdated, so one later
 * UpdateBounding serves many removals. AddObj joins just the first group it finds, and MergeGroups
 * then unites groups that a new member has bridged.
 */
#include "PhysicGroup_G.h"
#include "PhysicObj_G.h"

bool PWorldGroup::Touches(const Sphere_Z& sphere) const {
    if (!SphereVsSphere(Bound, sphere)) return false;
    for (const Member& member : Members)
        if (SphereVsSphere(member.reach, sphere)) return true;
    return false;
}

void PWorldGroup::UpdateBounding() {
    // An empty group keeps its old Bound, which is harmless because Join overwrites it with the
    // first member's reach.
    if (Members.IsEmpty()) return;
    Bound = Members[Members.GetFirst()].reach;
    for (const Member& member : Members) Bound += member.reach;
}

void PhysicGroup_G::FlushInits() {
    for (PWorldGroup& group : *this) group.NeedsBound = group.Changed = false;
}

void PhysicGroup_G::RemoveObj(PhysicObj_G& body) {
    if (!body.GroupIndex) return;
    PWorldGroup& group = (*this)[body.GroupIndex];
    group.Members.Remove(body.IndexInGroup);
    group.NeedsBound = group.Changed = true;
    body.GroupIndex = body.IndexInGroup = 0;
}

void PhysicGroup_G::UpdateBounding() {
    for (PWorldGroup& group : *this)
        if (group.NeedsBound) group.UpdateBounding();
}

/// Finds the first group that `reach` touches. If there is none, takes an empty group, or adds one. 0 when there is no
/// room.
s32 PhysicGroup_G::FindGroupFor(const Sphere_Z& reach) {
    s32 empty = 0;
    for (s32 i = GetFirst(); i; i = GetNext(i)) {
        // An empty group is only remembered, as a later group may still touch `reach`.
        if ((*this)[i].Members.IsEmpty())
            empty = i;
        else if ((*this)[i].Touches(reach))
            return i;
    }
    return empty ? empty : Add();
}

void PhysicGroup_G::Join(s32 index, const PWorldGroup::Member& member) {
    PWorldGroup& group = (*this)[index];
    group.Bound = group.Members.IsEmpty() ? member.reach : group.Bound + member.reach;
    member.body->IndexInGroup = group.Members.Add(member);
    // If the list had no room, IndexInGroup is 0. GroupIndex must then be 0 too, or RemoveObj
    // would act on a member that doesn't exist.
    member.body->GroupIndex = member.body->IndexInGroup ? index : 0;
}

void PhysicGroup_G::AddObj(PhysicObj_G& body) {
    const Sphere_Z reach = body.GetMarginSphere();
    const s32 index = FindGroupFor(reach);
    if (!index) return;
    Join(index, {&body, reach});
    (*this)[index].Changed = true;
    (*this)[index].Asleep = false;
}

void PhysicGroup_G::FlushGroups() {
    for (s32 i = GetFirst(), next; i; i = next) {
        // Read before Remove(i), because the search for the next group starts from the entry that
        // is removed.
        next = GetNext(i);
        if ((*this)[i].Members.IsEmpty()) Remove(i);
    }
}

static bool Touch(const PWorldGroup& a, const PWorldGroup& b) {
    if (!SphereVsSphere(a.Bound, b.Bound)) return false;
    for (const PWorldGroup::Member& member : b.Members)
        if (a.Touches(member.reach)) return true;
    return false;
}

/// Moves the bodies of all groups that touch this one into it. False when no group touches it.
bool PhysicGroup_G::AbsorbNeighbours(s32 index) {
    bool grown = false;
    for (s32 i = GetFirst(); i; i = GetNext(i)) {
        PWorldGroup& other = (*this)[i];
        if (i == index || !Touch((*this)[index], other)) continue;
        for (const PWorldGroup::Member& member : other.Members) Join(index, member);
        // Join has already pointed these bodies to their new group, so the list is simply emptied.
        // The empty group stays until the next FlushGroups, and Touch finds no members in it.
        other.Members.Empty();
        (*this)[index].Asleep &= other.Asleep;
        grown = true;
    }
    return grown;
}

void PhysicGroup_G::MergeGroups() {
    // Repeats because each absorbed group can bring new ones within reach. If A touches only B, B
    // touches C, and C comes before B in the list, the first pass skips C and takes B, and the
    // second takes C.
    for (s32 i = GetFirst(); i; i = GetNext(i))
        for (bool grows = (*this)[i].Changed && !(*this)[i].Members.IsEmpty(); grows;) grows = AbsorbNeighbours(i);
}
