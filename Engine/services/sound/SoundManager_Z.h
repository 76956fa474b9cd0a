/// Plays sounds, spoken lines and music on 32 tracks. This class decides what plays, how loud and from where, and is
/// silent itself; the console's own (GCSoundManager_Z) gives the tracks voices.
///
/// - What plays is known by its sound, node and bone: asking again for the same takes no second track.
/// - When all tracks are busy, the one-shot that has played longest gives way. Loops and streams never do.
/// - Every viewport's camera listens. A sound out of everybody's range doesn't start, and a loop that gets out of range
///   stops for good: whoever wants it back asks again.
/// - Spoken lines and music are streams: too long for memory, they are read from the disc while they play.
/// - Everything here runs on the main thread.
///
/// Tracks are in SoundManager_Z.cpp; SoundPlacement, SoundMusicFades, SoundCommands and SoundDisplay have the rest.
#pragma once

#include "ClassNameResManager_Z.h"
#include "Sound_Z.h"
#include "String_Z.h"
#include "Track_Z.h"

struct DrawInfo_Z;

enum class SoundOutput : u8 { Mono = 1, Stereo = 2, Surround = 4 };

class SoundManager_Z : public ClassNameResManager_Z {
public:
    static constexpr s32 NbTracks = 32;
    static constexpr s32 NoTrack = -1;
    static constexpr f32 NoFade = -1;

    SoundManager_Z();
    virtual bool Init() { return true; }
    virtual void Update(f32 dt);
    virtual void CloseFrame() {}
    /// The list of tracks, while ProgramFlag::DebugSound is set.
    void Draw(DrawInfo_Z& info);
    /// A level goes: its sounds end.
    virtual void Clean();

    // ---- Volumes, from 0 to 1
    void SetSfxVol(f32 volume) { sfxVolume = Clamp(volume, 0.0f, 1.0f); }
    void SetDlgVol(f32 volume) { dialogueVolume = Clamp(volume, 0.0f, 1.0f); }
    void SetMusicVol(f32 volume) { musicVolume = Clamp(volume, 0.0f, 1.0f); }
    f32 GetSfxVol() const { return sfxVolume; }
    f32 GetDlgVol() const { return dialogueVolume; }
    f32 GetMusicVol() const { return musicVolume; }
    SoundOutput GetOutputMode() const { return outputMode; }
    void SetOutputMode(SoundOutput mode) { outputMode = mode; }
    /// Silences what plays at this moment (MuteMask), and lets the rest be heard. What starts later is heard.
    virtual void SetMuteState(u32 mask) { muteState = mask; }
    u32 GetMuteState() const { return muteState; }
    /// How far below and above its own pitch PlayFlag::RandomPitch takes a sound, as fractions.
    void SetRandomFreqScale(f32 low, f32 high) { pitchSpreadLow = low, pitchSpreadHigh = high; }

    // ---- Sounds. Without a node they are heard everywhere; without a bone, from the node.
    /// `flags`: PlayFlag. The track, or NoTrack. This class adds NbTracks when the sound was playing there already.
    virtual s32 PlaySound(const Sound_ZHdl& sound, u32 flags, const Node_ZHdl& node = {}, BoneNode_Z* bone = nullptr);
    /// Over `fade` seconds. The track it played on, or NoTrack.
    s32 StopSound(const Sound_ZHdl& sound, const Node_ZHdl& node, f32 fade = NoFade);
    /// Whatever plays on a track ends at once.
    virtual void StopSound(s32 track) {}
    /// Streams go on.
    void StopSoundOnNode(const Node_ZHdl& node, bool onlyLoops = false);
    /// For a sound that is about to give back its samples.
    void StopEverywhere(const Sound_ZHdl& sound);
    virtual void FreeSound(s16 block) {}
    void SetPitchRatio(f32 ratio, const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone = nullptr);
    void SetVolumeFactor(f32 factor, const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone = nullptr);
    /// Where exactly that plays, or NoTrack.
    s32 FindTrack(const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone) const;
    /// True when no camera of the node's world is near enough.
    bool IsOutOfRange(const Node_Z* node, const BoneNode_Z* bone) const;

