/// The program's log: the console's debug output.
#pragma once

/// Writes one line; the line end is added.
void LogLine(const char* format, ...) __attribute__((format(printf, 1, 2)));
