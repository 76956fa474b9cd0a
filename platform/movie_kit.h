/// Plays movies from the disc: the picture goes into three textures, the sound tracks into the mixer.
///
/// A movie is a Bink file, or an AVI file with MPEG-4 pictures and uncompressed 16-bit sound. The format is recognised
/// by the file's content, not by its name; FFmpeg decodes it. The picture follows clock.h, and the sound continues by
/// itself, so if the program is too slow, the movie drops frames. Only the main thread may call these functions.
///
///     if (!BinkWait(movie)) BinkDoFrame(movie), BinkNextFrame(movie);
#pragma once

#include "graphics.h"

/// An open movie.
struct Bink {
    u32 Width = 0, Height = 0;
    u32 Frames = 0;   ///< 0 when the file doesn't say
    u32 FrameNum = 1; ///< the frame that BinkDoFrame shows, from 1
    u32 FrameRate = 0, FrameRateDiv = 1;
    u32 NumTracks = 0;
    bool ReadError = false; ///< true: the drive failed; opening the movie again may help
    bool Ended = false;     ///< true: no more pictures; the file has ended or is damaged, which the log says
};

inline constexpr u32 MovieTracks = 8; ///< further sound tracks are ignored
inline constexpr s32 MovieFullVolume = 65'536;

/// The current picture, in video range. The first plane holds the brightness; the others, at half the size, the blue
/// and the red difference.
struct MovieTextures {
    struct Plane {
        u8* pixels = nullptr;
        u32 width = 0, height = 0, pitch = 0;
        GXTexObj texture;
    };
    Plane planes[3];
};

/// Sets the functions that allocate and free the planes. `allocate` answers null when there is no room.
void BinkSetMemory(void* (*allocate)(u32 size), void (*release)(void* block));

/// Null when the movie can't be played; BinkGetError says why. Its tracks are silent until they get a volume.
Bink* BinkOpen(const char* path);
const char* BinkGetError();
void BinkClose(Bink* movie);
/// Sets the volume of a track, up to MovieFullVolume. Half the volume is 10 dB less. The same is true for the game's
/// sounds, so movies are as loud as the game. Does nothing for a track that the movie doesn't have.
void BinkSetVolume(Bink* movie, u32 track, s32 volume);
/// Sets the textures for the picture. They belong to the caller, and must exist until the movie's last frame.
void BinkRegisterFrameBuffers(Bink* movie, MovieTextures* textures);

/// True until the next frame is due, and during a pause. The first call starts the movie's time.
bool BinkWait(Bink* movie);
/// Decodes the next frame. In real time, it leaves out frames that are too late.
void BinkDoFrame(Bink* movie);
/// True when the last BinkDoFrame got no picture, for example at the end of the movie.
bool BinkShouldSkip(Bink* movie);
void BinkNextFrame(Bink* movie);
void BinkPause(Bink* movie, bool paused);
/// Jumps to that frame, in picture and sound.
void BinkGoto(Bink* movie, u32 frame);

/// False when there is no room; then there is nothing to free.
bool Create_Bink_textures(MovieTextures& textures, const Bink& movie);
/// Sends the decoded picture to the graphics card.
void Sync_Bink_textures(MovieTextures& textures);
/// Does nothing for textures that were never created or are already freed.
void Free_Bink_textures(MovieTextures& textures);
