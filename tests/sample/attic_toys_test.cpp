// The toys around the attic's rug, and the ways round its box.
#include "AStar_Z.h"
#include "Breakable_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "Graph_Z.h"
#include "LodAgent_Z.h"
#include "SampleDisc.h"
#include "Skel_Z.h"
#include "SkinAgent_Z.h"
#include "VectorMatchers.h"
#include "Worlds.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// The agent of a toy, which also remembers the messages that the test asks for.
template <class Base>
class Listening : public Base {
    AGENT_Z(Listening, Base, &Listening::Hear);

public:
    // The list is empty until Listen fills it, so messages that arrive while the agent is being
    // set up aren't remembered.
    virtual void Hear() {
        for (s32 id : listensFor)
            if (this->Message(id)) heard.push_back(id);
    }
    std::vector<s32> listensFor, heard;
};

struct Toys : testing::Test {
    Toys() {
        EXPECT_TRUE(play.Until([] { return gData.GameMgr->IsCameraUser(0); }));
        // The constructor has just waited for the free camera, and this switches it off again.
        Type("SwitchCameraUser 0");
    }
    void Type(const char* line) {
        gData.Cons->InterpCommandLine(line);
        play.Frames(2);
    }
    static Game_Z& Game() { return *gData.GameMgr->GetGame(0); }
    static World_Z& Level() { return *Game().GetWorld().Get(); }
    template <class Agent>
    static Agent& AgentOf(const char* name) {
        Agent_Z& agent = *Find(name).GetAgent().Get();
        // The static_cast below doesn't check anything itself, so the class has to be right. This
        // names the toy if it isn't.
        EXPECT_TRUE(agent.IsA(Agent::GetClass())) << name;
        return static_cast<Agent&>(agent);
    }
    template <class Agent>
    static std::vector<s32>& Listen(const char* name, std::initializer_list<s32> messages) {
        RegisterAgents<Listening<Agent>>();
        // The old agent leaves the game before the new one takes its node. The order of the next
        // steps matters too: the class is registered, the agent is created by its name, and only
        // then can it be found as a Listening.
        Game().UnRegisterFromGame(AgentOf<Agent>(name).GetNode().Get()->GetAgent());
        Game().CreateAgentForNode(&Find(name), Name_Z("Listening"));
        Listening<Agent>& agent = AgentOf<Listening<Agent>>(name);
        agent.RegisterWithGame(Game_ZHdl(Game().GetHandle()));
        agent.listensFor = messages;
        // This refers to the agent's own list, so a test sees messages that arrive later. It is
        // valid for as long as the agent lives.
        return agent.heard;
    }

    EnginePlay play;
};

TEST_F(Toys, TheDollPokesThePuppetOnceWhenNibStepsOnItsRug) {
    const std::vector<s32>& felt = Listen<AnimatedAgent_Z>("PUPPET", {29});
    SkinAgent_Z& doll = AgentOf<SkinAgent_Z>("DOLL");
    // A move counts as playing when layer 0 has the very animation that the doll keeps for that
    // move.
    const auto plays = [&](s32 move) {
        return doll.GetPlayer().Get()->GetLayer(0).animation == doll.GetAnimation(move);
    };
    const auto acts = [&] { return plays(SkinAgent_Z::ActAnim); };

    Type("PlayerGotoCoord -0.9 0 1.7");
    // Limits are counted in frames. The doll must wait for at least 0.4 seconds after Nib has
    // arrived, and then begin within 30 more frames.
    EXPECT_FALSE(play.Until(acts, Play::FramesIn(0.4f)));
    ASSERT_TRUE(play.Until(acts, 30));
    // The poke belongs to a later moment of the move, so nothing may be felt when the move has
    // only just begun.
    EXPECT_THAT(felt, IsEmpty());
    EXPECT_TRUE(play.Until([&] { return !felt.empty(); }));

    // When the doll is asked again while it is acting, it starts from the beginning and takes its full time.
    doll.Send(msg_act, &doll);
    const f32 began = doll.GetPlayer().Get()->GetLocalTime();
    ASSERT_TRUE(play.Until([&] { return plays(SkinAgent_Z::StandAnim); }));
    EXPECT_NEAR(doll.GetPlayer().Get()->GetLocalTime() - began, 2.4f, 0.15f);
    // Nib still stands on the rug, but that alone must not make the doll act again.
    EXPECT_FALSE(play.Until(acts, Play::FramesIn(1.2f)));
}

