/// A ready-made engine: heap, classes, console and manipulators. It needs no disc and leaves nothing behind: whatever
/// is still allocated at its end fails the test.
///
///     World world;
///     auto lamp = world.Create("Node_Z", "LAMP");
///     world.Keep(lamp);        // as if a level held it
///     world.Run(2);            // two frames
#pragma once

#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "TestHeap.h"
#include <vector>

class World {
public:
    explicit World(u32 heapSize = TestHeap::DefaultSize);
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// Fails the test when the class can't be created.
    BaseObject_ZHdl Create(const char* cls, const char* name);
    /// Enters an object of a class that only the test knows.
    template <class T>
    Handle_Z<T> Enter(T* object, const char* name) {
        return Handle_Z<T>(classes->CreateNewHandle(object, Name_Z(name), -1, 0));
    }
    void Delete(const BaseObject_ZHdl& handle) { classes->DeleteHandle(handle); }
    BaseObject_Z* Find(const BaseObject_ZHdl& handle) const { return handle.Get(); }

    /// The collection spares it, and what it refers to.
    void Keep(const BaseObject_ZHdl& handle) { kept.push_back(handle); }
    void Release(const BaseObject_ZHdl& handle) { std::erase(kept, handle); }
    s32 Collect() { return classes->CheckHandles(); }

    /// Runs manipulators, queued lines and the class manager for some frames.
    void Run(s32 frames = 1, f32 dt = 1.0f / 60.0f);

private:
    struct Classes;
    TestHeap heap;
    std::vector<BaseObject_ZHdl> kept;
    ClassManager_Z* classes;
};
