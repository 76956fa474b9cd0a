/*
 * Flies the hero with the dandelion and checks how he rises, sinks, turns, lands and lets go.
 * TakeOff puts him beside the plant, lets him pick it up and steers until he flies; the tests then
 * take over the stick and follow his state, height and speed. A last test uses the same fixture
 * for states of missions that hold him in place.
 */
#include "IT_Carrying.h"
#include "NibPlay.h"
#include "Restage.h"
#include "Strip.h"

namespace {

struct Glider : NibPlay {
    Glider() : NibPlay("GARDEN") {}

    bool TakeOff(const Vec3f& direction) {
        // He starts 0.15 behind the plant as seen in the direction of flight: for ToTheBricks,
        // which points to -x, that is 0.15 towards +x. The stick is still held when this returns.
        Begin(Place("DANDELION") + -direction * 0.15f, direction);
        nib.Press(Pad::X);
        if (!Reaches(State::CARRYWAIT)) return false;
        play.Look("glider_held");
        nib.Steer(direction);
        return Reaches(State::FLY);
    }
    static constexpr Vec3f ToTheBricks{-1, 0, 0};
};

TEST_F(Glider, CarriesTheHeroOverTheSteamToTheBricksAndGoesHome) {
    Begin({-3.85f, 0, -1.6f}, -VEC3F_FRONT);
    play.Look("airfield");
    ASSERT_TRUE(nib.WalkTo({-3.85f, 0, -5.8f}) && nib.Position().y > 1.35f) << nib;
    // A copy of the place, taken before the flight moves the plant, so that its return can be
    // measured.
    const Vec3f home = Place("DANDELION").Where();
    ASSERT_TRUE(TakeOff(ToTheBricks)) << nib;
    Strip film(play, "glider", 6);
    nib.SteerTo("LANDING_RING");
    ASSERT_TRUE(Plays(Anim::Rise)) << nib;
    EXPECT_TRUE(Hears(Sound::Fly));
    ASSERT_TRUE(Reaches(State::FLYLAND) && nib.Rest()) << nib;
    EXPECT_NEAR(nib.Position().y, 0.7f, 0.02f) << nib;
    EXPECT_FALSE(Hears(Sound::Fly) || IT_Carrying::CarriedBy(*Mover()));
    EXPECT_TRUE(play.Until([&] { return (Place("DANDELION").Where() - home).GetNorm() < 0.05f; }));
}

TEST_F(Glider, SinksAsSlowlyAsItsTextSays) {
    const auto sinking = [&] {
        EXPECT_TRUE(TakeOff(ToTheBricks)) << nib;
        nib.Steer(VEC3F_FRONT);
        play.Seconds(1);
        // The speed is negative while he sinks, so the sign is turned to compare two positive
        // numbers.
        return -Mover()->EffectiveSpeed.y;
    };
    const f32 usual = sinking();
    ASSERT_TRUE(play.Run("ResetGame 1"));
    RewriteModel("DANDELION", "FLY;FLYCOEFGRAVITY 0.5");
    // The text is rewritten after the reset, and the plant is restored after that, so that the
    // second flight uses the new value.
    Recast<IT_Carrying>("DANDELION").Restore();
    // Accepts 0.3 to 0.7 of the usual speed, so a text without effect, which would give 1, fails.
    EXPECT_NEAR(sinking(), usual / 2, usual / 5);
}

TEST_F(Glider, OnlySinksWithoutAnUpdraftAndLeansIntoATurn) {
    ASSERT_TRUE(TakeOff(ToTheBricks)) << nib;
    nib.Steer(VEC3F_FRONT);
    bool banked = false;
    // The condition plays a frame before the body runs, so height still holds the value of the
    // frame before and the two can be compared.
    for (f32 height = nib.Position().y; play.Frame() && nib.GetState() == State::FLY; height = nib.Position().y) {
        ASSERT_LE(nib.Position().y, height) << nib;
        ASSERT_GT(Mover()->EffectiveSpeed.y, -0.6f) << nib;
        // Collected over the flight, because he leans only while he turns.
        banked |= Mover()->CurrentAnim == Anim::GlideRight || Mover()->CurrentAnim == Anim::GlideLeft;
        if (nib.Position().z > -4) nib.LetGo();
    }
    EXPECT_TRUE(banked);
    EXPECT_LT(nib.Position().y, 0.1f) << nib;
}

TEST_F(Glider, IsLetGoByAHeroWhoStaysInAnUpdraft) {
    ASSERT_TRUE(TakeOff(ToTheBricks)) << nib;
    nib.SteerTo("UPDRAFT1", 0.5f);
    ASSERT_TRUE(play.Until(nib.IsNear("UPDRAFT1", 0.2f))) << nib;
    nib.LetGo();
    // Without the stick he stays in the updraft until the flight ends high above the ground, and
    // from there he has to fall.
    ASSERT_TRUE(Reaches(State::FLYLAND)) << nib;
    EXPECT_GT(nib.Position().y, 0.8f);
    EXPECT_TRUE(Reaches(State::FALL) && nib.Rest()) << nib;
}

/// In these states he stays where he is, whatever the stick does, and even if the state's mission isn't there.
TEST_F(Glider, TheStatesOfMissionsKeepTheHeroInPlace) {
    // The first state passes on to another by itself, so the state to expect is listed beside the
    // one asked for.
    const std::pair<State, State> askedAndHeld[] = {
        {State::SEMAPHORE_INIT, State::SEMAPHORE_CORE},
        {State::SHOOTTARGETINIT, State::SHOOTTARGETINIT},
        {State::FISHING_WAIT, State::FISHING_WAIT},
        {State::CONTROLPANEL_WAIT, State::CONTROLPANEL_WAIT},
        {State::CONTROLPANEL_STRAF_LEFT, State::CONTROLPANEL_STRAF_LEFT},
        {State::CONTROLPANEL_ACTION_LEFT, State::CONTROLPANEL_ACTION_LEFT},
        {State::CONTROLPANEL_ACTION_RIGHT, State::CONTROLPANEL_ACTION_RIGHT}};
    Begin("Plot1");
    for (const auto& [asked, held] : askedAndHeld) {
        Mover()->Request(asked);
        nib.Stick(1, 0);
        play.Seconds(0.3f);
        EXPECT_EQ(nib.GetState(), held);
        // He is put at Plot1 once, before the loop, so small steps in several states would add up
        // here.
        EXPECT_LT(nib.DistanceTo("Plot1"), 0.01f) << nib;
    }
}

} // namespace
