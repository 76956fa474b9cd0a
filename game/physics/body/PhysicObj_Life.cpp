// How a body burns out and explodes, and which sounds it makes.
#include "EditorText_G.h"
#include "Game_SoundMgr.h"
#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"
#include "Random_Z.h"
#include "ThingTools_G.h"

// Numbers in the sound table of the body's own object.
constexpr s32 RollingSound = 116, ImpactSound = 117;

void PhysicObj_G::Burn(f32 dt) {
    if (BurnTimer >= 0) BurnTimer += dt;
    if (BurnRate > 0) BurnTimer = 0;
    if (Life >= 0 && !NoLifeLoss && World && World->CanLooseEnergy()) {
        Life -= BurnRate * dt;
        if (Life < 0 && FuseDelay >= 0) FuseTimer = 0;
        if (Life < 0 && FuseDelay < 0) ExplodeRequest = true;
    }
    if (FuseTimer >= 0) {
        FuseTimer += dt;
        if (FuseTimer >= FuseDelay) ExplodeRequest = true;
    }
    BurnRate = 0;
}

void PhysicObj_G::Explode() {
    constexpr f32 MaxReach = 15;
    UponExplode();
    FuseTimer = -1;
    Node_Z* own = GetNode().Get();
    if (ExplosionParticle != Name_Z()) {
        DisableFlag(ActiveFlags | MoverFlag::Volumes);
        PlayEffectOn(own, ExplosionParticle, &State.Pos);
    }
    if (ExplosionStrength != 0 && World)
        World->AddForceField(own, State.Pos, VEC3F_NULL, BlastForce * ExplosionStrength, BlastTime,
                             Min(BlastReach * std::sqrt(Abs(ExplosionStrength)), MaxReach), FieldFlag::Blast);
    SetDestructState(false);
}

void PhysicObj_G::SetDestructState(bool instant) {
    Exploded = true;
    SleepTimer = 0;
    Node_Z* own = GetNode().Get();
    if (!own) return;
    if (IT_DYNBASE_G* item = GetItem(); !(item && item->ReplaceObject(instant)) && ReplaceName == Name_Z()) {
        own->Hide(false);
        NeverSleep = false;
        ForcedSleep = true;
        Stop();
        SleepAgent();
        // Stop the rolling sound here. PlayDynamicsSound can't do it, because a hidden body has no more steps.
        if (item) item->StopSound(RollingSound);
    }
    for (const EditorLine& line : EditorLines(own->GetUserDefine()))
        if (line.Is(IT_DYNBASE_G::LastWords["HIDESONS"])) own->HideSons();
}

void PhysicObj_G::PlayDynamicsSound(f32 dt) {
    constexpr f32 Silent = 0.5f; // up to this speed, nothing is heard
    constexpr f32 Faintest = 0.1f, Louder = 1.1f, VolumePerSpin = 0.15f;
    IT_DYNBASE_G* item = GetItem();
    if (!item) return;
    LastSoundVolume = Max(LastSoundVolume - dt, Faintest);
    // An impact makes a sound only when it is louder than what is left of the last one.
    const auto isHeard = [&](f32 loudness) {
        const f32 volume = std::sqrt(Clamp(loudness, 0.0f, 1.0f));
        if (volume <= Louder * LastSoundVolume) return false;
        LastSoundVolume = volume;
        return true;
    };

    if (isHeard(ImpactStrength - Silent)) {
        const s32 sound = item->GetImpactSound() ? item->GetImpactSound() : ImpactSound;
        item->SetSound(sound);
        item->SetSoundVolumeFactor(sound, LastSoundVolume);
    }

    if (const f32 spin = State.RotSpeed.GetNorm(); Rolling && spin > Silent) {
        if (!item->GetSoundIsPlaying(RollingSound)) item->SetSound(RollingSound);
        item->SetSoundVolumeFactor(RollingSound, Min(VolumePerSpin * spin, 1.0f));
    } else {
        item->StopSound(RollingSound);
    }

    if (isHeard(0.1f * (CreatureImpact - Silent))) {
        constexpr f32 Range = 150;
        const s32 sound = item->GetImpactSoundOnCreature();
        // The pitch varies a little. The default sound is deeper for a heavier body.
        f32 pitch = 0.85f + 0.03f * f32(Alea(0, 10));
        if (!sound) pitch = Clamp(pitch / (0.2f * std::sqrt(Mass)), 0.5f, 2.0f);
        if (Game_SoundMgr* sounds = GameSoundMgr())
            sounds->PlaySoundWithAgent(GetAgent(), sound, LastSoundVolume, pitch, false, true, Range);
    }
}
