/*
 * Checks how the console cuts lines into commands and words, finds commands by name, and runs
 * directives, queued lines and scripts. A test feeds text to a ConsoleSession and compares what
 * the Say command recorded. Typed lines run at once, while queued lines and script files need
 * frames, which Run supplies. Heard also empties the record, so a comparison sees only what ran
 * since the last one.
 */
#include "ConsoleInterp_Z.h"
#include "ConsoleSession.h"
#include <gtest/gtest.h>

namespace {

struct ConsoleCommands : testing::Test {
    ConsoleSession session;
};

TEST_F(ConsoleCommands, ALineIsCutIntoCommandsAndWords) {
    // In heard, a bar separates the words of one Say and a comma separates two Says. Quotes
    // protect blanks and semicolons, may begin inside a word, and reach to the end of the line if
    // never closed. A backslash counts only before a quote, so C:\DATA keeps its own. With the
    // command's name, 16 words are kept, so the numbers stop at 15.
    const struct {
        const char* typed;
        const char* heard;
    } Lines[] = {
        {"Say open  the\tdoor", "open|the|door"},
        {"say one; SAY two;", "one, two"},
        {R"(Say "the old; lamp";Say on)", "the old; lamp, on"},
        {R"(Say a"b c"d)", "ab cd"},
        {R"(Say "say \"hi\"" \"x C:\DATA)", R"(say "hi"|"x|C:\DATA)"},
        {R"(Say "" after)", "|after"},
        {R"(Say "never closed; Say)", "never closed; Say"},
        {"Say 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17", "1|2|3|4|5|6|7|8|9|10|11|12|13|14|15"},
        {"#define Say lamp", "lamp"},
        {"Sya what", ""},
        {"  \t ", ""},
    };
    for (const auto& line : Lines) {
        session.Type(line.typed);
        EXPECT_EQ(session.Heard(), line.heard) << line.typed;
    }
    // Only the command that is too long is dropped; the one after the semicolon still runs.
    session.Type("Say " + std::string(2000, 'a') + "; Say next");
    EXPECT_EQ(session.Heard(), "next") << "no part of a command that is too long runs";
}

TEST_F(ConsoleCommands, TheLastCommandGivesTheLinesResult) {
    EXPECT_TRUE(session.Type(""));
    EXPECT_TRUE(session.Type("Unknown; Say here"));
    EXPECT_FALSE(session.Type("Say here; Unknown"));
    EXPECT_FALSE(session.Type("EnableBF Sideways"));
    // An empty line succeeds, but an empty command fails.
    EXPECT_FALSE(gData.Cons->InterpCommand(""));
}

TEST_F(ConsoleCommands, CapitalsAndDigitsAreTheShortNameOfACommand) {
    for (const char* name : {"DisplayFPS", "displayfps", "DFPS", "dfps"}) {
        // Cleared for each spelling, so that none passes on a flag that an earlier one set.
        gData.ProgramFlags = 0;
        EXPECT_TRUE(session.Type(name)) << name;
        EXPECT_TRUE(gData.HasProgramFlag(ProgramFlag::DisplayFps)) << name;
    }
    // Static, so that the lambda can use it without a capture. It is set to 0 separately because a
    // static keeps its value if the test is repeated.
    static int called;
    called = 0;
    gData.Cons->AddCommand("ABCDEFGHIJKLMNOPQ1", [] { return ++called, true; });
    EXPECT_TRUE(session.Type("abcdefghijklmno"));
    EXPECT_EQ(called, 1) << "fifteen letters are kept";
}

TEST_F(ConsoleCommands, TheNewerOfTwoCommandsWithOneNameRunsUnlessTheOtherRanLast) {
    static std::string who;
    gData.Cons->AddCommand("LAMP", [] { return who += "old ", true; });
    session.Type("lamp");
    gData.Cons->AddCommand("LightAMovingPicture", [] { return who += "new ", true; });
    // The capitals of LightAMovingPicture are also LAMP. The first lamp repeats the command that
    // ran last, the old one. Say then becomes the last to run, so the second lamp is looked up
    // afresh and finds the new one.
    session.Type("lamp; Say; lamp");
    EXPECT_EQ(who, "old old new ");
}

TEST_F(ConsoleCommands, ACommandThatRunsAnotherLineKeepsItsWords) {
    gData.Cons->AddCommand("Twice", [] {
        const char* line = gData.Cons->GetParamStr(1);
        // The inner Say commands have words of their own. The second GetParamStr(1) gives the same
        // line only if the words of Twice were put back after the first run.
        return gData.Cons->InterpCommandLine(line) && gData.Cons->InterpCommandLine(gData.Cons->GetParamStr(1));
    });
    session.Type(R"(Twice "Say a b; Say c")");
    EXPECT_EQ(session.Heard(), "a|b, c, a|b, c");
    EXPECT_EQ(gData.Cons->GetNbParam(), 0);
    EXPECT_STREQ(gData.Cons->GetParamStr(1), "");
}

TEST(ConsoleNumbers, AreDigitsWithOnePoint) {
    // An f is accepted only after a point, and ends the number: 1.5fxx gives 1.5, but 5f is
    // refused below. A lone minus sign counts as 0.
    const struct {
        const char* word;
        f32 value;
    } Numbers[] = {{"12", 12.0f}, {"-3.25", -3.25f}, {"0.5f", 0.5f}, {".5", 0.5f}, {"1.5fxx", 1.5f}, {"-", 0.0f}};
    for (const auto& number : Numbers) {
        // Starts at a value that no case expects, so a success that stores nothing is noticed.
        f32 value = 99.0f;
        EXPECT_TRUE(InterpFloat(number.word, value)) << number.word;
        EXPECT_EQ(value, number.value) << number.word;
    }
    f32 value;
    for (const char* word : {"", "+1", "1e3", "0x10", "5f", "1.2.3", "12a"})
        EXPECT_FALSE(InterpFloat(word, value)) << word;
}

// ---- Directives

TEST_F(ConsoleCommands, DirectivesChooseWhatRuns) {
    // Names of variables ignore capitals, so lamp finds Lamp. In the skipped #ELSE, the inner
    // #IFNDEF must not switch either of its branches on, yet its #ENDIF must be paired with it and
    // not with the outer one. #SET Ghost is skipped too, which the last block proves by speaking.
    session.RunText(R"(
        #SET Lamp
        #IFDEF lamp
            Say lit
            #IFNDEF Moon
                Say no moon
            #ELSE
                Say moon
            #ENDIF
        #ELSE
            Say dark
            #SET Ghost
            #IFNDEF Nothing
                Say skipped
            #ELSE
                Say skipped too
            #ENDIF
        #ENDIF
        #UNSET lamp
        #IF Lamp
            Say still lit
        #ENDIF
        #IFNOT Ghost
            Say no ghost
        #ENDIF
    )");
    EXPECT_EQ(session.Heard(), "lit, no|moon, no|ghost");
}

TEST_F(ConsoleCommands, UnbalancedDirectivesDoNoHarm) {
    // Without an open condition, #ELSE and #ENDIF must not hide the commands after them.
    session.Type("#ENDIF; #ELSE; #ENDIF; Say here");
    EXPECT_EQ(session.Heard(), "here");

    // Nothing is never set, so these conditions all hold. The #ELSE then turns the innermost off,
    // and Say must stay silent even at this depth. Ten #ENDIF lead out again.
    for (int i = 0; i < 10; ++i) session.Type("#IFNDEF Nothing");
    session.Type("#ELSE; Say too deep");
    for (int i = 0; i < 10; ++i) session.Type("#ENDIF");
    session.Type("Say out again");
    EXPECT_EQ(session.Heard(), "out|again");

    // Many variables and a name of 100 letters must not disturb the command that follows on the
    // same line.
    for (int i = 0; i < 32; ++i) session.Type("#SET Var" + std::to_string(i));
    session.Type("#SET " + std::string(100, 'v') + "; Say full");
    EXPECT_EQ(session.Heard(), "full");
}

// ---- Queued lines

TEST_F(ConsoleCommands, QueuedLinesRunOnePerFrame) {
    gData.Cons->PushCommand("Say first");
    gData.Cons->PushCommand("Say second");
    gData.Cons->PushCommand("Say urgent", QueuePlace::Next);
    EXPECT_EQ(gData.Cons->NbPushedCommand(), 3);
    // Finds a line that is still waiting, whatever its capitals.
    EXPECT_TRUE(gData.Cons->IsCommand(Name_Z("say FIRST")));

    std::string frames;
    // The fourth frame shows that a line leaves the queue once it has run.
    for (int i = 0; i < 4; ++i) session.Run(), frames += "[" + session.Heard() + "]";
    EXPECT_EQ(frames, "[urgent][first][second][]");

    gData.Cons->PushCommand("Wait");
    gData.Cons->PushCommand("Say later");
    // Wait holds the queue back for any number of frames until Release, so Say later stays in it.
    session.Run(5);
    EXPECT_EQ(session.Heard(), "");
    session.Release();
    session.Run();
    EXPECT_EQ(session.Heard(), "later");
}

TEST_F(ConsoleCommands, TheQueueRefusesLinesThatItCannotHold) {
    EXPECT_FALSE(gData.Cons->PushCommand(std::string(80, 'a').c_str()));
    EXPECT_TRUE(PushLine("Say %s %d", "ATTIC", 3));
    // Each of these would change how the finished line is cut: a;Say b would make two commands of
    // one. PushLine must refuse them before they reach the queue.
    for (const char* word : {"a;Say b", "a\"", "a//b", "a\nb"}) EXPECT_FALSE(PushLine("Say %s", word)) << word;
    session.Run();
    EXPECT_EQ(session.Heard(), "ATTIC|3");

    // All MaxQueued lines fit only if the queue is empty here, so this also shows that the refused
    // lines took no place.
    for (int i = 0; i < ConsoleInterp_Z::MaxQueued; ++i) ASSERT_TRUE(gData.Cons->PushCommand("Say"));
    EXPECT_FALSE(gData.Cons->PushCommand("Say"));
}

// ---- Scripts

/// Runs frames, and answers what "Say" recorded in each, without the frames in which it recorded nothing. The default
/// number of frames is enough to load a script.
std::string HeardByFrame(ConsoleSession& session, int frames = 30) {
    std::string all;
    for (; frames > 0; --frames) {
        // One frame at a time, because Heard can't tell afterwards which frame a word came from.
        session.Run();
        std::string now = session.Heard();
        if (!now.empty()) all += "[" + now + "]";
    }
    return all;
}

TEST_F(ConsoleCommands, SourceRunsOneLinePerFrameAndBSourceAll) {
    session.WriteScript("Room.tsc", "Say door\n\n// nothing\nSay window; Say lamp\nSay end\n");
    session.Type("SouRCe Room.tsc");
    EXPECT_EQ(HeardByFrame(session), "[door][window, lamp][end]");
    // BSRC is the short name of BSouRCe. The same text that took three frames above now runs in
    // one.
    session.Type("BSRC Room.tsc");
    EXPECT_EQ(HeardByFrame(session), "[door, window, lamp, end]");
}

TEST_F(ConsoleCommands, ScriptsNestAndTakeParameters) {
    session.WriteScript("House.tsc", "Say house\nSouRCe Room.tsc ATTIC 5\nSay street\n");
    // With ATTIC and 5 given, %1 and %2 are replaced. A number without a parameter stays as
    // written, and so does a percent sign before a blank.
    session.WriteScript("Room.tsc", "Say %2 %1 %0 %3 %99\nSay 100% %1\n");
    session.Type("BSouRCe House.tsc");
    gData.Cons->PushCommand("Say queued by the script");
    // House is a block script, but it has to wait for Room, which runs line by line, before it can
    // say street. The queued line comes after both.
    EXPECT_EQ(HeardByFrame(session), "[house][5|ATTIC|%0|%3|%99][100%|%1][street][queued|by|the|script]");
}

TEST_F(ConsoleCommands, LinesQueuedBeforeAScriptWaitForItsEnd) {
    // A line that the script queues runs before the script's next line, whereas one that was
    // queued before the script started waits until the script is over.
    session.WriteScript("Room.tsc", "Queue\nSay end\n");
    gData.Cons->AddCommand("Queue", [] { return gData.Cons->PushCommand("Say from inside"); });
    gData.Cons->PushCommand("Say from outside");
    session.Type("SouRCe Room.tsc");
    EXPECT_EQ(HeardByFrame(session), "[from|inside][end][from|outside]");
}

TEST_F(ConsoleCommands, AWaitingBlockScriptGoesOnLineByLine) {
    session.RunText("Say a\nSay b\nWait\nSay c\nSay d\n");
    EXPECT_EQ(session.Heard(), "a, b");
    EXPECT_EQ(HeardByFrame(session), "");
    session.Release();
    // After the pause, the rest no longer runs as one block: c and d take a frame each.
    EXPECT_EQ(HeardByFrame(session), "[c][d]");
}

TEST_F(ConsoleCommands, CommentsRunNothing) {
    // Comments nest. The first closing mark ends only the one opened after deeper, so still inside
    // is not run, and the second one ends the outer comment, so after is. A line that leaves a
    // comment open runs nothing, not even the Say before the mark. A closing mark with nothing
    // open is skipped.
    session.RunText("Say a // b\n"
                    "Say c /* d */ e\n"
                    "Say before /* open\n"
                    "Say inside\n"
                    "Say deeper /* open\n"
                    "*/ Say still inside\n"
                    "Say inside */ Say after\n"
                    "*/ Say nothing was open\n"
                    "// Say never\n");
    EXPECT_EQ(session.Heard(), "a, c|e, after, nothing|was|open");
}

TEST_F(ConsoleCommands, AScriptThatStartsItselfIsStopped) {
    session.WriteScript("Loop.tsc", "Say again\nBSouRCe Loop.tsc\n");
    session.Type("BSouRCe Loop.tsc");
    session.Run(300);
    std::string heard = session.Heard();
    // The word again has one g, so this counts the runs. Each run starts the next, until
    // MaxScripts of them are nested and the loop is dropped.
    EXPECT_EQ(std::count(heard.begin(), heard.end(), 'g'), ConsoleInterp_Z::MaxScripts);
    EXPECT_EQ(gData.Cons->GetInterp()->NbScripts(), 0);

    std::string lines = "Say again\n";
    // With a thousand starts in each copy, the runs would multiply if the copies went on after the
    // refusal. The loop must end as a whole, while House, which started it, goes on.
    for (s32 i = 0; i < 500; ++i) lines += "BSouRCe Loop.tsc; BSouRCe Loop.tsc\n";
    session.WriteScript("Loop.tsc", lines);
    session.WriteScript("House.tsc", "BSouRCe Loop.tsc\nSay on\n");
    session.Type("BSouRCe House.tsc");
    session.Run(300);
    heard = session.Heard();
    EXPECT_LE(std::count(heard.begin(), heard.end(), 'g'), ConsoleInterp_Z::MaxScripts);
    EXPECT_TRUE(heard.ends_with("on")) << heard;
    EXPECT_EQ(gData.Cons->GetInterp()->NbScripts(), 0);
}

TEST_F(ConsoleCommands, NoPartOfALineThatIsTooLongRuns) {
    // Any line that contains this word is longer than MaxLine.
    const std::string longWord(FileInterp_Z::MaxLine, 'x');
    // Say 2 shares its line with the long word, so it doesn't run either. The third line fits
    // because comments don't count. The fourth has MaxLine - 4 characters as written, but MaxLine
    // + 3 once the nine letters of parameter replace %1, so the limit must hold after the
    // replacement too.
    session.WriteScript("Room.tsc", "Say 1\nSay 2; Say " + longWord + "\nSay 3 /* " + longWord + " */ 4 // " +
                                        longWord + "\nSay %1" + std::string(FileInterp_Z::MaxLine - 10, 'y') +
                                        "\nSay 5\n");
    session.Type("BSouRCe Room.tsc parameter");
    EXPECT_EQ(HeardByFrame(session), "[1, 3|4, 5]");
}

TEST_F(ConsoleCommands, AScriptGoesOnAfterAMissingOne) {
    session.WriteScript("House.tsc", "SouRCe Missing.tsc\nSay on\n");
    EXPECT_FALSE(session.Type("SouRCe"));
    session.Type("SouRCe House.tsc");
    EXPECT_EQ(HeardByFrame(session), "[on]");
}

} // namespace
