/*
 * Steps the listed movers once per update and tells them which volumes they are in when they
 * enter, when the registry becomes active and after a reset. The list must not change while the
 * steps run, so additions and removals made then wait in `changes` until ObjectsGameClip_Z calls
 * UpdateBuffer. Each step computes a wanted position, resolves collision, and then updates the
 * mover and its node.
 */
#include "ObjectsGame_Z.h"
#include "ObjectMove_Z.h"
#include "World_Z.h"

// ---- Who moves -----------------------------------------------------------------------------------------------------

void ObjectsGame_Z::AddGameObject(const ObjectMove_ZHdl& handle) {
    if (updating) {
        changes.Add({handle, true});
        return;
    }
    ObjectMove_Z* mover = handle.Get();
    if (!mover || movers.Contains(handle) >= 0) return;
    if (IsActive()) FindVolumes(*mover);
    // A mover that steps itself has had its volumes looked up by now, but never enters the list.
    if (mover->HasFlag(MoverFlag::StepsItself)) return;
    s32 index = 0;
    // The new mover goes behind those of its own group. With groups 5, 3, 3, 1, another 3 lands at
    // index 3; as the steps run from the back, it moves after the 1 and before the older 3s.
    for (; index < movers.GetSize(); ++index)
        if (const ObjectMove_Z* other = movers[index].Get(); other && other->GetGroup() < mover->GetGroup()) break;
    movers.Insert(index, handle);
}

void ObjectsGame_Z::RemoveGameObject(const ObjectMove_ZHdl& handle) {
    if (updating) {
        changes.Add({handle, false});
        return;
    }
    const s32 index = movers.Contains(handle);
    if (index < 0) return;
    movers.Remove(index);
    if (ObjectMove_Z* mover = handle.Get()) mover->Deactivate();
}

void ObjectsGame_Z::AddGamePlayerObject(const ObjectMove_ZHdl& handle) {
    AddGameObject(handle);
    // The flag is set at once, even if the entry itself has to wait for UpdateBuffer.
    if (ObjectMove_Z* mover = handle.Get()) mover->EnableFlag(MoverFlag::Player);
}

void ObjectsGame_Z::UpdateBuffer() {
    // The requests are replayed in order, so a mover that was added and then removed ends up
    // outside the list.
    for (const Change& change : std::exchange(changes, {})) {
        if (change.comes)
            AddGameObject(change.mover);
        else
            RemoveGameObject(change.mover);
    }
}

void ObjectsGameClip_Z::Update(f32 dt) {
    if (ObjectsGame_Z* objects = registry.Get()) objects->UpdateBuffer();
}

// ---- Their steps ---------------------------------------------------------------------------------------------------

void ObjectsGame_Z::Update(f32 dt) {
    updating = true;
    UpdateObject(dt);
    updating = false;
}

void ObjectsGame_Z::UpdateObject(f32 dt) {
    const World_Z* world = GetWorld();
    if (!world) return;
    WorldZone_Z zone(*world);
    // The list can't shrink under this index, because removals are put off while `updating` is
    // set.
    for (s32 i = movers.GetSize() - 1; i >= 0; --i) {
        ObjectMove_Z* mover = movers[i].Get();
        if (!mover || !mover->IsActive()) continue;
        const Vec3f previous = mover->GetPos();
        Vec3f wanted, facing;
        mover->ComputeNewPos(previous, wanted, facing, dt);
        Vec3f faced = wanted + facing;
        zone.Flush(); // its queries fill it
        mover->UpdateCollision(zone, previous, wanted, faced, facing, dt);
        mover->Update(zone, previous, wanted, faced, dt);
        if (Node_Z* node = mover->GetNode().Get()) node->Update();
    }
}

// ---- Its life ------------------------------------------------------------------------------------------------------

void ObjectsGame_Z::FindVolumes(ObjectMove_Z& mover) const {
    const World_Z* world = GetWorld();
    if (world && mover.HasFlag(MoverFlag::Volumes)) mover.UpdateCollisionVolume(*world, true);
}

void ObjectsGame_Z::ActionOnActivate() {
    ObjectGame_Z::ActionOnActivate();
    for (s32 i = 0; i < movers.GetSize(); ++i)
        if (ObjectMove_Z* mover = movers[i].Get()) FindVolumes(*mover);
}

void ObjectsGame_Z::ActionOnDeactivate() {
    ObjectGame_Z::ActionOnDeactivate();
    for (s32 i = 0; i < movers.GetSize(); ++i)
        if (ObjectMove_Z* mover = movers[i].Get()) mover->Deactivate();
}

void ObjectsGame_Z::Reset() {
    for (s32 i = 0; i < movers.GetSize(); ++i) {
        ObjectMove_Z* mover = movers[i].Get();
        if (!mover) continue;
        mover->Reset();
        if (IsActive()) FindVolumes(*mover);
    }
}
