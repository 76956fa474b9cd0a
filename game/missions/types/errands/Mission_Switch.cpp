/*
 * Wins when one condition, chosen by a word in the volume's text, is met. SetUpMission reads it
 * into `rule` and gathers the enemies; what happens later depends on rule.kind. Conditions on the
 * hero are polled: the end volume's events only set inEndVolume, and Update combines it with
 * HasDoneItAtEnd. Conditions on dropped things and on enemies are tested when their event arrives,
 * in CarryingLanded, EnemyKilled and EnemyEnterEndMissionVolume. FindObjective follows the same
 * rule to point at what the hero needs next.
 */
#include "Mission_Switch.h"
#include "CollisionVol_Z.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "EnemyDummyGen.h"
#include "EnemyGenerator_G.h"
#include "IT_Carrying.h"
#include "InputPlatForm_Z.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "NodeTools_G.h"
#include "OverlapTests.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "States_G.h"
#include "Visitors_G.h"
#include <algorithm>

namespace {

using Kind = Mission_Switch::Kind;

/// The word for each `Kind`, in the order of that enum.
constexpr Word_G KindWords[] = {
    {"SWITCH_NOW"},
    {"SWITCH_ENTER"},
    {"SWITCH_POINTJUMP"},
    {"SWITCH_LANDPOINTJUMP"},
    {"SWITCH_ACTION"},
    {"SWITCH_CARRYOBJECT"},
    {"SWITCH_CARRYOBJECTNAME", Takes::Name},
    {"SWITCH_CARRYOBJECTNAMEACTION", Takes::Name},
    {"SWITCH_DROPOBJECTS"},
    {"SWITCH_KILLENEMIES"},
    {"SWITCH_ENEMYENTER"},
    {"SWITCH_ENEMYNAMEENTER", Takes::Name},
};
// ReadRule turns an index in this table into a Kind. The assertion only catches a different
// length, so a new word must also stand at the place of its enumerator.
static_assert(std::size(KindWords) == size_t(Kind::None));
constexpr Words_G LoadWords({{"DONTSTOPCARRYINGWHENSUCCESS"}, {"HIDECARRYINGWHENSUCCESS"}});

bool Bears(const Agent_Z& agent, const Name_Z& name) { return !name.IsNull() && ModelOf(NodeOf(&agent)) == name; }

EnemyDummyGen* DummyAt(const Node_ZHdl& node) {
    const EnemyGenerator_G* generator = EnemyGenerator();
    return generator && node.IsValid() ? generator->GetDummyForNode(node) : nullptr;
}

} // namespace

// ---- Setting up

void Mission_Switch::TellWords(WordList_G& words) {
    words.Add(KindWords);
    words.Add(LoadWords);
}

Mission_Switch::Rule Mission_Switch::ReadRule(const UserDefine_Z* text) {
    Rule read{.stopCarrying = !FindLine(text, LoadWords["DONTSTOPCARRYINGWHENSUCCESS"]),
              .hideCarried = FindLine(text, LoadWords["HIDECARRYINGWHENSUCCESS"]).has_value()};
    // The last matching line decides: SWITCH_ENTER followed by SWITCH_ACTION gives Action.
    for (const EditorLine& line : EditorLines(text))
        for (size_t kind = 0; kind < std::size(KindWords); ++kind)
            if (line.Is(KindWords[kind])) read.kind = Kind(kind), read.name = line.Name(1);
    return read;
}

// Direct children come first, then the nodes of the first node volume, up to its first invalid
// entry. The order matters, because EnemyEnter uses only enemies[0]. Nodes without a dummy are
// skipped, and so is whatever no longer fits.
Mission_Switch::Enemies Mission_Switch::GetEnemies(const MissionTemplate_G& mission) {
    Enemies found;
    const auto add = [&](const Node_ZHdl& node) {
        if (DummyAt(node) && !found.IsFull()) found.Add(node);
    };
    for (const Node_Z* son = mission.GetVolumeNode()->GetHeadSon(); son; son = son->GetNext())
        add(Node_ZHdl(son->GetHandle()));
    const VolumeAgent_Z* list = mission.GetVolumeId(0, NodeVolumes);
    for (s32 i = 0; list && list->GetNodeParam(i).IsValid(); ++i) add(list->GetNodeParam(i));
    return found;
}

