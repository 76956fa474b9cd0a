#include "movie_kit.h"
#include "clock.h"
#include "console_os.h"
#include "disc.h"
#include "mixer.h"
#include "worker_threads.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <utility>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace {

constexpr s32 LargestSide = 4096;
constexpr AVRational MixerTime = {1, MixerRate}, ClockTime = {1, TicksPerSecond};
/// Sound is decoded ahead of the picture, by a second divided by this number, so that a slow frame doesn't interrupt
/// it.
constexpr u32 ReadAheadDivisor = 3;
/// A track with this many seconds of decoded sound takes no more, even if the file has more before its next picture.
constexpr s64 MostQueuedSeconds = 30;
constexpr size_t MostQueuedSamples = MostQueuedSeconds * MixerRate;
constexpr s32 HighestRate = 400'000; ///< samples a second; no film has more
/// The formats of pictures and sound that movies can have: those of the disc's builder, and Bink's.
constexpr AVCodecID Codecs[] = {AV_CODEC_ID_MPEG4, AV_CODEC_ID_PCM_S16LE, AV_CODEC_ID_BINKVIDEO,
                                AV_CODEC_ID_BINKAUDIO_DCT, AV_CODEC_ID_BINKAUDIO_RDFT};

void* (*allocatePlane)(u32) = nullptr;
void (*releasePlane)(void*) = nullptr;
const char* lastError = "";

/// Owns one of FFmpeg's objects.
template <class T, void (*release)(T**)>
using Owned = std::unique_ptr<T, decltype([](T* object) { release(&object); })>;
void releaseInput(AVIOContext** input) {
    av_freep(&(*input)->buffer);
    avio_context_free(input);
}
void releaseScaler(SwsContext** scaler) { sws_freeContext(*scaler); }
using Decoder = Owned<AVCodecContext, avcodec_free_context>;
using Packet = Owned<AVPacket, av_packet_free>;
using Frame = Owned<AVFrame, av_frame_free>;

Decoder openDecoder(const AVStream& stream) {
    const bool isKnown = std::ranges::find(Codecs, stream.codecpar->codec_id) != std::end(Codecs);
    const AVCodec* codec = isKnown ? avcodec_find_decoder(stream.codecpar->codec_id) : nullptr;
    Decoder decoder(codec ? avcodec_alloc_context3(codec) : nullptr);
    if (!decoder || avcodec_parameters_to_context(decoder.get(), stream.codecpar) < 0) return nullptr;
    decoder->max_pixels = LargestSide * LargestSide;
    return avcodec_open2(decoder.get(), codec, nullptr) < 0 ? nullptr : std::move(decoder);
}

/// When a decoded frame must be shown or heard, in units of `unit` from the stream's start.
std::optional<s64> timeOf(const AVFrame& frame, const AVStream& stream, AVRational unit) {
    if (frame.best_effort_timestamp == AV_NOPTS_VALUE) return std::nullopt;
    const s64 start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
    constexpr s64 Farthest = s64{1} << 48; // limits the answer, so that a damaged time stamp can't make a sum overflow
    return std::clamp(av_rescale_q(av_sat_sub64(frame.best_effort_timestamp, start), stream.time_base, unit), -Farthest,
                      Farthest);
}

/// Lets FFmpeg read a movie through the disc drive, so that the drive's delays and faults (disc.h) affect movies, too.
struct DiscInput {
    DVDFileInfo file;
    s64 position = 0;
    bool failed = false;

    ~DiscInput() { DVDClose(&file); }

    static int read(void* opaque, u8* buffer, int size) {
        DiscInput& input = *static_cast<DiscInput*>(opaque);
        const s64 count = std::min<s64>(size, input.file.length - input.position);
        if (count <= 0) return AVERROR_EOF;
        input.failed = input.failed || !DVDReadAsyncPrio(&input.file, buffer, u32(count), u32(input.position), 2);
        while (!input.failed) {
            const DriveStatus status = DVDGetCommandStatus(&input.file);
            if (status == DriveStatus::Ready) {
                input.position += count;
                return int(count);
            }
            input.failed = status != DriveStatus::Busy && status != DriveStatus::Waiting;
            OSYieldThread();
        }
        return AVERROR(EIO);
    }

