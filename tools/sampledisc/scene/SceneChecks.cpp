// Finds mistakes that can't be seen in one line of a scene alone, such as missing ground below a creature.
#include "KnownWords.h"
#include "Mat4x4Buffer_Z.h"
#include "Missions_G.h"
#include "Model.h"
#include "Scene.h"
#include "Slot_G.h"
#include "ThingRules.h"
#include <algorithm>
#include <ranges>
#include <sstream>

namespace {

bool IsRaft(const SceneNode& node) { return node.kind == "V_RAFT" || node.kind == "V_RAFTM" || node.kind == "V_Book"; }

bool IsCreature(const SceneNode& node) { return node.kind == "Enemies_G" || node.kind == "Friends_G"; }

/// Whether the hero begins at this node when he comes into the level. He stands on the ground below it.
bool IsPlot(const SceneNode& node) {
    const std::string name = ToUpper(node.name);
    return name.size() > 4 && name.starts_with("PLOT") && std::isdigit(u8(name[4]));
}

/// Whether the hero may be put there: when he comes into the level, when a mission starts, or after a fall.
bool IsArrival(const SceneNode& node) {
    const std::string name = ToUpper(node.GetOwnName());
    // A mission puts the hero at its START only if that is a plain `node`, whose `kind` is the node's own name. A
    // volume called START only starts animations.
    const bool isPlace = node.kind == node.GetOwnName();
    return IsPlot(node) || node.kind == "CheckpointVolAgent_G" ||
           (name == "START" && isPlace && node.parent->kind == "MissionVolumeAgent_G");
}

/// The model of the creatures that the node sends out; empty if it sends out none.
std::string GetSentOut(const SceneNode& node) { return FindValue(node.text, "GEN_NMY"); }

/// What an enemy needs for an attack: a move, and the messages that the move must send when it strikes.
struct Attack {
    const char* word;
    s32 move;
    std::initializer_list<s32> messages;
};
const Attack Attacks[] = {
    {"NEAR_ATTACK", 113, {213, 214}},
    {"THROW", 114, {215}},
    {"BOUNCE_ATTACK", 115, {}},
    {"THIEF_ATTACK", 121, {215}},
};

/// What kind of node the links of a volume must lead to.
struct LinkRule {
    const char* agent;
    const char* linked;
    size_t nbLinks;
    bool isNeeded;
    const char* fault;
};
constexpr LinkRule LinkRules[] = {
    {"WakeUpDynVolAgent_G", "IT_DYNBASE_G", 5, false, "isn't a body to wake"},
    {"GroupTriggerZone_G", "GroupAgent_G", 1, true, "must lead to a GroupAgent_G"},
};

/// Checks that some things have the right nodes below them, and that a water jet doesn't have too many drops or
/// splashes.
void CheckSons(const SceneNode& node, const std::deque<SceneNode>& nodes, const Models& models) {
    const auto find = [&](const char* name) {
        const auto isIt = [&](const SceneNode& other) {
            return ToUpper(other.GetOwnName()) == name && other.HangsOn(node);
        };
        const auto found = std::ranges::find_if(nodes, isIt);
        return found == nodes.end() ? nullptr : &*found;
    };
    const auto model = models.find(node.model);
    const std::string text = node.text + (model == models.end() ? "" : ";" + model->second.object.text);
    if (node.kind == "IT_Bumper" && HasKeyword(text, "BUMPER_CATAPULTE") && !(find("DESTINATION") && find("CANCEL")))
        node.line->Fail("a catapult needs the nodes DESTINATION and CANCEL below it");
    if (const SceneNode* lever = HasKeyword(text, "SWITCH_MODE") ? find("SWITCH") : nullptr)
        if (!KnownWords::IsA(lever->kind, "IT_Switch")) node.line->Fail("its SWITCH isn't a clone of IT_Switch");
    const auto isRefuge = [&](const SceneNode& other) { return other.parent && other.parent->parent == &node; };
    if (node.kind == "PigeonGroupTriggerZone_G" && std::ranges::none_of(nodes, isRefuge))
        node.line->Fail("it needs a node for a bird, with another node below it to flee to");
    constexpr s32 MostDrops = 4096, MostSplashes = 256;
    if (node.kind == "LIQUID_FLOW" && (std::atoi(FindValue(text, "NBPARTICULES").c_str()) > MostDrops ||
                                       std::atoi(FindValue(text, "NBFXCOLLIDE").c_str()) > MostSplashes))
        node.line->Fail("a jet can have at most 4096 drops and 256 splashes");
}

} // namespace

