// What is below a mover: the ground that it moves along with, its shadow, and water.
#include "Lod_Z.h"
#include "ObjectMove_Z.h"
#include "QueryMasks.h"
#include "Surface_Z.h"
#include "World_Z.h"

// Sets the wanted position so that the body sphere rests on the ground. The node must still stand
// at `step.previous`, because the offset of the sphere is measured from there. Without ground the
// wanted position stays.
void ObjectMove_Z::SnapToGround(SeadZone_Z& zone, MoveStep_Z& step) const {
    constexpr f32 Reach = 5;
    const World_Z* world = GetWorld();
    Sphere_Z body;
    if (!world || !GetSphere(body, BodySphere)) return;
    const Vec3f offset = body.Centre - step.previous, up = VEC3F_UP * body.Radius;
    ColLineResult_Z ground;
    // The line begins at the top of the sphere. With radius 0.5, a centre 1 above the position and
    // ground at height 0, the wanted height becomes 0 - 1 + 0.5 = -0.5, which puts the centre at
    // 0.5.
    if (world->GetCollisionLines(zone, Segment_Z::Along(step.wanted + offset + up, VEC3F_DOWN, Reach), ground,
                                 SceneryGroundQuery))
        step.wanted = Vec3f(ground.Point) - offset + up;
}

// ---- The node that it moves along with

ObjectMoveCollNode_Z::ObjectMoveCollNode_Z(const ColLineResult_Z& hit, const Vec3f& offset)
    : worldPoint(hit.Point), patch(hit.Index), u(hit.U), v(hit.V), flags(hit.Flags) {
    // Without a node the link stays empty, which GetCollisionNodeDepl takes as no carrier.
    if (!hit.Node) return;
    node = Node_ZHdl(hit.Node->GetHandle());
    front = hit.Node->GetWorldRotation() * VEC3F_FRONT;
    // The points are kept in the carrier's own space. Multiplied by its later world matrix, they
    // show where the carrier has taken them.
    const Mat4x4& toLocal = hit.Node->GetInverseWorldMatrix();
    localPoint = toLocal * worldPoint;
    localOffsetPoint = toLocal * (worldPoint + offset);
}

bool ObjectMove_Z::FindCarrier(SeadZone_Z& zone, const Node_Z* moved, const Vec3f& position, const Sphere_Z& sphere,
                               ColLineResult_Z& ground) {
    constexpr f32 Below = 0.2f;
    constexpr ColMasks CarrierQuery = {ColKind::ChangingPatches | ColKind::LodCylinders | ColKind::LodBoxes |
                                           PrimitiveFlag::Solid,
                                       PrimitiveFlag::Liquid};
    const World_Z* world = moved ? moved->GetWorld() : nullptr;
    // Reaches a little below the position: with the centre 1 above it, the line is 1.2 long and
    // ends 0.2 below.
    const Segment_Z probe = Segment_Z::Along(position + sphere.Centre, VEC3F_DOWN, sphere.Centre.GetNorm() + Below);
    if (!world || !world->GetCollisionLines(zone, probe, ground, CarrierQuery) || !ground.Node) return false;

    // The line started at the sphere's centre, so its sideways offset is taken off to bring the
    // point below the position.
    ground.Point.x -= sphere.Centre.x;
    ground.Point.z -= sphere.Centre.z;
    // A node moves with its parent anyway, so an animated parent alone is no carrier. A node with
    // a skeleton counts in either case.
    const bool movesApart = ground.Node->HasFlag(NodeFlag::Animated) && ground.Node != moved->GetParent();
    return movesApart || ground.Node->HasFlag(NodeFlag::HasSkeleton);
}

// The link is made anew from the wanted position. The old one is dropped first, so a mover that
// has left its carrier isn't moved by it any longer.
void ObjectMove_Z::UpdateCollisionNode(SeadZone_Z& zone, const MoveStep_Z& step, const Sphere_Z& sphere) {
    EndCollisionNode(true);
    ColLineResult_Z ground;
    if (FindCarrier(zone, GetNode().Get(), step.wanted, sphere, ground)) InitLinkCollisionNode(ground, step.facing);
}

