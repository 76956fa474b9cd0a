// Checks that a mission is declared, and has what its type needs.
#include "Anim_G.h"
#include "ClassManager_Z.h"
#include "EditorText_G.h"
#include "KnownWords.h"
#include "MissionInfo_G.h"
#include "MissionNeeds_G.h"
#include "MissionTemplate_G.h"
#include "Mission_Switch.h"
#include "Missions_G.h"
#include "Model.h"
#include "Scene.h"
#include "ThingRules.h"
#include "UserDefine_Z.h"
#include <algorithm>

namespace {

using enum MISSION_TYPE;

// CheckMission compares the kind of other nodes with this, to find out whether a mission volume
// hangs on another one.
constexpr char MissionClass[] = "MissionVolumeAgent_G";

/// Answers what the rules of a mission ask about its level, while the level is still a text.
class NeedsInScene : public MissionNeeds_G {
public:
    // Only references are kept, so the scene, its nodes and the volume must outlive this object.
    // CheckMission makes one for each volume that it checks and drops it at the end.
    NeedsInScene(const Scene& newScene, const std::deque<SceneNode>& newNodes, const SceneNode& newVolume)
        : scene(newScene), declared(newScene.disc.declared), nodes(newNodes), volume(newVolume) {}

    // A negative `son` asks for the text of the named node itself, otherwise `son` is an index
    // from 0 among its direct sons. GetText("", -1) therefore gives the text of the volume. An
    // unknown name, or an index past the last son, gives null.
    const UserDefine_Z* GetText(const char* name, s32 son) const override {
        const SceneNode* node = Find(name);
        if (node && son >= 0) {
            const std::vector<const SceneNode*> sons = GetSonsOf(*node);
            node = size_t(son) < sons.size() ? sons[size_t(son)] : nullptr;
        }
        if (!node) return nullptr;
        // UserDefine_Z can only be filled here through its own Load, so the text is first laid out
        // as the bytes that Load reads: a 32-bit length, then the characters.
        const ByteWriter stored = ByteWriter().U32(u32(node->text.size())).Bytes(node->text);
        DataReader_Z in(stored.GetBytes().data(), stored.GetSize());
        // Every call adds another copy. The deque never moves its elements when it grows at the
        // end, so pointers from earlier calls stay valid for as long as this object lives. A
        // vector would break them.
        texts.emplace_back().Load(in);
        return &texts.back();
    }
    // -1 means that there is no such node, while 0 means that the node exists but has no sons of
    // that class.
    s32 CountSons(const char* name, const Name_Z& cls) const override {
        const SceneNode* node = Find(name);
        return node ? Count(GetSonsOf(*node), cls) : -1;
    }
    s32 CountLinks(const char* name, const Name_Z& cls) const override {
        std::vector<const SceneNode*> linked;
        const SceneNode* node = Find(name);
        // The first empty slot ends the list: with the links A, empty, B, only A counts. A link to
        // a name that no node has becomes a null entry, which still counts if `cls` is null.
        // Unlike CountSons, a missing node gives 0.
        for (size_t slot = 0; node && slot < node->links.size() && !node->links[slot].empty(); ++slot)
            linked.push_back(FindIf([&](const SceneNode& other) { return other.name == node->links[slot]; }));
        return Count(linked, cls);
    }
    /// Whether a node of that class is attached to the volume, directly or through others.
    bool HasBelow(const char* cls) const {
        return CountIf([&](const SceneNode& node) { return node.HangsOn(volume) && KnownWords::IsA(node.kind, cls); }) >
               0;
    }
    bool HasLoad() const override { return HasBelow("IT_Carrying"); }
    // Only direct sons of the volume count. A list is taken as proof of an enemy without a look at
    // its links, whereas GetNests follows them.
    bool HasEnemy() const override {
        return CountIf([&](const SceneNode& node) {
                   const bool isList = node.kind == "NodeVolumeAgent_G";
                   return node.parent == &volume && (isList || HasKeyword(node.text, "GEN_NMY"));
               }) > 0;
    }
    bool HasSon(const char* name) const override {
        return CountIf([&](const SceneNode& node) { return node.parent == &volume && IsCalled(node, name); }) > 0;
    }
    // A negative index turns into a huge number in the cast, so it is refused as well. With 2
    // pictures, only 0 and 1 pass.
    bool HasMaterial(s32 index) const override { return size_t(index) < volume.nbPictures; }
    bool HasSpline() const override {
        return CountIf([&](const SceneNode& node) { return node.parent == &volume && node.kind == "spline"; }) > 0;
    }
    bool AreMissionsDeclared() const override { return true; } // CheckMission checks this for each mission
    s32 CountRafts() const override {
        return CountIf([](const SceneNode& node) { return KnownWords::IsA(node.kind, "V_RAFT"); });
    }
    // The figure may be anywhere in the level, not just below the volume, and the first node of
    // that name decides. Its idle move can come from the scene's own model or from the moves known
    // to the disc, which may list the figure under its plain name or under its id.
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
    // A parameter that no script declares counts as 0, so a rule can't tell it from one that is
    // declared as 0.
    f32 GetParameter(s32 index) const override {
        const auto found = declared.parameters.find(index);
        return found == declared.parameters.end() ? 0 : found->second;
    }

private:
    static bool IsCalled(const SceneNode& node, const char* name) {
        return ToUpper(node.GetOwnName()) == ToUpper(name);
    }
    /// Whether the node has that class. If `cls` is null, any node counts.
    static bool IsOf(const SceneNode* node, const Name_Z& cls) {
        // A null `cls` is answered before the class manager is asked. The same class is accepted
        // at once, and only other classes need the look at inheritance.
        const Name_Z own(node ? node->kind.c_str() : "");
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
        // The empty name stands for the volume itself. Any other name is sought only among the
        // nodes that hang on the volume, so a node of the same name elsewhere in the level isn't
        // mistaken for it.
        return *name ? FindIf([&](const SceneNode& node) { return node.HangsOn(volume) && IsCalled(node, name); })
                     : &volume;
    }
    std::vector<const SceneNode*> GetSonsOf(const SceneNode& node) const {
        std::vector<const SceneNode*> sons;
        // The order of the nodes in the scene becomes the order of the sons, which the index in
        // GetText relies on.
        for (const SceneNode& other : nodes)
            if (other.parent == &node) sons.push_back(&other);
        return sons;
    }
    void Tell(const char* lack) override {
        // `lack` completes the sentence, so it has to be worded as a thing that is missing. For
        // ornaments it is only a note; otherwise the line of the volume fails.
        const std::string said = volume.name + " lacks " + lack;
        AreOrnaments() ? scene.disc.Note(*volume.line, said) : volume.line->Fail(said);
    }

