/*
 * Tests how agents are made, woken and switched, and how messages reach them. The test agents
 * write what they do into the global story, and the tests compare it after running the world for
 * some frames. Sending a message only queues it and marks the agent. Its behaviours run in the
 * next world.Run, in the order in which AGENT_Z lists them, those of the base class first.
 */
#include "ABC_ScriptManager.h"
#include "Agent_Z.h"
#include "ConsoleSession.h"
#include "InstanceList.h"
#include "World.h"
#include <gmock/gmock.h>
#include <string>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

enum PlayMessage : s32 { msg_touched = 100, msg_thunder, msg_flicker, msg_calm, msg_alarm, msg_asleep };

/// What the agents did, in order.
std::vector<std::string> story;
// Empties the story as it returns it, so each check sees only what came after the one before.
std::vector<std::string> Story() { return std::exchange(story, {}); }

// Glow writes one line per run, with the parameter of the message it finds, however many messages
// wait. Flicker goes on over many frames.
class Lamp : public Agent_Z {
    AGENT_Z(Lamp, Agent_Z, &Lamp::Glow, &Lamp::Flicker);

public:
    virtual void Glow() {
        if (Message(msg_touched)) story.push_back("glow " + std::to_string(s32(GetMessageParam())));
    }
    /// Starts to flicker when it gets msg_thunder, and stops when it gets msg_calm.
    virtual void Flicker() {
        // StartOver keeps the behaviour at its start, so the next run asks for thunder again. This
        // check comes first, so a calm without thunder before it does nothing.
        if (Starting() && !Message(msg_thunder)) return StartOver();
        if (Message(msg_calm)) {
            story.push_back("calm");
            return StartOver();
        }
        story.push_back("flicker");
        // The lamp wakes itself this way: each run orders the next one 0.1 seconds ahead. If such
        // a message arrives after the calm, it finds the behaviour at its start and changes
        // nothing.
        SendTimed(msg_flicker, this, 0.1f);
    }
};

/// Overrides how a lamp glows.
class RedLamp : public Lamp {
    AGENT_Z(RedLamp, Lamp, &RedLamp::Hum);

public:
    // The behaviour is registered as &Lamp::Glow, but a call through a pointer to a virtual method
    // reaches the override. RedLamp therefore lists only Hum.
    void Glow() override {
        if (Message(msg_touched)) story.push_back("red glow");
    }
    virtual void Hum() { story.push_back("hum"); }
};

/// Keeps watch until there is an alarm, then hunts. Only the alarm can start the hunt.
class Guard : public Agent_Z {
    // Hunt is off until ActivateBehavior switches it on. Dream has two categories and runs only
    // while both are active, and cat_thrown is off at first.
    AGENT_Z(Guard, Agent_Z, &Guard::LookOut, {&Guard::Hunt, OnDemand}, {&Guard::Dream, cat_thrown, cat_default});

public:
    // It is constant-initialized, so it is ready before any constructor can add a guard to it.
    static inline constinit InstanceList<Guard> instances;
    Guard() { instances.Add(this); }
    ~Guard() override { instances.Remove(this); }
    virtual void LookOut() {
        story.push_back("look out");
        if (!Message(msg_alarm)) return;
        // Hunt comes later in the list, so it still runs in this same frame. LookOut stays off
        // from the next run on.
        ActivateBehavior(&Guard::Hunt);
        DeactivateBehavior(&Guard::LookOut);
    }
    virtual void Hunt() { story.push_back("hunt"); }
    virtual void Dream() { story.push_back("dream"); }
};

/// Rings even during a pause.
class Bell : public ABC_Agent {
    AGENT_Z(Bell, ABC_Agent, &Bell::Ring);

public:
    Bell() { EnableFlag(AgentFlag::AlwaysRuns); }
    void Init() override {
        ActivateCategory(cat_default);
        // This message makes the bell ring once in its first frame, although no test has sent it
        // anything.
        Send(msg_touched, this);
    }
    virtual void Ring() {
        // Rings once for each waiting message. Without the flush, Message would find the same one
        // again and the loop would not end.
        for (; Message(msg_touched); FlushMessage(msg_touched)) story.push_back("ring");
    }
};

/// Passes a message on to the next runner, who reads it in the next frame.
class Runner : public Agent_Z {
    AGENT_Z(Runner, Agent_Z, &Runner::Pass);

public:
    const char* name = "";
    Runner* next = nullptr;

    virtual void Pass() {
        if (!Message(msg_touched)) return;
        // The cast isn't checked, so only a Runner may send msg_touched to a Runner.
        story.push_back(std::string(static_cast<Runner*>(GetMessageSender().Get())->name) + " to " + name);
        if (!next) return;
        // The next runner may already be awake and due later in this frame. Switching it off first
        // and sending afterwards moves its turn to the next frame.
        next->Deactivate();
        Send(msg_touched, next);
    }
};

