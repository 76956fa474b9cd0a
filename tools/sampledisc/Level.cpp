/*
 * Turns the lines of a scene into the resources of one level archive. Read takes the level's name
 * from the first line and starts the tree with a ROOT; then ReadNode passes each further line to
 * the method for its kind, which fills the node's record and adds the light, shape or volume to
 * the disc at once. The tree comes from the indents alone. Only after the last line does Write
 * link parents and brothers, and add the nodes, their texts and the world.
 */
#include "Level.h"
#include "LightWriter.h"
#include "NodeWriter.h"
#include "ObjectHeader.h"
#include "Shape.h"
#include "TextWriter.h"
#include "VolumeWriter.h"
#include "WorldWriter.h"
#include <algorithm>

namespace {

constexpr f32 MaxSize = 31; ///< of a thing

// One thing of the scene. The numbers parent and lastSon are indices into the reader's nodes, with
// -1 for none; lastSon stays -1 until Write links the brothers.
struct SceneNode {
    std::string name;
    s32 indent;
    s32 parent, lastSon = -1;
    std::string text{}; ///< what the game reads about it
    NodeWriter record{};
};

// Reads one scene. A parent has a lower index in nodes than its sons, and Write relies on that.
// The pictures and the disc are held as references, so they have to outlive the reader.
class LevelReader {
public:
    LevelReader(const Pictures& newPictures, DiscContents& newDisc) : pictures(newPictures), disc(newDisc) {}
    std::string Read(std::vector<SourceLine> lines);

private:
    // Pairs the first word of a line with the method that reads the rest. That method runs before
    // the node is in nodes, so it gets the node as an argument.
    struct Kind {
        const char* name;
        void (LevelReader::*read)(SourceLine&, SceneNode&);
    };
    static const Kind Kinds[];

    void ReadNode(SourceLine& line);
    void ReadText(SourceLine& line);
    /// What a line with this indent hangs on.
    s32 FindParent(s32 indent) const;
    void ReadEmpty(SourceLine& line, SceneNode& node);
    void ReadLight(SourceLine& line, SceneNode& node);
    void ReadLamp(SourceLine& line, SceneNode& node);
    void ReadFloor(SourceLine& line, SceneNode& node);
    void ReadWall(SourceLine& line, SceneNode& node);
    void ReadBox(SourceLine& line, SceneNode& node);
    void ReadVolume(SourceLine& line, SceneNode& node);

    /// What every kind has: at x y z, turned x y z (degrees). False for another word.
    static bool ReadPlace(SourceLine& line, SceneNode& node);
    static Vec3f ReadSize(SourceLine& line) {
        const f32 x = line.Number("the width", 0.01f, MaxSize), y = line.Number("the height", 0.01f, MaxSize);
        return {x, y, line.Number("the depth", 0.01f, MaxSize)};
    }
    /// Everything up to the end of the line; `take` answers whether it knows the next word.
    template <class Take>
    static void ReadWords(SourceLine& line, SceneNode& node, Take take) {
        // CheckEnd is reached only when nothing has taken the next word. It has to mark the line
        // as failed, or else this loop would go on forever with the same word.
        while (!line.AtEnd() && !line.IsFailed())
            if (!ReadPlace(line, node) && !take()) line.CheckEnd();
    }
    const Picture* FindPicture(SourceLine& line);
    void ReadPanel(SourceLine& line, SceneNode& node, bool standing);
    void Show(const Shape& shape, SceneNode& node);
    // Gives "ATTIC>BOX" for the node BOX in the level ATTIC. An index of -1 gives an empty name,
    // which stands for no parent or no brother.
    std::string IdOf(s32 index) const { return index < 0 ? "" : level + ">" + nodes[size_t(index)].name; }
    void Write();

