// What the tracks of an animation do to a skeleton.
#include "Animation_Z.h"
#include "Material_Z.h"
#include "Skel_Z.h"

/// Finds a track's value at `time`, using only the keys in `range`. False for a range without keys; `out` then stays as
/// it was.
template <class Track>
static bool Evaluate(const Track& track, const KeyRange_Z& range, f32 time, typename Track::Value& out, s16& hint) {
    // The track answers the key it used, which is passed back in as the hint for the next search.
    // Each track that is played needs a hint of its own.
    hint = s16(track.GetCctValue(range.first, range.count, time, out, hint));
    return range.count > 0;
}

// ---- Bones

BonePose_Z::BonePose_Z(const BoneNode_Z& bone)
    : rotation(bone.GetRotation()), scale(bone.GetScale()), translation(bone.GetTranslation()) {}

// Finds each part of the pose in turn: from the item's keys, else from the bone at rest if the
// item's `defaults` ask for it. Where neither applies, the part keeps the value with which `pose`
// came in. For the rotation, the plain track goes before the Bezier track.
void AnimationNodeData_Z::GetCct(f32 time, const AnimationConcatNode_Z& item, const BoneNode_Z* rest,
                                 const AnimationNodeModifier_Z* modifier, BonePose_Z& pose) const {
    const auto takeRest = [&](u16 which, auto& out, auto get) {
        if (!rest || !(item.defaults & which)) return false;
        out = (rest->*get)();
        return true;
    };
    // Starts without hints and drops the new ones, since `time` needn't be near that of an earlier
    // call.
    AnimationNodeKeyId_Z fromStart;
    if (!Evaluate(rotation, item.rotation, time, pose.rotation, fromStart.rotation) &&
        !Evaluate(bezierRotation, item.bezierRotation, time, pose.rotation, fromStart.rotation))
        takeRest(item.RestRotation, pose.rotation, &BoneNode_Z::GetRotation);
    const bool scaled = Evaluate(scale, item.scale, time, pose.scale, fromStart.scale) ||
                        takeRest(item.RestScale, pose.scale, &BoneNode_Z::GetScale);
    const bool moved = Evaluate(translation, item.translation, time, pose.translation, fromStart.translation) ||
                       takeRest(item.RestTranslation, pose.translation, &BoneNode_Z::GetTranslation);
    // Only a value that was just replaced gets the modifier. The overload below starts from the
    // bone's current pose, so adding to an untouched value would make the bone grow or drift
    // further with each call.
    if (modifier && scaled) pose.scale += modifier->scale;
    if (modifier && moved) pose.translation += modifier->translation;
}

void AnimationNodeData_Z::GetCct(f32 time, const AnimationConcatNode_Z& item, const BoneNode_Z* rest,
                                 const AnimationNodeModifier_Z* modifier, BoneNode_Z& bone) const {
    BonePose_Z pose(bone);
    GetCct(time, item, rest, modifier, pose);
    bone.SetRotation(pose.rotation);
    bone.SetScale(pose.scale);
    bone.SetTranslation(pose.translation);
}

// The cheaper step for a running animation: it sets only what has at least two keys. A single key
// or a rest value doesn't change with time, so GetCct must have put it on the bone beforehand.
void AnimationNodeData_Z::UpdateCct(f32 time, const AnimationConcatNode_Z& item, AnimationNodeKeyId_Z& hints,
                                    const AnimationNodeModifier_Z* modifier, BoneNode_Z& bone) const {
    const auto changes = [time](const auto& track, const KeyRange_Z& range, auto& out, s16& hint) {
        return range.count > 1 && Evaluate(track, range, time, out, hint);
    };
    Quat q;
    // Both rotation tracks can share one hint, because the second is evaluated only when the first
    // has fewer than two keys for this bone.
    if (changes(rotation, item.rotation, q, hints.rotation) ||
        changes(bezierRotation, item.bezierRotation, q, hints.rotation))
        bone.SetRotation(q);
    Vec3f v;
    if (changes(scale, item.scale, v, hints.scale)) bone.SetScale(modifier ? v + modifier->scale : v);
    if (changes(translation, item.translation, v, hints.translation))
        bone.SetTranslation(modifier ? v + modifier->translation : v);
}

void AnimationNodes_Z::GetExtNodeCct(f32 time, Skel_Z& skeleton) const {
    for (const AnimationConcatNode_Z& item : items)
        if (BoneNode_Z* bone = skeleton.GetBoneNode(item.id))
            data.GetCct(time, item, skeleton.GetOrgBoneNode(item.id), nullptr, *bone);
}

/// Fills two keys with a curve that starts without easing in, and overshoots `to` a little before it ends there.
static void SetWay(KeyVec3fComp_Z* keys, const Vec3f& from, const Vec3f& to, f32 length) {
    keys[0].time = 0;
    // The differences grow with the distance. For a bone that is already at its target they are
    // zero, and both keys hold the same value.
    keys[0].Set(from, VEC3F_NULL, to - from);
    keys[1].time = length;
    keys[1].Set(to, from - to, VEC3F_NULL);
}

