/// The agents of what a player paddles. They differ only in their constants; the work is their body's (V_RaftMove.h).
#pragma once

#include "IT_DYNBASE_G.h"

class PlayerMove_G;
class V_RaftMove;

/// What a rider paddles with: an object of the libraries.
constexpr Name_Z RaftSpoon("IT_SPOON");

/// Speeds are in units a second.
struct RaftKind_G {
    s32 WaitAnim;                        ///< the first of its rider's: see RaftAnim
    bool HasNonPlanarAccuracte = true;   ///< once it is ridden, each corner looks for its own water
    f32 PersoHeight = 0, PersoFront = 0; ///< the seat, from its origin
    bool HasRebound = false;             ///< walls kick it back
    f32 RotationSpeed = 0.25f;
    f32 ForwardSpeed = 0.75f, MinUpStreamSpeed = 0.75f;
    f32 ForwardSpeedDash = 1, MinUpStreamSpeedDash = 1;
};

class V_RAFT : public IT_DYNBASE_G {
    AGENT_Z(V_RAFT, IT_DYNBASE_G);

public:
    /// Of all three classes, while they are in a game.
    static inline constinit InstanceList<V_RAFT> instances;
    /// The nearest that nobody pilots, less than `within` away; null when there is none.
    static V_RaftMove* NearestFree(const Vec3f& place, f32 within);
    /// Null when he has none.
    static V_RaftMove* RiddenBy(const PlayerMove_G& player);

    ~V_RAFT() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    virtual const RaftKind_G& GetRaftKind() const;
};

/// A cheaper one, for level water.
class V_RAFTM : public V_RAFT {
    AGENT_Z(V_RAFTM, V_RAFT);

public:
    const RaftKind_G& GetRaftKind() const override;
};

/// A floating book: slow, quick to turn, and springy.
class V_Book : public V_RAFT {
    AGENT_Z(V_Book, V_RAFT);

public:
    const RaftKind_G& GetRaftKind() const override;
};
