// What happens from a mission's volume to its end, whatever its type.
#include "ActiveMissions_G.h"
#include "DVXGameMgr_G.h"
#include "GameLogicAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "Interruptions.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "Strip.h"
#include "SwitchMission.h"
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

using Mission = SwitchMission;

// The search starts at the volume because several volumes have a child of this name. Both nodes
// have to exist, since the results are dereferenced at once.
Node_Z& MarkerOf(const char* volume) { return *FindNode(volume)->GetByName(Name_Z("IT_MARKER"), false).Get(); }
bool IsMarked(const char* volume) { return !MarkerOf(volume).HasFlag(NodeFlag::Hidden); }
f32 Blue(const char* volume) { return MarkerOf(volume).GetObjectDatas()->GetDfltColor().b; }
f32 HeightOf(const char* node) { return FindNode(node)->GetWorldTranslation().y; }

TEST(Check, IsWonOnEntryAndStillShowsItWhenTheLevelIsLoadedAgain) {
    MissionPlay nook("ATTIC", "MISSION_CHECK1");
    nook.nib.PutAt({2.7f, 0, -2.4f}, {1, 0, -0.4f});
    ASSERT_TRUE(nook.nib.Rest());
    nook.play.Look("check_before");
    Quat last = MarkerOf("MISSION_CHECK1").GetWorldRotation();
    // Gives the angle turned since the last call, and keeps the present rotation for the next one.
    // The marker turns about the y axis, so y and w are enough: after a turn of 0.5 the sum is
    // cos(0.25), about 0.969, and twice its arc cosine is 0.5 again.
    const auto turnsBy = [&] {
        const Quat before = std::exchange(last, MarkerOf("MISSION_CHECK1").GetWorldRotation());
        return 2 * std::acos(before.y * last.y + before.w * last.w);
    };
    nook.play.Seconds(1);
    EXPECT_NEAR(turnsBy(), 0.5f, 0.03f);
    ASSERT_TRUE(ScriptMgr().GetGameLogicAgent()->PauseGame(MENU_TYPE::Pause, nullptr) && nook.play.Seconds(2));
    ASSERT_TRUE(nook.menu.Choose("Resume")) << nook;
    // The marker turns by about 0.5 a second, so two seconds of pause would add about 1 if they
    // counted. The bound leaves room for the frames around the menu.
    EXPECT_LT(turnsBy(), 0.2f) << "the pause doesn't count";
    EXPECT_TRUE(IsMarked("MISSION_CHECK1"));

    const f32 low = HeightOf("NOOK_PENNANT");
    ASSERT_TRUE(nook.WalkIn({1, 0, 0}) && nook.UntilWon() && nook.UntilMenu(MENU_TYPE::TextInfos) && nook.GoOn())
        << nook;
    EXPECT_FALSE(nook.Running());
    nook.play.Seconds(0.7f);
    nook.play.Look("check_after");
    EXPECT_NEAR(HeightOf("NOOK_PENNANT"), low + 0.28f, 0.01f);
    EXPECT_TRUE(IsHidden("NOOK_RING") && !IsMarked("MISSION_CHECK1"));

    ASSERT_TRUE(nook.play.GoTo("ATTIC"));
    // No time passes between the load and this check: the pennant has to be up from the start, not
    // rise again.
    EXPECT_NEAR(HeightOf("NOOK_PENNANT"), low + 0.28f, 0.01f);
    ASSERT_TRUE(nook.WalkIn({1, 0, 0}));
    EXPECT_TRUE(nook.IsHandedBack()) << "the text isn't shown again";

    ScriptMgr().PlayerSave.Health = 1;
    nook.nib.SteerTo("STRAWBERRY");
    EXPECT_TRUE(nook.play.Until([] { return ScriptMgr().PlayerSave.Health == 2; })) << nook;
}

