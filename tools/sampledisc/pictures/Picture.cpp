#include "Picture.h"
#include "Canvas.h"
#include "Flags_G.h"
#include "Flags_Z.h"
#include "MaterialAnim_Z.h"
#include <algorithm>
#include <ranges>

namespace {

/// A word that says what the ground is like where it shows the picture. It clears some of the picture's collision
/// flags, and then sets others.
struct Touch {
    const char* name;
    u64 clears, sets;
};
using namespace GroundField;
constexpr u64 Hard = PrimitiveFlag::Clingable | PrimitiveFlag::Solid | PrimitiveFlag::StopsCamera;
constexpr Touch Touches[] = {
    {"thin", Hard, PrimitiveFlag::Thin},
    {"liquid", Hard | Material, PrimitiveFlag::Liquid | FlagsOf(GroundMaterial::Water)},
    {"wet", Material, FlagsOf(GroundMaterial::Water)},
    {"mossy", Material, FlagsOf(GroundMaterial::Grass)},
    {"dusty", Material, FlagsOf(GroundMaterial::Dust) | FlagsOf(GroundMark::Marks)},
    {"slide", Kind, u64(GroundKind::Slide)},
    {"chute", Kind, u64(GroundKind::SecondSlide)},
    {"deep", Kind, u64(GroundKind::DeepWater)},
    {"climbable", Kind, u64(GroundKind::Climbable)},
    {"icy", Kind, u64(GroundKind::Skid)},
    {"sticky", Kind, u64(GroundKind::Sticky)},
    {"tufted", Growth, u64(GroundGrowth::First)},
};

void ReadTouch(SourceLine& line, Picture& picture) {
    const std::string name = line.Word("what it is like");
    const auto touch = std::ranges::find(Touches, name, &Touch::name);
    if (touch == std::end(Touches))
        return line.Fail("no surface can be \"" + name + "\"" +
                         Suggest(name, Touches | std::views::transform(&Touch::name)));
    picture.colFlag = u32((picture.colFlag & ~touch->clears) | touch->sets);
}

/// Reads how the picture moves: "drifts" ACROSS DOWN SECONDS, "pulses" LEAST SECONDS, "waves" HEIGHT SPEED, "waits" or
/// "once". False for any other word.
bool ReadMotion(SourceLine& line, Picture& picture) {
    MaterialAnimWriter& motion = picture.motion;
    const auto readDuration = [&] {
        const f32 seconds = line.Number("the seconds", 0.05f, 600);
        if (motion.duration != 0 && motion.duration != seconds) line.Fail("all its movements must take the same time");
        return motion.duration = seconds;
    };
    if (line.Take("drifts")) {
        const Vec2f way = {line.Number("the repeats across", -16, 16), line.Number("the repeats down", -16, 16)};
        if (way.x != std::floor(way.x) || way.y != std::floor(way.y))
            line.Fail("it must drift by whole repeats, or it jumps");
        motion.offset = {{0, VEC2F_NULL}, {readDuration(), way * -1}};
    } else if (line.Take("pulses")) {
        const f32 least = line.Number("the least of it", 0, 1), seconds = readDuration();
        motion.opacity = {{0, 1}, {seconds / 2, least}, {seconds, 1}};
    } else if (line.Take("waits")) {
        picture.waits = true;
    } else if (line.Take("once")) {
        motion.state = MaterialAnimFlag::Once;
    } else if (line.Take("waves")) {
        picture.waves = {line.Number("their height", 0.001f, 1), line.Number("their speed", 0, 20)};
        picture.renderFlags |= MaterialCode::Water;
    } else {
        return false;
    }
    return true;
}

/// picture NAME width height, then the words that sample/pictures/README.md explains, and these:
/// - "halo", for "free" shapes: nothing covers the picture while its middle can be seen.
/// - "once": the picture drifts or pulses only once.
/// - "called NAME": the game finds the picture by this name instead of its own. There can be several.
/// - "for SHEDPIC called LOADING_BITMAP": the picture fills the screen while a level loads. sample/pictures/screen.txt
///   tells how to say which level.
/// A picture for the screen that isn't "square" is painted in a high resolution.
Picture ReadHead(SourceLine& line) {
    const auto side = [&](const char* what) {
        const s32 size = s32(line.Number(what, 4, 512));
        if (size & (size - 1)) line.Fail(std::string(what) + " must be 4, 8, 16, 32, 64, 128, 256 or 512");
        return line.IsFailed() ? 4 : size;
    };
    Picture picture;
    picture.name = line.Word("a name");
    picture.width = side("the width");
    picture.height = side("the height");
    while (line.HasMore()) {
        if (line.Take("covers")) {
            picture.covers = {line.Number("the width it covers", 0, 32), line.Number("the height it covers", 0, 32)};
        } else if (line.Take("glow")) {
            picture.glow = line.Number("the glow", 0, 1);
        } else if (line.Take("adds")) {
            picture.renderFlags |= RenderFlag::Add;
        } else if (line.Take("for")) {
            constexpr f32 ScreenRatio = 4.0f / 3;
            picture.library = line.Word("a library");
            picture.pixelWidth = ScreenRatio * f32(picture.height) / f32(picture.width);
        } else if (line.Take("called")) {
            picture.called.push_back(line.Word("the name that the game looks for"));
        } else if (line.Take("square")) {
            picture.pixelWidth = 1;
        } else if (line.Take("is")) {
            ReadTouch(line, picture);
        } else if (line.Take("twosided")) {
            picture.renderFlags |= RenderFlag::TwoSided;
        } else if (line.Take("cutout")) {
            picture.cutOut = true;
        } else if (line.Take("halo")) {
            picture.renderFlags |= MaterialCode::Halo;
        } else if (!ReadMotion(line, picture)) {
            line.CheckEnd();
        }
    }
    // Water is drawn before other transparent things. Otherwise it could cover the ripples around a raft.
    if (picture.waves.x > 0 || (picture.colFlag & PrimitiveFlag::Liquid))
        picture.renderFlags |= RenderFlag::BeforeOthers;
    // Waves move only while their material's animation plays.
    if (picture.waves.x > 0 && picture.motion.duration == 0) picture.motion.duration = 1;
    MaterialAnimWriter& motion = picture.motion;
    const bool once = motion.state == MaterialAnimFlag::Once;
    if ((picture.waits || once) && motion.duration == 0) line.Fail(picture.name + " doesn't move");
    if (motion.duration > 0) motion.state = once ? u8(MaterialAnimFlag::Once) : u8(0);
    if (motion.duration > 0 && !picture.waits)
        motion.state |= MaterialAnimFlag::Playing | MaterialAnimFlag::StartOnReset;
    // A picture repeats in the direction in which it drifts.
    const Vec2f way = motion.offset.empty() ? VEC2F_NULL : motion.offset.back().value;
    if (picture.covers.x == 0 && way.x == 0) picture.renderFlags |= RenderFlag::ClampU;
    if (picture.covers.y == 0 && way.y == 0) picture.renderFlags |= RenderFlag::ClampV;
    return picture;
}

} // namespace

