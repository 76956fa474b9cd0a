#include "Parameters_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"

#include <algorithm>
#include <bit>

namespace {

/// Numbers and the ids of names. They are kept as bits, since some ids would change if they were copied as floats.
constinit u32 ParameterValues[NbParameters] = {};
constinit s32 ParametersLoaded = -1;

constexpr bool IsParameter(s32 index) { return index >= 0 && index < NbParameters; }

void Store(s32 index, u32 bits) {
    if (ParametersLoaded >= 0 && IsParameter(index)) ParameterValues[index] = bits;
}

} // namespace

void ReadParameters(s32 set) {
    if (set < 0) {
        FreeParameters();
        return;
    }
    ParametersLoaded = set;
    std::ranges::fill(ParameterValues, 0);
    String_Z<64> line;
    line.Sprintf("BSOURCE PARAM\\PP%03d.TSC", set);
    gData.Cons->InterpCommandLine(line);
}

void FreeParameters() { ParametersLoaded = -1; }

void AddParameters(s32 index, f32 value) { Store(index, std::bit_cast<u32>(value)); }
void AddParameters(s32 index, const Name_Z& name) { Store(index, name.GetID()); }

f32 GetParameter(s32 index) { return IsParameter(index) ? std::bit_cast<f32>(ParameterValues[index]) : 0.0f; }
Name_Z GetParameterName(s32 index) { return Name_Z::FromID(IsParameter(index) ? ParameterValues[index] : 0); }
