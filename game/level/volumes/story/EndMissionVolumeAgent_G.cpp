/*
 * Sorts visitors into players, enemies and everything else, and calls a different method of the
 * mission manager for each. On the way out, the base class comes first, and then the manager hears
 * only about players. The class adds no state of its own.
 */
#include "EndMissionVolumeAgent_G.h"
#include "MissionManager_G.h"
#include "Mission_Chase.h"
#include "Visitors_G.h"

void EndMissionVolumeAgent_G::TellWords(WordList_G& words) { Mission_Chase::TellWords(words); }

void EndMissionVolumeAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    Agent_Z* visitor = agent.Get();
    if (!visitor) return;
    MissionManager_G& missions = Missions();
    if (visitor->IsKind(AgentKind::Player))
        missions.EnterEndMissionVolume(*this, *visitor);
    else if (visitor->IsKind(AgentKind::Enemy))
        missions.EnemyEnterEndMissionVolume(*this, *visitor);
    else
        missions.ObjectEnterEndMissionVolume(*this, *visitor);
}

void EndMissionVolumeAgent_G::Exiting(const Agent_ZHdl& agent) {
    VolumeDelayedStart_G::Exiting(agent);
    if (Player_G* player = PlayerOf(agent)) Missions().ExitEndMissionVolume(*this, *player);
}
