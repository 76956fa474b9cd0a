/*
 * Tests volume agents by way of a log, the global story, to which the agents write and which
 * Story() hands over and empties. The Volumes fixture registers the two test classes in a fresh
 * world, and AddAgent ties a new agent to a node. One test calls the hooks of a trapdoor directly,
 * another reads parameters back from a hand-written record, and the last sends a message down a
 * tree of nodes. Messages are only queued when sent, so the world has to run before the story is
 * read.
 */
#include "ABC_ScriptManager.h"
#include "ArchiveWriter.h"
#include "CollisionVol_Z.h"
#include "ExpectInvariant.h"
#include "Records.h"
#include "VolumeAgent_Z.h"
#include "World.h"
#include <gmock/gmock.h>
#include <string>

using testing::ElementsAre;

namespace {

enum PlayMessage : s32 { msg_creaks = 100 };

std::vector<std::string> story;
std::vector<std::string> Story() { return std::exchange(story, {}); }

/// A trapdoor creaks under who comes onto it, and opens under who stays.
class Trapdoor : public VolumeAgent_Z {
    AGENT_Z(Trapdoor, VolumeAgent_Z);

public:
    void Entering(const Agent_ZHdl& agent) override { Send(msg_creaks, agent.Get()); }
    void Staying(const Agent_ZHdl& agent) override { StartAnims(); }
    // The reset comes half a second later as a timed message, so "closes" needs frames after this
    // call.
    void Exiting(const Agent_ZHdl& agent) override { SendTimed(msg_reset_volume, this, 0.5f); }
    void StartAnims() override { story.push_back("opens"); }
    void ResetAnims() override { story.push_back("closes"); }
};

class Mouse : public Agent_Z {
    AGENT_Z(Mouse, Agent_Z, &Mouse::Hear);

public:
    virtual void Hear() {
        if (Message(msg_creaks)) story.push_back("squeaks");
    }
};

struct Volumes : testing::Test {
    World world;
    Node_Z& attic = world.AddNode("ATTIC");

    Volumes() {
        // This must come before the first AddAgent, which makes its agents by class name.
        RegisterAgents<Trapdoor, Mouse>();
        // The story is global and outlives a fixture, so entries from an earlier test have to go.
        story.clear();
    }
    template <class Agent>
    Agent& AddAgent(Node_Z& node) {
        const Handle_Z<Agent> agent(gData.ScriptMgr->NewAgent(Agent::GetClass().name, "SOMEBODY"));
        world.Keep(agent);
        agent.Get()->UseNode(Node_ZHdl(node.GetHandle()));
        return *agent.Get();
    }
};

} // namespace

TEST_F(Volumes, HearWhoEntersStaysAndLeaves) {
    Trapdoor& trapdoor = AddAgent<Trapdoor>(world.AddNode("TRAPDOOR", &attic));
    Node_Z& floor = world.AddNode("FLOOR", &attic);
    AddAgent<Mouse>(floor);

    const Agent_ZHdl mouse = floor.GetAgent();
    trapdoor.Entering(mouse);
    world.Run();
    EXPECT_THAT(Story(), ElementsAre("squeaks"));
    trapdoor.Staying(mouse);
    trapdoor.Exiting(mouse);
    world.Run(60);
    EXPECT_THAT(Story(), ElementsAre("opens", "closes"));
}

TEST_F(Volumes, KnowWhatTheirLevelGivesThem) {
    const Node_ZHdl lamp(gData.ClassMgr->NewResource(Name_Z("Node_Z"), Name_Z("LAMP")));
    ByteWriter record;
    // After the messages 0 and 77 come twelve node slots, LAMP and eleven empty ones. The floats
    // follow in the same way, 2.5 and eleven zeros.
    record.U32(1).M44(Mat4x4()).Zeros(64).S32(0).S32(77).Name("LAMP").Zeros(11 * 4);
    record.F32(2.5f).Zeros(11 * 4).U32(0).U32(0).Name("Trapdoor").F32(0);
    auto* object = new CollisionVol_Z;
    world.Enter(object, "HATCH");
    LoadRecord(*object, record);
    object->EndLoad();

    Node_Z& node = world.AddNode("HATCH", &attic);
    const VolumeAgent_Z& hatch = AddAgent<VolumeAgent_Z>(node);
    EXPECT_FALSE(hatch.GetNodeParam(0).IsValid()) << "the node shows nothing yet";
    node.SetObject(object);
    EXPECT_EQ(hatch.GetNodeParam(0), lamp);
    EXPECT_EQ(hatch.GetFloatParam(0), 2.5f);
    // Slot 1 exists but is empty, while -1 and 12 lie just outside the slots 0 to 11.
    for (s32 nothing : {-1, 1, 12}) EXPECT_TRUE(hatch.GetNodeParam(nothing).IsNull()) << nothing;

    Name_Z cls;
    // The 5 shows that a failed call leaves its argument alone.
    s32 message = 5;
    EXPECT_FALSE(object->GetInMessage(message));
    EXPECT_EQ(message, 5);
    EXPECT_TRUE(object->GetOutMessage(message));
    EXPECT_EQ(message, 77);
    EXPECT_TRUE(object->HasAgentClass(cls));
    EXPECT_EQ(cls, Name_Z("Trapdoor"));
}

TEST_F(Volumes, PassMessagesToWhatIsBelow) {
    Node_Z& shelf = world.AddNode("SHELF", &attic);
    AddAgent<Mouse>(world.AddNode("LEFT", &shelf));
    AddAgent<Mouse>(world.AddNode("RIGHT", &shelf));
    AddAgent<Mouse>(world.AddNode("FLOOR", &attic));
    Mouse& caller = AddAgent<Mouse>(shelf);

    caller.RecurseMsg(&shelf, msg_creaks, 0, 0, false);
    world.Run();
    // The three are LEFT, RIGHT and the caller on SHELF itself.
    EXPECT_EQ(Story().size(), 3u) << "not to the one on the floor";

    auto* volume = new CollisionVol_Z;
    world.Enter(volume, "BOX");
    shelf.SetObject(volume);
    // The mask leaves out nodes whose object is a collision volume. SHELF now has one, so its own
    // mouse is silent, but the two below it still hear the message.
    caller.RecurseMsg(&shelf, msg_creaks, 0, 1 << COLLISIONVOL_Z, false);
    world.Run();
    EXPECT_EQ(Story().size(), 2u) << "not to a volume";

    caller.UnRegisterFromGame(Game_ZHdl());
    EXPECT_TRUE(shelf.GetAgent().IsNull());
}
