/// Tells whether a creature was hit in this frame, and takes health from the hero. Most things that hit a creature
/// set a CreatureEvent, `ImpactDamage` and `ImpactVector` in the creature's mover. The tests only read the events.
#pragma once

#include "LevelManipulator_G.h"
#include <array>

class CreaturesMove_G;
class PlayerMove_G;

bool PST_DoesImpactPlayer(const CreaturesMove_G* c);
/// Whether an enemy was hit in a way that it reacts to.
bool PST_DoesImpactEnemy(const CreaturesMove_G* c);
/// Whether the hero has dropped so far from `JumpTopHeight` that landing hurts.
bool PST_DoesImpactHeight(const CreaturesMove_G* c);
/// Whether somebody who catches heroes has seen the hero for long enough to catch him.
bool PST_IsSeenByHuman(const CreaturesMove_G* c);

/// Whether the cheat Shielded is on. Most hits then cost the hero no health.
bool IsShielded();
/// Whether the cheat NoDamage is on. Enemies' attacks then don't hit the hero.
bool IsSafeFromEnemies();
/// Damage to the hero in points of health, by difficulty: normal and everything easier, hard, nightmare.
using DamageScale = std::array<s32, 3>;
constexpr DamageScale UsualDamage = {1, 2, 4};
s32 DamageByDifficulty(const DamageScale& scale);
void Hurt(PlayerMove_G* c, s32 points);
/// Whether the hero has no health left.
bool IsHeroDead();
/// Whether the player has died, or a hit, a fall or water is killing him.
bool IsDying(const CreaturesMove_G& player);
constexpr f32 UsualSetback = 33;
/// Records a setback: a hit, a fall into water or another failure of the player. The game adds up the weights of recent
/// setbacks, and helps a player who keeps losing fights or missions.
void NoteSetback(Setback type, f32 weight = UsualSetback);
