/// Moves a node of a game and places it in its world. The base of all movers.
///
/// - An agent creates a mover, gives it the agent's node and registers it with the game. The game's registry
///   (ObjectsGame_Z) steps the mover once per frame while it is active, unless it has MoverFlag::StepsItself.
/// - In each frame, Update runs before the step. A plain mover's Update sets the speed to 0; a subclass can set another
///   speed there.
/// - The mover's flags (MoverFlag) say what a step is to do, and afterwards what happened in it.
/// - During a step the mover's own node doesn't collide. The functions of the step get a zone for their queries
///   (SeadZone_Z): while it lists a node, no other zone can find that node.
/// - Functions that need a node, a sphere or an agent do nothing without it.
/// - Some abilities are for games whose movers find their own way: following a curve (MoverFlag::Goes), pausing for a
///   step (TimeStands), and reporting when nothing touches the mover any more (Stuck). This game steers its movers in
///   every frame and doesn't use these abilities.
///
/// ObjectThrow_Z adds flying and being carried; LodMove_Z (characters/) adds walking, clinging, carrying and riding.
/// ObjectsMove_Z (pieces/) moves many small things at once.
#pragma once

#include "Manipulator_Z.h"
#include "Node_Z.h"

class ObjectMove_Z;
class ObjectThrow_Z;
class SeadZone_Z;
using ObjectMove_ZHdl = Handle_Z<ObjectMove_Z>;

/// The spheres of a node, each for its own purpose. In an object with levels of detail they have these names; any other
/// object uses its bounding sphere for every purpose.
enum MoverSphere_Z : u16 {
    BodySphere = 0,       ///< "DURL"
    SecondBodySphere = 1, ///< "DUR_ADD"
    ReachSphere = 2,      ///< "COLLECT": touches volumes, and things to collect
    ShadowSphere = 3,
    StrengthSphere = 4, ///< "STRENGTH": pushes dangling bones
};

/// Links a mover to the node that it stands on or hangs from, so that it moves along with that node.
struct ObjectMoveCollNode_Z {
    ObjectMoveCollNode_Z() = default;
    /// Makes a link to the node that was hit. `offset` leads from the hit to the point that the mover faces.
    ObjectMoveCollNode_Z(const ColLineResult_Z& hit, const Vec3f& offset);
    /// The linked point in the space of the node, which must still exist.
    Vec3f GetLocalPoint() const;

    Node_ZHdl node;                      ///< null: no link
    Vec3f worldPoint = VEC3F_NULL;       ///< the linked point in the world, when the link was made
    Vec3f front = VEC3F_FRONT;           ///< the direction of the node's front in the world, when the link was made
    Vec3f localPoint = VEC3F_NULL;       ///< the linked point in the node's space; the next two are also in it
    Vec3f localOffsetPoint = VEC3F_NULL; ///< the point that the mover faces
    Vec3f landing = VEC3F_NULL;          ///< where a character that clings would stand after climbing
    s32 patch = -1;
    f32 u = 0, v = 0;
    u64 flags = 0; ///< of the hit
    f32 age = 0;   ///< seconds; counted only while the mover clings
};

/// One step of a mover. Each function of the step fills in what the next ones need.
struct MoveStep_Z {
    Vec3f previous = VEC3F_NULL; ///< where the node is before the step
    Vec3f wanted = VEC3F_NULL;   ///< where the node is to go
    Vec3f facing = VEC3F_NULL;   ///< the direction in which the mover faces
    Vec3f faced = VEC3F_NULL;    ///< the point that the mover faces
    ColLineResult_Z ground;      ///< what a character stands on
};

class ObjectMove_Z : public Manipulator_Z {
public:
    static constexpr s32 MaxVolumes = 8;
    using VolumeMemory = StaticArray_Z<Node_ZHdl, MaxVolumes>;
    static constexpr f32 MaxSpeed = 100;       ///< units per second
    static constexpr f32 ThrowGravity = -9.8f; ///< along y, in units per second squared; negative: downwards
    static void LimitSpeed(Vec3f& velocity);

    ObjectMove_Z() : Manipulator_Z(GroupMove) {}
    /// Puts the node back where it started. Also resets all flags except Character and Player: whoever needs others
    /// sets them again.
    void Reset() override;
    void Update(f32 dt) override { speed = VEC3F_NULL; }

    /// Null for a mover that can't be carried.
    virtual ObjectThrow_Z* AsThrowable() { return nullptr; }

