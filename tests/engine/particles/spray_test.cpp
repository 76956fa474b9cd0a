/*
 * Runs particle effects in a small world and checks the particles themselves: when they are
 * emitted, how they move, bounce and age, and when their effect rests or hides. A test describes
 * an emitter with a SprayWriter, adds it with Add or Launch, advances the world by frames and
 * reads the particles through Live. The agent controls replaying, pausing and following, and the
 * expected values are worked out from the numbers in the description. Later tests cover damaged
 * records, collision queries and nodes that follow a bone.
 */
#include "Effect.h"
#include "FigureWriter.h"
#include "Material_Z.h"
#include "Skel_Z.h"
#include "VectorMatchers.h"

using namespace EmitterFlag;

namespace {

struct Sprays : testing::Test {
    // The running number gives each effect a name of its own, FX1, FX2 and so on, so effects in
    // one world don't share their data.
    Effect Add(const SprayWriter& spray, const Vec3f& place = VEC3F_NULL, std::vector<Mat4x4> planes = {}) {
        return Effect(world, "FX" + std::to_string(++count), {{spray}, planes}, place);
    }
    /// Emits one particle, straight up unless the spray says otherwise.
    Effect Launch(SprayWriter spray, const Vec3f& place = VEC3F_NULL, std::vector<Mat4x4> planes = {}) {
        // With a burst limited to one particle, Live().at(0) is the same particle in each frame of
        // its life.
        spray.maxParticles = 1, spray.flags |= Burst;
        Effect effect = Add(spray, place, planes);
        effect.agent.Replay();
        return effect;
    }

    World world;
    s32 count = 0;
};

} // namespace

TEST_F(Sprays, EmitAParticleOnceMoreThanOneIsDue) {
    const Effect drip = Add({.rate = 8, .life = 5});
    std::vector<size_t> counts;
    // Each frame adds 8 * 0.0625 = 0.5 of a particle, exactly, without rounding. After two frames
    // exactly one is due and none is emitted; at 1.5 the first appears, and at 2.5 the second.
    for (s32 frame = 0; frame < 6; ++frame) world.Run(1, 0.0625f), counts.push_back(drip.Live().size());
    EXPECT_EQ(counts, (std::vector<size_t>{0, 0, 1, 1, 2, 2}));
}

TEST_F(Sprays, WaitBurstAndHideAfterTheirLastParticle) {
    // At this rate a duration of 0.01 seconds would yield 0.3 particles. The burst emits the full
    // 30 at once instead.
    const Effect sparks = Add({.rate = 30, .duration = 0.01f, .life = 0.5f, .flags = Burst | StartPaused});
    world.Run(5);
    EXPECT_TRUE(sparks.IsHidden() && sparks.agent.IsPaused());

    // The second round shows that an effect which has ended and hidden itself can be played again.
    for (s32 round = 0; round < 2; ++round) {
        sparks.agent.Replay();
        world.Run(1);
        ASSERT_EQ(sparks.Live().size(), 30u);
        EXPECT_EQ(sparks.Live().back().age, sparks.Live().front().age);
        // With frames of a sixtieth of a second, 26 frames are 0.43 seconds, less than the life of
        // 0.5. The ten that follow bring it to 0.6.
        world.Run(25);
        EXPECT_FALSE(sparks.IsHidden() || sparks.agent.IsPaused());
        world.Run(10);
        EXPECT_TRUE(sparks.IsHidden() && sparks.agent.IsPaused() && sparks.Live().empty());
        EXPECT_EQ(sparks.node.GetWorldSphere().Radius, 1);
    }
}

