/*
 * Plays cutscenes through the game in small time steps and checks what they do to nodes, cameras,
 * lights, sounds and the game's own camera. A test describes its cutscene in `film`; Play() loads
 * that description into the `rtc` resource, puts it in the game's slot 0 with a Director as its
 * agent and starts it, and Run() moves time on. Both agents write what they hear to the shared
 * `story`, which the tests compare as a whole. A change to `film` has no effect until it is loaded
 * again.
 */
#include "ABC_ScriptManager.h"
#include "CameraAgent_Z.h"
#include "CameraEngine_Z.h"
#include "GameLevel.h"
#include "LightWriter.h"
#include "Mat4x4Buffer_Z.h"
#include "Omni_Z.h"
#include "Renderer_Z.h"
#include "RtcAgent_Z.h"
#include "RtcPlayer_Z.h"
#include "RtcWriter.h"
#include "SelfRunning_Z.h"
#include "SoundManager_Z.h"
#include "TrackMessage_Z.h"
#include "VectorMatchers.h"

using namespace TrackMessage;
using testing::ElementsAre;

namespace {

// Global because the agents are created by name, which leaves no way to hand them an object of the
// test. It outlives a test, so the fixture clears it, and tests that play several times empty it
// with std::exchange.
std::vector<std::string> story;

constexpr s32 EndsIt = 9; ///< the message at which the agent ends the cutscene

/// Records messages in `story` by their number:
///
///     7              a message of the cutscene
///     7 on a node    a message of one of its nodes
///     7 skipped      a message of the cutscene, while the rest of it is being skipped
class Director : public RtcAgent_Z {
    AGENT_Z(Director, RtcAgent_Z);

public:
    void GlobalTrackMessage(RegMessage_Z& message, bool ending) override {
        if (message.id != LoopStart && message.id != LoopEnd)
            story.push_back(std::to_string(message.id) + (ending ? " skipped" : ""));
        // End() follows the entry, so the story shows 9 ahead of the messages that are skipped
        // because of it.
        if (message.id == EndsIt) End();
    }
    void NodeMessage(RegMessage_Z& message, bool) override {
        story.push_back(std::to_string(message.id) + (message.node.IsValid() ? " on a node" : ""));
    }
};

class Onlooker : public Agent_Z {
    AGENT_Z(Onlooker, Agent_Z, &Onlooker::Watch);

public:
    // Each message makes its own entry, so a cutscene that announced its end twice would show up
    // as a second "over".
    virtual void Watch() {
        while (FlushMessage(msg_rtc_ended)) story.push_back("over");
    }
};

struct Loudspeaker : SoundManager_Z {
    // Answers the running count, so the first sound gets 1 and later ones get different numbers.
    s32 PlaySound(const Sound_ZHdl&, u32, const Node_ZHdl&, BoneNode_Z*) override { return ++played; }
    s32 played = 0;
};

struct Cutscenes : testing::Test {
    Cutscenes() {
        // Registration comes first because the Onlooker below and the Director in Load() are made
        // from their class names.
        RegisterAgents<Director, Onlooker>();
        gData.MainRdr->InitViewport(1);
        game.SetGamePlayerNb(1, GameScreen_Z::OneForEach, Name_Z("CameraAgent_Z"));
        game.Activate(0, 1);
        game.DeclareOtherAgent(gData.ScriptMgr->NewAgentOf<Agent_Z>(Name_Z("Onlooker")));
        Root().AddSon(Node_ZHdl(box.GetHandle()), false);
        story.clear();
    }

