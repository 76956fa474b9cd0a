/// The whole program on a disc, driven frame by frame: no window, virtual time, state open to the test.
///     Play play(SAMPLE_DISC);
///     play.Frames(10);
/// At its end the program closes in order; a block left in the heap fails the test.
#pragma once

#include "Globals_Z.h"
#include "TemporaryFolder.h"
#include "video_output.h"
#include <filesystem>
#include <string>
#include <vector>

class Play {
public:
    explicit Play(const std::filesystem::path& disc);
    ~Play();
    Play(const Play&) = delete;
    Play& operator=(const Play&) = delete;

    /// Runs one frame. False when it was the last one: the program has closed then.
    bool Frame();
    /// True when all of them ran.
    bool Frames(s32 count);
    /// Runs frames until the condition holds; false when it doesn't within `limit` frames.
    template <class Condition>
    bool Until(Condition condition, s32 limit = 300) {
        for (s32 i = 0; i < limit; ++i) {
            if (condition()) return true;
            if (!Frame()) return false;
        }
        return condition();
    }

    static s32 FramesIn(f32 seconds);
    bool Seconds(f32 seconds) { return Frames(FramesIn(seconds)); }

    // ---- Pictures
    static constexpr s32 FramesUntilShown = 2;
    /// Frames without pixels are several times faster. The program draws them as ever, but the screen keeps what it
    /// had.
    void FillPixels(bool fill);
    bool FillsPixels() const;
    /// Runs the few frames that a picture takes to the screen, with their pixels. With a name it is also written, as
    /// NAME.png, when the environment's PICTURES names a folder.
    Picture Look(const std::string& name = "");

    /// Takes part in every frame for as long as it stands in `watchers`.
    struct Watcher {
        virtual ~Watcher() = default;
        virtual void BeforeFrame() {}
        virtual void AfterFrame() {}
    };
    std::vector<Watcher*> watchers;

    std::string report;     ///< the debug text so far
    std::string complaints; ///< of that, what went wrong

private:
    void Close();

    TemporaryFolder user;
    bool running = true;
};
