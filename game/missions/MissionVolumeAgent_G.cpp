/*
 * Ties a mission volume to its surroundings in the level. When the volume registers, it reads its
 * options, finds its mission by the node's name and collects the children and carryable things
 * that the mission will use. InitAllVolumes later goes through the shared list `instances`, first
 * to hide things and then to show each mission's state and start what is due. The static searches
 * go through the same list, so they see a volume from its registration until it unregisters.
 */
#include "MissionVolumeAgent_G.h"
#include "CollisionVol_Z.h"
#include "ConditionVolumeAgent_G.h"
#include "DVXGameMgr_G.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "IT_Carrying.h"
#include "IT_Condition.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "MissionInfo_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "Missions_G.h"
#include "Spline_Z.h"
#include <algorithm>

namespace {

/// Lines that show the marker only to one of the characters.
constexpr Words_G MarkerWords({{"ONLYWITHPELO"}, {"ONLYWITHFENNIMAR"}});

/// What an easier game adds to times and distances.
struct Leniency {
    f32 factor, seconds;
};
Leniency GetLeniency() {
    // Indexed by the difficulty, the most lenient entry first. Any value outside the table, even a
    // negative one, which becomes a huge size_t, gets factor 1 and 0 seconds, which leave the
    // numbers as they are.
    constexpr Leniency ByDifficulty[] = {{1.4f, 40}, {1.3f, 30}, {1.2f, 20}, {1.1f, 10}};
    const size_t difficulty = size_t(Profile().GetDifficulty());
    return difficulty < std::size(ByDifficulty) ? ByDifficulty[difficulty] : Leniency{1, 0};
}

template <class Matches>
MissionVolumeAgent_G* FindVolume(Matches matches) {
    const auto found = std::ranges::find_if(MissionVolumeAgent_G::instances, matches);
    return found != MissionVolumeAgent_G::instances.end() ? *found : nullptr;
}

} // namespace

void MissionVolumeAgent_G::TellWords(WordList_G& words) {
    MissionOptions::TellWords(words);
    words.Add(MissionTemplate_G::CommonWords);
}

void MissionVolumeAgent_G::TellMarkerWords(WordList_G& words) { words.Add(MarkerWords); }

// ---- All volumes

MissionVolumeAgent_G* MissionVolumeAgent_G::GetVolumeForMissionDef(const MissionDef_G& wanted) {
    // Compares addresses, not names. Volumes that share a mission through OriginMission all match,
    // and the first in the list is taken.
    return FindVolume([&](const MissionVolumeAgent_G* volume) { return volume->mission == &wanted; });
}

MissionVolumeAgent_G* MissionVolumeAgent_G::GetVolumeType(MISSION_TYPE type, s32 index) {
    // Compares the id taken from the node's name. This also finds a volume whose mission isn't
    // declared, and with OriginMission the id may differ from that of the mission it starts.
    return FindVolume([&](const MissionVolumeAgent_G* volume) { return volume->id == MissionId_G{type, index}; });
}

const MissionVolumeAgent_G* MissionVolumeAgent_G::GetVolumeAbove(const Node_Z& node) {
    const MissionVolumeAgent_G* volume = nullptr;
    // Begins at the parent, so a volume's own node answers the volume around it, not itself.
    for (const Node_Z* parent = node.GetParent(); parent && !volume; parent = parent->GetParent())
        volume = AgentOf<MissionVolumeAgent_G>(parent);
    return volume;
}

bool MissionVolumeAgent_G::GetSmelloPos(Vec3f& out) {
    const MissionVolumeAgent_G* waiting = FindVolume([](const MissionVolumeAgent_G* volume) {
        return volume->Options.MissionInSmello && volume->IsToBeWon() && volume->GetNode().IsValid();
    });
    // `out` keeps its old value when no volume matches.
    if (waiting) out = waiting->GetNode().Get()->GetWorldTranslation();
    return waiting != nullptr;
}

void MissionVolumeAgent_G::InitAllVolumes() {
    // Hiding is finished for all volumes before the first InitVolume, because InitVolume may start
    // a mission and show things that a later hiding could take away again.
    for (MissionVolumeAgent_G* volume : instances) volume->HideThings();
    ConditionVolumeAgent_G::CheckAllConditions(false); // the missions may have hidden what a condition shows
    for (MissionVolumeAgent_G* volume : instances) volume->InitVolume();
}

