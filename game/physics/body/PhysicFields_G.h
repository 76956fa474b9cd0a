/// The data of a rigid body, grouped by purpose. A reset sets each group back to its initial values, unless the group's
/// comment says that it doesn't.
/// No class of bodies sets these options yet: FineStep, Disabled, CanExplode, NoLifeLoss, BuoyancyScale, FarSleep,
/// ActEveryFrame, ProbeGroundAlways, GroundProbeMask, AirFrictionFactor. Nothing reads GroundFlags, ItemAsleep and
/// DepthValue.
#pragma once

#include "Contact_G.h"
#include "NearScenery.h"
#include "Node_Z.h"
#include "QueryMasks.h"
#include <span>

constexpr f32 BodyGravity = 9.81f; ///< units per second, per second

/// Where a body is and how it moves, in the axes of the world. Rotations are in radians.
struct DYN_STATE {
    Quat Rot = QUAT_NULL;
    Vec3f Pos = VEC3F_NULL;
    Vec3f Speed = VEC3F_NULL, RotSpeed = VEC3F_NULL;
    Vec3f Accel = VEC3F_NULL, RotAccel = VEC3F_NULL;
};

struct DYN_FORCES {
    Vec3f Force = VEC3F_NULL;
    Vec3f Torque = VEC3F_NULL; ///< about the body's position
};

/// An extra sphere that a class gives its body, for example for a rider. It has no mass.
struct DYN_SPECIALSPH {
    Sphere_Z LocalSphere = {VEC3F_NULL, 0}, WorldSphere = {VEC3F_NULL, 0};
    ContactCoefs_G Coefs;
    Vec3f LocalSpin = VEC3F_NULL, WorldSpin = VEC3F_NULL; ///< how its surface spins, in radians a second
    bool Active = false;
};

/// Ties a point of a body (AnchorA) to a point of another body or of the world (AnchorB). A body's point is in the
/// body's own axes.
struct PointLink_G {
    Vec3f AnchorA = VEC3F_NULL, AnchorB = VEC3F_NULL;
    Handle_Z<PhysicObj_G> LinkedBody;
};

enum class BodyKind_G { Ordinary, Raft };

/// The shapes of a body. The hard shapes are the solid spheres and boxes of the node's object. A reset doesn't change
/// these fields.
struct BodyShapes {
    DynArray_Z<Sphere_Z, 1> HardSpheresLocal, HardSpheres;
    DynArray_Z<Box_Z, 1> HardBoxesLocal;
    DynArray_Z<FastBox_Z, 1> HardBoxes;
    DynArray_Z<DYN_SPECIALSPH, 1> SpecialSpheres;
    Vec3f BoundMin = VEC3F_NULL, BoundMax = VEC3F_NULL, BoundCenter = VEC3F_NULL; ///< in the body's own axes
    f32 Radius = 0.2f;                                                            ///< around BoundCenter
    f32 BaseMargin = 0.1f;
    f32 Margin = 0.5f; ///< added around the body to find what it may touch in this step; grows with the speed
    ContactCoefs_G ContactCoefs;
};

/// The density, volume and inertia of a body. A reset doesn't change these fields.
struct BodyMatter {
    f32 Density = 2000; ///< water has 1000
    f32 Volume = 0;
    f32 AirFrictionFactor = 200;
    Mat3x3 Inertia{}, InvInertia{};   ///< in the body's own axes
    Mat3x3 InertiaW{}, InvInertiaW{}; ///< in the axes of the world
};

struct BodyMotion {
    DYN_STATE State;
    DYN_FORCES Forces;
    f32 Mass = 1, InvMass = 1;
    Vec3f Gravity = VEC3F_NULL;
    f32 MaxSpeed = -1;     ///< for moving and for turning; 0 or less: no limit
    f32 TimeStep = 0.01f;  ///< how long the sub-steps of the last frame were, in seconds
    bool FineStep = false; ///< allows sub-steps that are four times shorter while the body is fast
    BodyKind_G BodyKind = BodyKind_G::Ordinary;
    bool PositionValid = false; ///< State has been taken from the node
    bool ObjectValid = false;   ///< shapes and mass are known
    bool HeightStabilized = false;
    bool Disabled = false; ///< the body stays out of every group
    bool NeedsRegroup = true;
};

/// Chosen by the level or by the body's class. A reset doesn't change these.
struct BodyOptions {
    bool FixedStep = false; ///< never asks for short sub-steps, even when fast; also passes through other bodies
    bool NoMagnet = false;
    bool ProbeGroundAlways = false; ///< keeps GroundFlags up to date
    bool HRDepth = false;           ///< finds the slope and flow of the water with a line straight down
    bool SlowDepth = false;         ///< with HRDepth: uses a line for each corner
    bool Himmobile = false;         ///< while the body floats, it is pulled back to its start
    bool CanExplode = true;
    bool ExplodeOnContact = false;
    bool ExploTouch = false; ///< touches the solid shapes of creatures, too
    f32 MaxLife = -1;        ///< negative: the body never burns out
    f32 FuseDelay = -1;      ///< seconds from burning out to exploding
    f32 ExplosionStrength = 0;
    Name_Z ExplosionParticle;
    Name_Z ReplaceName; ///< the item that takes the body's place when it is destroyed
};