// Builds a transition of `length` seconds from the skeleton's present pose to the pose of this
// animation at `time`. Each bone gets two keys in each of three tracks: one at 0 and one at
// `length`. Rotations from either kind of track end up in the plain one.
void Animation_Z::BuildSmooth(f32 time, f32 length, Skel_Z& skeleton, AnimationNodes_Z& out) const {
    const s32 nbKeys = 2 * nodes.items.GetSize();
    AnimationNodeData_Z& data = out.data;
    // If memory runs out for one of the arrays, the items are emptied, so that none refers to keys
    // that don't exist.
    if (!out.items.SetSize(nodes.items.GetSize(), true) || !data.translation.Keys.SetSize(nbKeys, true) ||
        !data.scale.Keys.SetSize(nbKeys, true) || !data.rotation.Keys.SetSize(nbKeys, true))
        return out.items.Empty();

    // Load allows at most 16383 bones. The last one then starts at key 32764, and the final step
    // to 32766 still fits an s16.
    s16 first = 0;
    for (s32 i = 0; i < nodes.items.GetSize(); ++i) {
        const AnimationConcatNode_Z& item = nodes.items[i];
        AnimationConcatNode_Z& way = out.items[i] = {.name = item.name, .id = item.id};
        const BoneNode_Z* bone = skeleton.GetBoneNode(item.id);
        // A bone that this skeleton lacks keeps an item without keys, so items stay parallel to
        // those of the animation. It uses up no keys either: `first` moves on only for bones that
        // were found.
        if (!bone) continue;
        const BonePose_Z current(*bone);
        // Starting from the current pose makes the bone hold still in whatever the animation
        // doesn't define.
        BonePose_Z target = current;
        nodes.data.GetCct(time, item, skeleton.GetOrgBoneNode(item.id), nullptr, target);

        // The three tracks are filled in step, so one range serves them all. The third bone found,
        // for example, gets {4, 2}: keys 4 and 5. The message range stays empty, so a transition
        // sends no messages.
        way.translation = way.rotation = way.scale = {first, 2};
        SetWay(&data.translation.Keys[first], current.translation, target.translation, length);
        SetWay(&data.scale.Keys[first], current.scale, target.scale, length);
        KeyRot_Z* turn = &data.rotation.Keys[first];
        turn[0].time = 0, turn[0].Set(current.rotation);
        turn[1].time = length, turn[1].Set(target.rotation);
        first += 2;
    }
}

// ---- Materials, parts and morph targets

void AnimationMtlData_Z::UpdateCct(f32 time, const AnimationConcatMtl_Z& item, AnimationMaterialKeyId_Z& hints,
                                   Material_Z& material) const {
    // The values go straight into the material; one without keys stays as it is. The matrix is
    // updated last, when the new offset and rotation are in place.
    Evaluate(u, item.u, time, material.TexOffset.x, hints.u);
    Evaluate(v, item.v, time, material.TexOffset.y, hints.v);
    Evaluate(diffuse, item.diffuse, time, material.Diffuse, hints.diffuse);
    Evaluate(emissive, item.emissive, time, material.Emissive, hints.emissive);
    Evaluate(rotation, item.rotation, time, material.TexRotation, hints.rotation);
    material.UpdateTMatrix();
}

static void ShowPart(Skel_Z& skeleton, const Name_Z& part, f32 visibility) {
    // Only exactly 0 hides the part; 0.5 shows it just as 1 does.
    if (visibility == 0.0f)
        skeleton.HideObjectNamed(part, false);
    else
        skeleton.UnhideObjectNamed(part, false);
}

void AnimationMeshData_Z::UpdateCct(f32 time, const AnimationConcat_Z& item, s16& hint, Skel_Z& skeleton) const {
    if (f32 value; Evaluate(visibility, item.keys, time, value, hint)) ShowPart(skeleton, item.name, value);
}

// Applies the last key whatever the time is, so that a part ends in its final state even if no
// update fell on that key. The range {6, 3} reads key 8.
void AnimationMeshData_Z::EndCct(const AnimationConcat_Z& item, Skel_Z& skeleton) const {
    const KeyRange_Z& range = item.keys;
    if (range.count > 0) ShowPart(skeleton, item.name, visibility.Keys[range.first + range.count - 1].Get());
}

void AnimationMorphData_Z::UpdateCct(f32 time, const AnimationConcat_Z& item, s16& hint, Skel_Z& skeleton) const {
    // Uses the number that AfterEndLoad gave the item, whereas parts are shown and hidden by name.
    if (f32 value; Evaluate(weight, item.keys, time, value, hint)) skeleton.SetMorphWeight(item.id, value);
}
