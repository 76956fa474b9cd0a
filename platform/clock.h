/// The clock of the program. The engine and the game get the time only from here, so that tests can control it.
///
/// Real time runs by itself, with 50 or 60 retraces a second. Virtual time moves only in whole retraces, and before
/// each one the worker threads finish what they can. So a run is the same every time, and as fast as the machine
/// allows.
///
/// In virtual time, a loop that only checks whether something has happened would never end. In each round, it must
/// either let time pass or let the worker threads run: see waitForRetrace here, and OSYieldThread and letWorkersRun in
/// worker_threads.h.
#pragma once

#include "NumberTypes.h"

enum class ClockMode : u8 { Real, Virtual };

inline constexpr u32 BusClock = 120'000'000;
inline constexpr u32 TicksPerSecond = BusClock / 4;

/// Starts counting from zero. Before the first call, the clock shows real time with 50 retraces a second.
void startClock(ClockMode mode, u32 retracesPerSecond);
bool isClockVirtual();

/// Time since the start, in units of 1 / TicksPerSecond. Any thread may ask.
u64 ticks();
/// Retraces since the start. Any thread may ask.
u32 retraceCount();

/// Returns after the next retrace.
void waitForRetrace();
/// Returns as soon as the retrace count is no longer `count`; at once when it has moved on already.
void waitRetraceAfter(u32 count);

/// Moves virtual time by one retrace without running the heartbeats, for a wait in the middle of other work.
void skipRetrace();

/// Tells the clock that something, such as a slow read, will be ready at this retrace. Until then, OSYieldThread lets
/// time pass, so that a loop can wait for it.
void expectAt(u32 retrace);
bool isSomethingExpected();

/// Call after each frame. In virtual time a frame lasts at least one retrace, so that time passes even for a program
/// that never waits.
void frameEnded();
u32 frameCount();

/// Adds a function that runs on the main thread after every retrace wait and at every frame end, before the completions
/// run.
void addHeartbeat(void (*beat)());
