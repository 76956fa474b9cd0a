/// The parts of the console's operating system that the program uses: memory, debug text, the reset button and the
/// owner's settings.
///
/// A main program calls startHost first; OSInit then provides the memory, the clock and the memory cards.
#pragma once

#include "NumberTypes.h"
#include <filesystem>
#include <optional>
#include <span>
#include <string>

/// Reads the command line, opens the log and loads the scenario. If it answers a number, the program must end with that
/// exit code; the player has already been told why. `build` names the build in the log.
std::optional<int> startHost(int argc, const char* const* argv, const char* build = "without a name");
void OSInit();

/// The bounds of free main memory.
u8* OSGetArenaLo();
u8* OSGetArenaHi();

/// Two areas that stand for the console's stacks. The program fills them with marks and lists their addresses, but it
/// runs on the host's stack.
std::span<u8> mainStackArea();
std::span<u8> debuggerStackArea();
/// The program's own code and data.
std::span<const u8> programImage();

/// Writes debug text to "log.txt" in the user folder, up to a limit. Control characters are written as codes such as
/// \x1B.
void OSReport(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// Writes debug text about a problem. It goes to the terminal, too.
void reportProblem(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// Reports that the program can't write a file that its command line or scenario asked for. The exit code will be 1.
void reportUnwritten(const std::filesystem::path& file);
/// Says why the program can't go on. A player who started it without a terminal sees the reason in a message box.
void tellTheEnd(const std::string& reason);
/// Says why the program can't go on, and ends it with exit code 1.
[[noreturn]] void giveUp(const std::string& reason);
/// Collects all debug text in `text`, and the problems among it in `problems`, until the function is called with null.
/// With `alone`, the text goes nowhere else.
void captureReports(std::string* text, std::string* problems = nullptr, bool alone = false);

/// Adds a line for the game's console, as if the player had typed it. The lines from the settings come first.
void typeLine(std::string line);
std::optional<std::string> takeTypedLine();

/// The callback runs once for each press, on the main thread, with the next completions (worker_threads.h).
void OSSetResetCallback(void (*callback)());
/// True while the button is held.
bool OSGetResetButtonState();
void pressResetButton();
void releaseResetButton();

/// Writes what the screen shows after this retrace to a PNG file.
void keepShownPicture(const std::filesystem::path& file);

/// Closes the program as a reset does, but doesn't start it again. If that takes more than a few seconds, or if this
/// function is called a second time, the program ends at once.
void switchOff();

/// Call when the player closes the window. The program can ask him first whether he wants to leave. If it doesn't call
/// keepWindowOpen within a few seconds, it is switched off.
void closeWindow();
/// Whether the player has closed the window, and neither keepWindowOpen nor switchOff has been called since.
bool isWindowClosed();
/// Keeps the program open, and shows the player its window.
void keepWindowOpen();

/// Starts the program again. After switchOff, or without a window, it ends the program instead.
[[noreturn]] void OSResetSystem(u32 kind, u32 code, bool forceMenu);

u32 OSGetLanguage();
u32 OSGetSoundMode();
u32 OSGetFontEncode();
