/*
 * Reads the scripts of the disc and collects what their commands declare, for the checks and the
 * builder to look up. ReadDeclarations goes through the listed scripts, ReadCommands cuts comments
 * and splits lines into commands, and Read sorts each command by its first word into the shared
 * Declarations. Order counts: the first ADDLEVEL names the menu, the second the level where a new
 * game begins, and a clone of a clone is traced back only if the earlier clone has been read
 * before. At the end, the texts of the languages are compared, so that each language has at least
 * those of the first.
 */
#include "Declarations.h"
#include "ConsoleInterp_Z.h"
#include "MissionDef_G.h"
#include "Missions_G.h"
#include <algorithm>
#include <cstdlib>
#include <utility>

namespace fs = std::filesystem;

/// What the game runs of a line. `depth`: how many comments between "/*" and "*/" are still open.
static std::string CutComments(std::string text, s32& depth) {
    FileInterp_Z::CutComments(text.data(), depth);
    return depth > 0 ? "" : text.c_str();
}

std::vector<SourceLine> ReadCommands(const fs::path& script, Mistakes& mistakes) {
    std::vector<SourceLine> commands;
    // `depth` is kept from line to line, as a comment may span several; `quoted` starts anew on
    // each line.
    s32 number = 0, depth = 0;
    for (const std::string& text : ReadLines(script, mistakes)) {
        std::string command;
        bool quoted = false;
        const auto finish = [&, line = ++number] {
            commands.emplace_back(GetShownName(script), line, std::exchange(command, ""), mistakes);
            if (commands.back().GetWords().empty()) commands.pop_back();
        };
        for (const char c : CutComments(text, depth)) {
            // `command` still ends with the character before `c` here, so a quotation mark after a
            // backslash doesn't open or close a quotation.
            if (c == '"' && !command.ends_with('\\')) quoted = !quoted;
            if (c != ';' || quoted)
                command += c;
            else
                finish();
        }
        finish();
    }
    return commands;
}

Mistakes FindOpenComments(const fs::path& scripts) {
    Mistakes mistakes, leftToTheCheck;
    for (const fs::path& script : ListScripts(scripts)) {
        s32 number = 0, start = 0, depth = 0;
        for (const std::string& text : ReadLines(script, leftToTheCheck)) {
            ++number;
            if (depth == 0) start = number;
            CutComments(text, depth);
        }
        if (depth > 0)
            SourceLine(GetShownName(script), start, "", mistakes)
                .Fail("this comment has no end, so no command after it runs: each /* needs its own */");
    }
    return mistakes;
}

std::vector<fs::path> ListScripts(const fs::path& folder) {
    std::vector<fs::path> scripts;
    std::error_code error;
    fs::recursive_directory_iterator entry(folder, error);
    // A folder that can't be read ends the list without a mistake. BuildDisc notices a missing
    // folder because user.tsc isn't in the list.
    for (; !error && entry != fs::end(entry); entry.increment(error)) {
        const std::string ending = ToUpper(entry->path().extension().string());
        if (IsHidden(entry->path()))
            entry.disable_recursion_pending();
        else if ((ending == ".TSC" || ending == ".GC") && entry->is_regular_file(error))
            scripts.push_back(entry->path());
    }
    // The file system may list files in any order. Sorting makes the order of declarations, and so
    // the menu and the first level, the same on every computer.
    std::ranges::sort(scripts);
    return scripts;
}

s32 GetLanguageOf(const fs::path& script) {
    const std::string name = ToUpper(script.filename().string());
    // For "tt04.gc", atoi reads "04" and stops at the dot. A name such as "ttx.gc" has no digits
    // there and gives 0, like other scripts.
    return name.starts_with("TT") && name.ends_with(".GC") ? std::atoi(name.c_str() + 2) : 0;
}

std::string Declarations::GetClass(const std::string& name) const {
    const auto clone = clones.find(ToUpper(name));
    // One lookup is enough even for a clone of a clone, as Read stores the class at the start of
    // the chain.
    return clone == clones.end() ? name : clone->second;
}

MISSION_TYPE GetMissionType(const std::string& name, SourceLine& line) {
    const auto typeOf = [](const std::string& each) { return MissionId_G::FromName(Name_Z(each.c_str())).type; };
    // Cuts the digits off the end, to tell a wrong number from a wrong name: if "MISSION_SWITCH99"
    // has no type but "MISSION_SWITCH1" has one, the mistake names the valid range.
    const std::string stem = name.substr(0, name.find_last_not_of("0123456789") + 1);
    const MISSION_TYPE type = typeOf(name);
    if (type != MISSION_TYPE::NONE) return type;
    if (typeOf(stem + "1") != MISSION_TYPE::NONE)
        line.Fail("there is no " + name + ": such missions are called " + stem + "1 to " + stem +
                  std::to_string(MaxMissionsOfType));
    else
        line.Fail("a mission must be named after its type and a number, such as MISSION_SWITCH1, not " + name);
    return type;
}

std::string GetTextScript(s32 language) {
    const std::string number = std::to_string(language);
    // Adds one zero to a number with a single digit: 4 gives "tt04.gc", 12 gives "tt12.gc".
    return "tt" + std::string(number.size() < 2, '0') + number + ".gc";
}

std::string JoinText(std::span<const std::string> words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
    std::erase(text, '"');
    return text;
}

