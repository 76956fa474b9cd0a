/// The mission that is always running and is never won. It applies the effects of bonuses. It also shows, hides and
/// spins the markers above the other missions.
#pragma once

#include "MissionTemplate_G.h"

class Mission_Global : public MissionTemplate_G {
public:
    void SetUpMission(bool restart) override {}
    void Update(f32 dt, bool interactionsFrozen) override;
    bool LeaveLevel(const MissionDef_G* cause) override { return false; }
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;
};
