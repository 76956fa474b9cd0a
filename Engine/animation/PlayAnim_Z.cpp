// The lifecycle of a PlayAnim_Z, and the clocks of its layers.
#include "PlayAnim_Z.h"
#include "ClassManager_Z.h"
#include "DynamicAnim2_Z.h"
#include "Globals_Z.h"
#include "Node_Z.h"
#include "SequenceAnim_Z.h"
#include "Skel_Z.h"
#include "TrackMessage_Z.h"
#include "TrackPlayback.h"
#include <algorithm>

bool AnimationKeyId_Z::Init(s32 nbNodes, s32 nbMaterials, s32 nbMeshes, s32 nbMorphs) {
    // The first array that can't grow ends the chain. SetAnim then leaves the layer without an
    // animation, so that hints of the wrong size are never used.
    const bool hasRoom = nodes.SetSize(nbNodes, true) && materials.SetSize(nbMaterials, true) &&
                         meshes.SetSize(nbMeshes, true) && morphs.SetSize(nbMorphs, true);
    Rewind();
    return hasRoom;
}

// Puts the hints back at the first segment. Because a search only moves forward from its hint,
// this has to happen whenever a layer's time goes back.
void AnimationKeyId_Z::Rewind() {
    std::ranges::fill(nodes, AnimationNodeKeyId_Z());
    std::ranges::fill(materials, AnimationMaterialKeyId_Z());
    std::ranges::fill(meshes, 1);
    std::ranges::fill(morphs, 1);
}

// ---- Lifecycle

void PlayAnim_Z::Init() {
    Manipulator_Z::Init();
    Reset();
}

void PlayAnim_Z::Reset() {
    for (MixAnim_Z& layer : layers) {
        layer = MixAnim_Z();
        // True for each layer but the first, which is the base.
        layer.SetFlag(LayerFlag::Overlay, &layer != layers);
    }
    if (Skel_Z* skel = skeleton.Get()) skel->Reset();
    ResetDynamic();
}

void PlayAnim_Z::ActionOnActivate() {
    if (DynamicAnim2_Z* swinging = dynamics.Get()) swinging->Activate();
}

void PlayAnim_Z::ActionOnDeactivate() {
    if (DynamicAnim2_Z* swinging = dynamics.Get()) swinging->Deactivate();
}

bool PlayAnim_Z::MarkHandles() {
    if (!Manipulator_Z::MarkHandles()) return false;
    MarkLink(dynamics);
    MarkLink(sequence);
    return true;
}

// Answers whether there is a skeleton to animate. Setting a node with the same skeleton again
// doesn't reset that skeleton.
bool PlayAnim_Z::SetNode(const Node_ZHdl& newNode) {
    if (!newNode.IsValid()) {
        node = Node_ZHdl();
        skeleton = Skel_ZHdl();
        return false;
    }
    node = newNode;
    Skel_Z* skel = Skel_Z::Of(node.Get());
    if (!skel || skel == skeleton.Get()) return skeleton.IsValid();

    skeleton = Skel_ZHdl(skel->GetHandle());
    skel->Reset();
    // Created once, for the first skeleton that needs it, and then handed on to later skeletons.
    if (!dynamics.IsValid() && DynamicAnim2_Z::IsSkelDynamic(skel))
        dynamics = Handle_Z<DynamicAnim2_Z>(gData.ClassMgr->NewObject("DynamicAnim2_Z"));
    if (DynamicAnim2_Z* swinging = dynamics.Get()) {
        swinging->SetSkel(skeleton);
        swinging->SetNode(node);
        // ActionOnActivate only reaches an object that exists at that moment, so one that is
        // attached while this is active has to be activated here.
        if (IsActive()) swinging->Activate();
    }
    return true;
}

// ---- Starting

