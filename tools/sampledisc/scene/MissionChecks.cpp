// Whether a mission's volume is declared, and has what its type needs.
#include "Anim_G.h"
#include "ClassManager_Z.h"
#include "KnownWords.h"
#include "MissionInfo_G.h"
#include "MissionNeeds_G.h"
#include "Missions_G.h"
#include "Model.h"
#include "Scene.h"
#include "ThingRules.h"
#include "UserDefine_Z.h"
#include <algorithm>

namespace {

using enum MISSION_TYPE;

constexpr char MissionClass[] = "MissionVolumeAgent_G";

/// What a level will have that is still a text.
class NeedsInScene : public MissionNeeds_G {
public:
    NeedsInScene(const Scene& newScene, const std::deque<SceneNode>& newNodes, const SceneNode& newVolume)
        : scene(newScene), declared(newScene.disc.declared), nodes(newNodes), volume(newVolume) {}

    const UserDefine_Z* GetText(const char* name, s32 son) const override {
        const SceneNode* node = Find(name);
        if (node && son >= 0) {
            const std::vector<const SceneNode*> sons = GetSonsOf(*node);
            node = size_t(son) < sons.size() ? sons[size_t(son)] : nullptr;
        }
        if (!node) return nullptr;
        const ByteWriter stored = ByteWriter().U32(u32(node->text.size())).Bytes(node->text);
        DataReader_Z in(stored.GetBytes().data(), stored.GetSize());
        texts.emplace_back().Load(in);
        return &texts.back();
    }
    s32 CountSons(const char* name, const Name_Z& cls) const override {
        const SceneNode* node = Find(name);
        return node ? Count(GetSonsOf(*node), cls) : -1;
    }
    s32 CountLinks(const char* name, const Name_Z& cls) const override {
        std::vector<const SceneNode*> linked;
        const SceneNode* node = Find(name);
        for (size_t slot = 0; node && slot < node->links.size() && !node->links[slot].empty(); ++slot)
            linked.push_back(FindIf([&](const SceneNode& other) { return other.name == node->links[slot]; }));
        return Count(linked, cls);
    }
    /// However far below the volume.
    bool HasBelow(const char* cls) const {
        return CountIf([&](const SceneNode& node) {
                   return node.HangsOn(volume) && KnownWords::IsA(node.reader, cls);
               }) > 0;
    }
    bool HasLoad() const override { return HasBelow("IT_Carrying"); }
    bool HasEnemy() const override {
        return CountIf([&](const SceneNode& node) {
                   const bool isList = node.reader == "NodeVolumeAgent_G";
                   return node.parent == &volume && (isList || HasKeyword(node.text, "GEN_NMY"));
               }) > 0;
    }
    bool HasSon(const char* name) const override {
        return CountIf([&](const SceneNode& node) { return node.parent == &volume && IsCalled(node, name); }) > 0;
    }
    bool HasMaterial(s32 index) const override { return size_t(index) < volume.nbPictures; }
    bool HasSpline() const override {
        return CountIf([&](const SceneNode& node) { return node.parent == &volume && node.reader == "spline"; }) > 0;
    }
    bool AreMissionsDeclared() const override { return true; } // each is asked for its own line
    s32 CountRafts() const override {
        return CountIf([](const SceneNode& node) { return KnownWords::IsA(node.reader, "V_RAFT"); });
    }
    bool HasFigure(const char* name) const override {
        const SceneNode* node = FindIf([&](const SceneNode& other) { return IsCalled(other, name); });
        if (!node) return false;
        const auto model = scene.models.find(node->model);
        if (model != scene.models.end() && model->second.animations.contains(Anim::Idle)) return true;
        return std::ranges::any_of(scene.disc.moves, [&](const auto& figure) {
            const bool isIt = figure.first == node->model || figure.first == scene.IdOf(node->model);
            return isIt && figure.second.contains(Anim::Idle);
        });
    }
    bool HasCutscene(const char* name, bool active) const override {
        const bool isNewLevel = !declared.levels.contains(scene.level); // which has no cutscenes yet
        return isNewLevel || Declarations::Has(active ? declared.playedAlong : declared.cutscenes, scene.level, name);
    }
    bool IsDeclared(const char* name) const override {
        return declared.characters.contains(ToUpper(name)) || declared.clones.contains(ToUpper(name));
    }
    f32 GetParameter(s32 index) const override {
        const auto found = declared.parameters.find(index);
        return found == declared.parameters.end() ? 0 : found->second;
    }

private:
    static bool IsCalled(const SceneNode& node, const char* name) {
        return ToUpper(node.GetOwnName()) == ToUpper(name);
    }
    /// With no class, any node is.
    static bool IsOf(const SceneNode* node, const Name_Z& cls) {
        const Name_Z own(node ? node->reader.c_str() : "");
        return cls.IsNull() || own == cls || gData.ClassMgr->IsObjectInherit(own, cls);
    }
    static s32 Count(const std::vector<const SceneNode*>& list, const Name_Z& cls) {
        return s32(std::ranges::count_if(list, [&](const SceneNode* node) { return IsOf(node, cls); }));
    }
    template <class Test>
    s32 CountIf(Test test) const {
        return s32(std::ranges::count_if(nodes, test));
    }
    template <class Test>
    const SceneNode* FindIf(Test test) const {
        const auto found = std::ranges::find_if(nodes, test);
        return found == nodes.end() ? nullptr : &*found;
    }
    const SceneNode* Find(const char* name) const {
        return *name ? FindIf([&](const SceneNode& node) { return node.HangsOn(volume) && IsCalled(node, name); })
                     : &volume;
    }
    std::vector<const SceneNode*> GetSonsOf(const SceneNode& node) const {
        std::vector<const SceneNode*> sons;
        for (const SceneNode& other : nodes)
            if (other.parent == &node) sons.push_back(&other);
        return sons;
    }
    void Tell(const char* lack) override { volume.line->Fail(volume.name + " lacks " + lack); }

