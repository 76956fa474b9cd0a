/*
 * Plays tones through the mixer and measures what arrives, first by pulling samples directly in
 * virtual time, then in real time through SDL's disk driver. The driver's file is a named pipe,
 * emptied by a thread that can be told to stop reading, so a test can make the device stall and
 * see by the count of samples taken whether sound still flows. A socket in the place of a
 * PulseAudio server counts attempts to connect. The environment variables have to be set before
 * the mixer starts, because SDL looks at them when it opens the device.
 */
#include "FullDisk.h"
#include "SoundWriter.h"
#include "TemporaryFolder.h"
#include "auxiliary_ram.h"
#include "clock.h"
#include "host_settings.h"
#include "mixer.h"
#include "voices.h"
#include <SDL.h>
#include <algorithm>
#include <atomic>
#include <cmath>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace {

/// A tone of one kilohertz.
struct Tone : SoundSource {
    f32 level = 0;
    // Counts the samples made so far, which gives the tone its phase and tells a test how much was
    // mixed. Atomic, as the test may read it while the mixer runs.
    std::atomic<u32> at = 0;
    void addTo(std::span<MixedSample> out) override {
        for (MixedSample& sum : out) sum[FrontLeft] += level * std::sin(f32(at++) * 6.2831853f * 1000 / MixerRate);
    }
};

} // namespace

TEST(Mixer, ALoudToneIsTurnedDownWithoutBeingCutOff) {
    startClock(ClockMode::Virtual, 50);
    startMixer();
    Tone tone;
    addSoundSource(&tone);
    f32 before = 0;
    for (f32 level : {100.0f, 3000.0f, 10'000.0f, 100'000.0f}) {
        tone.level = level;
        std::vector<OutputSample> second(MixerRate);
        mix(second);
        // If the tone were clipped, most of its samples would be as loud as its peak.
        f32 peak = 0, power = 0;
        // Only the end of the second is measured, when the volume has had time to settle after the
        // jump in level.
        for (const OutputSample& sample : std::span(second).last(3200)) {
            peak = std::max(peak, std::abs(f32(sample.left)));
            power += f32(sample.left) * f32(sample.left) / 3200;
        }
        // The root mean square of a sine is 0.707 of its peak; that of a square wave is equal to
        // its peak.
        EXPECT_NEAR(std::sqrt(power) / peak, std::sqrt(0.5f), 0.02f) << level;
        // A louder tone must still come out louder than the one before, so turning down may not
        // flatten the differences. The exchange keeps this peak for the next level.
        EXPECT_GT(peak, std::exchange(before, peak)) << level;
    }
    removeSoundSource(&tone);
    stopMixer();
}

/// A sound device that is a pipe. While nobody reads the pipe, SDL waits, as it does for a sound server that hangs.
struct PipeDevice {
    PipeDevice() {
        const std::string path = folder.path / "sound";
        mkfifo(path.c_str(), 0600);
        // Opened for reading and writing, so that opening doesn't wait for a partner.
        pipe = open(path.c_str(), O_RDWR | O_NONBLOCK);
        // A small pipe is soon full once reading stops, and then the writer blocks.
        fcntl(pipe, F_SETPIPE_SZ, 4096);
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", path.c_str(), 1);
        server = std::thread([this] { serve(); });
    }
    ~PipeDevice() {
        // The order matters: reading goes on until the mixer has really stopped, since a writer
        // stuck on a full pipe could not finish. Only then may the reading thread end and the pipe
        // close.
        hangs = false;
        while (!stopMixer()) std::this_thread::yield();
        isOver = true;
        server.join();
        close(pipe);
        setenv("SDL_AUDIODRIVER", driver.c_str(), 1);
    }

