/*
 * Leads the hero from one pick-up to the next and then to the first end volume. Each pick-up makes
 * UpdateCollectVisibility count again what is taken and unveil the next few things, and the result
 * goes to the HUD and the text variable. `collected` and `total` together decide where guidance
 * points, which hints are forbidden and, if everything is needed, whether the way out counts.
 * `total` has to be set before the first count, because the number left is derived from it.
 */
#include "Mission_Tutorial.h"
#include "CheckpointVolAgent_G.h"
#include "Console_Z.h"
#include "Counting_G.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "EvenementVolAgent_G.h"
#include "Flags_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "QueryMasks.h"
#include "TextVariables_G.h"
#include <algorithm>

namespace {

constexpr Words_G TutorialWords({{"MISSIONRAFT"}, {"NEEDALLCOLLECT"}, {"VISIBLECOLLECT"}});

constexpr Name_Z LastHint("TT_TOVAL");
constexpr s32 UsuallyVisible = 3;
constexpr f32 FirstReminder = 300, LaterReminders = 120; ///< seconds without a pick-up

} // namespace

// ---- Lifecycle

void Mission_Tutorial::TellWords(WordList_G& words) { words.Add(TutorialWords); }

void Mission_Tutorial::CheckNeeds(MissionNeeds_G& needs) { needs.EndVolume(); }

void Mission_Tutorial::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    const Node_Z* node = GetVolumeNode();
    onRaft = Says(node, TutorialWords["MISSIONRAFT"]);
    needsAll = Says(node, TutorialWords["NEEDALLCOLLECT"]);
    const std::optional<EditorLine> visible = EXT_Getparameter(node, TutorialWords["VISIBLECOLLECT"]);
    // A line without a number counts as no line, so both give 3. With 0, everything that isn't
    // taken is hidden.
    nbVisible = visible && visible->Has(1) ? visible->Int(1) : UsuallyVisible;
    total = GetNbObjectsCloned(CollectableClass, true);
    idleTime = 0;
    reminderDelay = FirstReminder;
    SetLastHintDone(false);

    if (restart) {
        PutHeroBack();
    } else {
        // Only a first set-up resets the things. A restart skips this, so what was taken stays
        // taken.
        LayOutCollectables();
        if (const Player_G* hero = Hero()) SetRestartPlace(hero->GetNode().Get());
    }
    // Has to follow LayOutCollectables, which shows everything below the volume. This hides again
    // what lies beyond the first few.
    UpdateCollectVisibility(true);
    UpdateInterface(nullptr);
}

void Mission_Tutorial::UpdateInterface(const Node_Z* taken) const {
    InGamePlayer_G* hud = HeroHud();
    if (!hud) return;
    DressCounter(hud->tutorial, Volume);
    hud->tutorial.SetValCollected(collected, total, taken);
}

void Mission_Tutorial::LayOutCollectables() const {
    Node_Z* top = GetVolumeNode();
    for (const Node_Z* node : CollectablesBelow(top))
        if (IT_COLLECT_G* item = IT_COLLECT_G::GetCollect(node)) item->Reset();
    ShowBelow(top);
}

// Time with frozen interactions doesn't count as idle. The first reminder comes after 300 seconds,
// the later ones after 120. A pick-up sets the idle time to 0 but leaves the delay, so after one
// reminder the wait stays at 120 seconds until the next set-up.
void Mission_Tutorial::Update(f32 dt, bool interactionsFrozen) {
    constexpr s32 ReminderText = 4099, ReminderSeconds = 12;
    if (!interactionsFrozen) idleTime += dt;
    if (idleTime <= reminderDelay) return;
    RunLine("AddInGameTextInfos %d %d", ReminderText, ReminderSeconds);
    idleTime = 0;
    reminderDelay = LaterReminders;
}

void Mission_Tutorial::CleanMission() {
    MissionTemplate_G::CleanMission();
    for (Node_Z* node : CollectablesBelow(GetVolumeNode())) node->Hide(true);
    TextVariables().RemoveTextVariable(Name_Z(NbLeftVariable));
}

// ---- Collecting

void Mission_Tutorial::GameReseted() {
    if (!Started) return;
    UpdateCollectVisibility(true);
    UpdateInterface(nullptr);
}

