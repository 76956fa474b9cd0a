// The clock that guards the study, and how Nib gets past it.
#include "GuardAgent_G.h"
#include "IT_Carrying.h"
#include "InGamePlayer_G.h"
#include "LevelManipulator_G.h"
#include "NibPlay.h"
#include "Restage.h"
#include "Strip.h"

namespace {

// The clock stands at `Clock` and looks around, at first along -Z.
constexpr Vec3f Clock(0, 0, 4.9f), InTheOpen(0, 0, 4), BehindTheCrate(0, 0, 3.22f), OutOfTheWay(2, 0, 2.5f);

// Sets up the clock and Nib for one encounter at a time. Stage() brings both into a known state,
// the waiting helpers then let the game run until something happens or the time is up, and
// Instruct() changes how the guard behaves. The guard is looked up anew at each use, so no test
// holds on to one that has been replaced.
struct TheClock : NibPlay {
    TheClock() : NibPlay("STUDY") {}

    Stealth_G& Stealth() const { return nib.Mover().Stealth; }
    InGamePlayer_G& HeroHud() const { return *nib.Agent().GetPlayerHud(); }
    static GuardAgent_G& Guard() { return *AgentCast<GuardAgent_G>(FindNode("CLOCK")->GetAgent().Get()); }
    // Gives back a test for play.Until, so a direct check needs a second pair of brackets:
    // Shows(anim)().
    static auto Shows(s32 anim) {
        return [=] { return Guard().GetPlayer().Get()->GetLayer(0).animation == Guard().GetAnimation(anim); };
    }
    bool IsSeen(s32 frames = Play::FramesIn(0.8f)) {
        // When false is expected, the whole time has to pass without a glimpse of him.
        return play.Until([&] { return Stealth().SeenLevel > 0; }, frames);
    }
    bool IsInDanger() {
        return play.Until([&] { return Stealth().InDanger; }, Play::FramesIn(0.8f));
    }
    /// Puts the clock at that second of its round, and Nib at that place.
    void Stage(const Place& place, f32 time = 0) {
        // Nib is moved away first, so that the clock can't notice him while it is reset and its
        // round jumps to the given second. What is left of an earlier sighting is wiped just
        // before he is put in his place.
        Begin(OutOfTheWay);
        Guard().Reset();
        Guard().SetSeq({.animation = Guard().GetAnimation(Anim::Round), .startTime = time, .blend = false}, 0);
        play.Frames(5);
        nib.Mover().Stealth = {};
        nib.PutAt(place);
    }
    void Instruct(const char* text) {
        // The text must be in place before the guard is cast again.
        Rewrite("CLOCK", text);
        Recast<GuardAgent_G>("CLOCK");
    }
    f32 SecondsUntilCaught() {
        EXPECT_TRUE(IsSeen());
        s32 frames = 0;
        play.Until([&] { return ++frames, nib.Mover().IsInState(SP_HIT); });
        // Counts from the first sighting until the hit. Dividing by the frames in ten seconds, not
        // in one, keeps rounding small: at 500 frames in ten seconds, 25 frames are 0.5 seconds.
        return f32(frames) * 10 / f32(Play::FramesIn(10));
    }
    void Shake(s32 times) {
        for (s32 i = 0; i < times; ++i) {
            // Starts to the right and changes sides every four frames. An odd number of shakes
            // therefore ends on the right.
            nib.Stick(i % 2 ? -1 : 1, 0);
            play.Frames(4);
        }
        nib.LetGo();
    }
};

TEST_F(TheClock, OverlooksNibBehindACrateButCatchesHimInTheOpenUntilHeShakesFree) {
    Stage(BehindTheCrate);
    ASSERT_TRUE(IsInDanger());
    // The clock senses him there, but the crate keeps it from seeing him.
    EXPECT_FALSE(IsSeen());
    EXPECT_TRUE(HeroHud().humanDanger.IsVisible());
    play.Look("clock_danger");

    Stage(InTheOpen);
    {
        // The block ends the film before he is held.
        Strip film(play, "clock_catch", 2);
        ASSERT_TRUE(IsSeen());
        play.Frames(5);
        EXPECT_TRUE(HeroHud().humanSight.IsVisible() && !HeroHud().humanDanger.IsVisible() && Hears(Sound::Spotted));
        EXPECT_TRUE(Shows(Anim::Startled)());
        EXPECT_EQ(Stealth().GetViewers().GetSize(), 1);
        ASSERT_TRUE(Reaches(State::CAUGHTBYHUMAN)) << nib;
        play.Seconds(0.6f);
    }
    EXPECT_TRUE(Shows(Anim::Hold)() && HeroHud().shakePad.IsVisible());
    // He is lifted off the floor.
    EXPECT_GT(nib.Position().y, 0.1f);
    play.Look("clock_holds");

    // Five shakes don't free him; the sixth, to the left, does.
    Shake(5);
    EXPECT_EQ(nib.GetState(), State::CAUGHTBYHUMAN);
    nib.Stick(-1, 0);
    ASSERT_TRUE(play.Until(Shows(Anim::Release), 10));
    Strip film(play, "clock_lets_go", 6);
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_FALSE(HeroHud().shakePad.IsVisible());
    EXPECT_GT((nib.Camera().GetWorldTranslation() - Clock).HGetNorm(), 0.17f) << "the camera isn't inside the clock";
    // He can walk past the clock, and it goes back to its round instead of catching him again.
    ASSERT_TRUE(nib.WalkAlong({{0.45f, 0, 4.5f}, {0.5f, 0, 5.3f}})) << nib;
    EXPECT_TRUE(play.Until(Shows(Anim::Round)));
}

TEST_F(TheClock, SeesOnlyWithinItsConeItsDistanceAndItsVolume) {
    constexpr f32 LookingRight = 7.5f; // seconds into the round: 55 degrees to the right
    const auto at = [](f32 degrees, f32 distance) {
        // Positive degrees lie to the clock's right. The minus before the distance is there
        // because the clock looks along -Z.
        return Clock + Quat(-degrees * 0.01745329f, VEC3F_UP) * VEC3F_FRONT * -distance;
    };
    // At this second the clock looks to 55 degrees. Ten degrees off that is still inside the cone
    // and 13 is outside; 235 is right behind it. The limit of the distance lies between 1.9 and
    // 2.1.
    const struct {
        f32 degrees, distance;
        bool inCone;
    } cases[] = {{55, 1.9f, true}, {55, 2.1f, false}, {45, 0.6f, true}, {42, 0.6f, false}, {235, 1, false}};
    for (const auto& each : cases) {
        Stage(at(each.degrees, each.distance), LookingRight);
        EXPECT_EQ(play.Until([&] { return Stealth().InDanger || Stealth().Seen; }, Play::FramesIn(0.8f)), each.inCone)
            << each.degrees << " " << each.distance;
    }
    // Distance is no limit now, and he stands straight ahead, 3.9 away, but outside the guard's
    // volume.
    Instruct("SEE_DIST 20");
    Stage({0, 0, 1});
    EXPECT_FALSE(IsInDanger());
}

TEST_F(TheClock, NeedsMoreTimeWhenNibIsFartherAwayOrHasLostOften) {
    const struct {
        // In the open Nib is 0.9 from the clock. In the second case that is halfway between 0.4
        // and 1.4, so the time is halfway between 0.4 and 1.2, which is 0.8. In the third case
        // both distances are equal and he is beyond them, so the larger time holds.
        const char* text;
        f32 seconds;
    } cases[] = {
        {"SEE_DIST 2", 0.5f},
        {"GUARDDISTMIN 0.4;GUARDDISTMAX 1.4;GUARDVALUEMIN 0.4;GUARDVALUEMAX 1.2", 0.8f},
        {"GUARDDISTMIN 0.5;GUARDDISTMAX 0.5;GUARDVALUEMAX 0.7", 0.7f},
        {"KILLS 0.3", 0.3f},
    };
    for (const auto& each : cases) {
        Instruct(each.text);
        Stage(InTheOpen);
        EXPECT_NEAR(SecondsUntilCaught(), each.seconds, 0.05f) << each.text;
        // Frees him, so that the next case can begin.
        Shake(8);
    }
    Instruct("SEE_DIST 2");
    LevelManipulator_G::Get().AddNewDifficultyEvent(Setback::Fight, 1000, 100);
    Stage(OutOfTheWay);
    // The event doesn't count at once, so Nib waits out of sight until the difficulty has risen.
    ASSERT_TRUE(play.Until([] { return LevelManipulator_G::Get().GetDifficulty(Setback::Fight) > 100; }));
    Stage(InTheOpen);
    // The same text gave 0.5 seconds in the first case; the setbacks double it.
    EXPECT_NEAR(SecondsUntilCaught(), 1, 0.05f);
}

TEST_F(TheClock, GivesUpAndGoesOnWithItsRoundWhereItWas) {
    constexpr f32 LookingLeft = 3.5f;
    // The long time keeps him from being caught while the clock looks at him below.
    Instruct("SEE_DIST 1;GUARDVALUEMIN 3");
    // This is 55 degrees, now to the left, where the clock looks 3.5 seconds into its round.
    const Vec3f left = Quat(0.96f, VEC3F_UP) * -VEC3F_FRONT;
    Stage(Clock + left * 0.7f, LookingLeft);
    ASSERT_TRUE(IsSeen());
    EXPECT_TRUE(Shows(Anim::Startled + 1)());
    play.Seconds(0.9f);
    play.Look("clock_sees");

    nib.PutAt(OutOfTheWay);
    play.Seconds(0.2f);
    const f32 level = Stealth().SeenLevel;
    play.Seconds(0.6f);
    // The level doesn't fall as soon as he is gone: it stays until the clock gives up.
    EXPECT_EQ(Stealth().SeenLevel, level);
    ASSERT_TRUE(play.Until(Shows(Anim::GiveUp + 1)));
    EXPECT_FALSE(HeroHud().humanSight.IsVisible());
    ASSERT_TRUE(play.Until(Shows(Anim::Round)));
    // The round goes on from about the second at which it was broken off, not from its beginning.
    EXPECT_NEAR(Guard().GetPlayer().Get()->GetLayer(0).time, LookingLeft + 0.2f, 0.2f);

    // In the same direction but farther than the distance of 1 set above.
    nib.PutAt(Clock + left * 1.4f);
    EXPECT_FALSE(IsInDanger());
    EXPECT_FALSE(Stealth().Seen);
}

TEST_F(TheClock, SeesNothingWhileItDozes) {
    // The clock is about to doze. Nib steps into the open only after that, goes unseen for two
    // seconds, and is noticed soon after it wakes.
    Stage(OutOfTheWay, 10.3f);
    play.Seconds(0.6f);
    nib.PutAt(InTheOpen);
    EXPECT_FALSE(IsSeen(Play::FramesIn(2)));
    play.Look("clock_dozes");
    EXPECT_TRUE(IsSeen(Play::FramesIn(1.5f)));
    EXPECT_TRUE(Shows(Anim::Startled + 3)());
}

TEST_F(TheClock, DoesntSeeNibUnderTheHatboxUntilHeWalks) {
    Begin(Place("WATCH_HATBOX") + VEC3F_FRONT * -0.2f);
    nib.Hold(Pad::X);
    ASSERT_TRUE(play.Until(nib.Carries("WATCH_HATBOX"))) << nib;
    ASSERT_TRUE(Reaches(State::CARRYHIDE)) << nib;
    // Starts the round again, with the clock looking along -Z, towards the place where he is put
    // next.
    Guard().Reset();
    nib.Mover().SetMyFuturePos(InTheOpen);
    // The hatbox doesn't hide the danger, only Nib himself, and only while he stands still.
    ASSERT_TRUE(IsInDanger());
    EXPECT_FALSE(IsSeen());
    play.Look("clock_hatbox");
    nib.Steer(VEC3F_FRONT);
    EXPECT_TRUE(IsSeen(40)) << nib;
}

TEST_F(TheClock, MakesNibLookAtIt) {
    Begin({1.5f, 0, 2.6f});
    EXPECT_EQ(Mover()->HeadLookWeight, 1);
    // The target is measured from Nib: he stands at x = 1.5 and the clock at 0, so its place in
    // the world wouldn't be this far below zero.
    EXPECT_LT(Mover()->HeadLookTarget.x, -0.5f);
}

TEST_F(TheClock, WaitsThroughAPause) {
    // Leaves enough time to open the pause before he is caught.
    Instruct("GUARDVALUEMIN 1");
    Stage(InTheOpen);
    ASSERT_TRUE(IsSeen());
    nib.Press(Pad::Start);
    // The pause needs a few frames to take hold before the level is read.
    play.Frames(3);
    const f32 level = Stealth().SeenLevel;
    // Longer than the second in the text, so he would have been caught without the pause.
    play.Seconds(1.5f);
    EXPECT_EQ(Stealth().SeenLevel, level);
    nib.Press(Pad::Start);
    EXPECT_TRUE(Reaches(State::CAUGHTBYHUMAN)) << nib;
}

TEST_F(TheClock, OnlyRingsWhenItsTextForbidsToCatch) {
    Instruct("DONT_CATCH");
    Stage(InTheOpen);
    // It is startled and he is in danger, but the level of being seen never rises, so no catch can
    // follow.
    EXPECT_TRUE(play.Until(Shows(Anim::Startled), 20));
    EXPECT_TRUE(IsInDanger());
    EXPECT_FALSE(IsSeen());
}

TEST_F(TheClock, ForgetsNibWhenItIsHiddenOrRemoved) {
    Stage(InTheOpen);
    ASSERT_TRUE(IsSeen());
    FindNode("CLOCK")->Hide(false);
    play.Frames(10);
    // A hidden clock must leave the list of viewers, or he would go on being seen by it.
    EXPECT_TRUE(Stealth().GetViewers().IsEmpty() && Shows(Anim::Round)());
    FindNode("CLOCK")->UnHide(false);

    Stage(InTheOpen);
    ASSERT_TRUE(Reaches(State::CAUGHTBYHUMAN));
    // The guard is taken away while it holds him. He must still be able to shake himself free, and
    // nothing of the sighting may remain.
    PlayedGame().Get()->UnRegisterFromGame(FindNode("CLOCK")->GetAgent());
    EXPECT_EQ(GuardAgent_G::instances.GetSize(), 0);
    Shake(8);
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_FALSE(Stealth().Seen || Stealth().InDanger);
}

TEST_F(TheClock, FlingsNibAwayOrKillsHimWhenItIsADog) {
    Instruct("ISDOG");
    Stage(InTheOpen);
    // The dog has its own way to hold him, and his place there is the start for measuring the
    // throw.
    ASSERT_TRUE(Plays(Anim::HeldByDog)) << nib;
    const Vec3f held = nib.Position();
    {
        Strip film(play, "dog", 3);
        Shake(8);
        ASSERT_TRUE(nib.Rest()) << nib;
    }
    EXPECT_TRUE(nib.WentThrough({State::CAUGHTBYHUMAN, State::RELEASEDBYDOG, State::WAIT})) << nib;
    EXPECT_GT((nib.Position() - held).HGetNorm(), 0.3f) << nib;

    // With the last of his health the next catch is deadly, and the cause of death must name the
    // dog.
    Health() = 1;
    Stage(InTheOpen);
    ASSERT_TRUE(Reaches(State::CHECKPOINT)) << nib;
    EXPECT_EQ(Mover()->DeathCause, DeathCause::CaughtByDog);
}

TEST_F(TheClock, SqueezesNibUntilHeLosesALifeIfHeDoesntStruggle) {
    // He never shakes here, so the squeezing has to take his last health within ten seconds.
    Health() = 1;
    Stage(InTheOpen);
    ASSERT_TRUE(Reaches(State::CHECKPOINT, Play::FramesIn(10))) << nib;
    EXPECT_TRUE(play.Until(Shows(Anim::Round)));
    // The sighting must not carry over into his next life.
    EXPECT_EQ(Stealth().SeenLevel, 0);
}

} // namespace
