#include "Log_Z.h"
#include <cstdarg>
#include <cstdio>

void LogLine(const char* format, ...) {
    va_list args;
    va_start(args, format);
    std::vfprintf(stderr, format, args);
    va_end(args);
    std::fputc('\n', stderr);
}
