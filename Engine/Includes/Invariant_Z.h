/// Invariant checks: what must hold unless the program itself is wrong.
/// A failed check is a line in the log, once for each place, and a failure in a test; the caller always goes on.
/// Bad data is no invariant: loaders report it through their DataReader_Z.
#pragma once

#include "NumberTypes.h"

/// Reports a failed invariant. Never stops the program.
void ExceptionFonc_Z(const char* expression, const char* file, s32 line, const char* message);

/// Who hears of failed invariants instead of the log; null gives them back to the log.
using InvariantListener_Z = void (*)(const char* expression, const char* file, s32 line, const char* message);
void SetInvariantListener(InvariantListener_Z listener);

/// True when the condition holds; otherwise reports it and answers false:
///     if (!CHECK_Z(open >= 0, "no open request")) return false;
#define CHECK_Z(condition, message) ((condition) || (ExceptionFonc_Z(#condition, __FILE__, __LINE__, message), false))
