/*
 * Adds a second list of ants beside the members of the swarm and starts each list with its own
 * argument to BeginAnts.
 */
#include "AntSwarmGroupTriggerZone_G.h"
#include "CreaturesGroupMove_G.h"

void AntSwarmGroupTriggerZone_G::ForEachMember(MemberAction act) const {
    SwarmGroupTriggerZone_G::ForEachMember(act);
    // The base class knows nothing of this list, so without this line hiding, freezing and marking
    // would pass the free ants by.
    ForEach(freeAnts, act);
}

void AntSwarmGroupTriggerZone_G::FormGroup() {
    constexpr s32 FreeCountParam = 1;
    SwarmGroupTriggerZone_G::FormGroup();
    AddCopies(freeAnts, TruncToS32(GetFloatParam(FreeCountParam)));
}

void AntSwarmGroupTriggerZone_G::InitialParameters() {
    SwarmGroupTriggerZone_G::InitialParameters();
    StartEach(GetMembers(), [](CreaturesGroupMove_G& ant) { ant.BeginAnts(true); });
    StartEach(freeAnts, [](CreaturesGroupMove_G& ant) { ant.BeginAnts(false); });
}
