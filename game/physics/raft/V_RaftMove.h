/// The body of a raft. It floats, takes aboard a player who comes near, and follows his stick.
/// After each step it puts its pilot on the seat. It also chooses his animation when he comes aboard, and when the raft
/// is hurt or pushed back (see PlayerRides); otherwise, his states choose it (states/holds/Raft_G.cpp). In a game with
/// one player, the raft is free again once he has left these states.
///
/// - A sleeping raft takes nobody aboard by itself. A raft stays awake while it is in water, in view and less than 15
///   units from the player.
/// - The body includes a sphere for the rider, which reaches 0.31 above the raft's origin. The water gives its full
///   lift only when this sphere is under water, too. So a raft must be very light to float high enough.
#pragma once

#include "PhysicObj_G.h"
#include "V_RAFT.h"

class PlayerMove_G;
struct PCommand_Z;

/// The rider's animations, in the order of their numbers.
enum class RaftAnim {
    Wait,
    Left,
    Right,
    LeftRapide,
    RightRapide,
    Frappe,
    RepousseFront, ///< the raft is pushed backwards
    RepousseLeft,
    RepousseRight,
    RepousseBack,
    Atterit, ///< the rider comes aboard
    Impact,
};

/// The state of a ride. A reset sets it back to its initial values.
struct RaftRide {
    Handle_Z<PlayerMove_G> Pilot;
    f32 PaddleEffort = 0;           ///< 0 to 1: raises the speeds to those of a dash, and weakens a whirlpool's pull
    Vec3f JoyForce = VEC3F_NULL;    ///< where the pilot steers, smoothed
    f32 MountBlend = 0;             ///< 0 to 1: how far the pilot has slid onto the seat
    Vec3f MountOffset = VEC3F_NULL; ///< from the seat to the place where he boarded

    Vec3f ReboundNormal = VEC3F_NULL; ///< of the contact that has pushed the raft back
    f32 ReboundTimer = 0;             ///< seconds left of the push back; no new one starts until this is negative

    // Volumes set these.
    bool Immobile = false; ///< without a pilot, the raft is held at ImmobilePoint
    bool Whirlpool = false;
    Vec3f ImmobilePoint = VEC3F_NULL, WhirlCentre = VEC3F_NULL;
};

class V_RaftMove : public PhysicObj_G, public RaftRide {
public:
    /// The body of a raft; null when the agent isn't a raft.
    static V_RaftMove* Of(Agent_Z* agent);

    void Init() override;
    void Reset() override;
    void BeforeUpdate(f32 dt) override;
    void GetForces() override;
    void AfterUpdate(f32 dt) override;

    // ---- Its pilot
    /// The player who pilots the raft; null when there is none.
    PlayerMove_G* GetDriverMove() const;
    bool IsControlledByPlayer() const { return GetDriverMove() != nullptr; }
    bool IsControlledByPlayer(const PlayerMove_G* creature) const { return GetDriverMove() == creature; }
    /// Makes the creature the pilot, who slides onto the seat. Null frees the raft.
    void SetControllingPlayer(PlayerMove_G* creature);
    /// Puts the creature on the seat at once, and wakes the raft.
    void ForceControlledByPlayer(PlayerMove_G* creature);
    /// The position of the seat in the world.
    Vec3f GetControllingPlayerPos() const;
    s32 GetRiderAnim(RaftAnim anim) const { return Kind->WaitAnim + s32(anim); }
    /// Whether a force field has just hurt the raft.
    bool IsBeingHit() const;

    /// The nearest player who isn't on a raft; null when there is none.
    PlayerMove_G* GetPlayerMove() const;
    /// Gets the pilot's command. While he is locked (RaftFlag::Locked), his sticks count as released. Without a pilot,
    /// `out` doesn't change.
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
