/*
 * Turns animation numbers into animations and hands them to a queue, or straight to the player
 * when the agent has no queue. UseNode creates both, as far as the flags and the node's skeleton
 * allow, and RegisterWithGame then starts StandAnim and declares the player to the game, so
 * UseNode must come first. Where player or queue is missing, the calls that need it do nothing.
 */
#include "AnimatedAgent_Z.h"
#include "AnimationManager_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "Skel_Z.h"

// The parameter holds the message's index, plus MaxRegMessages if it was sent early. The mask
// removes that addition, which works only while MaxRegMessages is a power of two. If it were 1024,
// a parameter of 1029 would give index 5, and WasSentEarly would be true.
const RegMessage_Z& AnimatedMsgAgent_Z::GetMessage() const {
    return gData.AnimMgr->GetRegMessage(TruncToS32(GetMessageParam()) & (AnimationManager_Z::MaxRegMessages - 1));
}

bool AnimatedMsgAgent_Z::WasSentEarly() const { return GetMessageParam() >= f32(AnimationManager_Z::MaxRegMessages); }

// ---- Lifecycle

void AnimatedAgent_Z::Init() {
    Agent_Z::Init();
    SetCollisionMessageAction(0);
}

void AnimatedAgent_Z::UseNode(const Node_ZHdl& newNode) {
    Agent_Z::UseNode(newNode);
    const Node_Z* node = newNode.Get();
    // After this return player and queue stay null and the table stays as it was, so later
    // requests to play have no effect.
    if (!node || !HasFlag(AgentFlag::Animated) || !node->HasFlag(NodeFlag::HasSkeleton)) return;

    player = PlayAnim_ZHdl(gData.ClassMgr->NewObject("PlayAnim_Z"));
    if (HasFlag(AgentFlag::Sequences)) {
        const char* cls = HasFlag(AgentFlag::MixesAnimations) ? "SequenceMixAnim_Z" : "SequenceAnim_Z";
        sequence = SequenceAnim_ZHdl(gData.ClassMgr->NewObject(cls));
        if (SequenceAnim_Z* queue = sequence.Get()) {
            queue->SetResourceManipulator(player);
            queue->SetOwner(ABC_AgentHdl(GetHandle()));
        }
    }
    // Reads the node that Agent_Z::UseNode has stored, so it can't move above that call.
    animationTable = FindTableOfObject(gData.AnimMgr);
    if (PlayAnim_Z* created = player.Get()) created->SetNode(newNode);
}

void AnimatedAgent_Z::RegisterWithGame(const Game_ZHdl& newGame) {
    Agent_Z::RegisterWithGame(newGame);
    SetAnim(StandAnim, 0);
    Game_Z* game = newGame.Get();
    if (!game) return;
    if (player.IsValid()) game->DeclareSkelManipulator(player);
    game->DeclareNodeManipulator(GetNode());
}

void AnimatedAgent_Z::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // This must come before Agent_Z::UnRegisterFromGame, which clears the node that GetNode
    // answers here.
    if (Game_Z* game = oldGame.Get()) {
        if (player.IsValid()) game->UnDeclareSkelManipulator(player);
        game->UnDeclareNodeManipulator(GetNode());
    }
    Agent_Z::UnRegisterFromGame(oldGame);
    player = PlayAnim_ZHdl();
    sequence = SequenceAnim_ZHdl();
}

void AnimatedAgent_Z::Reset() {
    Agent_Z::Reset();
    SetCollisionMessageAction(0);
    // The queue is emptied before the player is reset, and StandAnim comes last, because clearing
    // would drop it again.
    ClearAllAnims(true);
    if (PlayAnim_Z* playing = player.Get()) playing->Reset();
    SetAnim(StandAnim, 0);
}

void AnimatedAgent_Z::Suspend() {
    PlayAnim_Z* playing = player.Get();
    // An agent with KeptBySuspend goes on playing. Restore tests another flag, StaysSuspended,
    // with which the player isn't activated again there.
    if (playing && !HasFlag(AgentFlag::KeptBySuspend)) playing->Deactivate();
}

void AnimatedAgent_Z::Restore() {
    PlayAnim_Z* playing = player.Get();
    if (playing && !HasFlag(AgentFlag::StaysSuspended)) playing->Activate();
}

