/*
 * Tests ClassNameResManager_Z, which finds a resource by a pair of names and a number. Load reads
 * entries into the table of a pair, and UpdateLinks follows before anything is looked up.
 * GetClassID then turns the pair into an index, with which GetObjectInClass looks for the number.
 */
#include "AnimationManager_Z.h"
#include "ByteWriter.h"
#include "World.h"
#include <gtest/gtest.h>

namespace {
/// Tables that map numbers to resources. Each table belongs to a pair of names, such as NIB and BODY.
struct ClassNameTables : testing::Test {
    enum Word : u32 { Walk = 7, Jump = 36, Fall = 26 };
    const Name_Z hero = Name_Z("NIB"), body = Name_Z("BODY"), moth = Name_Z("MOTH");
    World world;
    ClassNameResManager_Z tables;

    BaseObject_ZHdl AddResource(const char* name) { return gData.ClassMgr->NewResource(Name_Z("Txt_Z"), Name_Z(name)); }
    // A record is a count, followed by a number and a resource name per entry. Load must use it up
    // to the last byte.
    void Load(const Name_Z& first, const Name_Z& second, const ByteWriter& record) {
        DataReader_Z in(record.GetBytes().data(), record.GetSize());
        tables.Load(first, second, in);
        EXPECT_EQ(in.Left(), 0u);
    }
    BaseObject_ZHdl Find(const Name_Z& first, const Name_Z& second, u32 word) {
        s32 index;
        // With false, no table is added for an unknown pair. The index it leaves must then lead to
        // a null handle.
        tables.GetClassID(first, second, index, false);
        return tables.GetObjectInClass(index, word);
    }
};
} // namespace

TEST_F(ClassNameTables, FindAResourceByItsNumber) {
    const BaseObject_ZHdl walk = AddResource("WALK"), jump = AddResource("JUMP"), flutter = AddResource("FLUTTER");
    Load(hero, body, ByteWriter().U32(2).U32(Walk).Name("WALK").U32(Fall).Name("NOT LOADED"));
    Load(moth, body, ByteWriter().U32(1).U32(Walk).Name("FLUTTER"));
    tables.UpdateLinks(hero, body);
    tables.UpdateLinks(moth, body);
    // More entries are added to the hero's table. Its old ones stay.
    Load(hero, body, ByteWriter().U32(2).U32(Walk).Name("JUMP").U32(Jump).Name("JUMP"));
    // Walk was in the table already, so its second entry, JUMP, is ignored. Only the number Jump
    // is new.
    tables.UpdateLinks(hero, body);

    EXPECT_EQ(Find(hero, body, Walk), walk);
    EXPECT_EQ(Find(hero, body, Jump), jump);
    EXPECT_EQ(Find(moth, body, Walk), flutter);
    EXPECT_TRUE(Find(hero, body, Fall).IsNull());
    EXPECT_TRUE(Find(moth, body, Jump).IsNull());
    // The order of the pair matters: these two names the other way round have no table.
    EXPECT_TRUE(Find(body, hero, Walk).IsNull());

    // Old marks are cleared, so those seen below come from the tables alone.
    gData.ClassMgr->ClearMark();
    tables.MarkHandlesFromClass(moth, body);
    EXPECT_TRUE(gData.ClassMgr->IsMarked(flutter));
    EXPECT_FALSE(gData.ClassMgr->IsMarked(walk));
    tables.MarkHandles();
    EXPECT_TRUE(gData.ClassMgr->IsMarked(walk) && gData.ClassMgr->IsMarked(jump));
}

TEST_F(ClassNameTables, ARemovedTableGivesItsPlaceToTheNext) {
    s32 first, second, third;
    // The result tells whether the table was there before. The index is set either way.
    EXPECT_FALSE(tables.GetClassID(hero, body, first, true));
    EXPECT_FALSE(tables.GetClassID(moth, body, second, true));
    EXPECT_TRUE(tables.GetClassID(hero, body, third, true));
    EXPECT_EQ(first, third);
    tables.RemoveClassId(hero, body);
    // Minimize runs while there is a gap at the first index. The gap must stay usable, as the next
    // new pair gets that index.
    tables.Minimize();
    EXPECT_FALSE(tables.GetClassID(hero, body, third, false));
    EXPECT_FALSE(tables.GetClassID(hero, moth, third, true));
    EXPECT_EQ(first, third);
    EXPECT_TRUE(tables.GetObjectInClass(-1, Walk).IsNull());
}
