/// The mover of a player: it turns the controller into the command of each frame, opens the pause, and looks for what
/// hurts him, pushes him aside or wants to be collected.
///
/// Sources: PlayerMove_G.cpp (a frame), PlayerMove_Pad.cpp.
#pragma once

#include "FriendsMove_G.h"

class FXVolumeAgent_G;
class Player_G;

class PlayerMove_G : public FriendsMove_G {
public:
    using FriendsMove_G::Update;
    void Reset() override;
    void Update(f32 dt) override;
    f32 GetDepthAdd() const override;

    /// Null once he has left his game.
    Player_G* GetPlayer() const;

    /// His orders, if he has any; else the controller.
    void GetCurrentCommand(f32 dt, PCommand_Z& command) override;
    /// Empty while he has no say.
    PCommand_Z GetPlayerCommand();

    /// Pushes him out of an upright cylinder that is as high and as deep as it is wide; `strength` in units / s².
    void RepulseFromPos(const Vec3f& centre, f32 radius, f32 dt, f32 strength);
    /// Collects what his reach touches.
    void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) override;
    void StopParticleFXVolume();

    // ---- Being seen
    void FlushOnSight() { Stealth.GuardsOnSight.Flush(), Stealth.CreaturesOnSight.Flush(); }
    void FlushOnDanger() { Stealth.InDanger = false; }
    // To build: who sees him, who is a danger to him, and how the level of being seen follows from that.

    struct Sight {
        void ForgetSeen() { SeenLevel = ForgetDelay = 0, Seen = false; }

        f32 SeenLevel = 0;   ///< 1: he is caught
        f32 ForgetDelay = 0; ///< seconds until that begins to sink
        bool Seen = false;
        DynArray_Z<Agent_ZHdl> GuardsOnSight, CreaturesOnSight;
        bool InDanger = false;
        bool JustReleased = false; ///< by who had caught him; until he stands again
        f32 UnseenTime = 0;        ///< seconds for which nobody sees him
        f32 AttackGraceTime = 0;   ///< and no enemy attacks
        Agent_ZHdl CatcherGuard, CatcherCreature;
    } Stealth;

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
