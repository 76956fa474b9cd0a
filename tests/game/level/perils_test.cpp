/*
 * Sends Nib into the dangers of a level and checks what they do to him and how he recovers: the
 * shaft, missing ground, embers and updrafts. Other tests cover leaves, a watched volume, the rain
 * and the difficulty that setbacks add up to. They mostly move him with PutAt or WalkTo, wait for
 * a state and then read his mover, the save data or a node. Where playing would be too slow or
 * inexact, they call the agent or manager directly.
 */
#include "CameraAgent_Z.h"
#include "DetectVolumeAgent_G.h"
#include "FallVolumeAgent_G.h"
#include "FlyUpVolumeAgent_G.h"
#include "IT_Condition.h"
#include "LevelManipulator_G.h"
#include "ParticlesAgent_Z.h"
#include "ProgramControl_Z.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "Strip.h"

TEST(Perils, AFallDownTheShaftCostsHealthAndLeadsBackToThePennant) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    nib.PutAt({2.2f, 0, 3.4f});
    play.Look("perils");
    // The pennant's height before he reaches the checkpoint. It must have risen by more than 0.1
    // once he has passed.
    const f32 lowered = FindNode("CP1_PENNANT")->GetTranslation().y;
    ASSERT_TRUE(nib.WalkAlong({"CP1", {2.5f, 0, 4.2f}, {3.15f, 0, 4.8f}})) << nib;
    EXPECT_GT(FindNode("CP1_PENNANT")->GetTranslation().y, lowered + 0.1f);
    EXPECT_TRUE(nib.Mover().InPlatformCamera);

    Strip film(play, "shaft", 4);
    nib.SteerTo("PIT");
    nib.Press(Pad::A);
    ASSERT_TRUE(play.Until(nib.IsIn(State::TELEPORTFALL))) << nib;
    nib.LetGo();
    EXPECT_EQ(nib.Mover().DeathCause, DeathCause::Fall);
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_LT(nib.DistanceTo("CP1"), Hero::Near);
    // The health is read after he stands again, when the cost of the fall has been taken and he is
    // back at the checkpoint.
    EXPECT_EQ(ScriptMgr().PlayerSave.Health, 1);
    EXPECT_FALSE(nib.Mover().InPlatformCamera);
    EXPECT_GT(LevelManipulator_G::Get().GetDifficulty(Setback::Skill), 5);

    // The fall counts as a death. So the lifeguard has moved to its post, and the warning flag goes up.
    EXPECT_EQ(Place("LIFEGUARD").Where(), Place("LIFEGUARD_POST").Where());
    const auto warning = [] { return FindNode("WARNING")->GetTranslation().y; };
    ASSERT_TRUE(play.Until([&] { return warning() > 0.31f; }));
    play.Look("lifeguard");
    // Reports another death without playing one. The flag must drop and then rise again, so its
    // animation starts afresh.
    Conditions().CheckOneCondition({.event = ConditionEvent::PlayerDied});
    EXPECT_TRUE(play.Until([&] { return warning() < 0.1f; }, 5));
    EXPECT_TRUE(play.Until([&] { return warning() > 0.2f; }));

    // He also falls down the shaft when he is put into it.
    nib.Forget();
    // Being put there skips the edge of the shaft, so the fall has to be noticed from his place
    // alone.
    nib.PutAt("PIT");
    EXPECT_TRUE(play.Until([&] { return nib.WentThrough({State::TELEPORTFALL}); }, 3)) << nib;

    // With the text PIPE he falls from rest.
    for (const auto& [text, speed] : {std::pair("RTC FALL", -3.0f), {"PIPE", 0.0f}}) {
        Rewrite("PIT", text);
        nib.Mover().SetTotalSpeed({1, -3, 0});
        // Entering is called directly, so the speed set above is exactly what the volume sees. The
        // sideways part is lost in both cases, and the fall of -3 survives only without PIPE.
        AgentOf<FallVolumeAgent_G>(FindNode("PIT"))->Entering(Agent_ZHdl(nib.Agent().GetHandle()));
        EXPECT_EQ(nib.Mover().TotalSpeed, Vec3f(0, speed, 0)) << text;
    }
}

