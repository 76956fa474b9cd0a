/*
 * Runs one movie from opening to end and places its picture on the screen. Update drives it:
 * UpdateSkip reads the buttons and advances the fade, the subclass shows the next frame, and then
 * the movie goes on, ends, or waits after a read error. While it waits, isOpen is false but
 * playing stays true, and Retry reopens it at savedFrame.
 */
#include "MovieManipulator_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Language_Z.h"
#include "Log_Z.h"
#include "Movie_Z.h"
#include "Paths_Z.h"
#include "ProgramControl_Z.h"
#include "SoundManager_Z.h"

namespace {

// Seconds since the movie began.
constexpr f32 IgnoreButtonsUntil = 0.25f; ///< one of them may have just started the movie
constexpr f32 SkipFrom = 1, LateSkipFrom = 1.5f;

constexpr f32 SkipFadeLength = 1;
/// Movies play at this fraction of the volume for dialogue.
constexpr f32 PowerPlatformRatio = 0.8f;

} // namespace

MovieLayout_Z LayOutMovie(const MovieLayout_Z::Area& viewport, f32 movieRatio, f32 screenRatio, u32 flags) {
    const auto& [min, max] = viewport;
    const Vec2f size = max - min, centre = min + size * 0.5f;
    // Pixels are square on a 4:3 screen and stretched on a wider one. In a viewport of 640 x 480,
    // a 16:9 movie is 360 high on a 4:3 screen, from y = 60 to 420, but 480 high on a 16:9 screen.
    const f32 ratioInPixels = movieRatio / (screenRatio / (4.0f / 3));
    f32 height = size.x / ratioInPixels;
    if (flags & MovieFlag::FillWidth) height = Min(height, size.y);

    // The second bar covers the last pixel of the picture.
    if (height > size.y) {
        const f32 left = centre.x - size.y * ratioInPixels / 2, right = centre.x + size.y * ratioInPixels / 2;
        return {{{left, min.y}, {right, max.y}}, {{min, {left, max.y}}, {{right - 1, min.y}, max}}};
    }
    const f32 top = centre.y - height / 2, bottom = top + height;
    return {{{min.x, top}, {max.x, bottom}}, {{min, {max.x, top}}, {{min.x, bottom - 1}, max}}};
}

bool MovieManipulator_Z::Open(const char* newPath, u32 newFlags) {
    path.StrCpy(newPath);
    flags = newFlags;
    skipRequested = false;
    gData.Cons->EnableFlag(ConsoleFlag::WaitMovie);
    // An error of the disc returns without Stop, so the movie stays listed with its error until
    // Retry.
    error = FileHdl_Z::CheckDisk();
    if (error != DiscOk) return false;

    String_Z<256> name, file;
    name.Sprintf("DB:>%s.BIK", path.Get());
    PathKDBToApp(name, file, true);
    FileHdl_Z::GetRealFileName(file, name.Get(), name.Capacity());
    if (const char* problem = OpenMovie(name)) {
        // FileFailed means that the disc is fine and the movie itself is at fault. Retrying would
        // not help, so Stop(false) takes it off the list.
        error = ProbeDisc();
        if (error != FileFailed) return false;
        LogLine("The movie %s is left out: %s", name.Get(), problem);
        Stop(false);
        return false;
    }
    isOpen = playing = true;
    fadeTime = 0;
    fadeLength = SkipFadeLength;
    ChooseSoundTrack();
    return true;
}

void MovieManipulator_Z::ChooseSoundTrack() {
    SetSoundTrack(GetLanguageForMPEG(), PowerPlatformRatio * gData.SoundMgr->GetDlgVol());
}

bool MovieManipulator_Z::UpdateSkip(f32 dt) {
    elapsed += dt;
    // The request is remembered: a button pressed at 0.5 s takes effect once 1 s has passed, or
    // 1.5 s with SkipLate.
    if (elapsed > IgnoreButtonsUntil && gData.InputMgr->IsAnyButton(InputButton::All)) skipRequested = true;
    const bool wanted = skipRequested && elapsed > (flags & MovieFlag::SkipLate ? LateSkipFrom : SkipFrom);
    const bool automatic = gData.HasProgramFlag(ProgramFlag::SkipMovie) && elapsed > LateSkipFrom;
    if (fading) {
        fadeTime += dt;
        // The comparison also covers a fadeLength of 0, which gives black at once instead of a
        // division by zero.
        brightness = fadeTime < fadeLength ? 1 - fadeTime / fadeLength : 0;
    } else if (wanted || automatic) {
        fading = true;
        fadeTime = 0;
    }
    // An automatic skip isn't reported, so it fades even with SkipAtOnce.
    return wanted;
}

void MovieManipulator_Z::Update(f32 dt) {
    if (!playing) return;
    if (isOpen && IsWindowClosed()) return Stop(false); // afterwards the game can offer to save
    const bool skips = UpdateSkip(dt);
    if (!isOpen || !ShowNextFrame()) return;

    const Progress progress = GetProgress();
    const bool isThrough = progress.ended || progress.frame == progress.nbFrames;
    if (isThrough || fadeTime > fadeLength || (skips && flags & MovieFlag::SkipAtOnce)) return Stop(false);
    savedFrame = progress.frame;
    // savedFrame is already up to date here, and Stop(true) closes the decoder without ending the
    // movie.
    if (progress.readError) {
        error = ProbeDisc();
        Stop(true);
    }
}

void MovieManipulator_Z::Pause(bool on) {
    if (!isOpen) return;
    PauseMovie(on);
    // Reads language and volume again, as either may have changed during the pause.
    if (!on) ChooseSoundTrack();
}

void MovieManipulator_Z::Stop(bool keep) {
    // Clears isOpen first, so that a second Stop doesn't close the decoder again.
    if (std::exchange(isOpen, false)) CloseMovie();
    if (keep) return;
    playing = fading = false;
    gData.MovieMgr->RemoveManip(MovieManipulator_ZHdl(GetHandle()));
    gData.Cons->Release(ConsoleFlag::WaitMovie);
}

void MovieManipulator_Z::Retry() {
    // Open writes to `path`, so it gets a copy.
    if (error != DiscOk && Open(String_Z<256>(path), flags)) GoToFrame(savedFrame);
}
