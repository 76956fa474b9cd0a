/// A placed thing of a level. Nodes form a tree. Each has a local place, cached world data, the object that it shows
/// and the agent that acts for it.
///
/// - Moving a node marks it and its ancestors as changed. The world's update then recomputes only those branches.
/// - World data is as of the last update. Inverse matrices are computed when first asked for.
/// - Marking the root keeps the whole tree alive. Whoever keeps a node outside of the tree must mark that node's
///   handle.
///
/// Sources
///   Node_Z.cpp           the tree, searches, copies, hiding
///   Node_Load.cpp        the record
///   Node_Update.cpp      places and the update of a frame
///   Node_Lighting.cpp    which light and fog apply to it
#pragma once

#include "Object_Z.h"

class Agent_Z;
class Bitmap_Z;
class HFogData_Z;
class LightData_Z;
class Node_Z;
class UserDefine_Z;
class World_Z;
using Agent_ZHdl = Handle_Z<Agent_Z>;
using Node_ZHdl = Handle_Z<Node_Z>;
using NodeArray = DynArray_Z<Node_ZHdl>;

/// A rectangle of grid cells. The upper bounds are exclusive.
struct Rect_Z {
    s16 x0 = -1, z0 = -1, x1 = -1, z1 = -1;
    bool operator==(const Rect_Z&) const = default;
};

/// A node's place in one of the two grids with which a world finds nodes by position (SeadHandle_Z).
struct GridPlace_Z {
    s32 head = -1; ///< the node's latest entry, -1 when it is in no cell
    Rect_Z cells;
};

class Node_Z : public ResourceObject_Z {
public:
    Node_Z();
    /// Takes the node out of the tree and the grids. Its children lose their parent.
    ~Node_Z() override;

    static constexpr u32 FileSize = 386;
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    bool MarkHandles() override;

    // ---- The tree
    Node_Z* GetParent() const { return parent; }
    Node_Z* GetHeadSon() const { return headSon; }
    Node_Z* GetNext() const { return next; }
    Node_ZHdl GetRoot();
    /// True when the given node is an ancestor of this one.
    bool IsSon(const Node_ZHdl& ancestor) const;
    /// Adds a child. It must have no parent. `keepWorld`: the child stays where it is in the world. If the tree would
    /// become too deep, logs this, and leaves the child without a parent.
    void AddSon(const Node_ZHdl& son, bool keepWorld);
    /// Takes the node out of the tree. Its children go with it, or are left to its parent. The node stays where it is
    /// in the world. `keepRef`: it remembers its grid cells, in case it comes back.
    void Remove(bool withSons, bool keepRef);
    /// Sets the id of the node and its later siblings, and of all their descendants.
    void SetWorldId(s16 id);
    s16 GetWorldId() const { return worldId; }
    World_Z* GetWorld() const; ///< null when the node is in no world

    // ---- Searches in the node and its subtree; with `brothers`, also in its later siblings and their subtrees
    // Visits a subtree without recursion, each node before its children:
    //     for (Node_Z* node = this; node; node = node->GetFollowing(this)) ...
    /// The next node of such a walk; null after the last descendant of `top`.
    Node_Z* GetFollowing(const Node_Z* top) const { return headSon ? headSon.Get() : GetFollowingSons(top); }
    /// Like GetFollowing, but skips the descendants of this node.
    Node_Z* GetFollowingSons(const Node_Z* top) const;
    /// The first match; null when there is none.
    Node_ZHdl GetByName(const Name_Z& name, bool brothers);
    Node_ZHdl GetByObjectName(const Name_Z& name, bool brothers);
    void GetByObjectType(NodeArray& out, GeometryType_Z type);
    /// Finds nodes whose flags include any bit of `with` and none of `without`.
    void GetNodesFromFlag(NodeArray& out, u32 with, u32 without, bool brothers);
    void GetAllSons(NodeArray& out, bool brothers);
    void GetAllNodes(NodeArray& out) { GetAllSons(out, true); }
    /// How many nodes GetAllSons would add.
    s32 GetSonsCount(bool brothers) const;

    // ---- Flags (NodeFlag)
    u32 GetFlag() const { return flags; }
    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
    void EnableFlag(u32 bits) {
        flags |= bits;
        if (bits & NeedsUpdate) ReportChange();
    }
    void DisableFlag(u32 bits) { flags &= ~bits; }
    void EnableFlag(u32 bits, bool recursive);
    void DisableFlag(u32 bits, bool recursive);

