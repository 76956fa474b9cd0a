/*
 * Encodes painted frames as MPEG-4 and joins them with 16-bit mono sound in an AVI file that is
 * built wholly in memory. Stream 0 has the pictures, and stream i + 1 has the track i. ToBytes
 * drives a Muxer in a fixed order: Begin, then for each frame one AddPicture and one AddSound per
 * track, then End. Both Add functions fill the same packet, which Write stamps with its stream and
 * time, hands to the container and empties for the next use.
 */
#include "MovieWriter.h"
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace {

constexpr AVRational FrameTime = {1, MovieWriter::FrameRate};
// The division drops any remainder, so SampleRate must be a multiple of FrameRate, or the sound
// would drift against the pictures.
constexpr u32 SamplesPerFrame = SampleRate / MovieWriter::FrameRate;

/// The FFmpeg objects for one file.
class Muxer {
public:
    Muxer() { avformat_alloc_output_context2(&container, nullptr, "avi", nullptr); }
    // Also runs after a Begin that stopped halfway. FFmpeg's free functions accept null, so
    // objects that were never made need no checks.
    ~Muxer() {
        sws_freeContext(scaler);
        av_packet_free(&packet);
        av_frame_free(&frame);
        avcodec_free_context(&encoder);
        avformat_free_context(container);
    }

    bool Begin(s32 width, s32 height, size_t nbTracks) {
        if (!container || !OpenEncoder(width, height)) return false;
        AVStream* video = avformat_new_stream(container, nullptr);
        avcodec_parameters_from_context(video->codecpar, encoder);
        video->time_base = FrameTime;
        for (size_t i = 0; i < nbTracks; ++i) {
            AVCodecParameters& sound = *avformat_new_stream(container, nullptr)->codecpar;
            sound.codec_type = AVMEDIA_TYPE_AUDIO;
            sound.codec_id = AV_CODEC_ID_PCM_S16LE;
            sound.sample_rate = SampleRate;
            sound.bits_per_coded_sample = 16;
            sound.block_align = 2;
            sound.bit_rate = 16 * SampleRate;
            av_channel_layout_default(&sound.ch_layout, 1);
        }
        container->flags |= AVFMT_FLAG_BITEXACT;
        // All streams must exist before the header is written. Writing it can also change their
        // time bases, which is why Write converts the times of each packet.
        return avio_open_dyn_buf(&container->pb) >= 0 && avformat_write_header(container, nullptr) >= 0;
    }

    void AddPicture(u32 number, const std::vector<BitmapWriter::Pixel>& pixels) {
        const u8* rows[4] = {&pixels[0].r};
        const int pitches[4] = {4 * frame->width};
        // The encoder may still hold a reference to the last picture's buffer. If so, the frame
        // gets a new one before it is overwritten.
        av_frame_make_writable(frame);
        sws_scale(scaler, rows, pitches, 0, frame->height, frame->data, frame->linesize);
        frame->pts = number;
        frame->quality = encoder->global_quality;
        avcodec_send_frame(encoder, frame);
        while (avcodec_receive_packet(encoder, packet) == 0) Write(0, FrameTime);
    }

    /// Adds the part of the track's sound that belongs to the frame `number`.
    void AddSound(u32 number, size_t track, const Samples& samples) {
        av_new_packet(packet, 2 * SamplesPerFrame);
        for (size_t i = 0, at = size_t(number) * SamplesPerFrame; i < SamplesPerFrame; ++i, ++at) {
            // A track that ends early goes on as silence, so every track gets as many packets as
            // there are pictures.
            const s16 sample = at < samples.size() ? TruncToS16(samples[at] * 32767) : 0;
            packet->data[2 * i] = u8(sample), packet->data[2 * i + 1] = u8(sample >> 8);
        }
        packet->pts = packet->dts = number;
        packet->duration = 1;
        packet->flags = AV_PKT_FLAG_KEY;
        Write(s32(track) + 1, FrameTime);
    }

    std::string End() {
        av_write_trailer(container);
        u8* bytes = nullptr;
        const int size = avio_get_dyn_buf(container->pb, &bytes);
        const std::string file(bytes, bytes + size);
        // Close the buffer only now that its bytes have been copied. Closing it writes padding at its current position,
        // which is in the file's header.
        avio_close_dyn_buf(container->pb, &bytes);
        av_free(bytes);
        return file;
    }

private:
    bool OpenEncoder(s32 width, s32 height) {
        const AVCodec* codec = avcodec_find_encoder(AV_CODEC_ID_MPEG4);
        if (!codec) return false;
        encoder = avcodec_alloc_context3(codec);
        encoder->width = frame->width = width;
        encoder->height = frame->height = height;
        frame->format = encoder->pix_fmt = AV_PIX_FMT_YUV420P;
        encoder->time_base = FrameTime;
        encoder->flags |= AV_CODEC_FLAG_BITEXACT | AV_CODEC_FLAG_QSCALE;
        encoder->dct_algo = FF_DCT_INT; // by default, FFmpeg chooses transforms that suit the processor
        encoder->idct_algo = FF_IDCT_SIMPLE;
        // A quantizer of 1 is the finest. By default, qmin is 2, so it must be lowered as well for
        // this quality to take effect.
        encoder->global_quality = FF_QP2LAMBDA * (encoder->qmin = 1);
        scaler = sws_getContext(width, height, AV_PIX_FMT_RGBA, width, height, AV_PIX_FMT_YUV420P,
                                SWS_BILINEAR | SWS_BITEXACT | SWS_ACCURATE_RND, nullptr, nullptr, nullptr);
        return scaler && avcodec_open2(encoder, codec, nullptr) == 0 && av_frame_get_buffer(frame, 0) == 0;
    }

    void Write(s32 stream, AVRational unit) {
        packet->stream_index = stream;
        // For example, frame 50 is at 2 seconds; in a stream that counts in thousandths, its time
        // becomes 2000.
        av_packet_rescale_ts(packet, unit, container->streams[stream]->time_base);
        av_write_frame(container, packet);
        av_packet_unref(packet);
    }

    AVFormatContext* container = nullptr;
    AVCodecContext* encoder = nullptr;
    SwsContext* scaler = nullptr;
    AVFrame* frame = av_frame_alloc();
    AVPacket* packet = av_packet_alloc();
};

} // namespace

std::string MovieWriter::ToBytes() const {
    Muxer muxer;
    if (!muxer.Begin(s32(width), s32(height), tracks.size())) return "";
    std::vector<BitmapWriter::Pixel> pixels(size_t(width) * height);
    for (u32 frame = 0; frame < nbFrames; ++frame) {
        if (paint) paint(frame, pixels);
        muxer.AddPicture(frame, pixels);
        // av_write_frame doesn't reorder packets, so the sound of a frame is added right after its
        // picture to keep the streams interleaved.
        for (size_t track = 0; track < tracks.size(); ++track) muxer.AddSound(frame, track, tracks[track]);
    }
    return muxer.End();
}
