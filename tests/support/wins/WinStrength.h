/// Plays the garden's two games of strength with the controller alone.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Tries one push at the dial. The first press starts the cursor, the second stops its rise at `power`, and the third
/// catches it at `stop`. False when the cursor doesn't get to one of these places.
bool SwingDial(LevelPlay& play, Hero& nib, f32 power, f32 stop);
/// Presses A five times a second, until the condition holds.
template <class Condition>
bool HammerUntil(LevelPlay& play, Hero& nib, Condition condition, f32 seconds) {
    const s32 period = Play::FramesIn(0.2f);
    s32 frame = 0;
    const bool holds = play.Until(
        [&] {
            frame++ % period < period / 2 ? nib.Hold(Pad::A) : nib.Release(Pad::A);
            return condition();
        },
        Play::FramesIn(seconds));
    nib.Release(Pad::A);
    return holds;
}

// Each function begins near the mission's volume, or while the mission is running, and returns when it is won.
bool WinPushButton(LevelPlay& play, Hero& nib);
bool WinPushLift(LevelPlay& play, Hero& nib);
