/*
 * Checks the physics of loose bodies against values that can be worked out by hand, such as
 * heights of fall, momentum, energy and buoyancy. The fixture loads the shed, takes its toys out
 * of the simulation and offers a free spot on the floor. A test adds its bodies there, changes
 * their state or properties directly, and advances the simulation with StepPhysics by a time in
 * seconds. It then reads the results from the bodies' State. After a change to what a body is
 * built from, ObjectValid is cleared so that the next step derives the rest anew.
 */
#include "Bodies.h"
#include "SampleDisc.h"
#include <gtest/gtest.h>

namespace {

/// The shed without its own toys. Only the physics runs.
struct Nature : testing::Test {
    // The member play is initialised before this body runs, so the level is loaded and its toys
    // can be found.
    Nature() {
        for (const char* toy : {"MARBLE", "BLOCK1", "BLOCK2", "BLOCK3", "DRUM"}) BodyOf(toy).ExitSleepItem();
    }
    /// The position (x, y, z) relative to a place on the bare floor, out of Nib's reach.
    static Vec3f At(f32 x, f32 y, f32 z) { return Vec3f(x, y, z) + Vec3f(0, -0.002f, -2.2f); }
    // Without air friction, the plain formulas for free fall and momentum hold.
    static PhysicObj_G& InVacuum(const char* item, const Vec3f& place) {
        PhysicObj_G& body = AddBody(item, place);
        body.AirFrictionFactor = 0;
        return body;
    }
    // The sum of potential energy, counted from y = 0, and the energy of motion and of rotation.
    // InertiaW has to be in world axes, like RotSpeed.
    static f32 Energy(const std::vector<PhysicObj_G*>& bodies) {
        f32 sum = 0;
        for (const PhysicObj_G* body : bodies) {
            const DYN_STATE& s = body->State;
            sum += body->Mass * (9.81f * s.Pos.y + s.Speed.GetNorm2() / 2) +
                   s.RotSpeed * (body->InertiaW * s.RotSpeed) / 2;
        }
        return sum;
    }

