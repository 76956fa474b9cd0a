/*
 * Turns text files into lines of words, and words into names, paths, numbers and colours.
 * ReadLines loads a file and mends its encoding; ReadSource cuts the comments and makes a
 * SourceLine of what is left. The methods of SourceLine then take words from the front, moving
 * `next` along. After a mistake they still answer some value, and the line is marked as failed, so
 * that callers can go on without a second message for it.
 */
#include "SourceText.h"
#include <algorithm>
#include <bit>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <utility>

bool IsHidden(const std::filesystem::path& file) { return file.filename().string().starts_with('.'); }

std::vector<std::filesystem::path> ListSources(const std::filesystem::path& folder, const char* extension) {
    std::vector<std::filesystem::path> files;
    // With an error code, a folder that can't be opened gives an empty list instead of an
    // exception.
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.path().extension() == extension && !IsHidden(entry.path())) files.push_back(entry.path());
    // Without the extension, "attic" comes before "attic (copy)", so that a mistake is found in the copy.
    std::ranges::sort(files, {}, &std::filesystem::path::stem);
    return files;
}

std::string ToUpper(std::string text) {
    std::ranges::transform(text, text.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; });
    return text;
}

size_t CountDifferences(const std::string& from, const std::string& to) {
    const std::string a = ToUpper(from), b = ToUpper(to);
    std::vector<std::vector<size_t>> counts(a.size() + 1, std::vector<size_t>(b.size() + 1));
    for (size_t i = 0; i <= a.size(); ++i)
        for (size_t j = 0; j <= b.size(); ++j) {
            // The fewest changes that turn the first i letters of `a` into the first j of `b`.
            // Removing i and adding j is the answer when either is 0; other cells are replaced
            // below.
            size_t& count = counts[i][j] = i + j;
            if (i == 0 || j == 0) continue;
            count =
                std::min({counts[i - 1][j - 1] + (a[i - 1] != b[j - 1]), counts[i - 1][j] + 1, counts[i][j - 1] + 1});
            // Two swapped neighbours. Without this, CRAD would be 2 changes away from CARD, and
            // Suggest allows just 4 / 3 = 1 for words of four letters.
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                count = std::min(count, counts[i - 2][j - 2] + 1);
        }
    return counts.back().back();
}

SourceLine::SourceLine(const std::string& newFile, s32 newNumber, const std::string& newText, Mistakes& newMistakes)
    : file(newFile), number(newNumber), text(newText), mistakes(&newMistakes) {
    // A text without anything but spaces has no such position; its indent is its length.
    indent = s32(std::min(text.find_first_not_of(' '), text.size()));
    std::istringstream in(text);
    for (std::string word; in >> word;) words.push_back(word);
}

void SourceLine::Fail(const std::string& what) {
    if (!failed) mistakes->push_back(GetPlace() + ": " + what);
    failed = true;
}

bool SourceLine::Take(const char* word) {
    if (AtEnd()) return false;
    // Keeps the pointer for SuggestNext, so `word` must live as long as the line, as a literal
    // does. The list is about the current position, which is why it is cleared whenever a word is
    // read.
    if (words[next] != word) return refused.push_back(word), false;
    refused.clear();
    ++next;
    return true;
}

std::string SourceLine::Word(const char* what) {
    refused.clear();
    if (!AtEnd()) return words[next++];
    Fail(std::string("missing: ") + what);
    return "";
}

std::string SourceLine::ShortName(const char* what) {
    constexpr size_t Longest = 8;
    const std::string name = Word(what);
    if (name != ToUpper(name) || name.size() > Longest)
        Fail(std::string(what) + " must have at most 8 characters, in upper case");
    return name;
}

std::filesystem::path SourceLine::File(const std::filesystem::path& folder) {
    const std::filesystem::path path = folder / Word("a file");
    // If the word was missing, `path` is the folder itself, which isn't a regular file either. The
    // second Fail then adds nothing.
    if (std::filesystem::is_regular_file(path)) return path;
    Fail("no file " + GetShownName(path));
    return {};
}

