/// The mover of a player. It does what every creature's mover does (CreaturesMove_G.h), and more:
/// - It turns the controller into the command of each frame, and opens the pause menu.
/// - It lets him hold on to ropes, beams, spots and poles, and ride balls and rafts.
/// - It makes him burn, blink, lean, look around and talk.
/// - It finds what hurts him, pushes him aside or can be collected.
///
/// Its fields are in PlayerFields_G.h. The states that only players have get a PlayerMove_G instead of a
/// CreaturesMove_G: see HeroFunc.
///
/// Sources: PlayerMove_G.cpp (lifecycle and frame), _Pad, _Footing, _Encounters, _Repulsion, _Holds, _Effects, _Posing.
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
    // ---- Lifecycle
    void Reset() override;
    void ActionOnActivate() override;
    void Update(f32 dt) override;
    /// Does nothing: a player isn't hidden or suspended because of his distance.
    void PermanentUpdate(f32 dt) override {}

    // ---- Who he is
    using FriendsMove_G::AsPlayer;
    PlayerMove_G* AsPlayer() override { return this; }
    /// Null once his Player_G is deleted.
    Player_G* GetPlayer() const;
    /// -1 once his Player_G is deleted.
    s32 GetPlayerId() const;
    f32 GetRunSpeed() override;
    f32 GetDashSpeed();

    // ---- His pad
    /// Fills the command from his orders, if he has any, or else from the controller.
    void GetCurrentCommand(f32 dt, PCommand_Z& command) override;
    /// Empty while the player can't control him.
    PCommand_Z GetPlayerCommand();

    // ---- States
    void ForceCurrentState(State state) override;
    void StartMissionInteractiveState() override;
    /// Sets how long he burns from now on. If he is already burning, stops the effect of that fire.
    void SetFireRunTime(f32 seconds);
    /// Puts him somewhere, where he stands still. He lets go of what holds or carries him; otherwise it would take him
    /// back.
    void PutAt(const Vec3f& position, const Quat& rotation);
    void SetMyFuturePosAndRotToCheckPoint();
    /// Lets him fall, then sends him back to his checkpoint. This costs health: more at a higher difficulty, none at
    /// the lowest. `speed` is his vertical speed at first; below 0, it points down.
    void FallIntoAbyss(f32 speed);
    /// Whether he could stand there: the ground right below doesn't move, and nothing hurts him.
    bool IsFirm(const Vec3f& feet) const;
    /// Finds a free place to stand, at `feet` or a little to the side; nothing when there is none.
    std::optional<Vec3f> FindFirmPlace(const Vec3f& feet) const;
    /// Sets what holds or carries him. He doesn't collide with it.
    void SetSupportNode(const Node_ZHdl& support) { ignoredNode = support; }
    const Node_ZHdl& GetSupportNode() const { return ignoredNode; }

    // ---- What he holds on to
    /// Sets the rope, beam or pole that he holds on to; null for none. While he holds on to it, the markers that invite
    /// the player to use it are hidden (ActionHelper_G.h).
    void SetCurrentRope(ObjRopes_G* rope);
    /// Must be called when he leaves a rope or a spot. If Button::Context is held then, he can't catch the same one
    /// again for a moment, unless the player presses the button again.
    void NoteLeaving(const Node_ZHdl& hold);
    /// Shows the markers that the last call has hidden, then hides those on this node.
    void HideSignsOn(const Node_ZHdl& held);
    /// Puts him on the nearest rope or beam; false when there is none within 10 units. For missions that begin up
    /// there; at present, none does.
    bool ForcePlayerOnNearestRope();
    /// Puts him on the nearest free ball; null when there is none. For missions that begin on a ball; at present, none
    /// does.
    IT_BallWalk_G* ForcePlayerOnNearestBall();
    /// Puts him on the nearest free raft; with `moveRaft`, the raft comes to him. False when he is already on a raft,
    /// or there is no free one.
    bool ForcePlayerOnNearestRaft(bool moveRaft);
    /// Gets the speed of the nearest free raft within 1.5 units. If there is none, sets `out` to zero and answers
    /// false.
    bool GetNearestRaftSpeed(Vec3f& out) const;

    // ---- How he looks, and what he says
    /// Must be called when he has lost health. From then on, most hits have no effect on him, until the player has been
    /// in control again for a while.
    void SpareAfterHit() { JustHurt = true; }
    bool IsSpared() const { return JustHurt || Flashing; }
    /// Makes him blink for that long.
    void StartFlashing(f32 seconds);
    void StopFlashing();
    void StopSpeeded();
    /// Lets him say a line of that group, after its delay. He may stay silent, at random or because he has spoken
    /// recently.
    void WantGroupDialog(const Name_Z& group);
    void StopLastDialog();

    // ---- What he meets
    /// Pushes him out of an upright cylinder around `centre`, which is as high as it is wide; `strength` in units / s².
    void RepulseFromPos(const Vec3f& centre, f32 radius, f32 dt, f32 strength);
    /// Collects everything that the sphere `reach` touches.
    void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) override;
    void StopParticleFXVolume();
    /// Whether guards and enemies that keep watch can notice him. Not while he is held or was just let go, and not
    /// while he keeps still under a cover.
    bool CanBeSeen() const;

    // ---- Called by the engine's step
    /// Lets volumes notice him. Does nothing while the level is being set up, because he may still be moved to the
    /// place where a saved game continues.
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
    /// The point at the height of his ankles when his feet are at `feet`. A harmful volume hurts him when this point is
    /// inside.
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
    void FallIfHoldVanished();
    void CatchHolds(const PCommand_Z& command);
    void CatchRopeFromJump(std::span<const Vec3f> path);
    void CatchRopeFromFall();
    void LandOn(ObjRopes_G& rope, f32 ratio, State landing);
    void CatchSpot(std::span<const Vec3f> path);
    bool HasJustLeft(const Node_ZHdl& hold) const { return JustLeftTimer > 0 && hold == JustLeft; }
    void KeepApartOnRope(f32 dt);

    // _Effects
    /// Starts an effect, or lets it continue if it is already playing. Without a position, it follows him.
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
    f32 CheatTime = 0; ///< seconds until a debug teleport is possible again
};
