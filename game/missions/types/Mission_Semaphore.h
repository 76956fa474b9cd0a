/// The hero signals with two flags, and each right signal sends a runner one cutscene farther.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"
#include "Mission_WithoutRules.h"

class CreaturesMove_G;
class Node_Z;
struct RegMessage_Z;

class Mission_Semaphore : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::SEMAPHORE;

    /// What its cutscenes say on the track of a node (RtcMessage): they place the runner and the camera.
    void RtcMessageOnNode(const RegMessage_Z& message);
    // To build: the mission. Nothing clears `runnerPlaced` or reads `objectChanged` yet.

private:
    static constexpr s32 MaxObjects = 3, NbColors = 3;

    void TakeNextObject();
    /// He stands still there, in the present colour. Null when the level can't make one of that kind.
    CreaturesMove_G* CreateRunner(const Node_Z& place, const Name_Z& kind);

    s32 step = 0, nbSteps = 0; ///< of a pass: one for each cutscene
    Handle_Z<Node_Z> cameraPos, cameraTarget;
    f32 fov = 90; ///< degrees
    Vec3f faceTarget = VEC3F_NULL;

    Handle_Z<Node_Z> objects[MaxObjects]; ///< what the runner carries
    s32 nbObjects = 0, currentObject = 0;
    bool objectChanged = false;
    Color colors[NbColors] = {COLOR_WHITE, COLOR_WHITE, COLOR_WHITE};
    s32 currentColor = 0;

    Handle_Z<CreaturesMove_G> runner;
    bool runnerPlaced = false; ///< by a cutscene
};