    // ---- The object that it shows, and the agent that acts for it
    Object_Z* GetObject() const { return object; }
    /// The object with its data loaded into main memory, as drawing and collision tests need it. Null when there is no
    /// object, or no room for its data.
    Object_Z* UseObject() const;
    void SetObject(Object_Z* shown);
    ObjectDatas_Z* GetObjectDatas() const { return objectDatas; }
    void SetObjectDatas(const ObjectDatas_ZHdl& data) { objectDatas = data.Get(); }
    UserDefine_Z* GetUserDefine() const { return userDefine; }
    void SetUserDefine(UserDefine_Z* text) { userDefine = text; }
    const Agent_ZHdl& GetAgent() const { return agent; }
    void SetAgent(const Agent_ZHdl& driver) { agent = driver; }
    /// A copy without parent, children, world and agent; null when the heap is full.
    Node_ZHdl Clone(bool ownData);
    /// Copies the node with all its descendants. Each copy has its own object data.
    Node_ZHdl CloneTree();
    /// Gives the node its own copy of its object's default data, unless it already has data or has the flag SharesData.
    void BuildNonShared();

    // ---- Position, rotation and scale relative to the parent; call Changed after setting them
    const Vec3f& GetTranslation() const { return translation; }
    const Quat& GetRotation() const { return rotation; }
    f32 GetScale() const { return scale; }
    void SetTranslation(const Vec3f& t) { translation = t; }
    void SetRotation(const Quat& q) { rotation = q; }
    void SetScale(f32 s) { scale = s; }
    void Changed(u32 bits = NodeFlag::TransformChanged);

    // ---- Position, rotation and scale in the world, as of the last update
    const Mat4x4& GetWorldMatrix() const { return *worldMatrix; }
    Vec3f GetWorldTranslation() const { return worldMatrix->GetTranslation(); }
    const Quat& GetWorldRotation() const { return worldRotation; }
    const Mat3x3& GetWorldRotationMatrix() const { return worldRotationMatrix; }
    f32 GetWorldScale() const { return worldScale; }
    f32 GetInverseWorldScale() const { return inverseWorldScale; }
    const Mat4x4& GetInverseWorldMatrix();
    const Mat3x3& GetInverseRotationMatrix();
    u16 GetWorldMatrixId() const { return worldMatrixId; }
    const Sphere_Z& GetWorldSphere() const { return worldSphere; }
    void SetWorldSphere(const Sphere_Z& s) { worldSphere = s; }
    /// Converts a shape from world space to the node's own space.
    void GetLocal(const Segment_Z& in, Segment_Z& out);
    void GetLocal(const Sphere_Z& in, Sphere_Z& out);
    void GetLocal(const Capsule_Z& in, Capsule_Z& out);

    // ---- Placing it in the world; these functions compute its place relative to the parent
    void SetFromWorldTrans(const Vec3f& position);
    void SetFromWorldRot(const Quat& q);
    void SetFromWorldScale(f32 s);
    void SetFromWorldTransRot(const Vec3f& position, const Quat& q);
    void SetFromWorldTransScale(const Vec3f& position, f32 s);
    void SetFromWorldTransRotScale(const Vec3f& position, const Quat& q, f32 s);
    /// Replaces the world matrix that the update has computed. A camera calls this to turn its node towards its target.
    void OverrideWorldMatrix(const Mat4x4& m);

    // ---- Per frame
    /// Recomputes what has changed in the subtree.
    void Update();
    /// Recomputes the whole subtree.
    void InitNode();

    // ---- Visibility and grids
    void Hide(bool recursive);
    void UnHide(bool recursive);
    void HideSons();
    /// Enters the node in the world's grids, or updates its cells there. Does nothing when the node is hidden or shows
    /// no object; flags can keep it out of either grid.
    void Ref(World_Z* world, Object_Z* shown);
    /// Takes the node out of both grids.
    void UnRef();
    /// Takes the node out of both grids, but it remembers its cells. `removeFromWorld`: also calls World_Z::UnRef.
    void UnRefKeepRef(bool removeFromWorld);
    GridPlace_Z& GetDrawPlace() { return drawPlace; }
    GridPlace_Z& GetCollisionPlace() { return collisionPlace; }
    /// The occluder has lists of zones. This is the position of the node's list, or 0 if it has none. The node counts
    /// as hidden while all zones of its list are hidden (Occluder_Z::IsListOccluded).
    u32 GetOccluderZones() const { return occluderZones; }
    void SetOccluderZones(u32 list) { occluderZones = list; }

