// What the hero holds on to or balances on.
#include "Model.h"
#include "SceneWords.h"
#include "SplineWriter.h"
#include <algorithm>

namespace {

void Say(SceneNode& node, const std::string& words) { node.text += (node.text.empty() ? "" : ";") + words; }

/// Reads a curve, and the words that a rope, a beam and a pole share:
///     picture NAME, or unseen          unseen: another thing shows the cord
///     radius R
///     gives PART                       how far the hero's weight pulls a sagging cord taut, from 0 to 1 (fully)
///     blocked start, blocked end       the hero can't walk off the cord there
SplineWriter ReadCord(Scene& scene, SourceLine& line, SceneNode& node, const char* kind) {
    Say(node, kind);
    node.kind = "rope";
    bool gives = false, hasLook = false;
    const SplineWriter curve = ReadCurve(scene, line, node, [&] {
        if (line.Take("unseen")) {
            // The cord needs no picture, because another thing is seen in its place.
            hasLook = true;
        } else if (line.Take("picture")) {
            hasLook = true;
            const Picture* picture = scene.FindPicture(line);
            if (picture) scene.UseAnimation(*picture), Say(node, "TEXTURE " + picture->name + ";GOURAUD 128 128 128");
        } else if (line.Take("radius")) {
            Say(node, "RADIUS " + std::to_string(100 * line.Number("the radius", 0.001f, 1)));
        } else if (line.Take("gives")) {
            Say(node, "RIGIDITE " + std::to_string(1 - line.Number("the part", 0.01f, 1)));
            gives = true;
        } else if (line.Take("blocked")) {
            const std::string end = line.Word("start or end");
            if (end != "start" && end != "end") line.Fail("say \"blocked start\" or \"blocked end\"");
            Say(node, "BLOCKAT" + ToUpper(end));
        } else {
            return false;
        }
        return true;
    });
    if (!hasLook)
        line.Fail(node.name + " can't be seen: give it a \"picture\", or say \"unseen\" if another thing shows it");
    if (gives && curve.sag == 0) line.Fail(node.name + " can't \"give\" unless it \"sags\"");
    return curve;
}

} // namespace

void ReadRope(Scene& scene, SourceLine& line, SceneNode& node) { ReadCord(scene, line, node, "EQUILIBRE"); }
void ReadBeam(Scene& scene, SourceLine& line, SceneNode& node) { ReadCord(scene, line, node, "EQUILIBRE;CANFALL NO"); }

void ReadPole(Scene& scene, SourceLine& line, SceneNode& node) {
    const std::vector<Vec3f> ends = ReadCord(scene, line, node, "POLE").through;
    if (line.IsFailed()) return;
    if (ends.front().y != ends.back().y) return line.Fail("a pole must be level");
    // The game uses the position of the pole's node to tell whether the hero has passed the pole.
    if (ends.front() != -ends.back()) line.Fail("a pole's place must be its middle");
}

/// A perch to jump onto. With "is MODEL", a figure with bones that are perches: POINT_JUMP0 to POINT_JUMP9. The figure
/// plays its move 57 when the hero lands on it, and its move 1 when he jumps off.
void ReadSpot(Scene& scene, SourceLine& line, SceneNode& node) {
    const std::string spotName = "POINT_JUMP", name = spotName + "#" + node.name;
    scene.CheckNewName(name, node.name, line);
    if (line.IsFailed()) return;
    scene.Rename(node, name);
    const std::vector<std::string>& words = line.GetWords();
    const auto is = std::ranges::find(words, "is");
    if (is == words.end()) node.kind = spotName;
    if (is == words.end()) return scene.ReadWords(line, node);
    ReadThing(scene, line, node);
    if (line.IsFailed()) return;
    const auto isSpot = [&](const auto& bone) { return bone.name.starts_with(spotName); };
    if (std::ranges::none_of(scene.models.at(is[1]).skeleton.bones, isSpot))
        line.Fail(is[1] + " has no bone POINT_JUMP0");
}
