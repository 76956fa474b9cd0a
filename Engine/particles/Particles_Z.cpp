/*
 * Loads particle effects, gives each node its own data for them, and answers where their particles
 * are. The effect holds what nodes can share, while the node's data holds a pool handle and group
 * spheres for each emitter. UpdateObject joins those spheres into one for the node, and
 * GetCollisions tests that one before the groups. Pool handles must be released before the emitter
 * array that holds them changes, so Load and CloneEle call ReleaseParticles first and Reset once
 * the new sizes are known.
 */
#include "Particles_Z.h"
#include "DistanceFade_Z.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "Node_Z.h"
#include "ParticlesManager_Z.h"

// ---- An emitter

/// maximum number of particles, rate (16 bits each), an unused word
/// speed, spin, four numbers of the shape, duration, life, width, height
/// wobble amplitude and period, variation, gravity, bounce, friction, flags
/// curves: emitter, emission, particle, height, emission colour, colour, gravity
/// material
void ParticlesEle_Z::Load(DataReader_Z& in) {
    maxParticles = in.S16();
    rate = in.S16();
    in.Skip(4);
    // The order of this list is the order in the data.
    for (f32* number : {&speed, &spin, &shape[0], &shape[1], &shape[2], &shape[3], &duration, &life, &width, &height,
                        &wobbleAmplitude, &wobblePeriod, &variation, &gravity, &bounce, &friction}) {
        *number = in.F32();
        if (!std::isfinite(*number)) in.Fail("an emitter with an endless number");
    }
    flags = in.U32();
    emitterCurve.Load(in);
    emissionCurve.Load(in);
    particleCurve.Load(in);
    heightCurve.Load(in);
    emissionColorCurve.Load(in);
    colorCurve.Load(in);
    gravityCurve.Load(in);
    material.Load(in);
}

// ---- The effect

Particles_Z::Particles_Z() {
    // Of and Clone check this type before they cast to Particles_Z.
    geometryType = PARTICLES_Z;
    EnableFlag(ObjectFlag::Ambience);
    DisableFlag(ObjectFlag::HasBox | ObjectFlag::Draws);
}

/// emitters, plane matrices, an unused number
void Particles_Z::Load(DataReader_Z& in) {
    // The size is that of an emitter whose curves have no keys: 76 bytes of numbers and flags, 7 *
    // 6 for the curves and 4 for the material, 122 in all.
    LoadArray(in, emitters, ParticlesEle_Z::FileSize);
    LoadArray(in, planes, 64, &DataReader_Z::M44);
    in.Skip(4);
    // A failed load leaves an empty effect, not one with half-read emitters.
    if (in.IsFailed()) Clean();
}

void Particles_Z::EndLoad() {
    Object_Z::EndLoad();
    for (ParticlesEle_Z& emitter : emitters) emitter.material.Update();
}

void Particles_Z::AfterEndLoad() {
    // Runs after EndLoad has updated the material links. An emitter without a material keeps its
    // flags at 0.
    for (ParticlesEle_Z& emitter : emitters)
        if (const Material_Z* material = emitter.material.Get()) emitter.colFlags = material->GetColFlag();
}

void Particles_Z::Clean() {
    Object_Z::Clean();
    emitters.Flush();
    planes.Flush();
}

bool Particles_Z::MarkHandles() {
    if (!Object_Z::MarkHandles()) return false;
    for (const ParticlesEle_Z& emitter : emitters) emitter.material.MarkHandles();
    return true;
}

u64 Particles_Z::GetDataKind() const { return LinkKind<ParticlesData_Z>(); }

bool Particles_Z::HasEmittersFlag(u32 bits) const {
    for (const ParticlesEle_Z& emitter : emitters)
        if (emitter.HasFlag(bits)) return true;
    return false;
}

void Particles_Z::UpdateObject(Node_Z* node, ObjectDatas_Z* nodeData) {
    // Starts from a sphere of radius 1 at the node, so an effect without particles still has
    // bounds.
    Sphere_Z bounds(node->GetWorldTranslation(), 1);
    if (auto* data = static_cast<ParticlesData_Z*>(nodeData)) {
        for (const ParticlesDataEle_Z& emitter : data->emitters)
            for (const Sphere_Z& group : emitter.spheres) bounds += group;
        data->sphere = bounds;
        if (!data->HasFlag(ParticlesData_Z::FixedPlanes)) UpdatePlane(node->GetWorldMatrix(), data->planes);
    }
    node->SetWorldSphere(bounds);
}

void Particles_Z::UpdatePlane(const Mat4x4& nodeMatrix, ParticlePlanes& out) const {
    if (!out.SetSize(planes.GetSize())) return;
    for (s32 i = 0; i < planes.GetSize(); ++i) {
        const Mat4x4 placed = nodeMatrix * planes[i];
        // Each plane is the ground plane y = 0, moved: its point is where the origin lands and its
        // normal is where up points. For an unrotated node at height 3 and a plane at -1 on it,
        // the point is at height 2.
        out[i] = {placed.GetTranslation(), placed.MulWithoutTrans(VEC3F_UP)};
        // The matrices may scale, and Bounce needs a unit normal to measure distances.
        out[i].normal.Normalize();
    }
}

