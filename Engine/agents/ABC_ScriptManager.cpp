/*
 * Keeps one agent, made by class name, alive by marking its handle; Init must have registered
 * StreamAgent_Z before SetStreamAgent can create it.
 */
#include "ABC_ScriptManager.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "StreamAgent_Z.h"

void ABC_ScriptManager::Init() {
    gData.ClassMgr->RegisterClass("StreamAgent_Z", "ABC_Agent", NewObject_Z<StreamAgent_Z>);
}

void ABC_ScriptManager::SetStreamAgent(const Name_Z& cls) {
    streamAgent = ABC_AgentHdl(gData.ClassMgr->NewObject(cls));
}

void ABC_ScriptManager::MarkHandles() { gData.ClassMgr->MarkHandles(streamAgent); }
