/// The base of a game's managers: the registry of everything that moves, and the managers of creatures, items and the
/// like. The game tells each of them which movers come and go, which agents leave, and which viewports it has.
#pragma once

#include "Manipulator_Z.h"

class Agent_Z;
class Game_Z;
class Node_Z;
class ObjectMove_Z;
class PlayAnim_Z;
class PlayParticles_Z;
class World_Z;
using Agent_ZHdl = Handle_Z<Agent_Z>;
using Game_ZHdl = Handle_Z<Game_Z>;
using Node_ZHdl = Handle_Z<Node_Z>;
using ObjectMove_ZHdl = Handle_Z<ObjectMove_Z>;
using PlayAnim_ZHdl = Handle_Z<PlayAnim_Z>;
using PlayParticles_ZHdl = Handle_Z<PlayParticles_Z>;

class ObjectGame_Z : public Manipulator_Z {
public:
    // The game's world is activated and deactivated with its managers.
    void ActionOnActivate() override;
    void ActionOnDeactivate() override;

    virtual void AddGameObject(const ObjectMove_ZHdl& mover) {}
    virtual void RemoveGameObject(const ObjectMove_ZHdl& mover) {}
    /// Called when an agent leaves the game.
    virtual void UnregistredFromGame(const Agent_ZHdl& agent) {}
    virtual void SetGame(const Game_ZHdl& owner) { game = owner; }
    const Game_ZHdl& GetGame() const { return game; }
    /// The world of the game; null without a game.
    World_Z* GetWorld() const;

    void SetViewports(s32 first, s32 count) { firstViewport = first, nbViewports = count; }
    s32 GetNbViewports() const { return nbViewports; }
    s32 GetFirstViewport() const { return firstViewport; }

protected:
    explicit ObjectGame_Z(ActivableGroup_Z group = GroupGameManagers) : Manipulator_Z(group) {}

private:
    Game_ZHdl game;
    s32 nbViewports = 0;
    s32 firstViewport = -1; ///< -1 while the game is not active
};
using ObjectGame_ZHdl = Handle_Z<ObjectGame_Z>;
