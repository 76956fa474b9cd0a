/// Moves an IT_BallWalk_G and the creature on top of it. It isn't a rigid body: its speed comes from the stick and the
/// tuning of its rider, and the engine's step moves it like a character. Without a rider it only falls.
#pragma once

#include "LodMove_Z.h"

class BoneNode_Z;
class CreaturesMove_G;

class IT_BallWalkMove_G : public LodMove_Z {
public:
    static constexpr f32 Height = 0.265f;

    void Init() override;
    void Reset() override;
    bool HasBody() const;

    // ---- Its rider
    /// Whether a creature can get on: the ball has no rider, and none has just left it.
    bool IsFree() const { return !rider.IsValid() && !ride.bursts; }
    void SetCreature(CreaturesMove_G* creature);
    /// Takes the rider off the ball. In a game with one player, the ball bursts in its next update.
    void UnSetCreature();
    /// The node of the rider, or of a creature that may be about to get on. The ball doesn't collide with it.
    const Node_ZHdl& GetRiderNode() const { return ignoredNode; }
    void SetRiderNode(const Node_ZHdl& creature) { ignoredNode = creature; }
    /// Gives the ball a short push in the direction that its rider faces. Does nothing in the air, or soon after the
    /// last push.
    void SetTurbo();
    /// The seconds left of the bonuses that the rider has picked up. They don't change how the ball rolls.
    f32 BrakeTime = 0, GlideTime = 0, BoostTime = 0;

    Vec3f GetCentre() const { return GetPos() + VEC3F_UP * (Height / 2); }
    /// The point on which the rider stands. While the ball rolls, the point moves in the direction in which he steers,
    /// so that he leans that way.
    Vec3f GetTopPoint() const;
    /// The measured horizontal speed.
    f32 GetRollingSpeed() const { return ride.rollingSpeed; }
    /// Finds the first solid thing on the line, except the ball itself and GetRiderNode.
    bool FindGround(const Segment_Z& line, ColLineResult_Z& ground) const;

    // ---- A frame, and the calls from the engine's step
    void Update(f32 dt) override;
    void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) override;
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;
    bool UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position) override;
    void Place(const MoveStep_Z& step, f32 dt) override;

private:
    struct Touch {
        // What the ball touched in the last step.
        bool wall = false, grounded = false, landed = false;
        bool wasGrounded = false;      ///< the value of `grounded` in the step before
        Vec3f wallNormal = VEC3F_NULL; ///< towards the ball
        Vec3f probe = VEC3F_DOWN;      ///< the direction in which the ball looks for the ground; follows slopes
        Vec3f normal = VEC3F_UP, smoothedNormal = VEC3F_UP;
    };
    struct Ride {
        Vec3f smoothedSpeed = VEC3F_NULL, smoothedAcceleration = VEC3F_NULL;
        f32 rollingSpeed = 0;
        Quat rolled = QUAT_NULL; ///< the rotation of the rolling bone, in the world
        f32 rollingVolume = 0;
        Vec3f turboDirection = VEC3F_NULL;
        f32 turboTime = 0; ///< seconds until SetTurbo works again
        f32 bumpTime = 0;  ///< seconds until the ball obeys the stick again
        bool bursts = false;
    };

    void Start();
    /// The rider; null unless he is already walking on the ball.
    CreaturesMove_G* GetWalker() const;
    BoneNode_Z* GetRollingBone() const;

    void Burst();
    void GetNormGround(f32 dt);
    void BounceOff(const CreaturesMove_G& walker);
    void PlayBounce(f32 volume) const;
    Vec3f GetDrive(const CreaturesMove_G& walker) const;
    void Roll(const CreaturesMove_G& walker, f32 dt);
    void Rest(f32 dt);
    void KnockOver() const;
    void PlayRolling(f32 dt);
    void UpdateCollisionBallWalk(IT_BallWalkMove_G& other, const Vec3f& point, const Vec3f& towards);
    void TurnBone(f32 dt);

    Handle_Z<CreaturesMove_G> rider;
    Touch touch;
    Ride ride;
};