void PlayAnim_Z::SetAnim(const SeqAnim_Z& played, s32 index) {
    using namespace LayerFlag;
    // The cast turns a negative index into a huge number, so one comparison checks both bounds.
    if (!CHECK_Z(u32(index) < NbLayers, "the layer must be 0, 1 or 2")) return;
    MixAnim_Z& layer = layers[index];
    // Has to come before the animation and time are replaced, because it sends the messages that
    // are left between them. Started lasts until the first update: an animation that is replaced
    // before then has played nothing, and its messages are left out.
    if (!layer.HasFlag(Started | Idle)) EndPlayAnim(index);
    layer.SetFlag(Started, true);
    layer.SetFlag(Blending, played.blend);
    // Starting an animation on one layer ends loops and the external clock on all of them.
    for (MixAnim_Z& each : layers) each.SetFlag(InLoop | CountsLoops | ExternalClock, false);
    // The handle is only filled in at the end, when nothing can fail any more. Until then the
    // layer counts as empty, and Update skips it.
    layer.animation = Animation_ZHdl();
    const Animation_Z* animation = played.animation.Get();
    if (!animation) return;

    // Idle has to be checked here, before the next line clears it.
    if (animation->HasFlag(AnimationFlag::NeverBlends) || layer.HasFlag(Idle)) layer.SetFlag(Blending, false);
    layer.SetFlag(Idle, false);
    layer.SetFlag(LayerFlag::Once, played.once);
    layer.blendLength = played.blendDuration * animation->GetBlendFactor();
    layer.time = played.startTime;
    layer.blendTime = 0;
    layer.speed = played.speed;
    layer.blendSpeed = played.blendSpeed;
    // Uses the time, the blend length and the Blending flag that were set above.
    if (Skel_Z* skel = skeleton.Get()) EnterPose(layer, *animation, *skel);

    const f32 duration = animation->GetDuration();
    const bool hasHints = layer.hints.Init(animation->nodes.items.GetSize(), animation->materialItems.GetSize(),
                                           animation->meshItems.GetSize(), animation->morphItems.GetSize());
    // An animation without length has already given its pose in EnterPose, if it doesn't blend,
    // and needs no updates.
    if (hasHints && duration != 0 && played.startTime < duration) layer.animation = played.animation;
}

/// Sets the pose at the layer's time, or prepares a transition to the pose that the animation will have when the
/// transition ends.
void PlayAnim_Z::EnterPose(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel) {
    if (!layer.HasFlag(LayerFlag::Blending)) {
        animation.GetNodeCct(layer.time, skel);
        return UpdateSkel(skel);
    }
    // UpdateBlend moves the clock ahead by the time spent blending, so the target pose lies that
    // much later. With a duration of 1 s, starting at 0.9 s with a blend of 0.3 s arrives at 0.2
    // s.
    f32 arrival = layer.time + layer.blendLength;
    if (arrival > animation.GetDuration()) arrival -= animation.GetDuration();
    animation.BuildSmooth(arrival, layer.blendLength, skel, layer.transition);
}

// ---- The clock

f32 PlayAnim_Z::GetCurTime(s32 index) const {
    const MixAnim_Z& layer = layers[index];
    // During a transition, this is the time since the transition began, not a time in the
    // animation.
    return layer.HasFlag(LayerFlag::Blending) ? layer.blendTime : layer.time;
}

// Moves all layers to the same time. From then on, loop markers are ignored until the next
// SetAnim.
void PlayAnim_Z::SetCurTime(f32 time) {
    for (MixAnim_Z& layer : layers) {
        if (time < layer.time) layer.hints.Rewind();
        layer.time = time;
        layer.SetFlag(LayerFlag::InLoop | LayerFlag::CountsLoops, false);
        layer.SetFlag(LayerFlag::ExternalClock, true);
    }
}

