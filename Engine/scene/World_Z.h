/// One loaded level: the tree of its nodes, the grids that find them by place, what moves and lights them, and how all
/// that is drawn.
///
/// A world comes from its archive and enters the WorldManager_Z by itself. A game then runs on it: it updates the world
/// every frame, and each viewport that shows it draws it.
///
/// Where things are
///   Node_Z                   a place in the tree; it shows an Object_Z, whose classes stand in `objects`
///   SeadHandle_Z             the two grids: one finds what a camera sees, the other what can be touched
///   Camera_Z, Frustrum_Z     what is in view
///   World_Draw.cpp           the order in which a world is drawn
///   SubWorld_Z, Warp_Z       parts that come and go; the sky
#pragma once

#include "Camera_Z.h"
#include "Manipulator_Z.h"
#include "SeadHandle_Z.h"
#include "SubWorld_Z.h"

class AnimFrame_Z;
class CameraZone_Z;
class GameObj_Z;
class Graph_Z;
class HFogData_Z;
class SplineZone_Z;
class Warp_Z;
class World_Z;
struct CameraZoneData_Z;
struct CameraZoneInterpolData_Z;
using AnimFrame_ZHdl = Handle_Z<AnimFrame_Z>;
using CameraZone_ZHdl = Handle_Z<CameraZone_Z>;
using World_ZHdl = Handle_Z<World_Z>;

class World_Z : public ResourceObject_Z {
public:
    ~World_Z() override;
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void LoadDone() override;
    void Clean() override;
    bool MarkHandles() override;

    // ---- Finding nodes
    const Node_ZHdl& GetRoot() const { return root; }
    /// In the tree, then among the nodes that stand apart; null when there is none.
    Node_ZHdl GetNodeByName(const Name_Z& name) const;
    Node_ZHdl GetNodeByObjectName(const Name_Z& name) const;
    /// Replaces what is in the array; answers how many there are.
    s32 GetNodesByObjectType(NodeArray& out, GeometryType_Z type) const;
    /// What those nodes show, each object once, behind what is in the array; answers how many the array then holds.
    s32 GetObjectByType(DynArray_Z<Object_ZHdl>& out, GeometryType_Z type) const;
    SeadHandle_Z& GetDrawGrid() { return drawGrid; }
    SeadHandle_Z& GetCollisionGrid() { return collisionGrid; }
    /// The node leaves the lists below and loses its animations.
    void UnRef(const Node_ZHdl& node);

    // ---- Collision. A zone grows to cover each query; without one, the query opens its own.
    /// Adds the nodes under the rectangle; answers the size of the zone.
    s32 GetCollisionZone(SeadZone_Z& zone, const Vec2f& min, const Vec2f& max) const;
    /// The nearest hit; masks as in Collision_Z.h.
    bool GetCollisionLines(SeadZone_Z& zone, const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks) const;
    bool GetCollisionLines(const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks) const;
    /// All that a sphere meets that moves `length` along `direction`, as far as there is room: how many were written.
    s32 GetCollisions(SeadZone_Z& zone, const Sphere_Z& sphere, const Vec3f& direction, f32 length,
                      ColLineResult_Z* results, s32 capacity, ColMasks masks) const;
    s32 GetCollisions(const Sphere_Z& sphere, const Vec3f& direction, f32 length, ColLineResult_Z* results,
                      s32 capacity, ColMasks masks) const;
    /// The contacts of a sphere replace what the array held; false when there is none.
    bool GetCollisionSphere(SeadZone_Z& zone, const Sphere_Z& sphere, ColSphereResults& results, ColMasks masks) const;
    bool GetCollisionSphere(const Sphere_Z& sphere, ColSphereResults& results, ColMasks masks) const;
    /// Merges contacts that push the same way: ten at most are left, the deepest first. `in` is used up.
    static void FilterSphereResult(const Sphere_Z& sphere, ColSphereResults& in, ColSphereResults& out);
    /// The first contact on its way.
    bool GetCollisionMovingSphere(SeadZone_Z& zone, const Capsule_Z& capsule, ColLineResult_Z& result,
                                  ColMasks masks) const;
    /// The nearest edge on the segment that a character can hold on to.
    bool GetClingLines(SeadZone_Z& zone, const Segment_Z& segment, ClingLineResult_Z& result) const;

    // ---- Camera zones: what the level says about cameras at a place
    /// Asks the camera zones from the last to the first, or number `only`.
    bool GetCameraZone(const Vec3f& position, CameraZoneData_Z& out, s32 only) const;
    /// The last camera zone and its bounds; null when there is none.
    CameraZone_ZHdl GetCameraZoneSphere(Sphere_Z& sphere) const;
    bool GetCameraFromNode(const Node_ZHdl& node, const Vec3f& offset, CameraZoneInterpolData_Z& out) const;
    /// What hides the level from its cameras; null when nothing does.
    Occluder_ZHdl GetOccluder() const;
    /// The ways through the level, of which the game asks the first; null when it has none of that number.
    Graph_Z* GetGraph(s32 index = 0) const;

