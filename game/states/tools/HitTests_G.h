/// Whether a creature was hit in this frame, and what that costs the hero. Who hits it sets a CreatureEvent, with
/// `ImpactDamage` and `ImpactVector`; the tests only read.
#pragma once

#include "LevelManipulator_G.h"
#include <array>

class CreaturesMove_G;
class PlayerMove_G;

bool PST_DoesImpactPlayer(const CreaturesMove_G* c);
/// In a way that it reacts to.
bool PST_DoesImpactEnemy(const CreaturesMove_G* c);
/// Whether a player has dropped far enough from `JumpTopHeight` that landing hurts.
bool PST_DoesImpactHeight(const CreaturesMove_G* c);
/// So well that he is caught.
bool PST_IsSeenByHuman(const CreaturesMove_G* c);

// The shop's extras: hits cost nothing; attacks don't even hit.
bool IsShielded();
bool IsSafeFromEnemies();
/// Points of health by difficulty: up to normal, hard, nightmare.
using DamageScale = std::array<s32, 3>;
constexpr DamageScale UsualDamage = {1, 2, 4};
s32 DamageByDifficulty(const DamageScale& scale);
void Hurt(PlayerMove_G* c, s32 points);
/// He has no health left.
bool IsHeroDead();
constexpr f32 UsualSetback = 33;
/// The level keeps count, to help who keeps failing.
void NoteSetback(Setback type, f32 weight = UsualSetback);