    /// Gives the cutscene a node of its own; answers the node's index.
    s16 Own(const char* name, Object_Z* object = nullptr, s32 parent = -1) {
        // The index is the node's place in `film.nodes`, which is how tracks and parents refer to
        // it, so the order of Own() and Use() calls decides the numbers. A parent of -1 means
        // none.
        NewNode("FILM", name).SetObject(object);
        film.nodes.push_back({.name = name, .resource = std::string("FILM>") + name, .parent = parent});
        return s16(film.nodes.size() - 1);
    }
    // Refers to a node that should already be in the ATTIC world and creates nothing, so a name
    // that isn't there makes a reference to a missing node.
    s16 Use(const char* name) {
        film.nodes.push_back({.name = name, .resource = std::string("ATTIC>") + name, .existing = true});
        return s16(film.nodes.size() - 1);
    }
    // Makes the lens, a node of the cutscene to carry it and the track for that node. The tests
    // fill in the returned track at once, before another is added.
    RtcWriter::CameraTrack& AddCamera(const char* name, const char* target = "") {
        Camera_Z* lens = Camera_ZHdl(world.Create("Camera_Z", name)).Get();
        LoadRecord(*lens, CameraWriter{.target = target});
        lens->EndLoad();
        return film.cameraTracks.emplace_back(RtcWriter::CameraTrack{name, Own(name, lens)});
    }
    RtcAgent_Z& Load() {
        LoadRecord(*rtc.Get(), film);
        rtc.Get()->EndLoad();
        game.SetNbRtc(1);
        game.SetRtc(0, rtc, Name_Z("Director"));
        return *game.GetRtc(0).Get();
    }
    RtcAgent_Z& Play() {
        RtcAgent_Z& agent = Load();
        game.StartRtc(0, 0);
        return agent;
    }
    // A sixteenth of a second is exact in binary, so half a second is 8 steps that add up without
    // rounding, and tests may compare times with EXPECT_EQ.
    void Run(f32 seconds) { world.Run(s32(seconds * 16), 1 / 16.0f); }

    Node_Z& Root() { return *attic->GetRoot().Get(); }
    s32 CountNodes() {
        NodeArray all;
        Root().GetAllSons(all, false);
        return all.GetSize();
    }
    static Viewport_Z& View() { return gData.MainRdr->GetViewport(0); }
    // Needs both halves: the viewport shows the game's camera node, and the manipulator that moves
    // this camera is active.
    bool GameFilms() {
        return View().GetCamera() == game.GetCameraNode(0) &&
               game.GetCameraAgent(0).Get()->GetCameraManipulator().Get()->IsActive();
    }

    World world;
    // Initialised in the order of declaration: the game needs the world and the attic, and the box
    // needs the attic, all before the constructor's body runs.
    World_Z* attic = AddWorld("ATTIC");
    Game_Z& game = AddGame(world, attic);
    Node_Z& box = NewNode("ATTIC", "BOX");
    Rtc_ZHdl rtc{world.Create("Rtc_Z", "FILM")};
    RtcWriter film{.duration = 2};
};

} // namespace

TEST_F(Cutscenes, MoveNodesLensesAndLightsAndGiveTheViewportBack) {
    // Use() is an argument of Own() and so runs first: BOX gets index 0 and AIM, its child, index
    // 1.
    const s16 aim = Own("AIM", nullptr, Use("BOX"));
    // Half a second in, the box is halfway to y = 4. Its scale of 2 doubles the aim's offset of z
    // = 1, which puts the camera's target at (0, 2, 2).
    film.nodeTracks = {{.node = 0, .translation = {{0, {0, 0, 0}}, {1, {0, 4, 0}}}, .scale = {{0, {2, 0, 0}}}},
                       {.node = aim, .translation = {{0, {0, 0, 1}}}, .messages = {{0.25f, {Hide}}, {0.25f, {7}}}}};
    AddCamera("WIDE", "FILM>AIM").fov = {{0, 1}, {1, 0.5f}};
    // A near plane behind the camera is no usable value; the test expects a positive one in its
    // place.
    AddCamera("CLOSE").nearClip = {{0, -1}};
    Omni_Z* lamp = Handle_Z<Omni_Z>(world.Create("Omni_Z", "LAMP")).Get();
    film.omniTracks = {{.node = Own("LAMP", lamp), .color = {{0, {0, 0, 0}}, {1, {1, 0, 0.5f}}}, .end = {{0, 3}}}};
    // The message 8 lies exactly at the film's duration of 2 and must still be heard. Cut and Hide
    // are carried out but don't appear in the story.
    film.messages = {{1, {.id = Cut, .name = "CLOSE"}}, {2, {8}}};
    const s32 nodesBefore = CountNodes();

    // The second round shows that the first left nothing behind that changes how the cutscene
    // plays.
    for (s32 round = 0; round < 2; ++round) {
        RtcAgent_Z& agent = Play();
        world.Collect();
        Run(0.5f);
        EXPECT_THAT(box.GetWorldTranslation(), IsAt(0, 2, 0));
        EXPECT_THAT(View().GetCameraObject()->GetTarget(), IsAt(0, 2, 2));
        EXPECT_NEAR(View().GetCameraObject()->GetFov(), 0.75, 0.001);
        EXPECT_THAT(lamp->GetEffectiveColor(), IsAt(0.5, 0, 0.25));
        EXPECT_EQ(lamp->GetEnd(), 3);
        EXPECT_TRUE(agent.GetNode(aim).Get()->HasFlag(NodeFlag::Hidden) && box.HasFlag(NodeFlag::LinksFixed));

        Run(1);
        EXPECT_EQ(View().GetCameraObject()->GetName(), Name_Z("CLOSE"));
        EXPECT_GT(View().GetCameraObject()->GetNearClip(), 0);
        // This reaches 2.5 seconds, past the end, so the camera and the box must be given back
        // even before ShutRtc().
        Run(1);
        EXPECT_THAT(std::exchange(story, {}), ElementsAre("7 on a node", "8", "over"));
        EXPECT_TRUE(GameFilms() && !game.IsRtcActive(0) && !box.HasFlag(NodeFlag::LinksFixed));
        game.ShutRtc(0);
        EXPECT_EQ(CountNodes(), nodesBefore);
    }
}

