/// A championship that is under way: whose turn it is, and the times of the round.
/// For a disc with party games; this one has none, and nothing begins a championship.
#pragma once

#include "DVXGameMgr_G.h"

class ChampionshipToBePlayed : public IsToBePlayed {
public:
    static constexpr s32 MaxPlayers = 4;
    /// For who knows that the mission was launched by one. Null when nothing is under way.
    static ChampionshipToBePlayed* Get() { return static_cast<ChampionshipToBePlayed*>(Profile().GetIsToBePlayed()); }

    s32 GetCurrentPlayer() const { return currentPlayer; }
    void UpdateTimesForCurrentRound(f32 time) { roundTimes[currentPlayer] = time; }
    f32 GetRoundTime(s32 player) const { return roundTimes[player]; }

private:
    s32 currentPlayer = 0;
    f32 roundTimes[MaxPlayers] = {};
};
