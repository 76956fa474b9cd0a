/*
 * Wakes the bodies that the volume's links name when a player enters, after checking those links
 * at registration.
 */
#include "WakeUpDynVolAgent_G.h"
#include "IT_DYNBASE_G.h"
#include "Log_Z.h"
#include "PhysicObj_G.h"
#include "Visitors_G.h"

static constexpr s32 NbLinks = 5;

static const IT_DYNBASE_G* ItemOf(const Node_Z* node) { return AgentOf<IT_DYNBASE_G>(node); }

void WakeUpDynVolAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeAgent_Z::RegisterWithGame(newGame);
    // An empty link is allowed and stays silent; only a link to a node without an IT_DYNBASE_G is
    // logged, with its index from 0 to 4.
    for (s32 i = 0; i < NbLinks; ++i)
        if (const Node_Z* linked = GetNodeParam(i).Get(); linked && !ItemOf(linked))
            LogLine("Volume %s: its link %d isn't a body to wake", GetNode().Get()->GetDebugName(), i);
}

void WakeUpDynVolAgent_G::Entering(const Agent_ZHdl& agent) {
    if (!PlayerOf(agent)) return;
    for (s32 i = 0; i < NbLinks; ++i) {
        const IT_DYNBASE_G* item = ItemOf(GetNodeParam(i).Get());
        PhysicObj_G* body = item ? item->GetBody() : nullptr;
        if (!body) continue;
        body->WakeMe();
        body->SleepTimer = 0;
    }
}
