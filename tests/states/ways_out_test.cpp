// Every state has a way out: whatever interrupts Nib leaves nothing attached to him, and him attached to nothing.
#include "IT_Carrying.h"
#include "NibPlay.h"

namespace {

/// How he gets into a state, from a level that has just been reset.
struct WayIn {
    State state;
    const char* level;
    void (*enter)(NibPlay& test);
};

// Only presses the button and doesn't wait, so a caller can still catch the first states of the
// lift.
void Grab(NibPlay& test, const char* thing) {
    test.Begin(Place(thing) + Vec3f(0, 0, -0.17f));
    test.nib.Press(Pad::X);
}

// Ignores whether the state was reached, because LeaveHimFree asserts the state of its row
// afterwards and would fail there.
void Hold(NibPlay& test, const char* thing) {
    Grab(test, thing);
    test.Reaches(State::CARRYWAIT);
}

// Turns him and moves him with the crate in his hands, then presses B. The place decides which
// states follow: close to the wall he has to step back first.
void PutDownAt(NibPlay& test, const Place& place, const Vec3f& front) {
    Hold(test, "CRATE");
    test.Mover()->SetMyPosAndRot(place.Where(), Quat(VEC3F_FRONT, front), true, true);
    test.nib.Press(Pad::B);
}

// Keeps X held when it returns, since the spring stays charged only while he holds on. LeaveSpring
// then lets go to get the jump.
void ChargeSpring(NibPlay& test) {
    test.Begin(Place("SPRING3") + VEC3F_UP * 0.1f);
    test.nib.Hold(Pad::X);
    test.Reaches(State::BUMPERSLINK);
}

void LeaveSpring(NibPlay& test) {
    ChargeSpring(test);
    test.nib.LetGo();
}

// Several rows share one way in, because a single action passes through several states: grabbing
// the crate leads through CARRYSTART and CARRYPICKUP to CARRYWAIT. The test strikes as soon as the
// state of its row is reached.
const WayIn WaysIn[] = {
    {State::CARRYSTART, "SHED", [](NibPlay& test) { Grab(test, "CRATE"); }},
    {State::CARRYPICKUP, "SHED", [](NibPlay& test) { Grab(test, "CRATE"); }},
    {State::CARRYWAIT, "SHED", [](NibPlay& test) { Grab(test, "CRATE"); }},
    {State::CARRYWALK, "SHED", [](NibPlay& test) { Hold(test, "CRATE"), test.nib.Steer(VEC3F_FRONT); }},
    {State::CARRYEND, "SHED", [](NibPlay& test) { PutDownAt(test, "CRATE", VEC3F_FRONT); }},
    {State::CARRYENDDROP, "SHED", [](NibPlay& test) { PutDownAt(test, "CRATE", VEC3F_FRONT); }},
    {State::CARRYENDBACK, "SHED",
     [](NibPlay& test) {
         PutDownAt(test, {-2.9f, 0, -1.5f}, {-1, 0, 0});
     }},
    {State::CARRYUSESTICK, "SHED", [](NibPlay& test) { Hold(test, "BROOM"), test.nib.Press(Pad::X); }},
    {State::CARRYHIDE, "SHED", [](NibPlay& test) { Grab(test, "HATBOX"); }},
    {State::BUMPERSLINK, "SHED", ChargeSpring},
    {State::BUMPERSEJECT, "SHED", LeaveSpring},
    {State::BUMPERSJUMP, "SHED", LeaveSpring},
};

struct Interruption {
    const char* name;
    void (*strike)(NibPlay& test);
};

// For the death his health is first lowered to 1, so that the contact kills him. The change of
// level has to stay last, because the loop only resets the current level and doesn't go back to
// the one of its row.
const Interruption Interruptions[] = {
    {"a hit", [](NibPlay& test) { test.Hit(CreatureEvent::HarmfulContact); }},
    {"a death", [](NibPlay& test) { test.Health() = 1, test.Hit(CreatureEvent::HarmfulContact); }},
    {"a cutscene", [](NibPlay& test) { test.Mover()->ForceCurrentState(State::WAITRTC); }},
    {"a reset", [](NibPlay& test) { test.play.Run("ResetGame 1"); }},
    {"another level", [](NibPlay& test) { test.nib.LetGo(), test.play.GoTo("ATTIC"); }},
};

struct WaysOut : NibPlay, testing::WithParamInterface<WayIn> {
    WaysOut() : NibPlay(GetParam().level) {}

    // Looks from both sides: the mover must hold and stand on nothing, and no thing may still
    // believe that he carries it.
    void ExpectNothingAttached() {
        EXPECT_FALSE(Mover()->GetCarried().IsValid());
        EXPECT_FALSE(Mover()->GetSupportNode().IsValid());
        for (const IT_Carrying* thing : IT_Carrying::instances) EXPECT_FALSE(thing->IsCarriedByPlayer());
    }
};

TEST_P(WaysOut, LeaveHimFree) {
    for (const Interruption& interruption : Interruptions) {
        SCOPED_TRACE(interruption.name);
        // The reset, the rest and the restored health undo what the previous interruption did,
        // above all the death.
        play.Run("ResetGame 1");
        ASSERT_TRUE(nib.Rest()) << nib;
        Health() = 3;
        GetParam().enter(*this);
        ASSERT_TRUE(Reaches(GetParam().state)) << nib;
        interruption.strike(*this);
        // Releases the buttons that the way in may have left held, which could otherwise start the
        // next action. The two frames let the interruption take hold before the test waits for him
        // to stand.
        nib.LetGo();
        play.Frames(2);
        ASSERT_TRUE(play.Until(nib.Stands(), 600)) << nib;
        ExpectNothingAttached();
    }
}

// Each of the 12 rows becomes a test of its own, named after its state. Googletest needs unique
// names, so a state may appear only once in the table.
INSTANTIATE_TEST_SUITE_P(Of, WaysOut, testing::ValuesIn(WaysIn),
                         [](const auto& row) { return GetStateInfos(row.param.state).name; });

} // namespace
