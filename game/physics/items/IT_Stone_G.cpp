#include "IT_Stone_G.h"
#include "PhysicObj_G.h"

void IT_Stone_G::Init() {
    IT_DYNBASE_G::Init();
    NewObjectMove("ThrownMove_G");
}

void IT_Stone_G::RegisterWithGame(const Game_ZHdl& newGame) {
    IT_DYNBASE_G::RegisterWithGame(newGame);
    Sleep();
}

void IT_Stone_G::Reset() {
    IT_DYNBASE_G::Reset();
    Sleep();
}

void IT_Stone_G::Sleep() {
    if (!std::exchange(asleep, true) && GetBody()) GetBody()->SleepAgent();
}

void IT_Stone_G::WakeUp() {
    if (GetBody()) GetBody()->WakeAgent();
    if (Node_Z* own = GetNode().Get()) own->UnHide(false);
    asleep = false;
}
