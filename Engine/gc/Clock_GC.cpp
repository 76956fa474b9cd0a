/*
 * Wraps the time in whole ticks before converting, so the f32 stays precise.
 */
#include "Globals_Z.h"
#include "clock.h"

f32 GetAbsoluteTime() {
    constexpr u64 PeriodInTicks = u64(ClockPeriod) * TicksPerSecond;
    return f32(ticks() % PeriodInTicks) / f32(TicksPerSecond);
}
