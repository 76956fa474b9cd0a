// How the disc builder reads the files that describe moves.
#include "Moves.h"
#include "TemporaryFolder.h"
#include <gmock/gmock.h>

using testing::ElementsAre, testing::EndsWith;

// Each call writes both files into a new folder and builds the moves of a figure IMP whose one
// bone is HIPS. The folder goes when the call returns, so the table is copied out for the caller
// that wants it.
static Mistakes MistakesIn(const std::string& text, AnimationTable* table = nullptr) {
    const TemporaryFolder folder;
    folder.Write("imp.moves", text);
    // IMP has no TAIL, and only the word optional keeps that from being a mistake, as the TETE
    // case below shows.
    folder.Write("all.moves", "optional TAIL\nmove 1 idle 1\n  TAIL swings 0 9 0\nmove 2 3 is 1\n");
    DiscContents disc;
    Mistakes mistakes;
    const AnimationTable made = AddMoves(folder.path / "imp.moves", {"IMP", "A.DGC", {{"HIPS"}}}, disc, mistakes);
    if (table) *table = made;
    return mistakes;
}

TEST(MovesText, SharesMovesAndLetsAFigureHaveItsOwn) {
    AnimationTable table;
    EXPECT_THAT(MistakesIn("include all.moves\nmove 3 hop 1\n  at 0.5 HIPS moved 0 1 0\n", &table), ElementsAre());
    // Move 2 has no poses of its own, so its entry names the record of move 1.
    EXPECT_EQ(table, (AnimationTable{{1, "IMP>MOVE_1"}, {2, "IMP>MOVE_1"}, {3, "IMP>MOVE_3"}}));
}

TEST(MovesText, NamesTheLineOfAMistake) {
    const std::pair<const char*, const char*> cases[] = {
        {"move 1 a 1\n  TETE turned 0 0 0", "imp.moves:2: IMP has no TETE that can do this"},
        {"move 1 a 1\n  at 2 rest", "imp.moves:2: the time must be between 0 and 1"},
        {"move 1 a 1\n  crouch", "imp.moves:2: there is no pose crouch; if it is a bone, say what it does"},
        {"move 1 a 1\nmove 1 b 1", "imp.moves:2: there is already a move 1"},
        {"move 1 is 2", "imp.moves:1: no move 2 with poses of its own"},
        {"move 1 a 1\n  HIPS moved 0 9 0",
         "imp.moves:1: this move goes too far: keep its values between -8 and 8, and the changes between them small"},
        {"include imp.moves", "imp.moves:1: the files include each other"},
    };
    // Only the end is compared, so whatever comes before the file name, such as its folder,
    // doesn't matter.
    for (const auto& [text, mistake] : cases) EXPECT_THAT(MistakesIn(text), ElementsAre(EndsWith(mistake)));
}
