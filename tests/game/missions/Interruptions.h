/// Tests that missions must pass: a pause, a death, a reset, a change of level, and a save after the win. The missions'
/// own test files add the rows:
///
///     INSTANTIATE_TEST_SUITE_P(Race, Interruptions, testing::Values(MissionCase{"GARDEN", "MISSION_TIMECOUNT1"}));
#pragma once

#include "MissionPlay.h"
#include <gtest/gtest.h>

struct MissionCase {
    using Step = bool (*)(MissionPlay&);

    const char *level, *mission;
    const char* first = ""; ///< commands that run before the level is loaded
    /// Starts the mission, wherever the hero is, and waits until it is active.
    Step start = [](MissionPlay& played) { return played.Start(); };
    /// Wins the mission, and waits until its record says so.
    Step win = [](MissionPlay& played) {
        return played.play.Run(std::string("WinCurrentMission ") + played.missionName) && played.UntilWon();
    };
};
inline void PrintTo(const MissionCase& row, std::ostream* out) { *out << row.level << ' ' << row.mission; }

struct Interruptions : testing::TestWithParam<MissionCase>, MissionPlay {
    Interruptions() : MissionPlay(GetParam().level, GetParam().mission, GetParam().first) {}
};
