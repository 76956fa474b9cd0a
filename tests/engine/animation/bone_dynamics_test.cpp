/*
 * Hangs a short stalk on a figure, lets frames run and looks where its tip ends up. The stalk's
 * behaviour comes from a text resource, which BuildStalk loads before the skeleton whose bone
 * names it. Tests then act on the node, the player or the bone's flags, and read END, whose
 * position leaves out the translation of the node.
 */
#include "DynamicAnim2_Z.h"
#include "Figures.h"
#include "TextWriter.h"
#include "UserDefine_Z.h"
#include "VectorMatchers.h"

namespace {

struct Dynamics : Figures {
    /// Builds a horizontal stalk of length 0.1, with a bone called END at its tip.
    void BuildStalk(const char* text) {
        Load<UserDefine_Z>("UserDefine_Z", "TEXT", TextWriter{text});
        Build({.bones = {{"BASE"}, {.name = "STALK", .parent = 0, .text = "TEXT"}, {"END", 1, {0.1f, 0, 0}}}});
    }
    Vec3f Settled() { return world.Run(120), At("END"); }
};

} // namespace

TEST_F(Dynamics, ReadTheirSettingsFromTheBonesText) {
    BuildStalk("DYN_XFILTER 150;DYN_TENSION -5;DYN_VCOL 30;DYN_MVRATIO 250;DYN_STATICROTATION");
    // Shares are given in percent and lengths in thousandths: 30 becomes 0.03 and 250 becomes 2.5.
    // The filter is held at 1 at most, so 150 gives 1, and the tension at 0 at least, so -5 gives
    // 0.
    const auto settings = DynamicAnim2_Z::Settings::Of(Bone("STALK"));
    EXPECT_EQ(settings.xFilter, 1);
    EXPECT_EQ(settings.tension, 0);
    EXPECT_EQ(settings.groundDistance, 0.03f);
    EXPECT_EQ(settings.movementRatio, 2.5f);
    EXPECT_TRUE(settings.staticRotation);
    // The text has settings but no DYNAMICON, and settings alone don't make a skeleton dynamic.
    EXPECT_FALSE(DynamicAnim2_Z::IsSkelDynamic(skel));
}

TEST_F(Dynamics, SagUntilTheSpringCarriesTheWeight) {
    BuildStalk("DYNAMICON;DYN_MOVETENSION 0");
    Vec3f expected(0.1f, -9.81f / 200, 0);
    expected.Normalize();
    // The stalk keeps its length of 0.1, so ten times the tip's position has length 1 and can be
    // compared with a direction. The tip rests near (0.090, -0.044, 0).
    EXPECT_THAT(Settled() * 10, IsAt(expected));

    // A jump to another place doesn't make the stalk swing.
    node.SetTranslation({0, 0, 30});
    node.Changed();
    world.Run(3);
    EXPECT_NEAR(At("END").z, 0, 1e-4f);
}

TEST_F(Dynamics, SwingEvenWhenThePlayerGetsTheirSkeletonLate) {
    BuildStalk("DYNAMICON;DYN_MOVETENSION 0");
    // The figure's own player is put to rest, so any sagging must come from the late one, which is
    // activated before it has a node.
    agent->Suspend();
    PlayAnim_Z& late = *PlayAnim_ZHdl(world.Create("PlayAnim_Z", "LATE")).Get();
    late.Activate();
    late.SetNode(Node_ZHdl(node.GetHandle()));
    EXPECT_LT(Settled().y, -0.04f);
}

TEST_F(Dynamics, LagBehindAndKeepAboveTheGround) {
    BuildStalk("DYNAMICON;DYN_VCOL 20");
    player->SetVColGroundNormal(VEC3F_UP);
    EXPECT_NEAR(Settled().y, 0.02f, 0.001f);
    for (s32 frame = 0; frame < 30; ++frame) {
        node.SetTranslation({0, 0, f32(frame) * 0.02f});
        node.Changed();
        world.Run(1);
    }
    // The node moves 0.02 forwards in each of 30 frames. The tip's z is relative to the node, so a
    // negative value means that it trails.
    EXPECT_LT(At("END").z, -0.02f);
}

TEST_F(Dynamics, FollowForcesWhileTheyAreSwitchedOn) {
    BuildStalk("DYNAMICON");
    const auto under = [&](auto force) {
        // The force is added again before every frame, as it doesn't last: without it the stalk
        // settles back to 0 below.
        for (s32 frame = 0; frame < 40; ++frame) force(), world.Run(1);
        return At("END").z;
    };
    const auto push = [&] { player->AddSphericForce({{0.1f, 0, -0.1f}, 0.5f}, 10, 1); };
    EXPECT_GT(under(push), 0.03f);
    EXPECT_LT(under([&] { player->AddConicForce({0, 0, -1}, VEC3F_BACK, 10, 0.9f, 0.5f, 2, 1); }), -0.03f);
    EXPECT_NEAR(Settled().z, 0, 0.001f);
    Bone("STALK").DisableBoneFlag(BoneFlag::DynamicOn);
    EXPECT_NEAR(under(push), 0, 0.001f);
    Bone("STALK").EnableBoneFlag(BoneFlag::DynamicOn);
    agent->Suspend();
    EXPECT_NEAR(under(push), 0, 0.001f);
}

TEST_F(Dynamics, TakeShortStepsForChainsOfThreeAndSurviveBonesOfNoLength) {
    Load<UserDefine_Z>("UserDefine_Z", "TEXT", TextWriter{"DYN_PARENTTENSION 50"});
    SkeletonWriter chain{.bones = {{"BASE"}, {"DYN3", 0}, {"DYN2", 1}, {"DYN1", 2}}};
    for (SkeletonWriter::Bone& bone : chain.bones) bone.text = "TEXT";
    Build(chain);
    world.Run(10);
    // A direction can't be worked out from a bone of no length. A rotation spoilt by such a
    // division would fail this comparison.
    EXPECT_THAT(Bone("DYN1").GetWorldRotation() * VEC3F_UP, IsAt(0, 1, 0));
    DynamicAnim2_Z& dynamics = *Handle_Z<DynamicAnim2_Z>(world.Create("DynamicAnim2_Z", "CHAIN")).Get();
    dynamics.SetSkel(player->GetSkel());
    EXPECT_EQ(dynamics.GetStepLength(), 0.012f);
}
