/*
 * Keeps one bit for each end volume and wins when as many bits are set as volumes were counted.
 */
#include "Mission_Goto.h"
#include "EndMissionVolumeAgent_G.h"
#include "MissionNeeds_G.h"
#include "Player_G.h"

void Mission_Goto::CheckNeeds(MissionNeeds_G& needs) {
    needs.That(needs.CountSons("", EndVolumes) <= MostEnds, "room for so many end volumes");
}

void Mission_Goto::SetUpMission(bool) {
    nbEnds = Min(GetNbVolume(EndVolumes), MostEnds);
    reached.reset();
}

void Mission_Goto::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    constexpr s32 PlaceReachedText = 94;
    if (!Started) return; // nothing is counted yet, and 0 of 0 would win
    // A second visit to the same volume shows no text and counts nothing. The index has to stay
    // below nbEnds, which is at most 32, to fit the bitset.
    if (const s32 index = GetIdFromVolume(end, EndVolumes); index >= 0 && index < nbEnds && !reached[size_t(index)]) {
        Player_G::AddTextInfos(PlaceReachedText);
        reached[size_t(index)] = true;
    }
    if (s32(reached.count()) == nbEnds) MissionSuccess();
}
