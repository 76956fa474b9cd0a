// Reads the text of a model. sample/things/README.md explains the usual words. These are the others.
//
// For the whole model:
// - "animation 7 DUSTER>MOVE_7": the model's move 7 is that of DUSTER, a model that says "library SHARED".
// - "levels 2 factor 1.5": adds a second, simpler version, which is shown beyond about 5 units. With "factor 3", it is
//   shown beyond about 10 units. Shapes that say "fine" are missing in it.
// - "fades 1.5": the model fades out beyond about 5 units. With "fades 3", it does so beyond about 10 units.
// - "text", below a bone: settings for that bone, such as how it dangles.
//
// Bones that aren't indented hang from the root, which is called BASE.
//
// For shapes:
// - "bends DISTANCE": within this distance of its bone's joint, a visible shape partly follows the parent bone.
// - "push": whoever touches the invisible shape makes the model's dangling bones swing.
// - "flags 0x20": other flags of an invisible shape (PrimitiveFlag).
// - "named", for a sphere: the game finds it on its bone by its name. A guard needs two such spheres below his head,
//   YEUX (his eyes) and NUQUE (his nape): see sample/things/sentry.model.
#include "Flags_G.h"
#include "Model.h"
#include "ModelShapes.h"
#include "ThingRules.h"
#include <ranges>
#include <span>
#include <utility>

namespace {

namespace fs = std::filesystem;
using Lines = std::span<const SourceLine>;

/// What a line inherits from the lines under which it is indented, and from earlier "scale" lines beside it.
struct Context {
    s32 bone = 0;
    std::string part = "BODY";
    f32 scale = 1;
    bool paired = false;   ///< whether the line is read twice: for the left side and the right
    bool mirrored = false; ///< whether this is the second time, for the right side

    Vec3f Place(const Vec3f& v) const { return Vec3f(mirrored ? -v.x : v.x, v.y, v.z) * scale; }
    Quat Turn(const Quat& q) const { return mirrored ? Quat(q.x, -q.y, -q.z, q.w) : q; }
};

struct Placement {
    Vec3f at = VEC3F_NULL;
    Quat turn = QUAT_NULL;

    bool TakeAt(SourceLine& line) { return line.Take("at") && (at = line.Place(), true); }
    bool Take(SourceLine& line) { return TakeAt(line) || (line.Take("turned") && (turn = line.Turn(), true)); }
};

bool TakeFlags(SourceLine& line, u32& flags) {
    static constexpr std::pair<const char*, u32> Words[] = {
        {"solid", PrimitiveFlag::Solid}, {"camera", PrimitiveFlag::StopsCamera},
        {"carry", PrimitiveFlag::Carry}, {"harmful", u32(GroundKind::Harmful)},
        {"push", PrimitiveFlag::Push},   {"listed", PrimitiveFlag::Listed}};
    for (const auto& [word, flag] : Words)
        if (line.Take(word)) return flags |= flag, true;
    if (!line.Take("flags")) return false;
    flags |= line.Bits("the flags");
    return true;
}

class ModelReader {
public:
    ModelReader(const fs::path& newSample, const Pictures& newPictures, const DiscContents& newDisc,
                Mistakes& newMistakes)
        : sample(newSample), pictures(newPictures), disc(newDisc), mistakes(newMistakes) {}

    void ReadFile(const fs::path& file, Models& models);

private:
    void ReadLines(Lines lines, Context context);
    /// Reads a word that can have lines below it, and those lines. False for any other word.
    bool ReadGroup(SourceLine& line, Lines below, Context context);
    /// Calls `read` for the left side and then for the right. Calls it only once if one of the sides is being read
    /// already, or if the left side has a mistake.
    void ReadPair(Context context, const std::function<void(Context)>& read);
    void ReadBones(SourceLine& line, Lines below, const Context& context, bool pair);
    void ReadOn(SourceLine& line, Lines below, const Context& context);
    void Include(SourceLine& line, const Context& context);
    void ReadShape(const FormWord& word, SourceLine& line, const Context& context);
    bool TakePicture(SourceLine& line, std::string& name);
    void ReadTouched(const std::string& word, SourceLine& line, const Context& context);
    /// Reads a word about the whole model, or the text of a bone. False for any other word.
    bool ReadSetting(SourceLine& line, const Context& context);
    void ReadPaint(SourceLine& line);
    s32 FindBone(const std::string& name) const;
    Model::Part& UsePart(const std::string& name);

