/*
 * Turns a node's live particles into textured quads, rebuilt in camera space each time the node is
 * drawn. Loading and cloning register one display list per emitter, and SetNbLists keeps those
 * handles in step with the emitters. Draw sets up lights, vertex layout and matrix once, then
 * DrawEmitter fills each list through a QuadWriter. Opaque lists are drawn at once, while blended
 * or fading ones are deferred.
 */
#include "ParticlesGCData_Z.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "GCParticlesManager_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "ParticlesManager_Z.h"
#include "Trigo_Z.h"
#include "packed_floats.h"

namespace {
GCParticlesManager_Z* GetLists() { return static_cast<GCParticlesManager_Z*>(gData.GCParticlesMgr); }

/// Writes the particles of one emitter as quads in the graphics processor's camera space, where -z is ahead.
class QuadWriter {
public:
    QuadWriter(const DrawInfo_Z& info, const ParticlesEle_Z& emitter, const Material_Z& material, u8* quads)
        : toCamera(info.worldToCamera), to(quads), tint((material.GetDiffuse() + material.GetEmissive()) * info.alpha),
          opacity(material.GetOpacity() * info.alpha),
          alongMotion(emitter.HasFlag(EmitterFlag::Flat) && emitter.HasFlag(EmitterFlag::AlongMotion)) {
        // Negates the z that the matrix gives, the translation's included, so a point 5 ahead of
        // the camera ends up at z = -5.
        for (auto& row : toCamera.m) row[2] = -row[2];
        if (emitter.HasFlag(EmitterFlag::Flat))
            axes = GetFlatAxes(VEC3F_RIGHT);
        else if (emitter.HasFlag(EmitterFlag::Upright))
            axes.height = toCamera.MulWithoutTrans(VEC3F_UP);
    }

    /// Writes one particle. False for a particle behind the camera, which is left out.
    bool Write(const _ParticleElement_Z& p) {
        const Vec3f centre = toCamera * p.drawnPosition;
        // Written this way round, the test also rejects NaN. `to` has not moved yet, so the next
        // particle takes the place.
        if (!(centre.z < 0)) return false;

        Axes own = axes;
        if (Vec3f heading = p.velocity; alongMotion && heading.CHNormalize()) own = GetFlatAxes(heading);
        if (p.angle != 0) {
            Vec2f turn;
            O_SinCos(turn, p.angle);
            // Turns both axes within their plane, so a flat quad stays flat. After a quarter turn,
            // height points where width did.
            own = {own.width * turn.y - own.height * turn.x, own.height * turn.y + own.width * turn.x};
        }
        const Vec3f right = own.width * (0.5f * p.width), up = own.height * (0.5f * p.height);
        const u32 color = ToByte(p.color.x * tint.x) << 24 | ToByte(p.color.y * tint.y) << 16 |
                          ToByte(p.color.z * tint.z) << 8 | ToByte(p.alpha * opacity);
        // The corners go round the quad from the top left. Each takes 24 bytes, so a quad takes
        // 96, and the order of position, colour and coordinates must match the layout of
        // DirectStreams.
        u8* next = WriteCorner(to, centre - right + up, color, 0, 0);
        next = WriteCorner(next, centre + right + up, color, 1, 0);
        next = WriteCorner(next, centre + right - up, color, 1, 1);
        to = WriteCorner(next, centre - right - up, color, 0, 1);
        return true;
    }

private:
    struct Axes {
        Vec3f width, height;
    };

    // Width is level and at right angles to the heading: (1, 0, 0) gives (0, 0, 1). Directions
    // must not pick up the camera's translation.
    Axes GetFlatAxes(const Vec3f& heading) const {
        return {toCamera.MulWithoutTrans({-heading.z, 0, heading.x}), toCamera.MulWithoutTrans(heading)};
    }
    static u32 ToByte(f32 channel) { return TruncToU8(255 * channel); }
    static u8* WriteCorner(u8* to, Vec3f position, u32 color, f32 u, f32 v) {
        to = storeFloat(storeFloat(storeFloat(to, position.x), position.y), position.z);
        return storeFloat(storeFloat(storeU32(to, color), u), v);
    }

