// The sample's sky, glare and water, as a camera finds them.
#include "Camera_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "QueryMasks.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "SurfaceCache_Z.h"
#include "Surface_Z.h"
#include "Worlds.h"
#include <gtest/gtest.h>

namespace {

// Runs frames in the constructor until the attic exists and camera 0 is in use, so that each test
// can draw at once. The constructor uses EXPECT because googletest's ASSERT macros can't return
// from a constructor. The destructor checks the collected complaints, so a test with correct
// pictures still fails if the engine complained.
struct Sights : testing::Test {
    Sights() {
        EXPECT_TRUE(play.Until([] { return FindWorld("ATTIC") && gData.GameMgr->IsCameraUser(0); }));
    }
    ~Sights() override { EXPECT_EQ(play.complaints, ""); }

    // Goes in two steps: the second command line names GUTTER, so it is sent only when that world
    // exists and the console has stopped waiting for the load.
    World_Z& ClimbOntoTheRoof() {
        gData.Cons->InterpCommandLine("RemoveGame ATTIC; OpenBF WORLD\\GUTTER");
        EXPECT_TRUE(play.Until([] { return FindWorld("GUTTER") && !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }));
        gData.Cons->InterpCommandLine("SetGame GUTTER 1 CameraAgent_Z; ActivateGame GUTTER; SwitchCameraUser 0");
        return *FindWorld("GUTTER");
    }
    /// Looks from one place to another. The environment variable PICTURES names a folder that keeps the picture.
    Picture Look(const Vec3f& from, const Vec3f& to) {
        // The target and the position must both be set before Update, and a frame must be drawn
        // before the picture is taken, or it would show the previous view.
        const Viewport_Z& view = gData.MainRdr->GetViewport(0);
        view.GetCameraObject()->SetTarget(to);
        view.GetCamera().Get()->SetFromWorldTrans(from);
        view.GetCamera().Get()->Update();
        play.Frame();
        return play.Look(testing::UnitTest::GetInstance()->current_test_info()->name() + std::to_string(++nbPictures));
    }

    EnginePlay play;
    s32 nbPictures = 0;
};

/// The number of pixels that clearly differ in the square around the middle.
s32 CountChanges(const Picture& a, const Picture& b, u32 half = 240) {
    s32 count = 0;
    // Compares only the third component of each pixel and ignores differences up to 8. The default
    // half covers columns 80 to 559 and rows 0 to 479; a larger one would make the unsigned 240 -
    // half wrap around.
    for (u32 y = 240 - half; y < 240 + half; ++y)
        for (u32 x = 320 - half; x < 320 + half; ++x) count += std::abs(a.At(x, y)[2] - b.At(x, y)[2]) > 8;
    return count;
}

} // namespace

TEST_F(Sights, TheStarsTurnWithTheViewAndNeverComeNearer) {
    // The first two views look along the same direction, {0, 3, 10}, from places far apart, so no
    // pixel may change. The third stays at the first place but looks along {2, 3, 10}, so the
    // stars must shift.
    const Picture stars = Look({0, 3, 6}, {0, 6, 16});
    EXPECT_EQ(CountChanges(stars, Look({9, 30, 26}, {9, 33, 36})), 0);
    EXPECT_GT(CountChanges(stars, Look({0, 3, 6}, {2, 6, 16})), 500);
}

TEST_F(Sights, TheLampAndTheMoonGlare) {
    for (const char* name : {"HALO", "MOONFLARE", "LOCK_GLINT"}) {
        Node_Z& source = Find(name);
        const Vec3f from = {0.4f, 0.8f, 0.4f * source.GetWorldTranslation().z - 1.5f};
        // Aims a little beside the source. Both pictures use the same from and to, so the hidden
        // source is the intended difference between them.
        const Vec3f to = source.GetWorldTranslation() + Vec3f(0.4f, -0.2f, 0);
        const Picture with = Look(from, to);
        source.Hide(false);
        EXPECT_GT(CountChanges(with, Look(from, to)), 100) << name;
    }
}

TEST_F(Sights, RainRunsDownTheChannelIntoTheCistern) {
    World_Z& roof = ClimbOntoTheRoof();
    Look({0, 1.1f, -2.6f}, {0, 0.6f, 2});
    EXPECT_GT(gData.SurfaceCache->GetState().used, 30);
    Look({-1, 0.9f, 1.2f}, {-1.2f, 0.1f, 2.2f});
    play.Seconds(10); // until the fog has changed to that of the cistern
    const Picture water = play.Look();
    play.Seconds(1.8f);
    // With half = 50 the square has 100 * 100 = 10000 pixels, so more than 40 percent of them must
    // change.
    EXPECT_GT(CountChanges(water, play.Look(), 50), 4000) << "the water moves, not only the rings of the raindrops";

    const Surface_Z* channel = Surface_Z::Of(roof.GetNodeByName(Name_Z("CHANNEL")).Get());
    ASSERT_TRUE(channel);
    s32 nbFlowing = 0;
    for (s32 i = 0; i < channel->GetPatches().GetSize(); ++i) {
        Vec3f flow;
        // Patches without a flow are skipped, so the count after the loop is needed: without it, a
        // channel in which nothing flows would pass.
        if (!channel->GetMapAnimVector(u32(i), flow)) continue;
        EXPECT_LT(flow.y, 0) << i;
        ++nbFlowing;
    }
    EXPECT_GT(nbFlowing, 3);

    // Casts a line from a point at height 3 in each of four directions, and each must hit
    // something that the body query finds.
    for (const Vec3f& way : {VEC3F_LEFT, VEC3F_RIGHT, VEC3F_FRONT, VEC3F_BACK}) {
        ColLineResult_Z fence;
        const Vec3f high = {0.5f, 3, 0.5f};
        EXPECT_TRUE(roof.GetCollisionLines({high, high + way * 9}, fence, BodyQuery)) << "nobody falls off";
    }
}
