// Levels in which the player couldn't go on.
#include "Enemies_G.h"
#include "EnemyGenerator_G.h"
#include "GlobalInGameDatas_G.h"
#include "IT_Condition.h"
#include "IT_DYNOBJ_G.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "SmallLevel.h"
#include "States_G.h"
#include "WinRaft.h"

namespace {

// ---- Where he continues, and where he wakes

/// Declares and opens a mission of the small level.
std::string Opened(const std::string& mission) {
    // Gives two lines, each with its line break, so more can be added behind. For MISSION_RAFT1:
    // "AddMISSION SHED MISSION_RAFT1" and "UnlockNeed MISSION SHED MISSION_RAFT1 ALWAYS".
    return "AddMISSION SHED " + mission + "\nUnlockNeed MISSION SHED " + mission + " ALWAYS\n";
}

/// The player saves in the menu at the mission's end, stops, and later loads his game.
void SaveAndContinue(MissionPlay& mission) {
    // The card works on while the game runs. Both saving and loading are waited for, so that he
    // neither leaves the level during a save nor continues before the load is done.
    const auto isIdle = [] { return !MemoryCard().IsBusy(); };
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::MissionSuccess) && mission.menu.Choose("Save"));
    ASSERT_TRUE(mission.play.Until(isIdle) && mission.menu.UntilOpen());
    ASSERT_TRUE(mission.play.GoTo("MENU02") && mission.play.Run("Load"));
    ASSERT_TRUE(mission.play.Until(isIdle) && mission.menu.UntilOpen() && mission.menu.Choose("Continue"));
}

/// Lets him fall into an abyss, and waits until he is back.
bool FallAndWake(MissionPlay& mission) {
    // The checkpoint state has to be seen first. Waiting only until he stands could end at once,
    // before he has fallen.
    mission.nib.Mover().ForceCurrentState(State::TELEPORTFALL);
    return mission.play.Until(mission.nib.IsIn(State::CHECKPOINT)) && mission.play.Until(mission.nib.Stands());
}

/// Adds a canal with two rafts to the lines of a level.
std::string WithCanal(const std::string& lines) {
    // The water covers x from 2.5 to 5.5 and z from -4 to 4 at height 0.3, and EBB lowers it by
    // 0.2. BARK2 comes last on purpose: a caller can append a text that then belongs to this raft.
    return lines + R"(
    surface CANAL at 4 0.3 0 picture POOL
      patch corners 1.5 0 4  -1.5 0 4  -1.5 0 -4  1.5 0 -4
      animation 0.5 once named EBB
        key 0.5 moved 0 -0.2 0
    thing BARK1 is BARK at 4 0.32 0
    thing BARK2 is BARK at 4 0.32 -3)";
}

bool Board(MissionPlay& mission, const char* raft) {
    // Puts him onto the raft and waits until he rides it. The raft has to be visible and the level
    // handed back to the player.
    mission.nib.PutAt(raft);
    return mission.play.Until(mission.nib.IsIn(State::RAFT));
}

TEST(WhereHeContinues, IsWhereTheMissionThatHeHasWonLeads) {
    // Each row has the mission, the text that leads him away at its end, and the level and place
    // in which the loaded game has to begin. A place is a node's name or a point.
    const struct {
        const char *mission, *text, *level;
        Place place;
    } cases[] = {
        {"MISSION_MINIGAME1", "DESTINATIONLEVEL GARDEN NIB SHED", "GARDEN", "Plot1_SHED"},
        {"MISSION_MINIGAME1", "DESTINATIONLEVEL SHED NIB ACROSS", "SHED", "Plot1_ACROSS"},
        {"MISSION_MINIGAME1", "RTCBEFORECLOSE UPWARDS", "SHED", {6, 0, 6}},
        {"MISSION_GOTO1", "DESTINATIONLEVEL GARDEN NIB", "GARDEN", "Plot1"},
        {"MISSION_GOTO1", "DUMMYEND Plot1_ACROSS", "SHED", "Plot1_ACROSS"},
    };
    for (const auto& won : cases) {
        SCOPED_TRACE(won.text);
        // GOAL belongs to the mission's volume, while Plot1_ACROSS is indented as a node of the
        // level itself.
        const std::string lines = std::string("\n      text ") + won.text + R"(
      volume GOAL at -2 0 0 size 0.3 0.3 0.3 agent EndMissionVolumeAgent_G
    node Plot1_ACROSS at -5 0.2 5)";
        MissionInASmallLevel mission(won.mission, lines, Opened("MISSION_GOTO1"));
        ASSERT_TRUE(mission.Start());
        if (mission.missionName == std::string("MISSION_GOTO1")) {
            // MISSION_GOTO1 is won by standing in GOAL, and shows a text that has to be passed
            // before the menu with "Save" comes.
            mission.nib.PutAt({-2, 0, 0});
            ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::TextInfos) && mission.menu.GoAhead());
        } else {
            ASSERT_TRUE(Win(mission));
        }
        // A failed ASSERT in the helper only leaves the helper. Without this wrapper the test
        // would go on with a game that wasn't loaded.
        ASSERT_NO_FATAL_FAILURE(SaveAndContinue(mission));
        ASSERT_TRUE(mission.play.UntilIn(won.level));
        // IsNear returns a condition that can be waited for; the second pair of brackets asks it
        // once, now.
        EXPECT_TRUE(mission.nib.IsNear(won.place)());
    }
}

TEST(WhereHeWakes, IsWhereTheMissionHasTakenHim) {
    const struct {
        const char* text;
        Place place;
    } cases[] = {
        {"DESTINATIONLEVEL SHED NIB ACROSS", "Plot1_ACROSS"},
        {"DUMMYEND Plot1_ACROSS", "Plot1_ACROSS"},
        {"RTCBEFORECLOSE UPWARDS", {6, 0, 6}},
    };
    // Each text is tried with and without the menu for saving, six plays in all, as the win ends
    // in a different way in each.
    for (const auto& won : cases)
        for (const char* menu : {"ASKFORSAVE;", "DONTASKFORSAVE;"}) {
            SCOPED_TRACE(std::string(menu) + won.text);
            MissionInASmallLevel mission("MISSION_MINIGAME1", std::string("\n      text ") + menu + won.text + R"(
      node START at 0 -0.1 0
    node Plot1_ACROSS at -5 0 5)");
            ASSERT_TRUE(mission.Start() && Win(mission) && mission.play.Seconds(1) && mission.GoOn());
            // He has to be there before the fall already; otherwise the last check could pass only
            // because the fall moved him.
            ASSERT_TRUE(mission.nib.IsNear(won.place)());
            ASSERT_TRUE(FallAndWake(mission));
            EXPECT_TRUE(mission.nib.IsNear(won.place)());
        }
}

