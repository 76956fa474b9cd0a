/// Reads the sample's texts line by line and word by word. Each mistake is added to a list, with its file and line
/// ("levels/attic.scene:9: no picture CARD"). Reading then goes on, so one run of the builder can show many mistakes.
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

    /// Reads the next word if it is `word`. False if it isn't.
    bool Take(const char* word);
    /// Reads the next word. If there is none, reports that `what` is missing.
    std::string Word(const char* what);
    /// Reads the name of an archive: at most 8 characters, in upper case.
    std::string ShortName(const char* what);
    /// Reads the name of a file in that folder, and answers its path. If there is no such file, that is a mistake and
    /// the path is empty.
    std::filesystem::path File(const std::filesystem::path& folder);
    /// Reads the name of a file that the line includes, and answers its path. The file must not be one of `open`: the
    /// files that are being read, each of which includes the next.
    std::filesystem::path IncludedFile(const std::filesystem::path& folder,
                                       const std::vector<std::filesystem::path>& open);
    f32 Number(const char* what);
    /// Reads a number, which must be within these bounds.
    f32 Number(const char* what, f32 low, f32 high);
    /// Reads a whole number. Flags can be written as in 0x10000007.
    u32 Bits(const char* what);
    Vec3f Place();
    /// Reads positions up to the end of the line.
    std::vector<Vec3f> Places();
    /// Reads the angles around X, Y and Z, in degrees.
    Quat Turn();
    /// Reads a colour: "#RRGGBB", or "#RRGGBBAA" for a translucent one. Each channel of the answer is between 0 and 1.
    Color Paint();
    /// Appends the rest of the line to a text for the game, separated by a ';'.
    void AppendText(std::string& above);

    /// Calls `take` until the line ends or has a mistake. `take` reads the next words if it knows them, and answers
    /// whether it did. Unknown words are a mistake.
    template <class Take>
    void ReadRest(Take take) {
        while (HasMore())
            if (!take()) CheckEnd();
    }

    /// Reports a mistake, unless the line already has one, which may have caused this one.
    void Fail(const std::string& what);
    bool IsFailed() const { return failed; }
    /// Reports no more mistakes in this line, because they are caused by one that is reported elsewhere.
    void Silence() { failed = true; }
    /// Reports a mistake if there are words left.
    void CheckEnd();
    /// Reports that the next word is unknown, and suggests a similar one that `Take` has looked for here. If the line
    /// has ended, reports that `what` is missing. `about`: what the word should have described, such as " of LAMP".
    void Refuse(const char* what, const std::string& about = "");
    /// ": did you mean color?", with the word that is most similar to the next one, among those that `Take` has looked
    /// for here. Empty when none is similar.
    std::string SuggestNext() const;

private:
    std::string file;
    s32 number;
    std::string text;
    std::vector<std::string> words;
    size_t next = 0;
    std::vector<const char*> refused; ///< the words that `Take` has looked for here, but not found
    s32 indent = 0;
    bool failed = false;
    Mistakes* mistakes;
};

/// The name of a file for messages: its path in the sample's folder (the one that contains `disc`), such as
/// "levels/attic.scene". For a file elsewhere, only its own name and that of its folder.
std::string GetShownName(const std::filesystem::path& file);

/// The lines of a file, without comments ("//") or empty lines. A line that begins with a tab is a mistake, because
/// the indentation counts.
std::vector<SourceLine> ReadSource(const std::filesystem::path& file, Mistakes& mistakes);
/// All lines of a file, including comments and empty lines. Reports a mistake if the file can't be read or isn't UTF-8.
std::vector<std::string> ReadLines(const std::filesystem::path& file, Mistakes& mistakes);
/// Whether the name begins with a dot, like those of the files that editors create next to an open one
/// (".#attic.scene").
bool IsHidden(const std::filesystem::path& file);
/// The files of a folder with this extension (".scene"), sorted by their names without it.
std::vector<std::filesystem::path> ListSources(const std::filesystem::path& folder, const char* extension);

std::string ToUpper(std::string text);

/// How many letters must be changed, added or removed to turn one word into the other, ignoring case. Swapping two
/// neighbours counts as one change.
size_t CountDifferences(const std::string& from, const std::string& to);
/// ": did you mean CARD?", with the name that is most similar to the word. Empty when no name is similar, or when the
/// word is itself one of the names.
template <class Names>
std::string Suggest(const std::string& word, const Names& names) {
    std::string nearest;
    size_t fewest = word.size();
    for (const auto& each : names) {
        const std::string name = each;
        const size_t count = CountDifferences(word, name), most = Max(word.size(), name.size()) / 3;
        if (count < fewest && count <= most) fewest = count, nearest = name;
    }
    return nearest.empty() || nearest == word ? "" : ": did you mean " + nearest + "?";
}
