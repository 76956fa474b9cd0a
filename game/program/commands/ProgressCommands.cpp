// Unlocking, saves and settings.
#include "DVXGameMgr_G.h"
#include "GameCommands.h"
#include "GameManager_Z.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "MissionVolumeAgent_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"

namespace {

bool CheckUnlock() {
    ScriptMgr().CheckUnlock(true);
    return true;
}

bool ForceUnLock() {
    // Word 0 is the command itself and word 1 the literal MISSION, so the level is word 2 and the
    // mission follows it.
    MissionDef_G* mission = Words::NamedMission(2);
    if (!mission) return false;
    UnlockEvents().ForceUnlock(*mission);
    mission->Now().Opened = true;
    return true;
}

bool UnlockAll() {
    ScriptMgr().UnlockAll();
    // Comes after the unlocking, so that it sees the missions in their new state.
    MissionVolumeAgent_G::CheckAutostartMissions();
    return true;
}

bool SetDefaultMissionValues() {
    // ExtraByte records whether a mission is open at the moment of the command.
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        for (MissionDef_G* mission : level->Advancement.GetMissions()) mission->ExtraByte = mission->IsOpened();
    return true;
}

bool CLONEClassDone() {
    ScriptMgr().CloneClassDone();
    return true;
}

bool Save() {
    MemoryCardManager_C& card = MemoryCard();
    // This must come first, because the steps below read the card and then write to it.
    if (card.IsBusy()) return Words::Refuse("the memory card is busy");
    card.ReadCard();
    // The card has just been read, so this judges its present content. Both conditions must hold
    // for a refusal: a slot without a save of this game goes straight on to SaveGame.
    if (card.GetSlot(0).IsOwnGame() && card.IsAnothersGame(0))
        return Words::Refuse("this would replace another game; \"AskMenuSave 0 MENU_SAVE\" asks the player first");
    return card.SaveGame(0) || Words::Refuse("the save can't start");
}

bool Load() {
    // The games are reset before the load is tried. If the load is then refused, they stay reset.
    for (s32 id = 0; id < gData.GameMgr->GetNbGames(); ++id) {
        gData.GameMgr->ResetGame(id);
        gData.GameMgr->DeactivateGame(id);
        gData.GameMgr->ActivateGame(id);
    }
    return MemoryCard().LoadGame(0) || Words::Refuse("there is no save that can be read");
}

bool BuyAll() {
    Profile().GetShop().BuyAll();
    return true;
}

bool BeRich() {
    // This replaces the money and doesn't add to it: a player who had 2,000,000 ends up with
    // 1,000,000.
    Profile().GetShop().SetMoney(1'000'000);
    return true;
}

bool EnableNightmareDifficulty() {
    Profile().GetConfig().difficulty = Difficulty::Nightmare;
    Profile().OpenDifficulty(s32(Difficulty::Nightmare));
    return true;
}

bool InitGameMgr() {
    Profile().Init();
    return true;
}

bool SetDefaultRatio() {
    // At most one of the two tests can match. Any other word leaves the mode as it is, and the
    // command still answers true.
    if (Words::IsExactly(1, "16/9")) Profile().SetVideoMode(GameSettings_G::WideScreen);
    if (Words::IsExactly(1, "4/3")) Profile().SetVideoMode(GameSettings_G::NormalScreen);
    return true;
}

bool SetLanguageAuto() { return Profile().SetLanguageAuto() || Words::Refuse("no language is defined"); }

bool InitLanguageMC() {
    MemoryCard().InitLanguageMC();
    return true;
}

// A row pairs the word used in a script with its function. The optional text after it shows the
// arguments, with | between alternatives.
constexpr GameCommand ProgressCommands[] = {
    {"CheckUnlock", CheckUnlock},
    {"ForceUnLock", ForceUnLock, "MISSION level mission"},
    {"UnlockAll", UnlockAll},
    {"SetDefaultMissionValues", SetDefaultMissionValues},
    {"CLONEClassDone", CLONEClassDone},
    {"Save", Save},
    {"Load", Load},
    {"BuyAll", BuyAll},
    {"BeRich", BeRich},
    {"EnableNightmareDifficulty", EnableNightmareDifficulty},
    {"InitGameMgr", InitGameMgr},
    {"SetDefaultRatio", SetDefaultRatio, "16/9|4/3", Words::Exactly},
    {"SetLanguageAuto", SetLanguageAuto},
    {"InitLanguageMC", InitLanguageMC},
};

} // namespace

// The table is a template argument, so it must be a constant that the compiler knows.
void RegisterProgressCommands() { AddGameCommands<ProgressCommands>(); }
