/*
 * Lends out agents by name and takes them back for later use. UseItem wakes a waiting agent of
 * that kind or creates one, and LetItem puts it to sleep and stamps it with the current frame.
 * Update moves the frame counter on and deletes agents that have waited too long. A deleted agent
 * leaves its entry behind, which CreateItem fills again. Adding a kind can move the others in
 * memory, so references to kinds must not be kept across creation.
 */
#include "ItemMgr_G.h"
#include "BaseAgent_G.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "ScriptManager_G.h"
#include <algorithm>

ItemMgr_G* ScriptManager_G::GetItemMgr() const { return ItemMgr.Get(); }
ItemMgr_G* ItemMgr() { return ScriptMgr().GetItemMgr(); }

namespace {

// A thing given back in frame 100 can be deleted from frame 341 on, when its age is above 240.
constexpr u32 IdleFrames = 240, DeletedPerFrame = 2;
/// When fewer world matrices than this are free, some unused things are deleted before a new one is created.
constexpr s32 FewMatrices = 500;
constexpr u32 DeletedForRoom = 4;

void SetAwake(Agent_Z& agent, bool awake) {
    if (Node_Z* node = agent.GetNode().Get()) awake ? node->UnHide(false) : node->Hide(false);
    if (BaseAgent_G* own = AgentCast<BaseAgent_G>(&agent)) awake ? own->WakeUp() : own->Sleep();
}

} // namespace

ItemMgr_G::BoolGameItemGlobal* ItemMgr_G::FindKind(const Name_Z& name) {
    BoolGameItemGlobal* kind = std::ranges::find(kinds, name, &BoolGameItemGlobal::name);
    return kind != kinds.end() ? kind : nullptr;
}

Agent_ZHdl ItemMgr_G::UseItem(const Name_Z& name) {
    if (!FindKind(name) && kinds.Add({name, {}}) < 0) return {};
    // Look the kind up only now, because the Add above may have moved the kinds.
    BoolGameItemGlobal& kind = *FindKind(name);
    BoolGameItem* item = std::ranges::find_if(kind.items, &BoolGameItem::IsWaiting);
    if (item == kind.items.end()) item = CreateItem(kind);
    if (!item) return {};
    // Mark the item before waking it, so that a UseItem call made while it wakes doesn't get the
    // same one.
    item->stamp = BoolGameItem::InUse;
    const Agent_ZHdl agent = item->agent;
    SetAwake(*agent.Get(), true);
    return agent;
}

ItemMgr_G::BoolGameItem* ItemMgr_G::CreateItem(BoolGameItemGlobal& kind) {
    CacheState_Z matrices;
    gData.MatrixBuffer->GetState(matrices);
    // With 2000 matrices and 1600 in use, 400 are free, so up to four waiting things are deleted
    // first.
    if (matrices.total - matrices.used < FewMatrices) FlushUnusedItems(DeletedForRoom, 0);

    Game_Z* played = GetGame().Get();
    // A copy, because `kind` may no longer be valid once the agent has been created.
    const Name_Z name = kind.name;
    const Agent_ZHdl agent = played ? played->CreateAgentForSystemObject(name, name, NodeFlag::Collides) : Agent_ZHdl();
    if (!agent.IsValid()) return nullptr;

    // Find the kind again: the new agent may have borrowed things itself, which moves the kinds in memory.
    auto& items = FindKind(name)->items;
    for (BoolGameItem& item : items)
        if (!item.agent.IsValid()) {
            item = {agent};
            return &item;
        }
    return items.Add({agent}) < 0 ? nullptr : &items.Last();
}

void ItemMgr_G::LetItem(const Agent_ZHdl& agent, const Name_Z& name) {
    if (BoolGameItemGlobal* kind = FindKind(name)) LetItem(agent, *kind);
}

void ItemMgr_G::LetItem(const Agent_ZHdl& agent) {
    for (s32 i = 0; i < kinds.GetSize(); ++i) LetItem(agent, kinds[i]);
}

void ItemMgr_G::LetItem(const Agent_ZHdl& agent, BoolGameItemGlobal& kind) {
    BoolGameItem* item = std::ranges::find(kind.items, agent, &BoolGameItem::agent);
    // Giving a thing back twice has no effect. The first stamp stays, so its waiting time doesn't
    // start again.
    if (item == kind.items.end() || item->stamp != BoolGameItem::InUse || !agent.IsValid()) return;
    item->stamp = ItemMgr_FrameCounter;
    SetAwake(*agent.Get(), false);
}

void ItemMgr_G::DeleteItem(BoolGameItem& item) {
    // The entry is emptied before the agent is deleted, so code that runs during the deletion no
    // longer finds the agent here.
    const Agent_ZHdl agent = std::exchange(item.agent, {});
    if (Game_Z* played = GetGame().Get()) played->DeleteAgentOfSystemObject(agent);
}

// The budget must be at least 1, because it is counted down before it is compared with 0. Even
// with a minAge of 0, things given back in this frame or the one before are kept.
void ItemMgr_G::FlushUnusedItems(u32 budget, u32 minAge) {
    for (BoolGameItemGlobal& kind : kinds)
        for (BoolGameItem& item : kind.items) {
            // A stamp from before the counter was reset gives a very great age.
            if (!item.IsWaiting() || ItemMgr_FrameCounter - item.stamp <= Max(minAge, 1u)) continue;
            DeleteItem(item);
            if (--budget == 0) return;
        }
}

void ItemMgr_G::FlushAllItems() {
    ItemMgr_FrameCounter = 1;
    for (BoolGameItemGlobal& kind : kinds)
        for (BoolGameItem& item : kind.items) {
            // Things still in use are put to sleep first, so they go through the same steps as
            // those given back normally.
            LetItem(item.agent, kind);
            DeleteItem(item);
        }
    kinds.Flush();
}

void ItemMgr_G::Update(f32) {
    ++ItemMgr_FrameCounter;
    FlushUnusedItems(DeletedPerFrame, IdleFrames);
}

void ItemMgr_G::Reset() {
    FlushAllItems();
    gData.ClassMgr->CheckHandles();
}
