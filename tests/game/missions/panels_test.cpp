/*
 * Plays the two missions at a wall of the STUDY level: the control panel of a safe and the board
 * of wires. Both begin when the hero walks up to the wall, hold him there and must hand him and
 * the camera back when they end. The tests make single matches or presses to look at states in
 * between, and use the Win helpers for the rest. Other tests rename nodes or rewrite the text with
 * the paths, so that a start is refused or a certain path comes up. Both missions also go through
 * the Interruptions tests.
 */
#include "ActiveMissions_G.h"
#include "AnimFrame_Z.h"
#include "IT_Switch.h"
#include "InGamePlayer_G.h"
#include "Interruptions.h"
#include "Mission_ControlPanel.h"
#include "Mission_WireConnect.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "WinHeist.h"
#include "WinPanels.h"
#include "World_Z.h"
#include <gmock/gmock.h>

namespace {

constexpr Vec3f ToTheWall(0, 0, -1);

bool WalkUp(MissionPlay& played) { return StartStationAlone(played, ToTheWall); }

/// Expects that he can walk again, and that the camera has followed him.
void ExpectHandedBack(MissionPlay& played, const char* picture) {
    // A failed ASSERT_TRUE leaves only this function. The test that called it carries on with its
    // next line.
    ASSERT_TRUE(played.GoOn() && played.nib.Rest()) << played;
    EXPECT_FALSE(played.Running());
    EXPECT_TRUE(played.nib.WalkTo(played.nib.Position() - ToTheWall * 0.6f)) << played;
    // The camera has to be near the hero and also away from the mission's place. Near the hero
    // alone would prove little, as he has just been standing there.
    EXPECT_LT(played.nib.DistanceTo(played.nib.Camera().GetWorldTranslation()), 1);
    EXPECT_GT((played.nib.Camera().GetWorldTranslation() - Place(played.missionName).Where()).HGetNorm(), 0.1f);
    played.play.Look(picture);
}

bool ChangeTo(MissionPlay& played, const char* character) {
    return ScriptMgr().ChangePerso(character) && played.GoOn() && ScriptMgr().IsCurrentPerso(character);
}

// Both ends count. For "PADLOCK", 1 and 4 it looks at PADLOCK1 to PADLOCK4, and each hidden node
// adds one.
s32 CountHidden(const std::string& stem, s32 first, s32 last) {
    s32 count = 0;
    for (s32 i = first; i <= last; ++i) count += IsHidden((stem + std::to_string(i)).c_str());
    return count;
}

/// A node that the mission needs. The test takes it away by giving it another name.
struct Lack {
    const char *node, *complaint;
};
// Each node gets its name back before the next one is taken away, so every refusal has a single
// cause. It must bring exactly one line of complaint, which names the mission and what it lacks,
// and the hero must stay free.
void ExpectRefusals(MissionPlay& played, std::initializer_list<Lack> lacks) {
    for (const auto& [name, complaint] : lacks) {
        Node_Z& node = *played.Volume().GetNode().Get()->GetByName(Name_Z(name), false).Get();
        node.SetName(Name_Z("GONE"), false);
        played.Volume().StartMission(true);
        // Read after each start, so that the count of lines covers this refusal alone.
        const std::string said = played.play.TakeComplaints();
        EXPECT_THAT(said, testing::AllOf(testing::HasSubstr(played.missionName), testing::HasSubstr(complaint)));
        EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
        EXPECT_TRUE(played.IsHandedBack() && !played.Running()) << name;
        node.SetName(Name_Z(name), false);
    }
}

// ---- The control panel

struct Strongbox : testing::Test, MissionPlay {
    Strongbox() : MissionPlay("STUDY", "MISSION_CONTROLPANEL1") {}
    Mission_ControlPanel& Panel() const { return *Running<Mission_ControlPanel>(); }
    // Goes by the time of the wheel's animation, which is above zero once the animation has begun
    // to play. The wheel may still be turning.
    static bool HasTurned(const char* wheel) {
        const Node_Z* node = FindNode(wheel);
        return node->GetWorld()->GetAnimationOnNode(Node_ZHdl(node->GetHandle())).Get()->GetTime() > 0;
    }
};

TEST_F(Strongbox, OpensAWheelAtEveryThirdMatchAndIsWonAtTheTwelfth) {
    ASSERT_TRUE(WalkUp(*this) && play.Seconds(0.3f)) << *this;
    EXPECT_LT(nib.DistanceTo("SAFE_PLACE2"), 0.01f);
    EXPECT_GT(nib.Front() * ToTheWall, 0.99f);
    play.Look("safe_start");

    ASSERT_TRUE(MatchLights(play, nib) && MatchLights(play, nib)) << *this;
    // Two matches have hidden two of the twelve SAFE_LOCKED nodes, but the first padlock goes only
    // with the third.
    EXPECT_EQ(CountHidden("SAFE_LOCKED", 1, 12), 2);
    EXPECT_FALSE(IsHidden("PADLOCK1") || HasTurned("SAFE_WHEEL1"));
    ASSERT_TRUE(MatchLights(play, nib)) << *this;
    EXPECT_TRUE(IsHidden("PADLOCK1") && HasTurned("SAFE_WHEEL1") && !HasTurned("SAFE_WHEEL2"));
    play.Look("safe_middle");

    ASSERT_TRUE(WinControlPanel(play, nib)) << *this;
    // All 12 SAFE_LOCKED nodes and all 4 padlocks are hidden, one padlock for every three matches.
    EXPECT_EQ(CountHidden("SAFE_LOCKED", 1, 12) + CountHidden("PADLOCK", 1, 4), 16);
    ExpectHandedBack(*this, "safe_after");
}

TEST_F(Strongbox, KeepsTheHeroBetweenItsEndsAndLetsHimReachTheLeversBesideHim) {
    ASSERT_TRUE(WalkUp(*this)) << *this;
    // The stick is held for longer than the way takes, so the hero would go past the place if
    // nothing stopped him there.
    for (const auto& [push, end] : {std::pair{-1.0f, "SAFE_PLACE1"}, {1.0f, "SAFE_PLACE4"}}) {
        nib.Stick(push, 0);
        play.Seconds(1.2f);
        EXPECT_LT(nib.DistanceTo(end), 0.01f) << nib;
        EXPECT_EQ(nib.GetState(), State::CONTROLPANEL_WAIT);
    }
    nib.LetGo();
    for (const auto& [reach, lever] :
         {std::pair{State::CONTROLPANEL_ACTION_LEFT, 6}, {State::CONTROLPANEL_ACTION_RIGHT, 7}}) {
        // Asks for the state directly, because only the reach itself and its effect on the lever
        // are tested here.
        nib.Mover().Request(reach);
        ASSERT_TRUE(play.Until(nib.IsIn(State::CONTROLPANEL_WAIT))) << nib;
        EXPECT_EQ(Panel().GetSwitch(lever)->GetPosition(), 1);
    }

    ASSERT_TRUE(ChangeTo(*this, "WICK")) << *this;
    EXPECT_EQ(nib.GetState(), State::CONTROLPANEL_WAIT) << "another character takes over";
}

TEST_F(Strongbox, DoesNotStartWithoutWhatItNeeds) {
    ExpectRefusals(*this, {{"DEFINITION_SWITCH", "lacks the node DEFINITION_SWITCH"},
                           {"DEFINITION_DUMMYPOS", "lacks the node DEFINITION_DUMMYPOS"}});

    // Another node takes the name DEFINITION_SWITCH. Its links lead to nodes that aren't switches.
    FindNode("DEFINITION_SWITCH")->SetName(Name_Z("GONE"), false);
    FindNode("DEFINITION_ANIMNODE")->SetName(Name_Z("DEFINITION_SWITCH"), false);
    // DEFINITION_BOUTONS is taken away as well, but only the bad link may be reported, since more
    // than one line would fail the check.
    ExpectRefusals(*this, {{"DEFINITION_BOUTONS", "lacks a switch at a link of DEFINITION_SWITCH"}});
}

INSTANTIATE_TEST_SUITE_P(
    Strongbox, Interruptions,
    testing::Values(MissionCase{
        .level = "STUDY", .mission = "MISSION_CONTROLPANEL1", .start = WalkUp, .win = [](MissionPlay& played) {
            return MatchLights(played.play, played.nib) && MissionCase().win(played);
        }}));

// ---- The board of wires

struct FuseBoard : testing::Test, MissionPlay {
    FuseBoard() : MissionPlay("STUDY", "MISSION_WIRECONNECT1") {}
    Mission_WireConnect& Board() const { return *Running<Mission_WireConnect>(); }
    // Returns a copy, which a test can keep and compare after the board has moved on.
    std::vector<s32> Path() const { return {Board().GetPath().begin(), Board().GetPath().end()}; }
    static s32 LiveWires() { return WirePaths_G::MaxWires - CountHidden("WIRE_LIVE", 0, WirePaths_G::MaxWires - 1); }

