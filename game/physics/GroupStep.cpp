/*
 * Moves one group of physics bodies through a frame. UpdateGroup lends the bodies storage for
 * contacts, settles new ones on the ground and lets a resting group sleep; otherwise it splits the
 * frame into substeps. Scenery and force fields are gathered once before the substeps, but
 * neighbours and contacts are found anew in each of them. The list of bodies, the scenery and the
 * contact storage are reused from group to group, so they describe only the group being updated.
 */
#include "GroupStep.h"
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"
#include <algorithm>

void GroupStep::UpdateGroup(const PhysicWorld_G& world, PWorldGroup& group, f32 dt) {
    constexpr f32 NoTime = 0.0001f;
    bodies.Empty();
    for (const PWorldGroup::Member& member : group.Members) bodies.Add(member.body);
    if (bodies.IsEmpty()) return;
    // Storage goes by the body's position in the group, so the next group to be updated takes over
    // the same blocks.
    for (s32 i = 0; i < bodies.GetSize(); ++i) bodies[i]->ContactBuffer = GetContactBlock(i);
    StabilizeHeight(world, group.Bound);
    if (FallAsleep(group, dt)) return;

    for (PhysicObj_G* body : bodies) {
        body->WakeMe();
        body->InitUpdateDT(dt);
    }
    const bool contacts = InitObjectInfo(world, group.Bound);
    f32 step = dt;
    for (PhysicObj_G* body : bodies) step = Min(step, body->GetTimeStep(contacts, dt));
    // The smallest step that a body asks for holds for all. With a dt of 0.035 and a step of 0.01
    // the substeps are 0.01, 0.01, 0.01 and 0.005; a remainder of NoTime or less is dropped.
    // GetTimeStep must answer more than 0, or the loop would never end.
    for (f32 left = dt; left > NoTime; left -= step) SubStep(Min(step, left));
    for (PhysicObj_G* body : bodies) {
        body->TimeStep = step;
        body->ExitIntegrator(dt);
    }
}

/// The storage for the contacts of one body; empty when the heap is full.
std::span<Contact_G> GroupStep::GetContactBlock(s32 index) {
    // Blocks are asked for in rising order from 0, so at most one is missing, and the new one must
    // get exactly this index.
    if (index >= contactBlocks.GetSize() && contactBlocks.Add() != index) return {};
    ContactBlock& block = contactBlocks[index];
    block.age = 0;
    block.contacts.SetSize(MaxContacts);
    return block.contacts;
}

void GroupStep::UpdatePenetrationList(f32 dt) {
    constexpr f32 KeptFor = 1; // seconds for which unused storage is kept
    // GetContactBlock sets the age back to 0, so only blocks that no group has used for over a
    // second are emptied. The block itself stays in the list, and its next use allocates the
    // contacts again.
    for (ContactBlock& block : contactBlocks)
        if ((block.age += dt) > KeptFor) block.contacts.Flush();
}

/// If the group has new bodies, lowers the whole group a little, onto what is below it, as soon as that part of the
/// level is loaded.
void GroupStep::StabilizeHeight(const PhysicWorld_G& world, const Sphere_Z& bound) {
    constexpr s32 Rounds = 5;
    constexpr f32 Drop = 0.01f;
    if (std::ranges::all_of(bodies, [](const PhysicObj_G* body) { return body->HeightStabilized; })) return;
    // Until the ground is there, HeightStabilized stays false and the attempt is repeated at the
    // next update.
    if (!std::ranges::all_of(bodies, &PhysicObj_G::TestStreamGroundUnderFeed)) return;
    for (s32 round = 0; round < Rounds; ++round) {
        for (PhysicObj_G* body : bodies) body->State.Pos.y -= Drop;
        // The bodies have just been moved down, so their shapes, candidates and contacts must be
        // worked out again in each round.
        InitObjectInfo(world, bound);
        UpdateInteractionInfo(true);
        for (PhysicObj_G* body : bodies) body->StabilizeHeight();
    }
    for (PhysicObj_G* body : bodies) {
        body->HeightStabilized = true;
        body->UpdateEngineWorldPos();
        body->AfterHeightStabilized();
    }
}