void Scene::AddTopAndBottom(const SceneNode& node, u32 flags, const Vec3f& centre, const Vec3f& halfExtents) {
    if (!(flags & PrimitiveFlag::Solid)) return;
    for (const f32 side : {1.0f, -1.0f}) { // the node may be upside down
        const auto corner = [&](f32 x, f32 z) {
            return centre + Vec3f(side * x * halfExtents.x, side * halfExtents.y, z * halfExtents.z);
        };
        ground.push_back({&node, {corner(-1, -1), corner(-1, 1), corner(1, -1)}, Ground::Firm});
        ground.push_back({&node, {corner(1, -1), corner(-1, 1), corner(1, 1)}, Ground::Firm});
    }
}

/// How far the origin is from a triangle, as seen from above; 0 if it is above or below the triangle.
static f32 GetWayAside(const Vec3f (&corners)[3]) {
    s32 nbLeft = 0, nbRight = 0;
    f32 nearest = Scene::NoGround;
    for (size_t i = 0; i < 3; ++i) {
        const Vec3f from(corners[i].x, 0, corners[i].z), to(corners[(i + 1) % 3].x, 0, corners[(i + 1) % 3].z);
        const f32 side = from.x * to.z - from.z * to.x;
        nbLeft += side >= 0, nbRight += side <= 0;
        const f32 length2 = (to - from).GetNorm2();
        const f32 along = length2 > 0 ? Clamp(-(from * (to - from)) / length2, 0.0f, 1.0f) : 0;
        nearest = Min(nearest, (from + (to - from) * along).GetNorm());
    }
    const bool isUpright = nbLeft == 3 && nbRight == 3;
    return !isUpright && (nbLeft == 3 || nbRight == 3) ? 0 : nearest;
}

f32 Scene::GetDrop(const SceneNode& node, Ground::Kind kind, f32 aside) const {
    const auto isBroken = [](const SceneNode& other) {
        // Words for things that Nib can stand on. If one is missing here, a mistake in a line with this word also
        // causes a false report of missing ground.
        constexpr const char* Solids[] = {"floor", "box", "ramp", "surface", "thing"};
        return other.line && other.line->IsFailed() && std::ranges::count(Solids, other.kind) > 0;
    };
    if (std::ranges::any_of(nodes, isBroken)) return 0; // the line with the mistake may have been the ground
    // How far above the node the ground may be, in units: a node can be deep under water, but hardly inside solid
    // ground.
    const f32 highestAbove = kind == Ground::Water ? 5 : 0.1f;
    const Vec3f place = node.record.WorldMatrix().GetTranslation();
    f32 drop = NoGround;
    for (const Ground& piece : ground) {
        if (piece.node == &node) continue; // a raft has solid shapes of its own
        if (piece.kind < kind || (piece.kind == Ground::Water && kind != Ground::Water)) continue;
        Vec3f corners[3];
        for (size_t i = 0; i < 3; ++i) corners[i] = piece.node->record.WorldMatrix() * piece.corners[i] - place;
        const Vec3f normal = (corners[1] - corners[0]) ^ (corners[2] - corners[0]);
        const f32 lowest = std::ranges::min(corners, {}, &Vec3f::y).y;
        if (normal.y <= 0 || lowest > highestAbove || GetWayAside(corners) > aside) continue;
        drop = Min(drop, Clamp(-(normal * corners[0]) / normal.y, 0.0f, Max(-lowest, 0.0f)));
    }
    return drop;
}

