/*
 * Sends the hero through doors and into volumes that ask a question, and checks where he arrives,
 * what the menu says and when it may open again. LevelPlay runs the frames, Hero steers and
 * presses buttons, and MenuPlayer reads and answers the menu. WalkInto brings him to a door and
 * returns when the game pauses. After that a test answers the menu, if the door asks, and waits
 * with UntilIn for the next level.
 */
#include "ChangeLevelVolumeAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "ImpactVolumeAgent_G.h"
#include "MenuPlayer.h"
#include "MissionDef_G.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "Strip.h"
#include <gmock/gmock.h>

using testing::ContainsRegex;

/// Walks the hero into the door until the game is paused. False if that doesn't happen.
static bool GoInto(LevelPlay& play, Hero& nib, const std::string& door) {
    nib.SteerTo(Place(door.c_str()).Where());
    // A door that asks and a door that leads on at once both pause the game, so this one check
    // serves for both.
    const bool isIn = play.Until([] { return ScriptMgr().IsPaused(); });
    // The stick is released on failure too, so that he doesn't keep walking in the menu or in the
    // next level.
    nib.LetGo();
    return isIn;
}

// For the door SHED he starts at Plot1_SHED, which is also where he arrives when he comes from the
// SHED.
static bool WalkInto(LevelPlay& play, Hero& nib, const std::string& door) {
    nib.PutAt(("Plot1_" + door).c_str());
    return GoInto(play, nib, door);
}

TEST(Doors, JoinAllThreeLevelsBothWays) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    MenuPlayer menu(play);
    nib.PutAt({0, 0, 2.8f});
    play.Look("doors_attic");
    EXPECT_FALSE(IsHidden("COBWEB_TO_SHED"));

    std::string here = "ATTIC";
    // With ATTIC as the start, these six steps use each of the six ways between the three levels
    // exactly once.
    for (const std::string next : {"SHED", "GUTTER", "ATTIC", "GUTTER", "SHED", "ATTIC"}) {
        SCOPED_TRACE(here + " to " + next);
        ASSERT_TRUE(WalkInto(play, nib, next)) << nib;
        // The doors out of the SHED ask first, and so does the one from the GUTTER to the SHED.
        // The others change the level without a menu.
        if (here == "SHED" || (here == "GUTTER" && next == "SHED")) {
            ASSERT_TRUE(menu.UntilOpen() && menu.Choose("Yes"));
        }
        ASSERT_TRUE(play.UntilIn(next));
        EXPECT_LT(nib.DistanceTo(("Plot1_" + here).c_str()), Hero::Near);
        play.Look("arrived_" + next + "_from_" + here);

        // The door behind him is open, and nothing of the last level is left.
        EXPECT_TRUE(IsHidden(("COBWEB_TO_" + here).c_str()));
        // For a turn about the upright axis, y is the sine of half the angle. More than 0.5 means
        // that the door has turned by over 60 degrees, to either side.
        EXPECT_GT(std::abs(FindNode(("HINGE_TO_" + here).c_str())->GetRotation().y), 0.5f);
        for (const ChangeLevelVolumeAgent_G* door : ChangeLevelVolumeAgent_G::instances)
            EXPECT_EQ(door->GetGame(), PlayedGame());
        // The comparison gives 1 or 0: one such volume in the GUTTER, none in the other two
        // levels. A volume left over from the last level would make the number too high.
        EXPECT_EQ(ImpactVolumeAgent_G::instances.GetSize(), next == "GUTTER");
        here = next;
    }
}

TEST(Doors, LetNibThroughWithACrateInHisArms) {
    LevelPlay play("SHED");
    Hero nib(play);
    // The crate stands 0.6 before the door and Nib another 0.18 behind it, so he has the crate
    // between himself and the door when he presses X.
    const Place before = Place("ATTIC") + Vec3f(0, -0.1f, -0.6f);
    MoveNode("CRATE", before);
    nib.PutAt(before + Vec3f(0, 0, -0.18f));
    ASSERT_TRUE(nib.Rest());
    nib.Press(Pad::X);
    // Having the crate isn't enough. He must also have reached the waiting state, or the walk
    // would begin while he is still lifting.
    ASSERT_TRUE(play.Until(nib.Carries("CRATE")) && play.Until(nib.IsIn(State::CARRYWAIT))) << nib;
    EXPECT_TRUE(GoInto(play, nib, "ATTIC")) << nib;
}

TEST(Doors, AskOnlyOnceWhenThePlayerSaysNoAndTheHeroStays) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    MenuPlayer menu(play);
    {
        Strip film(play, "door");
        ASSERT_TRUE(WalkInto(play, nib, "SHED") && menu.UntilOpen());
    }
    EXPECT_NE(MenuPlayer::Text().find("go there"), std::string::npos);
    ASSERT_TRUE(menu.Choose("No"));
    play.Seconds(1.5f);
    EXPECT_FALSE(MenuPlayer::IsOpen());
    // He must still be at the door. Otherwise the menu could have stayed away just because he had
    // left.
    EXPECT_LT(nib.DistanceTo("SHED"), 0.3f);
}

