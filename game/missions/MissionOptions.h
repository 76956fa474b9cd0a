/// What the text of a mission's volume says, line by line; MissionOptions.cpp has the keywords. Every type also obeys
/// "ADDTUTORIAL text" (pages for who hasn't won one of that type yet) and "STARTMISSION mission" (starts with it).
#pragma once

#include "MissionTemplate_G.h"
#include "StaticArray_Z.h"
#include <optional>

class WordList_G;

struct MissionOptions {
    static void TellWords(WordList_G& words);

    /// What a line names wrongly is logged and left out.
    static MissionOptions Read(const Node_Z& node);

    struct Cutscene {
        String_Z<16> name;
        String_Z<32> father; ///< the node on which it stands
    };
    using Movie = String_Z<16>;

    MissionDef_G* OriginMission = nullptr; ///< instead of the one that the node is named after

    // ---- When it starts
    StaticArray_Z<MissionDef_G*, 16> PreventStart; ///< not while one of them runs
    s32 TextPrevented = -1;                        ///< shown then
    MissionDef_G* OnlyStart = nullptr;             ///< only while that one runs
    MissionDef_G* CanStartIfWon = nullptr;         ///< only when that one is won
    MissionDef_G* ResetIfNotWon = nullptr;         ///< until that one is won, its own win is forgotten with the level
    std::optional<s32> StartWhenNbTime;            ///< only when it has been played exactly so often
    std::optional<s32> AskBeforeLaunch;            ///< the text of the question
    bool AutoStart = false, AutoStartInAutoPlay = false, AutoStartIfNotWon = false, AutoStartForReplay = false;
    bool StartEvenIfWon = false, EvenIfPersoFrozen = false;
    bool PointJump = false; ///< not when he comes in, but when he jumps to a perch in it
    bool OnlyGameNotFinished = false, OnlyInStoryMode = false, NotInReplayMode = false;

    // ---- How it starts
    bool FadeGameActivated = false; ///< the level begins in black
    bool FreezePlayerWhenStart = false, DontCountPlay = false, CanTalk = false;
    Movie MovieStart;
    Cutscene PreRtcStart, RtcStart;
    String_Z<32> ChangeLevel, ChangePerso;
    s32 TextAfterStart = -1;
    f32 CameraFocal = 90; ///< degrees

    // ---- While it runs
    bool MissionInSmello = false; ///< the trail of smell leads to it, and then to its goal
    s32 ObjectiveText = -1;
    Name_Z ObjectiveTexture; ///< a picture above that text, in the list of what is left to do

    // ---- How it ends, in this order
    Movie MovieBeforeClose;
    Cutscene RtcBeforeClose;
    bool AskForSave = false, DontAskForSave = false;
    bool AskForSaveAfter = false;      ///< the menu comes when the play has gone on
    bool FailureAfterContinue = false; ///< a failure goes on without its menu
    bool LevelSuccess = false, GameWon = false, BackToMenuInReplay = false;
    Movie MovieAfterClose;
    Cutscene RtcAfterClose;
    Movie MovieAfterRtcAfterClose, MovieBetweenLevels, MovieNextLevel;
    MissionDestination_G Destination, SuccessDestination;
    String_Z<64> DummyEnd; ///< the node on which the hero is put
    MissionDef_G *IfWonStart = nullptr, *IfWonIncrease = nullptr;
    s32 PlaysToAdd = 0; ///< to IfWonIncrease
    bool KillEnemyIfWon = false;
};
