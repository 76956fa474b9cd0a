/// Writes a movie that the game can play: MPEG-4 pictures and uncompressed sound tracks in an AVI file. The same
/// pictures give the same bytes.
#pragma once

#include "MaterialWriter.h"
#include "SoundWriter.h"
#include <functional>
#include <span>

struct MovieWriter {
    static constexpr u32 FrameRate = 25;

    u32 width = 64, height = 48; ///< even numbers
    u32 nbFrames = FrameRate;
    /// Paints a frame, row by row from the top. `frame` counts from 0. `pixels` still contains the previous frame.
    std::function<void(u32 frame, std::span<BitmapWriter::Pixel> pixels)> paint{};
    std::vector<Samples> tracks{}; ///< one for each language, or one for all; at SampleRate

    /// Empty when FFmpeg lacks the encoder.
    std::string ToBytes() const;
};