std::vector<std::string> Scene::GetNames() const {
    std::vector<std::string> names;
    for (const SceneNode& node : nodes)
        names.push_back(ToUpper(node.name)), names.push_back(ToUpper(node.GetOwnName()));
    // The game gives these names to the players' characters.
    names.insert(names.end(), {"PLAYER01", "PLAYER02", "PLAYER03", "PLAYER04"});
    return names;
}

std::vector<std::string> Scene::GetSplines(const std::string& keyword) const {
    constexpr const char* Splines[] = {"spline", "rope", "beam", "pole"};
    std::vector<std::string> names;
    for (const SceneNode& node : nodes)
        if (std::ranges::count(Splines, node.kind) && (keyword.empty() || HasKeyword(node.text, keyword)))
            names.push_back(ToUpper(node.name)), names.push_back(ToUpper(node.GetOwnName()));
    return names;
}

void Scene::CheckTexts() {
    for (const SceneNode& node : nodes) {
        if (!node.line || node.line->IsFailed() || node.text.empty()) continue;
        std::string kind = node.kind;
        if (const std::string name = GetSentOut(node); !name.empty()) {
            disc.nests[IdOf(node.name)] = name;
            const auto found = models.find(name);
            const bool isThere = found != models.end() && !found->second.library.empty();
            if (!isThere)
                node.line->Fail("no model " + name + " in a library" + Suggest(name, std::views::keys(models)));
            if (!isThere) continue;
            kind = found->second.agentClass;
            if (kind == name)
                node.line->Fail(name + " lacks its line in user.tsc: \"CloneClass " + name +
                                " Enemies_G\", or Friends_G for a friend");
            if (IsCreature(node)) node.line->Fail("GEN_NMY belongs below a \"node\", where the creature appears");
            if (node.line->IsFailed()) continue;
            if (KnownWords::IsA(kind, "Enemies_G")) CheckEnemy(node, found->second);
        } else if (HasKeyword(node.text, "GEN_NMY")) {
            kind = "Enemies_G"; // checked as an enemy's text: CheckText reports the missing name after GEN_NMY
        } else if (IsCreature(node)) {
            kind = "a creature without GEN_NMY";
        } else if (node.text.starts_with("TEXT_DRAW")) {
            kind = "sign";
        } else if (kind == "MissionVolumeAgent_G") {
            kind = ToUpper(node.GetOwnName()); // each type has words of its own
            if (GetMissionType(kind, *node.line) == MISSION_TYPE::NONE) continue;
        }
        CheckText(kind, node.text, node.textLines.empty() ? std::vector{node.line} : node.textLines, this);
    }
}

bool Scene::CheckRoom(SourceLine& first) const {
    // The game also needs room for the hero, for what he carries and for creatures that are sent out.
    constexpr size_t MostThings = Mat4x4Buffer_Z::User_NbMatrix - 2000;
    size_t nbThings = nodes.size();
    for (const SceneNode& node : nodes)
        if (const auto model = models.find(node.model); model != models.end())
            nbThings += model->second.skeleton.bones.size();
    const std::string most = std::to_string(MostThings), here = std::to_string(nbThings);
    if (nbThings > MostThings)
        first.Fail("the game has room for " + most + " things and bones, but there are " + here +
                   " here: make several boxes one \"surface\" or one model");
    return nbThings <= MostThings;
}