TEST(Perils, AHeroWithoutGroundBelowHimComesBackToSomeGround) {
    const Vec3f nowhere(40, 0, 40), inTheWall(0, 0, -3.4f);
    LevelPlay play("SHED");
    Hero nib(play);
    ASSERT_TRUE(nib.Rest());
    const Vec3f stood = nib.Position();
    // Besides a good checkpoint, one has no ground and one lies inside a wall. In all three cases
    // he must end up where he first stood.
    for (const Vec3f& checkpoint : {stood, nowhere, inTheWall}) {
        // Each fall costs health, so it is refilled for every round.
        ScriptMgr().PlayerSave.Health = 3;
        nib.PutAt(nowhere);
        nib.Agent().SetLastCheckPointPosAndRot(checkpoint, QUAT_NULL);
        // The two waits together set a window: the rescue may not begin within 1.8 seconds but
        // must begin by about 2.2.
        EXPECT_FALSE(play.Until(nib.IsIn(State::TELEPORTFALL), Play::FramesIn(1.8f))) << nib;
        ASSERT_TRUE(play.Until(nib.IsIn(State::TELEPORTFALL), Play::FramesIn(0.4f))) << nib;
        ASSERT_TRUE(play.Until(nib.Stands())) << nib;
        EXPECT_LT(nib.DistanceTo(stood), Hero::Near) << nib;
    }
}

TEST(Perils, EmbersLightTheHeroAndThenSetHimOnFire) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    for (s32 i = 0; i < 5; ++i) { // his first step into the light may touch only its border
        // Starts one hundredth farther along in each round, from -1.2 to -1.24, so that his steps
        // meet the border at different points.
        nib.PutAt({-1.2f - 0.01f * f32(i), 0, 5.4f}, {-1, 0, 0});
        EXPECT_EQ(nib.Mover().LightVolume, FindNode("MOONLIT")->GetAgent());
        ASSERT_TRUE(nib.WalkTo({-1.75f, 0, 5.4f}, 0.05f));
        EXPECT_EQ(nib.Mover().LightVolume, FindNode("WARM")->GetAgent()) << nib;
    }
    ASSERT_TRUE(nib.WalkTo({-2.15f, 0, 5.4f}, 0.04f) && nib.Rest());
    EXPECT_EQ(nib.Mover().LightVolume, FindNode("HOT")->GetAgent());
    play.Look("embers");

    // His figure must take the light of the volume he stands in, here the very same light object.
    EXPECT_EQ(nib.Agent().GetNode().Get()->GetLight(), FindNode("HOT")->GetLight());

    nib.SteerTo("HEAT");
    ASSERT_TRUE(play.Until([&] { return nib.Mover().FireRunTime > 0; })) << nib;
    EXPECT_EQ(ScriptMgr().PlayerSave.Health, 2);
    nib.Steer({1, 0, 0});
    ASSERT_TRUE(play.Until(nib.IsIn(State::FIRERUN))) << nib;
    EXPECT_TRUE(nib.WentThrough({State::IMPACT, State::FIRERUN})) << nib;
    // He must still be burning after 2.5 seconds and have stopped by about 3.2.
    play.Seconds(2.5f);
    EXPECT_EQ(nib.GetState(), State::FIRERUN) << nib;
    EXPECT_TRUE(play.Until([&] { return nib.GetState() != State::FIRERUN; }, Play::FramesIn(0.7f))) << nib;
    // After the fire he must have the light of the ground again, not that of the embers.
    EXPECT_EQ(nib.Agent().GetNode().Get()->GetLight(), FindNode("LEADS")->GetLight()) << nib;
}

TEST(Perils, LeavesFlyOnlyWhenTheHeroRunsIntoThem) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    for (const f32 pace : {0.4f, 1.0f}) {
        nib.PutAt({0.5f, 0, 5}, {-1, 0, 0});
        nib.Steer({-1, 0, 0}, pace);
        ASSERT_TRUE(play.Until(nib.IsNear("RUSTLE", 0.2f))) << nib;
        // At a pace of 0.4 he passes through without an effect, and at full pace the volume is
        // set.
        EXPECT_EQ(nib.Mover().FxVolume.IsValid(), pace == 1);
    }
    ASSERT_TRUE(play.Until([&] { return nib.Position().x < -1.2f; }));
    EXPECT_FALSE(nib.Mover().FxVolume.IsValid());
}

