// Curved ground and water: a `surface`, and the lines below it, which give it its shape.

#include "Exact_Z.h"
#include "ObjectDataWriter.h"
#include "SceneWords.h"
#include "SurfaceWriter.h"

namespace {

/// A path through several places: a smooth curve, or straight lines with corners.
class Course {
public:
    /// Reads the places from the rest of the line. `straight`: connects them with straight lines.
    Course(SourceLine& line, bool straight) {
        const std::vector<Vec3f> places = line.Places();
        for (size_t i = 1; i < places.size(); ++i) {
            const Vec3f &from = places[i - 1], &to = places[i];
            Vec3f way = to - from;
            const f32 length = way.GetNorm();
            if ((to - from).HGetNorm() < 0.01f) line.Fail("two places lie on top of each other");
            Vec3f out = to - (straight || i == 1 ? from : places[i - 2]);
            Vec3f in = (straight || i + 1 == places.size() ? to : places[i + 1]) - from;
            way.Normalize(), out.Normalize(), in.Normalize();
            legs.push_back({from, from + out * (length / 3), to - in * (length / 3), to});
            starts.push_back(starts.back() + length);
            const f32 bend = (way - out).GetNorm() + (in - way).GetNorm(); // roughly the angle by which the course
                                                                           // bends here
            patchesPerLeg = Max(patchesPerLeg, s32(Max(length, bend / MostBend) + 0.6f));
        }
        if (legs.empty()) line.Fail("it needs two places or more");
    }

    /// The position at that fraction of the course, from 0 to 1. Each leg between two places counts as an equal part.
    Vec3f At(f32 part) const { return legs[LegAt(part)].At(InLeg(part)); }
    f32 GetLength(f32 part) const { return std::lerp(starts[LegAt(part)], starts[LegAt(part) + 1], InLeg(part)); }
    /// The horizontal direction to the left of someone who follows the course.
    Vec3f GetSide(f32 part) const {
        const Vec3f(&p)[4] = legs[LegAt(part)].P;
        const f32 t = InLeg(part), s = 1 - t;
        Vec3f side = VEC3F_UP ^ ((p[1] - p[0]) * (s * s) + (p[2] - p[1]) * (2 * s * t) + (p[3] - p[2]) * (t * t));
        side.Normalize();
        return side;
    }
    /// A position beside the course. `offset`: x to the left of someone who follows the course, y up.
    Vec3f Beside(f32 part, const Vec2f& offset) const {
        return At(part) + GetSide(part) * offset.x + VEC3F_UP * offset.y;
    }
    s32 GetNbPatches() const { return patchesPerLeg * s32(legs.size()); }

    std::vector<BezierCurve_Z> legs;

private:
    size_t LegAt(f32 part) const { return Min(size_t(part * f32(legs.size())), legs.size() - 1); }
    f32 InLeg(f32 part) const { return part * f32(legs.size()) - f32(LegAt(part)); }

    static constexpr f32 MostBend = 0.15f; ///< of a patch, in radians; beyond it, stripes in its picture have kinks

