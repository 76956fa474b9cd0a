// Cutscenes of a level, played at once or preloaded; their music; movies; the legal screen.
#include "CutsceneLines_G.h"
#include "DebugSwitches_G.h"
#include "FileHdl_Z.h"
#include "GameCommands.h"
#include "Game_Z.h"
#include "Language_Z.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "LevelManipulator_G.h"
#include "MissionManager_G.h"
#include "Movie_Z.h"
#include "MusicManager_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Region_Z.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScriptExternals_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"

namespace {

using namespace Words;

bool BlindageFadeAfterRTC() { return LevelAgent().fadeAfterRtc = true; }

/// Plays a cutscene of the current level. Always answers false, but nothing in the game reads the answer.
bool DPlayRtc() {
    if (!ScriptMgr().GetLevelRtc(Text(1))) return RefuseUnknown("cutscene in this level", 1);
    EXT_NoStackLoadAndPlayRtc(Text(1), CurrentLevel()->LevelName, nullptr, true);
    return false;
}

bool StackPlayRtc() {
    if (!Game(1)) return false;
    EXT_NoStackLoadAndPlayRtc(Text(2), Text(1), nullptr, true);
    return true;
}

bool WaitEndRtc() {
    if (gDebug.CheatNoRtc) return true;
    if (!Game(1)) return false;
    if (RtcScriptAgent_G::IsPlayingRtc) gData.Cons->EnableFlag(ConsoleFlag::WaitRtcEnd);
    return true;
}

bool SetRtcFatherDummy() {
    if (!Is(1, "NONE")) return Copy(1, RtcScriptAgent_G::dummyRtcStart);
    RtcScriptAgent_G::dummyRtcStart.Empty();
    return true;
}

bool CheatNoRtc() {
    gDebug.CheatNoRtc = IsExactly(1, "ON") || (!IsExactly(1, "OFF") && !gDebug.CheatNoRtc);
    gDebug.CheatNoRtc ? gData.Cons->SetVar("CHEAT_NO_RTC") : gData.Cons->UnVar("CHEAT_NO_RTC");
    return true;
}

// ---- Preloading. Word 1 is the cutscene, word 2 its world.

/// Finds the game whose world the line names. If the cutscene isn't in the level's list, this is only logged: the
/// command uses the cutscene all the same.
Game_Z* GetStage() {
    Game_Z* game = Game(2);
    if (game && !ScriptMgr().GetLevelRtc(Text(1), Text(2))) Refuse("Unkown RTC %s in World %s", Text(1), Text(2));
    return game;
}

bool INITPreLoadingRTC() {
    ScriptMgr().LastPreloadSlot = -1;
    return true;
}

bool SHUTPreLoadingRTC() { return INITPreLoadingRTC() && PushLine("PrintFreeMem"); }

bool PreLoadingRTC() {
    const Game_Z* game = GetStage();
    if (!game) return false;
    if (FindRtcSlot(*game, Text(1)) < game->GetNbRtc()) return true;
    const s32 slot = ScriptMgr().LastPreloadSlot = TakeFreeRtcSlot(*game, Text(1));
    PushRtcLoad(Text(1), Text(2), slot);
    return true;
}

/// Calls `Act` for a preloaded cutscene. Does nothing if the cutscene isn't loaded yet: with CheatNoRtc, missions don't
/// wait until it is.
template <void (*Act)(RtcAgent_Z& agent, s32 slot)>
bool OnPreloaded() {
    const Game_Z* game = GetStage();
    if (!game) return false;
    const s32 slot = FindRtcSlot(*game, Text(1));
    if (RtcAgent_Z* agent = game->GetRtc(slot).Get()) Act(*agent, slot);
    return true;
}

void StartPreLoadedRTC(RtcAgent_Z&, s32 slot) { PushRtcPlay(Text(2), slot, TextIfAny(3)); }

void KeepPreLoadedRunningRTC(RtcAgent_Z& agent, s32) {
    RunLine("PrintFreeMem");
    if (auto* scripted = AgentCast<RtcScriptAgent_G>(&agent)) scripted->ShutAtEnd = false;
}

/// Queues the removal of a preloaded cutscene in front of all waiting lines. One of them may load the cutscene again,
/// and mustn't find the old one.
void SHutPreLoadedRTC(RtcAgent_Z&, s32 slot) {
    PushLineFirst("PrintFreeMem");
    PushLineFirst("ShutRtc %s %d", Text(2), slot + 1);
    PushLineFirst("PrintFreeMem");
    Missions().RtcShut(Name(1));
    LevelAgent().RtcShut();
}

/// Removes a preloaded cutscene, if its level is still there. When a mission ends together with its level, this line
/// runs after the level was removed with all its cutscenes.
bool ShutIfStillThere() { return !FindGameOnWorld(Text(2)) || OnPreloaded<SHutPreLoadedRTC>(); }

// ---- Movies

struct MovieFile {
    String_Z<256> path; ///< without its extension
    u32 flags = 0;
};

/// Finds the file of a movie. There may be a file for everybody, or one for this aspect ratio, for this language or for
/// both; they are tried in this order.
MovieFile ChooseMovieFile(const char* name) {
    constexpr const char* Languages[] = {"_JP", "_US", "_FR", "_SP", "_DE", "_IT", "_DU"};
    const u32 code = u32(GetLanguage(false));
    const char* const language = Languages[code < std::size(Languages) ? code : u32(LangEnglish)];
    const bool isWide = Renderer_Z::IsWide();

    MovieFile plain;
    plain.path.Sprintf(IsPalRegion() ? "VIDEOS\\PAL\\%s" : "VIDEOS\\NTSC\\%s", name);
    for (const char* spoken : {"", language}) {
        for (const char* shape : {"", isWide ? "_16_9" : "_4_3"}) {
            MovieFile variant{plain.path, *shape && isWide ? u32(MovieFlag::FillWidth) : 0};
            variant.path.SprintfCat("%s%s", spoken, shape);
            String_Z<256> file = variant.path;
            if (file.StrCat(".BIK") && FileHdl_Z::DoFileExists(file)) return variant;
        }
    }
    return plain;
}

bool ChoosePlayMovie() {
    if (gData.HasProgramFlag(ProgramFlag::DisableMovie)) return false;
    gData.TimeFactor = 1;
    if (const Player_G* player = MainPlayer(); player && player->GetPlayerMove())
        player->GetPlayerMove()->StopLastDialog();
    PushLineFirst("CheckHandles");

    const MovieFile movie = ChooseMovieFile(Text(1));
    MusicMgr().SetMusicZone(MusicManager_G::NoMusic); // do this first: it is ignored once the movie plays
    if (!gData.MovieMgr->Play(movie.path, movie.flags)) return true;
    LevelAgent().GetLevelManipulator().MovieStarted(!Is(2, "FALSE"));
    return true;
}

bool SetRtcMusic() {
    MusicMgr().SetRtcMusic(Upper(1));
    return true;
}

bool SetRtcSBF() {
    String_Z<256> bank;
    bank.Sprintf("SOUNDS\\DIALOG\\%02d\\EPI\\%s", GetLanguageForWAVE(), Upper(1).Get());
    gData.SoundMgr->OpenStreamBF(bank);
    return true;
}

bool DisplayLegalText() {
    const s32 language = GetLanguage(false);
    PushLineFirst("CheckHandles");
    PushLineFirst("CloseBF");
    PushLineFirst("LoadMaterialLib\tLEVELS\\LOADING\\LEG_%d_L", language);
    return PushLineFirst("OpenBF\tDATAS\\LEG_%d_L", language);
}

constexpr GameCommand CutsceneCommands[] = {
    {"DPlayRtc", DPlayRtc, "cutscene"},
    {"StackPlayRtc", StackPlayRtc, "level cutscene", Exactly},
    {"BlindageFadeAfterRTC", BlindageFadeAfterRTC},
    {"WaitEndRtc", WaitEndRtc, "world", Exactly},
    {"SetRtcFatherDummy", SetRtcFatherDummy, "node|NONE"},
    {"CheatNoRtc", CheatNoRtc, "[ON|OFF]"},
    {"INITPreLoadingRTC", INITPreLoadingRTC},
    {"PreLoadingRTC", PreLoadingRTC, "cutscene world"},
    {"StartPreLoadedRTC", OnPreloaded<StartPreLoadedRTC>, "cutscene world [node]"},
    {"KeepPreLoadedRunningRTC", OnPreloaded<KeepPreLoadedRunningRTC>, "cutscene world"},
    {"SHutPreLoadedRTC", ShutIfStillThere, "cutscene world"},
    {"SHUTPreLoadingRTC", SHUTPreLoadingRTC},
    {"ChoosePlayMovie", ChoosePlayMovie, "movie [FALSE]"},
    {"SetRtcMusic", SetRtcMusic, "tune", Exactly},
    {"SetRtcSBF", SetRtcSBF, "bank", Exactly},
    {"DisplayLegalText", DisplayLegalText},
};

} // namespace

void RegisterCutsceneCommands() { AddGameCommands<CutsceneCommands>(); }
