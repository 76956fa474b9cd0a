/// A short sound from an archive. Its samples are kept in auxiliary RAM, and voices play them from there.
/// A sound without samples, or for which there was no room, never plays.
#pragma once

#include "ResourceObject_Z.h"
#include <optional>

/// The flags that are stored with a sound.
namespace SoundFlag {
enum : u8 { Looping = 0x2, NonPositional = 0x4 };
}

/// What a voice needs to know to play samples that are stored as ADPCM.
struct SndDatas_Z {
    /// The decoder's state at one sample.
    struct Context {
        s16 history1 = 0, history2 = 0;
    };

    bool loops = false;
    u32 loopAddress = 0, endAddress = 0, startAddress = 0; ///< nibbles from the start of auxiliary RAM
    s16 coefficients[16] = {};
    Context start, loop;
};

/// False for bytes that can't be ADPCM frames. Playing them would make noise at full volume.
bool AreSoundFrames(const u8* frames, u32 size);
/// The playing time of ADPCM frames, in seconds. `bytes`: their size.
f32 GetSoundSeconds(s64 bytes, u32 sampleRate);

class Sound_Z : public ResourceObject_Z {
public:
    static constexpr s16 NoBlock = -1;

    ~Sound_Z() override { Reset(); }
    void Load(DataReader_Z& in) override;
    /// Stops the sound wherever it plays, and frees its samples.
    void Reset();

    u32 GetSampleRate() const { return sampleRate; }
    bool HasFlag(u8 bits) const { return (flags & bits) != 0; }
    s16 GetBlock() const { return block; }
    /// Null when it can't be played.
    const SndDatas_Z* GetVoiceData() const { return voiceData ? &*voiceData : nullptr; }

private:
    void LoadSamples(DataReader_Z& in, u32 size);

    u32 sampleRate = 0; ///< Hz
    u8 flags = 0;       ///< SoundFlag
    s16 block = NoBlock;
    std::optional<SndDatas_Z> voiceData;
};
using Sound_ZHdl = Handle_Z<Sound_Z>;
