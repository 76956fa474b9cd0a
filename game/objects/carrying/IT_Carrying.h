/// A thing that creatures pick up, carry and put down: a crate, a stick, a cover to hide under, a firework.
///
/// While it is free, it glows. When its carrier lets it go, it flies, lands and is free again. When it sinks, falls
/// into a teleport zone or an abyss, lands on a springboard or explodes, it is away for a second or more, and then
/// fades in where it started.
///
/// - Its texts say what kind it is (UserDefineInfo_G). Its model needs the sphere DURL. The hero reaches it at the
///   sphere ACTION or, without one, at DURL. If it has a sphere MAGNET, a creature that comes down from a jump nearby
///   is pulled there.
/// - Only its mover and its carrier's mover know who carries it.
///
/// Sources: IT_Carrying.cpp, IT_Carrying_Away.cpp (vanishing, returning, exploding). The states are in states/carry.
#pragma once

#include "InstanceList.h"
#include "Throwable_Z.h"
#include "UserDefineInfo_G.h"

class CreaturesMove_G;
class PlayerMove_G;
class IT_CarryingMove;
class WordList_G;

class IT_Carrying : public Throwable_Z {
    AGENT_Z(IT_Carrying, Throwable_Z, {&IT_Carrying::CheckRespawn, OnDemand}, &IT_Carrying::EnterTeleportZone);

public:
    static void TellWords(WordList_G& words);

    // ---- All things that can be carried. When a part of the level is unloaded, its things lose their nodes, but stay
    // in `instances` until they are deleted.
    static inline constinit InstanceList<IT_Carrying> instances;
    /// Looks for a thing within the player's reach, and makes it his `CarryCandidate`. False when there is none, and
    /// sometimes while he stands on such a thing.
    static bool CollisionWithPlayer(PlayerMove_G& player);
    /// The nearest one, even if it is hidden; null when there is none.
    static IT_Carrying* GetNearestCarrying(const Vec3f& point);
    /// The first one with that model that isn't hidden, or null.
    static IT_Carrying* GetFirstActiveCarrying(const Name_Z& object);
    /// What this mover is carrying; null when it carries nothing of this class.
    static IT_Carrying* CarriedBy(const ObjectThrow_Z& mover);
    static void ResetAll();

    // ---- One thing
    IT_Carrying();
    ~IT_Carrying() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;

    /// Bits of CarryKind.
    u32 GetOptions() const { return info.options; }
    bool IsOfKind(u32 kinds) const { return (info.options & kinds) != 0; }
    /// Whether its node is hidden; also true when it has no node.
    bool IsHidden() const;
    /// Finds the point, in the world, to which the thing pulls a jumping creature on its way down. False when it has
    /// none.
    bool GetMagnetPoint(Vec3f& point) const;
    /// A factor for the gravity of a hero who glides with it.
    f32 GetFlyCoefGravity() const { return flyCoefGravity; }

    // ---- Being carried
    /// Puts it into the carrier's hands. What lies on it stays behind.
    void CarryObject(CreaturesMove_G* carrier);
    /// Makes its carrier let it go; does nothing when it is free. `thrown`: it flies upwards at 45 degrees instead of
    /// horizontally. `hide`: it vanishes, and returns to where it started. A glider does so even without `hide`.
    void StopCarryObject(bool thrown, bool hide);
    bool IsCarriedByPlayer() const;
    /// Null while it is free, or when its carrier isn't a creature.
    CreaturesMove_G* GetCarryingCreature() const;
    /// Whether it is being carried, or is in the air and not hidden.
    bool IsUnderWay() const;

    // ---- Vanishing and returning
    void HideToRespawn(bool withEffect, bool withSound);
    bool IsAway() const { return IsBehaviorActive(&IT_Carrying::CheckRespawn); }
    /// Hides it when it is used up, eaten or delivered. Until a reset or GiveBack, the conditions in its node's text
    /// can't show it again.
    void TakeAway();
    /// Shows it again; false when it hasn't been taken away.
    bool GiveBack();
    /// Hits the creatures and breaks the things within its blast radius.
    void Explode();
    /// Makes it blink, faster and faster, in the last two seconds of its fuse.
    void ManageBlinkTime(f32 dt);

    virtual void CheckRespawn();
    virtual void EnterTeleportZone();

private:
    IT_CarryingMove* GetMover() const;
    ObjectThrow_Z* GetCarrier() const;
    void AddToStaticList(Node_Z& own);
    bool CanBeTaken() const;
    bool IsReached(const Vec3f& from, f32 reach) const;
    void Launch(CreaturesMove_G& carrier, bool thrown, bool hide);
    void CheckCarryingSons(Node_Z* newParent);
    void RestartObject(Node_Z* newParent);
    void ChooseTurning();
    void RefreshVolumes();
    void SetBlack(bool black);
    bool HitCreatures(const Vec3f& centre);

    UserDefineInfo_G info;
    Sphere_Z actionSphere = {VEC3F_NULL, 0.0f}; ///< in the node's space, like magnetPoint
    Vec3f magnetPoint = VEC3F_NULL;             ///< the origin when it has none
    f32 flyCoefGravity = 1;
    bool takenAway = false;
    f32 blinkTime = 0; ///< seconds left
    bool blinkBlack = false;
};
