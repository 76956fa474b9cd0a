/// The console lines that load a level's cutscene and play it. They are only queued, so the cutscene starts some frames
/// later.
#pragma once

#include "NumberTypes.h"

class Game_Z;

/// The slot in which the game has this cutscene. If there is none, the number of slots.
s32 FindRtcSlot(const Game_Z& game, const char* cutscene);
/// Takes the slot for a cutscene that is about to be loaded. It comes after the slots in use, and after those of other
/// cutscenes that are waiting to be loaded. If this cutscene is itself waiting, it gets the same slot again.
s32 TakeFreeRtcSlot(const Game_Z& game, const char* cutscene);
/// Queues the lines that load a cutscene into a slot, counted from 0.
void PushRtcLoad(const char* cutscene, const char* world, s32 slot);
/// Queues the lines that play the cutscene in that slot, at the node `fatherDummy` unless this is null or empty.
/// `fadesIn`: if the cutscene leaves the screen black, it fades in afterwards.
void PushRtcPlay(const char* world, s32 slot, const char* fatherDummy, bool fadesIn = false);
/// Queues the lines that play a cutscene of a level. If necessary, they load it first.
void EXT_NoStackLoadAndPlayRtc(const char* cutscene, const char* world, const char* fatherDummy, bool fadesIn = false);
