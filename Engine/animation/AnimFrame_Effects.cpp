// What a node's animation does to the scene: it poses the node, and carries out the notes, which are the messages on
// its tracks.
#include "ABC_ScriptManager.h"
#include "AnimFrame_Z.h"
#include "AnimatedAgent_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "HFog_Z.h"
#include "Light_Z.h"
#include "MaterialAnim_Z.h"
#include "Omni_Z.h"
#include "ParticlesAgent_Z.h"
#include "Particles_Z.h"
#include "Spline_Z.h"
#include "TrackMessage_Z.h"
#include "TrackPlayback.h"
#include <algorithm>

namespace {

/// The object of an animated node, if it is a light or fog. At most one of the pointers is set.
struct AnimatedObjects {
    Light_Z* light;
    HFog_Z* fog;
    Omni_Z* omni;

    explicit AnimatedObjects(const Node_Z& node)
        : light(Light_Z::Of(&node)), fog(HFog_Z::Of(&node)), omni(Omni_Z::Of(&node)) {}
};

/// The track's value at `time`; empty for a track without keys.
template <class Track>
std::optional<typename Track::Value> ValueAt(const Track& track, f32 time) {
    if (track.IsEmpty()) return {};
    typename Track::Value value{};
    track.GetValue(time, value);
    return value;
}

} // namespace

// ---- The pose

AnimPlace_Z KeyFollow_Z::GetValue(f32 time, f32 duration, bool forward) const {
    const Node_Z* carrier = spline.Get();
    const Spline_Z* path = Spline_Z::Of(carrier);
    if (!path || duration <= 0) return {};
    Vec3f point;
    path->GetValueOnTrack(time / duration, point);
    const Vec3f position = carrier->GetWorldMatrix() * point;
    if (!looksAt || lookAhead <= 0) return {position};

    const f32 ahead = (forward ? time + lookAhead : time - lookAhead) / duration;
    if ((ahead >= 1 || ahead < 0) && !path->IsClosed())
        path->GetValueOutTrack(ahead, point);
    else
        path->GetValueOnTrack(ahead > 1 ? WrapTime(ahead, 1) : ahead < 0 ? ahead - std::floor(ahead) : ahead, point);
    Vec3f direction = carrier->GetWorldMatrix() * point - position;
    direction.Normalize();
    if (locks.x != 0) direction.x = 0;
    if (locks.y != 0) direction.y = 0;
    if (locks.z != 0) direction.z = 1;
    if (!direction.CNormalize()) return {position};
    Quat rotation;
    BuildLookAtRotation(direction, VEC3F_UP, rotation);
    return {position, rotation};
}

/// The place relative to the node's parent. On a path, the tracks of translation and rotation are added to what the
/// path gives.
AnimPlace_Z AnimFrame_Z::GetPlace(Node_Z& animated) const {
    AnimPlace_Z place{ValueAt(translation, time), ValueAt(rotation, time)};
    if (follow.IsEmpty()) return place;
    f32 part = 1;
    bool forward = true;
    progress.GetValue(time, part, forward);
    const AnimPlace_Z onPath =
        follow[follow.GetSize() - 1].GetValue(Clamp(part, 0.0f, 1.0f) * duration, duration, forward);
    if (!onPath.position) return {};

    Node_Z* parent = animated.GetParent();
    place.position = (parent ? parent->GetInverseWorldMatrix() * *onPath.position : *onPath.position) +
                     place.position.value_or(VEC3F_NULL);
    if (onPath.rotation)
        place.rotation = (parent ? parent->GetWorldRotation().Conjugate() * *onPath.rotation : *onPath.rotation) *
                         place.rotation.value_or(QUAT_NULL);
    return place;
}

void AnimFrame_Z::Pose(Node_Z& animated) {
    const auto [light, fog, omni] = AnimatedObjects(animated);
    const AnimPlace_Z place = GetPlace(animated);
    const std::optional<Vec3f> size = ValueAt(scale, time), tint = ValueAt(color, time);
    u32 changed = 0;
    const auto setObject = [&](auto* object, auto set, const auto& value) {
        if (!object || !value) return;
        (object->*set)(*value);
        changed |= NodeFlag::ObjectChanged;
    };

    // Sunlight and fog move inside their node, so that the node's children stay where they are.
    setObject(light, &Light_Z::SetPosition, place.position);
    setObject(light, &Light_Z::SetRotation, place.rotation);
    setObject(light, &Light_Z::SetColor, tint);
    setObject(light, &Light_Z::SetAmbiant, ValueAt(ambient, time));
    setObject(fog, &HFog_Z::SetPosition, place.position);
    setObject(fog, &HFog_Z::SetRotation, place.rotation);
    setObject(fog, &HFog_Z::SetScale, size);
    setObject(fog, &HFog_Z::SetColor, tint);
    setObject(omni, &Omni_Z::SetTint, tint);
    if (!light && !fog) {
        if (place.position) animated.SetTranslation(*place.position);
        if (place.rotation) animated.SetRotation(*place.rotation);
        if (size) animated.SetScale(size->x);
        if (place.position || place.rotation || size) changed |= NodeFlag::TransformChanged;
    }
    if (changed) animated.Changed(changed);
}

// ---- Notes: the messages on the animation's track

