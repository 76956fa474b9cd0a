/*
 * Refuses to start a mission whose type has no rules, and logs the type's name.
 */
#include "Mission_WithoutRules.h"
#include "Log_Z.h"
#include "MissionInfo_G.h"

bool Mission_WithoutRules::MissionCantBeStarted() const {
    LogLine("mission type %s is not part of this program", MissionInfo_G::Of(Type).Name);
    return true;
}