// A skeleton can deform the surface, so the point is then computed again from the patch and its
// coordinates. Otherwise the stored point holds. The caller must have checked that the carrier
// still exists.
Vec3f ObjectMoveCollNode_Z::GetLocalPoint() const {
    Node_Z* carrier = node.Get();
    Surface_Z* surface =
        flags & ColKind::ChangingPatches && carrier->HasFlag(NodeFlag::HasSkeleton) ? Surface_Z::Of(carrier) : nullptr;
    return surface ? surface->GetLocalCoordFromPatchIdAndUV(patch, {u, v}) : localPoint;
}

// Tells how far the carrier has moved the linked point since the link was made, and sets `turn` to
// how far its front has turned if the mover turns with it.
Vec3f ObjectMove_Z::GetCollisionNodeDepl(const Vec3f& position, MoveStep_Z& step) {
    turn = QUAT_NULL;
    const Node_Z* carrier = link.node.Get();
    if (!carrier) return VEC3F_NULL;

    const Mat4x4& toWorld = carrier->GetWorldMatrix();
    // If the linked point went from x 2 to 2.1, the shift is 0.1. A clinging mover is drawn to the
    // point itself: standing at 1.9, it gets 0.2.
    const Vec3f shift = toWorld * link.GetLocalPoint() - (HasFlag(MoverFlag::Clinging) ? position : link.worldPoint);
    if (HasFlag(MoverFlag::TurnsWithGround | MoverFlag::PushesBones)) {
        turn = Quat(link.front, carrier->GetWorldRotation() * VEC3F_FRONT);
        step.faced = toWorld * link.localOffsetPoint;
        // The facing is taken from the shifted position, so that it still leads to the point that
        // the carrier has taken along.
        step.facing = step.faced - (position + shift);
        EnableFlag(MoverFlag::FacingSet);
    }
    return shift;
}

bool ObjectMove_Z::EndCollisionNode(bool force) {
    // An empty handle is enough to end the link, as the other fields are read only while there is
    // a carrier.
    link.node = {};
    return true;
}

// ---- Its shadow

bool ObjectMove_Z::FindShadowGround(const World_Z& world, SeadZone_Z& zone, const Vec3f& from, f32 lastHeight,
                                    ColLineResult_Z& ground) {
    constexpr f32 Reach = 10, Margin = 0.1f, FirstGuess = 2, Further = 1;
    // Begins with the height found last, as the ground is probably still there. A last height
    // below -0.1 gives no usable length, so the first guess is used.
    f32 length = lastHeight + Margin >= 0 ? lastHeight + Margin : FirstGuess;
    // The length just searched is added before the next is set. After a last height of 1.5, the
    // pieces run from 0 to 1.6, then 2.6 and so on to 9.6, and the last is cut to end at 10.
    for (f32 done = 0; done < Reach; done += length, length = Further) {
        const Segment_Z line = Segment_Z::Along(from + VEC3F_DOWN * done, VEC3F_DOWN, Min(length, Reach - done));
        // A hit without a node ends the search too, but counts as no ground.
        if (world.GetCollisionLines(zone, line, ground, ShadowQuery)) return ground.Node != nullptr;
    }
    return false;
}

/// Whether the shadow falls on the ground that the character stands on, so that no search is needed. In practice, this
/// is always false: the function rejects solid ground, and characters stand on solid ground.
static bool IsBelow(const ColLineResult_Z& ground, const Vec3f& point) {
    constexpr f32 Near = 0.2f;
    constexpr u64 Unfit = ColKind::MeshBoxes | ColKind::LodBoxes | PrimitiveFlag::Solid;
    return ground.Hit && ground.Node && !(ground.Flags & Unfit) && (Vec3f(ground.Point) - point).HGetNorm() < Near;
}

void ObjectMove_Z::UpdateShadow(SeadZone_Z& zone, const ColLineResult_Z& known, f32 dt) {
    constexpr f32 Above = 0.1f;
    const World_Z* world = GetWorld();
    Sphere_Z sphere;
    // Any one of the three flags is reason enough to search, because TakeGround serves them all.
    if (!world || !HasFlag(MoverFlag::Shadow | MoverFlag::GroundKind | MoverFlag::GroundLight) ||
        !GetSphere(sphere, ShadowSphere))
        return;

    const Vec3f from = sphere.Centre + VEC3F_UP * Above;
    // A copy, because the search below may overwrite it.
    ColLineResult_Z ground = known;
    Node_Z& moved = *GetNode().Get();
    // Cleared each time, so that the reflections of earlier ground don't outlast it. TakeGround
    // sets them again where the ground reflects.
    if (ObjectDatas_Z* data = moved.GetObjectDatas()) data->DisableFlag(ObjectDataFlag::Reflections);
    if (IsBelow(ground, from) || FindShadowGround(*world, zone, from, shadowHeight, ground))
        TakeGround(ground, from, sphere.Radius, dt);
    else
        moved.DisableFlag(NodeFlag::CastsShadow);
}