void PlayAnim_Z::Update(f32 dt) {
    gathered += dt;
    if (gathered < updatePeriod) return;
    // The whole sum is passed on, so no time is lost: with a period of 1/30 s and frames of 1/60
    // s, every second call updates by 1/30 s.
    const f32 elapsed = std::exchange(gathered, 0.0f);
    Skel_Z* skel = skeleton.Get();
    if (!skel) return;
    bool stepped = false;
    for (s32 index = 0; index < NbLayers; ++index)
        if (const Animation_Z* animation = layers[index].animation.Get()) {
            UpdateAnim(elapsed, index, *animation, *skel);
            stepped = true;
        }
    // Once is enough, after all the layers have changed the bones.
    if (stepped) UpdateSkel(*skel);
}

void PlayAnim_Z::UpdateSkel(Skel_Z& skel) {
    skel.Update();
    if (Node_Z* animated = node.Get()) animated->Changed(NodeFlag::ObjectChanged);
}

void PlayAnim_Z::UpdateAnim(f32 elapsed, s32 index, const Animation_Z& animation, Skel_Z& skel) {
    MixAnim_Z& layer = layers[index];
    layer.SetFlag(LayerFlag::Started, false);
    // Taken before UpdateBlend moves the clock. When the transition ends, the messages of the part
    // that it covered are therefore still sent.
    const f32 from = layer.time, duration = animation.GetDuration();
    if (!layer.HasFlag(LayerFlag::Blending))
        layer.time += elapsed * layer.speed;
    else if (UpdateBlend(elapsed, layer, skel))
        return;
    if (duration <= 0) return;
    // In a loop, the end of the track is left to PassLoopMarkers, which limits the time and looks
    // for the end marker.
    if (layer.time <= duration || layer.HasFlag(LayerFlag::InLoop))
        return UpdateAnimRange(layer, animation, skel, from);

    SequenceAnim_Z* queue = sequence.Get();
    if (animation.HasFlag(AnimationFlag::Loops) && !layer.HasFlag(LayerFlag::Once)) {
        // The time is now usually before `from`, which makes the span pass the end of the track:
        // with a duration of 1 s, going from 0.95 to 1.05 plays 0.95 to 1 and then 0 to 0.05.
        layer.time = WrapTime(layer.time, duration);
        layer.hints.Rewind();
        if (queue) queue->WarnNext(index);
        return UpdateAnimRange(layer, animation, skel, from);
    }
    // Stopping exactly at the end includes messages that lie there.
    layer.time = duration;
    UpdateAnimRange(layer, animation, skel, from);
    if (queue) queue->WarnNext(index);
    // Without a next animation, the layer is given an empty one.
    if (!queue || !queue->Next(index)) SetAnim(Animation_ZHdl(), index, false, 0);
}

/// Advances the transition. False when it is over; the animation's clock has then jumped ahead by the transition's
/// length.
bool PlayAnim_Z::UpdateBlend(f32 elapsed, MixAnim_Z& layer, Skel_Z& skel) {
    const f32 reached = layer.blendTime + elapsed * layer.blendSpeed;
    // The limit keeps the pose from going beyond the target.
    layer.transition.GetExtNodeCct(Min(reached, layer.blendLength), skel);
    if (reached <= layer.blendLength) {
        layer.blendTime = reached;
        return true;
    }
    layer.SetFlag(LayerFlag::Blending, false);
    // Includes the part of the step that went past the transition: with a length of 0.3 s and 0.32
    // s reached, the clock moves 0.32 s. UpdateAnim goes on from there in the same step.
    layer.time += reached;
    return false;
}

/// Plays from `from` to the layer's time. Loop markers in between may set that time back.
void PlayAnim_Z::UpdateAnimRange(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32 from) {
    // One step looks for loop markers at most this many times. A loop that needs more has almost no length: playback
    // leaves it.
    constexpr s32 MaxPasses = 64;
    s32 passes = 0;
    if (!layer.HasFlag(LayerFlag::ExternalClock))
        while (passes < MaxPasses && PassLoopMarkers(layer, animation, skel, from)) ++passes;
    // Without these flags, the next step starts outside the loop.
    if (passes == MaxPasses) layer.SetFlag(LayerFlag::InLoop | LayerFlag::CountsLoops, false);
    // Plays what is left after the last marker; the parts before it were played in PassLoopEnd.
    UpdateTracks(layer, animation, skel, from, layer.time);
}

