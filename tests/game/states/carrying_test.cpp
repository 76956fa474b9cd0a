// Nib carries the things of the shed.
#include "Bones_G.h"
#include "ClassManager_Z.h"
#include "Enemies_G.h"
#include "FlatGround.h"
#include "IT_Carrying.h"
#include "Material_Z.h"
#include "Message_G.h"
#include "NibPlay.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "Strip.h"
#include "WildPlayer.h"

namespace {

// Plays scenes in the level SHED in which Nib picks things up, walks with them, uses them, puts
// them down or loses them, and checks where each thing ends up. A scene starts with Take, which
// brings him into a carrying state, then moves him or sends him an event, and reads the thing's
// place, alpha and flags from its node. The play, Nib and the level are shared by the steps of a
// scene, so a thing stays where the last step left it until ResetGame brings it home. Positions
// wanted for later comparison are therefore read before the first Take.
struct Carrying : NibPlay {
    Carrying() : NibPlay("SHED") {}

    // The result of each lookup is dereferenced at once, so the node must exist and its agent must
    // be an IT_Carrying.
    static IT_Carrying& Thing(const char* node) { return *AgentCast<IT_Carrying>(FindNode(node)->GetAgent().Get()); }
    static Vec3f At(const char* node) { return Place(node).Where(); }
    static f32 Alpha(const char* node) { return FindNode(node)->GetObjectDatas()->GetDfltColor().a; }