    LevelPlay play{"SHED"};
};

TEST_F(Nature, ABodyFallsByGravityAndBouncesAsItsSurfaceSays) {
    PhysicObj_G& dull = InVacuum("MARBLE", At(0, 1.5f, 0));
    PhysicObj_G& lively = InVacuum("MARBLE", At(0.5f, 1.5f, 0));
    lively.ContactCoefs.absorption = 0.5f;
    StepPhysics(0.5f);
    EXPECT_NEAR(dull.State.Speed.y, -9.81f * 0.5f, 0.01f);
    // Each step changes the speed before the position, so the body is half a step ahead.
    EXPECT_NEAR(dull.GetPos().y, 1.5f - 9.81f * 0.5f * (0.5f + PhysicsFrame) / 2, 0.01f);

    StepPhysics(0.3f);
    // The marble's radius is 0.06, so it falls 1.44, which takes 0.54 seconds. At half the speed
    // it rises for another 0.27 seconds, so it is close to its peak of 0.42 when 0.8 seconds have
    // passed.
    EXPECT_NEAR(lively.State.Pos.y, 0.06f + 1.44f / 4, 0.07f) << "half the speed, a quarter of the height";
    EXPECT_LT(dull.State.Pos.y, 0.07f);
    StepPhysics(3);
    EXPECT_NEAR(dull.State.Pos.y, 0.06f, 0.015f);
}

TEST_F(Nature, BodiesThatMeetKeepTheirMomentum) {
    PhysicObj_G &marble = InVacuum("MARBLE", At(-0.3f, 1.5f, 0.05f)), &block = InVacuum("BLOCK", At(0, 1.5f, 0));
    marble.State.Speed = {3, 0, 0};
    StepPhysics(0.2f);
    EXPECT_GT(block.State.Speed.x, 0.1f);
    EXPECT_GT(block.State.RotSpeed.y, 0.1f) << "it was hit beside its middle";
    // Gravity acts only along y, and neither body reaches the floor in this time, so the momentum
    // along x must be kept.
    EXPECT_NEAR(marble.State.Speed.x * marble.Mass + block.State.Speed.x * block.Mass, 3 * marble.Mass, 0.01f);
}

TEST_F(Nature, TwoStackedBlocksComeToRestAsOneGroupAndStay) {
    std::vector<PhysicObj_G*> stack;
    for (s32 i = 0; i < 2; ++i)
        stack.push_back(&AddBody("BLOCK", At(0, 0.102f + 0.2f * f32(i), 0), Quat(0.2f * f32(i + 1), VEC3F_UP)));
    StepPhysics(6);
    const Vec3f top = stack[1]->GetPos();
    EXPECT_LT((top - At(0, 0.3f, 0)).GetNorm(), 0.08f) << top.x << " " << top.y << " " << top.z;
    EXPECT_EQ(stack[0]->GroupIndex, stack[1]->GroupIndex);
    EXPECT_TRUE(Physics().GetGroupOf(*stack[0])->Asleep);
    StepPhysics(5);
    // Exact equality is right, because a group that is asleep isn't moved at all.
    EXPECT_EQ(stack[1]->GetPos(), top);
}

TEST_F(Nature, APileLosesEnergyAndItsStepAllocatesNothing) {
    std::vector<PhysicObj_G*> pile;
    for (s32 i = 0; i < 12; ++i) {
        const f32 n = f32(i);
        // Every third body is a marble, which makes 4 marbles and 8 blocks. The sines scatter them
        // a little, but in the same way in each run.
        pile.push_back(&AddBody(i % 3 ? "BLOCK" : "MARBLE",
                                At(0.1f * std::sin(n), 0.2f + 0.36f * n, 0.1f * std::cos(2 * n)),
                                Quat(n, VEC3F_FRONTLEFT)));
    }
    const f32 atFirst = Energy(pile);
    f32 lowest = atFirst;
    for (s32 i = 0; i < 20; ++i) {
        StepPhysics(0.2f);
        // Bodies that have sunk into each other are pushed apart, which lifts them a little.
        EXPECT_LT(Energy(pile), lowest + 0.005f * atFirst) << i;
        lowest = Min(lowest, Energy(pile));
    }
    EXPECT_LT(lowest, 0.1f * atFirst);
    for (const PhysicObj_G* body : pile) EXPECT_GT(body->State.Pos.y, 0.03f);

    const s32 before = MemManager.GetFrameNbAlloc();
    StepPhysics(PhysicsFrame);
    EXPECT_EQ(MemManager.GetFrameNbAlloc(), before);
}

TEST_F(Nature, ABodyOfHalfTheDensityOfWaterFloatsHalfUnderAndAHeavyOneSinks) {
    PhysicObj_G &wood = AddBody("BLOCK", At(-0.4f, 1.1f, 0)), &stone = AddBody("BLOCK", At(0.4f, 1.1f, 0));
    // The mass follows from the density, so the body has to be derived again.
    stone.Density = 2000, stone.ObjectValid = false;
    wood.Himmobile = wood.NeverSleep = true;
    wood.State.Speed = {0, 0, 0.3f};
    wood.SetDepthOrigin(1), stone.SetDepthOrigin(1);
    StepPhysics(15);
    EXPECT_TRUE(wood.InWater);
    // The water's surface is at 1, so a centre at that height means half under. The stone ends at
    // 0.1, half its edge above the floor.
    EXPECT_NEAR(wood.State.Pos.y, 1, 0.04f);
    // If its speed of 0.3 were kept, the block would drift 4.5 away in 15 seconds.
    EXPECT_LT((wood.State.Pos - wood.StartPos).HGetNorm(), 0.2f);
    EXPECT_NEAR(stone.State.Pos.y, 0.1f, 0.02f);
}

TEST_F(Nature, ALinkedBodySwingsUnderItsAnchor) {
    PhysicObj_G& bob = AddBody("BLOCK", At(0.1f, 1, 0));
    // Both anchors coincide at the start, as 0.1 - 0.1 = 0 and 1 + 0.1 = 1.1. The link is as long
    // as the diagonal of 0.1 and 0.1, so the block hangs 0.1414 below its anchor.
    bob.Links.Add({.AnchorA = {-0.1f, 0.1f, 0}, .AnchorB = At(0, 1.1f, 0)});
    StepPhysics(10);
    EXPECT_LT((bob.State.Pos + bob.State.Rot * bob.Links[0].AnchorA - At(0, 1.1f, 0)).GetNorm(), 0.01f);
    EXPECT_NEAR(bob.State.Pos.y, 1.1f - 0.1414f, 0.03f);
}

TEST_F(Nature, OnlyTheStrongestFieldActsAndMagnetsSpareSomeBodies) {
    PhysicObj_G &iron = InVacuum("BLOCK", At(-0.5f, 1.2f, 0)), &wood = InVacuum("BLOCK", At(0.5f, 1.2f, 0));
    wood.NoMagnet = true;
    Physics().AddForceField(nullptr, At(0, 1.2f, 0), VEC3F_NULL, -10, 0, 1, FieldFlag::Magnet);
    Physics().AddForceField(nullptr, At(0, 1.2f, 0), VEC3F_FRONT, 1, 0, 1, 0);
    // The fields act in only the first of the three steps, so the speed is that of one step, not
    // three.
    StepPhysics(3 * PhysicsFrame);
    // A field that pulls has its nominal strength halfway to its edge. This one lasts for one frame.
    EXPECT_NEAR(iron.State.Speed.x, 10 * PhysicsFrame, 0.005f);
    // The second field, of strength 1 along z, loses against the magnet's 10 and leaves no trace.
    EXPECT_NEAR(iron.State.Speed.z, 0, 1e-4f);
    EXPECT_EQ(wood.State.Speed.x, 0);
}

TEST_F(Nature, ASpecialSphereCarriesItsBodyAndPushesOthers) {
    // A contact belongs to the body that was added first, so both orders are tested.
    for (const bool marbleFirst : {false, true}) {
        PhysicObj_G* marble = marbleFirst ? &InVacuum("MARBLE", At(0.5f, 0.06f, 0)) : nullptr;
        PhysicObj_G& block = InVacuum("BLOCK", At(0, 0.35f, 0));
        if (!marble) marble = &InVacuum("MARBLE", At(0.5f, 0.06f, 0));
        // The sphere reaches 0.2 + 0.1 = 0.3 below the centre, so the block rests at 0.3 with its
        // underside at 0.2. The marble, 0.12 high, would fit under the box.
        block.SpecialSpheres.Add({.LocalSphere = {{0, -0.2f, 0}, 0.1f}, .Coefs = {.friction = 0}, .Active = true});
        block.ObjectValid = false;
        StepPhysics(0.3f);
        EXPECT_NEAR(block.State.Pos.y, 0.3f, 0.02f);

        // Unhindered, the marble would get from 0.5 to -0.3 in 0.2 seconds.
        marble->State.Speed = {-4, 0, 0};
        StepPhysics(0.2f);
        EXPECT_GT(marble->State.Pos.x, -0.1f) << "without the sphere it would have passed below the box";
        EXPECT_LT(block.State.Speed.x, -0.1f) << marbleFirst;
        // Both are removed so that the next round starts with an empty floor.
        block.ExitSleepItem(), marble->ExitSleepItem();
    }
}

TEST_F(Nature, InvalidValuesInOneBodyDontHarmOthers) {
    PhysicObj_G& bystander = AddBody("BLOCK", At(0, 0.1f, 0));
    std::vector<PhysicObj_G*> odd;
    // All these bodies are on one spot, with far more contacts than there is room for.
    for (s32 i = 0; i < 24; ++i) odd.push_back(&AddBody(i < 20 ? "BLOCK" : "MARBLE", {0.3f, 0.6f, 1.5f}));
    odd[0]->Density = 0, odd[0]->ObjectValid = false;
    // The square of 1e30 exceeds the range of a float and becomes infinite, while that of 1e10
    // still fits.
    for (const f32 speed : {1e10f, 1e30f, std::nanf("")}) {
        // The size is 24, 25 and 26 in turn, which puts these blocks at 0.4, 0.65 and 0.9 above
        // the bystander.
        odd.push_back(&AddBody("BLOCK", At(0, 0.4f + 0.25f * f32(odd.size() - 24), 0)));
        odd.back()->State.Speed = odd.back()->State.RotSpeed = {speed, speed, 0};
        odd.back()->FixedStep = true;
    }
    odd.push_back(&AddBody("BLOCK", At(0, 0.1f, 0)));
    // This body loses its object, so no boxes can be derived for it.
    odd.back()->GetNode().Get()->SetObject({});
    odd.back()->ObjectValid = false;
    StepPhysics(0.3f);
    EXPECT_TRUE(odd.back()->HardBoxes.IsEmpty());
    // One infinite or NaN term makes the whole sum so, which lets a single check cover position,
    // speed and rotation. A speed still near 1e30 would fail too, by its square.
    for (const PhysicObj_G* body : odd)
        EXPECT_TRUE(std::isfinite(body->State.Pos.GetNorm2() + body->State.Speed.GetNorm2() + body->State.Rot.w));
    EXPECT_LT((bystander.State.Pos - At(0, 0.1f, 0)).GetNorm(), 0.02f);
}

} // namespace