std::filesystem::path SourceLine::IncludedFile(const std::filesystem::path& folder,
                                               const std::vector<std::filesystem::path>& open) {
    const std::filesystem::path path = File(folder);
    const auto isIt = [&](const std::filesystem::path& other) { return std::filesystem::equivalent(path, other); };
    // The order matters: File answers an empty path after a mistake, and `equivalent` throws for
    // files that don't exist. It compares the files themselves, so another spelling of the same
    // path is found, too.
    if (path.empty() || std::ranges::none_of(open, isIt)) return path;
    Fail("the files include each other");
    return {};
}

f32 SourceLine::Number(const char* what) {
    const std::string word = Word(what);
    char* end = nullptr;
    const f32 value = std::strtof(word.c_str(), &end);
    // `end` is where the number stopped, so "0.4m" is refused for its "m". An empty word leaves
    // nothing over and needs its own test. The last test refuses "inf" and "nan", which strtof
    // accepts.
    if (word.empty() || *end || !std::isfinite(value)) {
        Fail(std::string(what) + " must be a number, not " + word);
        return 0;
    }
    return value;
}

f32 SourceLine::Number(const char* what, f32 low, f32 high) {
    const f32 value = Number(what);
    if (value >= low && value <= high) return value;
    std::ostringstream range;
    range << what << " must be between " << low << " and " << high;
    Fail(range.str());
    // Even after a mistake, the caller gets a value within the bounds.
    return low;
}

u32 SourceLine::Bits(const char* what) {
    const std::string word = Word(what);
    char* end = nullptr;
    // Without "0x" the base is 10, so 010 means ten, not eight. Reading 64 bits shows that
    // 0x100000000 is too large, where 32 bits would cut it to 0.
    const u64 value = std::strtoull(word.c_str(), &end, word.starts_with("0x") ? 16 : 10);
    if (*end || value > 0xFFFFFFFF) Fail(std::string(what) + " must be a number such as 0x4, not " + word);
    return u32(value);
}

Vec3f SourceLine::Place() {
    // Meshes can only store coordinates below 32.
    constexpr f32 Farthest = 31;
    const f32 x = Number("x", -Farthest, Farthest), y = Number("y", -Farthest, Farthest);
    return {x, y, Number("z", -Farthest, Farthest)};
}

std::vector<Vec3f> SourceLine::Places() {
    // Stops at the first mistake. With "1 2 3 4", the second place has an x but no y, so "missing:
    // y" is reported. An empty list is no mistake here.
    std::vector<Vec3f> places;
    while (HasMore()) places.push_back(Place());
    return places;
}

Quat SourceLine::Turn() {
    const auto angle = [&] { return Number("an angle", -360, 360) * Degree; };
    const f32 x = angle(), y = angle();
    Quat turn;
    turn.SetEular({x, y, angle()});
    turn.Normalize();
    return turn;
}

Color SourceLine::Paint() {
    const std::string word = Word("a colour");
    const bool isOpaque = word.size() == 7;
    char* end = nullptr;
    u32 value = 0;
    // `end` stays null if the length or the '#' is wrong, so the next line catches both these and
    // digits that aren't hexadecimal.
    if ((isOpaque || word.size() == 9) && word[0] == '#') value = u32(std::strtoul(word.c_str() + 1, &end, 16));
    if (!end || *end) Fail("a colour must be written #RRGGBB, not " + word);
    // Adds full opacity as the lowest byte: #FF8000 becomes 0xFF8000FF.
    if (isOpaque) value = value << 8 | 0xFF;
    return Color::FromBytes(u8(value >> 24), u8(value >> 16), u8(value >> 8), u8(value));
}

void SourceLine::AppendText(std::string& above) {
    // Looks for a comma right between two digits: "0,4" is refused, "1, 2" isn't. The bounds leave
    // a neighbour on both sides, even in a very short text.
    for (size_t i = 1; i + 1 < text.size(); ++i)
        if (text[i] == ',' && std::isdigit(u8(text[i - 1])) && std::isdigit(u8(text[i + 1])))
            Fail("a number must be written with a point, such as 0.4");
    const char* between = above.empty() ? "" : ";";
    do {
        above += between + Word("the text");
        between = " ";
    } while (!AtEnd());
}

void SourceLine::CheckEnd() {
    if (!AtEnd()) Refuse("");
}

