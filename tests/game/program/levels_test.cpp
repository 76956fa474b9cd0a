/*
 * Plays whole levels from a sample disc and checks what commands do to a running game: loading and
 * leaving levels, the hero, fades, movies, automatic play, cutscenes and music. A test sends a
 * line to the console and then runs frames until a condition holds or a frame limit is reached,
 * because much of the work is done by queued lines and loads that take several frames. Two
 * fixtures start in the SHED and in the ATTIC, each with a hero who can be steered. The conditions
 * read global game state, so they are asked anew after each frame, and agents are fetched again
 * after a load, not kept.
 */
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "DebugSwitches_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "Hero.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MenuPlayer.h"
#include "Movie_Z.h"
#include "Parameters_Z.h"
#include "Player_G.h"
#include "RtcScriptAgent_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "SystemDatas_Z.h"
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// The picture counts as shown as long as its material exists, so this also tells whether it was
// freed.
bool HasLoadingPicture() { return gData.SystemDatas->GetMaterialByName(Name_Z("LOADING_BITMAP")).IsValid(); }
bool IsFilming() { return RtcScriptAgent_G::IsPlayingRtc; }
// Looks at the first cutscene slot only, whichever cutscene is in it. The tests that use it load
// INTRO there first.
bool IsIntroLoaded() { return gData.GameMgr->GetGame(0)->GetRtc(0).IsValid(); }

// Matches part of a track's name and minds the case, so tunes are given in capitals here even
// where a command names them in lower case.
bool IsTunePlaying(const char* tune) {
    String_Z<256> name;
    for (s32 track = 0; track < SoundManager_Z::NbTracks; ++track)
        if (gData.SoundMgr->GetTrackName(track, name) && std::strstr(name, tune)) return true;
    return false;
}

struct InTheShed : testing::Test {
    // An empty queue isn't enough: the last line may have been taken from it and have left the
    // console waiting for a load.
    bool UntilLinesHaveRun() {
        return play.Until(
            [] { return gData.Cons->NbPushedCommand() == 0 && !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); });
    }
    // The hero is built from this object, so it has to be declared first.
    LevelPlay play{"SHED"};
    Hero nib{play};
};

struct InTheAttic : testing::Test {
    /// Lets the player keep control during this cutscene. ADVICE still holds him.
    void LetHimPlayDuring(const std::string& cutscene) {
        // The level already has its own definitions of its cutscenes. They are dropped first, so
        // that the new kinds are the ones found by name.
        CurrentLevel()->Rtcs.Empty();
        ASSERT_TRUE(play.Run("AddRTC ATTIC " + cutscene + " INGAMEACTIVPLAYER NOCHECK"));
        ASSERT_TRUE(play.Run("AddRTC ATTIC ADVICE INGAME NOCHECK"));
    }
    static bool Plays(s32 slot, const char* cutscene) {
        // A slot can be empty, so the agent is tested before use. One that is only loaded doesn't
        // count as playing.
        const RtcAgent_Z* agent = gData.GameMgr->GetGame(0)->GetRtc(slot).Get();
        return agent && agent->IsPlaying() && agent->GetRtcName() == Name_Z(cutscene);
    }

    LevelPlay play{"ATTIC"};
    Hero nib{play};
};

} // namespace

TEST_F(InTheAttic, ALevelThatWasLeftKeepsNothingInMemory) {
    // Handles are checked and two frames are run before counting, so that objects on their way out
    // aren't counted as live.
    const auto visit = [&](const char* level) {
        EXPECT_TRUE(play.GoTo(level) && play.Run("CheckHandles") && play.Frames(2));
        return gData.ClassMgr->GetNbLive();
    };
    // The baseline comes from a visit too, not from the fixture's first load, so that both numbers
    // are taken after the same steps.
    const s32 before = visit("ATTIC");

    // The loading picture has to be seen before arrival is awaited; otherwise its absence further
    // down would prove nothing.
    ASSERT_TRUE(play.Run("PlayLevel SHED") && play.Until(HasLoadingPicture) && play.Frames(6));
    play.Look("loading_shed");
    ASSERT_TRUE(play.UntilIn("SHED"));
    EXPECT_FALSE(HasLoadingPicture());
    EXPECT_TRUE(FindNode("SEED_BOX1")->HasFlag(NodeFlag::Highlighted));
    play.Look("shed");

    visit("MENU02");
    EXPECT_EQ(visit("ATTIC"), before);
}

