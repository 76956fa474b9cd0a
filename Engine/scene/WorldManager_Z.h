/// The loaded worlds. A world's place here is its id, which all its nodes carry; it never changes.
#pragma once

#include "HoleArray_Z.h"
#include "World_Z.h"

class WorldManager_Z : public HeapObject_Z {
public:
    /// Enters a world, marks its nodes with its id and tells the game. Answers the id, -1 when the heap is full.
    s32 AddWorld(const World_ZHdl& world);
    /// `collect`: what only this world kept alive goes at once.
    void RemoveWorld(const World_ZHdl& world, bool collect);

    /// The world of that id (Node_Z::GetWorldId); null when there is none.
    World_Z* GetWorld(s32 id) const { return GetWorldHdl(id).Get(); }
    World_ZHdl GetWorldHdl(s32 id) const { return worlds.IsUsed(id) ? worlds[id] : World_ZHdl(); }
    /// The lowest id of a world with that name, or -1.
    s32 GetWorldByName(const Name_Z& name) const;
    /// False when the node has no animation in its world.
    bool StartAnimationOnNode(const Node_ZHdl& node);

    void MarkHandles();
    /// Before the collection spread over frames deletes: nothing is to settle.
    void Assume() {}

private:
    HoleArray_Z<World_ZHdl, 8> worlds;
};
