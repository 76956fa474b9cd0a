/// These plays treat the program badly, by the dice. Each takes a few turns unless the environment asks for more:
///     TURNS=2000 SEED=1 build/test/endurance_tests --gtest_filter='Damage.*'
/// A turn prints its seed before it begins, and that seed alone gives the same turn again.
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

    /// Nib is put down over something of the level, if there is a level and he is free to go.
    void DropHimSomewhere(Hero& nib);
    /// Sticks and buttons, in whatever is on the screen: play, menus, missions. False when the program has ended.
    bool Mash(Play& play, s32 frames, const std::function<void()>& afterEach = {});

private:
    std::mt19937 dice;
};

void TakeTurns(s32 usually, const std::function<void(Turn&)>& play);

/// Those of the sample disc that have a hero.
std::vector<std::string> PlayedLevels();
