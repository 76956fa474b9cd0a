/// The console lines that load a level's cutscene and play it. They are only queued: it starts some frames later.
#pragma once

#include "NumberTypes.h"

class Game_Z;

/// The slot of the game that holds this cutscene, else the first behind those in use.
s32 FindRtcSlot(const Game_Z& game, const char* cutscene);
/// Queues the lines that load a cutscene into a slot, counted from 0.
void PushRtcLoad(const char* cutscene, const char* world, s32 slot);
/// And those that play it. It stands on `fatherDummy`, if any.
void PushRtcPlay(const char* world, s32 slot, const char* fatherDummy);
/// Queues all that plays a cutscene of a level, loading it when it has to.
void EXT_NoStackLoadAndPlayRtc(const char* cutscene, const char* world, const char* fatherDummy);