TEST(PlainLogicAgent, FadesItsGameIn) {
    // Sets up a game by hand, with the plain logic agent and without a PlayLevel line. The fade in
    // must therefore end without the help of a level, within one second.
    const SampleDisc disc(SampleDisc::EndingIn(R"(
OpenBF WORLD\DREAM
CloseBF
SetGame DREAM 1 CameraAgent_Z
SetGameLogicAgent DREAM LogicAgent_G
ActivateGame DREAM)"));
    Play play(disc.path);
    ASSERT_TRUE(play.Until([] { return gData.GameMgr->GetNbGames() > 0; }));
    EXPECT_TRUE(play.Until([] { return Hud()->GetFadeState() == FADE::None; }, Play::FramesIn(1)));
    EXPECT_EQ(play.complaints, "");
}

TEST_F(InTheShed, ALevelThatCantBeLoadedLeadsBackToTheMainMenu) {
    MenuPlayer menu(play);
    // The command succeeds because the level is defined. The failure only comes with the load, so
    // it shows as a menu text and a complaint, not as a false result.
    ASSERT_TRUE(play.Run("PlayLevel SW")) << "the level is defined, but has no archive";
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_EQ(menu.Text(), "SW could not be loaded.");
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("SW can't be loaded"));
    play.Look("not_loaded");
    ASSERT_TRUE(menu.ChooseExtra("The shed"));
    EXPECT_TRUE(play.UntilIn("SHED"));
}

TEST(Level, WithoutItsHeroLeadsToTheMainMenu) {
    const SampleDisc disc(SampleDisc::EndingIn("PlayLevel SHED"));
    // Removed before the game starts, so the level itself can be loaded and only its hero is
    // absent. The message names the level all the same.
    std::filesystem::remove(disc.path / "DATAS/NIB.DGC");
    Play play(disc.path);
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_EQ(menu.Text(), "The shed could not be loaded.");
}

TEST_F(InTheShed, CommandsMoveReplaceAndTuneTheHero) {
    // The black screen goes first: after the jump the picture must be on its way back from black,
    // not stay covered.
    ASSERT_TRUE(play.Run("SetBlackScreen") && play.Run("GotoDummyName DAYLIGHT") && play.Frames(2));
    EXPECT_LT(nib.DistanceTo("DAYLIGHT"), Hero::Near);
    EXPECT_EQ(Hud()->GetFadeState(), FADE::FromBlack);

    ASSERT_TRUE(play.Run("ReplacePLayer SHED") && play.Frames(2));
    EXPECT_LT(nib.DistanceTo({0, 0, 0}), Hero::Near);

    ASSERT_TRUE(play.Run("ActiveTeleport") && play.Run("MovePlayerTo 1 0 -1"));
    EXPECT_TRUE(play.Until(nib.IsNear({1, 0, -1}), 50));

    // Kept to prove that asking for the same character still builds a new agent. The walk
    // afterwards shows that the controls reach the new one.
    const BaseObject_ZHdl first = nib.Agent().GetHandle();
    ASSERT_TRUE(play.Run("ChangeCurrentPerso nib") && UntilLinesHaveRun() && play.Until(nib.Stands()));
    EXPECT_NE(nib.Agent().GetHandle(), first);
    EXPECT_TRUE(nib.WalkTo({0.5f, 0, -1})) << nib;

    // The first word is the slot number, 107 being the run speed, and the second its value. The
    // character's name is optional.
    ASSERT_TRUE(play.Run("PlayerPP 107 0.5") && play.Run("PlayerPP 1 0.25 NIB") && UntilLinesHaveRun());
    EXPECT_EQ(nib.Agent().Tuning(Slot::RunSpeed), 0.5f);
    EXPECT_EQ(nib.Agent().Tuning(Slot(1)), 0.25f);
}