    const Pictures& pictures;
    DiscContents& disc;
    std::string level, archive;
    std::vector<SceneNode> nodes;
    std::vector<std::string> shown; ///< pictures that the level has
};

const LevelReader::Kind LevelReader::Kinds[] = {
    {"node", &LevelReader::ReadEmpty},    {"light", &LevelReader::ReadLight}, {"lamp", &LevelReader::ReadLamp},
    {"floor", &LevelReader::ReadFloor},   {"wall", &LevelReader::ReadWall},   {"box", &LevelReader::ReadBox},
    {"volume", &LevelReader::ReadVolume},
};

// ---- Words ----------------------------------------------------------------------------------------------------------

bool LevelReader::ReadPlace(SourceLine& line, SceneNode& node) {
    if (line.Take("at")) {
        node.record.translation = line.Place();
    } else if (line.Take("turned")) {
        constexpr f32 Degree = 0.017453292f;
        const auto angle = [&] { return line.Number("an angle", -360, 360) * Degree; };
        // The angles have to be taken from the line in the order x, y, z, because each call uses
        // up a word. They become radians: 90 turns into about 1.5708.
        const f32 x = angle(), y = angle();
        node.record.rotation.SetEular({x, y, angle()});
        node.record.rotation.Normalize();
    } else {
        return false;
    }
    return true;
}

const Picture* LevelReader::FindPicture(SourceLine& line) {
    const std::string name = line.Word("a picture");
    const auto found = pictures.find(name);
    if (found == pictures.end()) return line.Fail("no picture " + name), nullptr;
    // The picture goes into the level's archive when a thing first uses it; the list keeps later
    // uses from adding it again.
    if (std::ranges::find(shown, name) == shown.end()) {
        shown.push_back(name);
        found->second.AddTo(disc, archive, level);
    }
    return &found->second;
}

// ---- Kinds of things ------------------------------------------------------------------------------------------------

void LevelReader::ReadEmpty(SourceLine& line, SceneNode& node) {
    // Knows no words of its own, so anything besides "at" and "turned" is a mistake.
    ReadWords(line, node, [] { return false; });
}

/// towards x y z [color #RRGGBB] [ambient #RRGGBB]: far away, and lights everything below it
void LevelReader::ReadLight(SourceLine& line, SceneNode& node) {
    LightWriter light;
    ReadWords(line, node, [&] {
        if (line.Take("towards"))
            light.towards = line.Place();
        else if (line.Take("color"))
            light.color = Vec3f(line.Paint());
        else if (line.Take("ambient"))
            light.ambient = Vec3f(line.Paint());
        else
            return false;
        return true;
    });
    light.intensity = 1;
    // A copy, so that light.towards keeps the numbers from the scene while LightData_Z gets a
    // direction of length 1. With "towards 0 0 0" there is no length to divide by, and the line is
    // reported.
    Vec3f direction = light.towards;
    if (!direction.CNormalize()) line.Fail("the light has no direction");

    node.record.object = level + ">" + node.name + "_OBJECT";
    node.record.objectSphere = {VEC3F_NULL, 1};
    const std::string data = level + ">" + node.name + "_DATA";
    const u32 flags = ObjectFlag::LightsSubtree | ObjectFlag::Ambience | ObjectFlag::HasBox |
                      ObjectFlag::NoCollisionGrid | ObjectFlag::NoDrawGrid;
    disc.Add(archive, "LightData_Z", data, LinkBlock(node.name),
             LightDataWriter{.direction = direction, .color = light.color, .ambient = light.ambient});
    disc.Add(archive, "Light_Z", node.record.object,
             ObjectHeader{.name = node.name, .defaultData = data, .type = LIGHT_Z, .flags = flags}, light);
}

/// reach distance [full distance] [color #RRGGBB]: lights what is near it, fully up to the second distance
void LevelReader::ReadLamp(SourceLine& line, SceneNode& node) {
    // Without the word "full", the second distance is 0.5.
    OmniWriter lamp{.start = 0.5f};
    ReadWords(line, node, [&] {
        if (line.Take("reach"))
            lamp.end = line.Number("the distance", 0.01f, MaxSize);
        else if (line.Take("full"))
            lamp.start = line.Number("the distance", 0.01f, MaxSize);
        else if (line.Take("color"))
            lamp.color = line.Paint();
        else
            return false;
        return true;
    });
    // This is 1 / sqrt(3). With a reach of 3, each half extent is about 1.732, and a corner is
    // sqrt(3 * 1.732 * 1.732) = 3 away from the lamp.
    constexpr f32 SideOfSphere = 0.57735027f; // a box this large has its corners on the sphere
    node.record.object = level + ">" + node.name + "_OBJECT";
    node.record.objectSphere = {VEC3F_NULL, lamp.end};
    disc.Add(archive, "Omni_Z", node.record.object,
             ObjectHeader{.name = node.name,
                          .type = OMNI_Z,
                          .flags = ObjectFlag::LightsSubtree | ObjectFlag::NoCollisionGrid,
                          .halfExtents = VEC3F_ONE * (lamp.end * SideOfSphere)},
             lamp);
}

/// size across deep picture NAME [thin]: lies there, seen from above
void LevelReader::ReadFloor(SourceLine& line, SceneNode& node) { ReadPanel(line, node, false); }
/// size across high picture NAME [thin]: stands on its place and looks along -Z
void LevelReader::ReadWall(SourceLine& line, SceneNode& node) { ReadPanel(line, node, true); }

// Serves floors and walls alike. The flag changes the direction of the second side, the corner
// where the panel starts, and a word in a message.
void LevelReader::ReadPanel(SourceLine& line, SceneNode& node, bool standing) {
    Vec2f size = VEC2F_ONE;
    const Picture* picture = nullptr;
    bool thin = false;
    ReadWords(line, node, [&] {
        if (line.Take("size")) {
            size.x = line.Number("the width", 0.01f, MaxSize);
            size.y = line.Number(standing ? "the height" : "the depth", 0.01f, MaxSize);
        } else if (line.Take("picture")) {
            picture = FindPicture(line);
        } else if (line.Take("thin")) {
            thin = true;
        } else {
            return false;
        }
        return true;
    });
    if (!picture) return line.Fail(node.name + " has no picture");
    const Vec3f right = VEC3F_LEFT * size.x, down = (standing ? VEC3F_DOWN : VEC3F_BACK) * size.y;
    // A wall stands on its place: with size 2 3, its top left corner is 1 to the side and 3 up, so
    // the middle of its lower edge is at the origin. A floor has its middle there: with size 4 2,
    // the corner is 2 and 1 away.
    const Vec3f topLeft = standing ? right * -0.5f - down : (right + down) * -0.5f;
    Shape panel;
    panel.AddPanel(topLeft, right, down, *picture);
    if (thin) panel.MakeThin();
    Show(panel, node);
}

/// size x y z picture NAME [front NAME] [top NAME]: around its place
void LevelReader::ReadBox(SourceLine& line, SceneNode& node) {
    Vec3f size = VEC3F_ONE;
    Shape::Faces faces{};
    ReadWords(line, node, [&] {
        if (line.Take("size")) {
            size = ReadSize(line);
        } else if (line.Take("picture")) {
            faces.sides = FindPicture(line);
        } else if (line.Take("front")) {
            faces.front = FindPicture(line);
        } else if (line.Take("top")) {
            faces.top = FindPicture(line);
        } else {
            return false;
        }
        return true;
    });
    // This can only be checked after the whole line, because the words may come in any order. The
    // node stays in the tree, but without an object.
    if (!faces.sides) return line.Fail(node.name + " has no picture");
    // A face without a picture of its own shows that of the sides, so "picture" alone is enough
    // for the whole box.
    if (!faces.front) faces.front = faces.sides;
    if (!faces.top) faces.top = faces.sides;
    Shape box;
    box.AddBox(size, faces);
    Show(box, node);
}

/// size x y z agent CLASS: around its place; the agent hears who comes in, stays and leaves
void LevelReader::ReadVolume(SourceLine& line, SceneNode& node) {
    Vec3f size = VEC3F_ONE;
    VolumeWriter volume;
    ReadWords(line, node, [&] {
        if (line.Take("size"))
            size = ReadSize(line);
        else if (line.Take("agent"))
            volume.agent = line.Word("the agent's class");
        else
            return false;
        return true;
    });
    if (volume.agent.empty()) return line.Fail(node.name + " has no agent");
    volume.boxes = {VolumeWriter::Box(VEC3F_NULL, size)};
    node.record.object = level + ">" + node.name + "_OBJECT";
    // The radius is half the diagonal, so that the sphere reaches the corners: size 2 2 1 has the
    // diagonal 3 and gets 1.5.
    node.record.objectSphere = {VEC3F_NULL, size.GetNorm() / 2};
    disc.Add(
        archive, "CollisionVol_Z", node.record.object,
        ObjectHeader{
            .name = node.name, .type = COLLISIONVOL_Z, .flags = ObjectFlag::NoDrawGrid, .halfExtents = size * 0.5f},
        volume);
}

// The object's name is built from the node's name, so it is unique only because ReadNode refuses a
// second thing with the same name.
void LevelReader::Show(const Shape& shape, SceneNode& node) {
    node.record.object = level + ">" + node.name + "_OBJECT";
    node.record.objectSphere = shape.GetSphere();
    shape.AddTo(disc, archive, level, node.name);
}

// ---- The tree -------------------------------------------------------------------------------------------------------

s32 LevelReader::FindParent(s32 indent) const {
    // Starts at the newest node and climbs until one is less far in. After ROOT (-1), SUN (0),
    // SUB_ROOT (2) and BOX (4), a line with indent 2 passes BOX and SUB_ROOT and hangs on SUN.
    // ROOT's indent of -1 ends the climb for every indent from 0 up.
    s32 parent = s32(nodes.size()) - 1;
    while (nodes[size_t(parent)].indent >= indent) parent = nodes[size_t(parent)].parent;
    return parent;
}

/// text WORDS;WORDS: what the game reads about the thing above
void LevelReader::ReadText(SourceLine& line) {
    const s32 thing = FindParent(line.GetIndent());
    // Index 0 is ROOT, which no line of the scene stands for, so the text has nothing to belong
    // to.
    if (thing == 0) return line.Fail("a text stands below its thing, farther in");
    std::string& text = nodes[size_t(thing)].text;
    // Several text lines below one thing are joined with semicolons, and the words within a line
    // with single spaces: "text A B" followed by "text C" gives "A B;C".
    const char* between = text.empty() ? "" : ";";
    do {
        text += between + line.Word("the text");
        between = " ";
    } while (!line.AtEnd());
}

void LevelReader::ReadNode(SourceLine& line) {
    if (line.Take("text")) return ReadText(line);
    const std::string what = line.Word("what it is");
    const auto kind = std::ranges::find(Kinds, what, &Kind::name);
    if (kind == std::end(Kinds)) return line.Fail("what is a \"" + what + "\"?");

    SceneNode node{.name = line.Word("a name"), .indent = line.GetIndent(), .parent = FindParent(line.GetIndent())};
    // Names that differ only in capitals count as the same. ROOT is in the list from the start, so
    // nothing else can have that name either.
    const auto hasName = [&](const SceneNode& other) { return ToUpper(other.name) == ToUpper(node.name); };
    if (std::ranges::any_of(nodes, hasName)) return line.Fail("there is another " + node.name);

    (this->*kind->read)(line, node);
    // The node is added even if the rest of its line has a mistake, so that the lines farther in
    // still find their parent.
    nodes.push_back(node);
}

std::string LevelReader::Read(std::vector<SourceLine> lines) {
    constexpr size_t MaxLevelName = 8;
    // The answer is empty if the scene has no lines or doesn't begin with "level". After other
    // mistakes, reading goes on, so that one run reports as many as possible.
    if (lines.empty()) return "";
    SourceLine& first = lines.front();
    if (!first.Take("level")) return first.Fail("a scene begins with \"level\" and its name"), "";
    level = first.Word("the level's name");
    if (level != ToUpper(level) || level.size() > MaxLevelName)
        first.Fail("a level's name has at most 8 characters, in upper case");
    first.CheckEnd();

    // Has to be set before the loop, because the methods for the kinds add to this archive while
    // they read.
    archive = "WORLD/" + level + ".DGC";
    nodes = {{.name = "ROOT", .indent = -1, .parent = -1}};
    nodes[0].record.flags |= NodeFlag::TransformChanged;
    for (size_t i = 1; i < lines.size(); ++i) ReadNode(lines[i]);
    Write();
    return level;
}

void LevelReader::Write() {
    // Parents stand before their sons, so each finds the place of what it hangs on.
    for (s32 i = 1; i < s32(nodes.size()); ++i) {
        // For two sons A and B of ROOT, the first pass makes A the first son of ROOT. The second
        // finds A in lastSon, makes it B's previous brother, and makes B the next brother of A. So
        // lastSon may change only after both links are set.
        SceneNode &node = nodes[size_t(i)], &parent = nodes[size_t(node.parent)];
        node.record.parent = IdOf(node.parent);
        node.record.previousBrother = IdOf(parent.lastSon);
        (parent.lastSon < 0 ? parent.record.firstSon : nodes[size_t(parent.lastSon)].record.nextBrother) = IdOf(i);
        parent.lastSon = i;
        // Needs the finished record of the parent, which an earlier pass has already placed.
        node.record.PlaceUnder(parent.record);
        if (node.text.empty()) continue;
        node.record.text = IdOf(i) + "_TEXT";
        disc.Add(archive, "UserDefine_Z", node.record.text, LinkBlock(node.name), TextWriter{node.text});
    }

    WorldWriter world{.root = IdOf(0)};
    disc.Add(archive, "MeshData_Z", level + ">MESH_DATA", LinkBlock("MESH_DATA"), MeshDataWriter());
    // The records need a loop of their own: a node's first son and next brother are filled in by
    // later passes of the loop above, so adding a node there would write it with links missing.
    for (s32 i = 0; i < s32(nodes.size()); ++i) {
        world.nodes.push_back(IdOf(i));
        disc.Add(archive, "Node_Z", IdOf(i), LinkBlock(nodes[size_t(i)].name), nodes[size_t(i)].record);
    }
    // Comes after the loop, because the world lists the names of all nodes, ROOT included.
    disc.Add(archive, "World_Z", level, LinkBlock(level), world);
}

} // namespace

std::string AddLevel(const std::filesystem::path& scene, const Pictures& pictures, DiscContents& disc,
                     Mistakes& mistakes) {
    return LevelReader(pictures, disc).Read(ReadSource(scene, mistakes));
}
