/// Moves a node of a game and places it in its world. Every mover derives from it.
///
/// - An agent takes a mover, gives it its node and declares it to the game, whose registry (ObjectsGame_Z) steps it
///   once per frame while it is active. Whoever drives it sets its speed for each frame anew, after its own Update.
/// - Its flags (MoverFlag) say what a step does for it, and afterwards what it met.
/// - During a step its own node doesn't collide, and all queries go through the step's zone: a second zone would not
///   see the nodes that the first one lists.
/// - Whatever needs a node, a sphere or an agent does nothing without it.
/// - For games whose movers find their own way, one can go along a curve (MoverFlag::Goes), stand still in time
///   (TimeStands) and tell when it is free again (Stuck). This game's are steered in every frame, and do without.
///
/// ObjectThrow_Z adds flying and being carried; LodMove_Z (characters/) walking, clinging, carrying and riding;
/// ObjectsMove_Z (pieces/) moves many small things at once.
#pragma once

#include "Manipulator_Z.h"
#include "Node_Z.h"

class ObjectMove_Z;
class ObjectThrow_Z;
class SeadZone_Z;
using ObjectMove_ZHdl = Handle_Z<ObjectMove_Z>;

/// The spheres by which a node is touched, each for another purpose. An object with levels of detail names them; any
/// other has only the sphere around it.
enum MoverSphere_Z : u16 {
    BodySphere = 0,       ///< "DURL"
    SecondBodySphere = 1, ///< "DUR_ADD"
    ReachSphere = 2,      ///< "COLLECT": for volumes and for what it takes
    ShadowSphere = 3,
    StrengthSphere = 4, ///< "STRENGTH": pushes dangling bones
};

/// Where a mover stands on a node or hangs from it, and so is taken along.
struct ObjectMoveCollNode_Z {
    ObjectMoveCollNode_Z() = default;
    /// `offset` leads from the hit to what the mover faces.
    ObjectMoveCollNode_Z(const ColLineResult_Z& hit, const Vec3f& offset);
    /// Where the linked point is now, in the space of the node, which must be there: on a surface that changes its
    /// shape it stays on its patch.
    Vec3f GetLocalPoint() const;

    Node_ZHdl node;                      ///< null: no link
    Vec3f worldPoint = VEC3F_NULL;       ///< as it was when the link was made, like `front`
    Vec3f front = VEC3F_FRONT;           ///< of the node
    Vec3f localPoint = VEC3F_NULL;       ///< in the node's space, like the next two
    Vec3f localOffsetPoint = VEC3F_NULL; ///< what the mover faces
    Vec3f landing = VEC3F_NULL;          ///< where a character that clings would stand after climbing
    s32 patch = -1;
    f32 u = 0, v = 0;
    u64 flags = 0; ///< of the hit
    f32 age = 0;   ///< seconds; counted by who needs it
};

/// One step of a mover. Each part of it fills in what the next ones go by.
struct MoveStep_Z {
    Vec3f previous = VEC3F_NULL; ///< where the node stands
    Vec3f wanted = VEC3F_NULL;   ///< where it goes
    Vec3f facing = VEC3F_NULL;   ///< from there to what it looks at
    Vec3f faced = VEC3F_NULL;    ///< that point
    ColLineResult_Z ground;      ///< what a character stands on; its shadow falls there
};

class ObjectMove_Z : public Manipulator_Z {
public:
    static constexpr s32 MaxVolumes = 8;
    using VolumeMemory = StaticArray_Z<Node_ZHdl, MaxVolumes>;
    static constexpr f32 MaxSpeed = 100;       ///< units per second
    static constexpr f32 ThrowGravity = -9.8f; ///< upwards, in units per second squared
    static void LimitSpeed(Vec3f& velocity);

    ObjectMove_Z() : Manipulator_Z(GroupMove) {}
    /// Back to where the node was when it was given to the mover. Flags go too: who needs others sets them again.
    void Reset() override;
    void Update(f32 dt) override { speed = VEC3F_NULL; }

    /// Null for a mover that can't be carried.
    virtual ObjectThrow_Z* AsThrowable() { return nullptr; }

