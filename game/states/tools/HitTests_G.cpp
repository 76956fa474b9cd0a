#include "HitTests_G.h"
#include "DVXGameMgr_G.h"
#include "Enemies_G.h"
#include "GuardAgent_G.h"
#include "IT_Bumper.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

static bool IsWandering(const CreaturesMove_G* c) { return c && c->GetCommandType() == CommandType::WanderingSpline; }

bool PST_DoesImpactPlayer(const CreaturesMove_G* c) {
    using namespace CreatureEvent;
    const PlayerMove_G* player = c->AsPlayer();
    if (!player || !c->HasEvent(AnyHit)) return false;
    if (c->Agent->HasFennimar() && !c->HasEvent(HarmfulContact)) return false;
    if (player->IsSpared() && !c->HasEvent(Ejected | EjectedToPoint | CaughtInChase)) return false;
    if (player->Stealth.JustReleased && !c->HasEvent(Ejected)) return false;
    return !(c->HasEvent(Attacks) && IsSafeFromEnemies());
}

bool PST_DoesImpactEnemy(const CreaturesMove_G* c) {
    const Enemies_G* enemy = AsEnemy(c);
    if (!enemy || !c->HasEvent(CreatureEvent::AnyHit) || IsWandering(c)) return false;
    if (c->HasEvent(CreatureEvent::Punched) && enemy->PunchImpact < 0) return false;
    return !(c->HasEvent(CreatureEvent::StickHit) && enemy->StickImpact < 0);
}

bool PST_DoesImpactHeight(const CreaturesMove_G* c) {
    const PlayerMove_G* player = c->AsPlayer();
    return player && !player->Stealth.JustReleased &&
           c->JumpTopHeight - c->Position.y > c->GetPlayerPP(Slot::HurtingDrop) &&
           !IT_Bumper::ThrowsBackAtOnce(c->GroundNode.Get());
}

bool PST_IsSeenByHuman(const CreaturesMove_G* c) {
    const PlayerMove_G* player = c->AsPlayer();
    if (!player || player->Stealth.SeenLevel < 1) return false;
    // `viewers` are those who see the hero, guards first. If there is a guard, it catches him. Otherwise he is caught
    // only if all of them are wandering creatures.
    const auto& viewers = player->Stealth.GetViewers();
    const auto wanders = [](const Agent_ZHdl& agent) {
        const Creatures_G* watcher = AgentCast<Creatures_G>(agent.Get());
        return watcher && IsWandering(watcher->GetMover());
    };
    return !viewers.IsEmpty() && (AgentCast<GuardAgent_G>(viewers[0].Get()) || std::ranges::all_of(viewers, wanders));
}

s32 DamageByDifficulty(const DamageScale& scale) {
    const Difficulty difficulty = Profile().GetDifficulty();
    return difficulty == Difficulty::Nightmare ? scale[2] : difficulty == Difficulty::Difficult ? scale[1] : scale[0];
}

void Hurt(PlayerMove_G* c, s32 points) { c->GetPlayer()->SetImpact(points); }

bool IsHeroDead() { return ScriptMgr().PlayerSave.IsPlayerDead(); }

bool IsDying(const CreaturesMove_G& player) {
    constexpr State Fatal[] = {State::IMPACT, State::IMPACTFALL, State::TELEPORTFALL, State::DROWN};
    const State doing = player.CurrentState;
    return doing == State::DEATHBLUR || (IsHeroDead() && std::ranges::count(Fatal, doing) > 0);
}

void NoteSetback(Setback type, f32 weight) {
    constexpr f32 RememberedFor = 180; // seconds until a setback no longer counts
    LevelManipulator_G::Get().AddNewDifficultyEvent(type, weight, RememberedFor);
}

bool IsShielded() { return Profile().IsCheatActive(Cheat::Shielded); }
bool IsSafeFromEnemies() { return Profile().IsCheatActive(Cheat::NoDamage); }
