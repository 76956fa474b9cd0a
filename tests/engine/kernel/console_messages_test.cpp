/*
 * Checks which messages the console keeps, how much text it holds, and which folders it shows. The
 * fixture puts its own console into gData.Cons for the length of a test, so that the static print
 * functions reach it. What they kept is then read back from its message buffer.
 */
#include "Error_Z.h"
#include "GCConsole_Z.h"
#include "World.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {

/// A console that leaves its messages out of the test's log.
struct QuietConsole : GCConsole_Z {
    void SaveMessage(const char*) override {}
};

/// Replaces the test's console with a GCConsole_Z, which the program uses.
struct ConsoleMessages : testing::Test {
    ConsoleMessages() : plain(gData.Cons) {
        gData.Cons = &console;
        console.InitConsole();
        console.Init();
    }
    // Runs before the members are destroyed, so gData.Cons no longer points at console when that
    // goes.
    ~ConsoleMessages() override { gData.Cons = plain; }

    // Stays first: members are built in this order, and plain must read gData.Cons after world
    // exists.
    World world;
    QuietConsole console;
    Console_Z* plain;
};

TEST_F(ConsoleMessages, AreKeptOnlyWhileTheirFlagIsSet) {
    Console_Z::PrintErrorString("%s is missing", "LAMP");
    EXPECT_STREQ(console.GetMessageBuffer(), "");

    gData.ProgramFlags = ProgramFlag::KeepMessages;
    Console_Z::PrintErrorString("%s is missing", "LAMP");
    Console_Z::PopErrorString("100%%");
    EXPECT_STREQ(console.GetMessageBuffer(), "LAMP is missing\r\n100%\r\n");

    gData.ProgramFlags |= ProgramFlag::DisableConsole;
    Console_Z::PrintErrorString("unheard");
    EXPECT_STREQ(console.GetMessageBuffer(), "LAMP is missing\r\n100%\r\n");
}

TEST_F(ConsoleMessages, ShowOneFolderAtATime) {
    const auto enabled = [this] { return console.IsFolderEnable(~0u); };
    EXPECT_EQ(enabled(), 1u);
    console.EnableFolder(0x80);
    console.SwitchFolder(2);
    // Folder 2 is bit 4 and replaces bit 1 of the start, while 0x80 was enabled separately and
    // survives both switches.
    EXPECT_EQ(enabled(), 0x84u);
    console.SwitchFolder(-1);
    EXPECT_EQ(enabled(), 0x80u);
}

TEST_F(ConsoleMessages, AFullTextLosesItsOldestLines) {
    gData.ProgramFlags = ProgramFlag::KeepMessages;
    const std::string longLine(900, '.');
    for (int i = 0; i < 40; ++i) Console_Z::PrintErrorString("line %d %s", i, longLine.c_str());

    const std::string text = console.GetMessageBuffer();
    EXPECT_LT(text.size(), 24'576u);
    EXPECT_GT(text.size(), 24'576u - 1000);
    std::string newest;
    for (auto line = 40 - std::ranges::count(text, '\n'); line < 40; ++line)
        newest += "line " + std::to_string(line) + " " + longLine + "\r\n";
    EXPECT_EQ(text, newest);
}

TEST_F(ConsoleMessages, AnErrorScopeReportsWhereItBegan) {
    gData.ProgramFlags = ProgramFlag::KeepMessages;
    {
        Error_Z outer(nullptr);
        // The %s must come out unchanged, since the text of a scope isn't a format.
        Error_Z inner("50%s of the attic");
    }
    EXPECT_STREQ(console.GetMessageBuffer(), " From 50%s of the attic\r\n\r\n");
}

} // namespace
