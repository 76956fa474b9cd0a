/*
 * Moves a Fade and a Strips object through time by hand and checks how much they cover and which
 * messages they send. A test starts a change with the options from Telling, lets time pass with
 * Wait, and then reads the level or size and the list of values that the Waiter agent has heard.
 * Wait also updates the script manager, after the fade and the strips.
 */
#include "ABC_ScriptManager.h"
#include "Agent_Z.h"
#include "Fade.h"
#include "World.h"
#include <gmock/gmock.h>

using namespace testing;

namespace {

constexpr s32 msg_arrived = 1000;

class Waiter : public Agent_Z {
    AGENT_Z(Waiter, Agent_Z, &Waiter::Hear);

public:
    virtual void Hear() {
        if (Message(msg_arrived)) heard.push_back(s32(GetMessageParam()));
    }
    // Keeps the values in order of arrival, repeats included, so a test can tell a message sent
    // twice from one sent once.
    std::vector<s32> heard;
};

struct Covering : Test {
    Covering() {
        RegisterAgents<Waiter>();
        waiter = gData.ScriptMgr->NewAgentOf<Waiter>(Name_Z("Waiter"));
    }
    /// Updates everything, in steps of 1/16 of a second.
    void Wait(f32 seconds) {
        // 1/16 is exact in binary, and so are the waiting times used here, so no rounding adds or
        // drops a step: Wait(0.25f) makes exactly 4 updates.
        constexpr f32 Step = 0.0625f;
        for (; seconds > 0; seconds -= Step) fade.Update(Step), strips.Update(Step), gData.ScriptMgr->Update(Step);
    }
    FadeOptions Telling(u32 value) const { return {.agent = waiter, .message = msg_arrived, .value = value}; }
    const std::vector<s32>& Heard() const { return waiter.Get()->heard; }

    World world;
    Handle_Z<Waiter> waiter;
    BaseObject_Z hud;
    Fade fade{hud};
    Strips strips{hud};
};

TEST_F(Covering, AFadeFromBlackWaitsThenClearsAndSendsItsMessage) {
    fade.Cover(false);
    EXPECT_TRUE(fade.StartUncovering(2.5f, Telling(7)));
    EXPECT_FALSE(fade.Update(100)) << "the frame in which the level was loaded doesn't count";
    Wait(0.25f);
    EXPECT_EQ(fade.GetLevel(), 1);
    // The numbers fit an even fade from 1 at 0.25 s to 0 at 2.5 s: at 1.375 s, 1.125 of 2.25 s
    // have passed, which leaves 0.5.
    Wait(1.125f);
    EXPECT_FLOAT_EQ(fade.GetLevel(), 0.5f);

    fade.SetBlocked(true);
    Wait(5);
    fade.Rewind();
    EXPECT_FLOAT_EQ(fade.GetLevel(), 0.5f);
    fade.SetBlocked(false);
    Wait(1.125f);
    EXPECT_THAT(Heard(), IsEmpty());
    Wait(0.25f);
    EXPECT_EQ(fade.GetState(), FADE::None);
    EXPECT_THAT(Heard(), ElementsAre(7));
}

TEST_F(Covering, AFadeCanTurnRoundHalfWay) {
    fade.StartUncovering(2.5f, {.agent = waiter, .message = msg_arrived, .value = 1, .restart = true, .white = true});
    // The first of these 23 steps doesn't count, which leaves 1.375 s and a screen about half
    // covered. The new fade goes on from there, and its message replaces the first one, so 1 is
    // never heard.
    Wait(1.4375f);
    EXPECT_FALSE(fade.StartCovering(1, Telling(2)));
    Wait(0.375f);
    EXPECT_GT(fade.GetLevel(), 0.9f);
    EXPECT_THAT(Heard(), IsEmpty());
    Wait(3);
    EXPECT_EQ(fade.GetState(), FADE::Black);
    EXPECT_THAT(Heard(), ElementsAre(2));
}

TEST_F(Covering, AnAgentThatWaitsForAClearScreenIsToldOnce) {
    fade.Cover(true);
    for (const u32 value : {1, 1, 2}) fade.StartUncovering(1, Telling(value));
    Wait(0.75f);
    EXPECT_THAT(Heard(), IsEmpty());
    fade.Rewind();
    // Only 0.75 s have passed since Rewind, less than the fade takes, yet 1 arrives: rewinding
    // doesn't put off the waiting message.
    Wait(0.75f);
    EXPECT_THAT(Heard(), ElementsAre(1)) << "the fade itself has started again";
    fade.Disable(true);
    Wait(2);
    EXPECT_THAT(Heard(), ElementsAre(1, 2));
    EXPECT_EQ(fade.GetLevel(), 0);
}

TEST_F(Covering, StripsAppearAndDisappear) {
    strips.Show(1, 0.2f, {waiter, msg_arrived, 1});
    // Of the 9 steps the first doesn't count, so 0.5 s of the 1 s have passed and the size is half
    // of 0.2.
    Wait(0.5625f);
    EXPECT_FLOAT_EQ(strips.GetSize(), 0.1f);
    Wait(1);
    EXPECT_EQ(strips.GetState(), STRIP::InPlace);
    // A removal in no time sends no message, so 2 is missing from the list below.
    strips.Remove(0, 0.2f, {waiter, msg_arrived, 2});
    Wait(1);
    EXPECT_EQ(strips.GetSize(), 0);
    EXPECT_THAT(Heard(), ElementsAre(1));

    // The agent that waits may be deleted with its level.
    strips.Remove(1, 0.2f, {waiter, msg_arrived, 3});
    world.Delete(waiter);
    Wait(1.5f);
    EXPECT_EQ(strips.GetState(), STRIP::None);
}

} // namespace
