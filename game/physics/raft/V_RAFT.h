/// The agents of rafts and other things that a player paddles. They differ only in their constants; their body does the
/// work (V_RaftMove.h).
#pragma once

#include "IT_DYNBASE_G.h"

class PlayerMove_G;
class V_RaftMove;

/// The name of the rider's paddle, an object in the program's libraries.
constexpr Name_Z RaftSpoon("IT_SPOON");

/// The constants of one kind of raft. The forward and upstream speeds are in units per second; RotationSpeed is a
/// factor of the force that turns the raft.
struct RaftKind_G {
    s32 WaitAnim;                        ///< the first of its rider's animations: see RaftAnim
    bool HasNonPlanarAccuracte = true;   ///< a ridden raft looks up the water at each corner, not only in the middle
    f32 PersoHeight = 0, PersoFront = 0; ///< the seat, measured from the raft's origin
    bool HasRebound = false;             ///< it bounces off walls and other bodies
    f32 RotationSpeed = 0.25f;
    f32 ForwardSpeed = 0.75f, MinUpStreamSpeed = 0.75f;
    f32 ForwardSpeedDash = 1, MinUpStreamSpeedDash = 1;
};

class V_RAFT : public IT_DYNBASE_G {
    AGENT_Z(V_RAFT, IT_DYNBASE_G);

public:
    /// The rafts of all three classes that are in a game.
    static inline constinit InstanceList<V_RAFT> instances;
    /// The nearest raft without a pilot that is less than `within` away; null when there is none. With `shownFirst`, a
    /// hidden raft only counts if no other is free.
    static V_RaftMove* NearestFree(const Vec3f& place, f32 within, bool shownFirst = false);
    /// The raft that the player pilots; null when there is none.
    static V_RaftMove* RiddenBy(const PlayerMove_G& player);

    ~V_RAFT() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    virtual const RaftKind_G& GetRaftKind() const;
};

/// A raft for flat water. It takes less time to compute, because the water's height isn't looked up for each of its
/// corners.
class V_RAFTM : public V_RAFT {
    AGENT_Z(V_RAFTM, V_RAFT);

public:
    const RaftKind_G& GetRaftKind() const override;
};

/// A floating book: slow, but quick to turn. It bounces off walls.
class V_Book : public V_RAFT {
    AGENT_Z(V_Book, V_RAFT);

public:
    const RaftKind_G& GetRaftKind() const override;
};
