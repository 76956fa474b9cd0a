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

constexpr char SetLine[] = "SetRtc %s %d", LoadLine[] = "LoadRtc %s %d RTC\\%s RtcScriptAgent_G";

/// Whether another cutscene than this one is waiting to be loaded into the slot.
static bool IsReserved(const Game_Z& game, s32 slot, const char* cutscene) {
    String_Z<256> set, load;
    set.Sprintf(SetLine, game.GetGameName(), slot + 1);
    load.Sprintf(LoadLine, game.GetGameName(), slot + 1, cutscene);
    return gData.Cons->IsCommand(Name_Z(set)) && !gData.Cons->IsCommand(Name_Z(load));
}

s32 TakeFreeRtcSlot(const Game_Z& game, const char* cutscene) {
    // All slots up to this one are taken, even if their cutscenes haven't been loaded yet.
    s32& last = ScriptMgr().LastPreloadSlot;
    s32 slot = last < 0 ? game.GetNbRtc() : last + 1;
    while (IsReserved(game, slot, cutscene)) ++slot;
    if (last >= 0) last = slot;
    return slot;
}

void PushRtcLoad(const char* cutscene, const char* world, s32 slot) {
    PushLine("PrintFreeMem");
    PushLine("OpenBF RTC\\%s", cutscene);
    PushLine("PrintFreeMem");
    PushLine(SetLine, world, slot + 1);
    PushLine(LoadLine, world, slot + 1, cutscene);
    PushLine("CloseBF");
    PushLine("PrintFreeMem");
}

void PushRtcPlay(const char* world, s32 slot, const char* fatherDummy, bool fadesIn) {
    PushLine("SetRtcFatherDummy %s", fatherDummy && *fatherDummy ? fatherDummy : "NONE");
    // Ask for the fade only now: another cutscene may still be playing, and its end would use up the request.
    PushLine(fadesIn ? "BlindageFadeAfterRTC" : "PrintFreeMem");
    PushLine("PlayRtc %s %d", world, slot + 1);
    PushLine("PrintFreeMem");
}

void EXT_NoStackLoadAndPlayRtc(const char* cutscene, const char* world, const char* fatherDummy, bool fadesIn) {
    if (gDebug.CheatNoRtc) return;
    if (!ScriptMgr().GetLevelRtc(cutscene, world)) LogLine("Unkown RTC %s in World %s", cutscene, world);
    RunLine("PrintFreeMem");
    const Game_Z* game = FindGameOnWorld(world);
    if (!game) return;
    s32 slot = FindRtcSlot(*game, cutscene);
    if (slot == game->GetNbRtc()) PushRtcLoad(cutscene, world, slot = TakeFreeRtcSlot(*game, cutscene));
    PushRtcPlay(world, slot, fatherDummy, fadesIn);
}
