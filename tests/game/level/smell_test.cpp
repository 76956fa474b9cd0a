/*
 * Plays the special vision that the hero calls up with Y and checks where its trail leads. The
 * Scent tests hold the button in a running level, let frames pass and then read the light, the
 * effect flag and the path. The Objectives tests leave the hero alone: they mark missions as won
 * or levels as opened directly in the script manager's data and ask Smell_G::FindObjective for the
 * next goal. After such a mark they mostly let some frames pass before they ask, so that the level
 * can react to it.
 */
#include "ChangeLevelVolumeAgent_G.h"
#include "LevelData_G.h"
#include "MenuPlayer.h"
#include "MissionVolumeAgent_G.h"
#include "Missions_G.h"
#include "NibPlay.h"
#include "NodeTools_G.h"
#include "Renderer_Z.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "Smell_G.h"
#include "Strip.h"
#include "SystemDatas_Z.h"
#include <gmock/gmock.h>

struct Scent : NibPlay {
    Scent() : NibPlay("STUDY") {}

    /// The brightness of the directional and of the ambient light; 1 is normal.
    static std::pair<f32, f32> Light() {
        std::pair<f32, f32> factor;
        gData.MainRdr->GetLightFactor(factor.first, factor.second);
        return factor;
    }
    static bool IsVisionOn() { return gData.MainRdr->IsEffectFlag(EffectFlag::SpecialVision); }
    // A ratio of 0 is the start of the path and 1 is its end, where the first test expects the
    // node SMELLO.
    Vec3f PathAt(f32 ratio) const {
        Vec3f point = VEC3F_NULL;
        smell.GetPath().GetValueOnTrack(ratio, point);
        return point;
    }
    // Y is still held when this returns, so a test has to call LetGo to end the vision. A failed
    // assertion leaves only this helper, not the test.
    void Sniff() {
        nib.Hold(Pad::Y);
        ASSERT_TRUE(Reaches(State::SMELLOSEARCH));
        play.Frames(2);
    }

    const Smell_G& smell = Smell();
};

TEST_F(Scent, LeadsRoundTheBooksToTheBiscuitThatTheNoteTellsOf) {
    // An empty optional never equals a position, so this also checks that there is a goal at all.
    EXPECT_EQ(Smell_G::FindObjective(), Place("MISSION_SEMAPHORE1").Where());
    MenuPlayer menu(play);
    Begin(Place("SNIFF_NOTE") + Vec3f(0, 0, 0.4f), VEC3F_BACK);
    nib.SteerTo("SNIFF_NOTE");
    ASSERT_TRUE(menu.UntilOpen() && menu.GoAhead());

    Begin({-6.2f, 0, -0.2f}, {0, 0, 1});
    Sniff();
    {
        Strip film(play, "sniff", 4);
        // The change has to be gradual: the light is still above 0.95 here, and 1.25 seconds later
        // it has come down to exactly one half.
        EXPECT_GT(Light().first, 0.95f);
        EXPECT_LT(gData.SystemDatas->GetSonarMaterial().Get()->GetOpacity(), 0.1f) << "the blur grows with the vision";
        play.Seconds(1.25f);
    }
    EXPECT_EQ(Light(), std::pair(0.5f, 0.5f));
    play.Look("scent");
    // This turns the front vector into the direction of the view. An x below -0.5 means less than
    // 60 degrees away from the negative x axis.
    EXPECT_LT((nib.Camera().GetWorldRotation() * VEC3F_FRONT).x, -0.5f) << "the camera looks along the trail";

    // Nothing is in the way of the trail, so he can walk it.
    std::vector<Vec3f> way;
    // Takes 13 points, at the ratios 0, 1/12 and so on up to 1. They are copied now because the
    // walk along them begins after the vision has ended.
    for (s32 i = 0; i <= 12; ++i) way.push_back(PathAt(f32(i) / 12));
    EXPECT_LT((way.back() - Place("SMELLO").Where()).GetNorm(), 0.01f);
    nib.LetGo();
    // The vision outlasts the button: it is still on after 0.6 seconds and must be gone within 0.8
    // more, so it fades between 0.6 and 1.4 seconds after the release.
    play.Seconds(0.6f);
    EXPECT_TRUE(IsVisionOn());
    EXPECT_TRUE(play.Until([] { return !IsVisionOn(); }, Play::FramesIn(0.8f)));
    EXPECT_EQ(Light(), std::pair(1.0f, 1.0f));
    for (const Vec3f& point : way) ASSERT_TRUE(nib.WalkTo(point, 0.1f)) << nib;
    play.Look("biscuit");
    EXPECT_TRUE(play.Until([] { return IsHidden("BISCUIT"); }));
    EXPECT_TRUE(IsHidden("SMELLO"));

    ASSERT_TRUE(play.GoTo("STUDY"));
    EXPECT_TRUE(IsHidden("BISCUIT") && IsHidden("SNIFF_NOTE") && IsHidden("SNIFF_LESSON") && IsHidden("SMELLO"));
}