void SourceLine::Refuse(const char* what, const std::string& about) {
    // Must come before Word, which clears `refused` and moves on to the next word.
    const std::string meant = SuggestNext();
    Fail("what is \"" + Word(what) + "\"" + about + (meant.empty() ? "?" : meant));
}

std::string SourceLine::SuggestNext() const { return AtEnd() ? "" : Suggest(words[next], refused); }

std::string GetShownName(const std::filesystem::path& file) {
    // Goes up from the file until a folder contains "disc", or only the root is left. The file
    // itself needn't exist: File also asks for the names of missing ones.
    for (std::filesystem::path folder = file; folder.has_relative_path();) {
        folder = folder.parent_path();
        if (std::filesystem::is_directory(folder / "disc")) return file.lexically_relative(folder).generic_string();
    }
    return (file.parent_path().filename() / file.filename()).string();
}

/// Whether the line is valid UTF-8: the first byte of each character says how many more belong to it. Comments aren't
/// checked.
static bool IsUtf8(const std::string& line) {
    size_t left = 0;
    for (const char c : line.substr(0, line.find("//"))) {
        // 0 for ASCII, 1 for a byte that continues a character, 2 to 4 for the first byte of a
        // longer one. For the bytes C3 A9, `left` becomes 1, then 0.
        const size_t ones = size_t(std::countl_one(u8(c)));
        if (left > 0 ? ones != 1 : ones == 1 || ones > 4) return false;
        left = left > 0 ? left - 1 : Max(ones, size_t(1)) - 1;
    }
    return left == 0;
}

/// Converts text from older editors, which write one byte for each letter.
static std::string FromLatin1(const std::string& text) {
    // The top two bits go into the first byte and the other six into the second: E9 becomes C3 A9.
    std::string out;
    for (const char c : text)
        if (u8(c) < 0x80)
            out += c;
        else
            out += {char(0xC0 | u8(c) >> 6), char(0x80 | (u8(c) & 0x3F))};
    return out;
}

std::vector<std::string> ReadLines(const std::filesystem::path& file, Mistakes& mistakes) {
    std::ifstream in(file);
    if (!in) mistakes.push_back(file.string() + " can't be read");
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    if (!lines.empty() && lines[0].starts_with(ByteOrderMark)) {
        mistakes.push_back(GetShownName(file) + ":1: it begins with a byte order mark: save it without");
        lines[0].erase(0, ByteOrderMark.size());
    }
    // Text in UTF-16 has a zero byte in each ASCII character. Its lines can't be used, so none are
    // returned.
    if (!lines.empty() && lines[0].find('\0') != std::string::npos) {
        mistakes.push_back(GetShownName(file) + ":1: it isn't UTF-8 text: save it as UTF-8");
        return {};
    }
    // Report only the first line that isn't UTF-8. Convert all such lines, so that their other mistakes are found, too.
    if (const auto wrong = std::ranges::find_if_not(lines, IsUtf8); wrong != lines.end()) {
        mistakes.push_back(GetShownName(file) + ":" + std::to_string(wrong - lines.begin() + 1) +
                           ": it has letters that aren't UTF-8: save it as UTF-8");
        // Lines that are already UTF-8 must stay as they are: converting them would garble their
        // letters.
        std::ranges::transform(wrong, lines.end(), wrong,
                               [](const std::string& line) { return IsUtf8(line) ? line : FromLatin1(line); });
    }
    return lines;
}

std::vector<SourceLine> ReadSource(const std::filesystem::path& file, Mistakes& mistakes) {
    std::vector<SourceLine> lines;
    s32 number = 0;
    for (const std::string& text : ReadLines(file, mistakes)) {
        // The number also counts lines that are dropped below, so it matches the one in an editor.
        // A comment begins at the first "//", even within a word. The lines point to `mistakes`,
        // which must outlive them.
        lines.emplace_back(GetShownName(file), ++number, text.substr(0, text.find("//")), mistakes);
        if (lines.back().GetWords().empty())
            lines.pop_back();
        else if (text[text.find_first_not_of(' ')] == '\t')
            lines.back().Fail("it begins with a tab: use spaces");
    }
    return lines;
}
