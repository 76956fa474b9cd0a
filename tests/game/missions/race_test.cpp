/*
 * Plays the raft race against the computer, for two on a split screen and for four. Regatta starts
 * it from the menu's extras, while the test for four loads the level by command and adds the rafts
 * that are missing. In each race the rafts stay locked until the start, so the tests wait for the
 * lock to open before they steer. Results are read from the text of the menu or from the ranks of
 * the mission, and the race for two also checks what each player's half of the screen shows.
 */
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "MissionPlay.h"
#include "Mission_Multi_Race.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "Restage.h"
#include "Strip.h"
#include "WinRaft.h"
#include <gmock/gmock.h>

namespace {

bool IsLocked(const Hero& racer) { return racer.Agent().RaftFlags[RaftFlag::Locked]; }
InGamePlayer_G& HudOf(const Hero& racer) { return *racer.Agent().GetPlayerHud(); }

/// Plays the race from the menu's extras, for a prize of 20 points.
struct Regatta : testing::Test {
    bool Enter(const char* line) {
        if (!menu.UntilOpen()) return false;
        // Set before the race is chosen, so that the prize is in place when a winner is paid.
        ScriptMgr().GetMission("REGATTA", "MISSION_MULTI_RACE1")->PointsReward = 20;
        return menu.ChooseExtra(line) && play.Until([] { return Missions().GetActive<Mission_Multi_Race>(); }, 2000);
    }
    bool UntilOff() {
        // Waits for the lock first. Before the countdown a raft may not be locked yet, and waiting
        // only for an open lock could then end too early.
        return play.Until([&] { return IsLocked(nib); }) && play.Until([&] { return !IsLocked(nib); });
    }

