/*
 * Steps the music's fades: the end of a fade-out stops the piece and starts the queued one, whose
 * fade-in then runs.
 */
#include "SoundManager_Z.h"

void SoundManager_Z::MusicFades::FadeOut(f32 seconds) {
    outDuration = outLeft = seconds;
    queuedName.Empty();
}

void SoundManager_Z::MusicFades::Queue(const char* name, u32 flags, f32 fadeIn) {
    inDuration = inLeft = fadeIn;
    queuedName.StrCpy(name);
    queuedFlags = flags;
}

bool SoundManager_Z::MusicFades::Update(f32 dt) {
    factor = 1;
    if (outLeft > 0) {
        outLeft = Max(outLeft - dt, 0.0f);
        factor = outLeft / outDuration;
        return outLeft == 0;
    }
    if (inLeft > 0) {
        inLeft = Max(inLeft - dt, 0.0f);
        // Of a 2 second fade-in with 0.5 seconds left, this gives 0.75.
        factor = (inDuration - inLeft) / inDuration;
    }
    return false;
}

void SoundManager_Z::UpdateMusicFades(f32 dt) {
    if (!musicFades.Update(dt)) return;
    StopMusic();
    // The name is taken out first, so the queue is already empty when PlayMusic runs.
    const String_Z<256> next = std::exchange(musicFades.queuedName, {});
    if (!next.IsEmpty()) PlayMusic(next, musicFades.queuedFlags);
}
