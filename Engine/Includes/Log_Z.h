/// The program's log, a file in the user folder. Each call writes one line; the line end is added.
#pragma once

/// Logs that something went wrong, or what a typed command answers. The line is also shown in the terminal. Playing an
/// undamaged disc should give no such lines.
void LogLine(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// Logs a detail for developers. It is only written to the file.
void LogNote(const char* format, ...) __attribute__((format(printf, 1, 2)));
