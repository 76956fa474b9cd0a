/*
 * Keeps the light and the shadow spot of a moving node in step with the ground below it.
 * SetLightingData, called with the time step, blends from LightSource to the node's light and
 * writes the mixture into Light; Lightning then picks what a draw uses. SetShadowData stores a
 * ground hit and lists what can receive the shadow, and UpdateShadowData works from that stored
 * hit while the node moves on.
 */
#include "ActorData_Z.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "Node_Z.h"
#include "Surface_Z.h"
#include "SystemDatas_Z.h"

/// Node, object, data, elements.
void ShadowReceiver_Z::Load(DataReader_Z& in) {
    Node.Load(in);
    Object.Load(in);
    Data.Load(in);
    LoadArray(in, Elements, 4, &DataReader_Z::S32);
}

/// The fields from LocalShadowPoint to Flags, in the order of their declaration; 16 unused bytes; the flags and values
/// of Light; LightSource; Receivers.
void ActorData_Z::Load(DataReader_Z& in) {
    LocalShadowPoint = in.V3();
    ShadowSize = in.F32();
    ShadowPoint = in.V3();
    BlendTime = in.F32();
    ShadowNormal = in.V3();
    Flags = in.U32();
    in.Skip(16);
    Light.EnableFlag(in.U32());
    // Within braces the reads run from left to right, as the order in the data needs. Arguments of
    // a function call could be read in any order.
    Light.Values = {in.V3(), in.V3(), in.V3(), in.U32(), in.V3()};
    LightSource.Load(in);
    LoadArray(in, Receivers, 16);
}

void ActorData_Z::EndLoad() {
    LightSource.Update();
    for (ShadowReceiver_Z& receiver : Receivers) {
        receiver.Node.Update();
        receiver.Object.Update();
        receiver.Data.Update();
    }
}

// ---- Light

static LightData_Z* DefaultLight() { return gData.SystemDatas->GetDefaultLight().Get(); }

/// The direction from a node to the light.
static Vec3f Towards(const LightValues_Z& light, const Node_Z& node) {
    // A light without a position shines the same way everywhere; otherwise the direction depends
    // on where the node is.
    if (!(light.Flags & ObjectFlag::FromPosition)) return light.Direction;
    const Vec3f way = light.Position - node.GetWorldTranslation();
    const f32 distance = way.GetNorm();
    // A node that is practically at the light's position has no usable direction, and dividing by
    // the distance would give huge or undefined values.
    return distance < 1e-6f ? VEC3F_DOWN : way / distance;
}

// Ends a blend: the light becomes the current one, and its values replace the mixture.
void ActorData_Z::TakeLight(const LightData_Z& light) {
    BlendTime = 0;
    LightSource = LightData_ZHdl(light.GetHandle());
    SetLightingData(light.Values.Direction, light.Values.Ambient, light.Values.Color);
}

void ActorData_Z::SetLightingData(Node_Z* node, Node_Z* ground, f32 dt) {
    if (Flags & ObjectFlag::KeepsLight || !ground) return;
    // This changes the ground itself: it keeps the default light for later calls.
    if (!ground->GetLight()) ground->SetLight(DefaultLight());
    node->SetHFog(ground->GetHFog());
    LightData_Z* wanted = ground->GetLight();
    const LightData_Z* current = LightSource.Get();
    // Nothing is left to do only if the node's own light is the current one, too. If it differs, a
    // blend is still running and goes on, even when the node has come back to its old ground.
    if (!wanted || (wanted == current && node->GetLight() == current)) return;

    // Choose a new light only when no blend is running. A blend that has started is finished first, even if the node
    // moves on to other ground.
    if (!current || BlendTime == 0 || !node->GetLight()) node->SetLight(wanted);
    BlendTime += dt;
    if (!current || BlendTime >= BlendDuration) return TakeLight(*node->GetLight());

    const LightValues_Z &from = current->Values, &to = node->GetLight()->Values;
    // The old light comes last, so its position stays when both lights have one.
    for (const LightValues_Z* light : {&to, &from})
        if (light->Flags & ObjectFlag::FromPosition) Light.Values.Position = light->Position;
    // After 0.1 of the 0.2 seconds the part is 0.5, halfway between the two lights.
    const f32 part = BlendTime / BlendDuration;
    // Turning from one direction to the other keeps the length at 1; mixing the two vectors would
    // shorten them on the way.
    const Quat turn = Slerp(Quat(VEC3F_FRONT, Towards(from, *node)), Quat(VEC3F_FRONT, Towards(to, *node)), part);
    SetLightingData(turn * VEC3F_FRONT, from.Ambient + (to.Ambient - from.Ambient) * part,
                    from.Color + (to.Color - from.Color) * part);
}

void ActorData_Z::SetLightingData(const Vec3f& direction, const Vec3f& ambient, const Vec3f& color) {
    Light.Values.Direction = direction;
    Light.Values.Ambient = ambient;
    Light.Values.Color = color;
}

