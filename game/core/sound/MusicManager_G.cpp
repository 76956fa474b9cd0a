/*
 * Runs all music as one state machine that Update moves on step by step. Tunes of places,
 * cutscenes and jingles share a single player and a single `step`, so a request for a jingle or
 * cutscene overwrites the step and takes over from whatever was going on. Cutscenes and jingles
 * end in GoIdle, from where the tune of the place returns.
 */
#include "MusicManager_G.h"
#include "Movie_Z.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"

MusicManager_G& MusicMgr() { return ScriptMgr().GetMusicMgr(); }

namespace {

constexpr f32 SilenceBeforeZone = 2; // seconds of silence before the tune of the place comes back
// How many seconds it takes to fade out the music.
constexpr f32 ZoneFade = 0.8f, JingleFade = 0.4f, SkipFade = 0.2f;

constexpr const char* JingleFileName[] = {"", "SUCCESS", "FAILED", "MISSOPEN", "MISSBEGI", "INTERM"};

} // namespace

void MusicManager_G::Init() {
    Manipulator_Z::Init();
    // The empty name takes number 0, which is NoMusic, so real tunes begin at 1.
    AddMusicName("");
}

void MusicManager_G::Update(f32 dt) {
    const bool playing = gData.SoundMgr->IsMusicPlaying();
    switch (step) {
    case Step::Idle:
        idleTime += dt;
        // Two things hold the tune back: the time spent in this step, and a player that isn't
        // silent yet.
        if (idleTime > SilenceBeforeZone && zone != NoMusic && !playing) step = Step::ZoneChange;
        break;
    case Step::ZoneChange:
        gData.SoundMgr->StopMusic(ZoneFade);
        step = Step::ZoneWaitsForSilence;
        break;
    case Step::ZoneWaitsForSilence:
        // The zone is read only now, so if it changes several times during the fade, just the last
        // one is played.
        if (!playing) StartZoneMusic();
        break;
    case Step::ZoneMusic:
        if (zoneChanged) step = Step::ZoneChange;
        break;

    case Step::RtcRequested:
        if (!playing) step = Step::RtcReady;
        break;
    case Step::RtcReady: break;
    case Step::RtcPlaying:
        if (!playing) step = Step::RtcEnding;
        break;
    case Step::RtcSkipped:
        if (playing) gData.SoundMgr->StopMusic(SkipFade);
        step = Step::RtcEnding;
        break;
    case Step::RtcEnding:
        if (!playing) GoIdle();
        break;

    case Step::JingleRequested:
        // This clears `started`, by which the next step tells the silence before the jingle from
        // the silence after it.
        StopMusic();
        step = Step::Jingle;
        break;
    case Step::Jingle:
        if (!started)
            StartMusic(JingleFileName[s32(jingle)], 0);
        else if (!playing)
            step = Step::JingleDone;
        break;
    case Step::JingleCancelled: step = Step::JingleDone; break;
    case Step::JingleDone: EndJingle(); break;
    }
}

// ---- The tune of the place

s32 MusicManager_G::AddMusicName(const char* name) {
    for (s32 i = 0; i < names.GetSize(); ++i)
        if (!fstricmp(names[i], name)) return i;
    // A failed Add answers a negative number, which becomes NoMusic.
    return Max(names.Add(String_Z<256>(name)), NoMusic);
}

void MusicManager_G::SetMusicZone(s32 newZone) {
    if (newZone == zone || (gData.MovieMgr && gData.MovieMgr->IsPlaying())) return;
    zone = newZone;
    zoneChanged = true;
}

void MusicManager_G::StartZoneMusic() {
    // With NoMusic, the old tune has faded out and Idle stays silent until another zone is set.
    if (zone <= NoMusic || zone >= names.GetSize()) return GoIdle();
    StartMusic(names[zone], PlayFlag::Loop);
    zoneChanged = false;
    step = Step::ZoneMusic;
}

// ---- Jingles

void MusicManager_G::PlayJingle(Jingle_Z newJingle, const ABC_Agent* agent, s32 message) {
    if (newJingle == Jingle_Z::None && step == Step::Jingle) {
        gData.SoundMgr->StopMusic(JingleFade);
        step = Step::JingleCancelled;
        return;
    }
    // As a u32, a negative number is also too large for the table. None has an empty file name:
    // nothing is heard, but the steps run through and the message is still sent.
    jingle = u32(newJingle) < std::size(JingleFileName) ? newJingle : Jingle_Z::None;
    jingleAgent = agent ? ABC_AgentHdl(agent->GetHandle()) : ABC_AgentHdl();
    jingleMessage = message;
    step = Step::JingleRequested;
}

void MusicManager_G::EndJingle() {
    // The handle is emptied as it is read, so the message goes out only once. If the agent is
    // gone, nothing is sent.
    if (ABC_Agent* agent = std::exchange(jingleAgent, {}).Get()) ScriptMgr().Send(jingleMessage, agent, 0);
    GoIdle();
}

// ---- Cutscenes

void MusicManager_G::SetRtcMusic(const char* name) {
    rtcMusic.StrCpy(name);
    gData.SoundMgr->StopMusic();
    step = Step::RtcRequested;
}

void MusicManager_G::StartRtcMusic(const char* tune) {
    if (*tune) {
        SetRtcMusic(tune);
        // Overrides the RtcRequested that SetRtcMusic has just set. Otherwise the test below would
        // fail, and the tune would have to wait for a later call.
        step = Step::RtcReady;
    }
    if (step != Step::RtcReady) return;
    StartMusic(rtcMusic, 0);
    step = Step::RtcPlaying;
}

void MusicManager_G::SkipRtcMusic() {
    rtcMusic.StrCpy("##SKIP##");
    step = Step::RtcSkipped;
}

// ---- The player

void MusicManager_G::StartMusic(const char* name, u32 flags) {
    String_Z<256> path;
    path.Sprintf("\\MUSIC\\%s", name);
    // An empty name plays nothing but still counts as started; otherwise the Jingle step would try
    // again in each Update and never end.
    if (*name) gData.SoundMgr->PlayMusic(path, flags);
    started = true;
}

void MusicManager_G::StopMusic() {
    gData.SoundMgr->StopMusic();
    started = false;
}

void MusicManager_G::GoIdle() {
    step = Step::Idle;
    idleTime = 0;
    started = false;
}
