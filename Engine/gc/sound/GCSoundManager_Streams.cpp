/*
 * Turns a request for a spoken line or a piece of music into a track whose emitter streams it from
 * disc. Loading claims a free track, voices and buffers and begins to read; playing replaces the
 * track's flags, and the frame update starts the voices once enough data has arrived. Playing
 * something that wasn't loaded loads it first. Lines read through the bank's open file, while
 * music has a file of its own and at most one track, `musicTrack`.
 */
#include "Console_Z.h"
#include "File_Z.h"
#include "GCSoundManager_Z.h"
#include "Globals_Z.h"
#include "Paths_Z.h"

static String_Z<256> WithExtension(const char* name, const char* extension) {
    String_Z<256> file(name);
    file.StrCat(extension);
    return file;
}

/// Prints why something can't be played, and answers NoTrack.
static s32 Refuse(const char* why, const char* name = "") {
    Console_Z::PrintErrorString("%s%s%s", why, *name ? " " : "", name);
    return SoundManager_Z::NoTrack;
}

s32 GCSoundManager_Z::FindPrepared(u32 flags, const char* name) const {
    for (s32 i = NbTracks - 1; i >= 0; --i)
        if (tracks[i].flags == flags && fstricmp(emitters[i].stream.GetName(), name) == 0) return i;
    return NoTrack;
}

bool GCSoundManager_Z::PrepareStream(s32 index, u32 flags, const GCSndStream_Z::Source& source) {
    tracks[index].used = true;
    tracks[index].flags = flags;
    tracks[index].frequency = source.sampleRate;
    SndEmiter_Z& emitter = emitters[index];
    // The voices come first, because the stream sets them up and keeps a span of the emitter's
    // array, whose length must be final by then.
    if (emitter.AcquireVoices(source.channels.size()) && emitter.stream.Prepare(source, emitter.GetVoices()))
        return true;
    // Either step may have got only a part, such as one voice of two. StopSound gives back voices,
    // memory and track.
    StopSound(index);
    return false;
}

// ---- Spoken lines

void GCSoundManager_Z::OpenStreamBF(const char* name) {
    // bank.Open closes the old bank, but doesn't stop the lines that still read from its file.
    CloseStreamBF();
    bank.Open(WithExtension(name, ".SGC"));
}

void GCSoundManager_Z::CloseStreamBF() {
    StopStreamSound(nullptr);
    bank.Close();
}

const SBFEntry* GCSoundManager_Z::FindLine(const char* name) const { return bank.Get(WithExtension(name, ".DSP")); }

bool GCSoundManager_Z::IsLine(s32 track, const char* name) const {
    return tracks[track].HasFlag(TrackFlag::Dialogue) &&
           (!name || fstricmp(emitters[track].stream.GetName(), name) == 0);
}

s32 GCSoundManager_Z::LoadStreamSound(const char* name) {
    const SBFEntry* line = FindLine(name);
    if (!line) return Refuse("Dialog Load error ! File not found :", name);
    const s32 track = GetFreeTrack();
    if (track == NoTrack) return Refuse("Not enough free track");
    // With 60 bytes of mouth data at offset 53,248, the sound starts at 53,308.
    const GCSndStream_Z::Source source = {
        name, line->sampleRate, line->mouthOffset + line->mouthSize, line->dataSize, {&line->coefficients, 1}};
    if (!PrepareStream(track, TrackFlag::PreparedDialogue, source)) return NoTrack;
    emitters[track].stream.ReadLine(bank, *line);
    return track;
}

s32 GCSoundManager_Z::PlayStreamSound(const char* name, u32 flags, const Node_ZHdl& node, BoneNode_Z* bone,
                                      const ABC_AgentHdl& owner, s32 endMessage) {
    s32 index = FindPrepared(TrackFlag::PreparedDialogue, name);
    if (index == NoTrack) index = LoadStreamSound(name);
    if (index == NoTrack) return NoTrack;
    Track_Z& track = tracks[index];
    track.node = node;
    track.bone = bone;
    track.owner = owner;
    track.endMessage = endMessage;
    // Replaces the flags instead of adding to them: FindPrepared wants an exact match, so it no
    // longer finds this track, and playing the same line again loads another one.
    track.flags = TrackFlag::PlayingDialogue | GetPlacementFlags(flags);
    return index;
}

void GCSoundManager_Z::StopStreamSound(const char* name) {
    for (s32 i = 0; i < NbTracks; ++i)
        if (IsLine(i, name)) StopSound(i);
}

bool GCSoundManager_Z::IsStreamPlaying(const char* name) const {
    for (s32 i = 0; i < NbTracks; ++i)
        if (IsLine(i, name)) return true;
    return false;
}

