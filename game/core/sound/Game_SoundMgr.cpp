/*
 * Keeps a pool of emitters and hands them to agents on request. SetGame fills the pool,
 * PlaySoundWithAgent picks an emitter, and Update drives fading and movement. An emitter whose
 * last sound has ended is reset and can then serve another agent.
 */
#include "Game_SoundMgr.h"
#include "Game_Z.h"
#include "IT_SOUND.h"
#include "ScriptManager_G.h"

Game_SoundMgr* ScriptManager_G::GetSoundMgr() const { return SoundMgr.Get(); }
Game_SoundMgr* GameSoundMgr() { return ScriptMgr().GetSoundMgr(); }

void Game_SoundMgr::SetGame(const Game_ZHdl& owner) {
    constexpr f32 FirstRange = 100;
    constexpr Name_Z Emitter("IT_SOUND");
    ObjectGame_Z::SetGame(owner);
    // Emitters are made only while the pool is empty; a later call just resets those it has.
    if (!emitters.IsEmpty()) return Reset();

    for (s32 i = 0; i < NbEmitters && owner.IsValid(); ++i) {
        const Agent_ZHdl made = owner.Get()->CreateAgentForSystemObject(Emitter, Emitter, NodeFlag::Collides);
        IT_SOUND* emitter = AgentCast<IT_SOUND>(made.Get());
        if (!emitter) return;
        emitters.Add(Handle_Z<IT_SOUND>(emitter->GetHandle()));
        emitter->DisableFlag(AgentFlag::KeptBySuspend);
        emitter->EnableFlag(AgentFlag::StaysSuspended);
        emitter->Suspend();
        emitter->GetNode().Get()->Hide(false);
        emitter->SetPortee(FirstRange);
    }
}

void Game_SoundMgr::Reset() {
    for (const auto& handle : emitters)
        if (IT_SOUND* emitter = handle.Get()) emitter->Reset();
}

void Game_SoundMgr::Update(f32 dt) {
    for (const auto& handle : emitters)
        if (IT_SOUND* emitter = handle.Get(); emitter && !emitter->UpdateDT(dt)) emitter->Reset();
}

template <class Matches>
IT_SOUND* Game_SoundMgr::FindEmitter(Matches matches) const {
    for (const auto& handle : emitters)
        if (IT_SOUND* emitter = handle.Get(); emitter && matches(*emitter)) return emitter;
    return nullptr;
}

void Game_SoundMgr::PlaySoundWithAgent(const Agent_ZHdl& agent, s32 sound, f32 volume, f32 pitch, bool fadeIn,
                                       bool restart, f32 range) {
    // An emitter has one range for all its sounds, so an agent with sounds that carry 50 and 100
    // units takes up two emitters.
    IT_SOUND* emitter =
        FindEmitter([&](const IT_SOUND& e) { return e.IsSoundWithAgent(agent.Get()) && e.GetPortee() == range; });
    // Free means without sounds, not without an agent: an emitter that was reset while it played
    // is taken again only after its sounds have faded.
    if (!emitter) emitter = FindEmitter([](const IT_SOUND& e) { return e.IsFree(); });
    if (emitter) emitter->PlaySoundWithAgent(agent, sound, volume, pitch, fadeIn, restart, range);
}

void Game_SoundMgr::UpdateAgent(const Agent_ZHdl& agent) {
    for (const auto& handle : emitters)
        if (IT_SOUND* emitter = handle.Get(); emitter && emitter->IsSoundWithAgent(agent.Get()))
            emitter->UpdateAgent(agent.Get());
}
