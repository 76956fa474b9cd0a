// Games on a level that the test fills: which nodes get an agent, what the agents hear, and which viewport shows which
// game.
#include "ABC_ScriptManager.h"
#include "AnimationManager_Z.h"
#include "CameraAgent_Z.h"
#include "CameraZone_Z.h"
#include "CollisionVol_Z.h"
#include "ConsoleSession.h"
#include "FigureWriter.h"
#include "GameLevel.h"
#include "GameManager_Z.h"
#include "InputPlatForm_Z.h"
#include "LodAgent_Z.h"
#include "Lod_Z.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"
#include "VectorMatchers.h"
#include "WorldManager_Z.h"
#include "ZoneWriter.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Shared by all the agents of a test, so it gives the order of events across agents. It outlives a
// test, which is why the fixture clears it.
std::vector<std::string> story;
// Takes the events out, so a call returns only what happened since the last one. A call whose
// result is dropped skips events that a test doesn't care about.
std::vector<std::string> Story() { return std::exchange(story, {}); }
std::string Hears(s32 message) { return "hears " + std::to_string(message); }
// A node whose name isn't in this list counts as nobody, just like a missing node, so a test that
// records a new name has to add it here.
std::string NameOf(const Node_Z* node) {
    for (const char* name : {"LAMP", "CRATE", "DOOR", "MOTOR", "TABLE"})
        if (node && node->GetName() == Name_Z(name)) return name;
    return "nobody";
}

/// Records when it joins and leaves a game, and which messages it gets from the game.
class Witness : public Agent_Z {
    AGENT_Z(Witness, Agent_Z, &Witness::Hear);

public:
    void RegisterWithGame(const Game_ZHdl& newGame) override {
        Agent_Z::RegisterWithGame(newGame);
        // The number is the count of node agents in the game at this moment. If a game let an
        // agent join before it made the next one, two agents would report 1 and 2 instead of 2 and
        // 2.
        story.push_back(NameOf(GetNode().Get()) + " joins " + std::to_string(newGame.Get()->GetNodeAgents().GetSize()));
    }
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override {
        story.push_back(NameOf(GetNode().Get()) + " leaves");
        Agent_Z::UnRegisterFromGame(oldGame);
    }
    virtual void Hear() {
        for (s32 id : {msg_game_activated, msg_game_deactivated, msg_game_reset, msg_sublevel_added, msg_act})
            if (Message(id)) story.push_back(Hears(id));
    }
};

/// A character with a mover of its own.
class Hero : public LodAgent_Z {
    AGENT_Z(Hero, LodAgent_Z);

public:
    // The mover goes to the game under `slot`, so SetPlayerId has to be called before the agent
    // joins. Otherwise, the mover is declared for slot -1.
    void RegisterWithGame(const Game_ZHdl& newGame) override {
        LodAgent_Z::RegisterWithGame(newGame);
        newGame.Get()->DeclarePlayerManipulators(slot, GetPlayer(), GetLodMove());
    }
    void SetPlayerId(s32 newSlot) override { slot = newSlot; }
    void SetViewportId(s32 newViewport) override { viewport = newViewport; }
    s32 GetViewportId() const override { return viewport; }

private:
    s32 slot = -1, viewport = -1;
};

/// Ends the game when somebody uses the hatch.
class Hatch : public Witness {
    AGENT_Z(Hatch, Witness, &Hatch::Leave);

public:
    // Runs while the game's agents, this one included, are still being called. What Witness hears
    // goes on being recorded, as the handler of the base class stays in use.
    virtual void Leave() {
        if (Message(msg_act)) gData.Cons->InterpCommandLine("RemoveGame ATTIC");
    }
};

struct Shape : Object_Z {
    Shape(GeometryType_Z type, u32 newFlags) { geometryType = type, flags = newFlags; }
};

/// A figure with these levels of detail, by default one. Their objects aren't loaded.
struct Figure : Lod_Z {
    explicit Figure(u32 newFlags, std::vector<std::string> levels = {"FINE"}) {
        LoadRecord(*this, LodWriter{.levels = levels});
        // The flags are set after the record is read, so that loading can't overwrite them.
        flags = newFlags;
    }
};

