#include "ThingRules.h"
#include "Model.h"
#include <algorithm>
#include <sstream>

namespace {

/// Keywords with blanks between them. One that needs a number ends in "=#", one that needs a name in "=$"; "*" stands
/// for any ending.
using Vocabulary = const char*;

/// Read by the level, on whichever node they stand.
constexpr Vocabulary LevelWords = "VISION VOLUMELIGHT NOPERSOLIGHT NOSMELLO WASHED=# CONDITION_OBJECT DEFAULTHIDE "
                                  "DONTHIDEUNHIDE HIDEBYRTC HIDE_* UNHIDE_* TELEP_* RESET_* STARTANIM_* STOP_*";
/// What happens when it is taken or broken.
constexpr Vocabulary Actions = "NEEDSAVE DONTNEEDSAVE PLAYFX=$ PLAYSOUND HIDE STARTANIM TT=# PLAYRTC=$";
constexpr Vocabulary Attacks = "STOMP SMASH SPIN BOMB TACLE DASH JUMP STONE TESTCOL BREAK_HITCALLBACK ACTION CHARGE "
                               "PUNCH BATON NEEDACTIVATION HIDDEN COEFRAYON=#";
constexpr Vocabulary Loads = "WALK LIGHT STOLEN SMALL SHIELD FLY FLYCOEFGRAVITY=# ANYDIRECTION CHILI";
constexpr Vocabulary Bodies = "MASSEVOLUMIQUE HRDEPTH HIMMOBILE DISAPPEAREXPLO DELAY EXPLODAMAGE MINPOWER NOMAGNET "
                              "EXPLOFX=$ REPLACE=$ DAMAGE EXPLOTOUCH";
constexpr Vocabulary Dummies =
    "GEN_NMY=$ NB=# FORCED DISTAPPEAR=# DISTANCEALWAYSVISIBLE=# RESPAWNTIME=# DONTSAVE SNDRANGE=#";
constexpr Vocabulary Enemies =
    "DONTMOVE DONOTHING ROUND LINE SQUARE CHASEONSPLINE=$ HIDE WANDERINGSPLINE THROWINGGUARD TAPETTE RESPAWNONSPLINE=$ "
    "SETMOVEREF=$ CHASE THIEF STAY_ATTACK SEE_DIST SEE_VOL SEE_VOL_OBJECT SEE_FRONT SEE_GUARD ALARM NEAR_ATTACK "
    "BOUNCE_ATTACK THIEF_ATTACK CHARGE_ATTACK THROW ATTACK_DIST=# SLIDE_DIST=# WRATH NO_WRATH STICK_IMPACT=# "
    "PUNCH_IMPACT=# BOMB_IMPACT=# NO_STICK_IMPACT NO_PUNCH_IMPACT NO_TAPETTE_IMPACT BALL_IMPACT STICK_EJECT "
    "PUNCH_EJECT EJECT_FX=$ IMPACT_FX=$ DEATH_FX=$ DAZED DAZED_IMPACT SPEED=# HEIGHT=# RUN_ANIM_SPEED=# "
    "WALK_ANIM_SPEED=# NO_DECOR OPEN_SAS GUARDDISTMIN=# GUARDDISTMAX=# GUARDVALUEMIN=# GUARDVALUEMAX=#";

struct Rules {
    const char* agentClass;
    std::vector<Vocabulary> words;
    enum : u8 { Nothing, SolidBlock, SolidShape, Takeable } touched = Nothing;
    const char *sphere = nullptr, *bone = nullptr;
};

const Rules AllRules[] = {
    {"IT_COLLECT_G", {Actions, "NOANIM FARCOLLECT=#"}, Rules::Takeable},
    {"IT_Break", {Actions, Attacks}},
    {"IT_BREAKBASE_G", {"REPLACE=$ HIDESONS EXPLOFX=$ STARTANIM=$ DAMAGE OBJECT NUMBER=# DELAY=#"}},
    {"IT_Carrying", {Actions, Attacks, Loads}, Rules::Nothing, "DURL"},
    {"Enemies_G", {Dummies, Enemies}, Rules::Nothing, "DURL"},
    {"IT_TIMED_PLATFORM_G", {}, Rules::SolidBlock},
    {"IT_Switch", {"SETMAXPOS=# SETACTPOS=#"}},
    {"IT_Bumper",
     {"BUMPER_IMMEDIAT BUMPER_IMMEDIAT_NOLINK BUMPER_COMPRESSION BUMPER_CATAPULTE COEF_SPEED_EJECTION=# "
      "COEF_SPEED_CANCEL=# HEIGHT_EJECTION=# HEIGHT_CANCEL=#"},
     Rules::SolidBlock,
     nullptr,
     "LINK"},
    {"IT_DYNOBJ_G", {Bodies}, Rules::SolidShape},
    {"IT_BALL", {Bodies}, Rules::SolidShape},
    {"GangAgent_G", {}, Rules::Nothing, nullptr, "SPINE1"},
    {"RepulseAnimatedAgent_G", {}, Rules::Nothing, nullptr, "SPINE"},
    {"CheckpointVolAgent_G", {"INACTIVEWHILEJUMPING"}},
    {"SaveVolumeAgent_G", {"INACTIVEWHILEJUMPING"}},
    {"EvenementVolAgent_G",
     {"INACTIVEWHILEJUMPING ACTIVE_IF_PREVIOUS_DONE ACTION_DANS_VOLUME ALWAYS_ACTIVE SWITCH_MODE "
      "INGAME_TEXT_NO_MAVIRON ONLYWHENMISSION=$ PLAYMPEG=$ PLAYRTC=$"}},
    {"ChangeLevelVolumeAgent_G", {"WITHMENU CHARACTER=$ START_BASE=$"}},
    {"FallVolumeAgent_G", {"RTC=$ PIPE"}},
    {"ImpactVolumeAgent_G", {"FIRE NRJLOST=#"}},
    {"FXVolumeAgent_G", {"FX=$ MINSPEED=#"}},
    {"ConditionVolumeAgent_G", {"OK=$ NOTOK=$"}},
    {"ACTIONHELPER", {"WITHACTION"}},
    {"LIQUID_FLOW",
     {"NBPARTICULES=# NBFXCOLLIDE=# COLLIDABLE=# SPEED=# GRAVITY=# TIMEBETWEENSUB=# FROTTEMENT=# SIZESTART=# SIZEEND=# "
      "RAYONDISPERSION=# ANGLEDISPERSION=# LIFETIME=# RANDOMSPEED=# RANDOMSIZE=# TEXTURE=$"}},
    {"V_RAFT", {Bodies}, Rules::SolidShape, "COLLECT"},
    {"V_RAFTM", {Bodies}, Rules::SolidShape, "COLLECT"},
    {"V_Book", {Bodies}, Rules::SolidShape, "COLLECT"},
    {"IT_Stone_G", {Bodies}, Rules::SolidShape},
    {"IT_LinkObj", {Bodies}, Rules::SolidShape},
    {"IT_LinkHamecon", {Bodies}, Rules::SolidShape},
    {"IT_BallWalk_G", {}, Rules::Nothing, "DURL", "TREE"},
    {"GuardAgent_G",
     {"SEE_DIST=# DONT_CATCH KILLS ISDOG GUARDDISTMIN=# GUARDDISTMAX=# GUARDVALUEMIN=# GUARDVALUEMAX=#"},
     Rules::Nothing,
     nullptr,
     "LINK"},
    {"rope",
     {"EQUILIBRE CLIMB POLE CANFALL=$ NOCOLLIDE TESTCOLLISIONS BLOCKATSTART BLOCKATEND DONTUSEMARGIN ADDHELPER=# "
      "RIGIDITE=# ALLONGEMENT=# ACCELERATION=# FROTTEMENTS=# TEXTURE=$ GOURAUD=# RADIUS=# FADEALPHA SOUND_METAL "
      "SOUND_TERRE SOUND_BOIS SOUND_WATER"}},
};

const Rules* FindRules(const std::string& agentClass) {
    const auto isOf = [&](const Rules& rules) { return ToUpper(rules.agentClass) == ToUpper(agentClass); };
    const auto found = std::ranges::find_if(AllRules, isOf);
    return found == std::end(AllRules) ? nullptr : found;
}

/// Its entry, or nothing.
std::string LookUp(const Rules& rules, const std::string& keyword) {
    std::string all = LevelWords;
    for (Vocabulary words : rules.words) (all += ' ') += words;
    std::istringstream entries(all);
    for (std::string entry; entries >> entry;) {
        const std::string stem = entry.substr(0, entry.find_first_of("=*"));
        if (entry.ends_with('*') ? keyword.starts_with(stem) : keyword == stem) return entry;
    }
    return "";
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

void CheckText(const std::string& agentClass, const std::string& text, SourceLine& line) {
    const Rules* rules = FindRules(agentClass);
    if (!rules) return;
    std::istringstream lines(text);
    for (std::string each; std::getline(lines, each, ';');) {
        std::string keyword, value;
        if (!(std::istringstream(each) >> keyword >> value) && keyword.empty()) continue;
        const std::string entry = LookUp(*rules, ToUpper(keyword));
        f32 number = 0;
        if (entry.empty()) line.Fail(keyword + " means nothing to " + agentClass);
        if (entry.ends_with('$') && value.empty()) line.Fail(keyword + " lacks its name");
        if (entry.ends_with('#') && !(std::istringstream(value) >> number)) line.Fail(keyword + " lacks its number");
    }
}

void CheckModel(const Model& model, SourceLine& line) {
    const Rules* rules = FindRules(model.agentClass);
    if (!rules) return;
    const LodWriter& object = model.object;
    const auto needs = [&](const std::string& what) { line.Fail(model.agentClass + " needs " + what); };
    const bool hasSolidBlock = AnyHas(object.boxes, PrimitiveFlag::Solid);
    if (rules->touched == Rules::SolidBlock && !hasSolidBlock) needs("a solid block to stand on");
    if (rules->touched == Rules::SolidShape && !hasSolidBlock && !AnyHas(object.spheres, PrimitiveFlag::Solid))
        needs("a solid block or sphere");
    if (rules->touched == Rules::Takeable && !AnyHas(object.spheres, PrimitiveFlag::Carry))
        needs("a sphere with \"carry\", where it is taken");
    if (rules->sphere && !AnyIsCalled(object.spheres, rules->sphere)) needs(std::string("the sphere ") + rules->sphere);
    if (rules->bone && !AnyIsCalled(model.skeleton.bones, rules->bone)) needs(std::string("the bone ") + rules->bone);
    CheckText(model.agentClass, object.text, line);
}