    const Scene& scene;
    const Declarations& declared;
    const std::deque<SceneNode>& nodes;
    const SceneNode& volume;
    // Mutable because GetText is const but has to keep the texts that it hands out.
    mutable std::deque<UserDefine_Z> texts;
};

} // namespace

/// Adds a note if the hero doesn't seem to be able to reach a mission, or a place that belongs to it. Positions are
/// relative to the parent node. If the author gives one relative to the level instead, the place often ends up outside
/// of the level.
void Scene::CheckWayTo(const SceneNode& node, const char* what) const {
    // Leap is how far to the side of the node ground may be, and Highest how far below it. Highest
    // also serves as the reach around things that carry the hero.
    constexpr f32 Leap = 1, Highest = 3;
    if (node.IsMoved()) return;
    const auto takesHimThere = [&](const SceneNode& other) {
        const bool takesHim = other.kind == "rope" || other.kind == "POINT_JUMP" ||
                              other.kind == "FlyUpVolumeAgent_G" || KnownWords::IsA(other.kind, "IT_Bumper");
        // The distance runs from the middle of the thing's sphere to the node's origin. A rope
        // whose sphere has the radius 2 helps with places less than 5 away.
        const Sphere_Z around = other.record.WorldMatrix() * other.record.objectSphere;
        const Vec3f way = around.Centre - node.record.WorldMatrix().GetTranslation();
        return takesHim && way.GetNorm() < around.Radius + Highest;
    };
    // A volume of size 4 0 3 has a half size of 2 0 1.5, whose length is 2.5, so ground is sought
    // up to 3.5 to the side.
    const f32 aside = Leap + (node.size * 0.5f).HGetNorm();
    // Water counts as ground: the smaller of the two drops decides.
    const f32 drop = Min(GetDrop(node, Ground::Faces, aside), GetDrop(node, Ground::Water, aside));
    if ((drop <= Highest && !IsOverAbyss(node, drop)) || std::ranges::any_of(nodes, takesHimThere)) return;
    disc.Note(*node.line,
              "there is no ground near this " + std::string(what) +
                  ": can the hero get there? A place is relative to the thing that its line is indented below");
}

