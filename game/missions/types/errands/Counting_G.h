/// Functions for the missions with a counter.
#pragma once

#include "DynArray_Z.h"
#include "Name_Z.h"

class MissionVolumeAgent_G;
class Node_Z;
class PageCollect;

constexpr Name_Z CollectableClass("IT_COLLECT_G");

/// All collectables anywhere below, in the order of MissionTemplate_G::GetObjectClonedId. Don't keep them for longer
/// than a frame.
DynArray_Z<Node_Z*> CollectablesBelow(const Node_Z* top);
bool IsTaken(const Node_Z* collectable);

/// The volume's materials become the counter's icon, halo and flash, as far as it has them.
void DressCounter(PageCollect& page, const MissionVolumeAgent_G* volume);
