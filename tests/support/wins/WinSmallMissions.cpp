/*
 * Plays the small missions as lists of places to reach and things to jump for. SmallMission holds
 * the record that tells whether the mission is won, and its steps succeed early once it is, so a
 * chain of steps runs through to its end. Texts may open at any moment, so the steps read them
 * through ReadUntil before going on. FallAsleep stands apart, since it changes the level and wins
 * nothing.
 */
#include "WinSmallMissions.h"
#include "ActiveMissions_G.h"
#include "LevelAgent_G.h"
#include "MenuPlayer.h"
#include "MissionDef_G.h"
#include "ScriptManager_G.h"

namespace {

/// Plays one mission step by step. Each step fails when its time is up, and succeeds when the mission is won.
class SmallMission {
public:
    SmallMission(LevelPlay& newPlay, Hero& hero, const char* level, const char* name)
        : play(newPlay), nib(hero), volume(name), record(*ScriptMgr().GetMission(level, name)) {}

    // The walk counts only if the mission then becomes active; a mission that is already active
    // needs no walk.
    bool Begin() {
        const auto isActive = [&] { return IsMissionActive(record); };
        return isActive() || (Go(volume) && ReadUntil(isActive));
    }
    // A text interrupts the walk, so he reads it and sets off again, up to four times. Arrival is
    // noted before the pause, because he may drift while he comes to rest.
    bool Go(const Place& place) {
        for (s32 texts = 0; texts < 4 && !record.IsWon(); ++texts) {
            const auto isThere = nib.IsNear(place);
            play.Until([&] {
                // He slows down over the last 0.4: at a distance of 0.2 the stick is at half, and
                // it never drops below 0.4, so that he still gets there.
                nib.SteerTo(place, Clamp(nib.DistanceTo(place) / BrakingWay, 0.4f, 1.0f));
                return isThere() || MenuPlayer::IsOpen() || record.IsWon();
            });
            const bool hasArrived = isThere();
            if (!Pause()) return false;
            if (hasArrived) return true;
        }
        return record.IsWon();
    }
    /// Walks under the thing, and jumps straight up.
    bool JumpFor(const Place& thing, bool twice = false) {
        // Go also succeeds when the mission is already won, in which case the jump is harmless
        // extra play.
        if (!Go(thing)) return false;
        twice ? nib.DoubleJumpTo(nib.Position()) : nib.JumpTo(nib.Position());
        return Pause();
    }
    /// Waits until he stands still and has read all texts.
    bool Pause() {
        constexpr s32 FramesUntilText = 6; // the console may take this long to run the line that shows a text
        s32 calm = 0;
        // Counts consecutive calm frames and starts again at 0 when he moves, so seven in a row
        // are needed.
        return ReadUntil([&] { return (calm = nib.Stands()() ? calm + 1 : 0) > FramesUntilText; });
    }
    bool UntilWon() {
        // The condition never holds, so only the win or the time limit ends this.
        return ReadUntil([] { return false; });
    }

private:
    static constexpr f32 BrakingWay = 0.4f;

    template <class Condition>
    bool ReadUntil(Condition condition) {
        // The controls are released first, so that he doesn't walk on while he reads.
        nib.LetGo();
        for (s32 left = Play::FramesIn(10); left > 0; --left) {
            if (record.IsWon() || condition()) return true;
            // Takes the first line of whatever menu is open, which is enough to move past a text.
            if (const std::vector<std::string> lines = MenuPlayer::Lines(); !lines.empty())
                MenuPlayer(play).Choose(lines.front());
            play.Frame();
        }
        return false;
    }

    LevelPlay& play;
    Hero& nib;
    const char* volume;
    const MissionDef_G& record;
};

} // namespace

bool WinTutorial(LevelPlay& play, Hero& nib) {
    SmallMission drill(play, nib, "ATTIC", "MISSION_TUTORIAL1");
    return drill.Begin() && drill.Go("BUTTON1") && drill.Go("BUTTON2") && drill.JumpFor("BUTTON3") &&
           drill.JumpFor("BUTTON4", true) && drill.Go("BUTTON5") && drill.Go("DRILL_END") && drill.UntilWon();
}

