// Three seconds in which blocks and marbles fall into a heap on the floor of the shed. For comparison, ODE's iterative
// stepper simulates the same scene. Both take up to 20 passes over the contacts.
//
// Solving contacts takes a third of the time. Doing this in vector registers saves only 2 %, because each contact must
// wait for the previous one. `-O3` saves nothing.

#include "Bodies.h"
#include "SampleDisc.h"
#include <benchmark/benchmark.h>
#include <ode/ode.h>

namespace {

constexpr s32 Frames = 180;

bool IsBlock(s32 i) { return i % 2 == 0; }

/// Where a body starts: in layers of 7 by 7, and each body a little out of line.
Vec3f StartOf(s32 i) {
    const s32 layer = i / 49;
    const f32 askew = 0.04f * std::sin(f32(i));
    return {0.3f * f32(i % 7) - 1.1f + askew, 0.2f + 0.3f * f32(layer), 0.3f * f32(i / 7 % 7) - 1.3f - askew};
}

void HeapOfBodies(benchmark::State& state) {
    LevelPlay play("SHED");
    std::vector<PhysicObj_G*> bodies;
    for (s32 i = 0; i < state.range(0); ++i) bodies.push_back(&AddBody(IsBlock(i) ? "BLOCK" : "MARBLE", StartOf(i)));
    // Make the bodies inaudible: there aren't enough tracks for the sounds of hundreds, and each refused sound adds a
    // line to the log.
    for (PhysicObj_G* body : bodies) body->GetNode().Get()->SetSoundDistances(0, 0.001f);
    for (auto _ : state) {
        state.PauseTiming();
        for (s32 i = 0; PhysicObj_G * body : bodies) {
            body->ResetAndSetPosAndRot(StartOf(i++), QUAT_NULL);
            body->HeightStabilized = true, body->SleepTimer = 0;
        }
        state.ResumeTiming();
        StepPhysics(Frames * PhysicsFrame);
    }
}
BENCHMARK(HeapOfBodies)->Arg(50)->Arg(200)->Arg(800)->Unit(benchmark::kMillisecond);

/// One frame in which 200 bodies sleep.
void SleepingBodies(benchmark::State& state) {
    LevelPlay play("SHED");
    BodyOf("MARBLE").ExitSleepItem();
    for (s32 i = 0; i < 200; ++i) AddBody("BLOCK", StartOf(i)).SleepTimer = 1000;
    for (auto _ : state) Physics().Update(PhysicsFrame);
}
BENCHMARK(SleepingBodies)->Unit(benchmark::kMicrosecond);

struct OdeHeap {
    explicit OdeHeap(s32 count) {
        dWorldSetGravity(world, 0, -9.81, 0);
        dCreatePlane(space, 0, 1, 0, 0);
        for (const dReal side : {-1, 1}) dCreatePlane(space, side, 0, 0, -3), dCreatePlane(space, 0, 0, side, -3);
        for (s32 i = 0; i < count; ++i) {
            dMass mass;
            IsBlock(i) ? dMassSetBox(&mass, 500, 0.2, 0.2, 0.2) : dMassSetSphere(&mass, 500, 0.06);
            const dBodyID body = dBodyCreate(world);
            dBodySetMass(body, &mass);
            dBodySetPosition(body, StartOf(i).x, StartOf(i).y, StartOf(i).z);
            dGeomSetBody(IsBlock(i) ? dCreateBox(space, 0.2, 0.2, 0.2) : dCreateSphere(space, 0.06), body);
        }
    }
    ~OdeHeap() { dJointGroupDestroy(joints), dSpaceDestroy(space), dWorldDestroy(world); }

    static void Touch(void* data, dGeomID a, dGeomID b) {
        const OdeHeap& heap = *static_cast<OdeHeap*>(data);
        dContactGeom found[4];
        for (s32 i = 0, count = dCollide(a, b, 4, found, sizeof found[0]); i < count; ++i) {
            dContact contact{};
            contact.surface.mode = dContactApprox1, contact.surface.mu = 1, contact.geom = found[i];
            dJointAttach(dJointCreateContact(heap.world, heap.joints, &contact), dGeomGetBody(a), dGeomGetBody(b));
        }
    }
    void Step() {
        dSpaceCollide(space, this, Touch);
        dWorldQuickStep(world, PhysicsFrame);
        dJointGroupEmpty(joints);
    }

    dWorldID world = dWorldCreate();
    dSpaceID space = dHashSpaceCreate(nullptr);
    dJointGroupID joints = dJointGroupCreate(0);
};

void HeapOfBodiesInOde(benchmark::State& state) {
    dInitODE();
    for (auto _ : state) {
        OdeHeap heap(s32(state.range(0)));
        for (s32 i = 0; i < Frames; ++i) heap.Step();
    }
    dCloseODE();
}
BENCHMARK(HeapOfBodiesInOde)->Arg(50)->Arg(200)->Arg(800)->Unit(benchmark::kMillisecond);

} // namespace
