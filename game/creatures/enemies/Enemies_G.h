/// A hostile creature. It is lent to a dummy of the level's generator, whose text says what it does: up to three
/// orders, how it perceives, how it attacks and how it takes a hit.
///
/// It begins with its respawn order or its patrol (orders/). Noticing the hero swaps that for its attack order, losing
/// him swaps it back; noticing and attacking are states (states/enemy).
///
/// A new enemy takes no code (sample/README.md, "Add an enemy"):
/// 1. a model in the library SHARED, and "CloneClass DUSTER Enemies_G" in the disc's script;
/// 2. a node in a level, its dummy, with a text such as "GEN_NMY DUSTER;ROUND 0.5;SEE_DIST 2;CHASE;NEAR_ATTACK 0.3".
/// A new word for such a text is a field of EnemySettings and a row in Enemies_Text.cpp, which has all of them.
#pragma once

#include "Friends_G.h"
#include "GuardLimits_G.h"
#include "PCom_Z.h"
#include "Words_G.h"

class DetectVolumeAgent_G;
class EnemyDummyGen;

/// What its texts say; the values here are those of an enemy without any.
struct EnemySettings {
    /// How it is thrown back.
    struct Flight {
        f32 height, length, speed;
    };
    static constexpr Flight UsualStickFlight = {0.2f, 0.4f, 0.7f}, UsualPunchFlight = {0.15f, 0.25f, 0.6f};
    static constexpr f32 UsualGravity = 9.81f, UsualSlideDist = 1.3f;

    PCom_Z PatrolCommand, AttackCommand, RespawnCommand; ///< CommandType::None: it has none

    // Its body
    f32 Speed = 1.4f;
    f32 RunAnimSpeed = 1, WalkAnimSpeed = 1;
    f32 PersoHeight = 0.2f;
    f32 RunningGravity = UsualGravity;

    // Perceiving
    f32 SeeDist = 3;
    bool SeeVol = false;       ///< the hero in its dummy's volume, in the place of that distance
    bool SeeVolObject = false; ///< or what he carries into it
    bool SeeFront = false;     ///< not behind it
    bool SeeGuard = false;     ///< a wanderer has a guard's eyes
    bool Alarm = false;        ///< it makes a fuss after noticing him
    GuardLimits_G GuardLimits;

    // Attacking
    bool NearAttack = false, BounceAttack = false, ThiefAttack = false, ChargeAttack = false, ThrowAttack = false;
    f32 NearAttackDist = 0.5f, BounceAttackDist = 0.5f, ThiefAttackDist = 0.6f;
    f32 AttackDist = 2;             ///< a hider's, squared
    f32 SlideDist = UsualSlideDist; ///< after a charge that has met nothing
    f32 ThrowTime = 0;              ///< seconds from one throw to the next
    bool Wrath = false;             ///< with the shop's extra, the hero's touch beats it

    // What a hit takes of its life; below 0 it doesn't even notice.
    f32 StickImpact = 1, PunchImpact = 0.5f, BombImpact = 0;
    bool StickEject = false, PunchEject = false;
    Flight StickEjectParams = UsualStickFlight, PunchEjectParams = UsualPunchFlight;
    Name_Z EjectFx;               ///< follows it as it flies
    f32 DazedTime = 0;            ///< seconds, after a hit
    bool DazedImpact = false;     ///< it can be hit meanwhile
    bool NoTapetteImpact = false; ///< traps spare it

    bool OpenSas = false; ///< airlocks let it through
};

class Enemies_G : public Friends_G, public EnemySettings {
    AGENT_Z(Enemies_G, Friends_G, {&Enemies_G::CheckEvent, OnDemand});

public:
    static void TellWords(WordList_G& words);
    /// Asked for when it is hit or dies.
    static constexpr Words_G EffectWords{{{"IMPACT_FX", Takes::Name}, {"DEATH_FX", Takes::Name}}};

    Enemies_G() { EnableKind(AgentKind::Enemy); }
    /// It forgets what its texts have said.
    void Reset() override;

    bool IsEnemy() const override { return true; }
    bool IsInWrath() const override { return Wrath; }
    f32 GetPersoHeight() const override { return PersoHeight; }
    f32 GetParameterSPEED() const override { return Speed; }
    f32 GetRunAnimSpeed() const override { return RunAnimSpeed; }
    f32 GetWalkAnimSpeed() const override { return WalkAnimSpeed; }
    f32 GetRunningGravity() const override { return RunningGravity; }
    void SetRunningGravity(f32 gravity) { RunningGravity = gravity; }
    /// None for an enemy that goes through walls.
    void RestoreDefaultRunningGravity();
    void UpdateGuardParameters(GuardLimits_G& limits) const { GuardLimits.Override(limits); }
    void SetBallImpact() { abilities |= CreatureCan::BallImpactable; }

    // ---- Where it comes from; each is null when it has none
    EnemyDummyGen* GetDummy() const;
    Node_Z* GetDummyNode() const;
    DetectVolumeAgent_G* GetDetectVolume() const;

    // ---- Its orders
    /// Its object's text, then its node's. Without a dummy it complains and reads nothing.
    void GetCommandsFromUserdefine() override;
    /// Its respawn order, or else its patrol, replaces all.
    void CheckDefaultCommand() override;
    /// Without a patrol it is left with no order.
    void BackToPatrol();

    /// It is counted as beaten, and goes back to the pool.
    void KillEnemy();
    /// On while an attack waits for msg_anim_grab: then it throws a stone, or tells its state to snatch.
    virtual void CheckEvent();

    std::optional<Vec3f> LastHitPos; ///< where what it drops comes to lie

private:
    void InterPretUserDefine(const Node_Z& place, const UserDefine_Z* text);
    void ThrowStone(const Vec3f& start);

    bool stoneReported = false; ///< the log has been told that it has nothing to throw
};

/// Null for a creature that is none.
Enemies_G* AsEnemy(const CreaturesMove_G* c);

/// The velocity with which something thrown `from` comes down on `to`; `speed` is its level part, `drag` per second.
/// False when that is out of reach, or straight above or below.
bool PST_TOOLS_CalcDynParam(Vec3f& velocity, const Vec3f& from, const Vec3f& to, f32 gravity, f32 drag, f32 speed);
