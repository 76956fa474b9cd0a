/*
 * Checks that virtual time stands still until a retrace is waited for or a frame ends, and that a
 * wait on the real clock lasts until a later retrace.
 */
#include "clock.h"
#include <gtest/gtest.h>

namespace {

TEST(VirtualClock, MovesByRetracesOnly) {
    startClock(ClockMode::Virtual, 50);
    EXPECT_EQ(ticks(), 0u);
    waitForRetrace();
    EXPECT_EQ(ticks(), TicksPerSecond / 50);

    const u32 seen = retraceCount();
    waitRetraceAfter(seen);
    EXPECT_EQ(retraceCount(), seen + 1);
    waitRetraceAfter(seen);
    EXPECT_EQ(retraceCount(), seen + 1) << "the retrace asked for has passed already";
}

TEST(VirtualClock, AFrameThatNeverWaitsCostsOneRetraceAndOneThatWaitedCostsNoMore) {
    startClock(ClockMode::Virtual, 50);
    for (int frame = 0; frame < 3; ++frame) frameEnded();
    EXPECT_EQ(retraceCount(), 3u);

    // Three frames without a wait cost 3 retraces. The fourth waits twice and its end adds none: 3
    // + 2 = 5.
    waitForRetrace();
    waitForRetrace();
    frameEnded();
    EXPECT_EQ(retraceCount(), 5u);
    EXPECT_EQ(frameCount(), 4u);
}

TEST(RealClock, ARetraceWaitEndsAfterTheNextRetrace) {
    startClock(ClockMode::Real, 50);
    const u32 before = retraceCount();
    waitForRetrace();
    EXPECT_GT(retraceCount(), before);
    EXPECT_GE(ticks(), TicksPerSecond / 50);
}

} // namespace