    // Puts him 0.17 short of the thing, on the side opposite to `front`, so that he faces it.
    // Covers end in CARRYHIDE instead of CARRYWAIT, hence the parameter. Reaching the state isn't
    // enough: he must also hold this very thing.
    bool Take(const char* thing, State then = State::CARRYWAIT, const Vec3f& front = VEC3F_FRONT) {
        Begin(Place(thing) + front * -0.17f, front);
        nib.Press(Pad::X);
        return Reaches(then) && nib.Carries(thing)();
    }
    bool PutDown() {
        nib.Press(Pad::B);
        return Reaches(State::CARRYENDDROP) && nib.Rest();
    }
    /// Moves him together with what he carries.
    void MoveTo(const Place& place, const Vec3f& front = VEC3F_FRONT) {
        // The rotation turns the front axis to `front`: with (-1, 0, 0) he makes a quarter turn,
        // with the default none.
        Mover()->SetMyPosAndRot(place.Where(), Quat(VEC3F_FRONT, front));
        play.Frames(3);
    }
};

TEST_F(Carrying, NibCarriesTheCrateToAnotherPlace) {
    const Vec3f start = At("CRATE");
    {
        Strip film(play, "crate_up", 2);
        ASSERT_TRUE(Take("CRATE")) << nib;
    }
    EXPECT_GT(At("CRATE").y, 0.02f);
    {
        Strip film(play, "crate_walk", 3);
        ASSERT_TRUE(nib.WalkTo(start + Vec3f(0.6f, 0, 0))) << nib;
        ASSERT_TRUE(Reaches(State::CARRYWAIT)) << nib;
        ASSERT_TRUE(PutDown()) << nib;
    }
    EXPECT_TRUE(nib.WentThrough({State::CARRYSTART, State::CARRYPICKUP, State::CARRYWAIT, State::CARRYWALK,
                                 State::CARRYEND, State::CARRYENDDROP, State::WAIT}))
        << nib;
    // The crate gets half a second to settle before its height is measured.
    play.Seconds(0.5f);
    EXPECT_NEAR(At("CRATE").y, 0, 0.005f);
    // The product of two vectors is their dot product, here the crate's distance along his line of
    // sight. It must lie more than 0.11 ahead, but within 0.3 in all, or he couldn't reach it
    // again without a step.
    EXPECT_GT((At("CRATE") - nib.Position()) * nib.Front(), 0.11f);
    EXPECT_LT(nib.DistanceTo("CRATE"), 0.3f);
    nib.Press(Pad::X);
    EXPECT_TRUE(Reaches(State::CARRYWAIT)) << "he can take it back from where he stands";
    // This happens while he holds the crate again, so changing the character has to release it
    // too.
    play.Run("ChangeCurrentPerso NIB");
    play.Seconds(1);
    EXPECT_NEAR(At("CRATE").y, 0, 0.005f) << "the next character leaves it on the ground";

    play.Run("ResetGame 1");
    EXPECT_EQ(At("CRATE"), start);

    // A mission's scent leads only to a thing that isn't hidden.
    for (const char* hatbox : {"HATBOX", "STOUT_HATBOX"}) {
        // Both boxes answer to the name HATBOX: with the first one hidden the second is still
        // found, and null comes only after both are hidden.
        EXPECT_NE(IT_Carrying::GetFirstActiveCarrying(Name_Z("HATBOX")), nullptr);
        FindNode(hatbox)->Hide(false);
    }
    EXPECT_EQ(IT_Carrying::GetFirstActiveCarrying(Name_Z("HATBOX")), nullptr);
}

TEST_F(Carrying, NibStepsBackFromAWallToPutAThingDown) {
    ASSERT_TRUE(Take("CRATE")) << nib;
    MoveTo({-2.9f, 0, -1.5f}, {-1, 0, 0});
    ASSERT_TRUE(PutDown()) << nib;
    // At x = -2.9 he is too near the wall to set the crate down ahead of him, so CARRYENDBACK must
    // come before CARRYEND.
    EXPECT_TRUE(nib.WentThrough({State::CARRYENDBACK, State::CARRYEND})) << nib;
    play.Seconds(0.5f);
    EXPECT_GT(At("CRATE").x, -2.96f);
    // The two bounds together prove the step back: the crate lies right of -2.96 and more than 0.1
    // beyond him, so he must stand right of -2.86, at least 0.04 from where he was put.
    EXPECT_LT(At("CRATE").x, nib.Position().x - 0.1f);
}

TEST_F(Carrying, NibKeepsTheCrateDownAStepButDropsItOffTheBench) {
    ASSERT_TRUE(Take("CRATE")) << nib;
    // The way down from 0.18 to the floor is low enough to count as walking, so he keeps his load.
    MoveTo({2.7f, 0.18f, 1.55f}, {-1, 0, 0});
    ASSERT_TRUE(nib.WalkTo({2.1f, 0, 1.55f})) << nib;
    EXPECT_TRUE(nib.Carries("CRATE")()) << nib;

    MoveTo({2.1f, 0.55f, 2.45f});
    nib.Steer({0, 0, -1});
    // From 0.55 he really falls, and the state FALL is what takes the crate from him.
    ASSERT_TRUE(Reaches(State::FALL)) << nib;
    EXPECT_FALSE(Thing("CRATE").IsCarriedByPlayer());
}

TEST_F(Carrying, AJumpThatWouldJustMissTheCrateStillLandsOnIt) {
    Begin(Place("CRATE") + Vec3f(0, 0, -0.17f));
    // He doesn't steer, so the jump goes straight up from 0.17 behind the crate. He must still
    // come to rest at about 0.12, on top of it, and not on the floor.
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(State::JUMP) && nib.Rest()) << nib;
    EXPECT_NEAR(nib.Position().y, 0.12f, 0.02f) << nib;

    // He can't lift what he stands on.
    nib.Press(Pad::X);
    EXPECT_TRUE(Reaches(State::PUNCH, 5)) << nib;
}

