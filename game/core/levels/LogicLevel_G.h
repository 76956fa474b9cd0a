/// A chapter of the story: its levels, the missions by which progress is measured, and the one that ends it. `Number`
/// and `LogicMission::Value` are for a menu of chapters; this game has none.
#pragma once

#include "BaseObject_Z.h"
#include "DynArray_Z.h"

class LevelData_G;
class MissionDef_G;

enum class LOGICMISSIONTYPE : s32 { NONE, TUTORIAL, PREHEIST, HEIST, CHASE, SLIDE, COOKING, WII, DREAM };

struct LogicMission {
    bool Counts() const { return Type != LOGICMISSIONTYPE::WII; }

    LOGICMISSIONTYPE Type = LOGICMISSIONTYPE::NONE;
    MissionDef_G* Mission = nullptr;
    s32 Value = 0;
};

class LogicLevel_G : public BaseObject_Z {
public:
    /// Whether its opening mission is running or has been won. A chapter without such a mission is always open.
    bool IsOpened() const;

    Name_Z Name;
    s32 Number = 0;
    MissionDef_G *OpeningMission = nullptr, *EndMission = nullptr;
    DynArray_Z<LevelData_G*> LevelList;
    DynArray_Z<LogicMission> LogicMissions;
};
