#include "Memory_Z.h"
#include "NibPlay.h"

// A few allocations are normal: a creature that changes its animation fetches the new one from auxiliary RAM. Code that
// allocates in every frame, or fetches the same meshes again and again, makes more.
TEST(SteadyFrames, AllocateNextToNothing) {
    constexpr s32 Frames = 60;
    LevelPlay play("ATTIC");
    Hero nib(play);
    const auto allocationsAt = [&](const Place& place) {
        nib.PutAt(place);
        play.Seconds(2);
        const s32 before = MemManager.GetFrameNbAlloc();
        play.Frames(Frames);
        return MemManager.GetFrameNbAlloc() - before;
    };
    EXPECT_LT(allocationsAt({0, 0, -2.6f}), Frames);
    ASSERT_TRUE(play.GoTo("GARDEN"));
    EXPECT_LT(allocationsAt({0.5f, 0, 0.5f}), Frames);
}
