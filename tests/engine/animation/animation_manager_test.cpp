/*
 * Checks the tables that animations share through the one manager in gData: numbers for names,
 * original bones of skeletons, and the message records of a frame. Records are written into one
 * array and read from another, so a test has to run a frame or call SwapMsgArray between adding
 * and reading. The last test leaves the tables and follows an agent's player through suspend and
 * restore.
 */
#include "ABC_ScriptManager.h"
#include "AnimatedAgent_Z.h"
#include "AnimationManager_Z.h"
#include "BoneNode_Z.h"
#include "ExpectInvariant.h"
#include "World.h"
#include <gtest/gtest.h>

namespace {

constexpr s32 msg_step = 196;

class Walker : public AnimatedAgent_Z {
    AGENT_Z(Walker, AnimatedAgent_Z, &Walker::Step);

public:
    u32 surface = 0;
    virtual void Step() {
        // The parameter of the message is only the number of a record. GetMessage fetches the
        // record itself, which is where the 7 of the test comes from.
        if (Message(msg_step)) surface = GetMessage().value;
    }
};

struct Animations : testing::Test {
    World world;
    AnimationManager_Z& manager = *gData.AnimMgr;
};

} // namespace

TEST_F(Animations, GiveEachNameOneNumber) {
    const struct {
        const char* name;
        s32 number;
    } Known[] = {{"TETE", 0},   {"HIPS", 25},    {"ECLAIR", 37}, {"DYN1", 38},
                 {"DYN16", 53}, {"HIDE_01", 54}, {"HIDE_16", 69}};
    for (const auto& bone : Known) EXPECT_EQ(manager.GetNodeByName(Name_Z(bone.name)), bone.number) << bone.name;
    EXPECT_EQ(manager.GetMaterialByName(Name_Z("face")), 5);
    // An unknown name gets the next free number, here 70 because HIDE_16 holds 69. Asking is
    // therefore enough to add a name.
    EXPECT_EQ(manager.GetNodeByName(Name_Z("TAIL")), 70);
    manager.SetNodeId(Name_Z("WING"), 71);
    EXPECT_EQ(manager.GetNodeByName(Name_Z("WING")), 71);
    manager.Minimize();
    EXPECT_EQ(manager.GetNodeByName(Name_Z("TAIL")), 70);
    // Meshes are counted apart from nodes, so TAIL starts at 0 here although it is node 70.
    EXPECT_EQ(manager.GetMeshByName(Name_Z("TAIL")), 0);
    // TAIL already has number 70, so giving it 72 has to trip an invariant.
    ExpectInvariant taken;
    manager.SetNodeId(Name_Z("TAIL"), 72);
}

TEST_F(Animations, KeepTheBonesOfASkeletonWhileSomebodyUsesIt) {
    const s32 mouse = manager.AddSkelId(Name_Z("MOUSE"));
    manager.SetOriginalArray(mouse, new BoneNode_Z[3]);
    EXPECT_EQ(manager.AddSkelId(Name_Z("MOUSE")), mouse);
    // MOUSE was added twice, so it takes two removals to let the bones go. After the first one the
    // array must still be there.
    manager.RemoveSkelNodes(mouse);
    EXPECT_TRUE(manager.GetOriginalArray(mouse));
    manager.RemoveSkelNodes(mouse);
    EXPECT_FALSE(manager.GetOriginalArray(mouse));
    EXPECT_EQ(manager.AddSkelId(Name_Z("CAT")), mouse) << "the place is free again";
}

TEST_F(Animations, SendMessagesThatAreReadInTheNextFrame) {
    RegisterAgents<Walker>();
    const Handle_Z<Walker> walker(gData.ScriptMgr->NewAgent("Walker"));
    RegMessage_Z step;
    step.id = msg_step;
    step.value = 7;
    // The empty record takes number 0, which makes the step number 1. That is why 2 serves below
    // as a number that nobody has used.
    EXPECT_EQ(manager.AddRegMessage(RegMessage_Z()), 0);
    const s32 number = manager.AddRegMessage(step);
    gData.ScriptMgr->Send(msg_step, walker.Get(), f32(number));
    // A paused frame must neither show the record nor lose it. It becomes readable in the first
    // frame after the pause, together with the message that names it.
    gData.ScriptMgr->SetPaused(true);
    world.Run();
    EXPECT_EQ(manager.GetRegMessage(number).id, -1);
    gData.ScriptMgr->SetPaused(false);
    world.Run();
    EXPECT_EQ(walker.Get()->surface, 7u);
    for (s32 nothing : {-1, 2, 512}) EXPECT_EQ(manager.GetRegMessage(nothing).id, -1) << nothing;
    world.Run();
    EXPECT_EQ(manager.GetRegMessage(number).id, -1) << "it was there for one frame";

    // A frame has room for 512 records, numbered 0 to 511. One more trips an invariant and answers
    // -1.
    for (s32 i = 0; i < 512; ++i) EXPECT_EQ(manager.AddRegMessage(step), i);
    ExpectInvariant tooMany;
    EXPECT_EQ(manager.AddRegMessage(step), -1);
}

TEST_F(Animations, ChainTheContactsOfTwoSkeletons) {
    SkelMessage_Z contact;
    contact.receiver.sphere = 3;
    const s32 first = manager.AddSkelMessage(contact);
    manager.AddSkelMessage(contact); // a contact between two other skeletons
    contact.receiver.sphere = 5;
    // Passing the first contact's number hangs this one behind it, so next leads from sphere 3 to
    // sphere 5 and skips the unrelated contact between them.
    manager.AddSkelMessage(contact, first);
    manager.SwapMsgArray();
    const SkelMessage_Z& read = manager.GetSkelMessage(first);
    EXPECT_EQ(read.receiver.sphere, 3);
    EXPECT_EQ(manager.GetSkelMessage(read.next).receiver.sphere, 5);
    // Numbering starts at 0 again after the swap. Contacts beyond 256 are refused with -1.
    for (s32 i = 0; i < 300; ++i) EXPECT_EQ(manager.AddSkelMessage(contact), i < 256 ? i : -1);
}

TEST_F(Animations, HoldStillWhileTheirAgentIsSuspended) {
    Node_Z& node = world.AddNode("MOUSE");
    node.EnableFlag(NodeFlag::HasSkeleton);
    const Handle_Z<AnimatedAgent_Z> mouse(gData.ScriptMgr->NewAgent("AnimatedAgent_Z"));
    AnimatedAgent_Z& agent = *mouse.Get();
    agent.UseNode(Node_ZHdl(node.GetHandle()));
    const PlayAnim_Z* player = agent.GetPlayer().Get();
    ASSERT_TRUE(player);

    agent.Restore();
    EXPECT_TRUE(player->IsActive());
    agent.Suspend();
    EXPECT_FALSE(player->IsActive());
    agent.EnableFlag(AgentFlag::StaysSuspended);
    agent.Restore();
    EXPECT_FALSE(player->IsActive());
    agent.DisableFlag(AgentFlag::StaysSuspended);
    // With this flag a suspend leaves the player active, unlike the first suspend above.
    agent.EnableFlag(AgentFlag::KeptBySuspend);
    agent.Restore();
    agent.Suspend();
    EXPECT_TRUE(player->IsActive());

    agent.SetAnim(3, 0); // the agent has no animations
    agent.Reset();
    agent.UnRegisterFromGame(Game_ZHdl());
    EXPECT_TRUE(node.GetAgent().IsNull());
    EXPECT_FALSE(agent.GetPlayer().IsValid());
}
