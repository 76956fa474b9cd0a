/*
 * Runs the base class's step first, then creates the PermanentDraw object or marks the handle to
 * it.
 */
#include "ScriptManager_G.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"

void ScriptManager_G::Init() {
    ABC_ScriptManager::Init();
    permanentDraw = gData.ClassMgr->NewObject(Name_Z("PermanentDraw"), Name_Z("PermanentDraw"));
}

void ScriptManager_G::MarkHandles() {
    ABC_ScriptManager::MarkHandles();
    gData.ClassMgr->MarkHandles(permanentDraw);
}