void Scene::CheckLevel(SourceLine& first) {
    CheckRoom(first); // again, because the soft shadows have added nodes
    if (disc.declared.levels.contains(level)) {
        if (!FindNode("SUB_ROOT"))
            first.Fail(level + " has no node SUB_ROOT: add one, and indent the whole level below it");
        if (level != disc.declared.menu && !FindNode("Plot1")) first.Fail(level + " has no node Plot1 for the hero");
    }
    for (const SceneNode& node : nodes) {
        if (!node.line) continue;
        const auto isBelow = [&](const SceneNode& other) { return other.parent == &node; };
        if (node.kind == "fog" && std::ranges::none_of(nodes, isBelow))
            node.line->Fail("a fog hides what is indented below it, but there is nothing");
        // A mission counts even if its line has a mistake. Otherwise the scripts that name it would seem wrong, too.
        if (node.line->IsFailed()) disc.missions.try_emplace({level, ToUpper(node.GetOwnName())}, true);
        // Only the level behind the menu can have such a thing: it is played without a hero.
        if (level != disc.declared.menu && !node.model.empty() && KnownWords::IsA(node.kind, "Player_G"))
            node.line->Fail("the game can't load a level with the playable character " + node.model +
                            ": copy its model under another name");
        if (node.kind == "MissionVolumeAgent_G") CheckMission(node);
        CheckLinks(node);
        CheckWayOn(node);
        if (IsArrival(node)) CheckArrival(node);
        if (const SceneNode* exit = node.teleports ? FindNode(node.links[0]) : nullptr) CheckArrival(*exit);
        if (const SceneNode* end = FindNode(FindValue(node.text, "DUMMYEND"))) CheckArrival(*end);
        CheckSons(node, nodes, models);
        const bool isOnSpline = HasKeyword(node.text, "CHASEONSPLINE"); // any other creature needs ground below it
        if (!GetSentOut(node).empty() && !isOnSpline &&
            Min(GetDrop(node, Ground::Faces), GetDrop(node, Ground::Water)) == NoGround)
            TellNoGround(node, "there is no ground below " + node.name);
        if (IsRaft(node) && GetDrop(node, Ground::Firm) == NoGround)
            node.line->Fail(
                "the water below a raft needs a bed: a \"solid box\", or a solid \"surface\" that faces up");
        if (IsRaft(node) && GetDrop(node, Ground::Water) == NoGround)
            node.line->Fail(
                "a raft needs a \"surface\" that faces up and has a liquid picture: it sinks in a \"floor\" of water");
    }
}

void Scene::CheckEnemy(const SceneNode& nest, const Model& enemy) const {
    const std::string text = enemy.object.text + ";" + nest.text;
    const std::map<s32, std::set<s32>>& moves = disc.moves[enemy.name];
    for (const auto& [word, number, messages] : Attacks) {
        if (!HasKeyword(text, word) || enemy.animations.contains(number)) continue;
        const std::string move = enemy.name + "'s move " + std::to_string(number);
        const auto found = moves.find(number);
        if (found == moves.end())
            nest.line->Fail(std::string(word) + " does nothing without " + move);
        else if (!std::ranges::all_of(messages, [&](s32 id) { return found->second.contains(id); }))
            nest.line->Fail(std::string(word) + " hurts nobody until " + move + " \"says " +
                            std::to_string(*messages.begin()) + "\"" +
                            (messages.size() > 1 ? " and then " + std::to_string(*(messages.end() - 1)) : ""));
    }
    const auto stone = models.find("IT_PROJECTILE01");
    if (HasKeyword(text, "THROW") && (stone == models.end() || stone->second.agentClass != "IT_Stone_G"))
        nest.line->Fail("it throws an IT_PROJECTILE01, but no model of that name is a clone of IT_Stone_G");
    const bool isWholeLevel = disc.declared.levels.contains(level);
    if (isWholeLevel && HasKeyword(text, "WANDERINGSPLINE") && GetSplines("WANDERING").empty())
        nest.line->Fail("it wanders along splines whose text says WANDERING, but the level has none");
}

void Scene::CheckLinks(const SceneNode& volume) {
    for (const LinkRule& rule : LinkRules) {
        if (!KnownWords::IsA(volume.kind, rule.agent)) continue;
        for (size_t slot = 0; slot < rule.nbLinks; ++slot) {
            const SceneNode* linked = slot < volume.links.size() ? FindNode(volume.links[slot]) : nullptr;
            if (linked ? !KnownWords::IsA(linked->kind, rule.linked) : rule.isNeeded)
                volume.line->Fail("its link " + std::to_string(slot) + " " + rule.fault);
        }
    }
}

