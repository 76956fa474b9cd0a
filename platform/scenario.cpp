/*
 * Turns a text script into a list of timed steps, and plays each one when the retrace counter
 * reaches its number. readScenario splits the text into lines and words, readStep finds the
 * matching row of the Actions table, and readValues checks the words that follow. Nothing is
 * carried out while reading, so a mistake anywhere in the text stops the whole script before its
 * first step. playScenario must then be called again and again while the program runs; it shares
 * the list, the place reached in it and the logging switch with the reading code.
 */
#include "scenario.h"
#include "clock.h"
#include "console_os.h"
#include "controllers.h"
#include "disc.h"
#include "event_log.h"
#include "host_settings.h"
#include "memory_card.h"
#include "mixer.h"
#include "voices.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iterator>
#include <sstream>
#include <vector>

namespace {

struct Action;

// One line of the script, ready to play. The fields start at zero, which matters for buttons,
// since their bits are added to values[0] one by one.
struct Step {
    u32 retrace = 0;
    // Points into the constant table Actions, so it stays valid for as long as the program runs.
    // readStep must set it before it calls readValues, which takes the kind of values and their
    // limits from it.
    const Action* action = nullptr;
    // The pad's port or the card's slot; it stays 0 for targets that have neither.
    u32 port = 0;
    s32 values[2] = {};
    std::string text; ///< a file, the name of a card's call, or a line for the console
};

// Decides how many words may follow an action's name: none for None, one for One and File, two for
// Two, three for CardCall, and at least one for Buttons and Line.
enum class Values : u8 { None, One, Two, Buttons, File, CardCall, Line };

struct Action {
    std::string_view target, name;
    Values values;
    // Read for One, Two and CardCall only, so the other rows hold zeros. For CardCall they limit
    // the call's number, not the result.
    s32 lowest, highest; ///< the limits of each value
    void (*play)(const Step& step);
};

void takeShot(const Step& step);
void recordSound(const Step& step);

// An action is a plain function pointer and can't carry data of its own, so the template argument
// holds the fault. Each fault in the table gets its own function this way.
template <DriveStatus fault>
void setFault(const Step&) {
    setDriveFault(fault);
}

template <SIType type>
void plug(const Step& step) {
    plugPad(step.port, type);
}

template <CardResult fault>
void spoilCard(const Step& step) {
    setCardFault(step.port, fault);
}

// Whether playScenario collects events. A log step sets it and a failed write clears it; reading
// another scenario leaves it as it is.
bool isLogging = false;

template <LogKind kind>
void switchLogOn(const Step&) {
    switchLog(kind, true);
    isLogging = true;
}

// A row is found by target and name together. A target whose action has an empty name, such as
// shot, must have just that one row, because readStep then takes no name from the line. A new
// target must also be added to the message in readStep.
constexpr Action Actions[] = {
    {"pad", "press", Values::Buttons, 0, 0, [](const Step& s) { pressPadButtons(s.port, u16(s.values[0])); }},
    {"pad", "release", Values::Buttons, 0, 0, [](const Step& s) { releasePadButtons(s.port, u16(s.values[0])); }},
    {"pad", "stick", Values::Two, -56, 56, [](const Step& s) { movePadStick(s.port, s.values[0], s.values[1]); }},
    {"pad", "cstick", Values::Two, -44, 44, [](const Step& s) { movePadCStick(s.port, s.values[0], s.values[1]); }},
    {"pad", "trigger", Values::Two, 0, 255,
     [](const Step& s) { pullPadTriggers(s.port, u8(s.values[0]), u8(s.values[1])); }},
    {"pad", "plug", Values::None, 0, 0, plug<SIStandard>},
    {"pad", "unplug", Values::None, 0, 0, plug<SINone>},
    {"pad", "wireless", Values::None, 0, 0, plug<SIWireless>},
    {"reset", "press", Values::None, 0, 0, [](const Step&) { pressResetButton(); }},
    {"reset", "release", Values::None, 0, 0, [](const Step&) { releaseResetButton(); }},
    {"disc", "ok", Values::None, 0, 0, setFault<DriveStatus::Ready>},
    {"disc", "cover-open", Values::None, 0, 0, setFault<DriveStatus::CoverOpen>},
    {"disc", "none", Values::None, 0, 0, setFault<DriveStatus::NoDisc>},
    {"disc", "wrong", Values::None, 0, 0, setFault<DriveStatus::WrongDisc>},
    {"disc", "fatal", Values::None, 0, 0, setFault<DriveStatus::Fatal>},
    {"disc", "retry", Values::One, 0, 1'000'000, [](const Step& s) { failNextReads(u32(s.values[0])); }},
    {"disc", "refuse", Values::One, 0, 1'000'000, [](const Step& s) { refuseNextReads(u32(s.values[0])); }},
    {"disc", "delay", Values::One, 0, 1'000'000, [](const Step& s) { setDriveDelay(u32(s.values[0])); }},
    {"card", "pull", Values::None, 0, 0, [](const Step& s) { pullCard(s.port); }},
    {"card", "insert", Values::File, 0, 0, [](const Step& s) { insertCard(s.port, s.text); }},
    {"card", "wrong-device", Values::None, 0, 0, spoilCard<CardResult::WrongDevice>},
    {"card", "broken", Values::None, 0, 0, spoilCard<CardResult::Broken>},
    {"card", "encoding", Values::None, 0, 0, spoilCard<CardResult::Encoding>},
    {"card", "full", Values::None, 0, 0, [](const Step& s) { fillCard(s.port); }},
    {"card", "busy", Values::One, 0, 1'000'000, [](const Step& s) { keepCardBusy(s.port, u32(s.values[0])); }},
    {"card", "fail", Values::CardCall, 1, 1'000'000,
     [](const Step& s) { failCardCall(s.port, s.text, u32(s.values[0]), CardResult(s.values[1])); }},
    {"voice", "drop", Values::One, 0, VoiceCount - 1, [](const Step& s) { dropVoice(u32(s.values[0])); }},
    {"voice", "limit", Values::One, 0, VoiceCount, [](const Step& s) { limitVoices(u32(s.values[0])); }},
    {"sound", "start", Values::File, 0, 0, recordSound},
    {"sound", "stop", Values::None, 0, 0, [](const Step&) { stopRecording(); }},
    {"log", "files", Values::None, 0, 0, switchLogOn<LogKind::Files>},
    {"log", "draws", Values::None, 0, 0, switchLogOn<LogKind::Draws>},
    {"log", "voices", Values::None, 0, 0, switchLogOn<LogKind::Voices>},
    {"log", "cards", Values::None, 0, 0, switchLogOn<LogKind::Cards>},
    {"log", "motors", Values::None, 0, 0, switchLogOn<LogKind::Motors>},
    {"log", "transfers", Values::None, 0, 0, switchLogOn<LogKind::Transfers>},
    {"shot", "", Values::File, 0, 0, takeShot},
    {"run", "", Values::Line, 0, 0, [](const Step& s) { typeLine(s.text); }},
    {"end", "", Values::None, 0, 0, [](const Step&) { switchOff(); }},
};

struct Button {
    std::string_view name;
    u16 bit;
};

constexpr Button Buttons[] = {
    {"A", PadButton::A},       {"B", PadButton::B},         {"X", PadButton::X},       {"Y", PadButton::Y},
    {"Z", PadButton::Z},       {"L", PadButton::L},         {"R", PadButton::R},       {"START", PadButton::Start},
    {"LEFT", PadButton::Left}, {"RIGHT", PadButton::Right}, {"DOWN", PadButton::Down}, {"UP", PadButton::Up},
};

// Sorted by retrace, which readStep enforces; steps with the same number keep the order of their
// lines. Everything before nextStep has been played.
std::vector<Step> steps;
size_t nextStep = 0;

// A folder that can't be created raises no exception here; the failure shows when the caller's
// file can't be written.
std::filesystem::path outputFile(const std::string& name) {
    const std::filesystem::path& folder = hostSettings().output;
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    return folder / name;
}

void takeShot(const Step& step) { keepShownPicture(outputFile(step.text)); }

void recordSound(const Step& step) { startRecording(outputFile(step.text)); }

void writeEvents() {
    const auto events = takeLoggedEvents();
    if (events.empty()) return;
    const std::filesystem::path file = outputFile("events.log");
    // Opened anew for each batch, so it must append, or each batch would wipe out the one before.
    std::ofstream log(file, std::ios::app);
    for (const LoggedEvent& event : events) log << event.retrace << ' ' << event.text << '\n';
    // The flush brings out errors that buffering would hide, and the test also fails if the file
    // couldn't be opened. Logging then stops, so that the same problem isn't reported at every
    // call; this batch of events is lost.
    if (log.flush()) return;
    reportUnwritten(file);
    isLogging = false;
}

// The whole word must be a number within the limits: "12x", "+5" and an empty word all fail.
// `number` may already be changed when the answer is false, so callers must drop the step.
template <class T>
bool readNumber(const std::string& word, T lowest, T highest, T& number) {
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    return error == std::errc() && end == word.data() + word.size() && number >= lowest && number <= highest;
}

template <class List>
std::string listOf(const List& list) {
    std::string text;
    for (const auto& entry : list) text += (text.empty() ? "" : ", ") + std::string(entry);
    return text;
}

// An empty answer means that there is no such target, since even a target without named actions
// gives one empty name.
std::vector<std::string_view> actionsOf(std::string_view target) {
    std::vector<std::string_view> names;
    for (const Action& action : Actions)
        if (action.target == target) names.push_back(action.name);
    return names;
}

/// Reads what follows the action's name. The answer is empty or says what is wrong.
std::string readValues(std::vector<std::string> words, Step& step) {
    const Action& action = *step.action;
    if (action.values == Values::Buttons) {
        if (words.empty()) return "which button?";
        for (const std::string& word : words) {
            const auto* button = std::ranges::find(Buttons, word, &Button::name);
            if (button == std::end(Buttons)) {
                std::vector<std::string_view> names;
                for (const Button& known : Buttons) names.push_back(known.name);
                return "no button " + word + "; there are " + listOf(names);
            }
            // Several buttons can go down or up in one step: "press A B" sets the bits of both.
            step.values[0] |= button->bit;
        }
        return "";
    }

    if (action.values == Values::CardCall) {
        if (words.size() != 3) return "a call, its number from now on and a result are expected";
        const auto* result = std::ranges::find(CardResultNames, words[2]);
        if (std::ranges::find(CardCallNames, words[0]) == std::end(CardCallNames))
            return "no call " + words[0] + "; there are " + listOf(CardCallNames);
        if (result == std::end(CardResultNames))
            return "no result " + words[2] + "; there are " + listOf(CardResultNames);
        step.text = words[0];
        // The place in the list of names becomes the CardResult, so the third name gives 2. The
        // names must therefore stand in the order of the enumeration's values, from 0.
        step.values[1] = s32(result - std::begin(CardResultNames));
        // Only the call's number is left, so the code for a single value below checks it against
        // the limits and stores it in values[0].
        words = {std::string(words[1])};
    }

    if (action.values == Values::Line) {
        // The words are joined by single spaces, so wider gaps in the script aren't kept.
        for (const std::string& word : words) step.text += (step.text.empty() ? "" : " ") + word;
        return words.empty() ? "which line?" : "";
    }

    const size_t wanted = action.values == Values::None ? 0 : action.values == Values::Two ? 2 : 1;
    if (words.size() != wanted)
        return std::to_string(wanted) + " values expected, there are " + std::to_string(words.size());
    if (action.values == Values::File) {
        step.text = words[0];
        return "";
    }
    for (size_t i = 0; i < wanted; ++i)
        if (!readNumber(words[i], action.lowest, action.highest, step.values[i]))
            return words[i] + " isn't a number from " + std::to_string(action.lowest) + " to " +
                   std::to_string(action.highest);
    return "";
}

std::string readStep(std::vector<std::string> words, Step& step) {
    // Removes the next word and answers it, or an empty one if none is left. A missing word is
    // thus refused by the same checks as a wrong one.
    auto take = [&] {
        std::string word = words.empty() ? "" : words.front();
        if (!words.empty()) words.erase(words.begin());
        return word;
    };

    const u32 earliest = steps.empty() ? 0 : steps.back().retrace;
    if (!readNumber(take(), 0u, ~0u, step.retrace)) return "a line starts with a retrace number";
    // playScenario stops at the first step that isn't due, so a smaller number after a larger one
    // would be played too late. Equal numbers are allowed.
    if (step.retrace < earliest) return "retrace " + std::to_string(step.retrace) + " comes after a later one";

    const std::string target = take();
    const auto names = actionsOf(target);
    if (names.empty())
        return "no target \"" + target + "\"; there are pad, reset, disc, card, voice, sound, log, shot, run and end";
    // The port stands before the action's name, as in "120 pad 0 press A". The target is compared
    // first, so that other targets don't lose a word here.
    if (target == "pad" && !readNumber(take(), 0u, PadPorts - 1, step.port))
        return "pad needs a port from 0 to 3, or 4 for the keyboard";
    if (target == "card" && !readNumber(take(), 0u, CardSlots - 1, step.port)) return "card needs a slot, 0 or 1";

    const std::string name = names.front().empty() ? "" : take();
    const auto* action =
        std::ranges::find_if(Actions, [&](const Action& a) { return a.target == target && a.name == name; });
    if (action == std::end(Actions)) return target + " can't \"" + name + "\"; it can " + listOf(names);
    step.action = action;
    return readValues(std::move(words), step);
}

} // namespace

