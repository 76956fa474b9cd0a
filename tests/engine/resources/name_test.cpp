/*
 * Pins the ids of Name_Z to fixed numbers, since data files contain them. Plain letters count the
 * same in either case.
 */
#include "Name_Z.h"
#include <gtest/gtest.h>

namespace {

TEST(Name, IdsAreThoseOfTheDataFiles) {
    // The id must also be computable at compile time.
    static_assert(Name_Z("abc").GetID() == 0xF5D3E796);
    EXPECT_EQ(Name_Z("ABC").GetID(), 0xF5D3E796u);
    EXPECT_EQ(Name_Z("ResourceObject_Z").GetID(), 0x3030839Eu);
    EXPECT_EQ(Name_Z("StreamAgent_Z").GetID(), 0x2627728Fu);
    EXPECT_EQ(Name_Z::GetID("c", Name_Z("ab").GetID()), 0xF5D3E796u)
        << "the id of a text can be computed piece by piece";
    EXPECT_NE(Name_Z("caf\xC9"), Name_Z("caf\xE9")) << "accented letters are not folded";
    EXPECT_TRUE(Name_Z(nullptr).IsNull());
    EXPECT_TRUE(Name_Z("").IsNull());
}

TEST(Name, TheSaveChecksumFoldsLettersAndReadsOnPastZeros) {
    const u8 text[] = {'a', 'B', 'c', 0, 1};
    // The overload with a length is another checksum: the same three letters give a different
    // number than above.
    EXPECT_EQ(Name_Z::GetID(text, 3, 0), 0x2C17398Cu);
    EXPECT_NE(Name_Z::GetID(text, 5, 0), Name_Z::GetID(text, 4, 0));
    EXPECT_EQ(Name_Z::GetID(text, 0, 77), 77u);
}

} // namespace
