/*
 * Turns the indented text of a level, sub-level or library into nodes, and writes them and their
 * resources to an archive on the disc. AddLevel, AddSubLevel and AddToLibrary share one path: Open
 * reads the file, ReadBody makes the nodes and runs the late steps, and WriteNodes links the nodes
 * and writes them. Work that needs nodes from further down goes through Later. `level` and
 * `archive` must be set before ReadBody, because pictures and shapes are added under them while
 * lines are read. Nodes, the name table and late steps point to nodes and source lines, so these
 * must keep their addresses.
 */
#include "Scene.h"
#include "Model.h"
#include "ObjectHeader.h"
#include "SceneWords.h"
#include "Shape.h"
#include "TextWriter.h"
#include "ThingRules.h"
#include <algorithm>
#include <ranges>
#include <span>
#include <sstream>

// Takes one word with its values, if it is about the node's place or surface. False means that
// nothing here matched, so that the caller can try other words.
bool Scene::ReadPlace(SourceLine& line, SceneNode& node) {
    if (line.Take("at")) {
        node.record.translation = line.Place();
    } else if (line.Take("turned")) {
        node.record.rotation = line.Turn();
    } else if (line.Take("slippery")) {
        node.record.flags |= NodeFlag::MovesItself;
    } else if (line.Take("unshaded")) {
        node.unshaded = true;
    } else {
        return false;
    }
    return true;
}

Vec3f Scene::ReadSize(SourceLine& line) {
    // The numbers must be taken in the order of the line. Declarators and the elements of a braced
    // list run from left to right, while the order of a function's arguments isn't fixed.
    const f32 x = line.Number("the width", 0.01f, MaxSize), y = line.Number("the height", 0.01f, MaxSize);
    return {x, y, line.Number("the depth", 0.01f, MaxSize)};
}

// Returns null after a failure, so callers must check. The first use of a picture adds its
// material and puts it in `shown`, the list from which AddPixels later writes the pixels.
const Picture* Scene::FindPicture(SourceLine& line) {
    const std::string name = line.Word("a picture");
    const auto found = pictures.find(name);
    if (found == pictures.end())
        return line.Fail("no picture " + name + Suggest(name, std::views::keys(pictures))), nullptr;
    if (std::ranges::find(shown, name) == shown.end()) {
        shown.push_back(name);
        found->second.AddMaterialTo(disc, archive, level);
    }
    return &found->second;
}

std::string Scene::UseAnimation(const Picture& picture) {
    if (!disc.HasResource(picture.GetAnimation(level))) picture.AddAnimationTo(disc, archive, level);
    return picture.GetAnimation(level);
}

// Returns the picture itself if it has this colFlag already, or else a copy that is made once per
// flag. For a picture GRASS and flag 4, the copy is named GRASS_4 and has a material of its own,
// while `pixelsOf` still names GRASS.
const Picture& Scene::GetVariant(const Picture& picture, u32 colFlag) {
    if (colFlag == picture.colFlag) return picture;
    const auto [entry, isNew] = variants.try_emplace(picture.name + "_" + std::to_string(colFlag), picture);
    auto& [name, variant] = *entry;
    if (isNew) {
        variant.name = name, variant.pixelsOf = picture.name, variant.colFlag = colFlag;
        variant.AddMaterialTo(disc, archive, level);
    }
    return variant;
}

void Scene::ShowClosely(const Picture& picture, const Vec2f& size) {
    // A new entry starts at 0, so the first size counts in any case. After that, the finest demand
    // for the same pixels wins, whichever face it comes from.
    s32& finer = finest[picture.GetPixels(level)];
    finer = Max(finer, picture.GetFinenessOn(size));
}

