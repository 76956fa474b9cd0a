/*
 * Checks that a sliding hero is slowed by the track of a slide mission. The same slide is measured
 * twice in one test, first on the bare level and then with a course laid along it, so the first
 * speed is the yardstick for the second.
 */
#include "ClassManager_Z.h"
#include "MissionVolumeAgent_G.h"
#include "NibPlay.h"
#include "Restage.h"
#include "Spline_Z.h"

namespace {

struct TinSlide : NibPlay {
    TinSlide() : NibPlay("GUTTER") {}

    /// Turns a volume of the level into a slide course with a straight track.
    void LayTrack(const Vec3f& from, const Vec3f& to) {
        const Handle_Z<Spline_Z> track(gData.ClassMgr->NewObject("Spline_Z"));
        DynArray_Z<Vec3f> points;
        points.Add(from);
        points.Add(to);
        track.Get()->BuildSpline(points);
        const Node_ZHdl son(gData.ClassMgr->NewObject("Node_Z"));
        son.Get()->SetObject(track.Get());
        Node_Z& volume = *FindNode("HEAT");
        volume.AddSon(son, true);
        // The volume takes this name before the command runs, because the command finds it by
        // name.
        volume.SetName(Name_Z("MISSION_GLISSADE1"), false);
        ASSERT_TRUE(play.Run("AddMISSION GUTTER MISSION_GLISSADE1"));
        Recast<MissionVolumeAgent_G>("MISSION_GLISSADE1");
    }
    f32 SpeedAfterASecond() {
        nib.PutAt(Top, {1, 0, 0});
        EXPECT_TRUE(Reaches(State::GLISMOVE) && play.Seconds(1)) << nib;
        return nib.Speed();
    }

    static constexpr Vec3f Top{-7.1f, 1.56f, -0.7f}, Foot{-2, 0, -0.7f};
};

TEST_F(TinSlide, SlowsTheHeroDownAgainstTheTrackOfACourse) {
    const f32 free = SpeedAfterASecond();
    // From Foot to Top, so the track runs against a slide that begins at Top.
    LayTrack(Foot, Top);
    EXPECT_LT(SpeedAfterASecond(), free / 2);
}

} // namespace
