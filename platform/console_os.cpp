#include "console_os.h"
#include "clock.h"
#include "controllers.h"
#include "crash_trace.h"
#include "host_events.h"
#include "host_files.h"
#include "host_settings.h"
#include "memory_card.h"
#include "mixer.h"
#include "scenario.h"
#include "video_output.h"
#include "worker_threads.h"

#include <SDL.h>
#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <mutex>
#include <string_view>
#include <sys/mman.h>
#include <unistd.h>
#include <vector>

// Set by the linker.
extern "C" const u8 __executable_start, _end;

namespace {

constexpr size_t ArenaAlignment = 2 << 20; // a large page
u8* arena = nullptr;
size_t arenaSize = 0;

u8 mainStack[204'800];
u8 debuggerStack[65'536];

std::mutex reportLock;
std::FILE* logFile = nullptr;
/// Limits the log. A script that fails again and again would otherwise fill the disk.
constexpr size_t LargestLog = 16 << 20;
size_t reported = 0; ///< bytes in the log so far
std::string *capturedReports = nullptr, *capturedProblems = nullptr;
bool capturesAlone = false;

std::deque<std::string> typedLines;

struct {
    void (*callback)() = nullptr;
    bool held = false;
} resetButton;

/// How many seconds a program may take to close after switchOff.
constexpr u32 PatienceAtEnd = 5;
/// How many seconds a program may take to ask a player who has closed the window. While the hero dies and comes back,
/// for example, the game can't pause for four seconds.
constexpr u32 PatienceToAsk = 5;
std::optional<u32> closedAt;      ///< the retrace in which the player closed the window
std::optional<u32> switchedOffAt; ///< the retrace in which switchOff was called
int exitCode = EXIT_SUCCESS;

void setUpArena() {
    const size_t size = size_t{hostSettings().heapMegabytes} << 20;
    if (size == arenaSize) return;
    std::free(arena);
    void* memory = nullptr;
    if (posix_memalign(&memory, ArenaAlignment, size) != 0) {
        giveUp("This machine doesn't have " + std::to_string(size >> 20) +
               " MB of memory for the game; --heap MEGABYTES asks for less.");
    }
    arena = static_cast<u8*>(memory);
    arenaSize = size;
    // Large pages: filling the memory then causes far fewer page faults.
    madvise(arena, arenaSize, MADV_HUGEPAGE);
}

/// Whether the file isn't a log, but the player's own. A log begins with a line such as "Build 41c56629, GNU 12.2.0,
/// Debug", or with one of `OtherStarts`. After a power cut, it may be empty or start with zeros.
bool isForeign(const std::filesystem::path& file) {
    std::error_code ignored;
    if (std::filesystem::is_symlink(file, ignored)) return false; // what it leads to stays as it is
    char start[100] = {};
    openFile(file).read(start, std::size(start) - 1);
    // The logs of some tests, and those of older versions.
    constexpr std::string_view OtherStarts[] = {"Build without a name\n", "\n\n> Target Init"};
    const std::string_view text(start), line = text.substr(0, text.find('\n'));
    const bool isLog = (line.starts_with("Build ") && std::ranges::count(line, ',') == 2) ||
                       std::ranges::any_of(OtherStarts, [&](const auto& other) { return text.starts_with(other); });
    return !text.empty() && !isLog;
}

/// Opens the log. Each line is written at once, so that nothing is missing when the program is killed. The log of the
/// previous run stays beside it.
void openLog(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / "log.txt", before = folder / "log-before.txt";
    for (const std::filesystem::path& old : {file, before})
        if (isForeign(old))
            return reportProblem("No log is kept: %s isn't a log. Rename it, or name another folder with --user.\n",
                                 old.c_str());
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    std::filesystem::rename(file, before, ignored);
    logFile = makeFile(file);
    if (!logFile) return reportProblem("No log is kept: %s can't be written: %s\n", file.c_str(), std::strerror(errno));
    std::setvbuf(logFile, nullptr, _IOLBF, 0);
}

/// Replaces control characters by their codes. Names from the disc may contain some that a terminal would obey.
std::string withoutControls(const std::string& text) {
    std::string clean;
    u8 before = 0;
    for (const char c : text) {
        const u8 code = u8(c);
        // In UTF-8, a byte from 0x80 to 0x9F is a control character after 0xC2. After any other byte from 0x80 on, it
        // is part of a letter.
        const bool isWithinLetter = before >= 0x80 && before != 0xC2;
        const bool isControl = code < ' ' ? c != '\n' && c != '\t' : code >= 0x7F && code < 0xA0 && !isWithinLetter;
        char spelled[8];
        std::snprintf(spelled, sizeof spelled, isControl ? "\\x%02X" : "%c", code);
        clean += spelled;
        before = code;
    }
    return clean;
}

__attribute__((format(printf, 2, 0))) void report(bool isProblem, const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    std::string text(std::vsnprintf(nullptr, 0, format, arguments), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);

    text = withoutControls(text);

    std::lock_guard guard(reportLock);
    if (capturedReports) *capturedReports += text;
    if (capturedProblems && isProblem) *capturedProblems += text;
    if (capturesAlone || reported > LargestLog) return;
    reported += text.size();
    if (reported > LargestLog)
        text += "The log ends here: it has reached " + std::to_string(LargestLog >> 20) + " MB.\n";
    if (logFile) std::fputs(text.c_str(), logFile);
    if (isProblem) std::fputs(text.c_str(), stderr);
}

/// Shows a message box if the program was started without a terminal, but not in a run where nobody could close it.
void showBox(const std::string& text) {
    const char* driver = SDL_GetHint(SDL_HINT_VIDEODRIVER);
    const bool isWatched = hostSettings().isPlayed() && !(driver && std::string_view(driver) == "offscreen");
    if (isWatched && !isatty(STDERR_FILENO))
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "The game can't continue", text.c_str(), nullptr);
}

/// Closes SDL, unless a sound device hangs: SDL would wait for it.
void closeHost() {
    std::fflush(nullptr);
    finishDrawing();
    if (stopMixer()) SDL_Quit();
}

[[noreturn]] void leave() {
    closeHost();
    std::_Exit(exitCode); // no destructors: other threads may still be running
}

void watchForTheEnd() {
    const HostSettings& settings = hostSettings();
    if (!switchedOffAt) {
        const bool isUnasked = closedAt && retraceCount() - *closedAt > PatienceToAsk * settings.retracesPerSecond();
        if (isUnasked || (settings.frames != 0 && frameCount() >= settings.frames)) switchOff();
    } else if (retraceCount() - *switchedOffAt > PatienceAtEnd * settings.retracesPerSecond()) {
        leave();
    }
}

/// Why the folder can't be played; empty when it can.
std::string findDiscProblem(const std::filesystem::path& folder) {
    std::error_code error;
    const std::filesystem::directory_iterator opened(folder, error);
    if (!error) return "";
    return "The disc folder " + folder.string() + " can't be opened: " + error.message() +
           "; --disc FOLDER plays another one.\n";
}

} // namespace

std::optional<int> startHost(int argc, const char* const* argv, const char* build) {
    // Ignoring these signals makes a write fail when a pipe is closed or a file reaches its limit. The caller then
    // handles the error.
    for (const int signal : {SIGPIPE, SIGXFSZ}) std::signal(signal, SIG_IGN);

    HostSettings& settings = hostSettings();
    const CommandLineResult line = readCommandLine(argc, argv, settings);
    std::string problem = line.message;
    if (line.run) problem = findDiscProblem(settings.disc);
    if (line.run && problem.empty() && !settings.scenario.empty()) problem = loadScenario(settings.scenario);
    if (problem.empty()) {
        openLog(settings.userFolder);
        OSReport("Build %s\n", build);
        if (settings.isUserFolderTemporary)
            reportProblem("Neither HOME nor XDG_DATA_HOME names a folder: saves go to %s, where they may not last. "
                          "--user FOLDER names another.\n",
                          settings.userFolder.c_str());
        watchForCrashes(logFile);
        return std::nullopt;
    }

    const int answer = line.run ? 1 : line.exitCode;
    std::fputs(problem.c_str(), answer == 0 ? stdout : stderr);
    if (answer != 0) showBox(problem);
    if (answer == 0) std::printf("\n%s%s", KeyboardHelp, WindowKeysHelp);
    return answer;
}

void OSInit() {
    const HostSettings& settings = hostSettings();
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // Ctrl+C ends the program whatever it is doing
    setUpArena();
    typedLines.assign(settings.lines.begin(), settings.lines.end());
    switchedOffAt.reset();
    closedAt.reset();
    startClock(settings.headless ? ClockMode::Virtual : ClockMode::Real, settings.retracesPerSecond());
    CARDInit();
    addHeartbeat(takeHostEvents);
    addHeartbeat(playScenario);
    addHeartbeat(watchForTheEnd);
    playScenario();
}

u8* OSGetArenaLo() { return arena; }
u8* OSGetArenaHi() { return arena + arenaSize; }

std::span<u8> mainStackArea() { return mainStack; }
std::span<u8> debuggerStackArea() { return debuggerStack; }
std::span<const u8> programImage() { return {&__executable_start, &_end}; }

void OSReport(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    report(false, format, arguments);
    va_end(arguments);
}

void reportProblem(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    report(true, format, arguments);
    va_end(arguments);
}

void reportUnwritten(const std::filesystem::path& file) {
    reportProblem("%s can't be written\n", file.c_str());
    exitCode = EXIT_FAILURE;
}

void tellTheEnd(const std::string& reason) {
    reported = 0; // makes room for this text in a full log
    reportProblem("%s\n", reason.c_str());
    showBox(reason);
}

void giveUp(const std::string& reason) {
    tellTheEnd(reason);
    exitCode = EXIT_FAILURE;
    leave();
}

void captureReports(std::string* text, std::string* problems, bool alone) {
    std::lock_guard guard(reportLock);
    capturedReports = text;
    capturedProblems = problems;
    capturesAlone = alone;
}

void typeLine(std::string line) { typedLines.push_back(std::move(line)); }

std::optional<std::string> takeTypedLine() {
    if (typedLines.empty()) return std::nullopt;
    std::string line = std::move(typedLines.front());
    typedLines.pop_front();
    return line;
}

void OSSetResetCallback(void (*callback)()) { resetButton.callback = callback; }
bool OSGetResetButtonState() { return resetButton.held; }

void pressResetButton() {
    if (resetButton.held) return;
    resetButton.held = true;
    postCompletion([] {
        if (resetButton.callback) resetButton.callback();
    });
}

void releaseResetButton() {
    resetButton.held = false;
    // Keep the picture now: the program turns the screen black next.
    if (!hostSettings().picture.empty()) keepShownPicture(hostSettings().picture);
}

void keepShownPicture(const std::filesystem::path& file) {
    postCompletion([file] {
        if (!writePng(shownPicture(), file)) reportUnwritten(file);
    });
}

void switchOff() {
    if (switchedOffAt) leave();
    switchedOffAt = retraceCount();
    closedAt.reset();
    pressResetButton();
    releaseResetButton();
}

void closeWindow() {
    if (switchedOffAt) leave();
    if (!closedAt) closedAt = retraceCount();
}

bool isWindowClosed() { return closedAt.has_value(); }

void keepWindowOpen() {
    closedAt.reset();
    raiseWindow();
}

void OSResetSystem(u32 kind, u32 code, bool forceMenu) {
    OSReport("System reset, kind %u\n", kind);
    if (switchedOffAt || hostSettings().headless) leave();

    closeHost();
    std::vector<char*> arguments;
    for (std::string& argument : hostSettings().arguments) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    execv("/proc/self/exe", arguments.data());
    std::perror("The program can't be started again");
    std::_Exit(1);
}

u32 OSGetLanguage() { return static_cast<u32>(hostSettings().language); }
u32 OSGetSoundMode() { return static_cast<u32>(hostSettings().soundMode); }
u32 OSGetFontEncode() { return static_cast<u32>(hostSettings().fontEncoding); }
