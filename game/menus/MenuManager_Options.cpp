// The pages that both menus have: the options, the controls, and the choice of a language.
#include "CInputDef_G.h"
#include "DVXGameMgr_G.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "MenuDefinitions_G.h"
#include "MenuManager_G.h"
#include "PaddleChecker_G.h"
#include "VibrationManager_C.h"
#include <algorithm>

namespace {

const DynArray_Z<langDefine>& Languages() { return MenuDefinitions().ArrayLang; }

const char* NameOf(const langDefine& language) {
    constexpr const char* Names[LANG_COUNT] = {"Japanese", "English", "French", "Spanish",
                                               "German",   "Italian", "Dutch",  "Portuguese"};
    return language.Code < 0 ? TT(language.NameTextId) : Names[language.Code];
}

// ---- The options

using Value = String_Z<24>;

struct Option {
    const char* label;
    Value (*show)(const GameSettings_G& settings);
    void (*change)(GameSettings_G& settings, s32 step);
};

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
    Profile().SetCurrentLanguage(Languages()[(GetLanguageIndex() + step + count) % count].TextLanguage);
}

template <s32 GameSettings_G::*Volume>
Value ShowVolume(const GameSettings_G& settings) {
    Value text;
    text.Sprintf("%d of %d", settings.*Volume, GameSettings_G::FullVolume);
    return text;
}

template <void (DVXGameMgr_G::*Change)(s32)>
void ChangeVolume(GameSettings_G&, s32 step) {
    (Profile().*Change)(step);
}

template <bool GameSettings_G::*Flag>
void Toggle(GameSettings_G& settings, s32) {
    settings.*Flag = !(settings.*Flag);
}

Value ShowDifficulty(const GameSettings_G& settings) {
    constexpr const char* Names[] = {"baby", "easy", "normal", "difficult", "nightmare"};
    return Value(Names[s32(settings.difficulty)]);
}

void ChangeDifficulty(GameSettings_G& settings, s32 step) {
    constexpr s32 Count = s32(Difficulty::Nightmare) + 1;
    s32 next = s32(settings.difficulty);
    do next = (next + step + Count) % Count;
    while (!Profile().IsDifficultyOpen(next));
    settings.difficulty = Difficulty(next);
}

using S = GameSettings_G;
constexpr Option Options[] = {
    {"Language", ShowLanguage, ChangeLanguage}, // the first: left out when there is no other
    {"Music", ShowVolume<&S::musicVolume>, ChangeVolume<&DVXGameMgr_G::ChangeMusicVolume>},
    {"Effects", ShowVolume<&S::sfxVolume>, ChangeVolume<&DVXGameMgr_G::ChangeSfxVolume>},
    {"Speech", ShowVolume<&S::dialogVolume>, ChangeVolume<&DVXGameMgr_G::ChangeDialogVolume>},
    {"Subtitles", [](const S& s) { return Value(s.subtitles ? "on" : "off"); }, Toggle<&S::subtitles>},
    {"Look left, right", [](const S& s) { return Value(s.invertX ? "reversed" : "normal"); }, Toggle<&S::invertX>},
    {"Look up, down", [](const S& s) { return Value(s.invertY ? "reversed" : "normal"); }, Toggle<&S::invertY>},
    {"Rumble", [](const S&) { return Value(VibrationMgr().AreVibrationsEnabled() ? "on" : "off"); },
     [](S&, s32) {
         VibrationMgr().AreVibrationsEnabled() ? VibrationMgr().DeactivateVibrations()
                                               : VibrationMgr().ActivateVibrations();
     }},
    {"Difficulty", ShowDifficulty, ChangeDifficulty},
    {"Picture", [](const S& s) { return Value(s.videoMode == S::WideScreen ? "16:9" : "4:3"); },
     [](S& s, s32) { Profile().SetVideoMode(s.videoMode == S::WideScreen ? S::NormalScreen : S::WideScreen); }},
};

// ---- The controls

struct InputName {
    const char *key, *button;
};
/// By RawInput.
constexpr InputName InputNames[RawInput::Count] = {
    {"Space", "A (lower)"},
    {"E", "B (left)"},
    {"Q", "X (right)"},
    {"R", "Y (upper)"},
    {"Tab", "right shoulder"},
    {"left Shift", "left trigger"},
    {"left Ctrl", "right trigger"},
    {"Enter or Escape", "Start"},
    {"F", "pad left"},
    {"H", "pad right"},
    {"T", "pad up"},
    {"G", "pad down"},
    {"WASD or arrows", "left stick"},
    {"WASD or arrows", "left stick"},
    {"WASD or arrows", "left stick"},
    {"WASD or arrows", "left stick"},
    {"IJKL", "right stick"},
    {"IJKL", "right stick"},
    {"IJKL", "right stick"},
    {"IJKL", "right stick"},
    {"", ""},
};

struct Control {
    const char* does;
    Action action;
};
constexpr Control Controls[] = {
    {"run", Action::Left},
    {"jump, also in the air", Action::Jump},
    {"dash, while held", Action::Dash},
    {"punch, pick up, climb", Action::Context},
    {"put down", Action::Fight},
    {"sniff, while held", Action::Search},
    {"look round", Action::CameraLeft},
    {"look ahead", Action::CameraReset},
    {"how he is", Action::Hud},
    {"what is to do", Action::Infos},
    {"pause", Action::Pause},
    {"in menus: choose", Action::MenuValid},
    {"in menus: back", Action::MenuCancel},
};

} // namespace

void MenuManager_G::ShowOptions() {
    NewPage("Options");
    for (s32 i = Languages().GetSize() < 2; i < s32(std::size(Options)); ++i)
        box.AddSetting(Options[i].label, Options[i].show(Profile().GetConfig()), &MenuManager_G::ChangeOption, i);
    box.AddWayBack("Back", &MenuManager_G::ClosePage);
}

void MenuManager_G::ChangeOption() {
    Options[GetChosen()].change(Profile().GetConfig(), step);
    Profile().KeepSettings();
    RefreshPage();
}

void MenuManager_G::ShowControls() {
    NewPage("Controls");
    box.AddRow("", "keyboard", "controller");
    for (const Control& control : Controls) {
        const s32 input = gData.InputMgr->GetFirstInput(s32(control.action));
        if (input >= 0) box.AddRow(control.does, InputNames[input].key, InputNames[input].button);
    }
    box.AddRow("fill the screen", "F11", "");
    box.AddWayBack("Back", &MenuManager_G::ClosePage);
}

void MenuManager_G::ShowLanguages() {
    PaddleChecker().SetPlayerWaitingForPad(0);
    if (Languages().GetSize() < 2 || Profile().AreSettingsKept()) return EndStartUp();
    NewPage("Language");
    for (const langDefine& language : Languages())
        box.Add(NameOf(language), &MenuManager_G::ChooseLanguage, language.TextLanguage);
}

void MenuManager_G::ChooseLanguage() {
    Profile().SetCurrentLanguage(GetChosen());
    Profile().KeepSettings();
    EndStartUp();
}
