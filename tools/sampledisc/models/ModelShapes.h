/// The words of a model for what is seen.
#pragma once

#include "Solid.h"
#include "SourceText.h"

/// What a line says about the form of its shape.
struct Form {
    Vec3f size = VEC3F_NULL, from = VEC3F_NULL, to = VEC3F_NULL;
    f32 radius = 0, farRadius = -1, thickness = 0, height = 0;
    s32 sides = 0; ///< 0: as many as its size asks for
    std::vector<Vec3f> corners;
    Solid::Outline outline;

    /// Reads the next word with its numbers when it is one about the form. `flat`: a size has two.
    bool Take(SourceLine& line, bool flat = false);
    /// So many that a large screen shows it round, from as near as the camera comes.
    s32 GetSides(f32 scale) const;
    /// So many that its shadow looks round.
    s32 GetShadowSides(f32 scale) const;
};

struct FormWord {
    const char* word;
    const char* needs; ///< for the message when `isSaid` is false
    bool (*isSaid)(const Form& form);
    Solid (*make)(const Form& form, s32 sides);
};
/// Null for another word.
const FormWord* FindForm(const std::string& word);
