// How the controller moves the hero, and what commands, messages and blows do to him.
#include "DebugSwitches_G.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "Hero.h"
#include "InGamePlayer_G.h"
#include "Message_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "Strip.h"
#include "VolumeAgent_Z.h"
#include <gmock/gmock.h>

namespace {
struct Playing : testing::Test {
    // Every test begins with the hero at rest. This is an EXPECT because an ASSERT returns from
    // its function, which a constructor doesn't allow.
    Playing() { EXPECT_TRUE(nib.Rest()) << nib; }
    // The debug switches are global. Those that a test turns on by a command would otherwise still
    // be on in the next one.
    ~Playing() override { gDebug = {}; }
    static bool IsPaused() { return ScriptMgr().IsPaused(); }

    // The level must be declared before the hero: he is built from it, and is destroyed before it.
    LevelPlay play{"ATTIC"};
    Hero nib{play};
};

TEST_F(Playing, TheStickMovesTheHeroRelativeToTheCamera) {
    // Stick up gives +x and stick right gives +z, so the camera looks along +x here. Half a push
    // asks for half the speed.
    const struct {
        f32 x, y;
        Vec3f move;
    } pushes[] = {
        {0, 1, VEC3F_RIGHT},      {1, 0, VEC3F_FRONT}, {0, -0.5f, {-0.5f, 0, 0}},
        {-1, 1, VEC3F_BACKRIGHT}, {0, 0, VEC3F_NULL},
    };
    for (const auto& push : pushes) {
        nib.Stick(push.x, push.y);
        play.Frame();
        // He is put back for every push, or he would run on and the camera with him, and the
        // directions would no longer fit.
        nib.PutAt({0, 0, -1.5f}, VEC3F_RIGHT);
        play.Frame();
        EXPECT_LT((nib.Mover().LastCommand.WantedMove - push.move).GetNorm(), 0.1f) << push.x << " " << push.y;
    }
}

TEST_F(Playing, TheHeroRunsToTheBoxJumpsOntoItAndDownAgain) {
    const Strip film(play, "onto_the_box", 4);
    // The path ends 0.7 in front of the box, which leaves him room for the jump.
    ASSERT_TRUE(nib.WalkAlong({{0, 0, -0.5f}, Place("BOX") + Vec3f(0, 0, -0.7f)})) << nib;
    EXPECT_TRUE(nib.DoubleJumpTo(Place("BOX") + Vec3f(0, 0.2f, 0))) << nib;
    ASSERT_TRUE(nib.Face("RUG")) << nib;
    EXPECT_TRUE(nib.JumpTo({0.3f, 0, 1.2f})) << nib;
    EXPECT_TRUE(nib.WentThrough({State::RUN, State::JUMP, State::DOUBLEJUMP, State::JUMP})) << nib;
}

TEST_F(Playing, AButtonHeldThroughThePauseIsNoNewPress) {
    nib.Press(Pad::Start);
    ASSERT_TRUE(play.Until(IsPaused, 3));
    play.Seconds(0.5f);

    // A chooses "Resume", and stays pressed.
    nib.Hold(Pad::A);
    ASSERT_TRUE(play.Until([] { return !IsPaused(); }));
    // A is still down when the game goes on. In these 1.5 seconds it must not count as a press, or
    // choosing an entry of the menu would make him jump.
    play.Seconds(1.5f);
    EXPECT_FALSE(nib.WentThrough({State::JUMP})) << nib;

    nib.Release(Pad::A);
    // The pad needs one frame in which A is up. Without it the next press would look like the same
    // long one.
    play.Frame();
    nib.Press(Pad::A);
    EXPECT_TRUE(play.Until(nib.IsIn(State::JUMP), 3)) << nib;
}

TEST_F(Playing, NoPauseStartsDuringAFadeToBlack) {
    Hud()->StartFadeToBlack(1);
    // The menu is called directly, so it is the fade and not the button that has to prevent the
    // pause.
    nib.Agent().CallMenuPause(MENU_TYPE::Pause, nullptr);
    EXPECT_FALSE(play.Until(IsPaused, 3));
}

TEST_F(Playing, TheDebugTeleportOnlyGoesToPlacesThatExist) {
    const Vec3f start = nib.Position();
    // The command only notes the place. It isn't repeated after ActiveTeleport below, yet he
    // arrives at (-1, 0, 0.5), so the note is kept until the teleport is switched on.
    ASSERT_TRUE(play.Run("MovePlayerTo -1 0 0.5"));
    EXPECT_FALSE(play.Until(nib.IsIn(State::CHECKPOINT), 5)) << "the teleport isn't switched on";
    ASSERT_TRUE(play.Run("ActiveTeleport"));
    ASSERT_TRUE(play.Until(nib.IsNear({-1, 0, 0.5f}))) << nib;
    ASSERT_TRUE(nib.Rest());

    // The record of his states starts afresh, so that the teleport that worked isn't taken for the
    // one that must fail.
    nib.Forget();
    nib.Agent().SetLastCheckPointPosAndRot(start, QUAT_NULL);
    ASSERT_TRUE(play.Run("GotoDummyTeleport NOWHERE"));
    // Waiting until the request is used up shows that it was handled. Otherwise the checks below
    // could pass merely because nothing had happened yet.
    ASSERT_TRUE(play.Until([] { return gDebug.DummyToGo == DebugSwitches_G::NoDummy; }));
    EXPECT_FALSE(nib.WentThrough({State::CHECKPOINT}));
    EXPECT_EQ(nib.Agent().CheckPointPos, start);
}

TEST_F(Playing, AVolumesMessageTakesTheHeroToItsFirstLink) {
    // The message goes straight to the volume with the hero as its sender, so he needn't walk into
    // it.
    const auto send = [&](const char* volume) {
        AgentOf<VolumeAgent_Z>(FindNode(volume))->Send(msg_teleport_execute, &nib.Agent(), 0);
    };
    const Vec3f before = nib.Position();
    // DREAM has no link. That is reported, and he stays exactly where he was.
    send("DREAM");
    play.Frames(3);
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("a teleport needs a link"));
    EXPECT_EQ(nib.Position(), before);

