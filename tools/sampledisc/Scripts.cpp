/*
 * Checks the scripts of a game before they go onto the disc. The three Find functions each look
 * for one kind of unknown name and return their own list of mistakes. CheckScripts goes further:
 * Checker compares the words of each line with the disc and the declarations, Waiting looks for
 * missions that block each other, and Rehearsal runs the lines through KnownWords in the game's
 * order. Rehearsal empties the shared map of scripts, so it has to come last. A KnownWords object
 * must exist during these calls, because several checks ask the game's console or classes.
 */
#include "Scripts.h"
#include "KnownWords.h"
#include "Missions_G.h"
#include "TextRules.h"
#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

/// What a word of a command must name.
struct Reference {
    // The word for it in messages. For levels, CheckWord also recognizes the reference by this
    // pointer.
    const char* what;
    // Counts the characters of the word as written in the script, without what is added before and
    // after it.
    size_t maxLength;
    const char *before, *after; ///< added to the name, to get the full name of a file or a resource
    enum : u8 { File, MovieFile, Resource, Thing, NewArchive, Text, Spoken, Anything } kind;
    // The line may end before this word. If there is a word at this place, it is checked like any
    // other.
    bool optional = false;
    bool repeats = false; ///< whether all further words of the line are such names, too
};
constexpr size_t AnyLength = 64;
constexpr Reference Archive{"archive", AnyLength, "", ".DGC", Reference::File};
constexpr Reference Level{"level", 8, "WORLD/", ".DGC", Reference::File};
constexpr Reference Character{"character", 11, "DATAS/", ".DGC", Reference::File, true};
constexpr Reference NewCharacter{"character", 11, "DATAS/", ".DGC", Reference::NewArchive};
constexpr Reference Cutscene{"cutscene", 8, "RTC/", ".DGC", Reference::File};
constexpr Reference CutsceneIfAny{"cutscene", 8, "RTC/", ".DGC", Reference::File, true};
constexpr Reference Film{"cutscene", AnyLength, "DB:>", "_RTC.TRTC", Reference::Resource};
constexpr Reference LibraryArchive{"library", 8, "DATAS/", ".DGC", Reference::File};
constexpr Reference LevelMusic{"tune", AnyLength, "MUSIC/", ".VAI", Reference::File};
constexpr Reference LevelMusicIfAny{"tune", AnyLength, "MUSIC/", ".VAI", Reference::File, true};
constexpr Reference MenuMovie{"movie", 15, "VIDEOS/PAL/", ".BIK", Reference::MovieFile};
constexpr Reference AnyMovie{"movie", AnyLength, "VIDEOS/PAL/", ".BIK", Reference::MovieFile};
constexpr Reference Script{"script", AnyLength, "", "", Reference::File};
constexpr Reference Music{"tune", AnyLength, "", ".VAI", Reference::File};
constexpr Reference Bank{"bank", AnyLength, "", ".SGC", Reference::File};
constexpr Reference Movie{"movie", AnyLength, "", ".BIK", Reference::File};
constexpr Reference Font{"font", AnyLength, "DB:>", ".TFONT", Reference::Resource};
constexpr Reference Materials{"library", AnyLength, "DB:>", ".VESKABITMAP", Reference::Resource};
constexpr Reference Objects{"library", AnyLength, "DB:>", ".TGAMEOBJ", Reference::Resource};
constexpr Reference Node{"thing", AnyLength, "", "", Reference::Thing};
constexpr Reference Text{"text", AnyLength, "", "", Reference::Text};
constexpr Reference TextIfAny{"text", AnyLength, "", "", Reference::Text, true};
constexpr Reference Spoken{"spoken text", AnyLength, "", "", Reference::Spoken, true, true};
constexpr Reference Any{"word", AnyLength, "", "", Reference::Anything, true};

