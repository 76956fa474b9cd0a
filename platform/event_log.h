/// What the program asked of the console's libraries, line by line, for tests and scenarios. Each kind is off until
/// somebody wants to know. Any thread may write.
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
