/*
 * Checks the game's texts: whether the font has their letters, whether their colours, buttons and
 * values are known and agree with the first language, and whether they fit on the screen. The
 * constructor prepares a font with icons of keys; Check then tests a text as a whole before it
 * lays out its pages with that font. It reads the declarations and spoken texts of the disc, so
 * these must be complete by then. CheckPhrases does the letter test for the program's own phrases.
 */
#include "TextRules.h"
#include "Language_Z.h"
#include "Mission_Tutorial.h"
#include "Phrase.h"
#include "TextPieces_G.h"
#include "TextWindow.h"
#include <algorithm>
#include <ranges>
#include <regex>
#include <sstream>

namespace {

/// The characters of a text that the font doesn't have.
std::set<std::string> FindLackingLetters(const std::string& text, const Letters& letters) {
    // Takes out what isn't shown as written, such as colours and the names of buttons, so that the
    // font needn't have those characters.
    static const std::regex Codes(R"(\^...|STR_\w+|\{\w*\}|%s|²|[~|*\\"])");
    const std::string shown = std::regex_replace(text, Codes, "");
    std::set<std::string> lacking;
    for (size_t at = 0; at < shown.size();) {
        // Goes on by whole characters, not bytes, because the set of letters holds whole
        // characters.
        const std::string letter = shown.substr(at, Fonts_Z::GetUTF8CharBytes(&shown[at]));
        if (!letters.contains(letter)) lacking.insert(letter);
        at += letter.size();
    }
    return lacking;
}

/// The buttons, values and colours in a text. Every translation must have those of the first language, in any order.
std::multiset<std::string> GetSigns(const std::string& text) {
    // A multiset, because Check compares how often a sign occurs. The name of a button ends at the
    // first character that isn't a capital: in "STR_OKs", the sign is STR_OK.
    static const std::regex Signs(R"(\^...|STR_[A-Z]+|\{\w*\}|%s)");
    return {std::sregex_token_iterator(text.begin(), text.end(), Signs), std::sregex_token_iterator()};
}

const std::string KnownValue = std::string("{") + Mission_Tutorial::NbLeftVariable + "}";

/// Says what is wrong with the colours, buttons or values in a text; empty when nothing is.
std::string FindWrongSign(const std::string& text, const std::map<std::string, std::string>& buttons) {
    // Finds a '^' without three digits behind it. Up to three more characters are matched just to
    // show them in the message, fewer at the end of the text.
    static const std::regex NoColour(R"(\^(?!\d{3}).{0,3})"), Button(R"(STR_\w+)"), Value(R"(\{\w*\})");
    std::smatch found;
    if (std::regex_search(text, found, NoColour)) return "a colour must be written ^963, not " + found.str();
    for (std::sregex_token_iterator word(text.begin(), text.end(), Button), end; word != end; ++word) {
        // The word may go on after the name, so "STR_OKs" passes if there is a button STR_OK. If
        // no buttons are declared, none are checked.
        const auto begins = [&](const std::string& name) { return word->str().starts_with(name); };
        const auto names = std::views::keys(buttons);
        if (!buttons.empty() && std::ranges::none_of(names, begins))
            return "no button " + word->str() + Suggest(word->str(), names);
    }
    for (std::sregex_token_iterator value(text.begin(), text.end(), Value), end; value != end; ++value)
        if (ToUpper(value->str()) != ToUpper(KnownValue))
            return value->str() + " won't be filled in: the only value for texts is " + KnownValue;
    return "";
}

/// The font with icons of keys instead of icons of buttons. If a key has another name in this language, its icon shows
/// that name.
FontWriter WithKeysForButtons(FontWriter font, s32 language) {
    // An icon of a key has two bytes: the number of its set, then the character of the button it
    // stands for. Erasing the first byte below puts the key in the button's place.
    const auto isOfSet = [](const std::string& text, u32 set) {
        return text.size() == 2 && text[0] == char(set / Fonts_Z::KeyIcons);
    };
    std::map<std::string, FontWriter::Character> characters;
    for (FontWriter::Character& character : font.characters) {
        const bool isKey =
            isOfSet(character.text, Fonts_Z::KeyIcons) || isOfSet(character.text, Fonts_Z::GetKeyIcons(language));
        if (isKey) character.text.erase(0, 1);
        // A key replaces what is there, while another character only fills a free place, so keys
        // win in either order. Among keys the later one wins, so those of the language must follow
        // the common ones.
        if (isKey || !characters.contains(character.text)) characters[character.text] = character;
    }
    font.characters.clear();
    for (const auto& [text, character] : characters) font.characters.push_back(character);
    return font;
}

} // namespace

