/// A hostile creature. In a level, a dummy marks its place: a node whose text gives the enemy up to three orders, and
/// says how it perceives, how it attacks and how it takes a hit. The level's generator (EnemyGenerator_G.h) makes the
/// enemy appear there, usually when the camera sees the place.
///
/// It begins with its respawn order or its patrol (orders/). When it notices the hero, it gets its attack order
/// instead; when it loses him, its patrol again. Noticing and attacking are states (states/enemy).
///
/// A new enemy needs no code (sample/README.md, "Add an enemy"):
/// 1. a model in the library SHARED, and "CloneClass DUSTER Enemies_G" in the disc's script;
/// 2. a node in a level, its dummy, with a text such as "GEN_NMY DUSTER;ROUND 0.5;SEE_DIST 2;CHASE;NEAR_ATTACK 0.3".
/// For a new word in such texts, add a field to EnemySettings and a row to the table in Enemies_Text.cpp.
#pragma once

#include "Friends_G.h"
#include "GuardLimits_G.h"
#include "PCom_Z.h"
#include "Words_G.h"

class DetectVolumeAgent_G;
class EnemyDummyGen;

/// What an enemy's texts can set; the values here are the defaults.
struct EnemySettings {
    /// How a hit throws it back.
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
    bool SeeVol = false;       ///< it sees the hero in its dummy's volume, instead of within SeeDist
    bool SeeVolObject = false; ///< it sees things that are carried into that volume
    bool SeeFront = false;     ///< it doesn't see behind itself
    bool SeeGuard = false;     ///< as a wanderer (WanderingSpline), it watches for the hero like a guard
    bool Alarm = false;        ///< it plays Anim::Alarm after noticing him
    GuardLimits_G GuardLimits;

    // Attacking
    bool NearAttack = false, BounceAttack = false, ThiefAttack = false, ChargeAttack = false, ThrowAttack = false;
    f32 NearAttackDist = 0.5f, BounceAttackDist = 0.5f, ThiefAttackDist = 0.6f;
    /// Only for an enemy that hides (CommandType::Hide): how near the hero must be for it to snatch what he carries.
    /// This is the square of the distance: 4 means 2 units.
    f32 AttackDist = 2;
    f32 SlideDist = UsualSlideDist; ///< how far it slides after a charge that has hit nothing
    f32 ThrowTime = 0;              ///< seconds from one throw to the next
    bool Wrath = false;             ///< it dies when the hero comes close, if the cheat Wrath is active

    // How much of its life a hit takes. Below 0, a stick or punch has no effect at all.
    f32 StickImpact = 1, PunchImpact = 0.5f, BombImpact = 0;
    bool StickEject = false, PunchEject = false;
    Flight StickEjectParams = UsualStickFlight, PunchEjectParams = UsualPunchFlight;
    Name_Z EjectFx;               ///< an effect that follows it while it is thrown
    f32 DazedTime = 0;            ///< how long it is dazed after a hit, in seconds
    bool DazedImpact = false;     ///< it can be hit while dazed
    bool NoTapetteImpact = false; ///< traps don't catch it

    bool OpenSas = false; ///< airlocks open for it
};

class Enemies_G : public Friends_G, public EnemySettings {
    AGENT_Z(Enemies_G, Friends_G, {&Enemies_G::CheckEvent, OnDemand});

public:
    static void TellWords(WordList_G& words);
    /// Words that are only read when it is hit or dies.
    static constexpr Words_G EffectWords{{{"IMPACT_FX", Takes::Name}, {"DEATH_FX", Takes::Name}}};

    Enemies_G() { EnableKind(AgentKind::Enemy); }
    /// Also restores the defaults in EnemySettings.
    void Reset() override;

    bool IsEnemy() const override { return true; }
    bool IsInWrath() const override { return Wrath; }
    f32 GetPersoHeight() const override { return PersoHeight; }
    f32 GetParameterSPEED() const override { return Speed; }
    f32 GetRunAnimSpeed() const override { return RunAnimSpeed; }
    f32 GetWalkAnimSpeed() const override { return WalkAnimSpeed; }
    f32 GetRunningGravity() const override { return RunningGravity; }
    void SetRunningGravity(f32 gravity) { RunningGravity = gravity; }
    /// Sets the default gravity, or none for an enemy that goes through walls.
    void RestoreDefaultRunningGravity();
    void UpdateGuardParameters(GuardLimits_G& limits) const { GuardLimits.Override(limits); }
    void SetBallImpact() { abilities |= CreatureCan::BallImpactable; }

    // ---- Where it comes from. Each function answers null when there is nothing to find.
    EnemyDummyGen* GetDummy() const;
    Node_Z* GetDummyNode() const;
    DetectVolumeAgent_G* GetDetectVolume() const;

    // ---- Its orders
    /// Reads the text of its object, then that of its node, which comes from its dummy. Without a dummy it reads
    /// nothing, and the log says so.
    void GetCommandsFromUserdefine() override;
    /// Replaces all orders with its respawn order or, if it has none, its patrol. Without either, the orders stay.
    void CheckDefaultCommand() override;
    /// Removes all orders. Then starts its patrol, if it has one.
    void BackToPatrol();

    /// Removes the enemy from the level, and makes its dummy count it as beaten.
    void KillEnemy();
    /// Makes the enemy throw a stone or snatch a thing when the animation of its attack sends msg_anim_grab.
    /// ListenForGrab switches this function on for the time of the attack.
    virtual void CheckEvent();

    std::optional<Vec3f> LastHitPos; ///< where it was when it was last hit: what it drops lands there

private:
    void InterPretUserDefine(const Node_Z& place, const UserDefine_Z* text);
    void ThrowStone(const Vec3f& start);

    bool stoneReported = false; ///< the log already says that it has nothing to throw
};

/// Null for a creature that isn't an enemy.
Enemies_G* AsEnemy(const CreaturesMove_G* c);

/// Finds the velocity with which a thing must be thrown from `from` to hit `to`. `speed` is its horizontal part; `drag`
/// is per second. False when `to` is out of reach, or straight above or below.
bool PST_TOOLS_CalcDynParam(Vec3f& velocity, const Vec3f& from, const Vec3f& to, f32 gravity, f32 drag, f32 speed);
