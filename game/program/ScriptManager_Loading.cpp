// Changes the level or the character. Most of the work is done by console lines that are queued here. At most one of
// them runs in a frame.
#include "CharsData_G.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "EnemyGenerator_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "IT_COLLECT_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "LevelManipulator_G.h"
#include "LoadingDraw_C.h"
#include "Log_Z.h"
#include "MissionManager_G.h"
#include "PersoLight_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "SystemDatas_Z.h"
#include "UnLockEvents_G.h"
#include "VibrationManager_C.h"
#include <algorithm>

namespace {

constexpr char BuildingAll[] = "MAKE_ALL_LEVELS_BIG_FILE", SharedCutscenesBuilt[] = "SHARED_RTC_DONE";

bool IsBuildingArchives() { return gData.ClassMgr->IsBigFileWrite; }

/// Sets where the player starts in the next level: for the base "DOOR", at the node Plot1_DOOR. Without a base, or with
/// "NONE", keeps the start that is already set, for example by a door.
void SetStartBase(const char* base) {
    if (!base || !fstricmp(base, "NONE")) return;
    CopyText(Game_Z::m_AddStartBaseName, *base == '_' ? "" : "_");
    AppendText(Game_Z::m_AddStartBaseName, base);
}

/// Keeps the player's place in memory when he leaves for the main menu, so that he can continue from there. When he
/// leaves `LevelAside`, a level that he has started from "Extras", the place in his own game stays in memory instead.
void KeepPlayersPlace() {
    if (GlobalInGameDatas_G* hud = Hud()) hud->Announce("", 0);
    if (CurrentLevel() != ScriptMgr().LevelAside) Profile().KeepPlace();
}

void PushArchiveBuild(const LevelData_G& level) {
    PushLine("MakeRTCBF %s", level.BigFileName.Get());
    PushLine("RemoveGame %s", level.LevelName.Get());
    PushLine("CheckHandles");
    for (const MaterialLib& library : level.MaterialLibs)
        if (library.Load()) PushLine("CheckHandles");
}

} // namespace

bool ScriptManager_G::PlayLevel(const char* name, std::span<const s32> characters, const char* startBase,
                                const char* cutscene) {
    static constexpr s32 FirstCharacter[] = {0};
    if (EnemyGenerator_G* generator = GetEnemyGenerator()) generator->Flush();
    if (Player_G* player = GetMainPlayer()) IT_COLLECT_G::ResetAllGotoPlayer(*player);
    VibrationMgr->StopAllVibrations();

    LevelData_G* level = GetLevelData(name);
    if (!level) {
        LogLine("There is no level %s", name);
        return false;
    }
    const std::span<const s32> players = characters.empty() ? FirstCharacter : characters;
    if (!level->MenuLevel && !std::ranges::all_of(players, [&](s32 id) { return GetCharacter(id) != nullptr; })) {
        LogLine("Level %s can't be played: there is no such character", name);
        return false;
    }

    if (level->MenuLevel) KeepPlayersPlace();
    if (PlayerSave.IsPlayerDead()) PlayerSave.Health = PlayerSave.HealthMax; // he was dying
    if (level != LevelAside) LevelAside = nullptr;
    MissionMgr->LevelWillChange();
    // The old level is removed at once. The new one is loaded by queued lines.
    RemoveOldLevel();
    LevelAgent->LevelComes();
    // The player isn't told what a first visit opens, but he may still have to be told what a win has opened.
    if (level != LevelAside && !std::exchange(level->Advancement.LevelOpened, true)) UnlockEvents->CheckUnlock(true);
    CurrentLevelData = level;
    SetStartBase(startBase);
    if (!StartMovie.IsEmpty()) PushLine("ChoosePlayMovie %s", StartMovie.Get());
    StartMovie.Empty();
    if (!level->MenuLevel && !IsBuildingArchives()) StartLoadingScreen(*level);

    if (level->MenuLevel)
        RemoveAllPlayableCharacters();
    else
        LoadCharacters(characters);
    PushCommandToLoadLevel(*level, players);
    if (!IsBuildingArchives()) LevelAgent->GetLevelManipulator().AwaitLevel(*level);

    if (cutscene) PushLine("StackPlayRtc %s %s", level->LevelName.Get(), cutscene);
    return true;
}

void ScriptManager_G::RemoveOldLevel() {
    if (gData.GameMgr->GetNbGames() == 0) return;
    for (s32 left = gData.GameMgr->GetNbGames(); left > 0; --left) { // each time, the next game becomes number 0
        gData.GameMgr->DeactivateGame(0);
        gData.GameMgr->RemoveGame(0, false);
    }
    PersoLight->GameRemoved();
    if (InGameDatas) InGameDatas->StopCountdown();
    PushLineFirst("CheckHandles");
}

void ScriptManager_G::StartLoadingScreen(LevelData_G& level) {
    gData.SoundMgr->SetMuteState(MuteMask::OneShots | MuteMask::Loops);
    if (MissionMgr->MissionForbidLoadingScreen()) return;
    if (const MaterialLib* pictures = level.GetMaterialLib(MaterialLib::Loading)) pictures->Load();
    LoadingDraw->StartDrawLoadingBitmap();
}

