/// A movie on the screen. This class decides when it can be skipped, how it fades and ends, and what happens after a
/// drive error. The console's subclass (GCMovieManipulator_Z) decodes and draws.
#pragma once

#include "FileHdl_Z.h"
#include "Manipulator_Z.h"
#include "Math_Z.h"
#include "String_Z.h"

namespace MovieFlag {
enum : u32 {
    SkipAtOnce = 0x2, ///< a button ends it without a fade
    FillWidth = 0x4,  ///< fills the screen's width; a movie that would be too high is squeezed
    SkipLate = 0x8,   ///< can be skipped only half a second later than others
};
}

/// Where a movie is on the screen, in pixels.
struct MovieLayout_Z {
    struct Area {
        Vec2f min, max;
    };
    Area picture;
    Area bars[2]; ///< black, on both sides of the picture or above and below it
};
/// Finds where a movie and the bars around it go. `movieRatio`, `screenRatio`: width / height. `flags`: MovieFlag.
MovieLayout_Z LayOutMovie(const MovieLayout_Z::Area& viewport, f32 movieRatio, f32 screenRatio, u32 flags);

class MovieManipulator_Z : public ManipulatorDraw_Z {
public:
    /// False when the movie doesn't play: it has ended already, or waits for Retry because of an error.
    bool Open(const char* path, u32 flags);
    void Update(f32 dt) override;
    void Pause(bool on);
    void Skip(f32 length) { fading = true, fadeLength = length; }
    /// `keep`: closes the movie, but keeps it listed for Retry.
    void Stop(bool keep);
    void Retry();

    /// Also true while the movie is interrupted by an error of the drive.
    bool IsPlaying() const { return playing; }
    FileError_Z GetError() const { return error; }
    /// In seconds; -1 unless the movie is open.
    f32 GetCurTime() const { return isOpen ? f32(GetProgress().frame) / GetProgress().framesPerSecond : -1; }
    f32 GetMaxTime() const { return isOpen ? f32(GetProgress().nbFrames) / GetProgress().framesPerSecond : -1; }

protected:
    struct Progress {
        u32 frame, nbFrames;
        f32 framesPerSecond;
        bool ended, readError;
    };

    // The decoder. All functions but the first two are called only while the movie is open.
    /// Answers null, or why the movie can't be opened.
    virtual const char* OpenMovie(const char* file) = 0;
    /// Finds out why a movie has failed: FileFailed when the disc is fine, or else the error of the disc.
    virtual FileError_Z ProbeDisc() const = 0;
    virtual void CloseMovie() = 0;
    /// Shows the next frame. False when it isn't time for it yet.
    virtual bool ShowNextFrame() = 0;
    virtual Progress GetProgress() const = 0;
    virtual void GoToFrame(u32 frame) = 0;
    virtual void PauseMovie(bool on) = 0;
    /// Chooses the sound track of a language and sets its volume. If the movie lacks the language, its first track is
    /// heard.
    virtual void SetSoundTrack(s32 language, f32 volume) = 0;

    u32 flags = 0;      ///< MovieFlag
    f32 brightness = 1; ///< 0 is black

private:
    void ChooseSoundTrack();
    /// Reads the buttons and updates the fade. True when the player has asked to skip the movie, and may already do so.
    bool UpdateSkip(f32 dt);

    String_Z<256> path;
    bool isOpen = false, playing = false;
    FileError_Z error = DiscOk;
    u32 savedFrame = 0;
    f32 elapsed = 0;
    bool skipRequested = false, fading = false;
    f32 fadeLength = 0, fadeTime = 0;
};
using MovieManipulator_ZHdl = Handle_Z<MovieManipulator_Z>;
