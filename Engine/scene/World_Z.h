/// A loaded level: the tree of its nodes, the grids that find nodes by position, its animations and lights, and its
/// drawing.
///
/// A world is loaded from an archive, and then registers itself with the WorldManager_Z. A game that runs in it updates
/// it, except during a pause. Each viewport that shows it draws it.
///
/// Where things are
///   Node_Z                   a node of the tree; it shows an Object_Z (see the folder `objects`)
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
    /// Searches the tree, then the nodes that were loaded with the world but aren't in the tree. Null when there is
    /// none.
    Node_ZHdl GetNodeByName(const Name_Z& name) const;
    Node_ZHdl GetNodeByObjectName(const Name_Z& name) const;
    /// Replaces the contents of the array with the nodes that show an object of this type; answers how many there are.
    s32 GetNodesByObjectType(NodeArray& out, GeometryType_Z type) const;
    /// Adds the objects of this type to the array, each once; answers the size of the array.
    s32 GetObjectByType(DynArray_Z<Object_ZHdl>& out, GeometryType_Z type) const;
    SeadHandle_Z& GetDrawGrid() { return drawGrid; }
    SeadHandle_Z& GetCollisionGrid() { return collisionGrid; }
    /// Removes the node's animations, and takes it out of the lists for NoFrustrumClipping and NoOccluderClipping.
    void UnRef(const Node_ZHdl& node);

    // ---- Collision. Queries extend the given zone to cover their area. Overloads without a zone use a temporary one.
    /// Sets the zone's rectangle and adds the nodes there; answers the size of the zone.
    s32 GetCollisionZone(SeadZone_Z& zone, const Vec2f& min, const Vec2f& max) const;
    /// Finds the nearest hit. Collision_Z.h explains the masks.
    bool GetCollisionLines(SeadZone_Z& zone, const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks) const;
    bool GetCollisionLines(const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks) const;
    /// Finds the objects that a sphere touches, one hit for each, at most `capacity`. Answers how many hits it wrote.
    /// Meshes and patch surfaces are never found. `direction` and `length` extend the area that is searched, but the
    /// sphere isn't moved.
    s32 GetCollisions(SeadZone_Z& zone, const Sphere_Z& sphere, const Vec3f& direction, f32 length,
                      ColLineResult_Z* results, s32 capacity, ColMasks masks) const;
    s32 GetCollisions(const Sphere_Z& sphere, const Vec3f& direction, f32 length, ColLineResult_Z* results,
                      s32 capacity, ColMasks masks) const;
    /// Finds the contacts of a sphere, which replace the contents of the array. False when there is none.
    bool GetCollisionSphere(SeadZone_Z& zone, const Sphere_Z& sphere, ColSphereResults& results, ColMasks masks) const;
    bool GetCollisionSphere(const Sphere_Z& sphere, ColSphereResults& results, ColMasks masks) const;
    /// Merges contacts that push in similar directions, beginning with the deepest one. The result has at most ten.
    /// `in` is changed, too.
    static void FilterSphereResult(const Sphere_Z& sphere, ColSphereResults& in, ColSphereResults& out);
    /// Finds the first contact of a moving sphere.
    bool GetCollisionMovingSphere(SeadZone_Z& zone, const Capsule_Z& capsule, ColLineResult_Z& result,
                                  ColMasks masks) const;
    /// Finds an edge that a character can hold on to, close to the segment. Of several, takes the one nearest to the
    /// segment's start.
    bool GetClingLines(SeadZone_Z& zone, const Segment_Z& segment, ClingLineResult_Z& result) const;

    // ---- Camera zones: the level's camera settings for different places
    /// Searches the camera zones, from the last to the first, for one that has data for this position. `only`: tries
    /// just the zone with this index; -1 tries all.
    bool GetCameraZone(const Vec3f& position, CameraZoneData_Z& out, s32 only) const;
    /// The last camera zone in the level's list, and its bounds; null when there is none.
    CameraZone_ZHdl GetCameraZoneSphere(Sphere_Z& sphere) const;
    bool GetCameraFromNode(const Node_ZHdl& node, const Vec3f& offset, CameraZoneInterpolData_Z& out) const;
    /// The level's occluder; null when it has none.
    Occluder_ZHdl GetOccluder() const;
    /// A graph of the paths through the level; null when there is none with this index. This game uses only the first.
    Graph_Z* GetGraph(s32 index = 0) const;

    // ---- Running in a game
    void Update(f32 dt);
    /// Resets animations, materials, path graphs, camera zones, and what AddManipulatorSceneDraw has added.
    void Reset();
    void ActionOnActivate();
    void ActionOnDeactivate();
    /// Sets the first of the viewports that show the world, and their number.
    void SetViewports(s32 first, s32 count) { firstViewport = first, nbViewports = count; }
    s32 GetNbViewports() const { return nbViewports; }
    s32 GetFirstViewport() const { return firstViewport; }
    /// Lets the next collection delete the world, even if a resource still needs it.
    void Abandon() { isAbandoned = true; }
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
    /// If lights or fog have changed, finds the light and fog of all nodes again. Each node gets the nearest ones above
    /// it in the tree that are switched on. Nodes with none above them get the first one in use anywhere in the world.
    /// If there is none, or with `byDefault`, they get the default light and no fog.
    void UpdateLighting(bool byDefault);
    /// Gives actors the light of the ground below them, and finds the ground on which their shadow falls.
    void UpdateLodData();
    /// Finds the ground from which a thing at this point takes its light, and on which its shadow falls. The search
    /// starts at a height of `above` over the point, and goes down by `depth`.
    bool FindGround(const Vec3f& point, f32 above, f32 depth, ColLineResult_Z& ground) const;
    /// Sets the fog that hides distant things; null for none. Only nodes to which an active fog applies
    /// (Node_Z::GetHFog) are drawn with it.
    void SetFog(const Handle_Z<HFogData_Z>& data) { fog = data; }

    // ---- Drawing
    void Draw(DrawInfo_Z& info);
    /// Hides the scene or shows it again. Used for movies that pause the game.
    void HideScene(bool on) { sceneHidden = on; }
    /// Adds a drawer, which draws before and after the scene while it is active. The world activates and deactivates
    /// its drawers together with itself.
    void AddManipulatorSceneDraw(const ManipulatorSceneDraw_ZHdl& drawer) { sceneDrawers.Add(drawer); }
    const DynArray_Z<ManipulatorSceneDraw_ZHdl>& GetSceneDrawers() const { return sceneDrawers; }
    /// Keeps the node out of both grids. It is drawn even when it is out of view.
    void NoFrustrumClipping(const Node_ZHdl& node);
    /// Keeps the node out of the draw grid. It is drawn when it is in view, even if the occluder hides it.
    void NoOccluderClipping(const Node_ZHdl& node);
    /// Calls NoFrustrumClipping for all lens flares of a subtree, and NoOccluderClipping for its nodes with the flag
    /// NoOccluders.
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
    NodeArray unclipped;  ///< drawn even when they are out of view
    NodeArray unoccluded; ///< drawn even when the occluder hides them
    DynArray_Z<Link_Z<AnimFrame_Z>> animations;
    DynArray_Z<Link_Z<Graph_Z>> graphs;
    StaticArray_Z<Link_Z<CameraZone_Z>, MaxZones> cameraZones;
    StaticArray_Z<Link_Z<Occluder_Z>, MaxZones> occluders;
    StaticArray_Z<Link_Z<SplineZone_Z>, MaxZones> zones; ///< loaded, but not used
    DynArray_Z<SubWorldData_Z, 8> subLevels;
    Link_Z<Warp_Z> warp;             ///< the sky
    Link_Z<Object_Z> backgrounds[2]; ///< drawn before everything else but the sky
    Link_Z<GameObj_Z> objectLibrary; ///< registered in SystemDatas_Z as long as the world exists
    Handle_Z<HFogData_Z> fog;
    DynArray_Z<ManipulatorSceneDraw_ZHdl> sceneDrawers;
    s32 nbViewports = 0;
    s32 firstViewport = -1;
    bool sceneHidden = false;
    bool isAbandoned = false;
    Snapshot* snapshots[MaxSnapshots] = {}; ///< one per player's viewport, while ProgramFlag::LockView is set
};

/// A zone of the nodes that can be hit, for several queries in the same area.
class WorldZone_Z : public LocalZone_Z<> {
public:
    explicit WorldZone_Z(const World_Z& world)
        : LocalZone_Z(NodeFlag::Collides, NodeFlag::Hidden | ViewportExclusion(world.GetNbViewports())) {}
};

/// An object that draws nothing. The class exists because archives may contain such objects.
class GenWorld_Z : public Object_Z {};