void ScriptManager_G::PushCommandToLoadLevel(const LevelData_G& level, std::span<const s32> characters) {
    const char* name = level.LevelName;
    const s32 nbPlayers = IsBuildingArchives() ? 1 : s32(characters.size());
    PushLine("OpenBF WORLD\\%s StreamGameAgent_G", level.BigFileName.Get());
    PushLine("LoadMap LEVELS\\%s\\%s", name, name);
    PushLine("CloseBF");
    PushLine("SetGame %s %d %s", name, Max(nbPlayers, 1), level.MenuLevel ? "CameraAgent_Z" : "CameraAgent_G");
    PushLine("SetGameLogicAgent %s %s", name, level.MenuLevel ? "MenuLogicAgent_G" : "GameLogicAgent_G");
    if (IsBuildingArchives()) return PushArchiveBuild(level);

    for (s32 i = 0; i < nbPlayers && !level.MenuLevel; ++i)
        PushLine("AddGamePlayer %s %d %s", name, i + 1, Characters[characters[size_t(i)]]->CharName.Get());
    PushLine("ActivateGame %s", name);
    if (nbPlayers > 1) PushLine("SwitchGameToMono %s", name);
}

// ---- Characters

bool ScriptManager_G::IsCurrentPerso(const char* character) const {
    return gData.SystemDatas->GetGameObjectByObjectName(Name_Z(character), LOD_Z).IsValid();
}

/// Removes the loaded characters and loads those with these ids, each of them once. Without ids, keeps or loads the
/// first character, and removes the others.
void ScriptManager_G::LoadCharacters(std::span<const s32> ids) {
    if (ids.empty()) {
        LoadCharacter(0, true, false);
        if (IsBuildingArchives()) RemoveCharacter(0);
        return;
    }
    RemoveAllPlayableCharacters();
    for (auto id = ids.begin(); id != ids.end(); ++id)
        if (std::find(ids.begin(), id, *id) == id) LoadCharacter(*id, false, true);
}

void ScriptManager_G::LoadCharacter(s32 id, bool removeOthers, bool force) {
    for (s32 other = 0; removeOthers && other < Characters.GetSize(); ++other)
        if (other != id) RemoveCharacter(other);
    const char* name = Characters[id]->CharName;
    if (!force && IsCurrentPerso(name)) return;
    PushLine("OpenBF DATAS\\%s StreamGameAgent_G", name);
    PushLine("LoadObjectLib GAMEOBJ\\%s", name);
    PushLine("CloseBF");
}

void ScriptManager_G::RemoveCharacter(s32 id) {
    const char* name = Characters[id]->CharName;
    if (!IsCurrentPerso(name)) return;
    PushLine("RemoveObjectLib GAMEOBJ\\%s", name);
    PushLine("CheckHandles");
}

void ScriptManager_G::RemoveAllPlayableCharacters() {
    for (s32 id = 0; id < Characters.GetSize(); ++id) RemoveCharacter(id);
}

bool ScriptManager_G::ChangePerso(const char* character, const char* startBase) {
    const s32 id = GetIdCharacter(Name_Z(character));
    if (id < 0) {
        LogLine("Unknown perso : %s", character);
        return false;
    }
    if (!CurrentLevelData) {
        LogLine("%s can't come: no level is played", character);
        return false;
    }

    if (startBase) CopyText(Game_Z::m_AddStartBaseName, startBase);
    if (Player_G* player = GetMainPlayer()) IT_COLLECT_G::ResetAllGotoPlayer(*player);
    const char* level = CurrentLevelData->LevelName;
    PushLine("RemoveGamePlayer %s 1", level);
    LoadCharacter(id, true, false);
    PushLine("AddGamePLayer %s 1 %s", level, character);
    PushLine("ActivateGamePlayer %s 1", level);
    if (startBase) PushLine("ChangeStartBase");
    return true;
}

// ---- Building archives

void ScriptManager_G::MakeAllLevelsBF(bool onlyCharacters, bool noCharacters, s32 firstLevel) {
    gData.Cons->SetVar(BuildingAll);
    PushLine("deltatime");
    if (!noCharacters) {
        for (const CharsData_G* character : Characters) {
            const char* name = character->CharName;
            PushLine("ForceBF DATAS\\%s", name);
            PushLine("LoadObjectLib GAMEOBJ\\%s", name);
            PushLine("CloseBF");
            PushLine("RemoveObjectLib GAMEOBJ\\%s", name);
            PushLine("CheckHandles");
        }
        if (onlyCharacters) return;
    }
    for (s32 index = Max(firstLevel, 0); index < Levels.GetSize(); ++index)
        if (Levels[index]->InAllLevelsBuild) PushCommandToLoadLevel(*Levels[index], {});
    PushLine("deltatime");
    PushLine("exit");
}

void ScriptManager_G::MakeRTCBF(const char* levelName) {
    const LevelData_G* level = GetLevelData(levelName);
    if (!level) return;
    const char* name = level->LevelName;
    const bool withShared = !level->MenuLevel && !gData.Cons->IsVar(SharedCutscenesBuilt);
    for (const LevelRtc& cutscene : level->Rtcs) {
        const char* rtc = cutscene.Name;
        if (cutscene.Shared && !withShared) continue;
        if (!RunLine("ForceBF RTC\\%s StreamAgent_Z RTC\\%s_RTC.TRTC", rtc, rtc)) continue;
        RunLine("SetRtc %s 1", name);
        RunLine("LoadRtc %s 1 RTC\\%s RtcScriptAgent_G", name, rtc);
        RunLine("CloseBF");
        RunLine("ShutRtc %s 1 0", name);
        RunLine("CheckHandles");
    }
    if (gData.Cons->IsVar(BuildingAll) && !level->MenuLevel) gData.Cons->SetVar(SharedCutscenesBuilt);
}
