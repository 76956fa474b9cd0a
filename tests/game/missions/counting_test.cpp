// The missions that count things and places: the tutorial, collect, colony, collect-trigger, go-to and container.
#include "CheckpointVolAgent_G.h"
#include "Counting_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "Interruptions.h"
#include "MaterialAnim_Z.h"
#include "Missions_G.h"
#include "Player_G.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "SmallLevel.h"
#include "Smell_G.h"
#include "States_G.h"
#include "TextVariables_G.h"
#include "WinSmallMissions.h"
#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

InGamePlayer_G& HeroHud() { return *MissionTemplate_G::HeroHud(); }
/// The text of the counter; empty while it isn't on the screen.
std::string Shown(const PageCollect& counter) { return counter.IsVisible() ? counter.GetText() : ""; }
// Calls the collectable's own handler with the main player, so a test can take things in an order
// of its choice without walking to them. The name has to belong to a collectable, as the result is
// used at once.
void Take(const char* node) { IT_COLLECT_G::GetCollect(FindNode(node))->Collected(MainPlayer(), false); }
// Reports the end volume as entered without moving the hero. A test can so choose the moment, and
// also do it twice or too early. The node has to carry an EndMissionVolumeAgent_G, because the
// cast is dereferenced.
void Reach(const char* end) {
    Missions().EnterEndMissionVolume(*AgentCast<EndMissionVolumeAgent_G>(FindNode(end)->GetAgent().Get()),
                                     *MainPlayer());
}

struct CountingMission : testing::Test, MissionPlay {
    using MissionPlay::MissionPlay;
    // Plays the fixture's mission again under another text. The running mission is removed first,
    // then the text is replaced, and only then is the volume started. "VISIBLECOLLECT -1" becomes
    // "DONTASKFORSAVE;VISIBLECOLLECT -1".
    bool StartWith(const std::string& text) {
        Missions().RemoveMission(Running(), false);
        Rewrite(missionName, "DONTASKFORSAVE;" + text);
        Recast<MissionVolumeAgent_G>(missionName).StartMission(true);
        return UntilStarted();
    }
};

// ---- The tutorial

struct Drill : CountingMission {
    Drill() : CountingMission("ATTIC", "MISSION_TUTORIAL1") {}
    // Collects the numbers of the buttons that can be seen, from 1 to 5. If 1 and 3 are visible
    // and the others hidden, the result is "13"; if none is visible, it is empty.
    static std::string Buttons() {
        std::string shown;
        for (const char number : std::string("12345"))
            if (!IsHidden((std::string("BUTTON") + number).c_str())) shown += number;
        return shown;
    }
    // A mission has to be running. If it sets no objective, the result stays VEC3F_NULL, which no
    // expectation here accepts as a button's place.
    Vec3f Scent() const {
        Vec3f objective = VEC3F_NULL;
        Running()->GetMissionSmelloObjectif(objective);
        return objective;
    }
    // Puts the hero 1.2 before the door and lets him run. This only begins the movement: the
    // caller has to wait for what comes of it, with UntilMenu or UntilWon.
    void RunTo(const char* door) {
        nib.PutAt(Place(door) + Vec3f(0, -0.1f, -1.2f));
        nib.SteerTo(door);
    }
};

TEST_F(Drill, CanBeWonFromWhereTheHeroWakes) {
    play.Look("drill_before");
    ASSERT_TRUE(WinTutorial(play, nib) && GoOn()) << *this;
    // The counter is checked only after this pause, so it may take a moment to leave the screen.
    play.Seconds(0.7f);
    play.Look("drill_won");
    EXPECT_FALSE(Running() || HeroHud().tutorial.IsVisible());
    // The text variable has to be gone after the win, not merely empty.
    EXPECT_EQ(TextVariables().GetTextVariable(Name_Z("apples")), nullptr);
}

