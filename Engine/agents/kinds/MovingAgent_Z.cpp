/*
 * Ties a mover to the agent's life: Init creates it, UseNode gives it the node, RegisterWithGame
 * hands it to the game, and Suspend and Restore stop and start it along with the animations. The
 * mover must be set before the other steps, because they skip it when there is none.
 */
#include "MovingAgent_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"

void MovingAgent_Z::Init() {
    AnimatedAgent_Z::Init();
    if (HasFlag(AgentFlag::Mover)) NewObjectMove("ObjectMove_Z");
}

void MovingAgent_Z::NewObjectMove(const char* cls) { SetObjectMove(ObjectMove_ZHdl(gData.ClassMgr->NewObject(cls))); }

void MovingAgent_Z::SetObjectMove(const ObjectMove_ZHdl& newMover) {
    mover = newMover;
    ObjectMove_Z* moving = mover.Get();
    if (!moving) return;
    moving->SetAgent(Agent_ZHdl(GetHandle()));
    EnableFlag(AgentFlag::HasMover);
}

ObjectMove_Z* MovingAgent_Z::MoverOf(const Agent_Z* agent) {
    if (!agent || !agent->HasFlag(AgentFlag::HasMover)) return nullptr;
    // The cast relies on the flag: SetObjectMove sets it, so no other kind of agent may have it.
    // The flag stays set when the mover goes, so the result can still be null.
    return static_cast<const MovingAgent_Z*>(agent)->mover.Get();
}

void MovingAgent_Z::UseNode(const Node_ZHdl& newNode) {
    AnimatedAgent_Z::UseNode(newNode);
    if (ObjectMove_Z* moving = mover.Get()) moving->SetNodeObject(newNode);
}

void MovingAgent_Z::RegisterWithGame(const Game_ZHdl& newGame) {
    AnimatedAgent_Z::RegisterWithGame(newGame);
    Game_Z* joined = newGame.Get();
    if (!joined || !mover.IsValid()) return;
    // Register the mover with the game, in place of the plain node.
    joined->DeclareObjectManipulator(mover);
    joined->UnDeclareNodeManipulator(GetNode());
}

void MovingAgent_Z::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    AnimatedAgent_Z::UnRegisterFromGame(oldGame);
    if (Game_Z* left = oldGame.Get(); left && mover.IsValid()) left->UnDeclareObjectManipulator(mover);
    // The agent gives up its mover here. It needs a new one before it joins a game again, or
    // RegisterWithGame returns early.
    mover = {};
}

void MovingAgent_Z::Suspend() {
    if (HasFlag(AgentFlag::Thrown | AgentFlag::KeptBySuspend)) return;
    if (ObjectMove_Z* moving = mover.Get()) moving->Deactivate();
    AnimatedAgent_Z::Suspend();
}

void MovingAgent_Z::Restore() {
    if (HasFlag(AgentFlag::StaysSuspended)) return;
    if (ObjectMove_Z* moving = mover.Get()) moving->Activate();
    AnimatedAgent_Z::Restore();
}

bool MovingAgent_Z::MarkHandles() {
    if (!AnimatedAgent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(mover);
    return true;
}
