/// The tuning values of the game. The scripts PARAM\PPnnn.TSC set them, and the game reads them by index.
#pragma once

#include "Name_Z.h"

constexpr s32 NbParameters = 16'384;

/// Sets all values to 0, and starts the script PPnnn.TSC, which sets the new ones; nnn is `set`. If `set` is negative,
/// only calls FreeParameters.
void ReadParameters(s32 set);
void FreeParameters();
/// Sets a value. Does nothing before the first ReadParameters, or after FreeParameters.
void AddParameters(s32 index, f32 value);
void AddParameters(s32 index, const Name_Z& name);

/// The value at this index; 0 beyond the table.
f32 GetParameter(s32 index);
/// The value at this index, if it was set as a name and not as a number.
Name_Z GetParameterName(s32 index);