TEST(WhereHeWakes, IsWhereACutsceneHasPutHimAshore) {
    // He wins far from where he last stood, as after a raft ride: on a pier, or still on the water.
    for (const auto& [wonAt, shore] : {std::pair(Vec3f(-5, 0, 5), "0 0 0"), {Vec3f(-5, 0.5f, 5), "-5 0 5"}}) {
        SCOPED_TRACE(shore);
        // The cutscene places him on SHORE. In the first row that is far from where he wins, in
        // the second it is the ground 0.5 below him.
        MissionInASmallLevel mission("MISSION_MINIGAME1", "\n      text ASKFORSAVE;RTCBEFORECLOSE THIRST", "",
                                     std::string("cutscene THIRST 1 in SHED\nnode SHORE at ") + shore +
                                         "\nat 0 place NIB on SHORE wait 0.2 end\n");
        ASSERT_TRUE(mission.Start());
        // He first stands at the origin, and is then moved straight to the place of the win. The
        // origin is thus the last ground under him, and mustn't be taken for the place to wake.
        mission.nib.PutAt({0, 0, 0});
        mission.nib.Mover().SetMyPos(wonAt);
        mission.Running()->MissionSuccess();
        ASSERT_TRUE(mission.play.Seconds(1) && mission.GoOn());
        // Measured after the cutscene, so the test compares the waking with where he really was
        // left.
        const Vec3f ashore = mission.nib.Position();
        ASSERT_TRUE(FallAndWake(mission));
        EXPECT_TRUE(mission.nib.IsNear(Place(ashore))());
    }
}

// A second mission is won while the chase goes on. Its text would take him to BEHIND or to the
// cutscene's end, but the chase has to keep its own START as the place to wake.
TEST(WhereHeWakes, StaysWhereItWasDuringAChase) {
    for (const char* way : {"DUMMYEND BEHIND", "RTCBEFORECLOSE UPWARDS"}) {
        SCOPED_TRACE(way);
        MissionInASmallLevel mission("MISSION_CHASE1", std::string(R"(
      text STARTMISSION MISSION_MINIGAME2
      node START at 0 -0.1 7
      node KILL at 0 0 6.5
    node BEHIND at 0 0 5
    volume MISSION_MINIGAME2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text DONTASKFORSAVE;)") + way);
        // Read before the chase starts. If he woke in the chaser's way he would be caught again
        // and again, so after ten seconds exactly one life may be missing.
        const s32 lives = ScriptMgr().PlayerSave.Lives;
        ASSERT_TRUE(mission.Start() && mission.play.Run("WinCurrentMission MISSION_MINIGAME2"));
        mission.play.Seconds(10);
        EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives - 1) << "the chaser has caught him more than once";
        EXPECT_TRUE(mission.nib.IsNear("START")());
    }
}

// No mission is played here: a cutscene alone moves him to (6, 0, 6), inside SAFE, and the
// checkpoint has to notice him although he didn't walk in.
TEST(WhereHeWakes, IsTheCheckpointIntoWhichACutsceneHasPutHim) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    volume SAFE at 6 0.1 6 size 0.5 0.4 0.5 agent CheckpointVolAgent_G)");
    ASSERT_TRUE(mission.GoOn() && mission.play.Run("StackPlayRtc SHED UPWARDS"));
    // The two further frames let the checkpoint see him once the player has control again.
    ASSERT_TRUE(mission.play.Until(mission.nib.IsNear("SAFE")) && mission.GoOn() && mission.play.Frames(2));
    ASSERT_TRUE(FallAndWake(mission));
    EXPECT_TRUE(mission.nib.IsNear("SAFE")());
}

TEST(WhereHeWakes, IsTheSameForASecondHeroWhoIsPutThere) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    node Plot2 at 1 0 -3
    volume SAFE at 6 0.1 6 size 1 0.4 1 agent CheckpointVolAgent_G)");
    // The second hero exists only after PlayLevelMulti, so the test waits for him before it goes
    // on.
    Hero tallow(mission.play, 1);
    ASSERT_TRUE(mission.play.Run("PlayLevelMulti SHED NIB TALLOW") &&
                mission.play.Until([&] { return tallow.Exists(); }));
    ASSERT_TRUE(mission.GoOn() && mission.play.Run("StackPlayRtc SHED UPWARDS"));
    ASSERT_TRUE(mission.play.Until(mission.nib.IsNear("SAFE")));
    // SAFE is 1 wide around x = 6 and so reaches to 6.5: at 6.3 the second hero is inside it,
    // beside the first.
    tallow.PutAt({6.3f, 0, 6});
    ASSERT_TRUE(mission.GoOn() && mission.play.Frames(2));
    // Both have to keep the checkpoint's own place, not the points at which they happen to stand.
    for (Hero* hero : {&mission.nib, &tallow}) EXPECT_EQ(hero->Agent().CheckPointPos, Place("SAFE").Where());
}