TEST_F(Sprays, ScaleNewAndAgeingParticlesByTheirCurves) {
    const Effect ball = Launch({.speed = 2,
                                .spin = 1,
                                .duration = 9,
                                .life = 1,
                                .width = 0.5f,
                                .gravity = 4,
                                .emitterCurve = {{0, {2, 3}}},           // life, speed
                                .emissionCurve = {{0, {2, 3, 1, 0.5f}}}, // size, spin, rate, gravity
                                .particleCurve = {{0, {1, 2, 0.5f, 1}}, {1, {3, 2, 0.5f, 0}}},
                                .heightCurve = {{0, 0.25f}},
                                .gravityCurve = {{0, 0.5f}},
                                .emissionColorCurve = {{0, {255, 255, 0}}},
                                .colorCurve = {{0, {255, 51, 255}}}});
    // The curve doubles the life to 2 seconds, so one second is half of it. Small steps keep the
    // error of the summed motion below the tolerance.
    world.Run(1000, 0.001f); // half of its life
    const _ParticleElement_Z p = ball.Live().at(0);
    // The particle rises 3 units at a speed of 2 * 3 * 0.5 and loses 0.5 to a gravity of 4 * 0.5 *
    // 0.5 = 1, which leaves 2.5.
    EXPECT_NEAR(p.position.y, 2 * 3 * 0.5 - 0.5 * (4 * 0.5 * 0.5), 0.01);
    EXPECT_NEAR(p.angle, 3 * 2, 0.01);
    // Halfway between 1 and 3 the size curve gives 2. The emission curve contributes the other 2,
    // so the width is 2 and the height a quarter of it.
    EXPECT_NEAR(p.width, 0.5 * 2 * 2, 0.01);
    EXPECT_NEAR(p.height, 2 * 0.25, 0.01);
    EXPECT_NEAR(p.alpha, 0.5, 0.01);
    // Both colour curves are multiplied: green is 255/255 * 51/255 = 0.2, and blue is 0 because
    // the emission colour has none.
    EXPECT_THAT(p.color, IsAt(1, 0.2, 0));
}

TEST_F(Sprays, StartParticlesInTheirShapeAndKeepThemInTheirSphere) {
    const struct {
        SprayWriter spray;
        // Takes the start relative to the emitter. For the cone, acos(v.y) is the angle from
        // straight up, which may differ from 0.5 by about 0.1. For the disc, v / v.y is the way
        // flown during a rise of one unit, which must end on the axis.
        bool (*fits)(const Vec3f& start, const Vec3f& velocity);
    } Shapes[] = {
        {{.a = 0.5f, .b = 0.1f, .d = 3},
         [](auto& start, auto& v) { return start.GetNorm() < 0.01f && Abs(std::acos(v.y) - 0.5f) < 0.11f; }},
        {{.a = 1, .c = 3, .flags = Rectangle},
         [](auto& start, auto& v) { return Abs(start.x) <= 3 && Abs(start.z) <= 1 && v == VEC3F_UP; }},
        {{.a = 2, .b = 1, .c = 0, .flags = Disc}, // all fly towards one point
         [](auto& start, auto& v) { return start.HGetNorm() <= 2 && (start + v / v.y).HGetNorm() < 0.01f; }},
    };
    for (auto [spray, fits] : Shapes) {
        spray.rate = 1000, spray.flags |= Burst;
        // The emitter stands away from the origin, so confusing local with world positions would
        // show.
        const Effect effect = Add(spray, {10, 0, 0});
        effect.agent.Replay();
        world.Run(30);
        ASSERT_EQ(effect.Live().size(), 256u);
        const Sphere_Z bounds = effect.node.GetWorldSphere();
        f32 widest = 0;
        for (const _ParticleElement_Z& p : effect.Live()) {
            // Going back along the velocity for the whole age finds the start. This holds because
            // these sprays set no gravity and fly straight.
            EXPECT_TRUE(fits(p.position - p.velocity * p.age - Vec3f(10, 0, 0), p.velocity)) << spray.flags;
            EXPECT_LE((p.drawnPosition - bounds.Centre).GetNorm(), bounds.Radius + 0.001f);
            widest = Max(widest, Abs(p.position.x - 10));
        }
        // Particles that all stayed near the middle could pass the checks above, so some must
        // really have spread out.
        EXPECT_GT(widest, 0.2f);
    }
}

