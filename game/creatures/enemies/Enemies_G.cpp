/*
 * Handles an enemy's reset and death, gives it its default orders and lets it throw stones at the
 * player. A grab message from the animation makes CheckEvent call ThrowStone, which takes a
 * projectile from the item manager and launches it with the velocity that PST_TOOLS_CalcDynParam
 * works out. An enemy that the generator knows has a dummy there, which supplies its detection
 * volume and removes it on death.
 */
#include "Enemies_G.h"
#include "CreaturesMove_G.h"
#include "DetectVolumeAgent_G.h"
#include "EditorText_G.h"
#include "EnemyGenerator_G.h"
#include "GameParticleMgr_G.h"
#include "ItemMgr_G.h"
#include "Log_Z.h"
#include "Message_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Skel_Z.h"
#include "States_G.h"
#include "ThrownMove_G.h"

Enemies_G* AsEnemy(const CreaturesMove_G* c) {
    return c->Agent->IsEnemy() ? static_cast<Enemies_G*>(c->Agent) : nullptr;
}

// ---- Lifecycle

void Enemies_G::Reset() {
    Friends_G::Reset();
    // Resets just the EnemySettings part to its defaults; the hit position and the ability bit
    // have to be cleared separately.
    static_cast<EnemySettings&>(*this) = {};
    LastHitPos.reset();
    abilities &= ~u32(CreatureCan::BallImpactable);
}

void Enemies_G::KillEnemy() {
    CreaturesMove_G* mover = GetMover();
    Node_Z* body = GetNode().Get();
    if (!mover || !body) return;
    const auto effect = EXT_Getparameter(body, EffectWords["DEATH_FX"]);
    if (GameParticleMgr_G* particles = effect ? ParticleMgr() : nullptr) {
        const Vec3f place = body->GetWorldTranslation();
        particles->PlayParticle(effect->Name(1), nullptr, true, &place);
    }
    if (PlayerMove_G* hero = GetHeroMover(); hero && mover->GetCommandType() == CommandType::Tapette)
        hero->WantGroupDialog(Name_Z("KILL_NMY"));
    mover->Dead = mover->MustDisappear = true;
    if (EnemyDummyGen* dummy = GetDummy())
        dummy->Remove();
    else
        Sleep();
}

void Enemies_G::RestoreDefaultRunningGravity() {
    const CreaturesMove_G* mover = GetMover();
    SetRunningGravity(mover && mover->HasEvent(CreatureEvent::NoDecor) ? 0 : UsualGravity);
}

// ---- Where it comes from

EnemyDummyGen* Enemies_G::GetDummy() const {
    const EnemyGenerator_G* generator = EnemyGenerator();
    return generator ? generator->GetDummyForAgent(*this) : nullptr;
}

Node_Z* Enemies_G::GetDummyNode() const {
    const EnemyDummyGen* dummy = GetDummy();
    return dummy ? dummy->GetNode().Get() : nullptr;
}

DetectVolumeAgent_G* Enemies_G::GetDetectVolume() const { return DetectVolumeAgent_G::Of(GetDummyNode()); }

// ---- Its orders

void Enemies_G::CheckDefaultCommand() {
    // A respawn command takes precedence over the patrol, and only one of them is added.
    const PCom_Z& first = RespawnCommand.type != CommandType::None ? RespawnCommand : PatrolCommand;
    if (CreaturesMove_G* mover = GetMover(); mover && first.type != CommandType::None)
        mover->PCom_AddCommand(true, first);
}

void Enemies_G::BackToPatrol() {
    CreaturesMove_G* mover = GetMover();
    if (!mover) return;
    mover->ResetCommandStack();
    if (PatrolCommand.type != CommandType::None) mover->PCom_AddCommand(true, PatrolCommand);
}

// ---- Throwing

void Enemies_G::CheckEvent() {
    CreaturesMove_G* mover = GetMover();
    if (!mover || !Message(msg_anim_grab)) return;
    if (mover->CurrentState == State::ATTACKTHIEF || mover->CurrentState == State::HIDEATTACK) {
        mover->EventFlags |= CreatureEvent::GrabMoment;
        return;
    }
    const RegMessage_Z& message = GetMessage();
    // The bone is a bare pointer, so it is used only while the skeleton's handle is valid.
    // Otherwise the stone starts at the body's origin.
    const BoneNode_Z* hand = message.skeleton.IsValid() ? message.bone : nullptr;
    if (const Node_Z* body = GetNode().Get())
        ThrowStone(body->GetWorldMatrix() * (hand ? hand->GetWorldTranslation() : VEC3F_NULL));
}

void Enemies_G::ThrowStone(const Vec3f& start) {
    constexpr f32 AimHeight = 0.2f, Drag = 0.2f, Spin = 24;
    constexpr f32 Near = 0.5f, LobSpeed = 3, ThrowSpeed = 5;
    ItemMgr_G* items = ItemMgr();
    Vec3f target, velocity;
    if (!items || !GetPlayerPos(target)) return;
    target.y += AimHeight;
    const f32 speed = (target - start).HGetNorm() < Near ? LobSpeed : ThrowSpeed;
    // Aim before taking an item, so that a target out of reach costs none.
    if (!PST_TOOLS_CalcDynParam(velocity, start, target, UsualGravity, Drag, speed)) return;

    const Agent_ZHdl item = items->UseItem(Name_Z("IT_PROJECTILE01"));
    if (ThrownMove_G* stone = ThrownMove_G::Of(item.Get())) {
        // The horizontal part of the velocity has the length `speed`, so this is a unit vector and
        // the spin keeps its size of 24 at either speed.
        const Vec3f direction = Vec3f(velocity.x, 0, velocity.z) / speed;
        return stone->ThrowObjectFollowPlayer(start, velocity, (direction ^ VEC3F_UP) * -Spin);
    }
    items->LetItem(item);
    if (const Node_Z* place = GetDummyNode(); place && !std::exchange(stoneReported, true))
        LogLine("Node %s: IT_PROJECTILE01 isn't a stone to throw", place->GetDebugName());
}

bool PST_TOOLS_CalcDynParam(Vec3f& velocity, const Vec3f& from, const Vec3f& to, f32 gravity, f32 drag, f32 speed) {
    const Vec3f way = to - from;
    const f32 distance = way.HGetNorm();
    // Drag limits the reach to speed / drag: 5 / 0.2 is 25 units, and from there on the logarithm
    // below has no finite value. A target straight above or below would give a time of 0 to divide
    // by.
    if (distance < 1e-6f || distance * drag >= speed) return false;
    const f32 time = distance / speed; // without drag
    velocity = way / time;
    // With drag the flight lasts -log1p(-time * drag) / drag, longer than `time`, so gravity needs
    // more compensation. Distance 5, speed 5 and drag 0.2 give time 1 and a flight of about 1.116
    // s; velocity.y then gains about 0.579 * gravity instead of 0.5 * gravity.
    if (drag == 0)
        velocity.y += 0.5f * gravity * time;
    else
        velocity.y -= gravity / drag * (std::log1p(-time * drag) / (time * drag) + 1);
    return true;
}
