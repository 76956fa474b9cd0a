#include "ThingRules.h"
#include "ActionHelper_G.h"
#include "CamFog_C.h"
#include "ConditionObj.h"
#include "KnownWords.h"
#include "LiquidFlow_G.h"
#include "MissionDef_G.h"
#include "MissionInfo_G.h"
#include "MissionVolumeAgent_G.h"
#include "Missions_G.h"
#include "Model.h"
#include "ObjRopes_G.h"
#include "PersoLight_G.h"
#include "PointJump_G.h"
#include "Scene.h"
#include "TextGameDraw_G.h"
#include "TextReaders_G.h"
#include "ThingTools_G.h"
#include "WanderingPath_G.h"
#include "WirePaths_G.h"
#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>

namespace {

// ---- The words that a text may contain

/// Some things have a text that isn't read by an agent of their own, but by another part of the game. This table has
/// the words for such texts. `kind`: a word such as "fog", or the name by which the game finds the node, such as
/// "LIQUID_FLOW".
constexpr struct {
    const char* kind;
    void (*tellWords)(WordList_G& words);
} Readers[] = {
    {"fog", CamFog_C::TellWords},
    {"spline", WanderingPath_G::TellWords},
    {"rope", ObjRopes_G::TellWords},
    {"sign", TextGameDraw_G::TellWords},
    {"box", MissionVolumeAgent_G::TellMarkerWords},
    {"star", MissionVolumeAgent_G::TellMarkerWords},
    {"ACTIONHELPER", ActionHelper_G::TellWords},
    {"LIQUID_FLOW", LiquidStream::TellWords},
    {"POINT_JUMP", PointJump_G::TellWords},
    {"DEF_CHEMIN", WirePaths_G::TellWords},
};

/// Words that the text of any thing may have.
constexpr void (*ReadersOfAll[])(WordList_G& words) = {TellVisionWords, PersoLight_G::TellWords,
                                                       LiquidFlow_G::TellWords, ConditionObj::TellWords};

WordList_G GetWords(const std::string& kind) {
    WordList_G words;
    const MISSION_TYPE type = MissionId_G::FromName(Name_Z(kind.c_str())).type; // NONE if it isn't a mission
    const std::string agentClass = type == MISSION_TYPE::NONE ? kind : "MissionVolumeAgent_G";
    MissionInfo_G::Of(type).TellWords(words);
    for (const TextReader_G& known : ScriptMgr().TextReaders)
        if (KnownWords::IsA(agentClass, known.agentClass)) known.tellWords(words);
    for (const auto& known : Readers)
        if (ToUpper(kind) == ToUpper(known.kind)) known.tellWords(words);
    for (const auto tellWords : ReadersOfAll) tellWords(words);
    return words;
}

// ---- What a class needs

struct Needs {
    const char* agentClass;
    enum : u8 { Nothing, SolidBlock, SolidShape, Takeable } touched = Nothing;
    std::vector<const char*> spheres{};
    const char* bone = nullptr;
    bool standsStill = false; ///< true: it stays in its place, so the builder paints soft shadows around it
};

const Needs AllNeeds[] = {
    {"IT_COLLECT_G", Needs::Takeable},
    {"IT_Carrying", Needs::Nothing, {"DURL", "ACTION"}},
    {"Friends_G", Needs::Nothing, {"DURL"}},
    {"IT_TIMED_PLATFORM_G", Needs::SolidBlock},
    {.agentClass = "IT_Switch", .standsStill = true},
    {.agentClass = "IT_Bumper", .touched = Needs::SolidBlock, .bone = "LINK", .standsStill = true},
    {"V_RAFT", Needs::SolidShape, {"COLLECT"}},
    {"IT_DYNOBJ_G", Needs::SolidShape},
    {"IT_BALL", Needs::SolidShape},
    {"IT_Stone_G", Needs::SolidShape},
    {"IT_LinkObj", Needs::SolidShape},
    {"IT_LinkHamecon", Needs::SolidShape},
    {.agentClass = "GangAgent_G", .bone = "SPINE1", .standsStill = true},
    {.agentClass = "RepulseAnimatedAgent_G", .bone = "SPINE", .standsStill = true},
    {"IT_BallWalk_G", Needs::Nothing, {"DURL"}, "TREE"},
    {"GuardAgent_G", Needs::Nothing, {}, "LINK"},
    // These come last because some of the classes above are derived from them.
    {.agentClass = "AnimatedAgent_Z", .standsStill = true},
    {.agentClass = "SkinAgent_Z", .standsStill = true},
};

/// The needs of the class. If it isn't in the table, those of the first class in the table that it is derived from.
const Needs* FindNeeds(const std::string& agentClass) {
    const auto isOf = [&](const Needs& needs) { return ToUpper(needs.agentClass) == ToUpper(agentClass); };
    const auto isAbove = [&](const Needs& needs) { return KnownWords::IsA(agentClass, needs.agentClass); };
    auto found = std::ranges::find_if(AllNeeds, isOf);
    if (found == std::end(AllNeeds)) found = std::ranges::find_if(AllNeeds, isAbove);
    return found == std::end(AllNeeds) ? nullptr : found;
}

// ---- The lines of a text

std::vector<std::string> SplitWords(const std::string& text) {
    std::istringstream in(text);
    return {std::istream_iterator<std::string>(in), {}};
}

const Word_G* Find(const WordList_G& words, const std::string& text) {
    const auto isIt = [&](const Word_G& word) { return ToUpper(text) == word.text; };
    const Word_G* found = std::ranges::find_if(words, isIt);
    return found == words.end() ? nullptr : found;
}

/// The names that may follow a word of a text.
struct Kind {
    Takes takes;
    const char* isMissing;
    std::vector<std::string> (*getAll)(const Scene& scene); ///< answers all names of this kind, in upper case
};

std::vector<std::string> GetTexts(const Scene& scene) {
    std::vector<std::string> numbers;
    for (const s32 number : scene.disc.declared.texts) numbers.push_back(std::to_string(number));
    return numbers;
}

std::vector<std::string> GetCutscenes(const Scene& scene) {
    std::vector<std::string> names;
    for (const auto& [level, name] : scene.disc.declared.cutscenes)
        if (level == scene.level || level == "ALL") names.push_back(name);
    return names;
}

/// The missions of this level by their names, and all missions as "#SHED#MISSION_SWITCH1".
std::vector<std::string> GetMissions(const Scene& scene) {
    std::vector<std::string> names;
    for (const auto& [level, name] : scene.disc.declared.missions) {
        names.push_back("#" + level + "#" + name);
        if (level == scene.level) names.push_back(name);
    }
    return names;
}

std::vector<std::string> GetMissionsOfAll(const Scene& scene) {
    std::vector<std::string> names;
    for (const auto& [level, name] : scene.disc.declared.missions) names.push_back(level + " " + name);
    return names;
}

template <std::set<std::string> Declarations::*Names>
std::vector<std::string> GetDeclared(const Scene& scene) {
    const std::set<std::string>& names = scene.disc.declared.*Names;
    return {names.begin(), names.end()};
}

std::vector<std::string> GetMovies(const Scene& scene) {
    const std::set<std::string> names = scene.disc.GetMovies();
    return {names.begin(), names.end()};
}

std::vector<std::string> GetScreenPictures(const Scene& scene) {
    std::vector<std::string> names;
    for (const auto& [name, picture] : scene.pictures)
        if (picture.library == "HUD") names.push_back(name);
    return names;
}

constexpr Kind Kinds[] = {
    {Takes::Text, "no text has this number", GetTexts},
    {Takes::Cutscene, "no AddRTC gives the level this cutscene", GetCutscenes},
    {Takes::Mission, "there is no such mission", GetMissions},
    {Takes::MissionOf, "there is no such mission", GetMissionsOfAll},
    {Takes::Level, "there is no such level", GetDeclared<&Declarations::levels>},
    {Takes::Destination, "there is no such level", GetDeclared<&Declarations::levels>},
    {Takes::Node, "the level has no such thing", [](const Scene& scene) { return scene.GetNames(); }},
    {Takes::Spline, "the level has no such spline", [](const Scene& scene) { return scene.GetSplines(); }},
    {Takes::WanderingSpline, "the level has no other spline of that name that says WANDERING",
     [](const Scene& scene) { return scene.GetSplines("WANDERING"); }},
    {Takes::HudPicture, "no picture of that name is for HUD", GetScreenPictures},
    {Takes::Movie, "VIDEOS/PAL has no such movie", GetMovies},
    {Takes::Character, "there is no such character", GetDeclared<&Declarations::characters>}};

void CheckName(Takes takes, const std::vector<std::string>& words, SourceLine& line, const Scene* scene) {
    const auto kind = std::ranges::find(Kinds, takes, &Kind::takes);
    // Don't check names in a level that no script declares: its missions and cutscenes aren't declared yet, either.
    // Don't check them in a sub-level, because the thing may be in another part of its level.
    if (kind == std::end(Kinds) || !scene || !scene->disc.declared.levels.contains(scene->level)) return;
    const std::string name = ToUpper(words[1]) + (takes == Takes::MissionOf && words.size() > 2 ? " " + words[2] : "");
    if (name.find("MISSION_CHECK") != name.npos) return; // every level has these
    const std::vector<std::string> all = kind->getAll(*scene);
    if (std::ranges::count(all, ToUpper(name))) return;
    line.Fail(words[0] + " " + name + ": " + kind->isMissing + (takes == Takes::Text ? "" : Suggest(name, all)));
}

/// Checks the condition that a volume tests, such as "OK MISSION SHED MISSION_SWITCH1".
void CheckWait(const std::vector<std::string>& words, SourceLine& line, const Scene* scene) {
    const std::string kind = ToUpper(words[1]);
    const bool isMission = kind == "MISSION", isAlone = kind == "ALWAYS" || kind == "ALLMISSIONS";
    if (!isMission && !isAlone && kind != "LEVEL" && kind != "ABILITY" && kind != "DIFFICULTY")
        return line.Fail(words[0] + " must be followed by MISSION LEVEL NAME, LEVEL NAME or ALLMISSIONS");
    if (words.size() < (isMission ? 4u : isAlone ? 2u : 3u))
        return line.Fail(words[0] + " " + kind + " needs " + (isMission ? "a level and a mission" : "a name") +
                         " after it");
    if (isMission) CheckName(Takes::MissionOf, {words[0], words[2], words[3]}, line, scene);
    if (kind == "LEVEL") CheckName(Takes::Level, {words[0], words[2]}, line, scene);
}

/// How many words after a keyword are names, which `CheckRest` skips. After a keyword without names, `CheckRest`
/// accepts only numbers.
size_t CountNames(Takes takes) {
    switch (takes) {
    case Takes::Nothing:
    case Takes::Number:
    case Takes::WholeNumber: return 0;
    case Takes::MissionOf: return 2;
    case Takes::Condition: return 4;
    default: return 1;
    }
}

/// Finds a missing ';'. Without it, the last name or number of the line is followed by another word that the text may
/// contain.
void CheckRest(const std::vector<std::string>& words, size_t nbNames, const WordList_G& known, SourceLine& line) {
    for (size_t i = nbNames + 1; i < words.size(); ++i) {
        const std::string word = ToUpper(words[i]);
        if (!std::isalpha(u8(word[0]))) continue;
        if (ConditionWord::Find(word.c_str()) || Find(known, word))
            return line.Fail("a ; is missing before " + words[i]);
        const bool takesNumbers = nbNames == 0 && std::isalpha(u8(words[0][0]));
        if (takesNumbers) return line.Fail("what is \"" + words[i] + "\" after " + words[0] + "?");
    }
}

/// Checks a rule such as "UNHIDE_M_WON MISSION_CHECK1". False if the line isn't a rule.
bool CheckCondition(const std::vector<std::string>& words, const WordList_G& known, SourceLine& line,
                    const Scene* scene) {
    // What the name in a rule must be, for each value of ConditionWord::About.
    constexpr Takes Subjects[] = {Takes::Nothing, Takes::Mission,  Takes::Level,
                                  Takes::Node,    Takes::Cutscene, Takes::Character};
    const std::string keyword = ToUpper(words[0]);
    const ConditionWord* condition = ConditionWord::Find(keyword.c_str());
    if (!condition) return false;
    const bool moves = keyword.starts_with("TELEP_");
    const size_t needed = moves ? 3 : condition->about == ConditionWord::Nothing ? 1 : 2;
    if (words.size() < needed) {
        line.Fail(words[0] + (moves ? " needs two names: what the rule is about, and the node to move to"
                                    : " needs a name after it"));
    } else {
        CheckName(Subjects[condition->about], words, line, scene);
        if (moves) CheckName(Takes::Node, {words[0], words[2]}, line, scene);
        CheckRest(words, needed - 1, known, line);
    }
    return true;
}

void CheckValue(Takes takes, const std::vector<std::string>& words, SourceLine& line, const Scene* scene) {
    const std::string value = words.size() > 1 ? words[1] : "";
    if (takes == Takes::Nothing) return;
    if (takes == Takes::WholeNumber) {
        if (const f32 number = std::strtof(value.c_str(), nullptr); number != std::floor(number))
            line.Fail(words[0] + " needs a whole number, not " + value);
    } else if (takes == Takes::Number) {
        f32 number = 0;
        if (!(std::istringstream(value) >> number)) line.Fail(words[0] + " needs a number after it");
    } else if (value.empty()) {
        const char* what = takes == Takes::Text        ? "the number of a text"
                           : takes == Takes::Condition ? "a condition"
                                                       : "a name";
        line.Fail(words[0] + " needs " + what + " after it");
    } else if (takes == Takes::Condition) {
        CheckWait(words, line, scene);
    } else {
        CheckName(takes, words, line, scene);
    }
}

/// Checks a line that isn't a rule.
void CheckKeyword(const std::string& kind, const std::vector<std::string>& words, const WordList_G& known,
                  SourceLine& line, const Scene* scene) {
    const Word_G* word = Find(known, words[0]);
    if (!word) {
        const std::string keyword = ToUpper(words[0]);
        std::vector<std::string> meant;
        for (const Word_G& each : known) meant.emplace_back(each.text);
        for (const ConditionWord& each : ConditionWord::GetAll()) // perhaps it is a misspelt rule
            meant.push_back(keyword.substr(0, keyword.find('_') + 1) + each.word);
        return line.Fail(words[0] + " means nothing to " + kind + Suggest(keyword, meant));
    }
    CheckValue(word->takes, words, line, scene);
    CheckRest(words, CountNames(word->takes), known, line);
    // The name of the character who goes there may follow.
    if (word->takes == Takes::Destination && words.size() > 2)
        CheckName(Takes::Character, {words[0], words[2]}, line, scene);
}

template <class Shapes>
bool AnyHas(const Shapes& shapes, u32 flag) {
    return std::ranges::any_of(shapes, [&](const auto& shape) { return (shape.flags & flag) != 0; });
}

template <class Things>
bool AnyIsCalled(const Things& things, const char* name) {
    return std::ranges::any_of(things, [&](const auto& thing) { return thing.name == name; });
}

void CheckNeeds(const Needs& needs, const Model& model, SourceLine& line) {
    const LodWriter& object = model.object;
    const auto lacks = [&](const std::string& what) { line.Fail(model.agentClass + " needs " + what); };
    const bool hasSolidBlock = AnyHas(object.boxes, PrimitiveFlag::Solid);
    if (needs.touched == Needs::SolidBlock && !hasSolidBlock) lacks("a solid block to stand on");
    if (needs.touched == Needs::SolidShape && !hasSolidBlock && !AnyHas(object.spheres, PrimitiveFlag::Solid))
        lacks("a solid block or sphere");
    if (needs.touched == Needs::Takeable && !AnyHas(object.spheres, PrimitiveFlag::Carry))
        lacks("a sphere with \"carry\", where it is taken");
    for (const char* sphere : needs.spheres)
        if (!AnyIsCalled(object.spheres, sphere)) lacks(std::string("the sphere ") + sphere);
    if (needs.bone && !AnyIsCalled(model.skeleton.bones, needs.bone)) lacks(std::string("the bone ") + needs.bone);
}

} // namespace

