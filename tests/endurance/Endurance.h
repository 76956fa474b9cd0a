/// Plays at random, to find crashes, hangs and errors. A test that plays in turns takes only a few, unless the
/// environment asks for more:
///     TURNS=2000 SEED=1 build/test/endurance_tests --gtest_filter='Damage.*'
/// Each turn prints its seed first. The same seed gives the same turn again.
#pragma once

#include "Console_Z.h"
#include "Hero.h"
#include "LevelData_G.h"
#include "SampleDisc.h"
#include <functional>
#include <gtest/gtest.h>
#include <random>

class Turn {
public:
    explicit Turn(u32 seed) : dice(seed) {}

    u32 Below(size_t count) { return u32(dice() % count); }
    bool OneIn(u32 count) { return Below(count) == 0; }
    template <class List>
    const auto& OneOf(const List& list) {
        return list[Below(std::size(list))];
    }

    /// Puts Nib in front of something in the level, chosen at random. Does nothing while he is in the air or the game
    /// is paused.
    void DropHimSomewhere(Hero& nib);
    /// Moves the sticks and presses buttons at random, in whatever is on the screen: play, menus, missions. False when
    /// the program has ended.
    bool Mash(Play& play, s32 frames, const std::function<void()>& afterEach = {});

private:
    std::mt19937 dice;
};

void TakeTurns(s32 usually, const std::function<void(Turn&)>& play);

/// The levels of the sample disc that have a hero.
std::vector<std::string> PlayedLevels();
