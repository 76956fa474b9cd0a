#include "MenuManager_G.h"
#include "CInputDef_G.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "MavironMove.h"
#include "MenuLogicAgent_G.h"
#include "MissionManager_G.h"
#include "PaddleChecker_G.h"
#include "Phrase.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "TextVariables_G.h"
#include "VibrationManager_C.h"
#include "Viewport_Z.h"
#include <algorithm>

MenuManager_G* MenuManager_G::OfFirstGame() {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    const LogicAgent_G* logic = game ? ScriptMgr().GetLogicAgent(Game_ZHdl(game->GetHandle())) : nullptr;
    return logic ? logic->GetMenuManager() : nullptr;
}

f32 MenuManager_G::GetDrawRatio(const Viewport_Z* viewport) {
    constexpr f32 FourToThree = 4.0f / 3;
    const f32 stretch = Renderer_Z::GetScreenRatio() / FourToThree;
    if (stretch > 1) return stretch;
    s32 x, y, width, height;
    viewport->GetPosAndSize(x, y, width, height);
    return height > 0 ? f32(width) / f32(height) / FourToThree : 1;
}

void MenuManager_G::Init() {
    BaseInGameDatas_G::Init();
    SetGroup(GroupGameMenu);
}

LogicAgent_G* MenuManager_G::GetLogicAgent() const { return AgentCast<LogicAgent_G>(GetOwner().Get()); }
MenuLogicAgent_G* MenuManager_G::GetMenuLevel() const { return AgentCast<MenuLogicAgent_G>(GetOwner().Get()); }

// ---- Opening and closing

void MenuManager_G::ActiveInGameMenu(s32 viewport, MENU_TYPE menu, const MenuParams* about) {
    if (!open) ActivateDatas(viewport);
    open = true;
    kind = menu;
    params = about ? *about : MenuParams{};
    page = 0;
    openPage = nullptr;
    cardWork = CardWork::None;
    afterFade = nullptr;
    if (kind == MENU_TYPE::SplashScreen)
        gData.Cons->Release(ConsoleFlag::WaitMenu);
    else if (HoldsLevel())
        gData.Cons->EnableFlag(ConsoleFlag::WaitMenu);
    ForgetHeldKeys();
    VibrationMgr().StopAllVibrations();
    // A menu that opens by itself ignores the keys at first: the player may just be pressing a button for the game.
    const bool isCalled = kind == MENU_TYPE::Pause || kind == MENU_TYPE::Infos;
    quietTime = isCalled ? 0 : OpeningQuiet;
    if (GlobalInGameDatas_G* hud = Hud(); hud && hud->GetFadeState() != FADE::None) {
        hud->SetBlockFader(false);
        hud->StartFadeFromBlack(UsualFadeTime);
    }
    CountWin();
    if (HoldsLevel()) ScriptMgr().PlayMenuSound(HudSound::TurnPage);
    ShowPage();
}

void MenuManager_G::KillMenu() {
    if (!open) return;
    if (HoldsLevel() && kind != MENU_TYPE::SplashScreen) gData.Cons->Release(ConsoleFlag::WaitMenu);
    open = false;
    BaseInGameDatas_G::DeactivateDatas();
    if (MavironMove* companion = ScriptMgr().GetMavironMove(); companion && kind == MENU_TYPE::TextInfos)
        companion->FadeOut();
    LevelAgent().AfterMenu();
    Missions().AfterMenu();
    if (LogicAgent_G* logic = GetLogicAgent()) logic->StopPauseGame();
}

void MenuManager_G::CloseAndRun(const char* format, ...) {
    char line[256];
    va_list args;
    va_start(args, format);
    PrintText(line, sizeof line, format, args);
    va_end(args);
    LevelAgent().afterMenu.Add(line);
    KillMenu();
}

void MenuManager_G::FadeTo(Page next) {
    afterFade = next;
    fadeTime = UsualFadeTime;
    FadeOut(fadeTime);
}

void MenuManager_G::MovieEnded() {
    hiddenByMovie = false;
    ForgetHeldKeys();
    quietTime = OpeningQuiet; // a second press to skip the movie mustn't start it again
    LogicAgent_G::PlayLevelMusic();
}

// ---- The frame

void MenuManager_G::Update(f32 dt) {
    if (!open) return;
    BaseInGameDatas_G::Update(dt);
    if (afterFade) {
        fadeTime -= dt;
        if (fadeTime <= 0) (this->*std::exchange(afterFade, nullptr))();
        return;
    }
    FollowPlayer();
    quietTime -= dt;
    if (hiddenByMovie || PermanentDrawCurError != 0) return ForgetHeldKeys();
    WatchCard();
    if (!open) return;
    if (IsWindowClosed() && cardWork == CardWork::None) AnswerClosing();

    const GlobalInGameDatas_G* hud = Hud();
    if (hud && hud->autoCompletion.IsActive())
        Choose(0, HudSound::Valid);
    else
        ReadKeys();
}

void MenuManager_G::Draw(const Viewport_Z* viewport) {
    if (open && !afterFade && !hiddenByMovie && PermanentDrawCurError == 0) box.Draw(viewport, *this);
}

// ---- Keys

s32 MenuManager_G::GetReader() const { return PaddleChecker().GetStandIn(Max(params.player, 0)); }

