/*
 * Turns the text of a mission's node into a MissionOptions. Each entry of OptionWords ties a
 * keyword to a function that stores the words of its line in a field; small templates make the
 * entries for the usual kinds of field. Read runs the text through this table with a Reader, which
 * is the options plus the node for log messages. TellWords hands out the same table, so both work
 * from one list of keywords.
 */
#include "MissionOptions.h"
#include "ClassManager_Z.h"
#include "Keywords_G.h"
#include "ScriptManager_G.h"

namespace {

// Inherits the options so that the functions in the table can write straight into the fields and
// still call Find.
struct Reader : MissionOptions {
    /// Finds a mission of that level, or of the current one if `level` is null. Answers null and writes a line to the
    /// log when there is none.
    MissionDef_G* Find(const char* level, const char* name) const {
        // The result may be null. Those who call this store it as it is or, like PreventStart,
        // test it first.
        MissionDef_G* found = ScriptMgr().GetMission(level, name);
        if (!found && ScriptMgr().GetNbLevels() > 0) // a script without levels has no missions, either
            LogLine("%s: Unknown mission %s%s%s", node->GetDebugName(), level ? level : "", level ? " " : "", name);
        return found;
    }
    const Node_Z* node = nullptr;
};
using Line = const EditorLine&;
using O = MissionOptions;

// The field is a template argument, so the lambda captures nothing. The keyword alone sets the
// flag; no line can set it back to false.
template <auto Field>
constexpr Keyword<Reader> Flag(const char* word) {
    return {word, [](Reader& to, Line) { to.*Field = true; }};
}

// Stores the number in word 1. This also fills an optional field such as AskBeforeLaunch, which
// stays empty without the line.
template <auto Field>
constexpr Keyword<Reader> Text(const char* word) {
    return {word, [](Reader& to, Line line) { to.*Field = line.Int(1); }, Takes::Text};
}

template <auto Field>
constexpr Keyword<Reader> Name(const char* word, Takes takes = Takes::Name) {
    return {word, [](Reader& to, Line line) { (to.*Field).StrCpy(line.Word(1)); }, takes};
}

// Word 1 is the cutscene and word 2 the node at which it plays, as in "RTCSTART INTRO STAGE".
template <auto Field>
constexpr Keyword<Reader> Cutscene(const char* word) {
    const auto apply = [](Reader& to, Line line) {
        (to.*Field).name.StrCpy(line.Word(1));
        (to.*Field).father.StrCpy(line.Word(2));
    };
    return {word, apply, Takes::Cutscene};
}

template <auto Field>
constexpr Keyword<Reader> Place(const char* word) {
    const auto apply = [](Reader& to, Line line) {
        // Clears the whole field first. Otherwise a second line without a third word would keep
        // the start base of the line before it. ORIGINLEVEL and DESTINATIONLEVEL share one field,
        // so the line that is read last wins.
        MissionDestination_G& place = to.*Field = {};
        place.level.StrCpy(line.Word(1));
        place.character.StrCpy(line.Word(2));
        // The start base is kept with an underscore in front: the word DOOR becomes "_DOOR".
        // Without a third word it stays empty.
        if (line.Has(3)) place.startBase.Sprintf("_%s", line.Word(3));
    };
    return {word, apply, Takes::Destination};
}

/// Reads a line that names a mission of the current level: "KEYWORD MISSION_SWITCH1".
template <auto Field>
constexpr Keyword<Reader> MissionHere(const char* word) {
    // For an unknown mission the field becomes null, which is also its value when there is no such
    // line.
    return {word, [](Reader& to, Line line) { to.*Field = to.Find(nullptr, line.Word(1)); }, Takes::Mission};
}

/// Reads a line that names a mission of any level: "KEYWORD SHED MISSION_SWITCH1".
template <auto Field>
constexpr Keyword<Reader> MissionThere(const char* word) {
    return {word, [](Reader& to, Line line) { to.*Field = to.Find(line.Word(1), line.Word(2)); }, Takes::MissionOf};
}

void PreventStart(Reader& to, Line line) {
    // Unlike the other keywords, this one adds to a list with each line. The list holds 16
    // missions; further lines are dropped without a search or a message. Nothing is looked up
    // while the big file is being written.
    if (gData.ClassMgr->IsBigFileWrite || to.PreventStart.IsFull()) return;
    if (MissionDef_G* other = to.Find(nullptr, line.Word(1))) to.PreventStart.Add(other);
}

void IfWonIncrease(Reader& to, Line line) {
    // The number comes before the level and the mission: "IFWONINCREASEMISSIONNBTIME 2 SHED
    // MISSION_SWITCH1" adds 2 plays. Only the low 8 bits are kept, so the usable range is 0 to
    // 255.
    to.PlaysToAdd = u8(line.Int(1));
    to.IfWonIncrease = to.Find(line.Word(2), line.Word(3));
}

// The Takes value says what kind of word follows the keyword. It must agree with what the entry's
// function reads from the line.
constexpr Keyword<Reader> OptionWords[] = {
    MissionThere<&O::OriginMission>("ORIGINMISSION"),

    {"PREVENTSTART", PreventStart, Takes::Mission},
    Text<&O::TextPrevented>("TTPREVENTED"),
    MissionHere<&O::OnlyStart>("ONLYSTART"),
    MissionThere<&O::CanStartIfWon>("CANSTARTIFWON"),
    MissionHere<&O::ResetIfNotWon>("RESETMISSIONNOTWON"),
    {"STARTWHENNBTIME", [](Reader& to, Line line) { to.StartWhenNbTime = line.Int(1); }, Takes::Number},
    Text<&O::AskBeforeLaunch>("ASKBEFORELAUNCH"),
    Flag<&O::AutoStart>("AUTOSTART"),
    Flag<&O::AutoStartInAutoPlay>("AUTOSTARTAUTOCOMPLETION"),
    Flag<&O::AutoStartIfNotWon>("AUTOSTARTIFNOTWON"),
    Flag<&O::AutoStartForReplay>("AUTOSTARTFORREPLAY"),
    Flag<&O::StartEvenIfWon>("STARTEVENIFWON"),
    Flag<&O::EvenIfPersoFrozen>("EVENIFPERSOFROZEN"),
    Flag<&O::PointJump>("POINTJUMP"),
    Flag<&O::OnlyGameNotFinished>("ONLYGAMENOTFINISHED"),
    Flag<&O::OnlyInStoryMode>("ONLYINSTORYMODE"),
    Flag<&O::NotInReplayMode>("NOTINREPLAYMODE"),

    Flag<&O::FadeGameActivated>("FADEGAMEACTIVATED"),
    Flag<&O::FreezePlayerWhenStart>("FREEZEPLAYERWHENSTART"),
    Flag<&O::DontCountPlay>("DONTINCREASENBTIMEPLAYED"),
    Flag<&O::CanTalk>("CANTALK"),
    Name<&O::MovieStart>("MPEGSTART"),
    Cutscene<&O::PreRtcStart>("PRERTCSTART"),
    Cutscene<&O::RtcStart>("RTCSTART"),
    Name<&O::ChangeLevel>("CHANGELEVEL", Takes::Level),
    Name<&O::ChangePerso>("CHANGEPERSO", Takes::Character),
    Text<&O::TextAfterStart>("TTAFTERSTART"),
    {"CAM_FOCAL", [](Reader& to, Line line) { to.CameraFocal = line.Number(1); }, Takes::Number},

    Flag<&O::MissionInSmello>("MISSIONINSMELLO"),
    Text<&O::ObjectiveText>("OBJTT"),
    {"OBJTEXTURE", [](Reader& to, Line line) { to.ObjectiveTexture = line.Name(1); }, Takes::Name},

    Name<&O::MovieBeforeClose>("MPEGBEFORECLOSE"),
    Cutscene<&O::RtcBeforeClose>("RTCBEFORECLOSE"),
    Flag<&O::AskForSave>("ASKFORSAVE"),
    Flag<&O::DontAskForSave>("DONTASKFORSAVE"),
    Flag<&O::AskForSaveAfter>("ASKFORSAVEAFTER"),
    Flag<&O::FailureAfterContinue>("FAILUREAFTERCONTINUE"),
    Flag<&O::LevelSuccess>("LEVELSUCCESS"),
    Flag<&O::GameWon>("GAMEWON"),
    Flag<&O::BackToMenuInReplay>("BACKTOMENUREPLAY"),
    Name<&O::MovieAfterClose>("MPEGAFTERCLOSE"),
    Cutscene<&O::RtcAfterClose>("RTCAFTERCLOSE"),
    Name<&O::MovieAfterRtcAfterClose>("MPEGAFTERRTCAFTERCLOSE"),
    Name<&O::MovieBetweenLevels>("MPEGBETWEENLEVELS"),
    Name<&O::MovieNextLevel>("MPEGNEXTLEVEL"),
    Place<&O::Destination>("ORIGINLEVEL"),
    Place<&O::Destination>("DESTINATIONLEVEL"),
    Place<&O::SuccessDestination>("ORIGINSUCCESSLEVEL"),
    Name<&O::EndNode>("DUMMYEND", Takes::Node),
    MissionThere<&O::StartAfterwards>("IFWONSTARTMISSION"),
    {"IFWONINCREASEMISSIONNBTIME", IfWonIncrease, Takes::Name},
    Flag<&O::KillEnemyIfWon>("KILLENEMYIFWON"),
};

} // namespace

void MissionOptions::TellWords(WordList_G& words) { words.Add(OptionWords); }

MissionOptions MissionOptions::Read(const Node_Z& node) {
    Reader reader;
    // Must be set before the text is read, because Find takes the node's name for its message
    // about an unknown mission.
    reader.node = &node;
    ReadKeywords(node, node.GetUserDefine(), OptionWords, reader);
    // Copies only the MissionOptions part; the pointer to the node is left behind with the reader.
    return reader;
}
