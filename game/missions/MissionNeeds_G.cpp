/*
 * Checks, before a mission starts, that the played level holds what the mission needs.
 * HasWhatItNeeds makes a checker for the mission and hands it to the list of the mission's type.
 * The list calls the checks of the base class; these put their questions to the virtual methods
 * that NeedsInLevel answers from the volume's node, its links and the scripts. Their answers go
 * through That, which reports what is missing and remembers in `met` whether a need has failed.
 */
#include "MissionNeeds_G.h"
#include "Anim_G.h"
#include "AnimatedAgent_Z.h"
#include "ClassManager_Z.h"
#include "EditorText_G.h"
#include "Globals_Z.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "MissionInfo_G.h"
#include "MissionTemplate_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "Mission_Semaphore.h"
#include "Mission_Switch.h"
#include "Parameters_Z.h"
#include "ScriptManager_G.h"
#include "V_RAFT.h"

bool MissionNeeds_G::That(bool isThere, const char* what, const char* name) {
    // For a need, the exchange yields the old value of `met`, so only the first missing need is
    // reported and later ones stay silent. An ornament leaves `met` as it is, and is reported only
    // while no need has failed.
    if (!isThere && (areOrnaments ? met : std::exchange(met, false))) {
        String_Z<128> lack;
        lack.Sprintf("%s%s%s", what, *name ? " " : "", name);
        Tell(lack);
    }
    return isThere;
}

bool MissionNeeds_G::EndVolume() {
    return That(CountSons("", MissionTemplate_G::EndVolumes) > 0,
                "an end volume: its agent is EndMissionVolumeAgent_G");
}

bool MissionNeeds_G::Camera(s32 index) {
    const String_Z<32> eye = CameraSonName("CAMERA_POS", index), target = CameraSonName("CAMERA_TARGET", index);
    const auto hasSon = [this](const char* name) {
        String_Z<64> what;
        what.Sprintf("the node %s directly below it", name);
        return That(HasSon(name), what);
    };
    // If the first node is missing, the second isn't looked for, so a camera without both gives
    // one report.
    return hasSon(eye) && hasSon(target);
}

bool MissionNeeds_G::Materials(s32 count) {
    for (s32 index = 0; index < count; ++index) {
        String_Z<16> number;
        number.Sprintf("%d", index);
        // Stops at the first gap: with a count of 3 and no materials, only material 0 is reported,
        // even among the ornaments.
        if (!That(HasMaterial(index), "material", number)) return false;
    }
    return true;
}

bool MissionNeeds_G::Cutscene(const char* name) {
    // An empty name counts as missing without a search, and is then reported as "a cutscene", as
    // there is no name to show.
    return That(*name && HasCutscene(name, false), *name ? "the cutscene" : "a cutscene", name);
}

bool MissionNeeds_G::ActiveCutscene(const char* name) {
    // Asks for the cutscene first, so that an undeclared one is reported as missing, not as
    // lacking an active player.
    return Cutscene(name) && That(HasCutscene(name, true), "an active player in", name);
}

bool MissionNeeds_G::FailureCutscene() {
    const std::optional<EditorLine> line = FindLine(GetText(), MissionTemplate_G::CommonWords["RTCFAIL"]);
    return !line || !line->Has(1) || Cutscene(line->Word(1));
}

namespace {

/// Whether the node's agent is of that class. A null class fits every node.
bool IsOf(const Node_Z* node, const Name_Z& cls) {
    const Agent_Z* agent = AgentOf(node);
    // A null class fits even a node without an agent; any other class needs an agent.
    if (cls.IsNull() || !agent) return cls.IsNull();
    const ClassManager_Z& classes = *gData.ClassMgr;
    Name_Z own;
    // The comparison below uses the name that IsCloneClass writes to `own`, not the agent's class
    // name itself.
    classes.IsCloneClass(classes.GetClassName(agent->GetHandle()), own);
    return own == cls || classes.IsObjectInherit(own, cls);
}

/// Looks for the things that a mission needs in the level that is being played.
class NeedsInLevel : public MissionNeeds_G {
public:
    explicit NeedsInLevel(const MissionTemplate_G& asker) : mission(asker) {}

