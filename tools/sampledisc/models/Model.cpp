// Makes the records of a model.
#include "Model.h"
#include "DisplayListWriter.h"
#include "Moves.h"
#include "ObjectHeader.h"
#include "Sounds.h"
#include "TextWriter.h"

namespace {

/// The box that holds a model in every pose.
struct Bounds {
    explicit Bounds(const Model& model);
    void Add(const Vec3f& centre, const Vec3f& half) { min = Min(min, centre - half), max = Max(max, centre + half); }
    Vec3f GetCentre() const { return (min + max) / 2; }
    Vec3f GetHalfExtents() const { return (max - min) / 2; }
    Sphere_Z GetSphere() const { return {GetCentre(), GetHalfExtents().GetNorm()}; }

    Vec3f min = VEC3F_ONE * 1e9f, max = VEC3F_ONE * -1e9f;
};

Bounds::Bounds(const Model& model) {
    for (const Model::Part& part : model.parts)
        for (const Model::Shape& shape : part.shapes)
            for (const Vec3f& position : shape.make(1).positions) Add(position, VEC3F_NULL);

    const SkeletonWriter& skeleton = model.skeleton;
    const auto addOnBone = [&](const std::string& bone, const Vec3f& centre, f32 radius) {
        const auto found = std::ranges::find(skeleton.bones, bone, &SkeletonWriter::Bone::name);
        Add(skeleton.WorldMatrix(s32(found - skeleton.bones.begin())) * centre, VEC3F_ONE * radius);
    };
    for (const auto& [sphere, bone] : skeleton.spheres) addOnBone(bone, sphere.centre, sphere.radius);
    for (const auto& [box, bone] : skeleton.boxes) addOnBone(bone, box.centre, box.halfExtents.GetNorm());
    const f32 usualReach = model.HasBones() ? GetSphere().Radius / 2 : 0;
    Add(GetCentre(), GetHalfExtents() + VEC3F_ONE * (model.reach < 0 ? usualReach : model.reach));

    for (const MeshWriter::Sphere& sphere : model.object.spheres) Add(sphere.centre, VEC3F_ONE * sphere.radius);
    for (const MeshWriter::Box& box : model.object.boxes) Add(box.centre, box.halfExtents);
    for (const MeshWriter::Cylinder& can : model.object.cylinders)
        Add(can.base + VEC3F_UP * (can.height / 2), {can.radius, can.height / 2, can.radius});
}

/// The shapes of one part at one level of detail, joined.
class PartMesh {
public:
    PartMesh(const Model& model, const Model::Part& part, s32 level);

    MeshWriter mesh;
    MeshDrawingWriter drawing;
    std::vector<std::string> pictures;       ///< one for each display list
    MeshDataWriter volume;                   ///< casts the shadow; without the finest shapes
    s32 nbOutlineEdges = 0, nbLitFaces = 0;  ///< for the volume: the largest numbers found
    std::map<s32, SkinWriter::Blend> blends; ///< by bone

private:
    void AddShape(const Model::Shape& shape, const Solid& solid);
    void AddToVolume(const Solid& solid, const std::vector<Vec3f>& positions);
    u16 UseMaterial(const std::string& picture);
    f32 ShareOfBoneAbove(const Model::Shape& shape, const Vec3f& position) const;
    void AddWeight(std::vector<SkinWriter::Weight> SkinWriter::Blend::*list, u32 index, s32 bone, f32 shareOfAbove);

