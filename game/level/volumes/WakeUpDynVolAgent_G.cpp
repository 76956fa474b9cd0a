/*
 * Wakes the physics bodies linked to the volume when a player enters.
 */
#include "WakeUpDynVolAgent_G.h"
#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"
#include "Visitors_G.h"

void WakeUpDynVolAgent_G::Entering(const Agent_ZHdl& agent) {
    constexpr s32 NbLinks = 5;
    if (!PlayerOf(agent)) return;
    for (s32 i = 0; i < NbLinks; ++i) {
        const Node_Z* linked = GetNodeParam(i).Get();
        const IT_DYNBASE_G* item = linked ? AgentCast<IT_DYNBASE_G>(linked->GetAgent().Get()) : nullptr;
        PhysicObj_G* body = item ? item->GetBody() : nullptr;
        // An empty link, or one whose agent has no body, is skipped, so the links may have gaps.
        if (!body) continue;
        body->WakeMe();
        body->SleepTimer = 0;
    }
}
