// The movies, cutscenes, menus and level changes that a volume's text adds before and after its mission, and their
// order.
#include "ActiveMissions_G.h"
#include "BonePlace.h"
#include "Bones_G.h"
#include "ChampionshipToBePlayed.h"
#include "CollisionVol_Z.h"
#include "DVXGameMgr_G.h"
#include "LevelData_G.h"
#include "Movie_Z.h"
#include "RtcScriptAgent_G.h"
#include "SwitchMission.h"

namespace {

/// Writes down what the player gets to see, and skips it.
struct Staging : SwitchMission, Play::Watcher {
    // The play calls its watchers after frames through bare pointers, so the destructor has to
    // take this one out again before the object is gone.
    Staging() { play.watchers.push_back(this); }
    ~Staging() override { std::erase(play.watchers, this); }

    void AfterFrame() override {
        const std::string now = WhatIsShown();
        // The exchange stores the new state and hands back the old one, so a movie that runs for
        // many frames is written once. An empty state is stored but not written, which is why two
        // cutscenes with a bare frame between them give "cutscene cutscene".
        if (std::exchange(shown, now) != now && !now.empty()) seen += " " + now;
        const LevelData_G* current = CurrentLevel();
        // The order of the conditions matters: the level is only exchanged once the hero exists in
        // it, so a change seen while he is absent is still written down later.
        if (current && nib.Exists() && std::exchange(level, current) != current)
            seen += std::string(" in ") + current->LevelName.Get();

        // Skipping comes after the writing above, so even something that is cut short at once
        // leaves its entry.
        if (gData.MovieMgr->IsPlaying()) gData.MovieMgr->Skip(0);
        if (RtcScriptAgent_G* cutscene = RtcScriptAgent_G::GetPlaying(); cutscene && cutscene->GetCurTime() > 0.1f)
            cutscene->SkipRtc();
    }
    static std::string WhatIsShown() {
        // A movie wins over a cutscene, and a cutscene over a menu, if several are there in the
        // same frame. Only these three movies are recognised, so a case with another one needs its
        // name added here.
        for (const char* movie : {"HELLO", "NIB", "CAUTION_UK"})
            if (gData.MovieMgr->GetMovie(movie).IsValid()) return movie;
        if (RtcScriptAgent_G::GetPlaying()) return "cutscene";
        if (!MenuPlayer::IsOpen()) return "";
        switch (MenuManager_G::OfFirstGame()->GetKind()) {
        case MENU_TYPE::MissionSuccess: return "success";
        case MENU_TYPE::GameWon: return "game-won";
        case MENU_TYPE::Tutorial: return "tutorial";
        case MENU_TYPE::ChampionshipStart: return "round";
        case MENU_TYPE::ChampionshipNextPlayer: return "next-player";
        default: return "menu";
        }
    }

    /// Plays the mission with that text, until the hero is free after the win. Answers what the player saw.
    std::string Programme(const std::string& text) {
        // Several texts are played in a row with the same record, so each run has to begin as open
        // and never won.
        Record().Now().Won = false;
        Record().Now().Opened = true;
        Record().NbTimesWon = 0;
        // Must come before the restaging, as the watcher may add entries from the next frame on.
        seen.clear();
        Restage(text);
        EXPECT_TRUE(Enters() && UntilStarted() && GoOn()) << text << '\n' << seen << '\n' << *this;
        // The bar parts what came before the win from what came after it.
        seen += " |";
        EXPECT_TRUE(play.Run("WinCurrentMission") && play.Frames(3) && GoOn() && play.Frames(5) && GoOn())
            << text << '\n'
            << seen << '\n'
            << *this;
        EXPECT_TRUE(!Running() && nib.Rest()) << text << '\n' << *this;
        // Every entry begins with a space, and the bar is always among them, so there is a first
        // character to drop.
        return seen.substr(1);
    }

