// Characters in the attic: they stand, walk along things, ride, climb, carry and throw.
#include "ABC_Message_Engine.h"
#include "ABC_ScriptManager.h"
#include "ActorData_Z.h"
#include "AnimationManager_Z.h"
#include "BoxContacts.h"
#include "Camera_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "Game_Z.h"
#include "LodAgent_Z.h"
#include "LodData_Z.h"
#include "Lod_Z.h"
#include "ObjectQueries.h"
#include "QueryMasks.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "Skel_Z.h"
#include "VectorMatchers.h"
#include "Worlds.h"

namespace {

/// What the agents heard about carrying, in order.
std::vector<s32> heard;

// The list of messages is shared by all agents of a test, so it shows what the carrier and the
// carried thing heard together.
template <class Base>
struct Listening : Base {
    Listening() { this->EnableFlag(AgentFlag::KeptBySuspend); } // so that it also runs where no camera sees it
    void Note() {
        for (s32 id : {msg_carries, msg_let_go, msg_taken, msg_in_hand, msg_thrown, msg_throw_ended})
            if (this->Message(id)) heard.push_back(id);
    }
};

class Acrobat : public Listening<LodAgent_Z> {
    AGENT_Z(Acrobat, LodAgent_Z, &Acrobat::Hear);
    void Hear() {
        Note();
        // The message only carries a number, by which the animation manager finds the details.
        // They are copied, so that a test can look at them some frames later.
        if (Message(msg_bones_touch)) struck = gData.AnimMgr->GetSkelMessage(s32(GetMessageParam()));
    }
    SkelMessage_Z struck;
};

class Toy : public Listening<Throwable_Z> {
    AGENT_Z(Toy, Throwable_Z, &Toy::Hear);
    void Hear() { Note(); }
};

// Unlike the other two classes, this one has no method that hears messages, so a cart adds nothing
// to the list.
class Cart : public Listening<LodAgent_Z> {
    AGENT_Z(Cart, LodAgent_Z);
    Cart() { EnableFlag(AgentFlag::VehicleMover); }
};

// A quaternion holds the sine and cosine of half the angle. For 90 degrees both are those of 45
// degrees, 0.70710677.
const Quat ToTheLeft(0, 0.70710677f, 0, 0.70710677f); // turns a character to its left: from +Z to +X

struct Characters : testing::Test {
    Characters() {
        // The list outlives a test, so what an earlier one left in it has to go.
        heard.clear();
        EXPECT_TRUE(play.Until([] { return gData.GameMgr->IsCameraUser(0); }));
        RegisterAgents<Acrobat, Toy, Cart>();
        Do("SwitchCameraUser 0"); // switches the free camera off, because it holds the player still
    }
    // Whatever else a test checks, it also fails if the play has collected a complaint by its end.
    ~Characters() override { EXPECT_EQ(play.complaints, ""); }

    static Game_Z& Game() { return *gData.GameMgr->GetGame(0); }
    static LodMove_Z& Nib() { return *Game().GetPlayerMove(0).Get(); }
    void Do(const char* line) {
        gData.Cons->InterpCommandLine(line);
        play.Frames(3);
    }

    /// Adds a character that looks like Nib, on the ground there.
    static LodMove_Z& Enter(const Vec3f& place, const Quat& rotation = QUAT_NULL, const char* cls = "Acrobat") {
        const LodAgent_ZHdl agent(Game().CreateAgentForSystemObject(Name_Z("NIB"), Name_Z(cls), 0));
        // The agent is restored before its mover is fetched and placed.
        agent.Get()->Restore();
        LodMove_Z& mover = *agent.Get()->GetLodMove().Get();
        mover.SetAtGroundAndRot(Game().GetWorld(), place, rotation, 0.1f, 1);
        return mover;
    }
    /// Moves a character over the ground at that speed, and presses it down lightly.
    void Walk(LodMove_Z& mover, const Vec3f& speed, f32 seconds) {
        mover.EnableFlag(MoverFlag::SticksToGround);
        mover.GetLastEffectiveSpeed() = speed + VEC3F_DOWN * 0.5f;
        // The time is the mover's own. The margin of 0.001 keeps a rounding error from adding one
        // more frame, which would matter for the places that tests expect.
        const f32 end = mover.GetLocalTime() + seconds;
        play.Until([&] { return mover.GetLocalTime() > end - 0.001f; });
        // Without this the character would walk on during the frames that a test plays afterwards.
        mover.GetLastEffectiveSpeed() = VEC3F_NULL;
    }

