// Builds a door to another level from one line of a scene.
#include "SceneWords.h"

namespace {

// The door swings open when Nib comes near, and is heard shutting when he goes through. Once the other level has been
// opened, the door is open from the start, without its cobweb. It leans towards the wall: more than half a turn needs a
// key in between, or the door would turn the other way. The last volume changes the level. It is just deep enough for
// Nib to reach it with a crate in his arms: a deeper one would catch more of those who only walk past.
constexpr char Door[] = R"(thing FRAME_TO_{there} is DOORWAY
wall WAY_TO_{there} at 0 0 -0.004 size 0.26 0.36 picture WAY_TO_{there} thin
node HINGE_TO_{there} at 0.13 0 -0.04
  animation 0.4 single
    key 0.2 turned 0 -94 0
    key 0.4 turned 0 -187 0
    note 0.02 sound DOOR_OPENS
  wall LEAF_TO_{there} at -0.13 0.008 0 size 0.26 0.352 picture DOOR_TO_{there} thin
    animation 1 once
      note 0.02 sound DOOR_SHUTS
volume SILL_OF_{there} at 0 0.1 -0.09 size 0.2 0.2 0.1 agent VolumeAgent_Z starts LEAF_TO_{there}
volume {there} at 0 0.1 0 size 0.12 0.2 0.1 agent ChangeLevelVolumeAgent_G
  text {text}
)";
constexpr char Cobweb[] = "  wall COBWEB_TO_{there} at 0.06 0.12 -0.045 size 0.14 0.14 picture COBWEB thin\n";
constexpr char Opener[] =
    "  volume OPEN#{there} at 0 0 -0.35 size 0.6 0.2 0.7 agent VolumeAgent_Z starts HINGE_TO_{there}\n";
// Where Nib stands when he comes back through the door, and the point that he faces.
constexpr char Arrival[] = R"(node Plot1_{there} at {aside} 0 -1.2
node Start_Base_{there} at {aside} 0.5 -2.2
)";

void FillIn(std::string& text, const std::string& gap, const std::string& words) {
    for (size_t at = 0; (at = text.find(gap, at)) != std::string::npos; at += words.size())
        text.replace(at, gap.size(), words);
}

} // namespace

/// door LEVEL [aside DISTANCE] [asks] [like OTHER]: a door to that level.
/// - `aside`: how far to the side of the door the hero stands when he comes back.
/// - `asks`: a menu asks the player before the hero leaves.
/// - `like`: for a level without a door back. The hero arrives there as if he came from the level OTHER.
void ReadDoor(Scene& scene, SourceLine& line, SceneNode& node) {
    const std::string there = node.name;
    scene.Rename(node, "DOOR_TO_" + there);
    std::string like;
    f32 aside = 0;
    bool asks = false;
    scene.ReadWords(line, node, [&] {
        if (line.Take("aside"))
            aside = line.Number("the distance", -Scene::MaxSize, Scene::MaxSize);
        else if (line.Take("asks"))
            asks = true;
        else if (line.Take("like"))
            like = line.Word("a level");
        else
            return false;
        return true;
    });

    // If there is no such level, report only that. Otherwise the missing pictures of the door would be reported, too.
    const std::set<std::string>& levels = scene.disc.declared.levels;
    if (levels.contains(scene.level) && !levels.contains(there))
        return line.Fail("no level " + there + Suggest(there, levels));

    const bool leadsBack = like.empty();
    std::string text;
    for (const char* lines : {Door, leadsBack ? Cobweb : "", Opener, leadsBack ? Arrival : ""}) text += lines;
    FillIn(text, "{there}", there);
    FillIn(text, "{aside}", std::to_string(aside));
    FillIn(text, "{text}", "LOCKED;START_BASE " + (leadsBack ? scene.level : like) + (asks ? ";WITHMENU" : ""));
    scene.ReadBelow(node, line, text);
}