TEST(WhereHeWakes, HasARaftIfItIsInDeepWater) {
    // HIDDEN is the raft nearest to AFLOAT, but its rule hides it until the tutorial is won. He
    // has to get one of the others.
    MissionInASmallLevel mission("MISSION_TUTORIAL1", WithCanal(R"(
      text MISSIONRAFT
      volume GOAL at -2 0 0 size 0.3 0.3 0.3 agent EndMissionVolumeAgent_G
    volume AFLOAT at 4 0.3 3 size 3 0.4 0.5 agent CheckpointVolAgent_G
    volume ASHORE at 7 0.2 3 size 1 0.4 0.5 agent CheckpointVolAgent_G
    thing HIDDEN is BARK at 4 0.32 2
      text CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_M_WON MISSION_TUTORIAL1)"),
                                 Opened("MISSION_TUTORIAL1"));
    ASSERT_TRUE(mission.Start());
    // The same fall into the canal with two checkpoints: on land he simply stands, in deep water
    // he has to wake on a raft.
    for (const auto& [place, state] : {std::pair("ASHORE", State::WAIT), std::pair("AFLOAT", State::RAFT)}) {
        SCOPED_TRACE(place);
        mission.nib.PutAt(place);
        // Three frames for the checkpoint to register him before he is moved into the water.
        mission.play.Frames(3);
        mission.nib.PutAt({4, 0.2f, 1.5f});
        ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::DROWN)));
        ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(state)));
        // Read after he has woken, because drowning may itself cost a life. During the next eight
        // seconds none may be lost, so he doesn't drown again where he woke.
        const s32 lives = ScriptMgr().PlayerSave.Lives;
        mission.play.Seconds(8);
        EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives);
        EXPECT_TRUE(mission.nib.IsIn(state)() && mission.nib.IsNear(place, 0.3f)());
    }
}

TEST(OnARaft, HeDiesWhenHisLastHealthIsTaken) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", WithCanal(R"(
    volume HEAT at 4 0.3 2 size 3 0.4 0.5 agent ImpactVolumeAgent_G
      text NRJLOST 1)"));
    PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    const s32 lives = hero.Lives;
    ASSERT_TRUE(mission.GoOn() && Board(mission, "BARK1"));
    // Set to the last point only once he is on the raft, so that nothing on the way there can use
    // it up. HEAT takes 1, which leaves 0.
    hero.Health = 1;
    mission.nib.SteerTo("HEAT");
    EXPECT_TRUE(mission.play.Until([&] { return hero.Lives < lives; }));
    EXPECT_TRUE(mission.GoOn() && mission.nib.IsNear("Plot1")());
}

TEST(OnARaft, HeFallsIntoTheWaterWhenARuleHidesTheRaft) {
    // The appended text belongs to BARK2, the last thing that WithCanal adds. It gives the raft
    // two rules for hiding: his death and the mission's win.
    MissionInASmallLevel mission("MISSION_MINIGAME1", WithCanal("\n      text DONTASKFORSAVE") + R"(
      text CONDITION_OBJECT;HIDE_P_DIED;HIDE_M_WON MISSION_MINIGAME1)");
    ASSERT_TRUE(mission.Start() && Board(mission, "BARK2"));
    Conditions().CheckOneCondition({.event = ConditionEvent::PlayerDied}); // only hides it until the next check
    mission.play.Frame();
    // After the passing event he still rides. The win hides the raft for good, and only then may
    // he fall.
    ASSERT_TRUE(mission.nib.IsIn(State::RAFT)() && Win(mission));
    EXPECT_TRUE(mission.play.Until(mission.nib.IsIn(State::IMPACTWATER)));
}

TEST(Floating, RaftsAndDrumsAtRestSinkWithTheirWater) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", WithCanal(R"(
    volume PLUG at -4 0.1 4 size 0.3 0.2 0.3 agent VolumeAgent_Z starts EBB after 0)"));
    // BARK2 gets another kind of agent, so that both a raft and a loose body are tested on the
    // same water.
    Recast<IT_DYNOBJ_G>("BARK2"); // a drum
    mission.play.Seconds(4);
    // Nobody has touched them for four seconds, and they still float near the water's height of
    // 0.3.
    for (const char* body : {"BARK1", "BARK2"}) EXPECT_GT(Place(body).Where().y, 0.25f) << body;
    // Entering PLUG starts EBB, which lowers the water from 0.3 to 0.1. Bodies that have come to
    // rest have to wake up and follow it below 0.2.
    mission.nib.PutAt("PLUG", VEC3F_BACK);
    mission.play.Seconds(5);
    for (const char* body : {"BARK1", "BARK2"}) EXPECT_LT(Place(body).Where().y, 0.2f) << body;
}

TEST(Again, IsOfferedOnlyIfItTakesHimBackToTheStart) {
    // A time trial is offered again only if it has a START. The chase has none and isn't; the raft
    // mission is offered without one.
    const struct {
        const char *mission, *start;
        bool isOffered;
    } cases[] = {{"MISSION_TIMECOUNT1", "", false},
                 {"MISSION_TIMECOUNT1", "\n      node START at 0 -0.1 0", true},
                 {"MISSION_CHASE1", "", false},
                 {"MISSION_RAFT1", "", true}};
    for (const auto& won : cases) {
        SCOPED_TRACE(won.mission);
        const std::string lines = R"(
      text ASKFORSAVE
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)";
        MissionInASmallLevel mission(won.mission, WithCanal(lines + won.start), Opened("MISSION_RAFT1"));
        ASSERT_TRUE(mission.Start() && Win(mission) && mission.UntilMenu(MENU_TYPE::MissionSuccess));
        // The number of lines is compared with the flag, so "Again" must appear exactly once or
        // not at all; two would fail as well.
        EXPECT_EQ(std::ranges::count(mission.menu.Lines(), "Again"), won.isOffered);
    }
}

// ---- Enemies and things that a mission needs again

EnemyDummyGen& DummyAt(const char* nest) {
    // Looks up the nest's dummy anew on each call. The dummy stays while its creatures come and
    // go, and GetMover() is null when none is there.
    return *EnemyGenerator()->GetDummyForNode(Node_ZHdl(FindNode(nest)->GetHandle()));
}
// Waits for a creature at the nest; false if none appears within the time that Until allows.
bool Comes(MissionPlay& mission, const char* nest) {
    return mission.play.Until([=] { return DummyAt(nest).GetMover(); });
}
/// Beats the enemy that appears at that node.
bool Beat(MissionPlay& mission, const char* nest) {
    if (!Comes(mission, nest)) return false;
    // Forces the death instead of fighting, so the result doesn't depend on hits. The wait below
    // lets the creature disappear, and only then can the next one be told from it.
    DummyAt(nest).GetMover()->ForceCurrentState(State::DEATHENEMIES);
    return mission.play.Until([=] { return !DummyAt(nest).GetMover(); });
}
/// Whether the creature that appeared at that node has gone farther than `x`.
bool IsPast(const char* nest, f32 x) { return DummyAt(nest).GetMover() && DummyAt(nest).GetMover()->GetPos().x > x; }
// Asks for the state of the nest and not for a creature, since a nest can be empty for a moment
// while its next enemy is still to come.
bool IsBeaten(const char* nest) { return DummyAt(nest).GetState() == DUMMY_STATES::Finished; }

