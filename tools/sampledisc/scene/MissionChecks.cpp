// What a mission's volume must have, or the mission never starts.
#include "KnownWords.h"
#include "MissionDef_G.h"
#include "Scene.h"
#include "ThingRules.h"
#include <algorithm>

namespace {

using enum MISSION_TYPE;

struct Need {
    MISSION_TYPE type;
    enum : u8 {
        Son,
        SonsOf,  ///< so many things below a node that is below the volume
        LinksOf, ///< the same for the links of a volume
        Pictures,
        End,
        Spline,
        Raft,
        Hero
    } what;
    const char* name = "";
    size_t count = 1;
};
constexpr Need Needs[] = {
    {TUTORIAL, Need::End},
    {TIMECOUNT, Need::End},
    {DREAM, Need::End},
    {RAFT, Need::End},
    {RAFT, Need::Raft},
    {MULTI_RACE, Need::End},
    {MULTI_RACE, Need::Spline},
    {MULTI_RACE, Need::Raft},
    {PUSHLIFT, Need::Hero, "P_P_BUT"},
    {PUSHLIFT, Need::Hero, "P_PELO"},
    {PUSHBUTTON, Need::Son, "CAMERA_POS"},
    {PUSHBUTTON, Need::Son, "CAMERA_TARGET"},
    {PUSHBUTTON, Need::Pictures, "", 8},
    {SEMAPHORE, Need::Son, "CAMERA_POS"},
    {SEMAPHORE, Need::Son, "CAMERA_TARGET"},
    {SEMAPHORE, Need::SonsOf, "DEF_SEMOBJ"},
    {SEMAPHORE, Need::Pictures, "", 10},
    {CONTROLPANEL, Need::Son, "CAMERA_POS"},
    {CONTROLPANEL, Need::Son, "CAMERA_TARGET"},
    {CONTROLPANEL, Need::LinksOf, "DEFINITION_SWITCH", 2},
    {CONTROLPANEL, Need::LinksOf, "DEFINITION_DUMMYPOS"},
    {CONTROLPANEL, Need::Pictures, "", 4},
    {WIRECONNECT, Need::Son, "CAMERA_POS"},
    {WIRECONNECT, Need::Son, "CAMERA_TARGET"},
    {WIRECONNECT, Need::SonsOf, "DEF_FIL_PATH"},
    {WIRECONNECT, Need::SonsOf, "DEF_FIL_VALIDATE"},
    {WIRECONNECT, Need::SonsOf, "DEF_BOUTON_PATH"},
    {WIRECONNECT, Need::SonsOf, "DEF_BOUTON_VALIDATE"},
    {WIRECONNECT, Need::SonsOf, "DEF_CHEMIN", 0},
    {SHOOTTARGET, Need::Son, "CAMERA_POS"},
    {SHOOTTARGET, Need::Son, "CAMERA_POS1"},
    {SHOOTTARGET, Need::Son, "CAMERA_POS2"},
    {SHOOTTARGET, Need::Son, "CAMERA_TARGET"},
    {SHOOTTARGET, Need::Son, "CAMERA_TARGET1"},
    {SHOOTTARGET, Need::Son, "CAMERA_TARGET2"},
    {SHOOTTARGET, Need::SonsOf, "DEF_OBJ_TARGET", 27},
    {SHOOTTARGET, Need::SonsOf, "DEF_OBJ_BACK", 27},
    {SHOOTTARGET, Need::SonsOf, "DEF_PERSO_POS", 3},
    {SHOOTTARGET, Need::Pictures, "", 11},
};

/// For these the program has no rules.
constexpr MISSION_TYPE Unplayable[] = {GLISSADE,       MULTI_COLLECT,     MULTI_BALL,      MULTI_ROPE,
                                       WII_FISH,       WII_WASH,          WII_CREPE,       COOKINGCAKE,
                                       COOKINGSOUP,    COOKINGSOUPYESNO,  CUTTINGPOTATOES, COOKINGFENNIMAR,
                                       FENNIMARMAKING, PREFENNIMARMAKING, COOKINGPLATE};

constexpr char EndClass[] = "EndMissionVolumeAgent_G", MissionClass[] = "MissionVolumeAgent_G";

/// What makes a SWITCH mission's switch, and what it takes.
struct SwitchWord {
    const char* word;
    bool end, load, enemy;
};
constexpr SwitchWord SwitchWords[] = {
    {"SWITCH_ENTER", true, false, false},
    {"SWITCH_POINTJUMP", true, false, false},
    {"SWITCH_LANDPOINTJUMP", true, false, false},
    {"SWITCH_ACTION", true, false, false},
    {"SWITCH_CARRYOBJECT", true, true, false},
    {"SWITCH_CARRYOBJECTNAME", true, false, false},
    {"SWITCH_CARRYOBJECTNAMEACTION", true, false, false},
    {"SWITCH_DROPOBJECTS", false, true, false},
    {"SWITCH_KILLENEMIES", false, false, true},
    {"SWITCH_ENEMYENTER", true, false, true},
    {"SWITCH_ENEMYNAMEENTER", true, false, false},
};

/// The things of a level, as seen from one volume.
struct Surroundings {
    template <class Test>
    size_t Count(Test test) const {
        return size_t(std::ranges::count_if(nodes, test));
    }
    bool HasSon(const auto& isIt) const {
        return Count([&](const SceneNode& node) { return node.parent == &volume && isIt(node); }) > 0;
    }
    bool HasSonNamed(const char* name) const {
        return HasSon([&](const SceneNode& node) { return ToUpper(node.GetOwnName()) == name; });
    }
    bool HasSonOf(const char* cls) const {
        return HasSon([&](const SceneNode& node) { return node.reader == cls; });
    }
    const SceneNode* FindBelow(const char* name) const {
        const auto isIt = [&](const SceneNode& node) {
            return ToUpper(node.GetOwnName()) == name && node.HangsOn(volume);
        };
        const auto found = std::ranges::find_if(nodes, isIt);
        return found == nodes.end() ? nullptr : &*found;
    }
    size_t CountSonsOf(const SceneNode* parent) const {
        return Count([&](const SceneNode& node) { return node.parent == parent; });
    }

