/// The rigid bodies of a level, and the force fields that push them.
///
/// - A body (body/PhysicObj_G.h) is the mover of an item (items/IT_DYNBASE_G.h), which enters it here.
/// - It is made of the solid spheres and boxes of its object. It meets those of the scenery and its patches, but
///   falls through the triangles of meshes.
/// - Bodies near each other step and sleep together (PhysicGroup_G.h, GroupStep.h). A new one sleeps where it stands,
///   even in the air, until a field or another body moves it.
/// - Each body answers its own contacts once in a sub-step, so weight is handed down by one body only. Three on top of
///   each other stand while they sleep; awake, they sink into each other and topple.
/// - A step may add bodies and fields, but removes none.
#pragma once

#include "GroupStep.h"
#include "Node_Z.h"
#include "ObjectGame_Z.h"
#include "PhysicGroup_G.h"
#include <optional>
#include <span>

namespace FieldFlag {
enum : u32 {
    Directional = 0x1, ///< follows from its direction; otherwise it pushes away from its centre
    Burns = 0x2,       ///< takes life
    Magnet = 0x4,      ///< its strength is an acceleration
    Impact = 0x8,      ///< only carried
    Lifts = 0x40,      ///< tilted upwards
    OfCreature = 0x80, ///< thrown things ignore it
    Blast = Burns | Impact | Lifts,
};
}

// The field of an explosion whose strength is 1; its time is in seconds.
constexpr f32 BlastForce = 50000, BlastReach = 7.5f, BlastTime = 0.1f;

/// What the strongest field does to a body.
struct FieldForce {
    Vec3f force = VEC3F_NULL, point = VEC3F_NULL;
    f32 value = 0; ///< its strength there, never negative
    u32 flags = 0; ///< also of the weaker ones that were met before it
};

class PhysicWorld_G : public ObjectGame_Z {
public:
    ~PhysicWorld_G() override;
    void Reset() override;
    /// Not during a movie, nor while the dynamics are paused.
    void Update(f32 dt) override;
    /// Seconds that it has run.
    f32 GetTime() const { return PhysWorldTime; }

    // ---- Bodies
    void AddPWObj(PhysicObj_G* body);
    void RemovePWObj(PhysicObj_G* body);
    /// Its number; 0 when it isn't here.
    s32 GetPWObj(const PhysicObj_G* body) const;
    /// Null when it is in none; holds until the next update.
    PWorldGroup* GetGroupOf(const PhysicObj_G& body);

    // ---- Fields (PhysicWorld_Fields.cpp)
    /// Wakes what it reaches. A negative strength attracts; a lifetime of 0 is one frame.
    void AddForceField(Node_Z* source, const Vec3f& position, const Vec3f& direction, f32 strength, f32 lifetime,
                       f32 radius, u32 fieldFlags);
    bool DoesTouchForceField(const Sphere_Z& sphere) const;
    /// Appends the numbers of those that touch it.
    void GetForceFieldList(const Sphere_Z& sphere, DynArray_Z<s32, 4>& out) const;
    /// Of all fields that `self` didn't make; with `only`, of those that this node made (nobody asks so today).
    std::optional<FieldForce> GetForceField(const Node_Z* self, const Sphere_Z& sphere, f32 mass,
                                            const Node_Z* only = nullptr) const;
    std::optional<FieldForce> GetForceFieldFromList(const PhysicObj_G& body, std::span<const s32> list) const;

    /// A new burning field has met something that it would set on fire. Nothing in this game burns so.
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

        /// Takes the place of `strongest` if it is stronger, and touches the body's shapes when there is one.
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
    f32 SleepingGroupUpdateTime = 0; ///< seconds until those that sleep are looked at
};

/// The played level's; null without one.
PhysicWorld_G* PhysicWorld();
