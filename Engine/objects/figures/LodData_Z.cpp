/*
 * Passes what is asked of one node's data on to its parts: colours go to the data of each level,
 * light and shadow go to the actor data. Load only reads links, and EndLoad brings them up to date
 * before the levels are used. Clone makes new data for the levels of another object, and
 * SetActorData then decides from that object's flags whether the copy gets actor data. The
 * functions that take two nodes look up the second node's data with Of and write to it.
 */
#include "LodData_Z.h"
#include "Lod_Z.h"
#include "Log_Z.h"
#include "Node_Z.h"

// The cast is valid because the node's object was found to be a Lod_Z; the data itself isn't
// checked. The result is also null when such a node has no data yet.
LodData_Z* LodData_Z::Of(const Node_Z* node) {
    return Lod_Z::Of(node) ? static_cast<LodData_Z*>(node->GetObjectDatas()) : nullptr;
}

// Skips levels without data and leaves out the shadow. Data that two levels share is visited once
// for each of them, so `visit` must bear being repeated on the same data.
template <class Visit>
void LodData_Z::ForEachLevel(Visit visit) const {
    for (const Link_Z<ObjectDatas_Z>& level : levels)
        if (ObjectDatas_Z* data = level.Get()) visit(*data);
}

// ---- Lifecycle

/// Object data, data of the levels, data of the shadow, a byte that says whether actor data follow.
void LodData_Z::Load(DataReader_Z& in) {
    ObjectDatas_Z::Load(in);
    LoadArray(in, levels, 4);
    shadow.Load(in);
    actor.reset(in.U8() ? new ActorData_Z : nullptr);
    if (actor) actor->Load(in);
    // After a failed read the parts can be half filled. They are dropped together, so that EndLoad
    // finds no links or actor data from a broken file.
    if (!in.IsFailed()) return;
    levels.Flush();
    shadow = {};
    actor.reset();
}

void LodData_Z::EndLoad() {
    ObjectDatas_Z::EndLoad();
    if (actor) actor->EndLoad();
    const auto update = [&](Link_Z<ObjectDatas_Z>& link) {
        link.Update();
        // The kind can be tested only after the link is updated. Calls such as SetDfltColor go
        // down into each level, so a level of this same kind would make them recurse, without end
        // if it led back here.
        if (!IsOfKind(link.GetHandle(), LinkKind<LodData_Z>())) return;
        LogLine("%s: a level of detail has levels of its own, and is left out", GetDebugName());
        link = {};
    };
    for (Link_Z<ObjectDatas_Z>& level : levels) update(level);
    update(shadow);
}

bool LodData_Z::MarkHandles() {
    if (!ObjectDatas_Z::MarkHandles()) return false;
    for (const Link_Z<ObjectDatas_Z>& level : levels) level.MarkHandles();
    shadow.MarkHandles();
    return true;
}

ObjectDatas_ZHdl LodData_Z::Clone(const Object_ZHdl& object) {
    const Handle_Z<LodData_Z> handle(ObjectDatas_Z::Clone(object));
    LodData_Z* copy = handle.Get();
    const Object_Z* owner = object.Get();
    // The base class has already made the copy, so an early return still hands it out, but without
    // data for levels or shadow. The geometry type has to be tested before the cast to Lod_Z
    // below.
    if (!copy || !owner || owner->GetGeometryType() != LOD_Z || !copy->levels.SetSize(levels.GetSize())) return handle;
    const auto& lod = static_cast<const Lod_Z&>(*owner);

    // Neighbouring levels can have the same data, and the shadow can have that of a level. They then share it in the
    // copy, too.
    for (s32 i = 0; i < levels.GetSize(); ++i) {
        // With level data A, A, B and shadow data B, level 0 gets a clone of A, level 1 shares it,
        // level 2 gets a clone of B, and the shadow takes that one. Only direct neighbours are
        // compared: A, B, A gives three clones.
        if (i > 0 && levels[i].GetHandle() == levels[i - 1].GetHandle())
            copy->levels[i] = copy->levels[i - 1];
        else if (ObjectDatas_Z* data = levels[i].Get())
            copy->levels[i] = data->Clone(lod.GetLevelHandle(i));
        if (levels[i].GetHandle() == shadow.GetHandle() && !copy->shadow.Get()) copy->shadow = copy->levels[i];
    }
    // Reached with an empty shadow only if no level passed its clone on, so the shadow's data is
    // cloned for the shadow object itself.
    if (shadow.Get() && !copy->shadow.Get()) copy->shadow = shadow.Get()->Clone(lod.GetShadowObject());
    copy->SetActorData(&lod);
    return handle;
}

