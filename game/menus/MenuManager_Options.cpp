// The pages for the options and the controls, which the main menu and the pause menu share, and the choice of a
// language when the program starts.
#include "DVXGameMgr_G.h"
#include "Globals_Z.h"
#include "KeyName.h"
#include "Language_Z.h"
#include "MenuDefinitions_G.h"
#include "MenuManager_G.h"
#include "PaddleChecker_G.h"
#include "Phrase.h"
#include "ScriptManager_G.h"
#include "VibrationManager_C.h"
#include <algorithm>

namespace {

const DynArray_Z<langDefine>& Languages() { return MenuDefinitions().ArrayLang; }

// The position in Names is the language's Code, so the order must stay that of the codes, and a
// Code must be below LANG_COUNT.
const char* NameOf(const langDefine& language) {
    // Each in its own language, for a player who doesn't understand the current one.
    constexpr const char* Names[LANG_COUNT] = {"Nihongo", "English",  "Français",   "Español",
                                               "Deutsch", "Italiano", "Nederlands", "Português"};
    // A negative Code has no place in Names, so the name then comes from the game's texts.
    return language.Code < 0 ? TT(language.NameTextId) : Names[language.Code];
}

// ---- The options

using Value = String_Z<24>;

// One line of the options page. `show` makes the text for the current value and `change` applies a
// step to it. Both are plain function pointers, so that the table can be constexpr; lambdas in it
// must capture nothing.
struct Option {
    Phrase label;
    Value (*show)(const GameSettings_G& settings);
    void (*change)(GameSettings_G& settings, s32 step);
};

// Gives a position in Languages(), not a language code. If the current language isn't in the list,
// the result equals the list's size, so check it before using it as an index.
s32 GetLanguageIndex() {
    const s32 current = Profile().GetCurrentLanguage();
    return s32(std::ranges::find(Languages(), current, &langDefine::TextLanguage) - Languages().begin());
}

Value ShowLanguage(const GameSettings_G&) {
    const s32 index = GetLanguageIndex();
    return Value(index < Languages().GetSize() ? NameOf(Languages()[index]) : "");
}

void ChangeLanguage(GameSettings_G&, s32 step) {
    const s32 count = Languages().GetSize();
    // Adding count keeps the dividend from going negative when stepping back: with 5 languages,
    // index 0 and step -1 give (0 - 1 + 5) % 5 = 4. The count can't be 0 here, because ShowOptions
    // leaves this line out when there are fewer than two languages.
    Profile().SetCurrentLanguage(Languages()[(GetLanguageIndex() + step + count) % count].TextLanguage);
}

// The mouse speed uses this, too, so its steps are also shown as a part of FullVolume.
Value ShowSteps(s32 steps) {
    Value text;
    FormatText(text.Get(), text.Capacity(), Say(Phrase::VolumeOf), steps, GameSettings_G::FullVolume);
    return text;
}

// The member is a template argument, so each volume gets a function of its own with the signature
// that Option::show needs.
template <s32 GameSettings_G::*Volume>
Value ShowVolume(const GameSettings_G& settings) {
    return ShowSteps(settings.*Volume);
}

// The change goes through a method of the profile instead of writing to the settings directly, so
// the settings argument isn't used.
template <void (DVXGameMgr_G::*Change)(s32)>
void ChangeVolume(GameSettings_G&, s32 step) {
    (Profile().*Change)(step);
}

// The step is ignored: a switch with two values flips in either direction.
template <bool GameSettings_G::*Flag>
void Toggle(GameSettings_G& settings, s32) {
    settings.*Flag = !(settings.*Flag);
}

Value ShowMouseSpeed(const GameSettings_G& settings) {
    return ShowSteps(settings.cameraSensitivity / GameSettings_G::SensitivityStep);
}

// Unlike the lists, which wrap around, this stops at both ends. The lowest value is one step, not
// 0, so the mouse can't be turned off here.
void ChangeMouseSpeed(GameSettings_G& settings, s32 step) {
    settings.cameraSensitivity = Clamp(settings.cameraSensitivity + step * GameSettings_G::SensitivityStep,
                                       GameSettings_G::SensitivityStep, GameSettings_G::FullSensitivity);
}

Value ShowDifficulty(const GameSettings_G& settings) {
    using enum Phrase;
    // Indexed by the value of Difficulty, so a new difficulty needs its name at the matching
    // place.
    constexpr Phrase Names[] = {BabyMode, EasyMode, NormalMode, DifficultMode, NightmareMode};
    return Value(Say(Names[s32(settings.difficulty)]));
}

Value OnOrOff(bool on) { return Value(Say(on ? Phrase::On : Phrase::Off)); }
Value ReversedOrNot(bool reversed) { return Value(Say(reversed ? Phrase::Reversed : Phrase::Normal)); }

void ChangeDifficulty(GameSettings_G& settings, s32 step) {
    constexpr s32 Count = s32(Difficulty::Nightmare) + 1;
    s32 next = s32(settings.difficulty);
    // Steps over the difficulties that aren't open yet. With five of them, going back from 0 tries
    // 4 first, and then 3 if 4 is closed. The loop ends only at an open one, so at least one must
    // be open and the step must not be 0.
    do next = (next + step + Count) % Count;
    while (!Profile().IsDifficultyOpen(next));
    settings.difficulty = Difficulty(next);
}

/// The aspect ratios of the screen: first the window's, then those of televisions.
constexpr s32 Screens[] = {-1, GameSettings_G::WideScreen, GameSettings_G::NormalScreen};

// Gives a position in Screens. Without a choice by the player it is 0, whatever videoMode holds;
// after a choice, each mode other than WideScreen counts as 4:3.
s32 GetScreenIndex(const GameSettings_G& settings) {
    return settings.isScreenChosen ? settings.videoMode == GameSettings_G::WideScreen ? 1 : 2 : 0;
}

Value ShowScreen(const GameSettings_G& settings) {
    // In the order of Screens. The first name is empty because its text depends on the language
    // and is fetched with Say.
    constexpr const char* Names[] = {"", "16:9", "4:3"};
    const s32 index = GetScreenIndex(settings);
    return Value(index == 0 ? Say(Phrase::AsTheWindow) : Names[index]);
}

void ChangeScreen(GameSettings_G& settings, s32 step) {
    constexpr s32 Count = s32(std::size(Screens));
    const s32 next = (GetScreenIndex(settings) + step + Count) % Count;
    // The -1 in Screens isn't a video mode and must not reach SetVideoMode. From 4:3, a step
    // forward gives (2 + 1 + 3) % 3 = 0, which returns to the shape of the window.
    next == 0 ? Profile().FollowWindow() : Profile().SetVideoMode(Screens[next]);
}

using S = GameSettings_G;
// A line is known by its index here: ShowOptions gives it to the box, and ChangeOption gets it
// back to find the same row.
constexpr Option Options[] = {
    {Phrase::Language, ShowLanguage, ChangeLanguage}, // must be the first, see ShowOptions
    {Phrase::Music, ShowVolume<&S::musicVolume>, ChangeVolume<&DVXGameMgr_G::ChangeMusicVolume>},
    {Phrase::Effects, ShowVolume<&S::sfxVolume>, ChangeVolume<&DVXGameMgr_G::ChangeSfxVolume>},
    {Phrase::Speech, ShowVolume<&S::dialogVolume>, ChangeVolume<&DVXGameMgr_G::ChangeDialogVolume>},
    {Phrase::Subtitles, [](const S& s) { return OnOrOff(s.subtitles); }, Toggle<&S::subtitles>},
    {Phrase::CameraSideways, [](const S& s) { return ReversedOrNot(s.invertX); }, Toggle<&S::invertX>},
    {Phrase::CameraUpDown, [](const S& s) { return ReversedOrNot(s.invertY); }, Toggle<&S::invertY>},
    {Phrase::Rumble, [](const S&) { return OnOrOff(VibrationMgr().AreVibrationsEnabled()); },
     [](S&, s32) {
         // The vibration manager holds this state, so both functions of the row leave the settings
         // alone.
         VibrationMgr().AreVibrationsEnabled() ? VibrationMgr().DeactivateVibrations()
                                               : VibrationMgr().ActivateVibrations();
     }},
    {Phrase::Difficulty, ShowDifficulty, ChangeDifficulty},
    {Phrase::Picture, ShowScreen, ChangeScreen},
};
// Not a row of Options, because it appears under the index of the Rumble line instead of having
// its own.
constexpr Option MouseSpeed = {Phrase::MouseSpeed, ShowMouseSpeed, ChangeMouseSpeed};

/// A player at the keyboard has a mouse, but no rumble. With both lines, the page would be too long.
const Option& GetOption(s32 index, s32 player) {
    // The device is looked up at each call, so drawing and changing a line must both come through
    // here with the same player.
    const bool hasMouse = PaddleChecker().GetPlayerPad(player) == InputPlatForm_Z::Keyboard;
    return hasMouse && Options[index].label == Phrase::Rumble ? MouseSpeed : Options[index];
}

// ---- The controls

struct InputName {
    const char* key; ///< on an English keyboard
    Phrase button;
};
// A named array, because NameKey recognises these rows by the address of the text. Another literal
// with the same letters might not compare equal.
constexpr char Letters[] = "WASD";
/// Indexed by RawInput.
constexpr InputName InputNames[] = {
    {"Space", Phrase::LowerButton}, {"E", Phrase::LeftButton},      {"Q", Phrase::RightButton},
    {"R", Phrase::UpperButton},     {"Tab", Phrase::RightShoulder}, {"Shift", Phrase::LeftTrigger},
    {"Ctrl", Phrase::RightTrigger}, {"Esc", Phrase::StartButton},   {"F", Phrase::PadLeft},
    {"H", Phrase::PadRight},        {"T", Phrase::PadUp},           {"G", Phrase::PadDown},
    {Letters, Phrase::LeftStick},   {Letters, Phrase::LeftStick},   {Letters, Phrase::LeftStick},
    {Letters, Phrase::LeftStick},   {"IJKL", Phrase::RightStick},   {"IJKL", Phrase::RightStick},
    {"IJKL", Phrase::RightStick},   {"IJKL", Phrase::RightStick},
};

// Makes the key's label for the player's language and keyboard, and adds the arrows or the mouse
// where they do the same. At most one of the three conditions holds for a row of InputNames, so no
// addition overwrites another.
String_Z<32> NameKey(const InputName& input) {
    const auto printed = GetKeyName(input.key, GetLanguage(false), gData.InputMgr->HasFrenchLetters());
    String_Z<32> name(printed);
    if (input.key == Letters) FormatText(name.Get(), name.Capacity(), Say(Phrase::OrArrows), printed.Get());
    if (input.button == Phrase::RightButton)
        FormatText(name.Get(), name.Capacity(), Say(Phrase::OrClick), printed.Get());
    if (input.button == Phrase::RightStick)
        FormatText(name.Get(), name.Capacity(), Say(Phrase::OrMouse), printed.Get());
    return name;
}

struct Control {
    Phrase does;
    Action action;
};
// Running and moving the camera name just one direction. The four directions of a stick have the
// same key text and button in InputNames, so one stands for all.
constexpr Control Controls[] = {
    {Phrase::Run, Action::Left},
    {Phrase::Jump, Action::Jump},
    {Phrase::Dash, Action::Dash},
    {Phrase::Use, Action::Context},
    {Phrase::PutDown, Action::Fight},
    {Phrase::Sniff, Action::Search},
    {Phrase::MoveCamera, Action::CameraLeft},
    {Phrase::CameraBehind, Action::CameraReset},
    {Phrase::HowHeIs, Action::Hud},
    {Phrase::WhatIsToDo, Action::Infos},
    {Phrase::PauseControl, Action::Pause},
    {Phrase::ChooseInMenu, Action::MenuValid},
    {Phrase::BackInMenu, Action::MenuCancel},
};

} // namespace

