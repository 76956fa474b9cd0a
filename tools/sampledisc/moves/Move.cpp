#include "Move.h"
#include "Animation_Z.h"

Vec3f Target::GetRest() const {
    if (channel == Channel::Scale || channel == Channel::Shown) return VEC3F_ONE;
    return channel == Channel::Color ? VEC3F_HALF : VEC3F_NULL;
}

void Move::SetPose(f32 time, const Pose& pose) {
    poseTimes.insert(time);
    for (const auto& [target, value] : pose) {
        motions[target].Set(time, value);
        posed.insert(target);
    }
}

namespace {

template <class Item>
Item& FindOrAdd(std::vector<Item>& items, const std::string& name) {
    const auto found = std::ranges::find(items, name, &Item::name);
    return found != items.end() ? *found : items.emplace_back(Item{name});
}

/// Every number of a curve, changed in the same way.
template <class Change>
CurveKeys<Vec3f> Map(CurveKeys<Vec3f> curve, Change change) {
    for (auto& key : curve) key = {key.time, change(key.value), change(key.in), change(key.out)};
    return curve;
}

/// False when it is too large to be stored.
bool AddMotion(AnimationWriter& record, const Target& target, const Motion& motion, const Timing& timing,
               const MovingFigure& figure) {
    const auto rest = std::ranges::find(figure.bones, target.name, &RestBone::name);
    const auto bone = [&]() -> auto& { return FindOrAdd(record.bones, target.name); };
    const auto material = [&]() -> auto& { return FindOrAdd(record.materials, target.name); };
    if (target.channel == Channel::Turn) {
        bone().rotation = motion.ToRotations(timing, rest->rotation);
        return true;
    }

    const Vec3f offset = target.channel == Channel::Shift ? rest->translation : VEC3F_NULL;
    CurveKeys<Vec3f> curve = motion.ToCurve(timing, target.GetRest(), offset);
    switch (target.channel) {
    case Channel::Turn: break;
    case Channel::Shift: bone().translation = curve; break;
    case Channel::Scale:
        bone().scale = curve =
            Map(curve, [&s = rest->scale](const Vec3f& v) { return Vec3f(v.x * s.x, v.y * s.y, v.z * s.z); });
        break;
    case Channel::Shown:
        record.parts.push_back({target.name, Motion::FirstOf(motion.ToSteps(target.GetRest()))});
        break;
    case Channel::Weight: record.morphs.push_back({target.name, Motion::FirstOf(curve)}); break;
    case Channel::Color: material().diffuse = curve; break;
    case Channel::Glow: material().emissive = curve; break;
    case Channel::Spin: material().rotation = Motion::FirstOf(curve); break;
    case Channel::Slide:
        material().u = Motion::FirstOf(curve);
        material().v = Motion::FirstOf(Map(curve, [](const Vec3f& v) { return Vec3f(v.y, 0, 0); }));
        break;
    }
    return IsPackable(curve);
}

} // namespace

std::optional<AnimationWriter> Move::ToRecord(const MovingFigure& figure) const {
    AnimationWriter record{.duration = timing.duration, .blendFactor = blendFactor};
    if (timing.loops) record.flags |= AnimationFlag::Loops;
    if (sudden) record.flags |= AnimationFlag::NeverBlends;
    // A bone without an item would stay as the move before has left it.
    if (!partial)
        for (const RestBone& bone : figure.bones) record.bones.push_back({bone.name});

    for (auto [target, motion] : motions) {
        if (posed.contains(target))
            for (f32 time : poseTimes) motion.Suggest(time, target.GetRest());
        if (!AddMotion(record, target, motion, timing, figure)) return {};
    }
    for (const auto& [bone, keys] : messages) FindOrAdd(record.bones, bone).messages = keys;
    if (partial)
        for (AnimationWriter::Bone& bone : record.bones) bone.defaults = 0;
    return record;
}
