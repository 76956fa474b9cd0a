#include "WinGallery.h"
#include "Console_Z.h"
#include "GlobalInGameDatas_G.h"
#include "InGamePlayer_G.h"
#include "LevelAgent_G.h"
#include "MenuPlayer.h"
#include "MissionDef_G.h"
#include "MissionManager_G.h"
#include "Mission_Semaphore.h"
#include "Mission_ShootTarget.h"
#include "Renderer_Z.h"
#include "ScreenPlace.h"
#include <algorithm>

namespace {

template <class Mission>
const Mission* Active() {
    return Missions().GetActive<Mission>();
}

/// Reads every text, until the condition holds and there is no menu, fade or waiting console command.
template <class Condition>
bool ReadOnUntil(LevelPlay& play, Condition condition) {
    MenuPlayer menu(play);
    const auto isClear = [] {
        return !MenuPlayer::IsOpen() && gData.Cons->NbPushedCommand() == 0 && Hud()->GetFadeState() == FADE::None;
    };
    for (s32 left = Play::FramesIn(20); left > 0 && !(condition() && isClear()); --left)
        if (!play.Frame() || !menu.GoAhead()) return false;
    return condition();
}

/// Starts the mission, calls `turn` again and again until it is over, and reads the texts after it. Each `turn` plays
/// for a moment.
template <class Mission, class Turn>
bool Win(LevelPlay& play, Hero& nib, const char* volume, Turn turn) {
    constexpr s32 MaxTurns = 120;
    if (!Active<Mission>()) nib.SteerTo(volume);
    const bool isIn = play.Until([] { return Active<Mission>() || MenuPlayer::IsOpen(); }, Play::FramesIn(15));
    nib.LetGo();
    if (!isIn || !ReadOnUntil(play, Active<Mission>)) return false;

    const MissionDef_G& record = *Active<Mission>()->MissionDef;
    for (s32 i = 0; i < MaxTurns && Active<Mission>() && !Active<Mission>()->PauseTimerInHeistOrFennimar(); ++i)
        turn(*Active<Mission>());
    nib.LetGo();
    return ReadOnUntil(play, [&] { return record.IsWon() && !Active<Mission>(); });
}

Vec2f Sight() { return MissionTemplate_G::HeroHud()->shootTarget.sightRect.Centre(); }

} // namespace

bool AimAt(Play& play, Hero& nib, const Node_Z& target) {
    constexpr f32 Near = 0.025f;    // how close the sight must get, as a fraction of the screen
    constexpr f32 FramesToStop = 5; // how long the sight glides on after a push
    const auto push = [](f32 way) {
        return std::abs(way) < Near / 2 ? 0 : std::copysign(Clamp(7 * std::abs(way), 0.25f, 1.0f), way);
    };
    Vec2f before = Sight(), seenBefore = VEC2F_NULL;
    const auto isOnIt = [&] {
        Vec2f seen = VEC2F_NULL;
        f32 depth = 0;
        CAM_Get2DPos(&gData.MainRdr->GetViewport(nib.Agent().GetViewportId()), target.GetWorldTranslation(), seen,
                     depth);
        const Vec2f glide = (Sight() - std::exchange(before, Sight())) * FramesToStop, way = seen - Sight() - glide;
        const bool cameraRests = Length(seen - std::exchange(seenBefore, seen)) < Near / 12;
        nib.Stick(push(way.x), -push(way.y));
        return cameraRests && Length(seen - Sight()) < Near && Length(way) < Near;
    };
    const bool aimed = play.Until(isOnIt, Play::FramesIn(6));
    nib.Stick(0, 0);
    return aimed;
}

bool WinGallery(LevelPlay& play, Hero& nib) {
    const Node_Z* lastThrownAt = nullptr;
    return Win<Mission_ShootTarget>(play, nib, "MISSION_SHOOTTARGET1", [&](const Mission_ShootTarget& gallery) {
        // While a pea is flying, he aims at the next target.
        const Node_Z* next = nullptr;
        for (s32 place = 0; place < Mission_ShootTarget::NbPlaces && !next; ++place)
            if (gallery.IsWanted(place) && gallery.GetOccupant(place) != lastThrownAt)
                next = gallery.GetOccupant(place);
        lastThrownAt = next;
        if (next && AimAt(play, nib, *next))
            nib.Press(Pad::A);
        else
            play.Seconds(0.4f);
    });
}

bool WinSemaphore(LevelPlay& play, Hero& nib) {
    return Win<Mission_Semaphore>(play, nib, "MISSION_SEMAPHORE1", [&](const Mission_Semaphore& semaphore) {
        constexpr u16 Buttons[] = {Pad::A, Pad::B, Pad::X, Pad::Y};
        if (!MissionTemplate_G::HeroHud()->semaphore.caption.IsEmpty())
            nib.Press(Buttons[semaphore.GetWantedSignal().button]);
        play.Frames(3);
    });
}
