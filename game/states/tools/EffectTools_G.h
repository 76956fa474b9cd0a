/// Functions with which states play effects besides animations: particles, sounds, rumble and fades. Nothing happens
/// when there is no such effect, or the creature lacks the sound.
#pragma once

#include "Action_G.h"
#include "Math_Z.h"
#include "Name_Z.h"

class CreaturesMove_G;
class PlayerMove_G;

/// How a creature moves. The dust that it raises depends on this.
namespace Gait {
enum : u64 {
    Running = 0x80000000ull << 32,
    Walking = 0x40000000ull << 32,
    Still = 0x08000000ull << 32, ///< standing or in the air: no dust
    Sliding = 0x00020000ull << 32,
};
}

/// Starts and stops the dust that fits the gait and the ground. States usually call it in every frame.
void PST_TOOLS_ManageEffects(CreaturesMove_G* c, f32 dt, u64 gait = Gait::Still);
void PST_TOOLS_RemoveAllEffects(CreaturesMove_G* c);

// ---- Particles on the creature's node
/// Plays an effect once, from its start. Without a place, the effect follows the creature.
void PlayEffect(CreaturesMove_G* c, const Name_Z& effect, const Vec3f* place = nullptr);
/// Plays an effect once at the creature's feet, tilted like the ground.
void PlayEffectOnSlope(CreaturesMove_G* c, const Name_Z& effect);
/// Plays an effect that follows the creature. If it is already playing, it continues.
void KeepEffect(CreaturesMove_G* c, const Name_Z& effect);
void StopEffect(CreaturesMove_G* c, const Name_Z& effect);

void PlaySound(CreaturesMove_G* c, s32 sound);
/// Lets the hero say something once he has been in the same state for six minutes.
void SpeakWhenBored(PlayerMove_G* c);
/// Shakes the pad of the creature's player, if it has one.
void RumblePad(CreaturesMove_G* c, Rumble pattern);

// ---- Fades for putting the hero back at his checkpoint
/// Fades the screen out. If no other state calls FadeInAfterRespawn afterwards, WAIT does.
void FadeOutToRespawn(PlayerMove_G* c, f32 seconds);
void FadeInAfterRespawn(PlayerMove_G* c);
