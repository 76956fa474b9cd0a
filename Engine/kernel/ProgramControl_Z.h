/// What anybody may ask of the program as a whole. The roof (Engine/program) answers.
#pragma once

#include "NumberTypes.h"

/// Sets the development switches that are on from the start.
void ProgramDefaultFlag();

/// True when the program was paused already.
bool ProgramPause();
/// The pause ends at the end of the current frame.
void ProgramUnPause();

/// A start-up step that failed ends the program with a box that names the reason.
[[noreturn]] void FatalError(const char* managerName);
