/// A hostile creature. Its node's text says what it does, and how it takes a hit.
#pragma once

#include "Friends_G.h"

class Enemies_G : public Friends_G {
    AGENT_Z(Enemies_G, Friends_G);

public:
    /// How it is thrown back.
    struct Flight {
        f32 height, length, speed;
    };

    Enemies_G() { EnableKind(AgentKind::Enemy); }
    bool IsEnemy() const override { return true; }
    /// It is out of the play.
    void KillEnemy() { Sleep(); }
    // To build: its text, its orders, its attacks, its last effect and the place that it returns to.

    // What a hit takes of its life; below 0 it doesn't even notice.
    f32 StickImpact = 1, PunchImpact = 0.5f, BombImpact = 0;
    bool StickEject = false, PunchEject = false;
    Flight StickEjectParams = {0.2f, 0.4f, 0.7f}, PunchEjectParams = {0.15f, 0.25f, 0.6f};
    Name_Z EjectFx;             ///< follows it as it flies
    f32 DazedTime = 0;          ///< seconds, after a hit
    bool DazedImpact = false;   ///< it can be hit meanwhile
    bool RemovedAtOnce = false; ///< beaten, it goes without spinning away
    Vec3f LastHitPos = VEC3F_NULL;

    bool ChargeAttack = false;
    bool OpensSas = false; ///< airlocks let it through
};
