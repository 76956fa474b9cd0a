// Particle effects. sample/effects/README.md explains the usual words. These are the others, for a "spray":
// - "most 50": there are at most 50 particles at once.
// - "varies 30": some particles wobble less than others, by up to 30 %.
// - "about HEADING SPREAD", after "cone": the side to which the particles fly, give or take SPREAD. 0 is -X, 90 is -Z.
// - "along": the particles lie flat, and point where they fly.
// - "carried": the particles move with their node.
// - "always": the spray continues while no camera sees it.
// A "ground" can be tilted: "ground at 0 -0.35 0 turned 0 0 20".
#include "ParticlesWriter.h"
#include "SceneWords.h"

namespace {

/// A factor that changes over time. Its keys are at times from 0 (a particle appears, or a spray begins) to 1 (it
/// ends).
struct Factor {
    std::map<f32, f32> keys;

    /// The factor at a time from 0 to 1. Without keys it is 1. Before the first key and after the last it is constant.
    f32 At(f32 part) const {
        const auto to = keys.lower_bound(part);
        if (to == keys.end()) return keys.empty() ? 1 : keys.rbegin()->second;
        if (to == keys.begin()) return to->second;
        const auto from = std::prev(to);
        return std::lerp(from->second, to->second, (part - from->first) / (to->first - from->first));
    }
};
using Factors = std::map<std::string, Factor>;

/// Joins several factors into one curve, with a key wherever one of them has one.
template <class T>
Keys<T> Join(Factors& factors, const std::array<const char*, sizeof(T) / sizeof(f32)>& names, f32 unit = 1) {
    std::set<f32> parts;
    for (const char* name : names)
        for (const auto& key : factors[name].keys) parts.insert({0.0f, key.first});
    Keys<T> curve;
    for (f32 part : parts) {
        std::array<f32, sizeof(T) / sizeof(f32)> values;
        for (size_t i = 0; i < values.size(); ++i) values[i] = factors[names[i]].At(part) * unit;
        curve.push_back({part, std::bit_cast<T>(values)});
    }
    return curve;
}

struct Spray {
    SprayWriter record{.maxParticles = 0, .speed = 0, .width = 0.1f, .height = 0.1f};
    Factors timed, aged;

