// What is wrong with a scene though each of its lines is right.
#include "Mat4x4Buffer_Z.h"
#include "MissionDef_G.h"
#include "Model.h"
#include "Scene.h"
#include "ThingRules.h"
#include <algorithm>

namespace {

bool IsRaft(const SceneNode& node) {
    return node.reader == "V_RAFT" || node.reader == "V_RAFTM" || node.reader == "V_Book";
}

bool IsCreature(const SceneNode& node) { return node.reader == "Enemies_G" || node.reader == "Friends_G"; }

/// The model after "GEN_NMY"; empty without one.
std::string GetSentOut(const SceneNode& node) {
    constexpr std::string_view Keyword = "GEN_NMY ";
    const size_t keyword = node.text.find(Keyword);
    if (keyword == std::string::npos) return "";
    const size_t first = keyword + Keyword.size();
    return node.text.substr(first, node.text.find_first_of("; ", first) - first);
}

bool HangsOn(const SceneNode& node, const SceneNode& above) {
    return node.parent && (node.parent == &above || HangsOn(*node.parent, above));
}

} // namespace

void Scene::AddGround(const SceneNode& node, const MeshWriter::Box& box) {
    const auto corner = [&](f32 x, f32 z) {
        return box.centre + Vec3f(x * box.halfExtents.x, box.halfExtents.y, z * box.halfExtents.z);
    };
    ground.push_back({&node, {corner(-1, -1), corner(1, -1), corner(-1, 1)}, true});
    ground.push_back({&node, {corner(1, -1), corner(1, 1), corner(-1, 1)}, true});
}

bool Scene::HasGroundBelow(const SceneNode& node, bool forBodies) const {
    constexpr f32 Step = 0.1f; ///< so far it may have sunk in
    const Vec3f place = node.record.WorldMatrix().GetTranslation();
    return std::ranges::any_of(ground, [&](const Ground& piece) {
        if (forBodies && !piece.carriesBodies) return false;
        Vec3f corners[3];
        s32 nbLeft = 0, nbRight = 0;
        for (size_t i = 0; i < 3; ++i) corners[i] = piece.node->record.WorldMatrix() * piece.corners[i] - place;
        for (size_t i = 0; i < 3; ++i) {
            const Vec3f &from = corners[i], &to = corners[(i + 1) % 3];
            const f32 side = from.x * to.z - from.z * to.x;
            nbLeft += side >= 0, nbRight += side <= 0;
        }
        const bool isUpright = nbLeft == 3 && nbRight == 3;
        return !isUpright && (nbLeft == 3 || nbRight == 3) && std::ranges::min(corners, {}, &Vec3f::y).y <= Step;
    });
}

std::vector<std::string> Scene::GetNames() const {
    std::vector<std::string> names;
    for (const SceneNode& node : nodes)
        names.push_back(ToUpper(node.name)), names.push_back(ToUpper(node.GetOwnName()));
    return names;
}

void Scene::CheckTexts() {
    for (const SceneNode& node : nodes) {
        if (!node.line || node.text.empty()) continue;
        std::string reader = node.reader;
        if (const std::string name = GetSentOut(node); !name.empty()) {
            const auto found = models.find(name);
            const bool isThere = found != models.end() && !found->second.library.empty();
            if (!isThere) node.line->Fail("no model " + name + " in a library");
            if (!isThere) continue;
            reader = found->second.agentClass;
            if (reader == name) node.line->Fail(name + " lacks its CloneClass");
        } else if (IsCreature(node)) {
            reader = "one that no GEN_NMY sends out";
        } else if (node.text.starts_with("TEXT_DRAW")) {
            reader = "sign";
        }
        CheckText(reader, node.text, *node.line, this);
    }
}

void Scene::CheckLevel(SourceLine& first) {
    // The hero, who comes from elsewhere, what he carries and who is sent out want their share.
    constexpr size_t MostThings = Mat4x4Buffer_Z::User_NbMatrix - 2000;
    size_t nbThings = nodes.size();
    for (const SceneNode& node : nodes)
        if (const auto model = models.find(node.model); model != models.end())
            nbThings += model->second.skeleton.bones.size();
    if (nbThings > MostThings)
        first.Fail("the game holds " + std::to_string(MostThings) + " things and bones, and here are " +
                   std::to_string(nbThings) + ": make several boxes one \"surface\" or one model");

    if (disc.declared.levels.contains(level)) {
        if (!FindNode("SUB_ROOT")) first.Fail(level + " has no node SUB_ROOT, below which all of it stands");
        if (level != disc.declared.menu && !FindNode("Plot1")) first.Fail(level + " has no node Plot1 for the hero");
    }
    for (const SceneNode& node : nodes) {
        if (!node.line) continue;
        const auto isBelow = [&](const SceneNode& other) { return other.parent == &node; };
        if (node.reader == "fog" && std::ranges::none_of(nodes, isBelow))
            node.line->Fail("a fog is for what stands below it, and there is nothing");
        if (node.reader == "MissionVolumeAgent_G") CheckMission(node);
        if (!GetSentOut(node).empty() && !HasGroundBelow(node, false))
            node.line->Fail("there is no ground below " + node.name);
        if (IsRaft(node) && !HasGroundBelow(node, true))
            node.line->Fail("below the water of a raft there is a bed: a solid \"surface\" or \"solid box\"");
    }
}

void Scene::CheckMission(const SceneNode& volume) {
    const std::string name = ToUpper(volume.GetOwnName());
    const MISSION_TYPE type = MissionId_G::FromName(Name_Z(name.c_str())).type;
    if (type == MISSION_TYPE::NONE)
        return volume.line->Fail("a mission is named after its type and a number, such as MISSION_SWITCH1");

    const auto isAbove = [&](const SceneNode& other) {
        return other.reader == "MissionVolumeAgent_G" && HangsOn(volume, other);
    };
    disc.missions[{level, name}] = std::ranges::any_of(nodes, isAbove);
    const bool isNewLevel = !disc.declared.levels.contains(level),
               isAnothers = volume.text.find("ORIGINMISSION") != std::string::npos;
    if (type != MISSION_TYPE::CHECK && !isNewLevel && !isAnothers && !disc.declared.missions.contains({level, name}))
        volume.line->Fail("no script declares it: say \"AddMISSION " + level + " " + name + "\"");

    const bool collects =
        type == MISSION_TYPE::COLLECT || type == MISSION_TYPE::COLONY || type == MISSION_TYPE::COLLECTTRIGGER;
    const auto isCollected = [&](const SceneNode& node) {
        return node.reader == "IT_COLLECT_G" && HangsOn(node, volume);
    };
    if (collects && std::ranges::none_of(nodes, isCollected))
        volume.line->Fail("nothing that hangs on it can be collected");
}
