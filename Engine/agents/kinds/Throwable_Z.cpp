/*
 * Follows a throw by messages: CheckThrown waits for msg_thrown, sets AgentFlag::Thrown, and
 * clears it at msg_throw_ended. The class also keeps the two contact messages, which are dropped
 * at Init, at Reset and at a contact during a throw.
 */
#include "Throwable_Z.h"

void Throwable_Z::Init() {
    MovingAgent_Z::Init();
    ResetCollisionMessages();
    if (HasFlag(AgentFlag::ThrownMover)) NewObjectMove("ObjectThrow_Z");
}

void Throwable_Z::Reset() {
    MovingAgent_Z::Reset();
    ResetCollisionMessages();
}

ObjectThrow_Z* Throwable_Z::GetThrowMove() const {
    ObjectMove_Z* moving = GetObjectMove().Get();
    return moving ? moving->AsThrowable() : nullptr;
}

void Throwable_Z::CheckThrown() {
    if (Starting()) {
        if (!Message(msg_thrown)) return StartOver();
        ThrowBegin();
        EnableFlag(AgentFlag::Thrown);
    }
    if (Message(msg_throw_ended)) {
        StartOver();
        // ThrowEnd still sees AgentFlag::Thrown set, whereas ThrowBegin runs before this class
        // sets it.
        ThrowEnd();
        DisableFlag(AgentFlag::Thrown);
        return;
    }
    // A contact clears `contactActive` and `contactPassive`, but only after the object has left its thrower.
    const ObjectMove_Z* moving = GetObjectMove().Get();
    if (Message(msg_thrown) || !moving || !moving->IsOwnerCollisionRestored()) return;
    if (Message(msg_struck_other) || Message(msg_struck)) ResetCollisionMessages();
}

// Leaves `id` alone when nothing is stored: with 0 stored and `id` 7, the answer is false and `id`
// stays 7.
static bool GiveMessage(s32 stored, s32& id) {
    if (stored != 0) id = stored;
    return stored != 0;
}

bool Throwable_Z::GetCollisionMessageContactActive(s32& id) { return GiveMessage(contactActive, id); }

bool Throwable_Z::GetCollisionMessageContactPassive(s32& id) { return GiveMessage(contactPassive, id); }

void Throwable_Z::ResetCollisionMessages() {
    SetCollisionMessageContactActive(0);
    SetCollisionMessageContactPassive(0);
}
