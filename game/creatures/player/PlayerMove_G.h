/// The mover of a player: it turns the controller into the command of each frame, opens the pause, and looks for what
/// hurts him, pushes him aside or wants to be collected.
///
/// Sources: PlayerMove_G.cpp (a frame), PlayerMove_Pad.cpp, PlayerMove_Repulsion.cpp.
#pragma once

#include "FriendsMove_G.h"
#include "Stealth_G.h"

class FXVolumeAgent_G;

class PlayerMove_G : public FriendsMove_G {
public:
    using FriendsMove_G::Update;
    void Reset() override;
    void Update(f32 dt) override;
    f32 GetDepthAdd() const override;

    /// His orders, if he has any; else the controller.
    void GetCurrentCommand(f32 dt, PCommand_Z& command) override;
    /// Empty while he has no say.
    PCommand_Z GetPlayerCommand();

    /// Pushes him out of an upright cylinder that is as high and as deep as it is wide; `strength` in units / s².
    void RepulseFromPos(const Vec3f& centre, f32 radius, f32 dt, f32 strength);
    /// Collects what his reach touches.
    void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) override;
    void StopParticleFXVolume();

    /// Asked by whoever has him in view. Not while he is held or just let go, nor while he keeps still under a cover.
    bool CanBeSeen() const;

    Stealth_G Stealth;
    f32 RepulsedTime = 0;               ///< seconds for which he has been pushed without a break
    ObjectMove_ZHdl RiddenBall;         ///< or the one that he is landing on
    Handle_Z<FXVolumeAgent_G> FxVolume; ///< whose particles play on him
    // The debug command "MovePlayerTo"
    bool MoveToRequested = false;
    Vec3f MoveToPosition = VEC3F_NULL;

private:
    void ReadSticks(const Player_G& player);
    void CheckPauseButtons(Player_G& player);
    void UpdateFxVolume();
    void CheckHazards();
    void CheckImpactVolumes(const Player_G& player);
    void GetCollectNear(Player_G& player);
    void UpdateRepulsion(const Player_G& player, f32 dt);
    void StrikeIfInWrath(const Player_G& player, const Creatures_G& other) const;
    void RepulseFromBone(const Agent_Z& figure, s32 boneId, f32 radius, f32 dt, f32 strength);
    void RepulseFromCreature(const Creatures_G& other, f32 dt);
    void UpdateDebugTeleport(Player_G& player, f32 dt);

    PCommand_Z PadCommand;
    Vec3f RepulseSpeed = VEC3F_NULL;
    bool Repulsed = false;
    f32 CheatTime = 0; ///< seconds until the next debug teleport
};

/// Null for a creature that nobody plays.
PlayerMove_G* AsPlayer(const CreaturesMove_G* c);
