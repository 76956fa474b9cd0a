/*
 * Turns the text of one cutscene into an Rtc_Z record, with the nodes and cameras that the
 * cutscene adds to a level. AddCutscene reads the first line, has the body read line by line, and
 * then writes the nodes. While reading, `roles` collects what the text says about each node, and
 * `record` collects the messages of the whole cutscene. WriteNode then turns each role into tracks
 * of `record`, which is added last because it must be complete by then.
 */
#include "Cutscene.h"
#include "Notes.h"
#include "ObjectHeader.h"
#include "TrackMessage_Z.h"

void Cutscene::AddCutscene(const std::filesystem::path& file) {
    // At 540 seconds the last key is at 540 * 60 = 32400, which still fits below 32767.
    constexpr f32 Longest = 540; // seconds; some keys store sixtieths of a second as a signed 16-bit number
    SourceLine* opened = Open(file, "cutscene");
    if (!opened) return;
    SourceLine& first = *opened;
    const std::string name = first.ShortName("a cutscene's name");
    record.duration = first.Number("the seconds", 0.01f, Longest);
    if (first.Take("in")) script.place = first.Word("a level");
    first.CheckEnd();

    // Both must be set before the body is read: ReadMessages passes on `level`, and WriteLamp
    // names `archive` in its mistakes.
    level = "RTC_" + name, archive = "RTC/" + name + ".DGC";
    if (disc.HasFile(archive)) return first.Fail("there is already a cutscene " + name);
    const auto playsIt = [&](const OfLevel& declared) {
        const auto& [in, cutscene] = declared;
        return cutscene == name && (in.empty() || script.place.empty() || in == script.place);
    };
    // This only leaves a note. The cutscene is still read and written.
    if (std::ranges::none_of(disc.declared.cutscenes, playsIt))
        disc.Note(first, "it never plays, because user.tsc has no line \"AddRTC " +
                             (script.place.empty() ? "LEVEL" : script.place) + " " + name + " ...\"");
    ReadBody();
    if (!world.animations.empty() || !world.cameraZones.empty() || !world.graphs.empty())
        first.Fail("a cutscene can't have animations of nodes, zones or ways: those belong to a level");

    // Starts at 1 because WriteNode needs a parent, which the root doesn't have.
    for (size_t i = 1; i < nodes.size(); ++i) WriteNode(nodes[i]); // the list grows: a camera may add a node to look at
    script.Check(first);
    AddSharedData();
    Add("Rtc_Z", "DB:>RTC>" + name + "_RTC.TRTC", LinkBlock(name), record);
}

// ---- Reading

void Cutscene::ReadLine(SourceLine& line, s32 indent) {
    const s32 depth = indent + line.GetIndent();
    // Comes before ReadDetail, so a line that begins with "at" belongs to the whole cutscene even
    // if it is indented below a thing.
    if (line.Take("at")) return ReadMessages(line, false, record.messages);
    // False means that the line isn't a detail of the node above it, so it may still begin a new
    // node.
    if (ReadDetail(line, depth)) return;

    if (line.Take("use")) {
        SceneNode& node = AddNode(line, depth);
        if (!line.IsFailed()) ReadExisting(line, node);
    } else if (line.Take("camera")) {
        SceneNode& node = AddNode(line, depth);
        if (!line.IsFailed()) ReadCamera(line, node);
    } else {
        Scene::ReadLine(line, indent);
        // The scene has just added the lamp as the last node. Without this role, ReadKey would
        // refuse "color", "full" and "reach" for it.
        if (line.GetWords()[0] == "lamp") roles[&nodes.back()].kind = Role::Lamp;
    }
}