    const Model& model;
    // The indices of the normals and coordinates that the mesh has so far, by their bytes. Corners with the same normal
    // share it if they follow the bones alike, because the game transforms each normal of a figure whenever it draws
    // the figure.
    std::map<std::string, u16> normals, coordinates;
};

PartMesh::PartMesh(const Model& model, const Model::Part& part, s32 level) : model(model) {
    const f32 detail = level < model.nbLevels ? 1 / f32(1 << level) : Model::ForShadow;
    for (const Model::Shape& shape : part.shapes)
        if (!shape.fine || level == 0) AddShape(shape, shape.make(detail));
}

void PartMesh::AddShape(const Model::Shape& shape, const Solid& solid) {
    const size_t firstPosition = mesh.vertices.size(), nbPositions = solid.positions.size();
    const auto at = [&](size_t position) { return u16(firstPosition + position); };
    std::vector<Vec3f> positions = solid.positions;
    // The back of a sheet is a little behind its front. Otherwise they would flicker when both are drawn, as on a
    // figure that fades.
    constexpr f32 SheetThickness = 0.001f;
    if (solid.isSheet)
        for (const Vec3f& front : solid.positions)
            positions.push_back(front - solid.corners.front().normal * SheetThickness);

    std::vector<f32> sharesOfAbove;
    for (const Vec3f& position : positions) {
        sharesOfAbove.push_back(ShareOfBoneAbove(shape, position));
        AddWeight(&SkinWriter::Blend::vertices, u32(mesh.vertices.size()), shape.bone, sharesOfAbove.back());
        mesh.vertices.push_back(position);
    }

    const auto numberOf = [](std::map<std::string, u16>& known, const ByteWriter& stored) {
        return known.try_emplace(stored.GetBytes(), u16(known.size()));
    };
    const bool isPlain = model.pictures.at(shape.picture).bitmap.IsPlain();
    std::vector<DisplayListWriter::Vertex> corners;
    for (const Solid::Corner& corner : solid.corners) {
        const f32 shareOfAbove = sharesOfAbove[corner.position];
        const auto [normal, isNewNormal] =
            numberOf(normals, MeshDrawingWriter::Stored(corner.normal).S32(shape.bone).F32(shareOfAbove));
        if (isNewNormal) {
            drawing.normals.push_back(corner.normal);
            AddWeight(&SkinWriter::Blend::normals, normal->second, shape.bone, shareOfAbove);
        }
        const Vec2f shown = isPlain ? VEC2F_NULL : corner.coordinate;
        const auto [coordinate, isNewCoordinate] = numberOf(coordinates, MeshDrawingWriter::Stored(shown));
        if (isNewCoordinate) drawing.coordinates.push_back(shown);
        const bool isBack = solid.isSheet && corners.size() >= solid.corners.size() / 2;
        corners.push_back({at(corner.position + (isBack ? nbPositions : 0)), normal->second, coordinate->second});
    }

    const u16 material = UseMaterial(shape.picture);
    for (const std::vector<u16>& strip : solid.strips) {
        std::vector<DisplayListWriter::Vertex> vertices;
        for (u16 i : strip) vertices.push_back(corners[i]);
        drawing.lists[material].commands.Strip(vertices);
    }
    if (shape.solid)
        for (const auto& [a, b, c] : solid.GetTriangles()) mesh.triangles.push_back({at(a), at(b), at(c), material});
    if (!model.casts || shape.fine) return;
    if (model.HasBones()) return AddToVolume(solid, positions); // the same positions, so that it bends like the mesh
    // The shadow of a thing without bones also falls on the thing itself. To keep it off the side towards the light,
    // the body that casts it is smaller than the visible one, by `Depth`. `Detail` is the body's level of detail: its
    // round shapes get fewer sides.
    constexpr f32 Depth = 0.006f, Detail = 0.65f;
    const Solid caster = shape.make(Detail);
    AddToVolume(caster, caster.GetPositionsWithin(Depth));
}

void PartMesh::AddToVolume(const Solid& solid, const std::vector<Vec3f>& positions) {
    const u32 first = u32(volume.vertices.size());
    volume.vertices.insert(volume.vertices.end(), positions.begin(), positions.end());
    for (const auto& [a, b, c] : solid.GetTriangles()) volume.triangles.push_back({first + a, first + b, first + c});
    const auto [nbEdges, nbFaces] = solid.GetLargestOutline();
    nbOutlineEdges += nbEdges, nbLitFaces += nbFaces;
}

u16 PartMesh::UseMaterial(const std::string& picture) {
    const u16 material = u16(std::ranges::find(pictures, picture) - pictures.begin());
    if (material == pictures.size()) {
        pictures.push_back(picture);
        drawing.lists.push_back(model.HasBones()
                                    ? MeshDrawingWriter::List{DisplayListWriter(DisplayListWriter::Skin), 0, picture}
                                    : MeshDrawingWriter::List{DisplayListWriter(), material});
    }
    return material;
}

/// How much a position follows the parent bone: half at the joint itself, and less farther away.
f32 PartMesh::ShareOfBoneAbove(const Model::Shape& shape, const Vec3f& position) const {
    if (shape.bends <= 0) return 0;
    const Vec3f joint = model.skeleton.WorldMatrix(shape.bone).GetTranslation();
    return Max(1 - (position - joint).GetNorm() / shape.bends, 0.0f) / 2;
}

void PartMesh::AddWeight(std::vector<SkinWriter::Weight> SkinWriter::Blend::*list, u32 index, s32 bone,
                         f32 shareOfAbove) {
    if (!model.HasBones()) return;
    (blends[bone].*list).push_back({index, 1 - shareOfAbove});
    if (shareOfAbove > 0) (blends[model.skeleton.bones[size_t(bone)].parent].*list).push_back({index, shareOfAbove});
}

class ModelRecords {
public:
    ModelRecords(const Model& newModel, DiscContents& newDisc, const std::string& newArchive,
                 const std::string& newGroup, Mistakes& newMistakes)
        : model(newModel), disc(newDisc), archive(newArchive), group(newGroup), mistakes(newMistakes) {}

