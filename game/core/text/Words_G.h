/// The words that a level's texts may say. Who reads a text declares them beside his code, each with what stands behind
/// it, and reads by that table; the disc's builder asks for the same table, and refuses every other word.
///
///     constexpr Words_G LampWords({{"LIT"}, {"WATTS", Takes::Number}});
///
///     void Lamp_G::TellWords(WordList_G& words) { words.Add(LampWords); }
///     void Lamp_G::RegisterWithGame(const Game_ZHdl& newGame) {
///         lit = EXT_Getparameter(GetNode().Get(), LampWords["LIT"]).has_value();
///
/// A class with many words says in the table what each does: see Keywords_G.h.
#pragma once

#include "DynArray_Z.h"
#include <algorithm>
#include <string_view>

/// What has to stand behind a word. The builder knows the names that a level may give, and asks for one of them.
enum class Takes : u8 {
    Nothing, ///< but numbers may follow
    Number,
    WholeNumber, ///< or nothing
    Name,        ///< any
    Text,        ///< its number
    Mission,     ///< of this level, or "#SHED#MISSION_RACE1"
    MissionOf,   ///< "SHED MISSION_RACE1"
    Condition,   ///< as in an unlock rule: "MISSION SHED MISSION_RACE1"
    Level,
    Destination, ///< a level, and perhaps who goes there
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

/// Words that are asked for one by one.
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

/// What some text may say; whoever reads it adds his words.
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

/// A class of agents, and what the texts of its things may say besides what its parent's may.
struct TextReader_G {
    const char* agentClass;
    void (*tellWords)(WordList_G& words);
};
