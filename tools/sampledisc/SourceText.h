/// The sample's texts, read line by line and word by word. What is wrong in them is written down with its file and line
/// ("levels/attic.scene:9: no picture CARD") and reading goes on, so one run shows every mistake.
///
///     for (SourceLine& line : ReadSource(folder / "attic.scene", mistakes))
///         if (line.Take("box")) AddBox(line.Word("a name"), line);
#pragma once

#include "Math_Z.h"
#include <filesystem>
#include <string>
#include <vector>

using Mistakes = std::vector<std::string>;

/// Texts give angles in degrees; records hold radians.
inline constexpr f32 HalfTurn = Pi, FullTurn = 2 * HalfTurn, Degree = HalfTurn / 180;

class SourceLine {
public:
    SourceLine(const std::string& newFile, s32 newNumber, const std::string& newText, Mistakes& newMistakes);

    /// Another text that stands for this line: its mistakes are reported here.
    SourceLine Saying(const std::string& other) const { return {file, number, other, *mistakes}; }
    /// The same line for another thread, whose mistakes go to a list of their own.
    SourceLine TellingTo(Mistakes& others) const { return {file, number, text, others}; }

    s32 GetIndent() const { return indent; } ///< spaces in front
    bool AtEnd() const { return next == words.size(); }
    /// Words are left, and none was a mistake.
    bool HasMore() const { return !AtEnd() && !failed; }
    const std::string& GetText() const { return text; } ///< as it stands
    std::string GetPlace() const { return file + ":" + std::to_string(number); }
    const std::vector<std::string>& GetWords() const { return words; }

    /// Goes on behind the next word when it is this one.
    bool Take(const char* word);
    /// The next word. When there is none, that is a mistake which names what is missing.
    std::string Word(const char* what);
    /// The name of an archive.
    std::string ShortName(const char* what);
    /// A text in that folder, which must be there; else empty.
    std::filesystem::path File(const std::filesystem::path& folder);
    /// The same for "include". `open`: the files that are being read, each of which includes the next.
    std::filesystem::path IncludedFile(const std::filesystem::path& folder,
                                       const std::vector<std::filesystem::path>& open);
    f32 Number(const char* what);
    /// A number within these bounds.
    f32 Number(const char* what, f32 low, f32 high);
    /// A whole number, or a word of flags such as 0x10000007.
    u32 Bits(const char* what);
    Vec3f Place();
    /// All that is left of the line.
    std::vector<Vec3f> Places();
    /// Degrees about X, Y and Z.
    Quat Turn();
    /// "#RRGGBB", or "#RRGGBBAA" for one that covers only in part; 1 is the full channel value.
    Color Paint();
    /// The rest of the line becomes one more line of a text that the game reads.
    void AppendText(std::string& above);

    /// All that is left of the line is something that `take` reads, and answers true to.
    template <class Take>
    void ReadRest(Take take) {
        while (HasMore())
            if (!take()) CheckEnd();
    }

    /// The first mistake of a line is the one that counts.
    void Fail(const std::string& what);
    bool IsFailed() const { return failed; }
    /// Its mistakes follow from one that is told already.
    void Silence() { failed = true; }
    /// Whatever is left is a mistake.
    void CheckEnd();

private:
    std::string file;
    s32 number;
    std::string text;
    std::vector<std::string> words;
    size_t next = 0;
    s32 indent = 0;
    bool failed = false;
    Mistakes* mistakes;
};

/// As mistakes name a file: from the folder that holds the sources, among them `disc`; else with its own folder.
std::string GetShownName(const std::filesystem::path& file);

/// The lines that say something; "//" begins a comment. How far in they stand counts, so they don't begin with tabs.
std::vector<SourceLine> ReadSource(const std::filesystem::path& file, Mistakes& mistakes);
/// The same lines as they stand, for a text that is drawn with characters.
std::vector<std::string> ReadLines(const std::filesystem::path& file, Mistakes& mistakes);
/// What editors leave beside an open text, such as ".#attic.scene".
bool IsHidden(const std::filesystem::path& file);
/// The files of a folder that end so (".scene"), in the order of their names.
std::vector<std::filesystem::path> ListSources(const std::filesystem::path& folder, const char* extension);

std::string ToUpper(std::string text);

/// How many letters have to change for the one word to become the other, in whichever case. Two neighbours that have
/// changed places count as one.
size_t CountDifferences(const std::string& from, const std::string& to);
/// ": is it CARD?" for the one of them that is written most like the word; empty when none is, or the word is right.
template <class Names>
std::string Suggest(const std::string& word, const Names& names) {
    std::string nearest;
    size_t fewest = word.size() / 3 + 1;
    for (const std::string& name : names)
        if (const size_t count = CountDifferences(word, name); count < fewest) fewest = count, nearest = name;
    return nearest.empty() || nearest == word ? "" : ": is it " + nearest + "?";
}
