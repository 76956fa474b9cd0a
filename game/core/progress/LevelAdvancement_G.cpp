/*
 * Owns the missions of a level and remembers where dropped things lie. Missions are allocated by
 * AddMission and deleted only with this object; a reset changes their state but keeps them, so
 * pointers to them stay valid through it. Positions are stored under the name of the thing's node
 * instead of its address, which lets a newly loaded agent find its place again.
 */
#include "LevelAdvancement_G.h"
#include "Agent_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "MissionInfo_G.h"
#include <algorithm>

static Name_Z GetAgentUnicId(const Agent_Z& agent) { return gData.ClassMgr->GetHandleName(agent.GetNode()); }

LevelAdvancement_G::~LevelAdvancement_G() {
    for (MissionDef_G* mission : MissionDefs) delete mission;
}

// Doesn't look for an existing mission with the same id. GetMission would go on finding the
// earlier one.
MissionDef_G* LevelAdvancement_G::AddMission(const MissionId_G& id, bool opened) {
    MissionDef_G* mission = new MissionDef_G(id);
    if (!mission || MissionDefs.Add(mission) < 0) {
        // The list didn't take the mission, so nothing else would delete it.
        delete mission;
        return nullptr;
    }
    mission->Now().Opened = opened;
    return mission;
}

MissionDef_G* LevelAdvancement_G::GetMission(const MissionId_G& id) const {
    const auto found = std::ranges::find(MissionDefs, id, &MissionDef_G::Id);
    return found == MissionDefs.end() ? nullptr : *found;
}

// Compares addresses: a mission of another level with the same id is not held here.
bool LevelAdvancement_G::Holds(const MissionDef_G* mission) const {
    return std::ranges::find(MissionDefs, mission) != MissionDefs.end();
}

void LevelAdvancement_G::ResetAdvancement() {
    LevelOpened = false;
    for (MissionDef_G* mission : MissionDefs) {
        mission->Reset();
        // Comes after Reset, so it has the last word on `Opened`. Types with `KeepOpenedOnReset`
        // keep whatever Reset has left there.
        if (!MissionInfo_G::Of(mission->Id.type).KeepOpenedOnReset) mission->Story.Opened = false;
    }
    CollectedBits = BrokenBits = {};
    std::ranges::fill(KillCounters, 0);
    AgentPositions.Flush();
}

s32 LevelAdvancement_G::GetAgentArrayId(const Agent_Z& agent) const {
    const auto found = std::ranges::find(AgentPositions, GetAgentUnicId(agent), &AgentPosition::agent);
    return found == AgentPositions.end() ? -1 : s32(found - AgentPositions.begin());
}

void LevelAdvancement_G::StorePosAgent(const Agent_Z& agent) {
    const Node_Z* node = agent.GetNode().Get();
    if (!node) return;
    const AgentPosition place{GetAgentUnicId(agent), node->GetWorldTranslation(), node->GetWorldRotation()};
    // A thing that is stored again replaces its old place. This keeps one entry for each name,
    // which RemoveAgent relies on, as it removes just one.
    if (const s32 index = GetAgentArrayId(agent); index >= 0)
        AgentPositions[index] = place;
    else
        AgentPositions.Add(place);
}

bool LevelAdvancement_G::RestorePosForAgent(const Agent_Z& agent) const {
    const s32 index = GetAgentArrayId(agent);
    Node_Z* node = agent.GetNode().Get();
    // The index must be tested before it is used below: it is -1 for a thing that was never
    // stored.
    if (index < 0 || !node) return false;
    // Position and rotation are in world space, as StorePosAgent has read them.
    node->SetFromWorldTransRot(AgentPositions[index].position, AgentPositions[index].rotation);
    node->Update();
    return true;
}

void LevelAdvancement_G::RemoveAgent(const Agent_Z& agent) {
    // For a thing without a stored place this does nothing, so callers needn't ask HasPosForAgent
    // first.
    if (const s32 index = GetAgentArrayId(agent); index >= 0) AgentPositions.Remove(index);
}
