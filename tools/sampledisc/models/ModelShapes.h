/// The words for the shapes of a model.
#pragma once

#include "Solid.h"
#include "SourceText.h"

/// What a line says about the form of a shape.
struct Form {
    Vec3f size = VEC3F_NULL, from = VEC3F_NULL, to = VEC3F_NULL;
    f32 radius = 0, farRadius = -1, thickness = 0, height = 0;
    s32 sides = 0; ///< 0: depends on the size
    std::vector<Vec3f> corners;
    Solid::Outline outline;

    /// Reads the next word and its numbers if it is about the form. False if it isn't. `flat`: the size has no depth.
    bool Take(SourceLine& line, bool flat = false);
    /// How many sides the shape gets. If the line doesn't say it: enough to look round from close up, but at most 24.
    s32 GetSides(f32 scale) const;
    /// How many sides the shape needs for its shadow to look round; at most half as many as the shape itself has.
    s32 GetShadowSides(f32 scale) const;
};

struct FormWord {
    const char* word;
    const char* needs; ///< what the line must say about the shape, such as "a size"
    bool (*isSaid)(const Form& form);
    Solid (*make)(const Form& form, s32 sides);
};
/// Reads the name of a shape. Null when the next word isn't one; the word is then left for others to read.
const FormWord* TakeForm(SourceLine& line);
