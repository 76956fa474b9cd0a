/*
 * Plays at random from a seed and checks after each frame that the game still makes sense. Plays
 * alternates between Fumble, which changes the pad, and Check, which names the first fault. The
 * seed and the frame in the failure message tell which run to repeat.
 */
#include "WildPlayer.h"
#include "ChangeLevelVolumeAgent_G.h"
#include "Exact_Z.h"
#include "ScriptManager_G.h"
#include <bit>

namespace {
/// How likely a button is to go down each time that he fumbles, and to come up again.
constexpr struct {
    // The chances are per call of Fumble, 30 times a second at 60 frames. A free A button with
    // 0.08 thus goes down after about 12 calls, or 0.4 seconds.
    u16 button;
    f32 down, up;
} Habits[] = {
    {Pad::A, 0.08f, 0.3f}, {Pad::R, 0.02f, 0.04f}, {Pad::X, 0.02f, 0.3f},   {Pad::B, 0.02f, 0.3f},
    {Pad::Y, 0.01f, 0.1f}, {Pad::L, 0.01f, 0.2f},  {Pad::Up, 0.005f, 0.3f}, {Pad::Start, 0.002f, 1},
};

constexpr f32 LongestState = 30, LongestPause = 10; // seconds
constexpr f32 Margin = 0.05f;
} // namespace

WildPlayer::WildPlayer(Play& newPlay, u32 newSeed, const Bounds& newBounds)
    : hero(newPlay), play(newPlay), seed(newSeed), bounds(newBounds), dice(newSeed) {
    // Hides the doors, so that the hero stays in this level.
    for (const ChangeLevelVolumeAgent_G* door : ChangeLevelVolumeAgent_G::instances) door->GetNode().Get()->Hide(false);
}

// From a 32-bit number the shift leaves 24 bits, which an f32 holds exactly, so the fraction stays
// below 1.
f32 WildPlayer::Between(f32 low, f32 high) { return low + (high - low) * f32(dice() >> 8) / f32(1 << 24); }

testing::AssertionResult WildPlayer::Plays(f32 seconds) {
    std::string fault;
    for (s32 left = Play::FramesIn(seconds); left > 0 && fault.empty(); --left, ++framesPlayed) {
        // Fumbles only in every second frame, so that whatever he presses lasts for two frames at
        // least.
        if (framesPlayed % 2 == 0) Fumble();
        fault = play.Frame() ? Check() : "the program has ended";
    }
    // Leaves the pad released and plugged in, whatever he was doing at the end.
    hero.LetGo();
    plugPad(0, SIStandard);
    if (fault.empty()) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "seed " << seed << ", frame " << framesPlayed << ": " << fault << "; "
                                       << hero;
}

void WildPlayer::Fumble() {
    // Counts calls, not frames: a pulled pad comes back after 1 to 24 of them.
    if (timesPulled > 0 && --timesPulled == 0) plugPad(0, SIStandard);

    // In a pause he only presses B, which ends it: a random choice in a menu could leave the level.
    if (ScriptMgr().IsPaused()) {
        hero.LetGo();
        if (Chance(0.2f)) hero.Hold(Pad::B);
        return;
    }

    if (Chance(0.002f)) {
        plugPad(0, SINone);
        timesPulled = s32(Between(1, 25));
    }
    for (const auto& habit : Habits) {
        // Release comes before Hold, so a button that goes down now stays down until the next
        // call.
        if (Chance(habit.up)) hero.Release(habit.button);
        if (Chance(habit.down)) hero.Hold(habit.button);
    }
    if (Chance(0.05f)) {
        // Mostly a full push, and mostly forwards, so that he gets around.
        const f32 most = Chance(0.5f) ? 0.8f : 3.2f, angle = Between(-most, most);
        // One push in four has a random strength. A third of those fall below zero and become
        // zero, which lets go of the stick.
        const f32 push = Chance(0.75f) ? 1.0f : Max(Between(-0.5f, 1), 0.0f);
        hero.Stick(push * ExactSin(angle), push * ExactCos(angle));
    }
    if (Chance(0.01f)) {
        const f32 x = Between(-1, 1), y = Between(-1, 1);
        hero.CStick(x, y);
    } else if (Chance(0.1f)) {
        hero.CStick(0, 0);
    }
}

std::string WildPlayer::Check() {
    framesPaused = ScriptMgr().IsPaused() ? framesPaused + 1 : 0;
    // Counts a pause once, in its first frame.
    pauses += framesPaused == 1;
    if (framesPaused > Play::FramesIn(LongestPause)) return "the pause doesn't end";
    if (!hero.Exists()) return "the hero is gone";

    const Vec3f at = hero.Position();
    const Mat4x4& eye = hero.Camera().GetWorldMatrix();
    for (const Vec3f& v : {at, hero.Mover().GetRot() * VEC3F_FRONT, hero.Mover().TotalSpeed, eye.Row(2), eye.Row(3)})
        for (f32 number : {v.x, v.y, v.z}) {
            if (!std::isfinite(number)) return "a number isn't finite";
            // Mixes in the exact bits, in order, so two runs have the same digest only if they
            // agree in these numbers, barring a chance collision.
            digest = (digest ^ std::bit_cast<u32>(number)) * 0x100000001B3;
        }
    const Vec3f margin = VEC3F_ONE * Margin;
    // Clamping to the widened box changes the position only if it lies outside.
    if (Max(bounds.low - margin, Min(at, bounds.high + margin)) != at) return "he has left the level";
    return hero.Mover().TimeInState > LongestState ? "he has been in one state for too long" : "";
}