TEST_F(InTheShed, AHeroWhoLeavesWhileHeDiesIsWellInTheNextLevel) {
    PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    const s32 lives = hero.Lives;
    // A hero with 1 health left arrives with 1, but one with 0 arrives with full health. No life
    // is taken in either case.
    for (const auto& [left, arrives] : {std::pair(1, 1), {0, hero.HealthMax}}) {
        hero.Health = left;
        ASSERT_TRUE(play.GoTo("SHED"));
        EXPECT_EQ(hero.Health, arrives);
    }
    EXPECT_EQ(hero.Lives, lives);
}

TEST_F(InTheShed, TwoPlayersShareALevel) {
    ASSERT_TRUE(play.Run("PlayLevelMulti shed NIB NIB") && play.UntilIn("SHED"));
    ASSERT_NE(MainPlayer(1), nullptr);
    EXPECT_TRUE(Hero(play, 1).IsNear("Plot2")());
    EXPECT_TRUE(nib.WalkTo({0, 0, -1})) << nib;
    play.Look("two_players");
}

TEST_F(InTheShed, FadesAndStripsObeyTheirCommands) {
    ASSERT_TRUE(play.Run("StartFadeToBlack 2") && play.Seconds(1));
    // Halfway through a fade of 2 seconds the level is near one half; the margin accepts 0.45 to
    // 0.65.
    EXPECT_NEAR(Hud()->GetFadeLevel(), 0.55f, 0.1f);
    const f32 blockedAt = Hud()->GetFadeLevel();
    // UnPauseFade doesn't release a blocked fade, so the level must be exactly the same half a
    // second later. KillFade below ends it.
    ASSERT_TRUE(play.Run("BlocFader SHED") && play.Run("UnPauseFade") && play.Seconds(0.5f));
    EXPECT_EQ(Hud()->GetFadeLevel(), blockedAt);

    ASSERT_TRUE(play.Run("KillFade") && play.Run("StartSTRIP") && play.Seconds(0.5f));
    EXPECT_EQ(Hud()->GetFadeState(), FADE::None);
    EXPECT_FLOAT_EQ(Hud()->GetStripSize(), 0.175f);
    const LevelAgent_G& level = LevelAgent();
    EXPECT_TRUE(level.PlayerInteractionsFreezed());
    ASSERT_TRUE(play.Run("EndSTRIP"));
    EXPECT_EQ(Hud()->GetStripSize(), 0);
    EXPECT_FALSE(level.PlayerInteractionsFreezed());

    // If a script never removes the black bars or the black screen, they don't hold the hero for ever.
    for (const char* cover : {"StartSTRIP", "SetBlackScreen"}) {
        ASSERT_TRUE(play.Run(cover) && play.Run("SetFrame 20") && play.Frames(2));
        // Read two frames after the cover was put up, which is one reason for the margin of 1.5
        // around the 20 seconds. The time is the HUD's own run time; the 600 only limits the
        // frames to try.
        const f32 start = Hud()->GetRunTime();
        ASSERT_TRUE(play.Until([&] { return !level.PlayerInteractionsFreezed(); }, 600)) << cover;
        EXPECT_NEAR(Hud()->GetRunTime() - start, 20, 1.5f) << cover;
    }
}

