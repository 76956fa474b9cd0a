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
    bool IsGround() const { return normal.y > 0.5f; }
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
    std::vector<Vec2f> hull;
    for (s32 pass = 0; pass < 2; ++pass) {
        const size_t first = hull.size();
        for (const Vec2f& place : places) {
            while (hull.size() >= first + 2 &&
                   Cross(hull.back() - hull[hull.size() - 2], place - hull[hull.size() - 2]) <= 1e-7f)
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

/// How far the face rises from one of its places, away from the other face.
f32 GetRise(const Side& side, const Vec3f& from, const Vec3f& away) {
    const Vec2f start = side.On(from), way = side.On(side.corners[0] + away);
    f32 rise = 0;
    for (size_t i = 0; i < side.outline.size(); ++i) {
        const Vec2f a = side.outline[i], edge = side.outline[(i + 1) % side.outline.size()] - a;
        const f32 across = Cross(way, edge);
        if (Abs(across) < 1e-6f) continue;
        const f32 onEdge = Cross(a - start, way) / across;
        if (onEdge >= -0.001f && onEdge <= 1.001f) rise = Max(rise, Cross(a - start, edge) / across);
    }
    return rise;
}

/// Darkens `onto` where `by` stands on it.
void ShadeWhereTheyMeet(const Side& onto, const Side& by, const std::vector<Side>& sides, Shades& shades) {
    const f32 facing = onto.normal * by.normal;
    if (facing > 0.7f || facing < -0.9f) return;
    f32 low = 1e9f, high = -1e9f;
    for (const Vec3f& corner : by.corners) {
        const f32 height = onto.HeightOf(corner);
        low = Min(low, height), high = Max(high, height);
    }
    if (low > Touching || high < Touching) return;

    // The line along which it stands there
    const f32 level = Max(low, 0.0f) + Min((high - Max(low, 0.0f)) / 8, 0.001f);
    std::vector<Vec3f> foot;
    for (size_t i = 0; i < by.corners.size(); ++i) {
        const Vec3f &a = by.corners[i], &b = by.corners[(i + 1) % by.corners.size()];
        const f32 atA = onto.HeightOf(a) - level, atB = onto.HeightOf(b) - level;
        if ((atA >= 0) != (atB >= 0)) foot.push_back(a + (b - a) * (atA / (atA - atB)));
    }
    if (foot.size() != 2 || (foot[1] - foot[0]).GetNorm() < 0.008f) return;

    Vec3f up = onto.normal - by.normal * facing, out = by.normal - onto.normal * facing;
    up.Normalize(), out.Normalize();
    const Vec2f ends[2] = {onto.On(foot[0]), onto.On(foot[1])}, away = onto.On(onto.corners[0] + out);
    f32 room = 0;
    for (const Vec2f& corner : onto.outline) room = Max(room, Dot(corner - ends[0], away));
    if (room < 0.004f) return;

    const f32 strength = !onto.IsGround() ? 0.45f : by.isPanel ? 0.75f : 1;
    const f32 most = Min(Min(by.breadth * 1.1f, Farthest), room * (onto.IsGround() ? 1.0f : 0.7f));
    const Vec3f inwards = (foot[1] - foot[0]) * 0.01f;
    f32 reach[2], strengths[2];
    for (size_t i = 0; i < 2; ++i) {
        const f32 rise = GetRise(by, foot[i] + (i == 0 ? inwards : -inwards), up);
        reach[i] = Clamp(rise * 1.1f, 0.002f, Max(most, 0.002f));
        strengths[i] = strength * Min(rise / 0.02f, 1.0f);
    }
    const auto at = [&](size_t end, const Vec2f& way, f32 along) {
        return Spot{ends[end] + way * (along * reach[end]), along, strengths[end]};
    };
    const SceneNode& owner = onto.stay == Stay::Hides ? *onto.node : *by.node;
    const Stay stay = by.stay == Stay::Hides || onto.stay == Stay::Hides ? Stay::Hides : Stay::Put;
    const auto lay = [&](const Piece& piece) { shades.Lay(onto, piece, owner, stay); };
    if (Abs(reach[0] - reach[1]) < 0.001f) {
        lay({at(0, away, 0), at(1, away, 0), at(1, away, 1), at(0, away, 1)});
    } else {
        lay({at(0, away, 0), at(1, away, 0), at(1, away, 1)});
        lay({at(0, away, 0), at(1, away, 1), at(0, away, 1)});
    }

    for (size_t end = 0; end < 2; ++end) {
        const auto goesOn = [&](const Side& other) {
            const Vec3f &place = foot[end], margin = VEC3F_ONE * Touching;
            const Vec3f inside = Min(place - other.min, other.max - place) + margin;
            return &other != &by && other.isPanel && other.darkens && other.normal * by.normal > 0.9f &&
                   Min(Min(inside.x, inside.y), inside.z) > 0;
        };
        if (by.isPanel && std::ranges::any_of(sides, goesOn)) continue;
        Vec2f aside = ends[end] - ends[1 - end];
        aside *= 1 / Length(aside);
        // Round the corner of a box it goes half of the way, and the next side of the box the other half. Elsewhere it
        // fades on its way round.
        const bool isShared = onto.IsGround() && !by.isPanel;
        const s32 nbSteps = isShared ? 1 : 4;
        const f32 turn = Pi / (isShared ? 4 : 2) / f32(nbSteps);
        for (s32 step = 0; step < nbSteps; ++step) {
            const auto turned = [&](s32 to) {
                return at(end, away * ExactCos(turn * f32(to)) + aside * ExactSin(turn * f32(to)), 1);
            };
            Spot middle = at(end, away, 0);
            if (!isShared) middle.strength *= 1 - (f32(step) + 0.5f) / f32(nbSteps);
            lay({middle, turned(step), turned(step + 1)});
        }
    }
}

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

/// A model, or a box that hangs over the ground.
struct Body {
    const SceneNode* node;
    std::vector<Vec3f> places; ///< in the world
    bool isBox;
    bool isFilmed; ///< a cutscene may lift it, and show the ground below
};

bool Covers(const Side& ground, const Vec3f& place) {
    const Vec2f spot = ground.On(ground.Below(place));
    for (size_t i = 0; i < ground.outline.size(); ++i) {
        const Vec2f& from = ground.outline[i];
        if (Cross(ground.outline[(i + 1) % ground.outline.size()] - from, spot - from) < 0) return false;
    }
    return true;
}

void ShadeGround(const Body& body, const std::vector<const Side*>& grounds, Shades& shades) {
    Vec3f min = body.places[0], max = min;
    for (const Vec3f& place : body.places) min = Min(min, place), max = Max(max, place);
    const Vec3f foot = {(min.x + max.x) / 2, min.y, (min.z + max.z) / 2};
    const Side* below = nullptr;
    f32 gap = 1e9f;
    for (const Side* ground : grounds) {
        if (ground->min.x > foot.x || ground->max.x < foot.x || ground->min.z > foot.z || ground->max.z < foot.z)
            continue;
        const f32 height = foot.y - ground->Below(foot).y;
        if (ground->node == body.node || height < -Touching || height >= gap || !Covers(*ground, foot)) continue;
        below = ground, gap = height;
    }
    const bool stands = gap < Touching;
    if (!below || (stands && body.isBox && !body.isFilmed)) return;

    // What hangs darkens less the higher it is, and what stands does where it touches the ground.
    const f32 lowest = stands ? Min(0.03f, (max.y - min.y) / 3) : 1e9f;
    for (const Side* ground : grounds) {
        if (ground->min.x > max.x + Farthest || ground->max.x < min.x - Farthest || ground->min.z > max.z + Farthest ||
            ground->max.z < min.z - Farthest || Abs(ground->Below(foot).y - below->Below(foot).y) > Touching)
            continue;
        std::vector<Vec2f> places;
        for (const Vec3f& place : body.places)
            if (place.y - ground->Below(place).y < lowest) places.push_back(ground->On(ground->Below(place)));
        const std::vector<Vec2f> outline = Surround(places);
        if (outline.size() < 3) continue;
        f32 area = 0;
        for (size_t i = 0; i < outline.size(); ++i) area += Cross(outline[i], outline[(i + 1) % outline.size()]) / 2;
        const f32 breadth = std::sqrt((max.x - min.x) * (max.z - min.z));
        const f32 narrow = area / Max(max.x - min.x, max.z - min.z);
        const f32 strength = stands ? 0.9f : narrow * narrow / (narrow * narrow + 2 * gap * gap);
        if (strength < 0.08f) continue;
        const f32 reach = stands && body.isBox ? 0
                          : stands             ? Min(Min(breadth, max.y - min.y) * 0.8f, Farthest)
                                               : Min(gap, Farthest);
        ShadeBelow(*ground, outline, reach, strength, *body.node, shades);
    }
}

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
        for (Side& side : all) {
            const Vec3f middle = (side.min + side.max) * 0.5f;
            const auto carriesIt = [&](const Side* ground) {
                const f32 height = ground->HeightOf(middle);
                return ground->darkens && height > 0.0005f && height < Touching && Covers(*ground, middle);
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
                    ::ShadeWhereTheyMeet(onto, by, all, shades);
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

} // namespace

void Scene::AddShades(const Scene* whole) {
    Stays stays;
    Sides sides;
    std::vector<Body> bodies;
    std::map<std::string, std::vector<Vec3f>> placesOfModels;
    for (const Scene* scene : {whole, static_cast<const Scene*>(this)})
        if (scene) std::ranges::for_each(scene->sources, [&](const auto& lines) { stays.Learn(lines); });
    for (const Scene* scene : {whole, static_cast<const Scene*>(this)}) {
        if (!scene) continue;
        const bool isOwn = scene == this;
        for (const SceneNode& node : scene->nodes) {
            const Stay stay = stays.Of(node);
            if (!node.line || stay == Stay::Leaves) continue;
            if (node.shape && (isOwn || stay == Stay::Put)) sides.Add(node, stay, isOwn);
            const bool isBox = node.shape && node.reader != "floor" && node.reader != "wall";
            if (!isOwn || stay != Stay::Put || (!isBox && node.model.empty())) continue;
            Body& body = bodies.emplace_back(Body{&node, {}, isBox, disc.filmed.contains({level, ToUpper(node.name)})});
            if (isBox) {
                body.places = node.shape->GetMesh().vertices;
            } else {
                std::vector<Vec3f>& places = placesOfModels[node.model];
                if (places.empty())
                    for (const Model::Part& part : models.at(node.model).parts)
                        for (const Model::Shape& shape : part.shapes)
                            if (!part.hidden) std::ranges::copy(shape.make(1).positions, std::back_inserter(places));
                body.places = places;
            }
            const Mat4x4 world = node.record.WorldMatrix();
            for (Vec3f& place : body.places) place = world * place;
            if (body.places.empty()) bodies.pop_back();
        }
        for (const Flat& flat : scene->flats)
            if (stays.Of(*flat.node) == Stay::Put) sides.Add(flat, isOwn);
    }
    sides.Sort();

    constexpr const char* Name = "GROUND SHADES"; // no scene has a name of two words
    Picture& picture = variants[Name];
    picture.name = Name, picture.bitmap = ShadePicture::Paint(), picture.glow = 1;
    picture.renderFlags = RenderFlag::BeforeOthers | RenderFlag::ClampU | RenderFlag::ClampV;
    s32 nbMeshes = 0;
    Shades shades(picture, [&](SceneNode& top, const Vec3f& middle) -> SceneNode& {
        SceneNode& mesh =
            nodes.emplace_back(SceneNode{.name = Name + std::string("#") + std::to_string(++nbMeshes), .parent = &top});
        mesh.record.PlaceUnder(top.record);
        Mat4x4 fromWorld;
        Inverse2(top.record.WorldMatrix(), fromWorld);
        mesh.record.translation = fromWorld * middle;
        mesh.record.flags |= NodeFlag::NoCollisionGrid;
        mesh.shape = std::make_shared<Shape>();
        Later([this, &mesh] { Show(*mesh.shape, mesh); });
        return mesh;
    });
    sides.ShadeWhereTheyMeet(shades);
    for (const Body& body : bodies) ShadeGround(body, sides.GetGrounds(), shades);
    if (shades.IsUsed()) picture.AddTo(disc, archive, level);
}
