/// A button to hammer: the player has to keep up a rate of jumps through three phases, and who stops begins again.
/// Meanwhile the character P_P_BUT stands on Plot1_lift and acts it out (states/missions); then P_Pelo takes his place.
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

    /// Of what the phase asks for: 0 to 1.
    f32 GetRate() const { return rate; }
    s32 GetPhasesPassed() const { return phasesPassed; }
    /// After the first phase, the presses have stopped.
    bool HasLetGo() const { return letGo; }

private:
    void CountPresses(f32 dt, bool pressed);

    Handle_Z<Player_G> pusher; ///< none until he has come
    DynArray_Z<f32> presses;   ///< their running times, the oldest first
    f32 rate = 0;
    f32 holdTime = 0, idleTime = 0; ///< seconds for which the rate has been full, and nothing
    s32 phasesPassed = 0;
    bool letGo = false;
    bool levelEnds = false; ///< the next one brings its own hero
};
