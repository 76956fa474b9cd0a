#include "Interruptions.h"

INSTANTIATE_TEST_SUITE_P(Rafts, Interruptions,
                         testing::Values(MissionCase{.level = "DRAIN", .mission = "MISSION_RAFT1"},
                                         MissionCase{
                                             .level = "REGATTA",
                                             .mission = "MISSION_MULTI_RACE1",
                                             .first = "ForceUnLock MISSION REGATTA MISSION_MULTI_RACE1\nCheckUnlock",
                                             .start = [](MissionPlay& race) { return race.UntilStarted(); }}));