TEST_F(InTheShed, AMoviePausesTheGameAndPicturesAreLoadedThroughTheQueue) {
    const auto isMusicPlaying = [] { return gData.SoundMgr->IsMusicPlaying(); };
    // Music has to be heard before the movie starts, or its silence afterwards would pass without
    // any fade.
    ASSERT_TRUE(play.Until(isMusicPlaying) && play.Run("ChoosePlayMovie NIB"));
    EXPECT_TRUE(play.Until([&] { return !isMusicPlaying(); }, Play::FramesIn(2)))
        << "the music fades out under the movie";
    EXPECT_TRUE(gData.MovieMgr->IsPlaying() && ScriptMgr().IsPaused());
    ASSERT_TRUE(play.Until([] { return !ScriptMgr().IsPaused(); }));
    EXPECT_FALSE(gData.MovieMgr->IsPlaying());
    EXPECT_TRUE(play.Until(isMusicPlaying, Play::FramesIn(1)));
    // A bright enough pixel near the bottom tells the drawn level from a screen left black after
    // the movie.
    EXPECT_GT(play.Look().At(320, 400)[0], 20) << "the level is drawn again";

    // A movie that doesn't exist must give a complaint and must not leave the game paused, as no
    // end of a movie would come to resume it.
    ASSERT_TRUE(play.Run("ChoosePlayMovie NOWHERE") && play.Seconds(0.4f));
    EXPECT_FALSE(ScriptMgr().IsPaused());
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("NOWHERE"));

    // The pictures of a briefing are loaded and freed by lines that the console runs later.
    LevelData_G& shed = *CurrentLevel();
    // A level without briefing pictures counts as loaded, since there is nothing to wait for. Once
    // a picture is defined and requested, the answer is no until the queued lines have run.
    ASSERT_TRUE(shed.IsMissionBriefingLoaded() && play.Run("AddMaterialLib SHED DREAMPIC LIBS\\ BRIEF"));
    shed.loadMissionBriefing();
    EXPECT_FALSE(shed.IsMissionBriefingLoaded());
    ASSERT_TRUE(UntilLinesHaveRun() && shed.IsMissionBriefingLoaded());
    shed.FreeMissionBriefing();
    ASSERT_TRUE(UntilLinesHaveRun());
    EXPECT_FALSE(shed.IsMissionBriefingLoaded() || HasLoadingPicture());

    ASSERT_TRUE(play.Run("DisplayLegalText") && UntilLinesHaveRun());
    EXPECT_TRUE(HasLoadingPicture());
}

TEST_F(InTheAttic, AutoPlayWinsOpenMissionsAndEndsInTheMenu) {
    // SHED has to be open before automatic play can enter it. ONLY keeps the play to that level,
    // which is why the mission of the ATTIC is still not won at the end.
    ASSERT_TRUE(play.Run("UnlockNeed LEVEL SHED ALWAYS") && play.Run("SetAutoCompletion SHED ONLY"));
    const MissionDef_G& mission = *ScriptMgr().GetMission("SHED", "MISSION_COLLECT1");
    ASSERT_TRUE(play.Until([&] { return mission.IsWon(); }, 1000));
    play.Look("auto_play");

    ASSERT_TRUE(play.Until([] { return CurrentLevel()->MenuLevel; }, 1000));
    EXPECT_TRUE(ScriptMgr().GetMission("SHED", "MISSION_SWITCH1")->IsWon());
    EXPECT_FALSE(ScriptMgr().GetMission("ATTIC", "MISSION_COLONY1")->IsWon());
    ASSERT_TRUE(play.Run("GetMemoryStats"));
    EXPECT_THAT(play.report, HasSubstr("SHED: at least"));
}

TEST_F(InTheAttic, AutoPlayGetsPastAShutDoor) {
    ASSERT_TRUE(play.GoTo("STUDY"));
    // Written directly because the command below names no level. The target differs from the level
    // the hero is in, so a win in RIDGE shows that he got there from the STUDY.
    Hud()->autoCompletion.onlyLevel = ScriptMgr().GetLevelData("RIDGE")->LevelIndex;
    ASSERT_TRUE(play.Run("SetAutoCompletion"));
    EXPECT_TRUE(play.Until([] { return ScriptMgr().GetMission("RIDGE", "MISSION_CHASE1")->IsWon(); }, 1000));
}

