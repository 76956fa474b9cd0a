// The vases, the chest and the lever of the shed.
#include "EditorText_G.h"
#include "IT_BREAKBASE_G.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "IT_Switch.h"
#include "Message_G.h"
#include "Records.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "TextWriter.h"
#include "ThingPlay.h"
#include "UserDefine_Z.h"

namespace {

// A blow as a line of 0.8 along x, with its middle above the place: it runs from x - 0.4 to x +
// 0.4.
Segment_Z LineOver(const Place& place, f32 height) {
    return Segment_Z::Along(place.Where() + Vec3f(-0.4f, height, 0), {1, 0, 0}, 0.8f);
}

using Vases = ShedPlay;

TEST_F(Vases, PulseUntilABlowBreaksThemAndThenStayBroken) {
    BeginBefore("VASE1", 0.2f);
    f32 darkest = 1, brightest = 0;
    // Watches the vase for 1.6 seconds and keeps the extremes of its red, which must reach both
    // 0.5 and 1.
    for (s32 i = 0; i < Play::FramesIn(1.6f); ++i, play.Frame())
        darkest = Min(darkest, ColorOf("VASE1").r), brightest = Max(brightest, ColorOf("VASE1").r);
    EXPECT_NEAR(darkest, 0.5f, 0.01f);
    EXPECT_NEAR(brightest, 1, 0.01f);
    EXPECT_FALSE(Shows("VASE1_SHARDS") || Shows("VASE1_GLOW"));

    {
        Strip film(play, "vase", 2);
        nib.Press(Pad::X);
        ASSERT_TRUE(play.Until(IsGone("VASE1"), 20)) << nib;
        play.Seconds(0.36f);
        EXPECT_TRUE(Shows("VASE1_SHARDS") && Shows("VASE1_GLOW"));
        EXPECT_NEAR(FindNode("VASE1_SHARDS")->GetScale(), 1, 0.01f);
        EXPECT_NEAR(Place("VASE1_GLOW").Where().y, 0.35f, 0.02f);
        EXPECT_TRUE(play.Until(IsGone("VASE1_GLOW"), 50));
    }

    // After loading the shed again, the vase is still broken and its glow still collected. The
    // shards are at full size at once, without growing again, and the other vase is untouched.
    ASSERT_TRUE(play.GoTo("SHED"));
    EXPECT_FALSE(Shows("VASE1") || Shows("VASE1_GLOW"));
    EXPECT_TRUE(Shows("VASE1_SHARDS") && Shows("VASE2"));
    EXPECT_NEAR(FindNode("VASE1_SHARDS")->GetScale(), 1, 0.01f);

    ScriptMgr().Send(msg_reset_volume, AgentOf(FindNode("VASE1_SCATTER")));
    play.Frames(3);
    EXPECT_NEAR(FindNode("VASE1_SHARDS")->GetScale(), 0.4f, 0.01f) << "the volume has reset its animation";
}

TEST_F(Vases, LetTheirGlowGrowToItsSizeEvenIfItDoesntSpin) {
    Node_Z& glow = *FindNode("VASE1_GLOW");
    // The model's text is changed first, so that it is in place when Rewritten creates the new
    // agent.
    RewriteModel("VASE1_GLOW", "NOANIM");
    Rewritten<IT_COLLECT_G>("VASE1_GLOW", "");
    BeginBefore("VASE1", 0.8f);
    AgentOn<IT_Break>("VASE1").Break(false);
    play.Seconds(0.35f);
    EXPECT_NEAR(glow.GetScale(), 0.5f, 0.1f);
    play.Seconds(0.65f);
    // Compared exactly, because the growth has to stop at 1 and not run past it.
    EXPECT_EQ(glow.GetScale(), 1);
}

TEST_F(Vases, BreakWhenTheHeroLandsOnThemAndReleaseTheirGlowOnce) {
    Rewritten<IT_COLLECT_G>("VASE1_GLOW", "DONTNEEDSAVE");
    BeginBefore("VASE1", 0.4f);
    // 0.16 is the top of the vase's solid body, where he lands.
    nib.JumpTo(Place("VASE1") + VEC3F_UP * 0.16f);
    ASSERT_TRUE(play.Until(IsGone("VASE1"), 10)) << nib;
    ASSERT_TRUE(play.Until(IsGone("VASE1_GLOW"), Play::FramesIn(2.4f)));
    // The glow has been released and is gone by now. Breaking the vase a second time must not
    // bring out another.
    AgentOn<IT_Break>("VASE1").Break(false);
    EXPECT_FALSE(Shows("VASE1_GLOW"));
}

TEST_F(Vases, BreakOnceForEachBlowEvenIfTheyStay) {
    RewriteModel("VASE1", "PUNCH;ACTION;JUMP");
    Rewritten<IT_Break>("VASE1", "PLAYRTC THIRST");
    const auto isFilmed = [] { return RtcScriptAgent_G::IsPlayingRtc; };
    // First a punch from 0.2 away, then a landing from 0.4.
    for (const bool lands : {false, true}) {
        BeginBefore("VASE1", lands ? 0.4f : 0.2f);
        lands ? void(nib.JumpTo(Place("VASE1") + VEC3F_UP * 0.16f)) : nib.Press(Pad::X);
        ASSERT_TRUE(play.Until(isFilmed, 60)) << nib;
        ASSERT_TRUE(play.Until([&] { return !isFilmed(); }));
        // The vase still stands, so the same blow could count again. For 2.4 seconds no second
        // cutscene may start.
        EXPECT_FALSE(play.Until(isFilmed, Play::FramesIn(2.4f))) << nib;
    }
}

TEST_F(Vases, TheirTextsSayWhatBreaksThem) {
    // COEFRAYON widens the sphere: from 0 to 0.2 its radius is 0.1 around 0.1, and doubled it
    // reaches up to 0.3, so a blow at 0.25 hits. TESTCOL takes the solid body instead, and 0.18
    // passes over it although it is inside the sphere. The case with NEEDACTIVATION has to stay
    // last, as the checks after the loop go on with that vase.
    const struct {
        const char* text;
        u32 blow;
        f32 height; ///< of the blow; the vase's sphere reaches from 0 to 0.2, its solid body only to 0.16
        bool breaks;
    } cases[] = {
        {"", BreakBy::Charge, 0.1f, false},
        {"charge", BreakBy::Charge, 0.1f, true},
        {"", BreakBy::Fist, 0.25f, false},
        {"COEFRAYON 2", BreakBy::Fist, 0.25f, true},
        {"TESTCOL", BreakBy::Fist, 0.1f, true},
        {"TESTCOL", BreakBy::Fist, 0.18f, false}, // above the vase's body
        {"NEEDACTIVATION", BreakBy::Fist, 0.1f, false},
    };
    BeginBefore("VASE1", 0.25f);
    for (const auto& each : cases) {
        // An earlier case may have broken the vase, so it is made whole before the next text gives
        // it a new agent.
        AgentOn<IT_Break>("VASE1").Reset();
        IT_Break& vase = Rewritten<IT_Break>("VASE1", each.text);
        play.Frame();
        EXPECT_EQ(vase.TestBreak(each.blow, LineOver("VASE1", each.height), Mover()), each.breaks) << each.text;
    }
    // NEEDACTIVATION makes the vase a ghost, which only a blast breaks.
    EXPECT_NEAR(ColorOf("VASE1").a, 0.3f, 1e-4f);
    // What counts is the distance to the vase's place: 0.7 is beyond the radius of 0.6, although
    // the blast reaches down to 0.1 and so into the sphere. From 0.5 it breaks.
    IT_Break::BreakByBlast(Place("VASE1").Where() + VEC3F_UP * 0.7f, 0.6f);
    EXPECT_TRUE(Shows("VASE1"));
    IT_Break::BreakByBlast(Place("VASE1").Where() + VEC3F_UP * 0.5f, 0.6f);
    EXPECT_FALSE(Shows("VASE1"));

    // With HIDDEN there is no ghost.
    IT_Break& unseen = Rewritten<IT_Break>("VASE2", "NEEDACTIVATION;HIDDEN");
    EXPECT_FALSE(Shows("VASE2"));
    // Once activated, it breaks by a fist like any other vase.
    unseen.ActiveThisBreak(true);
    EXPECT_TRUE(unseen.BreaksBy(BreakBy::Fist));

    // The word needs a number after it; without one there is a complaint.
    Rewritten<IT_Break>("VASE2", "COEFRAYON");
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("COEFRAYON"));
}