TEST_F(Cutscenes, RepeatSectionsButAnnounceTheirDialogueOnce) {
    // The value of LoopEnd is the number of repeats: 1 plays the first section twice, 2 plays the
    // second three times. That adds 0.25 + 2 * 0.1 to the duration of 2, hence 2.45 seconds.
    film.messages = {{0.25f, {LoopStart}}, {0.3f, {1}},  {0.4f, {Dialog}},     {0.5f, {LoopEnd, 1}},
                     {0.5f, {LoopStart}},  {0.55f, {2}}, {0.6f, {LoopEnd, 2}}, {1, {3}}};
    // The last step is longer than the whole cutscene, so a single update has to go through the
    // repeats and still give each message in order.
    for (f32 step : {0.01f, 0.3f, 10.0f}) {
        RtcAgent_Z& agent = Play();
        f32 played = 0;
        for (; agent.IsPlaying(); played += step) world.Run(1, step);
        world.Run(1);
        // 27 must come exactly once although 25 comes in both passes. It is taken out before the
        // comparison, so its place in the order isn't checked.
        EXPECT_EQ(std::erase(story, "27"), 1u);
        EXPECT_THAT(std::exchange(story, {}), ElementsAre("1", "25", "1", "25", "2", "2", "2", "3", "over")) << step;
        // Playing stops at the first step at or after 2.45, so the sum lies between 2.45 and one
        // step more. The middle of that range, with a little over half a step to either side,
        // allows for rounding.
        EXPECT_NEAR(played, 2.45f + step / 2, step * 0.6f);
    }
}

TEST_F(Cutscenes, PlayTheirRestOnceWhenTheirAgentEndsThemInASection) {
    film.messages = {{0.25f, {LoopStart}}, {0.3f, {EndsIt}}, {0.5f, {LoopEnd, 1}}, {1, {3}}};
    Play();
    // The first step of 0.6 covers both the message 9 and the LoopEnd after it, which must not
    // start the section again. Two steps make 1.2 seconds, less than the duration, so "over" comes
    // from End() and not from time running out.
    world.Run(2, 0.6f);
    EXPECT_THAT(story, ElementsAre("9", "3 skipped", "over"));
}

TEST_F(Cutscenes, PlayTheirRestWithoutSoundHoweverTheyAreEnded) {
    Loudspeaker speaker;
    // `speaker` is local, so the old manager has to be put back before the function returns. The
    // checks below are EXPECTs, which don't leave the function early.
    SoundManager_Z* silent = std::exchange(gData.SoundMgr, &speaker);
    AddCamera("WIDE");
    film.nodeTracks = {{.node = Use("BOX"), .translation = {{0, {0, 0, 0}}, {2, {0, 4, 0}}}}};
    world.Keep(gData.ClassMgr->NewResource(Name_Z("Sound_Z"), Name_Z("BELL")));
    // The first BELL is heard in normal play; the second falls in the part that is skipped and
    // must stay silent, which leaves a count of 1.
    film.messages = {{0.1f, {StartSound, 0, "BELL"}},
                     {0.2f, {StartSound, 0, "ATTIC>BOX"}}, // a node, not a sound
                     {1.5f, {StartSound, 0, "BELL"}},
                     {1.5f, {7}}};
    const std::function<void(RtcAgent_Z&)> Ways[] = {
        [](RtcAgent_Z& agent) { agent.Reset(); },
        [](RtcAgent_Z& agent) { agent.Send(msg_rtc_ended, &agent); },
        [&](RtcAgent_Z&) { game.ShutRtc(0); },
    };
    for (const auto& end : Ways) {
        RtcAgent_Z& agent = Play();
        Run(0.5f);
        EXPECT_FALSE(GameFilms());
        end(agent);
        Run(2);
        EXPECT_THAT(std::exchange(story, {}), ElementsAre("7 skipped", "over"));
        // At 0.5 seconds the box was at y = 1, so y = 4 shows that skipping also takes the tracks
        // to their last keys.
        EXPECT_THAT(box.GetWorldTranslation(), IsAt(0, 4, 0));
        EXPECT_TRUE(GameFilms());
        EXPECT_EQ(std::exchange(speaker.played, 0), 1);
    }
    gData.SoundMgr = silent;
}

