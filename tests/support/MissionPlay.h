/// A level in which a test plays one mission: Nib walks into it, and answers its menus.
///
///     MissionPlay race("GARDEN", "MISSION_TIMECOUNT1");
///     ASSERT_TRUE(race.Start() && race.nib.WalkAlong({FirstBend, SecondBend})) << race;
///     race.nib.SteerTo("FINISH");
///     ASSERT_TRUE(race.UntilWon() && race.GoOn()) << race;
///
/// A fixture may derive from it. A function that can fail answers false when its time is up; `<<` then tells the state
/// of the mission, the menus and the hero.
#pragma once

#include "ActiveMissions_G.h"
#include "Hero.h"
#include "MenuPlayer.h"
#include "MissionManager_G.h"
#include "MissionVolumeAgent_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"

class MissionPlay {
public:
    /// `first`: commands that run before the level is loaded, such as "ForceUnLock MISSION ...".
    MissionPlay(const char* level, const char* mission, const std::string& first = "");

    // ---- The state of the mission
    MissionDef_G& Record() const { return *ScriptMgr().GetMission(levelName, missionName); }
    MissionVolumeAgent_G& Volume() const { return *MissionVolumeAgent_G::GetVolumeForMissionDef(Record()); }
    /// The running mission; null when it isn't running.
    template <class Mission = MissionTemplate_G>
    Mission* Running() const {
        return static_cast<Mission*>(Missions().GetMissionTemplate(&Record()));
    }
    /// Whether no mission is running except "The glows". That mission starts with the level, and counts the glows that
    /// the hero collects.
    static bool OnlyGlowsAreCounted() {
        const MissionTemplate_G* first = Missions().GetHighestPriorityMission();
        return !first || first->MissionDef->GetShownName() == std::string("The glows");
    }
    bool IsActive() const { return IsMissionActive(Record()); }
    /// Whether the player is free to play: no menu, console line or fade is in the way, and nothing holds the hero.
    bool IsHandedBack() const;

    // ---- Starting
    /// Puts the hero in front of the mission's volume, and walks him in along `way`. Afterwards he is in it, or
    /// something has stopped him.
    bool WalkIn(const Vec3f& way = VEC3F_FRONT);
    /// Answers the mission's question with yes, reads its texts and watches its cutscene, until the mission is active
    /// and the screen is clear.
    bool UntilStarted();
    bool Start(const Vec3f& way = VEC3F_FRONT) { return WalkIn(way) && UntilStarted(); }

    // ---- Ending
    bool UntilWon(f32 seconds = 10);
    /// Waits until a menu of that kind can be answered.
    bool UntilMenu(MENU_TYPE kind, f32 seconds = 10);
    bool UntilLost(f32 seconds = 10) { return UntilMenu(MENU_TYPE::MissionFailure, seconds); }
    /// Lets go of the controller, and answers menus until the player is free to play or, after a race, back at the
    /// title.
    bool GoOn(f32 seconds = 20);

    // ---- Interruptions
    /// Answers menus until the screen is clear, and the mission is either active or over.
    bool Settle();
    /// Takes all of the hero's health, and waits until that has cost him a life.
    bool Die();
    /// Resets the level, without loading it again.
    bool ResetGame();

    friend std::ostream& operator<<(std::ostream& out, const MissionPlay& mission);

    const char *const levelName, *const missionName;
    LevelPlay play;
    Hero nib{play};
    MenuPlayer menu{play};

private:
    template <class Condition>
    bool AnswerMenusUntil(Condition condition, f32 seconds);
};
