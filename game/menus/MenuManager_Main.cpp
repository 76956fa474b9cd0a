// The pages over the menu level: the main box, and what it leads to.
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "LevelManipulator_G.h"
#include "LoadingDraw_C.h"
#include "MemoryCardManager_C.h"
#include "MenuDefinitions_G.h"
#include "MenuLogicAgent_G.h"
#include "MenuManager_G.h"
#include "MissionManager_G.h"
#include "PaddleChecker_G.h"
#include "Phrase.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"
#include <algorithm>

/// Ends the start-up with the main menu. The picture that the program starts with disappears only when both
/// StartDrawLoadingBitmap and EndLoadingScreen have been called.
void MenuManager_G::EndStartUp() {
    DrawLoadingText = true;
    LoadingDraw().StartDrawLoadingBitmap();
    LogicAgent_G::EndLoadingScreen();
    kind = MENU_TYPE::Main;
    ShowPage();
}

void MenuManager_G::ShowMain() {
    Missions().SetMissionLaunchedFrom(LAUNCHER::Level);
    for (s32 guest = 1; guest < PaddleChecker_G::NbPlayers; ++guest) PaddleChecker().SetPlayerWanted(guest, false);
    if (const LevelData_G* failed = LevelAgent().GetLevelManipulator().TakeFailedLevel())
        FormatText(notice.Get(), notice.Capacity(), Say(Phrase::LevelNotLoaded), failed->GetShownName());

    NewPage(GetShownTitle(), notice.IsEmpty() ? cardTrouble : notice);
    box.isTitleScreen = true;
    if (canContinue) box.Add(Say(Phrase::Continue), &MenuManager_G::Continue);
    if (canContinue && !GoesOnFromCard() && MemoryCard().HoldsAnothersGame())
        box.Add(Say(Phrase::LoadGame), &MenuManager_G::AskToLoad);
    box.Add(Say(Phrase::NewGame), &MenuManager_G::AskNewGame);
    if (MemoryCard().GetInfoDirectory() == SaveResult::Broken)
        box.Add(Say(Phrase::FormatCard), &MenuManager_G::AskFormat);
    if (MenuDefinitions().LevelMenus.GetSize() + MenuDefinitions().MpegMenus.GetSize() > 0)
        box.Add(Say(Phrase::Extras), &MenuManager_G::OpenExtras);
    box.Add(Say(Phrase::Options), &MenuManager_G::OpenOptions);
    box.Add(Say(Phrase::Controls), &MenuManager_G::OpenControls);
    box.AddWayBack(Say(Phrase::LeaveGame), &MenuManager_G::AskToLeave);
}

void MenuManager_G::AskNewGame() { AskToLose(Phrase::NewGame, Phrase::StartAgain, &MenuManager_G::FadeToNewGame); }

void MenuManager_G::AskToLeave() { AskToLose(Phrase::AskToLeave, Phrase::LeaveGame, &MenuManager_G::Leave); }

/// Asks the player who has closed the window whether to leave. If he closes it again instead of answering, leaves. This
/// doesn't count while the window is in the background, where he may not see the question.
void MenuManager_G::AnswerClosing() {
    // Closings that follow each other within this many seconds count as one: a double click, or Alt+F4 that is held.
    constexpr f32 LongestGap = 1;
    ProgramStay();
    if (std::ranges::find(box.lines, &MenuManager_G::Leave, &MenuLine::choice) == box.lines.end()) {
        if (box.isFirst && box.lines.GetSize() > 0) lineBefore = box.lines[box.selected];
        AskToLeave();
    } else if (quietTime <= 0 && !gData.InputMgr->IsInBackground()) {
        Leave();
    }
    quietTime = LongestGap;
}

void MenuManager_G::AskToLoad() { AskToLose(Phrase::LoadGame, Phrase::LoadGame, &MenuManager_G::LoadGame); }

