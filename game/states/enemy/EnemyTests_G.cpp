/*
 * Decides from the event flags, the enemy's settings and the hero's mover whether an enemy may
 * change what it does. Seeing the hero starts a random delay; when it has run out, the notice
 * state follows and sets Alert on leaving. From then on AsHunter lets the enemy through to the
 * attack tests as long as it also sees the hero. Losing him clears Alert again, and the whole path
 * starts over. The tests only answer; the states that call them ask for the attack.
 */
#include "EnemyTests_G.h"
#include "DetectVolumeAgent_G.h"
#include "Enemies_G.h"
#include "IT_Carrying.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Random_Z.h"
#include "States_G.h"

namespace {

/// The creature as an enemy, if it is one that is alert and sees the hero; otherwise null.
const Enemies_G* AsHunter(const CreaturesMove_G* c) {
    return c->HasEvent(CreatureEvent::Alert) && c->HasEvent(CreatureEvent::SeesHero) ? AsEnemy(c) : nullptr;
}

/// Whether the enemy may make this attack now. `reach`: the setting for its greatest distance; null for any distance.
bool MayAttack(const CreaturesMove_G* c, bool EnemySettings::*attack, f32 EnemySettings::*reach = nullptr) {
    const Enemies_G* enemy = AsHunter(c);
    const PlayerMove_G* hero = enemy && enemy->*attack ? GetHeroMover() : nullptr;
    if (!hero || hero->Stealth.AttackGraceTime > 0) return false;
    // Compares squares, and the limit itself still counts: with a reach of 3, a squared distance
    // of 9 passes.
    return !reach || (hero->GetPos() - c->Position).GetNorm2() <= enemy->*reach * enemy->*reach;
}

// A thing that lies free counts only while its node collides. One in the hands of a creature that
// isn't a player can't be stolen, so thieves don't rob each other.
bool CanBeStolen(const IT_Carrying& thing) {
    if (thing.IsHidden() || thing.IsAway()) return false;
    const CreaturesMove_G* carrier = thing.GetCarryingCreature();
    if (!carrier) return thing.GetNode().Get()->HasFlag(NodeFlag::Collides);
    return carrier->AsPlayer() && carrier->CurrentState != State::CARRYUSESTICK;
}

} // namespace

bool PST_TOOLS_DoesNotice(CreaturesMove_G* c, f32 dt) {
    using namespace CreatureEvent;
    if (!c->HasEvent(SeesHero) || c->HasEvent(Alert) || !AsEnemy(c)) return false;
    // The flag makes sure that the delay is drawn once, not in every frame. A drawn delay of 0.6
    // runs out after about 0.3 s.
    if (!c->HasEvent(AboutToNotice)) {
        c->EventFlags |= AboutToNotice;
        c->NoticeDelay = Random();
        return false;
    }
    c->NoticeDelay -= dt; // the mover counts it down, too, so it runs at double speed
    return c->NoticeDelay < 0;
}

void GiveUpLostHero(CreaturesMove_G* c) {
    using namespace CreatureEvent;
    Enemies_G* enemy = c->HasEvent(Alert) && !c->HasEvent(SeesHero) ? AsEnemy(c) : nullptr;
    if (!enemy || c->GetCarried().IsValid()) return;
    enemy->BackToPatrol();
    // AboutToNotice goes too, or the next sighting would go on with the old, used-up delay.
    c->EventFlags &= ~(Alert | AboutToNotice);
}

bool PST_TOOLS_DoesNearAttack(const CreaturesMove_G* c) {
    return MayAttack(c, &EnemySettings::NearAttack, &EnemySettings::NearAttackDist);
}

bool PST_TOOLS_DoesAttackBounce(const CreaturesMove_G* c) {
    return MayAttack(c, &EnemySettings::BounceAttack, &EnemySettings::BounceAttackDist);
}

bool PST_TOOLS_DoesAttackThrow(const CreaturesMove_G* c) { return MayAttack(c, &EnemySettings::ThrowAttack); }
bool PST_TOOLS_DoesAttackCharge(const CreaturesMove_G* c) { return MayAttack(c, &EnemySettings::ChargeAttack); }

bool PST_TOOLS_DoesAttackThief(const CreaturesMove_G* c) {
    const Enemies_G* enemy = AsHunter(c);
    const DetectVolumeAgent_G* volume = enemy && enemy->ThiefAttack ? enemy->GetDetectVolume() : nullptr;
    const IT_Carrying* thing = volume ? volume->GetLastCarryingObject() : nullptr;
    Vec3f place;
    // `place` is filled only by the last call, so that has to succeed before the distance is
    // worked out.
    if (!thing || !CanBeStolen(*thing) || !volume->GetLastCarryingObjectPos(place)) return false;
    return (place - c->GetPos()).GetNorm2() < enemy->ThiefAttackDist * enemy->ThiefAttackDist;
}

bool PST_TOOLS_DoesAttackSucceeded(const CreaturesMove_G* c) { return AsHunter(c) && c->GloatTime > 0; }

void ListenForGrab(CreaturesMove_G* c, bool on) {
    if (Enemies_G* enemy = AsEnemy(c))
        on ? enemy->ActivateBehavior(&Enemies_G::CheckEvent) : enemy->DeactivateBehavior(&Enemies_G::CheckEvent);
}

void FaceHero(CreaturesMove_G* c) {
    if (Vec3f hero; GetPlayerPos(hero)) c->SetPositionToFace(hero);
}

void FaceHeroNow(CreaturesMove_G* c) {
    if (Vec3f hero; GetPlayerPos(hero)) c->SetMyPositionToFaceNow(hero);
}
