/// The program's main functions: start-up, the frame loop and shutdown.
///
/// `RunProgram` (console back end) starts the console and the heap, `ProgramInit` creates every manager in a fixed
/// order, the script "User.tsc" defines everything that is shown, and `_CoreMainLoop` runs each frame until the
/// reset button has been pressed and released. Start reading at `_CoreMainLoop`.
#pragma once

#include "ProgramControl_Z.h"

/// Starts the program, runs the main loop, and shuts the program down. Answers 1.
s32 ProgramMain();
/// Creates the managers, and starts the clock and the start-up script. The script runs in the first frames.
void ProgramStart();
/// Creates all managers. Where the back end has one of its own, it takes the place of the default one.
void ProgramInit();
void CloseProgram();

/// One frame.
void _CoreMainLoop();
/// The name of the current step of the frame, which helps to analyse a crash.
extern constinit char WhereAmI[128];

// ---- The console back end's part (Engine/gc)

/// Runs the whole program, from the console's start to its reset. `title`: the window's title.
[[noreturn]] void RunProgram(const char* title);
/// Changes the title of the window.
void NameProgram(const char* title);
/// Sets up the heap, the game flags, the command console and the disc.
void InitProgram();
/// Deletes the command console, unless LowLevelCloseProgram has done so.
void ShutProgram();
/// Creates the managers that belong to the back end, such as those for drawing, sound and input.
void LowLevelInitProgram();
void LowLevelUpdateProgram(f32 dt);
void LowLevelCloseProgram();
/// Shows the reason to the player, and ends the program.
[[noreturn]] void LowLevelFatalError(const char* reason);
/// Waits for the next retrace of the program's own clock.
void LowLevelIdle();
/// Checks after every frame whether the reset button has been pressed and released. True when the loop must end.
bool EndFrame();
/// True from the press of the reset button until the program has ended.
bool IsResetPressed();
/// Writes a memory report to the debug output.
void PrintMemoryStatus(const char* title);
