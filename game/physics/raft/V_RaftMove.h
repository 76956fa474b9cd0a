/// The body of a raft: it floats, takes aboard a player who comes near, and is paddled by his stick.
/// After each step it puts its pilot on the seat and tells him what to play (PlayerRides); his states
/// (states/holds/Raft_G.cpp) only act that out. It lets him go when he has left them.
///
/// - It takes nobody while it sleeps: it is awake in water and in view.
/// - The room for its rider, 0.31 above its origin, counts to the height that floats: a raft must be very light.
#pragma once

#include "PhysicObj_G.h"
#include "V_RAFT.h"

class PlayerMove_G;
struct PCommand_Z;

/// What its rider plays, in the order of the numbers.
enum class RaftAnim {
    Wait,
    Left,
    Right,
    LeftRapide,
    RightRapide,
    Frappe,
    RepousseFront, ///< pushed back
    RepousseLeft,
    RepousseRight,
    RepousseBack,
    Atterit, ///< he comes aboard
    Impact,
};

/// What a reset forgets.
struct RaftRide {
    Handle_Z<PlayerMove_G> Pilot;
    f32 PaddleEffort = 0;           ///< 0 to 1: towards the speeds of a dash, and out of a whirlpool's grip
    Vec3f JoyForce = VEC3F_NULL;    ///< where the pilot wants to go, smoothed
    f32 MountBlend = 0;             ///< 0 to 1: his way onto the seat
    Vec3f MountOffset = VEC3F_NULL; ///< from the seat to where he boarded

    Vec3f ReboundNormal = VEC3F_NULL; ///< of the wall that has kicked it
    f32 ReboundTimer = 0;             ///< seconds left; the next kick waits until it is negative

    // Volumes set these.
    bool Immobile = false; ///< without a pilot it is held at the point
    bool Whirlpool = false;
    Vec3f ImmobilePoint = VEC3F_NULL, WhirlCentre = VEC3F_NULL;
};

class V_RaftMove : public PhysicObj_G, public RaftRide {
public:
    /// Null when the agent is no raft.
    static V_RaftMove* Of(Agent_Z* agent);

    void Init() override;
    void Reset() override;
    void BeforeUpdate(f32 dt) override;
    void GetForces() override;
    void AfterUpdate(f32 dt) override;

    // ---- Its pilot
    /// Null when it has none.
    PlayerMove_G* GetDriverMove() const;
    bool IsControlledByPlayer() const { return GetDriverMove() != nullptr; }
    bool IsControlledByPlayer(const PlayerMove_G* creature) const { return GetDriverMove() == creature; }
    /// He slides onto the seat. Null: it is free again.
    void SetControllingPlayer(PlayerMove_G* creature);
    /// He is on the seat at once.
    void ForceControlledByPlayer(PlayerMove_G* creature);
    /// The seat.
    Vec3f GetControllingPlayerPos() const;
    s32 GetRiderAnim(RaftAnim anim) const { return Kind->WaitAnim + s32(anim); }
    /// A force field has hurt it a moment ago.
    bool IsBeingHit() const;

    /// The nearest player who is on no raft; null when there is none.
    PlayerMove_G* GetPlayerMove() const;
    /// The pilot's pad; `out` stays as it is without him.
    void GetDriverCommand(PCommand_Z& out) const;

    const RaftKind_G* Kind = nullptr; ///< its agent sets it before the first step

private:
    static constexpr f32 ReboundDuration = 1.5f;

    void SetUpBody();
    void ComputePlayerJoyForce(f32 dt);
    void Rebound(f32 dt);
    void UpdatePlayerControl();
    bool MayBoard(const PlayerMove_G& player) const;
    void CarryPilot(PlayerMove_G& pilot, f32 dt);
    s32 ChooseForcedAnim() const;

    // V_RaftMove_Forces.cpp
    void PilotagePlayerRame();
    void PilotagePlayerTourne();
    void TourbillonPnt(const Vec3f& point, f32 share);
};