TEST_F(Toys, NibPicksUpTheBallAndThrowsIt) {
    const auto& heard = Listen<Throwable_Z>("BALL", {msg_taken, msg_in_hand, msg_thrown, msg_throw_ended});
    ObjectThrow_Z& ball = *AgentOf<Throwable_Z>("BALL").GetThrowMove();
    LodMove_Z& nib = *Game().GetPlayerMove(0).Get();
    const Vec3f lay = ball.GetPos();
    nib.EnableFlag(MoverFlag::PicksUp);
    Type("PlayerGotoCoord -0.2 0 0.8");
    ASSERT_TRUE(play.Until([&] { return ball.HasFlag(MoverFlag::InHand); }, 30));
    EXPECT_NEAR(ball.GetPos().y, 0.13f, 0.01f);

    // Nib must no longer be set to pick things up when he lets go of the ball, or it could end in
    // his hand again.
    nib.DisableFlag(MoverFlag::PicksUp);
    play.Frame();
    const Vec3f held = ball.GetPos();
    // The angle is in radians: 0.785 is about an eighth of a turn.
    ObjectMoveData_Z toss{.gravity = -5, .floorFactor = 0.6f, .stopSpeed = 0.5f, .speed = 0.65f, .angle = -0.785f};
    nib.ThrowCarrying(toss);
    // The two extra frames leave time for the last message to arrive before the list is compared.
    ASSERT_TRUE(play.Until([&] { return !ball.HasFlag(MoverFlag::Thrown); }) && play.Frames(2));
    EXPECT_THAT(heard, ElementsAre(msg_taken, msg_in_hand, msg_thrown, msg_throw_ended));
    EXPECT_EQ(Find("BALL").GetParent(), &Find("FLOOR"));
    EXPECT_NEAR(ball.GetPos().y, lay.y, 1e-3f);
    EXPECT_GT((ball.GetPos() - held).HGetNorm(), 0.15f);

    // The throw left the ball below the floor's node. The reset has to bring back its parent as
    // well as its place.
    Type("ResetGame 1");
    EXPECT_THAT(ball.GetPos(), IsAt(lay));
    EXPECT_EQ(Find("BALL").GetParent(), &Find("SUB_ROOT"));
}

/// Throws the jug's pieces apart, and moves them.
struct Shards : ObjectsBreak_Z {
    using ObjectsBreak_Z::Update;
    // UnhideObjects returns how many pieces it has shown, and piece i moves the bone FirstPiece +
    // i. The bones must therefore follow each other in the order of the pieces.
    void Shatter() {
        Skel_Z& skeleton = *GetSkelObject();
        skeleton.HideObjects("SHOW_", false);
        for (s32 i = 0, count = skeleton.UnhideObjects("HIDE_", false); i < count; ++i) {
            ObjectMove& shard = objects[AddPiece(skeleton.GetBoneNode(BoneId::FirstPiece + i), MoverFlag::Spins)];
            shard.speed = i == 0 ? VEC3F_FRONT : VEC3F_RIGHT;
            shard.shrinkStart = age + 0.5f, shard.shrinkDuration = 1;
        }
        // Every piece was given times for shrinking, but only this one has the flag. There must be
        // at least two pieces.
        objects[1].flags |= MoverFlag::Shrinks;
    }
    void Step(f32 seconds) {
        constexpr f32 Tick = 0.05f;
        // Half a tick is left as a margin, because subtracting 0.05 again and again isn't exact.
        // One second gives 20 ticks, and a tiny remainder doesn't give another.
        for (; seconds > Tick / 2; seconds -= Tick) {
            Update(Tick);
            WorldZone_Z zone(Toys::Level());
            for (s32 i = objects.FindFirst(); i >= 0; i = objects.FindNext(i)) {
                // The old place has to be read before ComputeNewPos. The same step then passes
                // through the collision, which may change it, before the piece is placed.
                MoveStep_Z step{.previous = GetPos(i)};
                ComputeNewPos(step, Tick, i);
                UpdateCollision(zone, step, Tick, i);
                Place(step, Tick, i);
                UpdateShadow(zone, Tick, i);
            }
        }
    }
};

