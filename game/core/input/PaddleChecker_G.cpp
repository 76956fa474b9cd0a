#include "PaddleChecker_G.h"
#include "InputPlatForm_Z.h"
#include "MenuManager_G.h"
#include "Movie_Z.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include <algorithm>
#include <span>

PaddleChecker_G& PaddleChecker() { return ScriptMgr().GetPaddleChecker(); }

namespace {
/// Of 255. A stick that rests a little off its centre claims nothing.
constexpr s32 StickActivity = 100;

bool IsMoviePlaying() { return gData.MovieMgr && gData.MovieMgr->IsPlaying(); }
} // namespace

playerPadInfo& PaddleChecker_G::GetPlayer(s32 player) {
    return player >= 0 && player < NbPads ? players[player] : (nobody = {});
}

void PaddleChecker_G::SetBasicInputs() {
    for (s32 player : {0, 1}) {
        players[player].pad = players[player].lastPad = player;
        players[player].waiting = false;
    }
}

void PaddleChecker_G::SetPlayerWaitingForPad(s32 player) {
    playerPadInfo& info = GetPlayer(player);
    info.pad = -1;
    info.waiting = info.wanted = true;
}

s32 PaddleChecker_G::PlayerForPhysicalPad(s32 pad) const {
    for (s32 player = 0; player < NbPads; ++player)
        if (players[player].pad == pad) return player;
    return -1;
}

s32 PaddleChecker_G::GetNbPadConnected() {
    s32 count = 0;
    for (s32 port = 0; port < NbPads; ++port) count += gData.InputMgr->IsConnected(port);
    return count;
}

void PaddleChecker_G::Update(f32 dt) {
    for (s32 port = 0; port < NbPads; ++port) WatchPort(port, dt);
    if (std::ranges::count(padActive, true) > 0)
        globalIdleTime = 0;
    else if (!IsMoviePlaying())
        globalIdleTime += dt;

    FreeControllerForGuest();
    for (s32 player = 0; player < NbPads; ++player) {
        playerPadInfo& info = players[player];
        if (info.waiting) {
            if (!IsMoviePlaying()) FindPadFor(player);
        } else if (info.wanted && info.pad >= 0) {
            info.lost = !gData.InputMgr->IsConnected(info.pad);
            if (info.lost) info.startOnly = true;
        }
    }
}

void PaddleChecker_G::WatchPort(s32 port, f32 dt) {
    padActive[port] = padStart[port] = false;
    if (gData.InputMgr->IsConnected(port)) {
        const InputDevice_Z& device = gData.InputMgr->GetDevice(port);
        padStart[port] = device.HasButton(InputButton::Start);
        padActive[port] = device.buttons != 0;
        for (s32 axis : {device.stickX, device.stickY, device.cStickX, device.cStickY})
            if (std::abs(axis) > StickActivity) padActive[port] = true;
    }

    f32& idleTime = GetPlayer(PlayerForPhysicalPad(port)).idleTime;
    if (padActive[port])
        idleTime = 0;
    else if (idleTime >= 0)
        idleTime += dt;
}

/// Of one controller and a keyboard, which share the first port, each can play one of two.
void PaddleChecker_G::FreeControllerForGuest() const {
    const auto guests = std::span(players).subspan(1);
    const bool hasKeyboard = players[0].pad == 0 && gData.InputMgr->IsKeyboardPlayed();
    if (std::ranges::none_of(guests, &playerPadInfo::wanted))
        gData.InputMgr->KeepKeyboardApart(false);
    else if (hasKeyboard && std::ranges::any_of(guests, &playerPadInfo::waiting))
        gData.InputMgr->KeepKeyboardApart(true);
}

void PaddleChecker_G::FindPadFor(s32 player) {
    playerPadInfo& info = players[player];
    for (s32 port = 0; port < NbPads; ++port) {
        if (!padActive[port] || (info.startOnly && !padStart[port]) || PlayerForPhysicalPad(port) >= 0) continue;
        info.waiting = info.lost = false;
        info.pad = info.lastPad = port;

        if (MenuManager_G* menus = MenuManager_G::OfFirstGame()) menus->PlayerPadAffectedByPaddleChecker();
        if (Player_G* played = MainPlayer(player)) played->SetActionContext();
        return;
    }
}
