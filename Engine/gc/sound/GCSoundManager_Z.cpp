/*
 * Connects each track to the emitter of the same index, which owns its voices and its stream.
 * PlaySound only claims a voice and marks the track as pending. Each frame, Update lets the base
 * class place the track, passes volume, pitch and direction to the voices, and only then starts
 * pending voices or frees a track that is over. StopSound is the common way to end a track, also
 * when the sound library takes a voice away.
 */
#include "GCSoundManager_Z.h"
#include "Globals_Z.h"
#include "Random_Z.h"
#include "XRamManager_Z.h"
#include "console_os.h"
#include "host_settings.h"
#include "mixer.h"

namespace {

/// Keeps the music quieter than the sounds.
constexpr f32 MusicLevel = 0.6f;

// Half the volume gives 150 * ln 0.5 = -103.97, cut to -103, or 10.3 dB less. Volumes above 1
// count as 1.
void SetVolume(AXVPB* voice, f32 volume) {
    // Written as a negation so that NaN is muted, too; the logarithm needs a volume above 0.
    if (!(volume > 0)) return MIXMute(voice);
    MIXUnMute(voice);
    // In tenths of a decibel. Half the volume is about 10 dB less, which sounds half as loud.
    MIXSetInput(voice, volume > 1 ? 0 : TruncToS32(150 * std::log(volume)));
}

/// Converts a direction to a voice's pan. `side`: from -1 to 1.
u32 ToPan(f32 side) { return Min(TruncToU32(PanCentre * side + PanCentre), PanRight); }

/// Sets the voice to the first sample of a sound.
void SetSamples(AXVPB* voice, const SndDatas_Z& data) {
    AXSetVoiceAddr(voice, {data.loops, data.loopAddress, data.endAddress, data.startAddress});
    AXSetVoiceAdpcm(voice, std::to_array(data.coefficients), {data.start.history1, data.start.history2});
    // ADPCM computes a sample from the two before it, so the jump back to the loop needs the two
    // that precede that point.
    AXSetVoiceAdpcmLoop(voice, {data.loop.history1, data.loop.history2});
}

/// Null if the handle names something other than a sound. Some callers don't make sure that it names one.
const Sound_Z* GetSound(const Sound_ZHdl& handle) {
    return IsOfKind(handle, LinkKind<Sound_Z>()) ? handle.Get() : nullptr;
}

} // namespace

bool GCSoundManager_Z::Init() {
    AXInit();
    AXRegisterCallback(MIXUpdateSettings);
    const auto mode = SoundMode(OSGetSoundMode());
    outputMode = mode == SoundMode::Mono     ? SoundOutput::Mono
                 : mode == SoundMode::Stereo ? SoundOutput::Stereo
                                             : SoundOutput::Surround;
    return true;
}

void GCSoundManager_Z::Shut() {
    for (s32 i = 0; i < NbTracks; ++i) {
        tracks[i].owner = {}; // no agent runs any more to handle its end message
        StopSound(i);
    }
    // Must follow the loop, because spoken lines read through the bank's file.
    bank.Close();
    AXQuit();
    SoundManager_Z::Shut();
}

void GCSoundManager_Z::Clean() {
    for (s32 i = 0; i < NbTracks; ++i)
        if (tracks[i].used && !tracks[i].HasFlag(TrackFlag::Stream)) StopSound(i);
}

// ---- Voices

bool GCSoundManager_Z::SndEmiter_Z::AcquireVoices(size_t count) {
    // `nbVoices` grows only after a success, so FreeVoices gets no null. `count` must not exceed
    // MaxChannels, the size of `voices`.
    for (; nbVoices < count; ++nbVoices) {
        voices[nbVoices] = AXAcquireVoice(VoiceDropped);
        if (!voices[nbVoices]) return false;
    }
    return true;
}

void GCSoundManager_Z::SndEmiter_Z::FreeVoices() {
    while (nbVoices > 0) AXFreeVoice(voices[--nbVoices]);
}

// The library passes only the voice, so its emitter has to be searched for. The whole track stops,
// even if a stereo stream loses just one of its two voices.
void GCSoundManager_Z::VoiceDropped(AXVPB* voice) {
    auto* manager = static_cast<GCSoundManager_Z*>(gData.SoundMgr);
    for (s32 i = 0; manager && i < NbTracks; ++i)
        if (std::ranges::count(manager->emitters[i].GetVoices(), voice)) return manager->StopSound(i);
}