// The steps build on each other: which buttons are visible and how many are missing follows from
// all that was taken before.
TEST_F(Drill, ShowsAFewButtonsAtATimeAndSaysHowManyAreMissing) {
    EXPECT_EQ(Buttons(), "");
    ASSERT_TRUE(Start()) << *this;
    play.Seconds(0.3f);
    play.Look("drill_start");
    // Three of the five are shown, counted from the first that hasn't been taken.
    EXPECT_EQ(Buttons(), "123");
    Take("BUTTON2");
    // Button 1 is still the first one missing, so the three remain 1 to 3, less the one taken.
    // Number 4 doesn't come yet.
    EXPECT_EQ(Buttons(), "13");
    // The scent leads to the first missing button, not to the one after the last taken.
    EXPECT_EQ(Scent(), Place("BUTTON1").Where());
    Take("BUTTON1");
    // With 1 and 2 gone the first missing button is 3, so the three are now 3 to 5.
    EXPECT_EQ(Buttons(), "345");
    EXPECT_EQ(Shown(HeroHud().tutorial), "2/5");
    EXPECT_FALSE(HeroHud().collect.IsVisible()) << "the counter of the glows uses the same place on the screen";
    // A reference, so that each check below reads the state of the item after the latest frame.
    const InterfaceItem& copy = *HeroHud().tutorial.GetItem(PageCollect::FlyingCopy);
    play.Frame();
    EXPECT_FALSE(copy.hidden);
    // Gives the button's picture time to land. Otherwise a copy that is still visible below could
    // be the button's and not the glow's.
    play.Seconds(0.2f);
    Take("GLOW1");
    EXPECT_FALSE(HeroHud().collect.IsVisible()) << "also when another glow is taken";
    play.Frame();
    EXPECT_TRUE(copy.hidden) << "only buttons fly to their counter";

    nib.PutAt(Place("UNDER_BUTTON4") + Vec3f(0, 0, -0.3f));
    play.Seconds(0.5f);
    play.Look("drill_hint");
    EXPECT_THAT(Hud()->GetTextInfos().GetText(), HasSubstr("Higher!"));
    // Number 4 is taken before 3, so that gaps in the order are covered too. Three of five are now
    // taken.
    Take("BUTTON4");

    // Each of the three doors has to turn him back with the text while buttons are missing, so
    // none of them may count as the end.
    for (const char* door : {"SHED", "STUDY", "GUTTER"}) {
        RunTo(door);
        ASSERT_TRUE(UntilMenu(MENU_TYPE::TextInfos)) << door << *this;
        play.Look("drill_missing");
        EXPECT_THAT(MenuPlayer::Text(), HasSubstr("missing: ^9632"));
        ASSERT_TRUE(GoOn());
    }
    EXPECT_FALSE(Record().IsWon());
    for (const char* button : {"BUTTON3", "BUTTON5"}) Take(button);
    // Only when nothing is missing does the scent change from the buttons to the end.
    EXPECT_EQ(Scent(), Place("DRILL_END").Where());

    // The same mission without a limit on the buttons shown, and without the demand to take them
    // all.
    ASSERT_TRUE(StartWith("VISIBLECOLLECT -1"));
    EXPECT_EQ(Buttons(), "12345");
    RunTo("STUDY");
    ASSERT_TRUE(UntilWon() && GoOn()) << "without NEEDALLCOLLECT: " << *this;
    // The win also hides the buttons that he never took.
    EXPECT_EQ(Buttons(), "");
}

// Feeds whole minutes to Update, so the limits are tested without playing that long. The calls
// depend on each other, because the waiting time adds up over them.
TEST_F(Drill, RemindsASlowPlayer) {
    ASSERT_TRUE(Start()) << *this;
    // The text is cleared first, so that any text found afterwards comes from this one update.
    const auto remindsAfter = [&](f32 seconds, bool frozen = false) {
        Hud()->ClearTextInfos();
        Running()->Update(seconds, frozen);
        return *Hud()->GetTextInfos().GetText() != 0;
    };
    // Frozen time doesn't count: 400 seconds would be more than enough for a reminder otherwise.
    EXPECT_FALSE(remindsAfter(400, true));
    EXPECT_FALSE(remindsAfter(290));
    // Taking a button begins the wait anew. Without that, the next 290 seconds would make 580 and
    // bring the reminder.
    Take("BUTTON1");
    EXPECT_FALSE(remindsAfter(290));
    // 290 + 11 = 301 seconds since the button: the first reminder is due between these two sums.
    EXPECT_TRUE(remindsAfter(11));
    // After a reminder the next one comes sooner: not yet after 119 seconds, but by 119 + 2 = 121.
    EXPECT_FALSE(remindsAfter(119));
    EXPECT_TRUE(remindsAfter(2));
}

