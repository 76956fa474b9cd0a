/*
 * Lets the console control games, players, cameras, cutscenes and the parts of a level.
 * RegisterGameMgrCommand hands the console a table that pairs each command's name with a function.
 * The functions take no arguments: they read the current command's words from the console, where
 * word 0 is the command itself, so NbWords is one more than the number of parameters. Most return
 * false when the words don't fit or name nothing usable, and otherwise pass the work on to the
 * game or a manager.
 */
#include "ABC_Message_Engine.h"
#include "ABC_ScriptManager.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "Heap_Z.h"
#include "Language_Z.h"
#include "LodAgent_Z.h"
#include "Parameters_Z.h"
#include "Renderer_Z.h"
#include "StreamAgent_Z.h"

// In these commands, players, teams and cutscenes are counted from 1, and viewports from 0. Only "ResetGame" counts the
// viewports from 1, too.

// ---- The parameters of the commands

static s32 NbWords() { return gData.Cons->GetNbParam(); }
static bool IsNumber(s32 word) { return gData.Cons->IsParamFloat(word); }
static s32 Number(s32 word) { return gData.Cons->GetParamInt(word); }
/// Turns the number in a word, which is counted from 1, into an index, which is counted from 0.
static s32 Index(s32 word) { return Max(Number(word), -INT32_MAX) - 1; }
static Name_Z Name(s32 word) { return Name_Z(gData.Cons->GetParamStr(word)); }

/// The world that word 1 names.
static World_ZHdl GetWorld() { return World_ZHdl(gData.ClassMgr->GetObjectByName(Name_Z("World_Z"), Name(1))); }
/// The game in the world that word 1 names; NoGame and null when there is none.
static s32 GetGameId() { return gData.GameMgr->GetGameIdByWorld(GetWorld()); }
static Game_Z* GetGame() { return gData.GameMgr->GetGame(GetGameId()); }

/// A player that a command names: word 1 is the game's world, word 2 the player's number.
struct Player {
    Game_Z* game = nullptr;
    s32 slot = -1;
};
// Fills in the player and checks that the slot exists in that game, whether or not anyone plays in
// it. In a game with 2 slots, the words 1 and 2 give slots 0 and 1, while 0 gives -1 and 3 gives
// 2, and both are refused.
static bool GetPlayer(Player& player) {
    player = {GetGame(), Index(2)};
    return player.game && player.slot >= 0 && player.slot < player.game->GetNbPlayers();
}

/// The game in a viewport, counted from 0; null when there is none.
static Game_Z* GetGameIn(s32 viewport) {
    // The number comes straight from a command, so its range is checked before the game manager is
    // asked about it.
    const bool isShown = viewport >= 0 && viewport < gData.MainRdr->GetNbViewport();
    return isShown ? gData.GameMgr->GetGame(gData.GameMgr->GetGameFromViewPort(viewport)) : nullptr;
}

// ---- Parts of a level

static SubWorld_ZHdl GetPart() { return SubWorld_ZHdl(gData.ClassMgr->GetObjectByName(Name_Z("SubWorld_Z"), Name(2))); }

/// The world's entry for a part; null when it has none.
static SubWorldData_Z* FindEntry(const Game_Z& game, s32 id, SubWorldData_Z::Kind kind) {
    // The id is the level's own number for the part, not a position in the list. Parts and data
    // are looked up by kind as well, so the kind must match the command.
    const s32 index = game.GetSubId(id, kind);
    return index >= 0 ? &game.GetWorld().Get()->GetSubLevels()[index] : nullptr;
}

static bool LoadSubLevel() {
    Game_Z* game = GetGame();
    if (NbWords() != 4 || !game) return false;
    game->AddSubLevel(GetPart(), Number(3));
    return true;
}

static bool LoadSubData() {
    Game_Z* game = GetGame();
    const SubWorld_ZHdl part = GetPart();
    if (NbWords() != 4 || !game || !part.IsValid()) return false;
    SubWorldData_Z* entry = FindEntry(*game, Number(3), SubWorldData_Z::SubData);
    // An id that the world doesn't list is not an error: the command does nothing and still
    // succeeds. The two commands that remove parts do the same.
    if (!entry) return true;
    entry->part = part;
    // Swaps Coming for Present and leaves the other bits as they are, so a part marked Leaving
    // keeps that mark.
    entry->state = (entry->state & ~SubWorldData_Z::Coming) | SubWorldData_Z::Present;
    part.Get()->UnHide(Game_ZHdl(game->GetHandle()));
    // Sent last, so the entry is up to date and the part has been unhidden when the agents hear of
    // it.
    game->SendMessage(GameGroup::AllButCutscenes, msg_sublevel_loaded, f32(entry->id));
    return true;
}

