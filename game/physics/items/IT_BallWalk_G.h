/// A big ball that the hero jumps onto and rolls by walking on it (states/holds/Ball_G.cpp). When he leaves it and
/// plays alone it bursts, and comes back where it began.
///
/// Its model is 0.265 high with the origin at its bottom, and needs the sphere DURL. The bone TREE, at its centre, is
/// what rolls; the sphere COLLECT gathers for its rider.
#pragma once

#include "IT_BallWalkMove_G.h"
#include "InstanceList.h"
#include "MovingAgent_Z.h"

class IT_BallWalk_G : public MovingAgent_Z {
    AGENT_Z(IT_BallWalk_G, MovingAgent_Z, {&IT_BallWalk_G::CheckRespawn, OnDemand});

public:
    /// Those that are in a game.
    static inline constinit InstanceList<IT_BallWalk_G> instances;

    IT_BallWalk_G();
    ~IT_BallWalk_G() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    /// Null once it has left its game.
    IT_BallWalkMove_G* GetMover() const { return static_cast<IT_BallWalkMove_G*>(GetObjectMove().Get()); }

    /// For a creature whose feet are there. From a little farther off, the ball already lets its node pass.
    bool CanLand(const Vec3f& position, const Node_ZHdl& creature);
    void Explode();
    bool IsAway() const { return IsBehaviorActive(&IT_BallWalk_G::CheckRespawn); }

    virtual void CheckRespawn();

private:
    void SetPresent(bool present);
    void SetOnGround();
};
