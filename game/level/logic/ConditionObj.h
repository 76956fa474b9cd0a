/// A node whose text says CONDITION_OBJECT, and the rules that stand in that text. A rule is an action joined to a
/// condition, then what that is about; a teleport's target is always the third word:
///
///     DEFAULTHIDE
///     UNHIDE_M_WON MISSION_CHECK1
///     TELEP_M_START #SHED#MISSION_RACE1 START_LINE
///
/// Whether the node is shown is worked out anew at every check, against anybody else, unless it says DONTHIDEUNHIDE.
#pragma once

#include "Node_Z.h"
#include <span>

class EditorLine;
class LevelData_G;
class MissionDef_G;
class WordList_G;

enum class ConditionEvent : s32 { None = 0, MissionStarts = 5, MissionEnds = 6, PlayerDied = 13 };

/// What has just happened.
struct ConditionSet {
    ConditionEvent event = ConditionEvent::None;
    const MissionDef_G* mission = nullptr; ///< that starts or ends
};

/// One rule.
struct ConditionMission {
    enum class Action : u8 { Teleport, Hide, Reset, StartAnim, Stop, UnHide };
    /// What a condition is asked about.
    struct Facts : ConditionSet {
        Name_Z character; ///< that the first player plays
        Name_Z cutscene;  ///< that fills the screen
    };

    bool (*holds)(const ConditionMission&, const Facts&) = nullptr;
    Action action = Action::Stop;
    const MissionDef_G* mission = nullptr;
    const LevelData_G* level = nullptr;
    Name_Z name;      ///< of a character or a cutscene
    Node_ZHdl copied; ///< the object is hidden as long as this one is
    Node_ZHdl target;
    bool held = false; ///< at the last check
};

/// A rule's keyword is an action and one of these; the word behind it names what it is about.
struct ConditionWord {
    enum About : u8 { Nothing, Mission, Level, Node, Cutscene, Character };

    /// The one in that keyword; null when it is no rule.
    static const ConditionWord* Find(const char* keyword);
    static std::span<const ConditionWord> GetAll();

    const char* word;
    About about;
    bool (*holds)(const ConditionMission&, const ConditionMission::Facts&);
};

class ConditionObj {
public:
    static void TellWords(WordList_G& words);

    using Relocatable_Z = void;

    /// Whether its text says so.
    static bool IsOne(const Node_Z& node);
    /// "MISSION_RACE1" of the current level, or "#SHED#MISSION_RACE1". Null, with a line in the log, when there is
    /// none.
    static const MissionDef_G* GetMission(const char* word, const Node_Z& asker);

    /// Takes the rules of that node. One that names what doesn't exist is logged and left out.
    void ParseUserDef(Node_Z& owner);
    /// `isWatching`: a cutscene fills the screen.
    void CheckConditions(const ConditionMission::Facts& facts, bool isWatching);

    Node_ZHdl node;
    bool paused = false;

private:
    static constexpr s32 MaxRules = 32;

    void ParseRule(const EditorLine& line, const Node_Z& owner);

    DynArray_Z<ConditionMission, 2> rules;
    bool keepsVisibility = false, hiddenByDefault = false, hiddenByCutscenes = false;
    bool hasCutsceneRule = false; ///< else it rests during cutscenes
};