TEST_F(Toys, TheJugIsWholeUntilItsPiecesFlyAndWholeAgainAfterwards) {
    Breakable_Z& jug = AgentOf<Breakable_Z>("JUG");
    const Skel_Z& skeleton = *Skel_Z::Of(&Find("JUG"));
    // The parts are listed in the order of these names and not in that of the skeleton, so the
    // expectations don't depend on how the model is stored.
    const auto shown = [&] {
        std::vector<std::string> parts;
        for (const char* name : {"SHOW_01", "HIDE_01", "HIDE_02"})
            for (s32 i = 0; const ObjectDatas_Z* part = skeleton.GetOtherDatas(i); ++i)
                if (part->GetName() == Name_Z(name) && !part->HasFlag(ObjectDataFlag::Hidden)) parts.push_back(name);
        return parts;
    };
    EXPECT_THAT(shown(), ElementsAre("SHOW_01"));

    Shards& shards = *Handle_Z<Shards>(gData.ClassMgr->CreateNewHandle(new Shards, Name_Z("SHARDS"), -1, 0)).Get();
    shards.InitObjectBreak(ObjectThrow_ZHdl(jug.GetObjectMove()));
    shards.Shatter();
    const Vec3f neck = shards.GetPos(1);
    shards.Step(1);
    EXPECT_THAT(shards.GetPos(1), IsAt(neck + VEC3F_RIGHT));
    // A turn of 100 degrees about Y takes the Z axis to (sin 100, 0, cos 100), which is (0.985, 0,
    // -0.174).
    EXPECT_THAT(shards.GetRot(1) * VEC3F_FRONT, IsAt(0.985, 0, -0.174)) << "100 degrees about Y";
    EXPECT_THAT(shards.GetRot(0) * VEC3F_RIGHT, IsAt(1, 0, 0)) << "a piece that flies along Z doesn't spin";
    // Shrinking starts at 0.5 seconds and lasts for 1, so half of it is done after 1 second. It
    // ends at 1.5, before the next check at 1.6, where this piece is gone and the other one is
    // still shown.
    EXPECT_NEAR(shards.GetScale(1), 0.5f, 1e-3f);
    shards.Step(0.6f);
    EXPECT_THAT(shown(), ElementsAre("HIDE_01"));

    // The test threw the pieces itself, so it also has to mark the jug as broken.
    jug.EnableFlag(AgentFlag::Broken);
    jug.Restore();
    EXPECT_FALSE(jug.GetThrowMove()->IsActive()) << "the broken jug is held still";

    shards.Reset();
    EXPECT_THAT(shown(), ElementsAre("SHOW_01"));
    EXPECT_THAT(skeleton.GetBoneNode(BoneId::FirstPiece)->GetWorldTranslation(), IsAt(0, 0.03, 0));
    Type("ResetGame 1");
    EXPECT_FALSE(jug.HasFlag(AgentFlag::Broken));
    EXPECT_THAT(shown(), ElementsAre("SHOW_01"));
}

TEST_F(Toys, TheWayLeadsRoundTheBoxOnTheSideThatIsOpen) {
    GraphLevel_Z& ways = *Level().GetGraph()->GetIndLevel(0);
    GraphVertex_Z *from = ways.GetNearestNode({1, 0, 0}), *to = ways.GetNearestNode({1.5f, 0, 1.5f});
    const auto route = [&] {
        AStar_Z search(512);
        search.Init(from);
        search.GetPathFromNode(&ways, from, to, 0, false);
        std::vector<Vec3f> places;
        // The result is the last step, and each step leads to the one before it. The places are
        // therefore listed from the goal back to the start.
        for (const SearchNode_Z* step = search.GetResult(); step; step = step->GetParent())
            places.push_back(step->GetVertex()->GetPos());
        return places;
    };
    EXPECT_THAT(route(), ElementsAre(IsAt(1.4, 0, 1.4), IsAt(1.4, 0, 1), IsAt(1.4, 0, 0.6), IsAt(1, 0, 0.6)));
    // This closes the middle of the way on one side of the box, at x 1.4. The search must then
    // pass the other side, at x 0.6, until the game's reset opens the place again.
    ways.GetNearestNode({1.4f, 0, 1})->SetClosed(true);
    ways.Reset();
    EXPECT_THAT(route(), Contains(IsAt(0.6, 0, 1)));
    Type("ResetGame 1");
    EXPECT_THAT(route(), Contains(IsAt(1.4, 0, 1)));
}

} // namespace
