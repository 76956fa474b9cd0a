/// A mission that is being played. Lines and menus name it by its number.
#pragma once

#include "Memory_Z.h"
#include "Missions_G.h"
#include "Name_Z.h"
#include "Numbered_G.h"

class MissionDef_G;
class MissionVolumeAgent_G;

class MissionTemplate_G : public HeapObject_Z, public Numbered_G<MissionTemplate_G> {
public:
    /// Where the player is taken who leaves a mission.
    struct Destination {
        String_Z<32> level, character, startBase;
    };

    virtual ~MissionTemplate_G() = default;

    // ---- What the menus ask
    virtual MENU_TYPE GetMissionSuccessMenu() const { return MENU_TYPE::MissionSuccess; }
    virtual MENU_TYPE GetMissionFailureMenu() const { return MENU_TYPE::MissionFailure; }
    virtual bool DoMissionAskToSave() const { return true; }
    virtual bool ContinueWhenFailureAvailable() const { return true; }
    virtual bool CanQuitMissionFromMenuPause(Destination& out) const { return false; }
    s32 GetNbTutorial() const { return 0; }
    /// The text of a page.
    s32 GetTutorial(s32 page) const { return -1; }

    MissionDef_G* MissionDef = nullptr;     ///< null for the global mission
    MissionVolumeAgent_G* Volume = nullptr; ///< null, too, once its level is left
    bool Started = false;
    bool SoonToBeCleaned = false; ///< conditions take it for ended
    // To build: the mission.
};