    // ---- What it moves
    /// Gives the mover its node. The node must already have its agent, because the mover reports to that agent.
    virtual void SetNodeObject(const Node_ZHdl& moved);
    virtual const Node_ZHdl& GetNode() const { return node; }
    /// The node of a mover; null when the mover is gone.
    static Node_Z* NodeOf(const ObjectMove_ZHdl& mover);
    const Agent_ZHdl& GetAgent() const { return agent; }
    void SetAgent(const Agent_ZHdl& driver) { agent = driver; }
    /// The world of its node; null when the node is in none.
    World_Z* GetWorld() const;
    /// Finds the node's sphere for a purpose, in world space; false when it has none.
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
    // These functions don't update the node's world data. That happens at the node's next update.
    virtual void SetPos(const Vec3f& position);
    virtual void SetPosAndRot(const Vec3f& position, const Quat& rotation);
    virtual void SetPosAndScale(const Vec3f& position, f32 scale);
    virtual void SetPosRotAndScale(const Vec3f& position, const Quat& rotation, f32 scale);
    /// Puts the node there and updates its world data at once.
    virtual void ResetPosAndRot(const Vec3f& position, const Quat& rotation);

    virtual Vec3f GetSpeed() const { return speed; }
    Vec3f& GetLastEffectiveSpeed() { return speed; }
    Vec3f& GetLastEffectiveAccel() { return acceleration; }

    // ---- Where it started, and its parent
    void StoreStartingPos();
    void RestoreStartingPos();
    const Vec3f& GetStartingLocalPos() const { return start.translation; }
    /// Makes the node a child of the parent that it started with; false when that parent is gone.
    bool ParentLink();
    /// Gives a node another parent, without changing its place in the world. A node with NodeFlag::LinksFixed keeps its
    /// parent.
    static void ChangeLink(const Node_ZHdl& moved, Node_Z* parent, bool update);
    /// Called when the part of the level that the mover lies on is unloaded. Lets a thing that can be thrown fall.
    virtual void FatherUnLinked();

    // ---- A step, in this order
    /// Sets where the mover wants to go, and what it faces.
    virtual void ComputeNewPos(MoveStep_Z& step, f32 dt);
    /// Takes the mover's own node, and the nodes that it passes through, out of collision.
    virtual void DisableCollision(f32 dt);
    virtual void BeforeUpdateCollision(SeadZone_Z& zone, const Vec3f& previous);
    /// Finds what is in the way, and may change where the node goes. Each query adds the nodes that it needs to the
    /// zone.
    virtual void UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt);
    /// The last part of UpdateCollision: pushes bones, informs volumes, measures the depth in water, and lets the mover
    /// collide with its owner again when they have parted. `start` has no effect.
    virtual void EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start);
    /// Puts the node at the position that the step has found.
    virtual void Place(const MoveStep_Z& step, f32 dt);
    /// Finds the ground below, and sets the node's shadow, reflections and light to match it. `ground` has no effect:
    /// see IsBelow.
    virtual void UpdateShadow(SeadZone_Z& zone, const ColLineResult_Z& ground, f32 dt);
    virtual void RestoreCollision(SeadZone_Z& zone);

    // ---- For use outside of a step
    void UpdateCollisionShadow(const World_Z& world, f32 dt);
    void UpdateCollisionVolume(const World_Z& world);

    // ---- What it hits
    /// Reacts to a hit; false when it doesn't count as ground. In this game, every hit counts.
    virtual bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position);
    virtual bool UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position);
    virtual void UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags);
    // With MoverFlag::Collects: collects the things in reach.
    virtual void UpdateCollisionCollectable(SeadZone_Z& zone, const Vec3f& position);
    virtual void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) {}
    /// With MoverFlag::PushesBones: pushes the bones of figures that the mover touches.
    void UpdateDynamic(SeadZone_Z& zone, const MoveStep_Z& step);

    // ---- Its owner: for a thing that was thrown, the mover that threw it; for the thrower, that thing. The two pass
    // through each other until they have parted.
    void SetOwnerNoCollision(const ObjectMove_ZHdl& other) { owner = other; }
    bool IsOwnerCollisionRestored() const { return !owner.IsValid(); }
    /// Lets the mover and its owner collide again.
    void EndOwnerNoCollision();

    // ---- Volumes (MoverFlag::Volumes)
    /// Tells the agents of volumes that the node enters, stays in or leaves, and sends both sides their messages.
    /// `initial`: a node in a volume counts as already inside, not as entering, for example when a game starts.
    virtual void UpdateVolume(SeadZone_Z& zone, bool initial);
    /// Leaves all volumes. For a mover that vanishes, or is reset alone: a reset forgets the volumes without telling
    /// them.
    void LeaveVolumes();
    /// The volumes that it is in.
    VolumeMemory& GetVolumeMemory() { return volumes; }

    // ---- Water (MoverFlag::Depth)
    virtual void UpdateDepth(SeadZone_Z& zone, const Vec3f& position);
    /// The search for water starts this far above the position.
    virtual f32 GetDepthAdd() const { return 4; }
    /// The height of the water's surface, in subclasses that override this. The number here has no meaning.
    virtual f32 GetDepthOrigin() const { return 1e-6f; }
    virtual void SetDepthOrigin(f32 height) {}
    /// `depth`: how far the mover's position is below the surface; negative when it is above.
    virtual void SetDepthValue(f32 depth) {}
    virtual void SetNoDepthFound() {}

    // ---- The node that it moves along with
    /// Links the mover to a moving node below `sphere`, if FindCarrier finds one. The sphere's centre is relative to
    /// the position.
    void UpdateCollisionNode(SeadZone_Z& zone, const MoveStep_Z& step, const Sphere_Z& sphere);
    /// Answers the way that the mover must go to stay with the node that it is linked to. `position` is the mover's
    /// position; for a character that clings, it is the point between its `clingBones`. If the mover turns with its
    /// ground, the function also sets `turn`, and in `step` what the mover faces.
    Vec3f GetCollisionNodeDepl(const Vec3f& position, MoveStep_Z& step);
    void InitLinkCollisionNode(const ColLineResult_Z& hit, const Vec3f& offset) { link = {hit, offset}; }
    virtual bool EndCollisionNode(bool force);
    const ObjectMoveCollNode_Z& GetLink() const { return link; }

    /// Ends the mover's flight, or its movement along a curve.
    virtual void Abort();