struct Rule {
    // Compared in capitals, so the spelling in the table doesn't have to match that in the
    // scripts.
    const char* command;
    std::vector<Reference> words;
    const char* opens = nullptr; ///< a file that the command may open, although the line doesn't name it
};
// The references apply to the words after the command, in order; Any skips one that isn't checked.
// So AddIngameDiaLoG passes over six words and takes all others as spoken texts. Words beyond a
// row's list aren't looked at, and a command without a row has no words checked by this table.
const Rule CommandRules[] = {
    {"OpenBF", {Archive}},
    {"BSource", {Script}},
    {"Source", {Script}},
    {"SetGame", {Level}},
    {"ActivateGame", {Level}},
    {"FitOnObject", {Node}},
    {"LoadFOnt", {Font}},
    {"LoadMaterialLib", {Materials}},
    {"LoadObjectLib", {Objects}},
    {"AddLevel", {Level, Any, Any, TextIfAny}},
    {"AddMaterialLib", {Level, LibraryArchive, Any, Any, TextIfAny}},
    {"UnlockTT", {Text}},
    {"AddIngameDiaLoG", {Any, Any, Any, Any, Any, Any, Spoken}},
    {"AddMUSIC", {Level, LevelMusic}},
    {"AddMpegMenu", {MenuMovie, TextIfAny}},
    {"AddLevelMenu", {TextIfAny, Level}},
    {"AddCharacter", {NewCharacter}},
    {"PlayLevel", {Level, Character}},
    {"PlayLevelMulti", {Level, Character, Character, Character, Character}},
    {"ChangeCurrentPerso", {Character}},
    {"AddLevelRTC", {Level, Cutscene, CutsceneIfAny}},
    {"AddLevelMPEG", {Level, AnyMovie}},
    {"AddLevelDemoMenu", {TextIfAny, Level}},
    {"UnlockRTC", {Cutscene}},
    {"DPlayRtc", {Cutscene}},
    {"StackPlayRtc", {Level, Cutscene}},
    {"PreLoadingRTC", {Cutscene, Level}},
    {"StartPreLoadedRTC", {Cutscene, Level}},
    {"ChoosePlayMovie", {AnyMovie}},
    {"AddTextInfos", {Any, Text}},
    {"AddInGameTextInfos", {Text}},
    {"LoadSysRtc", {Film}},
    {"AddRTC", {Level, Cutscene, Any, Any, LevelMusicIfAny}},
    {"PlayMUsic", {Music}},
    {"OpenSBF", {Bank}},
    {"PlayMOVie", {Movie}},
    {"PlayCautionMovie", {}, "VIDEOS/PAL/CAUTION_UK.BIK"},
    {"SetLanguageAuto", {}, "TRTEXT/TT01.GC"},
    {"LoadINPUT", {}, "INPUT/INPUT.GC"},
    {"ReadParameters", {}, "PARAM/PP000.TSC"},
};

/// Turns a path in a script into the name of a file on the disc.
std::string ToPath(const std::string& word) {
    // For example, "\Scripts\Menu.tsc" becomes "SCRIPTS/MENU.TSC", the form that the keys of the
    // script map have.
    std::string path = ToUpper(word);
    std::ranges::replace(path, '\\', '/');
    return path.starts_with("/") ? path.substr(1) : path;
}

/// Whether the quotation mark at `at` begins or ends a text. One inside a text is written \".
bool IsQuote(const std::string& text, size_t at) { return text[at] == '"' && (at == 0 || text[at - 1] != '\\'); }

size_t CountQuotes(const std::string& text) {
    size_t count = 0;
    for (size_t i = 0; i < text.size(); ++i) count += IsQuote(text, i);
    return count;
}

/// Counts words as the console does: a text in quotes is one word.
size_t CountWords(const SourceLine& line) {
    // The line's own words are split at spaces even within quotes. In TransText 12 "Good day", the
    // word "Good counts and opens the text, and day" doesn't count but closes it, which makes 3
    // words rather than 4.
    size_t count = 0;
    bool quoted = false;
    for (const std::string& word : line.GetWords()) {
        if (!quoted) ++count;
        for (size_t i = 0; i < word.size(); ++i)
            if (IsQuote(word, i)) quoted = !quoted;
    }
    return count;
}