TEST_F(Carrying, TheHatboxHidesNibAndTakesOneHit) {
    const Vec3f start = At("HATBOX");
    {
        Strip film(play, "hatbox", 3);
        ASSERT_TRUE(Take("HATBOX", State::CARRYHIDE)) << nib;
        ASSERT_TRUE(nib.WalkTo(start + Vec3f(-0.6f, 0, 0))) << nib;
        ASSERT_TRUE(Reaches(State::CARRYHIDE) && Plays(Anim::CoverWait)) << nib;
        play.Seconds(0.24f);
    }
    // A second CARRYWALK in the list would mean that he stopped and started again on the way.
    EXPECT_THAT(nib.States(), testing::Contains(State::CARRYWALK).Times(1)) << "he must not stutter: " << nib;
    // A cover sits over him, not ahead of him like the crate, so the two positions nearly agree.
    EXPECT_LT((At("HATBOX") - nib.Position()).GetNorm(), 0.02f);

    const s32 health = Health();
    // The blow costs the hatbox instead of health: he is back in WAIT with empty hands, and the
    // box is invisible.
    Hit(CreatureEvent::Blow);
    ASSERT_TRUE(Reaches(State::WAIT, 3)) << nib;
    EXPECT_EQ(Health(), health);
    EXPECT_EQ(Alpha("HATBOX"), 0);

    // The hatbox doesn't come back while he stands in its place, and he can't take it before it has faded in.
    nib.PutAt(start + Vec3f(0, 0, -0.17f));
    play.Seconds(2);
    EXPECT_TRUE(Thing("HATBOX").IsAway());
    // Half a unit from its home is far enough to let it return, while 0.17 was not.
    nib.PutAt(start + Vec3f(0, 0, -0.5f));
    ASSERT_TRUE(play.Until([] { return Alpha("HATBOX") > 0; }, 10));
    EXPECT_LT((At("HATBOX") - start).GetNorm(), 0.01f);
    nib.PutAt(start + Vec3f(0, 0, -0.17f));
    // He stands within reach again, but the box is only partly faded in, so it isn't offered to
    // him until its alpha is 1.
    EXPECT_FALSE(IT_Carrying::CollisionWithPlayer(*Mover()));
    ASSERT_TRUE(play.Until([] { return Alpha("HATBOX") == 1; }, Play::FramesIn(1.2f)));
    EXPECT_TRUE(IT_Carrying::CollisionWithPlayer(*Mover()));
}

TEST_F(Carrying, ATeleportZoneSendsAThingHomeOnceItIsPutDown) {
    const Vec3f start = At("CRATE");
    ASSERT_TRUE(Take("CRATE")) << nib;
    ASSERT_TRUE(nib.WalkTo(start + Vec3f(0.5f, 0, 0)) && Reaches(State::CARRYWAIT)) << nib;
    // The message arrives while he carries the crate. It has to be remembered: nothing happens for
    // a second, and the crate vanishes only after he has put it down.
    ScriptMgr().Send(msg_teleport_zone, &Thing("CRATE"));
    play.Seconds(1);
    EXPECT_FALSE(Thing("CRATE").IsAway());
    ASSERT_TRUE(PutDown()) << nib;
    ASSERT_TRUE(play.Until([] { return Thing("CRATE").IsAway(); }, 20));

    // A reset also brings back a thing that has disappeared.
    play.Run("ResetGame 1");
    // He takes it right after the reset, and its alpha must still get to 1 while it is in his
    // hands.
    EXPECT_TRUE(Take("CRATE")) << nib;
    play.Seconds(1.2f);
    EXPECT_EQ(Alpha("CRATE"), 1);
}

TEST_F(Carrying, AThingComesBackFromDeepWaterButNotFromAPuddleOrBelowATank) {
    const Vec3f start = At("CRATE"), pond = start + Vec3f(0.6f, 0, 0);
    // He waits a whole unit away, because a thing doesn't come back while he stands in its place.
    Begin(start + Vec3f(0, 0, -1));
    const Node_ZHdl water(gData.ClassMgr->NewObject("Node_Z"));
    water.Get()->SetObject(
        Object_ZHdl(gData.ClassMgr->CreateNewHandle(new FlatGround(PrimitiveFlag::Liquid, 0.3f), Name_Z("POND"), -1, 0))
            .Get());
    FindNode("SUB_ROOT")->AddSon(water, false);

    IT_Carrying& crate = Thing("CRATE");
    // The crate is released 1 above its pond. A surface at 0.4 is too shallow to take it, one at
    // 1.2 is already above it like the bottom of a tank, and only the one at 0.7 is both crossed
    // and deep enough.
    for (const auto& [level, sinks] : {std::pair(0.4f, false), {1.2f, false}, {0.7f, true}}) {
        water.Get()->SetFromWorldTrans(pond + VEC3F_UP * level);
        water.Get()->Update();
        crate.GetThrowMove()->ResetPosAndRot(pond + VEC3F_UP, QUAT_NULL);
        crate.GetThrowMove()->UnLinkThrow({.gravity = -5, .floorFactor = 0});
        crate.EnableFlag(AgentFlag::KeptBySuspend);
        crate.Restore();
        // Until answers whether the crate went away within a second, so one line checks both the
        // cases that sink and those that don't.
        EXPECT_EQ(play.Until([&] { return crate.IsAway(); }, Play::FramesIn(1)), sinks) << level;
    }
    ASSERT_TRUE(play.Until([] { return Alpha("CRATE") == 1; }));
    EXPECT_LT((At("CRATE") - start).GetNorm(), 0.02f);
}

