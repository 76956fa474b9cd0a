// Things that move by themselves in the attic: the puppet and its cord, the paper plane, the doll.
#include "AnimFrame_Z.h"
#include "AnimatedAgent_Z.h"
#include "Console_Z.h"
#include "SampleDisc.h"
#include "Skel_Z.h"
#include "VectorMatchers.h"
#include "Worlds.h"

namespace {

struct AtticMoves : testing::Test {
    // Waits until the level is there, then gives its things ten frames to get going.
    AtticMoves() {
        EXPECT_TRUE(play.Until([] { return Attic() != nullptr; }) && play.Frames(10));
    }
    // A complaint at any time during a test makes it fail at its end.
    ~AtticMoves() override { EXPECT_EQ(play.complaints, ""); }

    static const MixAnim_Z& Playing(const char* name) {
        return static_cast<AnimatedAgent_Z*>(Find(name).GetAgent().Get())->GetPlayer().Get()->GetLayer(0);
    }
    // Runs one frame, so that the command has taken effect when the test goes on.
    void Say(const char* line) {
        gData.Cons->InterpCommandLine(line);
        play.Frames(1);
    }

    EnginePlay play;
};

} // namespace

TEST_F(AtticMoves, ThePlaneCirclesTheLampNoseFirst) {
    const Node_Z& plane = Find("PLANE");
    const Vec3f lamp = Find("ORBIT").GetWorldTranslation();
    for (s32 i = 0; i < 5; ++i) {
        play.Seconds(0.6f);
        const Vec3f before = plane.GetWorldTranslation();
        play.Frames(1);
        Vec3f way = plane.GetWorldTranslation() - before;
        // Fails if the plane hasn't moved within the frame, as there is then no direction to
        // compare.
        ASSERT_TRUE(way.CNormalize());
        // Both vectors have length 1, so 0.95 allows about 18 degrees between the flight and the
        // nose.
        EXPECT_GT(way * (plane.GetWorldRotation() * VEC3F_FRONT), 0.95f);
        EXPECT_NEAR((before - lamp).HGetNorm(), 0.7f, 0.02f);
    }
    Say("REsetGame 1");
    EXPECT_LT(Attic()->GetAnimationOnNode(Node_ZHdl(plane.GetHandle())).Get()->GetTime(), 0.1f);
}

TEST_F(AtticMoves, ThePuppetWavesTwiceARoundWhileItsCordSways) {
    Say("FitOnObject PUPPET");
    // Starts near the beginning of a round, so that no wave is missed or counted half.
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
            // Counts only the frame in which the arm becomes bent: an arm bent for twenty frames
            // is one wave.
            waves += isBent && !wasBent;
            wasBent = isBent;
            sway = Max(sway, Vec3f(cord.GetRotation()).GetNorm());
            return Playing("PUPPET").time > 3;
        },
        400));
    EXPECT_EQ(waves, 2);
    EXPECT_GT(sway, 0.05f);
    EXPECT_LT(sway, 1.2f);
}

TEST_F(AtticMoves, NibPushesTheCordAside) {
    Say("FitOnObject PUPPET");
    Say("SwitchCameraUser 0");
    const Skel_Z& puppet = *Skel_Z::Of(&Find("PUPPET"));
    // The wind is the same after every reset.
    const auto tasselWithNibAt = [&](const char* line) {
        Say(line);
        // Nib is placed before the reset, so that both runs start alike and differ only in where
        // he stands.
        static_cast<AnimatedAgent_Z*>(Find("PUPPET").GetAgent().Get())->Reset();
        play.Seconds(1);
        // Takes the tip, 0.034 below the last bone of the cord, from the bone to the puppet and on
        // to the world.
        return Find("PUPPET").GetWorldMatrix() * puppet.FindNodeByName(Name_Z("DYN3"))->GetWorldMatrix() *
               Vec3f(0, -0.034f, 0);
    };
    const Vec3f alone = tasselWithNibAt("PlayerGotoCoord -1.1 0 2.1");
    EXPECT_GT(tasselWithNibAt("PlayerGotoCoord -0.8 0 2.1").x, alone.x + 0.002f);
}

TEST_F(AtticMoves, TheDollActsOnceHalfASecondAfterNibStepsOnTheRug) {
    Say("FitOnObject DOLL");
    Say("SwitchCameraUser 0");
    const Animation_ZHdl idle = Playing("DOLL").animation;
    Say("PlayerGotoCoord -0.9 0 1.7");
    play.Seconds(0.4f);
    EXPECT_EQ(Playing("DOLL").animation, idle);
    // Still idle after 0.4 seconds, the doll has to start within the next 0.48, which brackets the
    // half second.
    EXPECT_TRUE(play.Until([&] { return Playing("DOLL").animation != idle; }, Play::FramesIn(0.48f)));
    EXPECT_TRUE(play.Until([&] { return Playing("DOLL").animation == idle; }));
    // Two empty handles could be equal too, so the comparisons mean something only if this one is
    // valid.
    EXPECT_TRUE(idle.IsValid());
}