using Chest = ShedPlay;

TEST_F(Chest, BurstsOpenOnceWhenTheHeroComesNearUntilTheGameIsReset) {
    // Searched for anew at each call, because the open chest exists only from the bursting until
    // the game is reset, and is null otherwise.
    const auto standIn = [] { return FindNode("CHEST")->GetByObjectName(Name_Z("CHESTOPEN"), false).Get(); };
    BeginBefore("CHEST", 0.9f);
    {
        Strip film(play, "chest");
        nib.WalkTo(Place("CHEST") + Vec3f(-0.35f, 0, 0));
        ASSERT_TRUE(play.Until(IsGone("CHEST"), 30));
        play.Seconds(0.6f);
    }
    ASSERT_TRUE(IsShown(standIn()));
    EXPECT_LT((standIn()->GetWorldTranslation() - Place("CHEST").Where()).GetNorm(), 1e-4f);
    EXPECT_FALSE(Shows("PADLOCK"));
    // The lid's front now points almost straight up, where y would be 1.
    EXPECT_GT((FindNode("LID")->GetWorldRotation() * VEC3F_FRONT).y, 0.9f);

    // Shows the padlock by hand and sends the message again. A second bursting would hide it once
    // more, so its staying proves that there was none.
    FindNode("PADLOCK")->UnHide(false);
    nib.Agent().Send(msg_transform, &AgentOn<Agent_Z>("CHEST"));
    play.Frames(2);
    EXPECT_TRUE(Shows("PADLOCK"));

    // The reset brings the closed chest back and removes the open one, after which the same
    // message works again.
    ASSERT_TRUE(play.Run("ResetGame 1"));
    play.Frames(3);
    EXPECT_TRUE(Shows("CHEST"));
    EXPECT_EQ(standIn(), nullptr);
    nib.Agent().Send(msg_transform, &AgentOn<Agent_Z>("CHEST"));
    EXPECT_TRUE(play.Until(IsGone("CHEST"), 3));
}

