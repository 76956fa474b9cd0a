/*
 * Shows the state of the sound tracks for debugging. While ProgramFlag::DebugSound is set, Draw
 * writes the volumes and then a line for each track; GetUsedTrackString sums the tracks up in one
 * text.
 */
#include "Globals_Z.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"
#include <algorithm>

static constexpr Color Grey = {0.3f, 0.3f, 0.3f, 1};

static Color GetTrackColor(const Track_Z& track) {
    // Tested first, so that a stream that is prepared but not yet playing is red whatever `used`
    // says.
    if (track.HasFlag(TrackFlag::Stream) && !track.HasFlag(TrackFlag::InUse)) return {0.8f, 0.2f, 0.2f, 1};
    return !track.used || track.HasFlag(TrackFlag::Muted) ? Grey : COLOR_WHITE;
}

void SoundManager_Z::Draw(DrawInfo_Z& info) {
    if (!gData.HasProgramFlag(ProgramFlag::DebugSound)) return;
    constexpr f32 Left = 16, Top = 160, LineHeight = 10, Depth = 0.1f;
    String_Z<256> line, name;
    line.Sprintf("FxVolume=%1.2f, DlgVolume=%1.2f, MusicVolume=%1.2f", sfxVolume, dialogueVolume, musicVolume);
    gData.MainRdr->DrawString({Left, Top}, line, COLOR_WHITE, Depth, 1);

    for (s32 i = 0; i < NbTracks; ++i) {
        const Track_Z& track = tracks[i];
        if (GetTrackName(i, name)) {
            // At a time of 12.5 with a dialogue time of 10, the "d" column shows 2.5; a negative
            // dialogue time gives 0.
            const f32 time = GetTrackTime(i), dialogueTime = GetDlgDTime(i);
            line.Sprintf("%2d %s%3dV %8.3fs %6.3fd %5.1fm %s", i, track.HasFlag(TrackFlag::Muted) ? "MUTED " : "",
                         TruncToS32(track.volumeFactor * 100), time, dialogueTime >= 0 ? time - dialogueTime : 0,
                         track.distance, name.Get());
        } else {
            line.Sprintf("%2d - FREE", i);
        }
        gData.MainRdr->DrawString({Left, Top + LineHeight * f32(i + 1)}, line, GetTrackColor(track), Depth, 1);
    }
}

bool SoundManager_Z::GetTrackName(s32 track, String_Z<256>& name) const {
    name.Empty();
    return tracks[track].used;
}

const char* SoundManager_Z::GetUsedTrackString() {
    const s32 nbUsed = s32(std::ranges::count(tracks, true, &Track_Z::used));
    // Reading resets nbRefused, so each text counts from the previous call. The text lives in a
    // member and stays valid until the next call rewrites it.
    status.Sprintf("Snd Tracks: %d/%d (%d)", nbUsed, NbTracks, std::exchange(nbRefused, 0));
    return status;
}
