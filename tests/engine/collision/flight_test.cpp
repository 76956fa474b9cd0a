// Things that are carried and thrown, and many small ones that fly at once.
#include "FlatGround.h"
#include "GameLevel.h"
#include "ObjectBankManager_Z.h"
#include "ObjectsBounce_Z.h"
#include "Throwable_Z.h"
#include "VectorMatchers.h"
#include "Walker.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A ball at rest keeps a gap of 0.01 to the ground, so its centre is 0.11 above it.
constexpr f32 Radius = 0.1f, Resting = Radius + 0.01f, Frame = 1.0f / 60, Degree = Pi / 180;
// Hear looks at the ids from msg_carries to msg_sting, so a new message belongs before msg_sting
// to be recorded.
enum : s32 { msg_ouch = 100, msg_sting };

/// An endless plane, which is solid below its node.
struct Plane : Object_Z {
    Plane() { sphere = {VEC3F_NULL, 20}, flags = ObjectFlag::NoDrawGrid, geometryType = ROTSHAPE_Z; }
    bool GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& way, ColLineResult_Z& hit,
                                  ColMasks masks) override {
        const Vec3f up = node->GetWorldRotation() * VEC3F_UP;
        // `gap` is how far the sphere is from the plane along its normal, and `closing` how much
        // of that is covered per unit of the way. Straight down from height 1 with radius 0.1, the
        // gap is 0.9 and closing is 1, so a way shorter than 0.9 misses. A way along the plane or
        // out of it never hits.
        const f32 gap = (way.Origin - node->GetWorldTranslation()) * up - way.Radius, closing = -(way.Direction * up);
        if (masks.Excludes(kind) || closing <= 0 || gap > way.Length * closing) return false;
        // A sphere that already reaches into the plane touches at once, at distance 0, and not
        // behind its start.
        const f32 distance = Max(gap, 0.0f) / closing;
        // Several planes write into the same hit, so a farther one must not replace a nearer one.
        if (!hit.IsNearer(distance)) return false;
        // The point is where the centre of the sphere is at the contact, not where the plane is
        // touched. The checks of contact points count on this.
        hit.Point = Vec4f(way.At(distance)), hit.Normal = Vec4f(up), hit.Dist = distance;
        hit.Flags = kind | PrimitiveFlag::Solid, hit.Node = node, hit.Object = this;
        return hit.Hit = true;
    }
    // Masks that exclude one of these flags pass through the plane, and a hit reports them. With 0
    // no mask excludes it.
    u64 kind = 0;
};

/// Records the messages that it gets. Nothing is drawn in these tests, so the game would suspend the toy without
/// KeptBySuspend.
class Toy : public Throwable_Z {
    AGENT_Z(Toy, Throwable_Z, &Toy::Hear);

public:
    Toy() { EnableFlag(AgentFlag::KeptBySuspend); }
    virtual void Hear() {
        for (s32 id = msg_carries; id <= msg_sting; ++id)
            if (Message(id) && id != msg_game_activated) heard.push_back(id);
    }
    void ThrowEnd() override { ++landings; }
    // Only notes the index, so that a test can see which objects ended and in which order.
    void RemoveObjectMove(s32 index) override { removed.push_back(index); }

    ObjectThrow_Z& Mover() const { return *GetThrowMove(); }
    ObjectThrow_ZHdl MoverHandle() const { return ObjectThrow_ZHdl(GetObjectMove()); }
    Node_Z& Node() const { return *GetNode().Get(); }
    void Throw(const ObjectMoveData_Z& data) {
        Mover().UnLinkThrow(data);
        Send(msg_thrown, this);
    }

    std::vector<s32> heard, removed;
    s32 landings = 0;
};

struct Flight : testing::Test {
    Flight() {
        game.Activate(0, 1);
        floor = &AddPlane("FLOOR", VEC3F_NULL, QUAT_NULL);
    }
    Node_Z& AddPlane(const char* name, const Vec3f& place, const Quat& turn, u64 kind = 0) {
        Plane& plane = *world.Enter(new Plane, name).Get();
        plane.kind = kind;
        Node_Z& node = world.AddNode(name, &root, place);
        node.SetRotation(turn);
        node.SetObject(&plane);
        // The plane reads the world place and rotation of its node, so these must be up to date
        // before anything flies.
        root.Update();
        return node;
    }
    /// Adds a wall at x = 1 that faces towards -X.
    Node_Z& AddWall() { return AddPlane("WALL", VEC3F_RIGHT, Quat(90 * Degree, VEC3F_FRONT)); }
    Toy& AddToy(const char* name, const Vec3f& place) { return AddWalker<Toy>(game, name, place, Radius); }
    /// How many times the toy hits a floor before it comes to rest; -1 if it is still flying after `frames` frames.
    s32 CountBounces(Toy& toy, s32 frames = 600) {
        for (s32 bounces = 0; frames-- > 0;) {
            world.Run();
            bounces += toy.Mover().HasFlag(MoverFlag::HitFloor);
            // One more frame runs before the count is returned, so callers see the world a frame
            // after the ball came to rest.
            if (!toy.Mover().HasFlag(MoverFlag::Thrown)) return world.Run(), bounces;
        }
        return -1;
    }

