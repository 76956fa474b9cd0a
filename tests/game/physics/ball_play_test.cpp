/*
 * Plays the ball ride in the level GARDEN, from the jump onto the ball to the ways in which a ride
 * ends. The fixture looks up the ball's agent and its mover once and notes where the ball lies at
 * first. Most tests call Mount, which takes the hero through the landing into the state
 * BALLWALKING, then steer or push and watch the mover's position and speed. Others end the ride by
 * a jump, a hit, a reset, a change of level or the removal of the ball, and check what becomes of
 * the ball and its rider.
 */
#include "ActionHelper_G.h"
#include "IT_BallWalk_G.h"
#include "IT_COLLECT_G.h"
#include "NibPlay.h"
#include "Parameters_Z.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "Strip.h"

namespace {

// The node must have a ball for its agent, since the result of the cast is dereferenced unchecked.
IT_BallWalk_G& BallOf(const char* node) { return *AgentCast<IT_BallWalk_G>(FindNode(node)->GetAgent().Get()); }

struct Croquet : NibPlay {
    Croquet() : NibPlay("GARDEN") {}

    // Starts from where the ball is now, not from its first place, so it also works after the ball
    // has been moved. A failed assertion leaves only this function, and the calling test goes on.
    void Mount(const Vec3f& front = VEC3F_FRONT) {
        Begin(yarn.GetPos() - front * 0.5f, front);
        nib.SteerTo("YARN");
        nib.Press(Pad::A);
        ASSERT_TRUE(Reaches(State::LANDBALL, 60)) << nib;
        nib.LetGo();
        ASSERT_TRUE(Reaches(State::BALLWALKING, 60)) << nib;
    }
    f32 Alpha() const { return FindNode("YARN")->GetObjectDatas()->GetDfltColor().a; }
    bool Sounds(s32 sound) const { return ball.GetSoundIsPlaying(sound); }

