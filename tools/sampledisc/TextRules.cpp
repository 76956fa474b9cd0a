#include "TextRules.h"
#include "Language_Z.h"
#include "TextPieces_G.h"
#include "TextWindow.h"
#include <regex>

namespace {

/// The first character of a text that no letter of the font shows; empty when all are there.
std::string FindLackingLetter(const std::string& text, const Letters& letters) {
    static const std::regex Codes(R"(\^...|STR_\w+|\{\w*\}|%s|²|[~|*\\"])");
    const std::string shown = std::regex_replace(text, Codes, "");
    for (size_t at = 0; at < shown.size();) {
        const std::string letter = shown.substr(at, Fonts_Z::GetUTF8CharBytes(&shown[at]));
        if (!letters.contains(letter)) return letter;
        at += letter.size();
    }
    return "";
}

/// What every translation keeps, in whichever order: buttons, values and colours.
std::multiset<std::string> GetSigns(const std::string& text) {
    static const std::regex Signs(R"(\^...|STR_[A-Z]+|\{\w*\}|%s)");
    return {std::sregex_token_iterator(text.begin(), text.end(), Signs), std::sregex_token_iterator()};
}

FontWriter WithKeysForButtons(FontWriter font) {
    std::map<std::string, FontWriter::Character> characters;
    for (FontWriter::Character& character : font.characters) {
        const bool isKey = character.text.size() == 2 && character.text[0] == char(Fonts_Z::KeyIcons >> 8);
        if (isKey) character.text.erase(0, 1);
        if (isKey || !characters.contains(character.text)) characters[character.text] = character;
    }
    font.characters.clear();
    for (const auto& [text, character] : characters) font.characters.push_back(character);
    return font;
}

} // namespace

TextRules::TextRules(const PaintedFont& newFont, const DiscContents& newDisc)
    : letters(newFont.letters), disc(newDisc) {
    const ByteWriter record = WithKeysForButtons(newFont.record);
    DataReader_Z in(record.GetBytes().data(), record.GetSize());
    font.Load(in);
}

void TextRules::Check(s32 number, SourceLine& line) const {
    std::vector<std::string> words;
    while (!line.AtEnd()) words.push_back(line.Word("the text"));
    const std::string text = JoinText(words), name = "text " + std::to_string(number);
    if (const std::string letter = FindLackingLetter(text, letters); !letter.empty())
        line.Fail("the font has no " + letter);

    if (!disc.declared.languages.empty()) {
        const Texts& first = disc.declared.languages.begin()->second;
        const auto original = first.find(number);
        const auto kept = GetSigns(text), wanted = GetSigns(original == first.end() ? text : original->second);
        for (const std::string& sign : wanted)
            if (kept.count(sign) != wanted.count(sign))
                line.Fail(name + " needs " + sign + " as often as it stands in the first language");
    }

    const Place& place = GetPlace(number);
    for (const std::string_view page : PrecalcDecoupage(text))
        if (!Fits(page, place)) line.Fail(name + " has more lines than " + place.name + " has room for");
}

const TextRules::Place& TextRules::GetPlace(s32 number) const {
    static constexpr Place MenuLine{"a line of the main menu", 222, 32, 0.9f}, Subtitle{"a subtitle", 550, 50, 0.6f},
        Box{"the box", 426, 190, 0.8f};
    if (disc.declared.menuLabels.contains(number)) return MenuLine;
    return disc.spoken.contains(number) ? Subtitle : Box;
}

/// At the size that is meant for the place.
bool TextRules::Fits(std::string_view page, const Place& place) const {
    std::string text(page);
    for (const auto& [name, button] : disc.declared.buttons)
        text = std::regex_replace(text, std::regex(name), std::string(1, char(GetCharIdFromText(button.c_str()))));
    TEXTWINDOW window;
    window.text = text.c_str();
    window.rect = {0, 0, place.width, place.height};
    window.size = place.size;
    window.uniformLineHeight = true;
    TEXTWINDOWSIZE layout;
    LayOutText(window, font, layout);
    return layout.size == place.size;
}

void CheckLanguages(const Declarations& declared, Mistakes& mistakes) {
    for (const auto& [language, texts] : declared.languages)
        for (const s32 number : declared.texts)
            if (!texts.contains(number)) {
                char script[16];
                std::snprintf(script, sizeof script, "tt%02d.gc", language);
                mistakes.push_back(std::string(script) + ": there is no text " + std::to_string(number));
            }
}
