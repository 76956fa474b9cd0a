// The occluder in the tall chimney on the roof.
#include "Camera_Z.h"
#include "Hero.h"
#include "Occluder_Z.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "World_Z.h"
#include <gtest/gtest.h>

namespace {

// What one drawing gives to compare: the picture, and how many nodes were marked as drawn for it.
struct Sight {
    Picture picture;
    s32 nbDrawn = 0;
};

/// Draws the level again, with or without its occluder, while nothing in it moves.
Sight See(Play& play, bool occluded) {
    Viewport_Z& view = gData.MainRdr->GetViewport(0);
    World_Z& level = *view.GetWorld().Get();
    Node_Z& root = *level.GetRoot().Get();
    // Clears the marks of earlier drawings, or nodes that the occluder now hides would still be
    // counted.
    root.DisableFlag(NodeFlag::Drawn, true);
    play.SetDrawing(true);
    // A drawing reaches the screen some frames later, so the same view is drawn until it is the
    // one shown.
    for (s32 i = 0; i < Play::FramesUntilShown; ++i) {
        gData.MainRdr->BeginRender();
        view.UpdateFrustrum();
        // Follows UpdateFrustrum, so the occluder is applied to the current view. An empty handle
        // draws without one. The zero times passed below keep the scene still.
        view.GetCameraObject()->DoOcclusion(occluded ? level.GetOccluder() : Occluder_ZHdl());
        gData.MainRdr->Draw(0.0f);
        gData.MainRdr->EndRender(0.0f);
    }
    play.SetDrawing(false);
    Sight sight{shownPicture()};
    for (const Node_Z* node = &root; node; node = node->GetFollowing(&root))
        sight.nbDrawn += node->HasFlag(NodeFlag::Drawn);
    return sight;
}

// Counts pixels whose green differs by more than 4, so slight differences in shade are ignored.
// Both pictures must have the same size.
s32 CountChanges(const Picture& a, const Picture& b) {
    s32 count = 0;
    for (u32 y = 0; y < a.height; ++y)
        for (u32 x = 0; x < a.width; ++x) count += std::abs(a.At(x, y)[1] - b.At(x, y)[1]) > 4;
    return count;
}

} // namespace

TEST(TheTallChimney, SparesDrawingTheThingsBehindItAndThePictureStaysTheSame) {
    constexpr s32 Specks = 4; // a stray pixel may differ between two drawings
    // From behind and beside the chimney, the occluder must reduce the number of nodes drawn. From
    // above, at a height of 2.7, it must not.
    const struct {
        const char* name;
        Vec3f place, front;
        bool spares;
    } views[] = {{"behind", {-3.1f, 0.2f, -5.2f}, {0.3f, 0, 1}, true},
                 {"beside", {-3.6f, 0.2f, -4.7f}, {1, 0, 0.5f}, true},
                 {"above", {-3, 2.7f, -4.6f}, {0.3f, 0, 1}, false}};
    LevelPlay play("GUTTER");
    Hero nib(play);
    for (const auto& view : views) {
        SCOPED_TRACE(view.name);
        nib.PutAt(view.place, view.front);
        // Gives the camera time to follow Nib to his new place.
        play.Frames(10);
        play.Look(std::string("chimney_") + view.name);
        // Checked before See, which sets the occluder itself: the game must have chosen it during
        // normal play.
        EXPECT_TRUE(gData.MainRdr->GetViewport(0).GetCameraObject()->GetOccluder().IsValid());
        const Sight open = See(play, false), walled = See(play, true);
        // Compares two truths, so it also fails if nodes are spared in the view from above.
        EXPECT_EQ(walled.nbDrawn < open.nbDrawn, view.spares) << walled.nbDrawn << " of " << open.nbDrawn;
        EXPECT_LE(CountChanges(open.picture, walled.picture), Specks);
    }
}