    const std::deque<SceneNode>& nodes;
    const SceneNode& volume;
};

/// What is missing; empty when nothing.
std::string FindLack(const Need& need, const Surroundings& level, const Declarations& declared) {
    const std::string name = need.name, count = std::to_string(need.count);
    const SceneNode* below =
        need.what == Need::SonsOf || need.what == Need::LinksOf ? level.FindBelow(need.name) : nullptr;
    switch (need.what) {
    case Need::Son: return level.HasSonNamed(need.name) ? "" : "the node " + name;
    case Need::SonsOf:
        if (!below) return "the node " + name;
        return level.CountSonsOf(below) >= need.count ? "" : "things below " + name + ": " + count + " at least";
    case Need::LinksOf:
        if (!below) return "the volume " + name;
        return size_t(std::ranges::find(below->links, "") - below->links.begin()) >= need.count
                   ? ""
                   : "links of " + name + ": " + count + " at least";
    case Need::Pictures: return level.volume.nbPictures >= need.count ? "" : "pictures: " + count + " at least";
    case Need::End: return level.HasSonOf(EndClass) ? "" : std::string("its end: a volume with the agent ") + EndClass;
    case Need::Spline:
        return level.HasSon([](const SceneNode& node) { return node.reader == "spline"; }) ? "" : "a spline";
    case Need::Raft:
        return level.Count([](const SceneNode& node) { return KnownWords::IsA(node.reader, "V_RAFT"); }) ? ""
                                                                                                         : "a raft";
    case Need::Hero: return declared.characters.contains(name) ? "" : "AddCharacter " + name;
    }
    return "";
}

} // namespace

void Scene::CheckMission(const SceneNode& volume) {
    const std::string name = ToUpper(volume.GetOwnName());
    const MISSION_TYPE type = MissionId_G::FromName(Name_Z(name.c_str())).type;
    if (type == NONE)
        return volume.line->Fail("a mission is named after its type and a number, such as MISSION_SWITCH1");

    if (std::ranges::count(Unplayable, type)) return volume.line->Fail("the game can't play missions of this type");

    const auto isAbove = [&](const SceneNode& other) { return other.reader == MissionClass && volume.HangsOn(other); };
    disc.missions[{level, name}] = std::ranges::any_of(nodes, isAbove);
    const bool isNewLevel = !disc.declared.levels.contains(level),
               isAnothers = volume.text.find("ORIGINMISSION") != std::string::npos;
    if (type != CHECK && !isNewLevel && !isAnothers && !disc.declared.missions.contains({level, name}))
        volume.line->Fail("no script declares it: say \"AddMISSION " + level + " " + name + "\"");
    if (!HasKeyword(volume.text, "CHANGELEVEL")) CheckNeeds(volume, type); // else what it needs is in that level
}

void Scene::CheckNeeds(const SceneNode& volume, MISSION_TYPE type) {
    const Surroundings here{nodes, volume};
    const auto needs = [&](bool isThere, const std::string& what) {
        if (!isThere) volume.line->Fail(volume.name + " lacks " + what);
    };
    const auto hasBelow = [&](const char* cls) {
        return here.Count([&](const SceneNode& node) {
            return KnownWords::IsA(node.reader, cls) && node.HangsOn(volume);
        }) > 0;
    };
    for (const Need& need : Needs)
        if (need.type == type)
            if (const std::string lack = FindLack(need, here, disc.declared); !lack.empty()) needs(false, lack);

    if (type == COLLECT || type == COLONY || type == COLLECTTRIGGER)
        if (!hasBelow("IT_COLLECT_G")) volume.line->Fail("nothing that hangs on it can be collected");
    if (type == HEIST) needs(here.HasSonOf(MissionClass), "a station: a mission's volume directly below it");
    for (const SwitchWord& known : SwitchWords) {
        if (type != SWITCH || !HasKeyword(volume.text, known.word)) continue;
        const auto isNest = [](const SceneNode& node) { return HasKeyword(node.text, "GEN_NMY"); };
        needs(!known.end || here.HasSonOf(EndClass), std::string("its end: a volume with the agent ") + EndClass);
        needs(!known.load || hasBelow("IT_Carrying"), "a thing to carry below it");
        needs(!known.enemy || here.HasSon(isNest) || here.HasSonOf("NodeVolumeAgent_G"), "an enemy directly below it");
    }
    if (type != CHASE) return;
    for (const SceneNode& node : nodes)
        if (const std::string cutscene = FindValue(node.text, "RTC"); &node == &volume || node.HangsOn(volume))
            if (!cutscene.empty() && !Declarations::Has(disc.declared.playedAlong, level, cutscene))
                node.line->Fail("he can't run during " + cutscene + ": its AddRTC says INGAMEACTIVPLAYER");
}
