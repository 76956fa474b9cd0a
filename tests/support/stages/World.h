/// A ready-made engine: heap, classes, console, agents, manipulators and a renderer that shows nothing. It needs no
/// disc. Memory that is still allocated at its end fails the test.
///
///     World world;
///     Node_Z& room = world.AddNode("ROOM");
///     Node_Z& lamp = world.AddNode("LAMP", &room, {0, 2, 0});
///     world.Run(2);            // two frames
#pragma once

#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Node_Z.h"
#include "TestHeap.h"
#include <vector>

class Renderer_Z;
class SoundManager_Z;

class World {
public:
    explicit World(u32 heapSize = TestHeap::DefaultSize);
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// Fails the test when the class can't be created.
    BaseObject_ZHdl Create(const char* cls, const char* name);
    /// Registers an object that the test has made itself.
    template <class T>
    Handle_Z<T> Enter(T* object, const char* name) {
        return Handle_Z<T>(classes->CreateNewHandle(object, Name_Z(name), -1, 0));
    }
    void Delete(const BaseObject_ZHdl& handle) { classes->DeleteHandle(handle); }
    BaseObject_Z* Find(const BaseObject_ZHdl& handle) const { return handle.Get(); }

    /// From now on, the class manager doesn't delete this object as unused, nor anything to which it refers.
    void Keep(const BaseObject_ZHdl& handle) { kept.push_back(handle); }
    void Release(const BaseObject_ZHdl& handle) { std::erase(kept, handle); }
    s32 Collect() { return classes->CheckHandles(); }

    /// Adds a node as a child of `parent`. A node without a parent is the root of a scene: it is kept, and Run updates
    /// it.
    Node_Z& AddNode(const char* name, Node_Z* parent = nullptr, const Vec3f& translation = VEC3F_NULL);

    /// Runs agents, manipulators, scenes, queued lines and the class manager for some frames.
    void Run(s32 frames = 1, f32 dt = 1.0f / 60.0f);

private:
    struct Classes;
    TestHeap heap;
    std::vector<BaseObject_ZHdl> kept;
    std::vector<Node_ZHdl> scenes;
    ClassManager_Z* classes;
    Renderer_Z* renderer;
    SoundManager_Z* sounds; ///< silent; a test may use its own instead
};
