#include "AnimFrameWriter.h"
#include "AnimFrame_Z.h"
#include "Motion.h"
#include "Notes.h"
#include "SceneWords.h"

struct NodeAnimation {
    std::string name;
    Timing timing{};
    AnimFrameWriter record{};
    Motion shift{}, turn{}, scale{}, progress{}, color{}, ambient{};
};

static std::string ResourceOf(const Scene& scene, const std::string& name) { return scene.IdOf(name + "_ANIMATION"); }

std::string ReadAnimationName(Scene& scene, SourceLine& line) {
    const std::string name = line.Word("an animation"), resource = ResourceOf(scene, name);
    scene.Later([&scene, &line, name, resource] {
        if (std::ranges::count(scene.world.animations, resource) == 0) line.Fail("no animation " + name);
    });
    return resource;
}

/// Gives the node the pose in which its first animation begins. The game doesn't do this when it loads a level.
static void StoreFirstPose(const AnimFrameWriter& record, NodeWriter& node) {
    if (!record.follow.empty()) return;
    if (!record.translation.empty()) node.translation = record.translation[0].value;
    if (!record.rotation.empty()) node.rotation = record.rotation[0].value;
    if (!record.scale.empty()) node.scale = record.scale[0].value.x;
}

static void Write(Scene& scene, SourceLine& line, NodeAnimation& animation, SceneNode& node) {
    AnimFrameWriter& record = animation.record;
    const Timing& timing = animation.timing;
    const bool follows = !record.follow.empty();
    if (!follows && !animation.progress.IsEmpty()) return line.Fail(node.name + " has no path to go along");
    if (follows && animation.progress.IsEmpty()) animation.progress.Set(timing.duration, VEC3F_ONE);

    // On a path, shift and turn are added to those of the path.
    record.translation = animation.shift.ToCurve(timing, VEC3F_NULL, follows ? VEC3F_NULL : node.record.translation);
    record.rotation = animation.turn.ToRotations(timing, follows ? QUAT_NULL : node.record.rotation);
    record.scale = animation.scale.ToCurve(timing, VEC3F_ONE * node.record.scale);
    record.progress = Motion::FirstOf(animation.progress.ToCurve(timing, VEC3F_NULL));
    record.color = animation.color.ToLines(timing, VEC3F_NULL);
    record.ambient = animation.ambient.ToLines(timing, VEC3F_NULL);
    if (!IsPackable(record.scale)) return line.Fail(node.name + " grows too much");

    if (!(node.record.flags & NodeFlag::Animated)) StoreFirstPose(record, node.record);
    node.record.flags |= NodeFlag::Animated;
    if (follows || !record.translation.empty()) node.record.flags |= NodeFlag::MovedByAnimation;
    scene.Add("AnimFrame_Z", ResourceOf(scene, animation.name), LinkBlock(animation.name), record);
}

/// animation SECONDS [named NAME] [running] [once] [single] [steady]: an animation of the node, which usually loops.
/// - `running`: it starts with the level.
/// - `once`: it stops at its end.
/// - `single`: it stops at its end, and can't start again until it is reset.
/// - `steady`: it moves evenly from key to key, without easing.
void ReadAnimation(Scene& scene, SourceLine& line, SceneNode& node) {
    const auto animation = node.animation = std::make_shared<NodeAnimation>(NodeAnimation{node.name});
    AnimFrameWriter& record = animation->record;
    record.node = scene.IdOf(node.name);
    record.duration = animation->timing.duration = line.Number("the duration", 0.01f, 3600);
    while (line.HasMore()) {
        if (line.Take("named"))
            animation->name = line.Word("a name");
        else if (line.Take("running"))
            record.flags |= AnimFrameFlag::Playing | AnimFrameFlag::StartOnReset;
        else if (line.Take("once"))
            record.flags |= AnimFrameFlag::Once;
        else if (line.Take("single"))
            record.flags |= AnimFrameFlag::Once | AnimFrameFlag::Single;
        else if (line.Take("steady"))
            animation->timing.steady = true;
        else
            line.CheckEnd();
    }
    animation->timing.loops = !(record.flags & AnimFrameFlag::Once);

    const std::string resource = ResourceOf(scene, animation->name);
    if (std::ranges::count(scene.world.animations, resource) > 0)
        return line.Fail("there is already an animation " + animation->name + ": say how this one is \"named\"");
    scene.world.animations.push_back(resource);
    scene.Later([&scene, &line, &node, animation] { Write(scene, line, *animation, node); });
}

static NodeAnimation* FindAnimation(SourceLine& line, SceneNode& node) {
    if (!node.animation) line.Fail(node.name + " has no \"animation\" above this line");
    return node.animation.get();
}

