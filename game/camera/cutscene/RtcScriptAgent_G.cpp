#include "RtcScriptAgent_G.h"
#include "Console_Z.h"
#include "Game_Z.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "RtcPlayer_Z.h"
#include "ScriptManager_G.h"

void RtcScriptAgent_G::Start(s32 onViewport) {
    const Game_Z* game = GetGame().Get();
    RtcPlayer_Z* own = GetPlayer().Get();
    if (!game || !own) return;
    if (!HasFlag(AgentFlag::CutsceneReady) && !dummyRtcStart.IsEmpty()) {
        const Node_ZHdl father = game->GetWorld().Get()->GetNodeByName(Name_Z(dummyRtcStart));
        dummyRtcStart.Empty();
        own->InitRtc(game->GetWorld(), GetRtc(), RtcAgent_ZHdl(GetHandle()), father, onViewport);
        EnableFlag(AgentFlag::CutsceneReady);
    }
    IsPlayingRtc = IsRtcReallyStarted = playing = true;
    RtcAgent_Z::Start(onViewport);
}

bool RtcScriptAgent_G::StopPlaying() {
    if (!std::exchange(playing, false)) return false;
    IsPlayingRtc = IsRtcReallyStarted = false;
    if (gData.Cons) gData.Cons->DisableFlag(ConsoleFlag::WaitRtcEnd);
    return true;
}

void RtcScriptAgent_G::End() {
    if (!StopPlaying()) return;
    RtcAgent_Z::End();
    if (const Game_Z* game = GetGame().Get(); game && ShutAtEnd) PushShut(*game);
    ScriptMgr().GetMissionManager().RtcShut(GetRtcName());
    ScriptMgr().GetLevelAgent().RtcShut();
}

/// Before all that waits; the collection follows the shutting.
void RtcScriptAgent_G::PushShut(const Game_Z& game) const {
    const LevelData_G* level = ScriptMgr().GetCurrentLevelData();
    const LevelRtc* listed = level ? level->GetRtc(GetRtcName()) : nullptr;
    for (s32 slot = 0; slot < game.GetNbRtc(); ++slot) {
        if (game.GetRtc(slot).Get() != this) continue;
        PushLineFirst(listed && listed->CheckHandles ? "AsynchCheckHandles" : "CheckHandles");
        PushLineFirst("ShutRtc %s %d", game.GetGameName(), slot + 1);
    }
}
