/*
 * Adds a second mover, for the pieces, to a throwable agent and decides which of the two runs.
 * Init creates it, UseNode prepares it from the throw mover of the whole object, and
 * RegisterWithGame makes it known to the game and ties it to this agent. AgentFlag::Broken then
 * selects the mover in Suspend and Restore.
 */
#include "Breakable_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"

void Breakable_Z::Init() {
    Throwable_Z::Init();
    if (HasFlag(AgentFlag::BreakMover)) breakMover = ObjectsBreak_ZHdl(gData.ClassMgr->NewObject("ObjectsBreak_Z"));
}

void Breakable_Z::UseNode(const Node_ZHdl& newNode) {
    Throwable_Z::UseNode(newNode);
    const ObjectThrow_Z* whole = GetThrowMove();
    if (ObjectsBreak_Z* pieces = breakMover.Get(); pieces && whole)
        pieces->InitObjectBreak(ObjectThrow_ZHdl(whole->GetHandle()));
}

void Breakable_Z::RegisterWithGame(const Game_ZHdl& newGame) {
    Throwable_Z::RegisterWithGame(newGame);
    ObjectsBreak_Z* pieces = breakMover.Get();
    if (!pieces) return;
    if (Game_Z* joined = newGame.Get()) joined->DeclareObjectManipulator(breakMover);
    pieces->SetAgent(Agent_ZHdl(GetHandle()));
}

void Breakable_Z::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    Throwable_Z::UnRegisterFromGame(oldGame);
    if (Game_Z* left = oldGame.Get(); left && breakMover.IsValid()) left->UnDeclareObjectManipulator(breakMover);
}

void Breakable_Z::Reset() {
    Throwable_Z::Reset();
    DisableFlag(AgentFlag::Broken);
    ObjectsBreak_Z* pieces = breakMover.Get();
    if (!pieces) return;
    pieces->Reset();
    pieces->Deactivate();
}

void Breakable_Z::RunPiecesIfAny() {
    ObjectsBreak_Z* pieces = breakMover.Get();
    if (pieces && pieces->HasObjects())
        pieces->Activate();
    else if (pieces)
        pieces->Deactivate();
}

void Breakable_Z::Suspend() {
    // The base class makes the same test, but its return wouldn't keep the pieces from being
    // activated below.
    if (HasFlag(AgentFlag::Thrown)) return;
    Throwable_Z::Suspend();
    if (HasFlag(AgentFlag::Broken)) RunPiecesIfAny();
}

void Breakable_Z::Restore() {
    if (!HasFlag(AgentFlag::Broken)) return Throwable_Z::Restore();
    // A broken object gets its pieces back but not its whole, so the base class suspends here
    // instead of restoring.
    Throwable_Z::Suspend();
    RunPiecesIfAny();
}

bool Breakable_Z::MarkHandles() {
    if (!Throwable_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(breakMover);
    return true;
}
