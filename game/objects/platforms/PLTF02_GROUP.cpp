/*
 * Starts animation 0 at a time taken from the shared platform clock, on registration and on the
 * first Restore after a Suspend, so a pause doesn't leave a platform behind the others.
 */
#include "PLTF02_GROUP.h"
#include "ScriptManager_G.h"

void PLTF02_GROUP::RegisterWithGame(const Game_ZHdl& newGame) {
    AnimatedAgent_Z::RegisterWithGame(newGame);
    if (const Animation_Z* round = GetAnimation(StandAnim).Get(); round && animDefaultDuration < 0)
        animDefaultDuration = round->GetDuration();
    SetSynchroAnim();
}

void PLTF02_GROUP::Suspend() {
    AnimatedAgent_Z::Suspend();
    outOfStep = true;
}

void PLTF02_GROUP::Restore() {
    AnimatedAgent_Z::Restore();
    if (std::exchange(outOfStep, false)) SetSynchroAnim();
}

void PLTF02_GROUP::SetSynchroAnim() {
    const Animation_ZHdl round = GetAnimation(StandAnim);
    if (!round.IsValid()) return;
    const f32 clock = ScriptMgr().GetPlatformClock(), length = round.Get()->GetDuration();
    // With a clock of 5 and a length of 4, it starts at 1.
    SetSeq({.animation = round, .startTime = clock > length ? clock - length : clock}, 0);
}
