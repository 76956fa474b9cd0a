/*
 * Starts the program on a sample disc and checks how it keeps time, pauses, resets, survives drive
 * faults and ends. Most tests run the engine inside the test process: a play object advances it
 * frame by frame, and the test reads the shared gData between frames. The play has to exist before
 * gData is used, and a disc is declared before its play so that it is destroyed after it. The last
 * test starts the real program through a shell instead and judges it by its exit code, output and
 * log.
 */
#include "ABC_ScriptManager.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Manipulator_Z.h"
#include "Program_Z.h"
#include "SampleDisc.h"
#include "console_os.h"
#include "disc.h"
#include <array>
#include <cstdio>
#include <gtest/gtest.h>

namespace {

constexpr f32 OneRetrace50Hz = 1.0f / 50.0f;

// Continues one character after each match, so overlapping matches count too: "aa" is found twice
// in "aaa".
size_t Count(const std::string& text, const std::string& part) {
    size_t count = 0;
    for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) ++count;
    return count;
}

/// The sample disc, with a start-up script that runs EngineOnly and then more lines.
struct SampleDiscAnd : SampleDisc {
    // The base class gets a start-up script whose first line runs SAMPLE.TSC, and the body then
    // writes that file. Both are in place before a test hands the path to a play.
    explicit SampleDiscAnd(const char* more) : SampleDisc(std::string("BSource SAMPLE.TSC\n") + more) {
        Write("SAMPLE.TSC", EngineOnly);
    }
};

/// Counts the frames that its group runs.
struct Counter : Manipulator_Z {
    explicit Counter(ActivableGroup_Z group) : Manipulator_Z(group) {}
    void Update(f32 dt) override { ++frames; }
    s32 frames = 0;
};
template <ActivableGroup_Z Group>
Counter* NewCounter(const char* name) {
    // The group is a template parameter, so the lambda that creates the object needs no capture.
    // The class must be registered before NewObject can create it by name.
    gData.ClassMgr->RegisterClass(name, "Manipulator_Z", []() -> BaseObject_Z* { return new Counter(Group); });
    Handle_Z<Counter> counter(gData.ClassMgr->NewObject(Name_Z(name)));
    counter.Get()->Activate();
    return counter.Get();
}

} // namespace

TEST(StartUp, TheStartUpScriptRuns) {
    // These lines follow EngineOnly, so NOT_THE_SAMPLE_DISC would be set only if SAMPLE_DISC were
    // still undefined at that point. The test thus shows both that the first script ran and that
    // the condition is obeyed.
    SampleDiscAnd disc("#IFNDEF SAMPLE_DISC\n#SET NOT_THE_SAMPLE_DISC\n#ENDIF\n");
    Play play(disc.path);
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 60.0f) << "nothing was measured yet";

    ASSERT_TRUE(play.Frames(9));
    // Nine frames were asked for, and the one of the start-up script makes ten.
    EXPECT_EQ(gData.FrameCount, 10u) << "the start-up script counts as a frame";
    EXPECT_TRUE(gData.Cons->IsVar("SAMPLE_DISC"));
    EXPECT_FALSE(gData.Cons->IsVar("NOT_THE_SAMPLE_DISC"));
    EXPECT_EQ(Count(play.report, "PrintMemStatus Command"), 1u);

    ASSERT_TRUE(play.Until([] { return !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); })) << "the level is loaded";
    ASSERT_TRUE(play.Frames(2));
    EXPECT_NEAR(gData.FrameStep, 1.0f / 60, 1e-6f) << "a frame lasts one retrace";
    // The step must double from about 0.0167 to 0.0333 seconds when a frame lasts two retraces.
    gData.GameFlags |= GameFlag::TwoRetraces;
    ASSERT_TRUE(play.Frames(2));
    EXPECT_NEAR(gData.FrameStep, 2.0f / 60, 1e-6f);
}