TEST_F(Carrying, AThingStaysWhereItLandsButComesBackWhenItFallsPastAllGround) {
    const Vec3f start = At("CRATE");
    const auto isAway = [] { return Thing("CRATE").IsAway(); };
    ASSERT_TRUE(Take("CRATE")) << nib;
    MoveTo(start + VEC3F_UP * 30);
    Thing("CRATE").StopCarryObject(false, false);
    // A long fall alone doesn't make it lost: from 30 up there is still ground below, and it must
    // lie there after five seconds.
    EXPECT_FALSE(play.Until(isAway, Play::FramesIn(5)));
    EXPECT_NEAR(At("CRATE").y, 0, 0.01f);

    for (const bool thrown : {false, true}) {
        play.Run("ResetGame 1");
        ASSERT_TRUE(Take("CRATE")) << nib;
        // There is no ground to land on here. In the first round he falls with the crate in his
        // hands, in the second it is thrown before that, and both ways must bring it home.
        MoveTo({60, 0, 60});
        if (thrown) Thing("CRATE").StopCarryObject(true, false);
        ASSERT_TRUE(play.Until(isAway)) << thrown << nib;
        ASSERT_TRUE(play.Until([] { return Alpha("CRATE") == 1; }));
        EXPECT_LT((At("CRATE") - start).GetNorm(), 0.02f);
    }
}

TEST_F(Carrying, TheBroomBreaksAVaseAndIsLostInATrap) {
    ASSERT_TRUE(Take("BROOM")) << nib;
    MoveTo(Place("LUMBER_VASE1") + Vec3f(0, 0, -0.25f));
    Strip film(play, "broom", 2);
    // With a stick in his hands X swings it instead of picking something up, and he keeps it
    // afterwards, so he ends in CARRYWAIT.
    nib.Press(Pad::X);
    ASSERT_TRUE(Reaches(State::CARRYUSESTICK) && Reaches(State::CARRYWAIT)) << nib;
    EXPECT_TRUE(FindNode("LUMBER_VASE1")->HasFlag(NodeFlag::Hidden));

    // From the seed box the broom reaches a tall creature.
    MoveTo({2.58f, 0.18f, 1.55f}, {-1, 0, 0});
    // The creature stands 0.3 ahead of him and 0.18 lower.
    const Creatures_G& other = Enter<Creatures_G>("Friends_G", {2.28f, 0, 1.55f});
    nib.Press(Pad::X);
    EXPECT_TRUE(play.Until([&] { return other.GetMover()->ImpactDamage == 1; }, Play::FramesIn(0.48f))) << nib;
    ASSERT_TRUE(Reaches(State::CARRYWAIT)) << nib;

    MoveTo({0, 0, -2.6f});
    nib.Steer(VEC3F_FRONT);
    ASSERT_TRUE(Reaches(State::CARRYWALK)) << nib;
    nib.Press(Pad::X);
    // While he walks the swing has an animation of its own, and he needn't stop for it.
    EXPECT_TRUE(Plays(Anim::StickSwingMoving, 3)) << nib;
    nib.LetGo();
    ASSERT_TRUE(Reaches(State::CARRYWAIT) && PutDown()) << nib;
    EXPECT_TRUE(FindNode("BROOM")->HasFlag(NodeFlag::Collides));

    play.Run("ResetGame 1");
    ASSERT_TRUE(Take("BROOM")) << nib;
    MoveTo({0, 0, -2.6f});
    // The trap is 0.3 ahead of him, within the reach of the broom.
    CreaturesMove_G& trap = *Enter<Enemies_G>("Enemies_G", {0, 0, -2.3f}).GetMover();
    trap.PCom_AddCommand(true, {.type = CommandType::Tapette});
    const s32 health = Health();
    nib.Press(Pad::X);
    // He comes to rest with empty hands, not in CARRYWAIT, because the trap has taken the broom.
    // It costs him no health.
    ASSERT_TRUE(Reaches(State::CARRYUSESTICK) && nib.Rest()) << nib;
    EXPECT_TRUE(trap.Dead);
    EXPECT_TRUE(FindNode("BROOM")->HasFlag(NodeFlag::Hidden));
    EXPECT_EQ(Health(), health);
}

