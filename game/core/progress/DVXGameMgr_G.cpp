/*
 * Applies the player's settings to the screen, the sound and the language, and resets the profile.
 * The setters pass a value on to the engine and also store it in `config`, so the two stay in
 * step; writing to `config` directly would change only the stored value. ApplySettings puts a
 * whole set of settings through these setters, and InitConfiguration uses it for the defaults.
 */
#include "DVXGameMgr_G.h"
#include "Language_Z.h"
#include "Log_Z.h"
#include "MenuDefinitions_G.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include <algorithm>

DVXGameMgr_G& Profile() { return ScriptMgr().GetDVXGameMgr(); }

namespace {
/// Keeps the step within its range, and answers the volume that it stands for.
f32 StoreVolume(s32& setting, s32 step) {
    // Limits before dividing, so step 8 gives 0.5, and step 20 is stored as 16 and gives 1. This
    // lets the Change functions add steps without checking the range.
    setting = std::clamp(step, 0, GameSettings_G::FullVolume);
    return f32(setting) / GameSettings_G::FullVolume;
}

bool IsDifficultyMode(s32 mode) { return mode >= s32(Difficulty::Easy) && mode <= s32(Difficulty::Nightmare); }
} // namespace

void DVXGameMgr_G::InitConfiguration() {
    GameSettings_G usual;
    // ApplySettings replaces the whole of `config`, so the flags must be copied into the defaults
    // first to survive.
    std::ranges::copy(config.extraFlags, usual.extraFlags);
    ApplySettings(usual);
}

void DVXGameMgr_G::ApplySettings(const GameSettings_G& settings) {
    // The position must be set before `config` is overwritten, because the setters move the screen
    // by the difference from the old value. Going from 10 to 4 moves it by -6; after the copy the
    // difference would be 0 and the screen would not move.
    SetScreenPosX(settings.screenX);
    SetScreenPosY(settings.screenY);
    // Brings over the settings that need no call to the engine, such as subtitles and difficulty.
    // The setters below then store their own values again, with the volumes limited to their
    // range.
    config = settings;
    settings.isScreenChosen ? SetVideoMode(settings.videoMode) : FollowWindow();
    SetMusicVolume(settings.musicVolume);
    SetSfxVolume(settings.sfxVolume);
    SetDialogVolume(settings.dialogVolume);
}

void DVXGameMgr_G::Init() {
    std::ranges::fill(config.extraFlags, false);
    fadeVolume = -1;
    InitSaveStruct(true);
    shop.Reset();
    ReadKeptSettings();
}

void DVXGameMgr_G::InitSaveStruct(bool forgetName) {
    // The new profile is built completely before it is assigned, so `profile.name` still holds the
    // old name here. All other figures return to their defaults: level 1 and number 0, for
    // example.
    profile = {.name = forgetName ? String_Z<19>() : profile.name};
    hasPlace = false;
    savedPlace = {};
}

void DVXGameMgr_G::SetVideoMode(s32 mode) {
    if (mode == GameSettings_G::WideScreen) Renderer_Z::SwitchScreen(Screen16x9);
    if (mode == GameSettings_G::NormalScreen) Renderer_Z::SwitchScreen(Screen4x3);
    config.videoMode = mode;
    config.isScreenChosen = true;
}

void DVXGameMgr_G::FollowWindow() {
    Renderer_Z::SwitchScreen(ScreenAsWindow);
    config.videoMode = GameSettings_G::NormalScreen;
    config.isScreenChosen = false;
}

void DVXGameMgr_G::SetMusicVolume(s32 step) { gData.SoundMgr->SetMusicVol(StoreVolume(config.musicVolume, step)); }
void DVXGameMgr_G::SetSfxVolume(s32 step) { gData.SoundMgr->SetSfxVol(StoreVolume(config.sfxVolume, step)); }
void DVXGameMgr_G::SetDialogVolume(s32 step) { gData.SoundMgr->SetDlgVol(StoreVolume(config.dialogVolume, step)); }

void DVXGameMgr_G::SetFadeVolume(f32 factor) {
    // The starting value of -1 differs from any factor of 0 or more, so the first such call always
    // gets through.
    if (factor == fadeVolume) return;
    // The player's own setting is only read, so a factor of 1 brings back his volume. With setting
    // 8, a factor of 0.5 gives 0.25.
    gData.SoundMgr->SetSfxVol(factor * f32(config.sfxVolume) / GameSettings_G::FullVolume);
    fadeVolume = factor;
}

void DVXGameMgr_G::SetScreenPosX(s32 x) {
    gData.MainRdr->MoveScreenOrigin(x - config.screenX, 0);
    config.screenX = x;
}

void DVXGameMgr_G::SetScreenPosY(s32 y) {
    gData.MainRdr->MoveScreenOrigin(0, y - config.screenY);
    config.screenY = y;
}

bool DVXGameMgr_G::IsDifficultyOpen(s32 mode) const {
    // Easy to Nightmare are 1 to 4 and use entries 0 to 3. Baby has no entry, so the range test
    // must come before the array is read; it also makes numbers outside the enum count as open.
    return !IsDifficultyMode(mode) || config.difficultiesOpen[mode - 1];
}

void DVXGameMgr_G::OpenDifficulty(s32 mode) {
    if (IsDifficultyMode(mode)) config.difficultiesOpen[mode - 1] = true;
}

void DVXGameMgr_G::SetCurrentLanguage(s32 id) {
    const auto& offered = MenuDefinitions().ArrayLang;
    const langDefine* language = std::ranges::find(offered, id, &langDefine::TextLanguage);
    if (language == offered.end()) return LogLine("Language not found ! (%d)", id);
    SwitchLanguage(id, language->WaveLanguage, language->MpegLanguage, language->Code);
}

s32 DVXGameMgr_G::GetCurrentLanguage() const { return GetLanguage(false); }

bool DVXGameMgr_G::SetLanguageAuto() {
    const auto& offered = MenuDefinitions().ArrayLang;
    if (offered.IsEmpty()) return false;
    const langDefine* found = offered.end();
    // A language named on the command line skips the kept one, and is then found by the search
    // below.
    if (!ConsoleConfiguration::IsLanguageNamed())
        found = std::ranges::find(offered, keptLanguage, &langDefine::TextLanguage);
    // The kept language is compared with `TextLanguage`, but this one with `Code`.
    if (found == offered.end()) found = std::ranges::find(offered, GetLanguage(false), &langDefine::Code);
    const langDefine& language = found != offered.end() ? *found : offered[0];
    SetLanguage(language.TextLanguage, language.WaveLanguage, language.MpegLanguage, language.Code);
    return true;
}

void DVXGameMgr_G::AddTime(f32 dt) {
    constexpr f32 Hour = 3600;
    profile.seconds += dt;
    // Keeping the seconds below an hour keeps small steps exact in an f32. 3599.5 plus 1 becomes
    // one more hour and 0.5 seconds. Only one hour is carried in a call, so `dt` must be less than
    // an hour.
    if (profile.seconds < Hour) return;
    profile.seconds -= Hour;
    profile.hours += 1;
}