    Mat4x4 toCamera;
    u8* to;
    Vec3f tint;
    f32 opacity;
    bool alongMotion;
    Axes axes = {VEC3F_RIGHT, VEC3F_UP};
};
} // namespace

// ---- Lifecycle

void ParticlesGCData_Z::EndLoad() {
    ParticlesData_Z::EndLoad();
    SetNbLists(GetEmitters().GetSize());
}

void ParticlesGCData_Z::CloneEle(const ParticlesEleArray& descriptions, const Sphere_Z& bounds) {
    ParticlesData_Z::CloneEle(descriptions, bounds);
    SetNbLists(GetEmitters().GetSize());
}

// Releases the old handles before it registers new ones, so a count of 0, as the destructor
// passes, just gives the lists back. Without a manager, the handles stay as they are.
void ParticlesGCData_Z::SetNbLists(s32 count) {
    GCParticlesManager_Z* manager = GetLists();
    if (!manager) return;
    for (DataManagerBase_Z::Hdl list : lists) manager->ReleaseObject(list);
    lists.SetSize(count);
    for (DataManagerBase_Z::Hdl& list : lists) list = manager->RegisterObject(1);
}

// ---- Drawing

void ParticlesGCData_Z::Draw(DrawInfo_Z& info) {
    ParticlesData_Z::Draw(info);
    if (info.alpha < MinDrawnAlpha) return;

    GCRenderer_Z& renderer = GetGCRenderer();
    info.chosenOmnis.Empty();
    renderer.SetLights(info, GetDfltColor());
    DirectStreams.SetVtxDesc();
    // The quads are in camera space already, so no further matrix may move them.
    renderer.SetIdentity();
    const NodeParticles_Z shown(info.node);
    for (s32 i = 0; i < Min(shown.GetNbEmitters(), lists.GetSize()); ++i)
        DrawEmitter(info, shown.object->GetEmitters()[i], i);
}

void ParticlesGCData_Z::DrawEmitter(DrawInfo_Z& info, const ParticlesEle_Z& emitter, s32 index) {
    Material_Z* material = emitter.material.Get();
    if (!material || material->GetCode() == MaterialCode::Invisible) return;
    ParticlesManager_Z& pool = *gData.ParticlesMgr;
    const ParticlesDataEle_Z& live = GetEmitters()[index];
    ParticleQuads_Z* list = pool.GetObjectEntry(live.pool) ? GetLists()->GetList(lists[index]) : nullptr;
    const s32 capacity = list ? list->Reserve(live.maxParticles) : 0;
    if (capacity == 0) return;

    GCRenderer_Z& renderer = GetGCRenderer();
    QuadWriter quads(info, emitter, *material, list->GetQuads());
    s32 count = 0;
    for (const ParticleSphere_Z& group : live.spheres) {
        ClipSphere_Z seen;
        if (!SphereVsFrustrum(info.camera->GetFrustrum(), info.worldToCamera, group, seen, 1)) continue;
        renderer.PushOrder(SortDepth(seen.sphere));
        // Follows the group's chain through the pool until the count, the chain or the room in the
        // list runs out. A particle behind the camera uses up a step but no quad.
        s16 item = group.first;
        for (s32 i = 0; i < group.count && item != pool.None && count < capacity; ++i, item = pool.GetNext(item))
            count += quads.Write(pool[item]);
    }
    if (count == 0) return;
    list->SetNbQuads(count);

    renderer.SetMaterial(material, GXChannelID::Lit);
    renderer.SetRenderContext(RenderContext::Textured);
    // An opaque material must be deferred as well while the object fades, since it is then
    // see-through.
    if (!material->HasRenderFlag(RenderFlag::Blend) && info.alpha >= 1) return list->Call();
    renderer.PushDo(TransparentGroupOf(material->GetRdrFlag()));
    renderer.PushDs(TransparentState);
    renderer.PushADraw(&DirectStreams, list);
}