void MissionVolumeAgent_G::ReportWonMissions() {
    for (const MissionVolumeAgent_G* volume : instances)
        if (volume->mission && volume->mission->IsWon())
            Conditions().CheckOneCondition({ConditionEvent::MissionEnds, volume->mission});
}

void MissionVolumeAgent_G::MoveForRunningMissions() {
    for (const MissionTemplate_G* running : Missions().GetMissions()) {
        // Missions that haven't begun, are already won or have no volume made no change here that
        // would need repeating.
        if (!running->Started || running->Won || !running->Volume) continue;
        Conditions().CheckOneCondition({ConditionEvent::MissionStarts, running->MissionDef});
        running->Volume->ShowStart();
    }
}

// ---- Lifecycle

void MissionVolumeAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeDelayedStart_G::RegisterWithGame(newGame);
    const Node_Z* own = GetNode().Get();
    // Without a node the volume never joins `instances`, so no search or check reaches it.
    if (!own) return;
    instances.Add(this);
    // The options must be read before FindMission, which looks at OriginMission.
    Options = MissionOptions::Read(*own);
    FindMission(*own);
    FindSons(*own);
    // Starts with the first child. Passing the own node would also walk through the volume's
    // siblings.
    InitCarrying(own->GetHeadSon());
    if (Options.FadeGameActivated) LevelAgent().BeginInBlack();
}

void MissionVolumeAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // Comes first, while the volume is still registered and in the list.
    Missions().VolumeWillGo(*this);
    instances.Remove(this);
    VolumeDelayedStart_G::UnRegisterFromGame(oldGame);
}

void MissionVolumeAgent_G::InitVolume() {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    // A mission that isn't for this platform counts as closed and not won, so it neither looks
    // open nor starts with the level.
    if (mission && !mission->IsMissionOnCurrentPlateform()) mission->Now().Won = mission->Now().Opened = false;
    // The win is lost as long as the other mission isn't won. This has to happen before InitLooks,
    // which would otherwise show the volume as won.
    if (mission && Options.ResetIfNotWon && !Options.ResetIfNotWon->IsWon()) mission->Now().Won = false;
    InitLooks();

    const bool isReplay = MissionTemplate_G::IsMissionLaunchedFrom() != LAUNCHER::Level;
    // In a replay, such a volume hides and returns before StartWithLevel can start anything.
    if (isReplay && (Options.NotInReplayMode || Options.OnlyInStoryMode)) return own->Hide(true);
    StartWithLevel();
    // The argument doesn't choose between hiding and showing: Hide(false) hides too, and UnHide
    // shows. The node is hidden whether or not StartWithLevel has started the mission.
    if (HasAutoStart()) own->Hide(false);
}

// ---- What the volume finds in the level

void MissionVolumeAgent_G::FindMission(const Node_Z& own) {
    id = MissionId_G::FromName(own.GetName());
    // Returns before OriginMission is looked at, so a volume with an unknown name has no mission
    // even if its text gives one.
    if (id.type == MISSION_TYPE::NONE)
        return LogLine("Mission volume %s: no mission has such a name", own.GetDebugName());
    const LevelData_G* level = CurrentLevel();
    // OriginMission takes precedence over the mission of the same name as the node. Without a
    // current level, `mission` stays null.
    if (level) mission = Options.OriginMission ? Options.OriginMission : level->Advancement.GetMission(id);
    // A CHECK volume works without a mission, so its absence isn't logged.
    if (level && !mission && id.type != MISSION_TYPE::CHECK)
        LogLine("Mission non définie : %s %d", MissionInfo_G::Of(id.type).Name, id.index + 1);
}