    std::vector<f32> starts = {0};
    s32 patchesPerLeg = 1;
};

struct Look : SurfaceWriter::Look {
    const Picture* picture = nullptr;
};

/// picture NAME, color #RRGGBB; false for another word.
bool ReadLook(Scene& scene, SourceLine& line, Look& look) {
    if (line.Take("color")) return look.color = Vec3f(line.Paint()), true;
    if (!line.Take("picture")) return false;
    if (const Picture* picture = scene.FindPicture(line)) {
        look.picture = picture;
        look.animation = scene.UseAnimation(*picture);
        look.covers = picture->covers;
        look.seenFromBehind = picture->renderFlags & RenderFlag::TwoSided;
        look.swell = picture->waves.x;
        look.isSolid = picture->colFlag & PrimitiveFlag::Solid;
        look.isLiquid = picture->colFlag & PrimitiveFlag::Liquid;
        look.isOpaque = picture->IsOpaque();
    }
    return true;
}

struct SurfaceParts {
    SurfaceWriter writer;
    Look look; ///< for parts that don't say how they look
};

/// Reads the words of a part up to `last`, after which its places follow. Null after a mistake.
template <class Take>
SurfaceWriter* ReadPart(Scene& scene, SourceLine& line, SceneNode& node, const char* last, Look& look, Take take) {
    SurfaceParts* parts = std::any_cast<SurfaceParts>(&node.parts);
    if (!parts) return Scene::FailBelow(node, line, "it belongs below a surface"), nullptr;
    look = parts->look;
    while (!line.IsFailed() && !line.Take(last)) {
        if (line.AtEnd()) line.Fail(std::string("its places must come last, after \"") + last + "\"");
        if (!ReadLook(scene, line, look) && !take()) line.CheckEnd();
    }
    return line.IsFailed() ? nullptr : &parts->writer;
}

/// Adds a sheet to the scene's ground as flat pieces, which are exact enough for the checks.
void AddGround(Scene& scene, const SceneNode& node, const Sheet& sheet, Scene::Ground::Kind kind) {
    constexpr s32 PiecesPerPatch = 2;
    const s32 across = sheet.across * PiecesPerPatch, along = sheet.along * PiecesPerPatch;
    const auto at = [&](s32 x, s32 y) { return sheet.place(f32(x) / f32(across), f32(y) / f32(along)); };
    for (s32 y = 0; y < along; ++y)
        for (s32 x = 0; x < across; ++x) {
            scene.ground.push_back({&node, {at(x, y), at(x, y + 1), at(x + 1, y)}, kind});
            scene.ground.push_back({&node, {at(x + 1, y), at(x, y + 1), at(x + 1, y + 1)}, kind});
        }
}

/// Adds the flat faces of a sheet, on which soft shadows can fall: one face if the whole sheet has straight sides,
/// otherwise one for each patch. A patch that bends along its length is divided into three faces, as when it is drawn.
void AddFlats(Scene& scene, const SceneNode& node, const Sheet& sheet) {
    constexpr f32 Uneven = 0.001f;
    constexpr s32 PiecesPerPatch = 3;
    const auto add = [&](const Vec2f& from, const Vec2f& to, std::initializer_list<Vec2f> inside) {
        const auto at = [&](f32 u, f32 v) {
            return sheet.place(std::lerp(from.x, to.x, u), std::lerp(from.y, to.y, v));
        };
        const Vec3f a = at(0, 0), b = at(1, 0), c = at(1, 1), d = at(0, 1);
        for (const Vec2f& spot : inside) {
            const f32 u = spot.x, v = spot.y;
            const Vec3f off = at(u, v) - (a * (1 - u) + b * u) * (1 - v) - (d * (1 - u) + c * u) * v;
            if (off.GetNorm() > Uneven) return false;
        }
        Vec3f normal = (c - a) ^ (b - d);
        normal.Normalize();
        if (Abs((b - a) * normal) > Uneven) return true;
        std::vector<Vec3f>& flat = scene.flats.emplace_back(Scene::Flat{&node, {}}).corners;
        for (const Vec3f& corner : {a, b, c, d}) // two may be the same
            if (flat.empty() || (flat.back() != corner && flat.front() != corner)) flat.push_back(corner);
        if (flat.size() < 3) scene.flats.pop_back();
        return true;
    };
    const auto addStraight = [&](const Vec2f& from, const Vec2f& to) {
        return add(from, to, {{0.5f, 0}, {1, 0.5f}, {0.5f, 1}, {0, 0.5f}, {0.5f, 0.5f}});
    };
    if (addStraight(VEC2F_NULL, VEC2F_ONE)) return;
    const Vec2f size = {1 / f32(sheet.across), 1 / f32(sheet.along)};
    for (s32 y = 0; y < sheet.along; ++y)
        for (s32 x = 0; x < sheet.across; ++x) {
            const Vec2f from = {f32(x) * size.x, f32(y) * size.y};
            if (addStraight(from, from + size)) continue;
            const f32 length = size.y / PiecesPerPatch;
            for (s32 i = 0; i < PiecesPerPatch; ++i) {
                const Vec2f start = {from.x, from.y + f32(i) * length};
                add(start, start + Vec2f(size.x, length), {{0.5f, 0}, {0.5f, 1}});
            }
        }
}

void AddSheet(Scene& scene, SceneNode& node, SourceLine& line, const Sheet& sheet, const Look& look) {
    SurfaceWriter& surface = std::any_cast<SurfaceParts>(&node.parts)->writer;
    // Limits the length of two lists: one contains a patch once for each of its neighbours, the other once for each
    // voxel that it is in. Positions in the lists have 16 bits, which is enough for 65,536 entries.
    constexpr s32 MaxPatches = 2000;
    if (!look.picture) return Scene::FailBelow(node, line, "neither it nor its surface has a picture");
    if (s64(surface.patches.size()) + s64(sheet.across) * sheet.along > MaxPatches)
        return line.Fail("the surface grows too large");
    surface.AddSheet(sheet, look);
    if (look.isSolid) scene.ShowClosely(*look.picture, sheet.unfolded(1, 1) - sheet.unfolded(0, 0));
    if (look.isSolid || look.isLiquid)
        AddGround(scene, node, sheet, look.isLiquid ? Scene::Ground::Water : Scene::Ground::Firm);
    if (look.isOpaque && !look.isLiquid && look.swell == 0) AddFlats(scene, node, sheet);
}

} // namespace

