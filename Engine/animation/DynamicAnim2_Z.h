/// Lets ears, tails and cords swing. After the animations have posed a skeleton, the tip of each dynamic bone moves as
/// a mass on springs, in wind and gravity, and the bone turns to point at it. The skeleton's player owns it.
///
/// A bone is dynamic when it is called DYN1 to DYN16 or its text has a line "DYNAMICON"; it swings while it has
/// BoneFlag::DynamicOn. Further lines tune it: see Settings.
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

/// Draws what lies in a cone towards its tip. Like the next, in the world.
struct ConicForce_Z {
    Vec3f origin, direction; ///< the direction in which it draws
    f32 strength;
    f32 fullCosine, limitCosine; ///< of the angles to its axis at which it begins to weaken, and ends
    f32 fullDistance, range;     ///< it ends at their sum

    Vec3f At(const Vec3f& point) const;
};

/// Pushes out of a sphere, the harder the nearer to its centre.
struct SphericForce_Z {
    Sphere_Z sphere;
    f32 power;

    Vec3f At(const Vec3f& point) const;
};

class DynamicAnim2_Z : public DynamicAnim_Z {
public:
    /// What a bone's text says, in lines such as "DYN_TENSION 30": hundredths, and thousandths for "DYN_VCOL".
    struct Settings {
        f32 tension = 0.1f;    ///< towards its rest under the parent
        f32 parentTension = 0; ///< keeps its distance from the parent's tip
        f32 moveTension = 1;   ///< towards where the bone points now
        f32 movementRatio = 1; ///< how much it lags when the node moves; all bones get their mean
        f32 viscosity = 0.5f;
        f32 xFilter = 1, yFilter = 1, zFilter = 1; ///< how far it turns about each axis
        f32 windPower = 0;
        f32 externalPower = 1;
        f32 groundDistance = -1;     ///< the tip stays so high above the node; below 0 it passes through the ground
        bool staticRotation = false; ///< doesn't swing, and doesn't turn with its parent

        static Settings Of(const BoneNode_Z& bone);
    };

    static bool IsNodeDynamic(const BoneNode_Z* bone, s32 id);
    static bool IsSkelDynamic(const Skel_Z* skel);

    void SetSkel(const Handle_Z<Skel_Z>& newSkeleton);
    void SetNode(const Handle_Z<Node_Z>& newNode) { node = newNode; }
    /// Every bone starts again from where the animation has it.
    void Reset() override;
    void Update(f32 dt) override;

    // Forces last for the next step. There is room for four of each kind, and none while it is inactive.
    void AddConicForce(const ConicForce_Z& force);
    void AddSphericForce(const SphericForce_Z& force);
    /// Of the ground under the node.
    void SetVColGroundNormal(const Vec3f& normal) { groundNormal = normal; }
    /// Seconds: the longest sub-step.
    f32 GetStepLength() const { return stepLength; }

private:
    /// One dynamic bone. Its tip moves in a world in which the node goes only a part of its way, so that it lags less.
    struct NodeDesc_Z {
        s32 id;
        s32 parent = -1; ///< the description of its parent, when that is dynamic too
        Settings settings;
        Vec3f tip; ///< in the bone's own space
        f32 length;
        Vec3f restDirection, restTip; ///< in its parent's
        Vec3f position = VEC3F_NULL, velocity = VEC3F_NULL;
        Vec3f centre = VEC3F_NULL; ///< where the bone points at the start of the step
        Quat restRotation, lastRotation;
        bool initialised = false;
    };
    /// What holds for all bones in one step.
    struct Step {
        Node_Z& node;
        Mat4x4 motion; ///< from the skeleton to the tips' world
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
    f32 wayPart = 0; ///< of the node's way that it goes in the tips' world
    f32 windClock = 0;
    f32 stepLength = 0;   ///< chosen with the skeleton
    bool started = false; ///< nodePosition was taken
    bool resetPending = false;
};
