/// The program's log, a file in the user folder. Each call writes one line; the line end is added.
#pragma once

/// Something went wrong: the line also goes to the terminal. On a sound disc there is none.
void LogLine(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// What a developer asked to see: for the file only.
void LogNote(const char* format, ...) __attribute__((format(printf, 1, 2)));