    EnginePlay play;
};

} // namespace

TEST_F(Characters, NibStandsOnHisPlotAndIsPushedOutOfTheBox) {
    EXPECT_THAT(Nib().GetPos(), IsAt(Find("Plot1").GetWorldTranslation()));
    EXPECT_TRUE(Nib().HasFlag(MoverFlag::OnGround));

    const Vec3f heading = Nib().GetRot() * VEC3F_FRONT;
    // This place is too near to the box, whose side lets him come no closer than z 0.74. He is
    // pushed back by 0.04.
    Do("PlayerGotoCoord 1 0 0.78");
    EXPECT_THAT(Nib().GetPos(), IsAt(1, 0, 0.74));
    // The product of two directions is the cosine of the angle between them, so 0.99 allows about
    // 8 degrees.
    EXPECT_GT(Nib().GetRot() * VEC3F_FRONT * heading, 0.99f) << "he doesn't look back to where he was";

    Do("REsetGame 1");
    EXPECT_THAT(Nib().GetPos(), IsAt(Find("Plot1").GetWorldTranslation()));
}

TEST_F(Characters, SlideAlongAWallAndNeverPassIt) {
    LodMove_Z& walker = Enter({0.85f, 0, 0.6f});
    // The way along the wall is free: x goes from 0.85 to 0.85 + 0.25 = 1.1. Z would reach 1.1
    // too, but the box stops it at 0.74.
    Walk(walker, {0.25f, 0, 0.5f}, 1);
    EXPECT_NEAR(walker.GetPos().x, 1.1f, 0.02f);
    EXPECT_NEAR(walker.GetPos().z, 0.74f, 0.003f);
    EXPECT_TRUE(walker.HasFlag(MoverFlag::HitWall));
    EXPECT_TRUE(walker.HasFlag(MoverFlag::KeptGround));

    // At this speed he would go 3 units in 0.2 seconds, far past the box's near side. A check of
    // his last place alone could miss it.
    Walk(walker, {0, 0, 15}, 0.2f);
    EXPECT_NEAR(walker.GetPos().z, 0.74f, 0.003f) << "at a run, too";
    Walk(walker, {0, 0, -0.5f}, 0.2f);
    EXPECT_FALSE(walker.HasFlag(MoverFlag::HitWall));
}

TEST_F(Characters, DontWalkThroughEachOther) {
    LodMove_Z &walker = Enter({0, 0, -0.5f}), &other = Enter({0, 0, -0.2f});
    // The walker would get to z 0, beyond the other one at -0.2. His height is checked as well,
    // because climbing onto the other would also keep them apart.
    Walk(walker, {0, 0, 0.5f}, 1);
    EXPECT_GT(other.GetPos().z - walker.GetPos().z, 0.1f);
    EXPECT_NEAR(walker.GetPos().y, 0, 0.002f);
}

TEST_F(Characters, NibStartsTheLiftAndRidesUpInItsLight) {
    Node_Z& nib = *Nib().GetNode().Get();
    EXPECT_EQ(nib.GetLight(), Find("FLOOR").GetLight());
    // He is put onto the lift while it is down. It needs a few seconds to carry him from 0.12 to
    // 0.625.
    Do("PlayerGotoCoord -2.6 0.12 0.2");
    play.Seconds(5.2f);
    EXPECT_THAT(Nib().GetPos(), IsAt(-2.6, 0.625, 0.2));
    EXPECT_EQ(nib.GetLight(), Find("LIFT").GetLight());
    EXPECT_NE(nib.GetLight(), Find("FLOOR").GetLight());

    Walk(Nib(), {0, 0, 0.4f}, 1);
    EXPECT_THAT(Nib().GetPos(), IsAt(-2.6, 0.625, 0.6)) << "he has stepped onto the bookcase";
}