    SprayWriter Finish();
};

f32 Highest(const Factor& factor) {
    f32 highest = factor.At(0);
    for (const auto& key : factor.keys) highest = Max(highest, key.second);
    return highest;
}

SprayWriter Spray::Finish() {
    record.emitterCurve = Join<Vec2f>(timed, {"life", "speed"});
    record.emissionCurve = Join<Vec4f>(timed, {"size", "spin", "rate", "gravity"});
    record.emissionColorCurve = Join<Vec3f>(timed, {"red", "green", "blue"}, 255);
    record.particleCurve = Join<Vec4f>(aged, {"width", "spin", "speed", "alpha"});
    record.heightCurve = Join<f32>(aged, {"height"});
    record.gravityCurve = Join<f32>(aged, {"gravity"});
    record.colorCurve = Join<Vec3f>(aged, {"red", "green", "blue"}, 255);
    if (record.maxParticles == 0) {
        constexpr f32 Spare = 0.1f; // seconds: a dead particle takes up room until a frame later
        const f32 seconds = record.life * Highest(timed["life"]) + Spare + (record.flags & EmitterFlag::Burst ? 1 : 0);
        record.maxParticles = TruncToS16(f32(record.rate) * Highest(timed["rate"]) * seconds + 2);
    }
    return record;
}

bool ReadShape(SourceLine& line, SprayWriter& spray) {
    const auto angle = [&] { return line.Number("an angle", -360, 360) * Degree; };
    const auto length = [&] { return line.Number("a length", -Scene::MaxSize, Scene::MaxSize); };
    if (line.Take("cone")) {
        spray.a = angle(), spray.b = angle(), spray.c = 0, spray.d = 180 * Degree;
    } else if (line.Take("about")) {
        spray.c = angle(), spray.d = angle();
    } else if (line.Take("disc")) {
        spray.a = length(), spray.b = length(), spray.c = length();
        spray.flags |= EmitterFlag::Disc;
    } else if (line.Take("rectangle")) {
        spray.c = length() / 2, spray.a = length() / 2;
        spray.flags |= EmitterFlag::Rectangle;
    } else {
        return false;
    }
    return true;
}

bool ReadFlag(SourceLine& line, SprayWriter& spray) {
    using namespace EmitterFlag;
    constexpr std::pair<const char*, u32> Words[] = {
        {"flat", Flat},         {"upright", Upright},       {"along", Flat | AlongMotion}, {"burst", Burst},
        {"waits", StartPaused}, {"always", NeverSuspended}, {"carried", LocalSpace}};
    for (const auto& [word, bits] : Words)
        if (line.Take(word)) return spray.flags |= bits, true;
    return line.Take("once") && (spray.flags &= ~Loop, true);
}

void ReadNumbers(SourceLine& line, SprayWriter& spray) {
    const auto seconds = [&] { return line.Number("the seconds", 0.01f, 600); };
    const auto size = [&] { return line.Number("a size", 0.001f, Scene::MaxSize); };
    while (line.HasMore()) {
        if (line.Take("rate"))
            spray.rate = s16(line.Number("the particles a second", 1, 16'000));
        else if (line.Take("most"))
            spray.maxParticles = s16(line.Number("the number of particles", 1, 16'000));
        else if (line.Take("life"))
            spray.life = seconds();
        else if (line.Take("lasts"))
            spray.duration = seconds();
        else if (line.Take("size"))
            spray.width = size(), spray.height = size();
        else if (line.Take("speed"))
            spray.speed = line.Number("the speed");
        else if (line.Take("spin"))
            spray.spin = line.Number("the degrees a second") * Degree;
        else if (line.Take("gravity"))
            spray.gravity = line.Number("the gravity");
        else if (line.Take("wobble"))
            spray.wobbleAmplitude = size(), spray.wobblePeriod = seconds();
        else if (line.Take("varies"))
            spray.variation = line.Number("the percent", 0, 99);
        else if (line.Take("bounces"))
            spray.bounce = line.Number("the part that comes back", 0, 2),
            spray.friction = line.Number("the part that slides on", 0, 2), spray.flags |= EmitterFlag::Bounce;
        else if (!ReadShape(line, spray) && !ReadFlag(line, spray))
            line.CheckEnd();
    }
}

/// Reads what follows "timed" or "aged": a time from 0 to 1, then what changes, such as "alpha 0.5" or "color #RRGGBB".
void ReadFactors(SourceLine& line, Factors& factors, const std::set<std::string>& words) {
    const f32 part = line.Number("the part of the time", 0, 1);
    const auto take = [&](const std::string& word) { return line.Take(word.c_str()); };
    do {
        if (line.Take("color")) {
            const Color color = line.Paint();
            factors["red"].keys[part] = color.r, factors["green"].keys[part] = color.g;
            factors["blue"].keys[part] = color.b;
        } else if (words.contains("width") && line.Take("size")) {
            factors["width"].keys[part] = factors["height"].keys[part] = line.Number("the factor", 0, 7.99f);
        } else if (const auto word = std::ranges::find_if(words, take); word != words.end()) {
            factors[*word].keys[part] = line.Number("the factor", -7.99f, 7.99f);
        } else {
            line.Refuse("what changes");
        }
    } while (line.HasMore());
}

struct NodeEffect {
    std::vector<Spray> sprays;
    std::vector<Mat4x4> planes;
};

} // namespace

static void Write(Scene& scene, SourceLine& line, const SceneNode& node, NodeEffect& effect) {
    ParticlesWriter record{.planes = effect.planes};
    for (Spray& spray : effect.sprays) record.emitters.push_back(spray.Finish());
    const auto count = [&](u32 flag) {
        return size_t(std::ranges::count_if(record.emitters, [&](const SprayWriter& s) { return s.flags & flag; }));
    };
    if (record.emitters.empty()) return line.Fail(node.name + " has no \"spray\"");
    if ((count(EmitterFlag::Bounce) > 0) == effect.planes.empty())
        return line.Fail("what \"bounces\" needs a \"ground\", and the other way round");
    if (count(EmitterFlag::StartPaused) % record.emitters.size() != 0)
        return line.Fail("an effect waits only when each of its sprays \"waits\"");

    const std::string data = scene.IdOf(node.name + "_DATA");
    scene.Add("ParticlesData_Z", data, LinkBlock(node.name), record.GetData());
    scene.Add("Particles_Z", node.record.object, record.GetHeader(node.name, data), record);
}

/// Reads an effect. The lines below have its sprays.
void ReadParticles(Scene& scene, SourceLine& line, SceneNode& node) {
    NodeEffect& effect = node.parts.emplace<NodeEffect>();
    scene.ReadWords(line, node);
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, 1};
    scene.Later([&scene, &line, &node, &effect] { Write(scene, line, node, effect); });
}

static NodeEffect* FindEffect(SourceLine& line, SceneNode& node) {
    NodeEffect* effect = std::any_cast<NodeEffect>(&node.parts);
    if (!effect) line.Fail(node.name + " isn't made of \"particles\"");
    return effect;
}

static Spray* FindSpray(SourceLine& line, SceneNode& node) {
    NodeEffect* effect = FindEffect(line, node);
    if (effect && !effect->sprays.empty()) return &effect->sprays.back();
    return line.Fail(node.name + " has no \"spray\" above this line"), nullptr;
}

/// spray PICTURE, then its numbers
void ReadSpray(Scene& scene, SourceLine& line, SceneNode& node) {
    NodeEffect* effect = FindEffect(line, node);
    if (!effect) return;
    SprayWriter& spray = effect->sprays.emplace_back().record; // added even if there is no such picture, because the
                                                               // lines below are about this spray
    const Picture* picture = scene.FindPicture(line);
    if (!picture) return;
    spray.material = picture->GetMaterial(scene.level);
    ReadNumbers(line, spray);
}

/// timed PART: factors for the particles that are emitted at that fraction of the spray's duration
void ReadTimed(Scene&, SourceLine& line, SceneNode& node) {
    if (Spray* spray = FindSpray(line, node))
        ReadFactors(line, spray->timed, {"life", "speed", "size", "spin", "rate", "gravity"});
}

/// aged PART: factors for each particle at that fraction of its life
void ReadAged(Scene&, SourceLine& line, SceneNode& node) {
    if (Spray* spray = FindSpray(line, node))
        ReadFactors(line, spray->aged, {"width", "height", "spin", "speed", "alpha", "gravity"});
}

/// ground at x y z turned x y z: a plane that the effect's particles bounce on
void ReadGround(Scene& scene, SourceLine& line, SceneNode& node) {
    SceneNode plane;
    scene.ReadWords(line, plane);
    if (NodeEffect* effect = FindEffect(line, node)) effect->planes.push_back(plane.record.WorldMatrix());
}
