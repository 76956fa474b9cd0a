/// Plays sounds, spoken lines and music on 32 tracks. This class decides what plays, how loud and from where, but makes
/// no sound itself. The console's subclass (GCSoundManager_Z) gives the tracks voices.
///
/// - A playing sound is identified by sound, node and bone. Playing the same again doesn't take a second track, unless
///   there is no node.
/// - When all tracks are busy, a new sound replaces the one-shot that has played longest. Loops and streams are never
///   replaced.
/// - The cameras of all viewports listen. A sound that is out of range for all of them doesn't start, and one that gets
///   out of range stops. Not even a loop starts again by itself. PlayFlag::AnyRange switches all this off.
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
    /// Draws the list of tracks, while ProgramFlag::DebugSound is set.
    void Draw(DrawInfo_Z& info);
    /// Ends all sounds; in the console's subclass, spoken lines and music go on. Called when a level is closed.
    virtual void Clean();

    // ---- Volumes, from 0 to 1
    void SetSfxVol(f32 volume) { sfxVolume = Clamp(volume, 0.0f, 1.0f); }
    void SetDlgVol(f32 volume) { dialogueVolume = Clamp(volume, 0.0f, 1.0f); }
    void SetMusicVol(f32 volume) { musicVolume = Clamp(volume, 0.0f, 1.0f); }
    f32 GetSfxVol() const { return sfxVolume; }
    f32 GetDlgVol() const { return dialogueVolume; }
    f32 GetMusicVol() const { return musicVolume; }
    /// Mutes these kinds of sounds (MuteMask) and unmutes the others. This only concerns sounds that are playing: what
    /// starts later is heard.
    virtual void SetMuteState(u32 mask) { muteState = mask; }
    u32 GetMuteState() const { return muteState; }
    /// Sets how far PlayFlag::RandomPitch can lower and raise a sound's pitch, as fractions of the pitch.
    void SetRandomFreqScale(f32 low, f32 high) { pitchSpreadLow = low, pitchSpreadHigh = high; }

    // ---- Sounds. Without a node they are heard everywhere; without a bone, from the node.
    /// Plays a sound, and answers its track, or NoTrack. `flags`: PlayFlag.
    /// This base version only chooses the track; the subclass starts the sound. If the sound is already playing for
    /// this node and bone, the base version answers the track + NbTracks, so that the subclass can tell.
    virtual s32 PlaySound(const Sound_ZHdl& sound, u32 flags, const Node_ZHdl& node = {}, BoneNode_Z* bone = nullptr);
    /// Fades the sound out over `fade` seconds; NoFade stops it at once. Answers its track, or NoTrack.
    s32 StopSound(const Sound_ZHdl& sound, const Node_ZHdl& node, f32 fade = NoFade);
    /// Stops whatever is playing on a track, at once.
    virtual void StopSound(s32 track) {}
    /// Stops all sounds on a node, except streams.
    void StopSoundOnNode(const Node_ZHdl& node, bool onlyLoops = false);
    /// Stops a sound on all nodes. A sound calls it before it frees its samples.
    void StopEverywhere(const Sound_ZHdl& sound);
    virtual void FreeSound(s16 block) {}
    void SetPitchRatio(f32 ratio, const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone = nullptr);
    void SetVolumeFactor(f32 factor, const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone = nullptr);
    /// The track on which the sound plays for exactly this node and bone, or NoTrack.
    s32 FindTrack(const Sound_ZHdl& sound, const Node_ZHdl& node, BoneNode_Z* bone) const;
    /// Whether the node is so far from all cameras of its world that its sounds stop.
    bool IsOutOfRange(const Node_Z* node, const BoneNode_Z* bone) const;

    // ---- Sounds by their number in an object's table (ClassNameResManager_Z). A negative `table` has no sounds.
    void PlaySoundInClass(const Node_ZHdl& node, s32 table, s32 sound, u32 flags, BoneNode_Z* bone);
    void StopSoundInClass(const Node_ZHdl& node, s32 table, s32 sound);
    void SetPitchRatioInClass(const Node_ZHdl& node, s32 table, s32 sound, f32 ratio, BoneNode_Z* bone);
    void SetVolumeFactorInClass(const Node_ZHdl& node, s32 table, s32 sound, f32 factor, BoneNode_Z* bone);
    bool GetSoundIsPlayingInClass(const Node_ZHdl& node, s32 table, s32 sound, BoneNode_Z* bone) const;

    // ---- Spoken lines, by their names in the open bank. The bank is ready some frames after OpenStreamBF.
    virtual void OpenStreamBF(const char* name) {}
    virtual void CloseStreamBF() {}
    /// Reads the line's beginning, so that it can start without delay later. Answers the track, or NoTrack.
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
    /// How far the speaker's mouth is open, from 0 to 1; -1 when the node isn't speaking, or the line has no data for
    /// the mouth.
    virtual f32 GetLipSyncFromStream(const Node_ZHdl& node) const { return -1; }

    // ---- Music, by its path without extension; one piece at a time.
    virtual s32 LoadMusic(const char* name) { return NoTrack; }
    /// If a piece is playing, it fades out over `fadeOut` seconds. Then the new piece fades in over `fadeIn` seconds.
    /// Without a piece or with a `fadeOut` of 0, the new one starts at once, without a fade.
    virtual void PlayMusic(const char* name, u32 flags, f32 fadeOut = 0, f32 fadeIn = 0) {}
    virtual void StopMusic(f32 fade = 0) {}
    virtual bool IsMusicPlaying() const { return false; }
    virtual f32 GetMusicTime() const { return 0; }

    // ---- Tracks
    const Track_Z& GetTrack(s32 track) const { return tracks[track]; }
    /// The playing position, in seconds.
    virtual f32 GetTrackTime(s32 track) const { return tracks[track].playTime; }
    /// False for a free track.
    virtual bool GetTrackName(s32 track, String_Z<256>& name) const;
    virtual f32 GetDlgDTime(s32 track) const { return -1; }
    /// A line for the statistics on the screen: the tracks in use, and how many sounds found no free track since the
    /// last call.
    const char* GetUsedTrackString();

protected:
    /// How a track is heard.
    struct Placement {
        f32 volume = 0;
        Vec3f direction = VEC3F_NULL; ///< in camera space: x is the pan
    };
    /// Fades the music out, replaces it with the queued piece, and fades that in.
    struct MusicFades {
        /// Starts to fade out, and forgets the queued piece.
        void FadeOut(f32 seconds);
        /// Sets the piece that follows. Call FadeOut first.
        void Queue(const char* name, u32 flags, f32 fadeIn);
        /// True when a fade-out has just ended.
        bool Update(f32 dt);

        f32 outDuration = 0, outLeft = 0;
        f32 inDuration = 0, inLeft = 0;
        f32 factor = 1;
        String_Z<256> queuedName;
        u32 queuedFlags = 0;
    };

    /// Finds a free track, or frees that of the oldest one-shot; NoTrack when there is neither.
    s32 GetFreeTrack();
    void FreeTrack(s32 track);
    /// Computes how a track is heard. Stops it when it is out of range or has faded out.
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
    s32 listenerZones[MaxListeners]; ///< the occluder's zone that each viewport's camera is in, or -1
    u32 muteState = 0;
    f32 musicVolume = 1, sfxVolume = 1, dialogueVolume = 1;
    String_Z<256> status;
};

void RegisterSoundCommands();
