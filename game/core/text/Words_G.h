/// The words that the texts of a level may have. Code that reads such a text declares its words in a table, each with
/// the kind of value that follows it. The disc's builder uses the same tables and refuses unknown words.
///
///     constexpr Words_G LampWords({{"LIT"}, {"WATTS", Takes::Number}});
///
///     void Lamp_G::TellWords(WordList_G& words) { words.Add(LampWords); }
///     void Lamp_G::RegisterWithGame(const Game_ZHdl& newGame) {
///         lit = EXT_Getparameter(GetNode().Get(), LampWords["LIT"]).has_value();
///
/// In a class with many words, the table can also say what each word does: see Keywords_G.h.
#pragma once

#include "DynArray_Z.h"
#include <algorithm>
#include <string_view>

/// The value that follows a word. When it names something, the builder checks that this exists.
enum class Takes : u8 {
    Nothing, ///< no value is needed, but numbers may follow
    Number,
    WholeNumber, ///< may be left out
    Name,        ///< any name; the builder doesn't look for it
    Text,        ///< the number of a text
    Mission,     ///< a mission of this level, or of another: "#SHED#MISSION_RACE1"
    MissionOf,   ///< a level and its mission: "SHED MISSION_RACE1"
    Condition,   ///< as in an unlock rule: "MISSION SHED MISSION_RACE1"
    Level,
    Destination, ///< a level, and perhaps the character to play there
    Character,
    Cutscene,
    Movie,
    Node,
    Spline,
    WanderingSpline,
    HudPicture,
};

struct Word_G {
    const char* text;
    Takes takes = Takes::Nothing;

    constexpr bool NeedsValue() const { return takes != Takes::Nothing && takes != Takes::WholeNumber; }
};

/// A table of words that code looks up one by one.
template <size_t N>
struct Words_G {
    constexpr explicit Words_G(const Word_G (&words)[N]) { std::copy_n(words, N, rows); }

    /// Doesn't compile for a word that isn't in the table.
    consteval Word_G operator[](std::string_view text) const {
        const Word_G* row = rows;
        while (row->text != text) ++row;
        return *row;
    }
    constexpr const Word_G* begin() const { return rows; }
    constexpr const Word_G* end() const { return rows + N; }

    Word_G rows[N]{};
};

/// The words that a text may have. Each class that reads the text adds its own.
class WordList_G {
public:
    template <class Table>
    void Add(const Table& table) {
        for (const Word_G& word : table) words.Add(word);
    }
    const Word_G* begin() const { return words.begin(); }
    const Word_G* end() const { return words.end(); }

private:
    DynArray_Z<Word_G> words;
};

/// An agent class, and the words that the texts of its nodes may have in addition to those of its parent.
struct TextReader_G {
    const char* agentClass;
    void (*tellWords)(WordList_G& words);
};
