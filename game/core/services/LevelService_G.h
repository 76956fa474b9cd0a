/// A service that lives for the whole run and is handed each level in turn: reset when its game is set, shown the game
/// when that is activated, and emptied when it goes. Which are drawn and stepped is a table in ScriptManager_Hooks.cpp.
#pragma once

#include "Manipulator_Z.h"

class Game_Z;
class Node_Z;
using Game_ZHdl = Handle_Z<Game_Z>;

class LevelService_G : public ManipulatorSceneDraw_Z {
public:
    /// Gathers its things from the game's level.
    virtual void SharedDataInit(const Game_ZHdl& game) {}
    /// A part of the level has been streamed in, or is about to go.
    virtual void StreamDone(const Game_ZHdl& game, Node_Z& part) {}
    virtual void StreamRemoving(const Game_ZHdl& game, Node_Z& part) {}
    /// Drops all that it knows of the level.
    virtual void Minimize() {}

protected:
    /// Of the game's level; null when it has none.
    static Node_Z* RootOf(const Game_ZHdl& game);
};
