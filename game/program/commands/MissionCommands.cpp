// Commands for missions, from the start to the menu at the end. The game queues most of these lines itself, and
// identifies missions and volumes by their numbers.
#include "GameCommands.h"
#include "GameLogicAgent_G.h"
#include "MissionManager_G.h"
#include "MissionTemplate_G.h"
#include "MissionVolumeAgent_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"
#include <algorithm>

namespace {

using namespace Words;

template <bool (*Act)(MissionDef_G&)>
bool OnMission() {
    MissionDef_G* mission = NumberedMission(1);
    return mission && Act(*mission);
}

bool STARTMission(MissionDef_G& mission) {
    Missions().StartMission(mission, Is(2, "TRUE"));
    return true;
}

/// Starts a mission because another has been won.
bool StartMissionVolume(MissionDef_G& mission) {
    MissionVolumeAgent_G* volume = MissionVolumeAgent_G::GetVolumeForMissionDef(mission);
    if (!volume) return Refuse("%s has no volume here", mission.GetDebugText().Get());
    volume->StartMission(false);
    if (MissionTemplate_G* started = Missions().GetMissionOn(*volume)) started->StartedByAnother = true;
    return true;
}

bool ContinueAfterMission(MissionDef_G& mission) {
    Missions().ContinueAfterMission(mission);
    return true;
}

bool MissionSoonToBeCleaned(MissionDef_G& mission) {
    MissionTemplate_G* running = Missions().GetMissionTemplate(&mission);
    if (!running) return true;
    running->SoonToBeCleaned = true;
    MissionManager_G::KeepEndForSaves(*running); // again, because a closing cutscene may have taken him elsewhere
    return true;
}

/// Acts as if the hero had entered the mission's volume. If the mission is still closed and there is a rule that opens
/// it, everything that it waits for is first marked as done.
bool TeleportToMission(MissionDef_G& mission) {
    UnLockEvents_G& unlocking = UnlockEvents();
    const auto opensIt = [&](const UnlockRule_G& rule) { return rule.Target.GetMission() == &mission; };
    if (!mission.IsOpened() && std::ranges::any_of(unlocking.GetRules(), opensIt)) {
        unlocking.ForceUnlock(mission);
        ScriptMgr().CheckUnlock(true);
    }
    mission.Now().Won = false;
    MissionVolumeAgent_G* volume = MissionVolumeAgent_G::GetVolumeForMissionDef(mission);
    if (const Player_G* player = MainPlayer(); player && volume) volume->EnteringNOPIF(Agent_ZHdl(player->GetHandle()));
    return true;
}

bool LAUNCHMission() {
    MissionVolumeAgent_G* volume = MissionVolumeAgent_G::FromNumber(Int(1));
    if (volume) Missions().AddMission(*volume);
    return volume || RefuseUnknown("mission volume", 1);
}

bool WinCurrentMission() {
    MissionDef_G* named = Has(1) ? ScriptMgr().GetMission(nullptr, Text(1)) : nullptr;
    if (Has(1) && !named) return RefuseUnknown("mission", 1);
    Missions().WinMission(named);
    return true;
}

bool LoseCurrentMission() {
    Missions().LoseMission();
    return true;
}

bool CheckAutoStart() {
    MissionVolumeAgent_G::CheckAutostartMissions();
    return true;
}

// ---- Menus. Word 1 is the mission that they are about, or 0.

struct MenuWord {
    const char* word;
    MENU_TYPE menu;
    bool needsMission;
};
constexpr MenuWord MenuWords[] = {
    {"MENU_LEVELSUCCESS", MENU_TYPE::LevelSuccess, true},
    {"MENU_GAMEWON", MENU_TYPE::GameWon, true},
    {"MENU_MINIGAMESUCCESS", MENU_TYPE::MiniGameSuccess, true},
    {"MENU_CHAMPNEXTPLAYER", MENU_TYPE::ChampionshipNextPlayer, true},
    {"MENU_CHAMPRESULT", MENU_TYPE::ChampionshipResult, true},
    {"MENU_SAVE", MENU_TYPE::Save, false},
    {"MENU_STARTCHAMPIONSHIP", MENU_TYPE::ChampionshipStart, false},
    {"MENU_SPLASHSCREEN", MENU_TYPE::SplashScreen, false},
};

/// Opens a menu. Most menus hold up the queued lines while they are open. If no menu opens, the queue continues.
bool PauseLevel(MENU_TYPE menu) {
    if (Int(1) != 0 && !NumberedMission(1)) return false;
    GameLogicAgent_G* level = ScriptMgr().GetGameLogicAgent();
    const MenuParams params = {.about = Int(1)};
    return level ? level->PauseGame(menu, &params) : Refuse("no level is played");
}

const MissionTemplate_G* GetRunning() { return Missions().GetMissionTemplate(MissionDef_G::FromNumber(Int(1))); }

bool AskMenuSave() {
    const MENU_TYPE usual = GetRunning() ? GetRunning()->GetMissionSuccessMenu() : MENU_TYPE::MissionSuccess;
    if (!Has(2)) return PauseLevel(usual);
    for (const MenuWord& known : MenuWords)
        if (Is(2, known.word)) return PauseLevel(known.needsMission && Int(1) == 0 ? usual : known.menu);
    return RefuseUnknown("menu", 2);
}

bool AskFailureMenu() {
    return PauseLevel(GetRunning() ? GetRunning()->GetMissionFailureMenu() : MENU_TYPE::MissionFailure);
}

constexpr GameCommand MissionCommands[] = {
    {"STARTMission", OnMission<STARTMission>, "mission TRUE|FALSE"},
    {"StartMissionVolume", OnMission<StartMissionVolume>, "mission"},
    {"ContinueAfterMission", OnMission<ContinueAfterMission>, "mission"},
    {"MissionSoonToBeCleaned", OnMission<MissionSoonToBeCleaned>, "mission"},
    {"TeleportToMission", OnMission<TeleportToMission>, "mission"},
    {"LAUNCHMission", LAUNCHMission, "volume"},
    {"WinCurrentMission", WinCurrentMission, "[name]"},
    {"LoseCurrentMission", LoseCurrentMission},
    {"CheckAutoStart", CheckAutoStart},
    {"AskMenuSave", AskMenuSave, "mission [menu]"},
    {"AskFailureMenu", AskFailureMenu, "mission"},
};

} // namespace

void RegisterMissionCommands() { AddGameCommands<MissionCommands>(); }