    // The screen is black before he is moved, so that the fade back into the picture can be
    // awaited below.
    Hud()->SetBlackScreen();
    send("MISSIONUNHIDE");
    EXPECT_TRUE(play.Until(nib.IsNear("UNDER_BUTTON3"), 3)) << nib;
    EXPECT_TRUE(play.Until([] { return Hud()->GetFadeState() == FADE::FromBlack; }, 10));
    EXPECT_TRUE(nib.Rest()) << nib;
}

TEST_F(Playing, ABlowCostsHealthUnlessTheHeroIsInvincible) {
    // This is a reference to the live save, so the checks below see each change of his health.
    PlayerSaveStruct_G& save = ScriptMgr().PlayerSave;
    const Name_Z heart("IT_LIFE_PIPE");
    // At full health a heart can't be picked up, while a coin can. One lost point of health is
    // enough to change that.
    EXPECT_TRUE(nib.Agent().CantPickUpObject(heart));
    EXPECT_FALSE(nib.Agent().CantPickUpObject(Name_Z("IT_COIN")));

    ScriptMgr().Send(msg_bones_touch, &nib.Agent());
    ASSERT_TRUE(play.Until(nib.IsIn(State::IMPACT), 3));
    ASSERT_TRUE(nib.Rest());
    EXPECT_EQ(save.Health, save.HealthMax - 1);
    EXPECT_FALSE(nib.Agent().CantPickUpObject(heart));

    ASSERT_TRUE(play.Run("PlayerInvincible"));
    // An invincible hero refuses the blow: SetImpact returns false and his health stays at one
    // below the maximum.
    EXPECT_FALSE(nib.Agent().SetImpact(1));
    EXPECT_EQ(save.Health, save.HealthMax - 1);
}

TEST_F(Playing, ABlowThrowsTheHeroAwayFromTheStrikerUnlessHeIsSpared) {
    const Node_Z& doll = *FindNode("DOLL");
    // Tells whether the blow had an effect, which is the change to IMPACT within five frames.
    const auto strike = [&] {
        doll.GetAgent().Get()->Send(msg_bones_touch, &nib.Agent(), 0);
        return play.Until(nib.IsIn(State::IMPACT), 5);
    };
    // He faces three ways at the same spot, about 0.7 from the doll. He must end up farther away
    // each time, so the throw depends on where the striker is and not on where he looks.
    for (const Vec3f& front : {VEC3F_FRONT, -VEC3F_FRONT, VEC3F_RIGHT}) {
        nib.PutAt(Place("DOLL") + Vec3f(-0.5f, 0, -0.5f), front);
        ASSERT_TRUE(nib.Rest());
        const f32 before = nib.DistanceTo("DOLL");
        ASSERT_TRUE(strike()) << nib;
        ASSERT_TRUE(nib.Rest());
        EXPECT_GT(nib.DistanceTo("DOLL"), before + 0.2f) << nib;
        EXPECT_TRUE(nib.Mover().IsSpared());
        EXPECT_FALSE(strike()) << "he blinks";
        // The blinking would still protect him in the next round. After the last round it would
        // also hide whether the fade is what spares him.
        nib.Mover().StopFlashing();
    }
    Hud()->StartFadeToBlack(1);
    EXPECT_FALSE(strike()) << "interactions are frozen during a fade";
}

TEST_F(Playing, AfterAResetOfTheGameTheHeroIsAtTheStartAndObeys) {
    const Vec3f start = nib.Position();
    ASSERT_TRUE(nib.WalkTo({0.5f, 0, -1}));
    nib.Agent().GetGame().Get()->Reset();
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_LT(nib.DistanceTo(start), 0.01f) << nib;
    // Being in the right place isn't enough: the new hero must also take orders from the pad.
    EXPECT_TRUE(nib.WalkTo({-0.7f, 0, -2})) << nib;
}

TEST_F(Playing, WickDashesButCannotJump) {
    // A handle is kept to compare with, since the old player is removed during the change and a
    // plain pointer could be left dangling.
    const Player_GHdl before(nib.Agent().GetHandle());
    ASSERT_TRUE(play.Run("ChangeCurrentPerso WICK"));
    // This is only a second name. The same helper now leads to the new player.
    Hero& wick = nib;
    ASSERT_TRUE(play.Until([&] { return wick.Stands()() && &wick.Agent() != before.Get(); }));
    EXPECT_EQ(Player_G::instances.GetSize(), 1);

    wick.Press(Pad::A | Pad::Up);
    // A check that something doesn't happen needs a fixed time, here 0.4 seconds.
    EXPECT_FALSE(play.Until(wick.IsIn(State::JUMP), Play::FramesIn(0.4f)));
    EXPECT_TRUE(wick.Agent().GetPlayerHud()->IsShown(InGamePlayer_G::InGame));
    wick.Hold(Pad::R);
    wick.Steer(VEC3F_FRONT);
    EXPECT_TRUE(play.Until(wick.IsIn(State::DASH), 20)) << wick;
    play.Look("wick");
}
} // namespace
