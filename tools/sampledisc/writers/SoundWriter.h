/// Writes what is heard: the sounds of archives, music files and banks of spoken lines.
///
///     archive.Add("Sound_Z", "ATTIC>TICK", LinkBlock("TICK"), SoundWriter{.samples = tick});
#pragma once

#include "ByteWriter.h"

/// One channel, from -1 to 1.
using Samples = std::vector<f32>;
inline constexpr u32 SampleRate = 32'000; ///< the mixer's own: nothing is lost on the way

/// ADPCM frames, the last one filled up with silence. The first needs no history, so a loop may lead to it.
std::string EncodeAdpcm(const Samples& samples);

struct SoundWriter {
    Samples samples;
    u32 rate = SampleRate;
    u8 flags = 0; ///< SoundFlag

    operator ByteWriter() const;
};

/// "name.VAI". Silence fills the last block; a loop is seamless only with whole ones.
struct MusicWriter {
    static constexpr size_t BlockSamples = 28'672;

    Samples left, right;
    u32 rate = SampleRate;
    u32 nbMarkers = 0;

    std::string ToBytes() const;
};

/// "name.SGC"
struct BankWriter {
    static constexpr size_t MaxLines = 1023;
    struct Line {
        std::string name; ///< without extension
        Samples samples;
        std::string lips{}; ///< 30 bytes a second
        u32 rate = SampleRate;
    };
    std::vector<Line> lines;

    std::string ToBytes() const;
};