/// [picture NAME] [color #RRGGBB]: made of the patches, tracks, bands, fences and grips in the lines below it
void ReadSurface(Scene& scene, SourceLine& line, SceneNode& node) {
    SurfaceParts& parts = node.parts.emplace<SurfaceParts>();
    scene.ReadWords(line, node, [&] { return ReadLook(scene, line, parts.look); });
    scene.Later([&] {
        if (parts.writer.points.empty()) return line.Fail(node.name + " has no patch, track or fence");
        const auto isFirm = [&](const Scene::Ground& ground) {
            return ground.node == &node && ground.kind == Scene::Ground::Firm;
        };
        if (!parts.writer.clingEdges.empty() && std::ranges::none_of(scene.ground, isFirm))
            return line.Fail(node.name + " has a grip, but no patch behind it to climb onto");
        scene.Show("Surface_Z", parts.writer.GetHeader(node.name), parts.writer, node, "SurfaceDatas_Z",
                   ObjectDataWriter());
    });
}

/// Reads "corners" and four places: clockwise from the top left, as seen from the front.
void ReadPatch(Scene& scene, SourceLine& line, SceneNode& node) {
    Look look;
    SurfaceWriter* surface = ReadPart(scene, line, node, "corners", look, [] { return false; });
    const std::vector<Vec3f> p = line.Places();
    if (p.size() != 4) return line.Fail("a patch must have four corners");
    if (surface) AddSheet(scene, node, line, Sheet::Flat(p[0], p[1], p[2], p[3]), look);
}

/// width w [depth d] through places: a ramp or, with a depth, a trough. The places are along the middle of its ground.
void ReadTrack(Scene& scene, SourceLine& line, SceneNode& node) {
    f32 width = 0.5f, depth = 0;
    Look look;
    SurfaceWriter* surface = ReadPart(scene, line, node, "through", look, [&] {
        if (line.Take("width")) return width = line.Number("the width", 0.01f, Scene::MaxSize), true;
        if (line.Take("depth")) return depth = line.Number("the depth", 0.01f, Scene::MaxSize), true;
        return false;
    });
    const Course course(line, false);
    if (!surface || line.IsFailed()) return;

    const auto place = [&](f32 u, f32 v) {
        const f32 angle = HalfTurn * u, aside = depth > 0 ? -ExactCos(angle) : 2 * u - 1;
        return course.Beside(v, {aside * width / 2, depth * (1 - ExactSin(angle))});
    };
    const auto unfolded = [&](f32 u, f32 v) { return Vec2f(u * (width + depth), course.GetLength(v)); };
    const s32 across = Max(s32(width + 0.6f), depth > 0 ? 2 : 1);
    AddSheet(scene, node, line, {place, unfolded, across, course.GetNbPatches()}, look);
}

