// Functions that the types of missions use: for the nodes under their volume, the hero, a fixed camera and sounds.
#include "CInputDef_G.h"
#include "CameraMove_G.h"
#include "CollisionVol_Z.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "LevelWalk_G.h"
#include "MaterialAnim_Z.h"
#include "MissionTemplate_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "RtcAgent_Z.h"
#include "RtcPlayer_Z.h"
#include "ScriptExternals_G.h"

namespace {

using Found = DynArray_Z<Node_Z*, 16>;

// Null for `top` gives an empty list, so callers pass GetVolumeNode() without testing it. When not
// `recursive`, only the direct children are visited, in their order under `top`, and `top` itself
// is never offered to `matches`. The indices of the functions below are positions in this list.
template <class Matches>
Found Gather(const Node_Z* top, bool recursive, Matches matches) {
    Found found;
    const auto visit = [&](Node_Z& node) {
        if (matches(node)) found.Add(&node);
    };
    if (top && recursive) WalkBelow(*top, visit);
    if (top && !recursive)
        for (Node_Z* son = top->GetHeadSon(); son; son = son->GetNext()) visit(*son);
    return found;
}

// A negative index, or one past the end, gives null, so index 0 of an empty list is a valid
// question.
Node_Z* At(const Found& found, s32 index) { return index >= 0 && index < found.GetSize() ? found[index] : nullptr; }

Found SonsNamed(const Node_Z* top, const Name_Z& name) {
    return Gather(top, false, [&](const Node_Z& son) { return son.GetName() == name; });
}

Found Clones(const Node_Z* top, const Name_Z& cls, bool recursive) {
    return Gather(top, recursive, [&](const Node_Z& node) { return IsCloned(&node, cls); });
}

// HasAgentClass fills `named`, so it must come before the comparison. The name must be equal: a
// volume of a derived class doesn't count. A volume without an agent is left out, and those after
// it move up: if the first of three has none, the second gets index 0.
Found Volumes(const Node_Z* top, const Name_Z& cls) {
    return Gather(top, false, [&](const Node_Z& son) {
        Name_Z named;
        const CollisionVol_Z* volume = CollisionVol_Z::Of(&son);
        return volume && volume->HasAgentClass(named) && named == cls && son.GetAgent().IsValid();
    });
}

} // namespace

// ---- Nodes under the volume

Node_Z* MissionTemplate_G::GetVolumeNode() const { return Volume ? Volume->GetNode().Get() : nullptr; }

s32 MissionTemplate_G::GetNbObjectSon(const Name_Z& name) const { return SonsNamed(GetVolumeNode(), name).GetSize(); }

Node_Z* MissionTemplate_G::GetObjectSonId(const Name_Z& name, s32 index) const {
    const Node_Z* top = GetVolumeNode();
    // The index goes down only at a son with the right name, because `&&` skips the rest for
    // others. With index 1, the first match lowers it to 0 and the second is returned. A negative
    // index never meets 0, so the answer is null.
    for (Node_Z* son = top ? top->GetHeadSon() : nullptr; son; son = son->GetNext())
        if (son->GetName() == name && index-- == 0) return son;
    return nullptr;
}

s32 MissionTemplate_G::GetNbObjectsCloned(const Name_Z& cls, bool recursive) const {
    return Clones(GetVolumeNode(), cls, recursive).GetSize();
}

Node_Z* MissionTemplate_G::GetObjectClonedId(const Name_Z& cls, s32 index, bool recursive) const {
    return At(Clones(GetVolumeNode(), cls, recursive), index);
}

s32 MissionTemplate_G::GetNbVolume(const Name_Z& cls) const { return Volumes(GetVolumeNode(), cls).GetSize(); }

VolumeAgent_Z* MissionTemplate_G::GetVolumeId(s32 index, const Name_Z& cls) const {
    return AgentOf<VolumeAgent_Z>(At(Volumes(GetVolumeNode(), cls), index));
}

// Contains answers the position in the list, or -1. The list is gathered as in GetVolumeId, so the
// two functions agree on the index as long as no volume gains or loses its agent in between.
s32 MissionTemplate_G::GetIdFromVolume(const Agent_Z& volume, const Name_Z& cls) const {
    return Volumes(GetVolumeNode(), cls).Contains(volume.GetNode().Get());
}

Node_Z* MissionTemplate_G::GetEndNode() const { return At(Volumes(GetVolumeNode(), EndVolumes), 0); }

// Each of the two nodes may be null on its own, so callers test both. Index 0 looks for
// CAMERA_POS, index 2 for CAMERA_POS2.
MissionTemplate_G::CameraSons MissionTemplate_G::GetCameraSons(s32 index) const {
    const auto son = [&](const char* stem) { return GetObjectSonId(Name_Z(CameraSonName(stem, index)), 0); };
    return {son("CAMERA_POS"), son("CAMERA_TARGET")};
}

