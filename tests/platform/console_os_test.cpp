/*
 * Runs the host's side of the console headless: memory, reports and their log, scenarios, start
 * options and the ways a program ends. Settings, scenario, pads and the count of reset presses
 * belong to the whole process, so the fixture resets them around each test. A test first changes
 * settings or reads a scenario, then calls start(), and then lets time pass with retraces or ended
 * frames. What ends the process runs as a GoogleTest exit or death test in a child process, which
 * leaves its traces in a folder or on stderr.
 */
#include "TemporaryFolder.h"
#include "clock.h"
#include "console_os.h"
#include "controllers.h"
#include "crash_trace.h"
#include "disc.h"
#include "event_log.h"
#include "graphics.h"
#include "host_settings.h"
#include "mixer.h"
#include "scenario.h"
#include "video_output.h"
#include <SDL.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

// Global because the reset callback captures nothing. The fixture sets it back to 0.
int presses;

/// A console that was just switched on, headless.
class Console : public testing::Test {
protected:
    Console() {
        hostSettings() = {};
        hostSettings().headless = true;
        hostSettings().heapMegabytes = 16;
        presses = 0;
    }
    ~Console() override {
        // An empty scenario replaces the test's own, whose remaining events would otherwise play
        // in the next test.
        readScenario("", "");
        releaseScriptedPads();
        hostSettings() = {};
    }

    // Kept out of the constructor so that a test can change the settings before OSInit reads them.
    void start() {
        OSInit();
        OSSetResetCallback([] { ++presses; });
    }
};

TEST_F(Console, TheArenaIsAsLargeAsTheSettingsSay) {
    hostSettings().heapMegabytes = 17;
    start();
    ASSERT_EQ(OSGetArenaHi() - OSGetArenaLo(), 17 << 20);
    // Writes the last byte, to show that the arena is real memory up to its end.
    OSGetArenaHi()[-1] = 1;
    EXPECT_EQ(reinterpret_cast<uintptr_t>(OSGetArenaLo()) % 32, 0u);
}

TEST_F(Console, AReportIsAsLongAsItsText) {
    std::string text;
    captureReports(&text);
    // 2000 characters and 13 more from the format must arrive uncut.
    std::string line(2000, '-');
    OSReport("%s %08d ko\n", line.c_str(), 42);
    captureReports(nullptr);
    OSReport("%s", "");
    EXPECT_EQ(text, line += " 00000042 ko\n");
}

TEST_F(Console, TerminalCommandsInAReportAreSpelledOut) {
    std::string text;
    captureReports(&text);
    // Escape, carriage return, delete and the control character C2 9B have to be spelled out. Tab,
    // line feed, accented letters and curly quotes must pass unchanged. Of C2 9B only the second
    // byte is replaced.
    OSReport("%s\n", "a\x1B[2Jb\rc\x7F d\xC2\x9B \t\xC3\x89t\xC3\xA9 \xE2\x80\x9Cnib\xE2\x80\x9D");
    captureReports(nullptr);
    EXPECT_EQ(text, "a\\x1B[2Jb\\x0Dc\\x7F d\xC2\\x9B \t\xC3\x89t\xC3\xA9 \xE2\x80\x9Cnib\xE2\x80\x9D\n");
}

TEST_F(Console, TheLogHasALimitAndTheLastMessageStillFits) {
    TemporaryFolder folder;
    const std::string user = folder.path.string();
    // One folder serves as disc and as user folder, so the log is written where the test can read
    // it.
    const char* arguments[] = {"attic", "--headless", "--disc", user.c_str(), "--user", user.c_str()};
    EXPECT_EXIT(
        {
            startHost(std::size(arguments), arguments);
            for (s32 megabyte = 0; megabyte < 40; ++megabyte) OSReport("%s\n", std::string(1 << 20, '.').c_str());
            giveUp("the disk is on fire");
        },
        testing::ExitedWithCode(1), "the disk is on fire");
    const std::string log = folder.Read("log.txt");
    // The child reports 40 MB. The log stops at 16 MB, and the limit of 18 leaves room for the
    // closing lines.
    EXPECT_LT(log.size(), 18u << 20);
    EXPECT_THAT(log.substr(log.size() - 200),
                HasSubstr("The log ends here: it has reached 16 MB.\nthe disk is on fire\n"));
}