    // The members are made in this order, and each needs those before it: the root comes from the
    // level, and the game takes the world and the level.
    World world;
    World_Z* level = AddWorld("ATTIC");
    Node_Z& root = *level->GetRoot().Get();
    Game_Z& game = AddGame(world, level);
    Node_Z* floor;
};

TEST_F(Flight, ABallBouncesUntilItIsTooSlowOrHasBouncedEnough) {
    // The ball falls 1.3 units, and hits the floor at 5 units a second.
    for (const auto& [factor, stopSpeed, bounces] :
         {std::tuple(0.0f, 0.0f, 1), {0.5f, 2, 3}, {0.95f, 0, 11}, {1, 0, -1}}) {
        Toy& ball = AddToy("BALL", {0, 1.4f, 0});
        ball.Throw({.floorFactor = factor, .stopSpeed = stopSpeed});
        // With factor 0.5 the ball hits at about 5, 2.5 and 1.25 units a second, and the third hit
        // is below the stop speed of 2. With 0.95 and no stop speed, the number of bounces ends
        // the flight. With 1 it loses nothing and still flies after 20 seconds.
        EXPECT_EQ(CountBounces(ball, 1200), bounces) << factor;
        if (bounces < 0) continue;
        EXPECT_THAT(ball.Mover().GetPos(), IsAt(0, Resting, 0));
        // A ball at rest becomes a son of the node that it lies on, so it moves along with it.
        EXPECT_EQ(ball.Node().GetParent(), floor);
        EXPECT_EQ(ball.landings, 1);
    }
}

TEST_F(Flight, AWallSendsABallBackByItsFactor) {
    AddWall();
    Toy& ball = AddToy("BALL", {0, 1, 0});
    ball.Throw({.gravity = 0, .wallFactor = 0.5f, .velocity = {150, 0, 0}});
    world.Run();
    EXPECT_THAT(ball.Mover().GetSpeed(), IsAt(-50, 0, 0)) << "no throw is faster than 100";
    // The wall stops the centre at 1 - 0.11 = 0.89. Of the 1.67 units of this frame, 0.78 are
    // left, and half of that leads back, to about 0.5.
    EXPECT_NEAR(ball.Mover().GetPos().x, 0.89f - (100 * Frame - 0.89f) / 2, 1e-3f);
    EXPECT_TRUE(ball.Mover().HasFlag(MoverFlag::Repelled));
}

TEST_F(Flight, ABallInANarrowGapStopsAfterSixContacts) {
    AddWall();
    AddPlane("OTHER_WALL", {0.75f, 0, 0}, Quat(-90 * Degree, VEC3F_FRONT));
    // Between the walls the centre can only be from 0.86 to 0.89, while a frame at this speed
    // covers 1.67 units, enough for more than fifty contacts. The first is at 0.89 and the sixth
    // at 0.86, where the ball stays for this frame.
    Toy& ball = AddToy("BALL", {0.87f, 1, 0});
    ball.Throw({.gravity = 0, .wallFactor = 1, .velocity = {100, 0, 0}});
    world.Run();
    EXPECT_THAT(ball.Mover().GetPos(), IsAt(0.86, 1, 0));
}

TEST_F(Flight, ABallOnASlopeTiltsAndMovesAlongWithIt) {
    const Quat tilt(30 * Degree, VEC3F_FRONT);
    Node_Z& slope = AddPlane("SLOPE", {0, 5, 0}, tilt);
    Toy& ball = AddToy("BALL", {0, 6, 0});
    // With factor 0 the ball keeps no speed from the first hit, so it stays where it lands.
    ball.Throw({.floorFactor = 0});
    ASSERT_EQ(CountBounces(ball), 1);
    world.Run(15);
    EXPECT_THAT(ball.Node().GetWorldRotation() * VEC3F_UP, IsAt(tilt * VEC3F_UP));
    EXPECT_THAT(ball.Mover().GetTiltedUp(), IsAt(Quat(20 * Degree, VEC3F_FRONT) * VEC3F_UP));
    EXPECT_EQ(ball.Node().GetParent(), &slope);

    // The slope must stop colliding first, or the ball would land on it again. Then the ball is
    // told that its ground is gone. The fall of 5 units takes about a second, so 90 frames are
    // enough.
    slope.DisableFlag(NodeFlag::Collides);
    ball.Mover().FatherUnLinked();
    world.Run(90);
    EXPECT_EQ(ball.Node().GetParent(), floor) << "it falls, and stays on the floor";
}