TEST_F(Cutscenes, LeaveTheGamesCameraAloneWhenTheyHaveNone) {
    Own("PROP");
    film.messages = {{1, {7}}};
    RtcAgent_Z& agent = Play();
    const s32 nodes = CountNodes();
    // At four times the speed, a quarter of a second takes the cutscene to 1.
    agent.SetSpeed(4);
    Run(0.25f);
    EXPECT_TRUE(GameFilms());
    EXPECT_EQ(agent.GetCurTime(), 1);

    // Starting a cutscene that is already playing must neither add a second set of nodes nor
    // repeat what is heard.
    game.StartRtc(0, 0);
    Run(1);
    EXPECT_EQ(CountNodes(), nodes);
    EXPECT_THAT(story, ElementsAre("7", "over"));
}

TEST_F(Cutscenes, PauseWhileTheirAgentIsSuspended) {
    RtcAgent_Z& agent = Play();
    Run(0.5f);
    agent.Suspend();
    Run(0.5f);
    agent.Restore();
    Run(0.5f);
    // The half second spent suspended doesn't count: 0.5 + 0.5 = 1.
    EXPECT_EQ(agent.GetCurTime(), 1);
}

TEST_F(Cutscenes, GoOnWhenNodesAndCamerasAreMissing) {
    AddCamera("WIDE");
    // WIDE has index 0, GHOST 1, HEN 2 and EGG 3. The hen's parent is the egg and the egg's is the
    // hen, a circle that must not hang the load or the playing.
    const s16 ghost = Use("GHOST"), hen = Own("HEN", nullptr, 3);
    Own("EGG", nullptr, hen);
    film.nodeTracks = {{.node = ghost, .messages = {{1, {6}}}}, {.node = 99}, {.node = hen}};
    film.cameraTracks.push_back({.name = "NO_LENS", .node = hen});
    film.actors = {{.node = -1}};
    // Neither cut has a camera to go to, so WIDE stays in view. The 6 on the missing node isn't
    // heard either.
    film.messages = {{0.5f, {.id = Cut, .name = "NOWHERE"}}, {0.6f, {.id = Cut, .name = "NO_LENS"}}, {1.5f, {7}}};
    Play();
    Run(1);
    EXPECT_EQ(View().GetCameraObject()->GetName(), Name_Z("WIDE"));
    Run(2);
    EXPECT_THAT(story, ElementsAre("7", "over"));
    LoadCutRecord(*rtc.Get(), film);
    while (film.nodes.size() <= Mat4x4Buffer_Z::User_NbMatrix) Use("BOX");
    // With more nodes than User_NbMatrix, loading must fail and leave the node list empty, not
    // partly filled.
    const ByteWriter record = film;
    DataReader_Z in = ReadFrom(record);
    rtc.Get()->Load(in);
    EXPECT_TRUE(in.IsFailed() && rtc.Get()->nodes.IsEmpty()) << "no level has so many nodes";
}

TEST_F(Cutscenes, ADemosClockStartsAgainAfterTheRecordedFrames) {
    SelfRunning_Z& clock = *Handle_Z<SelfRunning_Z>(world.Create("SelfRunning_Z", "DEMO")).Get();
    clock.Activate();
    clock.SetMode(SelfRunning_Z::Mode::Record);
    Run(1);
    clock.SetMode(SelfRunning_Z::Mode::Play);
    Run(1.5f);
    // One second was recorded, so 1.5 seconds of play end 0.5 into the second pass. The tolerance
    // is just over one step of 0.0625.
    EXPECT_NEAR(clock.GetLocalTime(), 0.5f, 0.07f);
}
