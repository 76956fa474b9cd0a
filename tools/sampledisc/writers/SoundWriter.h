/// Writes the sounds of archives, music files and banks of spoken lines.
///
///     archive.Add("Sound_Z", "ATTIC>TICK", LinkBlock("TICK"), SoundWriter{.samples = tick});
#pragma once

#include "ByteWriter.h"

/// The samples of one channel, from -1 to 1.
using Samples = std::vector<f32>;
inline constexpr u32 SampleRate = 32'000; ///< the mixer's own rate, so it can play the samples as they are

/// Makes ADPCM frames, and fills the last one with silence. The first one doesn't depend on others, so a loop can begin
/// there.
std::string EncodeAdpcm(const Samples& samples);

struct SoundWriter {
    Samples samples;
    u32 rate = SampleRate;
    u8 flags = 0; ///< SoundFlag

    operator ByteWriter() const;
};

/// A music file, "name.VAI". Its last block is filled with silence, so a loop must have whole blocks to be seamless.
struct MusicWriter {
    static constexpr size_t BlockSamples = 28'672;

    Samples left, right;
    u32 rate = SampleRate;
    u32 nbMarkers = 0;

    std::string ToBytes() const;
};

/// A bank of spoken lines, "name.SGC".
struct BankWriter {
    static constexpr size_t MaxLines = 1023;
    struct Line {
        std::string name; ///< without extension
        Samples samples;
        std::string lips{}; ///< how far the mouth is open: 30 bytes a second
        u32 rate = SampleRate;
    };
    std::vector<Line> lines;

    std::string ToBytes() const;
};