// Goes through all faces before it writes anything, because the last face may still ask for a
// finer version of a picture that the first one uses.
void Scene::AddPixels() {
    for (const SceneNode& node : nodes) {
        if (!node.shape) continue;
        const Mat4x4 world = node.record.WorldMatrix();
        for (const Shape::Face& face : node.shape->GetFaces()) {
            if (face.corners.size() < 4) continue;
            const Vec3f corner = world * face.corners[1];
            const Vec3f across = corner - world * face.corners[0], down = world * face.corners[2] - corner;
            // The cross product of two perpendicular edges is width * height long, so the test
            // below accepts faces tilted by less than 60 degrees from level. With across (2, 0, 0)
            // and down (0, 0, 3), its y is -6, which is below -0.5 * 6 = -3: the face looks up.
            const f32 width = across.GetNorm(), height = down.GetNorm();
            // Only some faces need a finer picture: those that look up, because the camera comes close to them, and
            // those with a partly transparent picture, because its edges show their pixels from anywhere.
            const bool looksUp = (across ^ down).y < -0.5f * width * height;
            if (looksUp || !face.picture->IsOpaque()) ShowClosely(*face.picture, {width, height});
        }
    }
    for (const std::string& name : shown) {
        const Picture& picture = pictures.at(name);
        // A picture for which no face asked for more has 0 here, and Max raises that to 1.
        picture.AddPixelsTo(disc, archive, level, Max(finest[picture.GetPixels(level)], 1));
    }
}

// Ignores case, since the table's keys are in upper case. Returns null for an unknown name.
SceneNode* Scene::FindNode(const std::string& name) {
    const auto found = nodesByName.find(ToUpper(name));
    return found == nodesByName.end() ? nullptr : found->second;
}

// The old key must go before the name changes, or it couldn't be found any more. The new name must
// be free, because emplace doesn't replace an entry. Ids made from the old name, such as
// `record.object`, stay as they are.
void Scene::Rename(SceneNode& node, const std::string& name) {
    nodesByName.erase(ToUpper(node.name));
    node.name = name;
    nodesByName.emplace(ToUpper(name), &node);
}

void Scene::Add(const std::string& cls, const std::string& resource, const ByteWriter& links, const ByteWriter& data) {
    disc.Add(archive, cls, resource, links, data);
}

void Scene::Show(const Shape& shape, SceneNode& node) {
    node.record.object = IdOf(node.name + "_OBJECT");
    node.record.objectSphere = shape.GetSphere();
    node.centre = shape.GetCentre(), node.halfExtents = shape.GetHalfExtents();
    if (const Picture* picture = shape.GetTooSmall())
        node.line->Fail(picture->name + " repeats more than 63 times across " + node.name + ": let it cover more");
    shape.AddTo(disc, archive, level, node.name);
}

void Scene::Show(const std::string& cls, ObjectHeader header, const ByteWriter& object, SceneNode& node,
                 const std::string& dataClass, const ByteWriter& data) {
    node.record.object = IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {header.centre, header.halfExtents.GetNorm()};
    node.centre = header.centre, node.halfExtents = header.halfExtents;
    // Sets `defaultData` in this function's own copy of the header, so it must come before the
    // header is written below.
    if (!dataClass.empty()) Add(dataClass, header.defaultData = IdOf(node.name + "_DATA"), LinkBlock(node.name), data);
    Add(cls, node.record.object, header, object);
}

void Scene::Toggles(const std::string& resource, SourceLine& line) {
    toggled.insert(ToUpper(resource));
    // What follows the archive's prefix is the node's name. The check waits until all lines are
    // read, because the node may come further down.
    if (!resource.starts_with(IdOf(""))) return; // in another archive
    Later([this, &line, name = resource.substr(IdOf("").size())] {
        const SceneNode* node = FindNode(name);
        // FindNode ignores case, so the second test refuses a name that differs from the node's
        // only in case.
        if (!node || node->name != name) line.Fail("no node " + name + Suggest(name, GetNames()));
    });
}

