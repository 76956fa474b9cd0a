/// The paths over a board of wires and buttons: for each board and stage up to three, the easiest first.
///
/// Each is a line of a node's text: board, stage, variant and one word, such as "0 2 1 F00_B01_F02". A path begins with
/// a wire (F), and then buttons (B) and wires take turns.
#pragma once

#include "NumberTypes.h"
#include "StaticArray_Z.h"

class UserDefine_Z;
class WordList_G;

class WirePaths_G {
public:
    static constexpr s32 NbBoards = 3, NbStages = 3, NbVariants = 3, MaxWires = 13, MaxButtons = 6;

    static void TellWords(WordList_G& words);

    /// The numbers of a path's wires and buttons: wires at even indices, buttons at odd ones.
    using Path = StaticArray_Z<u8, 16>;
    static constexpr bool IsButton(s32 step) { return step % 2 == 1; }

    /// Reads the table, whose lines have four words. Answers how many of them it has ignored: those with a board, stage
    /// or variant that doesn't exist, without a proper path, or with a button beyond `nbButtons`.
    s32 InitChemin(const UserDefine_Z* text, s32 nbButtons);
    /// Whether every stage has a path.
    bool IsComplete() const;
    /// The path of that variant or, if it is missing, of another variant of the same stage. Empty when the stage has
    /// none.
    const Path& Get(s32 board, s32 stage, s32 variant) const;

private:
    Path paths[NbBoards][NbStages][NbVariants];
};