TEST_F(Console, ACrashIsTheLastLineOfTheLog) {
    TemporaryFolder folder;
    folder.Write("letter", "Dear Nib");
    // Makes log-before.txt a folder with a file in it, onto which no file can be renamed. The
    // start has to cope with that.
    folder.Write("log-before.txt/theirs", "");
    // Writing through this link would overwrite the letter.
    std::filesystem::create_symlink("letter", folder.path / "log.txt");
    const std::string user = folder.path.string();
    const char* arguments[] = {"attic", "--headless", "--disc", user.c_str(), "--user", user.c_str()};
    EXPECT_DEATH(
        {
            startHost(std::size(arguments), arguments, "of today");
            setWhereabouts("tea time");
            std::abort();
        },
        "SIGABRT.*tea time");
    EXPECT_THAT(folder.Read("log.txt"), AllOf(StartsWith("Build of today\n"), EndsWith(", at tea time\n")));
    EXPECT_EQ(folder.Read("letter"), "Dear Nib") << "the log is a new file, not a link to the letter";
}

TEST_F(Console, ALogReplacesNothingButOldLogs) {
    // A file counts as a log by its content, not its name. An empty file or one of zero bytes may
    // go too, but beginning with "Build" is not enough, as the raft shows.
    const struct {
        const char* name;
        std::string text;
        bool isReplaced;
    } cases[] = {
        {"log.txt", "Build 41c56629, GNU 12.2.0, Debug\nAll is well\n", true},
        {"log.txt", "Build without a name\nAll is well\n", true},
        {"log.txt", "\n\n> Target Init :\n", true},
        {"log.txt", "", true},
        {"log.txt", std::string(9, '\0'), true},
        {"log.txt", "Dear Nib", false},
        {"log.txt", "Build a raft\nwith a mast, a sail, and a flag", false},
        {"log-before.txt", "Dear Nib", false},
    };
    for (const auto& file : cases) {
        TemporaryFolder folder;
        folder.Write(file.name, file.text);
        const std::string user = folder.path.string();
        const char* arguments[] = {"attic", "--headless", "--disc", user.c_str(), "--user", user.c_str()};
        std::string problems;
        // Ordinary reports go uncaptured, and only the problems are collected.
        captureReports(nullptr, &problems);
        // The second start is there for log-before.txt: the first one leaves a log.txt, which the
        // second has to move out of the way.
        for (s32 start = 0; start < 2; ++start) startHost(std::size(arguments), arguments, "of today, GNU, Debug");
        captureReports(nullptr);
        // The file must have changed exactly when it was a log. The next check demands a complaint
        // in exactly the other cases.
        EXPECT_EQ(folder.Read(file.name) != file.text, file.isReplaced) << file.text;
        EXPECT_EQ(problems.find(user + "/" + file.name + " isn't a log") == problems.npos, file.isReplaced) << problems;
    }
}

TEST_F(Console, AScenarioPlaysOnTheRetraceItNames) {
    ASSERT_EQ(readScenario("# a play\n"
                           "0 pad 0 press A START\n"
                           "2 reset press\n"
                           "2 disc cover-open   # at the same time\n"
                           "4 reset release\n"
                           "4 pad 0 stick 0 -56\n"
                           "5 run PlayLevel  SHED # and not before\n",
                           "play"),
              "");
    const TemporaryFolder disc;
    disc.Write("user.tsc", "Help");
    hostSettings().disc = disc.path;
    start();
    PADStatus pads[PadPorts];
    // Retrace 0 needs no wait: its event has already played after start().
    PADRead(pads);
    EXPECT_EQ(pads[0].buttons, PadButton::A | PadButton::Start);

    waitForRetrace();
    EXPECT_FALSE(OSGetResetButtonState());
    DVDFileInfo file;
    EXPECT_EQ(DVDGetCommandStatus(&file), DriveStatus::Ready);
    waitForRetrace();
    EXPECT_TRUE(OSGetResetButtonState());
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(DVDGetCommandStatus(&file), DriveStatus::CoverOpen);
    // Goes from retrace 2 to 5, past the release and the stick at 4 and the typed line at 5.
    for (int i = 0; i < 3; ++i) waitForRetrace();
    EXPECT_FALSE(OSGetResetButtonState());
    EXPECT_EQ(presses, 1) << "holding and releasing is no second press";
    PADRead(pads);
    PADClampCircle(pads);
    EXPECT_EQ(pads[0].stickY, -56);
    // The double space has shrunk to one and the comment is cut off.
    EXPECT_EQ(takeTypedLine(), "PlayLevel SHED");
    EXPECT_EQ(takeTypedLine(), std::nullopt);
    // The open cover would outlast this test, since the fixture doesn't reset the drive.
    setDriveFault(DriveStatus::Ready);
}

