/// A level with one mission of interest: Nib walks into it, and answers its menus.
///
///     MissionPlay race("GARDEN", "MISSION_TIMECOUNT1");
///     ASSERT_TRUE(race.Start()) << race;
///     race.nib.SteerTo("FINISH");
///     ASSERT_TRUE(race.UntilWon() && race.GoOn()) << race;
///
/// A fixture may derive from it. What can fail answers false when its time is up; `<<` then tells how things stand.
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
    /// `first`: lines that run before the level is loaded, such as "ForceUnLock MISSION ...".
    MissionPlay(const char* level, const char* mission, const std::string& first = "");

    // ---- How it stands
    MissionDef_G& Record() const { return *ScriptMgr().GetMission(levelName, missionName); }
    MissionVolumeAgent_G& Volume() const { return *MissionVolumeAgent_G::GetVolumeForMissionDef(Record()); }
    /// Null when it doesn't run.
    template <class Mission = MissionTemplate_G>
    Mission* Running() const {
        return static_cast<Mission*>(Missions().GetMissionTemplate(&Record()));
    }
    /// Nothing runs but the mission that begins with the level.
    static bool OnlyGlowsAreCounted() {
        const MissionTemplate_G* first = Missions().GetHighestPriorityMission();
        return !first || first->MissionDef->GetShownName() == std::string("The glows");
    }
    bool IsActive() const { return IsMissionActive(Record()); }
    /// No menu, line or fade is in the way, the screen is clear, and nothing holds the hero.
    bool IsHandedBack() const;

    // ---- Starting
    /// Puts him down before the volume, and walks in along `way`. He is in it afterwards, or something has stopped him.
    bool WalkIn(const Vec3f& way = VEC3F_FRONT);
    /// Says yes to its question, reads its texts, watches its cutscene; until it is active and nothing waits.
    bool UntilStarted();
    bool Start(const Vec3f& way = VEC3F_FRONT) { return WalkIn(way) && UntilStarted(); }

    // ---- Ending
    bool UntilWon(f32 seconds = 10);
    /// Until a menu of that kind can be answered.
    bool UntilMenu(MENU_TYPE kind, f32 seconds = 10);
    bool UntilLost(f32 seconds = 10) { return UntilMenu(MENU_TYPE::MissionFailure, seconds); }
    /// Lets go, and goes on in every menu until he is handed back.
    bool GoOn(f32 seconds = 20);

    // ---- Interruptions
    /// Goes on in every menu until the screen is clear, and it is either active or gone.
    bool Settle();
    /// He loses all his health; until he is alive again.
    bool Die();
    /// The level starts anew where it is.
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