Object_Z* NewShape(GeometryType_Z type, u32 flags) {
    // The cast gives both branches one type, since a Figure* and a Shape* don't convert to each
    // other. A LOD_Z has to be a Figure, because a bare Shape has no levels of detail.
    return type == LOD_Z ? static_cast<Object_Z*>(new Figure(flags)) : new Shape(type, flags);
}

/// Objects called `name` that ask for an agent get one of the class `Agent`.
template <class Agent>
void RegisterAs(const char* name) {
    // The name of the object doubles as the name of the agent's class: after
    // RegisterAs<Witness>("LAMP"), an object called LAMP can get a Witness. The factory makes a
    // new agent at each call.
    gData.ClassMgr->RegisterClass(name, "Agent_Z", [] { return static_cast<BaseObject_Z*>(new Agent); });
}

struct Games : testing::Test {
    Games() {
        RegisterAgents<Witness, Hero>();
        gData.InputMgr = &input;
        gData.MainRdr->InitViewport(1);
        gData.GameMgr = new GameManager_Z;
        attic = AddWorld("ATTIC");
        // Comes last, so that neither the setup nor an earlier test leaves events in the story.
        story.clear();
    }
    ~Games() override {
        // The global pointer is null before the manager's destructor starts. This body runs before
        // the members are destroyed, so the session and the input still exist while the games go.
        delete std::exchange(gData.GameMgr, nullptr);
        gData.InputMgr = nullptr;
    }

    /// Puts something into the attic.
    Node_Z& Add(const char* name, Object_Z* object = nullptr, const Vec3f& place = VEC3F_NULL) {
        Node_Z& node = *Node_ZHdl(gData.ClassMgr->NewObject(Name_Z("Node_Z"), Name_Z(name))).Get();
        if (object) {
            // The object gets a handle from the class manager and then the name of its node, by
            // which the class of the agent is looked up.
            node.SetObject(static_cast<Object_Z*>(gData.ClassMgr->CreateNewHandle(object, Name_Z(name), -1, 0).Get()));
            node.GetObject()->SetName(Name_Z(name), false);
        }
        node.SetTranslation(place);
        attic->GetRoot().Get()->AddSon(Node_ZHdl(node.GetHandle()), false);
        attic->GetRoot().Get()->Update();
        return node;
    }
    /// Adds a character that scripts can use.
    void AddToLibrary(const char* name) {
        // A library entry needs three things: a node with a figure, a GameObj_Z whose record lists
        // one path such as LIBRARY>Hero, and its registration with SystemDatas. Scripts then ask
        // for the plain name, Hero.
        NewNode("LIBRARY", name)
            .SetObject(
                static_cast<Object_Z*>(gData.ClassMgr->CreateNewHandle(new Figure(0), Name_Z(name), -1, 0).Get()));
        const GameObj_ZHdl library(gData.ClassMgr->NewResource(Name_Z("GameObj_Z"), Name_Z("LIBRARY")));
        LoadRecord(*library.Get(), ByteWriter().U32(1).Name(std::string("LIBRARY>") + name));
        library.Get()->EndLoad();
        gData.SystemDatas->AddExtGameObj(library);
    }
    // The game is found by its world. Callers use the result unchecked, so SetGame has to come
    // first.
    static Game_Z* GameOn(World_Z* world) {
        return gData.GameMgr->GetGame(gData.GameMgr->GetGameIdByWorld(World_ZHdl(world->GetHandle())));
    }
    // For a node without an agent, this equals Name_Z(nullptr), which lets the table below write a
    // null name for no agent.
    static Name_Z ClassOf(const Node_Z& node) { return gData.ClassMgr->GetClassName(node.GetAgent()); }

    ConsoleSession session;
    InputPlatForm_Z input;
    World_Z* attic;
};

} // namespace