TEST_F(Console, AShotHoldsThePictureOnTheScreenAndNotTheNextOne) {
    TemporaryFolder folder;
    hostSettings().output = folder.path;
    ASSERT_EQ(readScenario("4 shot four.png\n", "play"), "");
    start();
    VIInit();
    VISetBlack(false);
    // The buffers serve as two distinct addresses, used in turn; one byte each is enough.
    char buffers[2];
    for (u8 frame = 0; frame < 4; ++frame) {
        GXSetCopyClear({frame, 0, 0, 255}, 0xFFFFFF); // seen in the next frame
        GXCopyDisp(&buffers[frame & 1], true);
        VISetNextFrameBuffer(&buffers[frame & 1]);
        VIFlush();
    }
    Picture second = shownPicture();
    // Each pixel has four bytes, red first. Red 1 is the clear colour set in frame 1, which shows
    // in the picture of frame 2. The shot must hold that one and not frame 3's, whose red is 2.
    for (size_t i = 0; i < second.pixels.size(); i += 4) second.pixels[i] = 1;
    ASSERT_TRUE(writePng(second, folder.path / "expected.png"));
    EXPECT_EQ(folder.Read("four.png"), folder.Read("expected.png"));
}

TEST_F(Console, AScenarioKeepsSoundAndEventsInTheOutputFolder) {
    TemporaryFolder folder;
    hostSettings().output = folder.path;
    ASSERT_EQ(readScenario("0 log motors\n2 sound start take.wav\n7 sound stop\n", "play"), "");
    start();
    startMixer();
    waitForRetrace();
    PADControlMotor(1, PadMotor::Run);
    // Passes retrace 7, where the recording stops. From 2 to 7 are 5 retraces, a tenth of a second
    // at 50 per second.
    for (int i = 0; i < 10; ++i) waitForRetrace();
    switchLog(LogKind::Motors, false); // otherwise the next test's log would show that the motor stops
    PADControlMotor(1, PadMotor::Stop);
    stopMixer();

    EXPECT_EQ(folder.Read("events.log"), "1 motor 1 runs\n");
    // Read after stopMixer(), when the recording is complete.
    const std::string sound = folder.Read("take.wav");
    constexpr size_t HeaderSize = 44, TenthOfASecond = MixerRate / 10 * sizeof(OutputSample);
    EXPECT_EQ(sound.size(), HeaderSize + TenthOfASecond);
    EXPECT_EQ(sound.substr(8, 8), "WAVEfmt ");
}

TEST_F(Console, AMistakeInAScenarioNamesFileAndLine) {
    const struct {
        const char *line, *named;
    } mistakes[] = {
        {"press A", "retrace number"},
        {"5 pda 0 press A", "\"pda\""},
        {"5 pad 5 press A", "port"},
        {"5 pad 0 push A", "press, release"},
        {"5 pad 0 press Q", "START"},
        {"5 pad 0 press", "button"},
        {"5 pad 0 stick 5", "2 values"},
        {"5 pad 0 stick 90 0", "-56 to 56"},
        {"5 disc retry many", "many"},
        {"1 end", "later one"},
        {"5 card 0 fail write 1 sad", "io-error"},
        {"5 shot", "1 values"},
        {"5 run", "which line"},
    };
    for (const auto& mistake : mistakes) {
        // The mistake is put on the third line, after a comment and a valid event, so the comment
        // line has to be counted too. The event at 3 is also what makes "1 end" wrong: times may
        // not go backwards.
        const std::string problem = readScenario("# two\n3 pad 0 plug\n" + std::string(mistake.line), "two.play");
        EXPECT_THAT(problem, HasSubstr("two.play:3: "));
        EXPECT_THAT(problem, HasSubstr(mistake.named));
    }
}