TEST_F(Mission, AsksShowsItsCutsceneIsPlayedAndRewarded) {
    // The other mission now refuses to start while this one runs. Its marker shows that by its
    // blue, which is 0.8 before the start and 0.4 during the mission.
    Rewrite("MISSION_COLLECT1", "PREVENTSTART MISSION_SWITCH1");
    Recast<MissionVolumeAgent_G>("MISSION_COLLECT1").InitVolume();
    nib.PutAt({0.1f, 0, -1.7f}, -VEC3F_FRONT);
    ASSERT_TRUE(nib.Rest());
    play.Look("mission_markers");
    EXPECT_FLOAT_EQ(Blue("MISSION_COLLECT1"), 0.8f);
    ASSERT_TRUE(WalkIn(-VEC3F_FRONT) && UntilMenu(MENU_TYPE::Question)) << *this;
    play.Look("mission_question");
    // Refusing must leave nothing running and give the hero back, because the next step walks him
    // into the same volume again.
    ASSERT_TRUE(menu.Choose("No") && GoOn() && !Running()) << *this;
    {
        ASSERT_TRUE(WalkIn(-VEC3F_FRONT) && menu.Choose("Yes")) << *this;
        // The braces limit the life of the strip to the start of the mission, so the later steps
        // aren't part of it.
        Strip film(play, "mission_start", 14);
        ASSERT_TRUE(play.Until([] { return RtcScriptAgent_G::IsPlayingRtc; })) << *this;
        ASSERT_TRUE(UntilStarted() && GoOn()) << *this;
        play.Seconds(0.6f);
    }
    EXPECT_LT(nib.DistanceTo("START"), 0.05f) << nib;
    EXPECT_FALSE(IsMarked("MISSION_SWITCH1") || IsHidden("CAN_RING"));
    EXPECT_FLOAT_EQ(Blue("MISSION_COLLECT1"), 0.4f);

    nib.Press(Pad::Z);
    ASSERT_TRUE(UntilMenu(MENU_TYPE::Infos)) << *this;
    EXPECT_THAT(menu.Text(), HasSubstr("watering can"));
    ASSERT_TRUE(menu.Choose("Back") && GoOn());

    // Three steps that lead up to the can, each about 0.18 higher than the one before. He has to
    // come to rest on one before he can aim for the next.
    for (const Vec3f& step : {Vec3f(2.65f, 0.18f, 1.5f), Vec3f(2.72f, 0.36f, 2.02f), Vec3f(2.68f, 0.55f, 2.45f)})
        ASSERT_TRUE(nib.JumpTo(step, 0.25f) && nib.Rest()) << nib;
    Hud()->Announce("Well done!", 9); // as if he had just won another mission
    nib.SteerTo("AT_THE_CAN");
    ASSERT_TRUE(UntilWon() && UntilMenu(MENU_TYPE::MissionSuccess)) << *this;
    // The win is told by the menu here, so it must leave the announcement made above in place.
    // PaysForItsFirstWinEvenWithoutAMenu covers the other way, where the announcement is all that
    // tells of the win.
    EXPECT_STREQ(Hud()->GetAnnouncement(), "Well done!");
    play.Look("mission_won");
    ASSERT_TRUE(menu.Choose("Continue") && play.Until([&] { return IsHandedBack(); }))
        << "there is only one menu: " << *this;
    play.Seconds(1.2f);
    play.Look("mission_after");
    EXPECT_GT(FindNode("THIRSTY_BELL")->GetWorldScale(), 0.9f);
    // Enters comes last because it moves the hero. A mission that is won must not start again when
    // he walks in.
    EXPECT_FALSE(Running() || Record().IsRunning() || IsMarked("MISSION_SWITCH1") || Enters());
    EXPECT_TRUE(IsHidden("CAN_RING"));
    EXPECT_EQ(Record().NbTimesWon, 1);
}

