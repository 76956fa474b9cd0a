/// Somebody who works at the console: types lines, runs scripts from a disc of his own, and sees which commands ran.
///
/// The command "Say" records its words, so a test shows what was typed and what happened:
///     session.Type("say hello; say \"good bye\"");
///     EXPECT_EQ(session.Heard(), "hello, good bye");
/// The command "Wait" holds scripts and queued lines until `Release`.
#pragma once

#include "Console_Z.h"
#include "TemporaryFolder.h"
#include "World.h"
#include <string>

class ConsoleSession {
public:
    ConsoleSession();
    ~ConsoleSession();

    bool Type(const std::string& line) { return gData.Cons->InterpCommandLine(line.c_str()); }
    /// Starts a script that is given as text instead of a file, and runs one frame.
    void RunText(const std::string& script);
    void WriteFile(const std::string& name, const std::string& content);
    void WriteScript(const std::string& name, const std::string& text) { WriteFile(name, text); }
    /// Ends the wait that the command "Wait" started.
    void Release() { gData.Cons->DisableFlag(ConsoleFlag::Wait); }
    bool IsWaiting() const { return gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }
    /// Runs frames of one retrace each.
    void Run(s32 frames = 1);
    /// Runs frames until the console doesn't wait any more; false when that takes too many.
    bool RunUntilReady(s32 maxFrames = 600);
    /// What "Say" has recorded since the last call: words joined by '|', commands by ", ".
    std::string Heard();

private:
    TemporaryFolder disc;
    World world;
};