    const Scene& scene;
    const Declarations& declared;
    const std::deque<SceneNode>& nodes;
    const SceneNode& volume;
    mutable std::deque<UserDefine_Z> texts;
};

} // namespace

/// Who writes the level's places below a mission, where they are counted from it, gets them outside of the level.
void Scene::CheckWayTo(const SceneNode& node, const char* what) const {
    constexpr f32 Leap = 1, Highest = 3;
    for (const SceneNode* above = &node; above; above = above->parent)
        if (above->moves || above->text.find("TELEP_") != std::string::npos) return;
    const auto takesHimThere = [&](const SceneNode& other) {
        const bool takesHim = other.reader == "rope" || other.reader == "POINT_JUMP" ||
                              other.reader == "FlyUpVolumeAgent_G" || KnownWords::IsA(other.reader, "IT_Bumper");
        const Sphere_Z around = other.record.WorldMatrix() * other.record.objectSphere;
        const Vec3f way = around.Centre - node.record.WorldMatrix().GetTranslation();
        return takesHim && way.GetNorm() < around.Radius + Highest;
    };
    const f32 aside = Leap + (node.size * 0.5f).HGetNorm();
    const f32 drop = Min(GetDrop(node, Ground::Faces, aside), GetDrop(node, Ground::Water, aside));
    if ((drop <= Highest && !IsOverAbyss(node, drop)) || std::ranges::any_of(nodes, takesHimThere)) return;
    node.line->Fail("there is no ground near this " + std::string(what) +
                    ", so nobody gets there: places are counted from the thing that it hangs on");
}

void Scene::CheckMission(const SceneNode& volume) {
    const std::string name = ToUpper(volume.GetOwnName());
    const MISSION_TYPE type = GetMissionType(name, *volume.line);
    if (type == NONE) return;

    const MissionInfo_G& info = MissionInfo_G::Of(type);
    if (!info.HasRules) return volume.line->Fail("the game can't play missions of this type");

    const auto isAbove = [&](const SceneNode& other) { return other.reader == MissionClass && volume.HangsOn(other); };
    disc.missions[{level, name}] = std::ranges::any_of(nodes, isAbove);
    const std::string origin = ToUpper(FindValue(volume.text, "ORIGINMISSION", 2));
    if (!origin.empty())
        disc.missions.emplace(OfLevel(ToUpper(FindValue(volume.text, "ORIGINMISSION")), origin), false);
    const bool isNewLevel = !disc.declared.levels.contains(level), isAnothers = !origin.empty();
    if (type != CHECK && !isNewLevel && !isAnothers && !disc.declared.missions.contains({level, name}))
        volume.line->Fail("no script declares it: say \"AddMISSION " + level + " " + name + "\"");
    if (HasKeyword(volume.text, "CHANGELEVEL")) return; // what it needs is in that level

    NeedsInScene needs(*this, nodes, volume);
    info.CheckNeeds(needs);
    // Without these it would start, and be won by whatever he takes next.
    const bool isCollecting = type == COLLECT || type == COLONY || type == COLLECTTRIGGER;
    if (isCollecting && !needs.HasBelow("IT_COLLECT_G")) volume.line->Fail("nothing that hangs on it can be collected");

    if (volume.text.find("AUTOSTART") == std::string::npos) CheckWayTo(volume, "mission");
    for (const SceneNode& node : nodes) {
        if (!node.HangsOn(volume)) continue;
        if (node.reader == "EndMissionVolumeAgent_G") CheckWayTo(node, "end");
        if (KnownWords::IsA(node.reader, "IT_COLLECT_G")) CheckWayTo(node, "prize");
        if (KnownWords::IsA(node.reader, "IT_Carrying")) CheckWayTo(node, "load");
    }
}
