/// Somebody at the console: types lines, pushes scripts on a disc of their own and sees what ran.
///
/// The command "Say" writes its words down, so a test reads as what was typed and what came of it:
///     session.Type("say hello; say \"good bye\"");
///     EXPECT_EQ(session.Heard(), "hello, good bye");
/// "Wait" holds scripts and queued lines until `Release`.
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
    /// Starts a script without a file; it runs in the next frame.
    void RunText(const std::string& script);
    void WriteFile(const std::string& name, const std::string& content);
    void WriteScript(const std::string& name, const std::string& text) { WriteFile(name, text); }
    /// Ends what "Wait" began.
    void Release() { gData.Cons->DisableFlag(ConsoleFlag::Wait); }
    bool IsWaiting() const { return gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }
    /// Frames, one retrace each.
    void Run(s32 frames = 1);
    /// Until nothing holds the console any more; false when that takes too many frames.
    bool RunUntilReady(s32 maxFrames = 600);
    /// What was said since the last call: words joined by '|', commands by ", ".
    std::string Heard();

private:
    TemporaryFolder disc;
    World world;
};
