/// The agent of an object that can be carried and thrown. From the throw until the object rests, it has
/// AgentFlag::Thrown and can't be suspended. A subclass can override UnLinked, ThrowBegin and ThrowEnd to react to a
/// throw.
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
    /// The values for a throw of this object. The code that throws it fills in `thrower`, and computes `velocity` from
    /// speed and angle.
    virtual ObjectMoveData_Z GetThrowParameters() const { return {.floorFactor = 0, .speed = 12, .angle = 0}; }
    /// The object has just left the hand.
    virtual void UnLinked() {}
    // ThrowBegin is called in the agent's next run after the throw, ThrowEnd when the object has come to rest.
    virtual void ThrowBegin() {}
    virtual void ThrowEnd() {}
    virtual void CheckThrown();

    // ---- The messages of a contact; 0 for none. The active one goes to what this object hits, the passive one to what
    // hits this object. During a throw, both are cleared at the first contact.
    bool GetCollisionMessageContactActive(s32& id) override;
    bool GetCollisionMessageContactPassive(s32& id) override;
    void SetCollisionMessageContactActive(s32 id) override { contactActive = id; }
    void SetCollisionMessageContactPassive(s32 id) override { contactPassive = id; }
    virtual void ResetCollisionMessages();

private:
    s32 contactActive = 0, contactPassive = 0;
};
