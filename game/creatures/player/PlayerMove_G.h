/// The mover of a player. Beyond what every creature does (CreaturesMove_G.h), it turns the controller into the command
/// of each frame and opens the pause; holds on to ropes, beams, spots and poles, and rides balls and rafts; burns,
/// blinks, leans, looks about and talks; and finds what hurts him, pushes him aside or wants to be collected.
///
/// Its fields stand in PlayerFields_G.h. A state that only players know takes it in the place of a CreaturesMove_G: see
/// HeroFunc.
///
/// Sources: PlayerMove_G.cpp (life and frame), _Pad, _Footing, _Encounters, _Repulsion, _Holds, _Effects, _Posing.
#pragma once

#include "FriendsMove_G.h"
#include "PlayerFields_G.h"
#include "Stealth_G.h"
#include <optional>
#include <span>

class IT_BallWalk_G;
class Player_G;

class PlayerMove_G : public FriendsMove_G,
                     public PlayerHolds,
                     public PlayerRides,
                     public PlayerLink,
                     public PlayerCarry,
                     public PlayerFate,
                     public PlayerPlace,
                     public PlayerLook,
                     public PlayerSpeech {
public:
    // ---- His life
    void Reset() override;
    void ActionOnActivate() override;
    void Update(f32 dt) override;
    /// He is always drawn.
    void PermanentUpdate(f32 dt) override {}

    // ---- Who he is
    using FriendsMove_G::AsPlayer;
    PlayerMove_G* AsPlayer() override { return this; }
    /// Null once he has left his game.
    Player_G* GetPlayer() const;
    /// -1 then.
    s32 GetPlayerId() const;
    f32 GetRunSpeed() override;
    f32 GetDashSpeed();

    // ---- His pad
    /// His orders, if he has any; else the controller.
    void GetCurrentCommand(f32 dt, PCommand_Z& command) override;
    /// Empty while he has no say.
    PCommand_Z GetPlayerCommand();

    // ---- States
    void ForceCurrentState(State state) override;
    void StartMissionInteractiveState() override;
    /// Puts out the fire that burns.
    void SetFireRunTime(f32 seconds);
    /// He lets go of what holds or carries him: it would fetch him back.
    void PutAt(const Vec3f& position, const Quat& rotation);
    void SetMyFuturePosAndRotToCheckPoint();
    /// He pays by the difficulty, and goes back to his checkpoint. `speed`: with which he falls until then, upwards.
    void FallIntoAbyss(f32 speed);
    /// Right below such feet is ground that stays where it is, and leaves him there unhurt.
    bool IsFirm(const Vec3f& feet) const;
    /// There or a step aside, where nothing is in his way; none when he can't be put down there.
    std::optional<Vec3f> FindFirmPlace(const Vec3f& feet) const;
    /// What holds or carries him, and so isn't in his way.
    void SetSupportNode(const Node_ZHdl& support) { ignoredNode = support; }
    const Node_ZHdl& GetSupportNode() const { return ignoredNode; }

    // ---- What he holds on to
    /// Null: none. The signs on it are hidden meanwhile.
    void SetCurrentRope(ObjRopes_G* rope);
    /// Those that he has hidden before show again.
    void HideSignsOn(const Node_ZHdl& held);
    /// False when there is no rope or beam within 10 units. For missions that begin up there; this game has none.
    bool ForcePlayerOnNearestRope();
    /// Null when there is no free one. For games on balls; this game has none.
    IT_BallWalk_G* ForcePlayerOnNearestBall();
    /// `moveRaft`: it comes to him, not he to it. False when he has one already, or there is no free one.
    bool ForcePlayerOnNearestRaft(bool moveRaft);
    /// Of a free one within 1.5 units; false, and no speed, when there is none.
    bool GetNearestRaftSpeed(Vec3f& out) const;

    // ---- What is seen and heard of him
    /// He has lost health: from now on nothing hits him, until he has been in control again for a while.
    void LoseHealth() { JustHurt = true; }
    bool IsSpared() const { return JustHurt || Flashing; }
    /// He blinks for that long.
    void StartFlashing(f32 seconds);
    void StopFlashing();
    void StopSpeeded();
    /// He may say a line of that group, after its delay.
    void WantGroupDialog(const Name_Z& group);
    void StopLastDialog();

    // ---- What he meets
    /// Pushes him out of an upright cylinder that is as high and as deep as it is wide; `strength` in units / s².
    void RepulseFromPos(const Vec3f& centre, f32 radius, f32 dt, f32 strength);
    /// Collects what his reach touches.
    void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) override;
    void StopParticleFXVolume();
    /// Asked by whoever has him in view. Not while he is held or just let go, nor while he keeps still under a cover.
    bool CanBeSeen() const;

    // ---- What the engine's step asks
    /// Volumes hear of him once the level has been set, and he stands where he wakes.
    void UpdateVolume(SeadZone_Z& zone, bool initial) override;
    f32 GetDepthAdd() const override;
    f32 ClingEdgeBack() const override { return GetPlayerPP(Slot::ClingEdgeBack); }
    f32 ClingEdgeAddY() const override { return -0.02f; }
    f32 ClingEdgeRayAdd() const override { return GetPlayerPP(Slot::ClingEdgeRayAdd); }
    f32 ClingEdgeLandDist() const override { return GetPlayerPP(Slot::ClingEdgeLandDist); }

    Stealth_G Stealth;
    // The debug command "MovePlayerTo"
    bool MoveToRequested = false;
    Vec3f MoveToPosition = VEC3F_NULL;