// Climbs from the newest node to the first one that is indented less. After A at 0, B at 2 and C
// at 4, a line at 2 passes C and B and gets A. ROOT has no parent, so its indent must be less than
// that of any line.
SceneNode& Scene::FindParent(s32 indent) {
    SceneNode* parent = &nodes.back();
    while (parent->indent >= indent) parent = parent->parent;
    return *parent;
}

/// include FILE: reads the lines of the file as if they were here
void Scene::Include(SourceLine& line, s32 indent) {
    const std::filesystem::path file = line.IncludedFile(folder, open);
    line.CheckEnd();
    if (file.empty()) return;
    // `open` holds the files that are being read now, from the outermost to the innermost. A file
    // leaves it at its end.
    open.push_back(file);
    // `sources` keeps the lines, because nodes and late steps point to them after this loop. The
    // indent of the include line is added to theirs: a line at 2, included at 4, counts as 6.
    for (SourceLine& included : sources.emplace_back(ReadSource(file, mistakes))) ReadLine(included, indent);
    open.pop_back();
}

void Scene::ReadBelow(const SceneNode& node, const SourceLine& line, const std::string& text) {
    std::vector<SourceLine>& lines = sources.emplace_back();
    std::istringstream in(text);
    for (std::string each; std::getline(in, each);) lines.push_back(line.Saying(each));
    // Reading starts when all lines are in the vector, since its growth would move lines to which
    // nodes already point. FindParent starts at the newest node, so that must be `node` or one
    // below it.
    for (SourceLine& each : lines) ReadLine(each, node.indent + 1);
}

void Scene::ReadLine(SourceLine& line, s32 indent) {
    indent += line.GetIndent();
    if (line.Take("include")) return Include(line, indent);

    const std::string what = line.GetWords()[0];
    SceneNode& parent = FindParent(indent);
    if (const SceneWord read = TakeDetail(line)) {
        if (!parent.parent) return line.Fail("\"" + what + "\" must be indented below its thing");
        return read(*this, line, parent);
    }
    const SceneWord read = TakeThing(line);
    if (!read) line.Refuse("what it is");
    // Even an unknown word makes a node, so that the lines indented below it find their parent.
    SceneNode& node = AddNode(line, indent);
    // A misspelt word counts as a "thing", because it may have been meant as ground. While the line of a thing has a
    // mistake, the checks report no missing ground.
    node.kind = read ? what : "thing";
    // A refused line counts as failed, so this also keeps a null `read` from being called.
    if (!line.IsFailed()) read(*this, line, node);
}

void Scene::CheckNewName(const std::string& name, const std::string& shown, SourceLine& line) {
    const SceneNode* other = FindNode(name);
    if (other) line.Fail("there is already a node " + shown + (other->line ? " in " + other->line->GetPlace() : ""));
}

void Scene::FailBelow(const SceneNode& node, SourceLine& line, const std::string& what) {
    // If the node's own line has failed, a mistake below it may just follow from that one, so it
    // isn't reported as well.
    node.line->IsFailed() ? line.Silence() : line.Fail(what);
}

SceneNode& Scene::AddNode(SourceLine& line, s32 indent) {
    const std::string name = line.Word("a name");
    CheckNewName(name, name, line);
    return AddNode({.name = name, .indent = indent, .parent = &FindParent(indent), .line = &line});
}

SceneNode& Scene::AddNode(SceneNode node) {
    SceneNode& added = nodes.emplace_back(std::move(node));
    nodesByName.emplace(ToUpper(added.name), &added);
    return added;
}

// Must be the first to fill `sources`, because ReadBody takes the main file from its front.
// Returns null if the file has no lines or begins with another word.
SourceLine* Scene::Open(const std::filesystem::path& file, const char* firstWord) {
    folder = file.parent_path(), open = {file};
    std::vector<SourceLine>& lines = sources.emplace_back(ReadSource(file, mistakes));
    if (lines.empty()) return nullptr;
    if (lines[0].Take(firstWord)) return &lines[0];
    return lines[0].Fail(std::string("it must begin with \"") + firstWord + "\" and a name"), nullptr;
}

