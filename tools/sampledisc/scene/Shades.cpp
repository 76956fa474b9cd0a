// Soft shades, without which everything seems to float. Two faces that look at each other darken each other along the
// line where they meet: a box and its floor, a wall and the ceiling. Figures, and what hangs over the ground, darken it
// by their outline.
//
// All that stays where it is shares a few meshes. What can be hidden has its shades in its own mesh, and what can leave
// has none.

#include "Exact_Z.h"
#include "KnownWords.h"
#include "Model.h"
#include "Scene.h"
#include "Shape.h"
#include "ThingRules.h"
#include <algorithm>

namespace {

constexpr f32 Above = 0.0015f;  ///< so far from their face they lie; a carpet lies higher on its floor
constexpr f32 Touching = 0.02f; ///< a gap that nobody sees
constexpr f32 Farthest = 0.5f;  ///< no shade reaches farther
constexpr f32 Steepest = 0.5f;  ///< ground's normal rises more than this

enum class Stay {
    Put,
    Hides, ///< and appears, always in the same place
    Leaves
};

/// A flat face, without dents. Places on it count along `across` and `ahead`.
struct Side {
    const SceneNode* node;
    Stay stay;
    bool darkens; ///< what it meets
    bool isPanel; ///< one of several may go on where it ends
    f32 breadth;  ///< of what it belongs to
    std::vector<Vec3f> corners;
    Vec3f normal, across, ahead, min, max;
    std::vector<Vec2f> outline{};