// ---- Missions that start, but can't be won

/// The nodes that send out the mission's enemies, in the game's order.
std::vector<const SceneNode*> Scene::GetNests(const SceneNode& volume) {
    // Direct sons come first, in the order of the scene, then the nodes linked from the first
    // list. Links of further lists are ignored. A son that is also linked appears twice, and links
    // to unknown nodes are dropped by `add`, which skips null.
    std::vector<const SceneNode*> nests;
    const auto add = [&](const SceneNode* node) {
        if (node && HasKeyword(node->text, "GEN_NMY")) nests.push_back(node);
    };
    const SceneNode* list = nullptr;
    for (const SceneNode& node : nodes) {
        if (node.parent != &volume) continue;
        add(&node);
        if (!list && node.kind == "NodeVolumeAgent_G") list = &node;
    }
    for (size_t slot = 0; list && slot < list->links.size() && !list->links[slot].empty(); ++slot)
        add(FindNode(list->links[slot]));
    return nests;
}

/// Why nobody can win this `SWITCH` mission; empty if no reason is found.
std::string Scene::FindWhyNoSwitch(const SceneNode& volume, const UserDefine_Z* text) {
    using Kind = Mission_Switch::Kind;
    const Mission_Switch::Rule rule = Mission_Switch::ReadRule(text);
    if (rule.kind == Kind::None) return "its text lacks a word such as SWITCH_ENTER";

    const auto classOf = [&](const std::string& model) {
        const auto found = models.find(model);
        // A model that the scene doesn't know gets an empty class instead of an error.
        return found == models.end() ? "" : found->second.agentClass;
    };
    const auto isSpot = [](const SceneNode& node) { return node.name.starts_with("POINT_JUMP"); };
    if ((rule.kind == Kind::PointJump || rule.kind == Kind::LandPointJump) && std::ranges::none_of(nodes, isSpot))
        return "its level has no spot to land on";
    std::vector<const SceneNode*> nests = GetNests(volume);
    const bool killsThem = rule.kind == Kind::KillEnemies;
    // The comparison yields 0 or 1. Of three nests, KillEnemies keeps all, EnemyEnter keeps the
    // first, and the other kinds keep none. Min prevents an empty list from growing to one null
    // pointer, which the loop would follow.
    if (!killsThem) nests.resize(Min(nests.size(), size_t(rule.kind == Kind::EnemyEnter)));
    for (const SceneNode* nest : nests) {
        const std::string name = FindValue(nest->text, "GEN_NMY");
        // The line already has an error, so a second complaint about the same nest is left out.
        if (nest->line->IsFailed()) continue;
        if (!KnownWords::IsA(classOf(name), "Enemies_G"))
            return "the " + name + " of " + nest->name + " isn't an enemy";
        // Killing all enemies can't come to an end if a nest never stops. For EnemyEnter an
        // endless nest is fine, because one enemy is enough.
        if (killsThem && FindValue(nest->text, "NB") == "255")
            return "NB 255 makes " + nest->name + " send out enemies for ever";
    }

    const bool isEnemy = rule.kind == Kind::EnemyNameEnter;
    if (!isEnemy && rule.kind != Kind::CarryObjectName && rule.kind != Kind::CarryObjectNameAction) return "";
    std::string wanted;
    // The rule's name serves only for comparing. The letters, needed for the search among the
    // models and for the messages, are taken from the line of the text with the same name. If
    // several lines match, the last one counts.
    for (const EditorLine& line : EditorLines(text))
        if (line.Name(1) == rule.name) wanted = ToUpper(line.Word(1));
    if (wanted.empty()) return ""; // reported by the check of the text
    std::vector<std::string> names;
    for (const auto& [name, model] : models)
        if (KnownWords::IsA(model.agentClass, isEnemy ? "Enemies_G" : "IT_Carrying")) names.push_back(name);
    if (!std::ranges::count(names, wanted))
        return wanted + (isEnemy ? " isn't an enemy" : " isn't a thing that he can carry") + Suggest(wanted, names);
    const auto isOrBrings = [&](const SceneNode& node) {
        // The volume's own text is left out, because it always contains the wanted name and would
        // hide that nothing brings it. Elsewhere, any text that contains the name is enough, even
        // as part of a longer word.
        return node.model == wanted || (&node != &volume && ToUpper(node.text).find(wanted) != std::string::npos);
    };
    if (std::ranges::none_of(nodes, isOrBrings))
        disc.Note(*volume.line, volume.name + " waits for " + wanted + ", but there is none in this level");
    return "";
}

