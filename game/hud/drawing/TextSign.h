/// The unit in which the HUD reads a text: one character, or one escape (TextWindow.h has them).
#pragma once

#include "Math_Z.h"

class Fonts_Z;

struct TextSign {
    enum Kind : u8 { End, Character, LineBreak, ColorChange, SizeChange };

    /// Reads the first sign of the text, but never beyond the text's end.
    explicit TextSign(const char* text);

    /// In pixels at size 1; 0 for a new line and for a change of colour or size.
    f32 Width(const Fonts_Z& font) const;
    bool MayBreakLine() const;
    /// The colour of a ColorChange. Black stands for the window's own colour.
    Vec3f GetColor() const;
    /// The factor of a SizeChange; `current` when it is misspelt.
    f32 GetSizeFactor(f32 current) const;

    const char* at;
    s32 bytes = 0;
    Kind kind = Character;
};