void MissionVolumeAgent_G::FindSons(const Node_Z& own) {
    // The order must be that of the enum StateVolume, because the position of a name becomes the
    // index into stateSons. "OPENNOTWON", for example, is at position 2, which is
    // StateVolume::OpenNotWon.
    constexpr Name_Z StateNames[size_t(StateVolume::Count)] = {
        Name_Z("WIN"),     Name_Z("OPEN"),      Name_Z("OPENNOTWON"),    Name_Z("START"),
        Name_Z("ABANDON"), Name_Z("HIDEBYRTC"), Name_Z("MISSIONUNHIDE"), Name_Z("MISSIONHIDE")};
    for (const Node_Z* son = own.GetHeadSon(); son; son = son->GetNext()) {
        const Node_ZHdl handle(son->GetHandle());
        const Name_Z& name = son->GetName();
        // Start points are nodes without an object. A son with an object is tried as a collision
        // volume first, then as the marker mesh, then as a spline. If several sons fit the same
        // place, the last one is kept.
        if (!son->GetObject()) {
            if (name == Name_Z("START")) start = handle;
            if (name == Name_Z("STARTFORREPLAY")) startForReplay = handle;
        } else if (CollisionVol_Z::Of(son)) {
            const Name_Z* known = std::ranges::find(StateNames, name);
            // An unknown name gives the end of the table, which would be an index behind the last
            // element of stateSons.
            if (known != std::end(StateNames)) stateSons[known - StateNames].node = handle;
        } else if (son->GetObject()->GetGeometryType() == MESH_Z && name == Name_Z("IT_MARKER")) {
            marker = {handle, Says(son, MarkerWords["ONLYWITHPELO"]), Says(son, MarkerWords["ONLYWITHFENNIMAR"])};
        } else if (Spline_Z::Of(son)) {
            spline = handle;
        }
    }
}

void MissionVolumeAgent_G::InitCarrying(Node_Z* first) {
    for (const Node_Z* node = first; node; node = node->GetNext()) {
        // Goes down before it looks at the node itself, so things deeper in the tree are added
        // first. This decides which ones are kept when there are more than the array's 8 places.
        InitCarrying(node->GetHeadSon());
        if (!AgentOf<IT_Carrying>(node) || carryings.IsFull()) continue;
        // Not null, since the walk starts with the children of the volume's node.
        const Node_Z* parent = node->GetParent();
        const bool isInZone = AgentOf<EndMissionVolumeAgent_G>(parent) != nullptr;
        carryings.Add(
            {Handle_Z<IT_Carrying>(node->GetAgent()), isInZone ? Node_ZHdl(parent->GetHandle()) : Node_ZHdl()});
    }
}

bool MissionVolumeAgent_G::CarryingUnderVolume(const IT_Carrying* thing) const {
    // The test for null is needed: the handle of a thing that no longer exists may give null as
    // well, and the two would count as equal.
    return thing &&
           std::ranges::any_of(carryings, [&](const CarryingInfo_G& info) { return info.thing.Get() == thing; });
}

Node_Z* MissionVolumeAgent_G::GetStartNode() const {
    const bool isReplay = MissionTemplate_G::IsMissionLaunchedFrom() != LAUNCHER::Level;
    // A replay prefers STARTFORREPLAY, but falls back to START when the level has no such node.
    return isReplay && startForReplay.IsValid() ? startForReplay.Get() : start.Get();
}

SplineInfo_G MissionVolumeAgent_G::GetSpline() const { return SplineInfo_G::Of(spline.Get()); }

SplineInfo_G MissionVolumeAgent_G::GetSpline(const Name_Z& name) const {
    const Node_Z* own = GetNode().Get();
    for (const Node_Z* son = own ? own->GetHeadSon() : nullptr; son; son = son->GetNext())
        if (son->GetName() == name && Spline_Z::Of(son)) return SplineInfo_G::Of(son);
    return {};
}

// ---- The volume's numbers

f32 MissionVolumeAgent_G::GetTotalTime() const {
    // The factor applies before the seconds are added. With 60 seconds at difficulty 0, the result
    // is 60 * 1.4 + 40 = 124 seconds; from difficulty 4 on, it stays 60.
    return GetFloatParam(TimeParam) * GetLeniency().factor + GetLeniency().seconds;
}

f32 MissionVolumeAgent_G::GetGhostDistance() const {
    constexpr f32 Usual = 15;
    const f32 distance = GetFloatParam(GhostDistanceParam);
    // A distance below 1 counts as not set. At difficulty 0, a volume with 0 gets 15 * 1.4 = 21,
    // and one with 10 gets 14.
    return (distance < 1 ? Usual : distance) * GetLeniency().factor;
}

// Without a collision volume the count is 0, so a loop over the materials does nothing.
s32 MissionVolumeAgent_G::GetNbMaterial() const { return GetVolume() ? GetVolume()->GetNbMatAnim() : 0; }

MaterialAnim_ZHdl MissionVolumeAgent_G::GetMaterial(s32 index) const {
    return GetVolume() ? GetVolume()->GetMatAnim(index) : MaterialAnim_ZHdl();
}
