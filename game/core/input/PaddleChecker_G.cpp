#include "PaddleChecker_G.h"
#include "CInputDef_G.h"
#include "Globals_Z.h"
#include "Movie_Z.h"
#include "ProgramControl_Z.h"
#include "ScriptManager_G.h"
#include "VibrationManager_C.h"
#include <algorithm>
#include <cmath>
#include <utility>

/// When a free pad is touched within this many seconds after a player's controller, it is taken for the same touch.
/// Longer than a frame at 25 pictures a second.
static constexpr f32 EchoTime = 0.07f;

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
    players[0].wanted = true;
}

void PaddleChecker_G::SetPlayerWanted(s32 player, bool wanted) {
    playerPadInfo& info = GetPlayer(player);
    const bool hasPad = info.wanted ? gData.InputMgr->IsConnected(info.pad) : IsFree(info.pad);
    if (!wanted || !hasPad) TakePad(player);
    if (!wanted && player == keyboardPlayer) keyboardPlayer = -1;
    info.wanted = wanted;
}

bool PaddleChecker_G::MustPause(s32 player) {
    return GetPlayer(player).lost || gData.InputMgr->IsInBackground() || IsWindowClosed() ||
           (player == 0 && IsSpareKeyboardPressed(InputButton::Start));
}

bool PaddleChecker_G::IsSpareKeyboardPressed(u32 buttons) const {
    constexpr s32 Keyboard = InputPlatForm_Z::Keyboard;
    constexpr s32 Coincidences = 2; // more echoes than this mean that the desktop turns buttons into keys
    const bool isEcho = sinceTouch < EchoTime && nbKeyEchoes > Coincidences;
    return !isEcho && CountPlayers() > 1 && IsFree(Keyboard) && (pads[Keyboard].touch & buttons) == buttons;
}

s32 PaddleChecker_G::GetStandIn(s32 player) {
    const auto hasPad = [](const playerPadInfo& info) { return info.wanted && info.pad >= 0; };
    const auto* other = std::ranges::find_if(players, hasPad);
    return GetPlayerPad(player) >= 0 || other == std::end(players) ? player : s32(other - players);
}

/// A pad that is reserved for a player who doesn't take part yet counts as free.
bool PaddleChecker_G::IsFree(s32 pad) const {
    const auto has = [pad](const playerPadInfo& info) { return info.wanted && info.pad == pad; };
    return gData.InputMgr->IsConnected(pad) && std::ranges::none_of(players, has);
}

s32 PaddleChecker_G::GetWhoIsAsked() const {
    const auto waits = [](const playerPadInfo& info) { return info.wanted && info.pad < 0; };
    const auto* info = std::ranges::find_if(players, waits);
    return info == std::end(players) ? -1 : s32(info - players);
}

bool PaddleChecker_G::IsControllerFree() const {
    for (s32 port = 0; port < InputPlatForm_Z::Keyboard; ++port)
        if (IsFree(port)) return true;
    return false;
}

Phrase PaddleChecker_G::GetRequest() const {
    if (IsFree(InputPlatForm_Z::Keyboard)) return Phrase::PressSpaceOrButton;
    return IsControllerFree() ? Phrase::PressButton : Phrase::PlugIn;
}

void PaddleChecker_G::Update(f32 dt) {
    constexpr s32 Keyboard = InputPlatForm_Z::Keyboard;
    constexpr f32 LongestHold = 10; // seconds for which a held button keeps its player from changing his pad
    sinceTouch += dt;
    for (s32 pad = 0; pad < NbPads; ++pad) {
        ReadPad(pad);
        if (pad != Keyboard && !IsFree(pad) && pads[pad].touch != 0) sinceTouch = 0;
    }
    if (!gData.MovieMgr || !gData.MovieMgr->IsPlaying())
        for (s32 pad = 0; pad < NbPads; ++pad)
            if (IsFree(pad) && pads[pad].touch != 0 && sinceTouch >= EchoTime) GivePad(pad);
    if (IsFree(Keyboard) && pads[Keyboard].touch != 0 && sinceTouch < EchoTime)
        ++nbKeyEchoes;
    else if (IsSpareKeyboardPressed(InputButton::Start))
        nbKeyEchoes = 0; // somebody uses this keyboard
    mayAnybodyChoose = false;

    // A player whose pad is pulled out has none for at least one frame, so that all other code notices.
    for (s32 player = 0; player < NbPlayers; ++player) {
        playerPadInfo& info = players[player];
        if (info.pad < 0) continue;
        const Pad& pad = pads[info.pad];
        info.touched = info.touched || pad.held != 0;
        info.holdsFor = pad.touch != 0 ? LongestHold : info.holdsFor - dt;
        if (!info.wanted || !pad.pulledOut) continue;
        const bool hasPlayed = info.touched;
        TakePad(player);
        info.lost = hasPlayed;
    }
    NameButtons(dt);
}

