#include "PaddleChecker_G.h"
#include "CInputDef_G.h"
#include "Globals_Z.h"
#include "Movie_Z.h"
#include "ScriptManager_G.h"
#include "VibrationManager_C.h"
#include <algorithm>
#include <cmath>

PaddleChecker_G& PaddleChecker() { return ScriptMgr().GetPaddleChecker(); }

playerPadInfo& PaddleChecker_G::GetPlayer(s32 player) {
    return player >= 0 && player < NbPlayers ? players[player] : (nobody = {});
}

void PaddleChecker_G::SetBasicInputs() {
    for (s32 player : {0, 1}) {
        SetPlayerWanted(player, false);
        players[player].pad = player;
        players[player].context = InputDef().OpenContext(player);
    }
}

void PaddleChecker_G::SetPlayerWanted(s32 player, bool wanted) {
    if (!wanted) TakePad(player);
    GetPlayer(player).wanted = wanted;
}

s32 PaddleChecker_G::GetStandIn(s32 player) {
    const auto hasPad = [](const playerPadInfo& info) { return info.wanted && info.pad >= 0; };
    const auto* other = std::ranges::find_if(players, hasPad);
    return GetPlayerPad(player) >= 0 || other == std::end(players) ? player : s32(other - players);
}

bool PaddleChecker_G::IsFree(s32 pad) const {
    return gData.InputMgr->IsConnected(pad) && std::ranges::count(players, pad, &playerPadInfo::pad) == 0;
}

Phrase PaddleChecker_G::GetRequest() const {
    return IsFree(InputPlatForm_Z::Keyboard) ? Phrase::PressSpaceOrButton : Phrase::PressButton;
}

void PaddleChecker_G::Update(f32 dt) {
    if (!gData.MovieMgr || !gData.MovieMgr->IsPlaying())
        for (s32 pad = 0; pad < NbPads; ++pad)
            if (IsFree(pad) && IsTouched(pad)) GivePad(pad);

    // Who loses his has none for a frame at least, so that everybody notices.
    for (s32 player = 0; player < NbPlayers; ++player) {
        playerPadInfo& info = players[player];
        info.touched = info.touched || IsTouched(info.pad);
        if (!info.wanted || info.pad < 0 || gData.InputMgr->IsConnected(info.pad)) continue;
        const bool hasPlayed = info.touched;
        TakePad(player);
        info.lost = hasPlayed;
    }
    NameButtons(dt);
}

bool PaddleChecker_G::IsTouched(s32 pad) const {
    constexpr s32 StickActivity = 100; // of 255: one that rests a little off its centre claims nothing
    if (!gData.InputMgr->IsConnected(pad)) return false;
    const InputDevice_Z& device = gData.InputMgr->GetDevice(pad);
    const s32 axes[] = {device.stickX, device.stickY, device.cStickX, device.cStickY};
    return device.buttons != 0 || std::ranges::any_of(axes, [](s32 axis) { return std::abs(axis) > StickActivity; });
}

void PaddleChecker_G::TakePad(s32 player) {
    playerPadInfo& info = GetPlayer(player);
    VibrationMgr().StopVibration(info.pad);
    gData.InputMgr->ReleaseActionContext(info.context);
    info = {.wanted = info.wanted};
}

/// To the first who has none, or to who puts the keyboard down for a controller, or a controller for the keyboard.
void PaddleChecker_G::GivePad(s32 pad) {
    constexpr s32 Keyboard = InputPlatForm_Z::Keyboard;
    const auto waits = [](const playerPadInfo& info) { return info.wanted && info.pad < 0; };
    const auto changes = [&](const playerPadInfo& info) {
        return info.pad == Keyboard ? !IsTouched(Keyboard) : info.pad >= 0 && pad == Keyboard;
    };
    if (auto* info = std::ranges::find_if(players, waits); info != std::end(players)) {
        *info = {.pad = pad, .context = InputDef().OpenContext(pad), .wanted = true, .touched = true};
    } else if (info = std::ranges::find_if(players, changes); info != std::end(players)) {
        VibrationMgr().StopVibration(info->pad);
        info->pad = pad;
        gData.InputMgr->UseActionContext(info->context, InputPlatForm_Z::None, pad);
    }
}

/// Texts call buttons what they are called on what is played with. Two who play with different things read the same
/// texts: each of them sees his own every other time.
void PaddleChecker_G::NameButtons(f32 dt) {
    constexpr f32 Turn = 2; // seconds: enough for a child to find his keys in two lines
    bool keys = false, buttons = false;
    for (const playerPadInfo& info : players)
        if (info.touched) (info.pad == InputPlatForm_Z::Keyboard ? keys : buttons) = true;
    turn = std::fmod(turn + dt, 2 * Turn);
    if (keys || buttons) gData.InputMgr->ShowKeys(keys && (!buttons || turn < Turn));
}
