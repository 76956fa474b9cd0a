/// The camera's questions to the level. One lives on the stack for an update, and all of its questions share its zone.
#pragma once

#include "World_Z.h"

/// Whatever stops the camera: scenery, things and the shapes on bones.
constexpr ColMasks CameraQuery = {ColKind::Patches | ColKind::Walls | ColKind::Mesh | ColKind::Lod |
                                      ColKind::BoneBoxes | ColKind::BoneSpheres | PrimitiveFlag::StopsCamera,
                                  0};

/// Today's cameras ask for the first alone.
enum class Test_Collisions { Camera, CameraWithoutWalls, Slides = 3 };
/// Which of the two lines beside the direct one must be free, too.
enum class CAM_TEST_FLAGS { OneSide, OtherSide, BothSides, Direct };

class CameraProbes {
public:
    explicit CameraProbes(World_Z& asked) : world(asked), zone(asked) {}

    /// The nearest hit; water is none.
    bool CAM_Collision(const Segment_Z& line, ColLineResult_Z& hit, Test_Collisions kind = Test_Collisions::Camera);
    bool IsBlocked(const Vec3f& from, const Vec3f& to);
    bool CAM_IsPositionOK(const Vec3f& from, const Vec3f& to, CAM_TEST_FLAGS sides);
    /// The middle of the widest free arc on a ring around `centre`, `heightRatio` times the distance above it. False,
    /// and the place in the least blocked direction, when none is free.
    bool CAM_GetBestPos(const Vec3f& centre, Vec3f& out, f32 distance, f32 heightRatio = 0);
    /// `to`, or a place just before what is in the way to it.
    Vec3f CAM_GetNearestPos(const Vec3f& from, const Vec3f& to);
    /// What a sphere touches of all that stops the camera; false for nothing.
    bool GetContacts(const Sphere_Z& sphere, ColSphereResults& contacts);

    World_Z& world;
    WorldZone_Z zone;
};

/// The head of a character, or the place of any other node; the origin when the node is gone.
Vec3f CAM_GetHeadPos(const Node_ZHdl& node);
