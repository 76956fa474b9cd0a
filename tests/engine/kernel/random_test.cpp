/*
 * These tests pin down the numbers that follow from a seed and the range of the whole numbers
 * drawn.
 */
#include "Random_Z.h"
#include <gtest/gtest.h>

// Levels depend on exactly this sequence.
TEST(Random, DrawsTheSameSequenceFromTheSameSeed) {
    // The sign of a seed is ignored, and 0 acts like 1.
    for (s32 seed : {1, -1, 0}) {
        InitRandom(seed);
        EXPECT_FLOAT_EQ(Random(), 0.09196489f);
        EXPECT_FLOAT_EQ(Random(), 0.75641048f);
        EXPECT_FLOAT_EQ(Random(), 0.52970022f);
    }
    InitRandom(1);
    // These follow from the sequence above: 0.0919, 0.756 and 0.529 times ten give 0, 7 and 5.
    for (s32 expected : {0, 7, 5, 9, 3}) EXPECT_EQ(Alea(0, 9), expected);
}

TEST(Random, DrawsWholeNumbersFromARange) {
    InitRandom(7);
    bool seen[5] = {};
    for (int i = 0; i < 1000; ++i) {
        s32 drawn = Alea(-2, 2);
        ASSERT_TRUE(drawn >= -2 && drawn <= 2);
        seen[drawn + 2] = true;
        EXPECT_EQ(Alea(5, 5), 5);
    }
    for (bool one : seen) EXPECT_TRUE(one);
}

TEST(Random, AnyNumberIsASeed) {
    // INT32_MIN has no positive counterpart in 32 bits.
    for (s32 seed : {INT32_MIN, -INT32_MAX, INT32_MAX}) {
        InitRandom(seed);
        EXPECT_GT(Random() + Random(), 0.0f) << seed;
    }
}
