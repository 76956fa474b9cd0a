#include "Mission_CollectTrigger.h"
#include "Counting_G.h"
#include "IT_COLLECT_G.h"
#include "Node_Z.h"

void Mission_CollectTrigger::SetUpMission(bool) {
    total = GetNbObjectsCloned(CollectableClass, false);
    for (s32 i = 0; i < total; ++i)
        if (IT_COLLECT_G* item = IT_COLLECT_G::GetCollect(GetObjectClonedId(CollectableClass, i, false))) item->Reset();
}

void Mission_CollectTrigger::CollectedObject(IT_COLLECT_G&, Player_G*) {
    if (!Started) return; // they are all still hidden
    for (s32 i = 0; i < total; ++i)
        if (const Node_Z* node = GetObjectClonedId(CollectableClass, i, false);
            node && !node->HasFlag(NodeFlag::Hidden))
            return;
    MissionSuccess();
}