TEST(DeadEnd, AnEnemyToLureThatHeBeatsInstead) {
    // With SWITCH_ENEMYENTER it is the first nest whose enemy returns, with SWITCH_ENEMYNAMEENTER
    // the last. The other one must stay beaten.
    constexpr struct {
        const char *text, *lured, *other;
    } Cases[] = {{"SWITCH_ENEMYENTER", "FIRST", "LAST"}, {"SWITCH_ENEMYNAMEENTER DUSTER", "LAST", "FIRST"}};
    for (const auto& [text, lured, other] : Cases) {
        const std::string lines = std::string("\n      text DONTASKFORSAVE;") + text + R"(
      volume PEN at 2 0 0 size 0.3 0.3 0.3 agent EndMissionVolumeAgent_G
      node FIRST at -1 -0.1 0.5
        text GEN_NMY DUSTER;DONTMOVE;SEE_DIST 0
      node LAST at 1 -0.1 1
        text GEN_NMY DUSTER;DONTMOVE;SEE_DIST 0)";
        MissionInASmallLevel mission("MISSION_SWITCH1", lines.c_str());
        ASSERT_TRUE(mission.Start());
        // Both enemies are beaten, so nobody would be left to lure into PEN if none came back.
        ASSERT_TRUE(Beat(mission, "FIRST") && Beat(mission, "LAST"));
        EXPECT_TRUE(Comes(mission, lured) && IsBeaten(other)) << text;
        // The enemy has to return after each way of losing it: after a defeat, after a reset, and
        // below after the level is loaded again.
        ASSERT_TRUE(Beat(mission, lured) && mission.ResetGame());
        EXPECT_TRUE(Comes(mission, lured) && IsBeaten(other)) << text;
        ASSERT_TRUE(Beat(mission, lured));

        ASSERT_TRUE(mission.play.GoTo("SHED"));
        ASSERT_TRUE(mission.Start());
        ASSERT_TRUE(Comes(mission, lured) && IsBeaten(other)) << text;
        // Sends the enemy into the pen directly. The mission must still be winnable after all
        // these defeats.
        DummyAt(lured).GetMover()->PCom_GOTOABSPOS(true, Place("PEN").Where(), 1, 0.1f);
        EXPECT_TRUE(mission.UntilWon());
    }
}

TEST(DeadEnd, EnemiesThatComeOneAfterTheOther) {
    // The nest sends three enemies, one after the other, and the mission wants them all beaten.
    MissionInASmallLevel mission("MISSION_SWITCH1", R"(
      text DONTASKFORSAVE;STARTEVENIFWON;SWITCH_KILLENEMIES
      node NEST at -1 -0.1 0.5
        text GEN_NMY DUSTER;DONTMOVE;SEE_DIST 0;NB 3;RESPAWNTIME 0.5)");
    ASSERT_TRUE(mission.Start() && Beat(mission, "NEST"));
    // One enemy was beaten in this try. It mustn't count in the next, or two would be enough
    // there.
    mission.Running()->GiveUp();
    ASSERT_TRUE(mission.GoOn());
    // The second round plays the mission after its win, which STARTEVENIFWON allows; the count has
    // to begin at zero again.
    for (s32 time = 0; time < 2; ++time) {
        ASSERT_TRUE(mission.Start());
        // In the second round the record is still won from the first. Cleared here, it shows when
        // this round is really won.
        mission.Record().Story.Won = false;
        for (s32 kills = 0; kills < 3; ++kills) {
            EXPECT_FALSE(mission.Record().IsWon()) << kills << " are enough";
            // The reset comes between the kills and must not lose their count: after 0, 1 and 2
            // kills the mission isn't won, after the third it is.
            ASSERT_TRUE(mission.ResetGame() && Beat(mission, "NEST"));
        }
        EXPECT_TRUE(mission.Record().IsWon());
        ASSERT_TRUE(mission.GoOn());
    }
}

TEST(DeadEnd, AnEnemyThatRunsAfterHimOverAnEdge) {
    // The fall volume lies 1.5 above the bottom, so a falling enemy meets it before the floor.
    static constexpr char Abyss[] = R"(
    floor BOTTOM at 10 -3 0 size 4 4 picture CARD
      solid box size 4 1 4 at 0 -0.5 0
    volume PIT at 10 -1.5 0 size 4 0.5 4 agent FallVolumeAgent_G)";
    // Only half a unit below and without a fall volume: a place where the enemy can live on.
    static constexpr char Terrace[] = R"(
    floor BOTTOM at 10 -0.5 0 size 4 4 picture CARD
      solid box size 4 0.4 4 at 0 -0.2 0)";
    // What becomes of the enemy: it comes back to its nest, it is beaten, or it stays below alive.
    enum End { Returns, Dies, Stays };
    // An enemy that falls comes back, unless it was charging, in which case it dies. With nothing
    // below it comes back too, and on the terrace it stays.
    constexpr struct {
        const char* below;
        End end;
    } Cases[] = {{Abyss, Returns}, {Abyss, Dies}, {"", Returns}, {Terrace, Stays}};
    for (const auto& [below, end] : Cases) {
        const std::string lines = R"(
      text DONTASKFORSAVE;SWITCH_KILLENEMIES
      node NEST at 7 -0.1 0
        text GEN_NMY DUSTER;ROUND 0.2;SEE_DIST 5;CHASE
        thing PEA1 is PEA at 0 0.1 0
    box ISLAND at 9.5 -0.1 0 size 0.4 0.2 0.4 picture CARD)" +
                                  std::string(below);
        MissionInASmallLevel mission("MISSION_SWITCH1", lines.c_str());
        // The nest is at 7, so between 6 and 7.5 the enemy is home again. It is false while no
        // creature exists.
        const auto isBack = [] { return IsPast("NEST", 6) && !IsPast("NEST", 7.5f); };
        ASSERT_TRUE(mission.Start());
        // He stands on the island beyond the gap, so the enemy has to run over the edge at 8 to
        // reach him.
        mission.nib.PutAt({9.5f, 0, 0}, VEC3F_LEFT);
        ASSERT_TRUE(Comes(mission, "NEST"));
        AsEnemy(DummyAt("NEST").GetMover())->ChargeAttack = end == Dies;
        // Waits until the enemy is really over the edge. Before that it is still near its nest,
        // and isBack would hold too early.
        ASSERT_TRUE(mission.play.Until([] { return IsPast("NEST", 8); }));
        EXPECT_EQ(mission.play.Until(isBack, Play::FramesIn(4)), end == Returns) << below;
        // Only the death counts for SWITCH_KILLENEMIES: an enemy that returns or stays below
        // leaves the mission open.
        EXPECT_EQ(mission.Record().IsWon(), end == Dies) << below;
        // The pea appears only when its keeper is beaten.
        EXPECT_EQ(IsHidden("PEA1"), end != Dies) << below;
        // The pea has to lie by the nest, 0.1 above it, and not where the enemy fell.
        EXPECT_LT((Place("PEA1").Where() - Place("NEST").Where()).GetNorm(), 0.2f) << below;
    }
}

