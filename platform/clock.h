/// The one clock of the program. Whoever needs time asks here, so that a test can hold time still.
///
/// Real time runs by itself, with a retrace 50 or 60 times a second. Virtual time stands still and moves only by whole
/// retraces, each after the worker threads have finished what they can: a run is the same every time, as fast as the
/// machine can make it. A loop that waits for something must therefore call the layer in each turn.
#pragma once

#include "NumberTypes.h"

enum class ClockMode : u8 { Real, Virtual };

inline constexpr u32 BusClock = 120'000'000;
inline constexpr u32 TicksPerSecond = BusClock / 4;

/// Starts counting from zero. A clock that nobody started is a real one at 50 Hz.
void startClock(ClockMode mode, u32 retracesPerSecond);
bool isClockVirtual();

/// Time since the start, in ticks of a quarter of the bus clock. Any thread may ask.
u64 ticks();
/// Retraces since the start. Any thread may ask.
u32 retraceCount();

/// Returns after the next retrace.
void waitForRetrace();
/// Returns as soon as the retrace count is no longer `count`; at once when it has moved on already.
void waitRetraceAfter(u32 count);

/// Moves virtual time by one retrace without the heartbeat, for a wait in the middle of other work.
void skipRetrace();

/// Announces something that will be ready at this retrace and not before, such as the end of a slow read.
void expectAt(u32 retrace);
bool isSomethingExpected();

/// Tells that a picture was delivered. Virtual time makes a frame last one retrace at least, so that a program that
/// never waits still sees time pass.
void frameEnded();
u32 frameCount();

/// Adds a function that runs on the main thread after every retrace wait and at every frame end, before the completions
/// are handed over.
void addHeartbeat(void (*beat)());
