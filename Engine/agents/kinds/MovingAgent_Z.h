/// An agent whose node is moved by a mover. The game updates the mover, and can suspend both while they are out of
/// sight or far away.
///
/// A class with a mover of its own switches the default one off in its constructor:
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
    /// Stops the mover and the animations. Does nothing while AgentFlag::Thrown or AgentFlag::KeptBySuspend is set.
    void Suspend() override;
    void Restore() override;
    bool MarkHandles() override;

    /// Sets the mover, whose messages the agent then gets. Call it before UseNode.
    void SetObjectMove(const ObjectMove_ZHdl& newMover);
    /// The same with a new mover of that class. If there is no such class, the agent has no mover.
    void NewObjectMove(const char* cls);
    const ObjectMove_ZHdl& GetObjectMove() const { return mover; }
    /// The mover of any agent; null when it has none.
    static ObjectMove_Z* MoverOf(const Agent_Z* agent);

private:
    ObjectMove_ZHdl mover;
};
