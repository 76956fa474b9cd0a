/// The skeleton of one figure: its own pose, materials, hidden parts, and the shapes that move with its bones.
///
/// How a figure is put together:
/// - A node shows a Lod_Z, whose levels are skins (Skin_Z) or plain meshes. All figures that look alike share these.
/// - The node's own LodData_Z has data for each level. The data of a skin is a skeleton; levels may share one.
/// - Bones, materials and morph targets are found by the numbers that the animation manager gives to their names, so an
///   animation fits every skeleton. Some numbers have no bone or material here: check for null.
/// - Skeletons with the same name share the rest pose of the first one that was loaded.
/// - Whoever moves bones has to call Update. Skins and queries use the bones as they are.
/// - Meshes may have been moved out to auxiliary RAM: get them from their handles at each use.
#pragma once

#include "BoneNode_Z.h"
#include "ColPrimitive_Z.h"
#include "Object_Z.h"

class Material_Z;
using Skel_ZHdl = Handle_Z<Skel_Z>;
using MaterialLinks = DynArray_Z<Link_Z<Material_Z>>;

/// A shape in the space of a bone.
template <class T>
struct BonePrimitive_Z : ColPrimitive_Z<T> {
    BoneNode_Z* Bone = nullptr; ///< null when the skeleton has no bone of that name
};
using SphereColBone_Z = BonePrimitive_Z<Sphere_Z>;
using BoxColBone_Z = BonePrimitive_Z<Box_Z>;

struct MorphTarget_Z {
    Name_Z Name;
    f32 Weight = 0; ///< for renderers that can morph meshes; the console's can't
};

class Skel_Z : public ObjectDatas_Z {
public:
    /// The data as a skeleton; null for data of another class.
    static Skel_Z* From(ObjectDatas_Z* data);
    /// The skeleton of a node or, if it has levels of detail, of the first level. Null when there is none.
    static Skel_Z* Of(const Node_Z* node);

    ~Skel_Z() override { Release(); }
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;
    /// The copy has bones, materials and attached data of its own.
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;

    // ---- Bones
    BoneNode_Z* GetRoot() const { return store; }      ///< null when the skeleton has no bones
    s32 GetNbBones() const { return bones.GetSize(); } ///< number of ids, gaps included
    BoneNode_Z* GetBoneNode(s32 id) const { return u32(id) < u32(bones.GetSize()) ? bones[id] : nullptr; }
    BoneNode_Z* FindNodeByName(const Name_Z& name) const;
    /// The bone's id; -1 for a bone of another skeleton.
    s32 GetNodeIndex(const BoneNode_Z* bone) const;
    /// The bone in its rest pose, which skeletons share; null when there is none.
    BoneNode_Z* GetOrgBoneNode(s32 id) const;
    /// Puts a new bone between the bone `parentName` and its children. False when there is no such bone, when it has no
    /// children, or when the heap is full. All bones move in memory, so old pointers to them become invalid.
    bool InsertNode(const Name_Z& newName, const Name_Z& parentName);

    // ---- Pose
    /// Computes the places of all bones except for the root.
    void Update();
    /// Computes the places of a bone and its descendants. With `brothers`, does the same for the siblings that follow
    /// it.
    void Update(BoneNode_Z* bone, bool brothers);
    void Reset();
    void ResetBoneNodes();
    void ResetMorphTarget();

    // ---- Materials and morph targets. Animations change these, too.
    const MaterialLinks& GetMaterials() const { return materials; }
    Material_Z* GetMaterial(s32 id) const; ///< null when the skeleton has none with that id
    /// The morph target with the number `channel`; DfltMorphTarget when the skeleton doesn't have it.
    const MorphTarget_Z& GetMorphTargetObject(s32 channel) const;
    /// Does nothing when the skeleton doesn't have this morph target.
    void SetMorphWeight(s32 channel, f32 weight);
    static constexpr MorphTarget_Z DfltMorphTarget = {};

    // ---- Attached data: one object for each mesh of the skin. Its flags say whether the mesh is hidden.
    // After a mesh has been hidden with `lock`, only calls with `lock` can show or hide it. DefaultObjectsVisibility
    // unlocks it.
    s32 GetNbOtherDatas() const { return datas.GetSize(); }
    ObjectDatas_Z* GetOtherDatas(s32 i) const { return u32(i) < u32(datas.GetSize()) ? datas[i].Get() : nullptr; }
    // False when no mesh has that name.
    bool HideObjectNamed(const Name_Z& name, bool lock);
    bool UnhideObjectNamed(const Name_Z& name, bool lock);
    // For "ARM", these hide or show ARM, ARM01, ARM02 and so on, up to the first number that is missing. They answer
    // how many meshes they have found.
    s32 HideObjects(const char* name, bool lock);
    s32 UnhideObjects(const char* name, bool lock);
    /// Unlocks all meshes; hidden ones stay hidden. Answers the number of meshes.
    s32 DefaultObjectsVisibility();

    // ---- Shapes
    const DynArray_Z<SphereColBone_Z, 8>& GetColSpheres() const { return spheres; }
    const DynArray_Z<SphereColBone_Z, 8>& GetNamedSpheres() const { return namedSpheres; }
    const DynArray_Z<BoxColBone_Z, 8>& GetColBoxes() const { return boxes; }
    /// Finds the next sphere of GetNamedSpheres that has this name. The search starts with number `index`, and moves
    /// `index` past the sphere. Null when there is none.
    const SphereColBone_Z* ItSphere(s32& index, const Name_Z& name) const;
    /// Grows the bounding sphere around the spheres of the bones. Leaves out spheres with a few special names, such as
    /// "KICK". False when there are no others.
    bool UpdateBSphere();
    const Sphere_Z& GetSphere() const { return sphere; }
    // These test the shapes of the bones, in world space.
    bool GetCollisionLines(Node_Z* node, const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks);
    bool GetCollisionSphere(Node_Z* node, const Sphere_Z& around, ColSphereResults& results, ColMasks masks);

private:
    void Release();
    template <class T>
    void LoadShapes(DataReader_Z& in, DynArray_Z<BonePrimitive_Z<T>, 8>& shapes);
    void RegisterAndRemap();
    void RegisterBones();
    void RegisterMaterials();
    void RegisterMorphTargets();
    /// Calls `visit` with the bone pointer of every shape.
    template <class Visit>
    void ForEachShapeBone(Visit visit);
    s32 FindOtherDatas(const Name_Z& name) const;
    s32 FindMorphTarget(s32 channel) const;
    void LetBonesCollide(s32 data);

    Sphere_Z sphere = {VEC3F_NULL, 1};
    BoneArray bones;             ///< by id; in the order of the file until EndLoad
    BoneNode_Z* store = nullptr; ///< all bones, the root first
    s32 storeSize = 0;
    MaterialLinks materials; ///< by id
    s32 skelId = -1;         ///< the animation manager's slot for the rest pose
    DynArray_Z<SphereColBone_Z, 8> spheres, namedSpheres;
    DynArray_Z<BoxColBone_Z, 8> boxes;
    DynArray_Z<Link_Z<ObjectDatas_Z>> datas;
    DynArray_Z<DynArray_Z<s16>> boneLinks; ///< for each entry of `datas`, the ids of its bones
    DynArray_Z<MorphTarget_Z, 64> morphTargets;
    DynArray_Z<s16> morphMap; ///< for each `channel`, the index in `morphTargets`; -1 for none
};
