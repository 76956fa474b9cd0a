/// An animation of a skeleton. It sets the poses of bones, the look of materials, the weights of morph targets and
/// which parts are shown, and sends messages. PlayAnim_Z plays it, without changing it.
///
/// - There is one track for each kind of value. It holds the keys of all animated bones, materials or parts, one after
///   the other. An item stands for one bone, material or part, and says which keys of each track belong to it. Loading
///   checks that the tracks have these keys.
/// - Items find their bone by the number that the animation manager has for its name. So one animation fits every
///   skeleton that has bones with these names. Bones that a skeleton lacks are skipped.
/// - The data may have been moved out to auxiliary RAM: get the animation from its handle at each use.
#pragma once

#include "Keyframer_Z.h"

class Material_Z;

namespace AnimationFlag {
enum : u16 { Loops = 0x1, NeverBlends = 0x2 };
}

/// The time that a step covers, in a track of length `period`. When `to` is before `from`, the step has passed the end
/// of the track and continued at its start.
struct AnimSpan_Z {
    f32 from, to, period;
};

/// Some of the keys of a track.
struct KeyRange_Z {
    s16 first = 0, count = 0;
};

// ---- Items

/// An item for a part that is shown or hidden, or for a morph target.
struct AnimationConcat_Z {
    static constexpr u32 FileSize = 12;
    Name_Z name;
    s16 id = -1; ///< the animation manager's number for the name
    KeyRange_Z keys;

    void Load(DataReader_Z& in);
};

struct AnimationConcatNode_Z {
    static constexpr u32 FileSize = 28;
    /// The values that come from the skeleton's rest pose when the item has no keys for them.
    enum : u16 { RestTranslation = 0x1, RestRotation = 0x2, RestScale = 0x4 };
    Name_Z name;
    s16 id = -1;
    u16 defaults = 0;
    KeyRange_Z translation{}, rotation{}, bezierRotation{}, scale{}, messages{};

    void Load(DataReader_Z& in);
};

struct AnimationConcatMtl_Z {
    static constexpr u32 FileSize = 28;
    Name_Z name;
    s16 id = -1;
    KeyRange_Z u, emissive, diffuse, rotation, v;

    void Load(DataReader_Z& in);
};

// ---- Tracks

/// The hints (see Keyframer_Z.h) for each track of an item.
struct AnimationNodeKeyId_Z {
    s16 translation = 1, rotation = 1, scale = 1;
};
struct AnimationMaterialKeyId_Z {
    s16 u = 1, v = 1, diffuse = 1, emissive = 1, rotation = 1;
};

/// Added to the scale and translation that an animation gives one bone.
struct AnimationNodeModifier_Z {
    Vec3f scale = VEC3F_NULL, translation = VEC3F_NULL;
    s32 id = -1;
};

/// A bone's pose, relative to its parent.
struct BonePose_Z {
    Quat rotation;
    Vec3f scale, translation;

    explicit BonePose_Z(const BoneNode_Z& bone);
};

/// The tracks for bones, of an animation or of the transition into one.
struct AnimationNodeData_Z {
    KeyframerVec3fComp_Z translation, scale;
    KeyframerRot_Z rotation;
    KeyframerBezierRot_Z bezierRotation;
    KeyframerMessage_Z messages;

    void Load(DataReader_Z& in);
    void Flush();
    /// Evaluates all tracks of the item's bone. `rest` and `modifier` may be null.
    void GetCct(f32 time, const AnimationConcatNode_Z& item, const BoneNode_Z* rest,
                const AnimationNodeModifier_Z* modifier, BonePose_Z& pose) const;
    void GetCct(f32 time, const AnimationConcatNode_Z& item, const BoneNode_Z* rest,
                const AnimationNodeModifier_Z* modifier, BoneNode_Z& bone) const;
    /// Sets only values with more than one key. The others were set when the animation started.
    void UpdateCct(f32 time, const AnimationConcatNode_Z& item, AnimationNodeKeyId_Z& hints,
                   const AnimationNodeModifier_Z* modifier, BoneNode_Z& bone) const;
    /// Calls `visit` with each message for the item's bone in the span, and with the time of its key.
    template <class Visit>
    void CctMessage(const AnimSpan_Z& span, const AnimationConcatNode_Z& item, Visit visit) const {
        messages.ForEach(item.messages.first, item.messages.count, span.from, span.to, span.period, visit);
    }
};

struct AnimationMtlData_Z {
    KeyframerFloatComp_Z u, v, rotation;
    KeyframerVec3fComp_Z emissive, diffuse;

    void Load(DataReader_Z& in);
    void Flush();
    void UpdateCct(f32 time, const AnimationConcatMtl_Z& item, AnimationMaterialKeyId_Z& hints,
                   Material_Z& material) const;
};

/// The track that shows and hides parts: a part is hidden while its value is 0.
struct AnimationMeshData_Z {
    KeyframerFloatComp_Z visibility;

    void UpdateCct(f32 time, const AnimationConcat_Z& item, s16& hint, Skel_Z& skeleton) const;
    /// Shows or hides the part as the animation's last key says.
    void EndCct(const AnimationConcat_Z& item, Skel_Z& skeleton) const;
};

struct AnimationMorphData_Z {
    KeyframerFloatComp_Z weight;

    void UpdateCct(f32 time, const AnimationConcat_Z& item, s16& hint, Skel_Z& skeleton) const;
};

/// The animated bones and their tracks.
struct AnimationNodes_Z {
    DynArray_Z<AnimationConcatNode_Z> items;
    AnimationNodeData_Z data;

    /// Poses every bone that has an item. Update the skeleton afterwards.
    void GetExtNodeCct(f32 time, Skel_Z& skeleton) const;
};

// ---- The resource

class Animation_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void EndLoadLinks() override;
    void AfterEndLoad() override;
    void Clean() override;
    bool MarkHandles() override;

    /// Seconds. With 0 or less, nothing plays.
    f32 GetDuration() const { return duration; }
    /// A factor for the time that blending into this animation takes.
    f32 GetBlendFactor() const { return blendFactor; }
    bool HasFlag(u16 bits) const { return (flags & bits) != 0; }

    const AnimationNodes_Z& GetNodes() const { return nodes; }
    void GetNodeCct(f32 time, Skel_Z& skeleton) const { nodes.GetExtNodeCct(time, skeleton); }
    /// Finds the next message with the id `message` on a bone, at `time` or later, and answers its time. If the bone
    /// has none, the bones listed after it are searched. `bone` below 0 searches all bones. -1 when nothing is found.
    f32 GetTimeFromMessage(s32 message, s32 bone, f32 time) const;
    /// Fills `out` with a transition of `length` seconds, from the skeleton's current pose to this animation's pose at
    /// `time`.
    void BuildSmooth(f32 time, f32 length, Skel_Z& skeleton, AnimationNodes_Z& out) const;

private:
    friend class PlayAnim_Z;

    bool RangesFit() const;
    /// Null when the bone has no item.
    const AnimationConcatNode_Z* FindItem(s32 bone) const;

    f32 duration = 0;
    f32 blendFactor = 1;
    u16 flags = 0; ///< AnimationFlag
    AnimationNodes_Z nodes;
    DynArray_Z<AnimationConcatMtl_Z> materialItems;
    DynArray_Z<AnimationConcat_Z> meshItems, morphItems;
    AnimationMtlData_Z materialData;
    AnimationMeshData_Z meshData;
    AnimationMorphData_Z morphData;
};
using Animation_ZHdl = Handle_Z<Animation_Z>;
