/// A scenario: a text that says which buttons are pressed, what goes wrong and what is recorded, and at which retrace.
///
///     # the cover opens while the level loads
///     100 pad 0 press A START
///     102 pad 0 release A START
///     200 disc cover-open
///     300 disc ok
///     350 card 0 fail write 1 io-error   # the next write fails
///     400 shot attic.png
///     900 end
///
/// Each line begins with the number of a retrace. Text after # is ignored. These are all actions; | separates choices,
/// and words in capitals stand for values:
///
///     pad PORT press|release BUTTONS     PORT is 0 to 3, or 4 for the keyboard; BUTTONS are names such as A or START
///     pad PORT stick|cstick X Y          moves the main stick (-56 to 56) or the C stick (-44 to 44)
///     pad PORT trigger LEFT RIGHT        pulls the triggers, from 0 to 255
///     pad PORT plug|wireless|unplug      plugs a controller in, with or without a cable, or pulls it out
///     reset press|release                the console's reset button
///     disc cover-open|none|wrong|fatal   an open cover, no disc, a wrong disc, or a broken drive
///     disc retry|refuse N                the next N reads fail, or aren't accepted at all
///     disc delay N                       each megabyte takes N retraces to read
///     disc ok                            ends all that the other actions for the disc have set
///     card SLOT pull                     SLOT is 0 or 1
///     card SLOT insert FOLDER            this folder becomes the card
///     card SLOT wrong-device|broken|encoding|full   a fault of the card, or no free space on it
///     card SLOT busy N                   the next N probes answer that the card is busy
///     card SLOT fail CALL N RESULT       the N-th such call from now on answers RESULT; CALL "any" counts all calls
///     shot FILE                          saves what the screen shows
///     sound start FILE                   records what the mixer plays, until "sound stop" or the end
///     log KIND                           writes events to events.log: files, draws, voices, cards, motors or transfers
///     voice drop N                       takes a voice, numbered as in the log, from its owner
///     voice limit N                      sets how many voices can be reserved at the same time
///     run LINE                           types a line into the game's console, which runs it once it is idle
///     end                                ends the program
///
/// Pictures, sounds and events.log go to the output folder (--output). memory_card.h lists the names of calls and
/// results.
///
/// A test in C++ can call the same functions directly: see controllers.h, disc.h, memory_card.h and console_os.h.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

/// Reads a scenario. Answers an empty text on success, otherwise an error message that says what is wrong and where. A
/// scenario with a mistake isn't played at all.
std::string loadScenario(const std::filesystem::path& file);
std::string readScenario(std::string_view text, std::string_view fileName);

/// Carries out all steps whose retrace has come. Every heartbeat of the clock calls it.
void playScenario();