TEST_F(Flight, NoBallComesToRestOnTheSphereOfAThing) {
    AddPlane("HEAD", {0, 1, 0}, QUAT_NULL, ColKind::LodSpheres);
    Toy& ball = AddToy("BALL", {0, 2, 0});
    // The floor factor of 0 would end the flight at the first hit if the head counted as a floor.
    // It counts as a wall, and the wall factor of 1 keeps the ball bouncing.
    ball.Throw({.floorFactor = 0, .wallFactor = 1});
    EXPECT_EQ(CountBounces(ball, 120), -1);
    // Without this flag the ball passes through the head and comes down on the floor.
    ball.Mover().DisableFlag(MoverFlag::HitsThings);
    EXPECT_EQ(CountBounces(ball), 1);
    EXPECT_EQ(ball.Node().GetParent(), floor);
}

TEST_F(Flight, EveryoneHearsOnceOfAHitOnTheTarget) {
    Toy &ball = AddToy("BALL", {0, 1, 0}), &thrower = AddToy("CHILD", {-1, 1, 0}), &target = AddToy("CAT", {3, 1, 0});
    // The wall acts for the cat, so the ball strikes its target at x = 1 although the cat itself
    // is at x = 3.
    AddWall().SetAgent(Agent_ZHdl(target.GetHandle()));
    // The active message goes from the ball to what it hits, and the passive one from what is hit
    // back to the ball.
    ball.SetCollisionMessageContactActive(msg_ouch);
    target.SetCollisionMessageContactPassive(msg_sting);
    ball.Throw({.gravity = 0, .velocity = {5, 0, 0}, .thrower = thrower.MoverHandle(), .target = target.MoverHandle()});
    // The ball reaches the wall after about 11 frames. The frames left would show a message that
    // is sent twice.
    world.Run(20);

    EXPECT_THAT(ball.heard, ElementsAre(msg_thrown, msg_struck_target, msg_struck_partner, msg_struck, msg_sting));
    EXPECT_THAT(thrower.heard, ElementsAre(msg_struck_target, msg_struck_partner, msg_throw_struck));
    EXPECT_THAT(target.heard, ElementsAre(msg_ouch));
    s32 message;
    // The hit uses up the contact message, so a later contact wouldn't send it again.
    EXPECT_FALSE(ball.GetCollisionMessageContactActive(message));
}

TEST_F(Flight, AStuckBallHearsWhenNothingTouchesIt) {
    Toy& ball = AddToy("BALL", {0, 1, 0});
    ball.Mover().EnableFlag(MoverFlag::Stuck);
    world.Run(4);
    EXPECT_THAT(ball.heard, ElementsAre(msg_way_free));
}

TEST_F(Flight, AFlyingBallIsNeverSuspended) {
    Toy& ball = AddToy("BALL", {0, 1, 0});
    ball.Throw({.floorFactor = 0});
    world.Run();
    // Toys start with this flag. From here on, only the flight itself can keep the ball from being
    // suspended.
    ball.DisableFlag(AgentFlag::KeptBySuspend);
    EXPECT_EQ(CountBounces(ball), 1);
    world.Run();
    EXPECT_FALSE(ball.Mover().IsActive()) << "at rest and out of sight";
}

