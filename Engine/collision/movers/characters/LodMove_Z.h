/// Moves a character: the hero or a creature. A CameraEngineZone_Z that follows the character asks its mover what to
/// look at.
///
/// - Its body is a few spheres. A step is cut into pieces, normally of half a radius at most. In each piece, the body
///   follows the ground and is pushed out of what it touches. Afterwards its flags (MoverFlag::OnGround, HitWall...)
///   tell what it hit.
/// - It has no gravity of its own and keeps its speed. Whoever drives it makes it fall, and sets
///   MoverFlag::SticksToGround while it is to follow the ground down slopes and steps.
/// - It moves along with what it stands on or clings to. Placing the character also places its load.
/// - This game doesn't use some of its abilities: riding (SetVehicule), picking up what it runs into
///   (MoverFlag::PicksUp), and switching off triggers of the camera.
///
/// Sources: LodMove_Z.cpp (placing and riding), LodMove_Walk.cpp, LodMove_Cling.cpp, LodMove_Carry.cpp.
#pragma once

#include "BoneIds.h"
#include "ObjectThrow_Z.h"

using World_ZHdl = Handle_Z<World_Z>;

class LodMove_Z : public ObjectThrow_Z {
public:
    /// The spheres of a body. Their centres are relative to the character's position.
    using BodySpheres = StaticArray_Z<Sphere_Z, 10>;
    static constexpr f32 UsualStickDistance = 0.1f;

    using ObjectThrow_Z::UpdateCollision;
    void Init() override;
    /// Also drops its load and leaves its vehicle.
    void Reset() override;

    // ---- Its place; while it rides, the vehicle's place
    Vec3f GetPos() const override;
    void SetPos(const Vec3f& position) override;
    void SetPosAndRot(const Vec3f& position, const Quat& rotation) override;
    void ResetPosAndRot(const Vec3f& position, const Quat& rotation) override;
    /// Puts the character on the ground below: the search starts `up` above the position and goes `length` down.
    /// Without ground the character is put at the position itself. Answers the flags of the ground, 0 for none.
    u64 SetAtGroundAndRot(const World_ZHdl& world, const Vec3f& position, const Quat& rotation, f32 up, f32 length);
    u64 SetAtGroundAndRot(SeadZone_Z& zone, const Vec3f& position, const Quat& rotation, f32 up, f32 length);
    /// Makes the character ride a vehicle: on its bone SELLE or, if it has none, at its origin. Null: takes the
    /// character off its vehicle.
    void SetVehicule(const ObjectMove_ZHdl& ridden);
    const ObjectMove_ZHdl& GetVehicule() const { return vehicle; }