TEST_F(Sprays, LetParticlesBounceBackToTheSideTheyCameFrom) {
    Mat4x4 floor = Mat4x4::Identity();
    // The plane lies one unit below the emitter. With the emitter at a height of 5, the floor is
    // at 4.
    floor.SetRow(3, {0, -1, 0});
    const SprayWriter level = {.a = 1.5707964f, .duration = 9, .life = 9, .gravity = 2, .flags = Bounce};
    SprayWriter lively = level;
    // The friction is the share of the speed along the floor that is kept, and the bounce is the
    // share of the speed against it.
    lively.bounce = 0.5f, lively.friction = 0.25f;
    const Effect slides = Launch(level, {0, 5, 0}, {floor}), hops = Launch(lively, {0, 5, 0}, {floor});

    while (world.Run(1), !hops.Live().at(0).bounced) {
    }
    // Falling one unit under a gravity of 2 gives a speed of 2, and half of it is returned
    // upwards. Along the floor, 1 becomes 0.25.
    EXPECT_NEAR(hops.Live()[0].velocity.y, 1, 0.05);
    EXPECT_NEAR(hops.Live()[0].velocity.x, -0.25, 0.01);
    world.Run(200);
    EXPECT_NEAR(slides.Live().at(0).position.y, 4, 0.01);
    EXPECT_NEAR(slides.Live().at(0).velocity.x, -1, 0.01);
    EXPECT_GE(hops.Live().at(0).position.y, 4);
}

TEST_F(Sprays, LeaveTheirParticlesBehindUnlessTheseAreLocal) {
    const Effect smoke = Launch({.speed = 0}), halo = Launch({.speed = 0, .flags = LocalSpace});
    // The particles must exist before the effect moves, as only then can they stay behind.
    world.Run(1);
    for (const Effect* effect : {&smoke, &halo}) effect->agent.SetPos({3, 0, 0});
    world.Run(1);
    EXPECT_THAT(smoke.Live().at(0).drawnPosition, IsAt(0, 0, 0));
    EXPECT_THAT(halo.Live().at(0).drawnPosition, IsAt(3, 0, 0));
}

TEST_F(Sprays, RestWhenSuspendedAndStartEmptyAfterLosingTheirParticles) {
    const Effect drip = Add({.rate = 60}), torch = Add({.rate = 60, .flags = Loop | NeverSuspended});
    world.Run(20);
    drip.agent.Suspend(), torch.agent.Suspend();
    world.Run(20);
    // One particle is due per frame. Suspended after 20 frames, the drip keeps its number, while
    // the torch goes on emitting for 20 more.
    EXPECT_NEAR(f32(drip.Live().size()), 19, 1);
    EXPECT_NEAR(f32(torch.Live().size()), 39, 1);

    // After three seconds without use the items of both effects may be taken back, and Minimize
    // gives them up.
    gData.ParticlesMgr->Update(3);
    gData.ParticlesMgr->Minimize();
    EXPECT_EQ(gData.ParticlesMgr->GetNbItems(), 0);
    drip.agent.Restore();
    torch.agent.Pause();
    world.Run(5);
    // About 5 and not 24: the restored effect starts again from nothing.
    EXPECT_NEAR(f32(drip.Live().size()), 5, 1);
    EXPECT_TRUE(torch.IsHidden());
}