TextRules::TextRules(const PaintedFont& newFont, const DiscContents& newDisc, s32 language)
    : letters(newFont.letters), disc(newDisc) {
    // The font is written and loaded again, so that Fits measures with the icons of keys, not
    // those of buttons.
    const ByteWriter record = WithKeysForButtons(newFont.record, language);
    DataReader_Z in(record.GetBytes().data(), record.GetSize());
    font.Load(in);
}

void TextRules::Check(s32 number, SourceLine& line) const {
    std::vector<std::string> words;
    while (!line.AtEnd()) words.push_back(line.Word("the text"));
    const std::string text = JoinText(words), name = "text " + std::to_string(number);
    // A line keeps just its first mistake, so the order of the checks decides what is reported:
    // letters, then signs, then the room.
    for (const std::string& letter : FindLackingLetters(text, letters)) line.Fail("the font has no " + letter);
    if (const std::string wrong = FindWrongSign(text, disc.declared.buttons); !wrong.empty()) line.Fail(wrong);

    if (!disc.declared.languages.empty()) {
        const Texts& first = disc.declared.languages.begin()->second;
        const auto original = first.find(number);
        // A text that the first language lacks is compared with itself, so it passes. The loop
        // goes through `wanted`, so a sign that only the translation has isn't reported.
        const auto kept = GetSigns(text), wanted = GetSigns(original == first.end() ? text : original->second);
        for (const std::string& sign : wanted)
            if (kept.count(sign) != wanted.count(sign))
                line.Fail(name + " needs " + sign + " as often as " +
                          GetTextScript(disc.declared.languages.begin()->first) + " has it");
    }

    const Place& place = GetPlace(number);
    for (const std::string_view page : PrecalcDecoupage(text))
        if (!Fits(page, place)) {
            // A word that is too long by itself can't be helped by breaking lines, so it is named.
            // If there is none, the page as a whole has too many lines.
            const std::string word = FindLongWord(page, place);
            line.Fail(word.empty() ? name + " has more lines than " + place.name + " has room for"
                                   : word + " is too long for " + place.name);
        }
}

const TextRules::Place& TextRules::GetPlace(s32 number) const {
    static constexpr Place MenuLine{"a line of the menu", 300, 32, 0.9f}, Subtitle{"a subtitle", 550, 50, 0.6f},
        Box{"the box", 426, 190, 0.8f};
    // A label of the menu counts as one even if it is also spoken.
    if (disc.declared.menuLabels.contains(number)) return MenuLine;
    return disc.spoken.contains(number) ? Subtitle : Box;
}

std::string TextRules::FindLongWord(std::string_view page, const Place& place) const {
    std::string text(page);
    // A '~' separates words here, as a space does.
    std::ranges::replace(text, '~', ' ');
    std::istringstream words(text);
    for (std::string word; words >> word;)
        if (!Fits(word, place)) return word;
    return "";
}

/// Whether the text fits without being made smaller.
bool TextRules::Fits(std::string_view page, const Place& place) const {
    std::string text(page);
    // Puts one character, the icon, in place of the name, so that the width is that of the icon:
    // "Press STR_OK" is measured as 7 characters, not 12. Then `at` steps over the icon.
    for (const auto& [name, button] : disc.declared.buttons)
        for (size_t at = 0; (at = text.find(name, at)) != text.npos; ++at)
            text.replace(at, name.size(), 1, char(GetCharIdFromText(button.c_str())));
    TEXTWINDOW window;
    // The window points into `text`, which must not change until the layout is done.
    window.text = text.c_str();
    window.rect = {0, 0, place.width, place.height};
    window.size = place.size;
    window.uniformLineHeight = true;
    TEXTWINDOWSIZE layout;
    LayOutText(window, font, layout);
    // A layout with another size than the wanted one counts as not fitting.
    return layout.size == place.size;
}

void CheckPhrases(const Letters& letters, const Declarations& declared, Mistakes& mistakes) {
    std::set<std::string> lacking;
    // The set names a letter once, however many phrases and languages need it. Without declared
    // languages, nothing is checked.
    for (const auto& [language, texts] : declared.languages)
        for (s32 i = 0; i < s32(Phrase::Count); ++i)
            lacking.merge(FindLackingLetters(Say(Phrase(i), language), letters));
    if (lacking.empty()) return;
    std::string said = "the font lacks letters of the program's own phrases:";
    for (const std::string& letter : lacking) said += " " + letter;
    mistakes.push_back(said);
}
