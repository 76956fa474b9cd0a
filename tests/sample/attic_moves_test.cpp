// What moves by itself in the attic: the puppet and his cord, the paper plane, the doll.
#include "AnimFrame_Z.h"
#include "AnimatedAgent_Z.h"
#include "Console_Z.h"
#include "Play.h"
#include "Skel_Z.h"
#include "VectorMatchers.h"
#include "WorldManager_Z.h"

namespace {

struct AtticMoves : testing::Test {
    AtticMoves() {
        EXPECT_TRUE(play.Until([] { return Attic() != nullptr; }) && play.Frames(10));
    }
    ~AtticMoves() override { EXPECT_EQ(play.complaints, ""); }

    static World_Z* Attic() { return gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(Name_Z("ATTIC"))); }
    static Node_Z& Find(const char* name) { return *Attic()->GetNodeByName(Name_Z(name)).Get(); }
    static const MixAnim_Z& Playing(const char* name) {
        return static_cast<AnimatedAgent_Z*>(Find(name).GetAgent().Get())->GetPlayer().Get()->GetLayer(0);
    }
    void Say(const char* line) {
        gData.Cons->InterpCommandLine(line);
        play.Frames(1);
    }

    Play play{SAMPLE_DISC};
};

} // namespace

TEST_F(AtticMoves, ThePlaneCirclesTheLampNoseFirst) {
    const Node_Z& plane = Find("PLANE");
    const Vec3f lamp = Find("ORBIT").GetWorldTranslation();
    for (s32 i = 0; i < 5; ++i) {
        play.Frames(15);
        const Vec3f before = plane.GetWorldTranslation();
        play.Frames(1);
        Vec3f way = plane.GetWorldTranslation() - before;
        ASSERT_TRUE(way.CNormalize());
        EXPECT_GT(way * (plane.GetWorldRotation() * VEC3F_FRONT), 0.95f);
        EXPECT_NEAR((before - lamp).HGetNorm(), 0.7f, 0.02f);
    }
    Say("REsetGame 1");
    EXPECT_LT(Attic()->GetAnimationOnNode(Node_ZHdl(plane.GetHandle())).Get()->GetTime(), 0.1f);
}

TEST_F(AtticMoves, ThePuppetWavesTwiceARoundWhileHisCordSways) {
    Say("FitOnObject PUPPET");
    Find("PUPPET").GetAgent().Get()->Restore();
    ASSERT_TRUE(play.Until([] { return Playing("PUPPET").time < 0.5f; }));
    const Skel_Z& puppet = *Skel_Z::Of(&Find("PUPPET"));
    const BoneNode_Z &forearm = *puppet.FindNodeByName(Name_Z("RIGHTFOREARM")),
                     &cord = *puppet.FindNodeByName(Name_Z("DYN3"));
    s32 waves = 0;
    bool wasBent = false;
    f32 sway = 0;
    EXPECT_TRUE(play.Until(
        [&] {
            const bool isBent = forearm.GetRotation().z < -0.5f;
            waves += isBent && !wasBent;
            wasBent = isBent;
            sway = Max(sway, Vec3f(cord.GetRotation()).GetNorm());
            return Playing("PUPPET").time > 3;
        },
        400));
    EXPECT_EQ(waves, 2);
    EXPECT_GT(sway, 0.05f);
    EXPECT_LT(sway, 1.0f);
}