/// Removes the part's nodes. If the data comes from archives, also clears the entry's handle to the part, so that the
/// part can be deleted.
static void RemovePart(const Game_Z& game, SubWorldData_Z& entry) {
    if (SubWorld_Z* part = entry.part.Get()) part->Remove(Game_ZHdl(game.GetHandle()));
    // If the script hasn't closed the part's archive, close it now. While it is open, the part can't be deleted, and so
    // can't be loaded again. Leave any other archive open: the script may be about to add a part from it.
    const auto* agent = static_cast<StreamAgent_Z*>(gData.ScriptMgr->GetStreamAgent().Get());
    if (agent && agent->HasLoaded(entry.part)) gData.ClassMgr->CloseBigFile();
    // The handle is cleared last because Remove and HasLoaded above still need it. When the data
    // doesn't come from archives, the entry keeps its handle.
    if (gData.ClassMgr->IsBigFileRead) entry.part = {};
}

static bool RemoveSubData() {
    const Game_Z* game = GetGame();
    if (NbWords() < 3 || !game) return false;
    SubWorldData_Z* entry = FindEntry(*game, Number(2), SubWorldData_Z::SubData);
    if (!entry) return true;
    // Clears just these two bits, so a part that is marked Coming stays marked. RemoveSubLevel, in
    // contrast, clears the whole state.
    entry->state &= ~(SubWorldData_Z::Present | SubWorldData_Z::Leaving);
    RemovePart(*game, *entry);
    if (gData.Cons->GetParamFloat(3) != 0) gData.ClassMgr->CheckHandles();
    return true;
}

static bool RemoveSubLevel() {
    const Game_Z* game = GetGame();
    if (NbWords() != 3 || !game) return false;
    SubWorldData_Z* entry = FindEntry(*game, Number(2), SubWorldData_Z::SubLevel);
    if (!entry) return true;
    entry->state = 0;
    RemovePart(*game, *entry);
    return true;
}

// ---- Games

template <GameScreen_Z Screen>
static bool SetGame() {
    // One function serves SetGame and SetMonoGame, which differ only in the template argument: a
    // screen for each player or a shared one. The number of players must lie between 1 and
    // MaxPlayers.
    const World_ZHdl world = GetWorld();
    const s32 nbPlayers = Number(2);
    if (NbWords() < 3 || !IsNumber(2) || !world.IsValid() || nbPlayers < 1 || nbPlayers > Game_Z::MaxPlayers)
        return false;
    // The class of the camera agents is optional and is read only when there are exactly three
    // parameters.
    const Name_Z camera = NbWords() == 4 ? Name(3) : Name_Z("CameraAgent_Z");
    gData.GameMgr->AddGame(world, gData.Cons->GetParamStr(1), nbPlayers, Screen, camera);
    return true;
}

/// Shows the game in that many viewports; -1: in as many as before.
static bool Show(s32 nbViewports) {
    const s32 game = GetGameId();
    if (game == GameManager_Z::NoGame) return false;
    gData.GameMgr->ActivateGame(game, nbViewports);
    return true;
}
static bool ActivateGame() { return NbWords() == 2 && Show(-1); }
static bool SwitchGameToMono() { return NbWords() == 2 && Show(1); }
static bool SwitchGameToMulti() { return NbWords() == 3 && Show(Number(2)); }

static bool DeactivateGame() {
    const s32 game = GetGameId();
    if (NbWords() != 2 || game == GameManager_Z::NoGame) return false;
    gData.GameMgr->DeactivateGame(game);
    return true;
}

static bool RemoveGame() {
    if (NbWords() != 2 || !GetWorld().IsValid()) return false;
    gData.GameMgr->RemoveGame(GetGameId(), true);
    return true;
}

// Looks for the active game whose range of viewports contains the given one. If a game has 2
// viewports from index 1, it covers 1 and 2, so "ResetGame 3" becomes index 2 and resets it.
// Inactive games are passed over, and without a match the command fails.
static bool ResetGame() {
    if (NbWords() != 2 || !IsNumber(1)) return false;
    const s32 viewport = Index(1);
    for (s32 id = 0; id < gData.GameMgr->GetNbGames(); ++id) {
        const Game_Z* game = gData.GameMgr->GetGame(id);
        if (!game || !game->IsActive()) continue;
        const s32 first = game->GetFirstVp();
        if (viewport < first || viewport >= first + game->GetNbVp()) continue;
        gData.GameMgr->ResetGame(id);
        return true;
    }
    return false;
}

