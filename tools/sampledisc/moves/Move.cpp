/*
 * Collects what a text says about a move and turns it into an animation record. SetPose stores the
 * values of a pose as keys and remembers its time and targets. ToRecord then offers the rest value
 * at the pose times, and AddMotion writes each motion into the entry of its bone or part.
 */
#include "Move.h"
#include "Animation_Z.h"

Vec3f Target::GetRest() const {
    return channel == Channel::Scale || channel == Channel::Shown ? VEC3F_ONE : VEC3F_NULL;
}

void Move::SetPose(f32 time, const Pose& pose) {
    poseTimes.insert(time);
    for (const auto& [target, value] : pose) {
        motions[target].Set(time, value);
        posed.insert(target);
    }
}

namespace {

AnimationWriter::Bone& UseBone(AnimationWriter& record, const std::string& name) {
    const auto found = std::ranges::find(record.bones, name, &AnimationWriter::Bone::name);
    // A partial move starts with no bones in its record, so they come in only here, when a motion
    // or a message first names them.
    return found != record.bones.end() ? *found : record.bones.emplace_back(AnimationWriter::Bone{name});
}

CurveKeys<Vec3f> Stretched(CurveKeys<Vec3f> curve, const Vec3f& by) {
    // `in` and `out` grow by the same factor as the value, or the curve would change its shape
    // between keys.
    for (auto& key : curve)
        for (Vec3f* v : {&key.value, &key.in, &key.out}) *v = {v->x * by.x, v->y * by.y, v->z * by.z};
    return curve;
}

/// Adds the motion of a bone or a part to the record. False when a value is too large to be stored.
bool AddMotion(AnimationWriter& record, const Target& target, const Motion& motion, const Timing& timing,
               const MovingFigure& figure) {
    if (target.channel == Channel::Shown) {
        record.parts.push_back({target.name, Motion::FirstOf(motion.ToSteps(target.GetRest()))});
        return true;
    }
    // There is no check for a missing bone: Moves.cpp adds motions only for targets that pass its
    // Has.
    const RestBone& rest = *std::ranges::find(figure.bones, target.name, &RestBone::name);
    AnimationWriter::Bone& bone = UseBone(record, target.name);
    if (target.channel == Channel::Turn)
        bone.rotation = motion.ToRotations(timing, rest.rotation);
    else if (target.channel == Channel::Shift)
        bone.translation = motion.ToCurve(timing, target.GetRest(), rest.translation);
    else
        bone.scale = Stretched(motion.ToCurve(timing, target.GetRest()), rest.scale);
    return IsPackable(bone.translation) && IsPackable(bone.scale);
}

} // namespace

std::optional<AnimationWriter> Move::ToRecord(const MovingFigure& figure) const {
    AnimationWriter record{.duration = timing.duration, .blendFactor = blendFactor};
    if (timing.loops) record.flags |= AnimationFlag::Loops;
    if (sudden) record.flags |= AnimationFlag::NeverBlends;
    // Without an entry in the record, a bone would stay as the last move left it.
    if (!partial)
        for (const RestBone& bone : figure.bones) record.bones.push_back({bone.name});

    // `motion` is a copy, so the suggested values never get into `motions`.
    for (auto [target, motion] : motions) {
        if (posed.contains(target))
            for (f32 time : poseTimes) motion.Suggest(time, target.GetRest());
        if (!AddMotion(record, target, motion, timing, figure)) return {};
    }
    for (const auto& [bone, keys] : messages) UseBone(record, bone).messages = keys;
    // This comes last because messages can add bones, too.
    if (partial)
        for (AnimationWriter::Bone& bone : record.bones) bone.defaults = 0;
    return record;
}