// ---- Sounds

u32 GCSoundManager_Z::GetPlacementFlags(u32 playFlags) {
    return (playFlags & PlayFlag::Pan ? 0 : u32(TrackFlag::NoPan)) |
           (playFlags & PlayFlag::Attenuate ? 0 : u32(TrackFlag::NoAttenuation));
}

s32 GCSoundManager_Z::PlaySound(const Sound_ZHdl& handle, u32 flags, const Node_ZHdl& node, BoneNode_Z* bone) {
    const Sound_Z* sound = GetSound(handle);
    if (!sound || !sound->GetVoiceData()) return NoTrack;
    const s32 answer = SoundManager_Z::PlaySound(handle, flags, node, bone);
    if (answer == NoTrack) return NoTrack;
    // An answer below NbTracks is a newly claimed track. For a sound that is already playing, the
    // answer is higher: NbTracks + 3 means track 3.
    const s32 index = answer % NbTracks;
    Track_Z& track = tracks[index];
    SndEmiter_Z& emitter = emitters[index];

    if (answer == index) {
        if (!emitter.AcquireVoices(1)) {
            FreeTrack(index);
            return NoTrack;
        }
        // CheckTrack starts the voice after UpdateVoices has set its volume, pitch and pan, so it
        // isn't heard with the initial settings.
        track.flags = TrackFlag::StartPending;
        SetSamples(emitter.voices[0], *sound->GetVoiceData());
        MIXInitChannel(emitter.voices[0], PanCentre);
    } else if (sound->HasFlag(SoundFlag::Looping)) {
        // The other flags are set anew below, but a loop that hasn't started yet must still be
        // started.
        track.flags &= TrackFlag::StartPending;
    } else {
        SetSamples(emitter.voices[0], *sound->GetVoiceData());
    }

    track.flags |= TrackFlag::InUse | GetPlacementFlags(flags);
    if (flags & PlayFlag::AnyRange) track.flags |= TrackFlag::AnyRange;
    if (flags & PlayFlag::Occlusion) track.flags |= TrackFlag::Occlusion;
    if (flags & PlayFlag::AbsoluteVolume) track.flags |= TrackFlag::AbsoluteVolume;
    if (sound->HasFlag(SoundFlag::Looping)) track.flags |= TrackFlag::NotStealable;
    if (sound->HasFlag(SoundFlag::NonPositional)) track.flags |= TrackFlag::NonPositional;
    track.frequency = sound->GetSampleRate();
    // With both spreads at 0.25, a rate of 32,000 gives a random one between 24,000 and 40,000.
    if (const f32 rate = f32(track.frequency); flags & PlayFlag::RandomPitch)
        track.frequency = u32(Alea(TruncToS32(rate * (1 - pitchSpreadLow)), TruncToS32(rate * (1 + pitchSpreadHigh))));
    track.volumeFactor = 1;
    return index;
}

void GCSoundManager_Z::StopSound(s32 track) {
    if (track < 0 || track >= NbTracks) return;
    if (track == musicTrack) musicTrack = NoTrack;
    // The voices go before the stream, whose Close frees the memory that they play from.
    emitters[track].FreeVoices();
    emitters[track].stream.Close();
    FreeTrack(track);
}

void GCSoundManager_Z::FreeSound(s16 block) { gData.XRamMgr->FreeBlock(block); }

void GCSoundManager_Z::SetMuteState(u32 mask) {
    SoundManager_Z::SetMuteState(mask);
    for (s32 i = 0; i < NbTracks; ++i) {
        Track_Z& track = tracks[i];
        if (!track.HasFlag(TrackFlag::InUse)) continue;
        const bool streams = track.HasFlag(TrackFlag::Stream);
        // PlaySound sets NotStealable just for looping sounds, so here it tells loops from
        // one-shots.
        u32 kind = track.HasFlag(TrackFlag::NotStealable) ? MuteMask::Loops : MuteMask::OneShots;
        if (streams) kind = i == musicTrack ? MuteMask::Music : MuteMask::Dialogue;
        track.flags = mask & kind ? track.flags | TrackFlag::Muted : track.flags & ~TrackFlag::Muted;
        if (streams) emitters[i].stream.Mute(mask & kind);
    }
}

// ---- Each frame