TEST(DeadEnd, AnEnemyThatHeBeatsWhileItRunsOverAGap) {
    // The island reaches from 8.5 to 9.7, so a gap of 0.5 is left behind the edge at 8. He stands
    // at 8.7, close enough to hit the enemy while it is above the gap.
    MissionInASmallLevel mission("MISSION_SWITCH1", R"(
      text DONTASKFORSAVE;SWITCH_KILLENEMIES
      node NEST at 7 -0.1 0
        text GEN_NMY DUSTER;ROUND 0.2;SEE_DIST 5;CHASE;DAZED 1;DAZED_IMPACT
    box ISLAND at 9.1 -0.1 0 size 1.2 0.2 1.2 picture CARD)");
    ASSERT_TRUE(mission.Start());
    mission.nib.PutAt({8.7f, 0, 0}, VEC3F_LEFT);
    // Punches without aiming until one ends it: at most 40 times 0.3 seconds, so a failure ends
    // after about twelve.
    for (s32 punches = 0; punches < 40 && !mission.Record().IsWon(); ++punches) {
        mission.nib.Press(Pad::X);
        mission.play.Seconds(0.3f);
    }
    EXPECT_TRUE(mission.Record().IsWon());
}

TEST(DeadEnd, AnEnemyThatHeHitsOverAnEdge) {
    // A narrow strip from 8 to 8.3 deep below the edge, inside the fall volume's reach, in which a
    // thrown enemy could come to lie.
    constexpr char Ledge[] = R"(
    floor LEDGE at 8.15 -3 0 size 0.3 4 picture CARD
      solid box size 0.3 1 4 at 0 -0.5 0
    volume PIT at 10 -1.5 0 size 4 2 4 agent FallVolumeAgent_G)";
    // Four plays: with and without the ledge, each at normal speed and with TwoRetraces, since
    // longer frames move a thrown body in larger steps.
    for (const bool isSlow : {false, true})
        for (const char* below : {"", Ledge}) {
            const std::string lines = R"(
      text DONTASKFORSAVE;SWITCH_KILLENEMIES
      node NEST at 7.85 -0.1 0
        text GEN_NMY DUSTER;DONTMOVE;SEE_DIST 0;PUNCH_EJECT)" +
                                      std::string(below);
            MissionInASmallLevel mission("MISSION_SWITCH1", lines);
            if (isSlow) gData.GameFlags |= GameFlag::TwoRetraces;
            ASSERT_TRUE(mission.Start());
            // He stands 0.25 before the nest and faces it, so one punch throws the enemy over the
            // edge at 8.
            mission.nib.PutAt({7.6f, 0, 0}, VEC3F_RIGHT);
            ASSERT_TRUE(Comes(mission, "NEST"));
            mission.nib.Press(Pad::X);
            const auto isBack = [] { return IsPast("NEST", 7) && !IsPast("NEST", 8); };
            // The enemy has to pass the edge first. It starts at 7.85, where isBack would already
            // be true.
            ASSERT_TRUE(mission.play.Until([] { return IsPast("NEST", 8); }));
            EXPECT_TRUE(mission.play.Until(isBack, Play::FramesIn(3))) << below;
        }
}

TEST(DeadEnd, AGuideWhoseWayLeadsOverAnEdge) {
    // The way runs on from 8 to 10 where there is no floor. The guide has to follow it instead of
    // falling or turning back.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    spline WAY from 7 0 0 to 8 0 0 to 10 0 0
    node NEST at 7 -0.1 0 turned 0 90 0
      text GEN_NMY FLUFF;FOLLOWSPLINE WAY)");
    mission.nib.PutAt({7.5f, 0, -2});
    ASSERT_TRUE(Comes(mission, "NEST"));
    ASSERT_TRUE(mission.play.Until([] { return IsPast("NEST", 9); }));
    // He goes far away, so the guide is removed while it is over the edge. Its progress has to be
    // kept for when he returns.
    mission.nib.PutAt("Plot1");
    ASSERT_TRUE(mission.play.Until([] { return !DummyAt("NEST").GetMover(); }));
    mission.nib.PutAt({7.5f, 0, -2});
    EXPECT_TRUE(Comes(mission, "NEST") && IsPast("NEST", 9)) << "he comes back where he was";
}

