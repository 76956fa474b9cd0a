#include "Play.h"
#include "Program_Z.h"
#include "console_os.h"
#include "host_settings.h"

Play::Play(const std::filesystem::path& disc) {
    HostSettings& settings = hostSettings();
    settings = HostSettings();
    settings.disc = disc;
    settings.userFolder = user.path;
    settings.headless = true;
    settings.heapMegabytes = 64;

    captureReports(&report, &complaints);
    InitProgram();
    ProgramStart();
}

Play::~Play() {
    if (running) Close();
    captureReports(nullptr);
}

void Play::Close() {
    running = false;
    CloseProgram();
    ShutProgram();
}

bool Play::Frame() {
    _CoreMainLoop();
    if (EndFrame()) Close();
    return running;
}

bool Play::Frames(s32 count) {
    while (count-- > 0)
        if (!Frame()) return false;
    return true;
}
