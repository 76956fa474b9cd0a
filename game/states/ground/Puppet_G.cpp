// A creature stands and plays an animation that a mission or its orders have chosen.
#include "MissionManager_G.h"
#include "StateTools_G.h"
#include "TrackMessage_Z.h"

static void Pose(CreaturesMove_G* c, s32 anim) {
    BeginTimedState(c, anim);
    c->SetTotalSpeed(VEC3F_NULL);
}

// This state never requests another one, so the creature holds the pose until something outside
// ends it.
bool PST_Func_StaticWait(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) Pose(c, c->StaticWaitAnim);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_StaticAction(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) Pose(c, c->StaticAnim);
    PST_TOOLS_ManageEffects(c, dt);
    // Once the animation has passed its LoopStart message, the action doesn't end here, however
    // long it lasts.
    if (c->TimeInState < c->StateDuration || PST_TOOLS_IsAfterMsgInAnim(c, TrackMessage::LoopStart)) return false;
    // Requested before the mission hears of the end, so whatever the mission requests in reply
    // comes after STATIC_WAIT.
    c->Request(State::STATIC_WAIT);
    Missions().StaticActionEnded(*c->Agent);
    return true;
}
