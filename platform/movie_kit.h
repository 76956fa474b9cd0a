/// Plays movies from the disc: pictures into three planes, sound tracks into the mixer.
///
/// A file is known by its content, whatever its name; FFmpeg decodes it. Pictures follow clock.h and the sound runs on
/// beside them, so a program that falls behind catches up. Only the main thread calls.
///
///     if (!BinkWait(movie)) BinkDoFrame(movie), BinkNextFrame(movie);
#pragma once

#include "graphics.h"

/// An open movie.
struct Bink {
    u32 Width = 0, Height = 0;
    u32 Frames = 0;   ///< 0 when the file doesn't say
    u32 FrameNum = 1; ///< the frame that is decoded next, from 1
    u32 FrameRate = 0, FrameRateDiv = 1;
    u32 NumTracks = 0;
    bool ReadError = false; ///< the drive failed; opening the movie again may help
    bool Ended = false;     ///< no further picture: the end of the file, or damage, which the log is told of
};

inline constexpr u32 MovieTracks = 8; ///< sound tracks beyond these are left out
inline constexpr s32 MovieFullVolume = 65'536;

/// The picture in video range: luminance, and at half the size the blue and the red difference.
struct MovieTextures {
    struct Plane {
        u8* pixels = nullptr;
        u32 width = 0, height = 0, pitch = 0;
        GXTexObj texture;
    };
    Plane planes[3];
};

/// Where the planes come from. `allocate` answers null when there is no room.
void BinkSetMemory(void* (*allocate)(u32 size), void (*release)(void* block));

/// Null when it can't be played; BinkGetError says why. Its tracks are silent until they are given a volume.
Bink* BinkOpen(const char* path);
const char* BinkGetError();
void BinkClose(Bink* movie);
/// As steep as that of the game's sounds, so that both stay equally loud: half of it is 10 dB less. Nothing happens for
/// a track that the movie doesn't have.
void BinkSetVolume(Bink* movie, u32 track, s32 volume);
/// The textures stay the caller's, and must outlast the movie's last frame.
void BinkRegisterFrameBuffers(Bink* movie, MovieTextures* textures);

/// True until the next frame is due. The movie's time begins with the first call.
bool BinkWait(Bink* movie);
/// In real time it passes over the frames that are too late.
void BinkDoFrame(Bink* movie);
/// True when there was no frame to decode.
bool BinkShouldSkip(Bink* movie);
void BinkNextFrame(Bink* movie);
void BinkPause(Bink* movie, bool paused);
/// Picture and sound go on from that frame.
void BinkGoto(Bink* movie, u32 frame);

/// False, and nothing to free, when there is no room.
bool Create_Bink_textures(MovieTextures& textures, const Bink& movie);
/// Hands what was decoded to the graphics card.
void Sync_Bink_textures(MovieTextures& textures);
/// Textures that were never made, or are freed already, are left alone.
void Free_Bink_textures(MovieTextures& textures);
