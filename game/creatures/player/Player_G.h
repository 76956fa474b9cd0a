/// A creature that can be played: it has a controller, a viewport, a HUD and a checkpoint. The characters that scripts
/// name are its subclasses (Characters_G.cpp).
#pragma once

#include "Action_G.h"
#include "Friends_G.h"
#include "Menus_G.h"
#include <optional>

class InGamePlayer_G;
class PlayerMove_G;
struct InputAction_Z;

/// Indices of `PowerUpTimers`.
namespace PowerUp {
enum : s32 {
    Speed,     ///< his raft is as fast as in a sprint
    Magnet,    ///< only shown on the HUD
    Inversion, ///< his raft goes in the direction opposite to the stick
    Count
};
}
/// Indices of `RaftFlags`.
namespace RaftFlag {
enum : s32 {
    Locked, ///< before and after a race: he sits idle, and the stick has no effect
    Count
};
}

class Player_G : public Friends_G {
    AGENT_Z(Player_G, Friends_G, &Player_G::CheckWarpColor, &Player_G::CheckAnimEvent, &Player_G::CheckHit);

public:
    static inline constinit InstanceList<Player_G> instances;
    /// Null beyond the last.
    static Player_G* GetIndAgent(s32 index) { return index < instances.GetSize() ? instances[index] : nullptr; }

    Player_G();
    ~Player_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void ActivateGame();
    void Reset() override;
    /// These also hide and show his HUD.
    void Suspend() override;
    void Restore() override;
    bool MarkHandles() override;

    /// Null once he has left his game.
    PlayerMove_G* GetPlayerMove() const;

    // ---- Who he is
    virtual const char* namePerso() const { return "NAME"; }
    /// Whether the program plays him, in a race.
    virtual bool IsIAControlled() const { return false; }
    s32 GetPlayerId() const { return PlayerId; }
    void SetPlayerId(s32 slot) override { PlayerId = slot; }
    s32 GetViewportId() const override { return ViewportId; }
    void SetViewportId(s32 viewport) override { ViewportId = viewport; }
    bool HasBoneManipulator() const override { return true; }
    f32 GetPersoHeight() const override { return Tuning(Slot::Height); }
    f32 GetParameterSPEED() const override { return Tuning(Slot::RunSpeed); }
    f32 GetRunAnimSpeed() const override { return Tuning(Slot::RunAnimSpeed); }

    // ---- His controller
    /// The number of his pad; -1 when he has none.
    s32 GetPlayerPad() const;
    const InputAction_Z& GetAction(Action action) const;
    /// Keeps buttons that are held now, or in the next few frames, from counting as newly pressed. So the press that
    /// closes a menu doesn't also make him jump.
    void LatchButtons() { LatchFrames = FramesLatched; }

    // ---- His HUD
    /// Null until he has joined a game.
    InGamePlayer_G* GetPlayerHud() const;
    void ShowPlayerInterface();
    void HidePlayerInterface();
    /// Shows his HUD in his viewport, unless he is hidden.
    void ActivatePlayerInterface();
    void UpdateNeedToBeDrawn();

    // ---- Menus
    /// Whether he is jumping or falling. A question has to wait then: the player might answer it by accident, with his
    /// next jump.
    bool IsInTheAir() const;
    /// Opens a menu, which pauses the game. False while the game is already paused, or is fading to black.
    bool CallMenuPause(MENU_TYPE menu, const MenuParams* params);
    /// Pauses the game to show a text. The companion usually appears with it.
    static void AddTextInfos(s32 text);
    void StopLoopingSounds();

    // ---- His health
    /// Takes health from him. False when nothing can hurt him now.
    bool SetImpact(s32 damage);
    /// True for things that heal, while his health is full.
    bool CantPickUpObject(const Name_Z& object) const;
    void SetLastCheckPointPosAndRot(const Vec3f& position, const Quat& rotation);

    bool GetCollisionMessageIn(s32& id) override;
    bool GetCollisionMessageOut(s32& id) override;
    void ResetCollisionMessages() override;

    // ---- Behaviours
    virtual void CheckWarpColor();
    virtual void CheckAnimEvent();
    virtual void CheckHit();

    Vec3f CheckPointPos = VEC3F_NULL;
    Quat CheckPointRot = QUAT_NULL;
    f32 RunSpeedFactor = 1;               ///< multiplies his run speed while he is boosted
    s32 LatchFrames = 0;                  ///< frames left: see LatchButtons
    std::optional<Vec3f> CameraDirection; ///< the direction in which the chase camera is to look
    // On a raft
    f32 PowerUpTimers[PowerUp::Count] = {}; ///< seconds left
    bool RaftFlags[RaftFlag::Count] = {};

protected:
    const char* GetMoverClass() const override { return "PlayerMove_G"; }

private:
    static constexpr s32 FramesLatched = 5;

    void SetCheckPointHere();
    /// Shows his HUD in a viewport; -1 for none.
    void ShowInViewport(s32 viewport);

    BaseObject_ZHdl PlayerHud;
    s32 PlayerId = 0, ViewportId = 0;
};
using Player_GHdl = Handle_Z<Player_G>;

/// Null while nobody plays in that slot.
Player_G* MainPlayer(s32 slot = 0);