    Side(const SceneNode& newNode, Stay newStay, const std::vector<Vec3f>& newCorners)
        : node(&newNode), stay(newStay), corners(newCorners) {
        for (Vec3f& corner : corners) corner = node->record.WorldMatrix() * corner;
        min = max = corners[0];
        for (const Vec3f& corner : corners) min = Min(min, corner), max = Max(max, corner);
        ahead = corners.back() - corners[0];
        normal = ahead ^ (corners[1] - corners[0]);
        normal.Normalize(), ahead.Normalize();
        across = normal ^ ahead;
        for (const Vec3f& corner : corners) outline.push_back(On(corner));
    }
    Vec2f On(const Vec3f& place) const { return {(place - corners[0]) * across, (place - corners[0]) * ahead}; }
    Vec3f At(const Vec2f& place) const { return corners[0] + across * place.x + ahead * place.y; }
    f32 HeightOf(const Vec3f& place) const { return (place - corners[0]) * normal; }
    /// Straight above or below the place.
    Vec3f Below(const Vec3f& place) const { return place - VEC3F_UP * (HeightOf(place) / normal.y); }
    bool IsGround() const { return normal.y > Steepest; }
    bool IsUpright() const { return Abs(normal.y) <= Steepest; }
};

/// A corner of a shade.
struct Spot {
    Vec2f place;
    f32 along;    ///< 0 where it is darkest, 1 where it ends
    f32 strength; ///< 0 to 1
};
using Piece = std::vector<Spot>;

f32 AreaOf(const Piece& piece) {
    f32 area = 0;
    for (size_t i = 0; i < piece.size(); ++i) area += Cross(piece[i].place, piece[(i + 1) % piece.size()].place) / 2;
    return area;
}

/// Leaves what lies within the outline, which has no dents.
void Clip(Piece& piece, const std::vector<Vec2f>& outline) {
    for (size_t i = 0; i < outline.size() && !piece.empty(); ++i) {
        const Vec2f from = outline[i], way = outline[(i + 1) % outline.size()] - from;
        const auto inside = [&](const Spot& spot) { return Cross(way, spot.place - from); };
        Piece left;
        for (size_t k = 0; k < piece.size(); ++k) {
            const Spot &a = piece[k], &b = piece[(k + 1) % piece.size()];
            const f32 atA = inside(a), atB = inside(b);
            if (atA >= 0) left.push_back(a);
            if ((atA >= 0) == (atB >= 0)) continue;
            const f32 part = atA / (atA - atB);
            left.push_back({a.place + (b.place - a.place) * part, std::lerp(a.along, b.along, part),
                            std::lerp(a.strength, b.strength, part)});
        }
        piece = left;
    }
}

/// The corners of the smallest outline without dents around the places, counterclockwise.
std::vector<Vec2f> Surround(std::vector<Vec2f> places) {
    std::ranges::sort(places, [](const Vec2f& a, const Vec2f& b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    constexpr f32 Straight = 1e-7f;
    std::vector<Vec2f> hull;
    for (s32 pass = 0; pass < 2; ++pass) {
        const size_t first = hull.size();
        for (const Vec2f& place : places) {
            while (hull.size() >= first + 2 &&
                   Cross(hull.back() - hull[hull.size() - 2], place - hull[hull.size() - 2]) <= Straight)
                hull.pop_back();
            hull.push_back(place);
        }
        if (!hull.empty()) hull.pop_back();
        std::ranges::reverse(places);
    }
    return hull;
}

/// From the darkest on the left to nothing on the right. What is less dark begins farther to the right, so that the
/// smaller pictures made of this one, for what is far away, mix no strengths.
struct ShadePicture {
    static constexpr u32 Width = 64, Height = 4;
    static constexpr f32 Darkest = 0.85f, Steepness = 1.55f;

    static BitmapWriter Paint() {
        BitmapWriter bitmap(Width, Height, BitmapWriter::Blended);
        for (u32 x = 0; x < Width; ++x) {
            const f32 dark = Darkest * std::pow(1 - f32(x) / (Width - 1), Steepness);
            for (u32 y = 0; y < Height; ++y) bitmap.SetPixel(x, y, {8, 4, 8, u8(255 * dark + 0.5f)});
        }
        return bitmap;
    }
    static void PaintOn(Picture& picture) {
        picture.bitmap = Paint(), picture.glow = 1;
        picture.renderFlags = RenderFlag::BeforeOthers | RenderFlag::ClampU | RenderFlag::ClampV;
    }
    static f32 Find(f32 along, f32 strength) {
        const f32 part = 1 - (1 - along) * std::pow(strength, 1 / Steepness);
        return (part * (Width - 1) + 0.5f) / Width;
    }
};

/// Picks up every shade and gives it to the mesh that is to show it.
class Shades {
public:
    using NewNode = std::function<SceneNode&(SceneNode& top, const Vec3f& middle)>;
    Shades(const Picture& newPicture, NewNode newMesh) : picture(newPicture), addMesh(std::move(newMesh)) {}

    void Lay(const Side& onto, Piece piece, const SceneNode& owner, Stay stay) {
        constexpr f32 Nothing = 1e-6f;
        if (AreaOf(piece) < 0) std::ranges::reverse(piece);
        Clip(piece, onto.outline);
        if (piece.size() < 3 || AreaOf(piece) < Nothing) return;
        Vec2f min = piece[0].place, max = min;
        for (const Spot& spot : piece) min = Min(min, spot.place), max = Max(max, spot.place);
        const SceneNode& shown = stay == Stay::Hides ? owner : MeshFor(owner, onto.At((min + max) * 0.5f));
        Mat4x4 fromWorld;
        Inverse2(shown.record.WorldMatrix(), fromWorld);
        Vec3f normal = fromWorld.MulWithoutTrans(onto.normal);
        normal.Normalize();
        std::vector<Shape::Corner> corners;
        for (const Spot& spot : piece)
            corners.push_back({fromWorld * (onto.At(spot.place) + onto.normal * Above),
                               {ShadePicture::Find(spot.along, spot.strength), 0.5f}});
        shown.shape->AddPiece(corners, normal, picture);
        isUsed = true;
    }
    bool IsUsed() const { return isUsed; }

private:
    /// They are cut up, since the places of a mesh are numbers of 16 bits.
    SceneNode& MeshFor(const SceneNode& owner, const Vec3f& place) {
        constexpr f32 Cell = 16;
        constexpr size_t MostVertices = 60000;
        SceneNode* top = owner.parent; // below the level's fog, if it has one
        while (top->parent && top->parent->parent) top = top->parent;
        const auto cellOf = [](f32 x) { return s32(std::floor(x / Cell + 0.5f)); };
        const std::array<s32, 3> cell = {cellOf(place.x), cellOf(place.y), cellOf(place.z)};
        SceneNode*& mesh = meshes[{top, cell}];
        if (!mesh || mesh->shape->GetMesh().vertices.size() > MostVertices)
            mesh = &addMesh(*top, Vec3f(f32(cell[0]), f32(cell[1]), f32(cell[2])) * Cell);
        return *mesh;
    }

    const Picture& picture;
    bool isUsed = false;
    NewNode addMesh;
    std::map<std::pair<SceneNode*, std::array<s32, 3>>, SceneNode*> meshes;
};

/// How far the face rises from one of its places, as nearly that way as it goes.
f32 GetRise(const Side& side, const Vec3f& from, const Vec3f& towards) {
    constexpr f32 Parallel = 1e-6f, Margin = 0.001f; // of an edge, which rounding may miss
    Vec3f up = towards - side.normal * (towards * side.normal);
    up.Normalize();
    const Vec2f start = side.On(from), way = side.On(side.corners[0] + up);
    f32 rise = 0;
    for (size_t i = 0; i < side.outline.size(); ++i) {
        const Vec2f a = side.outline[i], edge = side.outline[(i + 1) % side.outline.size()] - a;
        const f32 across = Cross(way, edge);
        if (Abs(across) < Parallel) continue;
        const f32 onEdge = Cross(a - start, way) / across;
        if (onEdge >= -Margin && onEdge <= 1 + Margin) rise = Max(rise, Cross(a - start, edge) / across);
    }
    return rise;
}

/// A face that may stand on another, and then darkens it along the line where they meet.
class Meeting {
public:
    Meeting(const Side& newOnto, const Side& newBy) : onto(newOnto), by(newBy), away(GetAway(newBy)) {}

    void Shade(const std::vector<Side>& sides, Shades& shades) {
        if (!FindFoot() || !FindReach()) return;
        if (by.isPanel)
            for (End& end : ends) JoinNext(end, sides);
        LayAlong(shades);
        for (s32 i = 0; i < 2; ++i)
            if (!ends[i].goesOn) LayAround(ends[i], ends[1 - i], shades);
    }

private:
    /// Of the line where they meet.
    struct End {
        Vec3f foot{};  ///< in the world
        Vec2f place{}; ///< on the darkened face, like the next
        Vec2f way{};   ///< along which the shade ends there
        f32 reach = 0, strength = 0;
        bool goesOn = false; ///< with the next panel

        Spot At(const Vec2f& towards, f32 along) const { return {place + towards * (along * reach), along, strength}; }
    };

    /// Which way a face that stands there looks.
    Vec2f GetAway(const Side& standing) const {
        Vec3f out = standing.normal - onto.normal * (onto.normal * standing.normal);
        out.Normalize();
        return onto.On(onto.corners[0] + out);
    }

    /// False when they don't meet, or lie nearly in one plane.
    bool FindFoot() {
        constexpr f32 MostAlike = 0.7f, MostOpposed = -0.9f; // cosines between them
        constexpr f32 Shortest = 0.008f, HighestCut = 0.001f;
        const f32 facing = onto.normal * by.normal;
        if (facing > MostAlike || facing < MostOpposed) return false;
        f32 low = 1e9f, high = -1e9f;
        for (const Vec3f& corner : by.corners) {
            const f32 height = onto.HeightOf(corner);
            low = Min(low, height), high = Max(high, height);
        }
        if (low > Touching || high < Touching) return false;

        // A face that ends just there has no line in the other's plane, but one right above.
        low = Max(low, 0.0f);
        const f32 level = low + Min((high - low) / 8, HighestCut);
        size_t nbEnds = 0;
        for (size_t i = 0; i < by.corners.size(); ++i) {
            const Vec3f &a = by.corners[i], &b = by.corners[(i + 1) % by.corners.size()];
            const f32 atA = onto.HeightOf(a) - level, atB = onto.HeightOf(b) - level;
            if ((atA >= 0) == (atB >= 0)) continue;
            if (nbEnds == 2) return false;
            ends[nbEnds++].foot = a + (b - a) * (atA / (atA - atB));
        }
        return nbEnds == 2 && (ends[1].foot - ends[0].foot).GetNorm() >= Shortest;
    }

    /// The higher it rises, the farther it darkens. False when there is no room.
    bool FindReach() {
        constexpr f32 LeastRoom = 0.004f, LeastReach = 0.002f;
        constexpr f32 PerHeight = 1.1f, PerBreadth = 1.1f; // so far it reaches
        constexpr f32 PartOfWall = 0.7f;                   // and no farther up that
        constexpr f32 Full = 0.02f;                        // what is lower darkens less
        constexpr f32 OnWall = 0.45f, ByPanel = 0.75f;     // strengths
        f32 room = 0;
        for (End& end : ends) end.place = onto.On(end.foot), end.way = away;
        for (const Vec2f& corner : onto.outline) room = Max(room, Dot(corner - ends[0].place, away));
        if (room < LeastRoom) return false;

        const f32 most = Min(Min(by.breadth * PerBreadth, Farthest), room * (onto.IsGround() ? 1 : PartOfWall));
        const f32 strength = !onto.IsGround() ? OnWall : by.isPanel ? ByPanel : 1;
        const Vec3f inwards = (ends[1].foot - ends[0].foot) * 0.01f; // at the very end it may have no height
        for (End& end : ends) {
            const Vec3f from = end.foot + (&end == ends ? inwards : -inwards);
            f32 rise = GetRise(by, from, onto.normal);
            // What stands upright on a slope has no height along that one's normal at its lower corner.
            if (onto.IsGround() && by.IsUpright()) rise = Max(rise, GetRise(by, from, VEC3F_UP));
            end.reach = Clamp(rise * PerHeight, LeastReach, Max(most, LeastReach));
            end.strength = strength * Min(rise / Full, 1.0f);
        }
        return true;
    }

    /// Where another panel begins, both shades end along the middle between their ways.
    void JoinNext(End& end, const std::vector<Side>& sides) const {
        constexpr f32 LeastAlike = 0.9f;
        const auto isNext = [&](const Side& other) {
            const Vec3f inside = Min(end.foot - other.min, other.max - end.foot) + VEC3F_ONE * Touching;
            return &other != &by && other.isPanel && other.darkens && other.normal * by.normal > LeastAlike &&
                   Min(Min(inside.x, inside.y), inside.z) > 0;
        };
        const auto next = std::ranges::find_if(sides, isNext);
        if (next == sides.end()) return;
        end.goesOn = true;
        const Vec2f middle = away + GetAway(*next);
        end.way = middle * (1 / Dot(middle, away));
    }

    void Lay(const Piece& piece, Shades& shades) const {
        const bool hides = by.stay == Stay::Hides || onto.stay == Stay::Hides;
        const SceneNode& owner = onto.stay == Stay::Hides ? *onto.node : *by.node;
        shades.Lay(onto, piece, owner, hides ? Stay::Hides : Stay::Put);
    }

    void LayAlong(Shades& shades) const {
        constexpr f32 Same = 0.001f;
        const auto& [a, b] = ends;
        const Spot nearA = a.At(a.way, 0), nearB = b.At(b.way, 0), farA = a.At(a.way, 1), farB = b.At(b.way, 1);
        if (Abs(a.reach - b.reach) < Same) return Lay({nearA, nearB, farB, farA}, shades);
        Lay({nearA, nearB, farB}, shades);
        Lay({nearA, farB, farA}, shades);
    }

    /// Round the corner of a box it goes half of the way, and the next side of the box the other half. Elsewhere it
    /// fades on its way round.
    void LayAround(const End& end, const End& other, Shades& shades) const {
        Vec2f aside = end.place - other.place;
        aside *= 1 / Length(aside);
        const bool isShared = onto.IsGround() && !by.isPanel;
        const s32 nbSteps = isShared ? 1 : 4;
        const f32 turn = Pi / (isShared ? 4 : 2) / f32(nbSteps);
        for (s32 step = 0; step < nbSteps; ++step) {
            const auto turned = [&](s32 to) {
                return end.At(away * ExactCos(turn * f32(to)) + aside * ExactSin(turn * f32(to)), 1);
            };
            Spot middle = end.At(away, 0);
            if (!isShared) middle.strength *= 1 - (f32(step) + 0.5f) / f32(nbSteps);
            Lay({middle, turned(step), turned(step + 1)}, shades);
        }
    }

    const Side &onto, &by;
    const Vec2f away; ///< from the line, on the darkened face
    End ends[2];
};

/// Darkens the ground within an outline, and around it as far as `reach`.
void ShadeBelow(const Side& onto, const std::vector<Vec2f>& outline, f32 reach, f32 strength, const SceneNode& owner,
                Shades& shades) {
    Piece middle;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec2f &a = outline[i], &b = outline[(i + 1) % outline.size()], &c = outline[(i + 2) % outline.size()];
        const auto outwards = [](const Vec2f& from, const Vec2f& to) {
            const Vec2f way = to - from;
            return Vec2f(way.y, -way.x) * (1 / Length(way));
        };
        const Vec2f out = outwards(a, b) * reach, next = outwards(b, c) * reach;
        middle.push_back({a, 0, strength});
        shades.Lay(onto, {{a, 0, strength}, {b, 0, strength}, {b + out, 1, strength}, {a + out, 1, strength}}, owner,
                   Stay::Put);
        Vec2f between = out + next;
        between *= reach / Max(Length(between), 1e-6f);
        shades.Lay(onto, {{b, 0, strength}, {b + out, 1, strength}, {b + between, 1, strength}}, owner, Stay::Put);
        shades.Lay(onto, {{b, 0, strength}, {b + between, 1, strength}, {b + next, 1, strength}}, owner, Stay::Put);
    }
    shades.Lay(onto, middle, owner, Stay::Put);
}

bool Covers(const Side& ground, const Vec3f& place) {
    const Vec2f spot = ground.On(ground.Below(place));
    for (size_t i = 0; i < ground.outline.size(); ++i) {
        const Vec2f& from = ground.outline[i];
        if (Cross(ground.outline[(i + 1) % ground.outline.size()] - from, spot - from) < 0) return false;
    }
    return true;
}

/// A model, or a box that hangs over the ground.
class Body {
public:
    /// `newPlaces`: in the world. `newIsFilmed`: a cutscene may lift it, and show the ground below.
    Body(const SceneNode& newNode, std::vector<Vec3f> newPlaces, bool newIsBox, bool newIsFilmed)
        : node(newNode), places(std::move(newPlaces)), isBox(newIsBox), isFilmed(newIsFilmed) {
        min = max = places[0];
        for (const Vec3f& place : places) min = Min(min, place), max = Max(max, place);
        foot = {(min.x + max.x) / 2, min.y, (min.z + max.z) / 2};
    }

    void Shade(const std::vector<const Side*>& grounds, Shades& shades) {
        const Side* below = FindGround(grounds);
        if (!below) return;
        const f32 level = below->Below(foot).y;
        gap = foot.y - level;
        if (Stands() && isBox && !isFilmed) return; // its sides have done it
        for (const Side* ground : grounds)
            if (IsNear(*ground, Farthest) && Abs(ground->Below(foot).y - level) <= Touching) Darken(*ground, shades);
    }

private:
    bool Stands() const { return gap < Touching; }
    bool IsNear(const Side& ground, f32 reach) const {
        return ground.min.x <= max.x + reach && ground.max.x >= min.x - reach && ground.min.z <= max.z + reach &&
               ground.max.z >= min.z - reach;
    }

    const Side* FindGround(const std::vector<const Side*>& grounds) const {
        const Side* below = nullptr;
        f32 nearest = 1e9f;
        for (const Side* ground : grounds) {
            if (ground->node == &node || !IsNear(*ground, 0)) continue;
            const f32 height = foot.y - ground->Below(foot).y;
            if (height >= -Touching && height < nearest && Covers(*ground, foot)) below = ground, nearest = height;
        }
        return below;
    }

    void Darken(const Side& ground, Shades& shades) const {
        constexpr f32 Foot = 0.03f, PartOfFoot = 1 / 3.0f; // what stands darkens the ground with so much of its height
        constexpr f32 WhereItStands = 0.9f, Faintest = 0.08f; // strengths
        constexpr f32 PerSize = 0.8f;                         // so far it reaches
        const Vec3f size = max - min;
        const f32 highest = Stands() ? Min(Foot, size.y * PartOfFoot) : 1e9f;
        std::vector<Vec2f> spots;
        for (const Vec3f& place : places)
            if (place.y - ground.Below(place).y < highest) spots.push_back(ground.On(ground.Below(place)));
        const std::vector<Vec2f> outline = Surround(spots);
        if (outline.size() < 3) return;
        if (Stands()) {
            const f32 breadth = std::sqrt(size.x * size.z);
            const f32 reach = isBox ? 0 : Min(Min(breadth, size.y) * PerSize, Farthest);
            return ShadeBelow(ground, outline, reach, WhereItStands, node, shades);
        }
        // The higher and the narrower, the less.
        f32 area = 0;
        for (size_t i = 0; i < outline.size(); ++i) area += Cross(outline[i], outline[(i + 1) % outline.size()]) / 2;
        const f32 width = area / Max(size.x, size.z);
        const f32 strength = width * width / (width * width + 2 * gap * gap);
        if (strength >= Faintest) ShadeBelow(ground, outline, Min(gap, Farthest), strength, node, shades);
    }

    const SceneNode& node;
    std::vector<Vec3f> places;
    bool isBox, isFilmed;
    Vec3f min, max, foot;
    f32 gap = 0; ///< between it and the ground
};

/// Knows who stays where it is.
class Stays {
public:
    void Learn(const std::vector<SourceLine>& lines) {
        for (const SourceLine& line : lines) {
            const std::vector<std::string>& words = line.GetWords();
            for (size_t i = 1; i < words.size(); ++i) {
                const bool isLink = i > 1 && words[i - 2] == "link";
                if (isLink || words[i - 1] == "hides" || words[i - 1] == "shows") named.insert(ToUpper(words[i]));
            }
        }
    }

    Stay Of(const SceneNode& node) const {
        constexpr const char* Staying[] = {"IT_Switch",   "IT_Bumper",   "AnimatedAgent_Z",
                                           "SkinAgent_Z", "GangAgent_G", "RepulseAnimatedAgent_G"};
        const bool isDriven = !node.model.empty() && node.reader != node.model;
        const bool isOfGame = node.name.starts_with("IT_"); // which shows and hides it
        if (isOfGame || (isDriven && !std::ranges::count(Staying, node.reader))) return Stay::Leaves;
        Stay stay = Stay::Put;
        for (const SceneNode* above = &node; above->parent; above = above->parent) {
            const bool isRuled = HasKeyword(above->text, "CONDITION_OBJECT");
            if (above->unshaded || above->moves || (isRuled && above->text.find("TELEP_") != std::string::npos))
                return Stay::Leaves;
            const bool waits = above != &node && (!above->model.empty() || KnownWords::IsVolumeClass(above->reader));
            if (isRuled || waits || named.contains(ToUpper(above->name))) stay = Stay::Hides;
        }
        return stay == Stay::Hides && !node.shape ? Stay::Leaves : stay;
    }

private:
    std::set<std::string> named; ///< whom somebody else shows or hides
};

/// All that is flat in a level.
class Sides {
public:
    void Add(const SceneNode& node, Stay stay, bool darkens) {
        const bool isPanel = node.reader == "floor" || node.reader == "wall";
        const MeshWriter& mesh = node.shape->GetMesh();
        Vec3f min = mesh.vertices[0], max = min;
        for (const Vec3f& place : mesh.vertices) min = Min(min, place), max = Max(max, place);
        const Vec3f size = max - min;
        for (const Shape::Face& face : node.shape->GetFaces()) {
            if (!face.picture->IsOpaque()) continue;
            Side& side = all.emplace_back(node, stay, face.corners);
            side.isPanel = isPanel;
            side.darkens = darkens && (!isPanel || !mesh.triangles.empty());
            side.breadth = isPanel ? Max(size.x, size.z) : std::sqrt(size.x * size.z);
        }
    }
    void Add(const Scene::Flat& flat, bool darkens) {
        Side& side = all.emplace_back(*flat.node, Stay::Put, flat.corners);
        side.isPanel = true, side.darkens = darkens;
        side.breadth = (side.max - side.min).GetNorm();
    }

    /// Once all are there.
    void Sort() {
        std::ranges::sort(all, {}, [](const Side& side) { return side.min.x; });
        for (const Side& side : all) {
            (side.max.x - side.min.x > Wide ? wide : narrow).push_back(&side);
            if (side.IsGround()) grounds.push_back(&side);
        }
        // Moss on a floor darkens no wall that the floor has darkened.
        constexpr f32 Carpet = 0.0005f; // the thinnest
        for (Side& side : all) {
            const Vec3f middle = (side.min + side.max) * 0.5f;
            const auto carriesIt = [&](const Side* ground) {
                const f32 height = ground->HeightOf(middle);
                return ground->darkens && height > Carpet && height < Touching && Covers(*ground, middle);
            };
            if (side.isPanel && side.IsGround() && std::ranges::any_of(grounds, carriesIt)) side.darkens = false;
        }
    }

    void ShadeWhereTheyMeet(Shades& shades) const {
        for (const Side& by : all) {
            if (!by.darkens) continue;
            const auto shade = [&](const Side& onto) {
                const Vec3f apart = Max(onto.min - by.max, by.min - onto.max);
                const bool bothHide = onto.stay == Stay::Hides && by.stay == Stay::Hides && onto.node != by.node;
                if (Max(Max(apart.x, apart.y), apart.z) <= Touching && !bothHide && &onto != &by)
                    Meeting(onto, by).Shade(all, shades);
            };
            for (const Side* onto : wide) shade(*onto);
            const auto left = [](const Side* side) { return side->min.x; };
            auto onto = std::ranges::lower_bound(narrow, by.min.x - Wide - Touching, {}, left);
            for (; onto != narrow.end() && left(*onto) <= by.max.x + Touching; ++onto) shade(**onto);
        }
    }

    const std::vector<const Side*>& GetGrounds() const { return grounds; }

private:
    static constexpr f32 Wide = 1.5f; ///< the few that are wider are looked at each time

    std::vector<Side> all;
    std::vector<const Side*> wide, narrow, grounds;
};

/// Of what is seen of each model, which many things share.
class ModelPlaces {
public:
    explicit ModelPlaces(const Models& newModels) : models(newModels) {}
    const std::vector<Vec3f>& Get(const std::string& name) {
        std::vector<Vec3f>& places = known[name];
        if (!places.empty()) return places;
        for (const Model::Part& part : models.at(name).parts)
            for (const Model::Shape& shape : part.shapes)
                if (!part.hidden) std::ranges::copy(shape.make(1).positions, std::back_inserter(places));
        return places;
    }

private:
    const Models& models;
    std::map<std::string, std::vector<Vec3f>> known;
};

/// `middle`: in the world.
void PlaceMesh(SceneNode& mesh, const SceneNode& top, const Vec3f& middle) {
    mesh.record.PlaceUnder(top.record);
    Mat4x4 fromWorld;
    Inverse2(top.record.WorldMatrix(), fromWorld);
    mesh.record.translation = fromWorld * middle;
    mesh.record.flags |= NodeFlag::NoCollisionGrid;
    mesh.shape = std::make_shared<Shape>();
}

} // namespace

void Scene::AddShades(const Scene* whole) {
    std::vector<const Scene*> scenes = {this};
    if (whole) scenes.insert(scenes.begin(), whole);
    Stays stays;
    for (const Scene* scene : scenes)
        std::ranges::for_each(scene->sources, [&](const auto& lines) { stays.Learn(lines); });

    Sides sides;
    for (const Scene* scene : scenes) {
        for (const SceneNode& node : scene->nodes) {
            const Stay stay = stays.Of(node);
            const bool isShaded = scene == this ? stay != Stay::Leaves : stay == Stay::Put;
            if (node.line && node.shape && isShaded) sides.Add(node, stay, scene == this);
        }
        for (const Flat& flat : scene->flats)
            if (stays.Of(*flat.node) == Stay::Put) sides.Add(flat, scene == this);
    }
    sides.Sort();

    std::vector<Body> bodies;
    ModelPlaces modelPlaces(models);
    for (const SceneNode& node : nodes) {
        const bool isBox = node.shape && node.reader != "floor" && node.reader != "wall";
        if (!node.line || stays.Of(node) != Stay::Put || (!isBox && node.model.empty())) continue;
        std::vector<Vec3f> places = isBox ? node.shape->GetMesh().vertices : modelPlaces.Get(node.model);
        for (Vec3f& place : places) place = node.record.WorldMatrix() * place;
        const bool isFilmed = disc.filmed.contains({level, ToUpper(node.name)});
        if (!places.empty()) bodies.emplace_back(node, std::move(places), isBox, isFilmed);
    }

    constexpr const char* Name = "GROUND SHADES"; // no scene has a name of two words
    Picture& picture = variants[Name];
    picture.name = Name;
    ShadePicture::PaintOn(picture);
    s32 nbMeshes = 0;
    Shades shades(picture, [&](SceneNode& top, const Vec3f& middle) -> SceneNode& {
        SceneNode& mesh = AddNode({.name = Name + std::string("#") + std::to_string(++nbMeshes), .parent = &top});
        PlaceMesh(mesh, top, middle);
        Later([this, &mesh] { Show(*mesh.shape, mesh); });
        return mesh;
    });
    sides.ShadeWhereTheyMeet(shades);
    for (Body& body : bodies) body.Shade(sides.GetGrounds(), shades);
    if (shades.IsUsed()) picture.AddTo(disc, archive, level);
}
