#include "Canvas.h"
#include "Exact_Z.h"
#include <algorithm>
#include <cstdlib>
#include <ranges>

namespace {

// ---- Random numbers, the same on every machine

/// A random number from 0 to 1. The same place and `what` always get the same number; with another `what`, a place gets
/// another number.
f32 Chance(s32 x, s32 y, s32 what = 0) {
    u32 h = u32(x) * 0x9E3779B1u ^ u32(y) * 0x85EBCA77u ^ u32(what) * 0xC2B2AE3Du;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    return f32((h ^ h >> 15) >> 8) / f32(1 << 24);
}

/// A random number that changes smoothly from one point of a grid to the next. It repeats after `repeatX` points across
/// and `repeatY` points down.
f32 SmoothChance(f32 x, f32 y, s32 repeatX, s32 repeatY, s32 what) {
    const s32 x0 = s32(x), y0 = s32(y);
    const auto ease = [](f32 t) { return t * t * (3 - 2 * t); };
    const f32 u = ease(x - f32(x0)), v = ease(y - f32(y0));
    const auto at = [&](s32 i, s32 j) { return Chance((x0 + i) % repeatX, (y0 + j) % repeatY, what); };
    return (at(0, 0) * (1 - u) + at(1, 0) * u) * (1 - v) + (at(0, 1) * (1 - u) + at(1, 1) * u) * v;
}

// ---- What can be painted

/// A place in a picture. `To` answers the vector to another place, with the aspect ratio that the picture has on the
/// screen.
struct Spot {
    f32 x, y, pixelWidth;
    Vec3f To(f32 otherX, f32 otherY) const { return {(otherX - x) * pixelWidth, otherY - y, 0}; }
};

/// What a line of the recipe paints with: its colour, and its numbers, which are read from `line` when they are needed.
struct Brush {
    SourceLine& line;
    Vec3f color;
    f32 opacity, finer;

    f32 Size(const char* what) { return finer * line.Number(what, -4096, 4096); }
    Spot Place(const Canvas& canvas) { return {Size("x"), Size("y"), canvas.pixelWidth}; }
    s32 Count(const char* what) { return s32(line.Number(what, 1, 256)); }
};

void Fill(Canvas& canvas, Brush& brush) {
    canvas.Cover(brush.color, brush.opacity, [](f32, f32) { return 1.0f; });
}

/// x y width height
void Rectangle(Canvas& canvas, Brush& brush) {
    const f32 left = brush.Size("x"), top = brush.Size("y");
    const f32 right = left + brush.Size("the width"), bottom = top + brush.Size("the height");
    canvas.Cover(brush.color, brush.opacity,
                 [&](f32 x, f32 y) { return x > left && x < right && y > top && y < bottom ? 1.0f : 0.0f; });
}

/// x y width height radius. Answers a function that tells how far inside the rectangle a place is.
auto ReadRounded(Brush& brush) {
    const Vec2f corner = {brush.Size("x"), brush.Size("y")};
    const Vec2f half = Vec2f{brush.Size("the width"), brush.Size("the height")} * 0.5f;
    const f32 radius = brush.Size("the radius");
    return [=](f32 x, f32 y) {
        const f32 across = Abs(x - corner.x - half.x) - half.x + radius;
        const f32 down = Abs(y - corner.y - half.y) - half.y + radius;
        const f32 aside = Max(across, 0.0f), below = Max(down, 0.0f);
        return radius - std::sqrt(aside * aside + below * below) - Min(Max(across, down), 0.0f);
    };
}

/// x y width height radius: a rectangle with round corners
void Panel(Canvas& canvas, Brush& brush) {
    const auto inside = ReadRounded(brush);
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) { return inside(x, y) + 0.5f; });
}

/// x y width height radius thickness: the edge of a panel
void Frame(Canvas& canvas, Brush& brush) {
    const auto inside = ReadRounded(brush);
    const f32 half = brush.Size("the thickness") / 2;
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) { return half - Abs(inside(x, y) - half) + 0.5f; });
}

