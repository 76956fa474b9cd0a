/// The agent of something that can be carried and thrown. From the throw to the rest it has AgentFlag::Thrown, and
/// nothing holds it still. What is empty here, and the messages of a contact, are for things that do something when
/// they are thrown; this game's don't.
#pragma once

#include "MovingAgent_Z.h"
#include "ObjectThrow_Z.h"

class Throwable_Z : public MovingAgent_Z {
    AGENT_Z(Throwable_Z, MovingAgent_Z, {&Throwable_Z::CheckThrown, cat_default | cat_check_thrown, cat_thrown});

public:
    Throwable_Z() {
        DisableFlag(AgentFlag::Mover);
        EnableFlag(AgentFlag::ThrownMover);
    }
    void Init() override;
    void Reset() override;

    /// Null without a mover, or with one that can't be thrown.
    ObjectThrow_Z* GetThrowMove() const;

    // ---- A throw
    /// How it likes to be thrown; the thrower adds himself and where to.
    virtual ObjectMoveData_Z GetThrowParameters() const { return {.floorFactor = 0, .speed = 12, .angle = 0}; }
    /// It has just left the hand.
    virtual void UnLinked() {}
    // In its next run, and when it has come to rest.
    virtual void ThrowBegin() {}
    virtual void ThrowEnd() {}
    virtual void CheckThrown();

    // ---- The messages of a contact: the active one goes to what it runs into, the passive one to what runs into it.
    // 0: none. In a throw they last until the first contact.
    bool GetCollisionMessageContactActive(s32& id) override;
    bool GetCollisionMessageContactPassive(s32& id) override;
    void SetCollisionMessageContactActive(s32 id) override { contactActive = id; }
    void SetCollisionMessageContactPassive(s32 id) override { contactPassive = id; }
    virtual void ResetCollisionMessages();

private:
    s32 contactActive = 0, contactPassive = 0;
};
