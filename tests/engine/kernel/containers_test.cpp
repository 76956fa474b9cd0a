/*
 * Checks the engine's containers, the larger ones by running them beside a standard container with
 * the same random operations and comparing the two. The elements are often Lamps, which count
 * themselves and own memory, so a container that forgets to build or destroy one is caught. The
 * containers live inside the test bodies and are therefore gone before the fixture's heap. Other
 * tests pin down exact sizes, search limits and the behaviour when memory runs out.
 */
#include "BitArray_Z.h"
#include "BnkDynArray_Z.h"
#include "ExpectInvariant.h"
#include "HashTable_Z.h"
#include "HoleArray_Z.h"
#include "StaticArray_Z.h"
#include "TestHeap.h"
#include <gmock/gmock.h>
#include <map>
#include <random>

using testing::ElementsAre;

namespace {

struct Containers : testing::Test {
    TestHeap heap;
    // The seed is fixed, so a failing step fails again on the next run.
    std::mt19937 random{1};
    u32 UpTo(u32 limit) { return random() % limit; }
};

/// Counts how many lamps exist. Each owns memory, so that a lamp that is never destroyed, or destroyed twice, is
/// noticed.
struct Lamp {
    using Relocatable_Z = void;
    static inline int alive = 0;
    s32 watts = 40;
    void* bulb = Z_Alloc(16);
    Lamp() { ++alive; }
    explicit Lamp(s32 watts) : watts(watts) { ++alive; }
    // Leaves bulb to its default initializer, so a copy gets a block of its own.
    Lamp(const Lamp& other) : watts(other.watts) { ++alive; }
    // Each lamp keeps its own bulb. If the pointer were copied, one block would be freed twice and
    // the other never.
    Lamp& operator=(const Lamp& other) {
        watts = other.watts;
        return *this;
    }
    ~Lamp() {
        Z_Free(bulb);
        --alive;
    }
    bool operator==(const Lamp& other) const { return watts == other.watts; }
};

} // namespace

TEST_F(Containers, ADynArrayDoesWhatAVectorDoes) {
    DynArray_Z<Lamp, 3> lamps;
    std::vector<s32> expected;
    for (int step = 0; step < 5000; ++step) {
        s32 size = s32(expected.size());
        // May equal size, which makes Insert append and the shrinking SetSize change nothing.
        s32 place = s32(UpTo(u32(size) + 1));
        // Up to 100 elements, the cases that shrink the array can't be drawn. It therefore grows
        // past 100 before it is cut to a random length.
        switch (UpTo(size > 100 ? 8 : 6)) {
        case 0:
        case 1:
            EXPECT_EQ(lamps.Add(Lamp(step)), size);
            expected.push_back(step);
            break;
        case 2:
            lamps.Insert(place, Lamp(step));
            expected.insert(expected.begin() + place, step);
            break;
        case 3:
            // The new lamps are default ones of 40 watts. The second argument changes how much
            // room is kept, never the contents, so it simply alternates.
            lamps.SetSize(size + 2, step % 2);
            expected.resize(expected.size() + 2, 40);
            break;
        case 4: lamps.Minimize(); break;
        case 5:
            if (size > 0) lamps.Add(lamps[0]), expected.push_back(expected[0]); // lamps[0] may move meanwhile
            break;
        case 6:
            lamps.SetSize(place, step % 2);
            expected.resize(size_t(place));
            break;
        default:
            if (place == size) break;
            lamps.Remove(place);
            expected.erase(expected.begin() + place);
        }
        ASSERT_EQ(lamps.GetSize(), s32(expected.size()));
        // Spare room must hold no living lamps, and the temporaries of this step are already gone.
        ASSERT_EQ(Lamp::alive, s32(expected.size()));
    }
    for (s32 i = 0; i < lamps.GetSize(); ++i) ASSERT_EQ(lamps[i].watts, expected[size_t(i)]);
    DynArray_Z<Lamp, 3> copy(lamps);
    // The original is emptied first, so a copy that shared its memory would fail below.
    lamps.Flush();
    ASSERT_EQ(copy.GetSize(), s32(expected.size()));
    EXPECT_EQ(copy.Contains(Lamp(expected.back())),
              std::find(expected.begin(), expected.end(), expected.back()) - expected.begin());
}