TEST_F(InTheAttic, AScriptWaitsForTheEndOfACutscene) {
    // The command returns false here although the cutscene does start, so its result can't tell
    // success; filming is awaited instead.
    EXPECT_FALSE(play.Run("DPlayRtc INTRO"));
    ASSERT_TRUE(play.Until(IsFilming));
    EXPECT_TRUE(LevelAgent().PlayerInteractionsFreezed());
    // The second line may run only once the first stops waiting, so the variable SEEN marks the
    // moment when the script goes on.
    const std::string script = "WaitEndRtc ATTIC\n#SET SEEN\n";
    gData.Cons->InterpFileBuffer(script.c_str(), s32(script.size()));
    ASSERT_TRUE(play.Run("SetFrame 8") && play.Frames(5));
    EXPECT_FALSE(gData.Cons->IsVar("SEEN"));

    ASSERT_TRUE(play.Until([] { return gData.Cons->IsVar("SEEN"); }, 400));
    EXPECT_FALSE(IsFilming());
    // The cutscene is unloaded a few frames after its end, not in the same frame, hence the small
    // allowance.
    EXPECT_TRUE(play.Until([] { return !IsIntroLoaded(); }, 10));
    EXPECT_TRUE(play.Until(nib.Stands()));
}

TEST_F(InTheAttic, ACutsceneCanBePreloadedKeptAndShut) {
    ASSERT_TRUE(play.Run("INITPreLoadingRTC") && play.Run("PreLoadingRTC INTRO ATTIC"));
    // Another cutscene is played from start to end in between, and the preloaded one must still be
    // in its slot afterwards.
    ASSERT_TRUE(play.Run("StackPlayRtc ATTIC ADVICE") && play.Until(IsFilming) && play.UntilIn("ATTIC"));
    EXPECT_TRUE(IsIntroLoaded() && !IsFilming());
    ASSERT_TRUE(play.Run("PreLoadingRTC INTRO ATTIC"));
    // Loading it again must queue no lines at all.
    EXPECT_EQ(gData.Cons->NbPushedCommand(), 0) << "the cutscene is loaded already";

    // Without the request to keep it, a cutscene is unloaded after it ends, as the test above
    // shows for INTRO. Kept, it stays until it is shut by its own command.
    ASSERT_TRUE(play.Run("KeepPreLoadedRunningRTC INTRO ATTIC") && play.Run("StartPreLoadedRTC INTRO ATTIC BOX"));
    ASSERT_TRUE(play.Until(IsFilming) && play.Run("SetFrame 8"));
    ASSERT_TRUE(play.Until([] { return !IsFilming(); }, 400) && play.Frames(5));
    EXPECT_TRUE(IsIntroLoaded());
    ASSERT_TRUE(play.Run("SHutPreLoadedRTC INTRO ATTIC") && play.UntilIn("ATTIC"));
    EXPECT_FALSE(IsIntroLoaded());
}

TEST_F(InTheAttic, TwoCutscenesThatAreRequestedAtOnceBothPlay) {
    LetHimPlayDuring("INTRO");
    // No frame runs between the requests, so all three are pending together. The two for INTRO
    // share slot 0 and ADVICE gets slot 1.
    for (const char* cutscene : {"INTRO", "INTRO", "ADVICE"})
        ASSERT_TRUE(play.Run(std::string("StackPlayRtc ATTIC ") + cutscene));
    EXPECT_TRUE(play.Until([&] { return Plays(0, "INTRO") && Plays(1, "ADVICE"); }))
        << "a cutscene that is requested twice has only one slot";
}

TEST_F(InTheAttic, ACutsceneThatEndsDuringALoadKeepsWhatIsLoaded) {
    LetHimPlayDuring("INTRO");
    for (const char* load : {"StackPlayRtc ATTIC ADVICE", "ChangeCurrentPerso WICK"}) {
        ASSERT_TRUE(play.Run("StackPlayRtc ATTIC INTRO") && play.Until(IsFilming) && play.UntilIn("ATTIC"));
        // An open archive means that the load is under way. The cutscene is ended at just that
        // moment, so its cleanup meets data that is only half loaded.
        ASSERT_TRUE(play.Run(load) && play.Until([] { return gData.ClassMgr->IsBigFileOpened(); }));
        RtcScriptAgent_G::GetPlaying()->End();
        // Only the first load brings a cutscene, so for the change of character the left side is
        // true and nothing is awaited.
        EXPECT_TRUE(std::strstr(load, "WICK") || play.Until([&] { return Plays(1, "ADVICE"); }));
        EXPECT_TRUE(play.Until(nib.Stands())) << load;
    }
}