/// x y x y x y ...: the corners of a convex shape, clockwise
void Polygon(Canvas& canvas, Brush& brush) {
    std::vector<Spot> corners;
    while (!brush.line.IsFailed() && (corners.size() < 3 || !brush.line.AtEnd()))
        corners.push_back(brush.Place(canvas));
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        f32 inside = 1;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Spot& next = corners[(i + 1) % corners.size()];
            const Vec3f side = corners[i].To(next.x, next.y), to = corners[i].To(x, y);
            inside = Min(inside, (side.x * to.y - side.y * to.x) * InvSqrt(side.GetNorm2()));
        }
        return inside + 0.5f;
    });
}

/// x y radius, any number of times: together, the discs are one shape
void Disc(Canvas& canvas, Brush& brush) {
    std::vector<std::pair<Spot, f32>> discs;
    while (!brush.line.IsFailed() && (discs.empty() || !brush.line.AtEnd())) {
        const Spot spot = brush.Place(canvas);
        discs.emplace_back(spot, brush.Size("the radius"));
    }
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        f32 inside = 0;
        for (const auto& [spot, radius] : discs) inside = Max(inside, radius - spot.To(x, y).GetNorm() + 0.5f);
        return inside;
    });
}

/// x y radius width
void Ring(Canvas& canvas, Brush& brush) {
    const Spot spot = brush.Place(canvas);
    const f32 radius = brush.Size("the radius"), width = brush.Size("the width");
    canvas.Cover(brush.color, brush.opacity,
                 [&](f32 x, f32 y) { return 0.5f * width - Abs(spot.To(x, y).GetNorm() - radius) + 0.5f; });
}

/// x y radius: two discs above a point
void Heart(Canvas& canvas, Brush& brush) {
    const Spot spot = brush.Place(canvas);
    const f32 radius = brush.Size("the radius");
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        const Vec3f from = spot.To(x, y) / radius;
        const f32 across = Abs(from.x), down = from.y;
        const f32 lobe = 0.55f - (Vec3f(across, down, 0) - Vec3f(0.46f, -0.3f, 0)).GetNorm();
        const f32 tip = Min((0.87f - across - 0.95f * down) * 0.72f, down + 0.09f);
        return Max(lobe, tip) * radius + 0.5f;
    });
}

/// x y radius: strongest in the middle, gone at the edge
void Glow(Canvas& canvas, Brush& brush) {
    const Spot spot = brush.Place(canvas);
    const f32 radius = brush.Size("the radius");
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        const f32 left = Max(1 - spot.To(x, y).GetNorm() / radius, 0.0f);
        return left * left * (3 - 2 * left);
    });
}

/// from to: heights, in pixels from the top. The colour is transparent at the first, and has its full strength at the
/// second.
void Fade(Canvas& canvas, Brush& brush) {
    const f32 from = brush.Size("from"), to = brush.Size("to");
    if (from == to) return brush.line.Fail("a fade needs two different heights");
    canvas.Cover(brush.color, brush.opacity, [&](f32, f32 y) { return (y - from) / (to - from); });
}

/// fields: how many there are across
void Chequer(Canvas& canvas, Brush& brush) {
    const s32 fields = brush.Count("the number of fields");
    const f32 size = f32(canvas.width) / f32(fields);
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) { return f32((s32(x / size) + s32(y / size)) % 2); });
}

/// Fibres that run down the picture, with up to `opacity` of the colour.
void Grain(Canvas& canvas, Brush& brush) {
    const f32 pixel = 1 / brush.finer;
    const s32 width = s32(f32(canvas.width) * pixel), height = s32(f32(canvas.height) * pixel);
    for (s32 y = 0; y < canvas.height; ++y)
        for (s32 x = 0; x < canvas.width; ++x) {
            const f32 u = f32(x) * pixel, v = f32(y) * pixel;
            const f32 fibre = SmoothChance(u / 2, v / 32, width / 2, Max(height / 32, 1), 1);
            const f32 speck = SmoothChance(u, v, width, height, 2);
            canvas.Cover(x, y, brush.color, brush.opacity * (0.75f * fibre + 0.25f * speck));
        }
}