f32 GCSoundManager_Z::GetStreamSoundDuration(const char* name) {
    if (const SBFEntry* line = FindLine(name)) return GetSoundSeconds(line->dataSize, line->sampleRate);
    Console_Z::PrintErrorString("Dialog Duration error ! File not found : %s", name);
    return 0;
}

f32 GCSoundManager_Z::GetLipSyncFromStream(const Node_ZHdl& node) const {
    for (s32 i = 0; i < NbTracks; ++i)
        if (tracks[i].node == node && tracks[i].HasFlag(TrackFlag::Stream))
            return emitters[i].stream.GetLipSync(tracks[i].playTime);
    return -1;
}

// ---- Music

namespace {

// u32 sample rate, u32 size of the data, u32 number of markers, s16 coefficients[2][16]; then room for 2,048 markers
// and the first frames' headers, which nothing needs. The data follows: 16 KB of each channel in turn.
struct MusicHeader {
    static constexpr s32 FileSize = 0x4060;
    static constexpr u32 MaxMarkers = 2048;

    bool Read(const char* path) {
        // 76 bytes: three u32 and two sets of 16 coefficients.
        u8 bytes[12 + sizeof coefficients];
        File_Z file;
        if (!file.Open(path, FileMode::Read | FileMode::Unbuffered) || file.GetSize() < FileSize) return false;
        if (!file.Read(bytes, sizeof bytes)) return false;
        DataReader_Z in(bytes, sizeof bytes);
        sampleRate = in.U32();
        dataSize = in.S32();
        nbMarkers = in.U32();
        for (AdpcmCoefficients& channel : coefficients)
            for (s16& coefficient : channel) coefficient = in.S16();
        // The last test keeps FileSize + dataSize within an s32, the type of the stream's file
        // offsets: at most 2,147,483,647 - 16,480 = 2,147,467,167 bytes.
        return sampleRate != 0 && nbMarkers <= MaxMarkers && dataSize >= 0 && dataSize <= INT32_MAX - FileSize;
    }

    u32 sampleRate = 0, nbMarkers = 0;
    s32 dataSize = 0;
    AdpcmCoefficients coefficients[2] = {};
};

} // namespace

s32 GCSoundManager_Z::LoadMusic(const char* name) {
    // Comes before the new file is checked, so if loading fails, no music is left.
    StopMusic(0);
    String_Z<256> path;
    PathKDBToSys(WithExtension(name, ".VAI"), path.Get(), path.Capacity());
    MusicHeader header;
    if (!header.Read(path)) return Refuse("LoadMusic GetInfos Error", name);
    const s32 track = GetFreeTrack();
    if (track == NoTrack) return Refuse("LoadMusic Not enough free track", name);
    const GCSndStream_Z::Source source = {
        name, header.sampleRate, MusicHeader::FileSize, header.dataSize, header.coefficients, header.nbMarkers > 0};
    if (!PrepareStream(track, TrackFlag::PreparedMusic, source)) return NoTrack;
    // Set before the file is requested: if that fails, StopSound recognizes the music track and
    // resets this to NoTrack, which is then the answer.
    musicTrack = track;
    if (!emitters[track].stream.ReadMusic(path)) {
        Console_Z::PrintErrorString("PlayMusic Failed OpenStream %s", name);
        StopSound(track);
    }
    return musicTrack;
}

void GCSoundManager_Z::PlayMusic(const char* name, u32 flags, f32 fadeOut, f32 fadeIn) {
    if (gData.HasProgramFlag(ProgramFlag::DisableMusic)) return;
    if (fadeOut > 0 && IsMusicPlaying()) {
        musicFades.FadeOut(fadeOut);
        musicFades.Queue(name, flags, fadeIn);
        return;
    }
    // A fade-out that is still running was meant for the previous piece.
    if (musicFades.outLeft > 0) musicFades = {};
    // A piece that is already playing no longer counts as prepared, so it is loaded again and
    // starts from its beginning.
    if (FindPrepared(TrackFlag::PreparedMusic, name) == NoTrack && LoadMusic(name) == NoTrack) return;
    // SetLoop checks the size and the markers that Prepare has stored, so it must follow the
    // loading.
    emitters[musicTrack].stream.SetLoop(flags & PlayFlag::Loop);
    tracks[musicTrack].flags = TrackFlag::PlayingMusic;
}

void GCSoundManager_Z::StopMusic(f32 fade) {
    // Without a fade or without music, this stops at once.
    if (fade > 0 && IsMusicPlaying())
        musicFades.FadeOut(fade);
    else
        StopSound(musicTrack);
}