protected:
    bool BeginFrame(f32 dt, PCommand_Z& command) override;
    void Act(f32 dt, PCommand_Z& command) override;
    void RunState(State state, f32 dt, PCommand_Z& command) override;
    void EndFrame(f32 dt) override;
    void EndStep(f32 turned, f32 dt) override;
    bool MovesSimply() const override { return false; }
    Response GetResponse() const override;

private:
    // PlayerMove_G.cpp
    void RescueIfStuck(f32 dt);
    void StartAnimBlindageIfNeeded();
    void StopAnimBlindageIfNeeded();
    bool IsInDeepWater() const;
    void PressOnPhysics(f32 dt);

    // _Pad
    void ReadSticks(const Player_G& player);
    void CheckPauseButtons(Player_G& player);

    // _Footing
    void NoteFirmPlace() const;
    bool IsInside(const Vec3f& feet) const;
    void RescueFromNothing();

    // _Encounters
    void UpdateFxVolume();
    void CheckHazards();
    void CheckImpactVolumes();
    /// Where volumes that hurt look for him.
    Vec3f AnklesAbove(const Vec3f& feet) const;
    bool IsHurtAt(const Vec3f& feet) const;
    void GetCollectNear(Player_G& player);
    void UpdateDebugTeleport(Player_G& player, f32 dt);

    // _Repulsion
    void UpdateRepulsion(const Player_G& player, f32 dt);
    void StrikeIfInWrath(const Player_G& player, const Creatures_G& other) const;
    void RepulseFromBone(const Agent_Z& figure, s32 boneId, f32 radius, f32 dt, f32 strength);
    void RepulseFromCreature(const Creatures_G& other, f32 dt);

    // _Holds
    void ReleaseStaleHolds();
    void CatchHolds(const PCommand_Z& command);
    void CatchRopeFromJump(std::span<const Vec3f> path);
    void CatchRopeFromFall();
    void LandOn(ObjRopes_G& rope, f32 ratio, State landing);
    void CatchSpot(std::span<const Vec3f> path);
    void KeepApartOnRope(f32 dt);

    // _Effects
    /// One that plays goes on. Without a position it follows him.
    void KeepHeroEffect(const Name_Z& effect, const Vec3f* position = nullptr);
    void StopHeroEffect(const Name_Z& effect);
    void UpdateFire(f32 dt);
    void UpdateWaterEffects();
    void UpdateFlashing(f32 dt);
    void ShowHideableMeshes(bool shown);
    void UpdateDialog(f32 dt);
    void PlayDialog();

    // _Posing
    void Lean(f32 turned, f32 dt);
    void OrientPelvisFromGround(f32 dt);
    void OrientHead(f32 dt);
    bool FindLookTarget(Vec3f& direction) const;
    void BendHead(f32 dt);
    void TurnHeadTowards(f32 dt, bool fading, f32 weight);

    PCommand_Z PadCommand;
    Vec3f RepulseSpeed = VEC3F_NULL;
    bool Repulsed = false;
    f32 CheatTime = 0; ///< seconds until the next debug teleport
};