void ActorData_Z::SetLightingData(const LightData_ZHdl& light) {
    if (!(Flags & ObjectFlag::KeepsLight)) LightSource = light;
}

// Without a current light the draw keeps the light it has, or gets the default. If its light isn't
// the current one, as during a blend, it gets the values in Light. `info.light` may then point
// into this object, which must outlive the draw.
void ActorData_Z::Lightning(DrawInfo_Z& info) {
    if (info.flags & DrawFlag::NoLighting) return;
    const LightData_Z* source = LightSource.Get();
    if (!source) {
        if (!info.light) info.light = DefaultLight();
    } else if (source != info.light) {
        info.light = &Light;
    } else if (source->Values.Flags & ObjectFlag::FromPosition) {
        // The direction is computed for each draw, because it changes as the node moves around the
        // light.
        Light.Values.Direction = Towards(source->Values, *info.node);
        info.light = &Light;
    }
}

// ---- Shadow

/// Lists the patch that was hit and its neighbours, but only those that are near the shadow and can show one.
static void ListPatches(const ColLineResult_Z& ground, const Sphere_Z& shadow, DynArray_Z<s32>& out) {
    constexpr u32 WithoutShadow = PrimitiveFlag::Liquid | PrimitiveFlag::Unshaded | PrimitiveFlag::Thin;
    // The cast relies on the caller having checked that the geometry is a surface.
    const auto& surface = static_cast<const Surface_Z&>(*ground.Object);
    if (u32(ground.Index) >= u32(surface.GetPatches().GetSize())) return;
    const auto offer = [&](s32 index) {
        const Patch& patch = surface.GetPatches()[index];
        if (const Material_Z* material = patch.Material.Get(); material && material->GetColFlag() & WithoutShadow)
            return;
        const Sphere_Z around = ground.Node->GetWorldMatrix() * patch.Sphere;
        const Vec3f way = around.Centre - shadow.Centre;
        // Only the distance across the ground counts, not the height. With radii of 3 and 4 the
        // centres must be less than 5 apart, as 9 + 16 = 25.
        if (way.x * way.x + way.z * way.z < around.Radius * around.Radius + shadow.Radius * shadow.Radius)
            out.Add(index);
    };
    offer(ground.Index);
    for (u16 neighbour : surface.GetNeighbours(surface.GetPatches()[ground.Index])) offer(neighbour);
}

void ActorData_Z::PlaceShadow(Node_Z* node, const Vec3f& point, f32 radius) {
    constexpr f32 FadeHeight = 5, SmallestPart = 0.5f;
    const f32 height = Clamp(point.y - ShadowPoint.y, 0.0f, FadeHeight);
    // At a height of 1 the size is 0.8 of the radius. From 2.5 upwards it stays at half.
    ShadowSize = radius * Max(1 - height / FadeHeight, SmallestPart);
    LocalShadowPoint = node->GetInverseWorldMatrix() * ShadowPoint;
}

void ActorData_Z::SetShadowData(Node_Z* node, const Vec3f& point, const ColLineResult_Z& ground, f32 radius) {
    ShadowPoint = Vec3f(ground.Point);
    ShadowNormal = Vec3f(ground.Normal);
    // PlaceShadow reads ShadowPoint, so the point of the hit must be stored before this call.
    PlaceShadow(node, point, radius);
    node->EnableFlag(NodeFlag::CastsShadow);
    // Without receivers the spot and size are still set, but UpdateShadowData leaves them alone
    // from then on.
    if (Flags & ObjectFlag::NoReceivers || !Receivers.SetSize(1, true)) return Receivers.Empty();

    const auto handleOf = [](const BaseObject_Z* object) { return object ? object->GetHandle() : BaseObject_ZHdl(); };
    ShadowReceiver_Z& receiver = Receivers[0];
    receiver.Node = Node_ZHdl(handleOf(ground.Node));
    receiver.Object = Object_ZHdl(handleOf(ground.Object));
    receiver.Data = ObjectDatas_ZHdl(handleOf(ground.ObjectData));
    receiver.Elements.Empty();

    if (ground.Flags & (ColKind::MeshBoxes | ColKind::LodBoxes)) {
        if (!(ground.Flags & PrimitiveFlag::Unshaded)) receiver.Elements.Add(ground.Index);
    } else if (ground.Node && ground.Object && ground.Object->GetGeometryType() == SURFACE_Z) {
        // Uses the full radius, not ShadowSize, so the list doesn't depend on the node's height.
        ListPatches(ground, {ShadowPoint, radius}, receiver.Elements);
    }
}

void ActorData_Z::UpdateShadowData(Node_Z* node, const Vec3f& point, f32 radius) {
    if (!Receivers.IsEmpty()) PlaceShadow(node, point, radius);
}
