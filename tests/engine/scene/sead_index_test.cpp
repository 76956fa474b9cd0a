/*
 * Checks a grid of voxels that lists the patches touched by a sphere or a line. The record is
 * built so that a patch number tells which voxel it came from, while one more patch is listed in
 * each voxel to show that repeats are dropped. Queries replace the result of the query before, and
 * Found reads it back without the shared patch.
 */
#include "Records.h"
#include "SeadIndex_Z.h"
#include "TestHeap.h"
#include <algorithm>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

constexpr s16 Everywhere = 36;

/// 3 x 3 x 4 voxels of one unit, with the middle at (10, 0, 0). Each voxel lists two patches: one of its own, and the
/// patch `Everywhere`, which touches all voxels.
ByteWriter Grid(s16 lastItem = Everywhere) {
    ByteWriter out, items;
    out.U32(36);
    for (s16 i = 0; i < 36; ++i) {
        // Each voxel owns two entries in the list of items, starting at twice its number.
        out.S16(s16(2 * i)).S16(2);
        items.S16(i).S16(i == 35 ? lastItem : Everywhere);
    }
    out.U32(72).Append(items);
    out.Zeros(48).M44(Mat4x4::Identity()).V3({1.5f, 1.5f, 2}).Zeros(4);
    out.V3({2.999f, 2.999f, 3.999f}).Zeros(4).V3({10, 0, 0}).Zeros(20).V3(VEC3F_ONE).Zeros(4);
    // The sizes are 3, 3 and 4, after the step of 3 * 4 = 12 from one layer in y to the next.
    // Patch numbers must be below 37.
    return out.S32(12).S32(3).S32(3).S32(4).U32(37);
}
// The number of a voxel: x runs fastest, then z, then y. At(2, 1, 2) is 2 + 3 * (2 + 4) = 20.
constexpr s16 At(s16 x, s16 y, s16 z) { return s16(x + 3 * (z + 4 * y)); }

struct Voxels : testing::Test {
    TestHeap heap;
    SeadIndex_Z index;

    Voxels() { LoadRecord(index, Grid()); }
    /// The patches that were found, in order, without the one that is everywhere.
    std::vector<s16> Found() const {
        std::vector<s16> found(index.GetFound().begin(), index.GetFound().end());
        EXPECT_LE(std::count(found.begin(), found.end(), Everywhere), 1);
        std::erase(found, Everywhere);
        return found;
    }
    /// Finds patches along a line. Its ends are given in voxels, from the corner of the grid.
    std::vector<s16> Cast(const Vec3f& from, const Vec3f& to) {
        // The middle (10, 0, 0) less half of the grid's size.
        const Vec3f corner(8.5f, -1.5f, -2);
        EXPECT_TRUE(index.RayCast({corner + from, corner + to}));
        return Found();
    }
};

TEST_F(Voxels, GiveThePatchesAroundASphere) {
    index.SetZone({{9, -1, -1.5f}, 0.3f});
    EXPECT_THAT(Found(), ElementsAre(At(0, 0, 0)));
    // In voxels, x is 9.5 - 8.5 = 1, the border between the first two.
    index.SetZone({{9.5f, -1, -1.5f}, 0.2f});
    EXPECT_THAT(Found(), UnorderedElementsAre(At(0, 0, 0), At(1, 0, 0)));
    index.SetZone({{10, 0, 0}, 50});
    EXPECT_EQ(Found().size(), 36u);
    // The grid spans x from 8.5 to 11.5. The spheres end at 6 and 8.4 or begin at 12, so they miss
    // it.
    for (f32 x : {5.0f, 7.4f, 13.0f}) {
        index.SetZone({{x, 0, 0}, 1});
        EXPECT_THAT(Found(), ElementsAre()) << x;
    }
}

TEST_F(Voxels, GiveThePatchesAlongALine) {
    EXPECT_THAT(Cast({0.5f, 0.5f, 0.5f}, {0.6f, 0.5f, 0.5f}), ElementsAre(At(0, 0, 0)));
    // The line starts and ends outside of the grid. The patches are listed in its direction, here
    // from high x to low.
    EXPECT_THAT(Cast({9, 1.5f, 2.5f}, {-9, 1.5f, 2.5f}), ElementsAre(At(2, 1, 2), At(1, 1, 2), At(0, 1, 2)));
    // The line crosses x = 1 at half its length and y = 1 at 0.9 / 1.4 = 0.64, so the step in x
    // comes first.
    EXPECT_THAT(Cast({0.5f, 0.1f, 0.5f}, {1.5f, 1.5f, 0.5f}), ElementsAre(At(0, 0, 0), At(1, 0, 0), At(1, 1, 0)));
    EXPECT_THAT(Cast({0.5f, 0.5f, 0.5f}, {1.5f, 1.5f, 0.5f}), ElementsAre(At(0, 0, 0), At(0, 1, 0), At(1, 1, 0)))
        << "through an edge: the later axis first";
    // The borders are met at 0.38 in z, 0.69 in y, 0.70 in x and 0.86 in z again.
    EXPECT_THAT(Cast({0.3f, 0.1f, 0.2f}, {1.3f, 1.4f, 2.3f}),
                ElementsAre(At(0, 0, 0), At(0, 0, 1), At(0, 1, 1), At(1, 1, 1), At(1, 1, 2)));
    EXPECT_FALSE(index.RayCast({{0, 5, 0}, {20, 5, 0}}));
    EXPECT_THAT(Found(), ElementsAre());
}

TEST_F(Voxels, StayEmptyWhenTheirRecordIsDamaged) {
    // The last item refers to patch 37, one beyond the valid numbers. The good grid from the
    // constructor must not stay in use either.
    LoadCutRecord(index, Grid(37), 0);
    EXPECT_FALSE(index.RayCast({{0, 0, 0}, {20, 0, 0}}) && !Found().empty());
    ByteWriter huge = Grid();
    // The last 8 bytes are the size in z and the number of patches. The size in z becomes so large
    // that the number of voxels overflows 32 bits.
    huge.SetU32(huge.GetSize() - 8, 0x7FFFFFFF);
    LoadCutRecord(index, huge, 0);
    index.SetZone({{10, 0, 0}, 50});
    EXPECT_THAT(Found(), ElementsAre());
}

} // namespace
