#include "BoneNode_Z.h"
#include "Camera_Z.h"
#include "Globals_Z.h"
#include "Occluder_Z.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"

namespace {

/// The distances for nodes without sound distances of their own.
constexpr f32 DefaultNear = 1, DefaultFar = 24;
/// A sound keeps its track up to this many times the distance at which it becomes silent.
constexpr f32 RangeMargin = 1.5f;

bool HasSoundDistances(const Node_Z& node) { return node.GetSoundNear() != 0 || node.GetSoundFar() != 0; }

Vec3f GetSoundPosition(const Node_Z& node, const BoneNode_Z* bone) {
    return node.GetWorldTranslation() + (bone ? bone->GetWorldMatrix().GetTranslation() : VEC3F_NULL);
}

s32 GetNbListeners() { return gData.MainRdr ? gData.MainRdr->GetNbViewport() : 0; }

/// The node of a viewport's camera; null when it isn't in the world of `source`.
const Node_Z* GetListener(s32 viewport, const Node_Z& source) {
    const Node_Z* listener = gData.MainRdr->GetViewport(viewport).GetCamera().Get();
    return listener && listener->GetWorldId() == source.GetWorldId() ? listener : nullptr;
}

/// The occluder of a viewport's camera. Its zones, which are rooms, also decide how sounds get around the walls.
Occluder_Z* GetSoundZones(s32 viewport) {
    const Camera_Z* camera = gData.MainRdr->GetViewport(viewport).GetCameraObject();
    return camera ? camera->GetOccluder().Get() : nullptr;
}

/// The volume at a distance. It falls with the inverse of the distance, or along a straight line to 0 at `far`,
/// whichever is lower.
f32 Attenuate(f32 distance, f32 near, f32 far) {
    const f32 beyond = distance - near;
    if (beyond <= 0) return 1;
    if (beyond >= far - near) return 0;
    return Min(1 - beyond / (far - near), Max(0.05f * far, near) / distance);
}

} // namespace

bool SoundManager_Z::IsOutOfRange(const Node_Z* node, const BoneNode_Z* bone) const {
    const Vec3f position = GetSoundPosition(*node, bone);
    const f32 scale = (bone ? bone->GetWorldMatrix() : node->GetWorldMatrix()).Row(0).GetNorm();
    const bool own = HasSoundDistances(*node);
    const f32 near = RangeMargin * (own ? scale * node->GetSoundNear() : DefaultNear);
    const f32 far = RangeMargin * (own ? scale * node->GetSoundFar() : DefaultFar);
    for (s32 i = 0; i < GetNbListeners(); ++i) {
        const Node_Z* listener = GetListener(i, *node);
        if (!listener) continue;
        const f32 distance = (listener->GetWorldTranslation() - position).GetNorm();
        if ((distance - near) / (far - near) <= 1) return false;
    }
    return true;
}

SoundManager_Z::Placement SoundManager_Z::Compute3DVirtualization(Track_Z& track, const Node_Z& node) {
    if (node.GetWorldId() < 0) return {1};
    const Vec3f position = GetSoundPosition(node, track.bone);
    const bool own = HasSoundDistances(node);
    track.nearDistance = own ? node.GetWorldScale() * node.GetSoundNear() : DefaultNear;
    track.farDistance = own ? node.GetWorldScale() * node.GetSoundFar() : DefaultFar;
    const bool pans = !track.HasFlag(TrackFlag::NonPositional | TrackFlag::NoPan) && outputMode != SoundOutput::Mono;

    // The listener who hears the sound loudest decides the volume; the direction is the mean of all.
    Placement heard;
    for (s32 i = 0; i < GetNbListeners(); ++i) {
        const Node_Z* listener = GetListener(i, node);
        if (!listener) continue;
        const Vec3f local = gData.MainRdr->GetViewport(i).GetMatrixInv() * position;
        const f32 straight = track.distance = local.GetNorm();
        f32 distance = straight;
        Occluder_Z* zones = track.HasFlag(TrackFlag::Occlusion) ? GetSoundZones(i) : nullptr;
        if (zones && zones->OccludeTrack(listener->GetWorldTranslation(), position, listenerZones[i], track))
            distance *= track.occlusion.factor;
        const bool attenuates = !track.HasFlag(TrackFlag::NoAttenuation);
        heard.volume = Max(heard.volume, attenuates ? Attenuate(distance, track.nearDistance, track.farDistance) : 1);
        if (pans && straight > 0.000001f) heard.direction += local * (0.9f / straight / f32(GetNbListeners()));
    }
    return heard;
}

void SoundManager_Z::UpdateListenerZones() {
    for (s32 i = 0; i < MaxListeners; ++i) {
        const Occluder_Z* zones = i < GetNbListeners() ? GetSoundZones(i) : nullptr;
        listenerZones[i] = zones ? zones->GetZone(gData.MainRdr->GetViewport(i).GetCameraObject()->GetPosition()) : -1;
    }
}