// Checks one line at a time, without running it. Begin has to come before the first Check of each
// script, because CheckText uses the rules that it creates. The list of missions isn't cleared
// there: a second line for a mission is a mistake even in another script. The folder, font and
// disc are references and have to outlive the checker.
class Checker {
public:
    Checker(const std::filesystem::path& newFolder, const PaintedFont& newFont, DiscContents& newDisc)
        : folder(newFolder), font(newFont), disc(newDisc) {}

    /// Prepares for the next script: each has its own texts and language.
    void Begin(const std::filesystem::path& script) {
        texts.clear();
        textRules.emplace(font, disc, GetLanguageOf(script));
    }

    void Check(SourceLine& line) {
        constexpr size_t MaxWords = 16;
        if (CountWords(line) > MaxWords) return line.Fail("a command can have at most 16 words");
        line.Take("#define"); // the command follows this word
        const std::string command = ToUpper(line.Word("a command"));
        if (command == "TRANSTEXT") return CheckText(line);
        if (command == "ADDMISSION") return CheckMission(line);
        // Lines with AddMISSION have already returned, and CheckMission looks at their names
        // itself.
        CheckMissionNames(line);
        const auto rule =
            std::ranges::find_if(CommandRules, [&](const Rule& r) { return ToUpper(r.command) == command; });
        const std::vector<std::string>& words = line.GetWords();
        if (command == "ADDLEVELMENU") CheckPlayers(line);
        // With 0 as its fourth word, as in "AddLevel SHED SHED 0", the line names a level whose
        // archive may be absent, so none of its words are looked up.
        const bool isUnbuiltLevel = command == "ADDLEVEL" && words.size() > 3 && words[3] == "0";
        if (rule == std::end(CommandRules) || isUnbuiltLevel) return;
        if (rule->opens && !HasFile(rule->opens))
            line.Fail(std::string("it opens ") + rule->opens + ", which isn't there");
        // A required word is looked for even at the end of the line, so that its absence is
        // reported. An optional one is skipped there.
        for (const Reference& reference : rule->words) {
            if (!reference.optional || !line.AtEnd()) CheckWord(line, reference);
            while (reference.repeats && line.HasMore()) CheckWord(line, reference);
        }
        if (command == "ADDLEVEL" && words.size() > 2 && ToUpper(words[1]) != ToUpper(words[2]))
            line.Fail("its short code has to be " + ToUpper(words[1]) + ", like its archive");
    }

private:
    void CheckText(SourceLine& line) {
        const std::string number = line.Word("its number");
        if (number.find_first_not_of("0123456789") != number.npos)
            return line.Fail("the number of the text belongs here, not " + number);
        constexpr size_t MaxWords = 3; // command, number, text in quotes; the game ignores further words
        // Quotes inside the text, written with a backslash, don't count. That leaves two valid
        // cases: no quotes around a single word, or exactly one pair.
        const size_t nbQuotes = CountQuotes(line.GetText());
        if (CountWords(line) > MaxWords || nbQuotes > 2 || nbQuotes == 1)
            return line.Fail("put the text in quotation marks; write \\\" for one inside it");
        // The numbers are collected for one script at a time, so scripts in different languages
        // can use the same ones.
        if (!texts.insert(number).second) line.Fail("there is already a text " + number);
        textRules->Check(std::atoi(number.c_str()), line);
    }