    // The members are built in this order. The menu and both heroes take a reference to play, so
    // it has to come first.
    Play play{SAMPLE_DISC};
    MenuPlayer menu{play};
    Hero nib{play}, tallow{play, 1};
};

TEST_F(Regatta, IsWonByTheComputerWhenThePlayerOnlyDrifts) {
    ASSERT_TRUE(Enter("Race Tallow")) << play.complaints;
    play.Seconds(1.5f);
    play.Look("race_countdown");
    EXPECT_TRUE(IsLocked(nib) && IsLocked(tallow));
    EXPECT_LT(tallow.DistanceTo({0.45f, 0, -2.2f}), 0.15f) << tallow;
    ASSERT_TRUE(UntilOff());
    // Interrupts the computer's racer for half a second just after the start. She must paddle on
    // afterwards, or she couldn't reach the finish within the limit below.
    tallow.Mover().StartMissionNonInteractiveState(); // as in a cutscene
    play.Seconds(0.5f);
    tallow.Mover().StartMissionInteractiveState();
    {
        Strip film(play, "race_machine", 60);
        ASSERT_TRUE(play.Until(MenuPlayer::IsOpen, Play::FramesIn(45))) << tallow;
    }
    ASSERT_TRUE(menu.UntilOpen());
    // The pattern accepts a winning time whose middle figure is at most 49, and it requires that
    // Nib is listed second.
    EXPECT_THAT(MenuPlayer::Text(), testing::ContainsRegex("1st  Tallow  00:[0-4][0-9]:[0-9][0-9]~2nd  Nib"));
    EXPECT_TRUE(IsLocked(nib) && IsLocked(tallow));
    EXPECT_EQ(Profile().GetMoney(), 0);

    ASSERT_TRUE(menu.Choose("Again") && play.Frames(10) && UntilOff());
    // Both are back behind the start. The next check proves that the computer's racer sets off
    // again in the second race as well.
    EXPECT_LT(Max(nib.Position().z, tallow.Position().z), -2) << nib << tallow;
    EXPECT_TRUE(play.Until([&] { return tallow.Position().z > -1; })) << tallow;
    EXPECT_EQ(play.complaints, "");
}

TEST_F(Regatta, CanBeWonByACleanRideThatStartsHalfASecondLate) {
    ASSERT_TRUE(Enter("Race Tallow") && UntilOff()) << play.complaints;
    play.Seconds(0.5f);
    PaddleDownTo(play, nib, 22);
    ASSERT_TRUE(menu.UntilOpen()) << nib;
    play.Look("race_won");
    EXPECT_THAT(MenuPlayer::Text(), testing::ContainsRegex("^1st  Nib.*~2nd  Tallow.*~20 points"));
    EXPECT_EQ(Profile().GetMoney(), 20);
}

TEST_F(Regatta, ForTwoAsksForTheMissingPadAndCanBeLeft) {
    ASSERT_TRUE(Enter("Race for two")) << play.complaints;
    play.Seconds(4);
    EXPECT_THAT(Hud()->GetAnnouncement(), testing::HasSubstr("Who's on the keyboard?"));
    nib.Press(Pad::B);
    EXPECT_TRUE(Enter("Race Tallow") && UntilOff()) << play.complaints;
}

TEST_F(Regatta, ForTwoIsPlayedOnASplitScreenWithTwoControllers) {
    ASSERT_TRUE(Enter("Race for two")) << play.complaints;
    play.Seconds(4);
    play.Look("race_waiting");
    ASSERT_TRUE(IsLocked(nib)) << "the race waits for the second controller";
    EXPECT_EQ(gData.MainRdr->GetNbViewport(), 2);
    EXPECT_NE(&nib.Camera(), &tallow.Camera());
    tallow.Press(Pad::A);
    ASSERT_TRUE(UntilOff());

    // Only Tallow paddles, and only she gets the bonus.
    tallow.SteerTo("ARROW1");
    ASSERT_TRUE(play.Until([&] { return tallow.Agent().PowerUpTimers[PowerUp::Speed] > 0; })) << tallow;
    tallow.Steer(VEC3F_FRONT);
    play.Seconds(0.3f);
    play.Look("race_bonus");
    // Nib has no steering in this race so far, so he must still be near the start. This shows that
    // Tallow's pad moves only her own raft.
    EXPECT_LT(nib.Position().z, -1.5f);
    const InterfaceItem& icon = *HudOf(tallow).multiRaft.GetItem(PowerUp::Speed);
    EXPECT_TRUE(HudOf(tallow).multiRaft.IsVisible() && !icon.hidden);
    EXPECT_TRUE(HudOf(nib).multiRaft.GetItem(PowerUp::Speed)->hidden);
    EXPECT_STREQ(HudOf(nib).context.text, "2nd place");
    EXPECT_NEAR(HudOf(tallow).multiRaft.GetMinAndMax(true, false).yMin, 0.7f, 0.2f) << "in Tallow's half of the screen";
    // About 2.7 seconds after the bonus was taken its icon is still shown, and at about 3.1
    // seconds it is gone. The bonus thus lasts for around three seconds.
    play.Seconds(2.4f);
    EXPECT_FALSE(icon.hidden);
    play.Seconds(0.4f);
    EXPECT_TRUE(icon.hidden);

    // The magnet has an icon, too, but no effect.
    ASSERT_TRUE(gData.Cons->InterpCommandLine("CloneClass IT_MAGNETRAFT IT_COLLECT_G"));
    Recast<IT_COLLECT_G>("ARROW3", "IT_MAGNETRAFT").Collected(tallow.Agent());
    play.Look("race_magnet");
    EXPECT_FALSE(HudOf(tallow).multiRaft.GetItem(PowerUp::Magnet)->hidden);

    // The player who pauses controls the menu.
    tallow.LetGo();
    // The 1 stands for the second pad, the same number that Tallow was created with. Her pad must
    // be able to open the pause menu and close it again.
    menu.Press(Pad::Start, 1);
    ASSERT_TRUE(menu.UntilOpen());
    play.Look("race_pause");
    menu.Press(Pad::Start, 1);
    ASSERT_TRUE(play.Until([] { return !MenuPlayer::IsOpen(); }, 10));
    play.Frames(5);

    {
        Strip film(play, "race_two", 50);
        PaddleDownTo(play, nib, 22);
    }
    // These presses come before the result is open, as from a player who is still hammering the
    // button. They must not choose an entry and close the result unread.
    for (s32 hammered = 0; hammered < 12; ++hammered) menu.Press(Pad::A);
    ASSERT_TRUE(menu.UntilOpen()) << nib;
    play.Look("race_result");
    EXPECT_THAT(MenuPlayer::Text(), testing::ContainsRegex("1st  Nib  00:[0-9:]+~2nd  Tallow"));

    ASSERT_TRUE(menu.Choose("Continue") && menu.UntilOpen());
    play.Look("race_left");
    ASSERT_TRUE(menu.ChooseExtra("The drain") && play.Until(nib.Stands(), 2000));
    EXPECT_FALSE(tallow.Exists());
    EXPECT_EQ(gData.MainRdr->GetNbViewport(), 1);
    play.Look("race_alone_again");
    EXPECT_EQ(play.complaints, "");
}

// Copies a raft of the level. The copy gets its parent and its place before an agent is created
// for its node, and the agent is registered with the game last.
void AddRaft(const Vec3f& place) {
    Node_Z& raft = *FindNode("SARDINES")->Clone(true).Get();
    FindNode("SUB_ROOT")->AddSon(Node_ZHdl(raft.GetHandle()), false);
    raft.SetFromWorldTrans(place);
    raft.Changed();
    raft.Update();
    ASSERT_TRUE(PlayedGame().Get()->CreateAgentForNode(&raft));
    raft.GetAgent().Get()->RegisterWithGame(PlayedGame());
}

TEST(RegattaForFour, StartsOnlyWithARaftForEachPlayerAndRanksThemAll) {
    MissionPlay race("REGATTA", "MISSION_MULTI_RACE1");
    ASSERT_TRUE(race.play.Run("ForceUnLock MISSION REGATTA MISSION_MULTI_RACE1") && race.play.Run("CheckUnlock"));
    ASSERT_TRUE(race.play.Run("PlayLevelMulti REGATTA NIB TALLOW WICK RIVAL"));
    // Players are counted from 0, so this waits for the fourth one.
    ASSERT_TRUE(race.play.Until([] { return MainPlayer(3); }, 2000) && race.GoOn()) << race;
    EXPECT_FALSE(race.Running());
    EXPECT_THAT(race.play.TakeComplaints(), testing::HasSubstr("MISSION_MULTI_RACE1 lacks a raft for each player"));

    Hero tallow(race.play, 1), wick(race.play, 2), rival(race.play, 3);
    // Two more rafts make up the number for four players. Each racer is then set down just above
    // his raft.
    for (const auto& [racer, x] : {std::pair{&wick, 0.45f}, {&rival, -0.45f}}) {
        AddRaft({x, 0.02f, -1.2f});
        racer->PutAt({x, 0.1f, -1.2f});
    }
    race.Volume().StartMission(true);
    ASSERT_TRUE(race.UntilStarted()) << race;
    // Three players have to report with A, one after the other, and the rafts must stay locked
    // until the last of them has done so. The fourth racer is the computer's and isn't waited for.
    for (Hero* late : {&race.nib, &tallow, &wick}) {
        EXPECT_TRUE(race.play.Frames(5) && IsLocked(race.nib));
        late->Press(Pad::A);
    }
    ASSERT_TRUE(race.play.Until([&] { return !IsLocked(race.nib); })) << race;
    EXPECT_EQ(gData.MainRdr->GetNbViewport(), 3) << "the computer's racer needs no viewport";
    tallow.Steer(VEC3F_FRONT, 0.7f);
    race.play.Seconds(0.5f);
    race.play.Look("race_four");

    // Reports Tallow at the finish by a direct call, which ends the race while the others are
    // still on their way.
    Missions().EnterEndMissionVolume(*AgentCast<EndMissionVolumeAgent_G>(FindNode("FINISH")->GetAgent().Get()),
                                     tallow.Agent());
    ASSERT_TRUE(race.menu.UntilOpen());
    race.play.Look("race_four_result");
    // The ranks are in the order of the players, not of the finish: Nib is fourth, Tallow first,
    // Wick third and the rival second.
    EXPECT_EQ(race.Running<Mission_Multi_Race>()->GetPlayersPosition(), (Mission_Multi_Race::Ranks{4, 1, 3, 2}));
}

} // namespace
