/*
 * Answers every question about time from one shared `Clock`, which reads a steady clock in real
 * mode and a counter of retraces in virtual mode. In virtual mode, waiting means letting the
 * workers run and then raising that counter, without sleeping. Waits and frame ends lead to
 * `beat`, which runs the heartbeats and then the completions.
 */
#include "clock.h"
#include "worker_threads.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

namespace {

using SteadyClock = std::chrono::steady_clock;
using Ticks = std::chrono::duration<s64, std::ratio<1, TicksPerSecond>>;

struct Clock {
    std::atomic<ClockMode> mode = ClockMode::Real;
    std::atomic<u32> retracesPerSecond = 50;
    std::atomic<SteadyClock::time_point> start = SteadyClock::now();
    std::atomic<u32> virtualRetraces = 0;
    std::atomic<u32> expectedRetrace = 0;

    // Unlike the atomic fields above, these may only be used by one thread.
    u32 frames = 0;
    u32 retraceOfLastFrame = 0;
    std::vector<void (*)()> heartbeats;

    u32 ticksPerRetrace() const { return TicksPerSecond / retracesPerSecond; }
};

Clock& theClock() {
    static Clock clock;
    return clock;
}

// A heartbeat must not add a new one: the vector could move during this loop.
void beat() {
    for (void (*heartbeat)() : theClock().heartbeats) heartbeat();
    runCompletions();
}

} // namespace

// Heartbeats stay registered across a restart.
void startClock(ClockMode mode, u32 retracesPerSecond) {
    Clock& clock = theClock();
    clock.mode = mode;
    clock.retracesPerSecond = retracesPerSecond;
    clock.start = SteadyClock::now();
    clock.virtualRetraces = 0;
    clock.expectedRetrace = 0;
    clock.frames = 0;
    clock.retraceOfLastFrame = 0;
}

bool isClockVirtual() { return theClock().mode == ClockMode::Virtual; }

u64 ticks() {
    const Clock& clock = theClock();
    if (isClockVirtual()) return u64{clock.virtualRetraces} * clock.ticksPerRetrace();
    return u64(std::chrono::duration_cast<Ticks>(SteadyClock::now() - clock.start.load()).count());
}

u32 retraceCount() {
    const Clock& clock = theClock();
    if (isClockVirtual()) return clock.virtualRetraces;
    return static_cast<u32>(ticks() / clock.ticksPerRetrace());
}

void waitForRetrace() {
    Clock& clock = theClock();
    if (isClockVirtual()) {
        skipRetrace();
    } else {
        letWorkersRun();
        const u64 next = (ticks() / clock.ticksPerRetrace() + 1) * clock.ticksPerRetrace();
        // At 60 retraces a second, a retrace isn't a whole number of nanoseconds. The extra
        // microsecond, 30 ticks, keeps rounding from leaving the count just before the boundary.
        std::this_thread::sleep_until(clock.start.load() + Ticks(next) + std::chrono::microseconds(1));
    }
    beat();
}

void waitRetraceAfter(u32 count) {
    if (retraceCount() == count) waitForRetrace();
}

void skipRetrace() {
    letWorkersRun();
    ++theClock().virtualRetraces;
}

void expectAt(u32 retrace) {
    std::atomic<u32>& expected = theClock().expectedRetrace;
    u32 known = expected;
    // Keeps the latest retrace: after 12, a call with 9 changes nothing. A failed exchange reloads
    // `known`.
    while (known < retrace && !expected.compare_exchange_weak(known, retrace)) {
    }
}

bool isSomethingExpected() { return retraceCount() < theClock().expectedRetrace; }

void frameEnded() {
    Clock& clock = theClock();
    ++clock.frames;
    // Either branch beats exactly once, since waitForRetrace does so itself.
    if (isClockVirtual() && clock.virtualRetraces == clock.retraceOfLastFrame)
        waitForRetrace();
    else
        beat();
    clock.retraceOfLastFrame = retraceCount();
}

u32 frameCount() { return theClock().frames; }

void addHeartbeat(void (*heartbeat)()) {
    auto& heartbeats = theClock().heartbeats;
    if (std::ranges::find(heartbeats, heartbeat) == heartbeats.end()) heartbeats.push_back(heartbeat);
}
