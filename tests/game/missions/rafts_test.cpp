#include "Interruptions.h"
#include "WinRaft.h"

static bool PaddleHome(MissionPlay& ride) {
    if (ride.nib.Position().z > 0) return false; // a ride must start at the dam, where z is negative
    // A reset leaves him on the bank, and the water brings him back onto his raft.
    for (s32 tries = 0; tries < 2 && ride.GoOn() && ride.nib.Position().z < 0; ++tries)
        PaddleDownTo(ride.play, ride.nib, 22);
    return ride.UntilWon();
}

INSTANTIATE_TEST_SUITE_P(Rafts, Interruptions,
                         testing::Values(MissionCase{.level = "DRAIN", .mission = "MISSION_RAFT1", .win = PaddleHome},
                                         MissionCase{
                                             .level = "REGATTA",
                                             .mission = "MISSION_MULTI_RACE1",
                                             .first = "ForceUnLock MISSION REGATTA MISSION_MULTI_RACE1\nCheckUnlock",
                                             .start = [](MissionPlay& race) { return race.UntilStarted(); }}));
