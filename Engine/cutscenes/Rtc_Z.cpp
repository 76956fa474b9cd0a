/*
 * Loads stored cutscenes and applies their tracks to nodes, cameras and lights. Load reads the
 * file in its fixed order, EndLoad then updates the links and message curves, and MarkHandles
 * marks what the cutscene needs. The UpdateFrame methods are const: they sample curves at a given
 * time and write the result into the object that the caller passes, so one cutscene can be played
 * without being altered.
 */
#include "Rtc_Z.h"
#include "Camera_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "Omni_Z.h"

// ---- Nodes and actors

/// parent name, source name, node name, parent index, whether it is a node of the level (a byte), node, 4 unused bytes
void RtcNode::Load(DataReader_Z& in) {
    parentName = in.Name();
    sourceName = in.Name();
    nodeName = in.Name();
    parentIndex = in.S32();
    existing = in.U8() != 0;
    node.Load(in);
    // The unused bytes must be passed over too, since the next entry of the array begins right
    // after them.
    in.Skip(4);
}

/// node index, name, object, animation
void RtcPerso::Load(DataReader_Z& in) {
    nodeIndex = in.S32();
    name = in.Name();
    object.Load(in);
    animation.Load(in);
}

// ---- Tracks

/// name, node index (16 bits), rotation, scale, translation, messages
void RtcAnimationNode_Z::Load(DataReader_Z& in) {
    RtcTrack_Z::Load(in);
    rotation.Load(in);
    scale.Load(in);
    translation.Load(in);
    messages.Load(in);
}

// The curves are sampled at `to` alone, but messages need the whole step from `from` to `to`, or
// those between two frames would be lost.
void RtcAnimationNode_Z::UpdateFrame(f32 from, f32 to, f32 period, Node_Z& node, MessageList_Z& out) const {
    node.SetRotation(rotation.GetValueOr(to, node.GetRotation()));
    // A node has a single scale. With a scale of 2 the fallback is (2, 2, 2), whose x gives 2 back
    // when the curve is empty.
    node.SetScale(scale.GetValueOr(to, VEC3F_ONE * node.GetScale()).x);
    node.SetTranslation(translation.GetValueOr(to, node.GetTranslation()));
    messages.GetValue(from, to, period, out);
    node.Changed();
}

/// name, node index (16 bits), roll, field of view, far clip, near clip
void AnimationCamera_Z::Load(DataReader_Z& in) {
    RtcTrack_Z::Load(in);
    roll.Load(in);
    fov.Load(in);
    farClip.Load(in);
    nearClip.Load(in);
}

void AnimationCamera_Z::UpdateFrame(f32 time, Camera_Z& camera) const {
    camera.SetRoll(roll.GetValueOr(time, camera.GetRoll()));
    // Here 0 means no value: an empty curve, or a key of 0 or less, leaves the camera's own
    // setting. The clip distances below work alike.
    if (const f32 angle = fov.GetValueOr(time, 0); angle > 0) camera.SetFov(angle);
    if (const f32 distance = farClip.GetValueOr(time, 0); distance > 0) camera.SetFarClip(distance);
    if (const f32 distance = nearClip.GetValueOr(time, 0); distance > 0) camera.SetNearClip(distance);
}

/// name, node index (16 bits), colour, start, end
void AnimationOmni_Z::Load(DataReader_Z& in) {
    RtcTrack_Z::Load(in);
    color.Load(in);
    start.Load(in);
    end.Load(in);
}

void AnimationOmni_Z::UpdateFrame(f32 time, Omni_Z& light) const {
    light.SetStart(start.GetValueOr(time, light.GetStart()));
    // Without this test an empty curve would set the end to the fallback, 0.
    if (!end.IsEmpty()) light.SetEnd(end.GetValueOr(time, 0));
    if (color.IsEmpty()) return;
    const Vec3f now = color.GetValueOr(time, VEC3F_NULL);
    // The curve has only three components, so the light keeps its alpha.
    light.SetColor({now.x, now.y, now.z, light.GetColor().a});
    light.Changed();
}

// ---- The cutscene

/// duration
/// node tracks, camera tracks, point-light tracks
/// nodes, actors
/// animations, sounds
/// messages
void Rtc_Z::Load(DataReader_Z& in) {
    duration = in.F32();
    // isfinite also catches NaN, which `< 0` would let through.
    if (!std::isfinite(duration) || duration < 0) in.Fail("a cutscene without an end"), duration = 0;
    LoadArray(in, nodeTracks, RtcTrack_Z::FileSize);
    LoadArray(in, cameraTracks, RtcTrack_Z::FileSize);
    LoadArray(in, omniTracks, RtcTrack_Z::FileSize);
    LoadArray(in, nodes, RtcNode::FileSize);
    // The tracks are read before the nodes, so their node indices can't be checked while they
    // load. After this Flush no index has an entry.
    if (nodes.GetSize() > Mat4x4Buffer_Z::User_NbMatrix) in.Fail("more nodes than a level can have"), nodes.Flush();
    LoadArray(in, actors, RtcPerso::FileSize);
    ::LoadLinks(animations, in);
    ::LoadLinks(sounds, in);
    messages.Load(in);
}

// Each link that Load reads is updated here, and each message curve gets its EndLoad. A new link
// needs a line in both methods and in MarkHandles.
void Rtc_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    for (RtcNode& entry : nodes) entry.node.Update();
    for (RtcAnimationNode_Z& track : nodeTracks) track.messages.EndLoad();
    for (RtcPerso& actor : actors) actor.object.Update(), actor.animation.Update();
    UpdateLinks(animations);
    UpdateLinks(sounds);
    messages.EndLoad();
}

bool Rtc_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    for (const RtcAnimationNode_Z& track : nodeTracks) track.messages.MarkHandles();
    // Nodes of the level are found by name, so the cutscene marks only its own.
    for (const RtcNode& entry : nodes)
        if (!entry.existing) entry.node.MarkHandles();
    for (const RtcPerso& actor : actors) actor.animation.MarkHandles(), actor.object.MarkHandles();
    for (const auto& animation : animations) animation.MarkHandles();
    for (const auto& sound : sounds) sound.MarkHandles();
    messages.MarkHandles();
    return true;
}

// If several tracks share a name, the first one counts. A track whose own index is -1 looks the
// same as a missing one.
s32 Rtc_Z::GetCameraByName(const Name_Z& camera) const {
    for (const AnimationCamera_Z& track : cameraTracks)
        if (track.name == camera) return track.nodeIndex;
    return -1;
}
