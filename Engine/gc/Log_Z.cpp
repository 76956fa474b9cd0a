/*
 * Formats log lines, and turns names into text for them. LogLine reports a problem, LogNote a
 * plain message.
 */
#include "Log_Z.h"
#include "NameText_Z.h"
#include "String_Z.h"
#include "console_os.h"
#include "disc_names.h"
#include <cstdio>

static constexpr size_t LongestLine = 2048;

void LogLine(const char* format, ...) {
    char line[LongestLine];
    va_list args;
    va_start(args, format);
    PrintText(line, sizeof line, format, args);
    va_end(args);
    reportProblem("%s\n", line);
}

void LogNote(const char* format, ...) {
    char line[LongestLine];
    va_list args;
    va_start(args, format);
    PrintText(line, sizeof line, format, args);
    va_end(args);
    OSReport("%s\n", line);
}

const char* NameText(const Name_Z& name) {
    // The longest number, -2147483648, takes 11 characters and the end mark. The four buffers take
    // turns, so a fifth numbered name overwrites the first.
    static char numbers[4][12];
    static u32 next = 0;
    if (const char* text = nameOnDisc(name.GetID())) return text;
    char(&number)[12] = numbers[next++ % std::size(numbers)];
    std::snprintf(number, sizeof number, "%d", s32(name.GetID()));
    return number;
}