// ---- Players

static bool AddGamePlayer() {
    Player player;
    if (NbWords() < 4 || !IsNumber(2) || !GetPlayer(player)) return false;
    // The team is optional. Team 1 becomes index 0, and -1 means that the command named no team.
    const s32 team = NbWords() == 5 ? Index(4) : -1;
    player.game->AddGamePlayer(player.slot, Name(3), team);
    return true;
}

static bool RemoveGamePlayer() {
    Player player;
    if (NbWords() != 3 || !GetPlayer(player)) return false;
    // Must be read before the removal, which empties the slot. The handles are checked only if a
    // player really was there.
    const bool wasThere = player.game->GetPlayer(player.slot).IsValid();
    player.game->RemoveGamePlayer(player.slot);
    if (wasThere) gData.ClassMgr->CheckHandles();
    return true;
}

// Makes a plain function for each method of Game_Z that takes just a slot, so the command table
// can hold it like the others.
template <void (Game_Z::*Act)(s32 slot)>
static bool WithPlayer() {
    Player player;
    if (NbWords() != 3 || !GetPlayer(player)) return false;
    (player.game->*Act)(player.slot);
    return true;
}

static bool PlayerGotoCoord() {
    const bool hasViewport = NbWords() == 5 && IsNumber(4);
    if ((NbWords() != 4 && !hasViewport) || !(IsNumber(1) || IsNumber(2) || IsNumber(3))) return false;
    // Without a fourth parameter, the players of viewport 0 are moved.
    const s32 viewport = hasViewport ? Number(4) : 0;
    const Game_Z* game = GetGameIn(viewport);
    if (!game) return false;
    const Console_Z& words = *gData.Cons;
    const Vec3f place = {words.GetParamFloat(1), words.GetParamFloat(2), words.GetParamFloat(3)};
    // Moves every player shown in that viewport, so players who share a screen all land on the
    // same spot. They keep their rotation.
    for (s32 slot = 0; slot < game->GetNbPlayers(); ++slot)
        if (LodMove_Z* mover = game->GetPlayerMove(slot).Get(); mover && game->GetViewportOf(slot) == viewport)
            mover->ResetPosAndRot(place, mover->GetRot());
    return true;
}

// ---- Cameras

static bool SwitchCameraUser() {
    return NbWords() >= 2 && IsNumber(1) && GetGameIn(Number(1)) && gData.GameMgr->SwitchCameraUser(Number(1));
}

static bool SetPersoCamera() {
    Game_Z* game = GetGameIn(Number(1));
    if (NbWords() != 2 || !game || !game->IsActive()) return false;
    // The game counts its own viewports from 0. If its first is viewport 2, then viewport 3
    // becomes 1.
    game->SetPersoCameraPos(Number(1) - game->GetFirstVp());
    return true;
}

// ---- Cutscenes

static bool SetRtc() {
    Game_Z* game = GetGame();
    if (NbWords() != 3 || !IsNumber(2) || !game) return false;
    game->SetNbRtc(Number(2));
    return true;
}

static bool LoadRtc() {
    String_Z<256> path;
    // The word is only the middle of the resource's name: INTRO gives "DB:>INTRO_RTC.TRTC".
    path.Sprintf("DB:>%s_RTC.TRTC", gData.Cons->GetParamStr(3));
    const Rtc_ZHdl cutscene(gData.ClassMgr->GetResourceObject(path));
    Game_Z* game = GetGame();
    // The path can lead to nothing or to another kind of resource, so the class is checked before
    // the game gets the handle as a cutscene.
    if (NbWords() < 4 || gData.ClassMgr->GetClassName(cutscene) != Name_Z("Rtc_Z") || !game) return false;
    game->SetRtc(Index(2), cutscene, NbWords() == 5 ? Name(4) : Name_Z("RtcAgent_Z"));
    return true;
}

static bool PlayRtc() {
    Game_Z* game = GetGame();
    // Cutscenes can't be started while archives are being written. The cutscene's number is
    // counted from 1, but the optional viewport from 0, with 0 as the default.
    if (NbWords() < 3 || !game || gData.ClassMgr->IsBigFileWrite) return false;
    game->StartRtc(Index(2), NbWords() == 4 ? Number(3) : 0);
    return true;
}

static bool ShutRtc() {
    Game_Z* game = GetGame();
    if (NbWords() < 3 || !game) return false;
    game->ShutRtc(Index(2));
    return true;
}

// ---- Texts, tuning, memory

