#include "CutsceneLines_G.h"
#include "Console_Z.h"
#include "DebugSwitches_G.h"
#include "Game_Z.h"
#include "Log_Z.h"
#include "RtcAgent_Z.h"
#include "ScriptExternals_G.h"
#include "ScriptManager_G.h"

s32 FindRtcSlot(const Game_Z& game, const char* cutscene) {
    s32 slot = 0;
    for (; slot < game.GetNbRtc(); ++slot)
        if (const RtcAgent_Z* agent = game.GetRtc(slot).Get(); agent && agent->GetRtcName() == Name_Z(cutscene)) break;
    return slot;
}

/// Whether a cutscene is waiting to be loaded into this slot.
static bool IsReserved(const Game_Z& game, s32 slot) {
    String_Z<80> line;
    line.Sprintf("SetRtc %s %d", game.GetGameName(), slot + 1);
    return gData.Cons->IsCommand(Name_Z(line));
}

s32 TakeFreeRtcSlot(const Game_Z& game) {
    // All slots up to this one are taken, even if their cutscenes haven't been loaded yet.
    s32& last = ScriptMgr().LastPreloadSlot;
    s32 slot = last < 0 ? game.GetNbRtc() : last + 1;
    while (IsReserved(game, slot)) ++slot;
    if (last >= 0) last = slot;
    return slot;
}

void PushRtcLoad(const char* cutscene, const char* world, s32 slot) {
    PushLine("PrintFreeMem");
    PushLine("OpenBF RTC\\%s", cutscene);
    PushLine("PrintFreeMem");
    PushLine("SetRtc %s %d", world, slot + 1);
    PushLine("LoadRtc %s %d RTC\\%s RtcScriptAgent_G", world, slot + 1, cutscene);
    PushLine("CloseBF");
    PushLine("PrintFreeMem");
}

void PushRtcPlay(const char* world, s32 slot, const char* fatherDummy) {
    PushLine("SetRtcFatherDummy %s", fatherDummy ? fatherDummy : "NONE");
    PushLine("PrintFreeMem");
    PushLine("PlayRtc %s %d", world, slot + 1);
    PushLine("PrintFreeMem");
}

void EXT_NoStackLoadAndPlayRtc(const char* cutscene, const char* world, const char* fatherDummy) {
    if (gDebug.CheatNoRtc) return;
    if (!ScriptMgr().GetLevelRtc(cutscene, world)) LogLine("Unkown RTC %s in World %s", cutscene, world);
    RunLine("PrintFreeMem");
    const Game_Z* game = FindGameOnWorld(world);
    if (!game) return;
    s32 slot = FindRtcSlot(*game, cutscene);
    if (slot == game->GetNbRtc()) PushRtcLoad(cutscene, world, slot = TakeFreeRtcSlot(*game));
    PushRtcPlay(world, slot, fatherDummy);
}