    const UserDefine_Z* GetText(const char* name, s32 son) const override {
        const Node_Z* node = Find(name);
        // Steps from sibling to sibling: index 2 means the first child and two steps on. With too
        // few children the walk ends at null, and so does the answer.
        if (node && son >= 0)
            for (node = node->GetHeadSon(); node && son > 0; --son) node = node->GetNext();
        return node ? node->GetUserDefine() : nullptr;
    }
    s32 CountSons(const char* name, const Name_Z& cls) const override {
        const Node_Z* node = Find(name);
        // -1 keeps a missing node apart from a node without children, which gives 0. Node() in the
        // base class relies on this.
        s32 count = node ? 0 : -1;
        for (const Node_Z* son = node ? node->GetHeadSon() : nullptr; son; son = son->GetNext())
            count += IsOf(son, cls);
        return count;
    }
    s32 CountLinks(const char* name, const Name_Z& cls) const override {
        const MissionTemplate_G::Nodes links = mission.GetLinksOf(Name_Z(name));
        return s32(std::ranges::count_if(links, [&](const Node_ZHdl& node) { return IsOf(node.Get(), cls); }));
    }
    bool HasLoad() const override { return mission.Volume->GetCarryings().GetSize() > 0; }
    bool HasEnemy() const override { return Mission_Switch::GetEnemies(mission).GetSize() > 0; }
    bool HasSon(const char* name) const override { return mission.GetObjectSonId(Name_Z(name), 0) != nullptr; }
    bool HasMaterial(s32 index) const override { return mission.Volume->GetMaterial(index).IsValid(); }
    bool HasSpline() const override { return mission.Volume->GetSpline().spline != nullptr; }
    bool AreMissionsDeclared() const override {
        // A single child volume without a mission, or with an agent of another class, makes the
        // answer false. Without mission volumes it is true.
        for (s32 i = 0; i < mission.GetNbVolume(MissionTemplate_G::MissionVolumes); ++i) {
            const auto* volume =
                AgentCast<MissionVolumeAgent_G>(mission.GetVolumeId(i, MissionTemplate_G::MissionVolumes));
            if (!volume || !volume->GetMissionDef()) return false;
        }
        return true;
    }
    s32 CountRafts() const override { return V_RAFT::instances.GetSize(); }
    bool HasFigure(const char* name) const override {
        const AnimatedAgent_Z* figure = Mission_Semaphore::FindWatcher(mission, name);
        return figure && figure->GetAnimation(Anim::Idle).IsValid();
    }
    bool HasCutscene(const char* name, bool active) const override {
        const LevelRtc* declared = ScriptMgr().GetLevelRtc(name);
        // If `active` is set, a cutscene of the kind InGame is refused although it is declared.
        return declared && (!active || declared->kind != LevelRtc::InGame);
    }
    bool IsDeclared(const char* name) const override {
        Name_Z source;
        return ScriptMgr().GetIdCharacter(Name_Z(name)) >= 0 || gData.ClassMgr->IsCloneClass(Name_Z(name), source);
    }
    // The leading :: is needed: without it, the method would call itself without end.
    f32 GetParameter(s32 index) const override { return ::GetParameter(index); }

private:
    const Node_Z* Find(const char* name) const {
        // The name may be empty but not null, as its first character is read.
        return *name ? mission.FindNode(Name_Z(name)) : mission.GetVolumeNode();
    }
    void Tell(const char* lack) override {
        LogLine("Mission volume %s lacks %s", mission.Volume->GetMissionId().GetName().Get(), lack);
    }

    // Only a reference, so the mission must outlive this object. HasWhatItNeeds keeps the object
    // just for the length of one check.
    const MissionTemplate_G& mission;
};

} // namespace

bool HasWhatItNeeds(const MissionTemplate_G& mission) {
    NeedsInLevel needs(mission);
    MissionInfo_G::Of(mission.Type).CheckNeeds(needs);
    return needs.AreMet();
}
