/*
 * Registers the zone, wandering, flee and crowd agents in batches of template arguments; a new
 * class of this kind must be added to one of these lists, or RegisterGroups leaves it out.
 */
#include "GroupClasses_G.h"
#include "AntSwarmGroupTriggerZone_G.h"
#include "GangAgent_G.h"
#include "HoveringGroupTriggerZone_G.h"
#include "PigeonGroupTriggerZone_G.h"
#include "RepulseAnimatedAgent_G.h"
#include "SwarmClamsGroupTriggerZone_G.h"
#include "SwarmMeanGroupTriggerZone_G.h"
#include "TextReaders_G.h"

void RegisterGroups() {
    RegisterGameAgents<GroupAgent_G, GroupTriggerZone_G, HoveringGroupTriggerZone_G, SwarmGroupTriggerZone_G>();
    RegisterGameAgents<SwarmMeanGroupTriggerZone_G, SwarmClamsGroupTriggerZone_G, AntSwarmGroupTriggerZone_G,
                       PigeonGroupTriggerZone_G>();
    RegisterGameAgents<GroupWanderingZone_G, FleeCollisionVolumeAgent_G>();
    RegisterGameAgents<GangAgent_G, RepulseAnimatedAgent_G>();
}
