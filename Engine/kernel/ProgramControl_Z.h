/// Pauses, continues and ends the whole program. Any code may call these functions.
#pragma once

#include "NumberTypes.h"

/// Switches on those development switches that are on by default.
void ProgramDefaultFlag();

/// Pauses the program. True when it was paused already.
bool ProgramPause();
/// Ends the pause at the end of the current frame.
void ProgramUnPause();
/// Closes the program after this frame.
void ProgramEnd();
/// Whether the player has closed the window. The program ends a few seconds later, unless ProgramStay is called.
bool IsWindowClosed();
/// Keeps the program open although the player has closed the window. Call when a menu asks him whether to leave.
void ProgramStay();

/// Ends the program with a message that a manager can't start.
[[noreturn]] void FatalError(const char* managerName);
/// Ends the program because a file of the disc can't be loaded and there is nothing to play without it.
[[noreturn]] void FatalDiscError(const char* file);
