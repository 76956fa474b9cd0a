// The hero stands still while a mission runs its own game, until the mission asks for another state.
#include "ActiveMissions_G.h"
#include "StateTools_G.h"

bool PST_Func_Semaphore_Init(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    c->SetTotalSpeed(VEC3F_NULL);
    PST_TOOLS_SwitchAnimNoSmooth(c, Anim::Idle); // a blend would stop in mid-step while texts are shown
    return c->Request(State::SEMAPHORE_CORE);
}

bool PST_Func_Semaphore_Core(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    c->SetTotalSpeed(VEC3F_NULL);
    return false;
}

bool PST_Func_ShootTarget_Init(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (!c->StateLeaving) c->SetTotalSpeed(VEC3F_NULL);
    return false;
}

bool PST_Func_FishingWait(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateEntered && IsMissionActive(MISSION_TYPE::WII_FISH)) c->SetTotalSpeed(VEC3F_NULL);
    return false;
}
