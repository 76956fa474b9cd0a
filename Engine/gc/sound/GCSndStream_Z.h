/// Feeds a spoken line or a piece of music from the disc to its voices.
///
/// Each channel has a voice that plays a ring buffer in auxiliary RAM over and over. A ring has two halves: while one
/// is heard, the other is filled. For this, the next 32 KB of the file are read, which contain an equal share for each
/// channel. After the end of the data comes silence or, in a loop, the beginning of the data. The voices play on by
/// themselves: if the program stalls and doesn't refill the rings, their last content is heard again.
#pragma once

#include "DynArray_Z.h"
#include "StreamManager_Z.h"
#include "String_Z.h"
#include "voices.h"
#include <span>

struct SBFEntry;

class GCSndStream_Z final : public BaseStream_Z {
public:
    static constexpr s32 MaxChannels = 2;

    /// What to play.
    struct Source {
        const char* name;
        u32 sampleRate;
        s32 dataStart, dataSize; ///< where the sound is in the file, in bytes
        std::span<const AdpcmCoefficients> channels;
        bool hasMarkers = false; ///< whether the file marks places in the music; such a piece never loops
    };

    /// Allocates memory and sets up the voices, one for each channel. The voices still belong to the caller. False when
    /// there is no room.
    bool Prepare(const Source& source, std::span<AXVPB* const> channelVoices);
    /// Start to read: ReadLine from the bank's open file, ReadMusic from the file `path`. ReadMusic answers false when
    /// the file can't be requested now.
    void ReadLine(const BaseStream_Z& bank, const SBFEntry& line);
    bool ReadMusic(const char* path);
    void SetLoop(bool on) { loops = on && !hasMarkers && dataSize > 0; }
    void Close();

    enum class State : u8 { Waiting, Playing, Over };
    /// Call it once a frame while the stream should be heard. Answers Waiting while the stream is muted, or while too
    /// little has been read to start it.
    State Process();
    /// Pauses the voices, or lets them continue.
    void Mute(bool on);

    const char* GetName() const { return name; }
    bool IsLoaded() const { return started || (halves[0].IsFull() && halves[1].IsFull()); }
    /// Seconds since the beginning of the data.
    f32 GetTime() const;
    /// How far the mouth is open at that time, from 0 to 1; -1 when there is no data for that time.
    f32 GetLipSync(f32 seconds) const;

    void Opened(s32 error, s32 size) override;
    void Readed(s32 error, s32 size, s32 half) override;

private:
    static constexpr s32 HalfSize = 0x8000;
    /// Readed gets this as `half` when the data for the mouth has been read, not sound.
    static constexpr s32 MouthData = -1;

    /// One half of `buffer`: which part of the sound it is for, and how much of that has been read.
    struct Half {
        bool IsFull() const { return filled == HalfSize; }
        s64 position = 0; ///< where this part begins in the data; in a loop, it grows beyond the end
        s32 filled = 0;
        s32 asked = 0; ///< size of the read in progress, in bytes
    };

    // Reading into the halves
    void StreamSwap(s32 half);
    void Read(s32 half);
    void Deliver(s32 half);
    void Fail(const char* why);
    // Following the voices
    s32 GetRingSize() const { return 2 * HalfSize / s32(voices.size()); }
    s32 GetRingAddress(size_t channel) const { return address + s32(channel) * GetRingSize(); }
    /// How far the first voice is in its ring, in bytes.
    s32 GetPlaceInRing() const;
    void Swap();

    String_Z<256> name;
    u32 sampleRate = 0;
    s32 dataStart = 0, dataSize = 0;
    bool hasMarkers = false, loops = false, ownsFile = false;
    DynArray_Z<u8> mouthData;

    DynArray_Z<u8> buffer; ///< both halves, as they are in the file
    Half halves[2];
    s64 nextPosition = 0;
    bool isOpen = false, failed = false;

    std::span<AXVPB* const> voices;
    s16 block = -1;
    s32 address = 0; ///< where `block` begins in auxiliary RAM
    s32 halvesPlayed = 0;
    bool started = false, muted = false;
};
