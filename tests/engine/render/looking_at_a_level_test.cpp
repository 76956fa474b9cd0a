// Running levels with an occluder of the test's own, with a lantern, and with commands for developers.
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "DrawInfo_Z.h"
#include "Hero.h"
#include "Occluder_Z.h"
#include "Omni_Z.h"
#include "Records.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "World_Z.h"
#include "ZoneWriter.h"
#include <gmock/gmock.h>
#include <set>

namespace {

Viewport_Z& View() { return gData.MainRdr->GetViewport(0); }

/// Gives the level an occluder that its record doesn't name: a square room with high walls.
struct Room : ManipulatorSceneDraw_Z {
    // The handle to the walls is a member and is created before this body runs, which then fills
    // the occluder from a record.
    Room(const Vec3f& middle, f32 half) : middle(middle), half(half) {
        constexpr f32 Height = 20;
        constexpr auto Wall = ZoneWriter::Wall;
        OccluderWriter record;
        // The corners go round the room in order, so each wall joins a point to the next and the
        // last wall closes the square. The second coordinate of a corner is the world's z.
        for (const Vec2f& corner : {Vec2f(-1, -1), Vec2f(1, -1), Vec2f(1, 1), Vec2f(-1, 1)})
            record.zones.points.push_back(middle + Vec3f(corner.x * half, Height, corner.y * half));
        record.zones.zones = {{middle.y + Height, {{0, 1, Wall}, {1, 2, Wall}, {2, 3, Wall}, {3, 0, Wall}}}};
        LoadRecord(*walls.Get(), record);
    }
    // The camera is given the occluder anew before a scene is drawn, as long as the room is
    // active.
    void BeforeDraw(const DrawInfo_Z& info) override { info.camera->DoOcclusion(walls); }
    // Looks at x and z only, as the walls are taken to be higher than anything inside.
    bool Holds(const Vec3f& point) const { return Abs(point.x - middle.x) < half && Abs(point.z - middle.z) < half; }

    const Vec3f middle;
    const f32 half;
    const Occluder_ZHdl walls{gData.ClassMgr->NewObject("Occluder_Z")};
};

/// The nodes that are drawn in the next frame.
std::set<const Node_Z*> DrawnNodes(Play& play) {
    Node_Z& root = *View().GetWorld().Get()->GetRoot().Get();
    // Clears the flag in the whole tree, so that after one frame it is set only on nodes drawn in
    // that frame.
    root.DisableFlag(NodeFlag::Drawn, true);
    play.Frame();
    std::set<const Node_Z*> drawn;
    for (const Node_Z* node = &root; node; node = node->GetFollowing(&root))
        if (node->HasFlag(NodeFlag::Drawn)) drawn.insert(node);
    return drawn;
}

// Tests the point as a sphere of radius 0, after taking it into camera space, where the frustum
// is.
bool IsInView(const Vec3f& point) {
    u32 planes = 0;
    return SphereVsFrustrum(View().GetCameraObject()->GetFrustrum(), {View().GetMatrixInv() * point, 0}, planes);
}

} // namespace

