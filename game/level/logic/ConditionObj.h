/// A node whose text has the line CONDITION_OBJECT, and the rules in that text. The first word of a rule joins an
/// action and a condition. The second tells what the condition is about, and the third is the target of a teleport:
///
///     DEFAULTHIDE
///     UNHIDE_M_WON MISSION_CHECK1
///     TELEP_M_START #SHED#MISSION_RACE1 START_LINE
///
/// Each check shows or hides the node by its rules, whatever other code has done to it, unless its text has
/// DONTHIDEUNHIDE.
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
    /// What conditions depend on.
    struct Facts : ConditionSet {
        Name_Z character; ///< played by the first player
        Name_Z cutscene;  ///< that plays on the full screen
    };

    bool (*holds)(const ConditionMission&, const Facts&) = nullptr;
    Action action = Action::Stop;
    const MissionDef_G* mission = nullptr;
    const LevelData_G* level = nullptr;
    Name_Z name;      ///< of a character or a cutscene
    Node_ZHdl copied; ///< the object is hidden as long as this one is
    Node_ZHdl target;
    bool held = false; ///< whether the condition held at the last check
};

/// The part of a rule's keyword that is its condition. The word after the keyword tells what it is about.
struct ConditionWord {
    enum About : u8 { Nothing, Mission, Level, Node, Cutscene, Character };

    /// The condition in that keyword; null when the keyword is no rule.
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

    /// Whether the node's text has CONDITION_OBJECT.
    static bool IsOne(const Node_Z& node);
    /// Finds "MISSION_RACE1" in the current level, or "#SHED#MISSION_RACE1" in another one. Null, with a line in the
    /// log, when there is none.
    static const MissionDef_G* GetMission(const char* word, const Node_Z& asker);

    /// Reads the rules of that node. A rule with a name that doesn't exist is logged and left out.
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
    bool hasCutsceneRule = false; ///< without one, the rules rest during cutscenes
};
