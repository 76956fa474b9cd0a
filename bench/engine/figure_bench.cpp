/// What it costs to place the bones of 100 figures, and to deform their skins. Each figure has 30 bones, 1,000 vertices
/// and 1,000 normals. Every fourth vertex follows two bones.
#include "BareEngine.h"
#include "Counters.h"
#include "DisplayListWriter.h"
#include "FigureWriter.h"
#include "ObjectHeader.h"
#include "SkinGC_Z.h"
#include <benchmark/benchmark.h>

namespace {
// With more vertices than this, the buffers in BendSkins grow too, as they take their size from
// here.
constexpr s32 NbFigures = 100, NbBones = 30, NbVertices = 1000;

class Crowd : BareEngine {
public:
    Crowd() {
        RegisterLowLevelClasses();

        SkeletonWriter bones;
        SkinWriter weights{.meshes = {"Mesh_Z"}};
        for (s32 i = 0; i < NbBones; ++i) {
            // The middle value is -1 for the first bone, then 0, 0, 1, 1, 2 and so on: a tree in
            // which a bone has up to two sons.
            bones.bones.push_back({"BONE" + std::to_string(i), (i + 1) / 2 - 1, {0, 0.1f, 0}});
            // One empty blend for each bone, which the loop over the vertices fills as blends[0].
            weights.bones.push_back({bones.bones.back().name, {{}}});
        }
        MeshWriter body;
        MeshDrawingWriter drawing;
        for (u32 i = 0; i < NbVertices; ++i) {
            body.vertices.push_back({std::sin(f32(i)), f32(i) / NbVertices, std::cos(f32(i))});
            drawing.normals.push_back({std::sin(f32(i)), 0, std::cos(f32(i))});
            const u32 count = i % 4 == 0 ? 2 : 1;
            for (u32 k = 0; k < count; ++k) {
                // Spreads the vertices evenly over the bones, about 33 to each. Vertex 40 follows
                // bones 1 and 2 by half. Vertex 996 follows bone 29, and the remainder takes its
                // second bone back to 0. The weights of a vertex add up to 1.
                SkinWriter::Blend& blend = weights.bones[(i * NbBones / NbVertices + k) % NbBones].blends[0];
                blend.vertices.push_back({i, 1 / f32(count)});
                blend.normals.push_back({i, 1 / f32(count)});
            }
        }
        // The skin refers to its mesh by the name Mesh_Z, which Load() gives it, so the mesh comes
        // first.
        mesh = Load<MeshGC_Z>("Mesh_Z", ByteWriter(body).Append(drawing));
        skin = Load<SkinGC_Z>("Skin_Z", weights);
        SkelGC_Z* first = Load<SkelGC_Z>("Skel_Z", bones);
        for (s32 i = 0; i < NbFigures; ++i) {
            // The figures are copies of one skeleton and share the mesh and the skin. The first
            // skeleton isn't measured itself.
            skeletons.push_back(static_cast<SkelGC_Z*>(first->Clone({}).Get()));
            for (BoneNode_Z* bone = skeletons.back()->GetRoot(); bone; bone = bone->GetFollowing(nullptr))
                bone->SetRotation(Quat(0.01f * f32(i), VEC3F_FRONT));
            // Places the bones once, so that the first measured frame starts like the later ones.
            skeletons.back()->Update();
        }
    }

    MeshGC_Z* mesh;
    SkinGC_Z* skin;
    std::vector<SkelGC_Z*> skeletons;

private:
    /// Loads a resource, and names it after its class.
    template <class T>
    static T* Load(const char* cls, const ByteWriter& record) {
        T* object = Handle_Z<T>(gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(cls))).Get();
        DataReader_Z in(record.GetBytes().data(), record.GetSize());
        object->Load(in);
        object->EndLoad();
        object->AfterEndLoad();
        return object;
    }
};
} // namespace

static void PlaceBones(benchmark::State& state) {
    const Crowd crowd;
    // Created after the crowd, so that it doesn't span the loading.
    const Allocations allocations(state);
    for (auto _ : state)
        for (SkelGC_Z* skeleton : crowd.skeletons) skeleton->Update();
}
BENCHMARK(PlaceBones)->Unit(benchmark::kMillisecond);

static void BendSkins(benchmark::State& state) {
    const Crowd crowd;
    // All figures write to the same buffers, each over the one before: the work of deforming is
    // measured, not the storage of 100 results.
    Vec3f_S16_Z positions[NbVertices];
    s8 normals[NbVertices * 3];
    const Allocations allocations(state);
    for (auto _ : state)
        for (SkelGC_Z* skeleton : crowd.skeletons) {
            // CalcSkin takes the skeleton as it is, so its matrices are brought up to date first.
            skeleton->UpdateMatrices();
            if (!crowd.skin->CalcSkin(*skeleton, 0, *crowd.mesh, positions, normals)) state.SkipWithError("no skin");
        }
}
BENCHMARK(BendSkins)->Unit(benchmark::kMillisecond);