TEST_F(Chest, TicksAsOftenAsItsTextSaysAndVanishesEvenWithoutAStandIn) {
    auto& chest = Rewritten<IT_BREAKBASE_G>("CHEST", "OBJECT SEED;NUMBER 3;DELAY 0.5;REPLACE NOTHING");
    nib.Agent().Send(msg_transform, &chest);
    // Reads at 0.25, 0.75, 1.25 and 1.75 seconds, halfway between ticks that are 0.5 apart, so a
    // frame more or less doesn't matter. Two are left at the first reading, as the first tick
    // comes without a delay. The last reading shows that the count stops at 0.
    for (const s32 left : {2, 1, 0, 0}) {
        play.Seconds(left == 2 ? 0.25f : 0.5f);
        EXPECT_EQ(chest.GetTicksLeft(), left);
    }
    EXPECT_FALSE(Shows("CHEST"));
    play.TakeComplaints();
}

using Lever = ShedPlay;

TEST_F(Lever, MovesOnWithEachLandingBetweenThePositionsThatItsTextSets) {
    const IT_Switch& lever = AgentOn<IT_Switch>("LEVER");
    BeginBefore("LEVER", 0.45f);
    Strip film(play, "lever", 5);
    // The lever has three positions and starts at 0, so the third landing takes it from 2 round to
    // 0.
    for (const s32 position : {1, 2, 0}) {
        ASSERT_TRUE(nib.JumpTo(Place("LEVER") + VEC3F_UP * 0.06f) && nib.Rest()) << nib;
        EXPECT_EQ(lever.GetPosition(), position);
        EXPECT_EQ(lever.GetPlayer().Get()->GetLayer(0).animation, lever.GetAnimation(Anim::SwitchPosition + position));
    }

    // A position beyond the last is brought down to it: 7 becomes 2. The lever gets a new agent
    // here, so the reference from above must not be used from now on.
    EXPECT_EQ(Rewritten<IT_Switch>("LEVER", "SETACTPOS 7").GetPosition(), 2);
    // With 0 as the highest position there is nowhere to go, and the action leaves it at 0.
    IT_Switch& stuck = Rewritten<IT_Switch>("LEVER", "SETMAXPOS 0");
    stuck.SwitchAction();
    EXPECT_EQ(stuck.GetPosition(), 0);
}

} // namespace
