#include "SceneWords.h"
#include "ThingRules.h"
#include <algorithm>
#include <span>

namespace {

void ReadEmpty(Scene& scene, SourceLine& line, SceneNode& node) {
    scene.ReadWords(line, node);
    node.kind = node.GetOwnName();
}

/// text WORDS;WORDS: what the game reads about the thing
void ReadText(Scene& scene, SourceLine& line, SceneNode& node) {
    // If one of these gets a creature's text, the line isn't indented far enough: it was meant for a node below.
    constexpr const char* Holders[] = {"SUB_ROOT", "light", "fog", "MissionVolumeAgent_G"};
    std::string text = node.text;
    line.AppendText(text);
    if (HasKeyword(text, "GEN_NMY") && std::ranges::count(Holders, node.kind))
        return line.Fail("GEN_NMY belongs below a \"node\", where the creature appears");
    node.text = text;
    node.textLines.resize(size_t(std::ranges::count(node.text, ';')) + 1, &line);
}

struct Row {
    const char* word;
    SceneWord read;
};

// clang-format off
constexpr Row Things[] = {
    {"node", ReadEmpty},
    // Visible and solid
    {"floor", ReadFloor},
    {"wall", ReadWall},
    {"box", ReadBox},
    {"star", ReadStar},
    {"ramp", ReadRamp},
    {"surface", ReadSurface},
    {"thing", ReadThing},
    {"door", ReadDoor},
    {"sublevel", ReadSubLevel},
    // What the hero holds on to or balances on
    {"rope", ReadRope},
    {"beam", ReadBeam},
    {"pole", ReadPole},
    {"spot", ReadSpot},
    // Light, and what is visible but not solid
    {"light", ReadLight},
    {"lamp", ReadLamp},
    {"fog", ReadFog},
    {"sky", ReadSky},
    {"shapes", ReadShapes},
    {"flare", ReadFlare},
    {"particles", ReadParticles},
    // Invisible
    {"volume", ReadVolume},
    {"spline", ReadSpline},
    {"ways", ReadWays},
    {"camerazone", ReadCameraZone},
    {"occluder", ReadOccluder},
    {"region", ReadRegion},
    {"tree", ReadTree},
};

constexpr Row Details[] = {
    {"text", ReadText},
    {"solid", ReadPrimitive},
    {"glint", ReadGlint},
    // In the lines below a `surface`
    {"patch", ReadPatch},
    {"track", ReadTrack},
    {"bands", ReadBands},
    {"fence", ReadFence},
    {"grip", ReadGrip},
    // In the lines below `particles`
    {"spray", ReadSpray},
    {"timed", ReadTimed},
    {"aged", ReadAged},
    {"ground", ReadGround},
    // In the lines below anything that is animated
    {"animation", ReadAnimation},
    {"key", ReadKey},
    {"swings", ReadSwings},
    {"bobs", ReadBobs},
    {"follows", ReadFollows},
    {"note", ReadNoteKey},
};
// clang-format on

SceneWord Take(std::span<const Row> table, SourceLine& line) {
    const auto row = std::ranges::find_if(table, [&](const Row& each) { return line.Take(each.word); });
    return row == table.end() ? nullptr : row->read;
}

} // namespace

SceneWord TakeThing(SourceLine& line) { return Take(Things, line); }
SceneWord TakeDetail(SourceLine& line) { return Take(Details, line); }
