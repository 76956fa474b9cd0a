/*
 * Exercises a pool that lends numbered items to registered objects. Registering only states how
 * many items an object may need; UpdateObjectEntry provides them, and Take and Return then move
 * single items in and out of the used list. Update advances the clock by which idle entries can
 * lose their items to others or to Minimize. The tests store plain numbers in the items, so that a
 * mix-up between entries shows.
 */
#include "DataManager_Z.h"
#include "TestHeap.h"
#include <gtest/gtest.h>

namespace {

struct Pools : testing::Test {
    /// The numbers in the used items, in their order.
    std::vector<s32> Used(const DataManagerBase_Z::Entry& entry) {
        std::vector<s32> numbers;
        for (s16 item = entry.used.first; item != pool.None; item = pool.GetNext(item)) numbers.push_back(pool[item]);
        return numbers;
    }

    // Declared before the pool, so it is built earlier and destroyed later than the pool that runs
    // on it.
    TestHeap heap;
    DataManager_Z<s32> pool{"numbers"};
};

} // namespace

TEST_F(Pools, LendEachEntryItemsOfItsOwn) {
    EXPECT_EQ(pool.RegisterObject(0), pool.None);
    EXPECT_EQ(pool.UpdateObjectEntry(pool.None), nullptr);
    const s32 three = pool.RegisterObject(3), many = pool.RegisterObject(500);
    // Registering alone provides no items, so there is no entry to get yet.
    EXPECT_EQ(pool.GetObjectEntry(three), nullptr);

    auto& entry = *pool.UpdateObjectEntry(three);
    s16 items[3];
    for (s32 i = 0; i < 3; ++i) pool[items[i] = pool.Take(entry)] = i;
    EXPECT_EQ(pool.Take(entry), pool.None);

    auto& other = *pool.UpdateObjectEntry(many);
    // Filling the neighbour with -1 would overwrite the numbers of the first entry if the two
    // shared an item.
    for (s16 item; (item = pool.Take(other)) != pool.None;) pool[item] = -1;
    // Returning the middle item leaves 0 and 2. The item taken next joins the end of the list,
    // which gives 0, 2, 3.
    pool.Return(entry, items[1]);
    pool[pool.Take(entry)] = 3;
    EXPECT_EQ(Used(entry), (std::vector{0, 2, 3}));
    EXPECT_EQ(Used(other).size(), 500u);

    pool.ReleaseObject(three);
    EXPECT_EQ(pool.UpdateObjectEntry(three), nullptr);
    EXPECT_EQ(pool.RegisterObject(1), three);
}

TEST_F(Pools, TakeBackOnlyItemsThatWereIdleForTwoSeconds) {
    const s32 old = pool.RegisterObject(100), recent = pool.RegisterObject(100), needy = pool.RegisterObject(150);
    pool.Update(8.5f); // so that the pool's clock wraps round in the third update
    pool.Take(*pool.UpdateObjectEntry(old));
    pool.Update(1);
    pool.UpdateObjectEntry(recent);
    // The clock has now advanced by 11 seconds. The old entry was last used at 8.5, 2.5 seconds
    // ago, and the recent one at 9.5, only 1.5 seconds ago.
    pool.Update(1.5f);

    ASSERT_TRUE(pool.UpdateObjectEntry(needy));
    EXPECT_EQ(pool.GetObjectEntry(old), nullptr);
    EXPECT_NE(pool.GetObjectEntry(recent), nullptr);
    bool isNew = false;
    // An entry that lost its items comes back empty, without the item taken earlier, and isNew
    // tells the caller so.
    EXPECT_EQ(pool.UpdateObjectEntry(old, &isNew)->used.count, 0);
    EXPECT_TRUE(isNew);
}

TEST_F(Pools, RefuseWhenFullAndRecover) {
    // Item numbers are s16, so at most 32,767 is possible, and two entries of 20,000 don't fit
    // together.
    const s32 first = pool.RegisterObject(20'000), second = pool.RegisterObject(20'000);
    ASSERT_TRUE(pool.UpdateObjectEntry(first));
    const s32 size = pool.GetNbItems();
    EXPECT_FALSE(pool.UpdateObjectEntry(second));
    EXPECT_EQ(pool.GetNbItems(), size);
    pool.Update(2.1f);
    EXPECT_TRUE(pool.UpdateObjectEntry(second));
}

TEST_F(Pools, ShrinkToTheLastItemThatIsLent) {
    const s32 busy = pool.RegisterObject(10), idle = pool.RegisterObject(1000);
    pool[pool.Take(*pool.UpdateObjectEntry(busy))] = 7;
    pool.UpdateObjectEntry(idle);
    pool.Update(3);
    // Getting an entry counts as use. After three seconds both entries are idle, and this call
    // saves the busy one from Minimize.
    pool.GetObjectEntry(busy);
    pool.Minimize();
    EXPECT_EQ(pool.GetNbItems(), 10);
    EXPECT_EQ(pool.GetNbFree(), 0);
    EXPECT_EQ(Used(*pool.GetObjectEntry(busy)), std::vector{7});
    EXPECT_EQ(pool.UpdateObjectEntry(idle)->free.count, 1000);
}