void MenuManager_G::FollowPlayer() {
    PaddleChecker_G& pads = PaddleChecker();
    if (GetMenuLevel() && box.lines.GetSize() > 0) pads.LetAnybodyChoose();
    const s32 context = pads.GetPlayerContext(GetReader());
    if (context != std::exchange(keyContext, context)) ForgetHeldKeys();
    box.waitsForPad = context < 0;

    // In a game for several players, the hint names the one who gets the next pad that is touched.
    const s32 asked = pads.GetWhoIsAsked();
    pads.GetPlayer(asked).lost = false;
    box.hint.StrCpy(asked >= 0 ? Say(Phrase::TouchToPlay) : "");
    if (const Player_G* absent = ScriptMgr().GetNbPlayer() > 1 ? MainPlayer(asked) : nullptr)
        FormatText(box.hint.Get(), box.hint.Capacity(), Say(pads.GetRequest()), absent->namePerso());
}

void MenuManager_G::ForgetHeldKeys() {
    // Ignore the keys for 3 frames, so that a key that is already down chooses nothing. It may take that long until it
    // shows as pressed.
    deafFrames = 3;
}

void MenuManager_G::ReadKeys() {
    using enum Action;
    // How far a stick must be pushed. With a lower value, a push down that is slightly slanted would also count as left
    // or right.
    constexpr f32 HalfWay = 0.5f;
    const auto bit = [](Action key) { return 1u << (s32(key) - s32(MenuUp)); };
    u32 down = 0;
    for (Action key : {MenuUp, MenuDown, MenuLeft, MenuRight, MenuValid, MenuCancel, MenuStart, MenuSelect})
        if (GetAction(keyContext, key).value > HalfWay) down |= bit(key);
    u32 fresh = down & ~std::exchange(heldKeys, down);
    // In the first player's pause, Escape on a keyboard that nobody uses also goes back.
    if (kind == MENU_TYPE::Pause && params.player == 0 &&
        PaddleChecker().IsSpareKeyboardPressed(InputButton::Start | InputButton::B))
        fresh |= bit(MenuCancel);
    const bool isDeaf = !IsListening();
    if (deafFrames > 0) --deafFrames;
    // This press was still meant for the race, so the menu ignores keys a little longer.
    if (fresh != 0 && quietTime > 0 && IsResultForSeveral()) quietTime = OpeningQuiet;
    if (isDeaf) return;

    if (fresh & bit(MenuCancel) && box.isTitleScreen)
        Light(box.wayBack); // only selects it, so that one press too many doesn't end the program
    else if (fresh & bit(MenuCancel) || (kind == MENU_TYPE::Infos && fresh & bit(MenuSelect)))
        Choose(box.wayBack, HudSound::Back);
    else if (fresh & (bit(MenuValid) | bit(MenuStart)))
        Choose(box.selected, HudSound::Valid);
    else if (fresh & (bit(MenuUp) | bit(MenuDown))) {
        if (box.Move(fresh & bit(MenuUp) ? -1 : 1)) ScriptMgr().PlayMenuSound(HudSound::Change);
    } else if (fresh != 0 && box.IsSettingLit()) {
        Choose(box.selected, HudSound::Shift, fresh & bit(MenuLeft) ? -1 : 1);
    }
}

void MenuManager_G::Light(s32 line) {
    box.selected = line;
    ScriptMgr().PlayMenuSound(HudSound::Change);
}

void MenuManager_G::LightAgain(const MenuLine& line) {
    for (s32 i = 0; i < box.lines.GetSize(); ++i)
        if (box.lines[i].choice == line.choice && box.lines[i].value == line.value) box.selected = i;
}

void MenuManager_G::Choose(s32 line, HudSound sound, s32 newStep) {
    if (line < 0 || line >= box.lines.GetSize()) return;
    box.selected = line;
    if (box.isFirst) lineBefore = box.lines[line];
    step = newStep;
    const MenuLine::Choice choice = box.lines[line].choice;
    ScriptMgr().PlayMenuSound(choice == &MenuManager_G::TurnPage ? HudSound::TurnPage : sound);
    (this->*choice)();
}

// ---- Pages

void MenuManager_G::NewPage(const char* heading, const char* text) {
    box = {};
    FollowPlayer();
    box.standsAside = GetMenuLevel() != nullptr;
    box.heading.StrCpy(heading);
    TextVariables().UpdateVariableInBuffer(text, {box.text.Get(), box.text.Capacity()});
    // Only ShowTextPage shows the pages of a text one by one. Elsewhere, each begins on a new line.
    std::replace(box.text.Get(), box.text.Get() + box.text.StrLen(), '*', '~');
}

void MenuManager_G::RefreshPage() {
    const MenuLine lit = box.lines.GetSize() > 0 ? box.lines[box.selected] : MenuLine{};
    ShowPage();
    LightAgain(lit);
}

void MenuManager_G::ShowPage() {
    if (openPage) return (this->*openPage)();
    ShowPageOfKind();
    box.isFirst = true;
}

void MenuManager_G::OpenPage(Page newPage) {
    openPage = newPage;
    ShowPage();
}

void MenuManager_G::ClosePage() {
    openPage = nullptr;
    ShowPage();
    LightAgain(lineBefore);
}

void MenuManager_G::ShowPageOfKind() {
    using enum MENU_TYPE;
    if (GetMenuLevel()) return kind == Language ? ShowLanguages() : ShowMain();
    if (IsAboutSuccess()) return ShowSuccess();
    switch (kind) {
    case Pause: return ShowPause();
    case Infos: return ShowInfos();
    case MissionFailure: return ShowFailure();
    case TextInfos:
    case Tutorial: return ShowTextPage();
    case Question: return ShowQuestion();
    case MENU_TYPE::Save: return ShowSave();
    case ChampionshipNextPlayer:
    case ChampionshipResult: NewPage(""); return box.Add(Say(Phrase::GoOn), &MenuManager_G::ContinueMission);
    default: NewPage(""); return box.Add(Say(Phrase::GoOn), &MenuManager_G::KillMenu);
    }
}