s32 Particles_Z::GetCollisions(Node_Z* node, ObjectDatas_Z* nodeData, const Sphere_Z& query, const Vec3f& direction,
                               f32 length, ColLineResult_Z* results, s32 capacity, ColMasks masks) {
    const auto touches = [&](const Sphere_Z& other) {
        // Strictly less: spheres of radius 1 and 2 whose centres are 3 apart don't touch.
        return (other.Centre - query.Centre).GetNorm() < other.Radius + query.Radius;
    };
    const auto* data = static_cast<ParticlesData_Z*>(nodeData);
    // The sphere around all groups rules out most misses cheaply. It is as recent as the last
    // UpdateObject.
    if (!masks.Includes(ColKind::Particles) || capacity < 1 || !data || !touches(data->sphere)) return 0;

    // The two arrays can differ in length, and both are indexed here.
    for (s32 i = 0; i < Min(emitters.GetSize(), data->emitters.GetSize()); ++i) {
        if (!masks.Selects(emitters[i].colFlags)) continue;
        for (const Sphere_Z& group : data->emitters[i].spheres) {
            if (!touches(group)) continue;
            ColLineResult_Z& hit = results[0];
            // No exact contact is worked out. The hit reports the query's centre, a normal against
            // the movement and the full length as distance.
            hit.Point = Vec4f(query.Centre);
            hit.Normal = Vec4f(-direction);
            hit.Dist = length;
            hit.Index = -1;
            hit.Flags = ColKind::Particles | emitters[i].colFlags;
            hit.Node = node, hit.Object = this, hit.ObjectData = nodeData, hit.SubNode = nullptr;
            hit.Hit = true;
            return 1;
        }
    }
    return 0;
}

// ---- The data of a node

/// the record of ObjectDatas_Z
/// sphere, distances for fading out and in
/// maximum number of particles of each emitter (16 bits)
/// vectors, two for each plane: point, normal
void ParticlesData_Z::Load(DataReader_Z& in) {
    ObjectDatas_Z::Load(in);
    sphere.Load(in);
    fadeOut = in.F32();
    fadeIn = in.F32();

    // The handles are in the array that is about to be resized, and would be lost with their pool
    // entries still taken.
    ReleaseParticles();
    LoadSize(in, emitters, 2);
    for (ParticlesDataEle_Z& emitter : emitters) emitter.maxParticles = in.S16();
    Reset();

    const s32 nbVectors = in.Count(12);
    // Points and normals come in pairs: 6 vectors make 3 planes, and 5 fail the load.
    if (nbVectors % 2 != 0) in.Fail("half a plane");
    if (!planes.SetSize(in.IsFailed() ? 0 : nbVectors / 2)) in.FailForRoom();
    // Braces evaluate from left to right, so the point is read before the normal.
    for (ParticlePlane_Z& plane : planes) plane = {in.V3(), in.V3()};
}

ObjectDatas_ZHdl ParticlesData_Z::Clone(const Object_ZHdl& object) {
    const ObjectDatas_ZHdl handle = ObjectDatas_Z::Clone(object);
    auto* copy = static_cast<ParticlesData_Z*>(handle.Get());
    const Object_Z* owner = object.Get();
    // Without an effect to describe the emitters, the result is just what the base class cloned.
    if (!copy || !owner || owner->GetGeometryType() != PARTICLES_Z) return handle;
    const auto* effect = static_cast<const Particles_Z*>(owner);
    // The copy gets pool entries of its own and starts without particles. Its emitter sizes and
    // `fadeOut` come from the effect, the sphere, `fadeIn` and planes from this data.
    copy->CloneEle(effect->GetEmitters(), sphere);
    copy->fadeOut = effect->GetFadeOut();
    copy->fadeIn = fadeIn;
    copy->planes = planes;
    return handle;
}

void ParticlesData_Z::CloneEle(const ParticlesEleArray& descriptions, const Sphere_Z& bounds) {
    sphere = bounds;
    ReleaseParticles();
    // Without room for the array, nothing is registered.
    if (!emitters.SetSize(descriptions.GetSize())) return;
    for (s32 i = 0; i < emitters.GetSize(); ++i) emitters[i].maxParticles = descriptions[i].maxParticles;
    Reset();
}

void ParticlesData_Z::ReleaseParticles() {
    for (ParticlesDataEle_Z& emitter : emitters) {
        if (gData.ParticlesMgr) gData.ParticlesMgr->ReleaseObject(emitter.pool);
        // Forgetting the handle keeps a later call, such as the destructor's, from releasing the
        // same entry again.
        emitter.pool = ParticlesManager_Z::None;
        emitter.spheres.Empty();
    }
}

void ParticlesData_Z::Reset() {
    ReleaseParticles();
    if (!gData.ParticlesMgr) return;
    // Registering anew gives each emitter an entry with room for its own maximum. Without a pool,
    // the handles stay None.
    for (ParticlesDataEle_Z& emitter : emitters)
        emitter.pool = gData.ParticlesMgr->RegisterObject(emitter.maxParticles);
}

void ParticlesData_Z::Draw(DrawInfo_Z& info) {
    // With no fade and full opacity there is nothing to change, and `info.alpha` keeps the
    // caller's value.
    if (fadeOut == 0 && fadeIn == 0 && color.a >= 1) return;
    info.alpha = DistanceFade_Z::GetShown(info, fadeOut * info.ParticlesFadeDist, fadeIn) * color.a;
}

NodeParticles_Z::NodeParticles_Z(const Node_Z* node) {
    const Particles_Z* shown = Particles_Z::Of(node);
    // Both pointers are set together or not at all, so GetNbEmitters needs to test only `object`.
    if (!shown || !node->GetObjectDatas()) return;
    object = shown;
    data = static_cast<ParticlesData_Z*>(node->GetObjectDatas());
}

s32 NodeParticles_Z::GetNbEmitters() const {
    return object ? Min(object->GetEmitters().GetSize(), data->GetEmitters().GetSize()) : 0;
}