protected:
    static constexpr u64 DefaultFlags =
        MoverFlag::Shadow | MoverFlag::PushesBones | MoverFlag::GroundKind | MoverFlag::GroundLight;

    /// The place of the node at the last StoreStartingPos, in the space of its parent.
    struct Start {
        Vec3f translation = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
        f32 scale = 1;
        Node_ZHdl parent;
    };
    /// A path that the mover follows by itself. A subclass fills it in and sets one of the flags in MoverFlag::Goes.
    struct Goto {
        Vec3f a = VEC3F_NULL, b = VEC3F_NULL, c = VEC3F_NULL, d = VEC3F_NULL; ///< curve: at³ + bt² + ct + d, t: 0 to 1
        Node_ZHdl track;                                                      ///< a spline, instead of the curve
        Vec3f offset = VEC3F_NULL;                                            ///< from the mover to the track
        Quat from = QUAT_NULL, to = QUAT_NULL;
        f32 angle = 0;    ///< half the turn from `from` to `to`, in radians; 0: the rotation stays `from`
        Node_ZHdl target; ///< its agent is also told when the mover arrives or is stopped
        f32 duration = 1; ///< seconds
        f32 time = 0;     ///< seconds since the start; negative: it has arrived

        Quat GetRotation(f32 t) const;
    };

    /// Updates the world data of its node.
    void UpdateNode() const;
    /// Sets the step's position on the path. Answers how far along the path that is; on a spline, how far along the
    /// current segment.
    f32 ComputeGotoPos(MoveStep_Z& step, f32 dt);
    /// True when the mover doesn't touch the node any more. Until then, pushes it away from the node by changing
    /// `velocity`, unless it is leaving already.
    bool UpdateRestoreNodeCollide(const Node_ZHdl& other, const MoveStep_Z& step, Vec3f& velocity);
    /// Finds the ground for a shadow, up to 10 units below a point. First searches only down to where the ground was
    /// last time.
    static bool FindShadowGround(const World_Z& world, SeadZone_Z& zone, const Vec3f& from, f32 lastHeight,
                                 ColLineResult_Z& ground);

    /// Finds the ground below `sphere`; meshes don't count. True when `moved` needs a link to move along with it: if
    /// the ground has a skeleton, or if it is animated and isn't the parent of `moved`.
    static bool FindCarrier(SeadZone_Z& zone, const Node_Z* moved, const Vec3f& position, const Sphere_Z& sphere,
                            ColLineResult_Z& ground);

    u64 flags = DefaultFlags;        ///< MoverFlag
    Vec3f speed = VEC3F_NULL;        ///< units per second
    Vec3f acceleration = VEC3F_NULL; ///< units per second squared; an ObjectThrow_Z uses it for gravity
    Quat turn = QUAT_NULL;           ///< how its ground has turned since `link` was made
    ObjectMoveCollNode_Z link;
    u64 extraExclude = 0;  ///< primitives that a character passes through; none in this game
    Node_ZHdl ignoredNode; ///< a node that it passes through
    f32 shadowHeight = -1; ///< from its shadow sphere down to the ground; negative: unknown
    Goto way;

private:
    void SnapToGround(SeadZone_Z& zone, MoveStep_Z& step) const;
    bool IsFree(SeadZone_Z& zone) const;
    void PartFromOwner(const MoveStep_Z& step);
    void TakeGround(const ColLineResult_Z& ground, const Vec3f& from, f32 radius, f32 dt);

    Node_ZHdl node;
    Agent_ZHdl agent;
    ObjectMove_ZHdl owner;
    VolumeMemory volumes; ///< the volumes that it is in; the one that it entered first comes first
    Start start;
};
