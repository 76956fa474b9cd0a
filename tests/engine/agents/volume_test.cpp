/*
 * Walks agents through volumes and checks what both sides are told when somebody enters, stays or
 * leaves, and how a volume reads its record. The agents write what they hear into one shared list,
 * which the tests empty between runs to compare it piece by piece. A test adds volumes and
 * walkers, activates the game and then advances the world in steps of 0.05 seconds, so the
 * positions of the walkers follow from the time that has passed.
 */
#include "CollisionVol_Z.h"
#include "GameLevel.h"
#include "VolumeAgent_Z.h"
#include "Walker.h"
#include <algorithm>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The tests expect these numbers as text, such as 103 and 104 for the latch, so a new message
// belongs at the end.
enum PlayMessage : s32 { msg_creaks = 100, msg_here_i_am, msg_farewell, msg_click, msg_clack };

/// What happened, in order. `Story` lists an event only once when it happens several times in a row.
std::vector<std::string> story;
std::vector<std::string> Story() {
    std::vector<std::string> told = std::exchange(story, {});
    // Only neighbours are merged: opening, closing and opening again still gives three entries.
    told.erase(std::ranges::unique(told).begin(), told.end());
    return told;
}

/// A trapdoor that creaks when somebody steps onto it, and opens when he stays.
class Trapdoor : public VolumeAgent_Z {
    AGENT_Z(Trapdoor, VolumeAgent_Z);

public:
    void Entering(const Agent_ZHdl& agent) override { Send(msg_creaks, agent.Get()); }
    void Staying(const Agent_ZHdl& agent) override { StartAnims(); }
    // The delayed message comes back to this volume, which then calls ResetAnims. So the trapdoor
    // closes half a second after the agent has left.
    void Exiting(const Agent_ZHdl& agent) override { SendTimed(msg_reset_volume, this, 0.5f); }
    // Called instead of Entering for an agent that is in the volume when the game starts, which is
    // why nobody squeaks then.
    void Inside(const Agent_ZHdl& agent) override { story.push_back("was open"); }
    void StartAnims() override { story.push_back("opens"); }
    void ResetAnims() override { story.push_back("closes"); }
};

class Mouse : public Walker {
    AGENT_Z(Mouse, Walker, &Mouse::Hear);

public:
    virtual void Hear() {
        if (Message(msg_creaks)) story.push_back("squeaks");
    }
};

/// Greets the volumes that it enters, and records what it hears.
class Guest : public Walker {
    AGENT_Z(Guest, Walker, &Guest::Hear);

public:
    // The comma operator sets the id and then returns true. The volume gets this message, and so
    // does the bell on the node below it.
    bool GetCollisionMessageIn(s32& id) override { return id = msg_here_i_am, true; }
    bool GetCollisionMessageOut(s32& id) override { return id = msg_farewell, true; }
    virtual void Hear() {
        // The expected texts contain the numbers of these messages: 55, 56 and 57, in this order.
        for (s32 id : {msg_entered_volume, msg_left_volume, msg_is_in_volume})
            if (Message(id)) story.push_back("guest hears " + std::to_string(id));
        for (s32 id : {msg_click, msg_clack})
            if (Message(id)) story.push_back("guest hears the latch " + std::to_string(id));
    }
};

class Door : public VolumeAgent_Z {
    AGENT_Z(Door, VolumeAgent_Z, &Door::Hear);

public:
    virtual void Hear() {
        if (Message(msg_here_i_am)) story.push_back("door is greeted");
        if (Message(msg_farewell)) story.push_back("door is left");
    }
};

class Bell : public Agent_Z {
    AGENT_Z(Bell, Agent_Z, &Bell::Ring);

public:
    virtual void Ring() {
        if (Message(msg_here_i_am)) story.push_back("bell rings");
    }
};

struct Volumes : testing::Test {
    World world;
    World_Z* attic = AddWorld("ATTIC");
    Game_Z& game = AddGame(world, attic);

    Volumes() {
        RegisterAgents<Trapdoor, Door, Bell>();
        story.clear();
    }
    /// Adds a volume, with the agent that its record names.
    Node_Z& Add(const char* name, const Vec3f& place, const VolumeWriter& record) {
        Node_Z& node = AddVolume(world, attic, name, place, record);
        // The game was made before the volume, so the agent has to be requested here.
        game.InitAgent(&node);
        return node;
    }
    template <class Agent>
    Agent& AddAgent(Node_Z& node) {
        const Handle_Z<Agent> agent(gData.ScriptMgr->NewAgent(Name_Z(Agent::GetClass().name), "SOMEBODY"));
        agent.Get()->UseNode(Node_ZHdl(node.GetHandle()));
        return *agent.Get();
    }
    // Adding 0.5 rounds to the nearest step, so that 1.3 seconds are 26 steps even if the product
    // falls just short of 26.
    void Run(f32 seconds) { world.Run(s32(seconds * 20 + 0.5f), 0.05f); }
};

} // namespace

TEST_F(Volumes, NoticeWhenAnAgentEntersStaysAndLeaves) {
    Add("TRAPDOOR", {2, 0, 0}, {.agent = "Trapdoor"});
    game.Activate(0, 1);
    // The mouse covers one unit a second, so the checks find it at x = 1.3, 2.3 and 3.8. To close
    // by then, the trapdoor has to notice the exit by x = 3.3.
    AddWalker<Mouse>(game, "MOUSE", {0, 0, 0}).Walk({1, 0, 0});
    Run(1.3f);
    EXPECT_THAT(Story(), IsEmpty()) << "the mouse isn't there yet";
    Run(1);
    EXPECT_THAT(Story(), ElementsAre("squeaks", "opens"));
    Run(1.5f);
    EXPECT_THAT(Story(), ElementsAre("opens", "closes"));
}

