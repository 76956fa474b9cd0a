/// Writes a last line to the log and the terminal when the program crashes, with the signal and what the program was
/// doing. Other handlers of the signal, such as a sanitizer or the system's core dump, still get it.
#pragma once

#include <cstdio>

void watchForCrashes(std::FILE* log);
/// Sets the text that says what the program is doing. The program may change the text at any time, but must not free
/// it.
void setWhereabouts(const char* text);
