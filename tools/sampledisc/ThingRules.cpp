#include "ThingRules.h"
#include "ClassManager_Z.h"
#include "ConditionObj.h"
#include "Globals_Z.h"
#include "KnownWords.h"
#include "Model.h"
#include "Scene.h"
#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>

namespace {

/// Keywords with blanks between them. One that needs a value ends in "=" and the sign of its kind (see `Kinds`).
using Vocabulary = const char*;

/// Read by the level, on whichever node they stand.
constexpr Vocabulary LevelWords = "VISION VOLUMELIGHT NOPERSOLIGHT NOSMELLO WASHED=#";
/// The same once CONDITION_OBJECT is beside them.
constexpr Vocabulary ConditionWords = "CONDITION_OBJECT DEFAULTHIDE DONTHIDEUNHIDE HIDEBYRTC";
/// What happens when it is taken or broken.
constexpr Vocabulary Actions = "NEEDSAVE DONTNEEDSAVE PLAYFX=$ PLAYSOUND HIDE STARTANIM TT=T PLAYRTC=C";
constexpr Vocabulary Attacks = "STOMP SMASH SPIN BOMB TACLE DASH JUMP STONE TESTCOL BREAK_HITCALLBACK ACTION CHARGE "
                               "PUNCH BATON NEEDACTIVATION HIDDEN COEFRAYON=#";
constexpr Vocabulary Loads = "WALK LIGHT STOLEN SMALL SHIELD FLY FLYCOEFGRAVITY=# ANYDIRECTION CHILI";
constexpr Vocabulary Bodies = "MASSEVOLUMIQUE HRDEPTH HIMMOBILE DISAPPEAREXPLO DELAY EXPLODAMAGE MINPOWER NOMAGNET "
                              "EXPLOFX=$ REPLACE=$ DAMAGE EXPLOTOUCH HIDESONS";
constexpr Vocabulary Dummies =
    "GEN_NMY=$ NB=# FORCED DISTAPPEAR=# DISTANCEALWAYSVISIBLE=# RESPAWNTIME=# DONTSAVE SNDRANGE=#";
constexpr Vocabulary Enemies =
    "DONTMOVE DONOTHING ROUND LINE SQUARE CHASEONSPLINE=S HIDE WANDERINGSPLINE THROWINGGUARD TAPETTE RESPAWNONSPLINE=S "
    "SETMOVEREF=N CHASE THIEF STAY_ATTACK SEE_DIST=% SEE_VOL SEE_VOL_OBJECT SEE_FRONT SEE_GUARD ALARM NEAR_ATTACK "
    "BOUNCE_ATTACK THIEF_ATTACK CHARGE_ATTACK THROW ATTACK_DIST=# SLIDE_DIST=# WRATH NO_WRATH DANGER_SIDE "
    "STICK_IMPACT=# PUNCH_IMPACT=# BOMB_IMPACT=# NO_STICK_IMPACT NO_PUNCH_IMPACT NO_TAPETTE_IMPACT BALL_IMPACT "
    "STICK_EJECT PUNCH_EJECT EJECT_FX=$ IMPACT_FX=$ DEATH_FX=$ DAZED DAZED_IMPACT SPEED=# HEIGHT=# RUN_ANIM_SPEED=# "
    "WALK_ANIM_SPEED=# NO_DECOR OPEN_SAS GUARDDISTMIN=# GUARDDISTMAX=# GUARDVALUEMIN=# GUARDVALUEMAX=#";
constexpr Vocabulary Orders = "GOTONODERAND=N GOTONODE=N FOLLOWSPLINE=S AVOIDNODE=$ WAITFOR=# RESTART FS_CONST=S";
/// How a mission begins and ends, and what its type adds.
constexpr Vocabulary Missions =
    "ORIGINMISSION=O PREVENTSTART=M TTPREVENTED=T ONLYSTART=M CANSTARTIFWON=O RESETMISSIONNOTWON=M STARTWHENNBTIME=# "
    "ASKBEFORELAUNCH=T AUTOSTART AUTOSTARTAUTOCOMPLETION AUTOSTARTIFNOTWON AUTOSTARTFORREPLAY STARTEVENIFWON "
    "EVENIFPERSOFROZEN POINTJUMP ONLYGAMENOTFINISHED ONLYINSTORYMODE NOTINREPLAYMODE FADEGAMEACTIVATED "
    "FREEZEPLAYERWHENSTART DONTINCREASENBTIMEPLAYED CANTALK MPEGSTART=$ PRERTCSTART=C RTCSTART=C CHANGELEVEL=L "
    "CHANGEPERSO=P TTAFTERSTART=T CAM_FOCAL=# MISSIONINSMELLO OBJTT=T OBJTEXTURE=$ MPEGBEFORECLOSE=$ RTCBEFORECLOSE=C "
    "ASKFORSAVE DONTASKFORSAVE ASKFORSAVEAFTER FAILUREAFTERCONTINUE LEVELSUCCESS GAMEWON BACKTOMENUREPLAY "
    "MPEGAFTERCLOSE=$ RTCAFTERCLOSE=C MPEGAFTERRTCAFTERCLOSE=$ MPEGBETWEENLEVELS=$ MPEGNEXTLEVEL=$ ORIGINLEVEL=D "
    "DESTINATIONLEVEL=D ORIGINSUCCESSLEVEL=D DUMMYEND=N IFWONSTARTMISSION=O IFWONINCREASEMISSIONNBTIME=$ "
    "KILLENEMYIFWON";
constexpr Vocabulary MissionTypes =
    "ADDTUTORIAL=T STARTMISSION=M RTCFAIL=C START_AT_DUMMY=N DEF_ROPE=N POS_RTC=N RTC=C LASTRTC=C RTC_PERSO=$ ENEMY=$ "
    "NB_RATS=# SEMA_DOG DISTANCEKILLEDFROMRAFT=# FORCEONNEARESTRAFT RTCDREAMWIN=$ RTCDREAMLOSE=$ "
    "DONTSTOPCARRYINGWHENSUCCESS HIDECARRYINGWHENSUCCESS MISSIONRAFT NEEDALLCOLLECT VISIBLECOLLECT SUCCESSIVEOPEN "
    "DONTOPENSUB AUTOSTARTSUBMISSIONS SWITCH_NOW SWITCH_ENTER SWITCH_POINTJUMP SWITCH_LANDPOINTJUMP SWITCH_ACTION "
    "SWITCH_CARRYOBJECT SWITCH_CARRYOBJECTNAME=$ SWITCH_CARRYOBJECTNAMEACTION=$ SWITCH_DROPOBJECTS SWITCH_KILLENEMIES "
    "SWITCH_ENEMYENTER SWITCH_ENEMYNAMEENTER=$ ENDSOUTSIDE=N";

struct Rules {
    const char* agentClass;
    std::vector<Vocabulary> words{};
    enum : u8 { Nothing, SolidBlock, SolidShape, Takeable } touched = Nothing;
    std::vector<const char*> spheres{};
    const char* bone = nullptr;
    bool standsStill = false; ///< so that soft shades lie around it
};

const Rules AllRules[] = {
    {"IT_COLLECT_G", {Actions, "NOANIM FARCOLLECT=#"}, Rules::Takeable},
    {"IT_Break", {Actions, Attacks}},
    {"IT_BREAKBASE_G", {"REPLACE=$ HIDESONS EXPLOFX=$ STARTANIM=$ DAMAGE OBJECT NUMBER=# DELAY=#"}},
    {"IT_Carrying", {Actions, Attacks, Loads}, Rules::Nothing, {"DURL", "ACTION"}},
    {"Enemies_G", {Dummies, Enemies}, Rules::Nothing, {"DURL"}},
    {"Friends_G", {Dummies, Orders}, Rules::Nothing, {"DURL"}},
    {"IT_TIMED_PLATFORM_G", {}, Rules::SolidBlock},
    {.agentClass = "IT_Switch", .words = {"SETMAXPOS=# SETACTPOS=#"}, .standsStill = true},
    {.agentClass = "IT_Bumper",
     .words = {"BUMPER_IMMEDIAT BUMPER_IMMEDIAT_NOLINK BUMPER_COMPRESSION BUMPER_CATAPULTE COEF_SPEED_EJECTION=# "
               "COEF_SPEED_CANCEL=# HEIGHT_EJECTION=# HEIGHT_CANCEL=#"},
     .touched = Rules::SolidBlock,
     .bone = "LINK",
     .standsStill = true},
    {"IT_DYNOBJ_G", {Bodies}, Rules::SolidShape},
    {"IT_BALL", {Bodies}, Rules::SolidShape},
    {.agentClass = "GangAgent_G", .bone = "SPINE1", .standsStill = true},
    {.agentClass = "RepulseAnimatedAgent_G", .bone = "SPINE", .standsStill = true},
    {"CheckpointVolAgent_G", {"INACTIVEWHILEJUMPING"}},
    {"SaveVolumeAgent_G", {"INACTIVEWHILEJUMPING"}},
    {"EvenementVolAgent_G",
     {"INACTIVEWHILEJUMPING ACTIVE_IF_PREVIOUS_DONE ACTION_DANS_VOLUME ALWAYS_ACTIVE SWITCH_MODE "
      "INGAME_TEXT_NO_MAVIRON INGAME_TEXT_ASIDE ONLYWHENMISSION=O PLAYMPEG=V PLAYRTC=C"}},
    {"ChangeLevelVolumeAgent_G", {"WITHMENU NOSMELLO LOCKED CHARACTER=P START_BASE=$"}},
    {"FallVolumeAgent_G", {"RTC=$ PIPE"}},
    {"ImpactVolumeAgent_G", {"FIRE NRJLOST=#"}},
    {"FXVolumeAgent_G", {"FX=$ MINSPEED=#"}},
    {"ConditionVolumeAgent_G", {"OK=U NOTOK=U"}},
    {"ACTIONHELPER", {"WITHACTION"}},
    {"LIQUID_FLOW",
     {"NBPARTICULES=# NBFXCOLLIDE=# COLLIDABLE=# SPEED=# GRAVITY=# TIMEBETWEENSUB=# FROTTEMENT=# SIZESTART=# SIZEEND=# "
      "RAYONDISPERSION=# ANGLEDISPERSION=# LIFETIME=# RANDOMSPEED=# RANDOMSIZE=# TEXTURE=H"}},
    {"V_RAFT", {Bodies}, Rules::SolidShape, {"COLLECT"}},
    {"V_RAFTM", {Bodies}, Rules::SolidShape, {"COLLECT"}},
    {"V_Book", {Bodies}, Rules::SolidShape, {"COLLECT"}},
    {"IT_Stone_G", {Bodies}, Rules::SolidShape},
    {"IT_LinkObj", {Bodies}, Rules::SolidShape},
    {"IT_LinkHamecon", {Bodies}, Rules::SolidShape},
    {"IT_BallWalk_G", {}, Rules::Nothing, {"DURL"}, "TREE"},
    {"GuardAgent_G",
     {"SEE_DIST=# DONT_CATCH KILLS ISDOG GUARDDISTMIN=# GUARDDISTMAX=# GUARDVALUEMIN=# GUARDVALUEMAX=#"},
     Rules::Nothing,
     {},
     "LINK"},
    {"MissionVolumeAgent_G", {Missions, MissionTypes}},
    {"GroupTriggerZone_G", {"HIDE_DIST=# DEACTIVATE_DIST=#"}},
    {"AntSwarmGroupTriggerZone_G", {"HIDE_DIST=# DEACTIVATE_DIST=#"}},
    {"HoveringGroupTriggerZone_G", {"HIDE_DIST=# DEACTIVATE_DIST=#"}},
    {"PigeonGroupTriggerZone_G", {"HIDE_DIST=# DEACTIVATE_DIST=#"}},
    {"SwarmClamsGroupTriggerZone_G", {"HIDE_DIST=# DEACTIVATE_DIST=#"}},
    {"SwarmMeanGroupTriggerZone_G", {"HIDE_DIST=# DEACTIVATE_DIST=#"}},
    {"BehindCameraAgent_G", {}},
    {"CameraFxVolumeAgent_G", {}},
    {"DetectVolumeAgent_G", {}},
    {"EndMissionVolumeAgent_G", {"RTC=C"}},
    {"FleeCollisionVolumeAgent_G", {}},
    {"FlyUpVolumeAgent_G", {}},
    {"HumanSeenVolumeAgent_G", {}},
    {"LightVolumeAgent_G", {}},
    {"NodeVolumeAgent_G", {}},
    {"PlatformCameraAgent_G", {}},
    {"RaftHideAgent_G", {}},
    {"RaftImmobileAgent_G", {}},
    {"RaftMoveJumpAgent_G", {}},
    {"RaftTourbillonAgent_G", {}},
    {"SASVolumeAgent_G", {}},
    {"VolumeAgent_Z", {}},
    {"WakeUpDynVolAgent_G", {}},
    {"fog", {"DELTAFOG=# LINKTOCAMERA"}},
    {"spline", {"WANDERING START END ANIM=# WAIT=# WAIT_M_OPEN=M WAIT_M_WON=M SPLINE=W"}},
    {"box", {"ONLYWITHPELO ONLYWITHFENNIMAR"}}, // a mission's marker
    {"star", {"ONLYWITHPELO ONLYWITHFENNIMAR"}},
    {"POINT_JUMP", {"TESTCOLLISIONS"}},
    {"DEF_CHEMIN", {"0 1 2 3 4 5 6 7 8 9"}},
    {"sign", {"TEXT_DRAW COLOR=# TT=T SCROLL"}},
    {"rope",
     {"EQUILIBRE CLIMB POLE CANFALL=$ NOCOLLIDE TESTCOLLISIONS BLOCKATSTART BLOCKATEND DONTUSEMARGIN ADDHELPER=# "
      "RIGIDITE=# ALLONGEMENT=# ACCELERATION=# FROTTEMENTS=# TEXTURE=$ GOURAUD=# RADIUS=# FADEALPHA SOUND_METAL "
      "SOUND_TERRE SOUND_BOIS SOUND_WATER"}},
    // Last, since others come from them
    {.agentClass = "AnimatedAgent_Z", .standsStill = true},
    {.agentClass = "SkinAgent_Z", .standsStill = true},
};

/// Those of its class, or of the class that it comes from.
const Rules* FindRules(const std::string& reader) {
    const auto isOf = [&](const Rules& rules) { return ToUpper(rules.agentClass) == ToUpper(reader); };
    const auto isAbove = [&](const Rules& rules) {
        return gData.ClassMgr->IsObjectInherit(Name_Z(reader.c_str()), Name_Z(rules.agentClass));
    };
    auto found = std::ranges::find_if(AllRules, isOf);
    if (found == std::end(AllRules)) found = std::ranges::find_if(AllRules, isAbove);
    return found == std::end(AllRules) ? nullptr : found;
}

std::vector<std::string> SplitWords(const std::string& text) {
    std::istringstream in(text);
    return {std::istream_iterator<std::string>(in), {}};
}

/// The entries that a text may have: those of every thing, and its reader's own.
std::vector<std::string> GetVocabulary(const Rules* rules) {
    std::vector<std::string> entries = SplitWords(LevelWords);
    const auto add = [&](Vocabulary words) {
        for (const std::string& entry : SplitWords(words)) entries.push_back(entry);
    };
    add(ConditionWords);
    if (rules) std::ranges::for_each(rules->words, add);
    return entries;
}

/// What a keyword's value names, by the sign in its entry. '#' is a number, '%' a whole one or nothing, '$' any name.
struct Kind {
    char sign;
    const char* isMissing;
    std::vector<std::string> (*getAll)(const Scene& scene); ///< in upper case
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

/// Those of the level, and "#SHED#MISSION_SWITCH1".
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

constexpr char Number = '#', WholeNumber = '%', TextNumber = 'T', MissionOfAll = 'O', Condition = 'U',
               Destination = 'D';
constexpr Kind Kinds[] = {{TextNumber, "no text has this number", GetTexts},
                          {'C', "no AddRTC gives the level this cutscene", GetCutscenes},
                          {'M', "there is no such mission", GetMissions},
                          {MissionOfAll, "there is no such mission", GetMissionsOfAll},
                          {'L', "there is no such level", GetDeclared<&Declarations::levels>},
                          {Destination, "there is no such level", GetDeclared<&Declarations::levels>},
                          {'N', "the level has no such thing", [](const Scene& scene) { return scene.GetNames(); }},
                          {'S', "the level has no such spline", [](const Scene& scene) { return scene.GetSplines(); }},
                          {'W', "the level has no other spline of that name that says WANDERING",
                           [](const Scene& scene) { return scene.GetSplines("WANDERING"); }},
                          {'H', "no picture of that name is for HUD", GetScreenPictures},
                          {'V', "no movie of that name lies in VIDEOS/PAL", GetMovies},
                          {'P', "there is no such character", GetDeclared<&Declarations::characters>}};

void CheckName(char sign, const std::vector<std::string>& words, SourceLine& line, const Scene* scene) {
    const auto kind = std::ranges::find(Kinds, sign, &Kind::sign);
    // A level that no script declares has nothing of its own yet, and a part of one doesn't know the rest.
    if (kind == std::end(Kinds) || !scene || !scene->disc.declared.levels.contains(scene->level)) return;
    const std::string name = ToUpper(words[1]) + (sign == MissionOfAll && words.size() > 2 ? " " + words[2] : "");
    if (name.find("MISSION_CHECK") != name.npos) return; // every level has those
    const std::vector<std::string> all = kind->getAll(*scene);
    if (std::ranges::count(all, ToUpper(name))) return;
    line.Fail(words[0] + " " + name + ": " + kind->isMissing + (sign == TextNumber ? "" : Suggest(name, all)));
}

/// What volumes wait for: "OK MISSION SHED MISSION_SWITCH1".
void CheckWait(const std::vector<std::string>& words, SourceLine& line, const Scene* scene) {
    const std::string kind = ToUpper(words[1]);
    const bool isMission = kind == "MISSION", isAlone = kind == "ALWAYS" || kind == "ALLMISSIONS";
    if (!isMission && !isAlone && kind != "LEVEL" && kind != "ABILITY" && kind != "DIFFICULTY")
        return line.Fail(words[0] + " is followed by MISSION LEVEL NAME, LEVEL NAME or ALLMISSIONS");
    if (words.size() < (isMission ? 4u : isAlone ? 2u : 3u)) return line.Fail(words[0] + " lacks its name");
    if (isMission) CheckName(MissionOfAll, {words[0], words[2], words[3]}, line, scene);
    if (kind == "LEVEL") CheckName('L', {words[0], words[2]}, line, scene);
}

/// How many names stand behind the keyword at least; without any there are only numbers.
size_t CountNames(const std::string& entry) {
    const size_t equals = entry.find('=');
    if (equals == entry.npos) return 0;
    switch (entry[equals + 1]) {
    case Number:
    case WholeNumber: return 0;
    case MissionOfAll: return 2;
    case Condition: return 4;
    default: return 1;
    }
}

/// A line that goes on behind its last name or number has lost its end.
void CheckRest(const std::vector<std::string>& words, size_t nbNames, const std::vector<std::string>& known,
               SourceLine& line) {
    for (size_t i = nbNames + 1; i < words.size(); ++i) {
        const std::string word = ToUpper(words[i]);
        if (!std::isalpha(u8(word[0]))) continue;
        const auto isIt = [&](const std::string& entry) { return entry.substr(0, entry.find('=')) == word; };
        if (ConditionWord::Find(word.c_str()) || std::ranges::any_of(known, isIt))
            return line.Fail("a ; is missing before " + words[i]);
        const bool takesNumbers = nbNames == 0 && std::isalpha(u8(words[0][0]));
        if (takesNumbers) return line.Fail("what is \"" + words[i] + "\" behind " + words[0] + "?");
    }
}

/// "UNHIDE_M_WON MISSION_CHECK1"; false for another line.
bool CheckCondition(const std::string& reader, const std::vector<std::string>& words, SourceLine& line,
                    const Scene* scene) {
    constexpr char Signs[] = {0, 'M', 'L', 'N', 'C', 'P'}; // in the order of ConditionWord::About
    const std::string keyword = ToUpper(words[0]);
    const ConditionWord* condition = ConditionWord::Find(keyword.c_str());
    if (!condition) return false;
    const bool moves = keyword.starts_with("TELEP_");
    const size_t needed = moves ? 3 : condition->about == ConditionWord::Nothing ? 1 : 2;
    if (words.size() < needed) {
        line.Fail(words[0] + (moves ? " says what it is about, then where to" : " lacks its name"));
    } else {
        CheckName(Signs[condition->about], words, line, scene);
        if (moves) CheckName('N', {words[0], words[2]}, line, scene);
        CheckRest(words, needed - 1, GetVocabulary(FindRules(reader)), line);
    }
    return true;
}

/// `sign`: of the keyword's entry.
void CheckValue(char sign, const std::vector<std::string>& words, SourceLine& line, const Scene* scene) {
    const std::string value = words.size() > 1 ? words[1] : "";
    if (sign == WholeNumber) {
        if (const f32 number = std::strtof(value.c_str(), nullptr); number != std::floor(number))
            line.Fail(words[0] + " counts whole units, not " + value);
    } else if (sign == Number) {
        f32 number = 0;
        if (!(std::istringstream(value) >> number)) line.Fail(words[0] + " lacks its number");
    } else if (value.empty()) {
        line.Fail(words[0] + " lacks its name");
    } else if (sign == Condition) {
        CheckWait(words, line, scene);
    } else {
        CheckName(sign, words, line, scene);
    }
}

/// Any other line.
void CheckKeyword(const std::string& reader, const std::vector<std::string>& words, SourceLine& line,
                  const Scene* scene) {
    const std::string keyword = ToUpper(words[0]);
    std::vector<std::string> known = GetVocabulary(FindRules(reader));
    const auto isIt = [&](const std::string& entry) { return entry.substr(0, entry.find('=')) == keyword; };
    const auto entry = std::ranges::find_if(known, isIt);
    if (entry == known.end()) {
        for (std::string& word : known) word = word.substr(0, word.find('='));
        for (const ConditionWord& each : ConditionWord::GetAll()) // perhaps it is a misspelt rule
            known.push_back(keyword.substr(0, keyword.find('_') + 1) + each.word);
        return line.Fail(words[0] + " means nothing to " + reader + Suggest(keyword, known));
    }
    const char sign = entry->find('=') != entry->npos ? entry->back() : 0;
    if (sign) CheckValue(sign, words, line, scene);
    CheckRest(words, CountNames(*entry), known, line);
    // Who goes there may stand behind it.
    if (sign == Destination && words.size() > 2) CheckName('P', {words[0], words[2]}, line, scene);
}

template <class Shapes>
bool AnyHas(const Shapes& shapes, u32 flag) {
    return std::ranges::any_of(shapes, [&](const auto& shape) { return (shape.flags & flag) != 0; });
}

template <class Things>
bool AnyIsCalled(const Things& things, const char* name) {
    return std::ranges::any_of(things, [&](const auto& thing) { return thing.name == name; });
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
    std::vector<std::string> names;
    for (const Rules& rules : AllRules)
        if (KnownWords::IsVolumeClass(rules.agentClass)) names.emplace_back(rules.agentClass);
    return names;
}

bool StandsStill(const std::string& agentClass) {
    const auto isIt = [&](const Rules& rules) { return rules.standsStill && rules.agentClass == agentClass; };
    return std::ranges::any_of(AllRules, isIt);
}

std::set<std::string> GetKeywords() {
    std::set<std::string> keywords;
    for (const Rules& rules : AllRules)
        for (const std::string& entry : GetVocabulary(&rules)) keywords.insert(entry.substr(0, entry.find('=')));
    return keywords;
}

void CheckText(const std::string& reader, const std::string& text, const std::vector<SourceLine*>& lines,
               const Scene* scene) {
    const std::vector<std::string> conditionWords = SplitWords(ConditionWords);
    bool hasRule = false, hasCondition = false;
    std::istringstream parts(text);
    size_t number = 0;
    for (std::string each; std::getline(parts, each, ';'); ++number) {
        const std::vector<std::string> words = SplitWords(each);
        if (words.empty()) continue;
        SourceLine& line = *lines[Min(number, lines.size() - 1)];
        const std::string keyword = ToUpper(words[0]);
        const bool isRule = CheckCondition(reader, words, line, scene);
        if (!isRule) CheckKeyword(reader, words, line, scene);
        hasRule |= isRule || std::ranges::count(conditionWords, keyword) > 0;
        hasCondition |= keyword == "CONDITION_OBJECT";
    }
    if (hasRule && !hasCondition) lines.back()->Fail("its text has a rule, which needs CONDITION_OBJECT beside it");
}

void CheckModel(const Model& model, SourceLine& line) {
    const LodWriter& object = model.object;
    const auto needs = [&](const std::string& what) { line.Fail(model.agentClass + " needs " + what); };
    if (KnownWords::IsA(model.agentClass, "Player_G") && !AnyIsCalled(object.spheres, "DURL")) needs("the sphere DURL");
    const Rules* rules = FindRules(model.agentClass);
    if (!rules) return;
    const bool hasSolidBlock = AnyHas(object.boxes, PrimitiveFlag::Solid);
    if (rules->touched == Rules::SolidBlock && !hasSolidBlock) needs("a solid block to stand on");
    if (rules->touched == Rules::SolidShape && !hasSolidBlock && !AnyHas(object.spheres, PrimitiveFlag::Solid))
        needs("a solid block or sphere");
    if (rules->touched == Rules::Takeable && !AnyHas(object.spheres, PrimitiveFlag::Carry))
        needs("a sphere with \"carry\", where it is taken");
    for (const char* sphere : rules->spheres)
        if (!AnyIsCalled(object.spheres, sphere)) needs(std::string("the sphere ") + sphere);
    if (rules->bone && !AnyIsCalled(model.skeleton.bones, rules->bone)) needs(std::string("the bone ") + rules->bone);
    CheckText(model.agentClass, object.text, {&line});
}