    // The order of these three matters: members are initialised as they are declared, and each
    // needs the one before it. The base class has loaded the level by then.
    IT_BallWalk_G& ball = BallOf("YARN");
    IT_BallWalkMove_G& yarn = *ball.GetMover();
    const Vec3f start = yarn.GetPos();
};

TEST_F(Croquet, NibRollsTheBallThroughTheHoopsAndOffTheWall) {
    Begin(start + Vec3f(0, 0, -1.2f));
    play.Look("croquet");
    {
        Strip film(play, "ball_mount", 4);
        Mount();
    }
    EXPECT_TRUE(nib.WentThrough({State::JUMP, State::LANDBALL, State::LANDBALLEND, State::BALLWALKING})) << nib;
    EXPECT_TRUE(Plays(Anim::BallWait, 2));

    Strip film(play, "ball_roll", 6);
    const BoneNode_Z& bone = *Skel_Z::Of(FindNode("YARN"))->GetBoneNode(BoneId::RollingBone);
    nib.Steer(VEC3F_FRONT);
    ASSERT_TRUE(Plays(Anim::BallWalk, 30));
    ASSERT_TRUE(play.Until([&] { return yarn.GetPos().z > start.z + 0.2f; })) << nib;
    // The turning is read from the bone. If the ball rolled the wrong way, this component would be
    // negative.
    EXPECT_GT((bone.GetRotation() * VEC3F_UP).z, 0.3f) << "its top has rolled ahead";
    ASSERT_TRUE(play.Until([&] { return yarn.GetPos().z > 4.2f; })) << nib;
    EXPECT_TRUE(FindNode("HOOP1_GLOW")->HasFlag(NodeFlag::Hidden));
    EXPECT_TRUE(Sounds(Sound::BallRolls));
    // He is carried along 0.265 above the ball's position, which is the height of its top.
    EXPECT_LT((nib.Position() - yarn.GetPos() - VEC3F_UP * 0.265f).GetNorm(), 0.04f);
    EXPECT_NEAR(yarn.GetSpeed().z, 1.5f, 0.15f) << "at this speed drag and drive are equal";

    nib.Press(Pad::R);
    EXPECT_TRUE(play.Until([&] { return yarn.GetSpeed().z > 3; }, 20));
    // Nothing steers him back, so a negative speed means that the ball has bounced off the wall.
    // The position is checked right then: the wall is at z = 7, and the ball stops 0.12 short of
    // it.
    ASSERT_TRUE(play.Until([&] { return yarn.GetSpeed().z < -0.2f; }, 120)) << nib;
    nib.LetGo();
    EXPECT_NEAR(yarn.GetPos().z, 7 - 0.12f, 0.05f);
    EXPECT_TRUE(Sounds(Sound::BallBounces));
    EXPECT_TRUE(Plays(Anim::BallWait)) << "the ball rolls to a stop";
}

TEST_F(Croquet, BonusesForTheBallEndAfterAWhile) {
    // The last member is a reference to the mover's own timer, so the loop sees it run down.
    const struct {
        const char *node, *cls;
        s32 slot;
        const f32& left;
    } bonuses[] = {{"HOOP1_GLOW", "BALL_GLISSE", 199, yarn.GlideTime},
                   {"HOOP2_GLOW", "BALL_FREINE", 201, yarn.BrakeTime},
                   {"HOOP3_GLOW", "BALL_BOOST", 203, yarn.BoostTime}};
    Mount();
    for (const auto& bonus : bonuses) {
        // Shortens the bonus to 0.5 seconds before it is picked up. More than 0.4 must then be
        // left just after the find, and nothing 0.6 seconds later.
        AddParameters(nib.Agent().GetParamBase() + bonus.slot, 0.5f);
        ASSERT_TRUE(play.Run(std::string("CloneClass ") + bonus.cls + " IT_COLLECT_G"));
        // At the centre of the ball, the glow is touched without any rolling.
        Recast<IT_COLLECT_G>(bonus.node, bonus.cls).ChangePos(yarn.GetCentre());
        ASSERT_TRUE(play.Until([&] { return IsHidden(bonus.node); }, 10)) << bonus.cls;
        EXPECT_GT(bonus.left, 0.4f) << bonus.cls;
        EXPECT_TRUE(play.Until([&] { return bonus.left == 0; }, Play::FramesIn(0.6f))) << bonus.cls;
    }
}

TEST_F(Croquet, APushedBallFliesOffThePlankAndBouncesOnTheLawn) {
    yarn.ResetPosAndRot({7.9f, 0, 6.1f}, QUAT_NULL);
    Mount(-VEC3F_FRONT);
    nib.Steer(-VEC3F_FRONT);
    ASSERT_TRUE(play.Until([&] { return yarn.GetPos().z < 5.3f; })) << nib;
    Strip film(play, "ball_plank", 3);
    nib.Press(Pad::R);
    // Being this high beyond the plank means that the ball is in the air. The next two waits must
    // follow in this order: first it falls, then it rises again, which only a bounce can cause.
    ASSERT_TRUE(play.Until([&] { return yarn.GetPos().z < 4.1f && yarn.GetPos().y > 0.15f; }, 60)) << nib;
    ASSERT_TRUE(play.Until([&] { return yarn.GetSpeed().y < -0.5f; }, 60)) << nib;
    EXPECT_TRUE(play.Until([&] { return yarn.GetSpeed().y > 0.2f; }, 60)) << nib;
    EXPECT_TRUE(FindNode("PLANK_GLOW")->HasFlag(NodeFlag::Hidden));
    EXPECT_EQ(nib.GetState(), State::BALLWALKING);
}

TEST_F(Croquet, TheBallBurstsWhenItsRiderLeavesAndComesBackOnceItsPlaceIsFree) {
    // A reference, so that it shows the sign's present state at each check below.
    const ActionHelperInfos& sign = *ActionHelper().GetActionHelper(FindNode("YARN"));
    Mount();
    EXPECT_TRUE(sign.hidden);
    {
        Strip film(play, "ball_burst", 3);
        nib.Press(Pad::A);
        ASSERT_TRUE(play.Until([&] { return ball.IsAway(); }, 10)) << nib;
        EXPECT_TRUE(Sounds(Sound::Explosion));
        // He comes down where the ball was, and this keeps it from returning until he walks away.
        ASSERT_TRUE(nib.Rest()) << nib;
    }
    EXPECT_NEAR(nib.Position().y, 0, 0.01f);
    play.Seconds(2);
    EXPECT_EQ(Alpha(), 0) << "Nib stands in the ball's place";

    ASSERT_TRUE(nib.WalkTo(start + Vec3f(0, 0, -0.5f)));
    ASSERT_TRUE(play.Until([&] { return !ball.IsAway(); }, 20));
    EXPECT_EQ(Alpha(), 1);
    EXPECT_TRUE(Sounds(Sound::ThingReturns));
    EXPECT_FALSE(sign.hidden);
    EXPECT_LT((yarn.GetPos() - start).GetNorm(), 0.01f);

    Mount();
    Hit(CreatureEvent::Blow);
    ASSERT_TRUE(Reaches(State::IMPACT, 5)) << nib;
    ASSERT_TRUE(play.Until([&] { return ball.IsAway(); }, 5));
    // The ball has just burst. The reset must bring it back within 3 frames, without the usual
    // wait.
    ASSERT_TRUE(play.Run("ResetGame 1"));
    play.Frames(3);
    EXPECT_EQ(Alpha(), 1);
    EXPECT_TRUE(ball.CanLand(start + VEC3F_UP * 0.3f, {}));
}

TEST_F(Croquet, ARideEndsCleanlyWithAResetAndWithTheLevel) {
    const auto roll = [&] {
        Mount();
        nib.Steer(VEC3F_FRONT);
        ASSERT_TRUE(play.Until([&] { return yarn.GetRollingSpeed() > 0.8f; }));
        nib.LetGo();
    };
    roll();
    ASSERT_TRUE(play.Run("ResetGame 1"));
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_FALSE(Sounds(Sound::BallRolls));
    EXPECT_TRUE(yarn.IsFree() && !ball.IsAway());
    EXPECT_LT((yarn.GetPos() - start).GetNorm(), 0.01f);

    // This time the level is left in the middle of a ride and while the game is paused.
    roll();
    nib.Press(Pad::Start);
    ASSERT_TRUE(play.Until([] { return ScriptMgr().IsPaused(); }, 30));
    const Vec3f paused = yarn.GetPos();
    play.Frames(5);
    EXPECT_EQ(yarn.GetPos(), paused);
    ASSERT_TRUE(play.Run("PlayLevel SHED") && play.UntilIn("SHED"));
    // A ball that stayed in the list would be one of a level that is gone.
    EXPECT_EQ(IT_BallWalk_G::instances.GetSize(), 0);
}

TEST_F(Croquet, WhenTheBallLeavesTheGameItsRiderFalls) {
    Mount();
    nib.Agent().GetGame().Get()->UnRegisterFromGame(FindNode("YARN")->GetAgent());
    EXPECT_TRUE(nib.Rest()) << nib;
    // Without the ball, he must not stay at the height of its top.
    EXPECT_NEAR(nib.Position().y, 0, 0.01f);
}

TEST_F(Croquet, NibCanLandOnlyNearTheTopOfTheBallWhichKnocksCreaturesOver) {
    // The limits lie between these cases. Sideways, 0.19 is near enough, but {0.15, 0, 0.15} is
    // 0.212 away and is not, though neither part alone exceeds 0.19. Upwards, 0.24 is accepted and
    // 0.26 is too high.
    const struct {
        Vec3f fromTop;
        bool lands;
    } cases[] = {
        {{0.19f, 0.24f, 0}, true}, {{0, -0.24f, 0.19f}, true}, {{0, 0.26f, 0}, false}, {{0.15f, 0, 0.15f}, false}};
    for (const auto& [fromTop, lands] : cases)
        EXPECT_EQ(ball.CanLand(start + VEC3F_UP * 0.265f + fromTop, {}), lands) << fromTop.x << " " << fromTop.y;

    // The member can't be reached from outside. A derived struct may form a pointer to it, which
    // has the base class's type and so works on any Creatures_G. No Skittle is ever made.
    struct Skittle : Creatures_G {
        static void MakeOf(Creatures_G& creature) { creature.*& Skittle::abilities |= CreatureCan::BallImpactable; }
    };
    Mount();
    Creatures_G& skittle = Enter<Creatures_G>("Creatures_G", start + Vec3f(0, 0, 0.7f));
    Skittle::MakeOf(skittle);
    skittle.GetMover()->Deactivate();
    skittle.EnableFlag(AgentFlag::StaysSuspended);
    // It must not be an obstacle, so that the event comes from the ball's own check for creatures.
    skittle.GetMover()->DisableNodeFlag(NodeFlag::Collides);
    nib.Steer(VEC3F_FRONT);
    ASSERT_TRUE(play.Until([&] { return skittle.GetMover()->HasEvent(CreatureEvent::BallHit); }, 90)) << nib;
    EXPECT_GT(skittle.GetMover()->ImpactVector.z, 0.9f);
    EXPECT_NEAR(yarn.GetPos().z, start.z + 0.6f, 0.05f);
}

TEST_F(Croquet, ABallWithoutASphereIsReportedAndStaysWhereItIs) {
    const Vec3f place = Place("HOOP1").Where();
    // Counted before the new agent is made, so that the last check shows that it hasn't stayed in
    // the list.
    const s32 balls = IT_BallWalk_G::instances.GetSize();
    const Game_ZHdl& game = nib.Agent().GetGame();
    // The hoop gets the ball's class, but has no sphere to roll on.
    game.Get()->CreateAgentForNode(FindNode("HOOP1"), Name_Z("YARN"));
    BallOf("HOOP1").RegisterWithGame(game);
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr(": it can't roll"));
    Begin(place + Vec3f(0, 0, -0.5f));
    play.Frames(5);
    EXPECT_EQ(Place("HOOP1").Where(), place);
    EXPECT_EQ(IT_BallWalk_G::instances.GetSize(), balls);
}

