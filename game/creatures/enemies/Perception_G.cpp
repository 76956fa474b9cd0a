// Whether an enemy perceives the hero or, with SEE_VOL_OBJECT, a thing in its volume.
#include "CommandFuncs_G.h"
#include "DVXGameMgr_G.h"
#include "DetectVolumeAgent_G.h"
#include "Enemies_G.h"
#include "IT_Carrying.h"
#include "LevelAgent_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "RtcScriptAgent_G.h"
#include "States_G.h"

namespace {

bool IsUnderCover(const PlayerMove_G& hero) {
    if (hero.CurrentState == State::CARRYHIDE) return true;
    const IT_Carrying* load = hero.CurrentState == State::SMELLOSEARCH ? IT_Carrying::CarriedBy(hero) : nullptr;
    return load && load->IsOfKind(CarryKind::Cover);
}

bool IsThereToSee(const CreaturesMove_G* c, const Enemies_G& enemy, const PlayerMove_G& hero) {
    if (RtcScriptAgent_G::IsPlayingRtc || LevelAgent().PlayerInteractionsFreezed()) return false;
    // The cheat Stealth doesn't hide the hero from enemies that charge or hide: some levels can be finished only if
    // these enemies notice him.
    const bool needed = enemy.ChargeAttack || c->GetCommandType() == CommandType::Hide;
    if (!needed && Profile().IsCheatActive(Cheat::Stealth)) return false;
    return hero.Agent && !hero.Agent->HasFennimar() && !IsUnderCover(hero);
}

bool IsOverlooked(const CreaturesMove_G* c, const Enemies_G& enemy, const Vec3f& toHero) {
    return enemy.SeeFront && toHero * FrontOf(*c->Node) < 0;
}

bool SeesInVolume(const CreaturesMove_G* c, const Enemies_G& enemy, const Vec3f& toHero) {
    const DetectVolumeAgent_G* volume = enemy.GetDetectVolume();
    if (!volume) return false;
    if (enemy.SeeVol) return volume->IsPlayerInside() && !IsOverlooked(c, enemy, toHero);
    const IT_Carrying* thing = volume->GetLastCarryingObject();
    return thing && !thing->IsHidden();
}

bool SeesNearby(const CreaturesMove_G* c, const Enemies_G& enemy, const PlayerMove_G& hero, const Vec3f& toHero) {
    constexpr f32 BitingReach = 0.07f; // an enemy that bites ignores a hero who is higher above it than this
    const f32 above = hero.IsInState(SP_JUMP) ? hero.JumpTopHeight - c->Position.y : toHero.y;
    if (enemy.NearAttack && above > BitingReach) return false;
    return !IsOverlooked(c, enemy, toHero) && toHero.GetNorm() < enemy.SeeDist;
}

} // namespace

void EnemyPerception(CreaturesMove_G* c) {
    constexpr f32 Memory = 1; // seconds until it may forget the hero
    const Enemies_G* enemy = AsEnemy(c);
    const PlayerMove_G* hero = GetHeroMover();
    if (!enemy || !hero || !IsThereToSee(c, *enemy, *hero)) return;
    if (c->NoticeTime <= 0) {
        const Vec3f toHero = hero->GetPos() - c->Position;
        const bool byVolume = enemy->SeeVol || enemy->SeeVolObject;
        if (!(byVolume ? SeesInVolume(c, *enemy, toHero) : SeesNearby(c, *enemy, *hero, toHero))) return;
        c->NoticeTime = byVolume ? 0 : Memory;
    }
    c->EventFlags |= CreatureEvent::SeesHero;
}
