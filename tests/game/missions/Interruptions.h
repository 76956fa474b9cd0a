/// What every mission must stand: a pause, a death, a reset and leaving the level in the middle of it; and its win
/// survives a save. A type adds its rows in its own test file:
///
///     INSTANTIATE_TEST_SUITE_P(Race, Interruptions, testing::Values(MissionCase{"GARDEN", "MISSION_TIMECOUNT1"}));
#pragma once

#include "MissionPlay.h"
#include <gtest/gtest.h>

struct MissionCase {
    using Step = bool (*)(MissionPlay&);

    const char *level, *mission;
    const char* first = ""; ///< lines that run before the level is loaded
    /// From wherever he stands until it is active.
    Step start = [](MissionPlay& played) { return played.Start(); };
    /// Until its record is won.
    Step win = [](MissionPlay& played) {
        return played.play.Run(std::string("WinCurrentMission ") + played.missionName) && played.UntilWon();
    };
};
inline void PrintTo(const MissionCase& row, std::ostream* out) { *out << row.level << ' ' << row.mission; }

struct Interruptions : testing::TestWithParam<MissionCase>, MissionPlay {
    Interruptions() : MissionPlay(GetParam().level, GetParam().mission, GetParam().first) {}
};