TEST_F(Characters, NibsLightBlendsAndHisShadowShrinksAsHeRises) {
    const ActorData_Z& actor = *LodData_Z::Of(Nib().GetNode().Get())->GetActorData();
    // Both colours are copied before he moves, because the actor's light changes while the test
    // watches it.
    const Vec3f cold = actor.Light.Values.Color, warm = Find("LIFT").GetLight()->Values.Color;
    // Do would play three frames, and the blend could begin in them unseen. The command is
    // therefore given directly.
    gData.Cons->InterpCommandLine("PlayerGotoCoord -2.6 0.12 0.2");
    ASSERT_TRUE(play.Until([&] { return actor.Light.Values.Color != cold; }, 5));
    const f32 begun = gData.Time;
    // The blend comes close to the warm colour step by step, so a small distance counts as having
    // arrived.
    ASSERT_TRUE(play.Until([&] { return (actor.Light.Values.Color - warm).GetNorm() < 1e-4f; }, 30));
    EXPECT_NEAR(gData.Time - begun, 0.2f, 0.05f);

    Sphere_Z caster;
    Do("PlayerGotoCoord 0 1.05 0"); // into the air, so that his shadow shrinks
    ASSERT_TRUE(Lod_Z::Of(Nib().GetNode().Get())->GetWorldShadowSphere(Nib().GetNode().Get(), caster));
    EXPECT_NEAR(actor.ShadowSize / caster.Radius, 0.75f, 0.01f);
}

TEST_F(Characters, NibIsPutThreeUnitsInFrontOfTheCamera) {
    // The matrix is copied before the command, so a camera that moves afterwards doesn't change
    // what is expected. Row 2 is the direction in which the camera looks.
    const Mat4x4 camera = Game().GetCameraNode(0).Get()->GetWorldMatrix();
    const Vec3f ahead = camera.GetTranslation() + camera.Row(2) * 3;
    gData.Cons->InterpCommandLine("SetPersoCamera 0");
    EXPECT_THAT(Nib().GetPos(), IsAt(ahead.x, 0.3992, ahead.z)) << "he is on the box that stands there";
}

TEST_F(Characters, TheLedgeShowsABoxHowDeepItHasSunkIn) {
    Node_Z& ledge = Find("LEDGE");
    // The ledge's top is at 0.4. The box reaches 0.15 down from its centre at 0.45, so its bottom
    // is at 0.3, which is 0.1 too deep.
    const Vec3f centre = {3.4f, 0.4f + 0.15f - 0.1f, -0.5f};
    FastBox_Z box;
    box.Set({1, 0, 0}, {0, 1, 0}, {0, 0, 1}, centre, VEC3F_ONE * 0.15f);
    DynArray_Z<TriangleFlag_Z, 8> near;
    ledge.UseObject()->GetCollisionTriangles(&ledge, ledge.GetObjectDatas(), {centre, box.BoundRadius}, near,
                                             SceneryQuery);
    // The box can touch several triangles, and each contact has its own depth. Only the largest
    // tells how far the box has sunk in.
    f32 deepest = 0;
    for (const TriangleFlag_Z& found : near) {
        BoxContacts_Z contacts;
        const s32 count = FastBoxVsTriangle(box, found.Triangle, contacts);
        for (s32 i = 0; i < count; ++i) deepest = Max(deepest, contacts.Depths[i]);
    }
    EXPECT_NEAR(deepest, 0.1f, 0.002f);
}

TEST_F(Characters, WalkUpAndDownASlopeWithoutLeavingIt) {
    LodMove_Z& walker = Enter({3.4f, 0, -2.4f});
    // Two seconds at speed 1 take him from z -2.4 to -0.4, up the slope and onto the ledge.
    Walk(walker, {0, 0, 1}, 2);
    EXPECT_NEAR(walker.GetPos().y, 0.4f, 0.005f);
    // The way back is cut into 20 pieces of 0.1 seconds, so that a short hop off the slope is
    // noticed and not just the state at its end.
    for (s32 i = 0; i < 20; ++i) {
        Walk(walker, {0, 0, -1}, 0.1f);
        ASSERT_TRUE(walker.HasFlag(MoverFlag::OnGround)) << i;
    }
    EXPECT_NEAR(walker.GetPos().y, 0, 0.005f);
}