TEST_F(Scent, LeadsStraightToTheBiscuitFromTheOwl) {
    ScriptMgr().GetMission("STUDY", "MISSION_CHECK2")->Now().Won = true;
    play.Frames(2);
    Begin({-5.6f, 0, -3}, {0, 0, -1});
    Sniff();
    // The bounds stand for a straight way; a trail that went round by the note or the books would
    // be longer.
    EXPECT_THAT(smell.GetPath().GetLength(), testing::AllOf(testing::Gt(1.5f), testing::Lt(3.0f)));
}

TEST_F(Scent, EndsWithAPauseAndWithTheLevel) {
    MenuPlayer menu(play);
    Sniff();
    play.Seconds(1.2f);
    play.Look("scent_from_afar");
    // Y has not been let go yet, so it is the pause that ends the vision and not the release of
    // the button.
    nib.Press(Pad::Start);
    ASSERT_TRUE(play.Until(MenuPlayer::IsOpen));
    EXPECT_FALSE(IsVisionOn());
    EXPECT_EQ(Light(), std::pair(1.0f, 1.0f));

    nib.LetGo();
    ASSERT_TRUE(play.GoTo("DRAIN") && play.Until(nib.Stands()));
    EXPECT_FALSE(IsVisionOn());
    EXPECT_EQ(smell.GetPath().GetLength(), 0);
}

TEST(Objectives, AreTheMissionsThatAreLeftWhenTheBiscuitIsEatenAndThenTheDoors) {
    LevelPlay play("STUDY");
    FindNode("BISCUIT_FOUND")->Hide(true);
    // Each mission is checked first and then marked as won, so the next round must find its
    // successor in this list.
    for (const char* mission : {"MISSION_SEMAPHORE1", "MISSION_WIRECONNECT1", "MISSION_HEIST1"}) {
        play.Frames(2);
        EXPECT_EQ(Smell_G::FindObjective(), Place(mission).Where()) << mission;
        ScriptMgr().GetMission("STUDY", mission)->Now().Won = true;
    }
    for (const char* door : {"RIDGE", "ATTIC"}) {
        play.Frames(2);
        // The win at the end of the first round moves the goal from RIDGE to ATTIC. Doors get a
        // margin of 0.3, while the missions above must match exactly.
        EXPECT_LT((*Smell_G::FindObjective() - Place(door).Where()).GetNorm(), 0.3f) << door;
        ScriptMgr().GetMission("RIDGE", "MISSION_CHASE1")->Now().Won = true;
    }
}

/// The agent that stands at this place; null when there is none.
template <class Agent>
static Agent* FindAt(const Vec3f& place) {
    // The first agent in the list that is nearer than 0.4 is taken, even if a later one is closer
    // still.
    for (Agent* agent : Agent::instances)
        if ((PlaceOf(*agent) - place).GetNorm() < 0.4f) return agent;
    return nullptr;
}

