/*
 * Turns the command line into the settings of a run, then fills what it leaves open from the
 * environment and the program's own place on the disk. A table ties each option to its help text
 * and to a small function that checks the value and stores it, so parsing and the help text draw
 * on the same entries. The parser walks through the arguments, looks each one up and stops at the
 * first mistake. Defaults come after that loop, since they depend on which settings are still
 * empty and partly build on each other.
 */
#include "host_settings.h"

#include <charconv>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <strings.h>

namespace {

namespace fs = std::filesystem;

struct Choice {
    std::string_view name;
    // An int, so that one table type serves several enums; choose casts it back to the enum of the
    // setting.
    int value;
};

constexpr Choice TvFormats[] = {
    {"pal", int(TvFormat::Pal)},
    {"ntsc", int(TvFormat::Ntsc)},
    {"mpal", int(TvFormat::Mpal)},
    {"eurgb60", int(TvFormat::Eurgb60)},
};
constexpr Choice Languages[] = {
    {"english", int(ConsoleLanguage::English)}, {"german", int(ConsoleLanguage::German)},
    {"french", int(ConsoleLanguage::French)},   {"spanish", int(ConsoleLanguage::Spanish)},
    {"italian", int(ConsoleLanguage::Italian)}, {"dutch", int(ConsoleLanguage::Dutch)},
};
/// The languages by the beginning of a locale such as "de_AT.UTF-8".
constexpr Choice LocaleLanguages[] = {
    {"en", int(ConsoleLanguage::English)}, {"de", int(ConsoleLanguage::German)},  {"fr", int(ConsoleLanguage::French)},
    {"es", int(ConsoleLanguage::Spanish)}, {"it", int(ConsoleLanguage::Italian)}, {"nl", int(ConsoleLanguage::Dutch)},
};
constexpr Choice SoundModes[] = {
    {"mono", int(SoundMode::Mono)},
    {"stereo", int(SoundMode::Stereo)},
    {"surround", int(SoundMode::Surround)},
};
constexpr Choice FontEncodings[] = {
    {"latin", int(FontEncoding::Latin)},
    {"shift-jis", int(FontEncoding::ShiftJis)},
};

// Compares without regard to case, but over the whole length: "PAL" fits "pal", "pa" doesn't.
// Comparing the sizes first also keeps strncasecmp inside both texts, which need not end in a
// zero. Without a match, the setting keeps its value.
template <class Enum, size_t N>
bool choose(const Choice (&choices)[N], std::string_view text, Enum& setting) {
    for (const Choice& choice : choices) {
        if (choice.name.size() != text.size() || strncasecmp(choice.name.data(), text.data(), text.size()) != 0)
            continue;
        setting = static_cast<Enum>(choice.value);
        return true;
    }
    return false;
}

// The whole text must be one decimal number. from_chars reports an error for empty text, a sign, a
// leading blank or a number too big for u32, and the check of `end` refuses leftovers such as
// "12abc". The setting changes only on success.
bool readNumber(std::string_view text, u32 lowest, u32 highest, u32& setting) {
    u32 number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < lowest || number > highest) return false;
    setting = number;
    return true;
}

bool readSize(std::string_view text, std::optional<WindowSize>& setting) {
    constexpr u32 Smallest = 64, Largest = 8192;
    // For "1280x720" this is 4, which gives "1280" and "720". Without an "x" it is the last
    // character: "1280" gives the width "128" and an empty height, which readNumber refuses. For
    // empty text, size() - 1 wraps round to the largest value, so the width is empty and refused
    // before the second substr runs.
    const size_t cross = std::min(text.find('x'), text.size() - 1);
    WindowSize& size = setting.emplace();
    return readNumber(text.substr(0, cross), Smallest, Largest, size.width) &&
           readNumber(text.substr(cross + 1), Smallest, Largest, size.height);
}

// Refuses only an empty name. Whether the path exists isn't checked here.
bool takePath(std::string_view text, fs::path& setting) {
    setting = text;
    return !text.empty();
}

/// In megabytes. The heap's block headers have no room for offsets beyond 2 GB.
constexpr u32 SmallestHeap = 16, LargestHeap = 2047;

struct Option {
    std::string_view name;
    std::string_view value; ///< the name of the option's value in the help text; empty: the option has no value
    std::string_view help;
    // Returns false to refuse the value. The lambdas in the table capture nothing, so they convert
    // to this plain pointer and the table can be constexpr.
    bool (*take)(std::string_view value, HostSettings& settings);
};