    void CheckMission(SourceLine& line) {
        const std::string level = ToUpper(line.Word("a level")), name = ToUpper(line.Word("a mission"));
        if (!disc.HasFile(ArchiveOfLevel(level))) return FailWithoutLevel(line, level);
        const MISSION_TYPE type = GetMissionType(name, line);
        // Needs no message here, because GetMissionType gets the line and reports an unknown name
        // itself.
        if (type == MISSION_TYPE::NONE) return;
        if (type == MISSION_TYPE::CHECK)
            return line.Fail("every level has " + name + ", and this line changes nothing");
        // Stops at the second line for a mission, before the checks of its volume, so that the
        // same mistake isn't reported twice.
        if (!missions.emplace(level, name).second) return line.Fail("there is already a line for " + name);
        const auto volume = disc.missions.find({level, name});
        if (volume == disc.missions.end()) return line.Fail(level + " has no volume " + name);
        const OfLevel mission = {level, name};
        // Three things can make up for a missing way in: the value stored with the mission's
        // volume, a script line that opens the mission, or another mission or object that starts
        // it.
        if (!volume->second && !disc.declared.opened.contains(mission) && !disc.IsStartedByOthers(mission))
            line.Fail("nothing ever opens it: add \"UnlockNeed MISSION " + level + " " + name +
                      " ALWAYS\" to user.tsc");
        // The line may go on with the platforms that have the mission, and the number of the text with its name.
        for (const Reference& reference : {Any, TextIfAny})
            if (line.HasMore()) CheckWord(line, reference);
    }

    /// Checks that the missions in a command exist. Each one follows its level, as in "SHED MISSION_SWITCH1".
    void CheckMissionNames(SourceLine& line) const {
        const std::vector<std::string>& words = line.GetWords();
        // Begins with the third word, because the level stands before the mission and the first
        // word is the command. For "SHED MISSION_SWITCH1" after a command, i is 2 and the pair is
        // SHED with MISSION_SWITCH1. Names with MISSION_CHECK pass, as every level has them.
        for (size_t i = 2; i < words.size(); ++i) {
            const OfLevel mission = {ToUpper(words[i - 1]), ToUpper(words[i])};
            const bool isEverywhere = mission.second.starts_with("MISSION_CHECK");
            if (mission.second.starts_with("MISSION_") && !isEverywhere && !disc.declared.missions.contains(mission))
                line.Fail("no mission " + mission.first + " " + mission.second);
        }
    }

    /// Checks that the playable characters in an "AddLevelMenu" line exist, such as NIB and RIVAL in
    ///     AddLevelMenu 825 REGATTA NIB RIVAL MISSION REGATTA MISSION_MULTI_RACE1
    void CheckPlayers(SourceLine& line) const {
        const std::vector<std::string>& words = line.GetWords();
        const std::set<std::string>& players = disc.declared.characters;
        // The names start after the command, the text and the level. In the example above, i runs
        // over NIB (3) and RIVAL (4) and stops at MISSION (5).
        for (size_t i = 3; i < words.size() && ToUpper(words[i]) != "MISSION"; ++i)
            if (const std::string name = ToUpper(words[i]); !players.contains(name))
                line.Fail("no character " + name + Suggest(name, players));
    }

    // Expects capitals and forward slashes, as CheckWord prepares them. A name that isn't on the
    // disc may still be a script in the folder, whose relative path is put into the same form for
    // comparison.
    bool HasFile(const std::string& name) const {
        if (disc.HasFile(name.starts_with("/") ? name.substr(1) : name)) return true;
        return std::ranges::any_of(ListScripts(folder), [&](const std::filesystem::path& script) {
            return ToUpper(script.lexically_relative(folder).generic_string()) == name;
        });
    }