TEST_F(Drill, KeepsItsCountAfterADeathWhenItIsPlayedOnARaft) {
    ASSERT_TRUE(Start());
    // Asked while the mission still has its own text, before MISSIONRAFT is added: the ordinary
    // tutorial doesn't take part in going back to a checkpoint.
    EXPECT_FALSE(Missions().CancelCheckPoint(nib.Agent()));
    ASSERT_TRUE(StartWith("MISSIONRAFT;NEEDALLCOLLECT"));
    Take("BUTTON1");
    // The checkpoint is entered after the button is taken and before the state is forced, since
    // CP1 is where he is expected to wake.
    Missions().PlayerEnterCheckPoint(nib.Agent(), *AgentCast<CheckpointVolAgent_G>(FindNode("CP1")->GetAgent().Get()));
    nib.Mover().ForceCurrentState(State::CHECKPOINT);
    ASSERT_TRUE(play.Until(nib.IsNear("CP1")) && GoOn() && nib.Rest()) << *this;
    EXPECT_EQ(Shown(HeroHud().tutorial), "1/5");
    // The taken button stays away after waking, so the three shown begin at 2.
    EXPECT_EQ(Buttons(), "234");
}

// ---- Collecting

struct Peas : CountingMission {
    Peas() : CountingMission("SHED", "MISSION_COLLECT1") {}
};

TEST_F(Peas, ShowTheirOwnMenuOnceWhenTheLastIsTaken) {
    nib.PutAt(Place("PEA_RING") + Vec3f(0, 0, -0.6f));
    play.Look("peas_before");
    ASSERT_TRUE(WinCollect(play, nib) && UntilMenu(MENU_TYPE::CollectEnd)) << *this;
    play.Look("peas_won");
    // The mission is still active after its menu has closed, unlike the tutorial, which stops
    // running with its win.
    ASSERT_TRUE(GoOn() && IsActive()) << *this;
    menu.Press(Pad::Z);
    ASSERT_TRUE(UntilMenu(MENU_TYPE::Infos)) << *this;
    EXPECT_THAT(menu.Text(), Not(HasSubstr("Gather"))) << "this is done";
    ASSERT_TRUE(menu.Choose("Back") && GoOn()) << *this;
    // Something else is collected after the win. It must neither bring the menu back nor change
    // the count.
    Take("LOFT_GLOW");
    play.Seconds(0.4f);
    EXPECT_TRUE(IsHandedBack());
    EXPECT_EQ(Shown(HeroHud().collect), "3/3");
}

// Takes one pea before the mission starts and a glow while it is starting. Only the pea may count,
// which gives 1/3.
TEST_F(Peas, CountThoseTakenBeforeAndShowTheCounterWhenItIsNeeded) {
    Take("PEA3");
    Volume().StartMission(false);
    Take("LOFT_GLOW");
    ASSERT_FALSE(Record().IsWon()) << "the mission hasn't counted the peas yet";
    ASSERT_TRUE(UntilStarted() && play.Frames(5)) << *this;
    EXPECT_EQ(Shown(HeroHud().collect), "1/3");
    // The picture that flies is the first material of the mission's volume, so it matches what is
    // being collected.
    EXPECT_EQ(HeroHud().collect.GetItem(PageCollect::FlyingCopy)->GetBitmap().Get(),
              Volume().GetMaterial(0).Get()->GetMaterial().Get());

    // Moves the page's clock on by 7.6 seconds in a single update, and then allows 0.4 seconds of
    // frames for it to leave. Returns whether the counter is gone.
    const auto idles = [&] {
        HeroHud().collect.UpdatePage(7.6f);
        return play.Until([] { return !HeroHud().collect.IsVisible(); }, Play::FramesIn(0.4f));
    };
    ASSERT_TRUE(idles());
    Take("BENCH_GLOW");
    EXPECT_EQ(Shown(HeroHud().collect), "") << "a glow isn't one of the peas";
    // The player can ask for the counter with a button, and it has to answer within three frames.
    nib.Press(Pad::Up);
    EXPECT_TRUE(play.Until([] { return HeroHud().collect.IsVisible(); }, 3));

    // The counter has to be away again, so that it is the next pea that brings it back.
    ASSERT_TRUE(play.Frames(10) && idles());
    nib.PutAt(Place("PEA_RING") + Vec3f(0, 0, -0.5f));
    play.Frames(5);
    Take("PEA1");
    const InterfaceItem& copy = *HeroHud().collect.GetItem(PageCollect::FlyingCopy);
    play.Frame();
    EXPECT_FALSE(copy.hidden);
    EXPECT_GT(copy.place.x, 1) << "the picture flies from the middle of the screen to the counter";
    play.Look("peas_flying");
    play.Seconds(0.2f);
    EXPECT_TRUE(copy.hidden);
    // PEA3 from before the start and PEA1 make two; the two glows in between aren't counted.
    EXPECT_EQ(Shown(HeroHud().collect), "2/3");
}

