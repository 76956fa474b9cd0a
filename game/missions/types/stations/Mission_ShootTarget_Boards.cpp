// Which target stands where, and how those that are hit fall off.
#include "IT_Break.h"
#include "Mission_ShootTarget.h"
#include "Node_Z.h"
#include "Random_Z.h"
#include <algorithm>

namespace {

constexpr f32 FallGravity = 4.81f;

/// Chooses at random a number below `count` for which `holds` answers true; -1 when there is none.
template <class Holds>
s32 DrawAmong(s32 count, Holds holds) {
    DynArray_Z<s32, 64> fitting;
    for (s32 i = 0; i < count; ++i)
        if (holds(i)) fitting.Add(i);
    return fitting.IsEmpty() ? -1 : fitting[Alea(0, fitting.GetSize() - 1)];
}

void MoveTo(Node_Z& node, const Vec3f& position) {
    node.SetFromWorldTrans(position);
    node.Update();
}

void ShowAt(Node_Z* node, const Node_Z* place) {
    if (!node || !place) return;
    MoveTo(*node, place->GetWorldTranslation());
    node->UnHide(false);
}

} // namespace

String_Z<32> Mission_ShootTarget::NameInSet(const char* stem, s32 set) {
    String_Z<32> name;
    name.Sprintf("%s_SET%d", stem, set + 1);
    return name;
}

IT_Break* Mission_ShootTarget::BreakableOf(const Node_ZHdl& node) { return AgentOf<IT_Break>(node.Get()); }

// ---- Placing

void Mission_ShootTarget::ReadLayout() {
    const Nodes firingPlaces = GetSonsOf(Name_Z("DEF_PERSO_POS"));
    for (s32 i = 0; i < NbSets; ++i) {
        sets[i].targetPlaces = GetLinksOf(Name_Z(NameInSet("DEF_TARGETPOS", i)));
        sets[i].backPlaces = GetLinksOf(Name_Z(NameInSet("DEF_BACK", i)));
        sets[i].fallPoints = GetLinksOf(Name_Z(NameInSet("DEF_FALLPOS", i)));
        sets[i].firingPlace = i < firingPlaces.GetSize() ? firingPlaces[i] : Node_ZHdl();
    }
    const Nodes fronts = GetSonsOf(Name_Z("DEF_OBJ_TARGET")), backs = GetSonsOf(Name_Z("DEF_OBJ_BACK"));
    ClearBoards();
    for (s32 i = 0; i < Min(fronts.GetSize(), MaxTargets); ++i) {
        const Node_Z* back = i < backs.GetSize() ? backs[i].Get() : nullptr;
        targets.Add({.node = fronts[i],
                     .back = back ? backs[i] : Node_ZHdl(),
                     .home = fronts[i].Get()->GetWorldTranslation(),
                     .backHome = back ? back->GetWorldTranslation() : VEC3F_NULL});
        Free(targets[i]);
    }
}

/// Puts all targets back where they were at first, and hides them. A reset of the level and the next heist show them
/// again, and then they mustn't be where they hung or fell.
void Mission_ShootTarget::ClearBoards() {
    for (Target& target : targets) {
        if (Node_Z* node = target.node.Get()) MoveTo(*node, target.home);
        if (Node_Z* back = target.back.Get()) MoveTo(*back, target.backHome);
        Free(target);
    }
    targets.Empty();
    places = {};
}

/// Puts nine targets on the current board: the three that are wanted, and six others. The others stay there during the
/// next wave, so they mustn't be of the type that is wanted then.
void Mission_ShootTarget::FillBoard() {
    const s32 nextType = wavesDone + 1 < NbWaves ? waveTypes[wavesDone + 1] : None;
    for (s32 i = 0; i < NbPlaces; ++i) {
        const bool wanted = i < PerType;
        const s32 target = wanted ? GetUnusedTarget(waveTypes[wavesDone]) : GetUnusedRandomTarget(nextType);
        SetTarget(target, GetUnusedRandomFreeTargetPos(), wanted);
    }
}

s32 Mission_ShootTarget::GetUnusedTarget(s32 type) const {
    for (s32 i = type * PerType; i < Min((type + 1) * PerType, targets.GetSize()); ++i)
        if (targets[i].set == None) return i;
    return None;
}

