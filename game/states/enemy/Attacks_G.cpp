// An enemy notices the hero and attacks him. An attack only records the hit in the hero's mover. The hero's own states
// then react to it, and take his health.
#include "Carry_G.h"
#include "CommandFuncs_G.h"
#include "DetectVolumeAgent_G.h"
#include "Enemies_G.h"
#include "IT_Break.h"
#include "IT_Carrying.h"
#include "LevelAgent_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "StateTools_G.h"

namespace {

// The slide also divides its distance by this speed to get its time, so a change here alters how
// long it slides, not how far.
constexpr f32 ChargeSpeed = 2;

/// The hero, if an attack in that direction would hit him; otherwise null.
PlayerMove_G* HeroInReach(const CreaturesMove_G* c, const Vec3f& direction) {
    // Both the offset and the radius of the sphere that is tested. With a unit direction, it
    // reaches from the enemy's own position to 0.3 units ahead; a hero exactly on its edge isn't
    // hit.
    constexpr f32 Reach = 0.15f;
    PlayerMove_G* hero = GetHeroMover();
    return hero && (hero->GetPos() - (c->Position + direction * Reach)).GetNorm() < Reach ? hero : nullptr;
}

/// Hits the hero. The attack counts as a success for `successTime` seconds: if it ends in that time and the enemy still
/// sees the hero, the enemy gloats.
void Strike(CreaturesMove_G* c, PlayerMove_G& hero, u64 hit, const Vec3f& direction, f32 successTime = 1) {
    // `hit` may be 0, from UnlessFrozen. Then the hero gets no event, but the impact values and
    // the success time are still set.
    hero.EventFlags |= hit;
    hero.ImpactVector = -direction;
    hero.ImpactDamage = 1;
    c->GloatTime = successTime;
}

u64 UnlessFrozen(u64 hit) { return LevelAgent().PlayerInteractionsFreezed() ? 0 : hit; }

// What counts is whether the success still holds in the frame when the time is up, not whether the
// hero was hit at some point.
bool CheckAttackOver(CreaturesMove_G* c) {
    return CheckTimeUp(c, PST_TOOLS_DoesAttackSucceeded(c) ? State::ATTACKSUCCESS : State::WAIT);
}

/// Starts a state with its first animation. `StartDuration` is the length of that animation.
void BeginWindUp(CreaturesMove_G* c, s32 anim) {
    PST_TOOLS_InitNormalState(c);
    PST_TOOLS_SetAnim(c, anim);
    c->StartDuration = PST_GETCURANIMDURATION(c);
}

// Answers false so that a state can end a chain of checks with it: the enemy stands only if no
// check asked for another state.
bool StandFacingHero(CreaturesMove_G* c, f32 dt) {
    FaceHeroNow(c);
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

/// Lets the hero say that he was noticed, if the enemy is near and in front of him.
void LetHeroRemark(const CreaturesMove_G* c) {
    PlayerMove_G* hero = GetHeroMover();
    if (!hero) return;
    constexpr f32 SameFloor = 0.5f, Near = 2;
    const Vec3f fromHero = c->Position - hero->GetPos();
    if (Abs(fromHero.y) < SameFloor && fromHero.GetNorm2() < Near * Near && fromHero * hero->GetFront() > 0)
        hero->WantGroupDialog(Name_Z("NOTICED"));
}

bool RunsIntoBreakable(CreaturesMove_G* c, const Vec3f& front) {
    constexpr f32 Height = 0.1f, Reach = 0.5f;
    const Segment_Z line = Segment_Z::Along(c->Position + VEC3F_UP * Height, front, Reach);
    for (s32 i = 0; i < IT_Break::instances.GetSize(); ++i)
        if (IT_Break::instances[i]->TestBreak(BreakBy::Charge, line, c)) return true;
    return false;
}

// Asks the volume again, since the thing that PST_TOOLS_DoesAttackThief saw may be gone by the
// time of the grab. The old carrier lets go before the thief takes hold.
void Snatch(CreaturesMove_G* c) {
    const Enemies_G* enemy = AsEnemy(c);
    const DetectVolumeAgent_G* volume = enemy ? enemy->GetDetectVolume() : nullptr;
    IT_Carrying* thing = volume ? volume->GetLastCarryingObject() : nullptr;
    if (!thing) return;
    thing->StopCarryObject(false, false);
    thing->CarryObject(c);
}

} // namespace

// Alert is set on leaving, however the state ends, even by a hit. The attack tests demand it, so
// they answer false until the enemy has finished noticing.
bool PST_Func_Notice(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    const Enemies_G* enemy = AsEnemy(c);
    if (c->StateLeaving) {
        c->EventFlags |= CreatureEvent::Alert;
        return false;
    }
    if (c->StateEntered) {
        BeginWindUp(c, Anim::Notice);
        const CommandType attack = enemy ? enemy->AttackCommand.type : CommandType::None;
        if (attack != CommandType::None && attack != c->GetCommandType())
            c->PCom_AddCommand(true, enemy->AttackCommand);
        LetHeroRemark(c);
    }
    // TimeInState counts on from the entry, so the alarm's length is added to the old limit. With
    // a notice of 1.2 s and an alarm of 0.8 s, WAIT is asked for after 2 s.
    if (c->TimeInState > c->StartDuration) {
        if (!enemy || !enemy->Alarm || c->CurrentAnim == Anim::Alarm) return c->Request(State::WAIT);
        PST_TOOLS_SetAnim(c, Anim::Alarm);
        c->StartDuration += PST_GETCURANIMDURATION(c);
    }
    if (CheckEnemyHit(c)) return true;
    FaceHero(c);
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

// The enemy turns to the hero in every frame, so the blow follows him. While he stays in reach,
// each frame in which the animation can hit strikes him again and renews the success time.
bool PST_Func_NearAttack(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) BeginTimedState(c, Anim::NearAttack);
    if (CheckAttackOver(c) || CheckHits(c)) return true;
    StandFacingHero(c, dt);
    const Vec3f front = FrontOf(*c->Node);
    if (PlayerMove_G* hero = PST_TOOLS_CanHitFromAnim(c) ? HeroInReach(c, front) : nullptr)
        Strike(c, *hero, CreatureEvent::Blow, front);
    return false;
}

bool PST_Func_AttackSuccess(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Lingers = 1; // seconds for which the enemy stays after it has gloated
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        BeginTimedState(c, Anim::Gloat);
        c->StateDuration += Lingers;
    }
    return CheckTimeUp(c) || CheckHits(c) || StandFacingHero(c, dt);
}

