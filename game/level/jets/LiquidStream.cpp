/*
 * Simulates one jet from its node's text to its drawn ribbons. InitFromUserDefine has to come
 * before CreateParticles, which takes the size of the ring of drops and the number of splashes
 * from the settings. Each Update then emits the drops that are due, moves the living ones, and
 * lets each impact wash the node it hit and play splashes. Emit takes a remainder by the size of
 * the ring, so it must not run for an empty one; CountDue ensures this by answering 0.
 */
#include "LiquidStream.h"
#include "DrawInfo_Z.h"
#include "GameParticleMgr_G.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "Keywords_G.h"
#include "LiquidFlow_G.h"
#include "ParticlesAgent_Z.h"
#include "Queries_G.h"
#include "Random_Z.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"
#include "Trigo_Z.h"
#include "World_Z.h"

namespace {

constexpr s32 MaxParticles = 4096, MaxSplashes = 256;

// The field is a template argument, so each instance is a plain function that fits into the
// keyword table.
template <f32 LiquidSettings::*Field>
void ReadNumber(LiquidSettings& jet, const EditorLine& line) {
    jet.*Field = line.Number(1);
}

using Jet = LiquidSettings;
constexpr Keyword<Jet> JetWords[] = {
    {"NBPARTICULES", [](Jet& jet, const EditorLine& line) { jet.nbParticles = line.Int(1); }, Takes::Number},
    {"NBFXCOLLIDE", [](Jet& jet, const EditorLine& line) { jet.nbSplashes = line.Int(1); }, Takes::Number},
    {"TEXTURE", [](Jet& jet, const EditorLine& line) { jet.texture = line.Name(1); }, Takes::HudPicture},
    {"COLLIDABLE", ReadNumber<&Jet::collidable>, Takes::Number},
    {"SPEED", ReadNumber<&Jet::speed>, Takes::Number},
    {"GRAVITY", ReadNumber<&Jet::gravity>, Takes::Number},
    {"TIMEBETWEENSUB", ReadNumber<&Jet::timeBetweenSamples>, Takes::Number},
    {"FROTTEMENT", ReadNumber<&Jet::friction>, Takes::Number},
    {"SIZESTART", ReadNumber<&Jet::startSize>, Takes::Number},
    {"SIZEEND", ReadNumber<&Jet::endSize>, Takes::Number},
    {"RAYONDISPERSION", ReadNumber<&Jet::spreadRadius>, Takes::Number},
    {"ANGLEDISPERSION", ReadNumber<&Jet::spreadAngle>, Takes::Number},
    {"LIFETIME", ReadNumber<&Jet::lifetime>, Takes::Number},
    {"RANDOMSPEED", ReadNumber<&Jet::randomSpeed>, Takes::Number},
    {"RANDOMSIZE", ReadNumber<&Jet::randomSize>, Takes::Number},
};

/// Reads the node's text. If a keyword has several lines, the first one counts.
void ReadSettings(const Node_Z& nozzle, Jet& jet) {
    for (const Keyword<Jet>& keyword : JetWords) {
        const auto line = EXT_Getparameter(&nozzle, keyword);
        if (line && line->Has(1))
            keyword.apply(jet, *line);
        else if (line)
            LogLine("Jet %s: %s lacks its value", nozzle.GetDebugName(), keyword.text);
    }
}

/// `seconds` as a fraction of a drop's lifetime; at most 1.
f32 ShareOfLifetime(f32 seconds, const Jet& jet) { return seconds < jet.lifetime ? seconds / jet.lifetime : 1; }

} // namespace

// ---- A drop

Vec3f LiquidPart::Sample::Accelerate(f32 dt, const LiquidSettings& jet) {
    // Drag builds up against the motion from step to step. The new velocity is used for the same
    // step: from rest, with gravity 9.81 and a `dt` of 0.1, the velocity becomes 0.981 and the
    // sample falls 0.0981.
    drag -= velocity * dt * jet.friction;
    velocity += (drag + VEC3F_DOWN * jet.gravity) * dt;
    return velocity * dt;
}