TEST_F(Peas, TellWhichLevelTheirWinHasOpened) {
    // The level's need has to be declared before the mission is won, because the win is what opens
    // the level and brings text 107.
    ASSERT_TRUE(play.Run("UnlockNeed LEVEL DREAM MISSION SHED MISSION_COLLECT1"));
    ASSERT_TRUE(play.Run("UnlockTT 107 LEVEL DREAM") && Start()) << *this;
    for (const char* pea : {"PEA1", "PEA2", "PEA3"}) Take(pea);
    ASSERT_TRUE(UntilMenu(MENU_TYPE::CollectEnd) && menu.Choose("Continue") && UntilMenu(MENU_TYPE::TextInfos))
        << *this;
    EXPECT_EQ(MenuPlayer::Text(), "The dream");
    ASSERT_TRUE(GoOn()) << *this;
    EXPECT_FALSE(play.Until(MenuPlayer::IsOpen, Play::FramesIn(0.8f))) << "the text is shown only once";
}

TEST_F(Peas, DontStartAgainOnceTheyAreWon) {
    // The win is written straight into the record. The trip to the attic and back then loads the
    // shed with the mission already won.
    Record().Now().Won = true;
    ASSERT_TRUE(play.GoTo("ATTIC") && play.GoTo("SHED"));
    nib.PutAt(Place("PEA_RING") + Vec3f(0, 0, -0.5f));
    nib.SteerTo("PEA_RING");
    ASSERT_TRUE(play.Until(nib.IsNear("PEA_RING")) && play.Seconds(0.4f)) << *this;
    EXPECT_FALSE(IsActive() || MenuPlayer::IsOpen());
    // The peas of a won mission lie below height 0, out of his reach.
    EXPECT_LT(Place("PEA1").Where().y, 0);
}

TEST(Glows, LightTheCandleOfTheirLevelWhenAllAreCollected) {
    for (const auto& [level, mission] : {std::pair{"ATTIC", "MISSION_COLLECT2"},
                                         {"SHED", "MISSION_COLONY2"},
                                         {"GARDEN", "MISSION_COLLECT2"},
                                         {"STUDY", "MISSION_COLLECT2"}}) {
        // Each row gets a fresh play of its level, so the glows of one can't count for the next.
        MissionPlay glows(level, mission);
        // These missions need no walk into a volume: they become active by themselves once the
        // level runs.
        ASSERT_TRUE(glows.play.Until([&] { return glows.IsActive() && glows.IsHandedBack(); })) << glows;
        // The wick's place is kept now, as the flame has to arrive at exactly this point after the
        // win.
        const Vec3f wick = Place("GLOW_WICK").Where();
        glows.nib.PutAt({wick.x, 0, wick.z - 1});
        EXPECT_LT(Place("GLOW_FLAME").Where().y, 0);
        // Takes whatever collectables hang below the mission's node, so the number of glows may
        // differ between the levels.
        for (Node_Z* glow : CollectablesBelow(glows.Volume().GetNode().Get()))
            IT_COLLECT_G::GetCollect(glow)->Collected(MainPlayer(), false);
        ASSERT_TRUE(glows.UntilWon() && glows.GoOn()) << glows;
        EXPECT_EQ(Place("GLOW_FLAME").Where(), wick);
        // Only the study has notes that ask for the glows.
        if (FindNode("SENTRY_NOTE")) {
            EXPECT_TRUE(IsHidden("DUSTERS_NOTE") && IsHidden("SENTRY_NOTE"));
        }
        glows.play.Look(std::string("candle_") + level);
    }
}

