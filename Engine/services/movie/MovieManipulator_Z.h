/// One movie on the screen: when it may be skipped, how it fades and ends, and what follows a fault of the drive.
/// Decoding and drawing are the console's (GCMovieManipulator_Z).
#pragma once

#include "FileHdl_Z.h"
#include "Manipulator_Z.h"
#include "Math_Z.h"
#include "String_Z.h"

namespace MovieFlag {
enum : u32 {
    SkipAtOnce = 0x2, ///< a button ends it without a fade
    FillWidth = 0x4,  ///< squeezed rather than narrower than the screen
    SkipLate = 0x8,   ///< it is seen for a while, whatever is pressed
};
}

/// Where a movie stands on the screen, in pixels.
struct MovieLayout_Z {
    struct Area {
        Vec2f min, max;
    };
    Area picture;
    Area bars[2]; ///< black
};
/// `movieRatio`, `screenRatio`: width by height. `flags`: MovieFlag.
MovieLayout_Z LayOutMovie(const MovieLayout_Z::Area& viewport, f32 movieRatio, f32 screenRatio, u32 flags);

class MovieManipulator_Z : public ManipulatorDraw_Z {
public:
    /// False when it doesn't play: it has ended then, or it waits with an error.
    bool Open(const char* path, u32 flags);
    void Update(f32 dt) override;
    void Pause(bool on);
    void Skip(f32 length) { fading = true, fadeLength = length; }
    /// `keep`: it is closed but stays listed, to be retried.
    void Stop(bool keep);
    void Retry();

    /// Also while the drive holds it up.
    bool IsPlaying() const { return playing; }
    DiscState_Z GetError() const { return error; }
    /// In seconds; -1 unless it is open.
    f32 GetCurTime() const { return isOpen ? f32(GetProgress().frame) / GetProgress().framesPerSecond : -1; }
    f32 GetMaxTime() const { return isOpen ? f32(GetProgress().nbFrames) / GetProgress().framesPerSecond : -1; }

protected:
    struct Progress {
        u32 frame, nbFrames;
        f32 framesPerSecond;
        bool ended, readError;
    };

    // The decoder. All but the first two are called only while it is open.
    /// Null, or why not.
    virtual const char* OpenMovie(const char* file) = 0;
    /// What is wrong with the disc; DiscFailed when nothing is.
    virtual DiscState_Z ProbeDisc() const = 0;
    virtual void CloseMovie() = 0;
    /// False while no frame is due.
    virtual bool ShowNextFrame() = 0;
    virtual Progress GetProgress() const = 0;
    virtual void GoToFrame(u32 frame) = 0;
    virtual void PauseMovie(bool on) = 0;
    /// A language that the movie lacks is heard as its first.
    virtual void SetSoundTrack(s32 language, f32 volume) = 0;

    u32 flags = 0;      ///< MovieFlag
    f32 brightness = 1; ///< 0 is black

private:
    void ChooseSoundTrack();
    /// True when the player wants to skip and may.
    bool UpdateSkip(f32 dt);

    String_Z<256> path;
    bool isOpen = false, playing = false;
    DiscState_Z error = DiscOk;
    u32 savedFrame = 0;
    f32 elapsed = 0;
    bool skipRequested = false, fading = false;
    f32 fadeLength = 0, fadeTime = 0;
};
using MovieManipulator_ZHdl = Handle_Z<MovieManipulator_Z>;