/// Why nobody can win this run against the clock; empty if no reason is found.
std::string Scene::FindWhyNoRun(const SceneNode& volume) {
    // Only direct sons of the volume can be the finish. An end volume called INTER is just a stop
    // on the way.
    const auto isFinish = [&](const SceneNode& node) {
        return node.parent == &volume && node.kind == "EndMissionVolumeAgent_G" &&
               ToUpper(node.GetOwnName()) != "INTER";
    };
    if (std::ranges::none_of(nodes, isFinish)) return "each of its end volumes is called INTER, so none is the finish";

    const std::string courseName = ToUpper(FindValue(volume.text, "ENDSOUTSIDE"));
    const auto isNamed = [&](const SceneNode& node) { return ToUpper(node.GetOwnName()) == courseName; };
    const auto isCourse = [&](const SceneNode& node) { return node.HangsOn(volume) && isNamed(node); };
    const auto course = std::ranges::find_if(nodes, isCourse);
    // Without a course below the volume there is no boundary to compare the finish with. A node of
    // that name elsewhere only causes a note.
    if (course == nodes.end()) {
        if (std::ranges::any_of(nodes, isNamed))
            disc.Note(*volume.line, "ENDSOUTSIDE does nothing: " + courseName + " isn't indented below " + volume.name);
        return "";
    }
    Mat4x4 toCourse;
    // Positions are compared in the course's own space. There its box is aligned with the axes,
    // even if the course is turned in the level.
    Inverse2(course->record.WorldMatrix(), toCourse);
    const auto isOutside = [&](const SceneNode& node, f32 reach) {
        const Vec3f at = toCourse * node.record.WorldMatrix().GetTranslation();
        // For each axis, this is how far the point lies beyond the box, negative if inside. With a
        // course 4 wide, a point at x = 2.5 is 0.5 beyond; the largest of the three values
        // decides.
        const Vec3f beyond = Vec3f(Abs(at.x), Abs(at.y), Abs(at.z)) - course->size * 0.5f;
        return Max(beyond.x, Max(beyond.y, beyond.z)) > reach;
    };
    const auto isWithinReach = [&](const SceneNode& node) {
        constexpr f32 HisSize = 0.2f;
        // A finish outside the box still counts if it or the hero standing at it reaches in. With
        // a size whose length is 1, it may be up to 0.5 + 0.2 = 0.7 outside. A finish that moves
        // is accepted, since its place in the scene proves nothing.
        return isFinish(node) && (node.IsMoved() || !isOutside(node, node.size.GetNorm() / 2 + HisSize));
    };
    return course->IsMoved() || std::ranges::any_of(nodes, isWithinReach)
               ? ""
               : "its finish is outside of " + course->name + ", and whoever leaves that gives up";
}