    void CheckWord(SourceLine& line, const Reference& reference) {
        std::string name = ToUpper(line.Word((std::string("the ") + reference.what).c_str()));
        // A word with % gets its value from the script's caller.
        if (reference.kind == Reference::Anything || name.find('%') != std::string::npos) return;
        if (reference.kind == Reference::Text || reference.kind == Reference::Spoken) {
            const s32 number = std::atoi(name.c_str());
            if (name.find_first_not_of("-0123456789") != name.npos)
                return line.Fail("the number of a text belongs here, not " + name);
            // Zero and negative numbers pass without a lookup; they stand for no text.
            if (number > 0 && reference.kind == Reference::Spoken) return disc.CheckSpoken(number, line);
            if (number > 0 && !disc.declared.texts.contains(number)) line.Fail("no text " + name);
            return;
        }
        if (name.size() > reference.maxLength)
            return line.Fail(name + " is too long: at most " + std::to_string(reference.maxLength) + " characters");
        // Folders in a resource's name are separated by > instead of a slash. So LoadObjectLib
        // with LIB\HERO looks for DB:>LIB>HERO.TGAMEOBJ, while the level SHED becomes the file
        // WORLD/SHED.DGC.
        std::ranges::replace(name, '\\', reference.kind == Reference::Resource ? '>' : '/');
        const std::string full = reference.before + name + reference.after;
        if (reference.kind == Reference::NewArchive) {
            // The command creates this archive rather than needing it, so there is nothing to look
            // up. Instead, the character's class has to be derived from Player_G. The archive is
            // added even after a mistake.
            if (!KnownWords::IsA(disc.declared.GetClass(name), "Player_G"))
                line.Fail(name + " can't be played without a line such as \"CloneClass " + name + " P_PELO\"");
            return disc.AddArchive(full);
        }
        // Movies of the kind MovieFile and things are looked up by their bare name; only files and
        // resources need the full one.
        const bool found = reference.kind == Reference::File        ? HasFile(full)
                           : reference.kind == Reference::MovieFile ? disc.GetMovies().contains(name)
                           : reference.kind == Reference::Resource  ? disc.HasResource(full)
                                                                    : disc.HasThing(name);
        if (found) return;
        // Compares pointers, not letters. The rules hold copies of Level, and these keep the same
        // pointer.
        if (reference.what == Level.what) return FailWithoutLevel(line, name);
        const bool isMovie = reference.kind == Reference::MovieFile;
        line.Fail(std::string("no ") + reference.what + " " + name + (isMovie ? Suggest(name, disc.GetMovies()) : ""));
    }

    void FailWithoutLevel(SourceLine& line, const std::string& level) const {
        // If a declared level has a similar name, the message suggests it; otherwise it explains
        // how a level comes to exist.
        const std::string meant = Suggest(level, disc.declared.levels);
        line.Fail("no level " + level +
                  (meant.empty() ? ": no .scene file in levels/ begins with \"level " + level + "\"" : meant));
    }

    const std::filesystem::path& folder;
    const PaintedFont& font;
    DiscContents& disc;
    std::optional<TextRules> textRules; ///< in the language of this script
    std::set<std::string> texts;        ///< numbers of the texts in this script
    std::set<OfLevel> missions;         ///< those that have an "AddMISSION" line
};

using Commands = std::vector<SourceLine>;

/// Runs the scripts in the game's order: user.tsc with the scripts that it runs, then all others. So it is also a
/// mistake to use a name before the line that declares it.
class Rehearsal {
public:
    explicit Rehearsal(std::map<std::string, Commands>& newScripts) : scripts(newScripts) {}

    // Run takes scripts out of the map, and more of them when one runs another, so the loop starts
    // again from the first that is left instead of using an iterator. Only then are the refused
    // lines tried again: one that works now was merely too early, and any other keeps its first
    // message.
    void RunAll() {
        Run("USER.TSC");
        while (!scripts.empty()) Run(std::string(scripts.begin()->first));
        for (Refused& refused : all)
            refused.line.Fail(KnownWords::Try(refused.text).empty()
                                  ? refused.said + ": the line that declares it must come before this one"
                                  : refused.said);
    }

private:
    struct Refused {
        // A copy, because the script's lines are gone when Run returns, and the mistake is
        // reported later.
        SourceLine line;
        std::string text, said;
    };

    void Run(const std::string& name) {
        // Taking the script out first means that it runs once at most. One that runs itself,
        // directly or through others, finds nothing the second time, so the recursion ends.
        auto script = scripts.extract(name);
        if (script.empty()) return;
        for (SourceLine& line : script.mapped()) {
            const std::vector<std::string>& words = line.GetWords();
            std::string text;
            for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
            if (text.find('%') != std::string::npos) continue; // a parameter such as %1 has no value here
            if (const std::string said = KnownWords::Try(text); !said.empty()) all.push_back({line, text, said});
            const std::string command = ToUpper(words[0]);
            // The other script runs at this point, before the next line, so names that it declares
            // are known from here on.
            if (words.size() > 1 && (command == "SOURCE" || command == "BSOURCE")) Run(ToPath(words[1]));
        }
    }