    // ---- A step
    void DisableCollision(f32 dt) override;
    void UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt) override;
    /// Moves the character by one piece of a step. Before the call, `step.wanted` is where the piece starts. The
    /// function adds `motion` to it, pushes the body out of what it touches, and finds the ground there.
    void UpdateCollisionMovingSphere(SeadZone_Z& zone, MoveStep_Z& step, const Vec3f& motion, const BodySpheres& body,
                                     const Sphere_Z& main);
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;
    /// Puts the character where its step ends, facing `step.faced`. For the exceptions, see PlaceIfDriven.
    void Place(const MoveStep_Z& step, f32 dt) override;
    void UpdateShadow(SeadZone_Z& zone, const ColLineResult_Z& ground, f32 dt) override;
    void RestoreCollision(SeadZone_Z& zone) override;

    // ---- Edges (MoverFlag::CatchesEdges)
    /// True while it clings to an edge, or when it has just caught one. `motion` is then how far its hands pull it.
    bool UpdateCollisionCling(SeadZone_Z& zone, MoveStep_Z& step, Vec3f& motion, f32 dt);
    /// Ends its link to an edge or to the ground. With `force`, it just lets go. Otherwise it climbs up from the edge;
    /// if it can't, it keeps hanging, and the answer is false.
    bool EndCollisionNode(bool force) override;
    // Where the point between its `clingBones` is while it hangs: how far out from the edge, and how far above the edge
    // (negative: below).
    virtual f32 ClingEdgeBack() const { return 0.2f; }
    virtual f32 ClingEdgeAddY() const { return -0.05f; }
    /// How far in front of its body it can catch an edge.
    virtual f32 ClingEdgeRayAdd() const { return 0.25f; }
    /// The distance from its grip to where it lands after climbing.
    virtual f32 ClingEdgeLandDist() const { return 0.2f; }

    // ---- Carrying (MoverFlag::PicksUp)
    /// Takes the nearest thing in its reach, if both agents allow it.
    void UpdateCollisionCarrying(SeadZone_Z& zone, const Vec3f& start, const Vec3f& wanted) override;
    /// Places the load where the hands are when the character is at this position. A new load glides into them.
    void LinkCarrying(const Vec3f& position, const Quat& rotation);
    /// Throws the load from the hands, with the speed and angle of `data`. Fills in the velocity and the thrower there.
    void ThrowCarrying(ObjectMoveData_Z& data);

    // ---- For a CameraEngineZone_Z that follows it
    /// The index of the only camera zone that may film it; -1: any zone may.
    virtual s32 GetCameraId() const { return -1; }
    virtual void SetCameraAgent(const Agent_ZHdl& agent) {}
    /// Triggers can be switched off in one camera zone: the one in which this node is. See `oppositeTriggerKept`.
    virtual const Node_ZHdl& GetCameraNodeDisable() const { return cameraNode; }
    virtual void SetCameraNodeDisable(const Node_ZHdl& newNode) { cameraNode = newNode; }

    Vec3f cameraLook = VEC3F_NULL;     ///< from the character to where the camera looks; turns with the character
    Vec3f cameraPosition = VEC3F_NULL; ///< added to the position of the camera
    Vec3f seat = VEC3F_NULL;           ///< the saddle, in the space of the vehicle that it rides
    /// Set when the character has climbed up: the way from its new position back to the old one. A CameraEngineZone_Z
    /// adds this to the position that it follows, and reduces it to 0 little by little, so that the view doesn't jump.
    Vec3f climb = VEC3F_NULL;
    // Set one of these to false to switch off triggers in the camera zone at GetCameraNodeDisable. The camera then sets
    // it back to true, but the triggers stay off until CameraZone_Z::Reset.
    bool oppositeTriggerKept = true; ///< for triggers with TriggerFlag::Opposite
    bool pointTriggerKept = true;    ///< for triggers with TriggerFlag::AtPoint

    // ---- For whoever drives it
    Vec3f down = VEC3F_DOWN;    ///< unit: the direction in which it looks for ground
    Vec3f pending = VEC3F_NULL; ///< added to the next step, once
    /// How far below its feet it follows the ground, with MoverFlag::SticksToGround.
    f32 stickDistance = UsualStickDistance;
    /// When it clings, the point between these bones is at the edge.
    s32 clingBones[2] = {BoneId::RightShoulder, BoneId::LeftShoulder};

protected:
    /// Whether an animation places its node. If so, the character doesn't collide.
    bool IsMovedByAnimation() const;
    /// Places a character that doesn't choose its heading: one that is thrown or carried, or that an animation moves.
    /// False for any other.
    bool PlaceIfDriven(const MoveStep_Z& step, f32 dt);
    /// The part of a vector at right angles to `down`.
    Vec3f Level(const Vec3f& v) const { return v - down * (v * down); }

private:
    /// Where a carried thing was when the character picked it up, in the character's space.
    struct CarryBlend {
        Vec3f position = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
        Quat heading = QUAT_NULL; ///< only the part of `rotation` around the vertical axis
        Vec3f hand = VEC3F_NULL;
    };

    void SetDefaults();
    void LeaveGround();
    void TakeSeat(const ObjectMove_Z& ridden, bool turned);

    void Walk(SeadZone_Z& zone, MoveStep_Z& step, const Vec3f& motion, const Sphere_Z& main);
    bool FindGround(const World_Z& world, SeadZone_Z& zone, const Vec3f& position, const Vec3f& centre, f32 length,
                    ColLineResult_Z& ground) const;
    void StandOnGround(const MoveStep_Z& step);
    bool PushOut(const World_Z& world, SeadZone_Z& zone, const BodySpheres& body, const Quat& tilt, f32 limit,
                 Vec3f& position);
    Vec3f GetPush(const ColSphereResult_Z& contact, const Sphere_Z& sphere);
    void NoteRepulse(const Vec3f& step, const Vec3f& gone);

    const Sphere_Z* GetOwnBody() const;
    bool GetClingPoint(Vec3f& point) const;
    bool CatchEdge(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& facing);
    bool FindLanding(SeadZone_Z& zone, Node_Z& ledge, const Vec3f& grip, const Vec3f& forward, ColMasks masks,
                     Vec3f& landing) const;
    bool ClimbUp(SeadZone_Z& zone, Node_Z& ledge);

    bool IsCarriedBy(const ObjectThrow_Z& other) const;
    void BeginCarrying(ObjectThrow_Z& load, const Vec3f& position, const Quat& rotation, const Vec3f& hand);
    void FreeLoad(ObjectThrow_Z& load) const;

    ObjectMove_ZHdl vehicle;
    Node_ZHdl cameraNode;
    CarryBlend taken;
};
using LodMove_ZHdl = Handle_Z<LodMove_Z>;
