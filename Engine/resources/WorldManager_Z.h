/// The loaded worlds.
#pragma once

#include "Memory_Z.h"

class World_Z;

class WorldManager_Z : public HeapObject_Z {
public:
    /// The world of that id (Node_Z::GetWorldId); null when there is none.
    World_Z* GetWorld(s32 id) const { return nullptr; }
    /// Every world marks what it holds.
    void MarkHandles() {}
    /// Every world takes in what has changed, before unmarked objects go.
    void Assume() {}
    // To build: worlds.
};