    void AddObject();

    const Model& model;
    const Bounds bounds{model};

private:
    /// The second level of detail of a figure casts its shadow. That level is made even if the figure never shows it.
    s32 GetShadowLevel() const { return model.HasBones() ? 1 : 0; }

    // A string that these functions answer is the name of the resource that they have added; empty if they have added
    // none.
    std::string Add(const char* cls, const std::string& name, const ByteWriter& links, const ByteWriter& data);
    std::string AddText(const std::string& name, const std::string& text);
    std::string AddMesh(const Model::Part& part, s32 level, PartMesh& joined);
    std::string AddPartData(const Model::Part& part, const PartMesh& shadow);
    std::string AddSkeleton();
    std::string AddSkin(s32 level);
    std::string AddPlainLevel(s32 level);
    std::string AddCaster();
    NameTableWriter AddAnimations();
    ObjectHeader Header(GeometryType_Z type, u32 flags, const std::string& defaultData) const;

    DiscContents& disc;
    const std::string &archive, &group;
    Mistakes& mistakes;
    std::string levelData; ///< the resource of the data that all levels of detail share
};

std::string ModelRecords::Add(const char* cls, const std::string& name, const ByteWriter& links,
                              const ByteWriter& data) {
    disc.Add(archive, cls, group + ">" + name, links, data);
    return group + ">" + name;
}

std::string ModelRecords::AddText(const std::string& name, const std::string& text) {
    return text.empty() ? "" : Add("UserDefine_Z", name + "_TEXT", LinkBlock(name), TextWriter{text});
}

ObjectHeader ModelRecords::Header(GeometryType_Z type, u32 flags, const std::string& defaultData) const {
    return {.name = model.name,
            .defaultData = defaultData,
            .type = type,
            // LightGroups: the lights that the game adds for other figures (PersoLight_G) don't light this model.
            .flags = flags | ObjectFlag::HasBox | ObjectFlag::Draws | ObjectFlag::LightGroups,
            .centre = bounds.GetCentre(),
            .halfExtents = bounds.GetHalfExtents()};
}

/// The number of edges and faces for which a mesh reserves room in its shadow. The game may give it only 70 % of that
/// room, so it reserves more than it needs.
s32 ShadowSize(const PartMesh& shadow) {
    // Room for a tenth more edges and faces than were found, and for this many besides: moves bend shapes, and only
    // some directions of light were tried.
    constexpr s32 Spare = 8;
    return (Max(shadow.nbOutlineEdges, shadow.nbLitFaces) * 11 / 10 + Spare) * 10 / 7;
}

std::string ModelRecords::AddMesh(const Model::Part& part, s32 level, PartMesh& joined) {
    constexpr size_t MaxSkinVertices = 2450, MaxCorners = 0xFFFF;
    constexpr f32 Farthest = 31.9f;
    MeshWriter& mesh = joined.mesh;
    ObjectHeader header = Header(MESH_Z, ObjectFlag::Mesh, "");
    if (model.HasBones()) {
        header.flags |= ObjectFlag::SkinMesh;
        mesh.points = mesh.vertices;
        for (Vec3f& vertex : mesh.vertices) vertex *= SkinWriter::Finer;
    } else {
        for (const std::string& picture : joined.pictures)
            mesh.materials.push_back(model.pictures.at(picture).GetMaterial(group));
    }
    header.name = part.name;
    header.needs = mesh.materials;
    if (model.casts && level == GetShadowLevel()) mesh.shadowSize = ShadowSize(joined);

    const auto isFar = [](const Vec3f& v) { return Max(Abs(v.x), Max(Abs(v.y), Abs(v.z))) > Farthest; };
    const char* mistake = nullptr;
    const auto& [coordinates, normals, lists] = joined.drawing;
    if (std::max({mesh.vertices.size(), normals.size(), coordinates.size()}) > MaxCorners ||
        mesh.points.size() > MaxSkinVertices)
        mistake = " has too many vertices: use fewer sides, or more parts";
    if (std::ranges::any_of(mesh.vertices, isFar)) mistake = " reaches too far: 8 units with bones, 32 without";
    if (mistake) return mistakes.push_back("model " + model.name + ": " + part.name + mistake), "";
    return Add("Mesh_Z", part.name + "_MESH" + std::to_string(level), header, ByteWriter(mesh).Append(joined.drawing));
}

std::string ModelRecords::AddPartData(const Model::Part& part, const PartMesh& shadow) {
    MeshDataWriter data = shadow.volume;
    if (part.hidden) data.object.flags = ObjectDataFlag::Hidden;
    return Add("MeshData_Z", part.name + "_MESH_DATA", LinkBlock(part.name), data);
}

std::string ModelRecords::AddSkeleton() {
    SkeletonWriter skeleton = model.skeleton;
    skeleton.sphere = bounds.GetSphere();
    for (SkeletonWriter::Bone& bone : skeleton.bones) bone.text = AddText("BONE_" + bone.name, bone.text);
    for (const auto& [name, picture] : model.pictures) skeleton.materials.push_back(picture.GetMaterial(group));
    for (const Model::Part& part : model.parts) {
        std::set<std::string> bones;
        for (const Model::Shape& shape : part.shapes) bones.insert(skeleton.bones[size_t(shape.bone)].name);
        skeleton.datas.push_back(
            {AddPartData(part, PartMesh(model, part, GetShadowLevel())), {bones.begin(), bones.end()}});
    }
    return Add("Skel_Z", "SKELETON", LinkBlock(model.name), skeleton);
}

std::string ModelRecords::AddSkin(s32 level) {
    SkinWriter skin;
    for (const SkeletonWriter::Bone& bone : model.skeleton.bones) skin.bones.push_back({bone.name});
    for (const Model::Part& part : model.parts) {
        PartMesh joined(model, part, level);
        for (auto& [bone, blend] : joined.blends) {
            blend.mesh = s16(skin.meshes.size());
            skin.bones[size_t(bone)].blends.push_back(blend);
        }
        skin.meshes.push_back(AddMesh(part, level, joined));
    }
    std::erase_if(skin.bones, [](const SkinWriter::Bone& bone) { return bone.blends.empty(); });
    return Add("Skin_Z", "SKIN" + std::to_string(level), Header(SKIN_Z, ObjectFlag::Skinned, levelData), skin);
}

std::string ModelRecords::AddPlainLevel(s32 level) {
    PartMesh joined(model, model.parts[0], level);
    return AddMesh(model.parts[0], level, joined);
}

/// Adds a mesh that casts the shadow of a stiff figure (see GiveBone). The figure's own skin would cast one only near a
/// lamp that casts shadows. A mesh also casts a shadow elsewhere, straight down.
std::string ModelRecords::AddCaster() {
    MeshWriter mesh;
    mesh.shadowSize = ShadowSize(PartMesh(model, model.parts[0], GetShadowLevel()));
    return Add("Mesh_Z", "CASTER", Header(MESH_Z, ObjectFlag::Mesh, ""), ByteWriter(mesh).Append(MeshDrawingWriter()));
}

NameTableWriter ModelRecords::AddAnimations() {
    NameTableWriter table = model.animations;
    if (model.moves.empty()) return table;
    MovingFigure figure{.name = group, .archive = archive, .bones = {}};
    for (const SkeletonWriter::Bone& bone : model.skeleton.bones)
        if (bone.parent >= 0) figure.bones.push_back({bone.name, bone.translation, bone.rotation, bone.scale});
    for (const Model::Part& part : model.parts) figure.parts.push_back(part.name);
    table.merge(AddMoves(model.moves, figure, disc, mistakes));
    return table;
}

void ModelRecords::AddObject() {
    for (const auto& [name, picture] : model.pictures) picture.AddTo(disc, archive, group);
    levelData = model.HasBones() ? AddSkeleton()
                                 : AddPartData(model.parts[0], PartMesh(model, model.parts[0], GetShadowLevel()));

    LodWriter object = model.object;
    for (auto& [number, sound] : object.sounds) sound = SoundOf(group, sound);
    LodDataWriter data;
    const bool castsByLevel = model.casts && !model.isStiff;
    for (s32 level = 0; level < Max(model.nbLevels, castsByLevel ? GetShadowLevel() + 1 : 0); ++level) {
        const std::string shown = model.HasBones() ? AddSkin(level) : AddPlainLevel(level);
        if (level < model.nbLevels) object.levels.push_back(shown), data.levels.push_back(levelData);
        if (castsByLevel && level == GetShadowLevel()) object.shadowObject = shown, data.shadow = levelData;
    }
    if (model.isStiff)
        object.shadowObject = AddCaster(), data.shadow = group + ">" + model.parts[0].name + "_MESH_DATA";
    if (!model.isScenery) {
        object.animations = AddAnimations();
        for (const auto& [number, move] : *object.animations)
            disc.moveResources[group + ">MOVE_" + std::to_string(number)] = move;
    }
    object.text = AddText(model.name, object.text);

    // A figure is drawn after the shadows. Otherwise the coarser body that casts its shadow would darken it.
    const u32 flags = ObjectFlag::IsActor | (model.isScenery ? 0 : u32(ObjectFlag::AnimationTable)) |
                      (model.casts ? u32(ObjectFlag::DeferDraws) : 0);
    ObjectHeader header = Header(LOD_Z, flags, Add("LodData_Z", "DATA", LinkBlock(model.name), data));
    header.fadeOut = model.fadeOut;
    Add("Lod_Z", "OBJECT", header, object);
}

} // namespace

