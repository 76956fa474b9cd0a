/// The agent of an object that can be thrown and can break. It has a second mover, for the pieces. While
/// AgentFlag::Broken is set, the whole object doesn't move, only its pieces. Reset clears the flag; the game doesn't
/// set it yet.
#pragma once

#include "ObjectsBreak_Z.h"
#include "Throwable_Z.h"

class Breakable_Z : public Throwable_Z {
    AGENT_Z(Breakable_Z, Throwable_Z);

public:
    Breakable_Z() { EnableFlag(AgentFlag::BreakMover); }
    void Init() override;
    void UseNode(const Node_ZHdl& newNode) override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    void Suspend() override;
    void Restore() override;
    bool MarkHandles() override;

protected:
    ObjectsBreak_ZHdl breakMover; ///< a class without AgentFlag::BreakMover may set its own in Init

private:
    void RunPiecesIfAny();
};