    static int64_t seek(void* opaque, int64_t offset, int origin) {
        DiscInput& input = *static_cast<DiscInput*>(opaque);
        if (origin & AVSEEK_SIZE) return input.file.length;
        return (origin & ~AVSEEK_FORCE) == SEEK_SET && offset >= 0 ? input.position = offset : AVERROR(EINVAL);
    }
};

/// A sound track: one language of a movie. When samples come too late, it leaves them out, to stay in time with the
/// picture.
class SoundTrack final : SoundSource {
public:
    explicit SoundTrack(const AVStream& source) : stream(source), decoder(openDecoder(source)) { addSoundSource(this); }
    ~SoundTrack() { removeSoundSource(this); }
    SoundTrack(const SoundTrack&) = delete;

    bool canDecode() const { return decoder != nullptr; }
    bool isFor(const AVPacket& packet) const { return packet.stream_index == stream.index; }

    bool isFull() const {
        std::lock_guard guard(mixerLock());
        return samples.size() >= MostQueuedSamples;
    }
    void decode(const AVPacket& packet, AVFrame& frame) {
        if (!decoder || isFull() || avcodec_send_packet(decoder.get(), &packet) < 0) return;
        while (avcodec_receive_frame(decoder.get(), &frame) == 0)
            if (!isFull()) queue(frame); // a packet of a few kilobytes can hold hours of silence
    }
    void setGain(f32 value) {
        std::lock_guard guard(mixerLock());
        gain = value;
    }
    /// Plays from that sample of the movie, or pauses there.
    void run(bool on, s64 sample) {
        std::lock_guard guard(mixerLock());
        runs = on;
        position = sample;
    }
    /// Drops all decoded sound, for a jump in the file.
    void forget() {
        if (decoder) avcodec_flush_buffers(decoder.get());
        std::lock_guard guard(mixerLock());
        samples.clear();
        first.reset();
    }

private:
    void queue(AVFrame& frame) {
        // With an absurdly low or high rate, the conversion would take gigabytes of memory.
        if (frame.nb_samples > MostQueuedSeconds * frame.sample_rate || frame.sample_rate > HighestRate) return;
        if (frame.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
            av_channel_layout_default(&frame.ch_layout, frame.ch_layout.nb_channels);
        const Frame out(av_frame_alloc());
        out->format = AV_SAMPLE_FMT_S16;
        out->sample_rate = MixerRate;
        av_channel_layout_default(&out->ch_layout, 2);
        if (swr_convert_frame(resampler.get(), out.get(), &frame) < 0) return;
        const auto* converted = reinterpret_cast<const OutputSample*>(out->data[0]);

        std::lock_guard guard(mixerLock());
        if (!first) first = timeOf(frame, stream, MixerTime).value_or(position);
        samples.insert(samples.end(), converted, converted + out->nb_samples);
        const s64 played = std::clamp<s64>(position - *first, 0, std::ssize(samples));
        samples.erase(samples.begin(), samples.begin() + played);
        *first += played;
    }

    void addTo(std::span<MixedSample> out) override {
        if (!runs) return;
        s64 index = position - first.value_or(0);
        position += std::ssize(out);
        for (MixedSample& sum : out) {
            if (gain > 0 && index >= 0 && index < std::ssize(samples)) {
                sum[FrontLeft] += gain * samples[size_t(index)].left;
                sum[FrontRight] += gain * samples[size_t(index)].right;
            }
            ++index;
        }
    }

    const AVStream& stream;
    Decoder decoder;
    Owned<SwrContext, swr_free> resampler{swr_alloc()};

    // Protected by the mixer's lock.
    std::deque<OutputSample> samples;
    std::optional<s64> first; ///< the position of samples[0] in the movie
    s64 position = 0;
    f32 gain = 0;
    bool runs = false;
};

class Movie : public Bink {
public:
    /// Answers null, or what is wrong.
    const char* open(const char* path);
    bool decodePicture();
    void copyPicture();
    void jumpTo(u32 number);
    void setRunning(bool on);
    /// Ticks since the frame FrameNum was due.
    s64 lateness() const { return s64(ticks()) - startedAt - timeOfFrame(FrameNum, ClockTime); }
    /// Whether the frame FrameNum is more than two frames late. Frames count from 1, so the time of frame 3 is the
    /// length of two frames.
    bool isLate() const { return !isClockVirtual() && lateness() > timeOfFrame(3, ClockTime); }
    s64 timeOfFrame(u32 number, AVRational unit) const { return av_rescale_q(s64{number} - 1, frameTime(), unit); }