    /// The text that defines the paths on the boards. Every stage of every board gets all of the `variants`, except the
    /// last stage of the last board. Each test adds a line for that stage itself.
    static std::string Table(const std::vector<const char*>& variants) {
        std::string text;
        // The first two numbers of a line are the board and the stage, and the third is the
        // variant. Place 5 gives board 5 / 3 = 1 and stage 5 % 3 = 2, so its first line begins
        // with "1 2 0". The count ends with place 7, which is "2 1", and leaves out "2 2".
        for (s32 place = 0; place < 8; ++place)
            for (size_t variant = 0; variant < variants.size(); ++variant)
                text += std::to_string(place / 3) + ' ' + std::to_string(place % 3) + ' ' + std::to_string(variant) +
                        ' ' + variants[variant] + ';';
        return text;
    }
};

TEST_F(FuseBoard, ShowsAPathAgainAfterAWrongPressAndIsWonWithTheNinthPath) {
    ASSERT_TRUE(WalkIn(ToTheWall) && UntilMenu(MENU_TYPE::Tutorial)) << *this;
    play.Look("fuses_tutorial");
    ASSERT_TRUE(UntilStarted() && AwaitFuse(play)) << *this;
    play.Look("fuses_start");
    const std::vector<s32> first = Path();
    // Each round makes one right press and then a wrong one. The second round presses the right
    // button together with a wrong one, which must count as wrong, too. Either way the wires go
    // dark and the same path begins anew.
    for (const bool alsoTheRightOne : {false, true}) {
        nib.Press(AwaitFuse(play));
        ASSERT_EQ(LiveWires(), 1);
        const u16 right = AwaitFuse(play), wrong = right == Pad::A ? Pad::B : Pad::A;
        nib.Press(alsoTheRightOne ? u16(right | wrong) : wrong);
        EXPECT_EQ(LiveWires(), 0);
        nib.Press(Pad::X | Pad::Y); // presses don't count while the path is shown
        ASSERT_TRUE(AwaitFuse(play));
        EXPECT_EQ(Path(), first);
        // A path alternates between fuses and buttons and starts with a fuse, so its second entry
        // is the first button to press.
        EXPECT_EQ(Board().GetButtonToPress(), first[1]);
    }

    // Each of the three boards has three paths. Four paths finish board 0 and the first stage of
    // board 1, so the main lamp 0 and the line lamp 0 are on, and those numbered 1 are still off.
    for (s32 path = 0; path < 4; ++path) ASSERT_TRUE(FollowPath(play, nib)) << *this;
    nib.Press(AwaitFuse(play));
    EXPECT_TRUE(!IsHidden("MAIN_ON0") && IsHidden("MAIN_ON1") && !IsHidden("LINE_ON0") && IsHidden("LINE_ON1"));
    play.Look("fuses_middle");

    ASSERT_TRUE(WinWireConnect(play, nib)) << *this;
    EXPECT_EQ(CountHidden("MAIN_ON", 0, 2), 0);
    EXPECT_TRUE(IsHidden("FUSE_SPARK"));
    ASSERT_TRUE(UntilMenu(MENU_TYPE::MissionSuccess)) << *this;
    EXPECT_THAT(MenuPlayer::Lines(), testing::Contains("Save"));
    play.Look("fuses_won");
    ExpectHandedBack(*this, "fuses_after");
    EXPECT_EQ(CountHidden("LINE_ON", 0, 2), 0) << "all lamps of the mended board are on";

    ASSERT_TRUE(play.GoTo("STUDY"));
    EXPECT_EQ(CountHidden("MAIN_OFF", 0, 2), 3) << "no red lamps cover the green ones";
}

TEST_F(FuseBoard, ItsSparkRunsUpToTheNextFuseAndItsPathsSuitThePlayer) {
    constexpr const char *Short = "F00_B00_F01_B01_F02", *Upwards = "F06_B04_F10_B02_F04_B03_F05";
    // Without the line added for "0 0 2", the hardest variant of the first stage would be the long
    // path. The first path must be short, as the player is judged by the number of presses that he
    // needed for it.
    Rewrite("DEF_CHEMIN", Table({Short, Short, Upwards}) + "0 0 2 " + Short + ";2 2 0 " + Short);
    ASSERT_TRUE(WalkUp(*this) && FollowPath(play, nib) && AwaitFuse(play)) << *this;
    ASSERT_THAT(Path(), testing::ElementsAre(6, 4, 10, 2, 4, 3, 5)) << "two presses for a path: the hardest";

    // The spark runs from the lowest row of fuses up to the middle one, and no farther. It follows this wire from its
    // end to its start.
    nib.Press(AwaitFuse(play));
    Vec3f last = Place("FUSE_SPARK").Where();
    s32 rises = 0;
    for (s32 frame = 0; frame < Play::FramesIn(1); ++frame) {
        play.Frame();
        const Vec3f now = Place("FUSE_SPARK").Where();
        EXPECT_LT(now.x, Place("FUSE2").Where().x + 0.01f);
        // Counts the frames in which the spark climbs below the middle row. A move of 0.1 or more
        // in one frame is a jump to another place and not part of the climb, so it doesn't count.
        rises += now.y > last.y + 0.001f && now.y < Place("FUSE2").Where().y - 0.001f && now.y - last.y < 0.1f;
        last = now;
    }
    EXPECT_GT(rises, Play::FramesIn(0.2f));

    // Each round first spoils the path with two or more buttons at once and then makes one right
    // press. The next round undoes that press again, so the presses add up without any progress.
    for (s32 slip = 0; slip < 5; ++slip) {
        nib.Press(u16(AwaitFuse(play) | Pad::A | Pad::B));
        nib.Press(AwaitFuse(play));
    }
    ASSERT_TRUE(FollowPath(play, nib) && AwaitFuse(play));
    EXPECT_THAT(Path(), testing::ElementsAre(0, 0, 1, 1, 2)) << "ten presses for two paths: the easiest";
}

TEST_F(FuseBoard, IsLostOnceAfterFiveMinutes) {
    ASSERT_TRUE(WalkUp(*this)) << *this;
    // Brings the clock to 299 seconds in one step. Half a second later the mission must still run,
    // and the last half second then falls within the limit of UntilLost.
    Board().Update(299 - Board().GetMissionRunningTime(), false);
    play.Seconds(0.5f);
    ASSERT_FALSE(MenuPlayer::IsOpen());
    ASSERT_TRUE(UntilLost(1) && menu.Choose("Again") && UntilStarted()) << *this;
    EXPECT_TRUE(FollowPath(play, nib) && !MenuPlayer::IsOpen()) << *this;

    Board().Update(300, false);
    ASSERT_TRUE(UntilLost(1)) << *this;
    ExpectHandedBack(*this, "fuses_lost");
    EXPECT_TRUE(IsHidden("FUSE_SPARK"));
    EXPECT_EQ(CountHidden("LINE_ON", 0, 2), 3) << "the lamps of a mended board stay dark";
    EXPECT_FALSE(Record().IsWon());
}

TEST_F(FuseBoard, HasNoLimitWhileAHeistRuns) {
    Volume().Options.PreventStart.Empty(); // another disc may allow the mission during a heist
    MissionVolumeAgent_G::GetVolumeType(MISSION_TYPE::HEIST, 0)->StartMission(true);
    ASSERT_TRUE(GoOn() && IsMissionActive(MISSION_TYPE::HEIST) && WalkUp(*this)) << *this;
    // This step would end the mission if it were played alone. During the heist, the player must
    // still be able to follow a path.
    Board().Update(300, false);
    EXPECT_TRUE(FollowPath(play, nib) && !MenuPlayer::IsOpen()) << *this;
    EXPECT_TRUE(ChangeTo(*this, "WICK") && FollowPath(play, nib)) << "another character takes over: " << *this;
}

TEST_F(FuseBoard, LeavesOutBadPathsAndDoesNotStartWithoutWhatItNeeds) {
    ExpectRefusals(*this, {{"DEF_BOUTON_VALIDATE", "lacks the node DEF_BOUTON_VALIDATE"},
                           {"DEF_CHEMIN", "lacks the node DEF_CHEMIN"}});

    // Every stage but the last has a path, so the start depends on the one line that is added.
    // Each of these lines has a number out of range or a path that is malformed, cut short or
    // missing, and the last stage is left empty.
    const std::string others = Table({"F00_B00_F01"});
    for (const char* last : {"2 2 3 F00_B00_F01", "-1 2 0 F00_B00_F01", "2 2 0 F13_B00_F01", "2 2 0 F00_B06_F01",
                             "2 2 0 B00_F01", "2 2 0 F00_F01", "2 2 0 F00", "2 2 0 F00_B0", "2 2 0"}) {
        SCOPED_TRACE(last);
        Rewrite("DEF_CHEMIN", others + last);
        // Only the missing path may be reported: the absence of DEF_FX must not add a second line.
        ExpectRefusals(*this, {{"DEF_FX", "lacks a path for every stage"}});
    }

    // The last stage needs just one variant, and its path may end with a button. Only the line
    // with B99 is dropped, and as its stage has another path, the mission starts. The two nodes
    // renamed below are reported but not required.
    Rewrite("DEF_CHEMIN", others + "2 2 1 F00_B00;0 0 1 F00_B99_F01");
    for (const char* ornament : {"CAMERA_TARGET", "DEF_FIL_PATH"})
        Volume().GetNode().Get()->GetByName(Name_Z(ornament), false).Get()->SetName(Name_Z("GONE"), false);
    ASSERT_TRUE(WalkUp(*this)) << *this;
    EXPECT_THAT(play.TakeComplaints(), testing::AllOf(testing::HasSubstr("lacks the node CAMERA_TARGET"),
                                                      testing::HasSubstr("lacks the node DEF_FIL_PATH"),
                                                      testing::HasSubstr("ignores 1 of the lines")));
    EXPECT_TRUE(FollowPath(play, nib));
}

INSTANTIATE_TEST_SUITE_P(
    FuseBoard, Interruptions,
    testing::Values(MissionCase{
        .level = "STUDY", .mission = "MISSION_WIRECONNECT1", .start = WalkUp, .win = [](MissionPlay& played) {
            // Follows one path before the default way to win takes over, so the win continues a
            // board that has already been begun.
            return FollowPath(played.play, played.nib) && MissionCase().win(played);
        }}));

} // namespace
