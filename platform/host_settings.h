/// The settings that a run gets from outside: where the disc is, how the console is set up, whether there is a window.
/// They are read once at the start. The rest of the program looks at neither the command line nor the environment,
/// except for SDL's own variables.
#pragma once

#include "NumberTypes.h"
#include <array>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

// The numbers are those that the console's own functions answer, such as OSGetLanguage.
enum class TvFormat : u8 { Ntsc = 0, Pal = 1, Mpal = 2, Eurgb60 = 5 };
enum class ConsoleLanguage : u8 { English = 0, German = 1, French = 2, Spanish = 3, Italian = 4, Dutch = 5 };
enum class SoundMode : u8 { Mono = 0, Stereo = 1, Surround = 2 };
enum class FontEncoding : u8 { Latin = 0, ShiftJis = 1 };

struct WindowSize {
    u32 width = 960, height = 720;
};

struct HostSettings {
    std::filesystem::path disc;                 ///< the folder that is played as the disc
    std::filesystem::path userFolder;           ///< the folder for saves, settings and the log
    bool isUserFolderTemporary = false;         ///< true if neither the player nor the environment names a folder
    std::array<std::filesystem::path, 2> cards; ///< memory cards; an empty path is an empty slot
    std::filesystem::path output = ".";         ///< the folder for the pictures, sounds and logs of a scenario

    std::optional<TvFormat> tvFormat; ///< empty: the default of television()
    ConsoleLanguage language = ConsoleLanguage::English;
    bool isLanguageNamed = false; ///< true: the command line names `language`; false: it is the machine's
    SoundMode soundMode = SoundMode::Stereo;
    FontEncoding fontEncoding = FontEncoding::Latin;
    u32 heapMegabytes = 256;

    bool headless = false;          ///< no window, no sound device, virtual clock
    bool draws = true;              ///< false: nothing is drawn; for tests that don't look at the screen
    u32 frames = 0;                 ///< the program ends after this many frames; 0: never
    std::filesystem::path picture;  ///< the last frame is written to this PNG file; empty: nowhere
    std::filesystem::path scenario; ///< the test scenario to play; empty: none

    std::vector<std::string> lines; ///< commands for the game's console, once the disc has started

    std::vector<std::string> arguments; ///< the command line, to start the program again after a reset

    std::optional<WindowSize> windowSize; ///< set by --size; frames then have full resolution on any machine
    bool smooth = false;                  ///< anti-aliasing, and sharp floors far away, even without a graphics card

    /// Whether a player can be at the machine: the run has a window, and doesn't end by itself.
    bool isPlayed() const { return !headless && frames == 0 && scenario.empty(); }
    /// The TV format of this run. With a window, the default has 60 frames a second, like most screens.
    TvFormat television() const { return tvFormat.value_or(headless ? TvFormat::Pal : TvFormat::Eurgb60); }
    u32 retracesPerSecond() const { return television() == TvFormat::Pal ? 50 : 60; }
};

/// The settings of this run. Tests may change them before they start a library.
HostSettings& hostSettings();

struct CommandLineResult {
    bool run = true;     ///< false: print the message and leave with the exit code
    int exitCode = 0;    ///< 0 after --help, 1 after a mistake
    std::string message; ///< the help text, or what was wrong and what to type instead
};

/// Fills the settings from the command line. Folders that it doesn't name get their defaults.
CommandLineResult readCommandLine(int argc, const char* const* argv, HostSettings& settings);