/// key TIME, then one or more of: moved x y z, turned x y z, scaled s, along PART, color #RRGGBB, ambient #RRGGBB.
/// `along`: how far the node is along its path, from 0 to 1.
void ReadKey(Scene& scene, SourceLine& line, SceneNode& node) {
    NodeAnimation* animation = FindAnimation(line, node);
    if (!animation) return;
    const f32 time = animation->timing.ReadTime(line);
    const auto paint = [&](Motion& motion) {
        if (motion.IsEmpty() && time > 0) line.Fail("the first colour must be at time 0");
        motion.Set(time, Vec3f(line.Paint()));
    };
    do {
        if (line.Take("moved"))
            animation->shift.Set(time, line.Place());
        else if (line.Take("turned"))
            animation->turn.Set(time, Motion::ReadAngles(line));
        else if (line.Take("scaled"))
            animation->scale.Set(time, VEC3F_ONE * line.Number("the scale", 0.001f, 7.9f));
        else if (line.Take("along"))
            animation->progress.Set(time, VEC3F_ONE * line.Number("the part of the path", 0, 1));
        else if (line.Take("color"))
            paint(animation->color);
        else if (line.Take("ambient"))
            paint(animation->ambient);
        else
            line.Refuse("what changes");
    } while (line.HasMore());
    node.moves |= !animation->shift.IsEmpty() || !animation->turn.IsEmpty() || !animation->scale.IsEmpty();
}

/// swings x y z [times N] [late PART]: turns the node to and fro by these angles, N times in the animation. `late`: the
/// delay, as a fraction of one swing.
void ReadSwings(Scene& scene, SourceLine& line, SceneNode& node) {
    const Vec3f size = Motion::ReadAngles(line);
    if (NodeAnimation* animation = FindAnimation(line, node)) animation->turn.AddWave(size, Motion::ReadBeat(line));
    node.moves = true;
    line.CheckEnd();
}

/// bobs x y z [times N] [late PART]: moves the node to and fro by these distances. `times` and `late` are as for
/// `swings`.
void ReadBobs(Scene& scene, SourceLine& line, SceneNode& node) {
    const Vec3f size = line.Place();
    if (NodeAnimation* animation = FindAnimation(line, node)) animation->shift.AddWave(size, Motion::ReadBeat(line));
    node.moves = true;
    line.CheckEnd();
}

/// follows SPLINE [ahead SECONDS [level]]: moves the node along the spline.
/// - `ahead`: the node looks towards the place where it will be after that time.
/// - `level`: it doesn't tilt up or down.
void ReadFollows(Scene& scene, SourceLine& line, SceneNode& node) {
    NodeAnimation* animation = FindAnimation(line, node);
    if (!animation) return;
    if (!animation->record.follow.empty()) return line.Fail("an animation can follow only one path");
    node.moves = true;
    const std::string spline = line.Word("a spline");
    AnimFrameWriter::Follow& follow =
        animation->record.follow.emplace_back(AnimFrameWriter::Follow{scene.IdOf(spline)});
    if (line.Take("ahead")) follow.lookAhead = line.Number("how far it looks", 0.001f, animation->timing.duration);
    if (follow.lookAhead > 0 && line.Take("level")) follow.locks.y = 1;
    line.CheckEnd();
    scene.Later([&scene, &line, spline] {
        const SceneNode* path = scene.FindNode(spline);
        if (!path || path->record.object.empty()) line.Fail("no spline " + spline);
    });
}

/// note TIME, then what happens at that time of the animation: "starts", "stops" or "suspends" and the name of an
/// animation, or a message such as "sound CHIME"
void ReadNoteKey(Scene& scene, SourceLine& line, SceneNode& node) {
    NodeAnimation* animation = FindAnimation(line, node);
    if (!animation) return;
    const f32 time = animation->timing.ReadTime(line);
    const auto order = [&](u32 action) {
        InsertKey(animation->record.orders, time, {ReadAnimationName(scene, line), action});
    };
    do {
        if (line.Take("starts"))
            order(KeyStartStop_Z::Start);
        else if (line.Take("stops"))
            order(KeyStartStop_Z::Stop);
        else if (line.Take("suspends"))
            order(KeyStartStop_Z::Suspend);
        else if (const auto note = ReadNote(line, NotePlace::Node, scene.level, scene.disc)) {
            InsertKey(animation->record.notes, time, *note);
            if (note->id == TrackMessage::HideNode || note->id == TrackMessage::ShowNode)
                scene.Toggles(note->resource, line);
        } else {
            line.Refuse("what happens");
        }
    } while (line.HasMore());
}
