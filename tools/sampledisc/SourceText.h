/// Reads the sample's texts line by line and word by word. Each mistake is added to a list, with its file and line
/// ("levels/attic.scene:9: no picture CARD"). Reading then goes on, so one run of the builder shows all mistakes.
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

    /// A line with another text, whose mistakes are reported for this line.
    SourceLine Saying(const std::string& other) const { return {file, number, other, *mistakes}; }
    /// The same line for another thread, which has its own list of mistakes.
    SourceLine TellingTo(Mistakes& others) const { return {file, number, text, others}; }

    s32 GetIndent() const { return indent; } ///< spaces in front
    bool AtEnd() const { return next == words.size(); }
    /// Whether there are more words to read, and the line has no mistake so far.
    bool HasMore() const { return !AtEnd() && !failed; }
    const std::string& GetText() const { return text; } ///< the whole line
    std::string GetPlace() const { return file + ":" + std::to_string(number); }
    const std::vector<std::string>& GetWords() const { return words; }

    /// Reads the next word if it is this one.
    bool Take(const char* word);
    /// Reads the next word. If there is none, the mistake says that `what` is missing.
    std::string Word(const char* what);
    /// Reads the name of an archive: at most 8 characters, in upper case.
    std::string ShortName(const char* what);
    /// Reads the name of a file in that folder, and answers its path. If there is no such file, that is a mistake and
    /// the path is empty.
    std::filesystem::path File(const std::filesystem::path& folder);
    /// The same for a file that the line includes. It must not be one of `open`: the files that are being read, each of
    /// which includes the next.
    std::filesystem::path IncludedFile(const std::filesystem::path& folder,
                                       const std::vector<std::filesystem::path>& open);
    f32 Number(const char* what);
    /// A number within these bounds.
    f32 Number(const char* what, f32 low, f32 high);
    /// Reads a whole number, or one with flags such as 0x10000007.
    u32 Bits(const char* what);
    Vec3f Place();
    /// Reads places up to the end of the line.
    std::vector<Vec3f> Places();
    /// Reads the angles about X, Y and Z, in degrees.
    Quat Turn();
    /// Reads a colour: "#RRGGBB", or "#RRGGBBAA" for a translucent one. In the answer, 1 is the full value of a
    /// channel.
    Color Paint();
    /// Adds the rest of the line to a text that the game reads, behind a ';'.
    void AppendText(std::string& above);

    /// Calls `take` up to the end of the line. It reads the next words if it knows them, and answers whether it did;
    /// words that it doesn't know are a mistake.
    template <class Take>
    void ReadRest(Take take) {
        while (HasMore())
            if (!take()) CheckEnd();
    }

    /// Reports a mistake, unless the line has one already: others may only follow from the first.
    void Fail(const std::string& what);
    bool IsFailed() const { return failed; }
    /// Reports no mistakes of this line from now on, because they only follow from one that is reported elsewhere.
    void Silence() { failed = true; }
    /// Reports a mistake if there are words left.
    void CheckEnd();
    /// The next word is a mistake, since `Take` has found none that can stand here. When there is none, `what` is
    /// missing. `about`: what the word should have said something about, such as " of LAMP".
    void Refuse(const char* what, const std::string& about = "");
    /// ": is it color?" for the one of the words that `Take` has looked for here that is written most like the next.
    std::string SuggestNext() const;

private:
    std::string file;
    s32 number;
    std::string text;
    std::vector<std::string> words;
    size_t next = 0;
    std::vector<const char*> refused; ///< what `Take` has looked for in vain at this place
    s32 indent = 0;
    bool failed = false;
    Mistakes* mistakes;
};

/// The name of a file as mistakes show it: its path from the folder that contains `disc`, which is the folder of all
/// sources. Without such a folder, the file's name and that of its own folder.
std::string GetShownName(const std::filesystem::path& file);

/// The lines of a file, without comments ("//") or empty lines. A line that begins with a tab is a mistake, because
/// the indentation counts.
std::vector<SourceLine> ReadSource(const std::filesystem::path& file, Mistakes& mistakes);
/// All lines of a file, unchanged: for a text in which characters draw something.
std::vector<std::string> ReadLines(const std::filesystem::path& file, Mistakes& mistakes);
/// Whether the name begins with a dot, as those of the files that editors make beside an open text (".#attic.scene").
bool IsHidden(const std::filesystem::path& file);
/// The files of a folder with this extension (".scene"), sorted by name.
std::vector<std::filesystem::path> ListSources(const std::filesystem::path& folder, const char* extension);

std::string ToUpper(std::string text);

/// How many letters must be changed, added or removed to turn one word into the other, in upper or lower case. Two
/// neighbours that are swapped count as one.
size_t CountDifferences(const std::string& from, const std::string& to);
/// ": is it CARD?", with the name that is most like the word. Empty when no name is like it, or one is the same.
template <class Names>
std::string Suggest(const std::string& word, const Names& names) {
    std::string nearest;
    size_t fewest = word.size();
    for (const auto& each : names) {
        const std::string name = each;
        const size_t count = CountDifferences(word, name), most = Max(word.size(), name.size()) / 3;
        if (count < fewest && count <= most) fewest = count, nearest = name;
    }
    return nearest.empty() || nearest == word ? "" : ": is it " + nearest + "?";
}