TEST(DeadEnd, APitIntoWhichHeIsToLureAnEnemy) {
    // TRAP lies on the bottom, under the fall volume PIT. An enemy that PIT sent back to its nest
    // would never arrive, so here it has to reach the bottom.
    MissionInASmallLevel mission("MISSION_SWITCH1", R"(
      text DONTASKFORSAVE;SWITCH_ENEMYENTER
      node NEST at 7 -0.1 0
        text GEN_NMY DUSTER;ROUND 0.2;SEE_DIST 5;CHASE
      volume TRAP at 10 -2.9 0 size 4 0.4 4 agent EndMissionVolumeAgent_G
    box ISLAND at 9.5 -0.1 0 size 0.4 0.2 0.4 picture CARD
    floor BOTTOM at 10 -3 0 size 4 4 picture CARD
      solid box size 4 1 4 at 0 -0.5 0
    volume PIT at 10 -1.5 0 size 4 0.5 4 agent FallVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    mission.nib.PutAt({9.5f, 0, 0}, VEC3F_LEFT);
    EXPECT_TRUE(mission.UntilWon());
}

TEST(DeadEnd, PeasThatBeatenEnemiesNoLongerKeep) {
    // Both peas belong to the nest and are hidden while its enemy lives. Each round takes one of
    // them and then leaves the mission unfinished.
    MissionInASmallLevel mission("MISSION_COLLECT1", R"(
      text DONTASKFORSAVE
      node NEST at -1 -0.1 0.5
        text GEN_NMY DUSTER;DONTMOVE;SEE_DIST 0;RESPAWNTIME 0.5
        thing PEA1 is PEA at 0 0.1 0
        thing PEA2 is PEA at 0.5 0.1 0)");
    for (const char* next : {"PEA1", "PEA2"}) {
        ASSERT_TRUE(mission.Start());
        // In the second round too: beating the enemy once didn't free this pea, because he hadn't
        // taken it before he left.
        EXPECT_TRUE(IsHidden("PEA2")) << "an enemy still has it";
        ASSERT_TRUE(Beat(mission, "NEST"));
        ASSERT_TRUE(GoTo(mission, next));
        EXPECT_TRUE(IsHidden(next));
        ASSERT_TRUE(mission.play.GoTo("SHED"));
        // After loading, the pea that he had once lies there openly, although the enemy is back.
        EXPECT_FALSE(IsHidden(next));
    }
    // Both peas were taken once by now, so the mission can be won without beating anyone.
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "PEA1") && GoTo(mission, "PEA2"));
    EXPECT_TRUE(mission.Record().IsWon());
}

TEST(DeadEnd, APeaThatLiesBelowAWonMission) {
    MissionInASmallLevel mission("MISSION_SWITCH1", R"(
      text DONTASKFORSAVE;SWITCH_KILLENEMIES
      node NEST at -1 -0.1 0.5
        text GEN_NMY DUSTER;DONTMOVE;SEE_DIST 0
        thing PEA1 is PEA at 0 0.1 0)");
    // The win comes from the enemy, and the pea is left lying. The mission won't run again to
    // bring it out.
    ASSERT_TRUE(mission.Start() && Beat(mission, "NEST"));
    ASSERT_TRUE(mission.GoOn());
    EXPECT_TRUE(mission.Record().IsWon());
    // Loading the level anew has to show the pea, or it would be lost together with the enemy of
    // the won mission.
    ASSERT_TRUE(mission.play.GoTo("SHED"));
    EXPECT_FALSE(IsHidden("PEA1"));
}

TEST(DeadEnd, ThingsToCollectThatOtherRulesShow) {
    // Each of the first three peas is also governed by another rule: PEA1 by its own text, PEA2 by
    // the running mission, PEA3 by the link from HIDEBYRTC. PEA4 has none and is left for last.
    MissionInASmallLevel mission("MISSION_COLLECTTRIGGER1", R"(
      text DONTASKFORSAVE
      thing PEA1 is PEA at 1 0 0
        text CONDITION_OBJECT;HIDEBYRTC
      thing PEA2 is PEA at 2 0 0
        text CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_M_RUNNING MISSION_COLLECTTRIGGER1
      thing PEA3 is PEA at 3 0 0
      thing PEA4 is PEA at 4 0 0
      volume HIDEBYRTC size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 PEA3)",
                                 "AddMISSION SHED MISSION_COLLECTTRIGGER1\n"
                                 "UnlockNeed MISSION SHED MISSION_COLLECTTRIGGER1 ALWAYS\n");
    ASSERT_TRUE(mission.Start());
    for (const char* pea : {"PEA1", "PEA2", "PEA3"}) ASSERT_TRUE(GoTo(mission, pea));
    // The cutscene hides and shows things by those rules. When it ends, it mustn't bring back the
    // peas that he has already taken.
    ASSERT_TRUE(mission.play.Run("StackPlayRtc SHED THIRST"));
    mission.play.Seconds(1);
    ASSERT_TRUE(mission.GoOn());
    for (const char* pea : {"PEA1", "PEA2", "PEA3"}) EXPECT_TRUE(IsHidden(pea)) << pea;
    // The fourth pea wins only if the other three still count.
    ASSERT_TRUE(GoTo(mission, "PEA4"));
    EXPECT_TRUE(mission.Record().IsWon());
}

TEST(DeadEnd, ACrateThatHePutsDownOverAnAbyss) {
    // The mission wants the crate at the bottom, or elsewhere.
    constexpr char Well[] = R"(
      volume WELL at 10 -3.1 0 size 4 0.4 4 agent EndMissionVolumeAgent_G
        thing CRATE2 is CRATE at -2.5 3 0)";
    // The crate's place is relative to its zone: 2 + 5.5 = 7.5 here and 10 - 2.5 = 7.5 for the
    // well. Both plays so begin with the crate at the same spot, near the edge.
    constexpr char Bed[] = R"(
      volume BED at 2 0 0 size 0.3 0.3 0.3 agent EndMissionVolumeAgent_G
        thing CRATE2 is CRATE at 5.5 -0.1 0)";
    for (const char* zone : {Well, Bed}) {
        const std::string lines = "\n      text DONTASKFORSAVE;SWITCH_DROPOBJECTS" + std::string(zone) + R"(
    floor BOTTOM at 10 -3 0 size 4 4 picture CARD
      solid box size 4 1 4 at 0 -0.5 0
    volume PIT at 10 -1.5 0 size 4 0.5 4 agent FallVolumeAgent_G)";
        MissionInASmallLevel mission("MISSION_SWITCH1", lines.c_str());
        const Vec3f start = Place("CRATE2").Where();
        ASSERT_TRUE(mission.Start() && PickUp(mission, "CRATE2"));
        // Stops 0.07 before the edge at 8, with a tolerance of 0.03, so the crate in his hands is
        // already over the abyss.
        ASSERT_TRUE(mission.nib.WalkTo({7.93f, 0, 0}, 0.03f));
        mission.nib.Press(Pad::B);
        mission.play.Seconds(4);
        // At the bottom the crate may stay only if the mission wants it there. If the zone is the
        // bed, it has to return to its start, within 0.05, so he can try again.
        EXPECT_EQ(mission.Record().IsWon(), zone == Well) << zone;
        EXPECT_EQ((Place("CRATE2").Where() - start).GetNorm() < 0.05f, zone == Bed) << zone;
    }
}

