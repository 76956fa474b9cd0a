/// When an enemy notices the hero, loses him, and attacks. Each is false for any other creature.
/// It attacks only while it is alert and perceives him, and leaves him in peace for a while after he was hit.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;

/// A moment after it has first perceived him: each enemy takes its own time.
bool PST_TOOLS_DoesNotice(CreaturesMove_G* c, f32 dt);
/// Then it has gone back to its patrol.
bool PST_TOOLS_DoesLostObjective(CreaturesMove_G* c);

bool PST_TOOLS_DoesNearAttack(const CreaturesMove_G* c);
bool PST_TOOLS_DoesAttackBounce(const CreaturesMove_G* c);
bool PST_TOOLS_DoesAttackThrow(const CreaturesMove_G* c);
bool PST_TOOLS_DoesAttackCharge(const CreaturesMove_G* c);
/// Whether what was last carried into its volume is there to be taken, and within reach.
bool PST_TOOLS_DoesAttackThief(const CreaturesMove_G* c);
/// Whether it has just hit him.
bool PST_TOOLS_DoesAttackSucceeded(const CreaturesMove_G* c);

/// Switches on or off what an enemy does when its animation says "now": see Enemies_G::CheckEvent.
void ListenForGrab(CreaturesMove_G* c, bool on);
// Nothing happens without a hero.
void FaceHero(CreaturesMove_G* c);
void FaceHeroNow(CreaturesMove_G* c);
