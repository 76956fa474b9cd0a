#include "Log_Z.h"
#include "String_Z.h"
#include "console_os.h"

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
