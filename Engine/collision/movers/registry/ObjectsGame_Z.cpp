/*
 * Keeps a game's lists of movers, animations, particles and nodes, and steps the movers in Update.
 * A mover that is added or removed during Update goes into `changes`, and UpdateBuffer later
 * replays these requests through the same two methods. UpdateObject hands the active movers to
 * Step one at a time; Step computes the wanted move, resolves collisions against a zone shared by
 * the whole pass, and places the mover. Activation, deactivation and reset run through the lists
 * with ForEach.
 */
#include "ObjectsGame_Z.h"
#include "Log_Z.h"
#include "PlayAnim_Z.h"
#include "PlayParticles_Z.h"
#include "World_Z.h"

// ---- The lists

template <class List, class Handle>
static void AddOnce(List& list, const Handle& handle) {
    if (handle.IsValid() && list.Contains(handle) < 0) list.Add(handle);
}

/// Removes a handle from the list, and answers its object. Null when the handle wasn't in the list, or when the object
/// no longer exists.
template <class List, class T>
static T* RemoveFrom(List& list, const Handle_Z<T>& handle) {
    const s32 index = list.Contains(handle);
    if (index < 0) return nullptr;
    list.Remove(index);
    return handle.Get();
}

/// Calls `act` for everything on the list that still exists. Uses an index, since `act` may change the list.
template <class List, class Act>
static void ForEach(const List& list, Act act) {
    for (s32 i = 0; i < list.GetSize(); ++i)
        if (auto* entered = list[i].Get()) act(*entered);
}

s32 ObjectsGame_Z::FindGameObject(const ObjectMove_ZHdl& mover) const {
    for (s32 i = 0; i < movers.GetSize(); ++i)
        if (movers[i].mover == mover) return i;
    return -1;
}

void ObjectsGame_Z::AddGameObject(const ObjectMove_ZHdl& handle) {
    // Step keeps a reference to an entry of `movers` while the mover's own code runs. An insertion
    // at that moment could shift or reallocate the entries, so the request waits.
    if (busy) {
        changes.Add({handle, true});
        return;
    }
    ObjectMove_Z* mover = handle.Get();
    if (!mover || FindGameObject(handle) >= 0) return;
    // Done before the StepsItself test, so that a mover that steps itself gets its volumes too,
    // although it never enters the list.
    if (IsActive()) FindVolumes(*mover);
    if (mover->HasFlag(MoverFlag::StepsItself)) return;
    s32 index = 0;
    // Stops at the first entry of a lower group. With groups 5, 5, 3, a new mover of group 5 goes
    // to index 2, and since the pass runs backwards, the order of steps is 3, the new 5, then the
    // older ones.
    for (; index < movers.GetSize(); ++index)
        if (const ObjectMove_Z* other = movers[index].Get(); other && other->GetGroup() < mover->GetGroup()) break;
    movers.Insert(index, {handle});
}

void ObjectsGame_Z::RemoveGameObject(const ObjectMove_ZHdl& handle) {
    if (busy) {
        changes.Add({handle, false});
        return;
    }
    const s32 index = FindGameObject(handle);
    if (index < 0) return;
    movers.Remove(index);
    if (ObjectMove_Z* mover = handle.Get()) mover->Deactivate();
}

void ObjectsGame_Z::AddGamePlayerObject(const ObjectMove_ZHdl& handle) {
    AddGameObject(handle);
    // The flag is on the mover, not on its entry, so it can be set at once even if the addition
    // has to wait.
    if (ObjectMove_Z* mover = handle.Get()) mover->EnableFlag(MoverFlag::Player);
}

void ObjectsGame_Z::UpdateBuffer() {
    // Replayed in the order of the requests, so the last one for a mover decides. Call this only
    // while `busy` is false: otherwise each request would just be queued again, in the list that
    // the exchange has emptied.
    for (const Change& change : std::exchange(changes, {})) {
        if (change.comes)
            AddGameObject(change.mover);
        else
            RemoveGameObject(change.mover);
    }
}

void ObjectsGame_Z::AddGameNode(const Node_ZHdl& node) { AddOnce(nodes, node); }
void ObjectsGame_Z::RemoveGameNode(const Node_ZHdl& node) { RemoveFrom(nodes, node); }

void ObjectsGame_Z::AddGamePlayAnim(const PlayAnim_ZHdl& player) { AddOnce(animations, player); }
void ObjectsGame_Z::RemoveGamePlayAnim(const PlayAnim_ZHdl& player) {
    if (PlayAnim_Z* removed = RemoveFrom(animations, player)) removed->Deactivate();
}