TEST_F(Sprays, SurviveADurationAndALifeOfZero) {
    // Each of these zeros would give infinity or NaN wherever something is divided by it, and the
    // bounding sphere would pass that on.
    const Effect odd = Add({.rate = 32'767, .duration = 0, .life = 0, .wobbleAmplitude = 1, .wobblePeriod = 0});
    world.Run(3);
    EXPECT_TRUE(std::isfinite(odd.node.GetWorldSphere().Radius));
}

TEST_F(Sprays, HaveNoEmittersWhenTheyAreDamaged) {
    const ByteWriter endless = ParticlesWriter{{{.speed = INFINITY}}};
    DataReader_Z in = ReadFrom(endless);
    Particles_Z effect;
    effect.Load(in);
    EXPECT_TRUE(in.IsFailed());
    // A failed load leaves no emitters at all, not a partly read one.
    EXPECT_TRUE(effect.GetEmitters().IsEmpty());

    // A level of detail may combine the data of a particle effect with an object of another class. The data then has no
    // emitters.
    const Object_ZHdl lamp(world.Create("Light_Z", "LAMP"));
    // The temporary Effect ends with this statement, but its node belongs to the world. Its data
    // has one emitter, so the empty list comes from cloning.
    const Handle_Z<ParticlesData_Z> copy(NodeParticles_Z(&Add({}).node).data->Clone(lamp));
    EXPECT_TRUE(copy.Get()->GetEmitters().IsEmpty());
}

TEST_F(Sprays, AreTouchedByQueriesThatAskForThem) {
    gData.ClassMgr->NewResource(Name_Z("Material_Z"), Name_Z("FIRE"));
    const Effect flame = Launch({.speed = 3, .material = "FIRE"});
    // In 40 frames of a sixtieth the particle rises to 3 * 40 / 60 = 2.
    world.Run(40);
    const auto hits = [&](f32 height, ColMasks masks) {
        ColLineResult_Z hit;
        return flame.node.GetObject()->GetCollisions(&flame.node, flame.node.GetObjectDatas(), {{0, height, 0}, 0.2f},
                                                     VEC3F_FRONT, 1, &hit, 1, masks) == 1 &&
               hit.Hit;
    };
    // This query hits. Each of the next three changes one thing, the height, the particle bit or
    // the second mask, and must miss.
    EXPECT_TRUE(hits(2, {ColKind::Particles | 2}));
    EXPECT_FALSE(hits(1, {ColKind::Particles | 2}));
    EXPECT_FALSE(hits(2, {2}));
    EXPECT_FALSE(hits(2, {ColKind::Particles | 2, 1}));
}

TEST_F(Sprays, FollowABoneOrElseItsNode) {
    Skel_Z& skeleton = *Skel_ZHdl(world.Create("Skel_Z", "ARM")).Get();
    LoadRecord(skeleton, SkeletonWriter{.bones = {{"BASE"}, {"TORCH", 0, {0, 0, 1}}}});
    skeleton.EndLoad();
    skeleton.Update();
    Node_Z& bearer = world.AddNode("BEARER", nullptr, {5, 0, 0});
    // A quarter turn about the vertical axis carries the bone's offset from z to x, so TORCH is at
    // 5 + 1 = 6.
    bearer.SetRotation(Quat(1.5707964f, VEC3F_UP));
    const Effect flame = Add({});
    world.Run(1);

    // The skeleton has no bone with this number, so the flame is placed at the node itself.
    flame.agent.Follow(&bearer, &skeleton, 9999);
    EXPECT_THAT(flame.node.GetWorldTranslation(), IsAt(5, 0, 0));
    flame.agent.Follow(&bearer, &skeleton, skeleton.GetNodeIndex(skeleton.FindNodeByName(Name_Z("TORCH"))));
    bearer.SetFromWorldTrans({5, 2, 0});
    world.Run(2);
    EXPECT_THAT(flame.node.GetWorldTranslation(), IsAt(6, 2, 0));

    // Without a bearer the flame keeps its last place, even when the bearer moves away.
    flame.agent.Follow(nullptr, nullptr, -1);
    bearer.SetFromWorldTrans(VEC3F_NULL);
    world.Run(2);
    EXPECT_THAT(flame.node.GetWorldTranslation(), IsAt(6, 2, 0));
}