TEST_F(Games, GiveEachNodeTheAgentThatItsObjectAsksFor) {
    constexpr u32 Table = ObjectFlag::AnimationTable, Actor = ObjectFlag::IsActor;
    s32 animations;
    // MOTOR gets an animation class but no agent class of its own. That is what earns it an
    // AnimatedAgent_Z in the last row, while CRATE, which has neither, gets nothing.
    gData.AnimMgr->GetClassID(Name_Z("MOTOR"), Name_Z("MOTOR"), animations, true);
    RegisterAs<Witness>("LAMP");

    // A registered name isn't enough: the mesh called LAMP gets no agent, the ROTSHAPE_Z gets one
    // without any flag, and the LOD_Z gets one only if it has an animation table or is an actor.
    const struct {
        const char* name;
        GeometryType_Z type;
        u32 flags;
        const char* agent;
    } Things[] = {
        {"LAMP", MESH_Z, 0, nullptr},      {"LAMP", ROTSHAPE_Z, 0, "LAMP"},
        {"CRATE", ROTSHAPE_Z, 0, nullptr}, {"LAMP", LOD_Z, Table, "LAMP"},
        {"LAMP", LOD_Z, 0, nullptr},       {"LAMP", LOD_Z, Actor, "LAMP"},
        {"CRATE", LOD_Z, Actor, nullptr},  {"MOTOR", LOD_Z, Actor, "AnimatedAgent_Z"},
    };
    std::vector<Node_Z*> nodes;
    // Names repeat, so the results are matched by position: nodes[i] belongs to Things[i].
    for (const auto& thing : Things) nodes.push_back(&Add(thing.name, NewShape(thing.type, thing.flags)));
    // Has the name and flag of the fourth row, which gets an agent, but an empty list of levels.
    Node_Z& hollow = Add("LAMP", new Figure(Table, {}));
    Node_Z& volume = Add("DOOR", new CollisionVol_Z);
    Node_Z& away = Add("LAMP", new Shape(ROTSHAPE_Z, 0));
    // Has to be set before SetGame, which hands out the agents. By name and type, this node would
    // get one, as the second row shows.
    away.EnableFlag(NodeFlag::Detached);

    EXPECT_TRUE(session.Type("SetGame ATTIC 1"));
    for (size_t i = 0; i < nodes.size(); ++i)
        EXPECT_EQ(ClassOf(*nodes[i]), Name_Z(Things[i].agent)) << Things[i].name << " " << i;
    EXPECT_EQ(ClassOf(volume), Name_Z("VolumeAgent_Z"));
    EXPECT_FALSE(away.GetAgent().IsValid());
    EXPECT_FALSE(hollow.GetAgent().IsValid()) << "it has no level of detail";
}

TEST_F(Games, LetAgentsJoinOnceAllOfThemExist) {
    RegisterAs<Witness>("LAMP");
    RegisterAs<Witness>("DOOR");
    Add("DOOR", new Shape(ROTSHAPE_Z, 0));
    Add("LAMP", new Shape(ROTSHAPE_Z, 0));
    // The second command finds the game that the first one made: nobody joins again, and the
    // number of players stays 1 rather than becoming 2.
    session.Type("SetGame ATTIC 1; SetGame ATTIC 2");
    // The node that was added last joins first. Leaving, further down, runs in the opposite order
    // to joining.
    EXPECT_THAT(Story(), ElementsAre("LAMP joins 2", "DOOR joins 2"));
    EXPECT_EQ(GameOn(attic)->GetNbPlayers(), 1) << "a world has one game";

    // The world goes as well, so `attic` mustn't be used from here on.
    session.Type("RemoveGame ATTIC");
    EXPECT_THAT(Story(), ElementsAre("DOOR leaves", "LAMP leaves"));
    EXPECT_EQ(gData.GameMgr->GetNbGames(), 0);
    EXPECT_EQ(gData.WorldMgr->GetWorldByName(Name_Z("ATTIC")), -1) << "the level goes with its game";
}

