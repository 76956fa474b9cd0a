#include "Smell_G.h"
#include "AStar_Z.h"
#include "ChangeLevelVolumeAgent_G.h"
#include "CreaturesMove_G.h"
#include "GangAgent_G.h"
#include "Graph_Z.h"
#include "IT_Condition.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "MissionTemplate_G.h"
#include "MissionVolumeAgent_G.h"
#include "NodeTools_G.h"
#include "Player_G.h"
#include "Queries_G.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"
#include "SmellRibbon.h"
#include "States_G.h"
#include "SystemDatas_Z.h"
#include "World_Z.h"
#include <algorithm>

Smell_G& Smell() { return ScriptMgr().GetSmell(); }

namespace {

/// Seconds until the trail has its full strength.
constexpr f32 BuildUpTime = 1.25f;

/// The door that leads to the last of the opened levels, except doors with NOSMELLO; null when there is none.
const ChangeLevelVolumeAgent_G* FindFurthestDoor() {
    const ChangeLevelVolumeAgent_G* best = nullptr;
    for (const ChangeLevelVolumeAgent_G* door : ChangeLevelVolumeAgent_G::instances) {
        const LevelData_G* level = ScriptMgr().GetLevelData(door->TargetLevel);
        if (door->NoSmello || !level || !level->Advancement.LevelOpened) continue;
        if (!best || door->TargetLevel > best->TargetLevel) best = door;
    }
    return best;
}

/// Sets the weight of each step to its length.
void UpdateWeights(GraphLevel_Z& ways) {
    ways.AllocUserWeights();
    for (u32 i = 0; GraphVertex_Z* vertex = ways.GetIndNode(i); ++i)
        for (s32 j = 0; j < vertex->GetNeighborsCount(); ++j) {
            const Vec3f step = ways.GetIndNode(vertex->GetNeighbor(j))->GetPos() - vertex->GetPos();
            vertex->SetWeight(j, true, step.GetNorm());
        }
}

/// Adds the positions along the shortest route, from its goal back to its start. Adds none when there is no route.
void AddRouteBackwards(GraphLevel_Z& ways, GraphVertex_Z& start, GraphVertex_Z& goal, DynArray_Z<Vec3f>& points) {
    constexpr s32 MaxPlacesSearched = 512;
    UpdateWeights(ways);
    AStar_Z search(MaxPlacesSearched);
    search.Init(&start);
    search.GetPathFromNode(&ways, &start, &goal, 0, true);
    if (goal.GetDistance() == GraphVertex_Z::Unreachable) return;
    for (const SearchNode_Z* step = search.GetResult(); step; step = step->GetParent())
        if (step->GetVertex()->GetPos() != points.Last()) points.Add(step->GetVertex()->GetPos());
}

} // namespace

void Smell_G::Init() {
    LevelService_G::Init();
    SetGroup(GroupDefault);
}

void Smell_G::Reset() {
    DisableNow();
    time = 0;
    active = pathComputed = false;
    path.Clean();
}

void Smell_G::Begin() {
    gData.MainRdr->EnableEffectFlag(EffectFlag::SpecialVision);
    active = true;
    pathComputed = false;
    path.Clean();
}

void Smell_G::DisableNow() {
    gData.MainRdr->SetLightFactor(1, 1);
    gData.MainRdr->DisableEffectFlag(EffectFlag::SpecialVision);
    intensity = 0;
}

f32 Smell_G::GetStrength() const { return (intensity / BuildUpTime) * (intensity / BuildUpTime); }

void Smell_G::Update(f32 dt) {
    Player_G* player = MainPlayer();
    if (active) {
        intensity = Min(intensity + dt, BuildUpTime);
        if (player && player->GetMover() && player->GetMover()->CurrentState != State::SMELLOSEARCH) End();
        gData.MainRdr->EnableEffectFlag(EffectFlag::SpecialVision);
    } else {
        if (player) player->CameraDirection.reset();
        intensity = Max(intensity - dt, 0.0f);
        if (intensity == 0) {
            gData.MainRdr->DisableEffectFlag(EffectFlag::SpecialVision);
            time = 0;
        }
    }
    time += dt;
    const f32 light = 1 - GetStrength() / 2;
    gData.MainRdr->SetLightFactor(light, light);
}

