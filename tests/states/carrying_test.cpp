// Nib and what he can carry in the shed.
#include "IT_Carrying.h"
#include "Message_G.h"
#include "NibPlay.h"
#include "Skel_Z.h"
#include "Strip.h"

namespace {

// Plays in the shed, with helpers that take a thing, put it down and read its position and
// opacity. Several of them use a node without a check, so the name must exist in that level.
struct Carrying : NibPlay {
    Carrying() : NibPlay("SHED") {}

    static IT_Carrying& Thing(const char* node) { return *AgentCast<IT_Carrying>(FindNode(node)->GetAgent().Get()); }
    static Vec3f At(const char* node) { return Place(node).Where(); }
    static f32 Alpha(const char* node) { return FindNode(node)->GetObjectDatas()->GetDfltColor().a; }

    // Starts him 0.17 short of the thing along z and presses X. Both the state and the thing in
    // his hands are checked, because the state alone wouldn't show what he took. Things that are
    // carried differently pass another final state.
    bool Take(const char* thing, State then = State::CARRYWAIT) {
        Begin(Place(thing) + Vec3f(0, 0, -0.17f));
        nib.Press(Pad::X);
        return Reaches(then) && nib.Carries(thing)();
    }
    bool PutDown() {
        nib.Press(Pad::B);
        return Reaches(State::CARRYENDDROP) && nib.Rest();
    }
    /// With what he carries.
    void MoveTo(const Place& place, const Vec3f& front = VEC3F_FRONT) {
        // Sets the mover's place and direction directly instead of calling Begin, then gives the
        // game three frames to catch up.
        Mover()->SetMyPosAndRot(place.Where(), Quat(VEC3F_FRONT, front), true, true);
        play.Frames(3);
    }
};

TEST_F(Carrying, HeTakesTheCrateSomewhereElse) {
    const Vec3f start = At("CRATE");
    {
        // The braces end this Strip before the next one is created.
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
    play.Seconds(0.5f);
    EXPECT_NEAR(At("CRATE").y, 0, 0.005f);
    // The product with his front direction measures how far ahead of him the crate lies. Together
    // with the next line it must be put down before him, but within reach.
    EXPECT_GT((At("CRATE") - nib.Position()) * nib.Front(), 0.11f);
    EXPECT_LT(nib.DistanceTo("CRATE"), 0.3f);

    play.Run("ResetGame 1");
    EXPECT_EQ(At("CRATE"), start);
}

TEST_F(Carrying, BeforeAWallHeStepsBackToMakeRoom) {
    ASSERT_TRUE(Take("CRATE")) << nib;
    // Places him close to the wall and facing it, so that there is no room for the crate ahead.
    MoveTo({-2.9f, 0, -1.5f}, {-1, 0, 0});
    ASSERT_TRUE(PutDown()) << nib;
    EXPECT_TRUE(nib.WentThrough({State::CARRYENDBACK, State::CARRYEND})) << nib;
    play.Seconds(0.5f);
    // The crate must stay on this side of -2.96 and still be more than 0.1 nearer to the wall than
    // he is. If he stands at -2.8, it has to lie between -2.96 and -2.9.
    EXPECT_GT(At("CRATE").x, -2.96f);
    EXPECT_LT(At("CRATE").x, nib.Position().x - 0.1f);
}

TEST_F(Carrying, HeKeepsItDownAStepButNotOffTheBench) {
    ASSERT_TRUE(Take("CRATE")) << nib;
    // From a height of 0.18 he can walk down to the floor with the crate. From the bench at 0.55
    // he falls, and then it must no longer be carried.
    MoveTo({2.7f, 0.18f, 1.55f}, {-1, 0, 0});
    ASSERT_TRUE(nib.WalkTo({2.1f, 0, 1.55f})) << nib;
    EXPECT_TRUE(nib.Carries("CRATE")()) << nib;

    MoveTo({2.1f, 0.55f, 2.45f});
    nib.Steer({0, 0, -1});
    ASSERT_TRUE(Reaches(State::FALL)) << nib;
    EXPECT_FALSE(Thing("CRATE").IsCarriedByPlayer());
}

TEST_F(Carrying, AJumpThatWouldJustMissTheCrateIsDrawnOntoIt) {
    Begin(Place("CRATE") + Vec3f(0, 0, -0.17f));
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(State::JUMP) && nib.Rest()) << nib;
    // A height of about 0.12 shows that he landed on top of the crate and not beside it.
    EXPECT_NEAR(nib.Position().y, 0.12f, 0.02f) << nib;

    // He can't lift what he stands on.
    nib.Press(Pad::X);
    EXPECT_TRUE(Reaches(State::PUNCH, 5)) << nib;
}

TEST_F(Carrying, TheHatboxHidesHimAndTakesOneHit) {
    const Vec3f start = At("HATBOX");
    {
        Strip film(play, "hatbox", 3);
        ASSERT_TRUE(Take("HATBOX", State::CARRYHIDE)) << nib;
        ASSERT_TRUE(nib.WalkTo(start + Vec3f(-0.6f, 0, 0))) << nib;
        ASSERT_TRUE(Reaches(State::CARRYHIDE) && Plays(Anim::CoverWait)) << nib;
        play.Frames(6);
    }
    // Entering CARRYWALK a second time would mean that the walk was interrupted on the way.
    EXPECT_THAT(nib.States(), testing::Contains(State::CARRYWALK).Times(1)) << "he stutters: " << nib;
    // Unlike the crate, the hatbox is carried over him, so its position nearly equals his own.
    EXPECT_LT((At("HATBOX") - nib.Position()).GetNorm(), 0.02f);

    const s32 health = Health();
    Hit(CreatureEvent::Blow);
    ASSERT_TRUE(Reaches(State::WAIT, 3)) << nib;
    // The box takes the blow: his health is unchanged, and the box turns fully transparent.
    EXPECT_EQ(Health(), health);
    EXPECT_EQ(Alpha("HATBOX"), 0);

    // It doesn't come back onto him, and can't be taken before it is whole.
    nib.PutAt(start + Vec3f(0, 0, -0.17f));
    play.Seconds(2);
    EXPECT_TRUE(Thing("HATBOX").IsAway());
    // He steps back to 0.5 so that the box can start to return. Once it is partly visible he goes
    // near again, and it can be taken only when its opacity has reached 1.
    nib.PutAt(start + Vec3f(0, 0, -0.5f));
    ASSERT_TRUE(play.Until([] { return Alpha("HATBOX") > 0; }, 10));
    EXPECT_LT((At("HATBOX") - start).GetNorm(), 0.01f);
    nib.PutAt(start + Vec3f(0, 0, -0.17f));
    EXPECT_FALSE(IT_Carrying::CollisionWithPlayer(*Mover()));
    ASSERT_TRUE(play.Until([] { return Alpha("HATBOX") == 1; }, 30));
    EXPECT_TRUE(IT_Carrying::CollisionWithPlayer(*Mover()));
}

TEST_F(Carrying, ATeleportZoneSendsItHomeOnceItIsPutDown) {
    const Vec3f start = At("CRATE");
    ASSERT_TRUE(Take("CRATE")) << nib;
    ASSERT_TRUE(nib.WalkTo(start + Vec3f(0.5f, 0, 0)) && Reaches(State::CARRYWAIT)) << nib;
    // The message arrives while he carries the crate, so for a second nothing may happen; it is
    // sent home only after he puts it down.
    ScriptMgr().Send(msg_teleport_zone, &Thing("CRATE"));
    play.Seconds(1);
    EXPECT_FALSE(Thing("CRATE").IsAway());
    ASSERT_TRUE(PutDown()) << nib;
    ASSERT_TRUE(play.Until([] { return Thing("CRATE").IsAway(); }, 20));

    // A reset finds it away.
    play.Run("ResetGame 1");
    EXPECT_TRUE(Take("CRATE")) << nib;
    // Waits a while with the crate in his hands, so that a return left over from before the reset
    // would show in its opacity.
    play.Seconds(1.2f);
    EXPECT_EQ(Alpha("CRATE"), 1);
}

TEST(CarryAnims, ALoadOfSeveralKindsTakesTheFirstThatTheMoveKnows) {
    using namespace CarryKind;
    EXPECT_EQ(CarryAnim(CarryMove::Walk, Cover | Stick), Anim::CoverWalk);
    // Of the two kinds, the cover is preferred for walking, but ending falls to the stick. If no
    // kind has an animation for the move, as with the glider alone for EndBack, the plain carrying
    // one is used.
    EXPECT_EQ(CarryAnim(CarryMove::End, Cover | Stick), Anim::StickEnd);
    EXPECT_EQ(CarryAnim(CarryMove::Drop, Glider | Small), Anim::GliderDrop);
    EXPECT_EQ(CarryAnim(CarryMove::EndBack, Glider | Small), Anim::SmallEndBack);
    EXPECT_EQ(CarryAnim(CarryMove::EndBack, Glider), Anim::CarryEndBack);
}

} // namespace