void Mission_Switch::CheckNeeds(MissionNeeds_G& needs) {
    const Kind kind = ReadRule(needs.GetText()).kind;
    if (kind != Kind::Now && kind != Kind::DropObjects && kind != Kind::KillEnemies && kind != Kind::None)
        needs.EndVolume();
    if (kind == Kind::CarryObject || kind == Kind::DropObjects)
        needs.That(needs.HasLoad(), "a thing to carry below it");
    if (kind == Kind::KillEnemies || kind == Kind::EnemyEnter)
        needs.That(needs.HasEnemy(), "an enemy directly below it");
}

void Mission_Switch::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    rule = ReadRule(GetVolumeNode()->GetUserDefine());
    enemies = GetEnemies(*this);
    // An enemy beaten in an earlier attempt would still be Finished and count as beaten.
    // GetEnemies has just checked that each node has a dummy.
    if (rule.kind == Kind::KillEnemies)
        for (const Node_ZHdl& node : enemies) DummyAt(node)->StartAgain();
    BringBackEnemyToLure();
    ShowBelow(GetVolumeNode());
    // The stations of a heist are visible before they start, so the hero may already be in the end volume.
    const Node_Z* end = GetEndNode();
    inEndVolume = end && Hero() && IsVisitorOf(Agent_ZHdl(Hero()->GetHandle()), Node_ZHdl(end->GetHandle()));
}

// Restarts the enemy to lure if it is beaten. By name, the search ends at the first dummy of that
// kind that isn't Finished, and then nothing is restarted. If there are two and both are Finished,
// the second, as the last one found, starts again.
void Mission_Switch::BringBackEnemyToLure() const {
    EnemyDummyGen* lured = rule.kind == Kind::EnemyEnter && enemies.GetSize() > 0 ? DummyAt(enemies[0]) : nullptr;
    const EnemyGenerator_G* generator = rule.kind == Kind::EnemyNameEnter ? EnemyGenerator() : nullptr;
    for (s32 i = 0; EnemyDummyGen* dummy = generator ? generator->GetDummy(i) : nullptr; ++i) {
        if (dummy->GetKind() != rule.name) continue;
        lured = dummy;
        if (dummy->GetState() != DUMMY_STATES::Finished) break;
    }
    if (lured && lured->GetState() == DUMMY_STATES::Finished) lured->StartAgain();
}

// ---- What the hero does

void Mission_Switch::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (Won || !HeroMove()) return;
    // Kinds that depend on enemies or dropped things get no further, because HasDoneItAtEnd finds
    // no wanted load for them and answers false.
    if (rule.kind != Kind::Now && !(inEndVolume && HasDoneItAtEnd())) return;
    if (IT_Carrying* load = GetWantedLoad()) TakeLoad(*load);
    MissionSuccess();
}

bool Mission_Switch::HasDoneItAtEnd() const {
    const State state = HeroMove()->CurrentState;
    switch (rule.kind) {
    case Kind::Enter: return true;
    case Kind::PointJump: return state == State::WAITPOINTJUMP;
    case Kind::LandPointJump: return state == State::WAITPOINTJUMP || state == State::LANDPOINTJUMPJUMPEND;
    case Kind::Action: return HeroAction(Action::Context).pressed;
    case Kind::CarryObjectNameAction: return HeroMove()->IsInState(SP_USESTICK) && GetWantedLoad();
    default: return GetWantedLoad() != nullptr;
    }
}

IT_Carrying* Mission_Switch::GetWantedLoad() const {
    IT_Carrying* load = HeroMove() ? IT_Carrying::CarriedBy(*HeroMove()) : nullptr;
    if (!load) return nullptr;
    if (rule.kind == Kind::CarryObject) return Volume->CarryingUnderVolume(load) ? load : nullptr;
    const bool isByName = rule.kind == Kind::CarryObjectName || rule.kind == Kind::CarryObjectNameAction;
    return isByName && Bears(*load, rule.name) ? load : nullptr;
}

