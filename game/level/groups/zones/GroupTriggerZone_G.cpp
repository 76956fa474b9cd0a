/*
 * Forms a group of creatures from one prototype in the level, and freezes, thaws, hides or shows
 * all of it at once. Joining a game reads the distances and the box, then calls FormGroup,
 * InitialParameters and Activate in this order, because a behaviour can only start on a mover that
 * is already enlisted. A reset keeps the members and just starts them again. The switches share
 * three flags, which record what the members were last told.
 */
#include "GroupTriggerZone_G.h"
#include "CollisionVol_Z.h"
#include "CreaturesGroupMove_G.h"
#include "EditorText_G.h"
#include "Game_Z.h"
#include "Log_Z.h"
#include "Random_Z.h"

static constexpr s32 PrototypeLink = 0, CountParam = 0;

static constexpr Words_G ZoneWords({{"HIDE_DIST", Takes::Number}, {"DEACTIVATE_DIST", Takes::Number}});

void GroupTriggerZone_G::TellWords(WordList_G& words) { words.Add(ZoneWords); }

// ---- Lifecycle

void GroupTriggerZone_G::Init() {
    VolumeAgent_Z::Init();
    Start();
}

void GroupTriggerZone_G::Start() {
    DeactivateAllBehaviors();
    // hiddenByOwner is left alone on purpose: Reset passes it to HideManagement again.
    moveDeactivated = moveHidden = false;
    memberCount = 0;
}

void GroupTriggerZone_G::RegisterWithGame(const Game_ZHdl& newGame) {
    constexpr f32 UsualHideDistance = 6, UsualDeactivateDistance = 3;
    VolumeAgent_Z::RegisterWithGame(newGame);
    const CollisionVol_Z* volume = GetVolume();
    // Without a volume there is no box to live in, so no group is formed.
    if (!volume || !newGame.IsValid()) return;
    const auto read = [this](const Word_G& word, f32 usual) {
        const auto line = EXT_Getparameter(GetNode().Get(), word);
        return line ? line->Number(1) : usual;
    };
    hideDistance = read(ZoneWords["HIDE_DIST"], UsualHideDistance);
    deactivateDistance = read(ZoneWords["DEACTIVATE_DIST"], UsualDeactivateDistance);
    volume->GetVolumeBox(GetNode().Get(), 0, zoneBox);

    FormGroup();
    InitialParameters();
    Activate();
}

void GroupTriggerZone_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // The movers leave while their agents still exist. The first member isn't in copies, so it
    // stays in the level when the copies are deleted.
    StartEach(members, [](CreaturesGroupMove_G& mover) { mover.Leave(); });
    if (Game_Z* left = oldGame.Get())
        for (const Agent_ZHdl& copy : copies) left->DeleteAgentOfSystemObject(copy);
    copies.Flush();
    members.Flush();
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

void GroupTriggerZone_G::Reset() {
    VolumeAgent_Z::Reset();
    inside.KeepVisitorsOf(GetNode());
    Start();
    InitialParameters();
    // Also needed when the owner doesn't hide the group: it then shows and thaws the members, to
    // match the flags that Start has cleared.
    HideManagement(hiddenByOwner);
    Activate();
}

bool GroupTriggerZone_G::MarkHandles() {
    if (!VolumeAgent_Z::MarkHandles()) return false;
    ForEachMember([](GroupAgent_G& member) { member.MarkHandles(); });
    return true;
}

void GroupTriggerZone_G::Entering(const Agent_ZHdl& agent) {
    VolumeAgent_Z::Entering(agent);
    Inside(agent);
}

// ---- Forming the group

void GroupTriggerZone_G::Complain(const char* what) const {
    LogLine("Group %s: %s", GetNode().Get()->GetDebugName(), what);
}

void GroupTriggerZone_G::FormGroup() {
    const Node_Z* prototype = GetNodeParam(PrototypeLink).Get();
    GroupAgent_G* first = AgentOf<GroupAgent_G>(prototype);
    if (!first || !first->GetMover()) return Complain("its link 0 isn't a GroupAgent_G");
    // A prototype can serve one zone only, since its mover holds a single zone.
    if (first->GetMover()->GetZone()) return Complain("its link 0 belongs to another group");
    memberKind = prototype->GetObject()->GetName();
    // A subclass may have set the count already, as the pigeons do. Otherwise float 0 decides,
    // without its fraction: 5.9 gives 5.
    if (memberCount == 0) memberCount = TruncToS32(GetFloatParam(CountParam));
    if (memberCount <= 0) return;
    // The prototype is member 0 and counts towards the size. For a count of 5, AddCopies starts at
    // index 1 and makes 4 copies.
    Enlist(members, *first);
    AddCopies(members, memberCount);
}

