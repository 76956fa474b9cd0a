// A hider is an enemy that lies still, rattles when the hero comes, and swallows what he carries. The things that it
// has swallowed are listed in its EnemyDummyGen, the place where it appears. An explosion beats the hider, and so does
// a thing that explodes, when the hider snatches it. Then it gives everything back.
#include "Carry_G.h"
#include "EditorText_G.h"
#include "Enemies_G.h"
#include "EnemyDummyGen.h"
#include "GameParticleMgr_G.h"
#include "IT_Break.h"
#include "IT_Carrying.h"
#include "MissionManager_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "StateTools_G.h"

namespace {

EnemyDummyGen* DummyOf(const CreaturesMove_G* c) { return AsEnemy(c) ? AsEnemy(c)->GetDummy() : nullptr; }

bool Stay(CreaturesMove_G* c, f32 dt) {
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

bool CheckExplosion(CreaturesMove_G* c) {
    return c->HasEvent(CreatureEvent::Explosion) && c->Request(State::HIDEDEATHANIM);
}

bool IsPreyNear(const CreaturesMove_G* c) {
    constexpr f32 SameFloor = 0.3f;
    const Enemies_G* enemy = AsEnemy(c);
    const PlayerMove_G* hero = GetHeroMover();
    const IT_Carrying* prey = hero ? IT_Carrying::CarriedBy(*hero) : nullptr;
    if (!enemy || !prey || prey->IsOfKind(CarryKind::Glider)) return false;
    const Vec3f apart = c->Position - hero->GetPos();
    return Abs(apart.y) < SameFloor && apart.GetNorm2() < enemy->AttackDist;
}

/// Takes from the hero what he carries. Sets `StateFlag` if that is a thing that explodes.
void SnatchToHide(CreaturesMove_G* c) {
    DropLoad(c);
    const PlayerMove_G* hero = GetHeroMover();
    IT_Carrying* prey = hero ? IT_Carrying::CarriedBy(*hero) : nullptr;
    if (!prey) return;
    Missions().CarryingEaten(*prey, *c);
    c->StateFlag = prey->IsOfKind(CarryKind::Chili);
    prey->StopCarryObject(false, false);
    prey->CarryObject(c);
}

/// Takes the load away and stores it in the dummy. A thing that explodes goes back to its place in the level instead.
void Swallow(CreaturesMove_G* c) {
    IT_Carrying* prey = IT_Carrying::CarriedBy(*c);
    if (!prey) return;
    const bool explodes = prey->IsOfKind(CarryKind::Chili);
    prey->StopCarryObject(false, explodes);
    if (explodes) return;
    prey->TakeAway();
    if (EnemyDummyGen* dummy = DummyOf(c)) dummy->HiddenObjects.Add(Handle_Z<IT_Carrying>(prey->GetHandle()));
}

/// Throws out the thing that was swallowed last. Each thing flies in a different direction from the one before.
void SpitOut(CreaturesMove_G* c, EnemyDummyGen& dummy) {
    const s32 count = dummy.HiddenObjects.GetSize();
    IT_Carrying* prey = dummy.HiddenObjects.Last().Get();
    dummy.HiddenObjects.Remove(count - 1);
    if (!prey || !prey->GiveBack()) return; // a reset has put it back
    prey->CarryObject(c);
    c->SetMyPosAndRot(c->GetPos(), Quat(f32(count % 4) * Pi / 2, VEC3F_UP), false, true);
    prey->StopCarryObject(true, false);
}

void SetOpacity(const CreaturesMove_G* c, f32 opacity) {
    if (ObjectDatas_Z* data = c->Node->GetObjectDatas()) data->SetDfltColor(Color(1, 1, 1, opacity));
}

void Burst(CreaturesMove_G* c) {
    constexpr f32 BlastRadius = 0.3f, Middle = 0.07f;
    const Vec3f middle = c->Position + VEC3F_UP * Middle;
    const auto effect = EXT_Getparameter(c->Node, Enemies_G::EffectWords["IMPACT_FX"]);
    if (GameParticleMgr_G* particles = effect ? ParticleMgr() : nullptr)
        particles->PlayParticle(effect->Name(1), nullptr, true, &middle);
    if (EnemyDummyGen* dummy = DummyOf(c)) dummy->DropCollect(c->Position, c->Position);
    PlaySound(c, Sound::Explosion);
    SetOpacity(c, 0);
    IT_Break::BreakByBlast(c->Position, BlastRadius);
}

} // namespace

bool PST_Func_HideWait(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        BeginTimedState(c, Anim::Idle);
        if (Enemies_G* enemy = AsEnemy(c)) enemy->SetRunningGravity(0);
        c->DisableFlag(MoverFlag::HitsWorld | MoverFlag::HitsWalls);
    }
    if (c->HasEvent(CreatureEvent::SeesHero)) return c->Request(State::HIDERATTLE);
    return CheckExplosion(c) || Stay(c, dt);
}

bool PST_Func_HideRattle(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) BeginTimedState(c, Anim::Notice);
    if (CheckExplosion(c) || (!c->HasEvent(CreatureEvent::SeesHero) && CheckTimeUp(c, State::HIDEWAIT))) return true;
    return IsPreyNear(c) ? c->Request(State::HIDEATTACK) : Stay(c, dt);
}

bool PST_Func_HideAttack(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        ListenForGrab(c, false);
        Swallow(c);
        return false;
    }
    if (c->StateEntered) {
        BeginTimedState(c, Anim::HideAttack);
        c->StateFlag = false;
        FaceHero(c);
        ListenForGrab(c, true);
    }
    if (CheckExplosion(c) || CheckTimeUp(c, c->StateFlag ? State::HIDEDEATHANIM : State::HIDEATTACKEND)) return true;
    if (c->HasEvent(CreatureEvent::GrabMoment)) SnatchToHide(c);
    c->DisableNodeFlag(NodeFlag::Collides);
    c->DisableFlag(MoverFlag::HitsThings);
    return Stay(c, dt);
}

bool PST_Func_HideAttackEnd(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) BeginTimedState(c, Anim::Notice);
    return CheckExplosion(c) || CheckTimeUp(c, State::HIDEWAIT) || Stay(c, dt);
}

bool PST_Func_HideDeathAnim(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        BeginTimedState(c, Anim::EnemyDeath);
        c->SetDead(true);
        DropLoad(c);
    }
    return CheckTimeUp(c, State::HIDEDEATH) || Stay(c, dt);
}

bool PST_Func_HideDeath(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 SpitPeriod = 0.1f, LeastTime = 0.5f;
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        Burst(c);
        c->StateTimer = 0;
    }
    PST_TOOLS_ResetHSpeed(c, dt);
    EnemyDummyGen* dummy = DummyOf(c);
    if ((c->StateTimer -= dt) >= 0 || !dummy) return false;
    c->StateTimer = SpitPeriod;
    if (!dummy->HiddenObjects.IsEmpty()) {
        SpitOut(c, *dummy);
    } else if (c->TimeInState > LeastTime) {
        SetOpacity(c, 1);
        AsEnemy(c)->KillEnemy();
    }
    return false;
}