Node_Z* MissionTemplate_G::FindNode(const Name_Z& name) const {
    Node_Z* top = GetVolumeNode();
    return top ? top->GetByName(name, false).Get() : nullptr;
}

// The list holds handles, not pointers, so that a mission can keep it; NodeAt turns an entry back
// into a node.
MissionTemplate_G::Nodes MissionTemplate_G::GetSonsOf(const Name_Z& name) const {
    Nodes sons;
    const Node_Z* parent = FindNode(name);
    for (Node_Z* son = parent ? parent->GetHeadSon() : nullptr; son; son = son->GetNext())
        sons.Add(Node_ZHdl(son->GetHandle()));
    return sons;
}

MissionTemplate_G::Nodes MissionTemplate_G::GetLinksOf(const Name_Z& name) const {
    Nodes links;
    const CollisionVol_Z* volume = CollisionVol_Z::Of(FindNode(name));
    // No count limits this loop: it ends at the first link that isn't valid. With the links A,
    // empty, B, the list holds only A.
    for (s32 i = 0; volume && volume->GetNodeParam(i).IsValid(); ++i) links.Add(volume->GetNodeParam(i));
    return links;
}

Node_Z* MissionTemplate_G::NodeAt(const Nodes& nodes, s32 index) {
    return index >= 0 && index < nodes.GetSize() ? nodes[index].Get() : nullptr;
}

Material_ZHdl MissionTemplate_G::GetMaterial(s32 index) const {
    // The volume's entry is an animation, and the material is taken from that. Without a volume or
    // an animation, the handle is empty.
    const MaterialAnim_Z* animation = Volume ? Volume->GetMaterial(index).Get() : nullptr;
    return animation ? animation->GetMaterial() : Material_ZHdl();
}

World_Z* MissionTemplate_G::GetWorld() const {
    if (const Node_Z* node = GetVolumeNode()) return node->GetWorld();
    const Game_Z* game = gData.GameMgr->GetGame(0);
    return game ? game->GetWorld().Get() : nullptr;
}

Node_Z* MissionTemplate_G::GetNodeInMap(const Name_Z& name) const {
    // The test of Volume matters, because GetWorld falls back to the first game's world. Without
    // it, a mission that has no volume would search that world.
    const World_Z* world = Volume ? GetWorld() : nullptr;
    return world ? world->GetNodeByName(name).Get() : nullptr;
}

bool MissionTemplate_G::HideUnHideObjectInRtc(const Name_Z& cutscene, const Name_Z& name, bool show) {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    for (s32 slot = 0; game && slot < game->GetNbRtc(); ++slot) {
        const RtcAgent_Z* agent = game->GetRtc(slot).Get();
        // The player stays null for the slots of other cutscenes, which skips the loop over nodes.
        const RtcPlayer_Z* player = agent && agent->GetRtcName() == cutscene ? agent->GetPlayer().Get() : nullptr;
        for (s32 i = 0; player && i < player->GetNbNode(); ++i) {
            Node_Z* node = player->GetNode(i).Get();
            // A node that the cutscene doesn't own is passed over even if its name matches. The
            // search then goes on, also in later slots with the same cutscene.
            if (!node || !player->OwnsNode(i) || node->GetName() != name) continue;
            show ? node->UnHide(false) : node->Hide(false);
            return true;
        }
    }
    return false;
}

// ---- The first player

Player_G* MissionTemplate_G::Hero() { return MainPlayer(); }
PlayerMove_G* MissionTemplate_G::HeroMove() { return Hero() ? Hero()->GetPlayerMove() : nullptr; }
InGamePlayer_G* MissionTemplate_G::HeroHud() { return Hero() ? Hero()->GetPlayerHud() : nullptr; }
CameraMove_G* MissionTemplate_G::HeroCamera() { return Hero() ? CameraMove_G::Of(Hero()->GetGame().Get()) : nullptr; }

const InputAction_Z& MissionTemplate_G::HeroAction(Action action) {
    // It is static because the function returns a reference, which must outlive the call.
    static constexpr InputAction_Z Idle{};
    return Hero() ? Hero()->GetAction(action) : Idle;
}