    // ---- What it moves
    /// The node has its agent already: that is who hears from the mover.
    virtual void SetNodeObject(const Node_ZHdl& moved);
    virtual const Node_ZHdl& GetNode() const { return node; }
    /// The node of a mover that may be gone; then null.
    static Node_Z* NodeOf(const ObjectMove_ZHdl& mover);
    const Agent_ZHdl& GetAgent() const { return agent; }
    void SetAgent(const Agent_ZHdl& driver) { agent = driver; }
    /// Of its node; null when that is in none.
    World_Z* GetWorld() const;
    /// One of the spheres by which the node is touched, in the world; false when it has none.
    virtual bool GetSphere(Sphere_Z& sphere, MoverSphere_Z kind) const;

    u64 GetFlag() const { return flags; }
    bool HasFlag(u64 bits) const { return (flags & bits) != 0; }
    void EnableFlag(u64 bits) { flags |= bits; }
    void DisableFlag(u64 bits) { flags &= ~bits; }
    // The flags of its node.
    bool IsNodeFlag(u32 bits) const;
    void EnableNodeFlag(u32 bits);
    void DisableNodeFlag(u32 bits);

    // ---- Its place in the world; the origin while there is no node
    virtual Vec3f GetPos() const;
    virtual Quat GetRot() const;
    virtual f32 GetScale() const;
    // The node's world data follows with the next update.
    virtual void SetPos(const Vec3f& position);
    virtual void SetPosAndRot(const Vec3f& position, const Quat& rotation);
    virtual void SetPosAndScale(const Vec3f& position, f32 scale);
    virtual void SetPosRotAndScale(const Vec3f& position, const Quat& rotation, f32 scale);
    /// Puts the node there at once, wherever it was.
    virtual void ResetPosAndRot(const Vec3f& position, const Quat& rotation);

    virtual Vec3f GetSpeed() const { return speed; }
    Vec3f& GetLastEffectiveSpeed() { return speed; }
    Vec3f& GetLastEffectiveAccel() { return acceleration; }

    // ---- Where it began, and its parent
    void StoreStartingPos();
    void RestoreStartingPos();
    const Vec3f& GetStartingLocalPos() const { return start.translation; }
    /// Back below the parent that it began with; false when that is gone.
    bool ParentLink();
    /// Hangs a node below another, where it is in the world. Not one with NodeFlag::LinksFixed.
    static void ChangeLink(const Node_ZHdl& moved, Node_Z* parent, bool update);
    /// What it lay on is taken away: it falls.
    virtual void FatherUnLinked();

    // ---- A step, in this order
    /// Where it wants to go, and faces.
    virtual void ComputeNewPos(MoveStep_Z& step, f32 dt);
    /// Its own node, and those that it is to pass through, collide no more.
    virtual void DisableCollision(f32 dt);
    virtual void BeforeUpdateCollision(SeadZone_Z& zone, const Vec3f& previous);
    /// What is in the way; it may change where the node goes. The zone fills with what is asked for.
    virtual void UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt);
    /// The end of UpdateCollision: bones, volumes, water and its owner. `start`: `previous`, moved by its ground.
    virtual void EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start);
    /// Puts the node where the step has led.
    virtual void Place(const MoveStep_Z& step, f32 dt);
    /// Shadow, kind and light of the ground below: the step's, else it looks for one.
    virtual void UpdateShadow(SeadZone_Z& zone, const ColLineResult_Z& ground, f32 dt);
    virtual void RestoreCollision(SeadZone_Z& zone);

    // ---- The same outside of a step
    void UpdateCollisionShadow(const World_Z& world, f32 dt);
    void UpdateCollisionVolume(const World_Z& world);

    // ---- What it meets
    /// False: the hit doesn't count as ground.
    virtual bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position);
    virtual bool UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position);
    virtual void UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags);
    // MoverFlag::Collects
    virtual void UpdateCollisionCollectable(SeadZone_Z& zone, const Vec3f& position);
    virtual void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) {}
    /// MoverFlag::PushesBones
    void UpdateDynamic(SeadZone_Z& zone, const MoveStep_Z& step);

    // ---- Its owner: who threw it, or what it threw. They pass through each other until they have parted.
    void SetOwnerNoCollision(const ObjectMove_ZHdl& other) { owner = other; }
    bool IsOwnerCollisionRestored() const { return !owner.IsValid(); }
    /// On both sides.
    void EndOwnerNoCollision();

    // ---- Volumes (MoverFlag::Volumes)
    /// Tells the agents of volumes that the node comes in, stays or leaves, and both sides get their messages.
    /// `initial`: when a game begins nobody comes in, one is inside.
    virtual void UpdateVolume(SeadZone_Z& zone, bool initial);
    /// The volumes that it is in.
    VolumeMemory& GetVolumeMemory() { return volumes; }

    // ---- Water (MoverFlag::Depth)
    virtual void UpdateDepth(SeadZone_Z& zone, const Vec3f& position);
    /// How far above it the search begins.
    virtual f32 GetDepthAdd() const { return 4; }
    /// The height of the surface.
    virtual f32 GetDepthOrigin() const { return 1e-6f; }
    virtual void SetDepthOrigin(f32 height) {}
    /// How far below the surface it is.
    virtual void SetDepthValue(f32 depth) {}
    virtual void SetNoDepthFound() {}

    // ---- The node that takes it along
    /// Looks for one below `sphere`, whose centre is relative to the position.
    void UpdateCollisionNode(SeadZone_Z& zone, const MoveStep_Z& step, const Sphere_Z& sphere);
    /// How far it has taken the linked point; `position` counts for who clings. Who turns with its ground faces anew.
    Vec3f GetCollisionNodeDepl(const Vec3f& position, MoveStep_Z& step);
    void InitLinkCollisionNode(const ColLineResult_Z& hit, const Vec3f& offset) { link = {hit, offset}; }
    virtual bool EndCollisionNode(bool force);
    const ObjectMoveCollNode_Z& GetLink() const { return link; }

    /// Ends the way that it goes by itself, or its flight.
    virtual void Abort();

