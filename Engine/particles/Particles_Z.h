/// Particle effects: drops, smoke, sparks.
///
/// - A Particles_Z describes an effect: its emitters, and planes that their particles bounce off. Several nodes can
///   share it.
/// - Each node has a ParticlesData_Z, which refers to the node's live particles in the pool (ParticlesManager_Z). The
///   particles of an emitter form up to eight groups, each with a sphere around it. Drawing and collision use these
///   spheres.
/// - A SuperSpray_Z creates, moves and removes the particles of a node, usually only while a camera sees them. The rest
///   of the program controls it through the node's agent (ParticlesAgent_Z), which owns it.
/// - An effect that hasn't run for two seconds may lose its particles to another. When it runs again, it has none at
///   first.
#pragma once

#include "DataManager_Z.h"
#include "Keyframer_Z.h"
#include "Object_Z.h"

class Material_Z;

/// The flags of an emitter; stored in data.
namespace EmitterFlag {
enum : u32 {
    Loop = 0x1,
    Flat = 0x2,         ///< the quads are horizontal; otherwise they face the camera
    Upright = 0x4,      ///< the quads stay upright: they turn to the camera only around the vertical axis
    Burst = 0x8,        ///< starts with a second's worth of particles at once when it is played or repeats
    StartPaused = 0x10, ///< when all emitters have it, the effect is hidden until it is played
    AlongMotion = 0x20, ///< with Flat: the top of each quad points in the direction in which its particle moves
    Disc = 0x40,
    Rectangle = 0x80,
    NeverSuspended = 0x100, ///< keeps running while no camera sees it
    LocalSpace = 0x200,     ///< the particles move with their node
    Bounce = 0x400,
};
}

/// One emitter.
struct ParticlesEle_Z {
    using Relocatable_Z = void;
    static constexpr u32 FileSize = 76 + 7 * 6 + 4; ///< without the keys of its curves

    s16 maxParticles = 256;
    s16 rate = 0; ///< particles a second
    f32 speed = 1;
    f32 spin = 0; ///< radians a second
    /// Four numbers for the shape that emits the particles:
    /// - Cone: the angle from the up axis and how much it varies, the angle around that axis and how much it varies.
    /// - Disc: its radius, then the height and the radius of a second disc, at which the particles aim.
    /// - Rectangle: half its depth, an unused number, half its width.
    f32 shape[4] = {};
    f32 duration = 1; ///< of the emitter, in seconds
    f32 life = 1;     ///< of a particle
    f32 width = 1, height = 1;
    f32 wobbleAmplitude = 0, wobblePeriod = 0;
    /// How much the wobble varies, in per cent: its amplitude and period are reduced at random by up to this much.
    f32 variation = 0;
    f32 gravity = 1;
    f32 bounce = 0;   ///< how much of its speed towards a plane a particle keeps when it bounces off: 0 none, 1 all
    f32 friction = 0; ///< how much of its speed along the plane it keeps; 1: no friction
    u32 flags = EmitterFlag::Loop;

    // Curves run over a time from 0 to 1 and scale the numbers above. A curve without keys changes nothing. Colours go
    // up to 255.
    // These run over the emitter's duration. They set the start values of the particles, and how many are born:
    KeyframerVec2fLinearComp_Z emitterCurve;  ///< life, speed
    KeyframerVec4fLinearComp_Z emissionCurve; ///< size, spin, rate, gravity
    KeyframerVec3fLinear_Z emissionColorCurve;
    // These run over a particle's life:
    KeyframerVec4fLinearComp_Z particleCurve; ///< width, spin, speed, alpha
    KeyframerFloatLinearComp_Z heightCurve;
    KeyframerFloatLinearComp_Z gravityCurve;
    KeyframerVec3fLinear_Z colorCurve;

    Link_Z<Material_Z> material;
    u32 colFlags = 0; ///< the ColFlag of the material