// Taken things inside the visible stretch use up room. With 6 things, 3 visible, and numbers 0 and
// 2 taken, the stretch runs from 1 to 3: numbers 1 and 3 are shown, 4 and 5 are hidden.
void Mission_Tutorial::UpdateCollectVisibility(bool first) {
    const DynArray_Z<Node_Z*> row = CollectablesBelow(GetVolumeNode());
    collected = s32(std::ranges::count_if(row, IsTaken));
    String_Z<16> left;
    left.Sprintf("%d", total - collected);
    TextVariables().AddTextVariable(Name_Z(NbLeftVariable), left);
    if (nbVisible < 0) return;

    const s32 firstFree = s32(std::ranges::find_if_not(row, IsTaken) - row.begin());
    for (s32 i = firstFree; i < row.GetSize(); ++i) {
        Node_Z& node = *row[i];
        if (IsTaken(&node)) continue;
        if (i - firstFree >= nbVisible) {
            node.Hide(true);
        } else if (first || node.HasFlag(NodeFlag::Hidden)) {
            // Unless `first` is set, only hidden things get here, so those already in view don't
            // appear anew at each pick-up.
            if (IT_COLLECT_G* item = IT_COLLECT_G::GetCollect(&node)) item->CollectAppear(first);
            node.UnHide(true);
        }
    }
}

void Mission_Tutorial::CollectedObject(IT_COLLECT_G& item, Player_G* player) {
    if (!Started) return;
    const s32 before = collected;
    UpdateCollectVisibility(false);
    // If nothing new is counted, he has taken something else, such as a glow. That doesn't fly to the counter.
    UpdateInterface(collected > before ? item.GetNode().Get() : nullptr);
    idleTime = 0;
    if (PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr)
        mover->WantGroupDialog(Name_Z("COLLECT_STAR"));
    if (collected == total) SetLastHintDone(true);
}

void Mission_Tutorial::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    if (Started && IsFirstEnd(end) && (!needsAll || collected == total)) MissionSuccess();
}

// ---- Guidance

bool Mission_Tutorial::GetMissionSmelloObjectif(Vec3f& out) const {
    if (collected >= total) return GetPositionOf(GetEndNode(), out);
    const DynArray_Z<Node_Z*> row = CollectablesBelow(GetVolumeNode());
    const auto next = std::ranges::find_if_not(row, IsTaken);
    return GetPositionOf(next != row.end() ? *next : nullptr, out);
}

// Direct children of the mission's volume are forbidden once everything is collected. Of the other
// event volumes only TT_TOVAL is forbidden, whatever the count.
bool Mission_Tutorial::EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const {
    const Node_Z* node = volume.GetNode().Get();
    if (!node) return false;
    return Volume && node->GetParent() == GetVolumeNode() ? collected == total : node->GetName() == LastHint;
}

void Mission_Tutorial::SetLastHintDone(bool done) const {
    const Node_Z* node = GetNodeInMap(LastHint);
    if (auto* hint = AgentOf<EvenementVolAgent_G>(node)) hint->SetDone(done);
}

// ---- On a raft

void Mission_Tutorial::PlayerEnterCheckPoint(Player_G&, CheckpointVolAgent_G& checkpoint) {
    if (onRaft) SetRestartPlace(checkpoint.GetNode().Get());
}

bool Mission_Tutorial::CancelCheckPoint(Creatures_G&) {
    if (!onRaft) return false;
    FadeIn(UsualFadeTime);
    PutHeroBack();
    ResetHeroCamera();
    SetUpMission(true);
    return true;
}

// Copies position and rotation instead of keeping the node, because the first place is the hero's
// own node, which moves with him. A null place leaves the last one in force.
void Mission_Tutorial::SetRestartPlace(const Node_Z* place) {
    if (!place) return;
    restartPosition = place->GetWorldTranslation();
    restartRotation = place->GetWorldRotation();
}

/// Puts him back. In deep water, he gets the nearest raft.
void Mission_Tutorial::PutHeroBack() const {
    constexpr f32 Above = 0.2f, Depth = 4;
    PlayerMove_G* mover = HeroMove();
    if (!mover) return;
    mover->SetMyPosAndRot(restartPosition, restartRotation);
    // The line starts 0.2 above his place, so that ground at exactly that height is still met, and
    // ends 3.8 below it. Liquid is added to the query so that the line can meet water too.
    const Segment_Z down = Segment_Z::Along(restartPosition + VEC3F_UP * Above, VEC3F_DOWN, Depth);
    ColLineResult_Z below;
    if (onRaft && mover->CastLine(down, below, SceneryGroundQuery.With(PrimitiveFlag::Liquid)) &&
        GroundKindOf(below.Flags) == GroundKind::DeepWater)
        mover->ForcePlayerOnNearestRaft(true);
}
