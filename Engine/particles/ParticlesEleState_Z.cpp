/*
 * Runs one emitter step by step: Update checks the clock, lets DoEmit take new particles from the
 * shared pool, then lets Move age, move and bounce them all. The particles stay in the pool, in a
 * list reached through `live.pool`; the state itself keeps only the clock, the births still owed
 * and a count. Move rebuilds that count and the spheres around the particles from the list. Curves
 * are sampled at a time from 0 to 1, and their values multiply the emitter's numbers.
 */
#include "ParticlesEleState_Z.h"
#include "Globals_Z.h"
#include "ParticlesManager_Z.h"
#include "Random_Z.h"
#include "Trigo_Z.h"

namespace {
constexpr s16 None = ParticlesManager_Z::None;

// ---- Curves

constexpr f32 FullColor = 255;
constexpr Vec3f White = {FullColor, FullColor, FullColor};

struct EmitterFactors {
    f32 life, speed;
    EmitterFactors(const ParticlesEle_Z& emitter, f32 t) {
        // Without keys both factors are 1, so the emitter's own numbers apply unchanged. The other
        // factor structs work alike.
        const Vec2f v = emitter.emitterCurve.GetValueOr(t, VEC2F_ONE);
        life = v.x, speed = v.y;
    }
};
struct EmissionFactors {
    f32 size, spin, rate, gravity;
    EmissionFactors(const ParticlesEle_Z& emitter, f32 t) {
        const Vec4f v = emitter.emissionCurve.GetValueOr(t, {1, 1, 1, 1});
        size = v.x, spin = v.y, rate = v.z, gravity = v.w;
    }
};
struct ParticleFactors {
    f32 width, spin, speed, alpha;
    ParticleFactors(const ParticlesEle_Z& emitter, f32 t) {
        const Vec4f v = emitter.particleCurve.GetValueOr(t, {1, 1, 1, 1});
        width = v.x, spin = v.y, speed = v.z, alpha = v.w;
    }
};

/// `amount` divided by `seconds`; 0 for 0 seconds, so that a curve that runs over no time stays at its first value.
f32 PerSecond(f32 amount, f32 seconds) { return seconds > 0 ? amount / seconds : 0; }

// ---- Shapes: where a particle starts, and in which direction

struct Start {
    Vec3f position, direction;
};

/// A random number from -1 to 1.
f32 Spread() { return 2 * (Random() - 0.5f); }

Start FromCone(f32 tilt, f32 tiltSpread, f32 heading, f32 headingSpread) {
    Vec2f polar, azimuth;
    O_SinCos(polar, -(tilt + tiltSpread * Spread()));
    O_SinCos(azimuth, heading + headingSpread * Spread());
    // The direction has length 1 by construction. With a tilt of 0 and no spread, the sine is 0
    // and the cosine 1, which gives (0, 1, 0), straight up.
    return {VEC3F_NULL, {azimuth.y * polar.x, polar.y, azimuth.x * polar.x}};
}

Start FromRectangle(f32 halfDepth, f32 halfWidth) {
    const f32 x = Spread() * halfWidth;
    return {{x, 0, Spread() * halfDepth}, VEC3F_UP};
}

Start FromDisc(f32 radius, f32 aimHeight, f32 aimRadius) {
    Vec2f angle;
    O_SinCos(angle, Pi * Spread());
    const Vec3f outwards = Vec3f(angle.y, 0, angle.x) * Spread();
    // The same `outwards` serves both discs, so a particle aims at the matching point of the
    // second one. With radius 1, aim height 2, aim radius 3 and `outwards` (0.5, 0, 0), it starts
    // at (0.5, 0, 0) and heads along (1, 2, 0), through (1.5, 2, 0).
    Start start = {outwards * radius, outwards * (aimRadius - radius) + VEC3F_UP * aimHeight};
    start.direction.Normalize();
    return start;
}

Start FromShape(const ParticlesEle_Z& emitter) {
    const f32* shape = emitter.shape;
    // Disc wins when both flags are set; with neither, the shape is a cone.
    if (emitter.HasFlag(EmitterFlag::Disc)) return FromDisc(shape[0], shape[1], shape[2]);
    if (emitter.HasFlag(EmitterFlag::Rectangle)) return FromRectangle(shape[0], shape[2]);
    return FromCone(shape[0], shape[1], shape[2], shape[3]);
}

// ---- One particle

/// The values that all particles born in the same step share. `t` is the part of the emitter's duration that has
/// passed, from 0 to 1.
_ParticleElement_Z Newborn(const ParticlesEle_Z& emitter, f32 t, f32 scale) {
    const EmissionFactors emission(emitter, t);
    const f32 variation = emitter.variation / 100;
    // A variation of 40 gives a factor from 0.6 to 1. It scales amplitude and period alike.
    const f32 wobble = (1 - variation) + variation * Abs(Spread());
    _ParticleElement_Z born{};
    born.life = EmitterFactors(emitter, t).life * emitter.life;
    // A life of 0 gives 0 here, which holds the particle's curves at their start.
    born.inverseLife = PerSecond(1, born.life);
    // Divided by 255 twice, because Advance multiplies by a tint that also goes up to 255: 255 /
    // 65025 * 255 = 1.
    born.baseColor = emitter.emissionColorCurve.GetValueOr(t, White) / (FullColor * FullColor);
    born.baseWidth = scale * emitter.width * emission.size;
    born.baseHeight = scale * emitter.height * emission.size;
    born.spin = emission.spin * emitter.spin;
    born.gravity = emission.gravity * emitter.gravity;
    born.wobbleAmplitude = wobble * emitter.wobbleAmplitude * scale;
    born.wobbleFrequency = PerSecond(2 * Pi, wobble * emitter.wobblePeriod);
    return born;
}

void Advance(_ParticleElement_Z& p, const ParticlesEle_Z& emitter, f32 dt) {
    // Uses the age before this step, so a newborn is first shown with the start values of its
    // curves.
    const f32 t = p.age * p.inverseLife;
    const ParticleFactors now(emitter, t);
    const Vec3f tint = emitter.colorCurve.GetValueOr(t, White);
    p.color = {p.baseColor.x * tint.x, p.baseColor.y * tint.y, p.baseColor.z * tint.z};
    p.alpha = now.alpha;
    p.width = p.baseWidth * now.width;
    p.height = p.baseHeight * emitter.heightCurve.GetValueOr(t, 1.0f);

    p.age += dt;
    p.position += p.velocity * (dt * now.speed);
    // The fall speed grows before it is applied: with gravity 10 and a step of 0.1 it becomes 1,
    // and the particle drops 0.1 in that same step. The speed curve doesn't scale the fall.
    p.fallSpeed += p.gravity * dt * emitter.gravityCurve.GetValueOr(t, 1.0f);
    p.position.y -= p.fallSpeed * dt;
    p.angle += p.spin * dt * now.spin;
}

/// Keeps a particle on the side of the plane that it came from. A particle that comes from the plane itself stays in
/// front of it.
void Bounce(_ParticleElement_Z& p, const Vec3f& from, const ParticlePlane_Z& plane, const ParticlesEle_Z& emitter) {
    constexpr f32 Clearance = 0.005f;
    const f32 before = plane.normal * (from - plane.point), after = plane.normal * (p.position - plane.point);
    const f32 side = before < 0 ? -1.0f : 1.0f;
    // Still on its own side, or moving parallel to the plane. Leaving here also keeps the division
    // below from dividing by 0.
    if (after * side > 0 || after == before) return;

    // Goes back to where the path crossed the plane, then slightly off it. With distances 2 before
    // and -1 after, that is 2/3 of the way.
    p.position = from + (p.position - from) * (before / (before - after)) + plane.normal * (side * Clearance);
    // The fall joins the velocity so that it bounces too. On a floor, with velocity (1, 0, 0),
    // fall speed 4, friction 0.9 and bounce 0.5, the velocity becomes (1, -4, 0) and then (0.9, 2,
    // 0).
    p.velocity.y -= p.fallSpeed;
    p.fallSpeed = 0;
    const Vec3f towards = plane.normal * (plane.normal * p.velocity);
    p.velocity = (p.velocity - towards) * emitter.friction - towards * emitter.bounce;
    p.bounced = true;
}

/// Divides the particles into groups, in the order of their list, and puts a sphere around each group.
class Grouping {
public:
    Grouping(ParticlesDataEle_Z& live, s16 maxParticles) : live(live), groupSize(SizeFor(maxParticles)) {}