    // ---- Its life in a game
    void Update(f32 dt);
    /// As it was loaded: animations, materials and zones.
    void Reset();
    void ActionOnActivate();
    void ActionOnDeactivate();
    /// The viewports that show the world: their number and the first one.
    void SetViewports(s32 first, s32 count) { firstViewport = first, nbViewports = count; }
    s32 GetNbViewports() const { return nbViewports; }
    s32 GetFirstViewport() const { return firstViewport; }
    DynArray_Z<SubWorldData_Z, 8>& GetSubLevels() { return subLevels; }

    // ---- Animations of nodes, each listed once
    void UpdateAnims(f32 dt);
    void ResetAnimFrames();
    void AddAnimation(const AnimFrame_ZHdl& animation);
    bool IsAnimation(const AnimFrame_ZHdl& animation) const { return FindAnimation(animation) >= 0; }
    bool RemoveAnimation(const AnimFrame_ZHdl& animation);
    /// Null when there is none.
    AnimFrame_ZHdl GetAnimationOnNode(const Node_ZHdl& node) const;
    bool IsMoved(const Node_Z& node) const;
    bool StartAnimationOnNode(const Node_ZHdl& node);

    // ---- Light
    /// Lights the tree anew when it asks for it. `byDefault`: with the default light, whatever lights there are.
    void UpdateLighting(bool byDefault);
    /// Objects with levels of detail take light and shadow from the ground below them.
    void UpdateLodData();
    /// What gives light and takes shadow below a point, looking from a little above it.
    bool FindGround(const Vec3f& point, f32 above, f32 depth, ColLineResult_Z& ground) const;
    /// The fog that the renderer puts over the scene; null for none.
    void SetFog(const Handle_Z<HFogData_Z>& data) { fog = data; }

    // ---- Drawing
    void Draw(DrawInfo_Z& info);
    /// Draws nothing of the scene while a movie covers it.
    void HideScene(bool on) { sceneHidden = on; }
    /// Draws before and after the scene while it is active; the world activates it along with itself.
    void AddManipulatorSceneDraw(const ManipulatorSceneDraw_ZHdl& drawer) { sceneDrawers.Add(drawer); }
    const DynArray_Z<ManipulatorSceneDraw_ZHdl>& GetSceneDrawers() const { return sceneDrawers; }
    /// Keeps the node out of both grids; it is drawn without a look at the view.
    void NoFrustrumClipping(const Node_ZHdl& node);
    /// Keeps it out of the draw grid; it is drawn wherever the view reaches, whatever the occluder says.
    void NoOccluderClipping(const Node_ZHdl& node);
    /// Both, for everything below that asks for it.
    void NoClippingRoot(const Node_ZHdl& top);

private:
    static constexpr s32 MaxZones = 8;
    static constexpr s32 MaxSnapshots = 4;

    /// What a viewport saw when the view was locked.
    struct Snapshot : HeapObject_Z {
        NodeArray nodes;
        Camera_Z camera;
    };

    s32 FindAnimation(const AnimFrame_ZHdl& animation) const;
    void DrawObjects(DrawInfo_Z& info);
    Snapshot* GetSnapshot(s32 viewport);

    Link_Z<Node_Z> root;
    DynArray_Z<Link_Z<Node_Z>> nodes;
    OccludedSeadHandle_Z drawGrid;
    SeadHandle_Z collisionGrid;
    NodeArray unclipped;  ///< drawn without a look at the view
    NodeArray unoccluded; ///< drawn without a look at the occluder
    DynArray_Z<Link_Z<AnimFrame_Z>> animations;
    DynArray_Z<Link_Z<Graph_Z>> graphs;
    StaticArray_Z<Link_Z<CameraZone_Z>, MaxZones> cameraZones;
    StaticArray_Z<Link_Z<Occluder_Z>, MaxZones> occluders;
    StaticArray_Z<Link_Z<SplineZone_Z>, MaxZones> zones; ///< for whoever knows them by name
    DynArray_Z<SubWorldData_Z, 8> subLevels;
    Link_Z<Warp_Z> warp;             ///< the surroundings
    Link_Z<Object_Z> backgrounds[2]; ///< drawn before all others
    Link_Z<GameObj_Z> objectLibrary; ///< part of the system's while the world lives
    Handle_Z<HFogData_Z> fog;
    DynArray_Z<ManipulatorSceneDraw_ZHdl> sceneDrawers;
    s32 nbViewports = 0;
    s32 firstViewport = -1;
    bool sceneHidden = false;
    Snapshot* snapshots[MaxSnapshots] = {}; ///< one per player's viewport, while ProgramFlag::LockView is set
};

/// For several queries in one place: what they can meet there.
class WorldZone_Z : public LocalZone_Z<> {
public:
    explicit WorldZone_Z(const World_Z& world)
        : LocalZone_Z(NodeFlag::Collides, NodeFlag::Hidden | ViewportExclusion(world.GetNbViewports())) {}
};

/// An object with nothing to show.
class GenWorld_Z : public Object_Z {};