// Handles a line that is indented below a node. True means that the line was a detail, even if it
// had a mistake; false leaves it to ReadLine.
bool Cutscene::ReadDetail(SourceLine& line, s32 indent) {
    SceneNode& node = FindParent(indent);
    if (!node.parent) return false;
    Role& role = roles[&node];
    if (line.Take("key")) {
        ReadKey(line, node);
    } else if (line.Take("note")) {
        ReadMessages(line, true, role.notes);
    } else if (line.Take("swings")) {
        // Read in a statement of its own, because C++ doesn't fix the order in which arguments are
        // evaluated, and the size comes before the beat in the text.
        const Vec3f size = Motion::ReadAngles(line);
        role.turn.AddWave(size, Motion::ReadBeat(line));
    } else if (line.Take("bobs")) {
        const Vec3f size = line.Place();
        role.shift.AddWave(size, Motion::ReadBeat(line));
    } else if (line.Take("steady")) {
        role.steady = true;
    } else if (line.Take("acts")) {
        if (!(node.record.flags & NodeFlag::HasSkeleton)) line.Fail("an actor must be a \"thing\" with bones");
        role.animation = script.ReadMove(line, node.name, node.record.object);
    } else {
        return false;
    }
    line.CheckEnd();
    return true;
}

/// use NAME [at x y z] [turned x y z]: a thing of the level. Its keys move it from that position, or else from its
/// position in the level.
void Cutscene::ReadExisting(SourceLine& line, SceneNode& node) {
    // Must come before GetResource, which then answers the name in the level, such as
    // "SHED>CRATE", rather than an id of the cutscene.
    roles[&node].kind = Role::Existing;
    if (script.place.empty()) return line.Fail("say in the first line which level the cutscene plays \"in\"");
    if (node.parent->parent) return line.Fail("\"use\" can't be indented below another thing");
    const auto own = disc.placed.find(GetResource(node));
    if (own == disc.placed.end()) return line.Fail(script.place + " has no " + node.name);
    // Position and rotation are taken in the level's space, as the text gives them; PlaceInLevel
    // converts the tracks back later. The scale stays relative to the parent, and PlaceInLevel
    // leaves it alone.
    node.record.translation = own->second.WorldMatrix().GetTranslation();
    node.record.rotation = own->second.parentRotation * own->second.rotation;
    node.record.scale = own->second.scale;
    ReadWords(line, node);
    // Without a key, the thing would stay as the level has it.
    if (std::ranges::count(line.GetWords(), "at")) roles[&node].shift.Suggest(0, VEC3F_NULL);
    if (std::ranges::count(line.GetWords(), "turned")) roles[&node].turn.Suggest(0, VEC3F_NULL);
}

/// camera NAME at x y z sees x y z [fov ANGLE] [roll ANGLE] [near DISTANCE] [far DISTANCE]: a camera.
/// "watches NODE", instead of "sees x y z", points it at a node of the cutscene.
void Cutscene::ReadCamera(SourceLine& line, SceneNode& node) {
    Role& role = roles[&node];
    role.kind = Role::Camera;
    // Gives a camera without "fov" an angle of 50 degrees. A motion holds vectors, so a single
    // number is stored in all three parts and WriteCamera takes out the first.
    role.fov.Set(0, VEC3F_ONE * (50 * Degree));
    ReadWords(line, node, [&] {
        return line.Take("watches") ? (role.watched = line.Word("a thing"), true) : ReadLens(line, role, 0);
    });
    // Put off because the watched node may stand further down, and "sees" may come in a later key.
    // `line` and `role` are used after this method has ended, so they must keep their addresses.
    Later([this, &line, &role] {
        // The two sides are equal when both "sees" and "watches" are given and when neither is, so
        // both cases fail.
        if (role.watched.empty() == role.aim.IsEmpty()) line.Fail("a camera needs either \"sees\" or \"watches\"");
        if (!role.watched.empty() && !FindNode(role.watched)) line.Fail("the cutscene has no " + role.watched);
    });
}

