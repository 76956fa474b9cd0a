/*
 * Answers where the camera can be and what it can see, by lines cast through the zone that one
 * CameraProbes holds. The line tests all go through CAM_Collision, which picks the masks for the
 * kind of query and discards hits on water. IsBlocked reduces it to yes or no for
 * CAM_IsPositionOK, while CAM_GetBestPos and CAM_GetNearestPos also need the distance of the hit.
 * GetContacts asks the world directly, and CAM_GetHeadPos needs no query at all.
 */
#include "CameraProbes.h"
#include "AnimatedAgent_Z.h"
#include "BonePlace.h"
#include "Bones_G.h"
#include "CameraMath.h"
#include "Flags_G.h"

namespace {
constexpr ColMasks ShapesQuery = {CameraQuery.Include & ~(ColKind::Patches | ColKind::Walls), 0};
constexpr ColMasks GroundKindsQuery = {GroundField::Kind, 0};

constexpr ColMasks MasksOf(Test_Collisions kind) {
    if (kind == Test_Collisions::Slides) return GroundKindsQuery;
    return kind == Test_Collisions::Camera ? CameraQuery : ShapesQuery;
}

const PlayAnim_Z* AnimationPlayerOf(const Node_Z& node) {
    const AnimatedAgent_Z* agent = AgentOf<AnimatedAgent_Z>(&node);
    return agent ? agent->GetPlayer().Get() : nullptr;
}
} // namespace

bool CameraProbes::CAM_Collision(const Segment_Z& line, ColLineResult_Z& hit, Test_Collisions kind) {
    // The hit goes into a local first, so `hit` stays as it was whenever the answer is false.
    ColLineResult_Z found;
    if (!world.GetCollisionLines(zone, line, found, MasksOf(kind))) return false;
    // The query gives one hit only, so a wall behind the water isn't noticed on this line.
    if (GroundMaterialOf(found.Flags) == GroundMaterial::Water) return false;
    if (kind == Test_Collisions::Slides && GroundKindOf(found.Flags) != GroundKind::Slide) return false;
    hit = found;
    return true;
}

bool CameraProbes::IsBlocked(const Vec3f& from, const Vec3f& to) {
    ColLineResult_Z hit;
    return CAM_Collision({from, to}, hit);
}

bool CameraProbes::CAM_IsPositionOK(const Vec3f& from, const Vec3f& to, CAM_TEST_FLAGS sides) {
    constexpr f32 Aside = 0.18776f; // the angle between the direct line and a line beside it, in radians
    const auto isSideBlocked = [&](CAM_TEST_FLAGS side, f32 angle) {
        if (sides != side && sides != CAM_TEST_FLAGS::BothSides) return false;
        // Turning around the vertical keeps the length and height of the line. At a horizontal
        // distance of 5, its end moves about 0.94 aside.
        return IsBlocked(from, from + Quat(angle, VEC3F_UP) * (to - from));
    };
    // With Direct neither side test casts a line, and a blocked direct line ends the test at once.
    return !IsBlocked(from, to) && !isSideBlocked(CAM_TEST_FLAGS::OneSide, -Aside) &&
           !isSideBlocked(CAM_TEST_FLAGS::OtherSide, Aside);
}

bool CameraProbes::CAM_GetBestPos(const Vec3f& centre, Vec3f& out, f32 distance, f32 heightRatio) {
    constexpr s32 NbPlaces = 16;
    const Quat step(360 * CameraDegree / NbPlaces, VEC3F_UP);
    Vec3f places[NbPlaces];
    bool isFree[NbPlaces];
    s32 best = 0;

    // Test the places on the ring. If none is free, the best is the one with the longest free line.
    Vec3f offset = {distance, distance * heightRatio, 0};
    f32 farthest = 0;
    for (s32 i = 0; i < NbPlaces; ++i, offset = step * offset) {
        ColLineResult_Z hit;
        places[i] = centre + offset;
        isFree[i] = !CAM_Collision({centre, places[i]}, hit);
        if (!isFree[i] && hit.Dist > farthest) farthest = hit.Dist, best = i;
    }

    s32 longest = 0;
    // Count the free places from each start, round the end of the array. If 14, 15, 0, 1 and 2 are
    // free, the start 14 gives a run of 5, and the middle is (14 + 2) % 16 = 0. The limit on `run`
    // ends the loop when all are free; then place 8 wins. Without a free place, `best` keeps the
    // value from the first loop.
    for (s32 i = 0; i < NbPlaces; ++i) {
        s32 run = 0;
        while (run < NbPlaces && isFree[(i + run) % NbPlaces]) ++run;
        if (run > longest) longest = run, best = (i + run / 2) % NbPlaces;
    }
    out = places[best];
    return longest > 0;
}

Vec3f CameraProbes::CAM_GetNearestPos(const Vec3f& from, const Vec3f& to) {
    constexpr f32 Margin = 0.1f;
    const Segment_Z line(from, to);
    ColLineResult_Z hit;
    // Equal points give a line without a direction, so they are never tested.
    return from != to && CAM_Collision(line, hit) ? line.At(hit.Dist - Margin) : to;
}

bool CameraProbes::GetContacts(const Sphere_Z& sphere, ColSphereResults& contacts) {
    return world.GetCollisionSphere(zone, sphere, contacts, CameraQuery.With(ColKind::MergeContacts));
}

Vec3f CAM_GetHeadPos(const Node_ZHdl& handle) {
    constexpr f32 AboveNeck = 0.2f, AboveFeet = 0.8f;
    const Node_Z* node = handle.Get();
    if (!node) return VEC3F_NULL;
    // Without an animation player there are no bones to ask for, so the node's own position has to
    // do.
    if (!AnimationPlayerOf(*node)) return node->GetWorldTranslation();
    if (const auto head = GetBonePlace(*node, Bone::Head)) return *head;
    if (const auto neck = GetBonePlace(*node, Bone::Neck)) return *neck + VEC3F_UP * AboveNeck;
    return node->GetWorldTranslation() + VEC3F_UP * AboveFeet;
}