    // ---- The sounds that an object's table knows by number. A table below 0 has none.
    void PlaySoundInClass(const Node_ZHdl& node, s32 table, s32 sound, u32 flags, BoneNode_Z* bone);
    void StopSoundInClass(const Node_ZHdl& node, s32 table, s32 sound);
    void SetPitchRatioInClass(const Node_ZHdl& node, s32 table, s32 sound, f32 ratio, BoneNode_Z* bone);
    void SetVolumeFactorInClass(const Node_ZHdl& node, s32 table, s32 sound, f32 factor, BoneNode_Z* bone);
    bool GetSoundIsPlayingInClass(const Node_ZHdl& node, s32 table, s32 sound, BoneNode_Z* bone) const;

    // ---- Spoken lines, by their names in the open bank. The bank arrives some frames after it was asked for.
    virtual void OpenStreamBF(const char* name) {}
    virtual void CloseStreamBF() {}
    /// Reads ahead, so that the line can start without delay. The track, or NoTrack.
    virtual s32 LoadStreamSound(const char* name) { return NoTrack; }
    /// The owner gets `endMessage` once, however the line ends.
    virtual s32 PlayStreamSound(const char* name, u32 flags, const Node_ZHdl& node = {}, BoneNode_Z* bone = nullptr,
                                const ABC_AgentHdl& owner = {}, s32 endMessage = 0) {
        return NoTrack;
    }
    /// Null stops all lines.
    virtual void StopStreamSound(const char* name) {}
    /// In seconds; 0 for a line that the bank doesn't have.
    virtual f32 GetStreamSoundDuration(const char* name) { return 0; }
    virtual bool IsStreamPlaying(const char* name) const { return false; }
    virtual bool IsAnyStreamPlaying() const { return false; }
    /// How far the speaker's mouth is open, from 0 to 1; -1 when the node isn't speaking.
    virtual f32 GetLipSyncFromStream(const Node_ZHdl& node) const { return -1; }

    // ---- Music, by its path without extension; one piece at a time.
    virtual s32 LoadMusic(const char* name) { return NoTrack; }
    /// With `fadeOut`, what plays fades first; only then does the new piece take `fadeIn` seconds to come up.
    virtual void PlayMusic(const char* name, u32 flags, f32 fadeOut = 0, f32 fadeIn = 0) {}
    virtual void StopMusic(f32 fade = 0) {}
    virtual bool IsMusicPlaying() const { return false; }
    virtual f32 GetMusicTime() const { return 0; }

    // ---- Tracks
    const Track_Z& GetTrack(s32 track) const { return tracks[track]; }
    /// Seconds played.
    virtual f32 GetTrackTime(s32 track) const { return tracks[track].playTime; }
    /// False for a free track.
    virtual bool GetTrackName(s32 track, String_Z<256>& name) const;
    virtual f32 GetDlgDTime(s32 track) const { return -1; }
    /// For the statistics on the screen; it also tells how many sounds found no track since the last call.
    const char* GetUsedTrackString();

protected:
    /// How a track is heard.
    struct Placement {
        f32 volume = 0;
        Vec3f direction = VEC3F_NULL; ///< in camera space: x is the pan
    };
    /// The music comes down, is exchanged for the queued piece, and comes up.
    struct MusicFades {
        /// With nothing queued behind it.
        void FadeOut(f32 seconds);
        /// Only behind a fade-out.
        void Queue(const char* name, u32 flags, f32 fadeIn);
        /// True when a fade-out has just ended.
        bool Update(f32 dt);

        f32 outDuration = 0, outLeft = 0;
        f32 inDuration = 0, inLeft = 0;
        f32 factor = 1;
        String_Z<256> queuedName;
        u32 queuedFlags = 0;
    };

    /// A free track, if need be a stolen one; NoTrack when none can be had.
    s32 GetFreeTrack();
    void FreeTrack(s32 track);
    /// Volume, place and fade; stops a track that is out of range or has faded.
    Placement UpdateTrack(f32 dt, s32 track);

    Track_Z tracks[NbTracks];
    SoundOutput outputMode = SoundOutput::Stereo;
    f32 pitchSpreadLow = 0.05f, pitchSpreadHigh = 0;
    MusicFades musicFades;

private:
    static constexpr s32 MaxListeners = 7;

    Sound_ZHdl GetSoundInClass(s32 table, s32 sound) const;
    Placement Compute3DVirtualization(Track_Z& track, const Node_Z& node);
    void UpdateMusicFades(f32 dt);
    void UpdateListenerZones();

    s32 nbRefused = 0;
    s32 listenerZones[MaxListeners]; ///< the occluder's zone in which each viewport's camera stands, or -1
    u32 muteState = 0;
    f32 musicVolume = 1, sfxVolume = 1, dialogueVolume = 1;
    String_Z<256> status;
};

void RegisterSoundCommands();