TEST(StartUp, AFixedStepHoldsWhateverTheClockSays) {
    SampleDiscAnd disc("SetFrame 1\n");
    Play play(disc.path);
    // FixedStep stays 0 until the SetFrame line of the script has run, so frames before that can't
    // be judged.
    ASSERT_TRUE(play.Until([] { return gData.FixedStep != 0; }));
    for (int i = 0; i < 5; ++i) {
        ASSERT_TRUE(play.Frame());
        // SetFrame 1 means one retrace at 50 Hz, 0.02 seconds, although the other tests here count
        // retraces at 60 Hz.
        EXPECT_FLOAT_EQ(gData.FrameStep, OneRetrace50Hz);
    }
}

TEST(StartUp, APauseStopsTheWorldButNotTheMenus) {
    EnginePlay play;
    Counter* player = NewCounter<GroupPlayer>("TestPlayer");
    Counter* menu = NewCounter<GroupMenu>("TestMenu");
    ASSERT_TRUE(play.Frames(2));
    EXPECT_EQ(player->frames, 2);

    // ProgramPause returns whether the program was paused before the call, hence false first and
    // true the second time.
    EXPECT_FALSE(ProgramPause());
    EXPECT_TRUE(ProgramPause()) << "it was paused already";
    ASSERT_TRUE(play.Frames(3));
    ProgramUnPause();
    ASSERT_TRUE(play.Frame()) << "the frame that ends the pause still runs paused";
    EXPECT_EQ(player->frames, 2);
    // The menu counts 2 frames before the pause, 3 during it and the one that ends it, 6 in all,
    // while the player's counter stays at 2.
    EXPECT_EQ(menu->frames, 6);
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 30.0f) << "the pause's own length is forgotten";

    ASSERT_TRUE(play.Frame());
    EXPECT_EQ(player->frames, 3);
}

TEST(StartUp, ResetTakesEffectWhenTheButtonIsReleased) {
    EnginePlay play;
    ASSERT_TRUE(play.Frames(3));
    pressResetButton();
    EXPECT_TRUE(play.Frames(20)) << "the button is held";
    releaseResetButton();
    // The first frame after the release reports the end of the program, and by then the engine's
    // global managers are gone.
    EXPECT_FALSE(play.Frame());
    EXPECT_EQ(gData.Cons, nullptr);
    EXPECT_EQ(gData.ClassMgr, nullptr);
}

TEST(StartUp, NothingStaysInTheHeapWhenTheProgramEndsDuringACollection) {
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return gData.ClassMgr->AsynchCheckHandles(); }));
    // The program is ended by the destructor of play at the end of the test, five frames after
    // AsynchCheckHandles returned true.
    ASSERT_TRUE(play.Frames(5));
}

TEST(StartUp, ResetIsIgnoredOnTheFatalErrorScreen) {
    SampleDiscAnd disc("");
    Play play(disc.path);
    // The fault is set before the script is asked for, so that this read meets it. Pressing and
    // releasing the button would otherwise end the play, as the test of the reset shows.
    setDriveFault(DriveStatus::Fatal);
    gData.Cons->InterpCommandLine("Source SAMPLE.TSC");
    ASSERT_TRUE(play.Frames(5));
    pressResetButton();
    releaseResetButton();
    EXPECT_TRUE(play.Frames(5));
    setDriveFault(DriveStatus::Ready);
}

TEST(StartUp, AnOpenCoverHoldsThePlayUntilItIsClosed) {
    SampleDiscAnd disc("");
    // The script does nothing but set a variable, which tells the test whether it has been read
    // and run.
    disc.Write("LATER.TSC", "#SET LATER\n");
    Play play(disc.path);
    ASSERT_TRUE(play.Until([] { return !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }));
    // The cover opens after the first load is finished and before the next script is requested, so
    // only that request is held up.
    setDriveFault(DriveStatus::CoverOpen);
    gData.Cons->InterpCommandLine("BSource LATER.TSC");
    ASSERT_TRUE(play.Seconds(2.4f));
    EXPECT_TRUE(gData.ScriptMgr->IsPaused());
    EXPECT_FALSE(gData.Cons->IsVar("LATER"));

    setDriveFault(DriveStatus::Ready);
    EXPECT_TRUE(play.Until([] { return gData.Cons->IsVar("LATER"); }));
    EXPECT_TRUE(play.Until([] { return !gData.ScriptMgr->IsPaused(); }));
}

