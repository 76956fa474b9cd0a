/*
 * Finds collectables, tells whether one is taken, and puts a volume's materials on a counter, for
 * the missions that count things.
 */
#include "Counting_G.h"
#include "IT_COLLECT_G.h"
#include "LevelWalk_G.h"
#include "MissionVolumeAgent_G.h"
#include "PageCollect.h"
#include "ScriptExternals_G.h"

DynArray_Z<Node_Z*> CollectablesBelow(const Node_Z* top) {
    DynArray_Z<Node_Z*> found;
    if (!top) return found;
    WalkBelow(*top, [&](Node_Z& node) {
        if (IsCloned(&node, CollectableClass)) found.Add(&node);
    });
    return found;
}

bool IsTaken(const Node_Z* collectable) {
    const IT_COLLECT_G* item = IT_COLLECT_G::GetCollect(collectable);
    return item && item->IsCollected();
}

void DressCounter(PageCollect& page, const MissionVolumeAgent_G* volume) {
    // With one material, only the icon changes; halo and flash stay as they are. A null volume
    // counts as having none.
    const s32 count = volume ? volume->GetNbMaterial() : 0;
    page.ChangeMaterial(count > 0 ? volume->GetMaterial(0) : Handle_Z<MaterialAnim_Z>());
    if (count > 1) page.ChangeHalo(volume->GetMaterial(1));
    if (count > 2) page.ChangeFlash(volume->GetMaterial(2));
}
