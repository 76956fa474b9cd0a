// Mixes one second of many voices at once. For comparison, FFmpeg decodes the same number of samples, but doesn't mix
// them. "real time" is the fraction of that second that the work takes.
#include "SoundWriter.h"
#include "auxiliary_ram.h"
#include "clock.h"
#include "mixer.h"
#include "voices.h"
#include <benchmark/benchmark.h>
extern "C" {
#include <libavcodec/avcodec.h>
}

namespace {

std::string OneSecond() {
    // The amplitudes of the two sines add up to 0.5 at most, so the sum can't clip.
    Samples samples(MixerRate);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = 0.3f * std::sin(0.1f * f32(i)) + 0.2f * std::sin(0.37f * f32(i));
    return EncodeAdpcm(samples);
}

void CountRealTime(benchmark::State& state) {
    // One per iteration, divided by the measured time and then inverted: 50 iterations in 2
    // seconds give 2 / 50 = 0.04.
    state.counters["real time"] = {1, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert};
}

void MixVoices(benchmark::State& state) {
    startClock(ClockMode::Virtual, 50);
    AXInit();
    std::string frames = OneSecond();
    ARStartDMA(ARDirection::ToAuxiliary, frames.data(), ARGetBaseAddress(), u32(frames.size()));
    // Voice addresses count nibbles, two to a byte, and the end is inclusive: 8 bytes reach from
    // `first` to `first + 15`. The voices loop back to `first`, so they don't run dry, however
    // many iterations follow.
    const u32 first = 2 * ARGetBaseAddress();
    for (s32 i = 0; i < state.range(0); ++i) {
        AXVPB* voice = AXAcquireVoice(nullptr);
        AXSetVoiceAddr(voice, {true, first, first + 2 * u32(frames.size()) - 1, first});
        // Slightly different speeds, so that the voices don't run in step: voice 32 reads at
        // 0.968.
        AXSetVoiceSrcRatio(voice, 1 - 0.001f * f32(i));
        MIXInitChannel(voice, u32(2 * i));
        AXSetVoiceState(voice, true);
    }
    MIXUpdateSettings();
    std::vector<OutputSample> out(MixerRate);
    for (auto _ : state) mix(out);
    AXQuit();
    CountRealTime(state);
}
// 33 voices are enough for all tracks when one of them plays stereo music.
BENCHMARK(MixVoices)->Arg(33)->Arg(VoiceCount)->Unit(benchmark::kMillisecond);

void DecodeWithFFmpeg(benchmark::State& state) {
    const std::string frames = OneSecond();
    const AVCodec* codec = avcodec_find_decoder(AV_CODEC_ID_ADPCM_THP);
    AVCodecContext* decoder = avcodec_alloc_context3(codec);
    av_channel_layout_default(&decoder->ch_layout, 1);
    decoder->sample_rate = MixerRate;
    // Room for one channel's 16 coefficients of 2 bytes. FFmpeg wants zeroed padding behind them,
    // and avcodec_free_context frees the block.
    decoder->extradata = static_cast<u8*>(av_mallocz((decoder->extradata_size = 32) + AV_INPUT_BUFFER_PADDING_SIZE));
    avcodec_open2(decoder, codec, nullptr);
    AVPacket* packet = av_packet_alloc();
    av_new_packet(packet, s32(frames.size()));
    std::ranges::copy(frames, packet->data);
    AVFrame* frame = av_frame_alloc();
    // Sending leaves the packet with the caller, so one packet serves for every round. Its frame
    // is fetched before the next send, because a decoder may refuse input while output is waiting.
    for (auto _ : state)
        for (s32 i = 0; i < state.range(0); ++i)
            if (avcodec_send_packet(decoder, packet) < 0 || avcodec_receive_frame(decoder, frame) < 0)
                state.SkipWithError("FFmpeg doesn't decode it");
    av_frame_free(&frame), av_packet_free(&packet), avcodec_free_context(&decoder);
    CountRealTime(state);
}
BENCHMARK(DecodeWithFFmpeg)->Arg(33)->Unit(benchmark::kMillisecond);

} // namespace
