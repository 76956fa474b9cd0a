/*
 * Filters events by kind with one atomic flag each, so that a kind that is off costs one check and
 * no lock. The others are formatted on the caller's stack and collected under a mutex until they
 * are taken.
 */
#include "event_log.h"
#include "clock.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <utility>

namespace {

std::atomic<bool> wanted[size_t(LogKind::Count)];
std::mutex eventsLock;
std::vector<LoggedEvent> events;

} // namespace

void switchLog(LogKind kind, bool on) { wanted[size_t(kind)] = on; }

void logEvent(LogKind kind, const char* format, ...) {
    if (!wanted[size_t(kind)]) return;
    // Longer lines are cut to 511 characters and the terminator.
    char text[512];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    std::lock_guard guard(eventsLock);
    events.push_back({kind, retraceCount(), text});
}

std::vector<LoggedEvent> takeLoggedEvents() {
    std::lock_guard guard(eventsLock);
    return std::exchange(events, {});
}