TEST_F(Games, TellTheirAgentsWhatHappens) {
    RegisterAs<Witness>("LAMP");
    Add("LAMP", new Shape(ROTSHAPE_Z, 0));
    session.Type("SetGame ATTIC 1");
    Story();
    session.Type("ActivateGame ATTIC");
    EXPECT_THAT(Story(), ElementsAre(Hears(msg_game_activated))) << "still in the same frame";
    // The frame after this would also bring out a message that was merely queued.
    session.Type("ActivateGame ATTIC");
    session.Run();
    EXPECT_THAT(Story(), IsEmpty()) << "it was active";

    // The argument is a viewport, not a world. 1 means the viewport with index 0, which the attic
    // got when it was activated.
    EXPECT_FALSE(session.Type("ResetGame 0"));
    EXPECT_TRUE(session.Type("ResetGame 1")) << "viewports count from 1 here";
    session.Run();
    EXPECT_THAT(Story(), ElementsAre(Hears(msg_game_reset)));
    // The second command finds the game inactive and sends nothing, hence one message for two
    // commands.
    session.Type("DeactivateGame ATTIC; DeactivateGame ATTIC");
    session.Run();
    EXPECT_THAT(Story(), ElementsAre(Hears(msg_game_deactivated)));
}

TEST_F(Games, MayEndWhileTheirAgentsRun) {
    RegisterAs<Witness>("LAMP");
    RegisterAs<Hatch>("DOOR");
    const Node_Z& door = Add("DOOR", new Shape(ROTSHAPE_Z, 0));
    Add("LAMP", new Shape(ROTSHAPE_Z, 0));
    session.Type("SetGame ATTIC 1; ActivateGame ATTIC");
    // Taken before the game ends, since the node goes with the level and can't be asked
    // afterwards.
    const Agent_ZHdl hatch = door.GetAgent();
    // The message is only queued here: the next line empties the story, and yet both agents hear
    // msg_act during Run.
    GameOn(attic)->SendMessage(GameGroup::NodeAgents, msg_act, 0);
    Story();
    session.Run(3);
    // Both agents hear the message, although one of them asks for the removal on the way, and only
    // then do they leave. Ending the game at once would pull down agents that are still being
    // called.
    EXPECT_THAT(Story(), ElementsAre(Hears(msg_act), Hears(msg_act), "DOOR leaves", "LAMP leaves"));
    EXPECT_FALSE(hatch.IsValid());
    EXPECT_EQ(gData.GameMgr->GetNbGames(), 0);
}

TEST_F(Games, ShareTheViewports) {
    World_Z* cellar = AddWorld("CELLAR");
    session.Type("SetGame ATTIC 1; SetGame CELLAR 2; ActivateGame ATTIC; ActivateGame CELLAR");
    Game_Z &upstairs = *GameOn(attic), &downstairs = *GameOn(cellar);
    Renderer_Z& renderer = *gData.MainRdr;
    // In this order: the viewports in use, the first one of the attic, the first one of the
    // cellar, and how many the cellar has.
    const auto layout = [&] {
        return std::vector{renderer.GetNbViewport(), upstairs.GetFirstVp(), downstairs.GetFirstVp(),
                           downstairs.GetNbVp()};
    };
    // One player upstairs and two downstairs make 3 viewports: 0 for the attic, 1 and 2 for the
    // cellar. Viewport 2 therefore shows the cellar's camera 2 - 1 = 1.
    EXPECT_THAT(layout(), ElementsAre(3, 0, 1, 2));
    EXPECT_EQ(renderer.GetViewport(2).GetCamera(), downstairs.GetCameraNode(1));
    EXPECT_EQ(renderer.GetViewport(2).GetWorld(), downstairs.GetWorld());

    // One viewport for the attic and 4 for the cellar would make 5, so the old layout stays.
    session.Type("SwitchGameToMulti CELLAR 4");
    EXPECT_THAT(layout(), ElementsAre(3, 0, 1, 2)) << "there are only four viewports";
    session.Type("SwitchGameToMono CELLAR");
    EXPECT_THAT(layout(), ElementsAre(2, 0, 1, 1));
    // Activating a game that is already shown puts it behind the other one.
    session.Type("ActivateGame ATTIC");
    EXPECT_THAT(layout(), ElementsAre(2, 1, 0, 1)) << "the games change places";
    EXPECT_EQ(renderer.GetViewport(0).GetWorld(), downstairs.GetWorld());
    // Suspended on purpose, to check that the next change of the layout wakes the cellar's camera.
    downstairs.Suspend();
    session.Type("DeactivateGame ATTIC");
    // The -1 stands for a game without a viewport.
    EXPECT_THAT(layout(), ElementsAre(1, -1, 0, 1));
    EXPECT_TRUE(downstairs.GetCameraAgent(0).Get()->GetCameraManipulator().Get()->IsActive()) << "it is shown again";

    // The cellar still reports one viewport of its own after it has been deactivated. Only its
    // first viewport becomes -1.
    session.Type("ActivateGame ATTIC; DeactivateGame CELLAR");
    EXPECT_THAT(layout(), ElementsAre(1, 0, -1, 1)) << "the other game moves to the first viewport";
    EXPECT_EQ(renderer.GetViewport(0).GetWorld(), upstairs.GetWorld());
}

