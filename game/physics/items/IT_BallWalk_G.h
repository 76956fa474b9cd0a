/// A big ball that the hero jumps onto and rolls by walking on it (states/holds/Ball_G.cpp). In a game with one player,
/// it bursts when he leaves it, and comes back where it started.
///
/// Its model is 0.265 high with the origin at its bottom, and needs the sphere DURL. The bone TREE, at the centre, is
/// the part that rolls; the sphere COLLECT picks things up for the rider.
#pragma once

#include "IT_BallWalkMove_G.h"
#include "InstanceList.h"
#include "MovingAgent_Z.h"

class IT_BallWalk_G : public MovingAgent_Z {
    AGENT_Z(IT_BallWalk_G, MovingAgent_Z, {&IT_BallWalk_G::CheckRespawn, OnDemand});

public:
    /// The balls that are in a game.
    static inline constinit InstanceList<IT_BallWalk_G> instances;

    IT_BallWalk_G();
    ~IT_BallWalk_G() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    /// Null after the ball has left its game.
    IT_BallWalkMove_G* GetMover() const { return static_cast<IT_BallWalkMove_G*>(GetObjectMove().Get()); }

    /// Whether a creature whose feet are at `position` can land on the ball. Also makes the ball stop colliding with
    /// the first creature that comes near.
    bool CanLand(const Vec3f& position, const Node_ZHdl& creature);
    void Explode();
    bool IsAway() const { return IsBehaviorActive(&IT_BallWalk_G::CheckRespawn); }

    virtual void CheckRespawn();

private:
    void SetPresent(bool present);
    void SetOnGround();
};