/// What is near a body, and its contacts. Valid only during the step of the body's group. A reset doesn't change these
/// fields.
struct BodySurroundings {
    Sphere_Z BoundSphere = {VEC3F_NULL, 0}; ///< includes the margin, like BodyBox
    FastBox_Z BodyBox{};                    ///< only for a body with hard boxes
    Candidates<FastBox_Z> CandidateBoxes;
    Candidates<Sphere_Z> CandidateSpheres;
    Candidates<CollisionFastTriangle_Z> CandidateTriangles;
    DynPtrArray_Z<PhysicObj_G*, 16> Neighbours; ///< other bodies near this one; of each pair, only one lists the other
    DynArray_Z<s32, 4> FieldList;               ///< the force fields near it
    std::span<Contact_G> ContactBuffer;         ///< belongs to the GroupStep
    s32 ContactCount = 0;
};

struct BodyTouch {
    bool BodyContact = false; ///< with another body, in this step
    /// While this is true, the body passes through other bodies. A reset of a thrown thing sets it. It becomes false
    /// when the body has overlapped no other body for a second.
    bool HadBodyContact = false;
    f32 NoContactTimer = 0;
    bool Rolling = false;
    bool ExploTouchHit = false; ///< with ExploTouch: a sphere of a creature is close enough to touch in this step
    bool TrackContactNormal = false;
    Vec3f ContactNormal = VEC3F_NULL; ///< mean normal of the contacts in ContactBuffer, weighted by depth
    Node_ZHdl GroundNode;             ///< the part of the scenery that the body touched last in this step

    bool NoImpactRecord = false; ///< hitting other bodies makes no sound
    f32 ImpactStrength = 0;      ///< the highest speed at which the body hit something in this step
    f32 CreatureImpact = 0;      ///< the highest speed at which it hit a creature; no class of bodies sets it yet
    f32 LastSoundVolume = 0;

    u64 GroundProbeMask = SolidQuery.Include;
    f32 GroundProbeTimer = 0;
    bool GroundLineFound = false;
    u64 GroundFlags = 0; ///< the flags of the ground below it
};

struct BodySleep {
    bool Asleep = false;
    bool ItemAsleep = false; ///< set by InitSleepItem, cleared by WakeItem
    bool ForcedSleep = false;
    bool NeverSleep = false;
    f32 SleepTimer = 1000; ///< seconds at rest; starts high, so that a new body sleeps until something moves it
    f32 Activity = 0;      ///< the speed of its surface, smoothed
    Vec3f RestPoint = VEC3F_NULL;

    bool FarSleep = true;
    f32 FarSleepDistance = 100;
    bool AlwaysInView = false;
    /// Within this distance of the player, the body stays awake if it has AlwaysInView, or if it floats and is in view.
    /// For a floating body, the distance is at least 5.
    f32 NearAwakeDistance = 0;
    bool PlayerKnown = false;
    f32 PlayerDistance = 0;

    bool GroundAlwaysValid = false;
    /// Ground was found below the body. The body doesn't look for it again while it stays in the same loaded parts of
    /// the level.
    bool GroundUnderFound = false;
};

/// Decides when the body's agent runs, and what the engine's step does for the body.
struct BodyActivity {
    bool ActSetA = true;        ///< is lit like the ground below it, and reflected if that ground is a mirror
    bool ActSetNear = true;     ///< has a shadow
    bool ActSetB = true;        ///< looks for water
    bool ActKeepAgent = false;  ///< volumes notice it, and its agent is suspended only while the body sleeps
    bool ActEveryFrame = false; ///< its agent runs even while it isn't drawn
    bool AgentActive = false;
    bool LightInit = false;
    f32 WakeCheckTimer = 0;
};

struct WaterSurface {
    static constexpr f32 NoWater = -5000;

    Vec3f point = {0, NoWater, 0};
    Vec3f normal = VEC3F_UP;
    Vec3f flow = VEC3F_NULL;
};

struct BodyWater {
    static constexpr f32 Dry = -100000;

    f32 DepthOrigin = Dry; ///< the height of the water's surface
    f32 DepthValue = 0;
    bool DepthFound = false; ///< it is known whether there is water
    WaterSurface Water;      ///< used only with HRDepth
    bool UseWaterFlow = true;
    f32 BuoyancyScale = 1;
    bool InWater = false;
    bool SwimFx = false; ///< makes rings on the water
    bool SwimEffectsOn = false;
};

struct BodyLife {
    f32 Life = -1;
    bool NoLifeLoss = false;
    f32 BurnRate = 0;   ///< the life that the body loses per second, in this step
    f32 BurnTimer = -1; ///< seconds since the body last burned; negative: never
    f32 FuseTimer = -1; ///< seconds since the fuse was lit; negative: it isn't lit
    bool ExplodeRequest = false;
    bool Exploded = false;
};
