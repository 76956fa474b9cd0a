/*
 * These tests check how a blur of a given radius is spread over the levels of a picture pyramid.
 * The function fills the array and returns the number of the last level used, or 0 when there is
 * nothing to do.
 */
#include "MipmapGC.h"
#include <gtest/gtest.h>

namespace {

TEST(GaussPyramid, WeightsAddUpToTheWholePicture) {
    MipmapGC levels[MaxMipmapGC] = {};
    s32 used = Compute_MipmapedGaussConvol(levels, 512, 256, 30.0f, 0.25f);
    EXPECT_EQ(used, 5);
    f32 whole = 0;
    // Level 0 counts as well, so a result of 5 means six weights to add up.
    for (s32 l = 0; l <= 5; ++l) {
        whole += levels[l].weight;
        EXPECT_EQ(levels[l].isCoarse, l >= 2) << l;
    }
    EXPECT_NEAR(whole, 1.0f, 0.01f);
    EXPECT_NEAR(levels[0].blend, 128, 1);
    for (s32 l = 1; l <= 5; ++l) EXPECT_LT(levels[l].blend, 128) << l;
}

TEST(GaussPyramid, SmallBlursLeaveOutTheCoarseLevels) {
    MipmapGC levels[MaxMipmapGC] = {};
    EXPECT_LT(Compute_MipmapedGaussConvol(levels, 512, 256, 2.0f, 0.25f), 5);
}

TEST(GaussPyramid, HasNoLevelsWhenThereIsNothingToBlur) {
    MipmapGC levels[MaxMipmapGC] = {};
    EXPECT_EQ(Compute_MipmapedGaussConvol(levels, 512, 256, 0.0f, 0), 0) << "radius";
    // A radius that is far too large gives no levels either, just like zero.
    EXPECT_EQ(Compute_MipmapedGaussConvol(levels, 512, 256, 1e9f, 0), 0) << "radius";
    EXPECT_EQ(Compute_MipmapedGaussConvol(levels, 512, 15, 4.0f, 0), 0) << "height";
    EXPECT_EQ(Compute_MipmapedGaussConvol(levels, 0, -1, 4.0f, 0), 0);
}

} // namespace