bool LiquidPart::Update(f32 dt, const LiquidSettings& jet, const World_Z& world, ColLineResult_Z& hit) {
    age += dt;
    while (nbStarted < NbSamples && age >= f32(nbStarted + 1) * jet.timeBetweenSamples) ++nbStarted;
    // Sample i starts at the age i * timeBetweenSamples, so with 0.1 the sample 3 starts at 0.3
    // seconds. The loop leaves out sample 0, because only that one is tested for collisions,
    // below.
    for (s32 i = 1; i < nbStarted; ++i) samples[i].position += samples[i].Accelerate(dt, jet);
    if (stopped) {
        // After the impact the other samples flow on. The drop ends once sample 1 has passed
        // behind the plane of the surface; if that sample hasn't started yet, the drop waits for
        // it.
        alive = nbStarted == 1 || (samples[1].position - hitPoint) * hitNormal >= 0;
        return false;
    }

    Sample& head = samples[0];
    const Vec3f next = head.position + head.Accelerate(dt, jet);
    // A position that is no longer finite ends the drop before it can reach the collision query.
    alive = std::isfinite(next.GetNorm2());
    stopped = alive && collides && world.GetCollisionLines({head.position, next}, hit, AnySolidQuery);
    if (stopped)
        hitPoint = Vec3f(hit.Point), hitNormal = Vec3f(hit.Normal);
    else
        head.position = next;
    return stopped;
}

void LiquidPart::Draw(const DrawInfo_Z& info, const LiquidSettings& jet) const {
    constexpr Color Water = {COLOR_GREY.r, COLOR_GREY.g, COLOR_GREY.b, 0.99f};
    // A ribbon needs two points; this also keeps the divisor nbStarted - 1 above 0.
    if (!alive || nbStarted < 2) return;
    // With sizes 0.1 and 0.2 and a lifetime of 1.2, a drop of age 0.6 is 0.15 wide, times its own
    // factor.
    const f32 size = sizeFactor * (jet.startSize + ShareOfLifetime(age, jet) * (jet.endSize - jet.startSize));

    Vertex3D strip[2 * NbSamples];
    for (s32 i = 0; i < nbStarted; ++i) {
        // The drop's ribbon runs through its samples, which leave the nozzle one after the other. Its direction here
        // leads from the sample `from` to the next one, which may still be at the starting point.
        const s32 from = Min(i, NbSamples - 2);
        const Vec3f point = info.worldToCamera * samples[i].position;
        // In camera space, `point` is also the line of sight. The cross product is at right angles
        // to it and to the ribbon, so the ribbon turns its width to the camera.
        Vec3f side = point ^ info.worldToCamera.MulWithoutTrans(samples[from + 1].position - samples[from].position);
        side.Normalize();
        side *= size / 2;
        const f32 along = f32(i) / f32(nbStarted - 1);
        strip[2 * i] = {point - side, 1, Water, {0, along}};
        strip[2 * i + 1] = {point + side, 1, Water, {1, along}};
    }
    // The count is in triangles: 5 samples give 10 vertices and 2 * 4 = 8 triangles.
    gData.MainRdr->DrawStrip(strip, u32(2 * (nbStarted - 1)));
}

// ---- Splashes

void LiquidStream::Splashes::Create(Game_Z& game, const Name_Z& effect, s32 count) {
    // An effect that can't be created is left out, so there may be fewer than `count`.
    // PlayParticles therefore goes by the real size.
    for (s32 i = 0; i < count; ++i)
        if (const ParticlesAgent_ZHdl agent = GameParticleMgr_G::CreateResting(game, effect); agent.IsValid())
            agents.Add(agent);
}

void LiquidStream::Splashes::PlayParticles(const Vec3f& position, const Quat& rotation) {
    if (agents.IsEmpty()) return;
    last = (last + 1) % agents.GetSize();
    ParticlesAgent_Z* agent = agents[last].Get();
    if (!agent) return;
    GameParticleMgr_G::Wake(*agent);
    agent->SetPosAndRot(position, rotation);
    agent->Replay();
}

// ---- The jet

void LiquidStream::TellWords(WordList_G& words) { words.Add(JetWords); }

void LiquidStream::InitFromUserDefine(const Node_Z& nozzle) {
    node = Node_ZHdl(nozzle.GetHandle());
    ReadSettings(nozzle, settings);
    // The cast turns a negative number into a huge one, so one comparison rejects both: -1 becomes
    // 4294967295.
    if (u32(settings.nbParticles) > MaxParticles || u32(settings.nbSplashes) > MaxSplashes) {
        LogLine("Jet %s: it can't have %d drops and %d splashes", nozzle.GetDebugName(), settings.nbParticles,
                settings.nbSplashes);
        settings = {};
    }
    if (settings.texture.IsNull()) return;
    if (const MaterialAnim_Z* found = gData.SystemDatas->GetMaterialByName(settings.texture).Get())
        material = found->GetMaterial();
    if (Material_Z* picture = material.Get())
        picture->EnableRenderFlag(RenderFlag::TwoSided);
    else
        LogLine("Jet %s: its TEXTURE is in no library", nozzle.GetDebugName());
}