TEST_F(Mission, StartsOnlyWhenItsConditionsHold) {
    const auto hopscotch = [&] { MissionVolumeAgent_G::GetVolumeForMissionDef(Hopscotch())->StartMission(true); };
    // Each text keeps the mission from starting until its meet has run. The order matters: the
    // second case is blocked by the hopscotch mission that the first one has started, and its meet
    // removes that mission again.
    const struct {
        const char* text;
        std::function<void()> meet;
    } cases[] = {
        {"ONLYSTART MISSION_MINIGAME1", hopscotch},
        {"PREVENTSTART MISSION_MINIGAME1",
         [] { Missions().RemoveMission(Missions().GetMissionTemplate(&Hopscotch()), false); }},
        {"CANSTARTIFWON SHED MISSION_MINIGAME1", [] { Hopscotch().Story.Won = true; }},
        {"STARTWHENNBTIME 7", [&] { Record().NbTimesPlayed = 7; }},
        {"POINTJUMP", [&] { MissionVolumeAgent_G::CheckPlayerPointJump(&nib.Agent()); }},
    };
    // The same entry is tried before and after meet, so the condition alone makes the difference.
    // The started mission has to be under way before the next text replaces this one.
    for (const auto& [text, meet] : cases) {
        Restage(text);
        EXPECT_FALSE(Enters()) << text;
        meet();
        EXPECT_TRUE(Enters()) << text;
        ASSERT_TRUE(UntilStarted() && GoOn()) << *this;
    }

    // With the win set, the first text neither starts the mission by itself nor lets the hero
    // start it. The second allows the entry through STARTEVENIFWON, but its automatic start waits
    // for a replay, as in DoesntCountForTheStoryWhenItWasStartedFromAMenu.
    Record().Story.Won = true;
    Restage("AUTOSTARTIFNOTWON");
    EXPECT_FALSE(Running() || Enters());
    Restage("AUTOSTARTFORREPLAY;STARTEVENIFWON");
    EXPECT_FALSE(Running()) << "this isn't a replay";
    EXPECT_TRUE(Enters());
    Hopscotch().Story.Won = false;
    // Hopscotch has just lost its win, which is the condition of this text. The mission then has
    // to start by itself although its own win was set above.
    Restage("RESETMISSIONNOTWON MISSION_MINIGAME1;AUTOSTART");
    EXPECT_TRUE(Running() && IsHidden(missionName));
}

TEST_F(Mission, GoesOnWhereItsTextSays) {
    Restage(
        "SWITCH_NOW;STARTEVENIFWON;DONTASKFORSAVE;DUMMYEND Plot2;IFWONINCREASEMISSIONNBTIME 3 SHED MISSION_MINIGAME1;"
        "IFWONSTARTMISSION SHED MISSION_MINIGAME1");
    // No command wins the mission here: SWITCH_NOW does it as soon as he has entered, and
    // DONTASKFORSAVE leaves out the menu.
    ASSERT_TRUE(Enters() && UntilWon() && GoOn()) << *this;
    EXPECT_LT(nib.DistanceTo("Plot2"), 0.05f) << nib;
    EXPECT_EQ(nib.Agent().CheckPointPos, Place("Plot2").Where()) << "otherwise a save would start elsewhere";
    // The text adds 3, and the start of hopscotch that it also asks for counts as one more.
    EXPECT_EQ(Hopscotch().NbTimesPlayed, 4);
    ASSERT_TRUE(IsMissionActive(Hopscotch()));
    // The command wins whatever mission is current, so hopscotch has to be active before it runs.
    ASSERT_TRUE(play.Run("WinCurrentMission") && GoOn());
    EXPECT_TRUE(Hopscotch().IsWon());

    // The hero becomes another character, and Nib again afterwards.
    Restage("STARTEVENIFWON;CHANGEPERSO wick;DONTASKFORSAVE;DESTINATIONLEVEL SHED NIB GARDEN");
    ASSERT_TRUE(Enters() && UntilStarted() && GoOn()) << *this;
    EXPECT_TRUE(ScriptMgr().IsCurrentPerso("WICK"));
    ASSERT_TRUE(play.Run("WinCurrentMission") && GoOn()) << *this;
    EXPECT_TRUE(ScriptMgr().IsCurrentPerso("NIB"));
    // The last word of DESTINATIONLEVEL picks the place: GARDEN leads to Plot1_GARDEN, here
    // without leaving SHED. ORIGINSUCCESSLEVEL GARDEN NIB SHED below works alike, but loads GARDEN
    // first and uses its Plot1_SHED.
    EXPECT_LT(nib.DistanceTo("Plot1_GARDEN"), 0.05f) << nib;

    // With this text, the game first takes the hero to another place, and then opens the menu. After the loss, that
    // place is in this level; after the win, it is in the next one.
    Record().NbTimesWon = 0;
    Restage("STARTEVENIFWON;ASKFORSAVEAFTER;FAILUREAFTERCONTINUE;LEVELSUCCESS;DESTINATIONLEVEL SHED NIB GARDEN;"
            "ORIGINSUCCESSLEVEL GARDEN NIB SHED");
    ASSERT_TRUE(Enters() && UntilStarted() && play.Run("LoseCurrentMission") && UntilLost()) << *this;
    // Checked while the menu of the loss is still open, since he has to be moved before it opens
    // and not after the choice.
    EXPECT_LT(nib.DistanceTo("Plot1_GARDEN"), 0.05f) << nib;
    ASSERT_TRUE(menu.Choose("Again") && UntilStarted() && play.Run("WinCurrentMission")) << *this;
    ASSERT_TRUE(UntilMenu(MENU_TYPE::LevelSuccess) && GoOn()) << *this;
    EXPECT_STREQ(CurrentLevel()->LevelName, "GARDEN");
    EXPECT_LT(nib.DistanceTo("Plot1_SHED"), 0.05f) << nib;
}