TEST_F(Games, PutPlayersOnTheirPlots) {
    AddToLibrary("Hero");
    Add("Start_Base", nullptr, {0, 1, 0});
    Add("Start_Base4", nullptr, {-1, 0, 5});
    // Plots are found by name, with numbers from 1. Plot2 is left out on purpose, for the failing
    // move below.
    Add("Plot1", nullptr, {3, 0, 0});
    Add("Plot3", nullptr, {-1, 0, 0});
    session.Type("SetGame ATTIC 1; ActivateGame ATTIC");
    Game_Z& game = *GameOn(attic);
    EXPECT_THAT(game.GetCameraNode(0).Get()->GetWorldTranslation(), IsAt(0, 1, 0));

    EXPECT_FALSE(session.Type("AddGamePlayer ATTIC 2 Hero")) << "the game has one slot";
    // The character isn't in the library, so the slot stays empty.
    session.Type("AddGamePlayer ATTIC 1 Nobody");
    EXPECT_FALSE(game.GetPlayer(0).IsValid());
    EXPECT_TRUE(session.Type("AddGamePlayer ATTIC 1 Hero"));
    const LodAgent_ZHdl hero = game.GetPlayer(0);
    ASSERT_TRUE(hero.IsValid());
    const Node_Z& body = *hero.Get()->GetNode().Get();
    EXPECT_EQ(body.GetName(), Name_Z("PLAYER01"));
    // Slot 1 leads to Plot1 at (3, 0, 0), raised by 0.05. From there to Start_Base at (0, 1, 0) it
    // is (-3, 1, 0). The height is ignored, which leaves the direction (-1, 0, 0).
    EXPECT_THAT(body.GetWorldTranslation(), IsAt(3, 0.05, 0));
    EXPECT_THAT(body.GetWorldMatrix().Row(2), IsAt(-1, 0, 0)) << "it looks at the start base";
    session.Type("AddGamePlayer ATTIC 1 Hero");
    EXPECT_EQ(game.GetPlayer(0), hero) << "the slot is taken";

    EXPECT_FALSE(game.SetPlayerLocated(0, 2)) << "there is no such plot";
    // Slot 0 goes to Plot3 and looks at Start_Base4: from (-1, 0, 0) to (-1, 0, 5) the direction
    // is (0, 0, 1).
    EXPECT_TRUE(game.SetPlayerLocated(0, 3, 4));
    EXPECT_THAT(body.GetWorldTranslation(), IsAt(-1, 0.05, 0));
    EXPECT_THAT(body.GetWorldMatrix().Row(2), IsAt(0, 0, 1));

    // Places the player at exactly this point, without the 0.05 that plots add.
    session.Type("PlayerGotoCoord 1 2 3");
    EXPECT_THAT(body.GetWorldTranslation(), IsAt(1, 2, 3));
    // Ends the agent, so `body` isn't read after this. The mover that Hero declared to the game
    // goes, too.
    EXPECT_TRUE(session.Type("RemoveGamePlayer ATTIC 1"));
    EXPECT_FALSE(hero.IsValid());
    EXPECT_FALSE(game.GetPlayerMove(0).IsValid());
    EXPECT_TRUE(session.Type("RemoveGamePlayer ATTIC 1")) << "nobody is there";
}