void GroupTriggerZone_G::AddCopies(Members& list, s32 count) {
    // The name is null until FormGroup has accepted a link 0. A subclass may call this after
    // FormGroup has given up.
    if (memberKind.IsNull()) return;
    // A count above the limit isn't cut down to it: no copy is made, and the list stays as it is.
    if (count > MaxMembers) return Complain("it asks for too many members");
    for (s32 i = list.GetSize(); i < count; ++i) {
        const Agent_ZHdl copy = GetGame().Get()->CreateAgentForSystemObject(memberKind, memberKind, NodeFlag::Collides);
        GroupAgent_G* member = AgentCast<GroupAgent_G>(copy.Get());
        // Recorded before the check below, so that a copy of the wrong class is still deleted when
        // the zone leaves the game.
        if (copy.IsValid()) copies.Add(copy);
        if (!member || !member->GetMover()) return Complain("no library has a copy of its link 0");
        Enlist(list, *member);
    }
}

void GroupTriggerZone_G::Enlist(Members& list, GroupAgent_G& member) {
    // Taken before the member is added, so it equals the member's place in the list. The mover
    // keeps this index to ask the zone about itself.
    const s32 index = list.GetSize();
    Node_Z& body = *member.GetNode().Get();
    list.Add(GroupAgent_GHdl(member.GetHandle()));
    body.DisableFlag(NodeFlag::Collides);
    SetNodePosition(body, index);
    member.GetMover()->Join(*this, index);
}

// ---- Places

Vec3f GroupTriggerZone_G::GetPosition() const {
    const Node_Z* place = GetNode().Get();
    return place ? place->GetWorldTranslation() : VEC3F_NULL;
}

Vec3f GroupTriggerZone_G::GetPointInBox(const Vec3f& local) const {
    const CollisionVol_Z* volume = GetVolume();
    return volume ? volume->GetWorldFromLocal(GetNode().Get(), local, 0) : GetPosition();
}

Vec3f GroupTriggerZone_G::GetPointOnGround(f32 x, f32 z) const {
    const Vec3f point = GetPointInBox({x, 0, z});
    // Only x and z come from the box. The height is the node's, however the box is placed.
    return {point.x, GetPosition().y, point.z};
}

Vec3f GroupTriggerZone_G::GetDestination() const {
    const Node_Z* chosen = GetNode().IsValid() ? GetNode().Get()->GetHeadSon() : nullptr;
    if (!chosen) return GetPosition();
    // The children form a linked list, so they are counted before one is drawn. With three
    // children at most two steps follow, and chosen can't run off the end.
    s32 sons = 0;
    for (const Node_Z* son = chosen; son; son = son->GetNext()) ++sons;
    for (s32 skipped = Alea(0, sons - 1); skipped > 0; --skipped) chosen = chosen->GetNext();
    return chosen->GetWorldTranslation();
}

void GroupTriggerZone_G::SetNodePosition(Node_Z& member, s32 index) const {
    constexpr f32 Lowest = 0.5f, Apart = 0.2f;
    // Stacks the members above the zone's node: member 0 at 0.5, member 1 at 0.7, member 5 at 1.5.
    member.SetFromWorldTrans(GetPosition() + VEC3F_UP * (Lowest + Apart * f32(index)));
    member.Update();
}

// ---- The whole group

void GroupTriggerZone_G::ForEach(const Members& list, MemberAction act) {
    for (const GroupAgent_GHdl& handle : list)
        if (GroupAgent_G* member = handle.Get()) act(*member);
}

bool GroupTriggerZone_G::HideManagement(bool hide) {
    hiddenByOwner = hide;
    if (hide) {
        ForEachMember([](GroupAgent_G& member) { member.Freeze(), member.Hide(); });
    } else {
        // Forget that the player was far away. If he still is, a swarm soon stops or hides its members again.
        moveDeactivated = moveHidden = false;
        ForEachMember([](GroupAgent_G& member) { member.Show(), member.Thaw(); });
    }
    return true;
}

bool GroupTriggerZone_G::Switch(bool& current, bool on, MemberAction act) {
    // While the owner hides the group, the flag isn't changed either, so it never records
    // something that the members weren't told.
    if (current == on || hiddenByOwner) return false;
    current = on;
    ForEachMember(act);
    return true;
}

bool GroupTriggerZone_G::DeactivateGroupMove() {
    return Switch(moveDeactivated, true, [](GroupAgent_G& member) { member.Freeze(); });
}

bool GroupTriggerZone_G::ActivateGroupMove() {
    return Switch(moveDeactivated, false, [](GroupAgent_G& member) { member.Thaw(); });
}

bool GroupTriggerZone_G::HideGroupMove() {
    // This freezes the members but doesn't set moveDeactivated. Since ActivateGroupMove thaws only
    // when that flag is set, a caller must also call DeactivateGroupMove, or the members stay
    // frozen after they are shown again.
    return Switch(moveHidden, true, [](GroupAgent_G& member) { member.Freeze(), member.Hide(); });
}

bool GroupTriggerZone_G::UnHideGroupMove() {
    return Switch(moveHidden, false, [](GroupAgent_G& member) { member.Show(); });
}
