#include "EffectTools_G.h"
#include "GameParticleMgr_G.h"
#include "ParticlesAgent_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScreenFade_G.h"
#include "VibrationManager_C.h"

namespace {

// The conditions for an effect on the ground are bits of a 64-bit word: the gait in its upper half, the flags of the
// ground in its lower half.
constexpr u64 OnGround = 0x00100000ull << 32;
constexpr u64 Scurrying = 0x01000000ull << 32; // no state sets it
constexpr u64 OnFoot = Gait::Running | Gait::Walking;

struct GroundEffect {
    Name_Z name;
    u64 any, all, none;

    bool IsWanted(u64 word) const { return (word & any) && (word & all) == all && !(word & none); }
};

constexpr GroundEffect effects[] = {
    {Name_Z("FX_RunGrass"), OnFoot, OnGround | FlagsOf(GroundMaterial::Grass), Gait::Still},
    {Name_Z("FX_Slide"), Gait::Sliding, OnGround | u64(GroundKind::Slide), OnFoot | Gait::Still | Scurrying},
    {Name_Z("FX_RunEarth"), OnFoot, OnGround, Gait::Still | Scurrying},
    {Name_Z("FX_RunEarthMouse"), Gait::Running | Scurrying, OnGround | FlagsOf(GroundMaterial::Earth),
     Gait::Walking | Gait::Still},
};

RegMessage_Z EffectOn(const CreaturesMove_G* c, const Name_Z& effect) {
    return GameParticleMgr_G::Request(effect, c->GetNode().Get());
}

void RunGroundEffect(GameParticleMgr_G& particles, CreaturesMove_G* c, const Name_Z& effect) {
    ParticlesAgent_Z* agent = particles.GetParticlesAgent(EffectOn(c, effect)).Get();
    if (!agent || !agent->IsPaused()) return;
    agent->DisableFlag(AgentFlag::StaysSuspended);
    agent->Restore();
    agent->EnableFlag(AgentFlag::StaysSuspended);
    agent->Follow(c->Node, nullptr, -1);
    agent->Resume();
}

} // namespace

void PST_TOOLS_ManageEffects(CreaturesMove_G* c, f32 dt, u64 gait) {
    constexpr f32 Period = 0.125f; // seconds between two updates
    GameParticleMgr_G* particles = ParticleMgr();
    if (!particles || (c->EffectTimer += dt) < Period) return;
    c->EffectTimer = 0;

    const u64 word = gait | u32(c->GroundFlags) | (c->IsOnGround() ? OnGround : 0);
    for (const GroundEffect& effect : effects)
        if (!c->NoEffects && effect.IsWanted(word))
            RunGroundEffect(*particles, c, effect.name);
        else
            particles->FreeParticlesAgent(EffectOn(c, effect.name));
}

void PST_TOOLS_RemoveAllEffects(CreaturesMove_G* c) {
    if (GameParticleMgr_G* particles = ParticleMgr()) particles->FreeParticlesFrom(EffectOn(c, {}));
}

void PlayEffect(CreaturesMove_G* c, const Name_Z& effect, const Vec3f* place) {
    if (GameParticleMgr_G* particles = ParticleMgr()) particles->PlayParticle(effect, c->Node, true, place);
}

void PlayEffectOnSlope(CreaturesMove_G* c, const Name_Z& effect) {
    const Quat slope(VEC3F_UP, c->GroundNormal);
    if (GameParticleMgr_G* particles = ParticleMgr())
        particles->PlayParticleOriented(effect, c->Node, true, &c->Position, &slope);
}

void KeepEffect(CreaturesMove_G* c, const Name_Z& effect) {
    if (GameParticleMgr_G* particles = ParticleMgr()) particles->PlayParticle(effect, c->Node, false);
}

void StopEffect(CreaturesMove_G* c, const Name_Z& effect) {
    if (GameParticleMgr_G* particles = ParticleMgr()) particles->StopParticle(effect, c->Node);
}

void PlaySound(CreaturesMove_G* c, s32 sound) { c->Agent->SetSound(sound); }

void SpeakWhenBored(PlayerMove_G* c) {
    constexpr f32 BoredAfter = 6 * 60;
    if (c->TimeInState > BoredAfter) c->WantGroupDialog(Name_Z("NO_EVENT"));
}

void RumblePad(CreaturesMove_G* c, Rumble pattern) {
    if (const Player_G* player = AgentCast<Player_G>(c->Agent)) VibrationMgr().Play(player->GetPlayerPad(), pattern);
}

void FadeOutToRespawn(PlayerMove_G* c, f32 seconds) {
    FadeOut(seconds);
    c->Respawning = true;
}

void FadeInAfterRespawn(PlayerMove_G* c) {
    constexpr f32 FadeTime = 0.5f;
    FadeIn(FadeTime);
    c->Respawning = false;
}
