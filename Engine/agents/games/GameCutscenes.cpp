// The slots in which a game keeps its cutscenes.
#include "ABC_ScriptManager.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "RtcAgent_Z.h"

// Any slot outside the list, negative ones included, gives a null handle, so the caller has to
// test only the handle.
RtcAgent_ZHdl Game_Z::GetRtc(s32 slot) const {
    return slot >= 0 && slot < cutscenes.GetSize() ? cutscenes[slot] : RtcAgent_ZHdl();
}

/// Calls `act` for the cutscene of one slot, or for all of them.
template <class Act>
void Game_Z::ForEachRtc(s32 slot, Act act) const {
    // Slots whose agent is gone are passed over. An unknown slot number matches no index, so `act`
    // is not called and no error is raised.
    for (s32 i = 0; i < cutscenes.GetSize(); ++i)
        if (RtcAgent_Z* agent = cutscenes[i].Get(); agent && (slot == AnyRtc || slot == i)) act(*agent);
}

void Game_Z::SetRtc(s32 slot, const Rtc_ZHdl& cutscene, const Name_Z& agentClass) {
    if (slot < 0 || slot >= cutscenes.GetSize()) return;
    const RtcAgent_ZHdl handle = gData.ScriptMgr->NewAgentOf<RtcAgent_Z>(agentClass);
    RtcAgent_Z* agent = handle.Get();
    // When no agent can be made, the slot keeps the cutscene that it had.
    if (!agent) return;
    cutscenes[slot] = handle;
    agent->SetRtc(cutscene);
    agent->RegisterWithGame(Game_ZHdl(GetHandle()));
}

void Game_Z::StartRtc(s32 slot, s32 offset) {
    if (slot < 0) return;
    // Without a registry GetFirstVp answers -1, and the outer Max turns that into viewport 0. With
    // first viewport 2 and offset 1 the result is 3; a negative offset counts as 0.
    const s32 viewport = Max(GetFirstVp() + Max(offset, 0), 0);
    ForEachRtc(slot, [&](RtcAgent_Z& agent) {
        agent.Start(viewport);
        SendMessage(GameGroup::AllButCutscenes, agent, msg_rtc_started, f32(viewport));
    });
}

void Game_Z::ShutRtc(s32 slot) {
    ForEachRtc(slot, [this](RtcAgent_Z& agent) {
        agent.Shut();
        UnRegisterFromGame(Agent_ZHdl(agent.GetHandle()));
    });
}

// For AnyRtc, one playing cutscene is enough. An empty or unknown slot answers false. ForEachAgent
// relies on this to leave out cutscenes that aren't playing.
bool Game_Z::IsRtcActive(s32 slot) const {
    bool active = false;
    ForEachRtc(slot, [&active](const RtcAgent_Z& agent) { active |= agent.IsPlaying(); });
    return active;
}
