/*
 * Compresses samples to ADPCM frames, each a header byte and 4-bit corrections, and wraps them for
 * single sounds, stereo music and banks of lines. EncodeAdpcm serves all three: ChooseHeader picks
 * a predictor and a scale for each frame, which is then encoded against the history that a decoder
 * would have. The writers repeat the shared predictors and the first frame's header byte in their
 * own headers.
 */
#include "SoundWriter.h"
#include "Sound_Z.h"
#include "adpcm.h"

namespace {

/// Pairs of factors for the last two samples, which predict the next one. The first pair predicts nothing. The last
/// pairs are best for low tones.
constexpr AdpcmCoefficients Predictors = {0,    0,     1920, 0,     2048, -1024, 3136, -1760,
                                          3680, -1920, 3904, -1984, 4032, -2016, 4080, -2040};
constexpr u32 LargestScale = 12;

/// Chooses the best predictor for a frame, and the scale at which the corrections fit into four bits.
u8 ChooseHeader(const s32 (&frame)[AdpcmFrameSamples], AdpcmHistory history, size_t nbPredictors) {
    s32 least = INT32_MAX;
    u32 best = 0;
    for (u32 predictor = 0; predictor < nbPredictors; ++predictor) {
        const s32 first = Predictors[2 * predictor], second = Predictors[2 * predictor + 1];
        s32 worst = 0, last = history.last, beforeLast = history.beforeLast;
        for (const s32 sample : frame) {
            worst = std::max(worst, std::abs(sample - ((first * last + second * beforeLast) >> 11)));
            if (worst >= least) break;
            beforeLast = std::exchange(last, sample);
        }
        if (worst < least) least = worst, best = predictor;
    }
    // Corrections aren't exact, and a predictor carries their errors on, so leave some room.
    const s32 largest = best == 0 ? 7 : 5;
    // A worst miss of 100 needs scale 5 with a real predictor, as 5 << 4 is 80 and 5 << 5 is 160.
    // With the first pair, scale 4 is enough, as 7 << 4 is 112.
    u32 scale = 0;
    while (scale < LargestScale && least > largest << scale) ++scale;
    return u8(best << 4 | scale);
}

ByteWriter& WritePredictors(ByteWriter& out) {
    for (const s16 weight : Predictors) out.S16(weight);
    return out;
}

// A frame has 16 nibbles, and the first two are its header: sample 0 is nibble 2, and sample 14 is
// nibble 18.
u32 NibbleOf(size_t sample) { return u32(sample / AdpcmFrameSamples * 16 + 2 + sample % AdpcmFrameSamples); }

} // namespace

std::string EncodeAdpcm(const Samples& samples) {
    std::string frames;
    AdpcmHistory history;
    for (size_t at = 0; at < samples.size(); at += AdpcmFrameSamples) {
        s32 frame[AdpcmFrameSamples] = {};
        for (size_t i = 0; i < AdpcmFrameSamples && at + i < samples.size(); ++i)
            frame[i] = TruncToS16(samples[at + i] * 32767);
        // The first frame may use only the pair that predicts nothing, so it decodes the same
        // whatever came before, also when a loop returns to it.
        const u8 header = ChooseHeader(frame, history, at == 0 ? 1 : Predictors.size() / 2);
        const u32 shift = header & 15;

        u8 bytes[AdpcmFrameBytes] = {header};
        for (size_t i = 0; i < AdpcmFrameSamples; ++i) {
            const s32 miss = frame[i] - s32(history.predict(Predictors, header >> 4) >> 11);
            // Half a step is added to round to the nearest: at shift 4, a miss of 100 gives 108 >>
            // 4 = 6, which stands for 96.
            const s32 correction = std::clamp((miss + (1 << shift >> 1)) >> shift, -8, 7);
            // The history goes on from the decoded sample, not the true one, so the next
            // correction makes up for this one's error instead of adding to it.
            history.decode(Predictors, header, correction);
            bytes[1 + i / 2] |= u8((correction & 15) << (i % 2 ? 0 : 4));
        }
        frames.append(std::begin(bytes), std::end(bytes));
    }
    return frames;
}

SoundWriter::operator ByteWriter() const {
    constexpr u32 HeaderSize = 96;
    const std::string frames = EncodeAdpcm(samples);
    ByteWriter out;
    out.U32(rate).U32(frames.empty() ? 0 : HeaderSize + u32(frames.size())).U8(flags).U8(0);
    // Without samples, `samples.size() - 1` below would wrap around.
    if (frames.empty()) return out;
    const u32 last = NibbleOf(samples.size() - 1);
    out.U32(u32(samples.size())).U32(last + 1).U32(rate).U16(flags & SoundFlag::Looping ? 1 : 0).U16(0);
    out.U32(NibbleOf(0)).U32(last).U32(NibbleOf(0));
    WritePredictors(out).U16(0).U16(u8(frames[0])).Zeros(4).U16(u8(frames[0])).Zeros(4 + 22);
    return out.Bytes(frames);
}

std::string MusicWriter::ToBytes() const {
    constexpr size_t BlockBytes = BlockSamples / AdpcmFrameSamples * AdpcmFrameBytes, MarkerBytes = 8 * 2048;
    std::string channels[] = {EncodeAdpcm(left), EncodeAdpcm(right)};
    const size_t nbBlocks = (left.size() + BlockSamples - 1) / BlockSamples;
    // Both channels get the length of the left one, in whole blocks. The zero bytes added are
    // frames without prediction or corrections, which are silent.
    for (std::string& frames : channels) frames.resize(nbBlocks * BlockBytes);

    ByteWriter out;
    out.U32(rate).U32(u32(2 * nbBlocks * BlockBytes)).U32(nbMarkers);
    WritePredictors(WritePredictors(out)).Zeros(MarkerBytes).U16(u8(channels[0][0])).U16(u8(channels[1][0])).Zeros(16);
    for (size_t block = 0; block < nbBlocks; ++block)
        for (const std::string& frames : channels) out.Bytes(&frames[block * BlockBytes], BlockBytes);
    return out.GetBytes();
}

std::string BankWriter::ToBytes() const {
    constexpr u32 Version = 0x000103EB, HeaderSize = 0xD000;
    ByteWriter entries, predictors, firstHeaders, data;
    for (const Line& line : lines) {
        const std::string frames = EncodeAdpcm(line.samples);
        entries.Name(line.name + ".DSP").U16(u16(line.rate)).U16(u16(line.lips.size()));
        // The offset is that of the lips, which come before the sound, so it must be taken before
        // either is appended to `data`.
        entries.U32(HeaderSize + data.GetSize()).U32(u32(line.lips.size() + frames.size()));
        WritePredictors(predictors);
        firstHeaders.U16(u8(frames[0]));
        data.Bytes(line.lips).Bytes(frames).Pad(32);
    }
    // Each table has room for MaxLines entries, so that what follows it stays in place. With more
    // lines than that, this would wrap around.
    const size_t unused = MaxLines - lines.size();
    firstHeaders.Zeros(2 * unused);
    ByteWriter out;
    out.U32(Version).U32(u32(lines.size())).Zeros(8).Append(entries).Zeros(16 * unused);
    out.Append(predictors).Zeros(32 * unused).Append(firstHeaders).Append(firstHeaders).Pad(HeaderSize);
    return out.Append(data).GetBytes();
}
