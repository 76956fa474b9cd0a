/*
 * Runs the program from start to end, and carries out the platform's part of the engine's work.
 * RunProgram checks the start-up script, sets up the globals and the console, opens the video and
 * runs ProgramMain. LowLevelInitProgram fills the manager slots in gData that the update, EndFrame
 * and the closing functions use later. A press of reset only sets a flag, which EndFrame looks at.
 */
#include "AramManager_Z.h"
#include "Console_Z.h"
#include "GCConsole_Z.h"
#include "GCInput_Z.h"
#include "GCMcManager_Z.h"
#include "GCMovie_Z.h"
#include "GCParticlesManager_Z.h"
#include "GCRenderer_Z.h"
#include "GCSoundManager_Z.h"
#include "GameHooks.h"
#include "Globals_Z.h"
#include "ManagerSlots_Z.h"
#include "ProgramControl_Z.h"
#include "Program_Z.h"
#include "StreamManager_Z.h"
#include "SurfaceCache_Z.h"
#include "TextureManager_Z.h"
#include "Trigo_Z.h"
#include "console_os.h"
#include "crash_trace.h"
#include "disc.h"
#include "host_settings.h"
#include "video_output.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <span>
#include <string>

namespace {

constexpr s32 ScreenWidth = 640, ScreenHeight = 480;
constexpr char StartScript[] = "USER.TSC";
constexpr int NoConsole = 20; ///< the exit code when the command console can't be started

bool resetPressed = false;

void CallBack_ResetPressed() { resetPressed = true; }

/// Fills a stack area with a mark that a debugger can look for. The mark has no use here, as the program runs on the
/// host's stack.
void FillStack(std::span<u8> stack) {
    constexpr u8 Untouched = 0x41;
    constexpr size_t InUse = 16'384;
    // Leaves the last 16,384 bytes alone, because a stack grows downwards and its high end is in
    // use. Of 65,536 bytes, the first 49,152 are marked. The area must not be smaller than InUse,
    // as the unsigned subtraction would wrap round.
    std::memset(stack.data(), Untouched, stack.size() - InUse);
}

bool PrintMemStatus() {
    PrintMemoryStatus("PrintMemStatus Command");
    return true;
}

void BlankVideo() {
    // The black screen takes effect only after the flush, at the next retrace. The wait makes sure
    // that it is there on return.
    VISetBlack(true);
    VIFlush();
    VIWaitForRetrace();
}

} // namespace

void RunProgram(const char* title) {
    if (const char* problem = findTopTextProblem(StartScript))
        giveUp("The start-up script " + (hostSettings().disc / StartScript).native() + " " + problem +
               "\n--disc FOLDER plays another disc. A disc must be built from its sources. sample/README.md, in the "
               "game's own source code, tells how.");
    setWhereabouts(WhereAmI);
    InitProgram();
    if (const std::string problem = openVideo(title); !problem.empty()) giveUp(problem);
    // Has to follow InitProgram, which replaces the whole of gData: a flag cleared earlier would
    // be lost.
    if (hasFastWindow()) gData.GameFlags &= ~GameFlag::TwoRetraces;
    ProgramMain();
    ShutProgram();
    OSResetSystem(0, 0, false);
}

void NameProgram(const char* title) { nameWindow(title); }

void InitProgram() {
    FillStack(mainStackArea());
    FillStack(debuggerStackArea());
    // Cleared before the callback is set, so that a press during the start isn't wiped out.
    resetPressed = false;
    OSSetResetCallback(CallBack_ResetPressed);
    OSInit();

    // Everything below that stores into gData, such as the console, must come after this line.
    gData = Globals();
    MemManager.Init();
    GetFlagsFromGame();

    gData.Cons = new GCConsole_Z;
    if (!gData.Cons || !gData.Cons->InitConsole()) std::exit(NoConsole);
    gData.Cons->Init();
    gData.Cons->SetVar("_GC");
    gData.Cons->SetVar("_FORCEBFREAD");

    MathInitTables();
    CopyText(gData.BaseDataPath, ".\\");
    DVDInit();
    gData.Cons->AddCommand("PrintMemStatus", PrintMemStatus);
}

void ShutProgram() { Delete(gData.Cons); }