bool MissionTemplate_G::SetFixCamera(s32 index, f32 positionSmooth, f32 targetSmooth) {
    const auto [eye, target] = GetCameraSons(index);
    // Volume needs no test of its own: without a volume both nodes are null, and `||` stops before
    // Options is read. On failure, cameraTurn keeps its old value.
    if (!eye || !target ||
        !ForceHeroCamera(Node_ZHdl(eye->GetHandle()), Node_ZHdl(target->GetHandle()), Volume->Options.CameraFocal,
                         positionSmooth, targetSmooth))
        return false;
    // The new number is one above the highest of all missions in the list: with 0, 3 and 1, this
    // mission gets 4. ReleaseFixCamera compares these numbers to learn who took the camera last.
    s32 last = 0;
    for (const MissionTemplate_G* mission : Missions().GetMissions()) last = Max(last, mission->cameraTurn);
    cameraTurn = last + 1;
    return true;
}

bool MissionTemplate_G::HasFixCamera() const {
    const auto [eye, target] = GetCameraSons(0);
    return eye && target;
}

void MissionTemplate_G::ReleaseFixCamera() const {
    if (!HasFixCamera()) return;
    MissionTemplate_G* latest = nullptr;
    // Starting from 0 leaves out missions that never took the camera. If this mission has 5 and
    // two others that are running have 3 and 4, the one with 4 is chosen. It gets the camera back
    // at its nodes of index 0, without smoothing, and SetFixCamera gives it a new number.
    for (MissionTemplate_G* other : Missions().GetMissions())
        if (other != this && other->Started && other->HasFixCamera() &&
            other->cameraTurn > (latest ? latest->cameraTurn : 0))
            latest = other;
    if (!latest) return ReleaseHeroCamera();
    // Of the other missions that are running, `latest` was the last to take the camera. If this mission has taken it
    // since then, give it back. Otherwise, `latest` still has it.
    if (latest->cameraTurn < cameraTurn) latest->SetFixCamera(0);
}

// ---- Sounds

void MissionTemplate_G::SetSoundNode(const char* name) {
    // Call this before CreateSoundAgent, since an agent that exists already isn't moved. If the
    // name isn't found, the handle is emptied, and the sound comes from the volume's node instead.
    const Node_Z* node = FindNode(Name_Z(name));
    soundNode = node ? Node_ZHdl(node->GetHandle()) : Node_ZHdl();
}

void MissionTemplate_G::CreateSoundAgent(const char* cls) {
    if (const Node_Z* place = soundNode.IsValid() ? soundNode.Get() : GetVolumeNode())
        CreateSoundAgentAt(cls, place->GetWorldTranslation());
}

// The position is read once, so the agent is placed where the hero stands now. Without a hero,
// nothing is made and an earlier agent stays.
void MissionTemplate_G::CreateSoundAgentOnPlayer(const char* cls) {
    if (const PlayerMove_G* hero = HeroMove()) CreateSoundAgentAt(cls, hero->GetPos());
}

// A mission has one sound agent at most: the handle can hold only one, so the old agent must be
// deleted before it is overwritten.
void MissionTemplate_G::CreateSoundAgentAt(const char* cls, const Vec3f& position) {
    constexpr f32 Near = 100, Far = 200; // in units; far enough for the sound to be heard all over the level
    DestroySoundAgent();                 // the agent of the last attempt
    Game_Z* game = gData.GameMgr->GetGame(0);
    if (game) soundAgent = game->CreateAgentForSystemObject(Name_Z(cls), Name_Z(cls), NodeFlag::Collides);
    Agent_Z* agent = soundAgent.Get();
    // After a failed creation, PlaySound and StopSound do nothing.
    if (!agent) return;
    agent->EnableFlag(AgentFlag::Sounds | AgentFlag::KeptBySuspend);
    // The node gets its place and its distances before the agent is restored and activated, so
    // that the agent begins at `position`.
    Node_Z& node = *agent->GetNode().Get();
    node.SetFromWorldTrans(position);
    node.SetSoundDistances(Near, Far);
    node.Changed();
    node.Update();
    agent->Restore();
    agent->Activate();
}

void MissionTemplate_G::DestroySoundAgent() {
    const Agent_Z* agent = soundAgent.Get();
    // The agent is deleted by the game it belongs to. The handle is emptied in any case, so a
    // second call does nothing.
    if (Game_Z* game = agent ? agent->GetGame().Get() : nullptr) game->DeleteAgentOfSystemObject(soundAgent);
    soundAgent = {};
}

void MissionTemplate_G::PlaySound(s32 sound) const {
    if (Agent_Z* agent = soundAgent.Get()) agent->SetSound(sound);
}

void MissionTemplate_G::StopSound(s32 sound) const {
    if (Agent_Z* agent = soundAgent.Get()) agent->StopSound(sound);
}

bool MissionTemplate_G::GetSoundIsPlaying(s32 sound) const {
    return soundAgent.IsValid() && soundAgent.Get()->GetSoundIsPlaying(sound);
}
