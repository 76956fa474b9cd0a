/*
 * Hands out tracks and finds them again. A play request is checked for range and for a sound that
 * already plays, then takes a free or replaced track; later calls look the track up by what it
 * plays. The StopSound that takes a track number is empty in the base class, so silencing a voice
 * is up to the subclass. Update doesn't go through the tracks: UpdateTrack works out one at a
 * time, and may stop it.
 */
#include "SoundManager_Z.h"
#include "ABC_Agent.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Node_Z.h"
#include <algorithm>

void Track_Z::Release() {
    // The message goes out before the reset, which clears owner and endMessage. A second Release
    // has no owner left to tell.
    if (ABC_Agent* agent = owner.Get()) agent->Send(endMessage, agent);
    *this = Track_Z();
}

SoundManager_Z::SoundManager_Z() {
    std::ranges::fill(listenerZones, -1);
    if (gData.Cons) RegisterSoundCommands();
}

void SoundManager_Z::Update(f32 dt) {
    UpdateMusicFades(dt);
    UpdateListenerZones();
}

void SoundManager_Z::Clean() {
    for (Track_Z& track : tracks) track.Release();
}

// ---- Tracks

s32 SoundManager_Z::GetFreeTrack() {
    s32 oldest = NoTrack;
    f32 age = 0; // a sound that started in this frame is never replaced
    for (s32 i = 0; i < NbTracks; ++i) {
        const Track_Z& track = tracks[i];
        if (!track.used) return i;
        // Either flag exempts a track. Among equal ages the lower index wins: of 2, 5.5 and 5.5
        // seconds, the second track is taken.
        if (!track.HasFlag(TrackFlag::Stream | TrackFlag::NotStealable) && track.playTime > age)
            oldest = i, age = track.playTime;
    }
    if (oldest != NoTrack) {
        // StopSound comes first, while the track still says what it plays; FreeTrack then wipes
        // that.
        StopSound(oldest);
        FreeTrack(oldest);
    }
    return oldest;
}

void SoundManager_Z::FreeTrack(s32 track) {
    // NoTrack is ignored, but there is no upper check: an answer of PlaySound that has NbTracks
    // added can't be passed on as it is.
    if (track >= 0) tracks[track].Release();
}

s32 SoundManager_Z::FindTrack(const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone) const {
    for (s32 i = 0; i < NbTracks; ++i) {
        const Track_Z& track = tracks[i];
        if (track.used && track.sound == sound && track.node == node && track.bone == bone) return i;
    }
    return NoTrack;
}

SoundManager_Z::Placement SoundManager_Z::UpdateTrack(f32 dt, s32 index) {
    Track_Z& track = tracks[index];
    const bool speaks = track.HasFlag(TrackFlag::Dialogue) && track.HasFlag(TrackFlag::Stream);
    f32 volume = track.volumeFactor;
    // The factors multiply: a volumeFactor of 0.5, an sfxVolume of 0.8 and a distance volume of
    // 0.5 give 0.2.
    if (!track.HasFlag(TrackFlag::AbsoluteVolume)) volume *= speaks ? dialogueVolume : sfxVolume;

    Placement heard{1};
    // This is tested before the range, so a muted track isn't stopped for its distance.
    if (track.HasFlag(TrackFlag::Muted)) {
        heard.volume = 0;
    } else if (const Node_Z* node = track.node.Get()) {
        if (!track.HasFlag(TrackFlag::AnyRange) && IsOutOfRange(node, track.bone))
            StopSound(index);
        else
            heard = Compute3DVirtualization(track, *node);
    }
    heard.volume *= volume;

    if (track.HasFlag(TrackFlag::FadingOut)) {
        heard.volume *= track.fadeLevel;
        // The level falls after it was used, and only a negative one ends the sound. With a rate
        // of 1 and a dt of 0.25, five calls use 1, 0.75, 0.5, 0.25 and 0, and the fifth stops it.
        track.fadeLevel -= track.fadeRate * dt;
        if (track.fadeLevel < 0) StopSound(index);
    }
    return heard;
}

// ---- Sounds

s32 SoundManager_Z::PlaySound(const Sound_ZHdl& sound, u32 flags, const Node_ZHdl& node, BoneNode_Z* bone) {
    if (const Node_Z* place = node.Get()) {
        if (!(flags & PlayFlag::AnyRange) && IsOutOfRange(place, bone)) return NoTrack;
        if (const s32 playing = FindTrack(sound, node, bone); playing != NoTrack) return playing + NbTracks;
    }
    const s32 index = GetFreeTrack();
    if (index == NoTrack) {
        ++nbRefused;
        Console_Z::PrintErrorString("Not enough free track");
        return NoTrack;
    }
    // Only what identifies the sound is set. Flags, volumeFactor, playTime and the rest keep the
    // defaults that Release gave them.
    Track_Z& track = tracks[index];
    track.used = true;
    track.sound = sound;
    track.node = node;
    track.bone = bone;
    return index;
}