void Scene::AddToLibrary(const std::filesystem::path& file, ObjectLibraries& libraries) {
    SourceLine* first = Open(file, "library");
    if (!first) return;
    const std::string library = first->ShortName("a library's name");
    first->CheckEnd();

    // Several files can add to one library, so the file's name becomes part of `level`: library
    // HOUSE and chairs.txt give HOUSE_CHAIRS.
    level = library + "_" + ToUpper(file.stem().string()), archive = ArchiveOfLibrary(library);
    ReadBody();
    if (!world.animations.empty()) first->Fail("only the nodes of a level can have animations");
    if (!world.occluders.empty()) first->Fail("only a level can have an occluder");
    for (SceneNode& node : nodes) {
        // The nodes directly below ROOT become the library's objects. Without a parent, they get
        // no links to ROOT or to each other in WriteNodes, so this must happen before it.
        if (node.parent != &nodes.front()) continue;
        node.parent = nullptr;
        libraries[library].push_back(IdOf(node.name));
    }
    WriteNodes();
}

// Detaches the effects from the tree. This must come after ReadBody, which makes the nodes, and
// before WriteNodes, which links them.
std::vector<std::string> Scene::TakeCameraEffects() {
    std::vector<std::string> effects;
    for (SceneNode& node : nodes) {
        if (!node.name.starts_with("FX_VP_")) continue;
        node.parent = nullptr;
        effects.push_back(IdOf(node.name));
    }
    return effects;
}

void Scene::AddLevel(const std::filesystem::path& file) {
    SourceLine* first = Open(file, "level");
    if (!first) return;
    level = first->ShortName("a level's name"), archive = ArchiveOfLevel(level);
    first->CheckEnd();
    if (disc.HasFile(archive)) return first->Fail("there is already a level " + level);

    Later([this, first] { // adds the soft shadows before the next steps write the meshes that contain them
        if (CheckRoom(*first)) AddShades();
    });
    ReadBody();
    CheckLevel(*first);
    const std::vector<std::string> effects = TakeCameraEffects();
    if (!effects.empty()) {
        world.objectLibrary = IdOf("CAMERA_EFFECTS");
        Add("GameObj_Z", world.objectLibrary, LinkBlock("CAMERA_EFFECTS", effects), ByteWriter().Links(effects));
    }
    WriteNodes();
    for (const SceneNode& node : nodes) disc.placed[IdOf(node.name)] = node.record;
    world.root = IdOf("ROOT");
    // Detached camera effects have no parent and stay out of this list. ROOT has none either, but
    // belongs in it.
    for (const SceneNode& node : nodes)
        if (node.parent || &node == &nodes.front()) world.nodes.push_back(IdOf(node.name));
    // The grids must cover all nodes: anything outside of them is neither visible nor solid.
    const auto cover = [&](const Vec2f& place) {
        for (GridWriter* grid : {&world.drawGrid, &world.collisionGrid})
            grid->min = Min(grid->min, place), grid->max = Max(grid->max, place);
    };
    for (const SceneNode& node : nodes) {
        // In this loop, `world` is the node's matrix and hides the member of that name. All eight
        // corners of the box are needed, because a turned node can reach furthest with any of
        // them.
        const Mat4x4 world = node.record.WorldMatrix();
        const Vec3f half = node.halfExtents;
        for (const f32 x : {-half.x, half.x})
            for (const f32 y : {-half.y, half.y})
                for (const f32 z : {-half.z, half.z}) {
                    const Vec3f corner = world * (node.centre + Vec3f(x, y, z));
                    cover({corner.x, corner.z});
                }
    }
    for (const SubLevelWriter& part : world.subLevels) std::ranges::for_each(part.range.polygon, cover);
    Add("World_Z", level, LinkBlock(level), world);
}

