/// 100 figures of 30 bones and 1,000 vertices with as many normals: placing their bones, and bending their skins. Every
/// fourth vertex follows two bones.
#include "AnimationManager_Z.h"
#include "ClassManager_Z.h"
#include "DisplayListWriter.h"
#include "FigureWriter.h"
#include "Globals_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "ObjectHeader.h"
#include "SkinGC_Z.h"
#include <benchmark/benchmark.h>
#include <cstdlib>

namespace {
constexpr s32 NbFigures = 100, NbBones = 30, NbVertices = 1000;

class Crowd {
public:
    Crowd() {
        constexpr u32 HeapSize = 32 << 20;
        // The engine's memory has to be there before the managers are made. aligned_alloc wants a
        // multiple of the alignment, which 32 MB is.
        MemManager.Init(heap = std::aligned_alloc(4096, HeapSize), HeapSize);
        gData.ClassMgr = new ClassManager_Z;
        gData.MatrixBuffer = new Mat4x4Buffer_Z;
        gData.AnimMgr = new AnimationManager_Z;
        // Load creates its resources by class name, so the classes have to be known first.
        RegisterLowLevelClasses();

        SkeletonWriter bones;
        SkinWriter weights{.meshes = {"Mesh_Z"}};
        for (s32 i = 0; i < NbBones; ++i) {
            // The bones form a binary tree: bone 0 gets -1, no parent; 1 and 2 get 0; 3 and 4 get
            // 1.
            bones.bones.push_back({"BONE" + std::to_string(i), (i + 1) / 2 - 1, {0, 0.1f, 0}});
            weights.bones.push_back({bones.bones.back().name, {{}}});
        }
        MeshWriter body;
        MeshDrawingWriter drawing;
        for (u32 i = 0; i < NbVertices; ++i) {
            body.vertices.push_back({std::sin(f32(i)), f32(i) / NbVertices, std::cos(f32(i))});
            drawing.normals.push_back({std::sin(f32(i)), 0, std::cos(f32(i))});
            const u32 count = i % 4 == 0 ? 2 : 1;
            for (u32 k = 0; k < count; ++k) {
                // Spreads the vertices evenly over the bones, in order: vertex 500 goes to bone
                // 500 * 30 / 1000 = 15. Vertices with two bones also take the next one, here 16,
                // with a weight of 0.5 each. The remainder takes vertex 996 from bone 29 on to
                // bone 0.
                SkinWriter::Blend& blend = weights.bones[(i * NbBones / NbVertices + k) % NbBones].blends[0];
                blend.vertices.push_back({i, 1 / f32(count)});
                blend.normals.push_back({i, 1 / f32(count)});
            }
        }
        // Loaded before the skin, whose record names this mesh.
        mesh = Load<MeshGC_Z>("Mesh_Z", ByteWriter(body).Append(drawing));
        skin = Load<SkinGC_Z>("Skin_Z", weights);
        // Only a model for the clones; it isn't among the skeletons that are measured.
        SkelGC_Z* first = Load<SkelGC_Z>("Skel_Z", bones);
        for (s32 i = 0; i < NbFigures; ++i) {
            skeletons.push_back(static_cast<SkelGC_Z*>(first->Clone({}).Get()));
            for (BoneNode_Z* bone = skeletons.back()->GetRoot(); bone; bone = bone->GetFollowing(nullptr))
                bone->SetRotation(Quat(0.01f * f32(i), VEC3F_FRONT));
            // Places the bones once, since BendSkins itself never calls Update.
            skeletons.back()->Update();
        }
    }
    // Undoes the constructor in an order that matters: objects go while all managers still exist,
    // and the class manager goes last, as it deletes the objects. Resetting gData leaves no
    // dangling pointers for the next Crowd, and the heap is freed when nothing uses it any more.
    ~Crowd() {
        for (s32 i = 0; i < gData.ClassMgr->GetNbRecords(); ++i)
            gData.ClassMgr->DeleteHandle(gData.ClassMgr->HandleAt(i));
        delete gData.AnimMgr;
        delete gData.MatrixBuffer;
        delete gData.ClassMgr;
        gData = Globals();
        std::free(heap);
    }

    // Not owned through these pointers: the destructor deletes the objects by way of the class
    // manager's handles.
    MeshGC_Z* mesh;
    SkinGC_Z* skin;
    std::vector<SkelGC_Z*> skeletons;

private:
    /// The resource is called like its class.
    template <class T>
    static T* Load(const char* cls, const ByteWriter& record) {
        T* object = Handle_Z<T>(gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(cls))).Get();
        DataReader_Z in(record.GetBytes().data(), record.GetSize());
        object->Load(in);
        object->EndLoad();
        object->AfterEndLoad();
        return object;
    }

    void* heap;
};
} // namespace

static void PlaceBones(benchmark::State& state) {
    const Crowd crowd;
    // Remembered so that the counter leaves out what building the crowd allocated. The difference
    // is the total of all iterations, not an average.
    const s32 allocations = MemManager.GetFrameNbAlloc();
    for (auto _ : state)
        for (SkelGC_Z* skeleton : crowd.skeletons) skeleton->Update();
    state.counters["allocations"] = MemManager.GetFrameNbAlloc() - allocations;
}
BENCHMARK(PlaceBones)->Unit(benchmark::kMillisecond);

static void BendSkins(benchmark::State& state) {
    const Crowd crowd;
    // Room for one figure, which each figure overwrites in turn. A normal takes three bytes.
    Vec3f_S16_Z positions[NbVertices];
    s8 normals[NbVertices * 3];
    const s32 allocations = MemManager.GetFrameNbAlloc();
    for (auto _ : state)
        for (SkelGC_Z* skeleton : crowd.skeletons) {
            // Comes before CalcSkin, which is to bend the skin with this figure's current
            // matrices.
            skeleton->UpdateMatrices();
            if (!crowd.skin->CalcSkin(*skeleton, 0, *crowd.mesh, positions, normals)) state.SkipWithError("no skin");
        }
    state.counters["allocations"] = MemManager.GetFrameNbAlloc() - allocations;
}
BENCHMARK(BendSkins)->Unit(benchmark::kMillisecond);
