/// Runs the whole program on a disc, frame by frame, without a window and in virtual time, with 60 frames a second. The
/// test can see and change all of the program's state.
///     Play play(SAMPLE_DISC);
///     play.Frames(10);
/// At the end the program closes in the usual way. A block that is left in the heap fails the test.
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
    /// False when the program has closed.
    bool Frames(s32 count);
    /// Runs frames until the condition holds; false when it doesn't within `limit` frames, by default 12 seconds.
    template <class Condition>
    bool Until(Condition condition, s32 limit = FramesIn(12)) {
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
    /// Turns drawing on or off. It is off at first: frames are then several times faster, but the screen shows nothing
    /// new. Look and Strip turn it on by themselves. Turn it on before you call shownPicture.
    void SetDrawing(bool draws);
    bool IsDrawing() const;
    /// Runs the few frames that a picture needs to reach the screen, and answers what the screen then shows. With a
    /// name, it is also written as NAME.png into the folder that the environment variable PICTURES names, if there is
    /// one.
    Picture Look(const std::string& name = "");

    /// Its functions are called before and after every frame while it is in `watchers`.
    struct Watcher {
        virtual ~Watcher() = default;
        virtual void BeforeFrame() {}
        virtual void AfterFrame() {} ///< not after the program's last frame
    };
    std::vector<Watcher*> watchers;

    std::string report;     ///< the debug text so far
    std::string complaints; ///< the errors and warnings in it

private:
    void Close();

    TemporaryFolder user;
    bool running = true;
};