void LiquidStream::CreateParticles(Game_Z& game) {
    particles.SetSize(settings.nbParticles);
    jetSplashes.Create(game, Name_Z("FX_SPLASHJET"), settings.nbSplashes);
    dirtSplashes.Create(game, Name_Z("FX_SPLASHDIRT"), settings.nbSplashes);
}

void LiquidStream::DeleteSplashes(Game_Z& game) {
    for (Splashes* kind : {&jetSplashes, &dirtSplashes}) {
        for (const ParticlesAgent_ZHdl& agent : kind->agents) game.DeleteAgentOfSystemObject(agent);
        // Without agents PlayParticles does nothing, and a second call here deletes nothing twice.
        kind->agents.Flush();
    }
}

const Node_Z* LiquidStream::GetNode() const { return node.Get(); }

s32 LiquidStream::CountDue(f32 dt) const {
    constexpr f32 LeastChance = 0.01f;
    // Fills the ring about once per lifetime. With 100 drops, a lifetime of 1.2 and a `dt` of
    // 0.024, 2 drops are due; with 0.03 it is 2.5, so 2 drops and a third in half of the cases.
    // However long the frame, the number never exceeds the size of the ring.
    const f32 due = f32(particles.GetSize()) * ShareOfLifetime(dt, settings);
    const s32 whole = TruncToS32(due);
    const f32 chance = due - f32(whole);
    return chance > LeastChance && Random() < chance ? whole + 1 : whole;
}

void LiquidStream::Emit(const Node_Z& nozzle) {
    constexpr f32 FullTurn = 6.28f;
    const Vec3f axis = nozzle.GetWorldRotation() * VEC3F_FRONT;
    Vec3f u, v;
    axis.Get2OrthoVector(u, v);

    // Drops that start farther from the axis leave at a wider angle.
    const f32 farOut = Random(), angle = FullTurn * Random();
    const Vec3f outwards = u * O_Sin(angle) + v * O_Cos(angle);
    // The tangent tilts the axis by just this angle: with a spreadAngle of 0.1 and a `farOut` of
    // 0.5, by 0.05 radians.
    Vec3f direction = axis + outwards * O_Tan(settings.spreadAngle * farOut);
    direction.CNormalize();
    const LiquidPart::Sample start = {nozzle.GetWorldTranslation() + outwards * settings.spreadRadius * farOut,
                                      direction * settings.speed * (1 + settings.randomSpeed * Random())};

    // The next slot holds the oldest drop, which is overwritten even if it is still alive. This is
    // what ends a drop that hits nothing.
    lastParticle = (lastParticle + 1) % particles.GetSize();
    LiquidPart& drop = particles[lastParticle];
    // The assignment also resets age, `stopped` and `nbStarted` from the slot's previous drop.
    drop = {.alive = true, .sizeFactor = 1 + settings.randomSize * Random()};
    drop.collides = Random() < settings.collidable;
    // All samples get the same start, so they follow the same path and differ only in when they
    // set off.
    for (LiquidPart::Sample& sample : drop.samples) sample = start;
}

void LiquidStream::Update(f32 dt, LiquidFlow_G& flow) {
    constexpr f32 WaterOfRing = 100;
    const World_Z* world = node.IsValid() ? node.Get()->GetWorld() : nullptr;
    // Once the node or its world is gone, the ring stays empty and nothing more is emitted until
    // CreateParticles sizes it again.
    if (!world) return particles.Flush();
    // Emitting comes before moving, so new drops already move in this frame.
    for (s32 due = CountDue(dt); due > 0; --due) Emit(*node.Get());

    for (LiquidPart& drop : particles) {
        ColLineResult_Z hit;
        // Update answers true only in the frame of the impact, so a drop washes and splashes just
        // once.
        if (!drop.alive || !drop.Update(dt, settings, *world, hit)) continue;
        const Quat tilt(VEC3F_UP, drop.hitNormal);
        // In a jet of 50 drops each hit adds 2, so a node with WASHED 10 vanishes at the fifth
        // hit. The water splash below plays in either case, the dirt splash only for a washable
        // node.
        if (hit.Node && flow.Wash(*hit.Node, WaterOfRing / f32(particles.GetSize())))
            dirtSplashes.PlayParticles(drop.hitPoint, tilt);
        jetSplashes.PlayParticles(drop.hitPoint, tilt);
    }
}

void LiquidStream::Draw(const DrawInfo_Z& info) const {
    gData.MainRdr->SetActiveMaterial(material.Get());
    for (const LiquidPart& drop : particles) drop.Draw(info, settings);
}