TEST_F(Games, PutAPlayerOnHisUsualPlotWhenTheWantedOneIsMissing) {
    AddToLibrary("Hero");
    Add("Plot1", nullptr, {3, 0, 0});
    Add("Plot2", nullptr, {4, 0, 0});
    Add("Plot2_DOOR", nullptr, {5, 0, 0});
    session.Type("SetGame ATTIC 2");

    // The text is appended to the name of the plot. Slot 1 wants Plot1_DOOR, which doesn't exist,
    // and falls back to Plot1 at x = 3. Slot 2 finds Plot2_DOOR at x = 5 and passes over Plot2 at
    // x = 4.
    CopyText(Game_Z::m_AddStartBaseName, "_DOOR");
    testing::internal::CaptureStderr();
    session.Type("AddGamePlayer ATTIC 1 Hero; AddGamePlayer ATTIC 2 Hero");
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::EndsWith("no node Plot1_DOOR\n"));
    // The setting is static and outlives the game. Left as it was, it would change the plots that
    // later tests look for.
    CopyText(Game_Z::m_AddStartBaseName, "");

    const auto placeOf = [&](s32 slot) { return GameOn(attic)->GetPlayerMove(slot).Get()->GetPos(); };
    EXPECT_THAT(placeOf(0), IsAt(3, 0.05, 0));
    EXPECT_THAT(placeOf(1), IsAt(5, 0.05, 0));
}

TEST_F(Games, LetTheCameraFollowThePlayerByTheZones) {
    // In all three zones, the camera is 1 above the player and 2 away from him along +Z.
    const BaseObject_ZHdl zones = gData.ClassMgr->NewResource(Name_Z("CameraZone_Z"), Name_Z("ZONES"));
    // The points form two rows, at z = 0 and z = 8, and each zone lists its edges as pairs of
    // point indices. This gives three strips side by side: x from 0 to 4, from 4 to 8 and from 8
    // to 9. All of them use the only set, number 0.
    LoadRecord(
        *Handle_Z<CameraZone_Z>(zones).Get(),
        CameraZoneWriter{
            .zones =
                {.points = {{0, 0, 0}, {4, 0, 0}, {8, 0, 0}, {9, 0, 0}, {9, 0, 8}, {8, 0, 8}, {4, 0, 8}, {0, 0, 8}},
                 .zones = {{9, {{0, 1}, {1, 6}, {6, 7}, {7, 0}}},
                           {9, {{1, 2}, {2, 5}, {5, 6}, {6, 1}}},
                           {9, {{2, 3}, {3, 4}, {4, 5}, {5, 2}}}}},
            .sets = {{.fov = 1, .height = 1, .distance = 2, .far = 30}},
            .setsOfZone = {{0}, {0}, {0}}});
    // The level refers to the zones by name, so this has to match the resource above.
    World_Z* garden = AddWorld("GARDEN", WorldWriter{.cameraZones = {"ZONES"}});
    AddToLibrary("Hero");
    // The player stands in the middle strip at (5, 0, 4), which puts the camera at (5, 0 + 1, 4 +
    // 2) = (5, 1, 6).
    session.Type("SetGame GARDEN 1; ActivateGame GARDEN; AddGamePlayer GARDEN 1 Hero; PlayerGotoCoord 5 0 4");
    CameraAgent_Z& agent = *GameOn(garden)->GetCameraAgent(0).Get();
    const Node_Z& camera = *GameOn(garden)->GetCameraNode(0).Get();
    const Camera_Z& lens = *gData.MainRdr->GetViewport(0).GetCameraObject();
    constexpr f32 Step = 0.033f;
    // Advances only the manipulators by one step, not a whole frame of the session.
    const auto film = [] { gData.ManipulatorMgr->Update(Step); };

    film();
    EXPECT_THAT(camera.GetWorldTranslation(), IsAt(5, 1, 6)) << "at first the camera jumps";
    EXPECT_THAT(lens.GetTarget(), IsAt(5, 0, 4));
    session.Type("PlayerGotoCoord 6 0 4");
    film();
    EXPECT_THAT(camera.GetWorldTranslation(), IsAt(6, 1, 6));
    // The player went from x = 5 to 6, and in one step the target covers a sixth of that way, to
    // about 5.17.
    EXPECT_THAT(lens.GetTarget(), IsAt(5 + 1.0f / 6, 0, 4)) << "then its target glides";
    // Ends the glide: after the next step, the target is on the player instead of a bit closer to
    // him.
    agent.InterpMessage(msg_camera_target_clear, 0);
    film();
    EXPECT_THAT(lens.GetTarget(), IsAt(6, 0, 4));

    // Normally, the camera moves to its new place at once, and only its target glides. For a while after a camera
    // trigger has been switched off, the camera itself glides, too.
    LodMove_Z& hero = *GameOn(garden)->GetPlayerMove(0).Get();
    hero.SetCameraNodeDisable(hero.GetNode());
    hero.pointTriggerKept = false;
    session.Type("PlayerGotoCoord 5 0 4");
    film();
    // The player went from x = 6 back to 5, but the camera is still at about 5.99, a hundredth of
    // the way.
    EXPECT_THAT(camera.GetWorldTranslation(), IsAt(5 + 1 / 1.01f, 1, 6));
    // 80 steps of 0.033 are 2.64 seconds. By then the camera no longer glides, so the next move is
    // a jump again.
    for (s32 frame = 0; frame < 80; ++frame) film();
    session.Type("PlayerGotoCoord 6 0 4");
    film();
    EXPECT_THAT(camera.GetWorldTranslation(), IsAt(6, 1, 6));

    // A cutscene takes over the camera's viewport, unless it is shown in another one.
    for (const auto& [viewport, films] : {std::pair(1, true), std::pair(0, false)}) {
        // The number sent is the viewport of the cutscene, while this camera has viewport 0. That
        // case comes last, because it leaves the manipulator off and nothing here switches it on
        // again.
        GameOn(garden)->SendMessage(GameGroup::Cameras, agent, msg_rtc_started, f32(viewport));
        session.Run();
        EXPECT_EQ(agent.GetCameraManipulator().Get()->IsActive(), films) << viewport;
    }
}

