/// Plays animations on the skeleton of one node, on three layers.
///
/// - Layer 0 is the base. Layers 1 and 2 replace its pose, bone by bone; poses are never mixed by weight.
/// - An animation usually begins with a short transition from the current pose. Its clock stands still during the
///   transition, and then jumps ahead by the length of the transition.
/// - When a message is due, it takes effect and is sent to the node's agent. An animation that is cut short still sends
///   its remaining messages, so that whatever it has switched on is switched off. These don't start any sounds.
/// - Without a skeleton, nothing plays.
#pragma once

#include "Animation_Z.h"
#include "Manipulator_Z.h"

class DynamicAnim2_Z;
class SequenceAnim_Z;
struct Sphere_Z;

/// How an animation is played.
struct SeqAnim_Z {
    Animation_ZHdl animation; ///< null: the layer stops
    s32 endMessage = 0;       ///< SequenceAnim_Z sends it when the animation ends or first loops; 0: none
    f32 endParam = 0.0f;      ///< sent with `endMessage`
    f32 blendDuration = 0.1f; ///< seconds
    f32 blendSpeed = 1.0f;
    f32 startTime = 0.0f;
    bool blend = true; ///< starts with a transition from the current pose
    bool once = false; ///< plays only once, even if the animation loops
    f32 speed = 1.0f;
};

namespace LayerFlag {
enum : u16 {
    Started = 0x1,        ///< no step has run since the start; an animation that is replaced now sends no messages
    InLoop = 0x2,         ///< after a loop's start marker; the animation can't end
    CountsLoops = 0x4,    ///< the loop's end marker was passed, and loopCount is set
    Blending = 0x8,       ///< the transition is running
    ExternalClock = 0x10, ///< the time was set from outside: loop markers are ignored
    Idle = 0x20,          ///< nothing has played since the reset, so there is no pose to blend from
    Once = 0x40,
    // A step usually sets only those bone values that change during the animation. With these flags, it sets all.
    Overlay = 0x80,   ///< in every step, because a lower layer overwrites them
    FullPass = 0x100, ///< in the next step, because the animation of an overlay has ended
};
}

/// The hints (see Keyframer_Z.h) for each item of an animation.
struct AnimationKeyId_Z {
    DynArray_Z<AnimationNodeKeyId_Z> nodes;
    DynArray_Z<AnimationMaterialKeyId_Z> materials;
    DynArray_Z<s16> meshes, morphs;

    /// False when the heap is full.
    bool Init(s32 nbNodes, s32 nbMaterials, s32 nbMeshes, s32 nbMorphs);
    /// Resets the hints, for when time goes back.
    void Rewind();
};

/// The state of one layer. Times are in seconds.
struct MixAnim_Z {
    Animation_ZHdl animation; ///< null: the layer is empty
    f32 time = 0;
    f32 speed = 1;
    f32 loopStart = 0;
    f32 blendLength = 0.1f;
    f32 blendTime = 0;
    f32 blendSpeed = 1;
    u16 loopCount = 0; ///< repetitions left
    u16 flags = LayerFlag::Idle;
    AnimationNodes_Z transition;
    AnimationKeyId_Z hints;

    bool HasFlag(u16 bits) const { return (flags & bits) != 0; }
    void SetFlag(u16 bits, bool on) { flags = u16(on ? flags | bits : flags & ~bits); }
};

class PlayAnim_Z : public Manipulator_Z {
public:
    static constexpr s32 NbLayers = 3;

    PlayAnim_Z() : Manipulator_Z(GroupAnimation) {}
    void Init() override;
    /// Empties the layers and puts the skeleton into its rest pose.
    void Reset() override;
    void ActionOnActivate() override;
    void ActionOnDeactivate() override;
    bool MarkHandles() override;

    /// Sets the node whose skeleton is animated. If the node has none, the skeleton of the last node stays. Answers
    /// whether there is a skeleton now.
    bool SetNode(const Handle_Z<Node_Z>& newNode);
    const Handle_Z<Node_Z>& GetNode() const { return node; }
    const Handle_Z<Skel_Z>& GetSkel() const { return skeleton; }
    /// Sets the sequence manager. It is informed when an animation ends or loops, and may start the next one.
    void SetSequenceManager(const Handle_Z<SequenceAnim_Z>& manager) { sequence = manager; }

    void SetAnim(const SeqAnim_Z& played, s32 layer);
    void SetAnim(const Animation_ZHdl& animation, s32 layer, bool blend, f32 startTime) {
        SetAnim({.animation = animation, .startTime = startTime, .blend = blend}, layer);
    }
    void Update(f32 dt) override;

    const MixAnim_Z& GetLayer(s32 layer) const { return layers[layer]; }
    /// The layer's time; during a transition, the time since the transition began.
    f32 GetCurTime(s32 layer) const;
    /// Sets the time of all layers. Loop markers are ignored until the next animation starts, or until RewindLayers.
    void SetCurTime(f32 time);
    /// Puts all layers back to time 0, outside any loop.
    void RewindLayers() {
        for (MixAnim_Z& layer : layers) {
            layer.time = 0;
            layer.SetFlag(LayerFlag::InLoop | LayerFlag::CountsLoops | LayerFlag::ExternalClock, false);
        }
    }
    /// Sets the speed until the next animation starts; 0 holds the pose.
    void SetSpeed(f32 speed, s32 layer = 0) { layers[layer].speed = speed; }
    /// Makes Update wait until this many seconds have passed since the last step. This saves time for figures that are
    /// far away.
    void SetUpdatePeriod(f32 seconds) { updatePeriod = seconds; }
    DynArray_Z<AnimationNodeModifier_Z>& GetModifiers() { return modifiers; }

    // For the bones that swing, if there are any: see DynamicAnim2_Z.
    /// Adds a pull towards one point. This game doesn't use it.
    void AddConicForce(const Vec3f& origin, const Vec3f& direction, f32 strength, f32 fullCosine, f32 limitCosine,
                       f32 fullDistance, f32 range);
    void AddSphericForce(const Sphere_Z& sphere, f32 power, f32 factor);
    void SetVColGroundNormal(const Vec3f& normal);
    void ResetDynamic();

private:
    // The clock.
    void EnterPose(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel);
    void UpdateAnim(f32 elapsed, s32 index, const Animation_Z& animation, Skel_Z& skel);
    bool UpdateBlend(f32 elapsed, MixAnim_Z& layer, Skel_Z& skel);
    void UpdateAnimRange(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32 from);
    bool PassLoopMarkers(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32& from);
    void PassLoopEnd(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32& from, f32 at, u16 count);
    void UpdateSkel(Skel_Z& skel);
    // Tracks and their messages.
    void UpdateTracks(MixAnim_Z& layer, const Animation_Z& animation, Skel_Z& skel, f32 from, f32 to);
    void EndPlayAnim(s32 index);
    void Emit(const Message_Z& message, f32 at, Skel_Z& skel, BoneNode_Z& bone, bool cutShort);

    f32 gathered = 0; ///< seconds since the last step
    f32 updatePeriod = 0;
    MixAnim_Z layers[NbLayers];
    Handle_Z<Skel_Z> skeleton;
    Handle_Z<Node_Z> node;
    Handle_Z<DynamicAnim2_Z> dynamics; ///< null until a skeleton has bones that swing
    DynArray_Z<AnimationNodeModifier_Z> modifiers;
    Handle_Z<SequenceAnim_Z> sequence;
};
using PlayAnim_ZHdl = Handle_Z<PlayAnim_Z>;