    const fs::path& sample;
    const Pictures& pictures;
    const DiscContents& disc;
    Mistakes& mistakes;
    std::vector<fs::path> open; ///< the files that are being read; each includes the next
    Model model;
    bool isRound = false; ///< whether any shape of the model is round
    Pictures paints;
};

void ModelReader::ReadFile(const fs::path& file, Models& models) {
    open = {file};
    std::vector<SourceLine> lines = ReadSource(file, mistakes);
    if (lines.empty()) return;
    SourceLine& first = lines.front();
    if (!first.Take("model")) return first.Fail("a model must begin with \"model\" and its name");
    model.name = first.Word("the model's name");
    first.CheckEnd();
    ReadLines(Lines(lines).subspan(1), {});
    if (model.casts && isRound && !model.HasBones() && !model.isScenery) model.GiveBone();

    if (model.pictures.empty()) return first.Fail(model.name + " has no visible shapes");
    if (model.HasBones() && model.isScenery) first.Fail("scenery can't have bones");
    if ((!model.HasBones() || model.isStiff) && (model.parts.size() > 1 || !model.moves.empty()))
        first.Fail("parts and moves need a bone");
    if (!model.isScenery)
        for (const Model::Part& part : model.parts)
            if (std::ranges::any_of(part.shapes, &Model::Shape::solid))
                first.Fail(
                    "only scenery can have \"solid\" shapes: give this model a solid \"block\" or \"sphere\" instead");
    model.agentClass = disc.declared.GetClass(model.name);
    CheckModel(model, first);
    if (model.library.empty() && disc.declared.characters.contains(ToUpper(model.name)))
        first.Fail("a character that can be played needs the line \"library " + model.name + "\"");
    if (const std::string said = FindValue(model.object.text, "TT"); !said.empty())
        if (!disc.declared.texts.contains(std::atoi(said.c_str()))) first.Fail("no text " + said);
    if (!models.emplace(model.name, model).second) first.Fail("there is already a model " + model.name);
}

void ModelReader::ReadLines(Lines lines, Context context) {
    while (!lines.empty()) {
        SourceLine line = lines.front();
        size_t end = 1;
        while (end < lines.size() && lines[end].GetIndent() > line.GetIndent()) ++end;
        const Lines below = lines.subspan(1, end - 1);
        lines = lines.subspan(end);

        const std::string word = line.GetWords()[0];
        if (ReadGroup(line, below, context)) continue;
        if (const FormWord* form = TakeForm(line))
            ReadShape(*form, line, context);
        else if (line.Take("sphere") || line.Take("block") || line.Take("cylinder") || line.Take("shadow"))
            ReadTouched(word, line, context);
        else if (line.Take("scale"))
            context.scale *= line.Number("the factor", 0.01f, 100);
        else if (line.Take("include"))
            Include(line, context);
        else if (!ReadSetting(line, context))
            line.Refuse("what it is");
        line.CheckEnd();
        if (!below.empty()) line.Fail("nothing can be indented below \"" + word + "\"");
    }
}

void ModelReader::Include(SourceLine& line, const Context& context) {
    const fs::path file = line.IncludedFile(sample / "things", open);
    if (file.empty()) return;
    open.push_back(file);
    ReadLines(ReadSource(file, mistakes), context);
    open.pop_back();
}

// ---- Bones and parts

bool ModelReader::ReadGroup(SourceLine& line, Lines below, Context context) {
    if (const bool isPair = line.Take("bones"); isPair || line.Take("bone")) {
        ReadBones(line, below, context, isPair);
    } else if (line.Take("on")) {
        ReadOn(line, below, context);
    } else if (line.Take("both")) {
        if (context.paired) line.Fail("this is mirrored already");
        ReadPair(context, [&](const Context& side) { ReadLines(below, side); });
    } else if (line.Take("part")) {
        context.part = line.Word("a name");
        UsePart(context.part).hidden |= line.Take("hidden");
        ReadLines(below, context);
    } else {
        return false;
    }
    line.CheckEnd();
    return true;
}

void ModelReader::ReadPair(Context context, const std::function<void(Context)>& read) {
    const size_t nbMistakes = mistakes.size();
    const bool isNew = !std::exchange(context.paired, true);
    read(context);
    context.mirrored = true;
    if (isNew && mistakes.size() == nbMistakes) read(context);
}

s32 ModelReader::FindBone(const std::string& name) const {
    const auto& bones = model.skeleton.bones;
    const auto found = std::ranges::find(bones, name, &SkeletonWriter::Bone::name);
    return found == bones.end() ? -1 : s32(found - bones.begin());
}

void ModelReader::ReadBones(SourceLine& line, Lines below, const Context& context, bool pair) {
    const std::string left = line.Word("a name"), right = pair ? line.Word("the right one's name") : left;
    Placement place;
    line.ReadRest([&] { return place.Take(line); });
    const auto read = [&](Context side) {
        const std::string& name = side.mirrored ? right : left;
        if (FindBone(name) >= 0) return line.Fail("there is already a bone " + name);
        model.skeleton.bones.push_back({name, side.bone, side.Place(place.at), side.Turn(place.turn)});
        side.bone = FindBone(name);
        ReadLines(below, side);
    };
    pair ? ReadPair(context, read) : read(context);
}

void ModelReader::ReadOn(SourceLine& line, Lines below, const Context& context) {
    const std::string left = line.Word("a bone"), right = line.AtEnd() ? left : line.Word("a bone");
    const auto read = [&](Context side) {
        const std::string& name = side.mirrored ? right : left;
        side.bone = FindBone(name);
        side.bone < 0 ? line.Fail("no bone " + name) : ReadLines(below, side);
    };
    left != right ? ReadPair(context, read) : read(context);
}

Model::Part& ModelReader::UsePart(const std::string& name) {
    const auto found = std::ranges::find(model.parts, name, &Model::Part::name);
    return found == model.parts.end() ? model.parts.emplace_back(Model::Part{name}) : *found;
}

// ---- What is visible

Picture Plain(const std::string& name, const Color& color) {
    constexpr u32 Side = 4;
    Picture picture;
    picture.name = name;
    picture.bitmap = BitmapWriter(Side, Side, color.a < 1 ? BitmapWriter::Blended : BitmapWriter::Opaque);
    const auto toByte = [](f32 value) { return TruncToU8(value * 255 + 0.5f); };
    for (u32 i = 0; i < Side * Side; ++i)
        picture.bitmap.SetPixel(i % Side, i / Side,
                                {toByte(color.r), toByte(color.g), toByte(color.b), toByte(color.a)});
    return picture;
}

void ModelReader::ReadPaint(SourceLine& line) {
    const std::string name = line.Word("a name");
    Picture paint = Plain(name, line.Paint());
    if (line.Take("glow")) paint.glow = line.Number("the glow", 0, 1);
    if (!paints.emplace(name, paint).second) line.Fail("there is already a paint " + name);
}

bool ModelReader::TakePicture(SourceLine& line, std::string& name) {
    if (line.Take("color")) {
        name = line.AtEnd() ? "" : ToUpper(SourceLine(line).Word(""));
        model.pictures.emplace(name, Plain(name, line.Paint()));
        return true;
    }
    if (!line.Take("picture")) return false;
    name = line.Word("a picture");
    const Pictures& source = paints.contains(name) ? paints : pictures;
    if (const auto found = source.find(name); found != source.end())
        model.pictures.insert(*found);
    else
        line.Fail("no picture " + name + Suggest(name, std::views::keys(source)));
    return true;
}

void ModelReader::ReadShape(const FormWord& word, SourceLine& line, const Context& context) {
    Model::Shape shape;
    Form form;
    Placement place;
    Vec3f stretch = VEC3F_ONE;
    const auto factor = [&] { return line.Number("the factor", 0.01f, 100); };
    line.ReadRest([&] {
        if (line.Take("stretched"))
            stretch = {factor(), factor(), factor()};
        else if (line.Take("bends"))
            shape.bends = line.Number("the distance", 0.001f, 8) * context.scale;
        else if (line.Take("fine"))
            shape.fine = true;
        else if (line.Take("solid"))
            shape.solid = true;
        else
            return place.Take(line) || TakePicture(line, shape.picture) ||
                   form.Take(line, word.word == std::string("panel"));
        return true;
    });
    if (!word.isSaid(form)) line.Fail(std::string("a ") + word.word + " needs " + word.needs);
    if (shape.picture.empty()) line.Fail("it has no picture and no color");
    if (shape.bends > 0 && context.bone == 0) line.Fail("only shapes below a bone can bend");
    if (line.IsFailed()) return;
    isRound |= form.radius > 0 || !form.outline.empty();

    Mat4x4 own, side;
    own.SetTRS(place.at, place.turn, stretch);
    side.SetTRS(VEC3F_NULL, QUAT_NULL, context.Place(VEC3F_ONE));
    shape.bone = context.bone;
    shape.make = [form, &word, sides = form.GetSides(context.scale), ofShadow = form.GetShadowSides(context.scale),
                  matrix = model.skeleton.WorldMatrix(context.bone) * side * own](f32 detail) {
        constexpr s32 FewestSides = 4;
        const s32 wanted = detail == Model::ForShadow ? ofShadow : s32(f32(sides) * detail + 0.5f);
        Solid solid = word.make(form, Max(wanted, Min(sides, FewestSides)));
        solid.Transform(matrix);
        return solid;
    };
    UsePart(context.part).shapes.push_back(shape);
}

// ---- Collision and shadow

void ModelReader::ReadTouched(const std::string& word, SourceLine& line, const Context& context) {
    const std::string name = word == "shadow" ? "" : line.Word("a name");
    Form form;
    Placement place;
    u32 flags = 0;
    bool named = false;
    line.ReadRest([&] {
        return place.TakeAt(line) || form.Take(line) || TakeFlags(line, flags) ||
               (line.Take("named") && (named = true));
    });
    const bool onBone = context.bone > 0 || named;
    const std::string& bone = model.skeleton.bones[size_t(context.bone)].name;
    const Vec3f at = context.Place(place.at);
    const MeshWriter::Sphere sphere{at, form.radius * context.scale, flags, name};

    if (word == "block") {
        if (form.size.x == 0) return line.Fail("a block needs a size");
        const MeshWriter::Box box{at, form.size * (context.scale / 2), flags, name};
        onBone ? model.skeleton.boxes.push_back({box, bone}) : model.object.boxes.push_back(box);
    } else if (form.radius == 0) {
        line.Fail("a " + word + " needs a radius");
    } else if (word == "sphere") {
        auto& ofBones = named ? model.skeleton.namedSpheres : model.skeleton.spheres;
        onBone ? ofBones.push_back({sphere, bone}) : model.object.spheres.push_back(sphere);
    } else if (onBone) {
        line.Fail("a " + word + " can't move with a bone");
    } else if (word == "shadow") {
        model.object.shadowSphere = sphere;
    } else {
        if (form.height == 0) line.Fail("a cylinder needs a height");
        model.object.cylinders.push_back({at, form.height * context.scale, sphere.radius, flags, name});
    }
}

// ---- The whole model

bool ModelReader::ReadSetting(SourceLine& line, const Context& context) {
    if (line.Take("text")) {
        line.AppendText(context.bone > 0 ? model.skeleton.bones[size_t(context.bone)].text : model.object.text);
    } else if (line.Take("paint")) {
        ReadPaint(line);
    } else if (line.Take("library")) {
        model.library = line.ShortName("a library's name");
    } else if (line.Take("moves")) {
        model.moves = line.File(sample / "moves");
    } else if (const bool isSound = line.Take("sound"); isSound || line.Take("animation")) {
        const s32 number = s32(line.Number("its number", 0, 9999));
        NameTableWriter& table = isSound ? model.object.sounds : model.animations;
        const std::string name = line.Word("a resource");
        if (isSound) disc.CheckSound(name, line);
        if (!table.emplace(number, name).second) line.Fail("that number is taken");
    } else if (line.Take("levels")) {
        model.nbLevels = s32(line.Number("the number of levels", 1, 4));
        if (line.Take("factor")) model.object.factor = line.Number("the factor", 0.001f, 100);
    } else if (line.Take("fades")) {
        model.fadeOut = line.Number("the distance", 0.01f, 1000);
    } else if (line.Take("reach")) {
        model.reach = line.Number("the distance", 0, 31) * context.scale;
    } else if (line.Take("casts")) {
        model.casts = true;
    } else if (line.Take("scenery")) {
        model.isScenery = true;
    } else {
        return false;
    }
    return true;
}

} // namespace

Models ReadModels(const fs::path& sample, const Pictures& pictures, const DiscContents& disc, Mistakes& mistakes) {
    Models models;
    for (const fs::path& file : ListSources(sample / "things", ".model"))
        ModelReader(sample, pictures, disc, mistakes).ReadFile(file, models);
    return models;
}
