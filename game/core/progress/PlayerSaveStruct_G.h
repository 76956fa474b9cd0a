/// The hero's health and lives, which he keeps from level to level and in the save.
#pragma once

#include "NumberTypes.h"

struct PlayerSaveStruct_G {
    static constexpr s32 MostHealth = 8;

    void Reset() { *this = {}; }
    void IncreaseHealth(s32 points);
    /// True when none is left.
    bool DecreaseHealth(s32 points);
    void SetHealthMax(s32 points);
    void IncreaseHealthMax(s32 points) { SetHealthMax(HealthMax + points); }
    /// Subtracts `count` from the lives, and restores full health. Answers IsPlayerDead.
    bool DecreaseLife(s32 count);
    bool IsPlayerFullHealth() const { return Health >= HealthMax; }
    bool IsPlayerDead() const { return Health == 0; }

    s32 Health = 3;
    s32 HealthMax = 3;
    s32 Lives = 5; ///< the game goes on even when none is left
};
