/*
 * Counts the collectables below the volume and wins when the number taken reaches the total. The
 * total is fixed in SetUpMission, while the number taken is counted again from the nodes, so
 * things taken before the start and things that a reset brings back are both covered. The count
 * has to precede UpdateInterface and WinIfAllAreTaken, which only read its result.
 */
#include "Mission_Collect.h"
#include "Counting_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "MissionDef_G.h"
#include "PlayerMove_G.h"
#include <algorithm>

void Mission_Collect::SetUpMission(bool) {
    total = GetNbObjectsCloned(CollectableClass, true);
    GetNbCollected(nullptr);
    UpdateInterface(nullptr);
}

void Mission_Collect::MissionStarted() {
    if (total > 0) WinIfAllAreTaken();
}

void Mission_Collect::CollectedObject(IT_COLLECT_G& item, Player_G*) {
    if (!Started) return; // nothing is counted yet, and 0 of 0 would win
    const Node_Z* taken = item.GetNode().Get();
    const bool isOwn = GetNbCollected(taken);
    if (isOwn) {
        if (PlayerMove_G* hero = HeroMove()) SayPlayerDialog(*hero);
        UpdateInterface(taken);
    }
    // A heist forgets the wins of its stations when it ends. Don't win again then, just because something else is
    // taken.
    if (isOwn || !Won) WinIfAllAreTaken();
}

void Mission_Collect::WinIfAllAreTaken() {
    // Once the record is won, further calls change nothing.
    if (collected == total && !MissionDef->IsWon()) MissionSuccess();
}

bool Mission_Collect::GetNbCollected(const Node_Z* taken) {
    const DynArray_Z<Node_Z*> own = CollectablesBelow(GetVolumeNode());
    collected = s32(std::ranges::count_if(own, IsTaken));
    // A null `taken` is never in the list, so callers that only want the count get false.
    return std::ranges::find(own, taken) != own.end();
}

void Mission_Collect::UpdateInterface(const Node_Z* taken) const {
    PageCollect* page = GetCollectPage();
    if (!page) return;
    DressCounter(*page, Volume);
    page->SetValCollected(collected, total, taken);
}

PageCollect* Mission_Collect::GetCollectPage() const { return HeroHud() ? &HeroHud()->collect : nullptr; }

void Mission_Collect::SayPlayerDialog(PlayerMove_G& hero) const { hero.WantGroupDialog(Name_Z("COLLECT_STAR")); }
