#include "Log_Z.h"
#include "String_Z.h"
#include "console_os.h"

void LogLine(const char* format, ...) {
    constexpr size_t LongestLine = 2048;
    char line[LongestLine];
    va_list args;
    va_start(args, format);
    PrintText(line, sizeof line, format, args);
    va_end(args);
    OSReport("%s\n", line);
}
