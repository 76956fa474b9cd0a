/*
 * Creates the level's camera by its class name, and lets the base class restore the agent only
 * while that camera's GetLodMove is valid.
 */
#include "CameraAgent_G.h"
#include "ABC_Message_Engine.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"

void CameraAgent_G::Init() {
    CameraAgent_Z::Init();
    SetCameraManipulator(CameraEngine_ZHdl(gData.ClassMgr->NewObject("CameraMove_G")));
}

void CameraAgent_G::Restore() {
    const CameraEngine_Z* camera = GetCameraManipulator().Get();
    if (camera && camera->GetLodMove().IsValid()) CameraAgent_Z::Restore();
}

void CameraAgent_G::CameraAgentQuartier() { Message(msg_sublevel_added); }