TEST_F(Croquet, TwoRidersBounceOffEachOtherAndCannotGetOff) {
    ASSERT_TRUE(play.Run("PlayLevelMulti GARDEN NIB NIB"));
    Hero rival(play, 1);
    ASSERT_TRUE(play.Until([&] { return rival.Exists(); }, 2000) && play.UntilIn("GARDEN"));
    ASSERT_TRUE(play.Until(nib.Stands()));
    nib.PutAt(Place("YARN") + Vec3f(0.4f, 0, 0));
    rival.PutAt(Place("YARN2") + Vec3f(-0.4f, 0, 0));
    const IT_BallWalk_G *left = nib.Mover().ForcePlayerOnNearestBall(),
                        *right = rival.Mover().ForcePlayerOnNearestBall();
    // The level has been loaded again, so the balls are looked up afresh. The fixture's ball and
    // yarn were found before that.
    ASSERT_EQ(left, &BallOf("YARN"));
    ASSERT_EQ(right, &BallOf("YARN2"));

    nib.Steer({-1, 0, 0}), rival.Steer({1, 0, 0});
    ASSERT_TRUE(play.Until([&] { return left->GetMover()->GetSpeed().x < -0.8f; }, 90)) << nib;
    ASSERT_TRUE(play.Until([&] { return left->GetMover()->GetSpeed().x > 0.5f; }, 90)) << nib;
    play.Seconds(0.4f);
    // His stick still points to positive x, yet 0.4 seconds after the bounce he is still moving
    // the other way.
    EXPECT_LT(right->GetMover()->GetSpeed().x, -0.3f) << "the rival's stick does nothing for a moment";
    nib.Press(Pad::A);
    play.Frames(3);
    // In a ride alone, the same button makes him jump off and the ball burst.
    EXPECT_EQ(nib.GetState(), State::BALLWALKING);
}

} // namespace
