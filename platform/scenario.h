/// A scenario: a text that says which buttons are pressed and what goes wrong, and at which retrace.
///
///     # cover opens while the level loads
///     100 pad 0 press A START
///     102 pad 0 release A START
///     110 pad 0 stick 56 0      # also cstick X Y, trigger LEFT RIGHT, plug, unplug, wireless; pad 4 is the keyboard
///     200 disc cover-open       # also none, wrong, fatal; retry N and refuse N reads; delay N retraces a megabyte
///     300 disc ok
///     350 card 0 pull           # also insert FOLDER, wrong-device, broken, encoding, full; busy N probes
///     360 card 0 fail write 1 io-error   # the first write from now on; "any" counts all calls
///     400 shot attic.png        # what the screen shows, in the output folder
///     410 log files             # also draws, voices, cards, motors, transfers: events.log in the output folder
///     420 sound start attic.wav # what the mixer plays, in the output folder; until "sound stop" or the end
///     430 voice drop 2          # takes a voice, numbered as in the log, from its owner; also limit N voices
///     440 run MovePlayerTo 0 0 250   # a line for the game's console, once it is idle
///     500 reset press
///     520 reset release
///     900 end
///
/// A test in C++ can call the same functions directly: see controllers.h, disc.h, memory_card.h and console_os.h.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

/// Reads a scenario. Answers an empty text, or else the file, the line and what is wrong there. In that case, no step
/// is played.
std::string loadScenario(const std::filesystem::path& file);
std::string readScenario(std::string_view text, std::string_view fileName);

/// Carries out all steps whose retrace has come. Every heartbeat of the clock calls it.
void playScenario();