using Text = std::string_view;
using Settings = HostSettings;

// The help text keeps this order. An option without a value returns the result of its assignment,
// which is true and so counts as accepted. When an option is repeated, the last value wins, except
// for --line, which collects its commands.
constexpr Option Options[] = {
    {"--disc", "FOLDER", "plays this folder as the disc", [](Text t, Settings& s) { return takePath(t, s.disc); }},
    {"--headless", "", "no window and no sound, and the game runs as fast as it can",
     [](Text, Settings& s) { return s.headless = true; }},
    {"--size", "WIDTHxHEIGHT", "the window's size, drawn at full resolution even without a graphics card",
     [](Text t, Settings& s) { return readSize(t, s.windowSize); }},
    {"--smooth", "", "smooth edges, and floors that stay sharp in the distance, even without a graphics card",
     [](Text, Settings& s) { return s.smooth = true; }},
    {"--frames", "N", "ends after N frames", [](Text t, Settings& s) { return readNumber(t, 1, ~0u, s.frames); }},
    {"--picture", "FILE.png", "writes the last frame shown",
     [](Text t, Settings& s) { return takePath(t, s.picture); }},
    {"--scenario", "FILE", "plays back controller input, disc faults and resets from a file",
     [](Text t, Settings& s) { return takePath(t, s.scenario); }},
    {"--output", "FOLDER", "where a scenario's pictures and logs go",
     [](Text t, Settings& s) { return takePath(t, s.output); }},
    {"--user", "FOLDER", "where saves and settings go", [](Text t, Settings& s) { return takePath(t, s.userFolder); }},
    {"--card-a", "FOLDER", "the memory card in the first slot",
     [](Text t, Settings& s) { return takePath(t, s.cards[0]); }},
    {"--card-b", "FOLDER", "the memory card in the second slot",
     [](Text t, Settings& s) { return takePath(t, s.cards[1]); }},
    {"--tv", "FORMAT", "pal, ntsc, mpal or eurgb60 (default: eurgb60 in a window, else pal)",
     [](Text t, Settings& s) { return choose(TvFormats, t, s.tvFormat.emplace()); }},
    {"--language", "NAME", "english, german, french, spanish, italian or dutch (default: the system's)",
     [](Text t, Settings& s) { return s.isLanguageNamed = choose(Languages, t, s.language); }},
    {"--sound", "MODE", "mono, stereo, or surround for four or more loudspeakers (default: stereo)",
     [](Text t, Settings& s) { return choose(SoundModes, t, s.soundMode); }},
    {"--font", "ENCODING", "latin or shift-jis",
     [](Text t, Settings& s) { return choose(FontEncodings, t, s.fontEncoding); }},
    {"--line", "COMMAND", "runs a command once the game has started, such as \"PlayLevel SHED\"; \"Help\" lists them",
     [](Text t, Settings& s) {
         s.lines.emplace_back(t);
         return !t.empty();
     }},
    {"--heap", "MEGABYTES", "memory for the game, 16 to 2047",
     [](Text t, Settings& s) { return readNumber(t, SmallestHeap, LargestHeap, s.heapMegabytes); }},
};

std::string helpText() {
    constexpr size_t HelpColumn = 24;
    std::string text = "Options:\n";
    auto line = [&](std::string_view name, std::string_view value, std::string_view help) {
        std::string start = "  " + std::string(name) + " " + std::string(value);
        // Pads to the column where the help begins: "  --size WIDTHxHEIGHT" has 21 characters and
        // gets 3 blanks. A longer start would still get one blank.
        start.resize(std::max(start.size() + 1, HelpColumn), ' ');
        text += start + std::string(help) + "\n";
    };
    for (const Option& option : Options) line(option.name, option.value, option.help);
    line("--help", "", "shows this help");
    return text;
}

const Option* findOption(std::string_view name) {
    for (const Option& option : Options)
        if (option.name == name) return &option;
    return nullptr;
}

// Empty unless the variable holds an absolute path. A relative one would change its meaning with
// the working directory.
fs::path environmentFolder(const char* name) {
    const char* value = std::getenv(name);
    return value && value[0] == '/' ? fs::path(value) : fs::path();
}

// Must stay relative: with a leading slash, the / operator of fs::path would drop the folder in
// front of it.
constexpr const char* InsideData = "attic/user";