void GCSoundManager_Z::Update(f32 dt) {
    SoundManager_Z::Update(dt);
    for (s32 i = 0; i < NbTracks; ++i) {
        Track_Z& track = tracks[i];
        if (!track.HasFlag(TrackFlag::InUse)) continue;
        // A muted stream is paused, so the speaker's lips must stop, too.
        if (!track.HasFlag(TrackFlag::Stream) || !track.HasFlag(TrackFlag::Muted)) track.playTime += dt;
        const Placement heard = UpdateTrack(dt, i);
        // UpdateTrack may have freed the track, and then its emitter has no voice left to update.
        if (!track.HasFlag(TrackFlag::InUse)) continue;
        UpdateVoices(i, heard);
        CheckTrack(i);
    }
}

void GCSoundManager_Z::UpdateVoices(s32 index, const Placement& heard) {
    const Track_Z& track = tracks[index];
    const std::span<AXVPB* const> voices = emitters[index].GetVoices();
    for (AXVPB* voice : voices) {
        SetVolume(voice, index == musicTrack ? GetMusicVol() * musicFades.factor * MusicLevel : heard.volume);
        AXSetVoiceSrcRatio(voice, f32(track.frequency) / MixerRate);
    }
    if (voices.size() > 1) return; // in stereo, each channel stays on its side

    Vec3f direction = heard.direction;
    // A sound directly at, above or below the listener has no side and would cause a division by
    // zero, so it is placed straight ahead.
    if (direction.HGetNorm() <= 0.001f) direction = {0, 0, 1};
    direction *= 1 / direction.HGetNorm();
    const bool surrounds = outputMode == SoundOutput::Surround && !track.HasFlag(TrackFlag::NoFrontBack);
    // Without surround, 1 puts the sound fully in front. For a direction of (3, 0, 4), the scaled
    // x is 0.6, which gives a pan of 1.6 * PanCentre, up to PanRight.
    MIXSetSPan(voices[0], ToPan(surrounds ? direction.z : 1));
    MIXSetPan(voices[0], ToPan(direction.x));
}

void GCSoundManager_Z::CheckTrack(s32 index) {
    Track_Z& track = tracks[index];
    SndEmiter_Z& emitter = emitters[index];
    if (track.HasFlag(TrackFlag::Stream)) {
        const GCSndStream_Z::State state = emitter.stream.Process();
        if (state == GCSndStream_Z::State::Over) return StopSound(index);
        // StartPending stays set, so the voices start in the first frame in which the stream is
        // ready.
        if (state == GCSndStream_Z::State::Waiting) return;
    }
    if (track.HasFlag(TrackFlag::StartPending)) {
        for (AXVPB* voice : emitter.GetVoices()) AXSetVoiceState(voice, true);
        track.flags &= ~TrackFlag::StartPending;
    }
    // Must come after the start above, or a pending sound would count as over. A stream's voices
    // loop in their rings, so Process decides when it ends.
    if (!track.HasFlag(TrackFlag::Stream | TrackFlag::Muted) && !isVoiceRunning(emitter.voices[0])) StopSound(index);
}

// ---- The time and name of a track

f32 GCSoundManager_Z::GetTrackTime(s32 index) const {
    const Track_Z& track = tracks[index];
    if (!track.used) return 0;
    if (track.HasFlag(TrackFlag::Stream)) return emitters[index].stream.GetTime();
    const Sound_Z* sound = track.sound.Get();
    if (!sound || track.frequency == 0) return track.playTime;
    // Voices count in half bytes: at 0x2100, the voice is at byte 0x1080, which is 0x80 bytes into
    // a block at 0x1000.
    const s32 played =
        s32(currentAddress(emitters[index].voices[0]) / 2) - gData.XRamMgr->GetBlockPtr(sound->GetBlock());
    return GetSoundSeconds(played, track.frequency);
}

bool GCSoundManager_Z::GetTrackName(s32 index, String_Z<256>& name) const {
    const bool used = SoundManager_Z::GetTrackName(index, name);
    if (!tracks[index].HasFlag(TrackFlag::Stream)) return used;
    const GCSndStream_Z& stream = emitters[index].stream;
    name.Sprintf("%s ", stream.GetName());
    // A stream that isn't in use yet is only prepared; it counts as loaded once both halves are
    // full.
    if (!tracks[index].HasFlag(TrackFlag::InUse)) name.StrCat(stream.IsLoaded() ? "            LOADED" : " LOADING");
    return used;
}
