#include "WorldManager_Z.h"
#include "ABC_ScriptManager.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"

s32 WorldManager_Z::AddWorld(const World_ZHdl& world) {
    const s32 id = worlds.Add(world);
    if (id < 0) return -1;
    if (Node_Z* root = world.Get()->GetRoot().Get()) root->SetWorldId(s16(id));
    if (gData.ScriptMgr) gData.ScriptMgr->WorldAdded(world);
    return id;
}

void WorldManager_Z::RemoveWorld(const World_ZHdl& world, bool collect) {
    for (s32 id = worlds.FindFirst(); id >= 0; id = worlds.FindNext(id))
        if (worlds[id] == world) worlds.Remove(id);
    // A damaged archive may have a sound that needs the level in which it lies. These two would keep each other alive.
    if (World_Z* removed = world.Get()) removed->Abandon();
    gData.ClassMgr->CloseBigFile(); // the last archive may be that of this world or of a part of it
    if (collect) gData.ClassMgr->CheckHandles();
}

s32 WorldManager_Z::GetWorldByName(const Name_Z& name) const {
    for (s32 id = worlds.FindFirst(); id >= 0; id = worlds.FindNext(id))
        if (World_Z* world = GetWorld(id); world && world->GetName() == name) return id;
    return -1;
}

bool WorldManager_Z::StartAnimationOnNode(const Node_ZHdl& node) {
    World_Z* world = node.IsValid() ? GetWorld(node.Get()->GetWorldId()) : nullptr;
    return world && world->StartAnimationOnNode(node);
}

void WorldManager_Z::MarkHandles() {
    for (s32 id = worlds.FindFirst(); id >= 0; id = worlds.FindNext(id)) MarkLink(worlds[id]);
}
