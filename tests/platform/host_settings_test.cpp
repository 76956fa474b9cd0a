/*
 * Feeds argument lists to readCommandLine and checks the settings it fills in and the run flag,
 * exit code and message it returns. Each case starts from fresh HostSettings, so nothing carries
 * over between them. The last test instead starts the run script and the program as real processes
 * and compares what they print.
 */
#include "host_settings.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

CommandLineResult read(std::vector<const char*> arguments, HostSettings& settings) {
    // Argument 0 is by convention the program's name, so the first option has to sit at index 1.
    arguments.insert(arguments.begin(), "attic");
    return readCommandLine(static_cast<int>(arguments.size()), arguments.data(), settings);
}

TEST(CommandLine, ARunWithoutAWindowIsSetUpInOneLine) {
    HostSettings settings;
    const auto result = read({"--disc", "/games/other", "--headless", "--frames", "300", "--picture", "room.png",
                              "--language", "German", "--tv", "NTSC", "--user", "/tmp/saves"},
                             settings);
    ASSERT_TRUE(result.run) << result.message;
    EXPECT_EQ(settings.disc, "/games/other");
    EXPECT_TRUE(settings.headless);
    EXPECT_EQ(settings.frames, 300u);
    EXPECT_EQ(settings.picture, "room.png");
    EXPECT_EQ(settings.language, ConsoleLanguage::German);
    EXPECT_EQ(settings.retracesPerSecond(), 60u);
    EXPECT_EQ(settings.cards[0], "/tmp/saves/card-a") << "the first slot holds a card, the second is empty";
    EXPECT_TRUE(settings.cards[1].empty());
}

TEST(CommandLine, AWindowRunsAt60HzUnlessToldOtherwise) {
    HostSettings window, old, headless;
    // Without --tv the rate depends on the window: 60 with one, 50 when headless. An explicit pal
    // gives 50 even with a window.
    read({}, window), read({"--tv", "pal"}, old), read({"--headless"}, headless);
    EXPECT_EQ(window.retracesPerSecond(), 60u);
    EXPECT_EQ(old.retracesPerSecond(), 50u);
    EXPECT_EQ(headless.retracesPerSecond(), 50u);
}

TEST(CommandLine, AMistakeIsNamedAndNothingRuns) {
    const struct {
        std::vector<const char*> arguments;
        // Text the message must contain: the wrong word itself, the kind of value that is absent,
        // such as FOLDER after --disc, or an accepted choice, such as spanish for latin.
        const char* named;
    } mistakes[] = {
        {{"--dics", "x"}, "--dics"},   {{"--disc"}, "FOLDER"},     {{"--frames", "many"}, "many"},
        {{"--frames", "12x"}, "12x"},  {{"--frames", "-1"}, "-1"}, {{"--language", "latin"}, "spanish"},
        {{"--heap", "4000"}, "16 to"}, {{"room"}, "room"},         {{"--size", "1920"}, "HEIGHT"},
    };
    for (const auto& mistake : mistakes) {
        HostSettings settings;
        const auto result = read(mistake.arguments, settings);
        EXPECT_FALSE(result.run);
        EXPECT_EQ(result.exitCode, 1);
        EXPECT_THAT(result.message, testing::HasSubstr(mistake.named));
    }
}

TEST(CommandLine, HelpIsNoMistake) {
    HostSettings settings;
    const auto result = read({"--help"}, settings);
    EXPECT_FALSE(result.run);
    // A mistake also leaves run false, so the exit code is what tells the two apart.
    EXPECT_EQ(result.exitCode, 0);
    EXPECT_THAT(result.message, testing::HasSubstr("--scenario FILE"));
}

TEST(CommandLine, TheStartScriptListsTheOptionsAndKeysWithoutTheProgram) {
    const auto ask = [](const std::string& program) {
        FILE* output = popen(("'" + program + "' --help").c_str(), "r");
        std::string told(10'000, '\0');
        // Cuts the buffer to the bytes that arrived; otherwise its trailing zeros would stay in
        // the text.
        told.resize(fread(told.data(), 1, told.size(), output));
        // pclose waits for the process and returns its status, which is 0 only after a normal exit
        // with code 0.
        EXPECT_EQ(pclose(output), 0);
        return told;
    };
    const auto script = std::filesystem::absolute(__FILE__).parent_path() / "../../run";
    EXPECT_EQ(ask(script.string()), ask(PROGRAM));
}

} // namespace
