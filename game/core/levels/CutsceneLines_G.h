/// The console lines that load a level's cutscene and play it. They are only queued, so the cutscene starts some frames
/// later.
#pragma once

#include "NumberTypes.h"

class Game_Z;

/// The slot of the game that has this cutscene, or else the first new one.
s32 FindRtcSlot(const Game_Z& game, const char* cutscene);
/// The slot for a cutscene that is to be loaded: behind those in use and those that are being loaded ahead.
s32 TakeFreeRtcSlot(const Game_Z& game);
/// Queues the lines that load a cutscene into a slot, counted from 0.
void PushRtcLoad(const char* cutscene, const char* world, s32 slot);
/// Queues the lines that play it, at the node `fatherDummy` if there is one.
void PushRtcPlay(const char* world, s32 slot, const char* fatherDummy);
/// Queues everything that plays a cutscene of a level. It is loaded first if necessary.
void EXT_NoStackLoadAndPlayRtc(const char* cutscene, const char* world, const char* fatherDummy);