TEST(Perils, AnUpdraftFadesWithHeightAndEndsWithItsNode) {
    LevelPlay play("GUTTER");
    const Vec3f middle = Place("UPDRAFT").Where();
    // The force is about 2 just above the lower end and 1 in the middle. Just below the lower end
    // it is 0.
    EXPECT_NEAR(FlyUpVolumeAgent_G::GetForceVolumes(middle + VEC3F_DOWN * 0.999f), 2, 0.01f);
    EXPECT_NEAR(FlyUpVolumeAgent_G::GetForceVolumes(middle), 1, 0.01f);
    EXPECT_EQ(FlyUpVolumeAgent_G::GetForceVolumes(middle + VEC3F_DOWN * 1.01f), 0);
    PlayedGame().Get()->ReleaseAgent(FindNode("UPDRAFT"));
    // The lookup is static and works without the node, so a released volume must no longer be
    // found by it.
    EXPECT_EQ(FlyUpVolumeAgent_G::GetForceVolumes(middle), 0);
}

TEST(Perils, AWatchedPlaceKnowsWhetherTheHeroIsInIt) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    const Vec3f start = nib.Position();
    const DetectVolumeAgent_G& watched = Recast<DetectVolumeAgent_G>("RUSTLE");
    nib.PutAt({0.1f, 0, 5}, {-1, 0, 0});
    EXPECT_FALSE(watched.IsPlayerInside());
    ASSERT_TRUE(nib.WalkTo("RUSTLE"));
    EXPECT_TRUE(watched.IsPlayerInside());
    ASSERT_TRUE(nib.WalkTo({-1.3f, 0, 5}));
    EXPECT_FALSE(watched.IsPlayerInside());

    // Put the volume where the hero will be after the reset.
    MoveNode("RUSTLE", start);
    // The reset brings him back to the start, which now lies inside the volume. He hasn't crossed
    // its border, yet the volume must know that he is there.
    ASSERT_TRUE(play.Run("ResetGame 1"));
    EXPECT_TRUE(watched.IsPlayerInside()) << nib;
}

TEST(Setbacks, AddUpForTheirTimeAndWaitInAPause) {
    LevelPlay play("SHED");
    LevelManipulator_G& help = LevelManipulator_G::Get();
    // Moves the manager's time on in steps of 0.1 without playing frames, so 100 seconds pass at
    // once.
    const auto pass = [&](s32 seconds) {
        for (s32 i = 0; i < seconds * 10; ++i) help.Update(0.1f);
    };
    // The 70 events weigh 1 each, but the expected total is 64, so the sum is limited.
    for (s32 i = 0; i < 70; ++i) help.AddNewDifficultyEvent(Setback::Mission, 1, 25);
    pass(3);
    // The value climbs towards its goal instead of jumping: after 3 seconds it is 64 * (1 -
    // 0.403), about 38.
    EXPECT_NEAR(help.GetDifficulty(Setback::Mission), 64 * (1 - std::exp(-3 * 0.303f)), 0.5f);
    ProgramPause();
    play.Frames(2);
    // These 100 seconds are far longer than the events' 25, but they don't count in a pause.
    // Afterwards 3 + 20 = 23 seconds have passed, so the events still hold.
    pass(100);
    ProgramUnPause();
    play.Frames(2);
    pass(20);
    EXPECT_NEAR(help.GetDifficulty(Setback::Mission), 64, 0.5f);
    EXPECT_EQ(help.GetDifficulty(Setback::Fight), 0);
    // Now 43 seconds have passed. The events ended after 25, and the value has had time to sink to
    // almost nothing.
    pass(20);
    EXPECT_LT(help.GetDifficulty(Setback::Mission), 0.5f);
}

TEST(Perils, TheRainStopsWhileTheCameraLooksAtAShelteredPlace) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    // The rain is the first effect of the camera and not a node in the level, so it is fetched
    // from there.
    const ParticlesAgent_Z& rain = *PlayedGame().Get()->GetCameraAgent(0).Get()->GetEffects()[0].Get();
    nib.PutAt({-1.5f, 0, 5.5f}, {-1, 0, 0});
    EXPECT_TRUE(play.Until([&] { return rain.IsPaused(); }, 30));
    nib.PutAt({-3.6f, 0, 5.5f}, {1, 0, 0});
    // Both must hold in the same frame: the rain falls again and the camera behind him has taken
    // over.
    EXPECT_TRUE(play.Until([&] { return !rain.IsPaused() && nib.Mover().InBehindCamera; }, 30));
}
