// Resets progress, unlocks levels and missions, and shows the progress in the current level.
#include "ConditionVolumeAgent_G.h"
#include "Console_Z.h"
#include "EnemyGenerator_G.h"
#include "Flags_G.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "MissionVolumeAgent_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"

// Wipes all progress in memory, then runs the unlock rules again. They must come last: they judge
// the emptied save and levels, and anything they opened earlier would be wiped with the rest.
void ScriptManager_G::ResetAdvancement() {
    if (MissionMgr->GetHighestPriorityMission()) { // end it first: the reset marks all missions as not running
        MissionMgr->ReleaseAllMissions(true, false);
        MissionMgr->Reset();
        // Only queued, so it runs after the whole reset and not in the middle of it.
        PushLine("CheckAutoStart");
    }
    UnlockFlags = 0;
    PlayerSave.Reset();
    for (LevelData_G* level : Levels) level->Advancement.ResetAdvancement();
    ResetObjectTextInfo(CollectTextInfos);
    ResetObjectTextInfo(CarryingTextInfos);
    CheckUnlock(true);
}

// Also takes back wins and play counts, so that a mission already won is open like one never
// played.
void ScriptManager_G::UnlockAll() {
    UnlockFlags = Ability::All;
    for (LevelData_G* level : Levels) {
        level->Advancement.LevelOpened = true;
        for (MissionDef_G* mission : level->Advancement.GetMissions()) {
            mission->Now().Opened = true;
            mission->Now().Won = false;
            mission->NbTimesPlayed = 0;
        }
    }
    MissionVolumeAgent_G::CheckAnims();
}

// The order matters: the notices are cleared after the rules have run, so what this very check
// opens isn't announced either. The volumes come last because they depend on the result.
void ScriptManager_G::CheckUnlock(bool clearNotices) {
    UnlockEvents->CheckUnlock(clearNotices);
    if (clearNotices) UnlockEvents->ResetJustUnlocked();
    MissionVolumeAgent_G::CheckAnims();
    ConditionVolumeAgent_G::CheckAllConditions();
}

// Without a current level there is no progress to show, and nothing is touched.
void ScriptManager_G::SetLevelObjectsFromSave() {
    if (!CurrentLevelData) return;
    const LevelAdvancement_G& progress = CurrentLevelData->Advancement;
    IT_COLLECT_G::SetCollectedFromSave(progress.CollectedBits);
    IT_Break::SetBreakFromSave(progress.BrokenBits);
    if (EnemyGenerator_G* generator = GetEnemyGenerator()) generator->SetEnemiesFromSave(progress.KillCounters);
}
