/// Casts rays and moves spheres through a level of 20,000 triangles: hills of 40 by 40 units with a thousand blocks on
/// them. The number in a benchmark's name is the length of the path in tenths of a unit: 2 for a step, 30 for a line of
/// sight, 400 for the whole level. For comparison, Bullet searches the same triangles, if it is installed. Its sweep
/// also finds edges and corners; ours finds only faces.
#include "BareEngine.h"
#include "Dice.h"
#include "Material_Z.h"
#include "MeshWriter.h"
#include "Mesh_Z.h"
#include "Node_Z.h"
#include "ObjectHeader.h"
#include "QueryMasks.h"
#include <benchmark/benchmark.h>
#include <optional>
#ifdef WITH_BULLET
// The macro renames Bullet's type only while its headers are read. It must be gone before the
// engine's own NodeArray is used below.
#define NodeArray btNodeArray // the engine has a NodeArray, too
#include <btBulletCollisionCommon.h>
#undef NodeArray
#endif

namespace {
constexpr f32 Reach = 20, Radius = 0.06f;

// The ground's height at a point. Triangles() and Ask() share it, so blocks stand on the hills and
// paths start above them. Heights stay between -1 and 1.
Vec3f OnHills(f32 x, f32 z) { return {x, std::sin(x * 0.5f) * std::cos(z * 0.4f), z}; }

// The ground has 63 * 63 quads, or 7,938 triangles, and each of the 1,005 blocks adds 12, which
// makes 19,998. The 4,096 + 8,040 vertices fit the u16 indices; a much finer ground wouldn't.
MeshWriter Triangles() {
    constexpr u16 Side = 63, Row = Side + 1, NbBlocks = 1005;
    MeshWriter mesh{.materials = {"GROUND"}};
    // Splits a quad along the diagonal from a to c. Both halves keep the order of the corners, so
    // they face the same way.
    const auto addQuad = [&](s32 a, s32 b, s32 c, s32 d) {
        mesh.triangles.insert(mesh.triangles.end(), {{u16(a), u16(b), u16(c)}, {u16(a), u16(c), u16(d)}});
    };
    for (s32 i = 0; i < Row * Row; ++i) {
        mesh.vertices.push_back(OnHills((f32(i % Row) * 2 / Side - 1) * Reach, (f32(i / Row) * 2 / Side - 1) * Reach));
        // The last column and the last row have no neighbour to form a quad with. Quad 0 becomes
        // the triangles 0, 64, 65 and 0, 65, 1.
        if (i % Row < Side && i / Row < Side) addQuad(i, i + Row, i + Row + 1, i + 1);
    }
    Dice dice;
    for (s32 i = 0; i < NbBlocks; ++i) {
        const Vec3f place = dice.Within(Reach);
        FastBox_Z block;
        const Quat turn = dice.Turn();
        block.Set(turn * VEC3F_RIGHT, turn * VEC3F_UP, turn * VEC3F_FRONT, OnHills(place.x, place.z),
                  dice.Between(VEC3F_ONE * 0.1f, VEC3F_HALF));
        Vec3f corners[8];
        block.GetVtx(corners);
        const s32 v = s32(mesh.vertices.size());
        mesh.vertices.insert(mesh.vertices.end(), corners, corners + 8);
        // The second face runs backwards because it lies opposite the first. The loop adds the
        // four sides; for k = 3 it joins the corners 3, 7, 4 and 0. Faces that meet at an edge run
        // along it in opposite directions, so all six are wound alike.
        addQuad(v, v + 1, v + 2, v + 3), addQuad(v + 7, v + 6, v + 5, v + 4);
        for (s32 k = 0; k < 4; ++k) addQuad(v + k, v + k + 4, v + (k + 1) % 4 + 4, v + (k + 1) % 4);
    }
    return mesh;
}

/// Calls `hits` with random paths, which start a little above the ground.
template <class Hits>
void Ask(benchmark::State& state, Hits hits) {
    // The paths are made before the timer starts, so that only the search is measured. With 4,096
    // of them, the same path comes back only after all the others.
    Dice dice;
    std::vector<Capsule_Z> ways;
    for (s32 i = 0; i < 4096; ++i) {
        const Vec3f place = dice.Within(Reach), from = OnHills(place.x, place.z) + VEC3F_UP * dice.Between(0.1f, 1);
        Vec3f direction = dice.Between({-1, -0.5f, -1}, {1, 0.2f, 1});
        // With length 1, the argument alone decides how long a path is: 30 gives 3 units.
        direction.Normalize();
        ways.emplace_back(from, from + direction * (f32(state.range(0)) / 10), Radius);
    }
    size_t count = 0, nbHits = 0;
    for (auto _ : state) nbHits += hits(ways[count++ % ways.size()]);
    // The share of paths that met something, provided that `hits` returns 0 or 1. It shows whether
    // two engines found about the same.
    state.counters["hits"] = double(nbHits) / double(count);
}

struct Level : BareEngine {
    Level() {
        // The mesh names GROUND as its material, so that resource is made before the mesh is
        // loaded.
        gData.ClassMgr->RegisterClass("Material_Z", "", NewObject_Z<Material_Z>);
        gData.ClassMgr->NewResource(Name_Z("Material_Z"), Name_Z("GROUND"));
        gData.ClassMgr->CreateNewHandle(mesh = new Mesh_Z, Name_Z("MESH"), -1, 0);
        gData.ClassMgr->CreateNewHandle(node = new Node_Z, Name_Z("NODE"), -1, 0);
        const ByteWriter record = ByteWriter(ObjectHeader{.halfExtents = VEC3F_ONE * Reach}).Append(Triangles());
        // The reader works on the record's own bytes, so the record must stay until Load is done.
        // LoadLinks takes the header in front and Load goes on behind it; the order can't be
        // changed.
        DataReader_Z in(record.GetBytes().data(), record.GetSize());
        mesh->LoadLinks(in);
        mesh->Load(in);
        mesh->EndLoad();
        node->SetObject(mesh);
        node->InitNode();
    }