TEST_F(Containers, ADynArrayGrowsInFixedSteps) {
    DynArray_Z<s32, 32> numbers;
    numbers.Add(1);
    EXPECT_EQ(numbers.GetSpare(), 31u);
    // Passing true keeps the 32 places that the first Add reserved: 32 - 10 = 22.
    numbers.SetSize(10, true);
    EXPECT_EQ(numbers.GetSpare(), 22u);
    numbers.Empty();
    EXPECT_EQ(numbers.GetSpare(), 32u);
    numbers.SetReserve(20'000);
    EXPECT_EQ(numbers.GetSpare(), numbers.MaxSpare);
    // Without the second argument the size is exact, and even a large reserve is given up.
    numbers.SetSize(4);
    EXPECT_EQ(numbers.GetSpare(), 0u);
}

TEST_F(Containers, AFullHeapLeavesEveryContainerAsItWas) {
    ExpectInvariant outOfMemory;
    DynArray_Z<u8> bytes;
    bytes.Add(7);
    // Leaves no spare room, so that the SetSize below really needs memory.
    bytes.Minimize();
    HashTableBase_Z<S32Hash_Z> table;
    for (u32 key = 0; key < 20; ++key) table.Insert({key, 1});
    HoleArray_Z<u8, 1> holes;
    while (holes.GetSize() % 32 != 31) holes.Add(1);
    holes.Minimize();

    // No allocation succeeds from here on.
    const FullHeap full;
    EXPECT_FALSE(bytes.SetSize(1000));
    EXPECT_EQ(bytes.GetSize(), 1);
    EXPECT_EQ(bytes[0], 7);
    // The table has 32 slots for its 20 entries. It can't grow, so keys 20 to 31 take the
    // remaining 12 and key 32 is refused.
    u32 key = 20;
    while (table.Insert({key, 1})) ++key;
    EXPECT_EQ(key, 32u) << "every slot is used before an entry is refused";
    // With no free slot left to stop at, a search for a missing key must still end.
    EXPECT_EQ(table.Find(1000), nullptr);
    EXPECT_NE(table.Find(31), nullptr);
    EXPECT_FALSE(holes.SetReserve(100'000));
    EXPECT_EQ(holes.GetLive(), 31);
}

TEST_F(Containers, BitsAreFoundInBothDirections) {
    BitArray_Z bits(100);
    bits.ClearAllBits();
    DynArray_Z<s32> set, clear;
    for (s32 i : {3, 31, 32, 40, 99}) set.Add(i);
    bits.SetDABits(set, 100, true);
    // The search includes the place where it starts, and FindLastBit goes downwards from there.
    // With 31 and 32 set, the last clear bit from 32 is therefore 30.
    EXPECT_EQ(bits.FindFirstBit(true, 5), 31);
    EXPECT_EQ(bits.FindFirstBit(true, 41), 99);
    EXPECT_EQ(bits.FindLastBit(true, 39), 32);
    EXPECT_EQ(bits.FindLastBit(true, 2), -1);
    EXPECT_EQ(bits.FindLastBit(false, 32), 30);
    EXPECT_EQ(bits.GetDABits(clear, false), 95);

    bits.SetAllBits();
    EXPECT_EQ(bits.FindFirstBit(false, 0), -1) << "bits past the end don't count";
    // Both ends belong to the range: bit 96 is cleared and 97 is the first one set.
    bits.ClearBitRange(31, 96);
    EXPECT_EQ(bits.FindFirstBit(false, 0), 31);
    EXPECT_EQ(bits.FindFirstBit(true, 31), 97);
    bits.SetAllBits();
    bits.ClearBitRange(40, 42);
    EXPECT_EQ(bits.GetDABits(clear, false), 3);
    EXPECT_EQ(BitArray_Z().FindFirstBit(false, 0), -1);
}

TEST_F(Containers, AHoleArrayKeepsItsIndices) {
    HoleArray_Z<Lamp, 2> lamps;
    for (s32 watts = 0; watts < 70; ++watts) EXPECT_EQ(lamps.Add(Lamp(watts)), watts);
    EXPECT_TRUE(lamps.Remove(1));
    EXPECT_FALSE(lamps.Remove(1));
    lamps.Remove(33);
    // Index 1 is a hole now, so the search passes over it.
    EXPECT_EQ(lamps.FindNext(0), 2);
    EXPECT_EQ(lamps.Add(Lamp(100)), 1) << "the lowest hole comes first";
    EXPECT_EQ(lamps.Add(), 33);
    EXPECT_EQ(lamps.Add(), 70);
    EXPECT_EQ(lamps[69].watts, 69);

    for (s32 i = 5; i <= 70; ++i) lamps.Remove(i);
    // Only the empty places at the end can go, since the lamps left at 0 to 4 must keep their
    // indices.
    lamps.Minimize();
    EXPECT_EQ(lamps.GetSize(), 5);
    // A reserve below the size destroys what lies beyond it, here lamps 3 and 4.
    lamps.SetReserve(3);
    EXPECT_EQ(lamps.GetLive(), 3);
    lamps.SetReserve(40);
    EXPECT_EQ(lamps.Add(), 3) << "reserved slots are free";
    lamps.Flush();
    EXPECT_EQ(lamps.FindFirst(), -1);
}

TEST_F(Containers, AHashTableDoesWhatAMapDoes) {
    HashTableBase_Z<S32Hash_Z> table;
    std::map<u32, s32> expected;
    EXPECT_EQ(table.Find(0), nullptr);
    for (s32 step = 0; step < 100'000; ++step) {
        // Few keys, most of which collide.
        u32 key = UpTo(20) * 256 + UpTo(8);
        // An insertion is drawn half of the time in one stretch of 10,000 steps and a quarter of
        // the time in the next, so the table fills and empties in turn. Insert must refuse a key
        // that is present and keep its old value, as emplace does.
        if (UpTo(step / 10'000 % 2 ? 4 : 2) == 0)
            ASSERT_EQ(table.Insert({key, step}), expected.emplace(key, step).second);
        else
            ASSERT_EQ(table.Remove(key), expected.erase(key) == 1);
        ASSERT_EQ(table.GetCount(), s32(expected.size()));
        if (step % 1000 == 0) table.Minimize();
    }
    for (auto [key, value] : expected) ASSERT_EQ(table.Find(key)->value, value);
    s32 visited = 0;
    table.ForEach([&](const S32Hash_Z& entry) { visited += s32(expected.count(entry.key)); });
    EXPECT_EQ(visited, s32(expected.size()));
}

TEST_F(Containers, AHashTableIsRebuiltWhenFewSlotsAreLeft) {
    HashTableBase_Z<S32Hash_Z> table;
    for (u32 key = 0; key < 24; ++key) table.Insert({key, 0});
    EXPECT_EQ(table.GetSlots(), 32);
    // 24 entries fill three quarters of the 32 slots, which is still allowed. One more doubles the
    // table.
    table.Insert({24, 0});
    EXPECT_EQ(table.GetSlots(), 64);
    for (u32 key = 1; key < 25; ++key) table.Remove(key);
    table.Minimize();
    EXPECT_EQ(table.GetSlots(), 2);
    // Fills the second of the two slots; key 0 was never removed.
    table.Insert({1, 0});
    EXPECT_EQ(table.Find(2), nullptr) << "a lookup in a table without a free slot must end";
}

TEST_F(Containers, AFullStaticArrayRefusesMore) {
    StaticArray_Z<Lamp, 3> lamps;
    for (s32 i = 0; i < 3; ++i) EXPECT_EQ(lamps.Add(Lamp(i)), i);
    EXPECT_EQ(lamps.Add(Lamp(3)), -1);
    lamps.Remove(0);
    StaticArray_Z<Lamp, 3> copy(lamps);
    EXPECT_THAT(copy, ElementsAre(Lamp(1), Lamp(2)));
    // Two in each array: the refused lamp, the removed one and the temporaries of the comparison
    // are destroyed.
    EXPECT_EQ(Lamp::alive, 4);
}

TEST_F(Containers, BanksKeepTheirElementsInPlace) {
    BnkDynArray_Z<s32, 4> numbers;
    s32* first = numbers.Add();
    *first = 0;
    for (s32 i = 1; i < 10; ++i) *numbers.Add() = i;
    EXPECT_EQ(&numbers[0], first);
    EXPECT_EQ(numbers[9], 9);
    s32 blocks = MemManager.GetNbAlloc();
    numbers.Empty();
    // Ten numbers in banks of four took three banks, which have room for twelve.
    for (s32 i = 0; i < 12; ++i) EXPECT_NE(numbers.Add(), nullptr);
    EXPECT_EQ(MemManager.GetNbAlloc(), blocks) << "an emptied bank is filled again";
    EXPECT_EQ(numbers.GetSize(), 12);
}