s32 Mission_ShootTarget::GetUnusedRandomTarget(s32 exceptType) const {
    return DrawAmong(targets.GetSize(), [&](s32 i) { return targets[i].set == None && i / PerType != exceptType; });
}

s32 Mission_ShootTarget::GetUnusedRandomFreeTargetPos() const {
    return DrawAmong(NbPlaces, [&](s32 i) { return places[i].target == None; });
}

void Mission_ShootTarget::SetTarget(s32 index, s32 place, bool wanted) {
    if (index == None || place == None) return;
    Target& target = targets[index];
    target.set = currentSet;
    places[place] = {index, wanted};
    ShowAt(target.node.Get(), NodeAt(sets[currentSet].targetPlaces, place));
    ShowAt(target.back.Get(), NodeAt(sets[currentSet].backPlaces, place));
    if (IT_Break* thing = BreakableOf(target.node)) thing->SetPulsing(wanted);
}

void Mission_ShootTarget::Free(Target& target) {
    target.set = None;
    if (IT_Break* thing = BreakableOf(target.node)) thing->SetPulsing(false);
    for (Node_Z* node : {target.node.Get(), target.back.Get()})
        if (node) node->Hide(false);
}

void Mission_ShootTarget::SetObjectUnusedForSet(s32 set) {
    for (Target& target : targets)
        if (target.set == set) Free(target);
}

Node_Z* Mission_ShootTarget::GetOccupant(s32 place) const {
    return places[place].target == None ? nullptr : targets[places[place].target].node.Get();
}

s32 Mission_ShootTarget::GetNbWanted() const { return s32(std::ranges::count(places, true, &Place::wanted)); }

// ---- Falling

void Mission_ShootTarget::OnIT_BreakHit(IT_Break& thing) {
    PlaySound(HitSound);
    for (s32 place = 0; place < NbPlaces; ++place) {
        if (!IsWanted(place) || GetOccupant(place) != thing.GetNode().Get()) continue;
        places[place].wanted = false;
        if (const auto fall = std::ranges::find(falls, None, &ShootTargetFalling::place); fall != falls.end()) {
            *fall = {.place = place};
            CalcFallingParam(*fall);
        }
        if (GetNbWanted() == 0) rouletteTime = 0;
    }
}

/// Calculates the velocity with which a target begins to fall towards the fall point of its row. How long the target
/// takes to fall to the height of that point depends on its column.
void Mission_ShootTarget::CalcFallingParam(ShootTargetFalling& fall) const {
    constexpr f32 FallTimes[NbColumns] = {1, 0.66f, 0.5f};
    const Node_Z *from = GetOccupant(fall.place), *to = NodeAt(sets[currentSet].fallPoints, fall.place / NbColumns);
    if (!from || !to) return;
    const f32 time = FallTimes[fall.place % NbColumns];
    fall.velocity = to->GetWorldTranslation() - from->GetWorldTranslation();
    fall.velocity.y = (fall.velocity.y + 0.5f * FallGravity * time * time) / time;
}

void Mission_ShootTarget::UpdateFallingTarget(f32 dt) {
    for (ShootTargetFalling& fall : falls) {
        if (fall.place == None) continue;
        if (fall.time == 0) PlaySound(FallSound);
        fall.time += dt;
        fall.velocity.y -= FallGravity * dt;
        if (Node_Z* node = GetOccupant(fall.place)) {
            const Vec3f position = node->GetWorldTranslation() + fall.velocity * dt;
            MoveTo(*node, position);
            if (position.y >= 0) continue;
            node->Hide(false);
        }

        fall.place = None;
        if (GetNbWanted() > 0 || GetNbFalling() > 0) {
            PlaySound(LandSound);
            continue;
        }
        SetObjectUnusedForSet(previousSet);
        NextCamera(false);
        PlaySound(WaveSound);
        ChooseNextTarget(true);
    }
}

s32 Mission_ShootTarget::GetNbFalling() const {
    return s32(std::ranges::count_if(falls, [](const ShootTargetFalling& fall) { return fall.place != None; }));
}
