/// One bone of a skeleton. Its place in the skeleton's space, which is called "world" here, is computed from its local
/// place and its parent.
/// All bones of a skeleton are in one array, its store, which begins with the root. Bones link only to bones of the
/// same store.
#pragma once

#include "BoneIds.h"
#include "Flags_Z.h"
#include "ResourceObject_Z.h"

class BoneNode_Z;
class UserDefine_Z;
using BoneArray = DynPtrArray_Z<BoneNode_Z*, 4>;

class BoneNode_Z : public HeapObject_Z {
public:
    /// Takes two matrices from the pool.
    BoneNode_Z();
    ~BoneNode_Z();
    BoneNode_Z(const BoneNode_Z&) = delete;
    /// Copies everything except for the links, which become null.
    BoneNode_Z& operator=(const BoneNode_Z& other);

    // ---- Stores. The caller frees them with delete[].
    /// Reads a count and that many bones. Null when there are none, or when loading them fails.
    static BoneNode_Z* LoadStore(DataReader_Z& in, s32& count);
    /// Copies the bones with their links, and adds `extra` new ones after them. Null when the heap is full.
    static BoneNode_Z* CopyStore(const BoneNode_Z* store, s32 count, s32 extra = 0);
    /// Replaces the store with one that has a new bone between the bone `parentName` and its children. False, and
    /// nothing has changed, when there is no such bone, when it has no children, or when the heap is full.
    static bool InsertNode(BoneNode_Z*& store, s32& count, const Name_Z& newName, const Name_Z& parentName);
    /// Copies the bone and its descendants to `cursor`, which then points behind the copies. The copies have their
    /// children in reverse order.
    BoneNode_Z* Clone(BoneNode_Z*& cursor) const;
    void EndLoad() { userDefine.Update(); }
    /// Marks the texts that the level has attached to this bone and its descendants (UserDefine_Z), so that the garbage
    /// collection keeps them.
    void MarkHandles();

    // ---- The tree
    BoneNode_Z* GetParent() const { return parent; }
    BoneNode_Z* GetHeadSon() const { return headSon; }
    BoneNode_Z* GetNext() const { return next; }
    BoneNode_Z* GetRoot();
    /// The next bone in a walk through `top` and its descendants, parents first; null after the last.
    ///     for (BoneNode_Z* bone = arm; bone; bone = bone->GetFollowing(arm)) ...
    BoneNode_Z* GetFollowing(const BoneNode_Z* top) const {
        if (headSon) return headSon;
        for (const BoneNode_Z* bone = this; bone != top; bone = bone->parent)
            if (bone->next) return bone->next;
        return nullptr;
    }
    /// Adds a child in front of the others. With `keepWorld`, the child stays where it is in the skeleton.
    void AddSon(BoneNode_Z* son, bool keepWorld);
    /// The number of bones in this subtree, including this one.
    s32 GetNodeCount() const;
    /// How many matrices of the pool the bones of this subtree use, added to `count`.
    s32 GetMatrixEntryNb(s32 count = 0) const;

    const Name_Z& GetName() const { return name; }
    UserDefine_Z* GetUserDefine() const; ///< the text that is attached to this bone; null when there is none

    // ---- Flags (BoneFlag)
    bool HasBoneFlag(u32 bits) const { return (flags & bits) != 0; }
    void EnableBoneFlag(u32 bits) { flags |= bits; }
    void DisableBoneFlag(u32 bits) { flags &= ~bits; }
    void EnableBoneFlag(u32 bits, bool recursive);
    void DisableBoneFlag(u32 bits, bool recursive);

    // ---- Local place. Changes take effect with the next update.
    const Vec3f& GetTranslation() const { return translation; }
    const Quat& GetRotation() const { return rotation; }
    const Vec3f& GetScale() const { return scale; }
    void SetTranslation(const Vec3f& t) { translation = t; }
    void SetRotation(const Quat& q) { rotation = q; }
    void SetScale(const Vec3f& s) { scale = s; }
    // Set the local place from values in the skeleton's space. For a root, both are the same.
    void SetFromWorldTrans(const Vec3f& position);
    void SetFromWorldRot(const Quat& q);
    void SetFromWorldScale(f32 s);
    void SetFromWorldTransRot(const Vec3f& position, const Quat& q);
    void SetFromWorldTransScale(const Vec3f& position, f32 s);
    void SetFromWorldTransRotScale(const Vec3f& position, const Quat& q, f32 s);

    // ---- Place in the skeleton, as of the last update
    const Mat4x4& GetWorldMatrix() const { return *worldMatrix; }
    Vec3f GetWorldTranslation() const { return worldMatrix->GetTranslation(); }
    const Quat& GetWorldRotation() const { return worldRotation; }
    const Mat3x3& GetWorldRotationMatrix() const { return worldRotationMatrix; }
    /// Computed when it is first needed after an update.
    const Mat4x4& GetInverseWorldMatrix();
    /// Sets only the rotation in the skeleton; the local rotation stays.
    void SetRotInWorld(const Quat& q);

    /// Computes this bone's place in the skeleton from its parent `above`, which is null for a root.
    void UpdateTM(const BoneNode_Z* above);
    /// Computes the places of this bone and its descendants. `above`: this bone's parent, null for a root.
    void Update(const BoneNode_Z* above);
    /// Computes the places of this bone, of the siblings that follow it and of all their descendants. Clears
    /// BoneFlag::Changed.
    void InitNode();

private:
    struct Links;
    Links Load(DataReader_Z& in);
    static bool IsTree(const BoneNode_Z* store, s32 count);

    Quat rotation = QUAT_NULL;
    Vec3f scale = VEC3F_ONE;
    u32 flags = 0;
    Vec3f translation = VEC3F_NULL;
    u16 worldMatrixId, inverseMatrixId;
    Mat4x4 *worldMatrix, *inverseMatrix; ///< in the matrix pool
    BoneNode_Z *parent = nullptr, *headSon = nullptr, *next = nullptr, *previous = nullptr;
    Quat worldRotation = QUAT_NULL;
    Mat3x3 worldRotationMatrix = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    Link_Z<UserDefine_Z> userDefine;
    Name_Z name;
};