bool GroupStep::FallAsleep(PWorldGroup& group, f32 dt) {
    // Stops at the first body that isn't ready to sleep; those after it aren't asked in this
    // frame.
    if (!std::ranges::all_of(bodies, [dt](PhysicObj_G* body) { return body->IsSleeping(dt); })) return false;
    for (PhysicObj_G* body : bodies) body->SleepMe();
    // If one of the bodies must be checked in every frame, the group isn't marked as asleep.
    const auto isWatched = [](const PhysicObj_G* body) {
        return body->NeverSleep || body->AlwaysInView || body->ReachesWater();
    };
    if (std::ranges::none_of(bodies, isWatched)) group.Asleep = true;
    return true;
}

// Needs at least one body, which UpdateGroup makes sure of. The answer tells whether there is
// anything to touch: a single body with no scenery around it gives false.
bool GroupStep::InitObjectInfo(const PhysicWorld_G& world, const Sphere_Z& bound) {
    const bool hasScenery = scenery.Gather(bodies[0]->GetWorld(), bound);
    const bool inField = world.DoesTouchForceField(bound);
    for (PhysicObj_G* body : bodies) {
        body->UpdateMarginShapes();
        body->ChooseCandidates(scenery);
        // Emptied even outside all fields, so that a body doesn't keep a field it has left.
        body->FieldList.Empty();
        if (inField) world.GetForceFieldList({body->State.Pos, body->BoundSphere.Radius}, body->FieldList);
    }
    return hasScenery || bodies.GetSize() > 1;
}

void GroupStep::FindNeighbours() {
    reaches.Empty();
    for (PhysicObj_G* body : bodies) {
        body->Neighbours.Empty();
        // Entry i must belong to body i, since the grid answers with indices. The sphere lies
        // around State.Pos, so the offset of the body's centre is added: radius 1 and offset 0.5
        // give a reach of 1.5.
        reaches.Add({body->State.Pos, body->Radius + body->BoundCenter.GetNorm()});
    }
    grid.ForEachOverlap(reaches, [this](s32 i, s32 j) { bodies[i]->Neighbours.Add(bodies[j]); });
}

void GroupStep::UpdateInteractionInfo(bool mirrored) {
    for (PhysicObj_G* body : bodies) {
        body->UpdateWorldInertia();
        body->LocalizeDynDur();
        body->ContactCount = 0;
    }
    FindNeighbours();
    // A separate loop, so that all bodies have their old contacts cleared and their neighbours
    // listed before the first search.
    for (PhysicObj_G* body : bodies) body->FindContacts(mirrored);
}

void GroupStep::SolveLinks() {
    constexpr s32 Passes = 20;
    const auto isLinked = [](const PhysicObj_G* body) { return !body->Links.IsEmpty(); };
    if (std::ranges::none_of(bodies, isLinked)) return;
    // Correcting one link can disturb the next one in a chain, so the passes are repeated to let
    // the corrections spread. The speed is limited after each body's turn, so that it can't build
    // up over the passes.
    for (s32 pass = 0; pass < Passes; ++pass)
        for (PhysicObj_G* body : bodies) {
            if (!isLinked(body)) continue;
            body->ComputeLinkImpacts();
            body->LimitSpeed();
        }
}

// Each stage finishes for all bodies before the next begins, so bodies that act on each other are
// at the same stage. The impacts must stay between the two halves of the integration.
void GroupStep::SubStep(f32 h) {
    UpdateInteractionInfo(false);
    SolveLinks();
    for (PhysicObj_G* body : bodies) body->LimitSpeed();
    for (PhysicObj_G* body : bodies) body->ComputeIntegratorAccel();
    for (PhysicObj_G* body : bodies) body->Integration1a(h);
    for (PhysicObj_G* body : bodies) body->ComputeImpacts();
    for (PhysicObj_G* body : bodies) body->Integration1b(h);
}
