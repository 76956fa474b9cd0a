/*
 * Links an agent with its node in both directions and passes its sound calls on to the sound
 * manager. UseNode sets the links and looks up the sound table once, so the Sounds flag must be
 * set before it; the sound functions then only pass on that table's number. UnRegisterFromGame
 * undoes the links, while Reset keeps node, game and table.
 */
#include "Agent_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "SoundManager_Z.h"

void Agent_Z::Init() { ActivateCategory(cat_default); }

void Agent_Z::UseNode(const Node_ZHdl& newNode) {
    node = newNode;
    if (Node_Z* used = node.Get()) used->SetAgent(Agent_ZHdl(GetHandle()));
    if (HasFlag(AgentFlag::Sounds)) soundTable = FindTableOfObject(gData.SoundMgr);
}

s32 Agent_Z::FindTableOfObject(ClassNameResManager_Z* manager) const {
    const Node_Z* used = node.Get();
    const Object_Z* object = used ? used->GetObject() : nullptr;
    s32 found = -1;
    if (!manager || !object) return -1;
    // A table of sounds or animations has two names: the object's own name, and its name in the handle table.
    if (!manager->GetClassID(object->GetName(), gData.ClassMgr->GetHandleName(object->GetHandle()), found, false))
        return -1;
    return found;
}

void Agent_Z::UnRegisterFromGame(const Game_ZHdl&) {
    // The sounds must stop first, while `node` still names the node; the next two lines cut the
    // links.
    StopSoundOnNode(node);
    if (Node_Z* used = node.Get()) used->SetAgent(Agent_ZHdl());
    node = Node_ZHdl();
    game = Game_ZHdl();
    FlushAllMessages(true);
}

void Agent_Z::Reset() {
    FlushAllMessages(true);
    ResetAllBehaviorsExceptCategories(keptCategories);
    DisableFlag(AgentFlag::Thrown);
    ActivateCategory(cat_default);
}

// A node without an object is never masked, nor is a type outside 0 to 31, for which the mask has
// no bit. With typeMask 4, only type 2 is masked: 4 >> 2 & 1 is 1.
static bool IsMasked(const Object_Z* object, u32 typeMask) {
    constexpr u32 MaskBits = 32;
    return object && u32(object->GetGeometryType()) < MaskBits && (typeMask >> object->GetGeometryType() & 1);
}

void Agent_Z::RecurseMsg(Node_Z* top, s32 id, f32 param, u32 typeMask, bool brothers) {
    const Node_Z* end = brothers && top ? top->GetParent() : top;
    // A masked node only misses the message itself; the walk still goes on to its descendants.
    for (; top; top = top->GetFollowing(end)) {
        if (!IsMasked(top->GetObject(), typeMask)) Send(id, AgentOf(top), param);
    }
}

// ---- Sounds

void Agent_Z::SetSound(s32 sound, Node_Z* from, BoneNode_Z* bone, u32 flags) {
    gData.SoundMgr->PlaySoundInClass(SoundNode(from), soundTable, sound, flags, bone);
}

void Agent_Z::SetSoundPitchRatio(s32 sound, f32 ratio, Node_Z* from, BoneNode_Z* bone) {
    gData.SoundMgr->SetPitchRatioInClass(SoundNode(from), soundTable, sound, ratio, bone);
}

void Agent_Z::SetSoundVolumeFactor(s32 sound, f32 factor, Node_Z* from, BoneNode_Z* bone) {
    gData.SoundMgr->SetVolumeFactorInClass(SoundNode(from), soundTable, sound, factor, bone);
}

void Agent_Z::StopSound(s32 sound, Node_Z* from) {
    gData.SoundMgr->StopSoundInClass(SoundNode(from), soundTable, sound);
}

bool Agent_Z::GetSoundIsPlaying(s32 sound, Node_Z* from, BoneNode_Z* bone) const {
    return gData.SoundMgr->GetSoundIsPlayingInClass(SoundNode(from), soundTable, sound, bone);
}

void Agent_Z::StopSoundOnNode(const Node_ZHdl& from, bool onlyLoops) {
    gData.SoundMgr->StopSoundOnNode(from, onlyLoops);
}
