// The pools of a level: effects, items and tufts.
#include "Bones_G.h"
#include "GameParticleMgr_G.h"
#include "Game_Z.h"
#include "Hero.h"
#include "ItemMgr_G.h"
#include "SampleDisc.h"
#include "Skel_Z.h"
#include <gtest/gtest.h>

namespace {

/// The nodes in the level that show that object and aren't hidden.
std::vector<Node_Z*> Shown(const char* object) {
    std::vector<Node_Z*> found;
    Node_Z* root = ItemMgr()->GetWorld()->GetRoot().Get();
    for (Node_Z* node = root; node; node = node->GetFollowing(root))
        if (node->GetObject() && node->GetObject()->GetName() == Name_Z(object) && !node->HasFlag(NodeFlag::Hidden))
            found.push_back(node);
    return found;
}

} // namespace

TEST(Effects, AreTakenFromThePoolAndGoBackWhenNobodyAsksForThem) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    GameParticleMgr_G& effects = *ParticleMgr();
    Node_Z *box = FindNode("BOX"), *rug = FindNode("RUG");
    const Name_Z grass("FX_RunGrass"), fire("FX_Burn");
    const auto agentOf = [&](const Name_Z& name, Node_Z* node) {
        return effects.GetParticlesAgent(GameParticleMgr_G::Request(name, node)).Get();
    };
    const s32 before = effects.GetNbAgents();
    EXPECT_GE(before, 12);

    // Two nodes get two of the effects that were made in advance; an unknown name gets none.
    ASSERT_TRUE(effects.PlayParticle(grass, box, true));
    ASSERT_TRUE(effects.PlayParticle(grass, rug, true));
    EXPECT_FALSE(effects.PlayParticle(Name_Z("FX_NOTHING"), box, true));
    EXPECT_EQ(effects.GetNbAgents(), before);
    ParticlesAgent_Z *onBox = agentOf(grass, box), *onRug = agentOf(grass, rug);
    EXPECT_NE(onBox, onRug);

    // An effect stops when nothing has requested it for three times its duration. This one lasts a second.
    for (s32 i = 0; i < Play::FramesIn(3.2f); ++i) effects.PlayParticle(grass, box, false), play.Frame();
    EXPECT_FALSE(onBox->IsPaused());
    EXPECT_TRUE(onRug->IsPaused());
    effects.KillParticleOnNode(box);
    EXPECT_TRUE(onBox->IsPaused());

    // An effect on a bone stops when StopParticle names its node and that bone, or only its node.
    Node_Z* body = nib.Agent().GetNode().Get();
    ASSERT_TRUE(effects.PlayParticle(fire, body, true, nullptr, Bone::Head, Skel_Z::Of(body)));
    ParticlesAgent_Z* burning = agentOf(fire, body);
    EXPECT_GT(burning->GetNode().Get()->GetWorldTranslation().y, 0.1f);
    effects.StopParticle(fire, body, Skel_Z::Of(body), Bone::LeftFoot);
    EXPECT_FALSE(burning->IsPaused());
    effects.StopParticle(fire, body, Skel_Z::Of(body), Bone::Head);
    EXPECT_TRUE(burning->IsPaused());
    ASSERT_TRUE(effects.PlayParticle(fire, body, true, nullptr, Bone::Head, Skel_Z::Of(body)));
    effects.StopParticle(fire, body);
    EXPECT_TRUE(burning->IsPaused());

    // An effect on `AnyBone` jumps from bone to bone.
    RegMessage_Z allOver = GameParticleMgr_G::Request(fire, body);
    allOver.skeleton = Handle_Z<Skel_Z>(Skel_Z::Of(body)->GetHandle());
    allOver.bone = GameParticleMgr_G::AnyBone;
    burning = effects.GetParticlesAgent(allOver).Get();
    f32 lowest = 1, highest = 0;
    for (s32 i = 0; i < 20; ++i) {
        play.Frame();
        const f32 height = burning->GetNode().Get()->GetWorldTranslation().y;
        lowest = Min(lowest, height), highest = Max(highest, height);
    }
    EXPECT_GT(highest - lowest, 0.05f);
}

TEST(Items, AreReusedOrAfterSomeSecondsDeletedTwoInAFrame) {
    LevelPlay play("SHED");
    ItemMgr_G& items = *ItemMgr();
    const Name_Z chip("CHIP");
    const auto nbInLevel = [](const std::vector<Agent_ZHdl>& agents) {
        return std::ranges::count_if(agents, [](auto& a) { return a.IsValid() && a.Get()->GetGame().IsValid(); });
    };
    items.Reset(); // empties the pool
    EXPECT_FALSE(items.UseItem(Name_Z("NOTHING")).IsValid());

    const std::vector<Agent_ZHdl> chips = {items.UseItem(chip), items.UseItem(chip), items.UseItem(chip),
                                           items.UseItem(chip)};
    EXPECT_EQ(Shown("CHIP").size(), 4u);
    items.LetItem(chips[1], Name_Z("NOTHING"));
    EXPECT_EQ(Shown("CHIP").size(), 4u);
    items.LetItem(chips[1], chip);
    EXPECT_EQ(Shown("CHIP").size(), 3u);
    EXPECT_EQ(items.UseItem(chip), chips[1]);
    EXPECT_EQ(Shown("CHIP").size(), 4u);

    for (s32 i = 0; i < 3; ++i) items.LetItem(chips[i]);
    play.Frames(240);
    EXPECT_EQ(nbInLevel(chips), 4);
    play.Frame();
    EXPECT_EQ(nbInLevel(chips), 2);
    play.Frame();
    EXPECT_EQ(nbInLevel(chips), 1);
    items.Reset();
    EXPECT_EQ(nbInLevel(chips), 0);
}

TEST(Tufts, GrowOnTheMossInFrontOfTheCameraAlwaysInTheSamePlaces) {
    LevelPlay play("SHED");
    Hero nib(play);
    const auto seenFrom = [&](const Place& place, const Vec3f& front) {
        nib.PutAt(place, front);
        play.Seconds(2.4f); // the camera comes to rest
        std::vector<std::pair<f32, f32>> places;
        for (const Node_Z* tuft : Shown("PROCEDURAL_1")) {
            const Vec3f at = tuft->GetWorldTranslation();
            places.emplace_back(at.x, at.z);
            const f32 distance = (at - nib.Camera().GetWorldTranslation()).GetNorm();
            EXPECT_NEAR(tuft->GetObjectDatas()->GetDfltColor().a, Clamp((4.5f - distance) / 1.125f, 0.0f, 1.0f), 0.02f);
        }
        std::ranges::sort(places);
        return places;
    };

    const auto near = seenFrom({0, 0, -1}, VEC3F_FRONT);
    play.Look("tufts");
    EXPECT_EQ(near.size(), 4u);
    // The moss reaches from x = -2 to 1.7, and from z = -0.4 to 2.7. Tufts grow at least 0.8 away from its edges.
    for (const auto& [x, z] : near) EXPECT_TRUE(x > -1.2f && x < 0.9f && z > 0.4f && z < 1.9f) << x << " " << z;

    EXPECT_LT(seenFrom({0, 0, -2.3f}, VEC3F_FRONT).size(), near.size());
    EXPECT_TRUE(seenFrom({0, 0, -2}, VEC3F_BACK).empty());
    EXPECT_EQ(seenFrom({0, 0, -1}, VEC3F_FRONT), near);
}
