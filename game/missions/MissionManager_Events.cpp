// Passes on what happens in the level to the missions, and stores some of it in the level's progress.
#include "Creatures_G.h"
#include "EnemyDummyGen.h"
#include "EnemyGenerator_G.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "MissionVolumeAgent_G.h"
#include "Missions_G.h"

using Told = MissionTemplate_G&;

// ---- Events that the level's progress stores, too

void MissionManager_G::CollectedObject(IT_COLLECT_G& item, Player_G* player) {
    // The bit is set before the missions hear of the item, so a mission that reads the progress in
    // its handler already finds it there. Without a current level, or for an item that isn't
    // saved, the missions are still told.
    if (LevelData_G* level = CurrentLevel(); level && item.NeedsSave())
        level->Advancement.CollectedBits.Set(IT_COLLECT_G::GetIdFromCollect(item.GetNode().Get()));
    // The walk goes on from the number it read before the handler ran, so a mission may remove
    // itself here. A mission started meanwhile is told too, if its number is higher than the
    // current one.
    ForEachMission([&](Told mission) { mission.CollectedObject(item, player); });
}

void MissionManager_G::BreakObject(IT_Break& thing) {
    // As with collected objects, only the bit depends on the level and on NeedsSave; the missions
    // hear of everything that breaks.
    if (LevelData_G* level = CurrentLevel(); level && thing.NeedsSave())
        level->Advancement.BrokenBits.Set(IT_Break::GetIdFromBreak(thing.GetNode().Get()));
    ForEachMission([&](Told mission) { mission.BreakObject(thing); });
}

void MissionManager_G::EnemyKilled(s32 dummy) {
    const EnemyGenerator_G* generator = EnemyGenerator();
    const EnemyDummyGen* place = generator ? generator->GetDummy(dummy) : nullptr;
    LevelData_G* level = CurrentLevel();
    // Each call adds one, so a dummy can count several kills, whereas the bits above are merely
    // set. A dummy whose index is NbKillCounters or higher has no counter and is left out.
    if (level && place && !place->CantBeSaved() && dummy < LevelAdvancement_G::NbKillCounters)
        ++level->Advancement.KillCounters[dummy];
}

void MissionManager_G::EnemyKilled(Creatures_G& enemy) {
    const EnemyGenerator_G* generator = EnemyGenerator();
    // Without a generator the index is -1, and the enemy is neither counted nor reported to the
    // missions.
    const s32 dummy = generator ? generator->GetDummyId(enemy) : -1;
    if (dummy < 0) return;
    // Counts first, so that the missions find the new total when they are told.
    EnemyKilled(dummy);
    ForEachMission([&](Told mission) { mission.EnemyKilled(enemy); });
}

// ---- Events that are only passed on

void MissionManager_G::MenuActivated() {
    ForEachMission([](Told mission) { mission.MenuActivated(); });
}

void MissionManager_G::OnIT_BreakHit(IT_Break& thing) {
    // A hit leaves the level's progress as it is; the bit is set only in BreakObject.
    ForEachMission([&](Told mission) { mission.OnIT_BreakHit(thing); });
}

void MissionManager_G::RtcStarted(const Name_Z& cutscene) {
    ForEachMission([&](Told mission) { mission.RtcStarted(cutscene); });
}

void MissionManager_G::RtcShut(const Name_Z& cutscene) {
    ForEachMission([&](Told mission) { mission.RtcShut(cutscene); });
    // Runs once for each cutscene, after the missions have reacted to its end, even when the list
    // is empty.
    MissionVolumeAgent_G::ShowAfterRtc();
}

void MissionManager_G::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) {
    ForEachMission([&](Told mission) { mission.EnterEndMissionVolume(end, player); });
}

void MissionManager_G::EnemyEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& enemy) {
    ForEachMission([&](Told mission) { mission.EnemyEnterEndMissionVolume(end, enemy); });
}

void MissionManager_G::ObjectEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& object) {
    ForEachMission([&](Told mission) { mission.ObjectEnterEndMissionVolume(end, object); });
}

void MissionManager_G::ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) {
    ForEachMission([&](Told mission) { mission.ExitEndMissionVolume(end, player); });
}

void MissionManager_G::CarryingLanded(IT_Carrying& thing) {
    ForEachMission([&](Told mission) { mission.CarryingLanded(thing); });
}

void MissionManager_G::CarryingEaten(IT_Carrying& thing, CreaturesMove_G& eater) {
    ForEachMission([&](Told mission) { mission.CarryingEaten(thing, eater); });
}

void MissionManager_G::StaticActionEnded(Creatures_G& puppet) {
    ForEachMission([&](Told mission) { mission.StaticActionEnded(puppet); });
}

void MissionManager_G::PlayerToCheckPoint(Player_G& player) {
    ForEachMission([&](Told mission) { mission.PlayerToCheckPoint(player); });
}

void MissionManager_G::PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& checkpoint) {
    ForEachMission([&](Told mission) { mission.PlayerEnterCheckPoint(player, checkpoint); });
}

// ---- Other events

void MissionManager_G::GameReseted() {
    // Cleared before the missions are told, so that a mission can stop the clocks again in its
    // handler.
    RunningTimeFrozen = false;
    ForEachMission([](Told mission) { mission.GameReseted(); });
}

void MissionManager_G::RegisterPlayer(Player_G& player) {
    ForEachMission([&](Told mission) { mission.RegisterPlayer(player); });
    // Comes after the loop, so it also ends a freeze that began while a mission handled the event.
    UnfreezeInteractions();
}

bool MissionManager_G::CancelCheckPoint(Creatures_G& player) {
    // The search stops at the first mission that answers true; those after it aren't asked.
    return FindMission([&](Told mission) { return mission.CancelCheckPoint(player); });
}

void MissionManager_G::MissionJustWon(const MissionDef_G& won) {
    ForEachMission([&](Told mission) {
        // The winner is recognised by the address of its record and doesn't hear of its own win.
        if (mission.MissionDef != &won) mission.MissionJustWon(won);
    });
}

void MissionManager_G::PlayerDied(Creatures_G& player) {
    // Goes backwards by index, because missions may be deleted on the way. With three missions,
    // removing the one at index 2 leaves a size of 2, and Min(2, 2) - 1 goes on at index 1.
    ForEachMissionBackwards([&](Told mission) {
        const MissionTemplate_G::AfterDeath wish = mission.PlayerDied(player);
        // After this, `mission` may refer to a deleted object. The next line doesn't touch it
        // then, because `wish` is a local copy and can't be Restart as well.
        if (wish == MissionTemplate_G::AfterDeath::Remove) RemoveMission(&mission, false);
        if (wish == MissionTemplate_G::AfterDeath::Restart) mission.RestartMission();
    });
}

void MissionManager_G::PlayerLifeDecreased() {
    // The latest mission hears of this first, unlike with the events that go through
    // ForEachMission.
    ForEachMissionBackwards([](Told mission) { mission.PlayerLifeDecreased(); });
}

void MissionManager_G::DeathRTCWillStart() {
    // GetActiveMission finds only started missions, so a chase that is still waiting for its start
    // line isn't told.
    if (MissionTemplate_G* chase = GetActiveMission(MISSION_TYPE::CHASE)) chase->DeathRTCWillStart();
}

void MissionManager_G::DeathRTCWillEnd() {
    if (MissionTemplate_G* chase = GetActiveMission(MISSION_TYPE::CHASE)) chase->DeathRTCWillEnd();
}
