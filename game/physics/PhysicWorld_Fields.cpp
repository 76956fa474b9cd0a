// Force fields: how they are added, what they do to a body, and how they end.
#include "EditorText_G.h"
#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"
#include "QueryMasks.h"
#include "World_Z.h"

/// A field that pushes has its full strength while its centre is at most this far from a body's surface.
constexpr f32 FullReach = 1;
constexpr f32 LeastShare = 0.01f;       ///< the least fraction of its strength that a field has within its radius
constexpr f32 ShortestDirection = 0.1f; ///< a field with a shorter direction pushes away from its centre

void PhysicWorld_G::AddForceField(Node_Z* source, const Vec3f& position, const Vec3f& direction, f32 strength,
                                  f32 lifetime, f32 radius, u32 fieldFlags) {
    // No field ends while the world is halted, so fields that last for one frame would pile up.
    if (lifetime <= 0 && IsHalted()) return;
    fieldFlags &= ~u32(FieldFlag::Directional);
    if (direction.GetNorm() > ShortestDirection) fieldFlags |= FieldFlag::Directional;
    const Sphere_Z reach(position, Max(radius, NoLength));
    Fields.Add(
        {reach, direction, strength, lifetime, source ? Node_ZHdl(source->GetHandle()) : Node_ZHdl(), fieldFlags});

    for (const PWorldGroup& company : Groups) {
        if (!SphereVsSphere(company.Bound, reach)) continue;
        for (const PWorldGroup::Member& member : company.Members) {
            PhysicObj_G& body = *member.body;
            if (SphereVsSphere({body.PositionValid ? body.State.Pos : body.GetPos(), body.Radius}, reach))
                body.WakeMe();
        }
    }
}

bool PhysicWorld_G::DoesTouchForceField(const Sphere_Z& sphere) const {
    for (const PForceField& field : Fields)
        if (SphereVsSphere(field.Reach, sphere)) return true;
    return false;
}

void PhysicWorld_G::GetForceFieldList(const Sphere_Z& sphere, DynArray_Z<s32, 4>& out) const {
    for (s32 i = Fields.GetFirst(); i; i = Fields.GetNext(i))
        if (SphereVsSphere(Fields[i].Reach, sphere)) out.Add(i);
}

void PhysicWorld_G::PForceField::Compete(const Sphere_Z& sphere, f32 mass, const PhysicObj_G* body,
                                         std::optional<FieldForce>& strongest) const {
    const Vec3f away = sphere.Centre - Reach.Centre;
    const f32 distance = away.GetNorm();
    f32 share;
    if (Strength < 0) {
        share = std::sqrt(Max(2 * (1 - distance / Reach.Radius), 0.0f));
    } else {
        const f32 beyond = Max((distance - sphere.Radius - FullReach) / Reach.Radius, 0.001f);
        share = 1 - beyond * beyond;
    }
    const f32 value = Max(share, LeastShare) * Strength * (Flags & FieldFlag::Magnet ? mass : 1);
    if ((strongest && Abs(value) <= strongest->value) || (body && !body->DoesTouchSphere(Reach))) return;

    Vec3f direction = Vec;
    if (!(Flags & FieldFlag::Directional)) {
        direction = away;
        if (Flags & FieldFlag::Lifts) direction.y = 2 * direction.y + 1;
        direction.Normalize();
    }
    strongest = FieldForce{direction * value, Reach.Centre + Shortened(away, Reach.Radius) * 0.5f, Abs(value),
                           Flags | (strongest ? strongest->flags : 0)};
}

std::optional<FieldForce> PhysicWorld_G::GetForceField(const Node_Z* self, const Sphere_Z& sphere, f32 mass,
                                                       const Node_Z* only) const {
    const IT_DYNBASE_G* item = AgentOf<IT_DYNBASE_G>(self);
    std::optional<FieldForce> strongest;
    for (const PForceField& field : Fields) {
        if (!SphereVsSphere(field.Reach, {sphere.Centre, sphere.Radius + FullReach})) continue;
        const Node_Z* source = field.Source.Get();
        if ((self && source == self) || (only && source != only)) continue;
        field.Compete(sphere, mass, item ? item->GetBody() : nullptr, strongest);
    }
    return strongest;
}

std::optional<FieldForce> PhysicWorld_G::GetForceFieldFromList(const PhysicObj_G& body,
                                                               std::span<const s32> list) const {
    const Sphere_Z sphere(body.State.Pos, body.Radius);
    std::optional<FieldForce> strongest;
    for (const s32 index : list)
        if (SphereVsSphere(Fields[index].Reach, sphere)) Fields[index].Compete(sphere, body.Mass, &body, strongest);
    return strongest;
}

/// In a thing's text, these words say how strong a field must be to set the thing on fire. Nothing catches fire yet,
/// because SendFireMessage does nothing. For a rigid body, the words also set its life (IT_DYNBASE_G.cpp).
static constexpr Words_G FireWords({{"MINPOWER"}, {"EXPLODAMAGE"}});

/// The number after one of these words; 0 when the text has none of them.
static f32 FireThreshold(const UserDefine_Z* text) {
    f32 threshold = 0;
    for (const EditorLine& line : EditorLines(text))
        for (const Word_G& word : FireWords)
            if (line.Is(word)) threshold = line.Number(1);
    return threshold;
}

void PhysicWorld_G::SpreadFire(const PForceField& field) {
    constexpr s32 MaxVolumes = 8;
    // A thing catches fire when this fraction of the field's strength is at least the thing's FireThreshold. For a
    // volume, the field's whole strength counts.
    constexpr f32 ShareOnThings = 0.1f;
    constexpr ColMasks ThingsAndMeshes = {ColKind::Lod | ColKind::Mesh | PrimitiveFlag::Solid,
                                          ColKind::Patches | ColKind::Walls};
    const World_Z* level = GetWorld();
    if (!level) return;

    ColLineResult_Z volumes[MaxVolumes];
    const s32 nbVolumes = level->GetCollisions(field.Reach, VEC3F_DOWN, 1, volumes, MaxVolumes, VolumeQuery);
    for (const ColLineResult_Z& hit : std::span(volumes, size_t(nbVolumes)))
        if (hit.Node->GetAgent().IsValid() && FireThreshold(hit.Node->GetUserDefine()) <= field.Strength)
            SendFireMessage();

    ColSphereResults things;
    level->GetCollisionSphere(field.Reach, things, ThingsAndMeshes);
    for (const ColSphereResult_Z& hit : things) {
        const Agent_Z* thing = AgentOf(hit.Node);
        if (!thing || !thing->IsKind(AgentKind::Flammable)) continue;
        const UserDefine_Z* text = hit.Node->GetUserDefine();
        if (FireThreshold(text ? text : GetObjectText(hit.Node)) <= ShareOnThings * field.Strength) SendFireMessage();
    }
}

void PhysicWorld_G::UpdateForceFields(f32 dt) {
    for (s32 i = Fields.GetFirst(), next; i; i = next) {
        next = Fields.GetNext(i);
        PForceField& field = Fields[i];
        if (std::exchange(field.IsNew, false) && (field.Flags & FieldFlag::Burns)) SpreadFire(field);
        field.TimeLeft -= dt;
        if (field.TimeLeft < 0) Fields.Remove(i);
    }
}
