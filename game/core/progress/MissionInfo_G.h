/// What all missions of a type have in common. For a new type, add a subclass of MissionTemplate_G in types/, an
/// enumerator of MISSION_TYPE, and a row in the table of MissionInfo_G.cpp.
#pragma once

#include "NumberTypes.h"

class MissionNeeds_G;
class MissionTemplate_G;
class WordList_G;
enum class MISSION_TYPE : s32;

struct MissionInfo_G {
    /// The row for that type. For NONE, all values are the defaults.
    static const MissionInfo_G& Of(MISSION_TYPE type);

    const char* Name = ""; ///< in upper case, such as "COLLECT"
    MissionTemplate_G* (*Make)() = nullptr;
    void (*TellWords)(WordList_G& words) = [](WordList_G&) {};
    void (*CheckNeeds)(MissionNeeds_G& needs) = [](MissionNeeds_G&) {};
    bool HasRules = true; ///< false: the program has no code for this type, so its missions never start

    /// The running mission with the highest priority is the current one. 0 is for missions in the background, such as
    /// collecting.
    s32 Priority = 1;
    bool GlobalStart = false;       ///< runs from the start of the program, without a volume
    bool KeepOpenedOnReset = false; ///< if it is open, it stays open in a new game
    bool AutoStart = false;         ///< starts with its level
    bool HideSonsAtInit = true;     ///< at first, the nodes under its volume's node are hidden
    bool SuccessMenu = true;
    bool RestartOnReenter = false; ///< starts again when the player comes back into its volume
    bool StartableIfWon = false;
    bool AutoPlay = true;             ///< the automatic play-through (AutoCompletion_G) tries to win it
    bool CountsForAllMissions = true; ///< it must be won for the unlock condition ALLMISSIONS
    bool KeepsHighScores = true;      ///< a save contains its high scores, so this affects the layout of saves
};