    MovieTextures* textures = nullptr;
    bool running = false, paused = false;
    bool hasPicture = false; ///< whether `picture` holds the frame FrameNum

private:
    AVRational frameTime() const { return {s32(FrameRateDiv), s32(FrameRate)}; }
    const char* openContainer();
    void readAhead();
    bool giveUp(bool isDamaged);

    std::string name;
    DiscInput disc;
    Owned<AVIOContext, releaseInput> input;
    Owned<AVFormatContext, avformat_close_input> container;
    const AVStream* video = nullptr;
    Decoder decoder;
    Owned<SwsContext, releaseScaler> scaler;
    Frame picture{av_frame_alloc()}, sound{av_frame_alloc()};
    std::deque<Packet> packets; ///< of the picture, to be decoded
    bool hasPictures = false;   ///< whether any packet of the picture has been read
    bool isReadToTheEnd = false;
    s64 startedAt = 0; ///< ticks at which the first frame was due

public:
    std::deque<SoundTrack> tracks; ///< declared last, to be destroyed first: they refer to the container
};

Movie& whole(Bink* movie) { return *static_cast<Movie*>(movie); }

const char* Movie::openContainer() {
    constexpr int BufferSize = 32 << 10;
    input.reset(avio_alloc_context(static_cast<u8*>(av_malloc(BufferSize)), BufferSize, 0, &disc, DiscInput::read,
                                   nullptr, DiscInput::seek));
    AVFormatContext* opened = avformat_alloc_context();
    opened->pb = input.get();
    // In other formats, a small file can claim to have millions of pictures, which takes gigabytes of memory, or open
    // files of the host.
    opened->format_whitelist = av_strdup("avi,bink");
    // An AVI file's index can take gigabytes, too, or lead to the same pictures again and again. FFmpeg ignores the
    // index if it takes the file for one that can only be read from start to end.
    input->seekable = 0;
    if (avformat_open_input(&opened, "", nullptr, nullptr) < 0) return "it isn't an AVI or Bink movie";
    container.reset(opened);
    input->seekable = AVIO_SEEKABLE_NORMAL; // for jumps

    for (const AVStream* stream : std::span(opened->streams, opened->nb_streams))
        if (!video && stream->codecpar->codec_type == AVMEDIA_TYPE_VIDEO) video = stream;
    return video ? nullptr : "it has no pictures";
}

const char* Movie::open(const char* path) {
    name = path;
    av_log_set_level(AV_LOG_QUIET);
    if (!DVDFastOpen(DVDConvertPathToEntrynum(path), &disc.file)) return "no such file";
    if (const char* problem = openContainer()) return problem;

    const AVRational rate = video->avg_frame_rate;
    const AVCodecParameters& size = *video->codecpar;
    if (rate.den <= 0 || rate.num < rate.den || rate.num / rate.den > 1000) return "its frame rate is impossible";
    if (std::min(size.width, size.height) <= 0 || std::max(size.width, size.height) > LargestSide)
        return "its size is impossible";
    decoder = openDecoder(*video);
    if (!decoder) return "its pictures can't be decoded";

    for (const AVStream* stream : std::span(container->streams, container->nb_streams))
        if (stream->codecpar->codec_type == AVMEDIA_TYPE_AUDIO && tracks.size() < MovieTracks &&
            !tracks.emplace_back(*stream).canDecode())
            reportProblem("The movie %s has sound that can't be decoded\n", path);
    Width = u32(size.width), Height = u32(size.height);
    FrameRate = u32(rate.num), FrameRateDiv = u32(rate.den);
    const s64 frames =
        video->nb_frames > 0 ? video->nb_frames : av_rescale_q(video->duration, video->time_base, frameTime());
    Frames = video->nb_frames > 0 || video->duration > 0 ? u32(std::clamp<s64>(frames, 0, INT32_MAX)) : 0;
    NumTracks = u32(tracks.size());
    return nullptr;
}

void Movie::readAhead() {
    const size_t wanted = FrameRate / FrameRateDiv / ReadAheadDivisor + 1;
    while (!isReadToTheEnd && packets.size() < wanted) {
        // A full track has half a minute of sound for which no pictures have come. No movie has such a gap, so there
        // are no more pictures, even if there is more sound.
        isReadToTheEnd = hasPictures && std::ranges::any_of(tracks, &SoundTrack::isFull);
        if (isReadToTheEnd) break;
        Packet packet(av_packet_alloc());
        isReadToTheEnd = av_read_frame(container.get(), packet.get()) < 0 || disc.failed;
        if (isReadToTheEnd) break;
        for (SoundTrack& track : tracks)
            if (track.isFor(*packet)) track.decode(*packet, *sound);
        if (packet->stream_index != video->index) continue;
        packets.push_back(std::move(packet));
        hasPictures = true;
    }
}

bool Movie::giveUp(bool isDamaged) {
    if (isDamaged && !Ended) reportProblem("The movie %s is damaged at frame %u\n", name.c_str(), FrameNum);
    Ended = true;
    return false;
}

bool Movie::decodePicture() {
    while (!Ended) {
        readAhead();
        ReadError = disc.failed;
        if (ReadError) break;
        const int result = avcodec_receive_frame(decoder.get(), picture.get());
        if (result == 0) return true;
        if (result != AVERROR(EAGAIN)) return giveUp(result != AVERROR_EOF || FrameNum < video->nb_frames);

        // Sending null instead of a packet makes the decoder return the pictures that it still holds.
        const Packet packet = packets.empty() ? nullptr : std::move(packets.front());
        if (packet) packets.pop_front();
        if (avcodec_send_packet(decoder.get(), packet.get()) < 0) return giveUp(true);
    }
    return false;
}

void Movie::copyPicture() {
    scaler.reset(sws_getCachedContext(scaler.release(), picture->width, picture->height, AVPixelFormat(picture->format),
                                      s32(Width), s32(Height), AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr,
                                      nullptr));
    if (!scaler) {
        hasPicture = giveUp(true);
        return;
    }
    u8* pixels[4] = {};
    int pitches[4] = {};
    for (size_t i = 0; i < std::size(textures->planes); ++i)
        pixels[i] = textures->planes[i].pixels, pitches[i] = s32(textures->planes[i].pitch);
    sws_scale(scaler.get(), picture->data, picture->linesize, 0, picture->height, pixels, pitches);
}

void Movie::setRunning(bool on) {
    running = on;
    startedAt = s64(ticks()) - timeOfFrame(FrameNum, ClockTime);
    for (SoundTrack& track : tracks) track.run(on, timeOfFrame(FrameNum, MixerTime));
}

/// Jumps to the last key frame before the wanted picture, and decodes everything in between.
void Movie::jumpTo(u32 number) {
    FrameNum = std::max(number, 1u);
    setRunning(false);
    av_seek_frame(container.get(), video->index, timeOfFrame(FrameNum, video->time_base), AVSEEK_FLAG_BACKWARD);
    avcodec_flush_buffers(decoder.get());
    packets.clear();
    isReadToTheEnd = false;
    for (SoundTrack& track : tracks) track.forget();
    do {
        hasPicture = decodePicture();
    } while (hasPicture && timeOf(*picture, *video, frameTime()).value_or(FrameNum) + 1 < FrameNum);
}

} // namespace

