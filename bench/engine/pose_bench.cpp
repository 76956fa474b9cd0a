/// What it costs to pose 100 figures of 30 bones for one frame: playing (0), or all in a transition (1).
#include "AnimationWriter.h"
#include "BareEngine.h"
#include "FigureWriter.h"
#include "Node_Z.h"
#include "PlayAnim_Z.h"
#include "Records.h"
#include "Skel_Z.h"
#include <benchmark/benchmark.h>

namespace {
constexpr s32 NbFigures = 100, NbBones = 30, NbKeys = 16;

struct Crowd : BareEngine {
    std::vector<PlayAnim_Z*> players;
    Animation_ZHdl walk;

    Crowd() {
        // Has to come before the loop below, which creates the skeletons by this class name.
        gData.ClassMgr->RegisterClass("Skel_Z", "BaseObject_Z", NewObject_Z<Skel_Z>);

        // Five limbs; every bone turns all the time, and the first of each limb also moves.
        SkeletonWriter skeleton{.bones = {{"BASE"}}};
        AnimationWriter move{.flags = AnimationFlag::Loops};
        for (s32 i = 0; i < NbBones; ++i) {
            const std::string name = "BONE" + std::to_string(i);
            // BASE has index 0, so BONE7 has index 8, and its parent 7 is BONE6. BONE6 begins a
            // limb and hangs on BASE.
            skeleton.bones.push_back({name, i % 6 == 0 ? 0 : i, {0, 0.1f, 0}});
            AnimationWriter::Bone& bone = move.bones.emplace_back(AnimationWriter::Bone{name});
            // One key more than NbKeys, so that the last is at time 1. There the sine has made a
            // full turn and is back at its first value, so the loop has no jump. Adding i puts the
            // bones out of step with each other.
            for (s32 key = 0; key <= NbKeys; ++key) {
                const f32 time = f32(key) / NbKeys, wave = std::sin(time * 6.283f + f32(i));
                bone.rotation.push_back({time, Quat(wave, VEC3F_RIGHT)});
                if (i % 6 == 0) bone.translation.push_back({time, {0, wave, 0}});
            }
        }
        walk = Load(Add<Animation_Z>(), move);
        for (s32 i = 0; i < NbFigures; ++i) {
            // The node gets its skeleton before a player is attached to it, and the player its
            // node before the animation.
            const Node_ZHdl node = Add<Node_Z>();
            node.Get()->SetObjectDatas(Load(Skel_ZHdl(gData.ClassMgr->NewObject("Skel_Z")), skeleton));
            players.push_back(Add<PlayAnim_Z>().Get());
            players.back()->SetNode(node);
            // The last argument runs from 0 to 0.99 over the crowd, so the figures differ.
            players.back()->SetAnim(walk, 0, false, f32(i) / NbFigures);
        }
    }

private:
    template <class T>
    static Handle_Z<T> Add() {
        return Handle_Z<T>(gData.ClassMgr->CreateNewHandle(new T, Name_Z("CROWD"), -1, 0));
    }
    // Returns the handle it was given, so that a new object can be loaded and passed on in one
    // expression.
    template <class T>
    static Handle_Z<T> Load(const Handle_Z<T>& handle, const ByteWriter& record) {
        LoadRecord(*handle.Get(), record);
        handle.Get()->EndLoad();
        handle.Get()->AfterEndLoad();
        return handle;
    }
};
} // namespace

static void PoseFigures(benchmark::State& state) {
    Crowd crowd;
    // Without skeletons there would be nothing to pose, and the benchmark would report a time that
    // is far too good.
    if (!crowd.players[0]->GetSkel().IsValid()) return state.SkipWithError("the figures have no skeletons");
    // Blends the walk into itself, so slowly that the transition doesn't end while it is measured.
    if (state.range(0))
        for (PlayAnim_Z* player : crowd.players) player->SetAnim({.animation = crowd.walk, .blendSpeed = 1e-6f}, 0);
    for (auto _ : state)
        for (PlayAnim_Z* player : crowd.players) player->Update(1.0f / 60);
}
BENCHMARK(PoseFigures)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