bool Scene::IsOverAbyss(const SceneNode& node, f32 drop) const {
    constexpr f32 Step = 0.05f, Touch = 0.01f;
    const Vec3f place = node.record.WorldMatrix().GetTranslation();
    return std::ranges::any_of(nodes, [&](const SceneNode& other) {
        // Skip an abyss that can vanish: it may not be there when the hero falls.
        if (other.kind != "FallVolumeAgent_G" || ComesAndGoes(other) || HasKeyword(other.text, "CONDITION_OBJECT"))
            return false;
        Mat4x4 toAbyss;
        Inverse2(other.record.WorldMatrix(), toAbyss);
        for (f32 down = 0; down <= drop; down += Step) {
            const Vec3f at = toAbyss * (place + VEC3F_DOWN * down);
            const Vec3f inside = other.size * 0.5f - Vec3f(Abs(at.x), Abs(at.y), Abs(at.z));
            if (Min(inside.x, Min(inside.y, inside.z)) > Touch) return true;
        }
        return false;
    });
}

void Scene::TellNoGround(const SceneNode& node, const std::string& what) const {
    const auto isMoved = [](const Ground& piece) { return piece.node->IsMoved(); };
    const bool canCome = !world.subLevels.empty() || std::ranges::any_of(ground, isMoved);
    canCome ? disc.Note(*node.line, what) : node.line->Fail(what);
}

/// Checks that the hero lands safely at a node where he arrives: there is ground below it, he doesn't fall into an
/// abyss (FallVolumeAgent_G) on the way down, and the fall doesn't hurt him.
void Scene::CheckArrival(const SceneNode& node) const {
    constexpr s32 Player = 10000;       // the hero's parameters are numbered from here on
    constexpr f32 DeepestBelowPlot = 9; // units; if the ground is nearer than this, he begins on it and doesn't fall
    const auto hurting = disc.declared.parameters.find(Player + s32(Slot::HurtingDrop));
    const f32 drop = GetDrop(node, Ground::Faces);
    const bool isBeforeDoor = node.parent->kind == "door";
    const std::string there = isBeforeDoor ? "1.2 in front of the door" : "below " + node.name;
    const bool isNowhere = drop == NoGround || IsOverAbyss(node, drop);
    std::ostringstream said;
    if (drop == NoGround)
        said << "there is no ground " << there << ", where the hero arrives";
    else if (isNowhere)
        said << "there is an abyss " << there << ", where the hero arrives";
    else if (hurting != disc.declared.parameters.end() &&
             drop > Max(hurting->second, IsPlot(node) ? DeepestBelowPlot : 0))
        said << "the ground " << there << ", where the hero arrives, is " << drop << " lower, and a drop of "
             << hurting->second << " hurts";
    else
        return;
    if (isBeforeDoor) said << ": is it \"turned\" into the room?";
    isNowhere ? TellNoGround(node, said.str()) : disc.Note(*node.line, said.str());
}

/// Checks where the hero arrives through a door, or after a mission.
void Scene::CheckWayOn(const SceneNode& volume) {
    if (!disc.declared.levels.contains(level)) return;
    const auto arrives = [&](const std::string& there, const std::string& base) {
        if (base.empty()) return;
        const std::string plot = "Plot1_" + base;
        disc.Expect(there + ">" + plot, *volume.line,
                    there + " has no node " + plot + ", so the hero arrives at its Plot1: a \"door " + base +
                        "\" there adds one");
    };
    if (volume.kind == "ChangeLevelVolumeAgent_G") {
        const std::string there = ToUpper(volume.GetOwnName());
        if (!disc.declared.levels.contains(there))
            return volume.line->Fail("no level " + there + Suggest(there, disc.declared.levels));
        if (!HasKeyword(volume.text, "LOCKED")) disc.declared.entered.insert(there);
        arrives(there, FindValue(volume.text, "START_BASE"));
    }
    for (const char* keyword : {"ORIGINLEVEL", "DESTINATIONLEVEL", "ORIGINSUCCESSLEVEL", "CHANGELEVEL"}) {
        const std::string there = ToUpper(FindValue(volume.text, keyword));
        disc.declared.entered.insert(there);
        if (disc.declared.levels.contains(there)) arrives(there, FindValue(volume.text, keyword, 3));
    }
}
