#include "IT_Stone_G.h"
#include "GameParticleMgr_G.h"
#include "PhysicObj_G.h"
#include "ScriptManager_G.h"

constexpr const char* TrailEffects[] = {"FX_LANCPIERRE_N01", "FX_LANCPIERRE_N02"};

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

void IT_Stone_G::ManageParticles(f32 speed) {
    constexpr f32 TrailSpeed = 20;
    if (speed <= TrailSpeed) return StopParticles();
    if (GameParticleMgr_G* particles = ScriptMgr().GetParticleMgr())
        for (const char* effect : TrailEffects) particles->PlayParticle(Name_Z(effect), GetNode().Get(), false);
}

void IT_Stone_G::StopParticles() {
    if (GameParticleMgr_G* particles = ScriptMgr().GetParticleMgr())
        for (const char* effect : TrailEffects) particles->StopParticle(Name_Z(effect), GetNode().Get());
}