/// [fenced] across x y to x y ... through places: flat bands side by side, along a smooth line through the places.
/// - `across`: the points of the cross-section, from right to left. x is the distance to the left of the line, y the
///   height above it.
/// - `fenced`: an invisible wall stands along the right edge of the first band.
void ReadBands(Scene& scene, SourceLine& line, SceneNode& node) {
    std::vector<Vec2f> section;
    bool fenced = false;
    Look look;
    SurfaceWriter* surface = ReadPart(scene, line, node, "through", look, [&] {
        if (line.Take("fenced")) return fenced = true;
        if (!line.Take(section.empty() ? "across" : "to")) return false;
        const f32 aside = line.Number("how far to the left");
        section.emplace_back(aside, line.Number("how high"));
        return true;
    });
    const Course course(line, false);
    if (section.size() < 2) line.Fail("\"bands\" needs \"across x y to x y\"");
    if (!surface || line.IsFailed()) return;

    for (size_t i = 1; i < section.size(); ++i) {
        const Vec2f from = section[i - 1], span = section[i] - from;
        const f32 width = Length(span);
        if (width < 0.01f) return line.Fail("one of the \"bands\" has no width");
        const auto place = [&](f32 u, f32 v) { return course.Beside(v, from + span * u); };
        const auto unfolded = [&](f32 u, f32 v) { return Vec2f(u * width, course.GetLength(v)); };
        AddSheet(scene, node, line, {place, unfolded, 1, course.GetNbPatches()}, look);
    }
    const f32 parts = f32(course.legs.size());
    for (size_t i = 0; fenced && i < course.legs.size(); ++i) {
        BezierCurve_Z wall = course.legs[i];
        for (size_t k = 0; k < 4; ++k) wall.P[k] += course.GetSide(f32(i + k / 2) / parts) * section[0].x;
        surface->AddWall(wall);
    }
}

/// [straight] [height h] through places: a wall without an upper end. It is visible up to `height`. Without `height`,
/// it is invisible.
void ReadFence(Scene& scene, SourceLine& line, SceneNode& node) {
    bool straight = false;
    f32 height = 0;
    Look look;
    SurfaceWriter* surface = ReadPart(scene, line, node, "through", look, [&] {
        if (line.Take("height")) return height = line.Number("the height", 0.01f, Scene::MaxSize), true;
        return line.Take("straight") && (straight = true);
    });
    const Course course(line, straight);
    if (!surface || line.IsFailed()) return;

    for (const BezierCurve_Z& leg : course.legs) surface->AddWall(leg);
    if (height == 0) return;
    const auto place = [&](f32 u, f32 v) { return course.At(u) + VEC3F_UP * (height * (1 - v)); };
    const auto unfolded = [&](f32 u, f32 v) { return Vec2f(course.GetLength(u), height * v); };
    AddSheet(scene, node, line, {place, unfolded, course.GetNbPatches(), Max(s32(height + 0.6f), 1)}, look);
}

/// through places: an edge to hang from, from left to right for someone who faces it
void ReadGrip(Scene& scene, SourceLine& line, SceneNode& node) {
    Look look;
    SurfaceWriter* surface = ReadPart(scene, line, node, "through", look, [] { return false; });
    const Course course(line, false);
    for (size_t i = 0; surface && i < course.legs.size(); ++i) {
        const bool isFirst = i == 0, isLast = i + 1 == course.legs.size();
        surface->AddClingEdge(course.legs[i], (isFirst ? 0 : u32(ClingEdgeFlag::OpenStart)) |
                                                  (isLast ? 0 : u32(ClingEdgeFlag::OpenEnd)));
    }
}