    std::string seen, shown;
    // Starts as the level the test begins in, so that only a later change is written as "in
    // GARDEN".
    const LevelData_G* level = CurrentLevel();
};

TEST_F(Staging, MoviesAndCutscenesComeInTheirOrderAndThenThePlayGoesOn) {
    // Each text stands beside what the player must see. In the second row nothing comes before the
    // win, so the bar is first, then the movie, the cutscene and the success menu. The only row
    // that changes the level is the last.
    const std::pair<const char*, const char*> cases[] = {
        {"MPEGSTART HELLO;PRERTCSTART THIRST;RTCSTART THIRST", "HELLO cutscene cutscene | success"},
        {"MPEGBEFORECLOSE NIB;RTCBEFORECLOSE THIRST", "| NIB cutscene success"},
        {"RTCBEFORECLOSE THIRST;RTCAFTERCLOSE THIRST;DONTASKFORSAVE", "| cutscene cutscene"},
        {"MPEGAFTERCLOSE NIB;GAMEWON", "| game-won NIB"},
        {"MPEGAFTERCLOSE NIB;RTCAFTERCLOSE THIRST;MPEGAFTERRTCAFTERCLOSE HELLO", "| success NIB cutscene HELLO"},
        {"MPEGAFTERCLOSE NIB;RTCAFTERCLOSE THIRST;MPEGAFTERRTCAFTERCLOSE HELLO;DUMMYEND Plot2",
         "| success NIB cutscene HELLO"},
        {"MPEGBETWEENLEVELS NIB;MPEGNEXTLEVEL HELLO;DESTINATIONLEVEL GARDEN NIB SHED;GAMEWON;ASKFORSAVEAFTER",
         "| NIB in GARDEN HELLO game-won"},
    };
    for (const auto& [text, programme] : cases) EXPECT_EQ(Programme(text), programme) << text;
}

TEST_F(Staging, AChampionshipHasItsOwnMenusAndAReplayedTutorialLeadsToTheMainMenu) {
    auto* championship = new ChampionshipToBePlayed;
    Profile().SetIsToBePlayed(championship);
    Missions().SetMissionLaunchedFrom(LAUNCHER::Championship);
    // The text names a movie and a cutscene, but a championship shows neither: only the tutorial
    // menu comes before the win, and the next player's menu after it.
    EXPECT_EQ(Programme("MPEGSTART HELLO;ADDTUTORIAL 623 HOPSCOTCH;RTCBEFORECLOSE THIRST"), "tutorial | next-player");
    // Read while the championship is still the one to be played, before it is replaced by null
    // below.
    EXPECT_GT(championship->GetRoundTime(0), 0);
    Profile().SetIsToBePlayed(nullptr);
    EXPECT_EQ(Programme(""), "round | next-player");

    Missions().SetMissionLaunchedFrom(LAUNCHER::Tutorial);
    Record().Now() = {.Opened = true};
    seen.clear();
    // Programme does not fit here, since it walks in and expects the hero at rest in the end. This
    // mission starts without him entering and ends in the main menu.
    Restage("AUTOSTARTFORREPLAY;MPEGSTART HELLO;BACKTOMENUREPLAY;DONTASKFORSAVE");
    ASSERT_TRUE(UntilStarted() && GoOn() && play.Run("WinCurrentMission")) << *this;
    EXPECT_EQ(seen, " HELLO");
    EXPECT_TRUE(menu.UntilOpen() && CurrentLevel()->MenuLevel && !Running());
}

TEST_F(Staging, NodesBelowTheVolumeShowWhetherTheMissionIsOpenAndWon) {
    // Gives the animation half a second to take effect before the bell's scale is measured.
    const auto bellStands = [&] { return play.Seconds(0.5f) && FindNode("THIRSTY_BELL")->GetWorldScale() > 0.7f; };
    const auto set = [&](bool opened, bool won) {
        Record().Story.Opened = opened;
        Record().Story.Won = won;
        MissionVolumeAgent_G::CheckAnims();
    };
    // The reference is kept because the node is renamed below and could no longer be found as WIN.
    Node_Z& son = *FindNode(missionName)->GetByName(Name_Z("WIN"), false).Get();
    for (const std::string name : {"OPEN", "OPENNOTWON"}) {
        son.SetName(Name_Z(name.c_str()), false);
        Restage("");
        set(false, false);
        EXPECT_FALSE(bellStands()) << name;
        set(true, false);
        EXPECT_TRUE(bellStands()) << name;
        set(true, true);
        // Once the mission is won, the bell stays up under OPEN and goes down under OPENNOTWON.
        EXPECT_EQ(bellStands(), name == "OPEN");
    }

    son.SetName(Name_Z("ABANDON"), false);
    CollisionVol_Z::Of(&son)->StartNodeAnims();
    ASSERT_TRUE(bellStands());
    Programme("DONTASKFORSAVE");
    EXPECT_FALSE(bellStands());

    // An animation can start the mission although it is closed and already won. The line STARTMISSION in the mission's
    // text then starts the hopscotch, too.
    Restage("STARTMISSION MISSION_MINIGAME1");
    set(false, true);
    MissionVolumeAgent_G::StartFromAnimation(Name_Z(missionName));
    // The record was set to closed and won just before, so the start itself must have turned both
    // around.
    EXPECT_TRUE(UntilStarted() && Record().IsOpened() && !Record().IsWon()) << *this;
    EXPECT_TRUE(GoOn() && IsMissionActive(Hopscotch())) << *this;
}

// The texts at the start of a mission stop the game. By then, he must have come to rest.
TEST(TextsAtTheStart, ShowTheHeroWithBothFeetOnTheGround) {
    const std::tuple<const char*, const char*, Vec3f> cases[] = {{"STUDY", "MISSION_SEMAPHORE1", -VEC3F_FRONT},
                                                                 {"STUDY", "MISSION_SHOOTTARGET1", -VEC3F_FRONT},
                                                                 {"STUDY", "MISSION_WIRECONNECT1", -VEC3F_FRONT},
                                                                 {"DRAIN", "MISSION_RAFT1", VEC3F_FRONT}};
    for (const auto& [level, mission, way] : cases) {
        MissionPlay played(level, mission);
        played.Record().Now().Opened = true;
        played.Volume().GetNode().Get()->UnHide(true);
        // Stops at the opening of the menu, so the feet are measured in the pose the player sees
        // behind the text.
        ASSERT_TRUE(played.WalkIn(way) && played.play.Until(MenuPlayer::IsOpen)) << played;
        const auto heightOf = [&](s32 foot) { return GetBonePlace(*played.nib.Agent().GetNode().Get(), foot)->y; };
        // Comparing the feet with each other needs no ground height: in the middle of a step one
        // would be higher.
        EXPECT_NEAR(heightOf(Bone::LeftFoot), heightOf(Bone::RightFoot), 0.002f) << mission;
    }
}

} // namespace
