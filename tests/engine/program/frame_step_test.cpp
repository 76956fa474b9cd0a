/*
 * Checks the length of the frame step that the program takes from its clock. The fixture resets
 * the global data and starts a virtual clock at 50 retraces a second, so that time moves by 20 ms
 * with each skipRetrace and GetDeltaTime gives repeatable results.
 */
#include "Globals_Z.h"
#include "clock.h"
#include <gtest/gtest.h>

namespace {
struct FrameStep : testing::Test {
    FrameStep() {
        gData = Globals();
        startClock(ClockMode::Virtual, 50);
        gData.InitTime();
    }
    ~FrameStep() override { gData = Globals(); }
};
} // namespace

TEST_F(FrameStep, FollowsTheClockWithinLimits) {
    struct Case {
        u32 gameFlags;
        s32 retraces; // of 20 ms
        f32 factor, step;
    };
    // Five retraces would be 0.1 s, but the step stops at 1/15 s. Without a retrace it is still
    // 1/600 s, or 0.002 s with Timing50Hz.
    constexpr Case Cases[] = {
        {0, 1, 1, 0.02f},
        {0, 1, 2, 0.04f},
        {0, 5, 1, 1.0f / 15.0f},
        {0, 0, 1, 1.0f / 600.0f},
        {GameFlag::Timing50Hz, 0, 1, 0.002f},
    };
    for (const Case& frame : Cases) {
        gData.GameFlags = frame.gameFlags;
        gData.TimeFactor = frame.factor;
        for (s32 i = 0; i < frame.retraces; ++i) skipRetrace();
        EXPECT_NEAR(gData.GetDeltaTime(), frame.step, 1e-6f) << frame.retraces << " retraces, factor " << frame.factor;
    }
}

TEST_F(FrameStep, StaysExactHoweverLongTheProgramRuns) {
    // ClockPeriod seconds at 50 retraces each. Stopping three short lets the six steps below cross
    // the period's end.
    constexpr s32 Retraces = s32(ClockPeriod) * 50;
    while (retraceCount() < u32(Retraces) - 3) skipRetrace();
    gData.InitTime();
    for (s32 i = 0; i < 6; ++i) {
        skipRetrace();
        EXPECT_NEAR(gData.GetDeltaTime(), 0.02f, 0.0005f) << "at retrace " << retraceCount();
    }
}

TEST_F(FrameStep, AFixedStepMovesTheClockByExactlyThatStep) {
    gData.GameFlags = GameFlag::Timing50Hz;
    // Two retraces of 20 ms make 0.04 s, although seven have passed.
    gData.FixedStep = 2;
    for (int i = 0; i < 7; ++i) skipRetrace();
    EXPECT_FLOAT_EQ(gData.GetDeltaTime(), 0.04f);
    EXPECT_FLOAT_EQ(gData.LastClock, 0.04f);
}