static void Switch(Node_Z& node, bool on) {
    const auto [light, fog, omni] = AnimatedObjects(node);
    if (light || omni) {
        Object_Z& lamp = *node.GetObject();
        if (on)
            lamp.EnableFlag(ObjectFlag::SwitchedOn);
        else
            lamp.DisableFlag(ObjectFlag::SwitchedOn);
    }
    if (fog) fog->SetActive(on);
    if (!light && !fog) return;
    node.Changed(NodeFlag::ObjectChanged); // so that the next update passes the new state on to lit nodes
    node.LightingChanged();
}

void AnimFrame_Z::Hide(Node_Z& shown) {
    if (shown.HasFlag(NodeFlag::Hidden)) return;
    shown.Hide(false);
    if (const Node_ZHdl handle(shown.GetHandle()); std::ranges::count(hidden, handle) == 0) hidden.Add(handle);
}

void AnimFrame_Z::ShowHidden() {
    for (const Node_ZHdl& handle : hidden)
        if (Node_Z* taken = handle.Get()) taken->UnHide(false);
    hidden.Flush();
}

Node_Z* AnimFrame_Z::SetState(const Message_Z& note, Node_Z& animated) {
    const bool isAboutOther = note.id == TrackMessage::HideNode || note.id == TrackMessage::ShowNode;
    Node_Z* node = isAboutOther ? Node_ZHdl(GetLinkOfClass(note, Name_Z("Node_Z"))).Get() : &animated;
    if (!node) return nullptr;
    switch (note.id) {
    case TrackMessage::LightOn: Switch(*node, true); break;
    case TrackMessage::LightOff: Switch(*node, false); break;
    case TrackMessage::Hide:
    case TrackMessage::HideNode: Hide(*node); break;
    case TrackMessage::Show:
    case TrackMessage::ShowNode: node->UnHide(false); break;
    }
    return isAboutOther ? node : nullptr;
}

static MaterialAnim_Z* MaterialOf(const Message_Z& note) {
    if (note.id < TrackMessage::StartMaterial || note.id > TrackMessage::ResetMaterial) return nullptr;
    return MaterialAnim_ZHdl(GetLinkOfClass(note, Name_Z("MaterialAnim_Z"))).Get();
}

void AnimFrame_Z::InitNoteTrack(Node_Z& animated) {
    notes.ForEach(previousTime, time, duration, [&](const Message_Z& note, f32) { SetState(note, animated); });
    for (const KeyMessage_Z& key : notes.Keys)
        for (const Message_Z& note : key.messages)
            if (MaterialAnim_Z* material = MaterialOf(note)) material->Reset();
}

/// Starts or stops a sound, if the note says so. Answers false when the sound is skipped: while the animation jumps to
/// another time, or by chance (IsLeftOutByChance).
static bool PlaySounds(const RegMessage_Z& note) {
    if (note.id != TrackMessage::StartSound && note.id != TrackMessage::StopSound) return true;
    if (gData.AnimMgr->noteFlags & AnimationManager_Z::NoSounds) return false;
    if (note.id == TrackMessage::StartSound) return StartTrackSound(note);
    StopTrackSound(note, false);
    return true;
}

static void PlayAnimations(const Message_Z& note, Agent_Z* agent) {
    if (MaterialAnim_Z* material = MaterialOf(note)) {
        if (note.id == TrackMessage::StartMaterial) material->DoStart();
        if (note.id == TrackMessage::StopMaterial) material->Stop();
    }
    if (note.id != TrackMessage::PlayAnimation || !agent || !agent->HasFlag(AgentFlag::Animated)) return;
    if (PlayAnim_Z* player = static_cast<AnimatedAgent_Z*>(agent)->GetPlayer().Get())
        player->SetAnim(Animation_ZHdl(GetLinkOfClass(note, Name_Z("Animation_Z"))), 0, true, 0);
}

/// Controls the node's particles, if the note says so. While the animation jumps to another time, particles that don't
/// loop are left alone, and the answer is false.
static bool PlayParticles(const Message_Z& note, const Node_Z& animated, Agent_Z* agent) {
    const Particles_Z* particles = Particles_Z::Of(&animated);
    if (!particles || !agent) return true;
    const bool onlyLasting = gData.AnimMgr->noteFlags & AnimationManager_Z::OnlyLastingParticles;
    if (onlyLasting && !particles->HasEmittersFlag(EmitterFlag::Loop)) return false;
    if (note.id == TrackMessage::ResetParticles) agent->Reset();
    if (!agent->HasFlag(AgentFlag::Particles)) return true;
    ParticlesAgent_Z& emitter = *static_cast<ParticlesAgent_Z*>(agent);
    switch (note.id) {
    case TrackMessage::ReplayParticles: emitter.Replay(); break;
    case TrackMessage::PauseParticles: emitter.Pause(); break;
    case TrackMessage::ResumeParticles: emitter.Resume(); break;
    }
    return true;
}

void AnimFrame_Z::UpdateNoteTrack(Node_Z& animated) {
    notes.ForEach(previousTime, time, duration, [&](const Message_Z& note, f32 at) {
        const RegMessage_Z record{note, at, {}, {}, nullptr, node};
        Agent_Z* agent = animated.GetAgent().Get();
        if (!PlaySounds(record)) return;
        const s32 number = gData.AnimMgr->AddRegMessage(record);
        const auto tell = [&](Agent_Z* listener) {
            if (number >= 0) Send(note.id, listener, f32(number));
        };
        if (const Node_Z* other = SetState(note, animated)) tell(other->GetAgent().Get());
        PlayAnimations(note, agent);
        if (!PlayParticles(note, animated, agent)) return;
        tell(agent);
        gData.ScriptMgr->InterpKeyframeMsg(record);
    });
}