bool WinColony(LevelPlay& play, Hero& nib) {
    SmallMission search(play, nib, "ATTIC", "MISSION_COLONY1");
    return search.Begin() && search.JumpFor("LADYBIRD1") && search.Go("LADYBIRD2") && search.Go("COLONY_RING") &&
           search.Go("LADYBIRD3") && search.UntilWon();
}

bool WinCollect(LevelPlay& play, Hero& nib) {
    SmallMission search(play, nib, "SHED", "MISSION_COLLECT1");
    // The landing spots lie a little below the peas: 0.08 for the sill, 0.07 for the seed box.
    const Place sill = Place("PEA2") + Vec3f(0, -0.08f, 0), seedBox = Place("PEA3") + Vec3f(0, -0.07f, 0);
    // He stops 0.35 before the sill, which leaves room for the double jump.
    if (!search.Begin() || !search.JumpFor("PEA1") || !search.Go(sill + Vec3f(0, 0, -0.35f))) return false;
    nib.DoubleJumpTo(sill);
    if (!search.Go("PEA_RING") || !search.Go(seedBox + Vec3f(-0.55f, 0, 0))) return false;
    nib.JumpTo(seedBox);
    return search.Go(seedBox) && search.UntilWon();
}

bool WinGoto(LevelPlay& play, Hero& nib) {
    SmallMission rounds(play, nib, "GUTTER", "MISSION_GOTO2");
    return rounds.Begin() && rounds.Go("AT_NEAR_MILL") && rounds.Go("AT_FAR_MILL") && rounds.UntilWon();
}

bool WinCollectTrigger(LevelPlay& play, Hero& nib) {
    SmallMission dew(play, nib, "GARDEN", "MISSION_COLLECTTRIGGER1");
    // The drops fly towards the hero, so he walks to where they were at first.
    const Vec3f drops[] = {Place("DEW1").Where(), Place("DEW2").Where(), Place("DEW3").Where(), Place("DEW4").Where()};
    if (!dew.Begin()) return false;
    for (const Vec3f& drop : drops)
        if (!dew.Go(drop)) return false;
    return dew.UntilWon();
}

bool WinContainer(LevelPlay& play, Hero& nib) {
    SmallMission container(play, nib, "GARDEN", "MISSION_CONTAINER1");
    // He stops 0.4 beside the ring's centre and jumps in from there.
    if (!container.Begin() || !container.Go(Place("SOWING_RING") + Vec3f(0, 0, 0.4f))) return false;
    nib.JumpTo("SOWING_RING");
    if (!container.Go("SOWING_RING") || !container.Go("AT_BORDER_TAP")) return false;
    nib.Press(Pad::X);
    return container.UntilWon();
}

// Success means that the DREAM level has been reached, not just that the question was answered.
bool FallAsleep(LevelPlay& play, Hero& nib) {
    MenuPlayer menu(play);
    nib.SteerTo("DREAM");
    const bool isAsked = play.Until(MenuPlayer::IsOpen);
    nib.LetGo();
    return isAsked && menu.UntilOpen() && menu.Choose("Yes") && play.UntilIn("DREAM");
}

bool WinDream(LevelPlay& play, Hero& nib) {
    SmallMission dream(play, nib, "DREAM", "MISSION_DREAM1");
    if (!dream.Begin() || !nib.WalkAlong({{0.1f, 0, 2}, {1, 0, 3.6f}, {0.9f, 0, 5.2f}, {0.15f, 0, 6.4f}})) return false;
    for (const Place& landing : {Place(-0.4f, 0.5f, 7.2f), Place(-0.65f, 0.6f, 8.05f), Place(-0.45f, 0.7f, 8.95f),
                                 Place(-0.3f, 0.8f, 9.85f)}) {
        // The direction is taken anew from where he stands, so an inexact landing doesn't spoil
        // the next jump. He takes off 0.65 short of each landing.
        Vec3f way = landing.Where() - nib.Position();
        way.CHNormalize();
        if (!nib.WalkTo(landing + way * -0.65f)) return false;
        nib.JumpTo(landing);
    }
    return dream.Go("AWAKE") && dream.UntilWon();
}