    void Add(s16 item, const Vec3f& position) {
        // The first particle of a group sets both corners, so that nothing of the previous group's
        // box remains.
        if (group.count == 0) group.first = item, min = max = position;
        min = Min(min, position), max = Max(max, position);
        // The last group takes all particles that are left.
        if (++group.count == groupSize && live.spheres.GetSize() < ParticlesDataEle_Z::MaxSpheres - 1) Close();
    }
    void Close() {
        if (group.count == 0) return;
        group.Centre = (min + max) * 0.5f;
        // Half the diagonal of the box, so the sphere holds every position in the group. The sizes
        // of the particles aren't counted.
        group.Radius = (max - min).GetNorm() * 0.5f;
        live.spheres.Add(group);
        group.count = 0;
    }

private:
    /// The number of particles in a full group: a little more than an equal share.
    static s32 SizeFor(s16 maxParticles) {
        constexpr f32 AlmostOne = 0.99999f;
        // For 256 particles: 32 + 0.5 + 0.99999, cut to 33. Seven groups then hold 231, and the
        // last takes up to 25.
        return Max(TruncToS32(f32(maxParticles) / ParticlesDataEle_Z::MaxSpheres + 0.5f + AlmostOne), 1);
    }

    ParticlesDataEle_Z& live;
    s32 groupSize;
    ParticleSphere_Z group;
    Vec3f min = VEC3F_NULL, max = VEC3F_NULL;
};
} // namespace

// ---- The emitter