protected:
    static constexpr u64 DefaultFlags =
        MoverFlag::Shadow | MoverFlag::PushesBones | MoverFlag::GroundKind | MoverFlag::GroundLight;

    /// How a node was given to the mover, in the space of its parent.
    struct Start {
        Vec3f translation = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
        f32 scale = 1;
        Node_ZHdl parent;
    };
    /// A way that it goes by itself. A subclass fills it in and sets one of MoverFlag::Goes.
    struct Goto {
        Vec3f a = VEC3F_NULL, b = VEC3F_NULL, c = VEC3F_NULL, d = VEC3F_NULL; ///< ((a t + b) t + c) t + d, t to 1
        Node_ZHdl track;                                                      ///< a spline, in the place of the curve
        Vec3f offset = VEC3F_NULL;                                            ///< from the mover to the track
        Quat from = QUAT_NULL, to = QUAT_NULL;
        f32 angle = 0;    ///< between the two quaternions; 0 keeps the first
        Node_ZHdl target; ///< its agent hears of the end, too
        f32 duration = 1; ///< seconds
        f32 time = 0;     ///< negative: it has arrived

        Quat GetRotation(f32 t) const;
    };

    /// The world data of its node follows what was set.
    void UpdateNode() const;
    /// Answers the length of the way.
    f32 ComputeGotoPos(MoveStep_Z& step, f32 dt);
    /// True when it has parted from the node; otherwise the velocity is turned away from it.
    bool UpdateRestoreNodeCollide(const Node_ZHdl& other, const MoveStep_Z& step, Vec3f& velocity);
    /// The ground that takes a shadow, up to 10 below a point. It is looked for first where it was the last time.
    static bool FindShadowGround(const World_Z& world, SeadZone_Z& zone, const Vec3f& from, f32 lastHeight,
                                 ColLineResult_Z& ground);

    /// The ground below `sphere`; true when it moves, and takes `moved` along only by a link.
    static bool FindCarrier(SeadZone_Z& zone, const Node_Z* moved, const Vec3f& position, const Sphere_Z& sphere,
                            ColLineResult_Z& ground);

    u64 flags = DefaultFlags;        ///< MoverFlag
    Vec3f speed = VEC3F_NULL;        ///< units per second, for this frame
    Vec3f acceleration = VEC3F_NULL; ///< for who keeps its speed
    Quat turn = QUAT_NULL;           ///< by its ground, in the last step
    ObjectMoveCollNode_Z link;
    u64 extraExclude = 0;  ///< primitives that a character passes through; none in this game
    Node_ZHdl ignoredNode; ///< a node that it passes through
    f32 shadowHeight = -1; ///< above the ground of its shadow
    Goto way;

private:
    void SnapToGround(SeadZone_Z& zone, MoveStep_Z& step) const;
    bool IsFree(SeadZone_Z& zone) const;
    void PartFromOwner(const MoveStep_Z& step);
    void TakeGround(const ColLineResult_Z& ground, const Vec3f& from, f32 radius, f32 dt);

    Node_ZHdl node;
    Agent_ZHdl agent;
    ObjectMove_ZHdl owner;
    VolumeMemory volumes; ///< the longest there come first
    Start start;
};