void LowLevelInitProgram() {
    CreateAndInit<AramManager_Z>(gData.XRamMgr, "AramManager_Z");
    CreateAndInit<GCRenderer_Z>(gData.MainRdr, "GCRenderer_Z", ScreenWidth, ScreenHeight);
    CreateAndInit<TextureManager_Z>(gData.TextureMgr, "TextureManager_Z");
    CreateAndInit<GCInput_Z>(gData.InputMgr, "GCInput_Z");
    CreateAndInit<GCSoundManager_Z>(gData.SoundMgr, "GCSoundManager_Z");
    CreateAndInit<GCMovie_Z>(gData.MovieMgr, "GCMovie_Z");
    CreateAndInit<GCMcManager_Z>(gData.SavingMgr, "GCMcManager_Z");
    // The cache gets Reset in place of an Init, and only if Create returned one.
    if (SurfaceCache_Z* cache = Create<SurfaceCache_Z>(gData.SurfaceCache, "SurfaceCache_Z")) cache->Reset();
    Create<GCParticlesManager_Z>(gData.GCParticlesMgr, "GCParticlesManager_Z");
}

// Neither pointer is tested, so both managers must exist: call this only after LowLevelInitProgram
// and before LowLevelCloseProgram.
void LowLevelUpdateProgram(f32 dt) {
    gData.SurfaceCache->Update();
    gData.GCParticlesMgr->Update(dt);
}

void LowLevelFatalError(const char* reason) {
    const HostSettings& settings = hostSettings();
    giveUp(std::string(reason) + "\nThe disc is the folder " + settings.disc.native() +
           "; --disc FOLDER plays another one.\nThe log " + (settings.userFolder / "log.txt").native() +
           " tells what went before.");
}

// A loop that calls this while it has nothing to do goes round at most once per retrace.
void LowLevelIdle() { VIWaitForRetrace(); }

void LowLevelCloseProgram() {
    Delete(gData.SurfaceCache);
    Delete(gData.GCParticlesMgr);
    Delete(gData.TextureMgr);
    Delete(gData.SavingMgr);
    Delete(gData.Cons);
}

void ProgramEnd() { switchOff(); }

bool IsWindowClosed() { return isWindowClosed(); }

void ProgramStay() { keepWindowOpen(); }

bool IsResetPressed() { return resetPressed; }

// Answers true once reset was pressed and the button is up again, with the screen already black.
// The flag isn't cleared here, so a reset held back by a fatal disc error is looked at again on
// the next call.
bool EndFrame() {
    if (!resetPressed || OSGetResetButtonState()) return false;

    // While the screen shows the fatal disc error, a reset has no effect.
    FileError_Z disc = gData.StreamMgr->GetError();
    FileError_Z movie = gData.MovieMgr->GetLastError();
    if (disc == DiscFatal || movie == DiscFatal) return false;

    // A save that is still running is shut down before either way of resetting goes on.
    if (gData.SavingMgr->IsBusy()) gData.SavingMgr->Shut();
    if (disc == DiscOk && movie == DiscOk) {
        BlankVideo();
        return true;
    }

    // After another error of the disc or of a movie, close only the sound and the renderer, then reset.
    ShutAndDelete(gData.SoundMgr);
    ShutAndDelete(gData.MainRdr);
    BlankVideo();
    OSResetSystem(1, 0, false);
}

void PrintMemoryStatus(const char* title) {
    auto line = [](const char* name, const void* start, const void* end) {
        // Sizes are cut to whole units of 1024 bytes: 2,047 bytes show as 1.
        auto size = static_cast<const u8*>(end) - static_cast<const u8*>(start);
        OSReport(">     %-8s %14p  %14p  %08d ko", name, start, end, s32(size / 1024));
    };
    auto area = [&](const char* name, std::span<const u8> bytes) {
        line(name, bytes.data(), bytes.data() + bytes.size());
        OSReport("\n");
    };
    OSReport("\n\n> %s :\n", title ? title : "Memory Status");
    OSReport(">              start           end             size         usage\n");
    area("ELF", programImage());
    area("STACK", mainStackArea());
    area("DBSTACK", debuggerStackArea());
    // Uses line rather than area, so no line break follows, and the used memory is printed at the
    // end of the same row.
    line("HEAP", OSGetArenaLo(), OSGetArenaHi());
    OSReport("  %.2f mo\n\n\n", MemManager.GetMemUsed() / 1'048'576.0);
}
