/// The player presses the jump button as fast as he can, and keeps that up through three phases. If he stops, he has to
/// start again with the first phase.
///
/// During the mission, the hero is the character P_P_BUT, whose states (states/missions) show him pushing. He starts at
/// the node Plot1_lift. Afterwards he is P_Pelo, unless the level has ended during the mission.
#pragma once

#include "Mission_Standing.h"
#include "Missions_G.h"

class Mission_PushLift : public Mission_Standing {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::PUSHLIFT;

    static void CheckNeeds(MissionNeeds_G& needs);
    void StartMission() override;
    void RegisterPlayer(Player_G& player) override;
    void Update(f32 dt, bool interactionsFrozen) override;
    bool LeaveLevel(const MissionDef_G* cause) override;
    void CleanMission() override;

    /// How fast the player presses, as a fraction of the rate that the phase needs: 0 to 1.
    f32 GetRate() const { return rate; }
    s32 GetPhasesPassed() const { return phasesPassed; }
    /// True when the player has stopped pressing, after the first phase.
    bool HasLetGo() const { return letGo; }

private:
    void CountPresses(f32 dt, bool pressed);

    Handle_Z<Player_G> pusher; ///< null until the character has changed
    DynArray_Z<f32> presses;   ///< the mission's running time at each press, the oldest first
    f32 rate = 0;
    f32 holdTime = 0, idleTime = 0; ///< seconds for which the rate has stayed at 1 (holdTime) or at 0 (idleTime)
    s32 phasesPassed = 0;
    bool letGo = false;
    bool levelEnds = false; ///< the level ends during the mission; the hero's character isn't changed back then
};