    Mesh_Z* mesh;
    Node_Z* node;
};

void Ray(benchmark::State& state) {
    Level level;
    Ask(state, [&](const Capsule_Z& way) {
        ColLineResult_Z hit;
        return level.mesh->GetCollisionLines(level.node, nullptr, way, hit, BodyQuery);
    });
}
BENCHMARK(Ray)->Name("Collision/ray")->Arg(2)->Arg(30)->Arg(400);

void Sweep(benchmark::State& state) {
    Level level;
    Ask(state, [&](const Capsule_Z& way) {
        ColLineResult_Z hit;
        return level.mesh->GetCollisionMovingSphere(level.node, nullptr, way, hit, BodyQuery);
    });
}
BENCHMARK(Sweep)->Name("Collision/sweep")->Arg(2)->Arg(30)->Arg(400);

#ifdef WITH_BULLET
btVector3 ToBullet(const Vec3f& v) { return {v.x, v.y, v.z}; }
btTransform At(const Vec3f& place) { return btTransform(btQuaternion::getIdentity(), ToBullet(place)); }

struct BulletLevel {
    // The shape builds its search tree when it is constructed, so the triangles have to be
    // complete by then; `optional` delays it. It keeps a pointer to them, and the object keeps one
    // to the shape. The order of the members lets each go before what it points to.
    BulletLevel() {
        const MeshWriter mesh = Triangles();
        for (const MeshWriter::Triangle& t : mesh.triangles)
            triangles.addTriangle(ToBullet(mesh.vertices[t.a]), ToBullet(mesh.vertices[t.b]),
                                  ToBullet(mesh.vertices[t.c]));
        object.setCollisionShape(&shape.emplace(&triangles, true));
    }

    btTriangleMesh triangles;
    std::optional<btBvhTriangleMeshShape> shape;
    btCollisionObject object;
};

void BulletRay(benchmark::State& state) {
    BulletLevel level;
    Ask(state, [&](const Capsule_Z& way) {
        btCollisionWorld::ClosestRayResultCallback hit(ToBullet(way.Origin), ToBullet(way.GetEnd()));
        // A static function that tests a single object, so no Bullet world has to be set up. The
        // path's radius plays no part in a ray.
        btCollisionWorld::rayTestSingle(At(way.Origin), At(way.GetEnd()), &level.object, &*level.shape,
                                        btTransform::getIdentity(), hit);
        return hit.hasHit();
    });
}
BENCHMARK(BulletRay)->Name("Collision/ray/bullet")->Arg(2)->Arg(30)->Arg(400);

void BulletSweep(benchmark::State& state) {
    BulletLevel level;
    // The same radius as that of the paths, so both engines move equally large spheres.
    const btSphereShape sphere(Radius);
    Ask(state, [&](const Capsule_Z& way) {
        btCollisionWorld::ClosestConvexResultCallback hit(ToBullet(way.Origin), ToBullet(way.GetEnd()));
        btCollisionWorld::objectQuerySingle(&sphere, At(way.Origin), At(way.GetEnd()), &level.object, &*level.shape,
                                            btTransform::getIdentity(), hit, 0);
        return hit.hasHit();
    });
}
BENCHMARK(BulletSweep)->Name("Collision/sweep/bullet")->Arg(2)->Arg(30)->Arg(400);
#endif

} // namespace