/// boards: how many there are, side by side. Each has its own tone, and a joint with nails on both sides of it.
void Planks(Canvas& canvas, Brush& brush) {
    const s32 boards = brush.Count("the number of boards");
    const s32 finer = s32(brush.finer), width = canvas.width / finer, height = canvas.height / finer;
    const s32 board = width / boards;
    if (board < 4) return brush.line.Fail("the boards are too narrow");
    constexpr f32 Gap = 0.35f, End = 0.55f, Bevel = 0.8f, Lit = 1.08f, Nail = 0.75f;
    constexpr s32 NailAway = 7;
    for (s32 row = 0; row < canvas.height; ++row)
        for (s32 column = 0; column < canvas.width; ++column) {
            const s32 x = column / finer, y = row / finer;
            const f32 across = f32(column % (board * finer)) / brush.finer, down = f32(row) / brush.finer;
            const s32 index = x / board % boards, inBoard = x % board;
            const s32 joint = s32(Chance(index, 0, 3) * f32(height));
            const s32 fromJoint = (y - joint + height) % height;
            // The growth rings of the wood, stretched along the board and slightly bent.
            const f32 bend = SmoothChance(down / 32, f32(index), Max(height / 32, 1), boards, 4);
            const f32 rings = SmoothChance(across / 2.5f + 3 * bend, down / 64, 4096, Max(height / 64, 1), 5 + index);
            const f32 fibre = SmoothChance(f32(column) / brush.finer, down / 16, width, Max(height / 16, 1), 6);
            f32 tone = 0.8f + 0.14f * Chance(index, 1, 7) + 0.2f * rings + 0.08f * fibre;

            // Dark lines are soft and several texels wide, because sharp ones would flicker far away.
            const s32 fromGap = Min(inBoard, board - inBoard), fromEnd = Min(fromJoint, height - fromJoint);
            if (fromGap <= 1) tone *= fromGap == 0 ? Gap : Bevel;
            if (fromEnd <= 2) tone *= fromEnd == 0 ? End : Bevel;
            if (inBoard == 2 || fromJoint == 3) tone *= Lit;
            const s32 fromNail = Min(std::abs(inBoard - board / 4), std::abs(inBoard - board * 3 / 4));
            if (fromNail <= 1 && std::abs(fromEnd - NailAway) <= 1) tone *= Nail;
            canvas.Cover(column, row,
                         brush.color * Min(tone, 1 / Max(Max(brush.color.x, brush.color.y), brush.color.z)),
                         brush.opacity);
        }
}

/// x y x y width: narrows from its full width to a point
void Stroke(Canvas& canvas, Brush& brush) {
    const Spot from = brush.Place(canvas), to = brush.Place(canvas);
    const f32 width = brush.Size("the width");
    const Vec3f way = from.To(to.x, to.y);
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        const f32 part = Clamp(from.To(x, y) * way / Max(way.GetNorm2(), 1.0f), 0.0f, 1.0f);
        return 0.5f * width * (1 - part) - (from.To(x, y) - way * part).GetNorm() + 0.5f;
    });
}

/// across down: how many bricks there are. Paints the joints between them, and gives each brick a little of the colour.
void Bricks(Canvas& canvas, Brush& brush) {
    const s32 across = brush.Count("the number across"), down = brush.Count("the number of rows");
    const f32 width = f32(canvas.width) / f32(across), height = f32(canvas.height) / f32(down);
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        const s32 row = s32(y / height);
        x += f32(row % 2) * width / 2;
        const f32 fromJoint = Min(std::fmod(x, width), std::fmod(y, height));
        return Max(1.5f * brush.finer + 0.5f - fromJoint, 0.45f * Chance(s32(x / width) % across, row, 8));
    });
}

/// across down: `down` strands that lie side by side, each with `across` bulges. Where one bulges, those above and
/// below it are thinner.
void Weave(Canvas& canvas, Brush& brush) {
    const s32 across = brush.Count("the number of bulges across"), down = brush.Count("the number of strands");
    if (down % 2) return brush.line.Fail("the number of strands must be even, or they don't join where it repeats");
    constexpr f32 Bulge = 0.17f; // how much wider a strand gets on each side, as a fraction of its width
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        const f32 u = x * f32(across) / f32(canvas.width), v = y * f32(down) / f32(canvas.height);
        const f32 ofEvenOnes = Bulge * ExactCos(FullTurn * u);
        const auto bulgeOf = [&](s32 strand) { return strand % 2 ? -ofEvenOnes : ofEvenOnes; };
        s32 strand = s32(v);
        const f32 below = v - f32(strand), narrower = -bulgeOf(strand);
        if (below < narrower) --strand;
        if (below > 1 - narrower) ++strand;
        const f32 bulge = bulgeOf(strand), aside = (v - f32(strand) - 0.5f) / (0.5f + bulge);
        const s32 index = s32(u + (strand % 2 ? 0 : 0.5f)) % across;
        const f32 tone = 0.8f + 0.2f * Chance(index, (strand + down) % down, 14);
        return tone * (0.75f + 1.4f * bulge) * std::sqrt(Max(1 - aside * aside, 0.0f));
    });
}

