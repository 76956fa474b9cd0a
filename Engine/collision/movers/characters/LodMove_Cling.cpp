// How a character catches an edge, hangs from it and climbs it.
#include "LodMove_Z.h"
#include "Lod_Z.h"
#include "QueryMasks.h"
#include "Skel_Z.h"
#include "Surface_Z.h"
#include "World_Z.h"
#include <algorithm>

constexpr ColMasks LedgeQuery = {PrimitiveFlag::Clingable, PrimitiveFlag::Liquid | PrimitiveFlag::NoObstacle};
constexpr ColMasks ClimbQuery = BodyQuery.Without(PrimitiveFlag::NoObstacle);

static ColLineResult_Z HitOn(Node_Z& node, const Vec3f& point) {
    ColLineResult_Z hit = {};
    hit.Point = Vec4f(point);
    hit.Node = &node;
    return hit;
}

/// The sphere "DURL" in the object's own space; null when there is none.
const Sphere_Z* LodMove_Z::GetOwnBody() const {
    const Lod_Z* lod = GetLod();
    s32 first = 0;
    const SphereCol_Z* named = lod ? lod->ItSphere(first, Name_Z("DURL")) : nullptr;
    return named ? &named->Shape : nullptr;
}

/// Finds the point between the bones that cling, in the world; false when one is missing.
bool LodMove_Z::GetClingPoint(Vec3f& point) const {
    const Node_Z* moved = GetNode().Get();
    const Skel_Z* bones = GetSkel().Get();
    if (!moved || !bones) return false;
    const BoneNode_Z *left = bones->GetBoneNode(clingBones[0]), *right = bones->GetBoneNode(clingBones[1]);
    if (!left || !right) return false;
    point = moved->GetWorldMatrix() * ((left->GetWorldTranslation() + right->GetWorldTranslation()) * 0.5f);
    return true;
}

bool LodMove_Z::UpdateCollisionCling(SeadZone_Z& zone, MoveStep_Z& step, Vec3f& motion, f32 dt) {
    if (HasFlag(MoverFlag::Clinging)) {
        constexpr f32 PullTime = 0.2f; // seconds in which the hands are pulled to the edge, gently at first
        Vec3f hands;
        const f32 pull = Min(link.age, PullTime) / PullTime;
        motion = GetClingPoint(hands) ? GetCollisionNodeDepl(hands, step) * pull : VEC3F_NULL;
        link.age += dt;
        return true;
    }
    if (!HasFlag(MoverFlag::CatchesEdges) || !CatchEdge(zone, step.previous, step.facing)) return false;
    GetCollisionNodeDepl(step.previous, step);
    motion = VEC3F_NULL;
    EnableFlag(MoverFlag::Clinging);
    return true;
}

/// Moves a grip away from the ends of its edge, except from an end where another edge continues. False when the edge is
/// too short for that.
static bool KeepFromEnds(const Surface_Z& surface, f32 margin, ClingLineResult_Z& grip) {
    const Mat4x4& toWorld = grip.Node->GetWorldMatrix();
    const u32 edgeFlags = surface.GetClingEdgeFlags(grip.Index);
    const bool freeStart = edgeFlags & ClingEdgeFlag::OpenStart, freeEnd = edgeFlags & ClingEdgeFlag::OpenEnd;
    grip.Along = std::clamp(grip.Along, 0.0f, 1.0f);
    const f32 total = surface.GetEdgeLengthAndPosFromT(toWorld, grip.Index, 1, nullptr);
    const f32 before = surface.GetEdgeLengthAndPosFromT(toWorld, grip.Index, grip.Along, nullptr);
    if (total < margin && !freeStart && !freeEnd) return false;
    if (before < margin && !freeStart)
        grip.Along = surface.GetEdgePosAndTFromLen(toWorld, grip.Index, margin, grip.Point);
    else if (total - before < margin && !freeEnd)
        grip.Along = surface.GetEdgePosAndTFromLen(toWorld, grip.Index, total - margin, grip.Point);
    return true;
}