TEST(ALevel, HidesOnlyNodesBehindTheWallsOfAnOccluder) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    const Vec3f middle(0, 0, -2);
    // Allocated with new because it is handed over to a handle below. The reference stays in use
    // for switching the room on and off.
    Room& room = *new Room(middle, 1.9f);
    View().GetWorld().Get()->AddManipulatorSceneDraw(
        ManipulatorSceneDraw_ZHdl(gData.ClassMgr->CreateNewHandle(&room, Name_Z("ROOM"), -1, 0)));

    size_t nbLost = 0, nbKept = 0;
    for (const f32 heading : {0.0f, 0.8f, 1.9f, 3.3f, 5.2f}) {
        // Five directions from the same place, so that walls and nodes are seen from several
        // sides.
        nib.PutAt(middle, Quat(heading, VEC3F_UP) * VEC3F_FRONT);
        play.Frames(3);
        // Drawn without the room first, from the same pose, so that a difference between the two
        // sets comes from the walls.
        const std::set<const Node_Z*> open = DrawnNodes(play);
        if (heading == 0) play.Look("occluder_without");
        room.Activate();
        const std::set<const Node_Z*> walled = DrawnNodes(play);
        // Without this, a room that was never used would pass as one that hides nothing wrongly.
        ASSERT_EQ(View().GetCameraObject()->GetOccluder(), room.walls);
        if (heading == 0) play.Look("occluder_with");
        room.Deactivate();
        for (const Node_Z* node : open) {
            const Vec3f& centre = node->GetWorldSphere().Centre;
            nbLost += !walled.contains(node);
            // Only nodes whose centre is both inside the walls and in view are sure to be visible.
            // Others may be hidden rightly, so they only count as lost.
            if (!room.Holds(centre) || !IsInView(centre)) continue;
            ++nbKept;
            EXPECT_TRUE(walled.contains(node)) << centre.x << " " << centre.z << ", heading " << heading;
        }
    }
    // The totals over all directions make sure that the loop compared something and that the walls
    // did hide nodes.
    EXPECT_GT(nbKept, 5u);
    EXPECT_GT(nbLost, 20u);
}

TEST(ALevel, HasALanternThatSputtersAndShowsDevelopersItsState) {
    LevelPlay play("GUTTER");
    const Hero nib(play);
    const Omni_Z& lantern = *Omni_Z::Of(FindNode("LANTERN"));
    const auto burns = [&] { return lantern.HasFlag(ObjectFlag::SwitchedOn); };
    // Runs frames until the lantern goes out, for at most nine seconds of play. The checks that
    // follow make sense only in the dark phase, so a failure ends the test.
    ASSERT_TRUE(play.Until([&] { return !burns(); }, Play::FramesIn(9)));
    EXPECT_LT(lantern.GetEffectiveColor().x, 0.9f) << "its light has sunk before";
    EXPECT_TRUE(FindNode("LANTERN_HALO")->HasFlag(NodeFlag::Hidden));
    // It must burn again within half a second, and its halo has to follow it both ways.
    EXPECT_TRUE(play.Until(burns, Play::FramesIn(0.5f)));
    EXPECT_FALSE(FindNode("LANTERN_HALO")->HasFlag(NodeFlag::Hidden));

    ASSERT_TRUE(play.Run("GetMatrixUsage"));
    // The pattern asks for numbers that don't start with 0, so both nodes and bones must really
    // use matrices.
    EXPECT_THAT(play.report,
                testing::ContainsRegex("matrices in use, [1-9][0-9]* of them by nodes, [1-9][0-9]* by bones"));
    EXPECT_FALSE(play.Run("DisplayImage NOTHING"));
    // The display is switched on first, and it is still off after the video has been closed.
    EXPECT_TRUE(play.Run("DisplayFPS 1") && play.Run("MakeAVI") && play.Run("CloseAVI"));
    EXPECT_FALSE(gData.HasProgramFlag(ProgramFlag::DisplayFps)) << "a video is recorded without it";

    const World_ZHdl shown = View().GetWorld();
    // The view is emptied so that the command has to bring the world back by its name; the handle
    // above keeps it for comparison.
    View().SetWorld({});
    EXPECT_TRUE(play.Run("SetWorldToSplit GUTTER 1"));
    EXPECT_TRUE(gData.MainRdr->GetViewport(1).GetWorld().IsNull()) << "there is no second player";
    EXPECT_TRUE(play.Run("SetWorldToSplit GUTTER 0"));
    EXPECT_EQ(View().GetWorld(), shown);
    // Puts the world back whatever the command did, so that the last picture shows the level.
    View().SetWorld(shown);

    EXPECT_TRUE(play.Run("DisplayFPS 1") && play.Run("DisplaySTream 1"));
    play.Look("development");
}
