/// The camera's collision queries. Create a CameraProbes on the stack for each update; all queries of the update share
/// its zone.
#pragma once

#include "World_Z.h"

/// Finds everything that stops the camera: scenery, objects and the shapes on bones.
constexpr ColMasks CameraQuery = {ColKind::Patches | ColKind::Walls | ColKind::Mesh | ColKind::Lod |
                                      ColKind::BoneBoxes | ColKind::BoneSpheres | PrimitiveFlag::StopsCamera,
                                  0};

/// What a query looks for. The cameras only use the first.
enum class Test_Collisions { Camera, CameraWithoutWalls, Slides = 3 };
/// Which lines must be free, in addition to the direct one: a line on one side of it, on the other, on both, or none.
enum class CAM_TEST_FLAGS { OneSide, OtherSide, BothSides, Direct };

class CameraProbes {
public:
    explicit CameraProbes(World_Z& asked) : world(asked), zone(asked) {}

    /// Finds the nearest hit. False when there is none, or when the nearest is water.
    bool CAM_Collision(const Segment_Z& line, ColLineResult_Z& hit, Test_Collisions kind = Test_Collisions::Camera);
    bool IsBlocked(const Vec3f& from, const Vec3f& to);
    bool CAM_IsPositionOK(const Vec3f& from, const Vec3f& to, CAM_TEST_FLAGS sides);
    /// Finds the middle of the widest free arc on a ring around `centre`. The ring is `heightRatio * distance` above
    /// it. When no place is free, answers false and the place in the least blocked direction.
    bool CAM_GetBestPos(const Vec3f& centre, Vec3f& out, f32 distance, f32 heightRatio = 0);
    /// `to`, or a place just before the obstacle on the way there.
    Vec3f CAM_GetNearestPos(const Vec3f& from, const Vec3f& to);
    /// Finds the contacts of a sphere with everything that stops the camera. False when there are none.
    bool GetContacts(const Sphere_Z& sphere, ColSphereResults& contacts);

    World_Z& world;
    WorldZone_Z zone;
};

/// The head of a character, or the position of any other node. The origin when the node no longer exists.
Vec3f CAM_GetHeadPos(const Node_ZHdl& node);
