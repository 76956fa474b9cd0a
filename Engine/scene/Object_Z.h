/// What a node shows. An Object_Z is the shared description (geometry, bounds). An ObjectDatas_Z is the state that the
/// object has on one node (colour, visibility, levels of detail). Many nodes can share an object; each usually has a
/// copy of its default data.
/// To get a node's object as a certain class, ask that class: `Spline_Z::Of(node)` is null for a node that shows no
/// spline.
#pragma once

#include "Collision_Z.h"
#include "Flags_Z.h"
#include "ResourceObject_Z.h"

class Node_Z;
class ObjectDatas_Z;
struct BoxFlag_Z;
struct DrawInfo_Z;
struct SphereFlag_Z;
struct TriangleFlag_Z;
using ObjectDatas_ZHdl = Handle_Z<ObjectDatas_Z>;

/// Kinds of objects. The numbers are stored in data.
enum GeometryType_Z : u16 {
    NO_GEOMETRY = 0,
    SURFACE_Z = 1,
    SPLINE_Z = 2,
    SKIN_Z = 3,
    ROTSHAPE_Z = 4,
    LOD_Z = 5,
    MESH_Z = 6,
    CAMERA_Z = 7,
    SPLINEZONE_Z = 9,
    OCCLUDER_Z = 10,
    CAMERAZONE_Z = 11,
    LIGHT_Z = 12,
    HFOG_Z = 13,
    COLLISIONVOL_Z = 14,
    EMITER_Z = 15,
    OMNI_Z = 16,
    GRAPH_Z = 17,
    PARTICLES_Z = 18,
    FLARE_Z = 19,
    TREE_Z = 21
};

class Object_Z : public ResourceObject_Z {
public:
    Object_Z() { Object_Z::Clean(); }

    void LoadLinks(DataReader_Z& in) override;
    void EndLoad() override;
    void Clean() override;
    bool MarkHandles() override;

    virtual void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {}
    virtual void DrawCastingShadow(DrawInfo_Z& info, ObjectDatas_Z* data) {}
    /// Called when the node has moved or its object has changed. Writes the node's world bounding sphere.
    virtual void UpdateObject(Node_Z* node, ObjectDatas_Z* data);

    // Collision queries, in world space. Those of the base class find nothing. A hit replaces the one in `result` only
    // if it is nearer; contacts are added to the array. Collision_Z.h has the rules, and ObjectQueries.h has code that
    // several classes share.
    virtual bool GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                                   ColMasks masks) {
        return false;
    }
    /// Looks straight down from (x, y, z), for a distance of w.
    virtual bool GetCollisionVLines(Node_Z* node, ObjectDatas_Z* data, const Vec4f& from, ColLineResult_Z& result,
                                    ColMasks masks);
    virtual bool GetClingLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ClingLineResult_Z& result) {
        return false;
    }
    virtual bool GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& sphere,
                                    ColSphereResults& results, ColMasks masks) {
        return false;
    }
    virtual bool GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& capsule,
                                          ColLineResult_Z& result, ColMasks masks) {
        return false;
    }
    // These add the shapes near a sphere to the caller's array, and answer how many they added.
    virtual s32 GetCollisionBoxes(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                                  DynArray_Z<BoxFlag_Z, 8>& out, ColMasks masks) {
        return 0;
    }
    virtual s32 GetCollisionTriangles(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                                      DynArray_Z<TriangleFlag_Z, 8>& out, ColMasks masks) {
        return 0;
    }
    virtual s32 GetCollisionSpheres(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                                    DynArray_Z<SphereFlag_Z, 8>& out, ColMasks masks) {
        return 0;
    }
    /// Finds what a sphere touches, and writes at most `capacity` hits. Answers how many it wrote. `direction` and
    /// `length` don't change what is found: particles only copy them into the hit.
    virtual s32 GetCollisions(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& sphere, const Vec3f& direction,
                              f32 length, ColLineResult_Z* results, s32 capacity, ColMasks masks) {
        return 0;
    }

    GeometryType_Z GetGeometryType() const { return geometryType; }
    u32 GetFlag() const { return flags; }
    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
    void EnableFlag(u32 bits) { flags |= bits; }
    void DisableFlag(u32 bits) { flags &= ~bits; }
    const Sphere_Z& GetSphere() const { return sphere; }
    /// Makes the bounding sphere large enough to hold `other`, too. With ObjectFlag::SphereRestarts, `other` replaces
    /// the sphere instead, and the flag is cleared.
    void GrowSphere(const Sphere_Z& other);
    const Box_Z& GetBox() const { return box; }
    f32 GetFadeOut() const { return fadeOut; }
    const ObjectDatas_ZHdl& GetDefaultDatas() const { return defaultDatas; }
    /// Whether the data is of the class that this object works with.
    bool Accepts(const ObjectDatas_Z* data) const;

protected:
    /// The node's object, if it is of this type; otherwise, or without a node, null. The `Of` functions of the
    /// subclasses call it.
    static Object_Z* ShownBy(const Node_Z* node, GeometryType_Z type);
    /// Identifies the class of data that this object accepts. Default data of any other class is ignored.
    virtual u64 GetDataKind() const { return LinkKind<ObjectDatas_Z>(); }

    Sphere_Z sphere = {VEC3F_NULL, 0.0f}; ///< in object space, like the box
    Box_Z box{};
    f32 fadeOut = 0; ///< the object fades out beyond this distance, which the renderer multiplies by a factor; 0: never
    u32 flags = ObjectFlag::LightGroups | ObjectFlag::Draws | ObjectFlag::HasBox;
    GeometryType_Z geometryType = NO_GEOMETRY; ///< set in the constructors of subclasses
    Link_Z<ObjectDatas_Z> defaultDatas;        ///< copied for each node that needs its own
};
using Object_ZHdl = Handle_Z<Object_Z>;

class ObjectDatas_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;

    /// Prepares the data for drawing this object.
    virtual void UpdatePointers(Object_Z* object) {}
    /// Makes a copy for another node; null when the heap is full. An overriding class calls this function, which
    /// creates an object of the right class, and then copies its own fields.
    virtual ObjectDatas_ZHdl Clone(const Object_ZHdl& object);
    /// Draws what the object's own Draw leaves out, such as particles or a shadow. NodeDraw_Z calls it after the
    /// object, usually only if the data has ObjectDataFlag::DrawsItself.
    virtual void Draw(DrawInfo_Z& info) {}
    virtual void HideObject(s32 part) { flags |= ObjectDataFlag::Hidden | ObjectDataFlag::VisibilityLocked; }
    virtual void UnHideObject(s32 part) { flags &= ~(ObjectDataFlag::Hidden | ObjectDataFlag::VisibilityLocked); }
    virtual void SetShadowData(Node_Z* node, const Vec3f& point, const ColLineResult_Z& ground, f32 radius) {}
    virtual void UpdateShadowData(Node_Z* node, const Vec3f& point, f32 radius) {}
    virtual void SetDfltColor(const Color& c) { color = c; }
    virtual void SetDfltColorNoAlpha(const Color& c) { color.r = c.r, color.g = c.g, color.b = c.b; }
    virtual void SetDfltColorAlpha(f32 alpha) { color.a = alpha; }

    u32 GetFlag() const { return flags; }
    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
    void EnableFlag(u32 bits) { flags |= bits; }
    void DisableFlag(u32 bits) { flags &= ~bits; }
    const Color& GetDfltColor() const { return color; }

protected:
    void CloneCommon(ObjectDatas_Z& copy) const;

    u32 flags = 0;              ///< ObjectDataFlag
    Color color = {1, 1, 1, 1}; ///< alpha fades the object
};