TEST_F(Mission, PaysForItsFirstWinEvenWithoutAMenu) {
    Record().PointsReward = 20;
    Restage("SWITCH_NOW;STARTEVENIFWON;DONTASKFORSAVE");
    for (const char* praise : {"20 points are yours.", "Well done!"}) {
        // The win of the story is all that is reset between the two rounds. The second win
        // therefore has to be praised without points, and the money stays at 20 instead of growing
        // to 40.
        Record().Story.Won = false;
        ASSERT_TRUE(Enters() && UntilWon()) << *this;
        EXPECT_THAT(Hud()->GetAnnouncement(), testing::EndsWith(praise));
        play.Look("mission_pays");
        ASSERT_TRUE(GoOn()) << *this;
        EXPECT_EQ(Profile().GetMoney(), 20);
    }
}

TEST_F(Mission, StillLeadsToTheNextLevelWhenItsTextNamesAnUnknownCharacter) {
    // Waits for the arrival first, because the complaint is made on the way. Taking the complaints
    // also empties the list, so the second half of the test can't pass on the message of the
    // first.
    const auto arrives = [&] {
        const bool isThere = play.UntilIn("GARDEN") && GoOn();
        EXPECT_THAT(play.TakeComplaints(), HasSubstr("there is no character NOBODY"));
        return isThere && ScriptMgr().IsCurrentPerso("NIB");
    };
    Restage("STARTEVENIFWON;DONTASKFORSAVE;ORIGINSUCCESSLEVEL GARDEN NOBODY SHED");
    ASSERT_TRUE(Enters() && UntilStarted() && play.Run("WinCurrentMission") && arrives()) << *this;
    EXPECT_LT(nib.DistanceTo("Plot1_SHED"), 0.05f) << nib;

    ASSERT_TRUE(play.GoTo("SHED") && GoOn()) << *this;
    Restage("STARTEVENIFWON;CHANGELEVEL GARDEN;CHANGEPERSO NOBODY");
    // CHANGELEVEL acts at the start, so the hero has to arrive without any win.
    Volume().StartMission(false);
    EXPECT_TRUE(arrives()) << *this;
}

TEST_F(Mission, DoesntCountForTheStoryWhenItWasStartedFromAMenu) {
    Missions().SetMissionLaunchedFrom(LAUNCHER::Menu);
    // Both settings come before Restage, because AUTOSTARTFORREPLAY makes the mission start there,
    // without an entry.
    Record().Launched.Opened = true;
    Restage("AUTOSTARTFORREPLAY");
    ASSERT_TRUE(UntilStarted() && GoOn()) << *this;
    EXPECT_EQ(ScriptMgr().PlayerSave.Health, 8);
    // Lets some time run, so that the best time below is above 0.1 and can't be mistaken for one
    // that was never written.
    play.Seconds(0.2f);
    ASSERT_TRUE(play.Run("WinCurrentMission") && UntilMenu(MENU_TYPE::MiniGameSuccess) && GoOn()) << *this;
    EXPECT_GT(Record().BestTimes[0], 0.1f);
    EXPECT_FALSE(Record().Story.Won);
}

