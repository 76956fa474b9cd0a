/// The tuning values of the game, filled by the scripts PARAM\PPnnn.TSC and read by index.
#pragma once

#include "Name_Z.h"

constexpr s32 NbParameters = 16'384;

/// Loads a set, emptying the table first; below 0 only ends the present one.
void ReadParameters(s32 set);
void FreeParameters();
/// Ignored while no set is loaded.
void AddParameters(s32 index, f32 value);
void AddParameters(s32 index, const Name_Z& name);

/// 0 beyond the table.
f32 GetParameter(s32 index);
/// A slot that holds a name.
Name_Z GetParameterName(s32 index);
