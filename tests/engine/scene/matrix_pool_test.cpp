/*
 * Checks how a pool of matrices hands out ids, takes them back and behaves when it runs dry. Ids
 * start at 1, and two matrices of the pool's size are not available as ids.
 */
#include "ExpectInvariant.h"
#include "Mat4x4Buffer_Z.h"
#include "World.h"
#include <gtest/gtest.h>

TEST(MatrixPool, GivesIdsAndTakesThemBack) {
    World world;
    Mat4x4Buffer_Z pool(9);
    const u16 first = pool.GetNewMatrix(), second = pool.GetNewMatrix();
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 2);
    pool.GetMatrix(first)->m[3][0] = 5;
    EXPECT_EQ(pool.GetMatrix(second)->m[3][0], 0);
    EXPECT_EQ(pool.GetMatrixEntryNb(first), 1);
    pool.GetMatrix(first, 1);
    EXPECT_EQ(pool.GetMatrixEntryNb(first), 2);

    pool.RemoveMatrix(first);
    CacheState_Z state;
    pool.GetState(state);
    EXPECT_EQ(state.total, 9);
    EXPECT_EQ(state.used, 3);
    // The peak is made of two ids, the extra matrix of the first one and the two that the pool
    // holds back. Removing the first id frees both of its matrices, which leaves 3.
    EXPECT_EQ(state.peak, 5);
    EXPECT_EQ(pool.GetNewMatrix(), first);
    EXPECT_EQ(pool.GetMatrix(first)->m[3][0], 0) << "the matrix is reset";
}

TEST(MatrixPool, AnswersNoneWhenItIsEmpty) {
    World world;
    Mat4x4Buffer_Z pool(40);
    // 38 is the size of 40 less the two matrices held back.
    std::vector<u16> ids(38);
    for (u16& id : ids) id = pool.GetNewMatrix(); // more ids than the pool has at first
    {
        ExpectInvariant expected;
        EXPECT_EQ(pool.GetNewMatrix(), Mat4x4Buffer_Z::NoMatrix);
    }
    EXPECT_EQ(pool.GetNewMatrix(), Mat4x4Buffer_Z::NoMatrix) << "the fault is reported only once";
    EXPECT_NE(pool.GetMatrix(Mat4x4Buffer_Z::NoMatrix), nullptr);
    // The answer of a failed request can be given back without harm to the pool.
    pool.RemoveMatrix(Mat4x4Buffer_Z::NoMatrix);
    pool.RemoveMatrix(ids[20]);
    EXPECT_EQ(pool.GetNewMatrix(), ids[20]);
}
