/*
 * Turns a line's words into a Form, and a Form into a Solid with a given number of sides. TakeForm
 * finds the row of Forms for the shape's name; the caller then passes the other words to
 * Form::Take and checks the row's isSaid before calling make. That order matters, because some
 * makers divide by a length or radius that only isSaid has checked. The solids are still unscaled:
 * `scale` affects only how many sides they get.
 */
#include "ModelShapes.h"
#include <algorithm>

// Takes a copy of the line, so looking at the next word doesn't use it up.
static bool NumberFollows(SourceLine line) {
    return !line.AtEnd() && line.Word("").find_first_not_of("-.0123456789") == std::string::npos;
}

bool Form::Take(SourceLine& line, bool flat) {
    // The lower limit keeps a given length apart from 0, which the isSaid checks take for a
    // missing one.
    const auto length = [&](const char* what) { return line.Number(what, 0.0005f, 31); };
    if (line.Take("size")) {
        size = {length("the width"), length("the height"), flat ? 0 : length("the depth")};
    } else if (line.Take("radius")) {
        radius = length("the radius");
    } else if (line.Take("narrows")) {
        farRadius = length("the other radius");
    } else if (line.Take("thick")) {
        thickness = length("the thickness");
    } else if (line.Take("height")) {
        height = length("the height");
    } else if (line.Take("from")) {
        from = line.Place();
    } else if (line.Take("to")) {
        to = line.Place();
    } else if (line.Take("sides")) {
        sides = s32(line.Number("the number of sides", 3, 48));
    } else if (line.Take("corners")) {
        corners = {line.Place(), line.Place(), line.Place()};
    } else if (line.Take("outline")) {
        while (NumberFollows(line)) {
            // The text gives each height before its radius, but a point of the outline holds the
            // radius in x. Hence y is read first, in its own statement.
            const f32 y = line.Number("a height", -31, 31);
            outline.push_back({line.Number("a radius", 0, 31), y});
        }
    } else {
        return false;
    }
    return true;
}

/// How many sides a circle needs so that the middle of each side is at most `flattest` inside the circle.
static s32 CountSides(const Form& form, f32 scale, f32 flattest) {
    f32 widest = Max(form.radius, form.farRadius);
    for (const Vec2f& point : form.outline) widest = Max(widest, point.x);
    // With n sides, a side's middle is about r * (pi / n)^2 / 2 inside the circle; this is solved
    // for n. Half of n is rounded, so n is even: radius 0.01, scale 1 and 0.0003 give 2 * s32(6.41
    // + 0.5) = 12.
    return 2 * s32(FullTurn / 4 * std::sqrt(widest * scale / (2 * flattest)) + 0.5f);
}

s32 Form::GetSides(f32 scale) const { return sides > 0 ? sides : Clamp(CountSides(*this, scale, 0.0003f), 6, 24); }

// Can be less than 3: "sides 3" gives at most 1. The function stored by ReadShape raises it to at
// least Min(sides, 4).
s32 Form::GetShadowSides(f32 scale) const { return Min(CountSides(*this, scale, 0.002f), GetSides(scale) / 2); }

namespace {

Solid MakePanel(const Form& form, s32) {
    const f32 x = form.size.x / 2, y = form.size.y / 2;
    return Solid::Sheet({{-x, -y, 0}, {-x, y, 0}, {x, y, 0}, {x, -y, 0}});
}

Solid MakeBall(const Form& form, s32 sides) {
    Solid::Outline outline;
    Solid::AddArc(outline, VEC2F_NULL, form.radius, 0, 0.5f, sides);
    return Solid::Round(outline, sides);
}

Solid MakeRing(const Form& form, s32 sides) {
    Solid::Outline outline;
    // A thin ring needs fewer sides in its cross-section than along its circumference to look equally smooth.
    const s32 across = s32(f32(sides) * std::sqrt(form.thickness / form.radius) + 0.5f);
    // `thickness` is the radius of the cross-section, not its diameter. With 24 sides, radius 0.4
    // and thickness 0.025, the cross-section gets 6.
    Solid::AddArc(outline, {form.radius, 0}, form.thickness, 0, 1, Max(Min(across, sides / 2), 3));
    return Solid::Round(outline, sides);
}

f32 Length(const Form& form) { return (form.to - form.from).GetNorm(); }
f32 FarRadius(const Form& form) { return form.farRadius < 0 ? form.radius : form.farRadius; }

/// Makes a round shape with this outline. Its axis runs from `form.from` to `form.to`.
Solid MakeBetween(const Form& form, const Solid::Outline& outline, s32 sides) {
    const Vec3f up = (form.to - form.from) / Length(form);
    // An axis close to z needs another helper vector, as the cross product of parallel vectors is
    // zero and can't be normalized.
    Vec3f across = up ^ (Abs(up.z) < 0.9f ? VEC3F_FRONT : VEC3F_DOWN);
    across.Normalize();
    Mat4x4 place = Mat4x4::Identity();
    place.SetRow(0, across), place.SetRow(1, up), place.SetRow(2, across ^ up), place.SetRow(3, form.from);
    Solid solid = Solid::Round(outline, sides);
    solid.Transform(place);
    return solid;
}

Solid MakeTube(const Form& form, s32 sides) {
    return MakeBetween(form, {{form.radius, 0}, {FarRadius(form), Length(form)}}, sides);
}

Solid MakeCone(const Form& form, s32 sides) { return MakeBetween(form, {{form.radius, 0}, {0, Length(form)}}, sides); }

Solid MakeLimb(const Form& form, s32 sides) {
    Solid::Outline outline;
    // Each end is a quarter arc around its own end point, so the limb reaches beyond `from` and
    // `to` by the radius there.
    Solid::AddArc(outline, VEC2F_NULL, form.radius, 0, 0.25f, sides);
    Solid::AddArc(outline, {0, Length(form)}, FarRadius(form), 0.25f, 0.5f, sides);
    return MakeBetween(form, outline, sides);
}

bool HasSize(const Form& form) { return form.size.x > 0; }
bool HasEnds(const Form& form) { return form.radius > 0 && Length(form) > 1e-4f; }

// clang-format off
constexpr FormWord Forms[] = {
    {"box", "a size", HasSize, [](const Form& form, s32) { return Solid::Box(form.size); }},
    {"panel", "a size", HasSize, MakePanel},
    {"triangle", "corners", [](const Form& form) { return !form.corners.empty(); },
     [](const Form& form, s32) { return Solid::Sheet(form.corners); }},
    {"ball", "a radius", [](const Form& form) { return form.radius > 0; }, MakeBall},
    {"tube", "a radius and two ends", HasEnds, MakeTube},
    {"cone", "a radius and two ends", HasEnds, MakeCone},
    {"limb", "a radius and two ends", HasEnds, MakeLimb},
    {"ring", "a radius, and to be less thick than that",
     [](const Form& form) { return form.thickness > 0 && form.radius > form.thickness; }, MakeRing},
    {"round", "an outline of two points or more", [](const Form& form) { return form.outline.size() > 1; },
     [](const Form& form, s32 sides) { return Solid::Round(form.outline, sides); }},
};
// clang-format on

} // namespace

// Take uses up the word only in the row that matches, where the search stops. ReadShape's stored
// function keeps a reference to the row, so Forms must outlive the models.
const FormWord* TakeForm(SourceLine& line) {
    const auto row = std::ranges::find_if(Forms, [&](const FormWord& each) { return line.Take(each.word); });
    return row == std::end(Forms) ? nullptr : row;
}