std::string readScenario(std::string_view text, std::string_view fileName) {
    steps.clear();
    nextStep = 0;
    std::istringstream lines{std::string(text)};
    std::string line;
    // The number also counts empty lines and comments, so that a message names the line an editor
    // shows.
    for (int number = 1; std::getline(lines, line); ++number) {
        // Everything from # on is a comment, so neither a file's name nor a console line can
        // contain that sign.
        std::istringstream content(line.substr(0, line.find('#')));
        std::vector<std::string> words{std::istream_iterator<std::string>(content), {}};
        if (words.empty()) continue;
        Step step;
        if (const std::string problem = readStep(std::move(words), step); !problem.empty()) {
            steps.clear();
            return std::string(fileName) + ":" + std::to_string(number) + ": " + problem + "\n";
        }
        steps.push_back(std::move(step));
    }
    return "";
}

std::string loadScenario(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::string text;
    for (std::string line; std::getline(file, line);) text += line + '\n';
    // Reaching the end shows that the whole file was read, even an empty one. If it couldn't be
    // opened or a read failed, the end isn't reached, and the steps read earlier remain.
    if (file.eof()) return readScenario(text, path.native());
    return "The scenario " + path.string() + " can't be read: " + std::strerror(errno) + "\n";
}

void playScenario() {
    // Catches up if retraces were missed: with steps at 10, 10 and 12, a call at retrace 11 plays
    // the first two and leaves the third.
    while (nextStep < steps.size() && steps[nextStep].retrace <= retraceCount()) {
        const Step& step = steps[nextStep++];
        step.action->play(step);
    }
    // Comes after the steps, so that a log step takes effect in the same call.
    if (isLogging) writeEvents();
}