/// Does what the player has chosen. If he would lose progress, asks him first, and offers to save.
void MenuManager_G::AskToLose(Phrase heading, Phrase agreeing, MenuLine::Choice choice) {
    if (MemoryCard().HoldsAll()) return (this->*choice)();
    Ask(Say(heading), MemoryCard().FindOwnGame() >= 0 ? Phrase::LosesSinceSave : Phrase::NothingSaved,
        Phrase::SaveFirst, &MenuManager_G::SaveFirst);
    box.Add(Say(agreeing), choice);
}

/// Saves, and then does what the next line of the menu is for.
void MenuManager_G::SaveFirst() {
    const MenuLine::Choice next = box.lines[box.selected + 1].choice;
    AskSave();
    afterSave = next;
}

void MenuManager_G::Ask(const char* heading, Phrase question, Phrase agreeing, MenuLine::Choice choice,
                        MenuLine::Choice back) {
    NewPage(heading, Say(question));
    box.AddWayBack(Say(Phrase::Back), back);
    box.Add(Say(agreeing), choice);
    quietTime = OpeningQuiet; // a second press on the line that led here mustn't answer
}

static constexpr s32 FirstLevel = 1;

void MenuManager_G::FadeToNewGame() {
    if (ScriptMgr().GetLevelData(FirstLevel)) return FadeTo(&MenuManager_G::NewGame);
    notice.StrCpy(Say(Phrase::NothingToPlay));
    ShowPage();
}

void MenuManager_G::NewGame() {
    constexpr const char* Opening = "OPENING"; // the cutscene with which a new game begins, if the first level has it
    ScriptMgr().ResetAdvancement();
    Profile().GetShop().Reset();
    Profile().InitSaveStruct(false);
    if (ScriptMgr().GetLevelData(FirstLevel)->GetRtc(Name_Z(Opening))) LevelAgent().SetLaunchRTC(Opening, nullptr);
    GetMenuLevel()->LaunchGame(FirstLevel);
}

/// Makes sure that the player's game is in memory, and then opens the page. The page needs it to know which levels are
/// open. Also, when the player saves in one of these levels, the save must contain all of his progress.
void MenuManager_G::OpenExtras() { TakeGame(true); }

/// Shows the page "Extras", from which the player can start levels and movies. A level that is still locked is left
/// out, unless choosing it also opens a mission.
void MenuManager_G::ShowExtras() {
    const MenuDefinitions_G& listed = MenuDefinitions();
    NewPage(Say(Phrase::Extras));
    for (s32 i = 0; i < listed.LevelMenus.GetSize(); ++i) {
        const LevelMenu_G& entry = listed.LevelMenus[i];
        const LevelData_G* level = ScriptMgr().GetLevelData(entry.Level);
        if (entry.Mission || !level || !UnlockEvents().FindWhatShuts(level->LevelIndex))
            box.Add(entry.Label.GetShown(), &MenuManager_G::ChooseListedLevel, i);
    }
    for (s32 i = 0; i < listed.MpegMenus.GetSize(); ++i)
        box.Add(listed.MpegMenus[i].Label.GetShown(), &MenuManager_G::PlayListedMovie, i);
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::ClosePage);
}

void MenuManager_G::ChooseListedLevel() { FadeTo(&MenuManager_G::PlayListedLevel); }

void MenuManager_G::PlayListedLevel() {
    const LevelMenu_G& entry = MenuDefinitions().LevelMenus[GetChosen()];
    if (entry.Mission) entry.Mission->Now().Opened = true;
    if (Profile().HasPlace()) ScriptMgr().LevelAside = ScriptMgr().GetLevelData(entry.Level);
    LevelAgent().afterMenu.Add(entry.GetCommand());
    GetMenuLevel()->LeaveMenus();
    BlackOut();
}

void MenuManager_G::PlayListedMovie() {
    RunLine("ChoosePlayMovie %s FALSE", MenuDefinitions().MpegMenus[GetChosen()].Movie.Get());
}
