/// Plays the sound manager's tracks with voices of the console's sound processor, and updates their volume, pitch and
/// direction each frame. A track in use has a voice for each of its channels; a free one has none.
/// GCSoundManager_Streams.cpp has spoken lines and music.
#pragma once

#include "GCSndStream_Z.h"
#include "GCSoundBF_Z.h"
#include "SoundManager_Z.h"

class GCSoundManager_Z final : public SoundManager_Z {
public:
    using SoundManager_Z::StopSound;

    bool Init() override;
    void Shut() override;
    void Update(f32 dt) override;
    /// Stops all sounds except streams.
    void Clean() override;
    void SetMuteState(u32 mask) override;

    /// Plays a sound, and answers its track. If the sound is already playing for this node and bone, a loop continues,
    /// and a one-shot starts again.
    s32 PlaySound(const Sound_ZHdl& sound, u32 flags, const Node_ZHdl& node, BoneNode_Z* bone) override;
    void StopSound(s32 track) override;
    void FreeSound(s16 block) override;

    void OpenStreamBF(const char* name) override;
    void CloseStreamBF() override;
    s32 LoadStreamSound(const char* name) override;
    s32 PlayStreamSound(const char* name, u32 flags, const Node_ZHdl& node, BoneNode_Z* bone, const ABC_AgentHdl& owner,
                        s32 endMessage) override;
    void StopStreamSound(const char* name) override;
    f32 GetStreamSoundDuration(const char* name) override;
    bool IsStreamPlaying(const char* name) const override;
    bool IsAnyStreamPlaying() const override { return IsStreamPlaying(nullptr); }
    f32 GetLipSyncFromStream(const Node_ZHdl& node) const override;

    s32 LoadMusic(const char* name) override;
    void PlayMusic(const char* name, u32 flags, f32 fadeOut, f32 fadeIn) override;
    void StopMusic(f32 fade) override;
    bool IsMusicPlaying() const override { return musicTrack != NoTrack; }
    f32 GetMusicTime() const override { return IsMusicPlaying() ? GetTrackTime(musicTrack) : 0; }

    f32 GetTrackTime(s32 track) const override;
    bool GetTrackName(s32 track, String_Z<256>& name) const override;
    f32 GetDlgDTime(s32) const override { return 0; }

private:
    struct SndEmiter_Z {
        std::span<AXVPB* const> GetVoices() const { return {voices, nbVoices}; }
        /// Gets voices for the emitter until it has `count`. False when too few are free; the emitter keeps those that
        /// it got.
        bool AcquireVoices(size_t count);
        void FreeVoices();

        AXVPB* voices[GCSndStream_Z::MaxChannels] = {};
        size_t nbVoices = 0;
        GCSndStream_Z stream;
    };

    static void VoiceDropped(AXVPB* voice);
    /// The TrackFlags that follow from PlayFlag::Pan and PlayFlag::Attenuate.
    static u32 GetPlacementFlags(u32 playFlags);

    void UpdateVoices(s32 track, const Placement& heard);
    /// Starts the track if it is ready to start, and frees it if its sound is over.
    void CheckTrack(s32 track);

    const SBFEntry* FindLine(const char* name) const;
    /// Whether the track has the spoken line of that name; null stands for any line.
    bool IsLine(s32 track, const char* name) const;
    /// Finds a track with exactly these flags and a stream of that name; NoTrack when there is none.
    s32 FindPrepared(u32 flags, const char* name) const;
    /// Sets up a track for a stream. False when there aren't enough voices or memory; the track is then freed.
    bool PrepareStream(s32 track, u32 flags, const GCSndStream_Z::Source& source);

    s32 musicTrack = NoTrack;
    SndEmiter_Z emitters[NbTracks];
    GCSoundBF_Z bank;
};
