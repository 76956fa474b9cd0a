/*
 * Adds and subtracts health and lives, stopping at 0 below and, for added health, at HealthMax
 * above.
 */
#include "PlayerSaveStruct_G.h"
#include <algorithm>

void PlayerSaveStruct_G::IncreaseHealth(s32 points) { Health = std::min(Health + points, HealthMax); }

bool PlayerSaveStruct_G::DecreaseHealth(s32 points) {
    Health = std::max(Health - points, 0);
    return IsPlayerDead();
}

// Health itself stays as it is, even above a lowered maximum.
void PlayerSaveStruct_G::SetHealthMax(s32 points) { HealthMax = std::min(points, MostHealth); }

bool PlayerSaveStruct_G::DecreaseLife(s32 count) {
    Health = HealthMax;
    Lives = std::max(Lives - count, 0);
    return IsPlayerDead();
}
