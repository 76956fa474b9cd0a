// The parts of a level that are loaded and removed while its game runs.
#include "ABC_ScriptManager.h"
#include "Agent_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include <algorithm>

// Turns an id into an index in the world's list, which is what the scripts and agents are told.
// Kind and id must both match, so entries of different kinds may share an id. The first match
// counts.
s32 Game_Z::GetSubId(s32 id, SubWorldData_Z::Kind kind) const {
    World_Z* level = world.Get();
    if (!level) return -1;
    for (s32 i = 0; i < level->GetSubLevels().GetSize(); ++i) {
        const SubWorldData_Z& entry = level->GetSubLevels()[i];
        if (entry.kind == kind && entry.id == id) return i;
    }
    return -1;
}

void Game_Z::AddSubLevel(const SubWorld_ZHdl& part, s32 id) {
    const s32 index = GetSubId(id, SubWorldData_Z::SubLevel);
    if (index < 0) return;
    SubWorldData_Z& entry = world.Get()->GetSubLevels()[index];
    SubWorld_Z* loaded = part.Get();
    entry.part = part;
    // Both flags are cleared first. If loading failed and `part` is null, the entry is neither
    // coming nor present, and no longer covers other parts.
    entry.state &= ~(SubWorldData_Z::Coming | SubWorldData_Z::Present);
    if (!loaded) return;
    entry.state |= SubWorldData_Z::Present;
    const Game_ZHdl self(GetHandle());
    // The part is made visible before scripts and agents hear of it, so they can already work with
    // it.
    loaded->UnHide(self);
    gData.ScriptMgr->StreamDone(self, index);
    SendMessage(GameGroup::AllButCutscenes, msg_sublevel_added, f32(index));
}

s32 Game_Z::GetSubLevelId(const Vec3f& position, DynArray_Z<s32>& indices, DynArray_Z<s32>& ids) const {
    indices.Empty();
    ids.Empty();
    World_Z* level = world.Get();
    if (!level) return 0;
    const auto& parts = level->GetSubLevels();
    // A part needn't be loaded while another one that is present or on its way covers its index.
    const auto isCovered = [&](s32 index) {
        constexpr u8 There = SubWorldData_Z::Coming | SubWorldData_Z::Present;
        return std::ranges::any_of(
            parts, [&](const SubWorldData_Z& part) { return part.state & There && part.covered.Contains(index) >= 0; });
    };
    for (s32 i = 0; i < parts.GetSize(); ++i) {
        const SubWorldData_Z& part = parts[i];
        if (part.kind != SubWorldData_Z::SubLevel || isCovered(i)) continue;
        // The range lies in the ground plane, so height plays no role.
        if (!part.range.Inside({position.x, position.z})) continue;
        indices.Add(i);
        // Only the first matching part counts, together with its companions. If part 4 of 6
        // matches and names 2, 4 and 9, then 4 is there already and 9 doesn't exist: the result is
        // 2 and 4.
        for (s32 index : part.companions)
            if (index >= 0 && index < parts.GetSize() && indices.Contains(index) < 0) indices.Add(index);
        break;
    }
    // Sort before the ids are collected, so that both lists keep the same order.
    std::sort(indices.begin(), indices.end());
    for (s32 index : indices) ids.Add(parts[index].id);
    return indices.GetSize();
}

void Game_Z::Stream(const Agent_ZHdl& waiter, s32 message) {
    if (waiter.IsValid()) {
        streamWaiter = waiter;
        streamMessage = message;
    }
    // Send the waiting agent its message. While the program is writing archives, leave this to a later call.
    Agent_Z* waiting = streamWaiter.Get();
    if (!waiting || gData.ClassMgr->IsBigFileWrite) return;
    // Forget the waiter before sending: if the agent asks for another stream at once, its new
    // request isn't wiped out.
    streamWaiter = {};
    Send(streamMessage, waiting, NoParam);
}