void MenuManager_G::ShowOptions() {
    NewPage(Say(Phrase::Options));
    // The comparison gives 0 or 1: with a single language the loop starts at 1 and skips the
    // Language line.
    for (s32 i = Languages().GetSize() < 2; i < s32(std::size(Options)); ++i) {
        const Option& option = GetOption(i, GetReader());
        box.AddSetting(Say(option.label), option.show(Profile().GetConfig()), &MenuManager_G::ChangeOption, i);
    }
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::ClosePage);
}

void MenuManager_G::ChangeOption() {
    // GetChosen gives the index that ShowOptions stored with the line.
    GetOption(GetChosen(), GetReader()).change(Profile().GetConfig(), step);
    Profile().KeepSettings();
    ScriptMgr().UpdateInterfaceToBeDrawn(); // in case a page of the HUD depends on the option
    // The texts on the page were made when it was built, so the new value, or a new language,
    // needs a fresh page.
    RefreshPage();
}

void MenuManager_G::ShowControls() {
    NewPage(Say(Phrase::Controls));
    box.AddRow("", Say(Phrase::Keyboard), Say(Phrase::Controller));
    for (const Control& control : Controls) {
        const s32 input = gData.InputMgr->GetFirstInput(s32(control.action));
        // An action without an input, or with one that has no row in InputNames, is left out
        // instead of reading outside the table.
        if (input < 0 || input >= s32(std::size(InputNames))) continue;
        box.AddRow(Say(control.does), NameKey(InputNames[input]), Say(InputNames[input].button));
    }
    // Written out by hand, since this key isn't looked up through an Action and has no button on
    // the controller.
    box.AddRow(Say(Phrase::FillScreen), "F11", "");
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::ClosePage);
}

// Asks for the language only if there is a choice, the console's own language isn't among those
// offered, and no settings have been kept. Otherwise the start goes on at once; after a question,
// ChooseLanguage continues it.
void MenuManager_G::ShowLanguages() {
    PaddleChecker().SetPlayerWanted(0, true);
    // The console reports a language code, so this compares Code, while the profile is set with
    // TextLanguage.
    const bool isKnown = std::ranges::count(Languages(), ConsoleConfiguration::GetLanguage(), &langDefine::Code) > 0;
    if (Languages().GetSize() < 2 || isKnown || Profile().AreSettingsKept()) return EndStartUp();
    NewPage(Say(Phrase::Language));
    for (const langDefine& language : Languages())
        box.Add(NameOf(language), &MenuManager_G::ChooseLanguage, language.TextLanguage);
}

// Here GetChosen gives a TextLanguage, not an index, because ShowLanguages stored that with each
// line.
void MenuManager_G::ChooseLanguage() {
    Profile().SetCurrentLanguage(GetChosen());
    Profile().KeepSettings();
    EndStartUp();
}