TEST(Ladybirds, HaveTheirOwnCounter) {
    MissionPlay search("ATTIC", "MISSION_COLONY1");
    ASSERT_TRUE(search.Start(Vec3f(-1, 0, 0)) && search.play.Frames(8)) << search;
    search.play.Look("ladybirds_start");
    {
        // When the first of two missions of the same type has been won, the counter shows the other.
        MissionTemplate_G& glows = *Missions().GetActiveMission(MISSION_TYPE::COLLECT);
        // The mission of the glows is borrowed as a second colony that is already won. Both values
        // are put back below, because the same missions are played on afterwards.
        glows.Type = MISSION_TYPE::COLONY;
        glows.Won = true;
        EXPECT_TRUE(HeroHud().colony.NeedToBeDrawn());
        glows.Type = MISSION_TYPE::COLLECT;
        glows.Won = false;
    }
    // The container's counter is expected at 0.45 instead, so the two don't cover each other.
    EXPECT_NEAR(HeroHud().colony.GetMinAndMax(true, false).yMin, 0.25f, 1e-3f);
    ASSERT_TRUE(WinColony(search.play, search.nib) && search.GoOn()) << search;
    EXPECT_EQ(Shown(HeroHud().colony), "3/3");
}

TEST(Ladybirds, AreFoundByTheirScentOneByOneWhileTheMissionRuns) {
    MissionPlay search("ATTIC", "MISSION_COLONY1");
    // Before the search starts, the scent leads to the tutorial; it has to return there once the
    // ladybirds are found.
    EXPECT_EQ(Smell_G::FindObjective(), Place("MISSION_TUTORIAL1").Where());
    ASSERT_TRUE(search.Start(Vec3f(-1, 0, 0))) << search;
    // Waits two frames for the scent to follow, then compares only x and z, so a ladybird's height
    // doesn't matter. Without an objective the origin is compared, which fails for a node that
    // isn't near it.
    const auto isNear = [&](const char* node) {
        search.play.Frames(2);
        const Vec3f way = Smell_G::FindObjective().value_or(VEC3F_NULL) - Place(node).Where();
        return Vec3f(way.x, 0, way.z).GetNorm() < 0.1f;
    };
    for (const char* ladybird : {"LADYBIRD2", "LADYBIRD3", "LADYBIRD1"}) {
        EXPECT_TRUE(isNear(ladybird)) << ladybird;
        Take(ladybird);
    }
    ASSERT_TRUE(search.UntilWon() && search.GoOn()) << search;
    EXPECT_TRUE(isNear("MISSION_TUTORIAL1"));
}

TEST(Dew, AppearsAtTheStartAndIsWonWhenAllDropsAreTaken) {
    MissionPlay dew("GARDEN", "MISSION_COLLECTTRIGGER1");
    EXPECT_TRUE(IsHidden("DEW1"));
    ASSERT_TRUE(dew.Start(-VEC3F_FRONT)) << dew;
    dew.play.Look("dew_start");
    EXPECT_FALSE(IsHidden("DEW1"));
    // A drop that something else has hidden counts as taken. With DEW1 and DEW3 that makes three,
    // hence 3/4 below.
    FindNode("DEW2")->Hide(true);
    Take("DEW1");
    Take("DEW3");
    EXPECT_FALSE(dew.Record().IsWon());
    EXPECT_EQ(Shown(HeroHud().tutorial), "3/4");
    ASSERT_TRUE(WinCollectTrigger(dew.play, dew.nib) && dew.GoOn()) << dew;
    dew.nib.Face("DEW_BED");
    dew.play.Seconds(1.5f);
    dew.play.Look("dew_won");
}