/// Adds what a command declares. `texts` and `lines`: the texts of its script's language, and the lines that contain
/// them.
static void Read(const SourceLine& line, Texts& texts, Texts& lines, Declarations& declared) {
    const std::vector<std::string>& words = line.GetWords();
    // There is a first word, because ReadCommands drops commands without words. Other words may be
    // missing: `word` then answers "", which atoi turns into 0.
    const std::string command = ToUpper(words[0]);
    const auto word = [&](size_t n) { return n < words.size() ? ToUpper(words[n]) : ""; };
    // Stands outside the chain below, because ADDLEVELMENU has a second use there: it may also
    // open a mission.
    if (command == "ADDLEVELMENU") declared.menuLabels.insert(std::atoi(word(1).c_str()));
    if (command == "ADDMPEGMENU") declared.menuLabels.insert(std::atoi(word(2).c_str()));
    if (command == "CLONECLASS" && words.size() > 2) {
        // After "CloneClass A B", the line "CloneClass C A" finds A and stores B for C. The class
        // keeps its spelling from the script, while the keys are in upper case.
        const auto earlier = declared.clones.find(word(2));
        declared.clones[word(1)] = earlier == declared.clones.end() ? words[2] : earlier->second;
    } else if (command == "ADDLEVEL") {
        if (declared.levels.empty()) declared.menu = word(1);
        if (declared.levels.size() == 1) declared.entered.insert(word(1)); // a new game begins there
        declared.levels.insert(word(1));
    } else if (command == "ADDCHARACTER") {
        declared.characters.insert(word(1));
    } else if (command == "ADDRTC") {
        declared.cutscenes.emplace(word(1), word(2));
        if (word(3).starts_with("INGAMEACTIVPLAYER")) declared.playedAlong.emplace(word(1), word(2));
    } else if (command == "ADDLEVELRTC" || command == "STACKPLAYRTC") {
        declared.cutscenes.emplace("", word(2));
    } else if (command == "OPENBF" && word(1).starts_with("RTC\\")) {
        declared.cutscenes.emplace("", word(1).substr(4));
    } else if (command == "ADDMISSION") {
        declared.missions.emplace(word(1), word(2));
    } else if (command == "TRANSTEXT") {
        const s32 number = std::atoi(word(1).c_str());
        declared.texts.insert(number);
        // Min keeps the span within the words when the command has no text. If a number comes
        // twice in a language, emplace keeps the first text, and likewise its line.
        texts.emplace(number, JoinText(std::span(words).subspan(Min(words.size(), size_t(2)))));
        lines.emplace(number, line.GetText());
    } else if (command == "PUTPARAMETER") {
        declared.parameters[std::atoi(word(1).c_str())] = std::strtof(word(2).c_str(), nullptr);
    } else if (command == "ADDLANGDEFINE") {
        declared.languages[std::atoi(word(2).c_str())]; // adds the language, even if it has no script
    } else if (command == "REMAPTEXTADD" && !word(1).empty()) {
        declared.buttons[word(1)] = word(2);
    } else if (command == "WINCURRENTMISSION") {
        declared.won.insert(word(1));
    } else if (command.starts_with("PLAYLEVEL")) {
        declared.entered.insert(word(1));
    } else if (command == "UNLOCKNEED" || command == "ADDLEVELMENU" || command == "FORCEUNLOCK") {
        if (command == "UNLOCKNEED" && word(1) != "MISSION") return; // it opens a level, not a mission
        const auto kind = std::ranges::find(words, "MISSION", [](const std::string& each) { return ToUpper(each); });
        // The level and the mission must follow the word "MISSION". Without that word, `kind` is
        // the end, and this returns as well.
        if (words.end() - kind <= 2) return;
        declared.opened.emplace(ToUpper(kind[1]), ToUpper(kind[2]));
        if (command == "ADDLEVELMENU") declared.entered.insert(ToUpper(kind[1]));
    }
}

Declarations ReadDeclarations(const fs::path& scripts) {
    Declarations declared;
    Mistakes leftToTheCheck;
    std::map<s32, Texts> lines; // by language, as in `languages`
    for (const fs::path& script : ListScripts(scripts))
        for (const SourceLine& command : ReadCommands(script, leftToTheCheck)) {
            const s32 language = GetLanguageOf(script);
            Read(command, declared.languages[language], lines[language], declared);
        }
    // Language 0 stands for scripts that aren't named after a language. Their texts are set aside,
    // so that it isn't treated as a translation, but still count as present in the check below.
    const Texts ofScripts = std::exchange(declared.languages[0], {});
    declared.languages.erase(0);
    if (declared.languages.empty()) return declared;
    const auto& [first, all] = *declared.languages.begin();
    // If language 1 has the texts 5 and 6, and language 2 has 5 and 7, then 7 becomes unused and
    // leaves `declared.texts`, while 6 is added to language 2 and its line is noted as borrowed.
    // For the first language itself, nothing changes, as `all` is its own map.
    for (auto& [language, texts] : declared.languages) {
        for (const auto& [number, text] : texts) {
            if (all.contains(number) || ofScripts.contains(number)) continue;
            declared.unused[language][number] = text;
            declared.texts.erase(number);
        }
        for (const auto& [number, text] : all)
            if (texts.emplace(number, text).second) declared.borrowed[language][number] = lines[first][number];
    }
    return declared;
}