TEST(Objectives, LeadFromTheFirstMissionToTheMajorWithoutADetour) {
    LevelPlay play("ATTIC", "CheckUnlock");
    const auto win = [&](MissionDef_G& mission) {
        mission.Story.Won = true;
        // The check has to follow the flag, so that what the win opens is open before the next
        // goal is asked for.
        ScriptMgr().CheckUnlock(false);
        play.Seconds(0.2f); // after a level's start, the text about what this opens waits until the player can act
    };
    // Nib has already been in the garden, but hasn't won anything there.
    ScriptMgr().GetLevelData("GARDEN")->Advancement.LevelOpened = true;
    std::string way;
    // Follows the goals until one is neither a mission to be won nor a door. A mission is won on
    // the spot and the loop asks again in the same level; a door adds its level to the way and is
    // taken. The limit of 40 steps ends a walk in circles.
    for (s32 steps = 0; steps < 40; ++steps) {
        const Vec3f goal = Smell_G::FindObjective().value_or(VEC3F_NULL);
        if (const auto* volume = FindAt<MissionVolumeAgent_G>(goal); volume && volume->IsToBeWon()) {
            win(*volume->GetMissionDef());
            continue;
        }
        const auto* door = FindAt<ChangeLevelVolumeAgent_G>(goal);
        if (!door) break;
        std::string level = ScriptMgr().GetLevelData(door->TargetLevel)->LevelName.Get();
        way += level + " ";
        // The missions of these two levels start by themselves. After the win, Nib is taken to another level.
        if (level == "DREAM") win(*ScriptMgr().GetMission("DREAM", "MISSION_DREAM1")), level = "ATTIC";
        // The comma keeps both the win and the new level under the condition. RIDGE is already
        // part of the way, so GUTTER, where he ends up, is not listed and DRAIN comes next.
        if (level == "RIDGE") win(*ScriptMgr().GetMission("RIDGE", "MISSION_CHASE1")), level = "GUTTER";
        ASSERT_TRUE(play.GoTo(level));
    }
    EXPECT_EQ(way, "SHED GARDEN SHED ATTIC DREAM STUDY RIDGE DRAIN ATTIC ");
    EXPECT_LT((*Smell_G::FindObjective() - Place("REPORT").Where()).GetNorm(), 0.3f);

    ASSERT_TRUE(play.GoTo("GUTTER"));
    EXPECT_LT((Smell_G::FindObjective().value_or(VEC3F_NULL) - Place("ATTIC").Where()).GetNorm(), 0.4f);
}

TEST(Objectives, LeadFromTheAtticToTheLevelsInOrderAndAtLastToTheMajor) {
    LevelPlay play("ATTIC");
    // Without a goal the distance is measured from the origin, so a lost goal shows up as a large
    // miss.
    const auto misses = [&](const char* node) {
        play.Frames(2);
        return (Smell_G::FindObjective().value_or(VEC3F_NULL) - Place(node).Where()).GetNorm();
    };
    // Leaves out the missions of type CHECK and those that are still closed, so the order below
    // must hold while these are not won.
    const auto win = [](std::initializer_list<const char*> levels) {
        for (const char* level : levels)
            for (MissionDef_G* mission : ScriptMgr().GetLevelData(level)->Advancement.GetMissions())
                if (mission->Id.type != MISSION_TYPE::CHECK && mission->IsOpened()) mission->Story.Won = true;
    };
    win({"ATTIC"});
    EXPECT_LT(misses("SHED"), 0.3f);
    win({"SHED", "GARDEN"});
    EXPECT_LT(misses("DREAM"), 0.3f);
    win({"DREAM"});
    EXPECT_LT(misses("STUDY"), 0.3f);
    win({"STUDY", "RIDGE"});
    EXPECT_LT(misses("GUTTER"), 0.3f);
    win({"GUTTER", "DRAIN"});
    EXPECT_LT(misses("REPORT"), 0.3f);
    ScriptMgr().GetMission("ATTIC", "MISSION_GOTO1")->Now().Won = true;
    EXPECT_LT(misses("REPORT"), 0.3f) << "he may report again";
}

TEST(Objectives, LeadToTheFurthestKnownLevelWhenNothingElseIsLeft) {
    LevelPlay play("DRAIN");
    EXPECT_EQ(Smell_G::FindObjective(), Place("MISSION_RAFT1").Where());
    ScriptMgr().GetMission("DRAIN", "MISSION_RAFT1")->Now().Opened = false;
    play.Frames(2);
    EXPECT_FALSE(Smell_G::FindObjective());
    // ATTIC becomes the goal as soon as it is opened, and GUTTER takes over from it once that is
    // open too.
    for (const char* level : {"ATTIC", "GUTTER"}) {
        ScriptMgr().GetLevelData(level)->Advancement.LevelOpened = true;
        EXPECT_EQ(Smell_G::FindObjective(), Place(level).Where());
    }
    // The word NOSMELLO takes this door out of the choice, so the goal falls back to ATTIC
    // although GUTTER is still open.
    Rewrite("GUTTER", "NOSMELLO");
    Recast<ChangeLevelVolumeAgent_G>("GUTTER");
    EXPECT_EQ(Smell_G::FindObjective(), Place("ATTIC").Where());

    Node_Z& scent = *FindNode("SMELLO");
    scent.SetName(Name_Z("NOSMELLO"), false);
    // Once a node with this name is visible, the level has no goal at all, even with the door to
    // ATTIC open.
    scent.UnHide(false);
    EXPECT_FALSE(Smell_G::FindObjective());
}
