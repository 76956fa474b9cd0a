/*
 * Keeps handles to the visitors that matter to a group and answers questions about them. Add
 * refuses duplicates, so it can be called again and again for the same visitor, and Remove has
 * only one entry to take out.
 */
#include "InsideList_G.h"
#include "IT_Carrying.h"
#include "ScriptManager_G.h"
#include "Visitors_G.h"
#include <algorithm>

static constexpr u32 Listed = AgentKind::Player | AgentKind::Carryable;

bool IsDangerous(const CreaturesMove_G* player) { return player && (player->IsOnBall() || ScriptMgr().DangerFlag); }

void InsideList_G::Add(const Agent_ZHdl& agent) {
    if (IsOfKind(agent, Listed) && agents.Contains(agent) < 0) agents.Add(agent);
}

void InsideList_G::Remove(const Agent_ZHdl& agent) {
    if (const s32 index = agents.Contains(agent); index >= 0) agents.Remove(index);
}

void InsideList_G::KeepVisitorsOf(const Node_ZHdl& volume) {
    // Goes backwards, so that a removal doesn't shift entries that are still to be checked.
    for (s32 i = agents.GetSize() - 1; i >= 0; --i)
        if (!IsVisitorOf(agents[i], volume)) agents.Remove(i);
}

bool InsideList_G::HasKind(u32 kinds) const {
    return std::ranges::any_of(agents, [&](const Agent_ZHdl& agent) { return IsOfKind(agent, kinds); });
}

bool InsideList_G::HasAnybody() const { return HasKind(Listed); }
bool InsideList_G::HasPlayer() const { return HasKind(AgentKind::Player); }

Agent_ZHdl InsideList_G::FindDanger() const {
    for (s32 i = agents.GetSize() - 1; i >= 0; --i) {
        const IT_Carrying* thing = AgentCast<IT_Carrying>(agents[i].Get());
        // A carryable thing counts only if it is a light. Whatever isn't carryable is judged as a
        // player.
        if (thing ? thing->IsOfKind(CarryKind::Light) : IsDangerous(PlayerMoveOf(agents[i]))) return agents[i];
    }
    return {};
}
