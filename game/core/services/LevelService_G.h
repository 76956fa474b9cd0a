/// A service that exists for the whole run and works for one level after another. It is reset when a game is set up,
/// activated together with the game, and frees memory when the game is removed. A table in ScriptManager_Hooks.cpp
/// tells which of these steps each service needs, and which services are drawn.
#pragma once

#include "Manipulator_Z.h"

class Game_Z;
class Node_Z;
using Game_ZHdl = Handle_Z<Game_Z>;

class LevelService_G : public ManipulatorSceneDraw_Z {
public:
    /// Finds what the service needs in the game's level.
    virtual void SharedDataInit(const Game_ZHdl& game) {}
    /// Called after a part of the level has been streamed in.
    virtual void StreamDone(const Game_ZHdl& game, Node_Z& part) {}
    /// Called before a part of the level is removed.
    virtual void StreamRemoving(const Game_ZHdl& game, Node_Z& part) {}
    /// Frees memory. Most services also forget everything about the level; the others keep their records until Reset.
    virtual void Minimize() {}

protected:
    /// The root node of the game's level; null when it has none.
    static Node_Z* RootOf(const Game_ZHdl& game);
};