TEST_F(Carrying, TheFireworkBurstsFiveSecondsAfterItIsPutDownAndComesBack) {
    const Vec3f start = At("FIREWORK");
    ASSERT_TRUE(Take("FIREWORK")) << nib;
    MoveTo(Place("LUMBER_VASE1") + Vec3f(0, 0, -0.5f));
    nib.Press(Pad::B);
    ASSERT_TRUE(Reaches(State::CARRYENDDROP)) << nib;
    // The fuse runs from the moment he puts it down: after 4.3 seconds it must turn black within
    // ten frames, and the burst must throw him within another 0.88, which makes about five
    // seconds.
    play.Seconds(4.3f);
    Strip film(play, "firework", 2);
    // The reference stays bound to the material, so the condition below sees its colour change
    // from frame to frame.
    const Material_Z& paper = *Skel_Z::Of(FindNode("FIREWORK"))->GetMaterial(MaterialId::Bomb);
    EXPECT_TRUE(play.Until([&] { return paper.GetDiffuse() == VEC3F_NULL; }, 10));
    EXPECT_FALSE(Thing("FIREWORK").IsAway());
    ASSERT_TRUE(Reaches(State::IMPACT, Play::FramesIn(0.88f))) << nib;
    EXPECT_TRUE(FindNode("LUMBER_VASE1")->HasFlag(NodeFlag::Hidden));
    // The second vase shows that the burst has a limited reach.
    EXPECT_FALSE(FindNode("LUMBER_VASE2")->HasFlag(NodeFlag::Hidden));
    ASSERT_TRUE(play.Until([] { return !Thing("FIREWORK").IsAway(); }, Play::FramesIn(1.2f)));
    EXPECT_LT((At("FIREWORK") - start).GetNorm(), 0.01f);
}

TEST_F(Carrying, AShieldTakesBlowsButNoFire) {
    ASSERT_TRUE(Take("STOUT_HATBOX", State::CARRYHIDE, {1, 0, 0})) << nib;
    Hit(CreatureEvent::Blow);
    play.Frames(3);
    // The plain hatbox would be gone by now and Nib in WAIT; the stout one stays on him.
    EXPECT_EQ(nib.GetState(), State::CARRYHIDE);
    {
        Strip film(play, "hatbox_off", 2);
        ASSERT_TRUE(nib.WalkTo({-1.9f, 0, -2.55f}) && PutDown()) << nib;
    }
    ASSERT_TRUE(Take("STOUT_HATBOX", State::CARRYHIDE)) << nib;
    Hit(CreatureEvent::FireHit);
    ASSERT_TRUE(Reaches(State::IMPACT, 3)) << nib;
    // Fire gets through to him. He drops the box, but it remains in the level and doesn't vanish.
    EXPECT_FALSE(Thing("STOUT_HATBOX").IsAway() || Thing("STOUT_HATBOX").IsCarriedByPlayer());
}

TEST_F(Carrying, NibSlidesOnSoapAndWadesThroughSyrupWithALoad) {
    ASSERT_TRUE(Take("CRATE")) << nib;
    MoveTo(Place("LEAKED_SYRUP") + Vec3f(0, 0, -0.15f));
    nib.Steer(VEC3F_FRONT);
    play.Seconds(0.7f);
    // The load doesn't change the limit: in syrup he moves at the speed set for sticky ground.
    EXPECT_NEAR(nib.Speed(), Mover()->GetPlayerPP(Slot::StickyRunSpeed), 0.05f) << nib;

    nib.LetGo();
    ASSERT_TRUE(Reaches(State::CARRYWAIT)) << nib;
    MoveTo(Place("LEAKED_SOAP") + Vec3f(-0.22f, 0, 0), {1, 0, 0});
    nib.Steer({1, 0, 0});
    play.Seconds(0.3f);
    nib.LetGo();
    play.Seconds(0.35f);
    // The stick has been free for 0.35 seconds and his own drive is nearly gone, yet he still
    // moves: this is the slide. He counts as walking for as long as it lasts.
    EXPECT_LT(Mover()->RunForce.GetNorm(), 0.1f);
    EXPECT_GT(nib.Speed(), 0.1f) << nib;
    EXPECT_EQ(nib.GetState(), State::CARRYWALK);
}