/// Empty when the environment names no folder.
fs::path defaultUserFolder() {
    if (fs::path data = environmentFolder("XDG_DATA_HOME"); !data.empty()) return data / InsideData;
    if (fs::path home = environmentFolder("HOME"); !home.empty()) return home / ".local/share" / InsideData;
    return {};
}

fs::path temporaryUserFolder() {
    // With an error code, temp_directory_path returns an empty path on failure instead of
    // throwing.
    std::error_code ignored;
    return fs::temp_directory_path(ignored) / InsideData;
}

/// Sets the console's language to the first one that the environment names and the console has. LANGUAGE may list
/// several, such as "nds:de:en", but in the locale "C" it has no effect.
void takeMachineLanguage(ConsoleLanguage& language) {
    const auto get = [](const char* name) {
        const char* value = std::getenv(name);
        return std::string(value ? value : "");
    };
    std::string locale;
    // The first variable that isn't empty decides, in the usual order of precedence for locales.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (locale.empty()) locale = get(name);
    if (locale.empty() || locale == "C" || locale == "POSIX") return;

    // The locale comes last, as the fallback. If LANGUAGE is unset, the list starts with an empty
    // wish, which matches no entry.
    const std::string wishes = get("LANGUAGE") + ":" + locale;
    for (std::string_view rest = wishes; !rest.empty();) {
        const std::string_view wish = rest.substr(0, rest.find(':'));
        // Removes the wish and its colon. The last wish has no colon, hence the limit.
        rest.remove_prefix(std::min(wish.size() + 1, rest.size()));
        // Cuts "de_AT.UTF-8" down to "de". With "nds:de:en", "nds" matches nothing, "de" sets
        // German, and "en" is not looked at.
        if (choose(LocaleLanguages, wish.substr(0, wish.find_first_of("_.@")), language)) return;
    }
}

/// The default folder of the disc. For an installed program, it is in "share". For a build, it is next to the program,
/// or next to the folder that contains the program.
fs::path defaultDisc() {
    std::error_code error;
    // For /usr/bin/game, `folder` is /usr/bin and `top` is /usr, so the first place to look is
    // /usr/share/attic/disc.
    const fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path(), top = folder.parent_path();
    for (const fs::path& disc : {top / "share/attic/disc", folder / "disc"})
        if (fs::exists(disc, error)) return disc;
    // Returned without a check, so the folder may not exist.
    return top / "disc";
}

} // namespace

HostSettings& hostSettings() {
    // Created at the first call, and the same object for every caller after that.
    static HostSettings settings;
    return settings;
}

CommandLineResult readCommandLine(int argc, const char* const* argv, HostSettings& settings) {
    auto refuse = [](const std::string& what) {
        return CommandLineResult{false, 1, what + "\n--help lists the options.\n"};
    };

    // Copied whole, with the program's name, before parsing moves through it.
    settings.arguments.assign(argv, argv + argc);
    for (int i = 1; i < argc; ++i) {
        const std::string name = argv[i];
        if (name == "--help") return {false, 0, helpText()};
        const Option* option = findOption(name);
        if (!option) return refuse("Unknown option: " + name);

        std::string_view value;
        if (!option->value.empty()) {
            if (i + 1 == argc) return refuse(name + " needs a value: " + name + " " + std::string(option->value));
            // The next argument is taken as the value whatever it looks like: "--disc --smooth"
            // names a folder "--smooth".
            value = argv[++i];
        }
        if (!option->take(value, settings))
            return refuse(name + " " + std::string(value) + " makes no sense; " + name + " " +
                          std::string(option->value) + ": " + std::string(option->help));
    }

    if (!settings.isLanguageNamed) takeMachineLanguage(settings.language);
    if (settings.disc.empty()) settings.disc = defaultDisc();
    if (settings.userFolder.empty()) settings.userFolder = defaultUserFolder();
    // Must be noted before the next line fills the folder, as afterwards nothing shows where it
    // came from.
    settings.isUserFolderTemporary = settings.userFolder.empty();
    if (settings.isUserFolderTemporary) settings.userFolder = temporaryUserFolder();
    // Needs the final user folder, so it comes last. The second slot gets no default and stays
    // empty unless --card-b names a folder.
    if (settings.cards[0].empty()) settings.cards[0] = settings.userFolder / "card-a";
    return {};
}