void Model::GiveBone() {
    isStiff = true;
    skeleton.bones.push_back({"STIFF", 0});
    for (Part& part : parts)
        for (Shape& shape : part.shapes) shape.bone = 1;
    reach = Max(reach, 0.0f);
}

void Model::AddTo(DiscContents& disc, const std::string& archive, const std::string& group, NodeWriter& node,
                  Mistakes& mistakes) const {
    ModelRecords records(*this, disc, archive, group, mistakes);
    node.object = group + ">OBJECT";
    node.objectSphere = records.bounds.GetSphere();
    if (HasBones() && !isStiff) node.flags |= NodeFlag::HasSkeleton;
    if (object.shadowSphere) node.flags |= NodeFlag::CastsShadow;
    if (!disc.HasResource(node.object)) records.AddObject();
}

void AddObjectLibraries(const Models& models, ObjectLibraries libraries, DiscContents& disc, Mistakes& mistakes) {
    for (const auto& [name, model] : models) {
        if (model.library.empty()) continue;
        NodeWriter node;
        model.AddTo(disc, ArchiveOfLibrary(model.library), name, node, mistakes);
        libraries[model.library].push_back(name + ">NODE");
        disc.Add(ArchiveOfLibrary(model.library), "Node_Z", name + ">NODE", LinkBlock(name), node);
    }
    for (const auto& [name, nodes] : libraries)
        disc.Add(ArchiveOfLibrary(name), "GameObj_Z", "DB:>GAMEOBJ>" + name + ".TGAMEOBJ", LinkBlock(name, nodes),
                 ByteWriter().Links(nodes));
}
