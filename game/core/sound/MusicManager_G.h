/// Decides what music plays: the tune of the place, a jingle, or the music of a cutscene. The tune of the place comes
/// back by itself after two seconds of silence. The manager also runs while the game is paused.
#pragma once

#include "Manipulator_Z.h"
#include "String_Z.h"

class ABC_Agent;

enum class Jingle_Z : s32 { None, Success, Failed, MissionOpened, MissionBegins, Interlude };

class MusicManager_G : public Manipulator_Z {
public:
    static constexpr s32 NoMusic = 0;

    MusicManager_G() : Manipulator_Z(GroupMenu) {}
    void Init() override;
    void Update(f32 dt) override;

    // ---- The tune of the place
    /// The number ("zone") of a tune in the folder MUSIC. The same name, in upper or lower case, always gets the same
    /// number.
    s32 AddMusicName(const char* name);
    /// Changes the tune. The old one fades out first. Ignored during a movie.
    void SetMusicZone(s32 newZone);
    s32 GetMusicZone() const { return zone; }

    /// Stops the music and plays a jingle. The agent gets the message when the jingle ends; no mission uses that at
    /// present. Jingle_Z::None fades out the current jingle.
    void PlayJingle(Jingle_Z newJingle, const ABC_Agent* agent = nullptr, s32 message = 0);

    // ---- The music of a cutscene
    /// Stops the current music, and chooses the tune that StartRtcMusic is to play.
    void SetRtcMusic(const char* name);
    /// Plays `tune` once. If `tune` is empty, plays the one that SetRtcMusic has chosen in an earlier frame, if any.
    void StartRtcMusic(const char* tune = "");
    void SkipRtcMusic();
    bool IsPlayingRtcMusic() const { return step == Step::RtcPlaying; }

private:
    enum class Step {
        Idle,
        ZoneChange,
        ZoneWaitsForSilence,
        ZoneMusic,
        RtcRequested,
        RtcReady,
        RtcPlaying,
        RtcSkipped,
        RtcEnding,
        JingleRequested,
        Jingle,
        JingleCancelled,
        JingleDone
    };

    void StartZoneMusic();
    void EndJingle();
    /// `flags`: PlayFlag.
    void StartMusic(const char* name, u32 flags);
    void StopMusic();
    void GoIdle();

    Step step = Step::Idle;
    f32 idleTime = 0;
    bool zoneChanged = false;
    bool started = false; ///< music was started since the last StopMusic or GoIdle
    s32 zone = NoMusic;
    Jingle_Z jingle = Jingle_Z::None;
    Handle_Z<ABC_Agent> jingleAgent;
    s32 jingleMessage = 0;
    String_Z<256> rtcMusic;
    DynArray_Z<String_Z<256>, 16> names; ///< indexed by zone
};

/// The only instance; it exists for the whole run.
MusicManager_G& MusicMgr();
