/*
 * Switches a stone and its body between sleeping and flying, and draws trails behind it while it
 * is fast. Registering and resetting both lead to Sleep, and WakeUp undoes it.
 */
#include "IT_Stone_G.h"
#include "GameParticleMgr_G.h"
#include "PhysicObj_G.h"

static constexpr Name_Z Trails[] = {Name_Z("FX_LANCPIERRE_N01"), Name_Z("FX_LANCPIERRE_N02")};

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
    // `asleep` starts as true, so a stone that was never woken returns here, and a second call
    // doesn't stop the trails or the body again.
    if (std::exchange(asleep, true)) return;
    StopParticles();
    if (GetBody()) GetBody()->SleepAgent();
}

void IT_Stone_G::WakeUp() {
    if (GetBody()) GetBody()->WakeAgent();
    if (Node_Z* own = GetNode().Get()) own->UnHide(false);
    asleep = false;
}

void IT_Stone_G::ManageParticles(f32 speed) {
    constexpr f32 DrawsTrails = 20; // the speed above which a stone draws trails, in units a second
    // A stone that slows down to 20 or less loses its trails in flight.
    if (speed <= DrawsTrails) return StopParticles();
    if (GameParticleMgr_G* particles = ParticleMgr())
        for (const Name_Z& trail : Trails) particles->PlayParticle(trail, GetNode().Get(), false);
}

void IT_Stone_G::StopParticles() {
    if (GameParticleMgr_G* particles = ParticleMgr())
        for (const Name_Z& trail : Trails) particles->StopParticle(trail, GetNode().Get());
}