void ObjectsGame_Z::AddGamePlayParticles(const PlayParticles_ZHdl& player) { AddOnce(particles, player); }
void ObjectsGame_Z::RemoveGamePlayParticles(const PlayParticles_ZHdl& player) {
    if (PlayParticles_Z* removed = RemoveFrom(particles, player)) removed->Deactivate();
}

// ---- Their steps

void ObjectsGame_Z::Update(f32 dt) {
    // Covers both passes, but holds back only changes to the movers. The other lists change at
    // once.
    busy = true;
    UpdateObject(dt);
    UpdateSkelCollision();
    busy = false;
}

void ObjectsGame_Z::UpdateObject(f32 dt) {
    World_Z* world = GetWorld();
    if (!world) return;
    WorldZone_Z zone(*world);
    // The active check comes right before each step, so a mover that an earlier one has
    // deactivated in this pass is skipped.
    for (s32 i = movers.GetSize() - 1; i >= 0; --i)
        if (const ObjectMove_Z* mover = movers[i].Get(); mover && mover->IsActive()) Step(movers[i], *world, zone, dt);
}

// One test for three components: a NaN or an infinity in any of them carries over to the sum of
// squares. A vector so long that its square overflows fails as well.
static bool IsPlace(const Vec3f& v) { return std::isfinite(v.GetNorm2()); }

void ObjectsGame_Z::Step(Entry& entry, World_Z& world, SeadZone_Z& zone, f32 dt) {
    ObjectMove_Z& mover = *entry.Get();
    MoveStep_Z step{.previous = mover.GetPos()};
    mover.ComputeNewPos(step, mover.HasFlag(MoverFlag::TimeStands) ? 0 : dt);
    // The sum also serves the check below, since it isn't finite if either part isn't.
    step.faced = step.wanted + step.facing;
    const bool lost = !IsPlace(step.previous) || !IsPlace(step.faced);
    // Compared with the state of the previous step, so the log gets one line when the mover
    // becomes lost, not one per frame. A mover that recovers and is lost again is logged again.
    if (lost && !entry.lost) {
        const Node_Z* node = mover.GetNode().Get();
        LogLine("Node %s stands still: its place or its speed is not a number", node ? node->GetDebugName() : "0");
    }
    entry.lost = lost;
    // Leaves before DisableCollision. From there on, no path may return early, or RestoreCollision
    // would be left out.
    if (lost) return;

    // For a mover with a flag of MoverFlag::NeedsZone, list everything nearby now. For the others, each query fills the
    // zone when it needs to.
    mover.DisableCollision(dt);
    // The zone still holds what was gathered for the previous mover.
    zone.Flush();
    if (mover.HasFlag(MoverFlag::NeedsZone)) {
        // A margin of 1 around the move, in x and z only. A move from (3, 10) to (5, 8) lists the
        // area from (2, 7) to (6, 11).
        constexpr Vec2f Around(1, 1);
        const Vec2f from(step.previous.x, step.previous.z), to(step.wanted.x, step.wanted.z);
        world.GetCollisionZone(zone, Min(from, to) - Around, Max(from, to) + Around);
    }
    mover.BeforeUpdateCollision(zone, step.previous);
    mover.UpdateCollision(zone, step, dt);
    mover.Place(step, dt);
    if (Node_Z* node = mover.GetNode().Get()) node->Update();
    mover.UpdateShadow(zone, step.ground, dt);
    mover.RestoreCollision(zone);
}

// ---- Lifecycle

void ObjectsGame_Z::FindVolumes(ObjectMove_Z& mover) const {
    const World_Z* world = GetWorld();
    if (world && mover.HasFlag(MoverFlag::Volumes)) mover.UpdateCollisionVolume(*world);
}

void ObjectsGame_Z::ActionOnActivate() {
    ObjectGame_Z::ActionOnActivate();
    // Makes up for the lookup that AddGameObject leaves out while the registry is inactive.
    ForEach(movers, [this](ObjectMove_Z& mover) { FindVolumes(mover); });
}

void ObjectsGame_Z::ActionOnDeactivate() {
    ObjectGame_Z::ActionOnDeactivate();
    const auto stop = [](Manipulator_Z& running) { running.Deactivate(); };
    ForEach(movers, stop);
    ForEach(particles, stop);
    ForEach(animations, stop);
}

void ObjectsGame_Z::Reset() {
    const auto reset = [](Manipulator_Z& player) { player.Reset(); };
    ForEach(particles, reset);
    ForEach(animations, reset);
    ForEach(movers, [this](ObjectMove_Z& mover) {
        // Reset goes first, so that the volumes are looked up for the state it leaves behind.
        mover.Reset();
        if (IsActive()) FindVolumes(mover);
    });
}