    void serve() {
        for (OutputSample taken[64]; !isOver; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
            while (!hangs && read(pipe, taken, sizeof taken) > 0)
                for (const OutputSample& sample : taken) {
                    // Six loudspeakers take three pairs of samples, so pairs 0, 3, 6 hold the
                    // front left, 1, 4, 7 the centre and 2, 5, 8 the back left. In stereo a pair
                    // is a whole frame, and all three peaks see the front left.
                    std::atomic<s32>& peak = peaks[heard++ % 3];
                    peak = std::max<s32>(peak, sample.left);
                }
    }

    TemporaryFolder folder;
    const std::string driver = getenv("SDL_AUDIODRIVER") ? getenv("SDL_AUDIODRIVER") : "";
    int pipe = -1;
    std::atomic<bool> hangs = false, isOver = false;
    std::atomic<size_t> heard = 0;
    std::atomic<s32> peaks[3] = {}; ///< with six loudspeakers: of the front left, the centre, and the back left
    std::thread server;
};

/// Replaces SDL's function, and says that nobody knows how many loudspeakers there are. Where SDL 2 is a layer over
/// SDL 3, SDL's own would say two for the pipe.
int SDL_GetDefaultAudioInfo(char**, SDL_AudioSpec*, int) { return -1; }

TEST(Mixer, WhatIsBehindTheListenerComesFromTheBackIfThereAreLoudspeakers) {
    std::string tone = EncodeAdpcm(Samples(AdpcmFrameSamples, 0.1f));
    ARStartDMA(ARDirection::ToAuxiliary, tone.data(), ARGetBaseAddress(), u32(tone.size()));
    // Voices count in half bytes, so the byte address is doubled. The end is inclusive: 8 bytes
    // run from first to first + 15.
    const u32 first = 2 * ARGetBaseAddress();
    for (const SoundMode mode : {SoundMode::Stereo, SoundMode::Surround}) {
        hostSettings().soundMode = mode;
        PipeDevice device;
        startClock(ClockMode::Real, 50);
        AXInit();
        while (device.heard == 0) waitForRetrace();
        AXVPB* voice = AXAcquireVoice(nullptr);
        AXSetVoiceAddr(voice, {true, first, first + 2 * u32(tone.size()) - 1, first});
        MIXInitChannel(voice, PanLeft);
        MIXSetSPan(voice, 0);
        AXSetVoiceState(voice, true);
        MIXUpdateSettings();
        // MixerRate pairs last a second in stereo, but a third of a second with six loudspeakers.
        for (const size_t start = device.heard; device.heard < start + MixerRate;) waitForRetrace();
        AXQuit();
        const bool surrounds = mode == SoundMode::Surround;
        EXPECT_EQ(device.peaks[0] > 1000, !surrounds);
        EXPECT_EQ(device.peaks[1] > 1000, !surrounds) << "the centre and the bass stay silent";
        EXPECT_GT(device.peaks[2], 1000);
    }
    hostSettings().soundMode = SoundMode::Stereo;
}

TEST(Mixer, ADeviceThatHangsDelaysNothingAndIsUsedAgainLater) {
    PipeDevice device;
    startClock(ClockMode::Real, 50);
    startMixer();
    Tone tone;
    addSoundSource(&tone);
    const auto playFor = [](u32 milliseconds) {
        for (const u64 end = ticks() + u64{milliseconds} * (TicksPerSecond / 1000); ticks() < end;) waitForRetrace();
    };
    while (device.heard == 0) playFor(20);

    device.hangs = true;
    // Gives the pipe and the buffers before it time to fill, so that afterwards `heard` stands
    // still.
    playFor(1000);
    const u32 before = tone.at;
    const u64 since = ticks();
    const size_t heard = device.heard;
    playFor(500);
    // The tone must be asked for at the pace of the clock though the device takes nothing: seconds
    // mixed against seconds passed.
    EXPECT_NEAR(f32(tone.at - before) / MixerRate, f32(ticks() - since) / TicksPerSecond, 0.1);
    EXPECT_EQ(device.heard, heard);

    device.hangs = false;
    while (device.heard < heard + MixerRate / 10) playFor(20);

    device.hangs = true;
    playFor(1000);
    removeSoundSource(&tone);
    const u64 stopped = ticks();
    // False says that the device still hangs. The destructor of PipeDevice lets it go on and asks
    // again until the mixer has stopped.
    EXPECT_FALSE(stopMixer());
    EXPECT_LT(ticks() - stopped, 2 * TicksPerSecond);
}

/// A sound server that refuses every client, and counts them.
struct ServerWithoutSound {
    ServerWithoutSound() {
        sockaddr_un address = {.sun_family = AF_UNIX};
        const std::string path = folder.path / "server";
        path.copy(address.sun_path, sizeof address.sun_path - 1);
        EXPECT_EQ(bind(door, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        listen(door, 8);
        setenv("PULSE_SERVER", ("unix:" + path).c_str(), 1);
    }
    ~ServerWithoutSound() {
        unsetenv("PULSE_SERVER");
        close(door);
    }
    void turnAway() {
        // The socket doesn't block, so accept fails as soon as nobody is waiting, and the loop
        // ends.
        for (int guest; (guest = accept(door, nullptr, nullptr)) >= 0; close(guest)) ++guests;
    }

    TemporaryFolder folder;
    const int door = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0);
    u32 guests = 0;
};

TEST(Mixer, OnlyADeviceThatWasLostIsOpenedAgain) {
    for (const bool isThere : {false, true}) {
        PipeDevice device;
        ServerWithoutSound server;
        // One device fails when it is opened, the other opens and fails when it is written to.
        // Only the second counts as lost.
        const std::string file = isThere ? device.folder.path / "file" : "/nowhere/sound";
        setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
        {
            const FullDisk full(0); // the file can still be opened
            startClock(ClockMode::Real, 50);
            startMixer();
            // The wait for a new attempt ends with the first guest; two seconds without one are
            // enough for the other case.
            const u64 end = ticks() + (isThere ? 20 : 2) * TicksPerSecond;
            for (; ticks() < end && server.guests == 0; waitForRetrace()) server.turnAway();
        }
        EXPECT_EQ(server.guests > 0, isThere);
    }
}
