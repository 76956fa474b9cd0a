#include "Declarations.h"
#include <algorithm>
#include <cstdlib>

namespace fs = std::filesystem;

/// `isComment`: between "/*" and "*/", which may stand lines apart.
static std::string CutComments(const std::string& text, bool& isComment) {
    std::string code;
    for (size_t i = 0; i < text.size(); ++i) {
        const std::string_view here = std::string_view(text).substr(i, 2);
        if (here == "/*" || here == "*/")
            isComment = here == "/*", ++i;
        else if (!isComment)
            code += text[i];
    }
    return code.substr(0, code.find("//"));
}

std::vector<SourceLine> ReadCommands(const fs::path& script, Mistakes& mistakes) {
    std::vector<SourceLine> commands;
    bool isComment = false;
    s32 number = 0;
    for (const std::string& text : ReadLines(script, mistakes)) {
        std::string command;
        bool quoted = false;
        const auto finish = [&, line = ++number] {
            commands.emplace_back(script.filename().string(), line, std::exchange(command, ""), mistakes);
            if (commands.back().GetWords().empty()) commands.pop_back();
        };
        for (const char c : CutComments(text, isComment)) {
            if (c == '"') quoted = !quoted;
            if (c != ';' || quoted)
                command += c;
            else
                finish();
        }
        finish();
    }
    return commands;
}

std::vector<fs::path> ListScripts(const fs::path& folder) {
    std::vector<fs::path> scripts;
    std::error_code error;
    for (const auto& entry : fs::recursive_directory_iterator(folder, error))
        if (entry.is_regular_file()) scripts.push_back(entry.path());
    std::ranges::sort(scripts);
    return scripts;
}

s32 GetLanguageOf(const fs::path& script) {
    const std::string name = ToUpper(script.filename().string());
    return name.starts_with("TT") && name.ends_with(".GC") ? std::atoi(name.c_str() + 2) : 0;
}

std::string GetTextScript(s32 language) {
    const std::string number = std::to_string(language);
    return "tt" + std::string(number.size() < 2, '0') + number + ".gc";
}

std::string JoinText(std::span<const std::string> words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
    std::erase(text, '"');
    return text;
}

static void Read(const std::vector<std::string>& words, Texts& texts, Declarations& declared) {
    const std::string command = ToUpper(words[0]);
    const auto word = [&](size_t n) { return n < words.size() ? ToUpper(words[n]) : ""; };
    if (command == "ADDLEVELMENU") declared.menuLabels.insert(std::atoi(word(1).c_str()));
    if (command == "ADDMPEGMENU") declared.menuLabels.insert(std::atoi(word(2).c_str()));
    if (command == "CLONECLASS" && words.size() > 2) {
        const auto earlier = declared.clones.find(word(2));
        declared.clones[word(1)] = earlier == declared.clones.end() ? words[2] : earlier->second;
    } else if (command == "ADDLEVEL") {
        if (declared.levels.empty()) declared.menu = word(1);
        declared.levels.insert(word(1));
    } else if (command == "ADDCHARACTER") {
        declared.characters.insert(word(1));
    } else if (command == "ADDRTC") {
        declared.cutscenes.emplace(word(1), word(2));
        if (word(3).starts_with("INGAMEACTIVPLAYER")) declared.playedAlong.emplace(word(1), word(2));
    } else if (command == "ADDMISSION") {
        declared.missions.emplace(word(1), word(2));
    } else if (command == "TRANSTEXT") {
        const s32 number = std::atoi(word(1).c_str());
        declared.texts.insert(number);
        texts[number] = JoinText(std::span(words).subspan(Min(words.size(), size_t(2))));
    } else if (command == "PUTPARAMETER") {
        declared.parameters[std::atoi(word(1).c_str())] = std::strtof(word(2).c_str(), nullptr);
    } else if (command == "ADDLANGDEFINE") {
        declared.languages[std::atoi(word(2).c_str())]; // perhaps it has no script yet
    } else if (command == "REMAPTEXTADD") {
        declared.buttons[word(1)] = word(2);
    } else if (command == "UNLOCKNEED" || command == "ADDLEVELMENU") {
        const auto kind = std::ranges::find(words, "MISSION", [](const std::string& each) { return ToUpper(each); });
        if (words.end() - kind > 2) declared.opened.emplace(ToUpper(kind[1]), ToUpper(kind[2]));
    }
}

Declarations ReadDeclarations(const fs::path& scripts) {
    Declarations declared;
    Mistakes leftToTheCheck;
    for (const fs::path& script : ListScripts(scripts))
        for (const SourceLine& command : ReadCommands(script, leftToTheCheck))
            Read(command.GetWords(), declared.languages[GetLanguageOf(script)], declared);
    declared.languages.erase(0);
    for (auto& [language, texts] : declared.languages)
        for (const auto& text : declared.languages.begin()->second)
            if (texts.insert(text).second) declared.borrowed[language].insert(text);
    return declared;
}
