/// Lets ears, tails and cords swing. After the animations have posed a skeleton, the tip of each dynamic bone moves as
/// a mass on springs, in wind and gravity, and the bone turns to point at it. PlayAnim_Z creates and owns this object.
///
/// A bone is dynamic when its name is DYN1 to DYN16, or when its text (UserDefine_Z) has a line "DYNAMICON". It swings
/// while it has BoneFlag::DynamicOn. Further lines tune it: see Settings.
#pragma once

#include "Manipulator_Z.h"
#include "Sphere_Z.h"
#include "StaticArray_Z.h"

class BoneNode_Z;
class Node_Z;
class Skel_Z;

class DynamicAnim_Z : public Manipulator_Z {
protected:
    DynamicAnim_Z() : Manipulator_Z(GroupBoneDynamics) {}
};

/// Pulls everything in a cone towards the cone's tip. The positions and directions of all forces are in the world.
struct ConicForce_Z {
    Vec3f origin, direction; ///< the tip, and the direction in which it pulls
    f32 strength;
    /// Cosines of the angles to the axis: where the force starts to weaken, and where it ends.
    f32 fullCosine, limitCosine;
    /// Distances from the tip: full force up to `fullDistance`, none beyond the sum of the two.
    f32 fullDistance, range;

    Vec3f At(const Vec3f& point) const;
};

/// Pushes things out of a sphere, harder near its centre.
struct SphericForce_Z {
    Sphere_Z sphere;
    f32 power;

    Vec3f At(const Vec3f& point) const;
};

class DynamicAnim2_Z : public DynamicAnim_Z {
public:
    /// The settings in a bone's text, from lines such as "DYN_TENSION 30". The numbers are in hundredths, those of
    /// "DYN_VCOL" in thousandths.
    struct Settings {
        f32 tension = 0.1f;    ///< pulls the tip to its rest position relative to the parent
        f32 parentTension = 0; ///< keeps the bone's length: moves the tip when it is too near to the bone's start, or
                               ///< too far from it
        f32 moveTension = 1;   ///< pulls the tip to where the bone points at the start of the update
        f32 movementRatio = 1; ///< how much the tip lags when the node moves; the mean of all bones is used
        f32 viscosity = 0.5f;
        f32 xFilter = 1, yFilter = 1, zFilter = 1; ///< how far the bone turns around each axis: 0 not at all, 1 fully
        f32 windPower = 0;
        f32 externalPower = 1;
        f32 groundDistance = -1;     ///< the tip's minimum height above the ground; below 0: none
        bool staticRotation = false; ///< true: the bone doesn't swing, and ignores its parents' rotation

        static Settings Of(const BoneNode_Z& bone);
    };

    static bool IsNodeDynamic(const BoneNode_Z* bone, s32 id);
    static bool IsSkelDynamic(const Skel_Z* skel);

    void SetSkel(const Handle_Z<Skel_Z>& newSkeleton);
    void SetNode(const Handle_Z<Node_Z>& newNode) { node = newNode; }
    /// Puts every tip back to where its bone points.
    void Reset() override;
    void Update(f32 dt) override;

    // A force acts during the next step only. There is room for four of each kind. While this object is inactive,
    // forces are ignored.
    void AddConicForce(const ConicForce_Z& force);
    void AddSphericForce(const SphericForce_Z& force);
    /// Sets the normal of the ground under the node.
    void SetVColGroundNormal(const Vec3f& normal) { groundNormal = normal; }
    /// The longest sub-step, in seconds.
    f32 GetStepLength() const { return stepLength; }

private:
    /// One dynamic bone. `position`, `velocity` and `rigidTip` aren't in world space, but in the tips' space. There,
    /// the node moves only a fraction (`wayPart`) of its real distance, so that the tips don't lag far behind.
    struct NodeDesc_Z {
        s32 id;
        s32 parent = -1; ///< index of the parent's description; -1 when the parent isn't dynamic
        Settings settings;
        Vec3f tip; ///< in the bone's own space
        f32 length;
        Vec3f restDirection, restTip; ///< in the parent's space
        Vec3f position = VEC3F_NULL, velocity = VEC3F_NULL;
        Vec3f rigidTip = VEC3F_NULL; ///< where the tip would be if it didn't swing during this update
        Quat restRotation, lastRotation;
        bool initialised = false;
    };
    /// Values that all bones share in one step.
    struct Step {
        Node_Z& node;
        Mat4x4 motion; ///< from the skeleton's space to the tips' space (see NodeDesc_Z)
        Vec3f wind;
        f32 length; ///< of a sub-step, in seconds
    };

    static NodeDesc_Z Describe(const Skel_Z& skel, s32 id);
    void LinkParents(const Skel_Z& skel);
    void FollowNode(const Vec3f& position, f32 dt);
    void UpdateNode(NodeDesc_Z& desc, BoneNode_Z& bone, const Step& step);
    Vec3f SumForces(const NodeDesc_Z& desc, const BoneNode_Z& bone, const Step& step) const;
    static void Aim(NodeDesc_Z& desc, const BoneNode_Z& bone, const Step& step);

    Handle_Z<Skel_Z> skeleton;
    Handle_Z<Node_Z> node;
    DynArray_Z<NodeDesc_Z, 4> nodes; ///< parents first
    StaticArray_Z<SphericForce_Z, 4> sphericForces;
    StaticArray_Z<ConicForce_Z, 4> conicForces;
    Vec3f nodePosition = VEC3F_NULL, nodeVelocity = VEC3F_NULL;
    Vec3f groundNormal = VEC3F_NULL;
    f32 wayPart = 0; ///< the fraction of its real distance that the node moves in the tips' space
    f32 windClock = 0;
    f32 stepLength = 0;   ///< seconds; depends on the skeleton
    bool started = false; ///< whether nodePosition is known
    bool resetPending = false;
};
