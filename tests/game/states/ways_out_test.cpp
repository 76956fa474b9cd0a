// Every state has a way out. Whatever interrupts Nib, nothing is attached to him afterwards, and he isn't attached to
// anything.
#include "HighWay.h"
#include "IT_Carrying.h"
#include "IT_Condition.h"
#include "LevelData_G.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "WildPlayer.h"

namespace {

/// How he gets into a state.
struct WayIn {
    // The tests wait for this state after calling enter. It may be one he only passes through,
    // such as CARRYSTART on the way to CARRYWAIT.
    State state;
    const char* level;
    // Gives the input that leads to the state but needn't wait for it, so one function can serve
    // several rows.
    void (*enter)(HighWay& test);
};

void Grab(HighWay& test, const char* thing) {
    // One test grabs the same thing again after each interruption, which may have left it
    // elsewhere. The reset comes first so that the thing is back before Nib is placed beside it.
    test.play.Run("ResetGame 1");
    test.Begin(Place(thing) + Vec3f(0, 0, -0.17f));
    test.nib.Press(Pad::X);
}

void Hold(HighWay& test, const char* thing) {
    Grab(test, thing);
    // Waits until he really holds the thing, so that the caller's next press acts on the load. A
    // failure here isn't checked, but shows when the test waits for its own state.
    test.Reaches(State::CARRYWAIT);
}

void PutDownAt(HighWay& test, const Place& place, const Vec3f& front) {
    Hold(test, "CRATE");
    // He is moved with the load in his hands, and the rotation turns him from +Z to the given
    // front. Place and front decide how he puts the load down: the rows below reach CARRYEND in
    // one case and CARRYENDBACK in another.
    test.Mover()->SetMyPosAndRot(place.Where(), Quat(VEC3F_FRONT, front));
    test.nib.Press(Pad::B);
}

// Returns with the button still held, which keeps the spring charged. LeaveSpring then only has to
// let go.
void ChargeSpring(HighWay& test) {
    test.Begin(Place("SPRING3") + VEC3F_UP * 0.1f);
    test.nib.Hold(Pad::X);
    test.Reaches(State::BUMPERSLINK);
}

void LeaveSpring(HighWay& test) {
    ChargeSpring(test);
    test.nib.LetGo();
}

// The stick stays pushed after the return, so he runs on until the ground changes his state.
void RunOnto(HighWay& test, const char* ground) {
    test.Begin(Place(ground) + VEC3F_BACK * 0.8f);
    test.nib.Steer(VEC3F_FRONT);
}

void TakeTheNet(HighWay& test) {
    test.Begin({2.2f, 0, -3.05f}, VEC3F_BACK);
    test.nib.Press(Pad::X);
}

void SlideOff(HighWay& test) { test.nib.PutAt({-7.1f, 1.56f, -0.7f}, {1, 0, 0}); }

void JumpOnTheSlide(HighWay& test) {
    SlideOff(test);
    // He starts at x = -7.1. The wait makes sure that he is already on his way down when he jumps.
    test.play.Until([&] { return test.nib.Position().x > -6; });
    test.nib.Press(Pad::A);
}

const WayIn WaysIn[] = {
    {State::CARRYSTART, "SHED", [](HighWay& test) { Grab(test, "CRATE"); }},
    {State::CARRYPICKUP, "SHED", [](HighWay& test) { Grab(test, "CRATE"); }},
    {State::CARRYWAIT, "SHED", [](HighWay& test) { Grab(test, "CRATE"); }},
    {State::CARRYWALK, "SHED", [](HighWay& test) { Hold(test, "CRATE"), test.nib.Steer(VEC3F_FRONT); }},
    {State::CARRYEND, "SHED", [](HighWay& test) { PutDownAt(test, "CRATE", VEC3F_FRONT); }},
    {State::CARRYENDDROP, "SHED", [](HighWay& test) { PutDownAt(test, "CRATE", VEC3F_FRONT); }},
    {State::CARRYENDBACK, "SHED",
     [](HighWay& test) {
         PutDownAt(test, {-2.9f, 0, -1.5f}, {-1, 0, 0});
     }},
    {State::CARRYUSESTICK, "SHED", [](HighWay& test) { Hold(test, "BROOM"), test.nib.Press(Pad::X); }},
    {State::CARRYHIDE, "SHED", [](HighWay& test) { Grab(test, "HATBOX"); }},
    {State::BUMPERSLINK, "SHED", ChargeSpring},
    {State::BUMPERSEJECT, "SHED", LeaveSpring},
    {State::BUMPERSJUMP, "SHED", LeaveSpring},
    {State::WAITROPE, "ATTIC", [](HighWay& test) { test.GetOnLine(); }},
    {State::WAITBEAMRUN, "ATTIC", [](HighWay& test) { test.GetOnCane(); }},
    {State::POLELOOP, "ATTIC", [](HighWay& test) { test.GetOnTrapeze(); }},
    {State::WAITPOINTJUMP, "ATTIC", [](HighWay& test) { test.GetOnJack(); }},
    {State::GRAB, "ATTIC", [](HighWay& test) { test.HangAtLedge(); }},
    {State::WALLCLIMBWAIT, "ATTIC", TakeTheNet},
    {State::SKIDWAIT, "ATTIC", [](HighWay& test) { RunOnto(test, "SUDS"); }},
    {State::STICKYRUN, "ATTIC", [](HighWay& test) { RunOnto(test, "HONEY"); }},
    {State::GLISMOVE, "GUTTER", SlideOff},
    {State::GLISJUMP, "GUTTER", JumpOnTheSlide},
};

struct Interruption {
    // Shown in the trace of a failure, since all interruptions run within one test.
    const char* name;
    void (*strike)(HighWay& test);
};

void Fumble(HighWay& test) {
    test.nib.LetGo();
    // The number of the state goes to the wild player, so it differs between states but is the
    // same in each run of the tests.
    WildPlayer wild(test.play, u32(test.nib.GetState()), {.low = {-9, -1, -9}, .high = {9, 8, 9}});
    EXPECT_TRUE(wild.Plays(6));
    // His random presses may have left the game paused. Nine tries keep the test from hanging if
    // it doesn't resume.
    for (s32 tries = 0; ScriptMgr().IsPaused() && tries < 9; ++tries) test.nib.Press(Pad::B);
    test.play.Run("ResetGame 1");
}

// These run one after another in the same level. "another level" has to stay last, because after
// it the places that enter looks for are gone.
const Interruption Interruptions[] = {
    {"a hit", [](HighWay& test) { test.Hit(CreatureEvent::HarmfulContact); }},
    {"a death", [](HighWay& test) { test.Health() = 1, test.Hit(CreatureEvent::HarmfulContact); }},
    {"a cutscene",
     [](HighWay& test) {
         for (s32 i = 0; i < 2; ++i) test.Mover()->ForceCurrentState(State::WAITRTC); // two requests in a frame
     }},
    {"a teleport", [](HighWay& test) { test.nib.Agent().DoTeleportTo(Place("Plot1").Where(), QUAT_NULL); }},
    {"another hero", [](HighWay& test) { test.play.Run("ChangeCurrentPerso NIB"); }},
    {"a reset", [](HighWay& test) { test.play.Run("ResetGame 1"); }},
    {"a wild player", Fumble},
    {"another level", [](HighWay& test) { test.nib.LetGo(), test.play.GoTo("STUDY"); }},
};

struct WaysOut : HighWay, testing::WithParamInterface<WayIn> {
    // The level comes from the row, so each test starts in the level where its way in works.
    WaysOut() : HighWay(GetParam().level) {}

