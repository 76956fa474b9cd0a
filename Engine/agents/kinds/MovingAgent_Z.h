/// An agent whose node is moved by a mover. Its game steps that mover, and holds both still when they are out of sight.
///
/// A class that brings its own mover switches the engine's off in its constructor:
///
///     Raft_G() { DisableFlag(AgentFlag::Mover); }
///     void Init() override { MovingAgent_Z::Init(); NewObjectMove("RaftMove_G"); }
#pragma once

#include "AnimatedAgent_Z.h"
#include "ObjectMove_Z.h"

class MovingAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(MovingAgent_Z, AnimatedAgent_Z);

public:
    MovingAgent_Z() { EnableFlag(AgentFlag::Mover); }
    void Init() override;
    void UseNode(const Node_ZHdl& newNode) override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Not while it flies.
    void Suspend() override;
    void Restore() override;
    bool MarkHandles() override;

    /// Before UseNode. The mover's messages go to this agent.
    void SetObjectMove(const ObjectMove_ZHdl& newMover);
    /// The same with a new one of that class; an unknown class leaves it without.
    void NewObjectMove(const char* cls);
    const ObjectMove_ZHdl& GetObjectMove() const { return mover; }
    /// The mover of any agent; null when it has none.
    static ObjectMove_Z* MoverOf(const Agent_Z* agent);

private:
    ObjectMove_ZHdl mover;
};