    void Load(DataReader_Z& in);
    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
};
using ParticlesEleArray = DynArray_Z<ParticlesEle_Z, 1>;

struct ParticlePlane_Z {
    Vec3f point;
    Vec3f normal; ///< unit
};
using ParticlePlanes = DynArray_Z<ParticlePlane_Z>;

/// A group of particles that are neighbours in their emitter's list, with a sphere around them.
struct ParticleSphere_Z : Sphere_Z {
    s16 first = DataManagerBase_Z::None;
    s16 count = 0;
};

/// The live particles of one emitter of one node.
struct ParticlesDataEle_Z {
    using Relocatable_Z = void;
    static constexpr s32 MaxSpheres = 8;

    DataManagerBase_Z::Hdl pool = DataManagerBase_Z::None;
    s16 maxParticles = 0;
    StaticArray_Z<ParticleSphere_Z, MaxSpheres> spheres;
};

class Particles_Z : public Object_Z {
public:
    static Particles_Z* Of(const Node_Z* node) { return static_cast<Particles_Z*>(ShownBy(node, PARTICLES_Z)); }

    Particles_Z();
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    void Clean() override;
    bool MarkHandles() override;

    /// Sets the node's sphere around its particles, and moves the planes with the node, unless they are fixed.
    void UpdateObject(Node_Z* node, ObjectDatas_Z* data) override;
    /// Finds at most one hit: a group of particles that the sphere touches at its start. The sphere's movement doesn't
    /// count.
    s32 GetCollisions(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& query, const Vec3f& direction, f32 length,
                      ColLineResult_Z* results, s32 capacity, ColMasks masks) override;

    const ParticlesEleArray& GetEmitters() const { return emitters; }
    /// Whether any emitter has any of these flags.
    bool HasEmittersFlag(u32 bits) const;

private:
    u64 GetDataKind() const override;
    void UpdatePlane(const Mat4x4& nodeMatrix, ParticlePlanes& out) const;

    ParticlesEleArray emitters;
    DynArray_Z<Mat4x4> planes; ///< each moves the plane y = 0 to its place on the node
};

class ParticlesData_Z : public ObjectDatas_Z {
public:
    /// A flag of the data: the planes stay where they were loaded, instead of moving with the node.
    static constexpr u32 FixedPlanes = 0x10000;

    ParticlesData_Z() { flags = ObjectDataFlag::DrawsItself; }
    ~ParticlesData_Z() override { ReleaseParticles(); }
    void Load(DataReader_Z& in) override;
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;
    /// Sets the alpha to draw with. The console's subclass does the drawing.
    void Draw(DrawInfo_Z& info) override;
    /// Removes all particles.
    void Reset();

    const Sphere_Z& GetSphere() const { return sphere; }
    /// In the order of the object's emitters; damaged data may have fewer or more.
    DynArray_Z<ParticlesDataEle_Z, 1>& GetEmitters() { return emitters; }
    const ParticlePlanes& GetPlanes() const { return planes; }

protected:
    virtual void CloneEle(const ParticlesEleArray& descriptions, const Sphere_Z& bounds);

private:
    friend class Particles_Z;
    void ReleaseParticles();

    Sphere_Z sphere = {VEC3F_NULL, 1};
    // Distances from the camera, before Draw scales them. 0: no fade.
    f32 fadeOut = 0; ///< beyond this, the effect fades out
    f32 fadeIn = 0;  ///< nearer than this, the effect is hidden; it fades in over the next unit of distance
    DynArray_Z<ParticlesDataEle_Z, 1> emitters;
    ParticlePlanes planes; ///< in the world
};

/// The particle effect that a node shows, and the node's data for it. Both are null when the node shows something else.
struct NodeParticles_Z {
    explicit NodeParticles_Z(const Node_Z* node);
    s32 GetNbEmitters() const;

    const Particles_Z* object = nullptr;
    ParticlesData_Z* data = nullptr;
};
