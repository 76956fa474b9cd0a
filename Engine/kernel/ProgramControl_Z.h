/// What anybody may ask of the program as a whole. The roof (Engine/program) answers.
#pragma once

#include "NumberTypes.h"

/// Sets the development switches that are on from the start.
void ProgramDefaultFlag();

/// True when the program was paused already.
bool ProgramPause();
/// The pause ends at the end of the current frame.
void ProgramUnPause();
/// Closes the program after this frame, as the player does who closes its window.
void ProgramEnd();

/// A manager that can't start ends the program, which names it.
[[noreturn]] void FatalError(const char* managerName);
/// So does a file of the disc without which there is nothing to play.
[[noreturn]] void FatalDiscError(const char* file);
