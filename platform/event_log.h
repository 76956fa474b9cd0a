/// Records what the program asked of the console's libraries, one line for each event, for tests and scenarios. Each
/// kind of event is off until switchLog turns it on. Any thread may add events.
#pragma once

#include "NumberTypes.h"
#include <string>
#include <vector>

enum class LogKind : u8 { Files, Draws, Voices, Cards, Motors, Transfers, Count };

struct LoggedEvent {
    LogKind kind;
    u32 retrace;
    std::string text;
};

void switchLog(LogKind kind, bool on);
void logEvent(LogKind kind, const char* format, ...) __attribute__((format(printf, 2, 3)));
/// The events since the last call.
std::vector<LoggedEvent> takeLoggedEvents();