// The mission is first entered in the disc's lists, then its needs are checked, then whether it
// can be won, and last whether the hero can get to its places. The early returns matter: a volume
// that only changes the level is still registered, but goes through none of the later checks.
void Scene::CheckMission(const SceneNode& volume) {
    const std::string name = ToUpper(volume.GetOwnName());
    const MISSION_TYPE type = GetMissionType(name, *volume.line);
    if (type == NONE) return;

    const MissionInfo_G& info = MissionInfo_G::Of(type);
    if (!info.HasRules) return volume.line->Fail("the game can't play missions of this type");

    const auto isAbove = [&](const SceneNode& other) { return other.kind == MissionClass && volume.HangsOn(other); };
    // The stored value says whether this volume hangs on another mission's volume. It replaces an
    // entry that was made earlier for an ORIGINMISSION.
    disc.missions[{level, name}] = std::ranges::any_of(nodes, isAbove);
    // ORIGINMISSION is followed by a level and then a mission. Only if the second is there does
    // the volume count as belonging to another mission.
    const std::string origin = ToUpper(FindValue(volume.text, "ORIGINMISSION", 2));
    const OfLevel original = {ToUpper(FindValue(volume.text, "ORIGINMISSION")), origin};
    // Unlike the assignment above, emplace leaves an existing entry alone, so the result is the
    // same whichever of the two volumes is read first.
    if (!origin.empty()) disc.missions.emplace(original, false), disc.originMissions.insert(original);
    const bool isNewLevel = !disc.declared.levels.contains(level), isAnothers = !origin.empty();
    if (type != CHECK && !isNewLevel && !isAnothers && !disc.declared.missions.contains({level, name}))
        volume.line->Fail("no script declares it: add \"AddMISSION " + level + " " + name + "\" to user.tsc");
    if (HasKeyword(volume.text, "CHANGELEVEL")) return; // the mission only takes the hero to another level

    NeedsInScene needs(*this, nodes, volume);
    info.CheckNeeds(needs);
    // With nothing to collect, the mission would still start, and the next thing that the hero collects anywhere would
    // win it.
    const bool isCollecting = type == COLLECT || type == COLONY || type == COLLECTTRIGGER;
    if (isCollecting && !needs.HasBelow("IT_COLLECT_G"))
        volume.line->Fail("nothing indented below it can be collected");
    // The text belongs to `needs`, which must therefore stay alive until the checks below are
    // done.
    const UserDefine_Z* text = needs.GetText("", -1);
    for (const EditorLine& line : EditorLines(text))
        if (line.Is(MissionTemplate_G::CommonWords["STARTMISSION"])) disc.started.emplace(level, ToUpper(line.Word(1)));
    const std::string whyNot = type == SWITCH      ? FindWhyNoSwitch(volume, text)
                               : type == TIMECOUNT ? FindWhyNoRun(volume)
                               : type == GOTO && !needs.HasBelow("EndMissionVolumeAgent_G")
                                   ? "it lacks an end volume, whose agent is EndMissionVolumeAgent_G"
                                   : "";
    // A mistake in the text could itself be the cause of the doubt, so only the mistake is
    // reported then.
    const bool isTextWrong = std::ranges::any_of(volume.textLines, &SourceLine::IsFailed);
    if (!whyNot.empty() && !isAnothers && !isTextWrong) disc.DoubtWin({level, name}, *volume.line, whyNot);

    // AUTOSTART spares only the volume itself from this check. Its ends, prizes and loads are
    // still looked at below.
    if (volume.text.find("AUTOSTART") == std::string::npos) CheckWayTo(volume, "mission");
    for (const SceneNode& node : nodes) {
        if (!node.HangsOn(volume)) continue;
        if (node.kind == "EndMissionVolumeAgent_G") CheckWayTo(node, "end");
        if (KnownWords::IsA(node.kind, "IT_COLLECT_G")) CheckWayTo(node, "prize");
        if (KnownWords::IsA(node.kind, "IT_Carrying")) CheckWayTo(node, "load");
    }
}
