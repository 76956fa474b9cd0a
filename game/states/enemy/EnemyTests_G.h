/// Tests that tell when an enemy notices the hero, loses him and attacks him. For a creature that isn't an enemy, they
/// answer false.
/// The attacks in this file start only while the enemy has the events Alert and SeesHero (CreatureEvent). After the
/// hero was hit, they don't start for a while, except that thieves can still steal from him.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;

/// Whether an enemy notices the hero. It does so a short, random time after it has first seen him.
bool PST_TOOLS_DoesNotice(CreaturesMove_G* c, f32 dt);
/// Sends an alert enemy back to its patrol when it no longer sees the hero, unless it carries something.
void GiveUpLostHero(CreaturesMove_G* c);

bool PST_TOOLS_DoesNearAttack(const CreaturesMove_G* c);
bool PST_TOOLS_DoesAttackBounce(const CreaturesMove_G* c);
bool PST_TOOLS_DoesAttackThrow(const CreaturesMove_G* c);
bool PST_TOOLS_DoesAttackCharge(const CreaturesMove_G* c);
/// Whether the enemy can steal something now. It steals things that a player carries, or has dropped, in the place that
/// it watches (DetectVolumeAgent_G).
bool PST_TOOLS_DoesAttackThief(const CreaturesMove_G* c);
/// Whether the enemy has just hit the hero.
bool PST_TOOLS_DoesAttackSucceeded(const CreaturesMove_G* c);

/// Makes the enemy throw or snatch when its animation sends msg_anim_grab, or stops that if `on` is false. See
/// Enemies_G::CheckEvent.
void ListenForGrab(CreaturesMove_G* c, bool on);
// Both do nothing when there is no hero.
void FaceHero(CreaturesMove_G* c);
void FaceHeroNow(CreaturesMove_G* c);
