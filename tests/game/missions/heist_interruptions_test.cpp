#include "Interruptions.h"

namespace {

bool WalkIntoHeist(MissionPlay& heist) { return heist.Start(-VEC3F_FRONT); }
bool AwaitChase(MissionPlay& chase) { return chase.UntilStarted(); }

INSTANTIATE_TEST_SUITE_P(
    Heist, Interruptions,
    testing::Values(MissionCase{.level = "STUDY", .mission = "MISSION_HEIST1", .start = WalkIntoHeist},
                    MissionCase{.level = "RIDGE", .mission = "MISSION_CHASE1", .start = AwaitChase}));

} // namespace