s32 PaddleChecker_G::CountPlayers() const { return s32(std::ranges::count(players, true, &playerPadInfo::wanted)); }

void PaddleChecker_G::ReadPad(s32 index) {
    constexpr u32 FirstDirection = 1 << 16, Directions = 0xFF * FirstDirection;
    // Positions of a stick, out of 255. There are two limits, so that a stick that trembles at one counts as touched
    // only once.
    constexpr s32 Pushed = 100, Rests = 90;
    Pad& pad = pads[index];
    const bool wasConnected = std::exchange(pad.connected, gData.InputMgr->IsConnected(index));
    const u32 before = wasConnected ? pad.held : Directions;
    pad = {.connected = pad.connected, .pulledOut = wasConnected && !pad.connected};
    if (!pad.connected) return;

    const InputDevice_Z& device = gData.InputMgr->GetDevice(index);
    pad.held = device.buttons;
    u32 direction = FirstDirection;
    for (const s32 axis : {device.stickX, device.stickY, device.cStickX, device.cStickY})
        for (const s32 push : {axis, -axis}) {
            if (push > (before & direction ? Rests : Pushed)) pad.held |= direction;
            direction <<= 1;
        }
    pad.touch = pad.held & ~before;
}

void PaddleChecker_G::TakePad(s32 player) {
    playerPadInfo& info = GetPlayer(player);
    VibrationMgr().StopVibration(info.pad);
    gData.InputMgr->ReleaseActionContext(info.context);
    info = {.wanted = info.wanted};
}

/// Gives a free pad to the player who is asked to touch one, or else to one who may change to it. When a player changes
/// his pad by pressing a button or key, and holds nothing on the old pad, the game reads that press, too. Menus ignore
/// any other touch that gets him a pad: a pushed stick, for example, may belong to a controller that was just put down.
void PaddleChecker_G::GivePad(s32 pad) {
    const s32 asked = GetWhoIsAsked(), player = asked >= 0 ? asked : FindWhoChangesTo(pad);
    if (player < 0) return;
    playerPadInfo& info = players[player];
    const bool isPress = pad == InputPlatForm_Z::Keyboard || gData.InputMgr->GetDevice(pad).buttons != 0;
    VibrationMgr().StopVibration(info.pad);
    if (player != asked && isPress && pads[info.pad].held == 0) {
        gData.InputMgr->UseActionContext(info.context, InputPlatForm_Z::None, pad);
    } else {
        // Release the old context last, so that the new one gets a different number: that is how menus notice the
        // change.
        const s32 before = info.context;
        info = {.context = InputDef().OpenContext(pad), .wanted = true, .touched = true};
        gData.InputMgr->ReleaseActionContext(before);
    }
    info.pad = pad;
    info.holdsFor = 0;
    pads[pad].touch = 0;
    sinceTouch = 0;
    if (pad == InputPlatForm_Z::Keyboard) keyboardPlayer = player;
}

/// The player who may change to that pad; -1 for none.
s32 PaddleChecker_G::FindWhoChangesTo(s32 pad) const {
    constexpr s32 Keyboard = InputPlatForm_Z::Keyboard;
    const bool isHis = CountPlayers() == 1 && (pad == Keyboard || mayAnybodyChoose);
    for (s32 player = 0; player < NbPlayers; ++player) {
        const playerPadInfo& info = players[player];
        const bool mayChange = isHis || (pad == Keyboard ? player == keyboardPlayer : info.pad == Keyboard);
        if (info.wanted && mayChange && (pads[info.pad].held == 0 || info.holdsFor <= 0)) return player;
    }
    return -1;
}

/// Makes texts name the buttons of the pad that is being used. When one player uses the keyboard and another a
/// controller, both read the same texts, so the names alternate.
void PaddleChecker_G::NameButtons(f32 dt) {
    constexpr f32 Turn = 2; // seconds: enough for a child to find his keys in two lines of text
    bool keys = false, buttons = false;
    for (const playerPadInfo& info : players)
        if (info.wanted && info.touched) (info.pad == InputPlatForm_Z::Keyboard ? keys : buttons) = true;
    turn = std::fmod(turn + dt, 2 * Turn);
    if (keys || buttons) gData.InputMgr->ShowKeys(keys && (!buttons || turn < Turn));
}