bool AnimatedAgent_Z::MarkHandles() {
    if (!AnimatedMsgAgent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(player);
    gData.ClassMgr->MarkHandles(sequence);
    return true;
}

bool AnimatedAgent_Z::GetCollisionMessageAction(s32& id) {
    // 0 stands for "no message", so a message with the id 0 can't be set here.
    if (collisionAction != 0) id = collisionAction;
    return collisionAction != 0;
}

// ---- Animations

Animation_ZHdl AnimatedAgent_Z::GetAnimation(s32 number) const {
    const BaseObject_ZHdl found = gData.AnimMgr->GetObjectInClass(animationTable, u32(number));
    // The table answers a handle to any kind of object. One that isn't an animation becomes null,
    // which the callers treat like a missing number.
    return IsOfKind(found, LinkKind<Animation_Z>()) ? Animation_ZHdl(found) : Animation_ZHdl();
}

// An unknown number leaves the current animation alone. Without a queue the layer is ignored: for
// a LodDynAgent_Z, SetAnim(3, 2) does the same as SetAnim(3, 0).
void AnimatedAgent_Z::Play(s32 number, s32 layer, bool blend) {
    const SeqAnim_Z played{.animation = GetAnimation(number), .blend = blend};
    if (!played.animation.IsValid()) return;
    if (SequenceAnim_Z* queue = sequence.Get())
        queue->SetSeq(played, layer);
    else if (PlayAnim_Z* direct = player.Get())
        direct->SetAnim(played, 0);
}

void AnimatedAgent_Z::SetAnim(s32 number, s32 layer) { Play(number, layer, true); }

void AnimatedAgent_Z::SetAnimNoSmooth(s32 number) { Play(number, 0, false); }

void AnimatedAgent_Z::SetAnimAndMsg(s32 number, s32 message) { SetAnimHdlAndMsg(GetAnimation(number), message, 0, 0); }

void AnimatedAgent_Z::SetAnimHdlAndMsg(const Animation_ZHdl& animation, s32 message, s32 layer, f32 param) {
    // This goes through the queue only, unlike Play. Without a queue, or with a null animation,
    // nothing starts and no end message is set up.
    if (animation.IsValid()) SetSeq({.animation = animation, .endMessage = message, .endParam = param}, layer);
}

void AnimatedAgent_Z::AddAnim(s32 number) { AddAnimAndMsg(number, 0, 0, 0.0f); }

void AnimatedAgent_Z::AddAnimAndMsg(s32 number, s32 message, s32 layer, f32 param) {
    const SeqAnim_Z played{.animation = GetAnimation(number), .endMessage = message, .endParam = param};
    if (played.animation.IsValid()) AddSeq(played, layer);
}

void AnimatedAgent_Z::SetNextAnim(s32 number, s32 layer) {
    const SeqAnim_Z played{.animation = GetAnimation(number)};
    if (played.animation.IsValid()) SetNextSeq(played, layer);
}

// SetSeq, AddSeq and SetNextSeq don't check the animation; the functions above do so before they
// call them.
void AnimatedAgent_Z::SetSeq(const SeqAnim_Z& animation, s32 layer) {
    if (SequenceAnim_Z* queue = sequence.Get()) queue->SetSeq(animation, layer);
}

void AnimatedAgent_Z::AddSeq(const SeqAnim_Z& animation, s32 layer) {
    if (SequenceAnim_Z* queue = sequence.Get()) queue->AddSeq(animation, layer);
}

void AnimatedAgent_Z::SetNextSeq(const SeqAnim_Z& animation, s32 layer) {
    if (SequenceAnim_Z* queue = sequence.Get()) queue->SetNextSeq(animation, layer);
}

void AnimatedAgent_Z::ClearAnim(s32 layer, bool stop) {
    if (SequenceAnim_Z* queue = sequence.Get()) queue->ResetSeqMan(layer, stop);
}

void AnimatedAgent_Z::SetMaterialDefColor(const Vec3f& color, s32 material) {
    // The material is reached through the player's skeleton, so this works only between UseNode
    // and UnRegisterFromGame.
    const PlayAnim_Z* playing = player.Get();
    const Skel_Z* skeleton = playing ? playing->GetSkel().Get() : nullptr;
    if (Material_Z* painted = skeleton ? skeleton->GetMaterial(material) : nullptr) painted->SetDiffuse(color);
}
