// Soft shadows, without which things seem to float. Where two faces meet, such as a wall and the floor, they darken
// each other. Models, and boxes that hang above the ground, cast a soft shadow in the shape of their outline.

#include "Body.h"
#include "KnownWords.h"
#include "Meeting.h"
#include "Model.h"
#include "Shape.h"
#include "ThingRules.h"
#include <algorithm>

namespace {

Stay GetStay(const Scene& scene, const SceneNode& node) {
    const bool isDriven = !node.model.empty() && node.kind != node.model;
    const bool isOfGame = node.name.starts_with("IT_"); // the game shows and hides these
    if (isOfGame || (isDriven && !StandsStill(node.kind))) return Stay::Leaves;
    Stay stay = Stay::Put;
    for (const SceneNode* above = &node; above->parent; above = above->parent) {
        const bool isRuled = HasKeyword(above->text, "CONDITION_OBJECT");
        if (above->unshaded || above->moves || (isRuled && above->text.find("TELEP_") != std::string::npos))
            return Stay::Leaves;
        const bool waits = above != &node && (!above->model.empty() || KnownWords::IsVolumeClass(above->kind));
        if (isRuled || waits || scene.ComesAndGoes(*above)) stay = Stay::Hides;
    }
    return stay == Stay::Hides && !node.shape ? Stay::Leaves : stay;
}

/// The flat faces of a level.
class Sides {
public:
    void Add(const SceneNode& node, Stay stay, bool darkens) {
        const bool isPanel = node.kind == "floor" || node.kind == "wall";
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

    /// Call this when all faces have been added.
    void Sort() {
        std::ranges::sort(all, {}, [](const Side& side) { return side.min.x; });
        for (const Side& side : all) {
            (side.max.x - side.min.x > Wide ? wide : narrow).push_back(&side);
            if (side.IsGround()) grounds.push_back(&side);
        }
        // Find the carpets: thin things on a floor, such as moss. They don't darken the walls, because the floor does.
        constexpr f32 Carpet = 0.0005f; // units above the floor; anything lower is the floor itself
        for (Side& side : all) {
            const Vec3f middle = (side.min + side.max) * 0.5f;
            const auto carriesIt = [&](const Side* ground) {
                const f32 height = ground->HeightOf(middle);
                return ground->darkens && height > Carpet && height < Side::Touching && ground->Covers(middle);
            };
            if (side.isPanel && side.IsGround() && std::ranges::any_of(grounds, carriesIt))
                side.isCarpet = true, side.darkens = false;
        }
        ShareLifts();
    }

    void ShadeWhereTheyMeet(Shades& shades) const {
        for (const Side& by : all) {
            if (!by.darkens) continue;
            const auto shade = [&](const Side& onto) {
                const Vec3f apart = Max(onto.min - by.max, by.min - onto.max);
                const f32 near = onto.isCarpet ? Shades::Farthest : Side::Touching;
                const bool bothHide = onto.stay == Stay::Hides && by.stay == Stay::Hides && onto.node != by.node;
                if (Max(apart.x, apart.z) <= near && apart.y <= Side::Touching && !bothHide && &onto != &by)
                    Meeting(onto, by).Shade(all, shades);
            };
            for (const Side* onto : wide) shade(*onto);
            const auto left = [](const Side* side) { return side->min.x; };
            auto onto = std::ranges::lower_bound(narrow, by.min.x - Wide - Shades::Farthest, {}, left);
            for (; onto != narrow.end() && left(*onto) <= by.max.x + Shades::Farthest; ++onto) shade(**onto);
        }
    }

    const std::vector<const Side*>& GetGrounds() const { return grounds; }

private:
    /// Makes neighbouring faces raise their shades in the same direction (`lifts`) at their common corners. Otherwise a
    /// light line would be visible between the shades where a surface bends.
    void ShareLifts() {
        // `Same`: corners closer together than this count as one. `LeastAlike`: if the cosine of the angle between two
        // faces is lower than this, the surface has an edge there, and each face keeps a lift of its own.
        constexpr f32 Same = 0.0005f, LeastAlike = 0.7f;
        struct Corner {
            Vec3f place;
            Side* side;
            size_t index;
        };
        std::vector<Corner> corners;
        for (Side& side : all)
            for (size_t i = 0; side.isPanel && i < side.corners.size(); ++i)
                corners.push_back({side.corners[i], &side, i});
        std::ranges::sort(corners, {}, [](const Corner& corner) { return corner.place.x; });
        for (auto one = corners.begin(); one != corners.end(); ++one) {
            for (auto other = one + 1; other != corners.end() && other->place.x - one->place.x < Same; ++other) {
                const bool meet = one->side->node == other->side->node && (other->place - one->place).GetNorm() < Same;
                if (!meet || one->side->normal * other->side->normal < LeastAlike) continue;
                one->side->lifts[one->index] += other->side->normal;
                other->side->lifts[other->index] += one->side->normal;
            }
        }
        for (const Corner& corner : corners) corner.side->lifts[corner.index].Normalize();
    }

    /// To find the faces that meet a given one, ShadeWhereTheyMeet tries all that are wider than this (in units). Of
    /// the narrower ones, it tries only those nearby.
    static constexpr f32 Wide = 1.5f;

    std::vector<Side> all;
    std::vector<const Side*> wide, narrow, grounds;
};

/// The vertices of each model's visible parts. They are kept, because many things share a model.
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

/// Gives a node an empty mesh. `middle`: the position of the mesh in the world.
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

    Sides sides;
    for (const Scene* scene : scenes) {
        for (const SceneNode& node : scene->nodes) {
            const Stay stay = GetStay(*scene, node);
            const bool isShaded = scene == this ? stay != Stay::Leaves : stay == Stay::Put;
            if (node.line && node.shape && isShaded) sides.Add(node, stay, scene == this);
        }
        for (const Flat& flat : scene->flats)
            if (GetStay(*scene, *flat.node) == Stay::Put) sides.Add(flat, scene == this);
    }
    sides.Sort();

    std::vector<Body> bodies;
    ModelPlaces modelPlaces(models);
    for (const SceneNode& node : nodes) {
        const bool isBox = node.shape && node.kind != "floor" && node.kind != "wall";
        if (!node.line || GetStay(*this, node) != Stay::Put || (!isBox && node.model.empty())) continue;
        std::vector<Vec3f> places = isBox ? node.shape->GetMesh().vertices : modelPlaces.Get(node.model);
        for (Vec3f& place : places) place = node.record.WorldMatrix() * place;
        const bool isFilmed = disc.filmed.contains({level, ToUpper(node.name)});
        if (!places.empty()) bodies.emplace_back(node, std::move(places), isBox, isFilmed);
    }

    constexpr const char* Name = "GROUND SHADES"; // no scene can use this name, because it has a space in it
    Picture& picture = variants[Name];
    picture.name = Name;
    Shades::PaintOn(picture);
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
