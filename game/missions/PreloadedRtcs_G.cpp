/*
 * Turns requests for cutscenes into console lines that carry the cutscene's name and the current
 * level's name. Load records each name once, AreLoaded looks for the agents of the recorded names
 * in the level's game, and ShutAll sends the closing lines and forgets the names.
 */
#include "PreloadedRtcs_G.h"
#include "Console_Z.h"
#include "CutsceneLines_G.h"
#include "DebugSwitches_G.h"
#include "Game_Z.h"
#include "LevelData_G.h"
#include "RtcAgent_Z.h"
#include "ScriptExternals_G.h"
#include <algorithm>

// Empty when there is no level, which GetStage takes as having no stage.
static const char* LevelName() {
    const LevelData_G* level = CurrentLevel();
    return level ? level->LevelName.Get() : "";
}

static const Game_Z* GetStage() { return *LevelName() ? FindGameOnWorld(LevelName()) : nullptr; }

void PreloadedRtcs_G::Load(const char* name) {
    const auto isIt = [&](const char* known) { return !fstricmp(known, name); };
    if (!*name || !GetStage() || std::ranges::any_of(names, isIt)) return;
    // Must come before the Add below: an empty list is what marks the first cutscene of a batch.
    if (names.IsEmpty()) RunLine("INITPreLoadingRTC");
    names.Add(String_Z<16>(name));
    RunLine("PreLoadingRTC %s %s", name, LevelName());
}

// True for an empty list as well, so a mission that names no cutscene doesn't wait.
bool PreloadedRtcs_G::AreLoaded() const { return gDebug.CheatNoRtc || std::ranges::all_of(names, FindAgent); }

RtcAgent_Z* PreloadedRtcs_G::FindAgent(const char* name) {
    const Game_Z* game = *name ? GetStage() : nullptr;
    return game ? game->GetRtc(FindRtcSlot(*game, name)).Get() : nullptr;
}

void PreloadedRtcs_G::Start(const char* name, const char* father) {
    if (!GetStage()) return;
    PushLine("StartPreLoadedRTC %s %s %s", name, LevelName(), father);
    Keep(name);
}

void PreloadedRtcs_G::Keep(const char* name) {
    if (GetStage()) RunLine("KeepPreloadedRunningRTC %s %s", name, LevelName());
}

void PreloadedRtcs_G::ShutAll() {
    if (GetStage() && !names.IsEmpty()) {
        for (const char* name : names) PushLine("ShutPreloadedRTC %s %s", name, LevelName());
        PushLine("ShutPreloadingRTC %s", LevelName());
    }
    // Done even without a stage, so that names from an old level don't linger and the next Load
    // sends the INIT line again.
    names.Flush();
}
