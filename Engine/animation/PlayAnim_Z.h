/// Plays animations on the skeleton of one node, on three layers.
///
/// - Layer 0 is the base. Layers 1 and 2 write over it, bone by bone; nothing is weighted.
/// - An animation begins with a short transition from the pose that is there. Its own clock stands meanwhile, and is
///   credited with that time afterwards.
/// - The messages that a step passes are carried out and sent to the node's agent. An animation that is cut short sends
///   those it had left, so that what it switched on is switched off; it starts no sounds with them.
/// - Without a skeleton nothing plays.
#pragma once

#include "Animation_Z.h"
#include "Manipulator_Z.h"

class DynamicAnim2_Z;
class SequenceAnim_Z;
struct Sphere_Z;

/// How an animation is played.
struct SeqAnim_Z {
    Animation_ZHdl animation; ///< null: the layer stops
    s32 endMessage = 0;       ///< sent to the agent when the animation ends or loops; 0: none
    f32 endParam = 0.0f;      ///< sent with it
    f32 blendDuration = 0.1f; ///< seconds
    f32 blendSpeed = 1.0f;
    f32 startTime = 0.0f;
    bool blend = true; ///< passes smoothly from the pose that is there
    bool once = false; ///< ends even when the animation loops
    f32 speed = 1.0f;
};

namespace LayerFlag {
enum : u16 {
    Started = 0x1,        ///< and not stepped yet: there is nothing to cut short
    InLoop = 0x2,         ///< behind a loop's start marker; the animation can't end
    CountsLoops = 0x4,    ///< the end marker has given its count
    Blending = 0x8,       ///< the transition is running
    ExternalClock = 0x10, ///< loop markers mean nothing
    Idle = 0x20,          ///< nothing has played since the reset, so there is no pose to blend from
    Once = 0x40,
    Overlay = 0x80,   ///< sets all that it animates in every step, since the layer below has written there
    FullPass = 0x100, ///< the same for one step: an overlay has gone
};
}

/// Where the last search ended, for each item of an animation.
struct AnimationKeyId_Z {
    DynArray_Z<AnimationNodeKeyId_Z> nodes;
    DynArray_Z<AnimationMaterialKeyId_Z> materials;
    DynArray_Z<s16> meshes, morphs;

    /// False when the heap is full.
    bool Init(s32 nbNodes, s32 nbMaterials, s32 nbMeshes, s32 nbMorphs);
    /// Time has jumped back.
    void Rewind();
};

/// One layer. Times are in seconds.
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
    /// Empty layers, and the skeleton at rest.
    void Reset() override;
    void ActionOnActivate() override;
    void ActionOnDeactivate() override;
    bool MarkHandles() override;

    /// False when the node has no skeleton.
    bool SetNode(const Handle_Z<Node_Z>& newNode);
    const Handle_Z<Node_Z>& GetNode() const { return node; }
    const Handle_Z<Skel_Z>& GetSkel() const { return skeleton; }
    /// It hears of every end and every loop, and may start what comes next.
    void SetSequenceManager(const Handle_Z<SequenceAnim_Z>& manager) { sequence = manager; }

    void SetAnim(const SeqAnim_Z& played, s32 layer);
    void SetAnim(const Animation_ZHdl& animation, s32 layer, bool blend, f32 startTime) {
        SetAnim({.animation = animation, .startTime = startTime, .blend = blend}, layer);
    }
    void Update(f32 dt) override;

    const MixAnim_Z& GetLayer(s32 layer) const { return layers[layer]; }
    /// While the layer blends, the time of the transition.
    f32 GetCurTime(s32 layer) const;
    /// For all layers; loop markers are ignored until the next animation starts.
    void SetCurTime(f32 time);
    /// Every layer stands at 0, outside any loop.
    void RewindLayers() {
        for (MixAnim_Z& layer : layers) {
            layer.time = 0;
            layer.SetFlag(LayerFlag::InLoop | LayerFlag::CountsLoops | LayerFlag::ExternalClock, false);
        }
    }
    /// Until the next animation starts; 0 holds it still.
    void SetSpeed(f32 speed, s32 layer = 0) { layers[layer].speed = speed; }
    /// Steps only when so many seconds have gathered: for those who are far away.
    void SetUpdatePeriod(f32 seconds) { updatePeriod = seconds; }
    DynArray_Z<AnimationNodeModifier_Z>& GetModifiers() { return modifiers; }

    // For the bones that swing by themselves, if there are any: see DynamicAnim2_Z.
    /// A wind from one place; this game's bones are only pushed by spheres.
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
    Handle_Z<DynamicAnim2_Z> dynamics; ///< null when no bone swings
    DynArray_Z<AnimationNodeModifier_Z> modifiers;
    Handle_Z<SequenceAnim_Z> sequence;
};
using PlayAnim_ZHdl = Handle_Z<PlayAnim_Z>;
