/// An empty level that a camera shows. A test can add blocks that stop the camera.
#pragma once

#include "GameLevel.h"
#include "MeshWriter.h"
#include "Mesh_Z.h"
#include "Renderer_Z.h"
#include "VectorMatchers.h"

struct Studio : testing::Test {
    static constexpr f32 Step = 1.0f / 60;

    // The level comes from a function because it has to be made after world, which is declared
    // first and so built first.
    explicit Studio(World_Z* (*makeLevel)() = [] { return AddWorld("STUDIO"); }) : level(*makeLevel()) {
        Renderer_Z::ScreenRatio = 4.0f / 3;
        eye.SetObject(&lens);
        viewport.SetPosAndSize(0, 0, 640, 480);
        viewport.SetWorld(World_ZHdl(level.GetHandle()));
        viewport.SetCamera(Node_ZHdl(eye.GetHandle()));
        Look(VEC3F_NULL, VEC3F_FRONT);
    }

    Node_Z& AddNode(const Vec3f& place, Object_Z* shown = nullptr, Node_Z* parent = nullptr) {
        Node_Z& node = world.AddNode("THING", parent ? parent : level.GetRoot().Get(), place);
        if (shown) node.SetObject(shown);
        Move(node, place);
        return node;
    }
    void Move(Node_Z& node, const Vec3f& place) {
        node.SetTranslation(place);
        node.Changed();
        // Updates from the level's root, so that the node's new place has taken effect before a
        // test looks at it.
        level.GetRoot().Get()->Update();
    }
    Node_Z& AddBlock(const Vec3f& min, const Vec3f& max, u32 flags = PrimitiveFlag::Solid | PrimitiveFlag::StopsCamera,
                     Node_Z* parent = nullptr) {
        // The box is centred in the mesh, and the node stands at the block's middle: from (0, 0,
        // 0) to (2, 4, 6), half is (1, 2, 3), which is also the node's place. With a parent, both
        // corners count from the parent.
        const Vec3f half = (max - min) * 0.5f;
        Mesh_Z& mesh = *world.Enter(new Mesh_Z, "BLOCK").Get();
        const ByteWriter header = ObjectHeader{.name = "BLOCK", .halfExtents = half};
        DataReader_Z links = ReadFrom(header);
        mesh.LoadLinks(links);
        LoadRecord(mesh, MeshWriter{.boxes = {{VEC3F_NULL, half, flags}}});
        mesh.EndLoad();
        return AddNode(min + half, &mesh, parent);
    }
    void Look(const Vec3f& from, const Vec3f& at) {
        lens.SetTarget(at);
        Move(eye, from);
        viewport.UpdateFrustrum();
    }

    World world;
    World_Z& level;
    Viewport_Z& viewport = gData.MainRdr->GetViewport(0);
    Camera_Z& lens = *world.Enter(new Camera_Z, "LENS").Get();
    // AddNode uses world and level, so eye must stay behind them.
    Node_Z& eye = AddNode(VEC3F_NULL);
};