struct Agents : testing::Test {
    World world;
    // This must stay below world. Members are built in the order of their declaration, so
    // gData.ScriptMgr is read only after the world is there.
    ABC_ScriptManager& agents = *gData.ScriptMgr;

    Agents() {
        RegisterAgents<Lamp, RedLamp, Guard, Bell, Runner>();
        story.clear();
    }

    template <class Agent>
    Agent& Add() {
        // The object is made from the name of the class and then cast to the template argument, so
        // the class has to be registered under that name.
        const ABC_AgentHdl agent = agents.NewAgent(Name_Z(Agent::GetClass().name), "SOMEBODY");
        world.Keep(agent);
        return static_cast<Agent&>(*agent.Get());
    }
};

} // namespace

TEST_F(Agents, WakeOnlyForAMessage) {
    Lamp& lamp = Add<Lamp>();
    world.Run(3);
    EXPECT_EQ(lamp.GetState(), AgentNew);
    agents.Send(msg_touched, &lamp, 1);
    agents.Send(msg_touched, &lamp, 2);
    EXPECT_EQ(lamp.GetState(), AgentMarked);
    world.Run(3);
    EXPECT_THAT(Story(), ElementsAre("glow 1")) << "one run for both messages, and it finds the older";
    EXPECT_EQ(lamp.GetState(), AgentWaiting);
}

TEST_F(Agents, RunABehaviorFromItsStartToItsEnd) {
    Lamp& lamp = Add<Lamp>();
    lamp.Send(msg_calm, &lamp);
    world.Run();
    EXPECT_THAT(Story(), IsEmpty()) << "it waits for thunder";
    lamp.Send(msg_thunder, &lamp);
    // The step equals the delay of msg_flicker, so each of the four frames brings one flicker.
    world.Run(4, 0.1f);
    EXPECT_THAT(Story(), ElementsAre("flicker", "flicker", "flicker", "flicker"));
    EXPECT_TRUE(lamp.IsBehaviorStarted(&Lamp::Flicker));
    lamp.Send(msg_calm, &lamp);
    world.Run(20);
    EXPECT_THAT(Story(), ElementsAre("calm"));
    EXPECT_FALSE(lamp.IsBehaviorStarted(&Lamp::Flicker));
}

TEST_F(Agents, ChangeABehaviorByOverridingIt) {
    RedLamp& lamp = Add<RedLamp>();
    lamp.Send(msg_touched, &lamp);
    lamp.Send(msg_thunder, &lamp);
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("red glow", "flicker", "hum")) << "the behaviours of the base class run first";
}

TEST_F(Agents, SwitchBehaviorsOnAndOff) {
    Guard& guard = Add<Guard>();
    guard.Send(msg_alarm, &guard);
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("look out", "hunt"))
        << "a behaviour that is switched on during a run still takes part in it";
    // Activate wakes the guard without a message. LookOut has switched itself off, so only the
    // hunt is left.
    guard.Activate();
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("hunt"));

    guard.ActivateCategory(cat_thrown);
    guard.Activate();
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("dream", "hunt"));
    guard.DeactivateCategory(cat_default);
    guard.Activate();
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("hunt")) << "a private category can only switch a behaviour off";

    // The alarm is sent before the reset on purpose: if it survived, "hunt" would follow "look
    // out".
    guard.Send(msg_alarm, &guard);
    guard.Reset();
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("look out")) << "as at the start, and the alarm is forgotten";
}

TEST_F(Agents, DeliverTimedMessages) {
    Lamp& lamp = Add<Lamp>();
    Bell& bell = Add<Bell>();
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("ring")) << "its Init has sent it a message";

    agents.SendTimed(msg_touched, &lamp, 0.5f, 1);
    agents.SendTimed(msg_touched, &lamp, 0.5f, 2);
    agents.SendTimed(msg_touched, &bell, 0.5f);
    agents.SetPaused(true);
    // These 2.5 seconds are more than enough for the bell's message. The time of the lamp's
    // messages stands still.
    world.Run(10, 0.25f);
    EXPECT_THAT(Story(), ElementsAre("ring")) << "the other agents wait for the end of the pause";
    lamp.Send(msg_thunder, &lamp);
    world.Run();
    EXPECT_THAT(Story(), IsEmpty());

    agents.SetPaused(false);
    // The lamp's half second takes two steps of 0.25 after the pause. The first brings only the
    // thunder sent during the pause, the second the glow.
    world.Run(1, 0.25f);
    EXPECT_THAT(Story(), ElementsAre("flicker"));
    // The timed messages survive this call, since "glow 2" still comes. Flicker is switched off so
    // that it adds nothing to the next story.
    lamp.FlushAllMessages(false);
    lamp.DeactivateBehavior(&Lamp::Flicker);
    world.Run(1, 0.25f);
    EXPECT_THAT(Story(), ElementsAre("glow 2")) << "of two messages for the same time, the last one sent comes first";

    agents.SendTimed(msg_touched, &bell, 0.5f);
    // The count includes the message just sent to the bell, so deleting the bell must lower it by
    // exactly one.
    const s32 waiting = agents.GetMessagePool().GetNbUsed();
    world.Delete(bell.GetHandle());
    EXPECT_EQ(agents.GetMessagePool().GetNbUsed(), waiting - 1)
        << "the messages that wait for an agent are deleted with it";
}

