// How walkers find their way along wandering paths.
#include "MissionDef_G.h"
#include "NibPlay.h"
#include "Spline_Z.h"
#include "WanderingPath_G.h"
#include "WanderingTools_G.h"

namespace {

struct Wandering : NibPlay {
    /// Adds a node of the level to the table of paths.
    static WanderingSpline_G& Add(const char* node) {
        auto& splines = WanderingPath().splines;
        WanderingSpline_G& way = splines[splines.Add({})];
        way.spline = Handle(node);
        return way;
    }
    static Node_ZHdl Handle(const char* node) { return Node_ZHdl(FindNode(node)->GetHandle()); }
    static Vec3f PointOf(const char* spline, f32 ratio) {
        Vec3f point;
        static_cast<const Spline_Z*>(FindNode(spline)->GetObject())->GetValueOnTrack(Handle(spline), ratio, point);
        return point;
    }

    Wandering() : NibPlay("SHED") {}
};

TEST_F(Wandering, AWalkerStartsAtTheNearestEndOfAPathAndGoesOnFromTheOtherEnd) {
    CreaturesMove_G* c = Mover();
    EXPECT_FALSE(PST_TOOL_GetNearestWanderingSpline(c));
    EXPECT_FALSE(PST_TOOL_SetUpWanderingSpline(c) || PST_TOOL_GetNextWanderingSpline(c) ||
                 PST_TOOL_CondMissionSpline(c));

    Add("Plot1"); // isn't a spline
    Add("AISLE_BACK");
    WanderingSpline_G::End& far = Add("AISLE").end;
    far.anim = 2;
    far.wait = 1.5f;
    far.next.Add({0, Handle("AISLE")});
    far.next.Add({1, Handle("AISLE_BACK")});

    nib.PutAt(PointOf("AISLE", 0.1f));
    ASSERT_TRUE(PST_TOOL_GetNearestWanderingSpline(c) && PST_TOOL_SetUpWanderingSpline(c));
    EXPECT_EQ(c->WanderIndex, 2);
    EXPECT_TRUE(c->WanderForward);
    EXPECT_EQ(PST_TOOL_GetWanderingSplineAnim(c), 2);
    EXPECT_EQ(PST_TOOL_GetWanderingSplineWait(c), 1.5f);

    // The end of a path can name a mission that must be open. Until it is, the walker has to wait there.
    EXPECT_TRUE(PST_TOOL_CondMissionSpline(c));
    EXPECT_FALSE(PST_TOOL_HasCondMissionSpline(c));
    const MissionDef_G untouched({});
    far.openMission = &untouched;
    EXPECT_TRUE(PST_TOOL_HasCondMissionSpline(c) && PST_TOOL_CondMissionSplineWin(c));
    EXPECT_FALSE(PST_TOOL_CondMissionSpline(c));

    // The walker enters the next path at its end, and walks it backwards. At its start, no other path follows.
    nib.PutAt(PointOf("AISLE", 1));
    ASSERT_TRUE(PST_TOOL_GetNextWanderingSpline(c) && PST_TOOL_SetUpWanderingSpline(c));
    EXPECT_FALSE(c->WanderForward);
    EXPECT_FALSE(PST_TOOL_GetNextWanderingSpline(c));
    EXPECT_EQ(c->WanderIndex, 1);
}

} // namespace