TEST_F(Mission, AnEasierGameGivesMoreTimeAndLeavesTheGhostFurtherBehind) {
    Restage("SWITCH_ENTER");
    ASSERT_TRUE(Enters() && UntilStarted());
    EXPECT_EQ(Running()->GetEditedTotalTime(), 20);
    EXPECT_EQ(Running()->GetTimeLimit(), 0) << "its volume sets no time limit";
    EXPECT_FLOAT_EQ(Volume().GetGhostDistance(), 18);
    ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost() && GoOn());
    EXPECT_TRUE(Running()) << "the mission runs on without DONTASKFORSAVE";
}

TEST_F(Mission, DoesntStartOrFreezeTheHeroWhenItsVolumeIsBad) {
    const struct {
        const char *name, *text, *complaint;
    } cases[] = {
        {"MISSION_SWITCH1", "SWITCH_CARRYOBJECT", "MISSION_SWITCH1 lacks a thing to carry"},
        {"MISSION_SWITCH1", "SWITCH_KILLENEMIES", "MISSION_SWITCH1 lacks an enemy"},
        {"MISSION_SWITCH9", "", "Mission non définie : SWITCH 9"},
        {"MISSION_NAP1", "", "no mission has such a name"},
        {"MISSION_WII_FISH1", "", "mission type WII_FISH is not part of this program"},
    };
    // The record has to be added first, or the lookup below finds nothing to refer to. It is
    // opened as well, so that the type is what stops the mission and not a lock.
    ASSERT_TRUE(play.Run("AddMISSION SHED MISSION_WII_FISH1"));
    MissionDef_G& fishing = *ScriptMgr().GetMission("SHED", "MISSION_WII_FISH1");
    fishing.Story.Opened = true;
    // Kept as a reference because the loop renames the node, after which a search for missionName
    // would fail.
    Node_Z& node = *FindNode(missionName);
    for (const auto& [name, text, complaint] : cases) {
        node.SetName(Name_Z(name), false);
        // Freezing and the cutscene stand before the bad part, so a start that gives up halfway
        // would show itself by a hero who isn't handed back.
        Rewrite(name, std::string("FREEZEPLAYERWHENSTART;RTCSTART THIRST;") + text);
        Recast<MissionVolumeAgent_G>(name).DelayedEntering(Agent_ZHdl(nib.Agent().GetHandle()));
        const std::string said = play.TakeComplaints();
        EXPECT_THAT(said, HasSubstr(complaint));
        // Complaints end with a line break, so one break means that the fault was told once and
        // caused no further messages.
        EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
        EXPECT_TRUE(IsHandedBack() && OnlyGlowsAreCounted()) << name;
    }
    EXPECT_EQ(Record().NbTimesPlayed + fishing.NbTimesPlayed, 0);
}

TEST_F(Mission, KeepsItsRecordTrueWhenASaveIsLoadedInTheMiddle) {
    const auto isIdle = [] { return !MemoryCard().IsBusy(); };
    Restage("SWITCH_ENTER");
    // The save is finished before the mission starts, so it holds a record that isn't running,
    // while the load below comes in the middle of the mission.
    ASSERT_TRUE(play.Run("Save") && play.Until(isIdle) && GoOn() && Enters() && UntilStarted()) << *this;
    ASSERT_TRUE(play.Run("Load") && play.Until(isIdle) && GoOn()) << *this;
    // The test doesn't ask whether the mission goes on after the load, but the record and the list
    // of active missions have to agree on it.
    EXPECT_EQ(Record().IsRunning(), Running() != nullptr);
}

TEST_F(Mission, IsWonByAutoPlay) {
    // Wins every mission but this one, for which the comparison gives false, so that it is the one
    // left for the automatic play.
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        for (MissionDef_G* other : level->Advancement.GetMissions()) other->Story.Won = other != &Record();
    ASSERT_TRUE(play.Run("SetAutoCompletion"));
    ASSERT_TRUE(play.Until([&] { return Record().IsWon(); }, 1500)) << *this;
}

// Runs the shared tests of Interruptions on a mission of another type; a case names its level and
// mission and brings its own way to start.
INSTANTIATE_TEST_SUITE_P(MiniGame, Interruptions,
                         testing::Values(MissionCase{
                             .level = "SHED", .mission = "MISSION_MINIGAME1", .start = [](MissionPlay& hopscotch) {
                                 return hopscotch.Start(-VEC3F_FRONT);
                             }}));

} // namespace
