/// Moves a node of a game and places it in its world. Every mover derives from it; some move several nodes, by number.
///
/// An agent takes a mover, gives it its node and declares it to the game, whose registry (ObjectsGame_Z) steps it once
/// per frame while it is active. Whoever drives it sets its speed for each frame anew, after its own Update.
#pragma once

#include "Manipulator_Z.h"
#include "Node_Z.h"

class SeadZone_Z;

/// The spheres by which a node is touched, each for another purpose. An object with levels of detail names them.
enum MoverSphere_Z : u16 {
    SphereForVolumes = 2, ///< "COLLECT"
};

class ObjectMove_Z : public Manipulator_Z {
public:
    static constexpr s32 MaxVolumes = 8;
    using VolumeMemory = StaticArray_Z<Node_ZHdl, MaxVolumes>;

    ObjectMove_Z() : Manipulator_Z(GroupMove) {}
    /// Back to where the node was when it was given to the mover. Flags go too: who needs them sets them again.
    void Reset() override;
    void Update(f32 dt) override { speed = VEC3F_NULL; }

    // ---- What it moves
    /// The node has its agent already: that is whom volumes hear of.
    virtual void SetNodeObject(const Node_ZHdl& moved, s32 index = 0);
    virtual const Node_ZHdl& GetNode(s32 index = 0) const { return node; }
    u64 GetFlag() const { return flags; }
    bool HasFlag(u64 bits) const { return (flags & bits) != 0; }
    void EnableFlag(u64 bits) { flags |= bits; }
    void DisableFlag(u64 bits) { flags &= ~bits; }

    // ---- Its place in the world; the origin while there is no node
    virtual Vec3f GetPos(s32 index = 0) const;
    virtual Quat GetRot(s32 index = 0) const;
    virtual void SetPos(const Vec3f& position, s32 index = 0);
    virtual void SetPosAndRot(const Vec3f& position, const Quat& rotation, s32 index = 0);
    /// Puts the node there at once, wherever it was.
    virtual void ResetPosAndRot(const Vec3f& position, const Quat& rotation);
    /// One of the spheres by which the node is touched, in the world; false when it has none.
    virtual bool GetSphere(Sphere_Z& sphere, MoverSphere_Z kind, s32 index = 0) const;

    // ---- A step, in this order. `previous` is where the node stands, `facing` points from its new place to what it
    // looks at, `faced` is that point.
    /// Where it wants to go.
    virtual void ComputeNewPos(const Vec3f& previous, Vec3f& wanted, Vec3f& facing, f32 dt, s32 index = 0);
    /// What is in the way; it may change where the node goes. The zone fills with what is asked for.
    virtual void UpdateCollision(SeadZone_Z& zone, const Vec3f& previous, Vec3f& wanted, Vec3f& faced, Vec3f& facing,
                                 f32 dt, s32 index = 0);
    /// Places the node.
    virtual void Update(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt,
                        s32 index = 0);
    // To build: ways that it goes by itself; the ground it stands on and is carried by; its own collision is off during
    // a step; depth, shadow and light of the ground; pushing what it touches.

    // ---- Volumes (MoverFlag::Volumes)
    /// Tells the agents of volumes that the node comes in, stays or leaves, and both sides get their messages.
    /// `initial`: when a game begins nobody comes in, one is inside.
    virtual void UpdateVolume(SeadZone_Z& zone, bool initial);
    void UpdateCollisionVolume(const World_Z& world, bool initial);
    /// The volumes that it is in.
    const VolumeMemory& GetVolumeMemory() const { return volumes; }

protected:
    Vec3f speed = VEC3F_NULL; ///< units per second, for this frame

private:
    /// How the node was given to the mover.
    struct Start {
        Vec3f translation = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
        f32 scale = 1;
        Node_ZHdl parent;
    };
    void RestoreStartingPos();

    Node_ZHdl node;
    Agent_ZHdl agent;
    Start start;
    VolumeMemory volumes; ///< the longest there come first
    u64 flags = 0;        ///< MoverFlag
};
using ObjectMove_ZHdl = Handle_Z<ObjectMove_Z>;