void BinkSetMemory(void* (*allocate)(u32), void (*release)(void*)) {
    allocatePlane = allocate;
    releasePlane = release;
}

Bink* BinkOpen(const char* path) {
    auto movie = std::make_unique<Movie>();
    const char* problem = movie->open(path);
    lastError = problem ? problem : "";
    return problem ? nullptr : movie.release();
}

const char* BinkGetError() { return lastError; }
void BinkClose(Bink* movie) { delete &whole(movie); }
void BinkRegisterFrameBuffers(Bink* movie, MovieTextures* textures) { whole(movie).textures = textures; }

void BinkSetVolume(Bink* movie, u32 track, s32 volume) {
    constexpr f32 Steepness = 1.727f;
    if (track >= movie->NumTracks) return;
    whole(movie).tracks[track].setGain(std::pow(f32(std::max(volume, 0)) / MovieFullVolume, Steepness));
}

bool BinkWait(Bink* handle) {
    Movie& movie = whole(handle);
    if (movie.paused) return true;
    if (!movie.running) movie.setRunning(true);
    return movie.lateness() < 0;
}

void BinkDoFrame(Bink* handle) {
    Movie& movie = whole(handle);
    movie.hasPicture = movie.hasPicture || movie.decodePicture();
    // How many pictures one call may leave out. A program that draws fewer frames than the movie has must leave some
    // out, or the picture falls behind the sound.
    constexpr u32 MostLeftOut = 50;
    for (u32 i = 0; i < MostLeftOut && movie.hasPicture && movie.isLate(); ++i) {
        ++movie.FrameNum;
        movie.hasPicture = movie.decodePicture();
    }
    if (movie.hasPicture && movie.textures) movie.copyPicture();
}

