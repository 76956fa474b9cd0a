/// Functions for the missions with a counter.
#pragma once

#include "DynArray_Z.h"
#include "Name_Z.h"

class MissionVolumeAgent_G;
class Node_Z;
class PageCollect;

constexpr Name_Z CollectableClass("IT_COLLECT_G");

/// All collectables at any depth under `top`, in the order of MissionTemplate_G::GetObjectClonedId. Don't keep them for
/// longer than a frame.
DynArray_Z<Node_Z*> CollectablesBelow(const Node_Z* top);
bool IsTaken(const Node_Z* collectable);

/// Uses the volume's first three materials, if it has them, for the counter's icon, halo and flash. Without any, the
/// counter shows its own icon.
void DressCounter(PageCollect& page, const MissionVolumeAgent_G* volume);
