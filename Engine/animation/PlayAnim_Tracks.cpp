// What an animation does during one span of time: its poses, and its messages.
#include "Agent_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "PlayAnim_Z.h"
#include "Skel_Z.h"
#include "TrackMessage_Z.h"
#include "TrackPlayback.h"
#include <algorithm>

// Sets the pose for `to`, and sends the messages of the span. The hints are matched to the items
// by index, so they must have been sized for this very animation, as SetAnim does.
void PlayAnim_Z::UpdateTracks(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32 from, f32 to) {
    // Read before the flag is cleared: a FullPass that EndPlayAnim asks for lasts for one call.
    const bool full = layer.HasFlag(LayerFlag::Overlay | LayerFlag::FullPass);
    layer.SetFlag(LayerFlag::FullPass, false);
    AnimationKeyId_Z& hints = layer.hints;

    const AnimationNodes_Z& nodes = animation.nodes;
    for (s32 i = 0; i < nodes.items.GetSize(); ++i) {
        const AnimationConcatNode_Z& item = nodes.items[i];
        BoneNode_Z* bone = skel.GetBoneNode(item.id);
        if (!bone) continue;
        const AnimationNodeModifier_Z* modifier = std::ranges::find(modifiers, item.id, &AnimationNodeModifier_Z::id);
        if (modifier == modifiers.end()) modifier = nullptr;
        if (full)
            nodes.data.GetCct(to, item, skel.GetOrgBoneNode(item.id), modifier, *bone);
        else
            nodes.data.UpdateCct(to, item, hints.nodes[i], modifier, *bone);
        // The messages of a bone go out as soon as it has its pose. The bones after it in the list
        // haven't been posed for `to` yet.
        nodes.data.CctMessage({from, to, animation.GetDuration()}, item,
                              [&](const Message_Z& message, f32 at) { Emit(message, at, skel, *bone, false); });
    }

    for (s32 i = 0; i < animation.materialItems.GetSize(); ++i) {
        const AnimationConcatMtl_Z& item = animation.materialItems[i];
        if (Material_Z* material = skel.GetMaterial(item.id))
            animation.materialData.UpdateCct(to, item, hints.materials[i], *material);
    }
    for (s32 i = 0; i < animation.meshItems.GetSize(); ++i)
        animation.meshData.UpdateCct(to, animation.meshItems[i], hints.meshes[i], skel);
    for (s32 i = 0; i < animation.morphItems.GetSize(); ++i)
        animation.morphData.UpdateCct(to, animation.morphItems[i], hints.morphs[i], skel);
}

// Sends what is left of an animation that is cut short, so that effects don't stay switched on. If
// it is cut at 0.4 s, a StrikeOff at 0.7 s still takes effect, but a StartSound at 0.8 s plays
// nothing. The layer must still have its old animation and time.
void PlayAnim_Z::EndPlayAnim(s32 index) {
    const MixAnim_Z& layer = layers[index];
    const Animation_Z* animation = layer.animation.Get();
    Skel_Z* skel = skeleton.Get();
    if (!skel || !animation) return;
    // The base layer then poses its bones once through GetCct, which gets the original bones and
    // no hints.
    if (index != 0) layers[0].SetFlag(LayerFlag::FullPass, true);

    const f32 duration = animation->GetDuration();
    for (const AnimationConcatNode_Z& item : animation->nodes.items) {
        BoneNode_Z* bone = skel->GetBoneNode(item.id);
        // At the end of the track, the update that got there has sent the last messages; they must
        // not go out twice.
        if (!bone || layer.time >= duration) continue;
        animation->nodes.data.CctMessage({layer.time, duration, duration}, item, [&](const Message_Z& message, f32 at) {
            Emit(message, at, *skel, *bone, true);
        });
    }
    for (const AnimationConcat_Z& item : animation->meshItems) animation->meshData.EndCct(item, *skel);
}

/// Does what the message asks for, such as starting a sound. Answers false for a sound that is left out by chance
/// (IsLeftOutByChance).
static bool CarryOut(const RegMessage_Z& message, Skel_Z& skel, bool cutShort) {
    // Emit fills in the bone, so it isn't null here.
    BoneNode_Z& bone = *message.bone;
    switch (message.id) {
    case TrackMessage::StrikeOn: bone.EnableBoneFlag(BoneFlag::Strikes); break;
    case TrackMessage::StrikeOff: bone.DisableBoneFlag(BoneFlag::Strikes); break;
    case TrackMessage::DynamicsOff: bone.DisableBoneFlag(BoneFlag::DynamicOn, true); break;
    case TrackMessage::DynamicsOn: bone.EnableBoneFlag(BoneFlag::DynamicOn, true); break;
    case TrackMessage::MaterialColor:
        if (Material_Z* material = skel.GetMaterial(gData.AnimMgr->GetMaterialByName(message.name))) {
            const u32 rgb = message.value;
            // 0xFF8000 gives 255, 128 and 0, which become about 1, 0.5 and 0.
            material->SetDiffuse(Vec3f(f32(rgb >> 16), f32(u8(rgb >> 8)), f32(u8(rgb))) / 255.0f);
        }
        break;
    // When cut short, the sound doesn't start, but the answer is still true: the message is
    // recorded and the agent hears of it.
    case TrackMessage::StartSound: return cutShort || StartTrackSound(message);
    case TrackMessage::StopSound: StopTrackSound(message, cutShort); break;
    }
    // Ids without a case need nothing done here, but they also go on to the agent.
    return true;
}

// Carries out the message, records it, and then tells the node's agent. The agent gets the number
// of the record instead of the message itself, so recording has to come first.
void PlayAnim_Z::Emit(const Message_Z& message, f32 at, Skel_Z& skel, BoneNode_Z& bone, bool cutShort) {
    RegMessage_Z record{message, at, {}, skeleton, &bone, node};
    for (s32 i = 0; i < NbLayers; ++i) record.animations[i] = layers[i].animation;
    // A sound that is left out by chance is neither recorded nor reported.
    if (!CarryOut(record, skel, cutShort)) return;

    // If the animation was cut short before this message, MaxRegMessages is added to the number, so that the agent can
    // tell.
    const s32 number = gData.AnimMgr->AddRegMessage(record);
    // A negative number means that there is no record to point to, so nothing is sent.
    if (const Node_Z* animated = node.Get(); animated && number >= 0)
        Send(message.id, animated->GetAgent().Get(), f32(number + (cutShort ? AnimationManager_Z::MaxRegMessages : 0)));
}