/// spots: soft spots, about this many across
void Mottle(Canvas& canvas, Brush& brush) {
    const s32 spots = brush.Count("the number of spots");
    const f32 stepX = f32(spots) / f32(canvas.width), stepY = f32(spots) / f32(canvas.height);
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        const auto layer = [&](s32 n) {
            return SmoothChance(x * stepX * f32(n), y * stepY * f32(n), spots * n, spots * n, 9);
        };
        return 1.3f * layer(1) + 0.6f * layer(3) - 0.55f;
    });
}

/// stones: this many across, each with its own size, shape and tone. They overlap, and cover only parts of the ground.
void Pebbles(Canvas& canvas, Brush& brush) {
    // The stones are painted in steps of this many, because they would look like scales if each overlapped the one
    // before. It is a prime, so that no stone is left out.
    constexpr s32 Stride = 7919;
    constexpr Vec3f Light = {-0.42f, -0.56f, 0.71f};
    constexpr f32 ShadowAway = 0.2f, ShadowSoftness = 0.5f, Darkest = 0.3f; // the first two as multiples of the stone's
                                                                            // radius
    const s32 across = brush.Count("the number of stones"), down = Max(across * canvas.height / canvas.width, 1);
    const f32 width = f32(canvas.width) / f32(across), height = f32(canvas.height) / f32(down);
    for (s32 i = 0; i < across * down; ++i) {
        const s32 stone = s32(s64(i) * Stride % (across * down));
        const auto chance = [&](s32 what) { return Chance(stone, across, what); };
        const f32 x = (f32(stone % across) + chance(14)) * width, y = (f32(stone / across) + chance(15)) * height;
        const f32 radius = width * (0.4f + 0.35f * chance(16)), flatness = 1 + 0.6f * chance(17);
        const f32 turn = Pi * chance(18), c = ExactCos(turn), s = ExactSin(turn), tone = 0.8f + 0.2f * chance(19);
        const auto fromMiddle = [&](f32 right, f32 below) { // 0 in the middle, 1 at the edge
            return Length(Vec2f(right * c + below * s, (below * c - right * s) * flatness)) / radius;
        };
        const f32 away = ShadowAway * radius;
        const s32 reach = s32(radius * (1 + ShadowAway + ShadowSoftness)) + 1;
        for (s32 row = s32(y) - reach; row <= s32(y) + reach; ++row)
            for (s32 column = s32(x) - reach; column <= s32(x) + reach; ++column) {
                const s32 px = (column + 2 * canvas.width) % canvas.width;
                const s32 py = (row + 2 * canvas.height) % canvas.height;
                const f32 right = f32(column) + 0.5f - x, below = f32(row) + 0.5f - y;
                const f32 shadow = (1 + ShadowSoftness - fromMiddle(right - away, below - away)) / ShadowSoftness;
                canvas.Cover(px, py, brush.color * 0.3f, brush.opacity * Darkest * Clamp(shadow, 0.0f, 1.0f));
                const f32 covered = (1 - fromMiddle(right, below)) * radius / flatness + 0.5f;
                Vec3f normal = {right / radius, below / radius, 1};
                normal.Normalize();
                const f32 lit = tone * Min(0.68f + 0.4f * Max(normal * Light, 0.0f), 1.0f);
                canvas.Cover(px, py, brush.color * lit, brush.opacity * Clamp(covered, 0.0f, 1.0f));
            }
    }
}

