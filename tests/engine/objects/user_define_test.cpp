/*
 * Loads texts into a UserDefine_Z and reads them back command by command, comparing the pieces
 * with what the separators should yield. GetFirstCommand starts the walk, GetNextCommand goes on
 * until null, and the length is then 0. Records with a stored length and records that end in a
 * zero are both covered.
 */
#include "Records.h"
#include "TextWriter.h"
#include "UserDefine_Z.h"
#include "World.h"
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> Lines(UserDefine_Z& text) {
    std::vector<std::string> lines;
    u32 length;
    for (const char* line = text.GetFirstCommand(length); line; line = text.GetNextCommand(length))
        lines.emplace_back(line, length);
    EXPECT_EQ(length, 0u);
    return lines;
}

TEST(UserDefine, IsReadLineByLine) {
    World world;
    Handle_Z<UserDefine_Z> text(world.Create("UserDefine_Z", "DOOR"));
    const struct {
        const char* stored;
        std::vector<std::string> lines;
    } cases[] = {
        {"A;B", {"A", "B"}},
        {"[A];[B]", {"A", "B"}},
        {"A;;B;", {"A", "B"}},
        {" A;  B C ;D", {" A", "B C ", "D"}},
        {"X\n  Y\r\nZ", {"X", "Y\r", "Z"}},
        {"\nA", {"", "A"}},
        {"", {}},
    };
    // Spaces are dropped only after a separator: " A" keeps its own, while "  B C " loses the two
    // in front.
    for (const auto& [stored, lines] : cases) { // one after another into the same object
        LoadRecord(*text.Get(), TextWriter{stored});
        EXPECT_EQ(Lines(*text.Get()), lines) << stored;
    }
}

TEST(UserDefine, MayEndInAZeroInsteadOfHavingALength) {
    World world;
    Handle_Z<UserDefine_Z> text(world.Create("UserDefine_Z", "DOOR"));
    // The length -1 announces a text that ends in a zero; 19 is the 18 characters and that zero.
    LoadRecord(*text.Get(), ByteWriter().S32(-1).Text("SEE_DIST 2;CHASE 1", 19));
    EXPECT_THAT(Lines(*text.Get()), ElementsAre("SEE_DIST 2", "CHASE 1"));

    LoadCutRecord(*text.Get(), ByteWriter().S32(-1).Text("CHASE", 6));
    EXPECT_THAT(Lines(*text.Get()), IsEmpty()) << "no zero";
    LoadCutRecord(*text.Get(), TextWriter{"CHASE"});
    EXPECT_THAT(Lines(*text.Get()), IsEmpty()) << "longer than its record";
}

} // namespace