bool PST_Func_AttackThrow(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 UsualThrowTime = 3; // how long a creature that isn't an enemy stays in this state, in seconds
    if (c->StateLeaving) {
        // Runs on each way out, so a throw that a hit or a near attack cuts short doesn't leave
        // the enemy listening.
        ListenForGrab(c, false);
        return false;
    }
    if (c->StateEntered) {
        const Enemies_G* enemy = AsEnemy(c);
        BeginWindUp(c, Anim::Throw);
        ListenForGrab(c, true);
        // This limits the state, not the animation. With a throw animation of 1 s and a ThrowTime
        // of 3, the last 2 s are for gloating; a ThrowTime below 1 cuts the throw off.
        c->StateDuration = enemy ? enemy->ThrowTime : UsualThrowTime;
    }
    if (PST_TOOLS_DoesNearAttack(c)) return c->Request(State::NEARATTACK);
    if (CheckHits(c)) return true;
    if (c->CurrentAnim != Anim::Gloat && c->TimeInState > c->StartDuration) PST_TOOLS_SetAnim(c, Anim::Gloat);
    return CheckTimeUp(c) || StandFacingHero(c, dt);
}

bool PST_Func_AttackBounce(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    // The leap lasts 0.6 - 0.43 = 0.17 s and so covers about 0.32 units.
    constexpr f32 LeapsAt = 0.43f, LandsAt = 0.6f, LeapSpeed = 1.9f;
    if (c->StateLeaving) return false;
    if (c->StateEntered) BeginTimedState(c, Anim::Bounce);
    if (CheckAttackOver(c) || CheckHits(c)) return true;

    if (c->TimeInState < LeapsAt) {
        FaceHero(c);
        // Overwritten until the leap starts, then kept: the hero can dodge by moving off this
        // line, since the enemy no longer aims.
        c->StateDir = FrontOf(*c->Node);
    } else if (c->TimeInState < LandsAt) {
        PST_TOOLS_ForceHSpeed(c, dt, c->StateDir * LeapSpeed);
        if (PlayerMove_G* hero = HeroInReach(c, c->StateDir))
            Strike(c, *hero, UnlessFrozen(CreatureEvent::BounceHit), c->StateDir);
        return false;
    }
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

bool PST_Func_AttackCharge(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    // The run covers up to 2 units. A hit leaves this state at once, and the success is used only
    // when ATTACKCHARGEIMPACT ends, so SuccessTime has to outlast that animation.
    constexpr f32 RunTime = 1, SuccessTime = 3;
    if (c->StateLeaving) {
        ListenForGrab(c, false);
        return false;
    }
    if (c->StateEntered) {
        BeginWindUp(c, Anim::ChargeStart);
        ListenForGrab(c, true);
    }
    if (CheckHits(c)) return true;

    const Vec3f front = FrontOf(*c->Node);
    if (c->CurrentAnim == Anim::ChargeStart) {
        if (c->TimeInState <= c->StartDuration) return StandFacingHero(c, dt);
        PST_TOOLS_SetAnim(c, Anim::ChargeRun);
        c->StateDir = front;
    }
    if (c->TimeInState > c->StartDuration + RunTime) return c->Request(State::ATTACKCHARGESLIDE);
    PST_TOOLS_ForceHSpeed(c, dt, c->StateDir * ChargeSpeed);

    // A hero who swings a stick isn't hit.
    if (PlayerMove_G* hero = HeroInReach(c, front); hero && hero->CurrentState != State::CARRYUSESTICK) {
        Strike(c, *hero, UnlessFrozen(CreatureEvent::ChargeHit), front, SuccessTime);
        return c->Request(State::ATTACKCHARGEIMPACT);
    }
    return RunsIntoBreakable(c, front) && c->Request(State::ATTACKCHARGEIMPACT);
}

bool PST_Func_AttackChargeImpact(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) BeginTimedState(c, Anim::ChargeImpact);
    if (CheckHits(c) || CheckAttackOver(c)) return true;
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

bool PST_Func_AttackChargeSlide(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    // StateTimer holds a distance here, not a time. It is set once on entry and read in the later
    // frames, so nothing in this state may count it down.
    f32& slideDist = c->StateTimer;
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        const Enemies_G* enemy = AsEnemy(c);
        BeginTimedState(c, Anim::ChargeSlide);
        c->StateDir = FrontOf(*c->Node);
        slideDist = enemy ? enemy->SlideDist : EnemySettings::UsualSlideDist;
    }
    if (c->CurrentAnim != Anim::ChargeSlide) {
        if (CheckAttackOver(c)) return true;
    } else if (c->TimeInState > c->StateDuration) {
        // The turn follows within the same state, and its length is added to the time so far. Only
        // during this second animation can CheckAttackOver end the state.
        PST_TOOLS_SetAnim(c, Anim::ChargeTurn);
        c->StateDuration += PST_GETCURANIMDURATION(c);
        c->SetMyPositionToFaceNow(c->Position - FrontOf(*c->Node));
    }
    if ((!c->HasEvent(CreatureEvent::Blow) && CheckPlayerHit(c)) || CheckHiddenHit(c) || CheckEnemyHit(c)) return true;

    // A slide distance of 1 takes 1 / 2 = 0.5 s. If the slide animation ends sooner, the movement
    // ends with it.
    if (c->CurrentAnim == Anim::ChargeSlide && c->TimeInState < slideDist / ChargeSpeed)
        PST_TOOLS_ForceHSpeed(c, dt, c->StateDir * ChargeSpeed);
    else
        PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

bool PST_Func_AttackThief(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->ClearPositionToFace();
        ListenForGrab(c, false);
        return false;
    }
    if (c->StateEntered) {
        const PlayerMove_G* hero = GetHeroMover();
        const IT_Carrying* his = hero ? IT_Carrying::CarriedBy(*hero) : nullptr;
        BeginTimedState(c, his && his->IsOfKind(CarryKind::Stick) ? Anim::StealStick : Anim::Steal);
        if (hero) {
            FaceHero(c);
            ListenForGrab(c, true);
            // The thief's hands must be empty before the grab: when the time is up, a load in them
            // leads to CARRYWAIT, whether it was stolen or not.
            DropLoad(c);
        }
    }
    if (CheckTimeUp(c, c->GetCarried().IsValid() ? State::CARRYWAIT : State::WAIT) || CheckEnemyHit(c)) return true;
    if (c->HasEvent(CreatureEvent::GrabMoment)) Snatch(c);
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

// Checks no hits, so from within only the time ends the state. A stick forces a creature with the
// command Tapette into IMPACTENEMIES from outside.
bool PST_Func_TapetteAttack(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) BeginTimedState(c, Anim::NearAttack);
    if (CheckTimeUp(c)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    c->SetTotalSpeed(VEC3F_NULL);
    c->SetWatchTotalSpeed(VEC3F_NULL);
    c->SetRunForce(VEC3F_NULL);
    return false;
}