TEST(CountersOfMissions, AreShownToANewCharacterAndStartAgainAfterAReset) {
    struct Case {
        const char *level, *mission, *thing, *taken, *none;
        Vec3f way;
    };
    // Each row has its own direction for walking into the volume, and the counter's text after one
    // thing is taken and after a reset.
    for (const Case& row : {Case{"ATTIC", "MISSION_TUTORIAL1", "BUTTON1", "1/5", "0/5", VEC3F_FRONT},
                            Case{"GARDEN", "MISSION_COLLECTTRIGGER1", "DEW1", "1/4", "0/4", -VEC3F_FRONT}}) {
        MissionPlay mission(row.level, row.mission);
        ASSERT_TRUE(mission.Start(row.way)) << mission;
        Take(row.thing);
        // The count has to survive the change of character. HeroHud() is asked again for each
        // check instead of being kept.
        ASSERT_TRUE(mission.play.Run("ChangeCurrentPerso WICK") && mission.play.Seconds(2)) << mission;
        EXPECT_EQ(Shown(HeroHud().tutorial), row.taken) << mission;
        EXPECT_EQ(HeroHud().tutorial.GetItem(PageCollect::Icon)->GetBitmap().Get(),
                  mission.Volume().GetMaterial(0).Get()->GetMaterial().Get());
        ASSERT_TRUE(mission.ResetGame() && mission.play.Seconds(1)) << mission;
        EXPECT_EQ(Shown(HeroHud().tutorial), row.none) << mission;
        // The reset gives the thing back too; a counter at zero with the thing still gone couldn't
        // be filled again.
        EXPECT_FALSE(IsHidden(row.thing)) << mission;
    }
}

TEST(CountersOfMissions, ShowThePictureOfTheMissionThatTheyCount) {
    // Two missions share one counter. Only the first has a material, CARD, so the second has no
    // picture to give.
    MissionInASmallLevel mission("MISSION_COLLECT1", R"( material CARD
      text DONTASKFORSAVE
      thing PEA1 is PEA at 1 0.1 0
    volume MISSION_COLLECT2 at 3 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text DONTASKFORSAVE
      thing PEA2 is PEA at 4 0.1 0)",
                                 R"(
AddMISSION SHED MISSION_COLLECT1
AddMISSION SHED MISSION_COLLECT2
UnlockNeed MISSION SHED MISSION_COLLECT1 ALWAYS
UnlockNeed MISSION SHED MISSION_COLLECT2 ALWAYS
)");
    const auto icon = [] { return HeroHud().collect.GetItem(PageCollect::Icon)->GetBitmap().Get(); };
    // Read before any mission starts, this is the counter's own picture, to which it is expected
    // to return.
    const Material_Z* own = icon();
    ASSERT_TRUE(mission.Start()) << mission;
    EXPECT_NE(icon(), own);
    ASSERT_TRUE(GoTo(mission, "MISSION_COLLECT2")) << mission;
    EXPECT_TRUE(IsMissionActive(*ScriptMgr().GetMission("SHED", "MISSION_COLLECT2")));
    // The second mission has no material, so the counter falls back to its own picture instead of
    // keeping CARD.
    EXPECT_EQ(icon(), own);
    // This pea belongs to the first mission, which is still active, so its picture has to return.
    Take("PEA1");
    EXPECT_NE(icon(), own);
}

// ---- Going to places

TEST(Rounds, ShowTheTextOfEachPlaceOnce) {
    MissionPlay rounds("GUTTER", "MISSION_GOTO2");
    ASSERT_TRUE(rounds.Start(-VEC3F_FRONT)) << rounds;
    rounds.play.Look("rounds_start");
    EXPECT_EQ(Smell_G::FindObjective(), Place("AT_NEAR_MILL").Where());
    rounds.nib.SteerTo("AT_NEAR_MILL");
    ASSERT_TRUE(rounds.UntilMenu(MENU_TYPE::TextInfos)) << rounds;
    rounds.play.Look("rounds_found");
    EXPECT_THAT(MenuPlayer::Text(), HasSubstr("Found it!"));
    ASSERT_TRUE(rounds.GoOn());
    // The same place is reached a second time. It must show no menu, and the scent must already
    // lead to the far mill.
    Reach("AT_NEAR_MILL");
    rounds.play.Frames(5);
    EXPECT_EQ(Smell_G::FindObjective(), Place("AT_FAR_MILL").Where());
    EXPECT_TRUE(rounds.IsHandedBack() && !rounds.Record().IsWon()) << rounds;
    ASSERT_TRUE(WinGoto(rounds.play, rounds.nib) && rounds.GoOn()) << rounds;
    EXPECT_FALSE(rounds.Running());
}