    std::map<std::string, Commands>& scripts; ///< those that haven't run, by their paths on the disc
    std::vector<Refused> all;
};

/// Finds missions that wait for themselves, perhaps through others, and so never open. A level that waits for one of
/// its own missions never opens, either, because the hero must be in the level to win it.
class Waiting {
public:
    Waiting(std::map<std::string, Commands>& scripts, const DiscContents& newDisc) : disc(newDisc) {
        for (auto& [name, commands] : scripts)
            for (SourceLine& line : commands) {
                // Two forms matter: "UnlockNeed LEVEL A MISSION B M" has 6 words, and "UnlockNeed
                // MISSION A N MISSION B M" has 7. In both, the last three words name the mission
                // to win first. Lines that end with ALWAYS are shorter and are left out, since
                // they wait for nothing.
                std::vector<std::string> words = line.GetWords();
                std::ranges::transform(words, words.begin(), ToUpper);
                const bool isLevel = words.size() == 6 && words[1] == "LEVEL";
                const bool isMission = words.size() == 7 && words[1] == "MISSION";
                if (words[0] != "UNLOCKNEED" || !(isLevel || isMission) || words[words.size() - 3] != "MISSION")
                    continue;
                const OfLevel asker = {words[2], isLevel ? "" : words[3]}, mission = {*(words.end() - 2), words.back()};
                // Keeps a pointer to the line for the message, so the scripts have to stay
                // unchanged until Check is done.
                needs[asker].push_back({mission, &line});
            }
    }

    void Check() {
        // Goes through a copy, because Follow looks up missions with [] and thereby adds empty
        // entries to the map.
        for (const auto& [asker, all] : std::map(needs))
            for (const Need& need : all) Follow(need.mission);
    }

private:
    struct Need {
        OfLevel mission;
        SourceLine* line;
    };

    void Follow(const OfLevel& mission) {
        // Each mission is followed once, which keeps the search short and lets it end despite
        // circles. FollowAll therefore has to look for a circle before it calls this again.
        if (!followed.insert(mission).second || disc.originMissions.contains(mission)) return;
        way.push_back(mission);
        const bool isAlwaysOpen = mission.second.starts_with("MISSION_CHECK") || disc.IsStartedByOthers(mission);
        // A mission waits for its own needs and also for those of its level, unless the level is
        // entered in another way. References to the lists stay valid during the recursion, because
        // a std::map doesn't move its elements when it grows.
        if (!isAlwaysOpen) FollowAll(mission.first + " " + mission.second, needs[mission]);
        if (!disc.declared.entered.contains(mission.first)) FollowAll(mission.first, needs[{mission.first, ""}]);
        way.pop_back();
    }

    void FollowAll(const std::string& asker, const std::vector<Need>& all) {
        for (const Need& need : all) {
            // If A waits for B and B for A, the search may begin with B: the way is B, then B, A.
            // Among the needs of A it finds B, which is already on the way, and reports the line
            // that makes A wait. A mission that was followed earlier but isn't on the way is no
            // circle.
            if (std::ranges::count(way, need.mission))
                need.line->Fail(asker + " waits for " + need.mission.first + " " + need.mission.second +
                                ", which waits for it: neither ever opens");
            Follow(need.mission);
        }
    }

    const DiscContents& disc;
    std::map<OfLevel, std::vector<Need>> needs; ///< what each mission waits for; a level has "" as its mission
    std::set<OfLevel> followed;
    std::vector<OfLevel> way; ///< from the first mission to the current one; each waits for the next
};

/// Reports a mistake if no script opens a level: the game would show nothing at all.
void CheckFirstLevel(std::map<std::string, Commands>& scripts, const std::string& menu) {
    // The prefix also covers PlayLevelMulti.
    const auto opens = [](const SourceLine& line) { return ToUpper(line.GetWords()[0]).starts_with("PLAYLEVEL"); };
    const auto hasOne = [&](const auto& script) { return std::ranges::any_of(script.second, opens); };
    const auto first = scripts.find("USER.TSC");
    // The last line of user.tsc gets the message, since the missing command belongs after it.
    // Without a menu level to suggest, or without that script, nothing is reported.
    if (!menu.empty() && first != scripts.end() && std::ranges::none_of(scripts, hasOne))
        first->second.back().Saying("").Fail("nothing opens a level: end this script with \"PlayLevel " + menu + "\"");
}

} // namespace