TEST_F(Console, AMistakeInTheOptionsIsReportedBeforeTheProgramStarts) {
    TemporaryFolder folder;
    folder.Write("bad.play", "nonsense\n");
    const std::string disc = folder.path.string(), play = (folder.path / "bad.play").string(),
                      loop = (folder.path / "loop").string();
    // A link to itself can't be resolved, so looking for the folder gives an error and not just a
    // "no".
    std::filesystem::create_symlink("loop", loop);
    const struct {
        std::vector<const char*> arguments;
        // No value means that the program may go on. 0 is a wanted end, as after --help, and 1 a
        // mistake.
        std::optional<int> exitCode;
    } runs[] = {
        {{"attic", "--disc", disc.c_str(), "--user", disc.c_str()}, std::nullopt},
        {{"attic", "--help"}, 0},
        {{"attic", "--disc", "/no/such/folder"}, 1},
        {{"attic", "--disc", disc.c_str(), "--scenario", play.c_str()}, 1},
        {{"attic", "--disc", disc.c_str(), "--scenario", "/no/such/play"}, 1},
        {{"attic", "--disc", loop.c_str()}, 1},
        {{"attic", "--disc", disc.c_str(), "--scenario", disc.c_str()}, 1},
    };
    for (const auto& run : runs) {
        // startHost fills in the settings, so one run's options would leak into the next.
        hostSettings() = {};
        EXPECT_EQ(startHost(static_cast<int>(run.arguments.size()), run.arguments.data()), run.exitCode);
    }
}

/// The main loop of a program that closes when the reset button has been pressed and released.
void playUntilReset() {
    while (presses == 0 || OSGetResetButtonState()) frameEnded();
    // Written to stderr because that is where the exit tests look for their text.
    std::fprintf(stderr, "closed after %u frames\n", frameCount());
    OSResetSystem(0, 0, false);
}

TEST_F(Console, ARunWithALimitOfFramesClosesNormally) {
    hostSettings().frames = 30;
    // The loop has no limit of its own. Reaching the 30 frames has to look like a reset button
    // pressed and released.
    EXPECT_EXIT((start(), playUntilReset()), testing::ExitedWithCode(0), "closed after 30 frames");
}

TEST_F(Console, AClosedWindowEndsTheProgramWithoutARestartUnlessItAsksFirst) {
    const auto play = [this](std::initializer_list<SDL_Event> events, bool asks) {
        start();
        // Set after start(), so that the console itself is still switched on headless.
        hostSettings().headless = false; // with a window, a reset would start the program again
        SDL_InitSubSystem(SDL_INIT_EVENTS);
        for (SDL_Event event : events) SDL_PushEvent(&event);
        // One frame takes in the events, so that keepWindowOpen() answers a request that has
        // already arrived.
        frameEnded();
        if (asks) keepWindowOpen();
        // A program that keeps its window open needs another end, here the limit of frames.
        if (asks) hostSettings().frames = 1000;
        playUntilReset();
    };
    const SDL_Event close = {.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_CLOSE}};
    // This event follows when the last window is closed, or comes alone when the desktop ends.
    const SDL_Event quit = {.type = SDL_QUIT};
    // A lone quit ends the loop in its first frame. After a closed window the program runs on to
    // frame 302 before the loop sees the button released. If it asks first, only the limit of 1000
    // ends it.
    EXPECT_EXIT(play({quit}, false), testing::ExitedWithCode(0), "closed after 1 frames");
    EXPECT_EXIT(play({close, quit}, false), testing::ExitedWithCode(0), "closed after 302 frames");
    EXPECT_EXIT(play({close, quit}, true), testing::ExitedWithCode(0), "closed after 1000 frames");
}

TEST_F(Console, AProgramThatIgnoresItsResetButtonIsEndedAllTheSame) {
    // The loop below neither looks at the button nor returns, so the scenario's end at retrace 10
    // must stop the process itself, still with code 0.
    ASSERT_EQ(readScenario("10 end", "play"), "");
    EXPECT_EXIT(
        {
            start();
            while (true) frameEnded();
        },
        testing::ExitedWithCode(0), "");
}

} // namespace