// ---- The container

struct Container : CountingMission {
    Container() : CountingMission("GARDEN", "MISSION_CONTAINER1") {}
    static MissionDef_G& Sowing() { return *ScriptMgr().GetMission("GARDEN", "MISSION_SWITCH5"); }
    static MissionDef_G& Watering() { return *ScriptMgr().GetMission("GARDEN", "MISSION_SWITCH6"); }
    /// A letter for each of the two missions: won, running, open or closed.
    static std::string States() {
        // The order of the questions matters: a mission that is won gives W even if it is also
        // open, and a running one gives R.
        const auto letter = [](const MissionDef_G& mission) {
            return mission.IsWon() ? 'W' : mission.IsRunning() ? 'R' : mission.IsOpened() ? 'o' : '-';
        };
        // Sowing comes first: "WR" means that it is won and that Watering runs.
        return {letter(Sowing()), letter(Watering())};
    }
};

TEST_F(Container, StartsItsMissionsOneAfterTheOtherAndCountsThem) {
    ASSERT_TRUE(Start(-VEC3F_FRONT) && play.Seconds(0.3f)) << *this;
    play.Look("container_start");
    EXPECT_EQ(States(), "R-");
    // Stops 0.4 beside the ring and jumps the rest, as the mission is won from there.
    ASSERT_TRUE(nib.WalkTo(Place("SOWING_RING") + Vec3f(0, 0, 0.4f)));
    nib.JumpTo("SOWING_RING");
    ASSERT_TRUE(play.Until([] { return Sowing().IsWon(); }) && GoOn() && play.Seconds(1)) << *this;
    play.Look("container_half");
    EXPECT_EQ(States(), "WR");
    EXPECT_EQ(Shown(HeroHud().container), "1/2");
    EXPECT_NEAR(HeroHud().container.GetMinAndMax(true, false).yMin, 0.45f, 1e-3f);

    ASSERT_TRUE(nib.WalkTo("AT_BORDER_TAP"));
    nib.Press(Pad::X);
    ASSERT_TRUE(UntilWon()) << *this;
    EXPECT_FALSE(Watering().IsRunning());
    EXPECT_STREQ(Hud()->GetAnnouncement(), "") << "the menu praises him";
    ASSERT_TRUE(GoOn() && play.Seconds(1.2f));
    play.Look("container_won");
    // The end of the container closes its missions as well, so Sowing can't be started by itself
    // afterwards.
    EXPECT_FALSE(Running() || Sowing().IsOpened() || HeroHud().container.IsVisible());
}

TEST_F(Container, OpensItsMissionsAsItsTextSays) {
    // For each text: the states right after the start, and those after the mission for
    // auto-completion was asked for.
    const struct {
        const char *text, *atStart, *forAutoPlay;
    } cases[] = {{"", "oo", "oo"},
                 {"SUCCESSIVEOPEN", "o-", "o-"},
                 {"DONTOPENSUB;AUTOSTARTSUBMISSIONS", "--", "o-"},
                 {"AUTOSTARTSUBMISSIONS", "RR", "RR"}};
    for (const auto& [text, atStart, forAutoPlay] : cases) {
        // Marks the first mission as won before each start. The expected letters contain no W, so
        // the start has to clear it.
        Sowing().Story.Won = true;
        ASSERT_TRUE(StartWith(text)) << *this;
        EXPECT_EQ(States(), atStart) << text;
        // This question can change something: with DONTOPENSUB it opens Sowing, and the states go
        // from "--" to "o-".
        EXPECT_EQ(Running()->MissionForAutoCompletion(), &Sowing()) << text;
        EXPECT_EQ(States(), forAutoPlay) << text;
    }

    Sowing().Story.Won = true;
    // Unlike a new start, a restart keeps the win of Sowing, as the check below shows.
    Running()->RestartMission();
    ASSERT_TRUE(play.Frames(3) && Settle());
    // Leaving for one of its own missions isn't leaving the container. Leaving for itself is, but
    // keeps what is won; leaving for no mission at all clears it.
    EXPECT_FALSE(Running()->LeaveLevel(&Watering()));
    EXPECT_TRUE(Running()->LeaveLevel(&Record()));
    EXPECT_TRUE(Sowing().IsWon());
    EXPECT_TRUE(Running()->LeaveLevel(nullptr));
    EXPECT_FALSE(Sowing().IsWon());
}