/// Acts on the loop markers between `from` and the layer's time. True when there was one to act on: it may have changed
/// either time, so the markers between them have to be checked again.
bool PlayAnim_Z::PassLoopMarkers(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32& from) {
    layer.time = Min(layer.time, animation.GetDuration());
    // Only the track of the hips is searched for loop markers.
    const AnimationConcatNode_Z* hips = animation.FindItem(BoneId::Hips);
    if (!hips) return false;
    bool again = false;
    const auto pass = [&](const Message_Z& marker, f32 at) {
        // Checked again for each marker, so a start and an end in the same span are both handled
        // in one pass. A start that is met again inside the loop does nothing, which lets the
        // passes come to an end.
        const bool inLoop = layer.HasFlag(LayerFlag::InLoop);
        if (marker.id == TrackMessage::LoopStart && !inLoop) {
            layer.loopStart = at;
            layer.SetFlag(LayerFlag::InLoop, true);
            if (from > at) from = 0;
            again = true;
        } else if (marker.id == TrackMessage::LoopEnd && inLoop) {
            PassLoopEnd(layer, animation, skel, from, at, u16(marker.value));
            again = true;
        }
    };
    animation.nodes.data.CctMessage({from, layer.time, animation.GetDuration()}, *hips, pass);
    return again;
}

/// Plays up to the end marker at `at`. The first `count` times, playback then goes back to the loop's start; after
/// that, it continues behind the marker. A `count` of 0 means 65,536.
void PlayAnim_Z::PassLoopEnd(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32& from, f32 at,
                             u16 count) {
    // Comes before the jump, so that messages up to the marker aren't lost.
    UpdateTracks(layer, animation, skel, from, at);
    // The first arrival stores the count and goes back without counting down. With a count of 2,
    // the second arrival leaves 1 and goes back, and the third reaches 0 and goes on: the loop is
    // heard three times.
    if (!layer.HasFlag(LayerFlag::CountsLoops)) {
        layer.loopCount = count;
        layer.SetFlag(LayerFlag::CountsLoops, true);
    } else if (--layer.loopCount == 0) {
        layer.SetFlag(LayerFlag::InLoop | LayerFlag::CountsLoops, false);
        from = at;
        return;
    }
    // Time beyond the marker is carried over into the loop. With a loop from 0.2 to 0.8 s and a
    // time of 0.85 s, playback continues from 0.2 to 0.25 s.
    const f32 overshoot = (layer.time >= at ? layer.time : animation.GetDuration()) - at;
    from = layer.loopStart;
    layer.time = layer.loopStart + overshoot;
    layer.hints.Rewind();
}

// ---- Bones that swing

void PlayAnim_Z::AddConicForce(const Vec3f& origin, const Vec3f& direction, f32 strength, f32 fullCosine,
                               f32 limitCosine, f32 fullDistance, f32 range) {
    // Without a DynamicAnim2_Z, which SetNode creates for skeletons that need one, this and the
    // functions below do nothing.
    if (DynamicAnim2_Z* swinging = dynamics.Get())
        swinging->AddConicForce({origin, direction, strength, fullCosine, limitCosine, fullDistance, range});
}

void PlayAnim_Z::AddSphericForce(const Sphere_Z& sphere, f32 power, f32 factor) {
    if (DynamicAnim2_Z* swinging = dynamics.Get()) swinging->AddSphericForce({sphere, power});
}

void PlayAnim_Z::SetVColGroundNormal(const Vec3f& normal) {
    if (DynamicAnim2_Z* swinging = dynamics.Get()) swinging->SetVColGroundNormal(normal);
}

void PlayAnim_Z::ResetDynamic() {
    if (DynamicAnim2_Z* swinging = dynamics.Get()) swinging->Reset();
}