TEST_F(Volumes, KnowTheAgentsInsideWhenAGameStarts) {
    Add("TRAPDOOR", {2, 0, 0}, {.agent = "Trapdoor"});
    Mouse& mouse = AddWalker<Mouse>(game, "MOUSE", {2, 0, 0});
    game.Activate(0, 1);
    // Activating the game reports this by itself, before any step has run.
    EXPECT_THAT(Story(), ElementsAre("was open"));
    mouse.Walk({1, 0, 0});
    Run(2);
    EXPECT_THAT(Story(), ElementsAre("opens", "closes"));

    game.Reset();
    EXPECT_THAT(Story(), ElementsAre("was open")) << "the mouse is back where it started";
    game.Deactivate();
    game.Activate(0, 1);
    EXPECT_THAT(Story(), ElementsAre("opens", "was open"));
}

TEST_F(Volumes, ExchangeMessagesWithPassingAgents) {
    // `passes` is for a guest who walks through, `begins` for one who is inside when the game
    // starts. With messages of its own, the volume sends the entering one in both cases.
    const struct {
        VolumeWriter volume;
        std::vector<std::string> passes, begins;
    } cases[] = {
        {{.agent = "Door"},
         {"guest hears 55", "door is greeted", "bell rings", "guest hears 56", "door is left"},
         {"guest hears 57"}},
        {{.inMessage = msg_click, .outMessage = msg_clack, .agent = "Door"},
         {"guest hears the latch 103", "door is greeted", "bell rings", "guest hears the latch 104", "door is left"},
         {"guest hears the latch 103", "door is greeted"}},
    };
    Guest& guest = AddWalker<Guest>(game, "GUEST", {0, 0, 0});
    game.Activate(0, 1);
    for (const auto& [volume, passes, begins] : cases) {
        Node_Z& door = Add("DOOR", {1, 0, 0}, volume);
        AddAgent<Bell>(world.AddNode("BELL", &door));
        game.Reset();
        guest.Restore();
        guest.Walk({1, 0, 0});
        Run(3);
        EXPECT_EQ(Story(), passes);

        game.Deactivate();
        // After 3 seconds the guest is at x = 3, so the door moves there while the game is
        // inactive.
        door.SetTranslation({3, 0, 0});
        door.Changed();
        attic->GetRoot().Get()->Update();
        game.Activate(0, 1);
        Run(0.1f);
        EXPECT_EQ(Story(), begins) << "the guest is there already";
        // Otherwise, the next case would have two doors.
        door.Remove(true, false);
    }
}

TEST_F(Volumes, ReadTheirParametersFromTheLevel) {
    const Node_ZHdl lamp(gData.ClassMgr->NewResource(Name_Z("Node_Z"), Name_Z("LAMP")));
    Node_Z& node =
        Add("HATCH", VEC3F_NULL, {.outMessage = 77, .nodes = {"LAMP"}, .numbers = {2.5f}, .agent = "Trapdoor"});
    const auto& hatch = static_cast<const VolumeAgent_Z&>(*node.GetAgent().Get());
    EXPECT_EQ(hatch.GetNodeParam(0), lamp);
    EXPECT_EQ(hatch.GetFloatParam(0), 2.5f);
    // A negative index, the first one past the only link, and a larger one all give a null handle.
    for (s32 nothing : {-1, 1, 12}) EXPECT_TRUE(hatch.GetNodeParam(nothing).IsNull()) << nothing;

    Name_Z cls;
    s32 message = 5;
    const CollisionVol_Z& volume = *hatch.GetVolume();
    // Without a message in the record, the call leaves its argument alone, so the 5 survives.
    EXPECT_FALSE(volume.GetInMessage(message));
    EXPECT_EQ(message, 5);
    EXPECT_TRUE(volume.GetOutMessage(message));
    EXPECT_EQ(message, 77);
    EXPECT_TRUE(volume.HasAgentClass(cls));
    EXPECT_EQ(cls, Name_Z("Trapdoor"));
    // The agent reads its parameters through the object of its node, so they go with it.
    node.SetObject(nullptr);
    EXPECT_TRUE(hatch.GetNodeParam(0).IsNull()) << "the node shows nothing any more";
}

TEST_F(Volumes, ReportMissingLinksOnce) {
    gData.ClassMgr->NewResource(Name_Z("Node_Z"), Name_Z("LAMP"));
    // An empty name isn't a missing link, and two missing ones in the same volume still make one
    // line.
    const struct {
        VolumeWriter record;
        s32 lines;
    } cases[] = {
        {{.nodes = {"", "LAMP"}}, 0},
        {{.nodes = {"LAMP", "GONE", "LOST"}}, 1},
        {{.nodeAnims = {"GONE"}}, 1},
        {{.materialAnims = {"GONE"}}, 1},
    };
    for (const auto& each : cases) {
        testing::internal::CaptureStderr();
        const Node_Z& hatch = Add("HATCH", VEC3F_NULL, each.record);
        const std::string log = testing::internal::GetCapturedStderr();
        EXPECT_EQ(std::ranges::count(log, '\n'), each.lines) << log;
        EXPECT_EQ(log.find(hatch.GetDebugName()) != log.npos, each.lines > 0) << log;
    }
}
