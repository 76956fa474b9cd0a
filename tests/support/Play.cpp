/*
 * Starts the whole program for one Play and steps its main loop by hand, so that the test decides
 * when a frame runs. The constructor fills the host settings before the program starts. After that
 * Frame drives everything, and Close runs either there, when EndFrame reports the last frame, or
 * in the destructor.
 */
#include "Play.h"
#include "Program_Z.h"
#include "Random_Z.h"
#include "console_os.h"
#include "controllers.h"
#include "host_settings.h"
#include <cmath>
#include <cstdlib>

Play::Play(const std::filesystem::path& disc) {
    HostSettings& settings = hostSettings();
    // Goes back to the defaults first, so that nothing from an earlier play in the same process
    // remains.
    settings = HostSettings();
    settings.disc = disc;
    settings.userFolder = user.path;
    settings.cards[0] = user.path / "card-a";
    settings.headless = true;
    settings.draws = false;
    settings.tvFormat = TvFormat::Eurgb60;
    settings.heapMegabytes = 160; // for the whole disc at once

    InitRandom(1); // so that no random number depends on an earlier play
    captureReports(&report, &complaints);
    InitProgram();
    gData.GameFlags &= ~GameFlag::TwoRetraces; // as in a window with a graphics card
    ProgramStart();
}

Play::~Play() {
    if (running) Close();
    captureReports(nullptr);
    SetDrawing(true); // for tests that use the renderer without a Play
    releaseScriptedPads();
}

void Play::Close() {
    // Cleared here so that the destructor doesn't close the program a second time.
    running = false;
    CloseProgram();
    ShutProgram();
}

bool Play::Frame() {
    // A watcher must not change `watchers` from inside these calls: that would invalidate the
    // loop's iterators.
    for (Watcher* watcher : watchers) watcher->BeforeFrame();
    _CoreMainLoop();
    if (EndFrame()) {
        Close();
        return false;
    }
    for (Watcher* watcher : watchers) watcher->AfterFrame();
    return true;
}

bool Play::Frames(s32 count) {
    while (count-- > 0)
        if (!Frame()) return false;
    return true;
}

s32 Play::FramesIn(f32 seconds) {
    // With 60 retraces a second, half a second is 30 frames, or 15 when each frame takes two
    // retraces.
    const f32 framesPerSecond =
        f32(hostSettings().retracesPerSecond()) / (gData.HasGameFlag(GameFlag::TwoRetraces) ? 2.0f : 1.0f);
    return s32(std::lround(seconds * framesPerSecond));
}

void Play::SetDrawing(bool draws) { hostSettings().draws = draws; }

bool Play::IsDrawing() const { return hostSettings().draws; }

Picture Play::Look(const std::string& name) {
    const bool wasDrawing = IsDrawing();
    SetDrawing(true);
    Frames(FramesUntilShown);
    SetDrawing(wasDrawing);
    const Picture picture = shownPicture();
    if (const char* folder = std::getenv("PICTURES"); folder && !name.empty())
        writePng(picture, std::filesystem::path(folder) / (name + ".png"));
    return picture;
}
