/// Something that a creature picks up, carries and puts down: a crate, a stick, a cover to hide under, a firework.
///
/// Free, it glows. It is carried, flies when it is let go, lands and is free again. One that sinks, falls into a
/// teleport zone, lands on a springboard or explodes is away for a second or more, then fades in where it began.
///
/// - Its texts say what kind it is (UserDefineInfo_G). Its model needs the sphere DURL; ACTION is where it is reached,
///   MAGNET draws jumps onto it.
/// - Who carries it is known to the two movers alone.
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

    // ---- All of them. Those of a part of the level that has left keep their place, without a node.
    static inline constinit InstanceList<IT_Carrying> instances;
    /// Makes the first that he can reach his `CarryCandidate`; false when there is none.
    static bool CollisionWithPlayer(PlayerMove_G& player);
    /// Hidden ones count; null when the level has none.
    static IT_Carrying* GetNearestCarrying(const Vec3f& point);
    /// The first of that model that isn't hidden, or null.
    static IT_Carrying* GetFirstActiveCarrying(const Name_Z& object);
    /// Null when that mover carries none.
    static IT_Carrying* CarriedBy(const ObjectThrow_Z& mover);
    static void ResetAll();

    // ---- One of them
    IT_Carrying();
    ~IT_Carrying() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;

    /// CarryKind
    u32 GetOptions() const { return info.options; }
    bool IsOfKind(u32 kinds) const { return (info.options & kinds) != 0; }
    /// By the level; also when it has no node.
    bool IsHidden() const;
    /// In the world; false when it has none.
    bool GetMagnetPoint(Vec3f& point) const;
    /// For who glides with it: a factor of his gravity.
    f32 GetFlyCoefGravity() const { return flyCoefGravity; }

    // ---- Being carried
    /// What lies on it stays behind.
    void CarryObject(CreaturesMove_G* carrier);
    /// `thrown`: upwards at 45 degrees instead of level. `hide`: it goes home. Nothing happens to one that is free.
    void StopCarryObject(bool thrown, bool hide);
    bool IsCarriedByPlayer() const;
    /// Null while it is free, or when who carries it is no creature.
    CreaturesMove_G* GetCarryingCreature() const;
    /// Carried, or seen flying.
    bool IsUnderWay() const;

    // ---- Going home
    void HideToRespawn(bool withEffect, bool withSound);
    bool IsAway() const { return IsBehaviorActive(&IT_Carrying::CheckRespawn); }
    /// It is used up, eaten or delivered: hidden, whatever the rules of its node say, until a reset or GiveBack.
    void TakeAway();
    /// False when it hasn't been taken away.
    bool GiveBack();
    /// Hits the creatures and breaks the things within its blast radius.
    void Explode();
    /// It blinks ever faster in the last two seconds of its fuse.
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
    Sphere_Z actionSphere = {VEC3F_NULL, 0.0f}; ///< in the node's space, like the next
    Vec3f magnetPoint = VEC3F_NULL;             ///< the origin: none
    f32 flyCoefGravity = 1;
    bool takenAway = false;
    f32 blinkTime = 0; ///< seconds left
    bool blinkBlack = false;
};