/// cells: the bright net of light on water, with this many cells across
void Ripples(Canvas& canvas, Brush& brush) {
    const s32 cells = brush.Count("the number of cells");
    canvas.Cover(brush.color, brush.opacity, [&](f32 x, f32 y) {
        const f32 u = x * f32(cells) / f32(canvas.width), v = y * f32(cells) / f32(canvas.height);
        const auto bent = [&](s32 what) { return 1 + 0.45f * SmoothChance(2 * u, 2 * v, 2 * cells, 2 * cells, what); };
        const Vec3f at = {u + bent(10), v + bent(11), 0};
        // It is brightest where the two nearest of some scattered points are equally far away.
        f32 nearest = 9, second = 9;
        for (s32 i = 0; i < 9; ++i) {
            const s32 column = s32(at.x) + i % 3 - 1, row = s32(at.y) + i / 3 - 1;
            const auto scatter = [&](s32 what) { return Chance(column % cells, row % cells, what); };
            const f32 distance = (Vec3f(f32(column) + scatter(12), f32(row) + scatter(13), 0) - at).GetNorm();
            second = Min(second, Max(nearest, distance)), nearest = Min(nearest, distance);
        }
        return ExactExp(-9 * (second - nearest)) * (0.25f + nearest);
    });
}

struct Recipe {
    const char* name;
    void (*paint)(Canvas&, Brush&);
};
constexpr Recipe Recipes[] = {
    {"fill", Fill},     {"rectangle", Rectangle}, {"disc", Disc},       {"ring", Ring},       {"heart", Heart},
    {"glow", Glow},     {"fade", Fade},           {"chequer", Chequer}, {"grain", Grain},     {"planks", Planks},
    {"stroke", Stroke}, {"bricks", Bricks},       {"mottle", Mottle},   {"ripples", Ripples}, {"panel", Panel},
    {"frame", Frame},   {"polygon", Polygon},     {"weave", Weave},     {"pebbles", Pebbles},
};

} // namespace

void Canvas::Paint(SourceLine& line) {
    const std::string name = line.Word("a recipe");
    const auto recipe = std::ranges::find(Recipes, name, &Recipe::name);
    if (recipe == std::end(Recipes))
        return line.Fail("no recipe " + name + Suggest(name, Recipes | std::views::transform(&Recipe::name)));
    const Color paint = line.Paint();
    Brush brush{line, Vec3f(paint), paint.a, f32(finer)};
    recipe->paint(*this, brush);
    line.CheckEnd();
}

/// Gives each unpainted pixel the colour of the nearest painted one. Otherwise the picture would get a black rim where
/// it is smoothed.
static std::vector<Color> SpreadColors(std::vector<Color> pixels, s32 width) {
    std::vector<s32> reached;
    for (s32 i = 0; i < s32(pixels.size()); ++i)
        if (pixels[size_t(i)].a > 0) reached.push_back(i);
    std::vector<bool> known(pixels.size());
    for (s32 i : reached) known[size_t(i)] = true;
    for (size_t next = 0; next < reached.size(); ++next) {
        const s32 from = reached[next], x = from % width;
        const s32 around[] = {x > 0 ? from - 1 : -1, x + 1 < width ? from + 1 : -1, from - width, from + width};
        for (s32 to : around) {
            if (to < 0 || to >= s32(pixels.size()) || known[size_t(to)]) continue;
            const Color& color = pixels[size_t(from)];
            pixels[size_t(to)] = {color.r, color.g, color.b, 0};
            known[size_t(to)] = true;
            reached.push_back(to);
        }
    }
    return pixels;
}

BitmapWriter Canvas::ToBitmap(bool cutOut) const {
    const bool opaque = std::ranges::all_of(pixels, [](const Color& c) { return c.a >= 1; });
    BitmapWriter bitmap(u32(width), u32(height),
                        opaque   ? BitmapWriter::Opaque
                        : cutOut ? BitmapWriter::CutOut
                                 : BitmapWriter::Blended);
    const auto toByte = [](f32 value) { return TruncToU8(value * 255 + 0.5f); };
    const std::vector<Color> spread = opaque ? pixels : SpreadColors(pixels, width);
    for (s32 i = 0; i < width * height; ++i) {
        const Color& c = spread[size_t(i)];
        bitmap.SetPixel(u32(i % width), u32(i / width), {toByte(c.r), toByte(c.g), toByte(c.b), toByte(c.a)});
    }
    return bitmap;
}
