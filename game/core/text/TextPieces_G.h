/// Splits a text into pages at each '*'. The eighth page gets all the rest.
#pragma once

#include "StaticArray_Z.h"
#include <string_view>

constexpr s32 MaxTextPieces = 8;
using TextPieces = StaticArray_Z<std::string_view, MaxTextPieces>;

TextPieces PrecalcDecoupage(std::string_view text);
