/// Finds loaded levels and their nodes, whether or not a game is running on them.
#pragma once

#include "WorldManager_Z.h"
#include "World_Z.h"

/// Null while the level isn't loaded.
inline World_Z* FindWorld(const char* name) {
    return gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(Name_Z(name)));
}
inline World_Z* Attic() { return FindWorld("ATTIC"); }
/// A node of the attic.
inline Node_Z& Find(const char* name) { return *Attic()->GetNodeByName(Name_Z(name)).Get(); }
