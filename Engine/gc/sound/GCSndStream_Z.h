/// Feeds a spoken line or a piece of music from the disc to its voices.
///
/// Each channel's voice goes round and round a ring in auxiliary RAM. A ring has two halves: while one is heard, the
/// other is filled with the next 32 KB of the file, which hold that half for every channel. Behind the data comes
/// silence, or the data's beginning again. The voices are never steered while they play, so a program that stands
/// still for a while repeats itself and makes no noise.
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

    /// What is to be played.
    struct Source {
        const char* name;
        u32 sampleRate;
        s32 dataStart, dataSize; ///< in the file
        std::span<const AdpcmCoefficients> channels;
        bool hasMarkers = false; ///< then it ends after one pass, looped or not
    };

    /// Takes memory and sets up a voice for each channel, which stay the caller's. False when there is no room.
    bool Prepare(const Source& source, std::span<AXVPB* const> channelVoices);
    /// Begins to read: from the bank's open file, or from one of its own. False when that can't be asked for.
    void ReadLine(const BaseStream_Z& bank, const SBFEntry& line);
    bool ReadMusic(const char* path);
    void SetLoop(bool on) { loops = on && !hasMarkers && dataSize > 0; }
    void Close();

    enum class State : u8 { Waiting, Playing, Over };
    /// Once a frame while it is to be heard. Waiting: muted, or not enough is read to begin with.
    State Process();
    /// Holds the voices where they are.
    void Mute(bool on);

    const char* GetName() const { return name; }
    bool IsLoaded() const { return started || (halves[0].IsFull() && halves[1].IsFull()); }
    /// Seconds since the beginning of the data.
    f32 GetTime() const;
    /// How far the mouth is open at that time, from 0 to 1; -1 when the line doesn't say.
    f32 GetLipSync(f32 seconds) const;

    void Opened(s32 error, s32 size) override;
    void Readed(s32 error, s32 size, s32 half) override;

private:
    static constexpr s32 HalfSize = 0x8000;
    static constexpr s32 SideData = -1; ///< a read that is for no half

    /// One half on its way from the disc.
    struct Half {
        bool IsFull() const { return filled == HalfSize; }
        s64 position = 0; ///< of its first byte, counted through all passes over the data
        s32 filled = 0;
        s32 asked = 0; ///< bytes of the read that is under way
    };

    // Reading into the halves
    void StreamSwap(s32 half);
    void Read(s32 half);
    void Deliver(s32 half);
    void Fail(const char* why);
    // Following the voices
    s32 GetRingSize() const { return 2 * HalfSize / s32(voices.size()); }
    s32 GetRingAddress(size_t channel) const { return address + s32(channel) * GetRingSize(); }
    /// Bytes of its ring that the first voice has behind it.
    s32 GetPlaceInRing() const;
    void Swap();

    String_Z<256> name;
    u32 sampleRate = 0;
    s32 dataStart = 0, dataSize = 0;
    bool hasMarkers = false, loops = false, ownsFile = false;
    DynArray_Z<u8> sideData;

    DynArray_Z<u8> buffer; ///< both halves as the file has them
    Half halves[2];
    s64 nextPosition = 0;
    bool isOpen = false, failed = false;

    std::span<AXVPB* const> voices;
    s16 block = -1;
    s32 address = 0; ///< of the block
    s32 halvesPlayed = 0;
    bool started = false, muted = false;
};