TEST_F(Games, LendTheirViewportToTheFreeCamera) {
    session.Type("SetGame ATTIC 1");
    EXPECT_FALSE(session.Type("SwitchCameraUser 0")) << "nothing is shown yet";
    session.Type("ActivateGame ATTIC");
    const CameraAgent_Z& agent = *GameOn(attic)->GetCameraAgent(0).Get();
    EXPECT_TRUE(agent.GetCameraManipulator().Get()->IsActive());
    // The command is a toggle: the first call stops the game's own camera, and the second one
    // gives the viewport back.
    EXPECT_TRUE(session.Type("SwitchCameraUser 0"));
    EXPECT_TRUE(gData.GameMgr->IsCameraUser(0));
    EXPECT_FALSE(agent.GetCameraManipulator().Get()->IsActive());
    session.Type("SwitchCameraUser 0");
    EXPECT_FALSE(gData.GameMgr->IsCameraUser(0));
    EXPECT_TRUE(agent.GetCameraManipulator().Get()->IsActive());

    // The free camera is still on when the last game goes, so the deactivation itself has to end
    // it.
    session.Type("SwitchCameraUser 0; DeactivateGame ATTIC");
    EXPECT_FALSE(gData.GameMgr->IsCameraUser(0)) << "no level is left to fly through";
    for (const char* line : {"SwitchCameraUser -1", "SwitchCameraUser 4", "SwitchCameraUser"})
        EXPECT_FALSE(session.Type(line)) << line;
}

