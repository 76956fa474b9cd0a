/*
 * Makes bodies that are heavily braked by the air and stay awake, and keeps a list of the hooks
 * that have been registered with a game.
 */
#include "IT_LinkObj.h"

void IT_LinkObj::Init() {
    IT_DYNBASE_G::Init();
    NewObjectMove("IT_LinkObjMove");
}

void IT_LinkHamecon::Init() {
    IT_DYNBASE_G::Init();
    NewObjectMove("IT_LinkHameconMove");
}

void IT_LinkHamecon::RegisterWithGame(const Game_ZHdl& newGame) {
    IT_DYNBASE_G::RegisterWithGame(newGame);
    instances.Add(this);
}

// Runs last in Init and Reset, so that these values win over those of PhysicObj_G, InitSleepItem
// and a subclass's Start.
void IT_LinkObjMove::SetLinkDefaults() {
    Density = 1000;
    MaxSpeed = 1000;
    BaseMargin = 0.1f;
    SleepTimer = 0;
    HeightStabilized = GroundAlwaysValid = NeverSleep = NoImpactRecord = true;
    ActSetA = ActSetNear = ActSetB = false;
}

void IT_LinkObjMove::Init() {
    PhysicObj_G::Init();
    Start();
    SetLinkDefaults();
}

void IT_LinkObjMove::Reset() {
    PhysicObj_G::Reset();
    Start();
    InitSleepItem();
    SetLinkDefaults();
}

void IT_LinkObjMove::GetForces() {
    AddWeight();
    LinearAirFriction(100, 100);
}