    /// Whether Nib stands: on a normal floor, on ice or in glue.
    bool IsFree() const { return nib.Stands()() || nib.IsIn(SKIDWAIT)() || nib.IsIn(STICKYWAIT)(); }

    // Looks from both sides: at what Nib's mover still refers to, and at what the things and holds
    // believe about him. HitsWorld must be set again, or he would no longer collide with the
    // world.
    void ExpectNothingAttached() {
        const PlayerMove_G& c = *Mover();
        EXPECT_FALSE(c.GetCarried().IsValid() || c.GetSupportNode().IsValid());
        EXPECT_FALSE(c.CurrentRope || c.CurrentPointJump || c.HasFlag(MoverFlag::Clinging));
        EXPECT_FALSE(c.AlignBodyAlways || c.KeepGroundNormal);
        EXPECT_TRUE(c.HasFlag(MoverFlag::HitsWorld));
        EXPECT_FALSE(Hears(Sound::Slide));
        for (const IT_Carrying* thing : IT_Carrying::instances) EXPECT_FALSE(thing->IsCarriedByPlayer());
        for (const char* hold : {"WASHING_LINE", "CANE", "TRAPEZE1"}) EXPECT_FALSE(SignsHidden(hold)) << hold;
    }
};

TEST_P(WaysOut, LeaveNibFree) {
    for (const Interruption& interruption : Interruptions) {
        SCOPED_TRACE(interruption.name);
        // The interruption before may have cost him health, and the death sets it to 1. Health and
        // flashing are put back so that each round starts alike.
        Health() = 3;
        Mover()->StopFlashing();
        GetParam().enter(*this);
        // The strike has to hit him in this very state, so a round that doesn't get there ends the
        // test.
        ASSERT_TRUE(Reaches(GetParam().state)) << nib;
        interruption.strike(*this);
        // Some ways in leave a button or the stick held, which could bring him straight back into
        // the state.
        nib.LetGo();
        // Nib ignores a harmful contact on a trapeze or on the jack-in-the-box, so he is still there. Make him jump
        // off.
        for (s32 tries = 0; play.Frames(5) && (nib.IsIn(POLELOOP)() || nib.IsIn(WAITPOINTJUMP)()) && tries < 9; ++tries)
            nib.Press(Pad::A);
        ASSERT_TRUE(play.Until([&] { return IsFree(); }, 600)) << nib;
        ExpectNothingAttached();
    }
}

TEST_P(WaysOut, LeadToWhereAMissionPutsNib) {
    GetParam().enter(*this);
    ASSERT_TRUE(Reaches(GetParam().state)) << nib;
    nib.LetGo();
    ASSERT_TRUE(play.Run("GotoDummyName Plot1") && play.Seconds(1));
    // A hero who was stepping back with a load finishes this step, which is up to 0.094 units long.
    EXPECT_LT((nib.Position() - Place("Plot1").Where()).GetNorm(), 0.1f) << nib;
}

TEST_F(HighWay, NibHoldsOnAfterACutsceneThatHasPosedHimAndCanJumpOff) {
    const struct {
        // The first state is the one he must be in during the cutscene, the second the one he must
        // be in afterwards. They differ for the rope: from UPAGGRIPROPE he goes on to WAITROPE.
        State state, held;
        void (*enter)(HighWay& test);
    } rows[] = {
        {POLELOOP, POLELOOP, [](HighWay& test) { test.GetOnTrapeze(); }},
        {WALLCLIMBWAIT, WALLCLIMBWAIT, [](HighWay& test) { TakeTheNet(test), test.Reaches(WALLCLIMBWAIT); }},
        {UPAGGRIPROPE, WAITROPE, [](HighWay& test) { test.GetOnLine(); }},
    };
    // Leaves the cutscene added next as the only one of the level.
    CurrentLevel()->Rtcs.Empty();
    ASSERT_TRUE(play.Run("AddRTC ATTIC INTRO INGAMEACTIVPLAYER NOCHECK"));
    // The cutscene also hides what he holds on to. Later, a rule about an event hides it until the next check.
    FindNode("NETTED_CRATE")->SetUserDefine(FindNode("SAVE")->GetUserDefine());
    for (const char* hold : {"TRAPEZE1", "NETTED_CRATE", "WASHING_LINE"})
        Rewrite(hold, "CONDITION_OBJECT;HIDEBYRTC;HIDE_P_DIED");
    // The conditions were rewritten after the level was loaded, so they have to be set up again
    // before they take effect.
    Conditions().SharedDataInit(PlayedGame());
    for (const auto& [state, held, enter] : rows) {
        SCOPED_TRACE(GetStateInfos(state).name);
        enter(*this);
        ASSERT_TRUE(play.Run("StackPlayRtc ATTIC INTRO") && play.Until(RtcScriptAgent_G::GetPlaying));
        // If the cutscene has already taken him out of the state, he is put back into it, so that
        // the end of the cutscene finds him there.
        if (nib.GetState() != state) Mover()->Request(state);
        play.Frame();
        EXPECT_TRUE(IsHidden("NETTED_CRATE") && IsHidden("TRAPEZE1") && IsHidden("WASHING_LINE"));
        // Poses him with an animation that has nothing to do with holding on. The end of the
        // cutscene has to restore the hold all the same.
        nib.Agent().SetAnim(Anim::RunUturnEnd, 0);
        RtcScriptAgent_G::GetPlaying()->End();
        play.Seconds(1);
        EXPECT_EQ(nib.GetState(), held) << nib;
        // Triggers HIDE_P_DIED, the event rule written above. He must keep his hold although it is
        // hidden for a moment.
        Conditions().CheckOneCondition({.event = ConditionEvent::PlayerDied});
        play.Frame();
        EXPECT_EQ(nib.GetState(), held) << nib;
        nib.Press(Pad::A);
        EXPECT_TRUE(play.Until([&] { return Mover()->IsInState(SP_JUMP); }, Play::FramesIn(1.2f))) << nib;
        ASSERT_TRUE(nib.Rest()) << nib;
    }
}

TEST_F(HighWay, NibFallsWhenWhatHeHoldsOnToVanishes) {
    for (const State held : {WAITROPE, WAITBEAMRUN, POLELOOP, WAITPOINTJUMP, WALLCLIMBWAIT}) {
        // The result of the search is used unchecked, so each state in this list must have a row
        // in WaysIn.
        std::ranges::find(WaysIn, held, &WayIn::state)->enter(*this);
        ASSERT_TRUE(Reaches(held)) << nib;
        nib.LetGo();
        // Fetched while he still holds on. The net is looked up by name, the other holds through
        // the node whose signs he has hidden.
        Node_Z& hold = held == WALLCLIMBWAIT ? *FindNode("NETTED_CRATE") : *Mover()->SignsHiddenOn.Get();
        hold.Hide(false);
        EXPECT_TRUE(play.Until(nib.Stands(), Play::FramesIn(2))) << nib;
        hold.UnHide(false);
    }
}

TEST_F(HighWay, NibLetsGoWhenACutsceneThatHasNotHeldHimPutsHimElsewhere) {
    CurrentLevel()->Rtcs.Empty();
    ASSERT_TRUE(play.Run("AddRTC ATTIC RESTED INGAMEACTIVPLAYER NOCHECK"));
    // The cutscene must lead to the same place whether it plays to its end or is skipped.
    for (const bool isSkipped : {false, true}) {
        ASSERT_TRUE(GetOnTrapeze() && play.Run("StackPlayRtc ATTIC RESTED")) << nib;
        ASSERT_TRUE(play.Until(RtcScriptAgent_G::GetPlaying));
        if (isSkipped) RtcScriptAgent_G::GetPlaying()->SkipRtc();
        ASSERT_TRUE(play.Until([] { return !RtcScriptAgent_G::GetPlaying(); }, Play::FramesIn(24)) && nib.Rest())
            << nib;
        EXPECT_LT(nib.DistanceTo("Plot1_BED"), Hero::Near) << nib;
    }
}

// Each row is named after its state. GoogleTest demands distinct names within a suite, so a state
// may have only one row in WaysIn.
INSTANTIATE_TEST_SUITE_P(Of, WaysOut, testing::ValuesIn(WaysIn),
                         [](const auto& row) { return GetStateInfos(row.param.state).name; });

} // namespace
