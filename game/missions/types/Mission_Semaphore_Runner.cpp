// The runner between the cutscenes, and what they say about him.
#include "CreaturesMove_G.h"
#include "EnemyGenerator_G.h"
#include "Message_Z.h"
#include "Mission_Semaphore.h"
#include "RtcMessage_G.h"
#include "ScriptManager_G.h"
#include "StateTools_G.h"

static void MoveTo(const Node_ZHdl& moved, const Node_Z& place) {
    if (Node_Z* node = moved.Get()) node->SetFromWorldTrans(place.GetWorldTranslation());
}

// Pose 0 plays the idle animation and leaves StaticAnim as it was. Other poses count from 1: pose
// 3 gives animation 274. Only the low 16 bits are added.
static void Pose(CreaturesMove_G& runner, s32 pose) {
    constexpr s32 BeforeFirstPose = 271;
    runner.SetCurrentState(State::STATIC_ACTION);
    if (pose != 0) runner.StaticAnim = BeforeFirstPose + (pose & 0xFFFF);
    PST_TOOLS_SetAnim(&runner, pose != 0 ? runner.StaticAnim : s32(Anim::Idle));
}

void Mission_Semaphore::RtcMessageOnNode(const RegMessage_Z& message) {
    const Node_Z* place = message.node.Get();
    if (!place) return;
    switch (message.id) {
    case RtcMessage::SemaphoreRunner:
        // The last step of a pass changes object and colour: with 3 steps, that is step 2. It
        // comes before CreateRunner, so that a runner made now gets the new colour.
        if (step + 1 >= nbSteps) TakeNextObject();
        // A runner that is already placed isn't made again. If CreateRunner fails, runnerPlaced
        // stays false and the next such message tries again.
        if (CreaturesMove_G* mover = runnerPlaced ? nullptr : CreateRunner(*place, message.name)) {
            Pose(*mover, s32(message.extra));
            runnerPlaced = true;
        }
        break;
    case RtcMessage::SemaphoreCamera:
        if (message.name == Name_Z("POS")) MoveTo(cameraPos, *place);
        if (message.name == Name_Z("TARGET")) MoveTo(cameraTarget, *place);
        if (message.name == Name_Z("FOCAL")) fov = message.volume;
        break;
    case RtcMessage::SemaphoreFace: faceTarget = place->GetWorldTranslation(); break;
    }
}

// Objects and colours wrap separately: with 2 objects the index goes 0, 1, 0, while the colour
// goes 0, 1, 2. With no object or just one, the index stays 0.
void Mission_Semaphore::TakeNextObject() {
    if (Node_Z* last = objects[currentObject].Get()) last->Hide(false);
    if (++currentObject >= nbObjects) currentObject = 0;
    if (Node_Z* next = objects[currentObject].Get()) next->UnHide(false);
    currentColor = (currentColor + 1) % NbColors;
    objectChanged = true;
}

// Needs cameraPos to be set, since the dummy is created under that node's name. `runner` is only
// replaced once the new mover exists and its pointers are updated; an earlier failure leaves it
// alone.
CreaturesMove_G* Mission_Semaphore::CreateRunner(const Node_Z& place, const Name_Z& kind) {
    EnemyGenerator_G* generator = ScriptMgr().GetEnemyGenerator();
    const Node_Z* camera = cameraPos.Get(); // its name is the runner's id
    if (!generator || !camera) return nullptr;
    const EnemyDummyGen* dummy =
        generator->GetDummy(generator->CreateDummy(camera->GetName().GetID(), Node_ZHdl(place.GetHandle()), kind));
    CreaturesMove_G* mover = dummy ? dummy->GetMover() : nullptr;
    if (!mover || !mover->UpdateFastPtrs()) return nullptr;
    runner = CreaturesMove_GHdl(mover->GetHandle());

    PST_TOOLS_ResetSpeed(mover);
    mover->SetNormalizedTotalSpeed(VEC3F_NULL);
    mover->SetWatchTotalSpeed(VEC3F_NULL);
    PST_TOOLS_InitNormalState(mover);
    if (ObjectDatas_Z* data = mover->Node->GetObjectDatas()) data->SetDfltColor(colors[currentColor]);

    // Until a SemaphoreFace message gives another target, this is the runner's own position.
    faceTarget = place.GetWorldTranslation();
    mover->SetMyFuturePosAndRot(faceTarget, place.GetWorldRotation(), true);
    mover->SetPosAndRot(faceTarget, place.GetWorldRotation());
    return mover;
}