TEST(StartUp, FramesCanBeLookedAtOneByOne) {
    constexpr f32 Period = 0.5f;
    EnginePlay play;
    ASSERT_TRUE(play.Frames(5));
    gData.Cons->InterpCommandLine("SetBlockFrame 0.5");
    const u32 first = gData.FrameCount;
    const f32 start = GetAbsoluteTime();
    // Three frames at half a second each must take about 1.5 seconds. Until has to watch
    // FrameCount, because that advances only once per period here.
    ASSERT_TRUE(play.Until([&] { return gData.FrameCount == first + 3; }));
    EXPECT_NEAR(GetAbsoluteTime() - start, 3 * Period, 0.1f);
    gData.Cons->InterpCommandLine("SetBlockFrame");
    ASSERT_TRUE(play.Frames(5));
    // Without a number the command ends the slow stepping: the 3 slow frames and 5 normal ones
    // make 8.
    EXPECT_EQ(gData.FrameCount, first + 8);
}

/// What the program tells a player who starts it from a shell.
TEST(StartUp, TheProgramSaysHowItEnded) {
    TemporaryFolder empty, user;
    user.Write("no-disc", "0 disc none\n20 reset press\n21 reset release\n");
    const SampleDisc menuless(SampleDisc::EndingIn("PlayLevel MENU02"));
    // The script of this disc ends in MENU02, whose archive is now removed, so the program has to
    // name the missing file and exit with 1.
    std::filesystem::remove(menuless.path / "WORLD/MENU02.DGC");
    struct Case {
        std::string options;
        int exitCode;
        const char* says; ///< in the terminal; empty: nothing at all
        const char* logs = "";
    };
    const auto quoted = [](const std::filesystem::path& path) { return "'" + path.string() + "'"; };
    const std::string disc = " --disc " + quoted(SAMPLE_DISC);
    // Each row names its type, so the compiler deduces the array's element type and size. The row
    // with empty.path.c_str() keeps a pointer into that path, which is valid because the folder
    // outlives the table.
    const std::array cases = {
        Case{"--headless --frames 20" + disc, 0, "", "Game Init"},
        Case{"--headless --frames 20 --disc " + quoted(empty.path), 1, "USER.TSC"},
        Case{"--headless --frames 20 --disc " + quoted(empty.path), 1, empty.path.c_str()},
        Case{"--headless --frames 20 --disc " + quoted(empty.path), 1, "sample/README.md"},
        Case{"--headless --scenario " + quoted(user.path / "no-disc") + disc, 0, "", "System reset, kind 1"},
        Case{"--headless --frames 2000 --disc " + quoted(menuless.path), 1, "WORLD/MENU02.DGC is missing"},
        Case{"--headless --frames 100 --line 'PlayLevel NOWHERE'" + disc, 0, "There is no level NOWHERE"},
        Case{"--help", 0, "--scenario"},
    };
    for (const Case& run : cases) {
        // The quotes keep a path with spaces in one piece for the shell. Sending stderr into the
        // same pipe lets the test see messages from both streams.
        const std::string line = quoted(PROGRAM) + " --user " + quoted(user.path) + " " + run.options + " 2>&1";
        FILE* program = popen(line.c_str(), "r");
        ASSERT_NE(program, nullptr);
        std::string output;
        char part[256];
        while (std::fgets(part, sizeof part, program)) output += part;
        // pclose gives the status in the form of wait, from which WEXITSTATUS takes the exit code.
        // The output has to be read to its end first, or a full pipe could block the program.
        const int status = pclose(program);
        EXPECT_EQ(WEXITSTATUS(status), run.exitCode) << line << "\n" << output;
        EXPECT_TRUE(*run.says ? output.find(run.says) != std::string::npos : output.empty()) << line << "\n" << output;
        EXPECT_NE(user.Read("log.txt").find(run.logs), std::string::npos) << line;
    }
}
