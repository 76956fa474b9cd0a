/// What it costs to update 10,000 live particles and to record their quads. The ten effects have curves for size,
/// gravity and colour, wobble, spin, and a plane to bounce off. Drawing the recorded quads isn't counted.
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "Counters.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "MaterialWriter.h"
#include "ParticlesManager_Z.h"
#include "ParticlesWriter.h"
#include "Renderer_Z.h"
#include "ScriptPlay.h"
#include "SuperSpray_Z.h"
#include <benchmark/benchmark.h>

namespace {
constexpr f32 Step = 1.0f / 60;

// Makes a resource named after its class and fills it from two records: the links first, then its
// own data, and EndLoad once both are read. Other records can therefore refer to it by its class
// name. The cast isn't checked, so T has to fit the class that is named.
template <class T>
T& Load(const char* cls, const ByteWriter& links, const ByteWriter& record) {
    BaseObject_Z& object = *gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(cls)).Get();
    DataReader_Z linksIn(links.GetBytes().data(), links.GetSize()), in(record.GetBytes().data(), record.GetSize());
    object.LoadLinks(linksIn), object.Load(in), object.EndLoad();
    return static_cast<T&>(object);
}

// Puts an object into a new node, for the fountains as well as the camera. Update comes last, when
// the object and the translation are both set.
Node_Z& Place(Object_Z& object, const Vec3f& place) {
    Node_Z& node = *Node_ZHdl(gData.ClassMgr->NewObject("Node_Z")).Get();
    node.SetObject(&object);
    node.SetTranslation(place);
    node.AfterEndLoad();
    node.Update();
    return node;
}

Particles_Z& LoadFountain() {
    // A rate of 520 over a life of 2 gives 1040, slightly more than maxParticles. So each effect
    // stays near its limit of 1000, and ten of them make the 10,000.
    ParticlesWriter fountain{{{.maxParticles = 1000,
                               .rate = 520,
                               .speed = 3,
                               .spin = 2,
                               .b = 0.5f,
                               .d = 3,
                               .life = 2,
                               .width = 0.02f,
                               .height = 0.02f,
                               .wobbleAmplitude = 0.1f,
                               .gravity = 5,
                               .bounce = 0.5f,
                               .flags = EmitterFlag::Loop | EmitterFlag::Bounce,
                               .particleCurve = {{0, {1, 1, 1, 0}}, {0.2f, {1, 1, 1, 1}}, {1, {2, 1, 1, 0}}},
                               .heightCurve = {{0, 1}, {1, 2}},
                               .gravityCurve = {{0, 1}, {1, 0.5f}},
                               .colorCurve = {{0, {255, 255, 255}}, {1, {0, 80, 255}}},
                               .material = "Material_Z"}},
                             {Mat4x4::Identity()}};
    // The material and the data come before the particles, which refer to both by name: the
    // emitter to "Material_Z", the header to "ParticlesData_Z".
    Load<BaseObject_Z>("Material_Z", LinkBlock("WATER"), MaterialWriter{.opacity = 0.5f});
    Load<BaseObject_Z>("ParticlesData_Z", LinkBlock("FOUNTAIN"), fountain.GetData());
    return Load<Particles_Z>("Particles_Z", fountain.GetHeader("FOUNTAIN", "ParticlesData_Z"), fountain);
}
} // namespace

static void StepAndRecordParticles(benchmark::State& state) {
    // Nothing else in this function sets up the managers in gData, so this has to come first and
    // live until the end.
    const ScriptPlay program;
    Particles_Z& fountain = LoadFountain();
    std::vector<PlayParticles_Z*> players;
    for (s32 i = 0; i < 10; ++i) {
        players.push_back(PlayParticles_ZHdl(gData.ClassMgr->NewObject("SuperSpray_Z")).Get());
        // All players share one fountain, but each has a node of its own, in a row from x = -5 to
        // x = 4.
        players.back()->SetNode(Node_ZHdl(Place(fountain, {f32(i - 5), 0, 0}).GetHandle()));
    }
    DrawInfo_Z info;
    info.camera = Camera_ZHdl(gData.ClassMgr->NewObject("Camera_Z")).Get();
    info.viewport = &gData.MainRdr->GetViewport(0);
    info.viewport->SetCamera(Node_ZHdl(Place(*info.camera, {0, 2, -20}).GetHandle()));
    // Needs the camera that was given to the viewport just before, already in its place.
    info.viewport->UpdateFrustrum();
    info.worldToCamera = info.camera->GetViewMatrix();

    // Steps a player, then records its quads. All share one info, so its node has to be switched
    // to the player's before Draw.
    const auto frame = [&] {
        for (PlayParticles_Z* player : players) {
            player->Update(Step);
            info.node = player->GetNode().Get();
            info.node->Update();
            info.node->GetObjectDatas()->Draw(info);
        }
    };
    // The renderer draws nothing in its first frame, which never ends here. So DrawTransparent only drops what was
    // recorded.
    for (s32 i = 0; i < 200; ++i) frame(), gData.MainRdr->DrawTransparent(info);
    // Made only after the 200 frames above, so that what they allocate doesn't count. They last
    // 200 / 60 = 3.3 seconds, longer than a particle's life of 2, so by now as many particles die
    // as are born.
    const Allocations allocations(state);
    for (auto _ : state) frame(), gData.MainRdr->DrawTransparent(info);
    // Adds up the particles in use, passing over entries that don't exist. The sum shows whether
    // the run really had about 10,000.
    for (s32 i = 0; i <= 10; ++i)
        if (const auto* entry = gData.ParticlesMgr->GetObjectEntry(i))
            state.counters["live"].value += entry->used.count;
}
BENCHMARK(StepAndRecordParticles)->Unit(benchmark::kMillisecond);
