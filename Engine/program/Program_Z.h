/// The program's spine: start-up, the frame loop and the ordered close.
///
/// `RunProgram` (console back end) starts the console and the heap, `ProgramInit` creates every manager in a fixed
/// order, the script "User.tsc" defines everything that is shown, and `_CoreMainLoop` runs one frame after the other
/// until the reset button was pressed and released. Start reading at `_CoreMainLoop`.
#pragma once

#include "ProgramControl_Z.h"

/// Start, main loop, close. Answers 1.
s32 ProgramMain();
/// Managers, clock and start-up script: after it the first frame may run.
void ProgramStart();
/// Creates every manager that no back end has created yet.
void ProgramInit();
void CloseProgram();

/// One frame.
void _CoreMainLoop();
/// The frame step in progress, for whoever looks into a crash.
extern constinit char WhereAmI[128];

// ---- The console back end's part (Engine/gc)

/// The whole run, from the console's start to its reset. The window gets the title.
[[noreturn]] void RunProgram(const char* title);
/// The window has another title from now on.
void NameProgram(const char* title);
/// Heap, game flags, console and disc.
void InitProgram();
/// Deletes the console if the program ended before its close.
void ShutProgram();
/// Creates the console's own managers.
void LowLevelInitProgram();
void LowLevelUpdateProgram(f32 dt);
void LowLevelCloseProgram();
/// Tells the player, and ends the program.
[[noreturn]] void LowLevelFatalError(const char* reason);
/// Returns at the next retrace, for a loop that has nothing to draw.
void LowLevelIdle();
/// After every frame: true when the loop must end.
bool EndFrame();
/// From the press of the button until the program has ended.
bool IsResetPressed();
/// Memory report on the debug output.
void PrintMemoryStatus(const char* title);
