#include "IT_Break.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "IT_COLLECT_G.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "OverlapTests.h"
#include "PlayerMove_G.h"
#include "Trigo_Z.h"
#include "World_Z.h"

namespace {

constexpr f32 ChestHeight = 0.25f; ///< the line of a player's blow begins this far above his feet
constexpr f32 DropTime = 0.7f;     ///< how long the things inside fly to their places, in seconds
constexpr f32 GhostAlpha = 0.3f;

/// Makes a collectable fly out of the broken thing. False when `son` is to stay hidden.
bool Release(Node_Z& son, const Vec3f& from, bool fromSave) {
    const IT_COLLECT_G* item = IT_COLLECT_G::GetCollect(&son);
    if (!item) return true;
    if (item->IsCollected()) return false;
    if (item->NeedsSave()) {
        const LevelData_G* level = CurrentLevel();
        if (!level) return true;
        if (level->Advancement.CollectedBits.Get(IT_COLLECT_G::GetIdFromCollect(&son))) return false;
    } else if (fromSave) {
        return false;
    }
    IT_COLLECT_G::WaitBeforeToTake(&son, DropTime, from);
    return true;
}

} // namespace

// ---- All breakables

s32 IT_Break::GetIdFromBreak(const Node_Z* node) {
    for (s32 i = 0; node && i < instances.GetSize(); ++i)
        if (instances[i]->GetNode().Get() == node) return i;
    return -1;
}

void IT_Break::CollisionWithPlayer(u32 blow, const Vec3f& offset) {
    PlayerMove_G* player = FirstPlayerAmong(instances);
    if (!player) return;
    const Vec3f from = player->GetPos() + VEC3F_UP * ChestHeight;
    const Segment_Z line(from, from + offset);
    for (s32 i = 0; i < instances.GetSize(); ++i) instances[i]->TestBreak(blow, line, player);
}

void IT_Break::BreakByBlast(const Vec3f& center, f32 radius) {
    for (s32 i = 0; i < instances.GetSize(); ++i) {
        IT_Break& thing = *instances[i];
        if (!thing.BreaksBy(BreakBy::Bomb)) continue;
        if ((thing.GetNode().Get()->GetWorldTranslation() - center).GetNorm2() < radius * radius) thing.Break(false);
    }
}

void IT_Break::SetBreakFromSave(const LevelBits_G& broken) {
    for (s32 i = 0; i < instances.GetSize(); ++i)
        if (broken.Get(i)) instances[i]->Break(true);
}

void IT_Break::ResetAll() {
    for (IT_Break* thing : instances) thing->Reset();
}

// ---- Lifecycle

void IT_Break::Init() {
    pulse = Handle_Z<IT_BreakMove>(gData.ClassMgr->NewObject("IT_BreakMove"));
    if (IT_BreakMove* created = pulse.Get()) {
        created->Owner = Handle_Z<IT_Break>(GetHandle());
        created->Activate();
    }
}

void IT_Break::RegisterWithGame(const Game_ZHdl& newGame) {
    Agent_Z::RegisterWithGame(newGame);
    Node_Z* own = GetNode().Get();
    if (!own) return;
    AddToStaticList(*own);
    if (info.needsActivation) ActiveThisBreak(false);
    actionSphere = ComputeActionSphere(*own, false);
}

void IT_Break::AddToStaticList(Node_Z& own) {
    if (instances.Contains(this)) return;
    own.HideSons();
    active = true;
    info = {};
    GetActionFlags(own, info);
    instances.Add(this);
}

void IT_Break::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    StopPulse();
    Agent_Z::UnRegisterFromGame(oldGame);
}

void IT_Break::Reset() {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    if (std::exchange(broken, false)) own->UnHide(false);
    ClearOff(*own);
    own->HideSons();
}

bool IT_Break::MarkHandles() {
    if (!Agent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(pulse);
    return true;
}

void IT_Break::ActiveThisBreak(bool on) {
    active = on;
    Node_Z* own = GetNode().Get();
    if (!own) return;
    if (!on) own->Hide(true);
    if (on || !info.hidden) own->UnHide(false);
    if (info.hidden) return;
    on ? own->EnableFlag(NodeFlag::Collides) : own->DisableFlag(NodeFlag::Collides);
    if (ObjectDatas_Z* data = own->GetObjectDatas()) data->SetDfltColor({1, 1, 1, on ? 1.0f : GhostAlpha});
}

// ---- Breaking

bool IT_Break::BreaksBy(u32 blow) const { return (info.actions & blow) && IsShown(GetNode().Get()); }

bool IT_Break::TestBreak(u32 blow, const Segment_Z& line, CreaturesMove_G* by) {
    if (!BreaksBy(blow) || !active) return false;
    if (!SegmentVsSphere(line, {actionSphere.Centre, actionSphere.Radius * info.radiusFactor})) return false;
    if (by && (info.actions & BreakBy::NeedsFreeLine) && !IsFirstOnLine(line, *by)) return false;
    // One blow is tested in several frames and on several lines, but breaks a thing only once. A blow lasts as long as
    // the attacker's state.
    if (by && by->StayNumber > 0 && std::exchange(lastBlow, by->StayNumber) == by->StayNumber) return false;
    if (PlayerMove_G* player = by ? by->AsPlayer() : nullptr; player && (blow & (BreakBy::Stick | BreakBy::Fist)))
        player->WantGroupDialog(Name_Z("XPLO_STARBOX"));
    Break(false);
    return true;
}

bool IT_Break::IsFirstOnLine(const Segment_Z& line, CreaturesMove_G& by) const {
    constexpr ColMasks Obstacles = {ColKind::Patches | ColKind::Mesh | ColKind::Lod | PrimitiveFlag::Solid, 0};
    const World_Z* world = by.GetWorld();
    ColLineResult_Z hit;
    by.CollisionOff();
    const bool met = world && world->GetCollisionLines(line, hit, Obstacles);
    by.CollisionOn();
    return met && hit.Node == GetNode().Get();
}

void IT_Break::Break(bool fromSave) {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    broken = true;
    InterUserDef(*own, fromSave);
    for (Node_Z* son = own->GetHeadSon(); son; son = son->GetNext()) {
        if (!Release(*son, own->GetWorldTranslation(), fromSave)) continue;
        son->UnHide(true);
        StopPulse();
    }
    if (!fromSave) Missions().BreakObject(*this);
    DisableFlag(AgentFlag::KeptBySuspend);
    EnableFlag(AgentFlag::StaysSuspended);
    Suspend();
}

void IT_Break::OnHit() { Missions().OnIT_BreakHit(*this); }

// ---- The pulse

void IT_Break::SetPulsing(bool on) {
    StopPulse();
    if (on && pulse.IsValid()) pulse.Get()->Activate();
}

void IT_Break::StopPulse() {
    IT_BreakMove* running = pulse.Get();
    if (!running) return;
    running->SetColor(1);
    running->Deactivate();
}

void IT_BreakMove::Init() {
    Manipulator_Z::Init();
    pulse = Pulse_G::AtRandom();
}

void IT_BreakMove::Update(f32) { SetColor(0.5f + 0.25f * (1 + O_Sin(pulse.GetAngle(localTime)))); }

void IT_BreakMove::SetColor(f32 brightness) {
    const Node_Z* node = Owner.IsValid() ? Owner.Get()->GetNode().Get() : nullptr;
    if (ObjectDatas_Z* data = LookOf(node)) data->SetDfltColorNoAlpha({brightness, brightness, brightness, 1});
}
