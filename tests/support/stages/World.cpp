/*
 * Builds the engine's managers into the global gData, drives them frame by frame, and takes them
 * down again. The constructor fills gData and the destructor empties it, so two Worlds can't live
 * side by side. Create makes objects by class name, AddNode builds scenes from them, and Run
 * updates those scenes between the manipulators and the console. Objects survive a collection
 * through `kept`, which the class manager reads back from its World.
 */
#include "World.h"
#include "ABC_ScriptManager.h"
#include "AnimationManager_Z.h"
#include "ColSurfaceCache_Z.h"
#include "ColTriangleCache_Z.h"
#include "Console_Z.h"
#include "Manipulator_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "MaterialManager_Z.h"
#include "ParticlesManager_Z.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"
#include "SystemDatas_Z.h"
#include "WorldManager_Z.h"
#include <gtest/gtest.h>

/// A class manager that treats the objects in `World::kept` as used, so that it doesn't delete them.
struct World::Classes : ClassManager_Z {
    explicit Classes(const World& owner) : world(owner) {}
    s32 MarkRoots(s32 step) override {
        // The kept handles are marked once, at the start of a pass; the later steps are left to
        // the base class.
        if (step <= 0)
            for (const BaseObject_ZHdl& handle : world.kept) MarkHandles(handle);
        return ClassManager_Z::MarkRoots(step);
    }
    const World& world;
};

// `heap` is the first member, so it is set up before the vectors and outlives them, and it is
// still there while the destructor's body deletes the managers.
World::World(u32 heapSize) : heap(heapSize) {
    gData = Globals();
    gData.Cons = new Console_Z;
    gData.Cons->Init();
    gData.ClassMgr = classes = new Classes(*this);
    RegisterClasses();
    gData.ManipulatorMgr = new ManipulatorManager_Z;
    gData.MatrixBuffer = new Mat4x4Buffer_Z(1100);
    gData.ColSurfaceCache = new ColSurfaceCache_Z;
    gData.ColTriangleCache = new ColTriangleCache_Z;
    gData.MaterialMgr = new MaterialManager_Z;
    gData.AnimMgr = new AnimationManager_Z;
    gData.SoundMgr = sounds = new SoundManager_Z;
    gData.ParticlesMgr = new ParticlesManager_Z;
    gData.SystemDatas = new SystemDatas_Z;
    gData.WorldMgr = new WorldManager_Z;
    gData.MainRdr = renderer = new Renderer_Z;
    gData.ScriptMgr = new ABC_ScriptManager;
    gData.ScriptMgr->Init();
}

World::~World() {
    // The objects go first, while all managers still exist.
    for (s32 index = 0; index < classes->GetNbRecords(); ++index) Delete(classes->HandleAt(index));
    delete gData.ScriptMgr;
    delete renderer;
    delete gData.WorldMgr;
    delete gData.SystemDatas;
    delete gData.ParticlesMgr;
    // This deletes the sound manager made here, even if a test has put its own into gData.
    delete sounds;
    delete gData.AnimMgr;
    delete gData.MaterialMgr;
    delete gData.ColSurfaceCache;
    delete gData.ColTriangleCache;
    delete gData.MatrixBuffer;
    delete gData.ManipulatorMgr;
    delete gData.Cons;
    delete gData.ClassMgr;
    gData = Globals();
}

BaseObject_ZHdl World::Create(const char* cls, const char* name) {
    BaseObject_ZHdl handle = classes->NewObject(Name_Z(cls), Name_Z(name));
    EXPECT_TRUE(handle.IsValid()) << "no object of class " << cls;
    return handle;
}

Node_Z& World::AddNode(const char* name, Node_Z* parent, const Vec3f& translation) {
    Node_ZHdl handle(Create("Node_Z", name));
    Node_Z& node = *handle.Get();
    node.SetTranslation(translation);
    if (parent) {
        parent->AddSon(handle, false);
    } else {
        Keep(handle);
        scenes.push_back(handle);
    }
    node.Changed();
    return node;
}

// Time and the frame count advance after the scenes, so scripts and nodes see the old values, the
// console and the class manager the new ones. A scene whose handle no longer resolves is skipped.
void World::Run(s32 frames, f32 dt) {
    for (; frames > 0; --frames) {
        gData.ScriptMgr->Update(dt);
        gData.ManipulatorMgr->Update(dt);
        for (const Node_ZHdl& scene : scenes)
            if (Node_Z* root = scene.Get()) root->Update();
        ++gData.FrameCount;
        gData.Time += dt;
        gData.Cons->Update(dt);
        gData.ClassMgr->Update(dt);
    }
}
