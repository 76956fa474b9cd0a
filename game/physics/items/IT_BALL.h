/// A ball that rolls ahead of the player when he comes near. He doesn't collide with it: a force pushes it away from
/// him (GetForces). The ball stays awake even while it lies still.
#pragma once

#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"

class IT_BALL : public IT_DYNBASE_G {
    AGENT_Z(IT_BALL, IT_DYNBASE_G);

public:
    static inline constinit InstanceList<IT_BALL> instances; ///< nothing reads it

    IT_BALL() { EnableKind(AgentKind::Ball); }
    ~IT_BALL() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    /// Puts the ball back to RespawnPos, at rest.
    void Teleport();

    Vec3f RespawnPos = VEC3F_NULL; ///< its position at the start, or that of the last checkpoint it has passed
};

class IT_BallMove_G : public PhysicObj_G {
public:
    void Init() override;
    void Reset() override;
    void GetForces() override;
    void AfterUpdate(f32 dt) override;

private:
    void SetBallDefaults();
};