void LodData_Z::SetActorData(const Lod_Z* lod) {
    if (!lod->HasFlag(ObjectFlag::IsActor)) return;
    EnableFlag(ObjectDataFlag::DrawsItself);
    // Both flags are needed to go without actor data. An actor that has just one of them still
    // gets it, and DrawsItself is set in either case.
    if (lod->HasFlag(ObjectFlag::KeepsLight) && lod->HasFlag(ObjectFlag::NoReceivers)) return;
    actor.reset(new ActorData_Z);
    if (actor) actor->Flags = lod->GetFlag();
}

// ---- Colour

void LodData_Z::SetDfltColor(const Color& c) {
    ObjectDatas_Z::SetDfltColor(c);
    ForEachLevel([&](ObjectDatas_Z& level) { level.SetDfltColor(c); });
}

void LodData_Z::SetDfltColorNoAlpha(const Color& c) {
    ObjectDatas_Z::SetDfltColorNoAlpha(c);
    ForEachLevel([&](ObjectDatas_Z& level) { level.SetDfltColorNoAlpha(c); });
}

void LodData_Z::SetDfltColorAlpha(f32 alpha) {
    ObjectDatas_Z::SetDfltColorAlpha(alpha);
    ForEachLevel([&](ObjectDatas_Z& level) { level.SetDfltColorAlpha(alpha); });
}

// ---- Light

bool LodData_Z::SetLightingData(Node_Z* node, Node_Z* ground, f32 dt) {
    if (actor) actor->SetLightingData(node, ground, dt);
    return HasLighting();
}

bool LodData_Z::SetLightingData(const Vec3f& direction, const Vec3f& ambient, const Vec3f& lightColor) {
    if (actor) actor->SetLightingData(direction, ambient, lightColor);
    return HasLighting();
}

void LodData_Z::SetLightingData(const LightData_ZHdl& light) {
    if (!actor) return;
    EnableFlag(ObjectDataFlag::WasDrawn);
    actor->SetLightingData(light);
}

void LodData_Z::CopyLightningData(Node_Z* from, Node_Z* to) const {
    const LodData_Z* other = Of(to);
    // If either side lacks actor data, the node's light and fog aren't passed on either.
    if (!actor || !other || !other->actor) return;
    to->SetLight(from->GetLight());
    to->SetHFog(from->GetHFog());
    const LightValues_Z& values = actor->Light.Values;
    other->actor->LightSource = actor->LightSource;
    other->actor->SetLightingData(values.Direction, values.Ambient, values.Color);
}

// ---- Shadow and reflection

void LodData_Z::SetShadowData(Node_Z* node, const Vec3f& point, const ColLineResult_Z& ground, f32 radius) {
    if (actor) actor->SetShadowData(node, point, ground, radius);
}

void LodData_Z::UpdateShadowData(Node_Z* node, const Vec3f& point, f32 radius) {
    if (actor && node->HasFlag(NodeFlag::CastsShadow)) actor->UpdateShadowData(node, point, radius);
}

void LodData_Z::HeritReflectData(Node_Z* from, Node_Z* to) const {
    LodData_Z* other = Of(to);
    if (!other) return;
    const u32 reflections = flags & ObjectDataFlag::Reflections;
    // Replaces the reflection bits instead of adding to them, so `to` loses its reflections when
    // `from` has none. Its other flags stay.
    other->flags = (other->flags & ~ObjectDataFlag::Reflections) | reflections;
    if (!reflections || !actor || !other->actor) return;

    other->actor->ShadowNormal = actor->ShadowNormal;
    Vec3f ground = to->GetWorldTranslation();
    // Only the height comes from `from`; x and z stay those of `to`. Without rotation or scale, a
    // local point at y = -1 under a node at height 5 gives 4. For `to` at (10, 7, 3) the ground is
    // then (10, 4, 3), which is (0, -3, 0) in its own space.
    ground.y = (from->GetWorldMatrix() * actor->LocalShadowPoint).y;
    other->actor->LocalShadowPoint = to->GetInverseWorldMatrix() * ground;
}

void LodData_Z::FlushShadowData() {
    if (actor) actor->FlushShadowData();
}