/// Calls `check` for each command in the scripts. If it finds mistakes, returns them, together with those from reading
/// the files. Otherwise returns nothing: `CheckScripts` reads the files again, and reports what is wrong there.
template <class Check>
static Mistakes CheckEach(const std::filesystem::path& folder, Check check) {
    // Lines from ReadCommands put their mistakes in here when the check fails them.
    Mistakes mistakes;
    bool isRight = true;
    for (const std::filesystem::path& script : ListScripts(folder))
        for (SourceLine& line : ReadCommands(script, mistakes)) {
            check(line);
            isRight &= !line.IsFailed();
        }
    return isRight ? Mistakes() : mistakes;
}

Mistakes FindUnknownCommands(const std::filesystem::path& folder) {
    return CheckEach(folder, [](SourceLine& line) {
        line.Take("#define");
        const std::string word = line.Word("a command");
        // A command that contains % is only known once a caller gives the value, so it can't be
        // looked up.
        if (word.find('%') == std::string::npos && !KnownWords::IsCommand(word))
            line.Fail("there is no command " + word + Suggest(word, KnownWords::GetCommands()));
    });
}

Mistakes FindUnknownClasses(const std::filesystem::path& folder, const Declarations& declared) {
    // Holds the program's own classes that other CloneClass lines use, as suggestions for a
    // misspelled one. A class may also be the name of another clone, so the check below accepts
    // those, but they aren't suggested.
    std::set<std::string> known;
    for (const auto& [name, cls] : declared.clones)
        if (KnownWords::IsClass(cls)) known.insert(cls);
    return CheckEach(folder, [&](SourceLine& line) {
        const std::vector<std::string>& words = line.GetWords();
        if (ToUpper(words[0]) == "CLONECLASS" && words.size() > 2 && !KnownWords::IsClass(words[2]) &&
            !declared.clones.contains(ToUpper(words[2])))
            line.Fail("there is no class " + words[2] + Suggest(words[2], known));
    });
}

Mistakes FindUnknownMissions(const std::filesystem::path& folder) {
    return CheckEach(folder, [](SourceLine& line) {
        const std::vector<std::string>& words = line.GetWords();
        if (ToUpper(words[0]) != "ADDMISSION" || words.size() < 2) return;
        // In "AddMISSION MISSION_SWITCH1", the mission stands where the level should be. Only if
        // that isn't so does the third word count as the mission.
        if (ToUpper(words[1]).starts_with("MISSION_"))
            line.Fail("the name of its level belongs before " + words[1]);
        else if (words.size() > 2)
            GetMissionType(ToUpper(words[2]), line);
    });
}

void CheckScripts(const std::filesystem::path& folder, const PaintedFont& font, DiscContents& disc,
                  Mistakes& mistakes) {
    CheckPhrases(font.letters, disc.declared, mistakes);
    Checker checker(folder, font, disc);
    // The lines stay here after Checker has seen them, because the later checks need all scripts
    // together. The keys are relative paths in capitals, so that a path from a Source command
    // finds its script.
    std::map<std::string, Commands> scripts;
    for (const std::filesystem::path& script : ListScripts(folder)) {
        Commands& commands = scripts[ToUpper(script.lexically_relative(folder).generic_string())];
        commands = ReadCommands(script, mistakes);
        checker.Begin(script);
        for (SourceLine& command : commands) checker.Check(command);
    }
    CheckFirstLevel(scripts, disc.declared.menu);
    // Has to run before Rehearsal, because it points into the lines of the map that Rehearsal
    // empties.
    Waiting(scripts, disc).Check();
    Rehearsal(scripts).RunAll();
}