void Smell_G::Draw(const DrawInfo_Z& info) {
    Player_G* player = MainPlayer();
    if (!gData.MainRdr->IsEffectFlag(EffectFlag::SpecialVision)) return;
    // The blur at the edge of the screen grows and fades with the trail.
    if (Material_Z* rim = gData.SystemDatas->GetSonarMaterial().Get()) rim->SetOpacity(GetStrength());
    if (!player || !player->GetNode().IsValid()) return;
    const std::optional<Vec3f> objective = FindObjective();
    if (!objective) return;
    if (!std::exchange(pathComputed, true)) LeadTo(*objective, *player);
    DrawSmelloSpline(info, path, PlaceOf(*player), time, GetStrength());
}

std::optional<Vec3f> Smell_G::FindObjective() {
    const IT_Condition& conditions = Conditions();
    if (conditions.GetFirstUnhidedConditionName(Name_Z("NOSMELLO"))) return {};
    if (const ConditionObj* bait = conditions.GetFirstUnhidedConditionName(Name_Z("SMELLO")))
        return bait->node.Get()->GetWorldTranslation();

    Vec3f place = VEC3F_NULL;
    for (const MissionTemplate_G* mission : Missions().GetMissions())
        if (mission->IsMissionSmello() && mission->GetMissionSmelloObjectif(place)) return place;
    for (const GangAgent_G* member : GangAgent_G::instances)
        if (IsShown(member)) return PlaceOf(*member);
    if (MissionVolumeAgent_G::GetSmelloPos(place)) return place;
    if (const ChangeLevelVolumeAgent_G* door = FindFurthestDoor()) return PlaceOf(*door);
    return {};
}

/// Computes the path, and turns the camera in the direction in which the path starts.
void Smell_G::LeadTo(const Vec3f& objective, Player_G& player) {
    constexpr f32 NoseHeight = 0.2f;
    const Vec3f here = PlaceOf(player);
    if (const World_Z* world = player.GetNode().Get()->GetWorld())
        ComputePathToPoint(*world, here + VEC3F_UP * NoseHeight, objective);
    const Vec3f ahead = GetTargetPathPoint(here) - here;
    player.CameraDirection.reset();
    if (ahead.GetNorm() > 0.001f) player.CameraDirection = ahead;
}

void Smell_G::ComputePathToPoint(const World_Z& world, const Vec3f& from, const Vec3f& to) {
    constexpr s32 MaxShortcuts = 2;
    GraphLevel_Z* ways = world.GetGraph() ? world.GetGraph()->GetIndLevel(0) : nullptr;
    GraphVertex_Z* start = ways ? ways->GetNearestNode(from) : nullptr;
    GraphVertex_Z* goal = ways ? ways->GetNearestNode(to) : nullptr;
    DynArray_Z<Vec3f> points;
    if (!start || !goal || points.Add(to) < 0) return;
    AddRouteBackwards(*ways, *start, *goal, points);
    points.Add(from);
    std::ranges::reverse(points);

    // The route starts at the place nearest to the hero, which may be behind him. Leave this place out if nothing solid
    // is between him and the next one. Then try the same once more.
    for (s32 i = 0; i < MaxShortcuts && points.GetSize() >= 3; ++i) {
        ColLineResult_Z hit;
        if (world.GetCollisionLines({points[0], points[2]}, hit, AnySolidQuery)) break;
        points.Remove(1);
    }
    path.BuildSpline(points);
}

Vec3f Smell_G::GetTargetPathPoint(const Vec3f& position) const {
    constexpr u32 Chords = 8;
    if (path.GetLength() < 1e-6f) return position;
    Vec3f point = position;
    path.GetValueOnTrack(Min(path.GetNearestRatio(position, Chords) + 1 / path.GetLength(), 1.0f), point);
    return point;
}
