/// Particle effects: drops, smoke, sparks.
///
/// - A Particles_Z describes an effect: its emitters, and planes that their particles bounce on. Nodes share it.
/// - Each node's ParticlesData_Z knows where its live particles are: in the pool (ParticlesManager_Z), in up to eight
///   groups for each emitter, each with a sphere around it. Drawing and collision go by these spheres.
/// - A player (SuperSpray_Z) has them born, moved and removed. It belongs to the node's agent (ParticlesAgent_Z), which
///   is what others talk to, and runs while a camera sees the node.
/// - An effect that has rested for two seconds may lose its particles to another; it then starts without any.
#pragma once

#include "DataManager_Z.h"
#include "Keyframer_Z.h"
#include "Object_Z.h"

class Material_Z;

/// Stored in data.
namespace EmitterFlag {
enum : u32 {
    Loop = 0x1,
    Flat = 0x2,         ///< the quads lie level; else they face the camera
    Upright = 0x4,      ///< they stand, and turn about the vertical
    Burst = 0x8,        ///< a second's worth of particles comes at once at the start
    StartPaused = 0x10, ///< on all emitters: the effect waits, hidden, until it is played
    AlongMotion = 0x20, ///< with Flat: their height points where they go
    Disc = 0x40,
    Rectangle = 0x80,
    NeverSuspended = 0x100, ///< runs on out of sight
    LocalSpace = 0x200,     ///< the particles move with their node
    Bounce = 0x400,
};
}

/// One emitter.
struct ParticlesEle_Z {
    using Relocatable_Z = void;
    static constexpr u32 FileSize = 76 + 7 * 6 + 4; ///< and the keys

    s16 maxParticles = 256;
    s16 rate = 0; ///< particles a second
    f32 speed = 1;
    f32 spin = 0; ///< radians a second
    /// Cone: angle from the up axis and its spread, angle about that axis and its spread.
    /// Disc: radius, then height and radius of the disc that particles aim at. Rectangle: half depth, -, half width.
    f32 shape[4] = {};
    f32 duration = 1; ///< of the emitter, in seconds
    f32 life = 1;     ///< of a particle
    f32 width = 1, height = 1;
    f32 wobbleAmplitude = 0, wobblePeriod = 0;
    f32 variation = 0; ///< percent by which the wobble may be smaller and quicker
    f32 gravity = 1;
    f32 bounce = 0;   ///< the part of its speed towards a plane that a particle keeps
    f32 friction = 0; ///< the same along the plane
    u32 flags = EmitterFlag::Loop;

    // Curves run from 0 to 1 and scale the numbers above; one without keys changes nothing. Colours count to 255.
    // Over the emitter's duration, for the particles that are born:
    KeyframerVec2fLinearComp_Z emitterCurve;  ///< life, speed
    KeyframerVec4fLinearComp_Z emissionCurve; ///< size, spin, rate, gravity
    KeyframerVec3fLinear_Z emissionColorCurve;
    // Over a particle's life:
    KeyframerVec4fLinearComp_Z particleCurve; ///< width, spin, speed, alpha
    KeyframerFloatLinearComp_Z heightCurve;
    KeyframerFloatLinearComp_Z gravityCurve;
    KeyframerVec3fLinear_Z colorCurve;

    Link_Z<Material_Z> material;
    u32 colFlags = 0; ///< the material's

    void Load(DataReader_Z& in);
    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
};
using ParticlesEleArray = DynArray_Z<ParticlesEle_Z, 1>;

struct ParticlePlane_Z {
    Vec3f point;
    Vec3f normal; ///< unit
};
using ParticlePlanes = DynArray_Z<ParticlePlane_Z>;

/// Particles that follow each other in their emitter's list.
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

    /// The node's sphere holds its particles; its planes move with it.
    void UpdateObject(Node_Z* node, ObjectDatas_Z* data) override;
    /// At most one hit: where the sphere, as it stands, touches a group of particles.
    s32 GetCollisions(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& query, const Vec3f& direction, f32 length,
                      ColLineResult_Z* results, s32 capacity, ColMasks masks) override;

    const ParticlesEleArray& GetEmitters() const { return emitters; }
    /// Whether any emitter has any of these flags.
    bool HasEmittersFlag(u32 bits) const;

private:
    u64 GetDataKind() const override;
    void UpdatePlane(const Mat4x4& nodeMatrix, ParticlePlanes& out) const;

    ParticlesEleArray emitters;
    DynArray_Z<Mat4x4> planes; ///< each places the plane y = 0
};

class ParticlesData_Z : public ObjectDatas_Z {
public:
    /// A flag of the data: the planes stay where the record has them.
    static constexpr u32 FixedPlanes = 0x10000;

    ParticlesData_Z() { flags = ObjectDataFlag::DrawsItself; }
    ~ParticlesData_Z() override { ReleaseParticles(); }
    void Load(DataReader_Z& in) override;
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;
    /// Sets the alpha of the draw; the console's subclass draws.
    void Draw(DrawInfo_Z& info) override;
    /// All particles are gone.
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
    f32 fadeOut = 0; ///< farther than this from the camera the effect fades away; 0: never
    f32 fadeIn = 0;  ///< nearer than this, too
    DynArray_Z<ParticlesDataEle_Z, 1> emitters;
    ParticlePlanes planes; ///< in the world
};

/// What a node shows, if that is particles; else both are null.
struct NodeParticles_Z {
    explicit NodeParticles_Z(const Node_Z* node);
    s32 GetNbEmitters() const;

    const Particles_Z* object = nullptr;
    ParticlesData_Z* data = nullptr;
};
