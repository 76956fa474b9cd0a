/*
 * Ties the object that plays a particle effect to its node and its game. UseNode hands the node to
 * `player` and ends in Reset, which leaves the player inactive until Restore or Play activates it.
 * Follow remembers a target, and DoFollow copies that target's placement to the agent's own node
 * each time it is called. Without a player, the playback queries return defaults.
 */
#include "ParticlesAgent_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "Particles_Z.h"
#include "Skel_Z.h"

// ---- Lifecycle

void ParticlesAgent_Z::Init() {
    Agent_Z::Init();
    if (HasFlag(AgentFlag::Particles)) SetPlayParticles(PlayParticles_ZHdl(gData.ClassMgr->NewObject("SuperSpray_Z")));
}

bool ParticlesAgent_Z::MarkHandles() {
    if (!Agent_Z::MarkHandles()) return false;
    MarkLink(player);
    return true;
}

void ParticlesAgent_Z::UseNode(const Node_ZHdl& newNode) {
    Agent_Z::UseNode(newNode);
    // The player must have the new node before the Reset below, which resets the player too.
    if (PlayParticles_Z* own = player.Get()) own->SetNode(newNode);
    const Particles_Z* effect = NodeParticles_Z(newNode.Get()).object;
    // One such emitter is enough to keep the whole effect running, because Suspend acts on the
    // player and not on single emitters.
    if (effect && effect->HasEmittersFlag(EmitterFlag::NeverSuspended)) EnableFlag(AgentFlag::EmitsOn);
    Reset();
}

void ParticlesAgent_Z::RegisterWithGame(const Game_ZHdl& newGame) {
    Agent_Z::RegisterWithGame(newGame);
    if (Game_Z* joined = newGame.Get()) joined->DeclareParticlesManipulator(player);
}

void ParticlesAgent_Z::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // Look the game up first: `oldGame` may be the agent's own handle, which the next call clears.
    Game_Z* left = oldGame.Get();
    Agent_Z::UnRegisterFromGame(oldGame);
    if (left) left->UnDeclareParticlesManipulator(player);
}

void ParticlesAgent_Z::Reset() {
    Agent_Z::Reset();
    if (PlayParticles_Z* own = player.Get()) {
        own->Reset();
        own->Deactivate();
    }
}

void ParticlesAgent_Z::Suspend() {
    if (HasFlag(AgentFlag::KeptBySuspend | AgentFlag::EmitsOn)) return;
    if (PlayParticles_Z* own = player.Get()) own->Deactivate();
}

void ParticlesAgent_Z::Restore() {
    if (HasFlag(AgentFlag::StaysSuspended)) return;
    if (PlayParticles_Z* own = player.Get()) own->Activate();
}

// ---- Playing

void ParticlesAgent_Z::Pause() {
    if (PlayParticles_Z* own = player.Get()) own->Pause();
}

// Having no player counts as paused, and that test also guards the call after it.
bool ParticlesAgent_Z::IsPaused() const { return !player.IsValid() || !player.Get()->IsPlaying(); }

void ParticlesAgent_Z::Play(void (PlayParticles_Z::*start)()) {
    // The player is activated before it starts, and the node catches up with its target last. With
    // StaysSuspended, Restore does nothing, but `start` is still called.
    Restore();
    if (PlayParticles_Z* own = player.Get()) (own->*start)();
    DoFollow();
}

void ParticlesAgent_Z::Resume() { Play(&PlayParticles_Z::Resume); }
void ParticlesAgent_Z::Replay() { Play(&PlayParticles_Z::Replay); }

f32 ParticlesAgent_Z::GetEmitRange(s32 emitter) const {
    return player.IsValid() ? player.Get()->GetEmitRange(emitter) : 0;
}

Name_Z ParticlesAgent_Z::GetParticlesName() const {
    const Object_Z* effect = GetNode().IsValid() ? GetNode().Get()->GetObject() : nullptr;
    return effect ? effect->GetName() : Name_Z();
}

// ---- Placing its node

void ParticlesAgent_Z::Follow(Node_Z* target, Skel_Z* skeleton, s32 bone) {
    followedNode = target ? Node_ZHdl(target->GetHandle()) : Node_ZHdl();
    // Only the node is forgotten. The skeleton and bone stay, so GetFollowedBone still answers for
    // the last target.
    if (!target) return;
    followedSkeleton = Skel_ZHdl(skeleton ? skeleton->GetHandle() : BaseObject_ZHdl());
    followedBone = bone;
    DoFollow();
}

BoneNode_Z* ParticlesAgent_Z::GetFollowedBone() const {
    const Skel_Z* skeleton = followedSkeleton.Get();
    return skeleton ? skeleton->GetBoneNode(followedBone) : nullptr;
}

void ParticlesAgent_Z::DoFollow() {
    if (Node_Z* target = followedNode.Get()) SetPosAndRot(target, GetFollowedBone());
}

void ParticlesAgent_Z::SetPos(const Vec3f& position) {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    own->SetFromWorldTrans(position);
    own->Update();
}

void ParticlesAgent_Z::SetPosAndRot(const Vec3f& position, const Quat& rotation) {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    own->SetFromWorldTransRot(position, rotation);
    own->Update();
}

void ParticlesAgent_Z::SetPosAndRot(Node_Z* target, BoneNode_Z* bone) {
    if (!bone) return SetPosAndRot(target->GetWorldTranslation(), target->GetWorldRotation());
    // The bone's transform is taken as relative to the target. With an unrotated, unscaled target
    // at (10, 0, 0) and a bone at (0, 2, 0), the node goes to (10, 2, 0).
    SetPosAndRot(target->GetWorldMatrix() * bone->GetWorldTranslation(),
                 target->GetWorldRotation() * bone->GetWorldRotation());
}
