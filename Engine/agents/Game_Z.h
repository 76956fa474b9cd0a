/// One game on one world: its players, cameras and agents.
#pragma once

#include "PlayAnim_Z.h"
#include "World_Z.h"

class Game_Z : public BaseObject_Z {
public:
    void SetGameWorld(const World_ZHdl& played) { world = played; }
    const World_ZHdl& GetWorld() const { return world; }
    /// Creates the agents of a node, of what is below it and of its brothers.
    void InitAgent(Node_Z* node, bool sons, bool brothers) {}
    void ReleaseAgent(Node_Z* node, bool sons, bool brothers) {}
    /// What stands far from every player may be held still.
    void DeclareNodeManipulator(const Node_ZHdl& node) {}
    void UnDeclareNodeManipulator(const Node_ZHdl& node) {}
    void DeclareSkelManipulator(const PlayAnim_ZHdl& player) {}
    void UnDeclareSkelManipulator(const PlayAnim_ZHdl& player) {}
    // To build: the game.

private:
    World_ZHdl world;
};
using Game_ZHdl = Handle_Z<Game_Z>;
