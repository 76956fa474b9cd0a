/// Moves an IT_BallWalk_G and the creature on top of it. It is no rigid body: it works out its speed from its rider's
/// stick and tuning, and goes through the engine's step like a character. Without a rider it only falls.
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
    /// Nobody is on it, or has just left it.
    bool IsFree() const { return !rider.IsValid() && !ride.bursts; }
    void SetCreature(CreaturesMove_G* creature);
    /// With one player it bursts in its next update.
    void UnSetCreature();
    /// The node that it passes through.
    const Node_ZHdl& GetRiderNode() const { return ignoredNode; }
    void SetRiderNode(const Node_ZHdl& creature) { ignoredNode = creature; }
    /// A short push to where he looks. Not in the air, nor soon after the last one.
    void SetTurbo();
    /// Seconds that are left of the bonuses that its rider has picked up. They don't change how it rolls.
    f32 BrakeTime = 0, GlideTime = 0, BoostTime = 0;

    Vec3f GetCentre() const { return GetPos() + VEC3F_UP * (Height / 2); }
    /// Where he stands: he leans into the way that a fast ball is driven.
    Vec3f GetTopPoint() const;
    /// Level, as measured.
    f32 GetRollingSpeed() const { return ride.rollingSpeed; }
    /// The first solid thing on the line, but for the ball itself.
    bool FindGround(const Segment_Z& line, ColLineResult_Z& ground) const;

    // ---- A frame, and what the engine's step tells
    void Update(f32 dt) override;
    void UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) override;
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;
    bool UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position) override;
    void Place(const MoveStep_Z& step, f32 dt) override;

private:
    struct Touch {
        // What the last step met.
        bool wall = false, grounded = false, landed = false;
        bool wasGrounded = false;      ///< in the step before
        Vec3f wallNormal = VEC3F_NULL; ///< towards the ball
        Vec3f probe = VEC3F_DOWN;      ///< where it looks for its ground; follows slopes
        Vec3f normal = VEC3F_UP, smoothedNormal = VEC3F_UP;
    };
    struct Ride {
        Vec3f smoothedSpeed = VEC3F_NULL, smoothedAcceleration = VEC3F_NULL;
        f32 rollingSpeed = 0;
        Quat rolled = QUAT_NULL; ///< in the world
        f32 rollingVolume = 0;
        Vec3f turboDirection = VEC3F_NULL;
        f32 turboTime = 0; ///< seconds until the next
        f32 bumpTime = 0;  ///< seconds until it obeys again
        bool bursts = false;
    };

    void Start();
    /// Null unless he has found his feet on it.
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
