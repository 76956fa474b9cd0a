/// The rigid bodies of a level, and the force fields that push them.
///
/// - A body (body/PhysicObj_G.h) is the mover of an item (items/IT_DYNBASE_G.h). The item adds its body to this world.
/// - A body consists of the solid spheres and boxes of its object. It collides with the spheres, boxes and patches of
///   the scenery, but falls through the triangles of meshes.
/// - Bodies near each other step and sleep together (PhysicGroup_G.h, GroupStep.h). A new body usually sleeps where it
///   is placed, even in the air, until a field or another body moves it.
/// - Each body solves its own contacts only once in a sub-step. That isn't enough to hold up a stack of three: it stays
///   up while it sleeps, but awake, the bodies sink into each other and topple.
/// - During a step, bodies and fields may be added but must not be removed.
#pragma once

#include "GroupStep.h"
#include "Node_Z.h"
#include "ObjectGame_Z.h"
#include "PhysicGroup_G.h"
#include <optional>
#include <span>

namespace FieldFlag {
enum : u32 {
    Directional = 0x1, ///< pushes along its direction, not away from its centre; set only by AddForceField
    Burns = 0x2,       ///< takes life from bodies
    Magnet = 0x4,      ///< its strength is an acceleration, not a force
    Impact = 0x8,      ///< nothing reads it
    Lifts = 0x40,      ///< bends the push upwards; has no effect together with Directional
    OfCreature = 0x80, ///< made by a creature; thrown things ignore it
    Blast = Burns | Impact | Lifts,
};
}

// The force, the radius and the duration (in seconds) of an explosion whose strength is 1.
constexpr f32 BlastForce = 50000, BlastReach = 7.5f, BlastTime = 0.1f;

/// What the strongest field does to a body.
struct FieldForce {
    Vec3f force = VEC3F_NULL, point = VEC3F_NULL;
    f32 value = 0; ///< the strength of the field at the body, never negative
    u32 flags = 0; ///< the FieldFlag values of the strongest field; a weaker field may have added others
};

class PhysicWorld_G : public ObjectGame_Z {
public:
    ~PhysicWorld_G() override;
    void Reset() override;
    /// Moves the bodies. Does nothing during a movie, or while the dynamics are paused.
    void Update(f32 dt) override;
    /// The seconds for which this world has run since its last reset.
    f32 GetTime() const { return PhysWorldTime; }

    // ---- Bodies
    void AddPWObj(PhysicObj_G* body);
    void RemovePWObj(PhysicObj_G* body);
    /// The number of the body in this world; 0 when it isn't here.
    s32 GetPWObj(const PhysicObj_G* body) const;
    /// The body's group; null when it is in none. The pointer is valid until the next update.
    PWorldGroup* GetGroupOf(const PhysicObj_G& body);

    // ---- Fields (PhysicWorld_Fields.cpp)
    /// Adds a field and wakes the bodies in it. A negative strength pulls instead of pushing; a lifetime of 0 is one
    /// frame.
    void AddForceField(Node_Z* source, const Vec3f& position, const Vec3f& direction, f32 strength, f32 lifetime,
                       f32 radius, u32 fieldFlags);
    bool DoesTouchForceField(const Sphere_Z& sphere) const;
    /// Appends the numbers of the fields that touch the sphere.
    void GetForceFieldList(const Sphere_Z& sphere, DynArray_Z<s32, 4>& out) const;
    /// What the strongest field does to a sphere of that mass. Fields that `self` made are ignored. With `only`, just
    /// the fields that `only` made count (no caller uses it yet).
    std::optional<FieldForce> GetForceField(const Node_Z* self, const Sphere_Z& sphere, f32 mass,
                                            const Node_Z* only = nullptr) const;
    std::optional<FieldForce> GetForceFieldFromList(const PhysicObj_G& body, std::span<const s32> list) const;

    /// Called for each thing that a new burning field is strong enough to set on fire. Does nothing yet.
    virtual void SendFireMessage() {}
    virtual bool CanLooseEnergy() const { return true; }

private:
    struct PForceField {
        Sphere_Z Reach = {VEC3F_NULL, 0};
        Vec3f Vec = VEC3F_NULL;
        f32 Strength = 0;
        f32 TimeLeft = 0;
        Node_ZHdl Source;
        u32 Flags = 0; ///< FieldFlag
        bool IsNew = true;

        /// Replaces `strongest` when this field is stronger. With `body`, the field must also touch the body's shapes.
        void Compete(const Sphere_Z& sphere, f32 mass, const PhysicObj_G* body,
                     std::optional<FieldForce>& strongest) const;
    };

    static bool IsHalted();
    void Regroup(f32 dt);
    void StepGroups(f32 dt);
    void UpdateForceFields(f32 dt);
    void SpreadFire(const PForceField& field);

    MemList<PhysicObj_G*> Bodies;
    PhysicGroup_G Groups;
    MemList<PForceField> Fields;
    DynPtrArray_Z<PhysicObj_G*> PendingPlace;
    GroupStep step;
    f32 PhysWorldTime = 0;
    f32 SleepingGroupUpdateTime = 0; ///< seconds until sleeping groups near the player are checked again
};

/// The physics world of the current level; null without a level.
PhysicWorld_G* PhysicWorld();