// ---- Missions that open, start and end

TEST(DeadEnd, AMissionThatACheckpointOpens) {
    // MISSION_GOTO1 opens only when the checkpoint mission MISSION_CHECK1 is won, and text 650
    // announces it.
    MissionInASmallLevel mission("MISSION_GOTO1", R"(
      volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_CHECK1 at 3 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G)",
                                 "UnlockNeed MISSION SHED MISSION_GOTO1 MISSION SHED MISSION_CHECK1\n"
                                 "UnlockTT 650 MISSION SHED MISSION_GOTO1");
    // Starts 0.4 to the side and walks in, so that the checkpoint is entered as in play.
    mission.nib.PutAt(Place("MISSION_CHECK1") + Vec3f(0.4f, -0.1f, 0), VEC3F_LEFT);
    mission.nib.SteerTo("MISSION_CHECK1");
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::TextInfos));
    ASSERT_TRUE(mission.GoOn());
    // The opened mission has to be ready at once, without the level being loaded again.
    ASSERT_TRUE(mission.Start());
}

TEST(DeadEnd, AMissionThatStartsOnASpot) {
    // With POINTJUMP it isn't enough to be in the volume: he has to be perched on the spot in it.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text POINTJUMP
    spot PERCH at 0 0.15 0)");
    ASSERT_TRUE(mission.WalkIn());
    // Thirty frames of standing in the volume mustn't start it.
    EXPECT_FALSE(mission.play.Until([&] { return mission.Running(); }, 30));
    mission.nib.PutAt({0, 0, -0.4f});
    mission.nib.Steer(VEC3F_FRONT);
    // Jumps towards the spot and holds the button with which he lands on it; WAITPOINTJUMP shows
    // that he is perched.
    mission.nib.Press(Pad::A);
    mission.nib.Hold(Pad::X);
    ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::WAITPOINTJUMP)));
    ASSERT_TRUE(mission.UntilStarted());
}

/// Lets him win far from the mission's START, and chooses "Again".
bool WinAndStartAgain(MissionPlay& mission) {
    if (!mission.Start()) return false;
    // Far from START, so that it can be seen whether "Again" really takes him back there. Two
    // frames let him stand before the win.
    mission.nib.PutAt({-3, 0, 0});
    return mission.play.Frames(2) && Win(mission) && mission.UntilMenu(MENU_TYPE::MissionSuccess) &&
           mission.menu.Choose("Again") && mission.play.Seconds(1);
}

TEST(DeadEnd, AWonMissionThatIsStartedAgainAndNotWon) {
    // The last field is where the first win has led him. Giving up the second try must take him
    // there too, as the mission remains won. THIRST moves nobody, so there it is START.
    const struct {
        const char *text, *level;
        Place place;
    } cases[] = {{"ORIGINSUCCESSLEVEL GARDEN NIB SHED", "GARDEN", "Plot1_SHED"},
                 {"RTCBEFORECLOSE UPWARDS", "SHED", {6, 0, 6}},
                 {"RTCBEFORECLOSE THIRST", "SHED", "START"}};
    for (const auto& won : cases) {
        SCOPED_TRACE(won.text);
        MissionInASmallLevel mission("MISSION_CHASE1", std::string("\n      text ") + won.text + R"(
      node START at 0 -0.1 0
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
        ASSERT_TRUE(WinAndStartAgain(mission));
        // The second try begins at the start and not where the first win left him.
        EXPECT_TRUE(mission.nib.IsNear("START")());
        mission.nib.Press(Pad::Start);
        ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::Pause));
        ASSERT_TRUE(mission.menu.Choose("Give up"));
        ASSERT_TRUE(mission.GoOn() && mission.play.UntilIn(won.level));
        // Checked twice: where he is put after giving up, and where he wakes after a fall.
        EXPECT_TRUE(mission.play.Until(mission.nib.IsNear(won.place)) && FallAndWake(mission));
        EXPECT_TRUE(mission.nib.IsNear(won.place)());
    }
}

TEST(DeadEnd, AWonMissionThatIsStartedAgainWhenHeStops) {
    // As above, but he leaves for the menu during the second try, and the place has to come from
    // what the game has kept.
    for (const auto& [text, place] : {std::pair("DUMMYEND ACROSS", "ACROSS"), {"RTCBEFORECLOSE THIRST", "START"}}) {
        SCOPED_TRACE(text);
        MissionInASmallLevel mission("MISSION_CHASE1", std::string("\n      text ") + text + R"(
      node START at 0 -0.1 0
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    node ACROSS at -5 0 5)");
        ASSERT_TRUE(WinAndStartAgain(mission));
        ASSERT_TRUE(mission.play.GoTo("MENU02"));
        ASSERT_TRUE(mission.menu.UntilOpen());
        ASSERT_TRUE(mission.menu.Choose("Continue"));
        ASSERT_TRUE(mission.play.UntilIn("SHED"));
        EXPECT_TRUE(mission.nib.IsNear(place)());
    }
}

// The same in a real level, where the ride has taken him far from the place that the win leads to.
TEST(DeadEnd, AWonRaftRideThatIsStartedAgainAndGivenUp) {
    MissionPlay mission("DRAIN", "MISSION_RAFT1");
    ASSERT_TRUE(WinRaft(mission.play, mission.nib));
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::MissionSuccess));
    ASSERT_TRUE(mission.menu.Choose("Again"));
    ASSERT_TRUE(mission.UntilStarted());
    // He first paddles some way down again, so that the end place can't be reached simply by
    // staying where he was.
    ASSERT_TRUE(PaddleDownTo(mission.play, mission.nib, 4));
    mission.menu.Press(Pad::Start);
    ASSERT_TRUE(mission.menu.Choose("Give up"));
    ASSERT_TRUE(mission.GoOn());
    EXPECT_TRUE(mission.nib.IsNear("BESIDE_THE_DUCK")());
}

// ---- Cutscenes