bool BinkShouldSkip(Bink* movie) { return !whole(movie).hasPicture; }

void BinkNextFrame(Bink* handle) {
    Movie& movie = whole(handle);
    if (std::exchange(movie.hasPicture, false)) ++movie.FrameNum;
}

void BinkPause(Bink* handle, bool paused) {
    Movie& movie = whole(handle);
    movie.paused = paused;
    if (paused) movie.setRunning(false);
}

void BinkGoto(Bink* movie, u32 frame) { whole(movie).jumpTo(frame); }

bool Create_Bink_textures(MovieTextures& textures, const Bink& movie) {
    constexpr u32 RowAlignment = 64; // the scaler writes whole vectors
    for (MovieTextures::Plane& plane : textures.planes) {
        const u32 shrink = &plane == textures.planes ? 1 : 2;
        plane.width = (movie.Width + shrink - 1) / shrink;
        plane.height = (movie.Height + shrink - 1) / shrink;
        plane.pitch = (plane.width / RowAlignment + 1) * RowAlignment;
        plane.pixels = allocatePlane ? static_cast<u8*>(allocatePlane(plane.pitch * plane.height)) : nullptr;
        if (!plane.pixels) {
            Free_Bink_textures(textures);
            return false;
        }
    }
    return true;
}

void Sync_Bink_textures(MovieTextures& textures) {
    for (MovieTextures::Plane& plane : textures.planes)
        updatePlane(plane.texture, plane.pixels, plane.width, plane.height, plane.pitch);
}

void Free_Bink_textures(MovieTextures& textures) {
    for (MovieTextures::Plane& plane : textures.planes) {
        if (!plane.pixels) continue;
        releasePlane(plane.pixels);
        releaseTexture(plane.texture);
        plane = {};
    }
}