/// key TIME, then what has changed by then
void Cutscene::ReadKey(SourceLine& line, SceneNode& node) {
    Role& role = roles[&node];
    const f32 time = GetTiming(role).ReadTime(line);
    // The body runs at least once, so a key with a time but no change is refused.
    do {
        // Stored as the distance from the node's own position: for a thing at 2 0 0, "at 5 0 0"
        // gives 3 0 0, the same as "moved 3 0 0".
        if (line.Take("at"))
            role.shift.Set(time, line.Place() - node.record.translation);
        else if (line.Take("moved"))
            role.shift.Set(time, line.Place());
        else if (role.kind != Role::Camera && line.Take("turned"))
            role.turn.Set(time, Motion::ReadAngles(line));
        else if (role.kind != Role::Camera && line.Take("scaled"))
            role.scale.Set(time, VEC3F_ONE * line.Number("the scale", 0.001f, 100));
        else if (!(role.kind == Role::Camera ? ReadLens(line, role, time)
                                             : role.kind != Role::Thing && ReadLamp(line, role, time)))
            line.Refuse("what changes", " of " + node.name);
    } while (line.HasMore());
}

/// Adds a key. If there is no key at time 0 yet, adds one with the same value there.
static void SetKey(Motion& motion, f32 time, const Vec3f& value) {
    // If the first "near" is 0.5 at second 2, the distance is 0.5 at second 0, too.
    motion.Suggest(0, value);
    motion.Set(time, value);
}

bool Cutscene::ReadLens(SourceLine& line, Role& role, f32 time) {
    if (line.Take("sees"))
        SetKey(role.aim, time, line.Place());
    else if (line.Take("fov"))
        role.fov.Set(time, VEC3F_ONE * (line.Number("the angle", 1, 119) * Degree));
    else if (line.Take("roll"))
        role.roll.Set(time, VEC3F_ONE * (line.Number("the angle", -180, 180) * Degree));
    else if (line.Take("near"))
        SetKey(role.nearClip, time, VEC3F_ONE * line.Number("the distance", 0.01f, 7.9f));
    else if (line.Take("far"))
        SetKey(role.farClip, time, VEC3F_ONE * line.Number("the distance", 0.1f, 1000));
    else
        return false;
    return true;
}

bool Cutscene::ReadLamp(SourceLine& line, Role& role, f32 time) {
    if (line.Take("color"))
        SetKey(role.color, time, Vec3f(line.Paint()));
    else if (line.Take("full"))
        SetKey(role.full, time, VEC3F_ONE * line.Number("the distance", 0, 7.9f));
    else if (line.Take("reach"))
        SetKey(role.reach, time, VEC3F_ONE * line.Number("the distance", 0.01f, 7.9f));
    else
        return false;
    return true;
}