    // ---- Light and fog that apply to it
    /// The lightmap: a texture that contains the light on the node's surfaces. Null when the node has none.
    const Handle_Z<Bitmap_Z>& GetRadiosity() const { return radiosity; }
    LightData_Z* GetLight() const { return light; }
    void SetLight(LightData_Z* data) { light = data; }
    HFogData_Z* GetHFog() const { return fog; }
    void SetHFog(HFogData_Z* data) { fog = data; }
    /// Makes the world find the light and fog of all its nodes again in its next update.
    void LightingChanged();
    /// Sets the light and fog of the node, of its later siblings and of all their descendants. If one of these nodes is
    /// itself a light or fog that is switched on, its descendants get that one instead. `onlyWhereNone`: nodes keep the
    /// light or fog that they already have.
    void SetLighting(LightData_Z* newLight, HFogData_Z* newFog, bool onlyWhereNone);
    // The first light or fog that is switched on, going up the tree from this node. When there is none, answers the
    // default light, or no fog.
    LightData_Z* GetUpperDLight();
    HFogData_Z* GetUpperHFog();
    // The first light or fog that applies to this node, a later sibling or one of their descendants, and is switched
    // on. The default light doesn't count. Null when there is none.
    LightData_Z* GetFirstDLight();
    HFogData_Z* GetFirstHFog();

    void SetSoundDistances(f32 near, f32 far) { soundNear = near, soundFar = far; }
    f32 GetSoundNear() const { return soundNear; }
    f32 GetSoundFar() const { return soundFar; }

private:
    static constexpr u32 NeedsUpdate = NodeFlag::SonChanged | NodeFlag::TransformChanged | NodeFlag::ObjectChanged;

    /// The number of ancestors that a node can have. Updates go down the tree by recursion, so the tree mustn't be too
    /// deep. No level comes near this limit, but a damaged archive might.
    static constexpr s32 MaxDepth = 1000;
    s32 CountLevels() const; ///< of the node and what is below it
    void LinkSon(Node_Z* son);
    void Unlink();
    void AdoptSons();
    void ReportChange();
    void ForgetChange();
    /// The `top` to pass to GetFollowing in a walk that starts at this node. `brothers`: the walk also visits the later
    /// siblings.
    const Node_Z* WalkEnd(bool brothers) const { return brothers ? parent : this; }
    template <class Matches>
    Node_ZHdl FindFirst(bool brothers, Matches matches);
    bool MarkOwn();
    void LeaveWorld(bool keepRef);
    void UpdateTM();
    void Update(World_Z* world);
    void SetRotationFromWorld(const Quat& q);

    // The fields that each frame's update uses come first.
    u32 flags; ///< NodeFlag
    s16 worldId = -1;
    u16 worldMatrixId;
    Node_Z* parent = nullptr;
    PtrLink_Z<Node_Z> headSon;
    Node_Z* previous = nullptr;
    PtrLink_Z<Node_Z> next;
    // The children that need an update have a list of their own, so that an update doesn't have to visit the others.
    Node_Z* changedSons = nullptr;
    Node_Z* nextChanged = nullptr;
    /// The pointer that leads to this node in its parent's list of changed children; null when the node isn't in that
    /// list.
    Node_Z** changedPlace = nullptr;
    PtrLink_Z<Object_Z> object;
    ObjectDatas_Z* objectDatas = nullptr;
    Mat4x4* worldMatrix; ///< in the matrix pool
    Vec3f translation = VEC3F_NULL;
    Quat rotation = QUAT_NULL;
    f32 scale = 1;
    f32 worldScale = 1;
    f32 inverseWorldScale = 1;
    Quat worldRotation = QUAT_NULL;
    Mat3x3 worldRotationMatrix;
    Sphere_Z worldSphere = {VEC3F_NULL, -1.0f}; ///< the radius is -1 until the sphere is set
    GridPlace_Z drawPlace;
    GridPlace_Z collisionPlace;
    u32 occluderZones = 0;

    Mat4x4 inverseWorldMatrix; ///< valid while NodeFlag::InverseStale is clear
    Mat3x3 inverseRotationMatrix;
    Agent_ZHdl agent;
    PtrLink_Z<UserDefine_Z> userDefine;
    LightData_Z* light = nullptr;
    HFogData_Z* fog = nullptr;
    /// The lightmap, and a link that nothing uses. The node keeps the targets of both alive.
    Link_Z<ResourceObject_Z> radiosityLink, spareLink;
    Handle_Z<Bitmap_Z> radiosity;      ///< what radiosityLink leads to, if that is a picture
    Color defaultColor = {1, 1, 1, 1}; ///< BuildNonShared gives it to the node's object data
    /// If at least one of these is set, sounds on the node fade between these two distances, times the world scale.
    /// Otherwise, the sound manager's default distances apply.
    f32 soundNear = 0;
    f32 soundFar = 0;
};