TEST_F(Games, KnowWhichPartsOfALevelAPlaceNeeds) {
    const RangeWriter west{{{-4, -4}, {0, -4}, {0, 4}, {-4, 4}}}, all{{{-4, -4}, {4, -4}, {4, 4}, {-4, 4}}};
    World_Z* cellar =
        AddWorld("CELLAR", WorldWriter{.subLevels = {{.kind = 2, .id = 7, .range = all},
                                                     {.id = 7, .range = west, .companions = {3, 0, 3, 99}},
                                                     {.id = 8, .range = all, .covered = {1}},
                                                     {.id = 9, .range = all}}});
    session.Type("SetGame CELLAR 1");
    Game_Z& game = *GameOn(cellar);
    // Id 7 belongs to two parts, so the kind decides: the sublevel is part 1 and the data is part
    // 0.
    EXPECT_EQ(game.GetSubId(7, SubWorldData_Z::SubLevel), 1);
    EXPECT_EQ(game.GetSubId(7, SubWorldData_Z::SubData), 0);
    EXPECT_EQ(game.GetSubId(10, SubWorldData_Z::SubLevel), -1);

    DynArray_Z<s32> parts, ids;
    // x = -2 lies in the western half, so part 1 counts, along with its companions 3 and 0. The
    // repeated 3 and the index 99, which no part has, leave no trace. `ids` holds the ids of
    // `parts` in the same order.
    EXPECT_EQ(game.GetSubLevelId({-2, 0, 0}, parts, ids), 3);
    EXPECT_THAT(parts, ElementsAre(0, 1, 3));
    EXPECT_THAT(ids, ElementsAre(7, 7, 9));
    // The arrays still hold the last answer, so the call has to replace their contents rather than
    // append to them.
    game.GetSubLevelId({2, 0, 0}, parts, ids);
    EXPECT_THAT(ids, ElementsAre(8));
    // The answer depends on the state of the parts, not just on the place: part 2 covers part 1,
    // so once it is present, the same place needs only id 8.
    cellar->GetSubLevels()[2].state = SubWorldData_Z::Present;
    game.GetSubLevelId({-2, 0, 0}, parts, ids);
    EXPECT_THAT(ids, ElementsAre(8)) << "it covers the western part";
    EXPECT_EQ(game.GetSubLevelId({9, 0, 0}, parts, ids), 0);
}

TEST_F(Games, LetAnAgentWaitForThePartsOfItsLevel) {
    RegisterAs<Witness>("LAMP");
    const Node_Z& lamp = Add("LAMP", new Shape(ROTSHAPE_Z, 0));
    session.Type("SetGame ATTIC 1; EnableBF Write");
    Story();
    Game_Z& game = *GameOn(attic);
    // Asks the game to pass msg_act on to the agent when the parts of the level are ready.
    game.Stream(lamp.GetAgent(), msg_act);
    session.Run();
    EXPECT_THAT(Story(), IsEmpty()) << "archives are being written";
    session.Type("EnableBF Read");
    gData.GameMgr->Update(0.02f);
    session.Run();
    EXPECT_THAT(Story(), ElementsAre(Hears(msg_act)));
}

TEST_F(Games, RefuseCommandsThatMakeNoSense) {
    session.Type("SetGame ATTIC 1");
    // The answer tells whether a command was accepted, not whether it had an effect: ShutRTC
    // succeeds with nothing to shut. The rows run in order on one game, so a new row mustn't
    // remove ATTIC or add a player, as PlayerGotoCoord is refused only while there is none.
    const struct {
        const char* line;
        bool answer;
    } Lines[] = {
        {"SetGame ATTIC 0", false},
        {"SetGame ATTIC 5", false},
        {"SetGame ATTIC one", false},
        {"SetGame CELLAR 1", false},
        {"ActivateGame CELLAR", false},
        {"ActivateGame", false},
        {"RemoveGame CELLAR", false},
        {"AddGamePlayer ATTIC 0 Hero", false},
        {"DeactivateGamePlayer ATTIC 1", true},
        {"ACGP ATTIC 1", true},
        {"ACGP ATTIC 2", false},
        {"PlayerGotoCoord 1 2 3", false},
        {"SetRTC ATTIC 2", true},
        {"LoadRTC ATTIC 1 INTRO", false},
        {"PlayRTC ATTIC 9", true},
        {"ShutRTC ATTIC 0", true},
        {"SetPersoCamera 0", false},
        {"LoadSubLevel ATTIC PART 1", true},
        {"LoadSubData ATTIC PART 1", false},
        {"RemoveSubLevel ATTIC 1", true},
        {"RemoveSubData ATTIC", false},
        {"PutParameter 1", true},
        {"MarkMemory", true},
        {"ShowUnmarkedMemory", true},
        {"FreeLanguage", true},
    };
    for (const auto& [line, answer] : Lines) EXPECT_EQ(session.Type(line), answer) << line;
}
