/*
 * Throws acorns in the GARDEN level and follows them until they hit something or run out of time,
 * and looks at things that hang or sink there too. Take fetches the mover of an acorn, one of the
 * throw methods starts the flight, and a hidden node is the sign that the flight is over. Tests in
 * which Nib acts play whole frames, while others step the physics directly to check at exact
 * times. Take can return the same mover again after a flight, so a reference to it may stand for
 * the next acorn as well.
 */
#include "Bodies.h"
#include "ClassManager_Z.h"
#include "GameParticleMgr_G.h"
#include "IT_Break.h"
#include "IT_LinkObj.h"
#include "IT_Stone_G.h"
#include "ItemMgr_G.h"
#include "NibPlay.h"
#include "Records.h"
#include "RtcScriptAgent_G.h"
#include "Skel_Z.h"
#include "Strip.h"
#include "SystemDatas_Z.h"
#include "TextWriter.h"
#include "ThingTools_G.h"
#include "ThrownMove_G.h"
#include "UserDefine_Z.h"

namespace {

struct Thrown : NibPlay {
    Thrown() : NibPlay("GARDEN") {}

    static ThrownMove_G& Take() { return *ThrownMove_G::Of(ItemMgr()->UseItem(Name_Z("IT_PROJECTILE01")).Get()); }
    /// The speed for a flight of that many seconds, without drag.
    static Vec3f Aim(const Vec3f& from, const Vec3f& to, f32 time) {
        // The upward part makes up for gravity. In 0.5 s a thing falls 9.81 * 0.25 / 2 = 1.23, and
        // the additional speed of 2.45 lifts it by the same 1.23.
        return (to - from) / time + VEC3F_UP * (9.81f * time / 2);
    }
    static bool IsGone(const PhysicObj_G& body) { return body.IsNodeFlag(NodeFlag::Hidden); }
    static f32 AlphaOf(const PhysicObj_G& body) { return body.GetNode().Get()->GetObjectDatas()->GetDfltColor().a; }
};

TEST_F(Thrown, AnAcornHitsARunningNibAndCanThenBreakAVase) {
    Begin({4.6f, 0, 5.2f}, {-0.6f, 0, 0.8f});
    const s32 health = Health();
    ThrownMove_G& acorn = Take();
    const Vec3f hand = nib.Position() + Vec3f(0, 0.3f, 1.3f);
    {
        Strip film(play, "acorn_nib", 3);
        // Aims at the place where Nib stands before he runs off, so the acorn has to follow him to
        // hit.
        acorn.ThrowObjectFollowPlayer(hand, Aim(hand, nib.Position() + VEC3F_UP * 0.2f, 0.5f), {24, 0, 0});
        nib.Steer({1, 0, 0});
        ASSERT_TRUE(Reaches(State::IMPACT, Play::FramesIn(1.6f))) << nib;
        EXPECT_TRUE(IsGone(acorn));
        // The hand was 1.3 in front of him along z, so a large positive z points back to it.
        EXPECT_GT(Mover()->ImpactVector.z, 0.7f) << "the impact points towards the thrower";
        nib.LetGo();
        play.Seconds(0.4f);
    }
    EXPECT_EQ(Health(), health - 1);

    ASSERT_TRUE(nib.Rest());
    Begin({4.4f, 0, 5.3f}, {-0.6f, 0, 0.8f});
    ASSERT_EQ(&Take(), &acorn);
    Strip film(play, "acorn_vase", 3);
    const Vec3f from(4.2f, 0.3f, 5.6f);
    acorn.ThrowObject(from, Aim(from, Place("CROQUET_VASE").Where() + VEC3F_UP * 0.12f, 0.4f), VEC3F_NULL);
    nib.Steer({1, 0, 0}, 0.5f);
    ASSERT_TRUE(play.Until([&] { return IsGone(acorn); }, 40));
    EXPECT_TRUE(FindNode("CROQUET_VASE")->HasFlag(NodeFlag::Hidden));
    play.Frames(12);
}

TEST_F(Thrown, AThingThatStonesBreakReportsTheHitAndBreaksOnce) {
    // Counts the calls and does nothing else, so the vase stays whole and a second break would be
    // noticed.
    struct Watched : IT_Break {
        void OnHit() override { ++hits; }
        void Break(bool) override { ++breaks; }
        s32 hits = 0, breaks = 0;
    };
    Node_Z& node = *FindNode("CROQUET_VASE");
    LoadRecord(*const_cast<UserDefine_Z*>(node.GetUserDefine()), TextWriter{"STONE;BREAK_HITCALLBACK;"});
    const Game_ZHdl game = nib.Agent().GetGame();
    // Takes the vase's own agent out of the game before the counting one takes over the node, so
    // that two agents don't answer for the same vase.
    game.Get()->UnRegisterFromGame(node.GetAgent());
    Watched& vase = *new Watched;
    gData.ClassMgr->CreateNewHandle(&vase, Name_Z("WATCHED"), -1, 0);
    vase.UseNode(Node_ZHdl(node.GetHandle()));
    vase.RegisterWithGame(game);

    // From 0.4 above and with a speed of 1 downwards, the acorn needs about 0.2 s to the vase's
    // origin, well within the step of 0.4 s.
    Take().ThrowObject(node.GetWorldTranslation() + VEC3F_UP * 0.4f, VEC3F_DOWN, VEC3F_NULL);
    StepPhysics(0.4f);
    EXPECT_EQ(vase.hits, 1);
    EXPECT_EQ(vase.breaks, 1);
    vase.UnRegisterFromGame(game);
}

TEST_F(Thrown, AnAcornEndsOnTheGroundInACutsceneAfterItsTimeOrWithAReset) {
    const Vec3f from(5, 0.5f, 3.2f);
    ThrownMove_G& acorn = Take();
    acorn.ThrowObject(from, {0, 0, 1}, VEC3F_NULL);
    // A fall from 0.5 takes about 0.32 s, so the acorn is in flight after 0.25 s and has landed
    // after 0.4 s.
    StepPhysics(0.25f);
    EXPECT_FALSE(IsGone(acorn) || acorn.IsNodeFlag(NodeFlag::Collides));
    StepPhysics(0.15f);
    EXPECT_TRUE(IsGone(acorn));

    Take().ThrowObject(from, VEC3F_UP, VEC3F_NULL);
    RtcScriptAgent_G::IsPlayingRtc = true;
    StepPhysics(PhysicsFrame);
    // The flag is shared by the whole program, so it must be cleared before the next throw, which
    // would end at once otherwise.
    RtcScriptAgent_G::IsPlayingRtc = false;
    EXPECT_TRUE(IsGone(acorn));

    // A fast acorn draws a trail if the disc has one.
    const Name_Z trail("FX_LANCPIERRE_N01");
    const auto isTrailed = [&] {
        return ParticleMgr()->IsPlayingParticlesAgent(GameParticleMgr_G::Request(trail, acorn.GetNode().Get()));
    };
    // Gives an effect that is loaded the name of the trail, so that the request by name finds one.
    gData.SystemDatas->GetObjectByName(Name_Z("FX_Dash")).Get()->SetName(trail, false);
    // With 45 upwards the acorn climbs for about 4.6 s, so it is far from the ground during the 6
    // s that follow and its time alone can end the flight.
    Take().ThrowObject(from, VEC3F_UP * 45, VEC3F_NULL);
    StepPhysics(0.1f);
    EXPECT_TRUE(isTrailed());
    StepPhysics(4.8f);
    EXPECT_FALSE(isTrailed());
    EXPECT_EQ(AlphaOf(acorn), 1);
    StepPhysics(0.6f);
    // At 4.9 s the acorn was still opaque, at 5.5 s it is half faded, and at 6.05 s it must be
    // gone.
    EXPECT_FLOAT_EQ(AlphaOf(acorn), 0.5f);
    EXPECT_FALSE(IsGone(acorn));
    StepPhysics(0.55f);
    EXPECT_TRUE(IsGone(acorn));

    Take().ThrowObject(from, VEC3F_UP, VEC3F_NULL);
    const Node_ZHdl flying = acorn.GetNode();
    ASSERT_TRUE(play.Run("ResetGame 1"));
    StepPhysics(PhysicsFrame);
    EXPECT_FALSE(IsShown(flying.Get()) && flying.Get()->GetWorld());

    // After the reset, there is an acorn to throw again. Wind carries it along, but not the wind that a creature makes.
    for (const auto& [flags, drifts] : {std::pair(u32(FieldFlag::OfCreature), false), {0u, true}}) {
        ThrownMove_G& next = Take();
        next.ThrowObject(from, VEC3F_UP, VEC3F_NULL);
        StepPhysics(PhysicsFrame);
        Physics().AddForceField(nullptr, from, VEC3F_RIGHT, 10 * next.Mass, 0.05f, 1, flags);
        StepPhysics(0.2f);
        EXPECT_GT(next.GetPos().y, from.y - 0.1f);
        EXPECT_EQ(next.GetPos().x > from.x + 0.02f, drifts) << flags;
        StepPhysics(0.5f);
        // Thrown up from 0.5 with a speed of 1, the acorn lands after about 0.44 s, so it is down
        // before the next one is taken.
        EXPECT_TRUE(IsGone(next));
    }
}

TEST_F(Thrown, ALinkedAcornDanglesFromItsBoneAndFallsWhenItIsReleased) {
    Begin({5, 0, 3.2f});
    const Creatures_G& holder = Enter<Creatures_G>("Creatures_G", {7, 0, 3});
    // No class of agents has this mover, so the test gives it to an acorn.
    IT_DYNBASE_G& item = *Take().GetItem();
    // The old mover leaves the physics before it is replaced, and the new one gets its node before
    // it is added. The physics would otherwise hold a body that is no longer the item's, or one
    // without a node.
    Physics().RemovePWObj(item.GetBody());
    item.NewObjectMove("LinkedThrownMove_G");
    LinkedThrownMove_G& acorn = *static_cast<LinkedThrownMove_G*>(item.GetBody());
    acorn.SetNodeObject(item.GetNode());
    Physics().AddPWObj(&acorn);

    const Node_Z* figure = holder.GetNode().Get();
    // The bone's position is relative to the figure, so the figure's matrix takes it into the
    // world.
    const Vec3f grip = figure->GetWorldMatrix() * Skel_Z::Of(figure)->GetBoneNode(BoneId::Link)->GetWorldTranslation();
    acorn.SetMyPosAndRot(grip + Vec3f(0.1f, 0, 0), QUAT_NULL);
    acorn.holder = Handle_Z<CreaturesMove_G>(holder.GetMover()->GetHandle());
    acorn.bone = BoneId::Link, acorn.hangLength = 0.03f;
    // The acorn starts 0.1 to the side, and 12 s let its swinging die away.
    StepPhysics(12);
    EXPECT_FALSE(IsGone(acorn));
    // It rests a little lower than hangLength: its weight stretches the link by 9.81 / 2000, about
    // 0.005.
    EXPECT_LT((acorn.GetPos() - (grip + VEC3F_DOWN * (0.03f + 9.81f / 2000))).GetNorm(), 0.003f);

    acorn.holder = {};
    StepPhysics(0.5f);
    EXPECT_TRUE(IsGone(acorn));
}

TEST_F(Thrown, ReelAndHookDriftDownHangFromALinkAndAreHiddenByAReset) {
    PhysicObj_G &reel = BodyOf("BOBBIN"), &hook = BodyOf("HOOK");
    EXPECT_EQ(IT_LinkHamecon::instances.GetSize(), 1);
    reel.SetMyPosAndRot({4.2f, 0.5f, 6.4f}, QUAT_NULL);
    hook.SetMyPosAndRot({4.55f, 0.5f, 6.5f}, QUAT_NULL);
    // The anchor on the hook is 0.1 above its centre, and the fixed one is at height 0.6. They
    // meet at the start, so the hook stays at 0.5 while the reel, which has no link, sinks by 0.12
    // a second.
    hook.Links.Add({.AnchorA = {0, 0.1f, 0}, .AnchorB = {4.55f, 0.6f, 6.5f}});
    StepPhysics(2);
    EXPECT_NEAR(reel.GetPos().y, 0.5f - 2 * 0.12f, 0.02f);
    EXPECT_NEAR(hook.GetPos().y, 0.5f, 0.025f);
    Begin({4.3f, 0, 5.8f});
    play.Look("reel_and_hook");

    ASSERT_TRUE(play.Run("ResetGame 1"));
    play.Frames(3);
    EXPECT_TRUE(IsGone(reel) && IsGone(hook));
}

} // namespace