TEST_F(Flight, ACarriedBallGetsItsShadowAndVolumesBackWhenItIsLetGo) {
    Toy &ball = AddToy("BALL", {0, 1, 0}), &first = AddToy("CHILD", {1, 1, 0}), &second = AddToy("THIEF", {2, 1, 0});
    // Taken before the throw, so the comparison at the end also shows that the ball doesn't go on
    // flying when it is let go.
    const u64 own = ball.Mover().GetFlag();
    ball.Throw({});
    first.Mover().SetCarrying(ball.MoverHandle());
    EXPECT_FALSE(ball.Mover().HasFlag(MoverFlag::Thrown | MoverFlag::Shadow | MoverFlag::Volumes));

    // The thief takes the ball without the first carrier letting go. That one loses its link to
    // the ball and is told so.
    second.Mover().SetCarrying(ball.MoverHandle());
    world.Run(5);
    EXPECT_THAT(ball.Mover().GetPos(), IsAt(0, 1, 0)) << "it doesn't fall";
    EXPECT_FALSE(first.Mover().GetCarried().IsValid());
    EXPECT_THAT(first.heard, ElementsAre(msg_let_go));
    EXPECT_THAT(second.heard, IsEmpty());

    // The ball ends it from its own side, and the link of its carrier must go too.
    ball.Mover().SetCarrier({});
    EXPECT_FALSE(second.Mover().GetCarried().IsValid());
    EXPECT_EQ(ball.Mover().GetFlag(), own);
    EXPECT_TRUE(ball.Node().HasFlag(NodeFlag::Collides));
}

/// Moves several balls, each with a node of its own. A test adds the balls with `Add`, and moves them with `Step`.
template <class Base>
struct Marbles : Base {
    using Base::bank;
    using Base::objects;
    // Takes a node from the bank, puts it in place and hands the marble to the mover, whose index
    // it returns. gData.ObjectBankMgr must be set before.
    s32 Add(Node_Z& root, const Vec3f& place, ObjectMove marble) {
        marble.node = gData.ObjectBankMgr->GetNode();
        marble.node.Get()->SetTranslation(place);
        // This replaces any flags that the caller has set; a test that needs others changes them
        // afterwards.
        marble.flags = MoverFlag::HitsWorld;
        root.AddSon(marble.node, false);
        root.Update();
        return this->AddObjectMove(marble);
    }
    bool GetSphere(Sphere_Z& sphere, MoverSphere_Z, s32 index) const override {
        sphere = {this->GetPos(index), Radius};
        return true;
    }
    // Does by hand what a frame does for the marbles: one Update for all, then for each its new
    // place, the search for contacts on the way there, and the placing. Agents don't run here, so
    // a test needs world.Run for messages to be heard.
    void Step(World_Z& level, s32 frames) {
        for (; frames > 0; --frames) {
            this->Update(Frame);
            for (s32 i = objects.FindFirst(); i >= 0; i = objects.FindNext(i)) {
                WorldZone_Z zone(level);
                // The old place has to be kept before the new one is computed, because the
                // contacts are searched between the two.
                MoveStep_Z step{.previous = this->GetPos(i)};
                this->ComputeNewPos(step, Frame, i);
                // The marble's own collision is off during the search, so that it doesn't hit
                // itself, and is restored through the same zone.
                this->DisableCollision(Frame, i);
                this->UpdateCollision(zone, step, Frame, i);
                this->Place(step, Frame, i);
                this->RestoreCollision(zone);
            }
            // World places are updated once, after all marbles have moved.
            level.GetRoot().Get()->Update();
        }
    }
};

struct ManyFlights : Flight {
    ManyFlights() { gData.ObjectBankMgr = &banks; }
    // The bank manager is a member, so the global pointer must not outlive it.
    ~ManyFlights() override { gData.ObjectBankMgr = nullptr; }
    template <class Base>
    Marbles<Base>& NewMarbles() {
        Marbles<Base>& marbles = *world.Enter(new Marbles<Base>, "MARBLES").Get();
        marbles.SetAgent(Agent_ZHdl(bag.GetHandle()));
        return marbles;
    }

    ObjectBankManager_Z banks;
    Toy& bag = AddToy("BAG", {-3, 1, 0});
};

TEST_F(ManyFlights, EachMarbleEndsAfterItsTimeOrFirstContactAndReturnsItsNode) {
    auto& marbles = NewMarbles<ObjectsMove_Z>();
    marbles.bank = banks.UseBank(Name_Z("MARBLES"));
    marbles.SetObjectMessage(msg_ouch);
    marbles.Add(root, {0, 1, 0}, {});
    marbles.Add(root, {1, 1, 0}, {.speed = {0, -3, 0}, .secondPartner = bag.MoverHandle()});
    marbles.Add(root, {2, 1, 0}, {.liveTime = 0.1f});
    // Taken now, because the marble gives its node back when it ends.
    const Node_ZHdl falling = marbles.GetNode(1);

    // In half a second, marble 2 ends after its 0.1 s, and marble 1 falls 0.9 units at 3 a second
    // and lands after 0.3 s. Marble 0 has neither speed nor a time limit, and stays until Shut.
    marbles.Step(*level, 30);
    world.Run();
    EXPECT_THAT(bag.removed, ElementsAre(2, 1));
    EXPECT_THAT(bag.heard, ElementsAre(msg_struck_partner, msg_ouch));
    EXPECT_EQ(bag.GetMessageParam(), 1) << "the index of the marble";
    EXPECT_THAT(marbles.GetCollideData(1).point, IsAt(1, Radius, 0));
    // The bank gives out first the node that came back last, which is that of marble 1.
    EXPECT_EQ(banks.GetNode(), falling);

    marbles.Shut();
    EXPECT_FALSE(marbles.HasObjects());
}

