/*
 * Enters the heist and the chase into the shared Interruptions tests. The heist names no way to
 * win and so keeps the default of MissionCase, while the chase is won by setting the hero down
 * near HOME and steering him forward.
 */
#include "Interruptions.h"

namespace {

bool WalkIntoHeist(MissionPlay& heist) { return heist.Start(-VEC3F_FRONT); }
bool AwaitChase(MissionPlay& chase) { return chase.UntilStarted(); }
bool RunHome(MissionPlay& chase) {
    // Let the chase run for a moment first.
    if (!chase.GoOn() || !chase.play.Seconds(0.5f)) return false;
    chase.nib.PutAt(Place("HOME") + Vec3f(0, -0.9f, -0.7f));
    chase.nib.Steer(VEC3F_FRONT);
    return chase.UntilWon();
}

INSTANTIATE_TEST_SUITE_P(
    Heist, Interruptions,
    testing::Values(MissionCase{.level = "STUDY", .mission = "MISSION_HEIST1", .start = WalkIntoHeist},
                    MissionCase{.level = "RIDGE", .mission = "MISSION_CHASE1", .start = AwaitChase, .win = RunHome}));

} // namespace