void ParticlesEleState_Z::Restart(const ParticlesEle_Z& emitter) {
    time = 0;
    // A burst owes a full second of births at once, which the next DoEmit pays out.
    owed = emitter.HasFlag(EmitterFlag::Burst) ? EmissionFactors(emitter, 0).rate * f32(emitter.rate) : 0;
}

void ParticlesEleState_Z::Resume(const ParticlesEle_Z& emitter) {
    stopped = false;
    // At time 0 this grants the burst. Later, the clock goes on from where it was, so an emitter
    // without Loop that is past its duration stops again at the next Update.
    if (time == 0) Restart(emitter);
}

void ParticlesEleState_Z::Update(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt) {
    if (time > emitter.duration) {
        if (!emitter.HasFlag(EmitterFlag::Loop))
            stopped = true;
        else if (emitter.HasFlag(EmitterFlag::Burst))
            Restart(emitter);
        else
            time = 0;
    }
    // A stopped emitter gives no births, but its living particles still move, and its clock runs
    // on.
    if (!stopped) DoEmit(emitter, live, place, dt);
    if (nbLive > 0) Move(emitter, live, place, dt);
    time += dt;
}

void ParticlesEleState_Z::DoEmit(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt) {
    const f32 t = PerSecond(time, emitter.duration);
    owed += EmissionFactors(emitter, t).rate * f32(emitter.rate) * dt;
    // Whole particles are born and the fraction is kept: at 1.5 owed, one is born and 0.5 waits.
    // Exactly 1 still waits.
    if (owed <= 1) return;
    const s32 count = TruncToS32(owed);
    // Paid off before the pool is asked, so births that find no room are dropped, not made up
    // later.
    owed -= f32(count);

    const f32 speed = place.scale * emitter.speed * EmitterFactors(emitter, t).speed;
    _ParticleElement_Z born = Newborn(emitter, t, place.scale);
    if (color) born.baseColor = *color / (FullColor * FullColor);
    // Spreads the ages as if the births were spaced over the step: four births in 0.1 seconds get
    // ages 0, 0.025, 0.05 and 0.075. The first births of a burst share age 0.
    const f32 ageStep = emitter.HasFlag(EmitterFlag::Burst) && t == 0 ? 0 : dt / f32(count);

    ParticlesManager_Z& pool = *gData.ParticlesMgr;
    ParticlesManager_Z::Entry* entry = pool.UpdateObjectEntry(live.pool);
    for (s32 i = 0; entry && i < count; ++i) {
        const s16 item = pool.Take(*entry);
        if (item == None) break;
        ++nbLive;
        Start start = FromShape(emitter);
        if (!emitter.HasFlag(EmitterFlag::LocalSpace))
            start = {place.matrix * start.position, place.matrix.MulWithoutTrans(start.direction)};
        born.position = start.position;
        born.velocity = start.direction * speed;
        // The wobble goes sideways to the direction of flight. The velocity is already set, so
        // normalizing the direction here doesn't change the speed.
        if (Vec3f third; born.wobbleAmplitude > 0 && start.direction.CNormalize())
            start.direction.Get2OrthoVector(born.wobbleAxis, third);
        pool[item] = born;
        born.age += ageStep;
    }
}

void ParticlesEleState_Z::Move(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt) {
    live.spheres.Empty();
    // Cleared before the entry is looked up, so an emitter that has lost its particles can still
    // count as over.
    nbLive = 0;
    ParticlesManager_Z& pool = *gData.ParticlesMgr;
    ParticlesManager_Z::Entry* entry = pool.GetObjectEntry(live.pool);
    if (!entry) return;

    const bool isLocal = emitter.HasFlag(EmitterFlag::LocalSpace);
    // The planes are in world space, so particles in the node's space don't bounce.
    const bool bounces = !isLocal && emitter.HasFlag(EmitterFlag::Bounce);
    Grouping groups(live, emitter.maxParticles);
    for (s16 item = entry->used.first, next; item != None; item = next) {
        // Read before the item can go back to the pool, which takes it out of this list.
        next = pool.GetNext(item);
        _ParticleElement_Z& p = pool[item];
        // Tested before moving: with life 1 and steps of 0.4, a particle born at age 0 moves at 0,
        // 0.4 and 0.8, and is removed at 1.2.
        if (p.age > p.life) {
            pool.Return(*entry, item);
            continue;
        }
        const Vec3f from = p.position;
        Advance(p, emitter, dt);
        if (bounces)
            for (const ParticlePlane_Z& plane : place.planes) Bounce(p, from, plane, emitter);

        Vec3f drawn = p.position;
        // The wobble goes only into the drawn position, so it neither adds up over the steps nor
        // affects bounces.
        if (p.wobbleAmplitude > 0) drawn += p.wobbleAxis * (p.wobbleAmplitude * O_Sin(p.age * p.wobbleFrequency));
        p.drawnPosition = isLocal ? place.matrix * drawn : drawn;
        groups.Add(item, p.drawnPosition);
    }
    groups.Close();
    nbLive = entry->used.count;
}