TEST_F(ManyFlights, EachMarbleFindsItsOwnGroundAndFallsWhenThatIsRemoved) {
    world.AddNode("RUG", &root).SetObject(world.Enter(new FlatGround(PrimitiveFlag::Solid), "RUG").Get());
    auto& marbles = NewMarbles<ObjectsBounce_Z>();
    for (const f32 height : {1.0f, 20.0f}) {
        const s32 i = marbles.Add(root, {0, height, 0}, {});
        // These flags replace those from Add. At rest, a marble stays in place until its ground is
        // removed.
        marbles.objects[i].flags = MoverFlag::Shadow | MoverFlag::AtRest;
        Node_Z& node = *marbles.GetNode(i).Get();
        node.EnableFlag(NodeFlag::CastsShadow | NodeFlag::Drawn);
        WorldZone_Z zone(*level);
        marbles.UpdateShadow(zone, Frame, i);
        // The rug is close enough below the marble at height 1 to take a shadow, but not below the
        // one at 20. The request flag goes in both cases, so the search is made once.
        EXPECT_EQ(node.HasFlag(NodeFlag::CastsShadow), height < 10) << height;
        EXPECT_FALSE(marbles.objects[i].HasFlag(MoverFlag::Shadow));
    }
    EXPECT_TRUE(marbles.IsVisible());
    // Asking clears the mark, so each answer covers only the time since the one before.
    EXPECT_FALSE(marbles.IsVisible()) << "none was drawn since";

    // Marble 0 is put on the floor and then told that the floor is gone, so it returns to the root
    // and falls. Nobody tells marble 1, which stays at 20.
    marbles.ChangeLink(marbles.GetNode(0), floor, true);
    marbles.FatherUnLinked(0);
    marbles.Step(*level, 10);
    EXPECT_EQ(marbles.GetNode(0).Get()->GetParent(), &root);
    EXPECT_LT(marbles.GetPos(0).y, 0.9f);
    EXPECT_EQ(marbles.GetPos(1).y, 20);
}

TEST_F(ManyFlights, MarblesBounceByTheirOwnFactorsAndEndWithAReset) {
    AddWall();
    auto& marbles = NewMarbles<ObjectsBounce_Z>();
    // This one meets the wall at 3, above its stop speed of 2, and keeps its whole speed. The next
    // meets it at 1.5 and leaves at 0.75.
    marbles.Add(root, {0, 1, 0}, {.speed = {3, 0, 0}, .wallFactor = 0.5f, .stopSpeed = 2});
    marbles.Add(root, {0.5f, 2, 0}, {.speed = {1.5f, 0, 0}, .wallFactor = 0.5f, .stopSpeed = 2});
    marbles.Add(root, {0, 1, 1}, {.speed = {0, -4, 0}, .floorFactor = 0.5f, .stopSpeed = 2});
    // It lands at about 4, bounces up at 2, and comes down again at 2, below its stop speed of 3,
    // so it rests. That takes about 0.9 s, and 70 frames are 1.17 s.
    marbles.Add(root, {0, 1, 2}, {.acceleration = {0, -9, 0}, .floorFactor = 0.5f, .stopSpeed = 3});
    marbles.Step(*level, 70);

    EXPECT_THAT(marbles.GetLastEffectiveSpeed(0), IsAt(-3, 0, 0)) << "a wall only slows marbles below their stop speed";
    EXPECT_THAT(marbles.GetLastEffectiveSpeed(1), IsAt(-0.75, 0, 0));
    EXPECT_THAT(marbles.GetLastEffectiveSpeed(2), IsAt(0, 2, 0)) << "one bounce damps once";
    EXPECT_THAT(marbles.GetPos(3), IsAt(0, Resting, 2));
    EXPECT_EQ(marbles.GetNode(3).Get()->GetParent(), floor);

    marbles.Reset();
    EXPECT_FALSE(marbles.HasObjects());
}

} // namespace
