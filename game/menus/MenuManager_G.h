/// The menus of one game. One box answers every kind; the first player works it, and a pause who has called it.
///
/// - Over a level the menu holds the queue of console lines, and the game is paused. Whatever closes it ends both.
/// - What a choice is to bring about is mostly a line that waits in the level agent until the menu has closed.
/// - What a menu is about is named by numbers, and may be gone: the box closes all the same.
///
/// The pages and what their lines do: MenuManager_Main.cpp, MenuManager_InLevel.cpp, MenuManager_Options.cpp,
/// MenuManager_Card.cpp.
#pragma once

#include "BaseInGameDatas_G.h"
#include "MenuBox.h"
#include "Menus_G.h"
#include "Phrase.h"
#include "ProgramControl_Z.h"
#include "SaveGame_Z.h"

class LogicAgent_G;
class MenuLogicAgent_G;
class MissionDef_G;
class MissionTemplate_G;
struct UnlockInfo_G;

class MenuManager_G : public BaseInGameDatas_G {
public:
    /// Null while there is no game, or it has no logic agent.
    static MenuManager_G* OfFirstGame();
    /// How much wider than 4 : 3 the viewport is seen.
    static f32 GetDrawRatio(const Viewport_Z* viewport);

    void Init() override;
    void Update(f32 dt) override;
    using BaseInGameDatas_G::Draw;
    void Draw(const Viewport_Z* viewport) override;

    /// It takes the place of one that is open.
    void ActiveInGameMenu(s32 viewport, MENU_TYPE menu, const MenuParams* about);
    void KillMenu();
    void DeactivateDatas() override { KillMenu(); }
    bool IsOpen() const { return open; }
    bool HoldsLevel() const { return open && !GetMenuLevel(); }
    bool IsListening() const { return open && quietTime <= 0 && deafFrames == 0; }
    MENU_TYPE GetKind() const { return kind; }
    const MenuBox& GetBox() const { return box; }

    void MovieStarted() { hiddenByMovie = true; }
    void MovieEnded();

private:
    static constexpr s32 OwnSlot = 0; ///< of the card: the others are for scripts
    enum class CardWork { None, Saving, Loading, Formatting };

    LogicAgent_G* GetLogicAgent() const;
    /// Null over a level that is played.
    MenuLogicAgent_G* GetMenuLevel() const;
    void HoldQueue() const;

    // ---- Keys
    void FollowPlayer();
    void ForgetHeldKeys();
    void ReadKeys();
    void Light(s32 line);
    /// The line that does the same as that one, if the page still has it.
    void LightAgain(const MenuLine& line);
    /// `newStep`: which way a setting is changed.
    void Choose(s32 line, HudSound sound, s32 newStep = 1);
    /// The value of the line that was chosen.
    s32 GetChosen() const { return box.lines[box.selected].value; }

    // ---- Pages
    using Page = void (MenuManager_G::*)();
    /// The page that is open, as things are now.
    void ShowPage();
    void ShowPageOfKind();
    /// Lies over the page of the menu's kind until it is closed.
    void OpenPage(Page newPage);
    /// Back to that one; the line that led away from it is lit.
    void ClosePage();
    /// The same, and the line that is lit stays so.
    void RefreshPage();
    /// An empty box; names in braces get their values.
    void NewPage(const char* heading, const char* text = "");
    /// Closes, and the line follows.
    void CloseAndRun(const char* format, ...) __attribute__((format(printf, 2, 3)));
    /// The box goes, and that follows once the screen is black: in a black screen nobody hears what he has chosen.
    void FadeTo(Page next);

    // ---- Over both
    void ShowOptions();
    void ChangeOption();
    void OpenOptions() { OpenPage(&MenuManager_G::ShowOptions); }
    void ShowControls();
    void OpenControls() { OpenPage(&MenuManager_G::ShowControls); }

    // ---- Over the menu level
    void ShowLanguages();
    void ChooseLanguage();
    void EndStartUp();
    void ShowMain();
    void AskNewGame();
    void AskToLose(Phrase heading, Phrase agreeing, MenuLine::Choice choice);
    void BeginAnew();
    void NewGame();
    void OpenExtras();
    void ShowExtras();
    void ChooseListedLevel();
    void PlayListedLevel();
    void PlayListedMovie();
    void AskToLoad();
    void AskToLeave();
    void Leave() { ProgramEnd(); }

    // ---- Over a level
    MissionDef_G* GetMission() const;
    MissionTemplate_G* GetRunningMission() const;
    /// What "Again" starts: the mission that the page is about, if it names one. Null when it can't.
    MissionDef_G* GetMissionForAgain() const;
    void ShowPause();
    void LeaveMission();
    void GiveUp();
    void SwitchCheat();
    void Quit();
    void ShowInfos();
    bool IsAboutSuccess() const;
    bool IsResultForSeveral() const;
    void CountWin();
    void ShowSuccess();
    void GoOnAfterSuccess();
    void ContinueMission();
    void ShowFailure();
    void GoOnAfterFailure();
    void Again();
    void ShowTextPage();
    void TurnPage();
    void ShowQuestion();
    void ShowShutDoor(const UnlockInfo_G& needed);
    void PassDoor();
    void LaunchMission();

    // ---- The memory card
    void WatchCard();
    void FollowCard();
    void ShowSave();
    void AskSave();
    void Save();
    void EndSave(SaveResult result);
    void LeaveSaving();
    void AskFormat();
    void Format();
    void Continue();
    void Load();
    bool GoesOnFromCard() const;
    void TakeGame(bool forExtras);
    void GoOn();
    void LoadCard();
    void AfterLoad(bool loaded);

    bool open = false, hiddenByMovie = false;
    MENU_TYPE kind = MENU_TYPE::Main;
    MenuParams params;
    MenuBox box;
    Page openPage = nullptr; ///< null: that of the menu's kind
    MenuLine lineBefore;     ///< the one that has led away from the first page
    s32 page = 0;            ///< of a text that has several
    s32 pointsWon = 0;       ///< by the mission that the menu is about
    Page afterFade = nullptr;
    f32 fadeTime = 0;    ///< until then
    String_Z<96> notice; ///< what the main box has to tell

    CardWork cardWork = CardWork::None;
    bool canContinue = false, isSaved = false;
    String_Z<96> cardTrouble; ///< why there is nothing to go on from
    bool isForExtras = false; ///< that the game is taken; else to go on where the hero stood

    s32 keyContext = -1; ///< of whoever works it
    u32 heldKeys = 0;
    s32 deafFrames = 0;
    f32 quietTime = 0; ///< seconds left in which nothing can be chosen
    s32 step = 1;
};
