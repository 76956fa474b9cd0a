/// What a crash leaves behind: a last line in the log and in the terminal, with the signal and what the program was
/// doing. Whoever else waits for the signal, such as a sanitizer or the one who collects cores, gets it as well.
#pragma once

#include <cstdio>

void watchForCrashes(std::FILE* log);
/// A text that the program keeps up to date for as long as it runs.
void setWhereabouts(const char* text);