// For CarryObject, the hero lets go unless DONTSTOPCARRYINGWHENSUCCESS is there; a named thing he
// only lets go with HIDECARRYINGWHENSUCCESS. A thing that he keeps isn't passed to
// BringBackAtStart.
void Mission_Switch::TakeLoad(IT_Carrying& load) const {
    const bool isDropped = rule.kind == Kind::CarryObject ? rule.stopCarrying : rule.hideCarried;
    if (isDropped) load.StopCarryObject(false, false);
    if (rule.hideCarried) load.TakeAway();
    if (Node_Z* node = load.GetNode().Get(); node && (isDropped || rule.hideCarried)) Volume->BringBackAtStart(*node);
}

void Mission_Switch::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    // Update reads the flag, so the hero may enter first and fulfil the condition later.
    if (IsFirstEnd(end)) inEndVolume = true;
}

void Mission_Switch::ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    if (IsFirstEnd(end)) inEndVolume = false;
}

// ---- What things and enemies do

void Mission_Switch::CarryingLanded(IT_Carrying& thing) {
    // Each landing tests all things again, so their order doesn't matter, and one that has been
    // moved out of its zone blocks the win.
    if (rule.kind != Kind::DropObjects || !Volume->CarryingUnderVolume(&thing) || !CheckEveryCarrying()) return;
    for (const MissionVolumeAgent_G::CarryingInfo_G& info : Volume->GetCarryings())
        if (Node_Z* node = NodeOf(info.thing.Get())) Volume->BringBackAtStart(*node);
    MissionSuccess();
}

bool Mission_Switch::CheckEveryCarrying() const {
    return std::ranges::all_of(Volume->GetCarryings(), [](const MissionVolumeAgent_G::CarryingInfo_G& info) {
        const Node_Z *zone = info.zone.Get(), *thing = NodeOf(info.thing.Get());
        // A thing without a zone has no place to reach and counts as done. With a zone, a missing
        // thing fails, and only the thing's position has to be in the box, not its whole shape.
        if (!zone) return true;
        Box_Z box;
        return thing && CollisionVol_Z::Of(zone)->GetVolumeBox(zone, 0, box) > 0 &&
               PointVsBox(thing->GetWorldTranslation(), box);
    });
}

const Node_Z* Mission_Switch::FindUnbeatenEnemy() const {
    // A node whose dummy is gone counts as beaten.
    for (const Node_ZHdl& node : enemies)
        if (DummyAt(node) && DummyAt(node)->GetState() != DUMMY_STATES::Finished) return node.Get();
    return nullptr;
}

void Mission_Switch::EnemyKilled(Creatures_G&) {
    if (rule.kind == Kind::KillEnemies && !FindUnbeatenEnemy()) MissionSuccess();
    // While the mission goes on, a lure that was killed comes back, or there might be nothing left
    // to bring to the end volume.
    if (!Won) BringBackEnemyToLure();
}

void Mission_Switch::EnemyEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& enemy) {
    if (!IsFirstEnd(end)) return;
    const EnemyDummyGen* first = enemies.GetSize() > 0 ? DummyAt(enemies[0]) : nullptr;
    // EnemyEnter wants the very agent of the first dummy; EnemyNameEnter takes any enemy with the
    // right model.
    if (rule.kind == Kind::EnemyEnter && first && first->GetAgent().Get() == &enemy) MissionSuccess();
    if (rule.kind == Kind::EnemyNameEnter && Bears(enemy, rule.name)) MissionSuccess();
}

// ---- The trail of smell

const Node_Z* Mission_Switch::FindObjective() const {
    const Node_Z* end = GetEndNode();
    switch (rule.kind) {
    case Kind::Now:
    case Kind::DropObjects:
    case Kind::None: return nullptr;
    case Kind::KillEnemies: return FindUnbeatenEnemy();
    // The trail leads to the thing first and, once the hero carries it, to the end volume.
    case Kind::CarryObjectName: return GetWantedLoad() ? end : NodeOf(IT_Carrying::GetFirstActiveCarrying(rule.name));
    case Kind::CarryObject:
        if (GetWantedLoad()) return end;
        for (const MissionVolumeAgent_G::CarryingInfo_G& info : Volume->GetCarryings())
            if (IsShown(info.thing.Get())) return NodeOf(info.thing.Get());
        return nullptr;
    default: return end;
    }
}

bool Mission_Switch::GetMissionSmelloObjectif(Vec3f& out) const { return GetPositionOf(FindObjective(), out); }