TEST_F(Container, IsWonOnlyAtItsEndVolumeWhenItHasOne) {
    // Hangs the volume below the container's node, which makes it the container's end. It is taken
    // from its old parent first, and the mission is then started anew to find it there.
    Node_Z& end = *FindNode("IN_THE_BED");
    end.Remove(true, true);
    FindNode(missionName)->AddSon(Node_ZHdl(end.GetHandle()), true);
    ASSERT_TRUE(StartWith(""));
    EXPECT_FALSE(IsHidden("IN_THE_BED"));
    Sowing().Story.Won = true;
    // Too early: only one of the two missions is won, so this visit must have no effect, not even
    // later.
    Reach("IN_THE_BED");
    Watering().Story.Won = true;
    play.Frames(3);
    EXPECT_FALSE(Record().IsWon());
    // With nothing left to win inside, the container itself is what remains to be completed.
    EXPECT_EQ(Running()->MissionForAutoCompletion(), &Record());
    Reach("IN_THE_BED");
    EXPECT_TRUE(Record().IsWon() && GoOn()) << *this;
}

// ---- Bad levels, and interruptions

TEST_F(Container, BadVolumesStartNothingAndDontFreezeTheHero) {
    // The new name was never declared as a mission, so the container's volume finds one below it
    // that it can't use.
    FindNode("MISSION_SWITCH6")->SetName(Name_Z("MISSION_SWITCH19"), false);
    Recast<MissionVolumeAgent_G>("MISSION_SWITCH19").InitVolume();
    // Throws away the complaints so far, so that each round below sees only its own.
    play.TakeComplaints();
    Node_Z& node = *FindNode(missionName);
    for (const auto& [name, lack] : {std::pair{"MISSION_TUTORIAL9", "an end volume"},
                                     {"MISSION_DREAM9", "an end volume"},
                                     {"MISSION_CONTAINER9", "a declared mission"}}) {
        ASSERT_TRUE(play.Run(std::string("AddMISSION GARDEN ") + name));
        node.SetName(Name_Z(name), false);
        // With this text a start that is broken off halfway could leave the hero frozen;
        // IsHandedBack checks for that.
        Rewrite(name, "FREEZEPLAYERWHENSTART");
        Recast<MissionVolumeAgent_G>(name).StartMission(true);
        const std::string said = play.TakeComplaints();
        EXPECT_THAT(said, HasSubstr(std::string(name) + " lacks " + lack));
        // One line for each bad volume: the same complaint mustn't be repeated.
        EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
        EXPECT_TRUE(IsHandedBack() && OnlyGlowsAreCounted()) << name;
    }
}

/// Walks into the mission's volume, and then wins the mission. A death or a reset may have put the hero elsewhere.
template <bool (*Win)(LevelPlay&, Hero&)>
bool FromItsVolume(MissionPlay& played) {
    // The steps run in this order and stop at the first that fails, so Win is never tried on a
    // mission that hasn't started.
    return played.WalkIn() && played.UntilStarted() && Win(played.play, played.nib);
}
INSTANTIATE_TEST_SUITE_P(
    Counting, Interruptions,
    testing::Values(
        MissionCase{.level = "ATTIC", .mission = "MISSION_TUTORIAL1", .win = FromItsVolume<WinTutorial>},
        MissionCase{.level = "ATTIC", .mission = "MISSION_COLONY1", .win = FromItsVolume<WinColony>},
        MissionCase{.level = "SHED", .mission = "MISSION_COLLECT1"},
        MissionCase{.level = "GUTTER", .mission = "MISSION_GOTO2", .win = FromItsVolume<WinGoto>},
        MissionCase{.level = "GARDEN", .mission = "MISSION_COLLECTTRIGGER1", .win = FromItsVolume<WinCollectTrigger>},
        MissionCase{.level = "GARDEN", .mission = "MISSION_CONTAINER1", .win = FromItsVolume<WinContainer>}));

} // namespace