TEST(ACutscene, EndsAfterHundredsOfSteps) {
    // Builds 500 lines with two commands each, a thousand steps that all fall on time 0. They have
    // to be worked off without the cutscene getting stuck before its end.
    std::string film = "cutscene THIRST 20 in SHED\n";
    for (s32 step = 0; step < 500; ++step) film += "at 0 hide CRATE1  show CRATE1\n";
    MissionInASmallLevel mission("MISSION_MINIGAME1", "", "", film + "at 0 end\n");
    mission.play.Run("DPlayRtc THIRST");
    EXPECT_TRUE(mission.GoOn(5));
}

TEST(ACutscene, ThatEndsInBlackIsFollowedByAFade) {
    // The same black cutscene is used in four ways: by taking the pea, before the start, at the
    // start, and by the opening of MISSION_GOTO1 through the win.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;PRERTCSTART THIRST;RTCSTART THIRST
    thing PEA1 is PEA at 2 0 0
      text PLAYRTC THIRST)",
                                 "UnlockNeed MISSION SHED MISSION_GOTO1 MISSION SHED MISSION_MINIGAME1\n"
                                 "UnlockTT 650 MISSION SHED MISSION_GOTO1\n"
                                 "UnlockRTC THIRST MISSION SHED MISSION_GOTO1\n",
                                 "cutscene THIRST 1 in SHED\nat 0 fade to black  end\n");
    // Goes on through any menu in the way, and holds as soon as the screen is almost black.
    const auto isBlackened = [&] {
        return mission.play.Until([&] { return mission.menu.GoAhead() && Hud()->GetFadeLevel() > 0.9f; });
    };
    mission.nib.PutAt("PEA1");
    EXPECT_TRUE(isBlackened());
    // GoOn has to succeed each time, so the player gets the game back after the black end.
    EXPECT_TRUE(mission.GoOn(5));
    ASSERT_TRUE(mission.WalkIn());
    EXPECT_TRUE(isBlackened());
    // The first of the two cutscenes at the start is over, and the next hasn't shown anything yet.
    // The screen has to stay fully black in between.
    ASSERT_TRUE(mission.play.Until([] { return !RtcScriptAgent_G::IsPlayingRtc; }) && mission.play.Seconds(0.2f));
    EXPECT_EQ(Hud()->GetFadeLevel(), 1) << "the level isn't seen between the two cutscenes";
    EXPECT_TRUE(isBlackened());
    EXPECT_TRUE(mission.GoOn(5));
    ASSERT_TRUE(Win(mission));
    // The win opens MISSION_GOTO1, whose UnlockRTC plays the cutscene for the last time.
    EXPECT_TRUE(isBlackened());
    EXPECT_TRUE(mission.GoOn(5));
}

TEST(ACutscene, DoesntShowTheFiguresOfAMissionThatWillStart) {
    // Waits until the cutscene plays before going on. Otherwise GoOn could find nothing to wait
    // for and return before it has begun.
    const auto watch = [](MissionPlay& mission) {
        return mission.play.Run("StackPlayRtc SHED THIRST") && mission.play.Until(RtcScriptAgent_G::GetPlaying) &&
               mission.GoOn();
    };
    // PEG1 belongs to the mission and is to be seen only from its start. PEG2 is linked to
    // MISSIONHIDE and hidden while it runs. A cutscene must change neither.
    for (const char* name : {"MISSION_MINIGAME1", "MISSION_TIMECOUNT1", "MISSION_CONTAINER1", "MISSION_CHECK1"}) {
        MissionInASmallLevel mission(name, R"(
      text DONTASKFORSAVE
      thing PEG1 is PEG at 1 0 1
      volume THERE at 3 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
      volume MISSIONHIDE size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 PEG2
    thing PEG2 is PEG at 2 0 1)");
        ASSERT_TRUE(watch(mission));
        // After the first cutscene the mission still hasn't started, so its figure stays hidden
        // and the other one visible.
        EXPECT_TRUE(IsHidden("PEG1") && !IsHidden("PEG2")) << name;
        mission.Volume().StartMission(true);
        ASSERT_TRUE(mission.GoOn());
        EXPECT_FALSE(IsHidden("PEG1")) << name;
        const bool isRunning = mission.IsActive(); // a checkpoint is won at once
        ASSERT_TRUE(watch(mission));
        // After the second one PEG2 is hidden only if the mission still runs; for the checkpoint
        // it has to be visible again.
        EXPECT_EQ(IsHidden("PEG2"), isRunning) << name;
    }
}

TEST(ACutscene, ShowsWhomItHasHiddenWhileARemarkGoesOn) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", "\n      thing PEG1 is PEG at 1 0 1", "",
                                 "cutscene THIRST 1 in SHED\nat 0 hide PEG1 wait 0.2 end\n");
    // ADVICE is the remark that goes on in the background, while THIRST, played on top of it,
    // hides PEG1 for 0.2 seconds.
    ASSERT_TRUE(mission.play.Run("StackPlayRtc SHED ADVICE") && mission.play.Until(RtcScriptAgent_G::GetPlaying));
    // PEG1 belongs to the mission and appears with its start, so the cutscene has something
    // visible to hide.
    mission.Volume().StartMission(true);
    ASSERT_TRUE(mission.play.Until([] { return !IsHidden("PEG1"); }) && mission.play.Run("StackPlayRtc SHED THIRST"));
    // PEG1 has to return when THIRST ends, not only when the remark is over as well.
    ASSERT_TRUE(mission.play.Until([] { return IsHidden("PEG1"); }) && RtcScriptAgent_G::GetPlaying());
    EXPECT_TRUE(mission.play.Until([] { return !IsHidden("PEG1"); }));
}

TEST(ACutscene, WithAChaserBeginsAgainWhenTheHeroDies) {
    MissionInASmallLevel mission("MISSION_CHASE1", R"(
      text RTC ONWARDS
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start() && mission.play.Until(RtcScriptAgent_G::GetPlaying));
    // Taken before the second cutscene is started, because GetPlaying() might then return that
    // one.
    const RtcScriptAgent_G& chase = *RtcScriptAgent_G::GetPlaying();
    ASSERT_TRUE(mission.play.Run("StackPlayRtc SHED THIRST") && mission.play.Seconds(3));
    // Some seconds have passed by now, so a cutscene that begins again shows a smaller time than
    // this.
    const f32 before = chase.GetCurTime();
    ASSERT_TRUE(mission.Die());
    EXPECT_TRUE(mission.play.Until([&] { return chase.GetCurTime() < before; }));
}

} // namespace
