/*
 * Takes a mission from its volume to its end by combining the frames of `play`, the hero `nib` and
 * the presses of `menu`. Most waits rest on conditions that build on each other: quiet, then clear
 * of fades, then handed back to the player. AnswerMenusUntil is the loop behind the functions that
 * must get past menus.
 */
#include "MissionPlay.h"
#include "CollisionVol_Z.h"
#include "Console_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MenuManager_G.h"
#include "OverlapTests.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {
bool IsFrozen() { return LevelAgent().PlayerInteractionsFreezed(); }
bool IsQuiet() {
    return !MenuPlayer::IsOpen() && gData.Cons->NbPushedCommand() == 0 && !gData.Cons->IsFlagEnable(ConsoleFlag::Wait);
}
bool IsClear() { return IsQuiet() && Hud()->GetFadeState() == FADE::None; }
} // namespace

MissionPlay::MissionPlay(const char* level, const char* mission, const std::string& first)
    : levelName(level), missionName(mission), play(level, first) {}

bool MissionPlay::IsHandedBack() const { return IsClear() && !IsFrozen(); }

template <class Condition>
bool MissionPlay::AnswerMenusUntil(Condition condition, f32 seconds) {
    // A button or stick that is still held would disturb the menus.
    nib.LetGo();
    // Counts only its own frames. Those that GoAhead runs come on top, so it can take longer than
    // `seconds`.
    for (s32 left = Play::FramesIn(seconds); left > 0 && !condition(); --left)
        if (!play.Frame() || !menu.GoAhead()) return false;
    return condition();
}

bool MissionPlay::WalkIn(const Vec3f& way) {
    constexpr f32 Step = 0.05f, RunUp = 0.15f, Above = 0.02f;
    if (!play.Until([&] { return IsHandedBack(); })) return false;
    const Node_Z& node = *Volume().GetNode().Get();
    Box_Z box;
    Volume().GetVolume()->GetVolumeBox(&node, 0, box);
    const auto edge = [&](const Vec3f& direction) {
        // Starts at the node's origin and goes on in steps of 0.05 until it is outside, so the
        // result is up to one step beyond the box.
        Vec3f point = node.GetWorldTranslation();
        while (PointVsBox(point, box)) point += direction * Step;
        return point;
    };
    const Vec3f middle = node.GetWorldTranslation();
    Vec3f before = edge(-way) - way * RunUp;
    // Adding Step makes up for that overshoot. If the bottom is 0.12 below the origin, the search
    // ends at -0.15, and he starts at -0.08, just above the bottom.
    before.y = edge(VEC3F_DOWN).y + Step + Above;

    nib.LetGo();
    nib.PutAt(before, way);
    if (!nib.Rest()) return false;
    nib.SteerTo(middle);
    // A menu, a fade or a freeze on the way means that the volume has reacted, so he needn't get
    // to the middle.
    const bool isIn = play.Until([&] { return !IsHandedBack() || nib.DistanceTo(middle) < Hero::Near; });
    nib.LetGo();
    return isIn;
}

bool MissionPlay::UntilStarted() {
    return AnswerMenusUntil([&] { return IsActive() && IsClear(); }, 30);
}

bool MissionPlay::UntilWon(f32 seconds) {
    return play.Until([&] { return Record().IsWon(); }, Play::FramesIn(seconds));
}

bool MissionPlay::UntilMenu(MENU_TYPE kind, f32 seconds) {
    // IsOpen comes first, because it also checks that there is a menu manager.
    const auto isThere = [&] { return MenuPlayer::IsOpen() && MenuManager_G::OfFirstGame()->GetKind() == kind; };
    if (!play.Until(isThere, Play::FramesIn(seconds))) return false;
    // Only now, so that he keeps his course while the test waits for the menu.
    nib.LetGo();
    return menu.UntilOpen();
}

bool MissionPlay::GoOn(f32 seconds) {
    // Some races end in the main menu.
    const auto isAtTitle = [] { return CurrentLevel()->MenuLevel && MenuPlayer::IsOpen(); };
    // At the title a menu is open, so IsHandedBack can't become true there.
    return AnswerMenusUntil([&] { return IsHandedBack() || isAtTitle(); }, seconds);
}

bool MissionPlay::Settle() {
    // A mission that is running but not yet active is still being prepared, so the wait goes on.
    // Without a running mission, the hero must be free.
    return AnswerMenusUntil([&] { return IsClear() && (Running() ? IsActive() : !IsFrozen()); }, 30);
}

bool MissionPlay::Die() {
    PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    // Remembered before the blow, since `hero` refers to the live record, whose count drops later.
    const s32 lives = hero.Lives;
    nib.LetGo();
    hero.DecreaseHealth(hero.Health);
    nib.Mover().ForceCurrentState(State::DEATHBLUR);
    return play.Until([&] { return hero.Lives < lives; }, Play::FramesIn(10));
}

bool MissionPlay::ResetGame() {
    nib.LetGo();
    return play.Run("ResetGame 1") && play.Frames(3);
}

std::ostream& operator<<(std::ostream& out, const MissionPlay& mission) {
    const MissionDef_G& record = mission.Record();
    // "Prepared" means running but not yet active.
    out << record.GetDebugText().Get() << (record.IsOpened() ? " open" : " closed") << (record.IsWon() ? ", won" : "")
        << (mission.IsActive()   ? ", active"
            : record.IsRunning() ? ", prepared"
                                 : "")
        << "; " << gData.Cons->NbPushedCommand() << " lines wait; fade " << Hud()->GetFadeLevel()
        << (IsFrozen() ? "; frozen" : "") << (MenuPlayer::IsOpen() ? "; menu: " : "") << MenuPlayer::Text() << '\n';
    return out << mission.nib << '\n' << mission.play.complaints;
}