TEST_F(Carrying, AHitATeleportOrAMissionEmptiesNibsHands) {
    const std::function<void()> deeds[] = {
        [&] { ScriptMgr().Send(msg_bones_touch, &nib.Agent()); },
        [&] { nib.Agent().DoTeleportTo(At("Plot1"), QUAT_NULL); },
        [&] { Mover()->StartMissionNonInteractiveState(); },
    };
    for (const auto& deed : deeds) {
        // The deeds leave him and the crate in different places, so each starts from a fresh
        // level.
        play.Run("ResetGame 1");
        ASSERT_TRUE(Take("CRATE")) << nib;
        deed();
        play.Frames(2);
        ASSERT_TRUE(nib.Rest()) << nib;
        EXPECT_FALSE(Thing("CRATE").IsCarriedByPlayer()) << nib;
    }
}

TEST_F(Carrying, AThingOnACrateStaysBehind) {
    const Vec3f start = At("CRATE");
    ObjectThrow_Z& upper = *Thing("FIREWORK").GetThrowMove();
    upper.ResetPosAndRot(start + VEC3F_UP * 0.2f, QUAT_NULL);
    upper.UnLinkThrow({.floorFactor = 0});
    Begin(start + Vec3f(0, 0, -0.17f));
    play.Seconds(0.5f);
    // Having landed on the crate, the firework hangs below its node and would move along with it.
    // Without this link the rest of the scene would show nothing.
    ASSERT_EQ(FindNode("FIREWORK")->GetParent(), FindNode("CRATE"));

    Thing("CRATE").CarryObject(Mover());
    Mover()->Request(State::CARRYPICKUP);
    ASSERT_TRUE(Reaches(State::CARRYWAIT)) << nib;
    MoveTo(start + Vec3f(0, 0, -0.6f));
    play.Seconds(0.7f);
    // He is 0.6 back with the crate, while the firework has stayed near the old place and dropped
    // to the floor.
    EXPECT_LT((At("FIREWORK") - start).HGetNorm(), 0.2f);
    EXPECT_NEAR(At("FIREWORK").y, 0, 0.01f);
}

TEST_F(Carrying, RandomPlayLosesNothingThroughWallsOrTheFloor) {
    WildPlayer wild(play, 3, {.low = {-3, -0.1f, -3}, .high = {3, 1.8f, 3}});
    for (const char* thing : {"CRATE", "BROOM", "HATBOX", "FIREWORK"}) {
        SCOPED_TRACE(thing);
        play.Run("ResetGame 1");
        // The four things end in different states when held, CARRYWAIT or CARRYHIDE, so the scene
        // waits for the pickup that comes before either.
        ASSERT_TRUE(Take(thing, State::CARRYPICKUP)) << nib;
        // He starts 0.2 from x = -3 and faces it, where a thing held ahead of him is most likely
        // to get through.
        MoveTo({-2.8f, 0, -1.5f}, {-1, 0, 0});
        ASSERT_TRUE(wild.Plays(5));
        EXPECT_GT(At(thing).x, -3);
        EXPECT_GT(At(thing).y, -0.02f);
    }
}

TEST(CarryAnims, AThingOfSeveralKindsUsesTheFirstThatHasAnAnimation) {
    using namespace CarryKind;
    EXPECT_EQ(CarryAnim(CarryMove::Walk, Cover | Stick), Anim::CoverWalk);
    // Cover comes before Stick, as the walk shows, but has no animation for the end, so the search
    // goes on to Stick.
    EXPECT_EQ(CarryAnim(CarryMove::End, Cover | Stick), Anim::StickEnd);
    EXPECT_EQ(CarryAnim(CarryMove::Drop, Glider | Small), Anim::GliderDrop);
    EXPECT_EQ(CarryAnim(CarryMove::EndBack, Glider | Small), Anim::SmallEndBack);
    // If none of its kinds has the animation, the general one for carrying is used.
    EXPECT_EQ(CarryAnim(CarryMove::EndBack, Glider), Anim::CarryEndBack);
}

} // namespace
