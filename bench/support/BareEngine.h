/// The engine's heap, handles, matrices, animations, manipulators and agents, without the rest of the program. Declare
/// it before anything that uses the heap. Its destructor deletes all objects that have a handle.
#pragma once

#include "ABC_ScriptManager.h"
#include "AnimationManager_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Manipulator_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "TestHeap.h"
#include "Trigo_Z.h"

class BareEngine {
public:
    BareEngine() {
        MathInitTables();
        gData = Globals();
        gData.ClassMgr = new ClassManager_Z;
        gData.MatrixBuffer = new Mat4x4Buffer_Z;
        gData.AnimMgr = new AnimationManager_Z;
        gData.ManipulatorMgr = new ManipulatorManager_Z;
        gData.ScriptMgr = new ABC_ScriptManager;
    }
    ~BareEngine() {
        DeleteObjects();
        delete gData.ScriptMgr;
        delete gData.ManipulatorMgr;
        delete gData.AnimMgr;
        delete gData.MatrixBuffer;
        delete gData.ClassMgr;
        gData = Globals();
    }

    static void DeleteObjects() {
        for (s32 i = 0; i < gData.ClassMgr->GetNbRecords(); ++i)
            gData.ClassMgr->DeleteHandle(gData.ClassMgr->HandleAt(i));
    }

private:
    TestHeap heap{64 << 20};
};