/// Each of these volumes opens a menu with a question when the hero walks in. Afterwards he jumps on the spot, which
/// takes him out of some of them and back in. That must not open the menu again.
TEST(Questions, ComeAgainOnlyAfterTheHeroHasWalkedOut) {
    constexpr struct {
        const char *level, *volume;
        f32 before; ///< where he starts: the distance from the volume's middle, along z
    } Askers[] = {{"GUTTER", "SHED", -0.45f}, {"SHED", "MISSION_SWITCH1", 0.45f}, {"ATTIC", "SAVE", 0.45f}};
    for (const auto& asker : Askers) {
        SCOPED_TRACE(asker.volume);
        LevelPlay play(asker.level);
        Hero nib(play);
        MenuPlayer menu(play);
        // The start differs from the volume's middle only along z, and lies on the floor. For the
        // SHED door in the GUTTER that is 0.45 towards negative z.
        const Vec3f inside = Place(asker.volume).Where(), outside(inside.x, 0, inside.z + asker.before);
        nib.PutAt(outside);
        play.Seconds(0.5f);
        nib.SteerTo(inside);
        ASSERT_TRUE(play.Until(MenuPlayer::IsOpen)) << nib;
        nib.LetGo();
        ASSERT_TRUE(menu.UntilOpen());
        menu.Press(Pad::B);
        ASSERT_TRUE(nib.Rest()) << nib;

        nib.Press(Pad::A);
        play.Seconds(0.25f);
        nib.Press(Pad::A);
        // Until has to run out here: 3.6 seconds cover both jumps and the landing without a menu.
        EXPECT_FALSE(play.Until(MenuPlayer::IsOpen, Play::FramesIn(3.6f))) << nib;

        // The second visit shows that the volume still works, so the silence during the jumps
        // wasn't that of a dead volume.
        ASSERT_TRUE(nib.WalkTo(outside)) << nib;
        nib.SteerTo(inside);
        EXPECT_TRUE(play.Until(MenuPlayer::IsOpen)) << nib;
    }
}

TEST(Questions, WaitForTheGroundAndAClearScreenAndIgnoreTheButtonOfAJump) {
    LevelPlay play("SHED");
    Hero nib(play);
    nib.PutAt(Place("GUTTER") + Vec3f(0, -0.1f, -0.4f));
    nib.SteerTo("GUTTER");
    nib.Press(Pad::A);
    // He has to reach the door while he is still in the air, or the wait for the ground wouldn't
    // be tested.
    ASSERT_TRUE(play.Until(nib.IsNear("GUTTER")) && nib.Agent().IsInTheAir()) << nib;
    // The fade begins before he lands. Once he is on the ground, the dark screen is the one thing
    // left that holds the menu back.
    Hud()->StartFadeToBlack(0.5f);
    ASSERT_TRUE(play.Until(nib.IsOnGround()) && play.Frames(2)) << nib;
    EXPECT_FALSE(MenuPlayer::IsOpen());
    Hud()->StartFadeFromBlack(0.1f);
    ASSERT_TRUE(play.Until(MenuPlayer::IsOpen)) << nib;
    EXPECT_FALSE(nib.Agent().IsInTheAir()) << nib;
    // This press comes just as the menu appears and may still be meant as a jump, so it must not
    // answer the question.
    nib.Press(Pad::A);
    play.Seconds(0.3f);
    EXPECT_TRUE(MenuPlayer::IsOpen());
}

TEST(Doors, ToAnUnknownLevelAreLoggedAndLeadNowhere) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    Recast<ChangeLevelVolumeAgent_G>("RUSTLE");
    EXPECT_NE(play.TakeComplaints().find("no level of that name"), std::string::npos);
    nib.PutAt(Place("RUSTLE") + Vec3f(0.7f, 0, 0));
    EXPECT_TRUE(nib.WalkTo("RUSTLE")) << nib;
}

TEST(Doors, CanChangeTheCharacterAndIgnoreRulesUnlessTheyAreLocked) {
    LevelPlay play("GUTTER", "UnlockNeed LEVEL SHED MISSION SHED MISSION_SWITCH1");
    Hero nib(play);
    MenuPlayer menu(play);
    // The SHED needs a mission that isn't won, but this text doesn't ask for a lock, so the door
    // lets him through. It also changes the character and names the place of arrival.
    Rewrite("SHED", "WITHMENU;CHARACTER WICK;START_BASE GUTTER");
    Recast<ChangeLevelVolumeAgent_G>("SHED");
    ASSERT_TRUE(WalkInto(play, nib, "SHED") && menu.UntilOpen() && menu.Choose("Yes") && play.UntilIn("SHED")) << nib;
    EXPECT_TRUE(ScriptMgr().IsCurrentPerso("WICK"));
    EXPECT_LT(nib.DistanceTo("Plot1_GUTTER"), Hero::Near);
}

TEST(Doors, StayShutUntilTheMissionThatTheirLevelNeedsIsWon) {
    LevelPlay play("SHED", "UnlockNeed LEVEL GARDEN MISSION SHED MISSION_SWITCH1");
    Hero nib(play);
    MenuPlayer menu(play);
    ASSERT_TRUE(WalkInto(play, nib, "GARDEN") && menu.UntilOpen()) << nib;
    play.Look("door_shut");
    EXPECT_THAT(MenuPlayer::Text(), ContainsRegex("still closed.*~The thirsty flower$"));
    ASSERT_TRUE(menu.Choose("Continue") && play.Seconds(1));

    // The flag is set in the mission's story state, and CheckUnlock has to run before he walks in
    // again. This time the door leads to the GARDEN without a menu.
    ScriptMgr().GetMission("SHED", "MISSION_SWITCH1")->Story.Won = true;
    ASSERT_TRUE(play.Run("CheckUnlock") && WalkInto(play, nib, "GARDEN") && play.UntilIn("GARDEN")) << nib;
}
