#include "KnownWords.h"
#include "Message_G.h"
#include "ObjectHeader.h"
#include "SceneWords.h"
#include "ThingRules.h"
#include "VolumeWriter.h"

static size_t ReadSlot(SourceLine& line) { return size_t(line.Number("the slot", 0, VolumeWriter::NbParams - 1)); }

static s32 ReadMessage(SourceLine& line) { return s32(line.Number("the message", 1, 0xFFFF)); }

/// Reads what the volume's agent needs:
///     link SLOT NODE, float SLOT NUMBER      a node or a number for the agent; slots count from 0 to 11
///     in MESSAGE, out MESSAGE                sent to whoever comes in or leaves (Message_G.h). 165 moves the hero to
///                                            the node below the volume
///     starts ANIMATION                       an animation of a node, which the agent starts; there can be several
///     after SECONDS                          the delay before these animations start
///     animates PICTURE                       a moving picture, which the agent starts or shows on the screen. The
///                                            counter of a mission can have three: its icon, its halo and its flash
///     material PICTURE                       a picture that the volume's mission shows. Some missions need several, in
///                                            a certain order, as in sample/levels/study/gallery.station
static bool ReadParameter(Scene& scene, SourceLine& line, VolumeWriter& volume) {
    if (line.Take("link")) {
        const size_t slot = ReadSlot(line);
        const std::string name = line.Word("a node");
        volume.nodes.resize(VolumeWriter::NbParams);
        scene.Toggles(volume.nodes[slot] = scene.IdOf(name), line);
    } else if (line.Take("float")) {
        const size_t slot = ReadSlot(line);
        volume.numbers.resize(VolumeWriter::NbParams);
        volume.numbers[slot] = line.Number("the slot's value");
    } else if (line.Take("in")) {
        volume.inMessage = ReadMessage(line);
    } else if (line.Take("out")) {
        volume.outMessage = ReadMessage(line);
    } else if (line.Take("starts")) {
        volume.nodeAnims.push_back(ReadAnimationName(scene, line));
    } else if (line.Take("animates")) {
        if (const Picture* picture = scene.FindPicture(line)) {
            if (picture->motion.duration <= 0) line.Fail(picture->name + " doesn't move");
            const bool isForScreen = volume.agent == "MissionVolumeAgent_G" || volume.agent == "DetectVolumeAgent_G";
            if (!isForScreen && !picture->waits)
                line.Fail(picture->name + " moves by itself: its picture has to say \"waits\"");
            volume.materialAnims.push_back(scene.UseAnimation(*picture));
        }
    } else if (line.Take("material")) {
        if (const Picture* picture = scene.FindPicture(line))
            volume.materialAnims.push_back(scene.UseAnimation(*picture));
    } else if (line.Take("after")) {
        volume.startDelay = line.Number("the delay", 0, 3600);
    } else {
        return false;
    }
    return true;
}

/// The slots in which volumes have the number of a text.
constexpr std::pair<const char*, size_t> TextSlots[] = {{"EvenementVolAgent_G", 0}, {"MissionVolumeAgent_G", 5}};

/// size x y z agent CLASS: a box around its place, whose agent notices who comes in, stays and leaves
void ReadVolume(Scene& scene, SourceLine& line, SceneNode& node) {
    Vec3f size = VEC3F_ONE;
    VolumeWriter volume;
    scene.ReadWords(line, node, [&] {
        if (line.Take("size"))
            size = Scene::ReadSize(line);
        else if (line.Take("agent"))
            volume.agent = line.Word("the agent's class");
        else
            return ReadParameter(scene, line, volume);
        return true;
    });
    if (volume.agent.empty()) return line.Fail(node.name + " has no agent");
    if (!KnownWords::IsVolumeClass(volume.agent))
        line.Fail("no volume has an agent " + volume.agent + Suggest(volume.agent, GetVolumeClasses()));
    node.kind = volume.agent;
    for (const auto& [agent, slot] : TextSlots)
        if (const s32 text = slot < volume.numbers.size() ? s32(volume.numbers[slot]) : 0;
            text > 0 && volume.agent == agent && !scene.disc.declared.texts.contains(text))
            line.Fail("no text " + std::to_string(text));
    if (constexpr size_t Spoken = 2; volume.agent == "EvenementVolAgent_G" && volume.numbers.size() > Spoken)
        if (volume.numbers[Spoken] == 1) scene.disc.CheckSpoken(s32(volume.numbers[0]), line);
    node.size = size;
    node.teleports = volume.inMessage == msg_teleport_execute;
    if (node.teleports && (volume.nodes.empty() || volume.nodes[0].empty()))
        return line.Fail("a teleport needs a \"link 0\": where it leads");
    for (const std::string& link : volume.nodes) node.links.push_back(link.substr(link.rfind('>') + 1));
    node.nbPictures = volume.materialAnims.size();
    volume.boxes = {VolumeWriter::Box(VEC3F_NULL, size)};
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, size.GetNorm() / 2};
    scene.Add(
        "CollisionVol_Z", node.record.object,
        ObjectHeader{
            .name = node.name, .type = COLLISIONVOL_Z, .flags = ObjectFlag::NoDrawGrid, .halfExtents = size * 0.5f},
        volume);
}
