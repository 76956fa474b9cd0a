/// The console's operating system as far as the program sees it: memory, debug text, reset button, owner's settings.
///
/// A main program calls startHost first; OSInit then starts the clock and everything that runs with it.
#pragma once

#include "NumberTypes.h"
#include <filesystem>
#include <optional>
#include <span>
#include <string>

/// Reads the command line and what it names. A number is the exit code to leave with: the message was printed.
/// The log begins with the build's name.
std::optional<int> startHost(int argc, const char* const* argv, const char* build = "without a name");
void OSInit();

/// The bounds of free main memory.
u8* OSGetArenaLo();
u8* OSGetArenaHi();

/// Room that the program marks to see how deep its stacks went.
std::span<u8> mainStackArea();
std::span<u8> debuggerStackArea();
/// The program's own code and data.
std::span<const u8> programImage();

/// The debug text: it goes to "log.txt" in the user folder, up to a limit. Control characters are spelled out.
void OSReport(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// Debug text about what went wrong: it goes to the terminal as well.
void reportProblem(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// Says that what this run was asked to write can't be written. The exit code will be 1.
void reportUnwritten(const std::filesystem::path& file);
/// Says why the program can't go on. Who plays without a terminal reads it in a box.
void tellTheEnd(const std::string& reason);
/// Says so, and ends it with exit code 1.
[[noreturn]] void giveUp(const std::string& reason);
/// While they are not null, these collect all of the debug text and the problems in it. `alone`: it goes nowhere else.
void captureReports(std::string* text, std::string* problems = nullptr, bool alone = false);

/// Lines that the player types for the game's console: first those of the settings.
void typeLine(std::string line);
std::optional<std::string> takeTypedLine();

/// The callback runs once for each press, on the main thread at the end of a frame or in a retrace wait.
void OSSetResetCallback(void (*callback)());
/// True while the button is held.
bool OSGetResetButtonState();
void pressResetButton();
void releaseResetButton();

/// Writes what the screen shows after this retrace as PNG.
void keepShownPicture(const std::filesystem::path& file);

/// The player leaves: the program closes as after a reset but doesn't start again. When it is asked a second time, or
/// doesn't react to its reset button, it ends at once.
void switchOff();

/// Starts the program again, or ends it when the player leaves or nobody watches.
[[noreturn]] void OSResetSystem(u32 kind, u32 code, bool forceMenu);

u32 OSGetLanguage();
u32 OSGetSoundMode();
u32 OSGetFontEncode();
