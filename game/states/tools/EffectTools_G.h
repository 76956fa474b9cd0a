/// What is seen, heard and felt of a state beside its animation: particles, sounds, rumble, fades.
/// Each does nothing when the level or the creature has no such thing.
#pragma once

#include "Action_G.h"
#include "Math_Z.h"
#include "Name_Z.h"

class CreaturesMove_G;
class PlayerMove_G;

/// What a state does to the ground.
namespace Gait {
enum : u64 {
    Running = 0x80000000ull << 32,
    Walking = 0x40000000ull << 32,
    Still = 0x08000000ull << 32, ///< or in the air: it raises nothing
    Sliding = 0x00020000ull << 32,
};
}

/// Starts and stops the dust that goes with gait and ground; a state calls it in every frame.
void PST_TOOLS_ManageEffects(CreaturesMove_G* c, f32 dt, u64 gait = Gait::Still);
void PST_TOOLS_RemoveAllEffects(CreaturesMove_G* c);

// ---- Particles of its node
/// Once, from the start. Without a place it follows the creature.
void PlayEffect(CreaturesMove_G* c, const Name_Z& effect, const Vec3f* place = nullptr);
/// The same at its feet, lying on the ground as that slopes.
void PlayEffectOnSlope(CreaturesMove_G* c, const Name_Z& effect);
/// It goes on if it is playing.
void KeepEffect(CreaturesMove_G* c, const Name_Z& effect);
void StopEffect(CreaturesMove_G* c, const Name_Z& effect);

void PlaySound(CreaturesMove_G* c, s32 sound);
/// Once he has been in his state for six minutes.
void SpeakWhenBored(PlayerMove_G* c);
/// Players only.
void RumblePad(CreaturesMove_G* c, Rumble pattern);

// ---- The hero is put back behind a black picture; WAIT fades in if nobody else has
void FadeOutToRespawn(PlayerMove_G* c, f32 seconds);
void FadeInAfterRespawn(PlayerMove_G* c);
