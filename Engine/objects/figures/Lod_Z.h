/// The object that a node shows for a figure or a thing: a mesh or a skin for each distance, shapes for collisions, a
/// shadow, and tables of its animations and sounds. Skel_Z.h tells how the parts of a figure go together.
#pragma once

#include "ColPrimitive_Z.h"
#include "DistanceFade_Z.h"
#include "LodData_Z.h"
#include "NameTables_Z.h"
#include <optional>

/// Finds the next matching shape, starting with number `index`, and moves `index` past it. Null when there is none.
template <class Shapes, class Matches>
const typename Shapes::value_type* NextPrimitive(const Shapes& shapes, s32& index, Matches matches) {
    while (u32(index) < u32(shapes.GetSize()))
        if (const auto& shape = shapes[index++]; matches(shape)) return &shape;
    return nullptr;
}

struct SphereColNode_Z : SphereCol_Z {
    s32 BoneIndex = -1; ///< the id of the bone that it moves with; below 0: it moves with the node
};

class Lod_Z : public Object_Z {
public:
    static Lod_Z* Of(const Node_Z* node) { return static_cast<Lod_Z*>(ShownBy(node, LOD_Z)); }

    Lod_Z() { geometryType = LOD_Z; }
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void Clean() override;
    bool MarkHandles() override;
    /// Chooses the alpha, the level and the light. The renderer's subclass draws.
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;

    s32 GetNbLevels() const { return levels.GetSize(); }
    /// A level's object, with its data loaded into main memory; null when it is missing. Level 0 is the finest.
    Object_Z* GetLevel(s32 level) const { return GetLevelHandle(level).Get(); }
    Object_ZHdl GetLevelHandle(s32 level) const;
    const Object_ZHdl& GetShadowObject() const { return shadowObject; }
    /// The text that is attached to the object; null when there is none.
    UserDefine_Z* GetUserDefine() const { return userDefine; }

    // ---- Its own shapes
    const DynArray_Z<SphereCol_Z, 8>& GetColSpheres() const { return primitives.Spheres; }
    // Find the next shape that has the name, or that has one of the flags in `any` and none of those in `none`. The
    // search starts with number `index`, and moves `index` past the shape. Null when there is none.
    const SphereCol_Z* ItSphere(s32& index, const Name_Z& name) const;
    const SphereCol_Z* ItSphere(s32& index, u32 any, u32 none) const;
    const BoxCol_Z* ItBox(s32& index, const Name_Z& name) const;
    const BoxCol_Z* ItBox(s32& index, u32 any, u32 none) const;
    /// Finds the shadow sphere, in the world; false when there is none. The search for the ground that the shadow falls
    /// on starts there.
    bool GetWorldShadowSphere(const Node_Z* node, Sphere_Z& out) const;
    /// Grows the bounding sphere until it contains the current pose in a node's data, and the object's own shapes.
    void UpdateBSphere(const ObjectDatas_ZHdl& data);
    void ConcatPrimitiveToBSphere();

    // These test the object's own shapes. The first three also test its level 0, unless that is a skin.
    // For a figure with bones, GetCollisionLines and GetCollisionSphere test the bones instead if the masks include
    // them.
    // GetCollisionSphere finds nothing, not even bones, unless the masks include a kind from ColKind::Lod.
    bool GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                           ColMasks masks) override;
    bool GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, ColSphereResults& results,
                            ColMasks masks) override;
    bool GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& capsule, ColLineResult_Z& result,
                                  ColMasks masks) override;
    s32 GetCollisionBoxes(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, DynArray_Z<BoxFlag_Z, 8>& out,
                          ColMasks masks) override;
    s32 GetCollisionSpheres(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, DynArray_Z<SphereFlag_Z, 8>& out,
                            ColMasks masks) override;
    /// Tests the sphere only where it is: `direction` and `length` are ignored. Finds at most one hit.
    s32 GetCollisions(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, const Vec3f& direction, f32 length,
                      ColLineResult_Z* results, s32 capacity, ColMasks masks) override;

protected:
    u64 GetDataKind() const override { return LinkKind<LodData_Z>(); }
    /// A level's object, and a node's data for it.
    struct Level {
        Object_Z* object = nullptr; ///< null when it is missing, or when the data doesn't fit it
        ObjectDatas_Z* data = nullptr;
    };
    Level UseLevel(s32 level, const ObjectDatas_Z* data) const;

private:
    s32 ChooseLevel(const DrawInfo_Z& info) const;

    ColPrimitives_Z primitives{ColKind::Lod};
    std::optional<SphereColNode_Z> shadowSphere;
    DistanceFade_Z fade;
    f32 lodFactor = 1; ///< scales the distances at which the levels change
    PtrLink_Z<UserDefine_Z> userDefine;
    DynArray_Z<Link_Z<Object_Z>> levels;
    Link_Z<Object_Z> shadowObject;
    NameTables_Z tables;
};
