/// The running championship: whose turn it is, and the times of the round. The sample disc defines no championships,
/// and nothing starts one.
#pragma once

#include "DVXGameMgr_G.h"

class ChampionshipToBePlayed : public IsToBePlayed {
public:
    static constexpr s32 MaxPlayers = 4;
    /// The running championship, or null. Call this only in a mission that a championship has launched, because the
    /// cast isn't checked.
    static ChampionshipToBePlayed* Get() { return static_cast<ChampionshipToBePlayed*>(Profile().GetIsToBePlayed()); }

    s32 GetCurrentPlayer() const { return currentPlayer; }
    void UpdateTimesForCurrentRound(f32 time) { roundTimes[currentPlayer] = time; }
    f32 GetRoundTime(s32 player) const { return roundTimes[player]; }

private:
    s32 currentPlayer = 0;
    f32 roundTimes[MaxPlayers] = {};
};