std::string FindValue(const std::string& text, const std::string& keyword, size_t n) {
    std::istringstream lines(text);
    for (std::string each; std::getline(lines, each, ';');)
        if (const std::vector<std::string> words = SplitWords(each); !words.empty() && ToUpper(words[0]) == keyword)
            return n < words.size() ? words[n] : "";
    return "";
}

bool HasKeyword(const std::string& text, const std::string& keyword) { return !FindValue(text, keyword, 0).empty(); }

std::vector<std::string> GetVolumeClasses() {
    std::vector<std::string> names = {"VolumeAgent_Z"};
    for (const TextReader_G& known : ScriptMgr().TextReaders)
        if (KnownWords::IsVolumeClass(known.agentClass)) names.emplace_back(known.agentClass);
    return names;
}

bool StandsStill(const std::string& agentClass) {
    const auto isIt = [&](const Needs& needs) { return needs.standsStill && needs.agentClass == agentClass; };
    return std::ranges::any_of(AllNeeds, isIt);
}

void CheckText(const std::string& kind, const std::string& text, const std::vector<SourceLine*>& lines,
               const Scene* scene) {
    const WordList_G known = GetWords(kind);
    WordList_G conditionWords;
    ConditionObj::TellWords(conditionWords);
    bool hasRule = false, hasCondition = false;
    std::istringstream parts(text);
    size_t number = 0;
    for (std::string each; std::getline(parts, each, ';'); ++number) {
        const std::vector<std::string> words = SplitWords(each);
        if (words.empty()) continue;
        SourceLine& line = *lines[Min(number, lines.size() - 1)];
        const bool isRule = CheckCondition(words, known, line, scene);
        if (!isRule) CheckKeyword(kind, words, known, line, scene);
        hasRule |= isRule || Find(conditionWords, words[0]);
        hasCondition |= ToUpper(words[0]) == "CONDITION_OBJECT";
    }
    if (hasRule && !hasCondition) lines.back()->Fail("its text has a rule, which needs CONDITION_OBJECT beside it");
}

void CheckModel(const Model& model, SourceLine& line) {
    if (const Needs* needs = FindNeeds(model.agentClass)) CheckNeeds(*needs, model, line);
    // Only the text of a model with an agent can be checked here. Any other text is read by something that finds its
    // node by name.
    if (KnownWords::IsA(model.agentClass, "Agent_Z")) CheckText(model.agentClass, model.object.text, {&line});
}
