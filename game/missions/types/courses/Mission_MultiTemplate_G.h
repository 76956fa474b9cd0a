/// The base of games for several players.
#pragma once

#include "MissionTemplate_G.h"
#include <array>

class Mission_MultiTemplate_G : public MissionTemplate_G {
public:
    static constexpr size_t MaxPlayers = 4;
    /// One value for each player.
    using Ranks = std::array<s32, MaxPlayers>;
    using Times = std::array<f32, MaxPlayers>; ///< seconds; 0 for a player who has no time

    MissionDef_G* GetMissionForRestart() const override { return MissionDef; }
    bool MissionForbidTutorial() const override { return true; }
    bool IsMultiPlayerMission() const override { return true; }

    // ---- For the menu at the mission's end
    virtual Ranks GetPlayersPosition() const { return {}; }
    virtual Times GetPlayersTime() const { return {}; }
    virtual bool HasTimeInMission() const { return false; }
    /// "1st"; empty for a player who has no rank.
    static const char* GetRankName(s32 rank);

protected:
    /// Stores where each player starts: at his node PLOT1 to PLOT4 or, without one, where he is.
    void RecupStartPos();

    s32 NbPlayers = 0;
    struct Start {
        Vec3f position = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
    } Starts[MaxPlayers];
};
