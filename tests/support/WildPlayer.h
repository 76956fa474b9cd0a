/// A player who has no idea how to play: he pushes sticks, presses buttons, pauses and pulls out the controller, all at
/// random.
///
///     LevelPlay play("ATTIC");
///     WildPlayer wild(play, 7, {.low = {-4, 0, -4}, .high = {4, 1.6f, 4}});
///     EXPECT_TRUE(wild.Plays(60));
///
/// With the same seed, he plays exactly the same game again.
#pragma once

#include "Hero.h"
#include <gtest/gtest.h>
#include <random>

class WildPlayer {
public:
    /// The box that the hero must not leave.
    struct Bounds {
        Vec3f low, high;
    };

    WildPlayer(Play& play, u32 seed, const Bounds& bounds);

    /// Plays for that long. Fails as soon as something is wrong: a position, direction or speed isn't finite,
    /// the hero leaves the bounds or stays in one state for too long, or a pause doesn't end. Afterwards the controller
    /// is plugged in and at rest.
    testing::AssertionResult Plays(f32 seconds);
    /// A checksum of the hero's positions, directions and speeds, and of the camera's positions and directions, so far.
    u64 Digest() const { return digest; }

    Hero hero;
    s32 pauses = 0; ///< so far

private:
    bool Chance(f32 share) { return Between(0, 1) < share; }
    f32 Between(f32 low, f32 high);
    /// Changes what he does with the controller. Called in every other frame.
    void Fumble();
    /// Says what is wrong in this frame; empty when nothing is.
    std::string Check();

    Play& play;
    const u32 seed;
    const Bounds bounds;
    std::mt19937 dice;
    s32 framesPaused = 0, framesPlayed = 0;
    s32 timesPulled = 0; ///< how often he still fumbles before he plugs in the controller again
    u64 digest = 0;
};