static bool TransText() {
    // With too few words, this command and the ones below for languages and parameters do nothing,
    // yet still report success.
    if (NbWords() >= 3) AddString(Number(1), gData.Cons->GetParamStr(2));
    return true;
}

static bool SelectLanguage() {
    if (NbWords() >= 2) SetLanguage(Number(1), -1, 0, 1);
    return true;
}

static bool ForgetLanguage() {
    FreeLanguage();
    return true;
}

// The first character decides how the value is stored. "Blue" begins with 66, which is not below
// 'A' (65), so it becomes a name; "-2" begins with 45 and becomes a number.
static bool PutParameter() {
    if (NbWords() != 3) return true;
    // A value that begins with a letter is stored as a name, one that begins with a digit or a sign as a number.
    if (s8(*gData.Cons->GetParamStr(2)) >= 'A')
        AddParameters(Number(1), Name(2));
    else
        AddParameters(Number(1), gData.Cons->GetParamFloat(2));
    return true;
}

static bool LoadParameters() {
    if (NbWords() >= 2) ReadParameters(Number(1));
    return true;
}

static bool MarkMemory() {
    s_MarkMem(1);
    return true;
}

static bool ShowUnmarkedMemory() {
    s_ShowUnMarkedMem();
    return true;
}

static constexpr char PlayerHelp[] = " WorldName PlayerId(1-MAX_NUMBER_OF_PLAYERS)";
static constexpr char NewPlayerHelp[] = " WorldName PlayerId(1-MAX_NUMBER_OF_PLAYERS) PlayerName [TeamId=0]";
static constexpr char NewGameHelp[] = " WorldName NbPlayers [AgentCameraClassName=CameraGame]";

// Several names can lead to one function: AddGamePlayer and AddMenuPlayer do exactly the same. The
// text after the function lists the parameters, with optional ones in brackets, and may be left
// out.
static constexpr CommandEntry_Z GameCommands[] = {
    {"LoadSubLevel", LoadSubLevel, " WorldName SubWorldName SubLevelId"},
    {"LoadSubData", LoadSubData, " WorldName SubWorldName SubDataId"},
    {"RemoveSubData", RemoveSubData, " WorldName SubDataId [CheckHandles=0=FALSE]"},
    {"RemoveSubLevel", RemoveSubLevel, " WorldName SubLevelId"},

    {"SetGame", SetGame<GameScreen_Z::OneForEach>, NewGameHelp},
    {"ActivateGame", ActivateGame, " WorldName"},
    {"DeactivateGame", DeactivateGame, " WorldName"},
    {"RemoveGame", RemoveGame, " WorldName "},
    {"SetMonoGame", SetGame<GameScreen_Z::Shared>, NewGameHelp},
    {"SwitchGameToMono", SwitchGameToMono, " WorldName"},
    {"SwitchGameToMUlti", SwitchGameToMulti, " WorldName NbVp"},
    {"AddGamePlayer", AddGamePlayer, NewPlayerHelp},
    {"AddMenuPlayer", AddGamePlayer, NewPlayerHelp},
    {"ReMoveGamePlayer", RemoveGamePlayer, PlayerHelp},
    {"REsetGame", ResetGame, " VpId(1-MAX_VIEWPORT)"},
    {"DeactivateGamePlayer", WithPlayer<&Game_Z::DeactivatePlayer>, PlayerHelp},
    {"ACtivateGamePlayer", WithPlayer<&Game_Z::ActivatePlayer>, PlayerHelp},
    {"PlayerGotoCoord", PlayerGotoCoord, "  X Y Z Viewport"},
    {"SwitchCameraUser", SwitchCameraUser, " ViewPortId"},
    {"SetPersoCamera", SetPersoCamera, " ViewPortId"},
    {"SetRTC", SetRtc, " WorldName RtcNb"},
    {"LoadRTC", LoadRtc, " WorldName RtcId RtcName [AgentRtcClassName=RtcGame]"},
    {"PlayRTC", PlayRtc, " WorldName RtcId [ViewPortId]"},
    {"SHutRTC", ShutRtc, " WorldName RtcId"},
    {"TransText", TransText},
    {"SetLanguage", SelectLanguage},
    {"FreeLanguage", ForgetLanguage},
    {"PutParameter", PutParameter},
    {"ReadParameters", LoadParameters},
    {"MarkMEMory", MarkMemory},
    {"ShowUnmarkedMEMory", ShowUnmarkedMemory},
};

// The console must exist before this is called, since the table is handed straight to it.
void RegisterGameMgrCommand() { gData.Cons->AddCommands(GameCommands); }
