/*
 * Uses the visibility of the volume's collectables as the only record of progress: SetUpMission
 * shows and resets them, and CountTaken takes each hidden one as collected. The number taken isn't
 * stored, so the HUD and the win test can't disagree.
 */
#include "Mission_CollectTrigger.h"
#include "Counting_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "Node_Z.h"

void Mission_CollectTrigger::SetUpMission(bool) {
    total = GetNbObjectsCloned(CollectableClass, false);
    for (s32 i = 0; i < total; ++i) {
        Node_Z* node = GetObjectClonedId(CollectableClass, i, false);
        node->UnHide(false);
        if (IT_COLLECT_G* item = IT_COLLECT_G::GetCollect(node)) item->Reset();
    }
    ShowCount(nullptr);
}

void Mission_CollectTrigger::CollectedObject(IT_COLLECT_G& item, Player_G*) {
    if (!Started) return; // nothing is counted yet, and 0 of 0 would win
    const Node_Z* taken = item.GetNode().Get();
    if (taken && taken->GetParent() == GetVolumeNode()) ShowCount(taken);
    if (CountTaken() == total) MissionSuccess();
}

// A node that no longer exists counts as taken, too. With a total of 5 and 2 still visible, the
// result is 3.
s32 Mission_CollectTrigger::CountTaken() const {
    s32 left = 0;
    for (s32 i = 0; i < total; ++i) {
        const Node_Z* node = GetObjectClonedId(CollectableClass, i, false);
        if (node && !node->HasFlag(NodeFlag::Hidden)) ++left;
    }
    return total - left;
}

void Mission_CollectTrigger::ShowCount(const Node_Z* taken) const {
    InGamePlayer_G* hud = HeroHud();
    if (!hud) return;
    DressCounter(hud->tutorial, Volume);
    hud->tutorial.SetValCollected(CountTaken(), total, taken);
}
