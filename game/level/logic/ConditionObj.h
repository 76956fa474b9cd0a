/// A node whose text has the line CONDITION_OBJECT, and the rules in that text. The first word of a rule combines an
/// action and a condition. The second tells what the condition is about, and the third is the target of a teleport:
///
///     DEFAULTHIDE
///     UNHIDE_M_WON MISSION_CHECK1
///     TELEP_M_START #SHED#MISSION_RACE1 START_LINE
///
/// Each check shows or hides the node according to its rules, even if other code has just done the opposite. But a
/// thing that was taken or broken stays hidden until a reset. With DONTHIDEUNHIDE in the text, the rules neither show
/// nor hide the node.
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
    const MissionDef_G* mission = nullptr; ///< the mission that is starting or ending
};

/// One rule.
struct ConditionMission {
    enum class Action : u8 { Teleport, Hide, Reset, StartAnim, Stop, UnHide };
    /// What conditions depend on.
    struct Facts : ConditionSet {
        Name_Z character; ///< the first player's character
        Name_Z cutscene;  ///< the last one that is loaded; null unless one without EndOfScript is playing
    };

    bool (*holds)(const ConditionMission&, const Facts&) = nullptr;
    Action action = Action::Stop;
    const MissionDef_G* mission = nullptr;
    const LevelData_G* level = nullptr;
    Name_Z name;      ///< of a character or a cutscene
    Node_ZHdl copied; ///< the rule hides the object while this node is hidden, and otherwise shows it
    Node_ZHdl target;
    bool held = false; ///< whether the condition held at the last check
};

/// The part of a rule's keyword that names its condition. The word after the keyword tells what the condition is about.
struct ConditionWord {
    enum About : u8 { Nothing, Mission, Level, Node, Cutscene, Character };

    /// The condition in that keyword; null when the keyword doesn't begin a rule.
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
    /// Finds "MISSION_RACE1" in the current level, or "#SHED#MISSION_RACE1" in the level SHED. When there is none,
    /// answers null and logs it.
    static const MissionDef_G* GetMission(const char* word, const Node_Z& asker);

    /// Reads the rules of that node. A rule that names a mission, level or node that doesn't exist is logged and left
    /// out.
    void ParseUserDef(Node_Z& owner);
    /// Applies the rules to the node. `isWatching`: a cutscene without EndOfScript is playing.
    void CheckConditions(const ConditionMission::Facts& facts, bool isWatching);

    Node_ZHdl node;
    bool paused = false;

private:
    static constexpr s32 MaxRules = 32;

    void ParseRule(const EditorLine& line, const Node_Z& owner);

    DynArray_Z<ConditionMission, 2> rules;
    bool keepsVisibility = false, hiddenByDefault = false, hiddenByCutscenes = false;
    bool hasCutsceneRule = false; ///< without one, the rules are only checked at events while `isWatching`
};
