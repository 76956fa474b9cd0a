/// Invariant checks: conditions that always hold, unless the program itself has an error.
/// A failed check writes a line to the log, at most once for each place in the code, and makes a test fail. The caller
/// always continues.
/// Damaged data is a different matter: loaders report it through their DataReader_Z.
#pragma once

#include "NumberTypes.h"

/// Reports a failed invariant. Never stops the program.
void ExceptionFonc_Z(const char* expression, const char* file, s32 line, const char* message);

/// A function that gets the failed checks in place of the log. With null, the log gets them again.
using InvariantListener_Z = void (*)(const char* expression, const char* file, s32 line, const char* message);
void SetInvariantListener(InvariantListener_Z listener);

/// True when the condition holds; otherwise reports it and answers false:
///     if (!CHECK_Z(open >= 0, "no open request")) return false;
#define CHECK_Z(condition, message) ((condition) || (ExceptionFonc_Z(#condition, __FILE__, __LINE__, message), false))
