/// A trigger volume: unseen boxes, and the animations that the volume's agent starts. The agent learns who is inside
/// the boxes.
#pragma once

#include "AnimFrame_Z.h"
#include "MaterialAnim_Z.h"

class CollisionVol_Z : public Object_Z {
public:
    static CollisionVol_Z* Of(const Node_Z* node) {
        return static_cast<CollisionVol_Z*>(ShownBy(node, COLLISIONVOL_Z));
    }

    static constexpr s32 NbParams = 12;
    CollisionVol_Z() { geometryType = COLLISIONVOL_Z; }

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;

    /// The class of the volume's own agent; false when the data names none.
    bool HasAgentClass(Name_Z& cls) const;
    /// The messages that are sent instead of the default ones: one when someone enters or is in the volume, one when
    /// someone leaves it. False when the data names none.
    bool GetInMessage(s32& id) const;
    bool GetOutMessage(s32& id) const;

    void StartNodeAnims();
    void StartMatAnims();
    /// Brings the animations of nodes and of materials to their end at once.
    void PlayAnimsThrough();
    /// Resets only node animations; those of materials keep running.
    void ResetNodeAnims();

    // Parameters for the volume's agent: up to twelve nodes and twelve numbers. Null and 0 for an index beyond the
    // last.
    Node_ZHdl GetNodeParam(s32 index) const;
    f32 GetFloatParam(s32 index) const;
    s32 GetNbNodeAnim() const { return nodeAnims.GetSize(); }
    AnimFrame_ZHdl GetNodeAnim(s32 index) const;
    s32 GetNbMatAnim() const { return materialAnims.GetSize(); }
    MaterialAnim_ZHdl GetMatAnim(s32 index) const;
    /// Whether the volume's record names a node or an animation that wasn't there when the volume was loaded.
    bool HasBrokenLink() const { return hasBrokenLink; }

    // ---- The boxes, placed in the world by a node that shows the volume
    /// Computes a box in world space. Answers the product of its half extents; 0 for an index beyond the last.
    f32 GetVolumeBox(const Node_Z* node, s32 index, Box_Z& box) const;
    /// Converts a point from the space of a box to the world. In the space of a box, its sides are at -0.5 and 0.5.
    Vec3f GetWorldFromLocal(const Node_Z* node, const Vec3f& point, s32 index) const;
    /// Finds the first box that the sphere touches where it is now; ignores `direction` and `length`. The result has no
    /// point of contact.
    s32 GetCollisions(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& sphere, const Vec3f& direction, f32 length,
                      ColLineResult_Z* results, s32 capacity, ColMasks masks) override;

private:
    DynArray_Z<Mat4x4> boxes; ///< each transforms a cube of size 1
    s32 inMessage = 0;
    s32 outMessage = 0;
    Link_Z<Node_Z> nodeParams[NbParams];
    f32 floatParams[NbParams] = {};
    DynArray_Z<Link_Z<AnimFrame_Z>> nodeAnims;
    DynArray_Z<Link_Z<MaterialAnim_Z>> materialAnims;
    Name_Z agentClass;
    f32 startDelay = 0; ///< seconds until the node animations start
    bool hasBrokenLink = false;
};
