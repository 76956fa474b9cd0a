#include "Scripts.h"
#include <algorithm>

namespace {

/// What a word of a command names.
struct Reference {
    const char* what;
    size_t maxLength;
    const char *before, *after; ///< around the name: a file of the disc, or a resource
    enum : u8 { File, Resource, Thing, NewArchive } kind;
    bool optional = false;
};
constexpr size_t AnyLength = 64;
constexpr Reference Archive{"archive", AnyLength, "", ".DGC", Reference::File};
constexpr Reference Level{"level", 8, "WORLD/", ".DGC", Reference::File};
constexpr Reference Character{"character", 11, "DATAS/", ".DGC", Reference::File, true};
constexpr Reference NewCharacter{"character", 11, "DATAS/", ".DGC", Reference::NewArchive};
constexpr Reference Cutscene{"cutscene", 8, "RTC/", ".DGC", Reference::File};
constexpr Reference Film{"cutscene", AnyLength, "DB:>", "_RTC.TRTC", Reference::Resource};
constexpr Reference LibraryArchive{"library", 8, "DATAS/", ".DGC", Reference::File};
constexpr Reference LevelMusic{"tune", AnyLength, "MUSIC/", ".VAI", Reference::File};
constexpr Reference MenuMovie{"movie", 15, "VIDEOS/PAL/", ".BIK", Reference::File};
constexpr Reference Script{"script", AnyLength, "", "", Reference::File};
constexpr Reference Music{"tune", AnyLength, "", ".VAI", Reference::File};
constexpr Reference Bank{"bank", AnyLength, "", ".SGC", Reference::File};
constexpr Reference Movie{"movie", AnyLength, "", ".BIK", Reference::File};
constexpr Reference Font{"font", AnyLength, "DB:>", ".TFONT", Reference::Resource};
constexpr Reference Materials{"library", AnyLength, "DB:>", ".VESKABITMAP", Reference::Resource};
constexpr Reference Objects{"library", AnyLength, "DB:>", ".TGAMEOBJ", Reference::Resource};
constexpr Reference Node{"thing", AnyLength, "", "", Reference::Thing};

struct Rule {
    const char* command;
    std::vector<Reference> words;
    const char* opens = nullptr; ///< a file whose name the command knows
};
const Rule Rules[] = {
    {"OpenBF", {Archive}},
    {"BSource", {Script}},
    {"Source", {Script}},
    {"SetGame", {Level}},
    {"ActivateGame", {Level}},
    {"FitOnObject", {Node}},
    {"LoadFOnt", {Font}},
    {"LoadMaterialLib", {Materials}},
    {"LoadObjectLib", {Objects}},
    {"AddLevel", {Level}},
    {"AddMaterialLib", {Level, LibraryArchive}},
    {"AddMUSIC", {Level, LevelMusic}},
    {"AddMpegMenu", {MenuMovie}},
    {"AddCharacter", {NewCharacter}},
    {"PlayLevel", {Level, Character}},
    {"AddMISSION", {Level, Node}},
    {"LoadSysRtc", {Film}},
    {"AddRTC", {Level, Cutscene}},
    {"PlayMUsic", {Music}},
    {"OpenSBF", {Bank}},
    {"PlayMOVie", {Movie}},
    {"PlayCautionMovie", {}, "VIDEOS/PAL/CAUTION_UK.BIK"},
    {"SetLanguageAuto", {}, "TRTEXT/TT01.GC"},
    {"LoadINPUT", {}, "INPUT/INPUT.GC"},
    {"ReadParameters", {}, "PARAM/PP000.TSC"},
};

/// Words as the console counts them: a text in quotes is one.
size_t CountWords(const SourceLine& line) {
    size_t count = 0;
    bool quoted = false;
    for (const std::string& word : line.GetWords()) {
        if (!quoted) ++count;
        if (std::ranges::count(word, '"') % 2) quoted = !quoted;
    }
    return count;
}

class Checker {
public:
    Checker(const std::filesystem::path& newFolder, DiscContents& newDisc) : folder(newFolder), disc(newDisc) {}

    void Check(SourceLine& line) {
        constexpr size_t MaxWords = 16;
        if (CountWords(line) > MaxWords) return line.Fail("a command has at most 16 words");
        const std::string command = ToUpper(line.Word("a command"));
        const auto rule = std::ranges::find_if(Rules, [&](const Rule& r) { return ToUpper(r.command) == command; });
        const std::vector<std::string>& words = line.GetWords();
        const bool isUnbuiltLevel = command == "ADDLEVEL" && words.size() > 3 && words[3] == "0";
        if (rule == std::end(Rules) || isUnbuiltLevel) return;
        if (rule->opens && !HasFile(rule->opens))
            line.Fail(std::string("it opens ") + rule->opens + ", which is not there");
        for (size_t i = 0; i < rule->words.size(); ++i)
            if (!rule->words[i].optional || i + 1 < words.size()) CheckWord(line, rule->words[i]);
    }

private:
    bool HasFile(const std::string& name) const {
        if (disc.HasFile(name.starts_with("/") ? name.substr(1) : name)) return true;
        std::error_code error;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, error))
            if (ToUpper(entry.path().lexically_relative(folder).generic_string()) == name) return true;
        return false;
    }

    void CheckWord(SourceLine& line, const Reference& reference) {
        std::string name = ToUpper(line.Word(reference.what));
        if (name.find('%') != std::string::npos) return; // the script's caller names it
        if (name.size() > reference.maxLength)
            return line.Fail(name + " is too long for a " + reference.what + ": at most " +
                             std::to_string(reference.maxLength) + " characters");
        std::ranges::replace(name, '\\', reference.kind == Reference::Resource ? '>' : '/');
        const std::string full = reference.before + name + reference.after;
        if (reference.kind == Reference::NewArchive) return disc.AddArchive(full);
        const bool found = reference.kind == Reference::File       ? HasFile(full)
                           : reference.kind == Reference::Resource ? disc.HasResource(full)
                                                                   : disc.HasThing(name);
        if (!found) line.Fail(std::string("no ") + reference.what + " " + name);
    }

    const std::filesystem::path& folder;
    DiscContents& disc;
};

} // namespace

Clones ReadClones(const std::filesystem::path& folder) {
    Clones clones;
    Mistakes leftToTheCheck;
    for (const SourceLine& line : ReadSource(folder / "user.tsc", leftToTheCheck)) {
        const std::vector<std::string>& words = line.GetWords();
        if (words.size() < 3 || ToUpper(words[0]) != "CLONECLASS") continue;
        const auto earlier = clones.find(ToUpper(words[2]));
        clones[ToUpper(words[1])] = earlier == clones.end() ? words[2] : earlier->second;
    }
    return clones;
}

void CheckScripts(const std::filesystem::path& folder, DiscContents& disc, Mistakes& mistakes) {
    std::vector<std::filesystem::path> scripts;
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, error))
        if (entry.is_regular_file()) scripts.push_back(entry.path());
    std::ranges::sort(scripts);
    Checker checker(folder, disc);
    for (const std::filesystem::path& script : scripts)
        for (SourceLine& line : ReadSource(script, mistakes)) checker.Check(line);
}