/// Reads a message that the engine itself carries out, such as "cut". The message is for the track of the whole
/// cutscene, not for that of a thing. Nothing when the next word isn't such a message.
std::optional<MessageWriter> Cutscene::ReadDirection(SourceLine& line) {
    using namespace TrackMessage;
    // Cuts off a fraction, so 12.9 becomes 12. `low` must not be negative, because the result is
    // unsigned.
    const auto whole = [&](const char* what, f32 low, f32 high) { return u32(line.Number(what, low, high)); };
    if (line.Take("cut")) {
        const std::string name = line.Word("a camera");
        // Put off so that the camera may stand further down in the text. `name` is copied because
        // the local one is gone by then.
        Later([this, &line, name] {
            const SceneNode* camera = FindNode(name);
            if (!camera || roles[camera].kind != Role::Camera) line.Fail("no camera " + name);
        });
        return MessageWriter{.id = Cut, .name = name};
    }
    if (line.Take("bands")) {
        if (line.Take("off")) return MessageWriter{BandsOut, whole("the frames", 0, 255)};
        if (line.Take("color")) {
            // Adding a half rounds instead of cutting off: 0.5 * 255 + 0.5 = 128. The colour 1,
            // 0.5, 0 is then packed as 0xFF8000.
            const Vec3f color = Vec3f(line.Paint()) * 255 + VEC3F_HALF;
            return MessageWriter{BandsColor, u32(color.x) << 16 | u32(color.y) << 8 | u32(color.z)};
        }
        // These are read first because the frames come last in the text. "bands 10 12 25" is
        // packed as 25 << 16 | 10 << 8 | 12, which is 0x190A0C.
        const u32 top = whole("the percent above", 0, 50), bottom = whole("the percent below", 0, 50);
        return MessageWriter{BandsIn, whole("the frames", 0, 255) << 16 | top << 8 | bottom};
    }
    if (line.Take("overlay")) {
        if (line.Take("off")) return MessageWriter{OverlayOff};
        const Picture* picture = FindPicture(line);
        return MessageWriter{.id = Overlay, .resource = picture ? IdOf(picture->name + "_PICTURE") : ""};
    }
    if (line.Take("loop")) return MessageWriter{LoopStart};
    if (line.Take("again")) return MessageWriter{LoopEnd, whole("how often", 1, 65'535)};
    // Lets ReadMessages try its other readers.
    return {};
}

/// TIME, then one or more messages
void Cutscene::ReadMessages(SourceLine& line, bool onNode, Keys<MessageWriter>& track) {
    using namespace TrackMessage;
    // The limit is the duration from the first line, which must therefore be read before the body.
    const f32 time = line.Number("the time", 0, record.duration);
    do {
        // The readers are tried in turn, and the first that knows the next word makes the message.
        // Directions and orders are only for the whole cutscene; ReadNote is the last resort for
        // both.
        std::optional<MessageWriter> message = onNode ? script.ReadNote(line) : ReadDirection(line);
        if (!message && !onNode) message = script.ReadOrder(line, time);
        if (!message) message = ReadNote(line, NotePlace::Node, level, disc);
        if (!message) return line.Refuse("what happens");
        const s32 id = message->id;
        const bool needsNode = id == Hide || id == TrackMessage::Show || id == StopSound;
        // These ranges depend on the order of the ids in TrackMessage. A new id between them would
        // be counted in.
        const bool needsLevel = (id >= LightOn && id <= ResumeParticles) || (id >= HideNode && id <= ResetMaterial);
        // Messages for a node fail on the track of the whole cutscene; those for a level fail on
        // both kinds of track.
        if (needsNode ? !onNode : needsLevel) line.Fail("this message has no effect here");
        const auto spoken = disc.spoken.find(s32(message->value));
        // If a line of 3.4 seconds starts at second 8 of a cutscene of 10 seconds, it ends at
        // 11.4, and the mistake names second 12.
        if (onNode && id == Dialog && spoken != disc.spoken.end() && time + spoken->second > record.duration)
            line.Fail("the cutscene ends before this line, which lasts until second " +
                      std::to_string(s32(time + spoken->second) + 1));
        InsertKey(track, time, *message);
    } while (line.HasMore());
}

// ---- Writing

std::string Cutscene::GetResource(const SceneNode& node) {
    return roles[&node].kind == Role::Existing ? script.place + ">" + node.name : IdOf(node.name);
}

/// Converts a track from the level's space, in which the text gives positions, to the space of the node's parent.
static void PlaceInLevel(RtcWriter::NodeTrack& track, const NodeWriter& own) {
    // For a rotation of length 1, the conjugate is the inverse.
    const Quat back = own.parentRotation.Conjugate();
    for (auto& key : track.translation) {
        // Undoes the parent's shift, rotation and scale in that order. With an unturned parent at
        // 10 0 0 and a scale of 2, the position 14 0 0 becomes 2 0 0.
        key.value = back * (key.value - own.parentMatrix.GetTranslation()) / own.parentScale;
        // Paces are differences, not positions, so the parent's position isn't subtracted.
        for (Vec3f* pace : {&key.in, &key.out}) *pace = back * *pace / own.parentScale;
    }
    for (auto& key : track.rotation) key.value = back * key.value;
}

void Cutscene::WriteNode(SceneNode& node) {
    const Role& role = roles[&node];
    const Timing timing = GetTiming(role);
    // Taken before the node is added, so it is the node's own place in the list, to which its
    // tracks refer.
    const s16 index = s16(record.nodes.size());
    // Finds only nodes that are already written, so a parent must come before its children. A node
    // directly below the root gets -1 instead.
    const auto parent = std::ranges::find(record.nodes, node.parent->name, &RtcWriter::Node::name);
    record.nodes.push_back({.name = node.name,
                            .resource = GetResource(node),
                            .existing = role.kind == Role::Existing,
                            .parent = node.parent->parent ? s32(parent - record.nodes.begin()) : -1});

    // Nodes without keys need a track, too. Without one, RtcPlayer_Z wouldn't give a figure the light and shadow of the
    // ground below it.
    record.nodeTracks.push_back({.name = node.name,
                                 .node = index,
                                 .translation = role.shift.ToCurve(timing, VEC3F_NULL, node.record.translation),
                                 .scale = role.scale.ToCurve(timing, VEC3F_ONE * node.record.scale),
                                 .rotation = role.turn.ToRotations(timing, node.record.rotation),
                                 .messages = role.notes});
    if (role.kind == Role::Existing) PlaceInLevel(record.nodeTracks.back(), disc.placed[GetResource(node)]);
    // Must come before the node is added below, because it sets the object in the node's record.
    if (role.kind == Role::Camera) WriteCamera(node, role, index);
    if (!role.color.IsEmpty() || !role.full.IsEmpty() || !role.reach.IsEmpty()) WriteLamp(node, role, index);
    if (!role.animation.empty()) record.actors.push_back({node.name, index, node.record.object, role.animation});
    // A thing of the level already has its node there, so the cutscene adds only tracks for it.
    if (role.kind != Role::Existing) Add("Node_Z", IdOf(node.name), LinkBlock(node.name), node.record);
}

void Cutscene::WriteCamera(SceneNode& node, const Role& role, s16 index) {
    const auto curve = [&](const Motion& motion) {
        return Motion::FirstOf(motion.ToCurve(GetTiming(role), VEC3F_NULL));
    };
    record.cameraTracks.push_back(
        {node.name, index, curve(role.roll), curve(role.fov), curve(role.farClip), curve(role.nearClip)});

    const SceneNode* target = FindNode(role.watched);
    // With "sees", the camera looks at an extra node that moves along the aim's keys. It joins the
    // end of `nodes`, so the loop in AddCutscene writes it later.
    if (!target) {
        target = &AddNode({.name = node.name + "_AIM", .parent = node.parent});
        roles[target] = {.shift = role.aim, .steady = role.steady};
    }
    node.record.object = IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, 1};
    const u32 flags = ObjectFlag::NoDrawGrid | ObjectFlag::NoCollisionGrid | ObjectFlag::Ambience;
    Add("Camera_Z", node.record.object, ObjectHeader{.name = node.name, .type = CAMERA_Z, .flags = flags},
        CameraWriter{.target = GetResource(*target)});
}

void Cutscene::WriteLamp(const SceneNode& node, const Role& role, s16 index) {
    const auto curve = [&](const Motion& motion) {
        const CurveKeys<Vec3f> keys = motion.ToCurve(GetTiming(role), VEC3F_NULL);
        // A curve that can't be packed is left empty and reported under the archive's name, as
        // there is no source line at hand here.
        if (IsPackable(keys)) return keys;
        mistakes.push_back(archive + ": the light of " + node.name + " changes too fast");
        return CurveKeys<Vec3f>();
    };
    // The colour needs all three parts of its keys; the two distances are single numbers, so the
    // first part is enough.
    record.omniTracks.push_back(
        {node.name, index, curve(role.color), Motion::FirstOf(curve(role.full)), Motion::FirstOf(curve(role.reach))});
}