TEST_F(Agents, PassOnMessages) {
    Runner &anna = Add<Runner>(), &bert = Add<Runner>(), &carl = Add<Runner>();
    anna.name = "anna", bert.name = "bert", carl.name = "carl";
    anna.next = &bert, bert.next = &carl;
    carl.Send(msg_touched, &anna);
    // Bert is awake too and would run in this frame, after anna. This gives her Deactivate
    // something to stop.
    bert.Activate();
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("carl to anna")) << "anna runs first and switches bert off for this frame";
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("anna to bert"));
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("bert to carl"));
}

TEST_F(Agents, DropMessages) {
    Lamp &lamp = Add<Lamp>(), &other = Add<Lamp>();
    // The parameter is 1 for the message from other and 0 for the two that lamp sends itself, so
    // the story shows whose message is left.
    for (Lamp* sender : {&lamp, &other, &lamp}) sender->Send(msg_touched, &lamp, f32(sender == &other));
    EXPECT_TRUE(lamp.FlushEveryMessage(msg_touched, &lamp));
    EXPECT_FALSE(lamp.FlushMessage(msg_thunder));
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("glow 1"));
    // The last message was used up by the run, so there is nothing to flush.
    EXPECT_FALSE(lamp.FlushEveryMessage(msg_touched));
}

TEST_F(Agents, KeepTheirRecordsInPools) {
    Lamp& lamp = Add<Lamp>();
    // One more than 256, so the pool has to grow to 512. After the run it shrinks again, while the
    // highest use stays on record as 257.
    for (s32 i = 0; i < 257; ++i) lamp.Send(msg_calm, &lamp);
    EXPECT_EQ(agents.GetMessagePool().GetCapacity(), 512);
    world.Run();
    EXPECT_EQ(agents.GetMessagePool().GetNbUsed(), 0);
    EXPECT_EQ(agents.GetMessagePool().GetMaxUsed(), 257);
    EXPECT_LE(agents.GetMessagePool().GetCapacity(), 256);
    const s32 behaviors = agents.GetBehaviorPool().GetNbUsed();
    world.Delete(lamp.GetHandle());
    // A lamp has two behaviours, Glow and Flicker, and each holds one record.
    EXPECT_EQ(agents.GetBehaviorPool().GetNbUsed(), behaviors - 2);
}

TEST_F(Agents, AreInTheListOfTheirClass) {
    Guard &anna = Add<Guard>(), &bert = Add<Guard>(), &carl = Add<Guard>();
    world.Delete(bert.GetHandle());
    // Anna is already in the list from her constructor, and adding her again must not list her
    // twice. Bert has left it through his destructor.
    Guard::instances.Add(&anna);
    EXPECT_THAT(std::vector(Guard::instances.begin(), Guard::instances.end()), ElementsAre(&anna, &carl));
}

TEST_F(Agents, AreMadeByTheNameOfTheirClass) {
    const ABC_AgentHdl lamp = agents.NewAgent("Lamp");
    ASSERT_TRUE(lamp.IsValid());
    // Without a second argument, the agent takes the name of its class.
    EXPECT_EQ(lamp.Get()->GetName(), Name_Z("Lamp"));
    for (const char* cls : {"Node_Z", "Dragon", ""}) EXPECT_FALSE(agents.NewAgent(cls).IsValid()) << cls;
}

TEST(MessageNames, AreReadFromAHeader) {
    ConsoleSession session;
    // The text has traps for the reader: a value and a closing brace inside a comment, a name that
    // is commented out, and a name after the end of the enum. As in C++, counting starts at 0 and
    // goes on from a given value, so msg_c is 44 and msg_d is 45.
    session.WriteFile("NAMES.H",
                      "/// Messages\nenum Names : s32 {\n  msg_a, // first = 7 }\n  msg_b = 43, ///<\n  msg_c,\n"
                      "  /* msg_x, */msg_d\n}; msg_y\n");
    HashTableBase_Z<S32Hash_Z> names;
    ABC_ScriptManager::ReadEnumFromFile("NAMES.H", names);
    const struct {
        const char* name;
        s32 value;
    } Expected[] = {{"msg_a", 0}, {"msg_b", 43}, {"msg_c", 44}, {"msg_d", 45}};
    for (const auto& expected : Expected) {
        const S32Hash_Z* found = names.Find(Name_Z(expected.name).GetID());
        ASSERT_TRUE(found) << expected.name;
        EXPECT_EQ(found->value, expected.value) << expected.name;
    }
    // A file that doesn't exist adds nothing and leaves the four names in place.
    ABC_ScriptManager::ReadEnumFromFile("NOWHERE.H", names);
    EXPECT_EQ(names.GetCount(), 4) << "nothing from comments, or from outside the braces";
}