BitmapWriter Picture::Paint(s32 finer) const {
    Canvas canvas(width, height, finer);
    canvas.pixelWidth = pixelWidth;
    for (SourceLine line : recipe) canvas.Paint(line);
    return canvas.ToBitmap(cutOut);
}

/// Whether the picture has sharp edges, which would blur when the camera is close.
static bool HasEdges(const BitmapWriter& bitmap) {
    constexpr s32 Soft = 24; // the largest difference between neighbouring pixels, out of 255, that isn't an edge
    const auto differ = [&](u32 x, u32 y, u32 nextX, u32 nextY) {
        const auto a = bitmap.GetPixel(x, y), b = bitmap.GetPixel(nextX, nextY);
        return Abs(a.r - b.r) > Soft || Abs(a.g - b.g) > Soft || Abs(a.b - b.b) > Soft || Abs(a.a - b.a) > Soft;
    };
    for (u32 y = 1; y < bitmap.GetHeight(); ++y)
        for (u32 x = 1; x < bitmap.GetWidth(); ++x)
            if (differ(x, y, x - 1, y) || differ(x, y, x, y - 1)) return true;
    return false;
}

s32 Picture::GetFinenessOn(const Vec2f& size) const {
    constexpr f32 PixelsPerUnit = 250;
    constexpr s32 MostPixels = 1 << 19;          // which take 2 MB
    if (renderFlags & RenderFlag::Add) return 1; // light has no sharp edges
    const f32 units = (covers.x > 0 ? covers.x : size.x) * (covers.y > 0 ? covers.y : size.y);
    const f32 enough = Min(units * PixelsPerUnit * PixelsPerUnit, f32(MostPixels) / 4);
    s32 finer = 1;
    while (f32(finer * finer * width * height) <= enough) finer *= 2;
    return finer > 1 && !HasEdges(bitmap) ? 1 : finer;
}

