/// The settings in the text of a mission's volume, one to a line. MissionOptions.cpp has the keywords. Two more lines
/// work for nearly every type: "ADDTUTORIAL text" shows a page to a player who hasn't won a mission of that type yet,
/// and "STARTMISSION mission" starts another mission together with this one.
#pragma once

#include "MissionTemplate_G.h"
#include "StaticArray_Z.h"
#include <optional>

class WordList_G;

struct MissionOptions {
    static void TellWords(WordList_G& words);

    /// Reads the node's text. The name of a mission that doesn't exist is logged and left out.
    static MissionOptions Read(const Node_Z& node);

    struct Cutscene {
        String_Z<16> name;
        String_Z<32> father; ///< the node at which the cutscene plays
    };
    using Movie = String_Z<16>;

    MissionDef_G* OriginMission = nullptr; ///< started instead of the one that the node is named after

    // ---- When the mission starts. PreventStart, OnlyStart, CanStartIfWon, StartWhenNbTime and AskBeforeLaunch don't
    // count when it starts with its level, or by the line STARTMISSION of another mission.
    StaticArray_Z<MissionDef_G*, 16> PreventStart; ///< it doesn't start while one of these is running
    s32 TextPrevented = -1;                        ///< the text shown when PreventStart keeps it from starting
    MissionDef_G* OnlyStart = nullptr;             ///< it starts only while this one is running
    MissionDef_G* CanStartIfWon = nullptr;         ///< it starts only if this one has been won
    /// Until this one is won, the mission's own win is forgotten at each start or reset of the level.
    MissionDef_G* ResetIfNotWon = nullptr;
    std::optional<s32> StartWhenNbTime; ///< it starts only if it has been played exactly this many times
    std::optional<s32> AskBeforeLaunch; ///< the text of a question that the player must confirm
    bool AutoStart = false, AutoStartInAutoPlay = false, AutoStartIfNotWon = false, AutoStartForReplay = false;
    bool StartEvenIfWon = false, EvenIfPersoFrozen = false;
    bool PointJump = false; ///< it doesn't start when the hero enters, but when he lands on a perch in the volume
    bool OnlyGameNotFinished = false, OnlyInStoryMode = false, NotInReplayMode = false;

    // ---- How it starts
    bool FadeGameActivated = false; ///< the level starts with a black screen
    bool FreezePlayerWhenStart = false, DontCountPlay = false, CanTalk = false;
    Movie MovieStart;
    Cutscene PreRtcStart, RtcStart;
    String_Z<32> ChangeLevel, ChangePerso;
    s32 TextAfterStart = -1;
    f32 CameraFocal = 90; ///< degrees

    // ---- While it runs
    /// The trail of smell leads to the volume and, once the mission is running, to its goal, if it has one.
    bool MissionInSmello = false;
    s32 ObjectiveText = -1;
    Name_Z ObjectiveTexture; ///< the picture above ObjectiveText on the info page

    // ---- How it ends, in this order
    MissionDef_G* IfWonIncrease = nullptr;
    s32 PlaysToAdd = 0; ///< after a win, added to NbTimesPlayed of the mission IfWonIncrease
    Movie MovieBeforeClose;
    Cutscene RtcBeforeClose;
    bool AskForSave = false, DontAskForSave = false;
    bool AskForSaveAfter = false; ///< after a win, waits until play has resumed, and then asks whether to save
    /// After a failure, play continues without the failure menu. With AskForSaveAfter, that menu opens later, unless
    /// the player has given up.
    bool FailureAfterContinue = false;
    bool LevelSuccess = false, GameWon = false, BackToMenuInReplay = false;
    Movie MovieAfterClose;
    Cutscene RtcAfterClose;
    Movie MovieAfterRtcAfterClose, MovieBetweenLevels, MovieNextLevel;
    MissionDestination_G Destination, SuccessDestination;
    String_Z<64> EndNode; ///< the node to which the hero is taken after the mission, unless he goes to a destination
    MissionDef_G* StartAfterwards = nullptr; ///< started after the mission, won or lost
    bool KillEnemyIfWon = false;
};
