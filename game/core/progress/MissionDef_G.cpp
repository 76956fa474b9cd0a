/*
 * Turns mission ids into names and back, and keeps the player's record in a mission. CountWin
 * counts and pays for a win, while UpdateBestScore enters CurrentScore and CurrentTime in two
 * rankings, which move the shared BestNames along with their own values. Story or Launched
 * supplies the flags, depending on where missions are launched from.
 */
#include "MissionDef_G.h"
#include "ActiveMissions_G.h"
#include "DVXGameMgr_G.h"
#include "Language_Z.h"
#include "LevelData_G.h"
#include "MissionInfo_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

namespace {
/// Makes room at a rank. The last entry is lost.
template <class T, size_t N>
void MakeRoom(T (&ranks)[N], s32 rank) {
    std::shift_right(ranks + rank, ranks + N, 1);
}
} // namespace

// Doesn't parse the name but compares it with GetName of each possible id, so an index from
// MaxMissionsOfType up isn't found.
MissionId_G MissionId_G::FromName(const Name_Z& name) {
    for (s32 type = 0; type < NbMissionTypes; ++type)
        for (s32 index = 0; index < MaxMissionsOfType; ++index)
            if (const MissionId_G id{MISSION_TYPE(type), index}; Name_Z(id.GetName()) == name) return id;
    return {};
}

String_Z<48> MissionId_G::GetName() const {
    String_Z<48> name;
    name.Sprintf("MISSION_%s%d", MissionInfo_G::Of(type).Name, index + 1);
    return name;
}

const char* MissionDef_G::GetShownName() const { return DeclaredNumber > 0 ? TT(DeclaredNumber) : ""; }

MissionDef_G::Flags& MissionDef_G::Now() { return GetMissionLaunchedFrom() == LAUNCHER::Level ? Story : Launched; }

void MissionDef_G::Reset() {
    Story.Won = Story.Running = false;
    NbTimesPlayed = NbTimesWon = 0;
    CurrentScore = NoScore;
    CurrentTime = NoTime;
    std::ranges::fill(BestScores, NoScore);
    std::ranges::fill(BestTimes, NoTime);
    std::ranges::fill(BestNames, PlayerName());
}

s32 MissionDef_G::CountWin() {
    // The count rises wherever the mission was launched, so a first win from a menu leaves no
    // reward for the story.
    const bool isPaid = NbTimesWon++ == 0 && GetMissionLaunchedFrom() == LAUNCHER::Level;
    const s32 points = isPaid ? PointsReward : 0;
    Profile().AddMoney(points);
    return points;
}

void MissionDef_G::UpdateBestScore() {
    const char* name = Profile().GetProfileName();
    for (s32 rank = 0; rank < NbRanks; ++rank) {
        // An equal score ranks below the older one. Entering 40 into 50, 30, 10 gives 50, 40, 30.
        if (BestScores[rank] >= CurrentScore) continue;
        MakeRoom(BestScores, rank);
        MakeRoom(BestNames, rank);
        BestScores[rank] = CurrentScore;
        BestNames[rank].StrCpy(name);
        break;
    }
    UpdateBestTimes(CurrentTime, name);
}

s32 MissionDef_G::UpdateBestTimes(f32 time, const char* name) {
    if (time == NoTime) return -1;
    for (s32 rank = 0; rank < NbRanks; ++rank) {
        // A free place holds -1, less than a real time, so it is filled without moving anything.
        // Entering 75 into 60, 90, -1 gives 60, 75, 90.
        if (BestTimes[rank] > time) {
            MakeRoom(BestTimes, rank);
            MakeRoom(BestNames, rank);
        } else if (BestTimes[rank] != NoTime) {
            continue;
        }
        BestTimes[rank] = time;
        BestNames[rank].StrCpy(name);
        return rank;
    }
    return -1;
}

String_Z<16> MissionDef_G::DisplayTime(f32 time) {
    String_Z<16> text("???");
    // 75.5 gives 75 seconds and 50 hundredths, shown as "01:15:50".
    const s32 seconds = TruncToS32(time), hundredths = TruncToS32((time - f32(seconds)) * 100);
    if (time != NoTime) text.Sprintf("%02d:%02d:%02d", seconds / 60, seconds % 60, hundredths);
    return text;
}

String_Z<64> MissionDef_G::GetDebugText() const {
    String_Z<64> text;
    if (const LevelData_G* level = ScriptMgr().GetLevelDataForMission(this))
        text.Sprintf("%s ", level->LevelName.Get());
    text.SprintfCat("%s_%d", MissionInfo_G::Of(Id.type).Name, Id.index + 1);
    return text;
}
