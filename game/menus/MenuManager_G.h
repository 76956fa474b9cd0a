/// The menus of one game. All menus look alike: each is one box (MenuBox.h). The player who opened it controls it; if
/// it opened by itself, the first player does. While he has no pad, another player can do it.
///
/// - While a menu is open over a level, the game is paused, and queued console lines wait. When the menu closes, the
///   game continues and the lines run. Under a SplashScreen, the lines don't wait.
/// - Some choices leave a console line to the level agent, for example to change the level. The agent runs it after the
///   menu has closed.
/// - A menu knows the thing that it is about, such as a mission, only by its number. If the thing no longer exists, the
///   menu can still be closed.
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
    /// How much the screen stretches a picture in width, for example 1.33 on a 16 : 9 screen. Divide the picture's
    /// width by this to keep its shape. If the screen isn't wider than 4 : 3, the viewport's shape counts instead.
    static f32 GetDrawRatio(const Viewport_Z* viewport);

    void Init() override;
    void Update(f32 dt) override;
    using BaseInGameDatas_G::Draw;
    void Draw(const Viewport_Z* viewport) override;

    /// Opens a menu. It replaces one that is open.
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
    static constexpr f32 OpeningQuiet = 0.5f; ///< seconds for which some pages ignore the keys after they open
    enum class CardWork { None, Saving, Loading, Formatting };

    LogicAgent_G* GetLogicAgent() const;
    /// The menu level's agent; null when the menu is open over any other level.
    MenuLogicAgent_G* GetMenuLevel() const;

    // ---- Keys
    /// The player whose pad controls the menu.
    s32 GetReader() const;
    void FollowPlayer();
    void ForgetHeldKeys();
    void ReadKeys();
    void Light(s32 line);
    /// Selects the line that does the same as `line`, if the page still has one.
    void LightAgain(const MenuLine& line);
    /// Selects a line and does what it is for. For a setting, `newStep` is the direction of the change: 1 or -1.
    void Choose(s32 line, HudSound sound, s32 newStep = 1);
    /// The value of the line that was chosen.
    s32 GetChosen() const { return box.lines[box.selected].value; }

    // ---- Pages
    using Page = void (MenuManager_G::*)();
    /// Builds the open page from the current state of the game.
    void ShowPage();
    void ShowPageOfKind();
    /// Shows another page in place of the menu's first one, until ClosePage.
    void OpenPage(Page newPage);
    /// Goes back to the menu's first page, and selects the line that was chosen there.
    void ClosePage();
    /// Builds the open page again, and selects the same line as before.
    void RefreshPage();
    /// Starts a new page with a heading, a text and no lines yet. Variables in the text are replaced by their values.
    void NewPage(const char* heading, const char* text = "");
    /// Closes the menu, and then runs a console line.
    void CloseAndRun(const char* format, ...) __attribute__((format(printf, 2, 3)));
    /// Hides the box, and calls `next` once the screen has faded to black. If the screen went black at once, the player
    /// wouldn't hear the sound of his choice, because sounds fade with the screen.
    void FadeTo(Page next);

    // ---- Over a level and over the menu level
    void ShowOptions();
    void ChangeOption();
    void OpenOptions() { OpenPage(&MenuManager_G::ShowOptions); }
    void ShowControls();
    void OpenControls() { OpenPage(&MenuManager_G::ShowControls); }
    void AnswerClosing();

    // ---- Over the menu level
    void ShowLanguages();
    void ChooseLanguage();
    void EndStartUp();
    void ShowMain();
    void AskNewGame();
    void AskToLose(Phrase heading, Phrase agreeing, MenuLine::Choice choice);
    void SaveFirst();
    /// Shows a question about something that could be lost. The first line leads back.
    void Ask(const char* heading, Phrase question, Phrase agreeing, MenuLine::Choice choice,
             MenuLine::Choice back = &MenuManager_G::ClosePage);
    void FadeToNewGame();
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
    /// The mission that the line "Again" starts. If it is null, the page doesn't have this line.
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
    void ShowSlots();
    void ChooseSlot();
    void Save();
    void EndSave(SaveResult result);
    void LeaveSaving();
    void AskFormat();
    void Format();
    void Continue();
    void LoadGame();
    bool GoesOnFromCard() const;
    void TakeGame(bool forExtras);
    void GoOn();
    void ChooseGame();
    void LoadCard();
    void AfterLoad(bool loaded);

    bool open = false, hiddenByMovie = false;
    MENU_TYPE kind = MENU_TYPE::Main;
    MenuParams params;
    MenuBox box;
    Page openPage = nullptr; ///< null: the menu's first page
    MenuLine lineBefore;     ///< the line that was last chosen on the first page
    s32 page = 0;            ///< the current page of a text that has several
    s32 pointsWon = 0;       ///< by the mission that the menu is about
    Page afterFade = nullptr;
    f32 fadeTime = 0;    ///< seconds until `afterFade` is called
    String_Z<96> notice; ///< a message for the main page

    CardWork cardWork = CardWork::None;
    bool canContinue = false;
    s32 nbSaved = 0; ///< games on the card
    s32 slotToSave = 0;
    MenuLine::Choice afterSave = nullptr; ///< what to do once the game is saved; null: say that it is saved
    String_Z<96> cardTrouble;             ///< why a save on the card can't be used
    bool isForExtras = false;             ///< when the game is loaded, show the page "Extras" instead of continuing it

    s32 keyContext = -1; ///< the input context of the player who controls the menu; -1 while he has no pad
    u32 heldKeys = 0;
    s32 deafFrames = 0;
    f32 quietTime = 0; ///< seconds left in which nothing can be chosen
    s32 step = 1;
};