static void AddPictures(const std::filesystem::path& file, Pictures& pictures, Mistakes& mistakes) {
    Picture* picture = nullptr;
    const auto paint = [&] {
        if (picture) picture->bitmap = picture->Paint(1);
    };
    for (SourceLine& line : ReadSource(file, mistakes)) {
        if (!line.Take("picture")) {
            if (picture)
                picture->recipe.push_back(line);
            else
                line.Fail("a picture must begin with \"picture\"");
            continue;
        }
        paint();
        const Picture head = ReadHead(line);
        const auto [entry, isNew] = pictures.emplace(head.name, head);
        if (!isNew) line.Fail("there is already a picture " + head.name);
        picture = &entry->second;
    }
    paint();
}

Pictures ReadPictures(const std::filesystem::path& folder, Mistakes& mistakes) {
    Pictures pictures;
    for (const std::filesystem::path& file : ListSources(folder, ".txt")) AddPictures(file, pictures, mistakes);
    return pictures;
}

void Picture::AddTo(DiscContents& disc, const std::string& archive, const std::string& group) const {
    constexpr s32 ScreenSide = 1024;
    const bool fillsScreen = !library.empty() && pixelWidth != 1;
    AddPixelsTo(disc, archive, group, fillsScreen ? ScreenSide / Max(width, height) : 1);
    AddMaterialTo(disc, archive, group);
}

void Picture::AddPixelsTo(DiscContents& disc, const std::string& archive, const std::string& group, s32 finer) const {
    const std::string resource = GetPixels(group);
    if (finer > 1)
        disc.AddLater(archive, "Bitmap_Z", resource, LinkBlock(name), [=, *this] { return Paint(finer); });
    else
        disc.Add(archive, "Bitmap_Z", resource, LinkBlock(name), bitmap);
}

void Picture::AddMaterialTo(DiscContents& disc, const std::string& archive, const std::string& group) const {
    constexpr f32 FullGlow = 0.5f; // the emissive value for a glow of 1: the game doubles the lit colour
    const std::string material = GetMaterial(group), pixels = GetPixels(group);
    MaterialWriter record{.emissive = VEC3F_ONE * (glow * FullGlow), .bitmaps = {pixels}};
    record.renderFlags |= renderFlags;
    if (glow >= 1) record.diffuse = VEC3F_NULL;
    record.colFlag = colFlag;
    record.params = {waves.x, waves.y, 0, 0};
    std::vector<std::string> needs = {pixels};
    if (motion.duration > 0) {
        AddAnimationTo(disc, archive, group);
        needs.push_back(GetAnimation(group));
    }
    disc.Add(archive, "Material_Z", material, LinkBlock(name, needs), record);
}

void Picture::AddAnimationTo(DiscContents& disc, const std::string& archive, const std::string& group) const {
    MaterialAnimWriter record = motion;
    record.material = GetMaterial(group);
    disc.Add(archive, "MaterialAnim_Z", GetAnimation(group), LinkBlock(name, {record.material}), record);
}