TEST_F(Characters, CatchTheLedgeAndClimbIt) {
    LodMove_Z& climber = Enter({2.6f, 0, -0.5f}, ToTheLeft);
    const Skel_Z& bones = *climber.GetSkel().Get();
    // The climber clings by these two bones, so they have to be known before he is allowed to
    // catch an edge.
    climber.clingBones[0] = bones.GetNodeIndex(bones.FindNodeByName(Name_Z("LEFTHAND")));
    climber.clingBones[1] = bones.GetNodeIndex(bones.FindNodeByName(Name_Z("RIGHTHAND")));
    EXPECT_FALSE(climber.EndCollisionNode(false)) << "nothing to climb yet";

    climber.EnableFlag(MoverFlag::CatchesEdges);
    climber.GetLastEffectiveSpeed() = VEC3F_UP * 0.5f;
    ASSERT_TRUE(play.Until([&] { return climber.HasFlag(MoverFlag::Clinging); }, 60));
    play.Seconds(1.2f);
    const auto hand = [&](s32 side) { return bones.GetBoneNode(climber.clingBones[side])->GetWorldTranslation(); };
    // The bones' places are relative to the character. The middle between both hands is therefore
    // taken first and then brought into the world by his node's matrix.
    const Vec3f hands = climber.GetNode().Get()->GetWorldMatrix() * ((hand(0) + hand(1)) * 0.5f);
    EXPECT_THAT(hands, IsAt(2.62, 0.35, -0.5)) << "the hands are there whatever the climber's speed was";

    const Vec3f hanging = climber.GetPos();
    // This character stands where the climber would arrive, at x 2.82. The climb is refused and he
    // keeps hanging there until the place is free.
    LodMove_Z& other = Enter({2.85f, 0.4f, -0.5f});
    EXPECT_FALSE(climber.EndCollisionNode(false)) << "another character stands there";
    EXPECT_TRUE(climber.HasFlag(MoverFlag::Clinging));
    other.ResetPosAndRot({3.5f, 0.4f, -0.5f}, QUAT_NULL);
    ASSERT_TRUE(climber.EndCollisionNode(false));
    EXPECT_THAT(climber.GetPos(), IsAt(2.82, 0.4, -0.5));
    // The climb is kept as the way from his new place back to where he hung.
    EXPECT_THAT(climber.climb, IsAt(hanging - climber.GetPos()));
    EXPECT_FALSE(climber.HasFlag(MoverFlag::Clinging | MoverFlag::CatchesEdges));
}

TEST_F(Characters, TakeTheBallAndThrowIt) {
    Node_Z& ball = Find("BALL");
    Game().UnRegisterFromGame(ball.GetAgent());
    ASSERT_TRUE(Game().CreateAgentForNode(&ball, Name_Z("Toy")));
    Toy& toy = static_cast<Toy&>(*ball.GetAgent().Get());
    toy.RegisterWithGame(Game_ZHdl(Game().GetHandle()));
    toy.Restore();

    LodMove_Z& walker = Enter(ball.GetWorldTranslation() + VEC3F_BACK * 0.4f);
    walker.EnableFlag(MoverFlag::PicksUp);
    // The speed is set directly and not by Walk, because he has to go on until he has the ball and
    // not for a fixed time.
    walker.GetLastEffectiveSpeed() = VEC3F_FRONT * 0.5f;
    ASSERT_TRUE(play.Until([&] { return walker.GetCarried().IsValid(); }, 60));
    Walk(walker, {0, 0, 0.2f}, 0.5f);
    // The list is emptied here, so that the messages of the throw can be compared alone. They go
    // to two agents, and the order between those isn't checked.
    EXPECT_THAT(std::exchange(heard, {}), testing::UnorderedElementsAre(msg_carries, msg_taken, msg_in_hand));
    const Vec3f hand = walker.GetSkel().Get()->GetBoneNode(BoneId::Link)->GetWorldTranslation();
    // The link bone's place is relative to the walker, so his matrix brings it into the world
    // before it is compared with the ball.
    EXPECT_THAT(ball.GetWorldTranslation(), IsAt(walker.GetNode().Get()->GetWorldMatrix() * hand));

    walker.DisableFlag(MoverFlag::PicksUp);
    ObjectMoveData_Z data;
    data.gravity = -5, data.floorFactor = 0, data.speed = 1.2f, data.angle = -0.7f;
    walker.ThrowCarrying(data);
    // He lets go at once, while the ball still has to fly for a while before its last message
    // comes.
    EXPECT_FALSE(walker.GetCarried().IsValid());
    play.Seconds(2.4f);
    EXPECT_THAT(heard, testing::UnorderedElementsAre(msg_let_go, msg_thrown, msg_throw_ended));
    EXPECT_EQ(ball.GetParent(), &Find("FLOOR"));
    EXPECT_GT(ball.GetWorldTranslation().z, walker.GetPos().z + 0.25f);
    EXPECT_TRUE(walker.IsOwnerCollisionRestored());
    EXPECT_TRUE(ball.HasFlag(NodeFlag::Collides) && walker.IsNodeFlag(NodeFlag::Collides));
}