/// Links the character to an edge ahead, at the height of its hands.
bool LodMove_Z::CatchEdge(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& facing) {
    // `Upright`: the cosine of the largest tilt at which the character can catch an edge. `EndMargin`: how far the
    // hands stay away from the ends of the edge, in radii of the body.
    constexpr f32 Upright = 0.95f, EndMargin = 0.6f;
    const World_Z* world = GetWorld();
    const Sphere_Z* body = GetOwnBody();
    Vec3f hands;
    if (!world || !body || !GetClingPoint(hands) || (GetRot() * VEC3F_UP).y < Upright) return false;

    ClingLineResult_Z edge;
    const Segment_Z reach =
        Segment_Z::Along(Vec3f(previous.x, hands.y, previous.z), facing, body->Radius + ClingEdgeRayAdd());
    if (!world->GetClingLines(zone, reach, edge) || !edge.Node) return false;
    const Surface_Z* surface = Surface_Z::Of(edge.Node);
    if (!surface || !KeepFromEnds(*surface, EndMargin * body->Radius, edge)) return false;

    const Vec3f grip = edge.Point + edge.Normal * ClingEdgeBack() + VEC3F_UP * ClingEdgeAddY();
    Vec3f landing = VEC3F_NULL;
    if (HasFlag(MoverFlag::ChecksLedge) && !FindLanding(zone, *edge.Node, grip, -edge.Normal, LedgeQuery, landing))
        return false;
    ColLineResult_Z held = HitOn(*edge.Node, grip);
    held.Index = edge.Index;
    held.U = edge.Along;
    InitLinkCollisionNode(held, -edge.Normal);
    link.landing = landing;
    return true;
}

/// Finds where the character would stand after climbing, in the space of the ledge. False when something is in the way
/// up there, or when the ground there doesn't belong to the ledge.
bool LodMove_Z::FindLanding(SeadZone_Z& zone, Node_Z& ledge, const Vec3f& grip, const Vec3f& forward, ColMasks masks,
                            Vec3f& landing) const {
    constexpr f32 Heights[] = {0.5f, 1}, Drop = 2;
    const World_Z* world = ledge.GetWorld();
    if (!world) return false;
    const Vec3f stride = forward * ClingEdgeLandDist();
    ColLineResult_Z hit;
    Vec3f above;
    for (const f32 height : Heights) {
        above = grip + VEC3F_UP * height;
        if (world->GetCollisionLines(zone, {above - stride, above + stride}, hit, masks)) return false;
    }
    if (!world->GetCollisionLines(zone, Segment_Z::Along(above + stride, VEC3F_DOWN, Drop), hit, masks) ||
        hit.Node != &ledge)
        return false;
    landing = ledge.GetInverseWorldMatrix() * Vec3f(hit.Point);
    return true;
}

bool LodMove_Z::EndCollisionNode(bool force) {
    if (force) {
        DisableFlag(MoverFlag::Clinging);
        return ObjectThrow_Z::EndCollisionNode(true);
    }
    Node_Z* ledge = link.node.Get();
    World_Z* world = ledge ? ledge->GetWorld() : nullptr;
    if (!world || !HasFlag(MoverFlag::Clinging)) return false;

    WorldZone_Z zone(*world);
    DisableCollision(0);
    const bool climbed = ClimbUp(zone, *ledge);
    RestoreCollision(zone);
    return climbed;
}

bool LodMove_Z::ClimbUp(SeadZone_Z& zone, Node_Z& ledge) {
    const Mat4x4& toWorld = ledge.GetWorldMatrix();
    const Vec3f grip = toWorld * link.localPoint;
    if (!HasFlag(MoverFlag::ChecksLedge)) {
        Vec3f forward = toWorld * link.localOffsetPoint - grip;
        forward.Normalize();
        if (!FindLanding(zone, ledge, grip + forward * ClingEdgeBack(), forward, ClimbQuery, link.landing))
            return false;
    }

    const Vec3f landing = toWorld * link.landing;
    const Sphere_Z* body = GetOwnBody();
    ColSphereResults contacts;
    if (!body ||
        ledge.GetWorld()->GetCollisionSphere(zone, {landing + body->Centre, body->Radius}, contacts, ClimbQuery))
        return false;

    const Vec3f position = GetPos();
    DisableFlag(MoverFlag::CatchesEdges | MoverFlag::Clinging);
    InitLinkCollisionNode(HitOn(ledge, landing), landing - grip);
    EndUpdateCollision(zone, {.previous = position, .wanted = landing}, position);
    SetPos(landing);
    UpdateNode();
    climb = position - landing;
    return true;
}