TEST_F(InTheAttic, ACutscenePlaysItsOwnMusicUntilItIsSkipped) {
    // Makes a condition for Until. The inner function copies the pointer, so it can be called
    // after this one has returned.
    const auto isHeard = [](const char* tune) { return [=] { return IsTunePlaying(tune); }; };
    ASSERT_TRUE(play.Run("SetRtcMusic study") && play.Run("StackPlayRtc ATTIC OPENING"));
    ASSERT_TRUE(play.Until(IsFilming) && play.Until(isHeard("STUDY"), 25) && play.Seconds(1.1f));
    nib.Hold(Pad::A);
    ASSERT_TRUE(play.Until([] { return !IsFilming(); }, Play::FramesIn(1.5f)));
    EXPECT_TRUE(play.Until(isHeard("ATTIC"), Play::FramesIn(3)));
}

TEST_F(InTheAttic, ACutscenesMusicStartsWithItAndEndsWithTheLevel) {
    const auto isHeard = [](const char* tune) { return [=] { return IsTunePlaying(tune); }; };
    // A cutscene with music but no data on the disc: its tune must not replace the level's when
    // the cutscene itself can't start.
    ASSERT_TRUE(play.Run("AddRTC ATTIC NOWHERE INGAME NOCHECK study") && play.Run("StackPlayRtc ATTIC NOWHERE"));
    ASSERT_TRUE(play.UntilIn("ATTIC") && play.Seconds(1));
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("NOWHERE"));
    EXPECT_TRUE(IsTunePlaying("ATTIC")) << "the cutscene never started";

    ASSERT_TRUE(play.Run("INITPreLoadingRTC") && play.Run("PreLoadingRTC FINALE ATTIC") && play.UntilIn("ATTIC"));
    // Loading ahead must not touch the music; the tune changes when the cutscene starts.
    EXPECT_TRUE(IsTunePlaying("ATTIC"));
    ASSERT_TRUE(play.Run("StartPreLoadedRTC FINALE ATTIC") && play.Until(IsFilming));
    EXPECT_TRUE(play.Until(isHeard("FINALE"), Play::FramesIn(1)));
    // The level is left while the cutscene may still be running. The second half below lets it
    // finish first: its tune plays on after the end and stops only with the level.
    ASSERT_TRUE(play.Seconds(1) && play.GoTo("SHED"));
    EXPECT_TRUE(play.Until(isHeard("SHED"), Play::FramesIn(3)));

    ASSERT_TRUE(play.GoTo("ATTIC") && play.Run("StackPlayRtc ATTIC FINALE") && play.Until(IsFilming));
    ASSERT_TRUE(play.Until([] { return !IsFilming(); }, Play::FramesIn(60)) && IsTunePlaying("FINALE"));
    ASSERT_TRUE(play.GoTo("SHED"));
    EXPECT_TRUE(play.Until(isHeard("SHED"), Play::FramesIn(3))) << "the cutscene's music ends with its level";
}

TEST_F(InTheAttic, ACutsceneEndsWithItsLevelAndCanBeLeftOut) {
    ASSERT_TRUE(play.Run("PlayLevel ATTIC NIB NONE INTRO") && play.Until(IsFilming) && play.Frames(5));
    // The console waits for a cutscene that goes away with its level. If the flag outlived the
    // change, no later line would run.
    ASSERT_TRUE(play.Run("WaitEndRtc ATTIC") && play.GoTo("SHED"));
    EXPECT_FALSE(IsFilming() || gData.Cons->IsFlagEnable(ConsoleFlag::WaitRtcEnd));

    // The cutscene is named as in the first visit, but with the cheat on it isn't even loaded.
    ASSERT_TRUE(play.Run("CheatNoRtc ON") && play.Run("PlayLevel ATTIC NIB NONE INTRO") && play.UntilIn("ATTIC"));
    EXPECT_FALSE(IsIntroLoaded());
}