void ObjectMove_Z::TakeGround(const ColLineResult_Z& ground, const Vec3f& from, f32 radius, f32 dt) {
    Node_Z& moved = *GetNode().Get();
    ObjectDatas_Z* data = moved.GetObjectDatas();
    // Remembered for the next search, which begins with this length. It counts from the raised
    // point, not from the node's position.
    shadowHeight = from.y - ground.Point.y;
    if (data) data->SetShadowData(&moved, from, ground, radius);
    // Only the shadow is switched off here. The kind and the light of the ground have flags of
    // their own and are still handled below.
    if ((ground.Flags & PrimitiveFlag::NoShadow) || !HasFlag(MoverFlag::Shadow))
        moved.DisableFlag(NodeFlag::CastsShadow);

    // `Mirror` wins if the ground has both flags and sets `Mirrored` alone. `MirrorToo` by itself
    // sets the other reflection bits without it.
    if (data && HasFlag(MoverFlag::GroundKind) && (ground.Flags & (PrimitiveFlag::Mirror | PrimitiveFlag::MirrorToo)))
        data->EnableFlag(ground.Flags & PrimitiveFlag::Mirror
                             ? u32(ObjectDataFlag::Mirrored)
                             : ObjectDataFlag::Reflections & ~ObjectDataFlag::Mirrored);
    if (LodData_Z* lit = LodData_Z::Of(&moved); lit && HasFlag(MoverFlag::GroundLight))
        lit->SetLightingData(&moved, ground.Node, dt);
}

void ObjectMove_Z::UpdateCollisionShadow(const World_Z& world, f32 dt) {
    WorldZone_Z zone(world);
    // The empty result says that no ground is known yet, so it has to be searched for.
    UpdateShadow(zone, {}, dt);
}

// ---- Water

void ObjectMove_Z::UpdateDepth(SeadZone_Z& zone, const Vec3f& position) {
    constexpr f32 Below = 4;
    const World_Z* world = GetWorld();
    if (!world) return;
    // Raises the start of the search above the position, so that a surface over the mover is found
    // too. At height 2 with 1 added, the line runs from 3 down to -2.
    const f32 above = GetDepthAdd();
    ColLineResult_Z surface;
    const auto lookDownFrom = [&](f32 height, ColMasks masks) {
        const Segment_Z line = Segment_Z::Along(Vec3f(position.x, height, position.z), VEC3F_DOWN, Below + above);
        return world->GetCollisionLines(zone, line, surface, masks);
    };

    if (lookDownFrom(position.y + above, LiquidQuery)) {
        SetDepthOrigin(surface.Point.y);
        // Positive below the surface and negative above it: at height 2, a surface at 2.5 gives
        // 0.5 and one at 0 gives -2.
        SetDepthValue(surface.Point.y - position.y);
        EnableFlag(MoverFlag::DepthFound);
        // The flags of the surface are taken over only when the mover is below it, not when it is
        // merely above water.
        if (surface.Point.y > position.y) UpdateCollisionLineFlag(surface, position);
        return;
    }
    // The flag tells whether an earlier search found a surface. Without one there is no old origin
    // to start from.
    if (!HasFlag(MoverFlag::DepthFound)) {
        SetNoDepthFound();
        return;
    }

    // The search missed the surface, for example because the mover has sunk too deep. Set the depth to 0. The second
    // search below never finds anything, because its masks select no primitive.
    const f32 height = above + GetDepthOrigin();
    // If the old start height practically equals the position, the last depth and the flag stay as
    // they are.
    if (std::abs(height - position.y) <= NoLength) return;
    if (lookDownFrom(height, {ColKind::Mesh, 0})) {
        UpdateCollisionLineFlag(surface, position);
        SetDepthValue(surface.Point.y - position.y);
    } else {
        // With the flag cleared, the next search that finds nothing ends at SetNoDepthFound
        // instead of coming here again.
        DisableFlag(MoverFlag::DepthFound);
        SetDepthValue(0);
    }
}