void Scene::AddSubLevel(const std::filesystem::path& file, const Scene& whole, const SceneNode& parent,
                        const RangeWriter& range) {
    SourceLine* first = Open(file, "sublevel");
    if (!first) return;
    isSubLevel = true;
    level = first->ShortName("a sub-level's name"), archive = ArchiveOfLevel(level);
    first->CheckEnd();
    if (disc.HasFile(archive)) return first->Fail("there is already a level " + level);

    Later([&] {
        if (CheckRoom(*first)) AddShades(&whole);
    });
    // Places ROOT under the parent node of the whole level, so that node's position in the world
    // must be final by now.
    ReadBody(parent.record);
    if (!world.cameraZones.empty() || !world.graphs.empty() || !world.warp.empty())
        first->Fail("zones, ways and the sky belong to the level itself");
    if (!world.occluders.empty()) first->Fail("an occluder belongs to the level itself");
    WriteNodes();
    disc.IsLoadedAfter(archive, whole.archive);
    Add("SubWorld_Z", level, LinkBlock(level),
        SubWorldWriter{IdOf("ROOT"), whole.IdOf(parent.name), range, world.animations});
}

void Scene::ReadBody(const NodeWriter& above) {
    NodeWriter& root = AddNode({.name = "ROOT"}).record;
    root.flags |= NodeFlag::TransformChanged;
    root.PlaceUnder(above);
    // Skips the first line, which Open and its caller have already read.
    for (SourceLine& line : std::span(sources.front()).subspan(1)) ReadLine(line, 0);

    // Parents come before their children, so their positions in the world are known when their children need them.
    for (SceneNode& node : nodes)
        if (node.parent) node.record.PlaceUnder(node.parent->record);
    for (size_t i = 0; i < lateSteps.size(); ++i) lateSteps[i](); // a step may add more
    // Comes after the late steps, because they can still add shapes and ask for finer pictures.
    AddPixels();
    CheckTexts();
}

void Scene::AddSharedData() { Add("MeshData_Z", IdOf("MESH_DATA"), LinkBlock("MESH_DATA"), MeshDataWriter()); }

/// The node's text. If the node sends out a creature, the node's sound range is added to the text, unless the text
/// itself or that of the creature's model already has one.
static std::string WithSoundRange(const SceneNode& node, const Models& models) {
    std::ostringstream text;
    text << node.text;
    const auto enemy = models.find(FindValue(node.text, "GEN_NMY"));
    const bool hasRange = enemy != models.end() && HasKeyword(enemy->second.object.text, "SNDRANGE");
    // With the distances 5 and 20, this adds ";SNDRANGE 0 5 20". A creature without a known model
    // counts as having no range of its own.
    if (HasKeyword(node.text, "GEN_NMY") && !HasKeyword(node.text, "SNDRANGE") && !hasRange)
        text << ";SNDRANGE 0 " << node.record.soundNear << ' ' << node.record.soundFar;
    return text.str();
}

void Scene::WriteNodes() {
    // Links each node to its parent and brothers. For the sons A and B of P, P gets A as its first
    // son, A gets B as its next brother, and B gets A as its previous one. A later son thus
    // changes earlier records, so the nodes are written in a second loop.
    for (SceneNode& node : nodes) {
        if (!node.parent) continue;
        SceneNode& parent = *node.parent;
        node.record.parent = IdOf(parent.name);
        if (parent.lastSon) node.record.previousBrother = IdOf(parent.lastSon->name);
        (parent.lastSon ? parent.lastSon->record.nextBrother : parent.record.firstSon) = IdOf(node.name);
        parent.lastSon = &node;
        node.record.PlaceUnder(parent.record); // a late step may have moved either
        if (node.text.empty()) continue;
        node.record.text = IdOf(node.name + "_TEXT");
        Add("UserDefine_Z", node.record.text, LinkBlock(node.name), TextWriter{WithSoundRange(node, models)});
    }

    AddSharedData();
    for (const SceneNode& node : nodes) Add("Node_Z", IdOf(node.name), LinkBlock(node.GetOwnName()), node.record);
}