s32 SoundManager_Z::StopSound(const Sound_ZHdl& sound, const Node_ZHdl& node, f32 fade) {
    for (s32 i = 0; i < NbTracks; ++i) {
        Track_Z& track = tracks[i];
        // The bone isn't compared, and the search ends at the first track that fits.
        if (!track.used || track.sound != sound || track.node != node) continue;
        if (fade < 0) {
            StopSound(i);
        } else {
            track.flags |= TrackFlag::FadingOut;
            // A fade of 2 seconds gives a rate of 0.5. For 0 the largest float avoids the
            // division, and brings the level below 0 in the next UpdateTrack that has a normal dt.
            track.fadeRate = fade > 0 ? 1 / fade : std::numeric_limits<f32>::max();
            track.fadeLevel = 1;
        }
        return i;
    }
    return NoTrack;
}

void SoundManager_Z::StopSoundOnNode(const Node_ZHdl& node, bool onlyLoops) {
    for (s32 i = 0; i < NbTracks; ++i) {
        const Track_Z& track = tracks[i];
        if (!track.used || track.node != node || track.HasFlag(TrackFlag::Stream)) continue;
        const Sound_Z* sound = track.sound.Get();
        if (!onlyLoops || (sound && sound->HasFlag(SoundFlag::Looping))) StopSound(i);
    }
}

void SoundManager_Z::StopEverywhere(const Sound_ZHdl& sound) {
    for (s32 i = 0; i < NbTracks; ++i)
        if (tracks[i].used && tracks[i].sound == sound && !tracks[i].HasFlag(TrackFlag::Stream)) StopSound(i);
}

void SoundManager_Z::SetPitchRatio(f32 ratio, const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone) {
    const s32 index = FindTrack(sound, node, bone);
    // The ratio applies to the sound's own sample rate, not to the current frequency, so repeated
    // calls don't add up: 1.5 at 32000 Hz gives 48000 each time.
    if (const Sound_Z* played = sound.Get(); played && index != NoTrack)
        tracks[index].frequency = TruncToU32(ratio * f32(played->GetSampleRate()));
}

void SoundManager_Z::SetVolumeFactor(f32 factor, const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone) {
    // A null sound is one that is missing. Searching for it would find streams, whose sound is also null.
    const s32 index = sound.IsNull() ? NoTrack : FindTrack(sound, node, bone);
    if (index != NoTrack) tracks[index].volumeFactor = factor;
}

// ---- By number

Sound_ZHdl SoundManager_Z::GetSoundInClass(s32 table, s32 sound) const {
    return table < 0 ? Sound_ZHdl() : Sound_ZHdl(GetObjectInClass(table, u32(sound)));
}

void SoundManager_Z::PlaySoundInClass(const Node_ZHdl& node, s32 table, s32 number, u32 flags, BoneNode_Z* bone) {
    if (const Sound_ZHdl sound = GetSoundInClass(table, number); !sound.IsNull()) PlaySound(sound, flags, node, bone);
}

void SoundManager_Z::StopSoundInClass(const Node_ZHdl& node, s32 table, s32 number) {
    // A null sound must not get through, since it would match a stream on the node.
    if (const Sound_ZHdl sound = GetSoundInClass(table, number); !sound.IsNull()) StopSound(sound, node);
}

void SoundManager_Z::SetPitchRatioInClass(const Node_ZHdl& node, s32 table, s32 number, f32 ratio, BoneNode_Z* bone) {
    SetPitchRatio(ratio, GetSoundInClass(table, number), node, bone);
}

void SoundManager_Z::SetVolumeFactorInClass(const Node_ZHdl& node, s32 table, s32 number, f32 factor,
                                            BoneNode_Z* bone) {
    SetVolumeFactor(factor, GetSoundInClass(table, number), node, bone);
}

bool SoundManager_Z::GetSoundIsPlayingInClass(const Node_ZHdl& node, s32 table, s32 number, BoneNode_Z* bone) const {
    const Sound_ZHdl sound = GetSoundInClass(table, number);
    return !sound.IsNull() && FindTrack(sound, node, bone) != NoTrack;
}
