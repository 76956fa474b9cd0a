/*
 * Turns the lines of a node's text into a table of paths by board, stage and variant. InitChemin
 * fills it, with ReadPath checking each word; Get then finds a path, falling back on other
 * variants, and IsComplete relies on that.
 */
#include "WirePaths_G.h"
#include "EditorText_G.h"
#include "Numbers_Z.h"
#include <string_view>

namespace {

/// A line begins with the number of its board.
constexpr Words_G BoardWords({{"0"}, {"1"}, {"2"}});
static_assert(std::size(BoardWords.rows) == WirePaths_G::NbBoards);

using Path = WirePaths_G::Path;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

/// Reads a path such as "F00_B01_F02". A step is a letter, two digits and any separator; what is between steps is
/// ignored. Empty when the word isn't a path.
Path ReadPath(std::string_view word, s32 nbButtons) {
    Path path;
    // Skips four characters per step: in "F00_B01_F02" the steps are found at 0, 4 and 8.
    for (size_t at = word.find_first_of("FB"); at != word.npos; at = word.find_first_of("FB", at + 4)) {
        const bool isButton = WirePaths_G::IsButton(path.GetSize());
        const std::string_view step = word.substr(at, 3);
        if (step.size() < 3 || step[0] != (isButton ? 'B' : 'F') || !IsDigit(step[1]) || !IsDigit(step[2])) return {};
        const s32 number = 10 * (step[1] - '0') + (step[2] - '0');
        // A 17th step finds the path full, and the whole word is refused rather than cut short.
        if (number >= (isButton ? nbButtons : WirePaths_G::MaxWires) || path.IsFull()) return {};
        path.Add(u8(number));
    }
    // At least a wire and a button, since the game starts with the press at step 1.
    return path.GetSize() >= 2 ? path : Path();
}

bool IsBelow(s32 index, s32 count) { return index >= 0 && index < count; }

} // namespace

void WirePaths_G::TellWords(WordList_G& words) { words.Add(BoardWords); }

s32 WirePaths_G::InitChemin(const UserDefine_Z* text, s32 nbButtons) {
    *this = {};
    s32 leftOut = 0;
    for (const EditorLine& line : EditorLines(text)) {
        // Shorter lines are skipped without being counted.
        if (!line.Has(3)) continue;
        const s32 board = line.Int(0), stage = line.Int(1), variant = line.Int(2);
        const Path path = ReadPath(line.Word(3), Min(nbButtons, MaxButtons));
        if (IsBelow(board, NbBoards) && IsBelow(stage, NbStages) && IsBelow(variant, NbVariants) && path.GetSize() > 0)
            paths[board][stage][variant] = path;
        else
            ++leftOut;
    }
    return leftOut;
}

bool WirePaths_G::IsComplete() const {
    for (s32 board = 0; board < NbBoards; ++board)
        for (s32 stage = 0; stage < NbStages; ++stage)
            if (Get(board, stage, 0).GetSize() == 0) return false;
    return true;
}

const Path& WirePaths_G::Get(s32 board, s32 stage, s32 variant) const {
    // Wraps round: for variant 2 it tries 2, 0, 1. The indices aren't checked, so they must be in
    // range.
    for (s32 i = 0; i < NbVariants; ++i)
        if (const Path& path = paths[board][stage][(variant + i) % NbVariants]; path.GetSize() > 0) return path;
    return paths[board][stage][variant];
}