TEST_F(Characters, ARiderSteersAVehicleAndSitsOnItsSaddle) {
    LodMove_Z &cart = Enter({1, 0, 0.4f}, QUAT_NULL, "Cart"), &rider = Enter({0, 0, 0});
    Skel_Z& bones = *cart.GetSkel().Get();
    // The saddle's bone must be there, and have its place, before the rider mounts. The seat is
    // found from it.
    ASSERT_TRUE(bones.InsertNode(Name_Z("SELLE"), Name_Z("HIPS")));
    bones.Update();
    rider.SetVehicule(ObjectMove_ZHdl(cart.GetHandle()));
    EXPECT_GT(rider.seat.y, 0.02f);

    // Only the rider is told to walk, but the cart has to move. It would get from z 0.4 to 0.9 if
    // the box didn't stop it at 0.74.
    Walk(rider, {0, 0, 0.5f}, 1);
    EXPECT_THAT(cart.GetPos(), IsAt(1, 0, 0.74)) << "the box stops both";
    EXPECT_THAT(rider.GetNode().Get()->GetWorldTranslation(), IsAt(cart.GetPos() + rider.seat));
    rider.Reset();
    EXPECT_FALSE(rider.GetVehicule().IsValid());
    cart.Reset();
    EXPECT_FALSE(cart.HasFlag(MoverFlag::HitsWorld)) << "the rider collides for both";
}

TEST_F(Characters, AreToldWhichBoneStrikesThem) {
    LodMove_Z &boxer = Enter({0, 0, 0}), &victim = Enter({0, 0, -1});
    // Both characters must be Acrobats, which is what Enter makes unless it is told otherwise.
    const auto struck = [](const LodMove_Z& mover) { return static_cast<Acrobat*>(mover.GetAgent().Get())->struck; };
    // Without this the two would be pushed apart, and the test needs them to overlap.
    boxer.DisableFlag(MoverFlag::HitsWorld);
    victim.DisableFlag(MoverFlag::HitsWorld);
    victim.ResetPosAndRot({0, 0, 0.02f}, QUAT_NULL);
    play.Frames(3);
    EXPECT_FALSE(struck(victim).senderAgent.IsValid()) << "touching isn't striking";

    BoneNode_Z* fist = boxer.GetSkel().Get()->GetColSpheres()[0].Bone;
    // Nothing else changes between the two checks, so this flag alone turns touching into
    // striking.
    fist->EnableBoneFlag(BoneFlag::Strikes);
    play.Frames(3);
    EXPECT_EQ(struck(victim).senderAgent, boxer.GetAgent());
    EXPECT_EQ(struck(victim).sender.bone, fist);
    EXPECT_FALSE(struck(boxer).senderAgent.IsValid());
}

TEST_F(Characters, ThingsStandStillWhileNobodySeesThem) {
    // The constructor has switched the free camera off, and this switches it on again, so that the
    // test can place it.
    Do("SwitchCameraUser 0");
    const auto runsWhenSeenFrom = [&](const char* name, const Vec3f& offset, f32 ahead) {
        const Node_Z& thing = Find(name);
        const Viewport_Z& viewport = gData.MainRdr->GetViewport(0);
        const Vec3f eye = thing.GetWorldTranslation() + offset;
        viewport.GetCamera().Get()->SetFromWorldTrans(eye);
        // With ahead 1 the camera looks at the thing itself. With -1 it looks from the same place
        // in the opposite direction.
        viewport.GetCameraObject()->SetTarget(eye - offset * ahead);
        play.Frames(4);
        const Agent_Z* agent = thing.GetAgent().Get();
        const Manipulator_Z* running = MovingAgent_Z::MoverOf(agent);
        // A thing without a mover, such as one that is only animated, is judged by its animation
        // player.
        return (running ? running : static_cast<const AnimatedAgent_Z*>(agent)->GetPlayer().Get())->IsActive();
    };
    for (const char* name : {"BALL", "DOLL"}) {
        // The distances are about 4.6 and 5.6, so the limit for running lies between them.
        EXPECT_TRUE(runsWhenSeenFrom(name, {0, 1, -4.5f}, 1)) << name;
        EXPECT_FALSE(runsWhenSeenFrom(name, {0, 1, -5.5f}, 1)) << name;
        EXPECT_TRUE(runsWhenSeenFrom(name, {0, 0.5f, -1}, 1)) << name;
        EXPECT_FALSE(runsWhenSeenFrom(name, {0, 0.5f, -1}, -1)) << name << " is behind the camera";
    }
}
