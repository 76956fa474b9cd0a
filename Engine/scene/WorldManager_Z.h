/// The loaded worlds. Each has an id, which is also stored in all its nodes and never changes.
#pragma once

#include "HoleArray_Z.h"
#include "World_Z.h"

class WorldManager_Z : public HeapObject_Z {
public:
    /// Adds a world, gives its nodes its id and calls ABC_ScriptManager::WorldAdded. Answers the id, or -1 when the
    /// heap is full.
    s32 AddWorld(const World_ZHdl& world);
    /// `collect`: also deletes at once all objects that nothing keeps alive any more.
    void RemoveWorld(const World_ZHdl& world, bool collect);

    /// The world with this id (Node_Z::GetWorldId); null when there is none.
    World_Z* GetWorld(s32 id) const { return GetWorldHdl(id).Get(); }
    World_ZHdl GetWorldHdl(s32 id) const { return worlds.IsUsed(id) ? worlds[id] : World_ZHdl(); }
    /// The lowest id of a world with that name, or -1.
    s32 GetWorldByName(const Name_Z& name) const;
    /// False when the node has no animation in its world.
    bool StartAnimationOnNode(const Node_ZHdl& node);

    void MarkHandles();
    /// Does nothing. The garbage collector calls this before it deletes objects, if it works over several frames.
    void Assume() {}

private:
    HoleArray_Z<World_ZHdl, 8> worlds;
};
