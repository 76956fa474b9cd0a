/*
 * Tests three kinds of zones on the ground: plain ones that tell which zone a position is in,
 * occluders that work out which rooms a camera can't see, and camera zones that blend settings
 * into a camera position. Small layouts are written as records, loaded into an object made in the
 * world, and then queried. Occluder tests first aim a camera, then let the occluder fill a view
 * and a set of hidden zones, which the later questions read. Damaged records must leave an object
 * without zones.
 */
#include "CameraZone_Z.h"
#include "Camera_Z.h"
#include "Occluder_Z.h"
#include "Random_Z.h"
#include "Records.h"
#include "VectorMatchers.h"
#include "World.h"
#include "ZoneWriter.h"

namespace {

using Side = ZoneWriter::Side;
constexpr auto Wall = ZoneWriter::Wall;
constexpr auto Passage = ZoneWriter::Passage;

/// A yard of 8 x 8 and a hut of 2 x 2 in its middle, with a lower ceiling.
ZoneWriter Yard() {
    // The hut lies inside the yard, so a position in the middle is within both outlines and only
    // the ceilings, 10 and 3, decide between them.
    return {.points = {{0, 0, 0}, {8, 0, 0}, {8, 0, 8}, {0, 0, 8}, {3, 0, 3}, {5, 0, 3}, {5, 0, 5}, {3, 0, 5}},
            .zones = {{10, {{0, 1}, {1, 2}, {2, 3}, {3, 0}}, 1}, {3, {{4, 5}, {5, 6}, {6, 7}, {7, 4}}}}};
}

struct Zones : testing::Test {
    World world;
    template <class T>
    T& Make(const char* cls) {
        // The class name also serves as the name of the object. The cast isn't checked, so T must
        // be the class that cls names. The world owns the object, and the reference is good only
        // as long as the world keeps it.
        return *static_cast<T*>(world.Create(cls, cls).Get());
    }
};
} // namespace

TEST_F(Zones, TheLowestCeilingAboveAPositionTellsItsZone) {
    SplineZone_Z& yard = Make<SplineZone_Z>("SplineZone_Z");
    LoadRecord(yard, Yard());
    // In the middle, height 0 is below both ceilings and the lower one, the hut's 3, wins. Height
    // 5 is above the hut but below the yard's 10. Outside the outline the answer is -1.
    const struct {
        Vec3f position;
        s32 zone;
    } cases[] = {
        {{1, 0, 1}, 0},  {{4, 0, 4}, 1},   {{4, 5, 4}, 0},   {{4, 20, 4}, 0}, // above both ceilings: the first zone
        {{9, 0, 4}, -1}, {{-3, 0, 4}, -1}, {{4, 0, 30}, -1},
    };
    for (const auto& [position, zone] : cases)
        EXPECT_EQ(yard.GetZone(position), zone) << position.x << " " << position.y << " " << position.z;
    yard.Clean();
    EXPECT_EQ(yard.GetZone({4, 0, 4}), -1);
}

TEST_F(Zones, StayEmptyWhenTheirRecordIsDamaged) {
    SplineZone_Z& yard = Make<SplineZone_Z>("SplineZone_Z");
    const ByteWriter good = Yard();
    // The offsets follow the layout of the record: 16 bytes, a count, 8 points of 12 bytes and
    // another count lead to the edges at 120; 8 edges of 4 bytes and a count lead to the zones at
    // 156. The grid is counted back from the end.
    const u32 edges = 16 + 4 + 8 * 12 + 4, zones = edges + 8 * 4 + 4;
    const u32 grid = good.GetSize() - (4 + 2 * 2) - 16 * 4 - 36;
    // An edge holds two 16-bit point numbers, and 8 is the first one missing after 0 to 7.
    // Likewise 9 sides are one more than the 8 in the record, and zone 2 is the first missing
    // after 0 and 1. 0x40000000 taken four times is 2 to the power of 32, which is zero in 32
    // bits.
    const struct {
        const char* fault;
        u32 offset, value, nbWords = 1;
    } cases[] = {
        {"an edge to a point that isn't there", edges, 0x00000008},
        {"more sides than there are", zones + 4, 0x00090000},
        {"a grid that wraps round to nothing", grid + 28, 0x40000000},
        {"a grid that does so in 64 bits, too", grid + 28, 0x60000000, 2},
        {"a zone that isn't there", good.GetSize() - 4, 0x00000002},
    };
    for (const auto& [fault, offset, value, nbWords] : cases) {
        ByteWriter record = good;
        for (u32 i = 0; i < nbWords; ++i) record.SetU32(offset + 4 * i, value);
        LoadCutRecord(yard, record, 0);
        EXPECT_EQ(yard.GetNbZones(), 0) << fault;
    }
}

// ---- Occluders

namespace {
/// A hall, a room behind it and a closet beside that, with a door of 2 units from each to the next. All walls are 5
/// high.
///
///     z 20 +--------+
///          |  room  +---+
///          |         closet
///          |        +---+
///     z 10 +---  ---+
///          |  hall  |
///     z 0  +--------+   x 16
OccluderWriter House() {
    // Each door is written twice, once in each of the two zones it joins, with its ends swapped
    // and with the other zone as its neighbour. The last part holds two lists of zones, one with
    // room and closet and one with the closet alone.
    return {{.points = {{0, 5, 0},
                        {10, 5, 0},
                        {10, 5, 10},
                        {6, 5, 10},
                        {4, 5, 10},
                        {0, 5, 10},
                        {10, 5, 13},
                        {10, 5, 15},
                        {10, 5, 20},
                        {0, 5, 20},
                        {16, 5, 13},
                        {16, 5, 15}},
             .zones = {{5, {{0, 1, Wall}, {1, 2, Wall}, {2, 3, Wall}, {3, 4, Passage, 1}, {4, 5, Wall}, {5, 0, Wall}}},
                       {5,
                        {{5, 4, Wall},
                         {4, 3, Passage, 0},
                         {3, 2, Wall},
                         {2, 6, Wall},
                         {6, 7, Passage, 2},
                         {7, 8, Wall},
                         {8, 9, Wall},
                         {9, 5, Wall}}},
                       {5, {{6, 10, Wall}, {10, 11, Wall}, {11, 7, Wall}, {7, 6, Passage, 1}}}}},
            {{1, 2}, {2}}};
}

// Adds a house and a camera to the zone fixture. Look fills view and hidden, and the questions
// asked afterwards refer to the last view that was worked out. The 5 bits of hidden have to hold
// the three zones from FirstZoneBit on.
struct Occluders : Zones {
    Occluder_Z& house = Make<Occluder_Z>("Occluder_Z");
    Camera_Z& camera = Make<Camera_Z>("Camera_Z");
    Node_Z& eye = world.AddNode("EYE");
    OccludedFrustum_Z view;
    BitArray_Z hidden{5};

    static constexpr f32 FarClip = 60;

    Occluders() {
        eye.SetObject(&camera);
        camera.SetFarClip(FarClip);
    }
    /// Turns the camera, whose view is 90 degrees wide, to a point. Answers how far it sees; -1 when it is in no zone.
    f32 Look(const Vec3f& from, const Vec3f& at) {
        // The node has to be moved and the target set before the world runs, because the camera
        // matrix is read straight afterwards.
        eye.SetTranslation(from);
        eye.Changed();
        camera.SetTarget(at);
        world.Run();
        const Mat4x4& m = camera.GetCameraMatrix();
        constexpr Vec2f Corners[] = {{-1, 1}, {-1, -1}, {1, -1}, {1, 1}};
        // Writes the four far corners itself. At the distance 60 the view reaches 60 to either
        // side, which makes the 90 degrees, and 45 up and down. This must happen after the run and
        // before the occlusion is worked out from these corners.
        for (s32 i = 0; i < 4; ++i)
            camera.GetFrustrum().Corners[4 + i] =
                from + (m.Row(0) * Corners[i].x + m.Row(1) * Corners[i].y * 0.75f + m.Row(2)) * FarClip;
        return house.Occlusion(camera, view, hidden);
    }
    std::vector<s32> HiddenZones() const {
        std::vector<s32> zones;
        // Zones are numbered from FirstZoneBit on, so the offset is needed both here and in any
        // other reader of these bits.
        for (s32 i = 0; i < 3; ++i)
            if (hidden.GetBit(i + Occluder_Z::FirstZoneBit)) zones.push_back(i);
        return zones;
    }
};
using Numbers = std::vector<s32>;
} // namespace

TEST_F(Occluders, HideTheRoomsThatNoDoorShows) {
    LoadRecord(house, House());
    EXPECT_NEAR(Look({5, 1, 5}, {5, 1, 0}), 6, 0.01f) << "the wall, and one more";
    EXPECT_EQ(HiddenZones(), (Numbers{1, 2}));
    EXPECT_TRUE(house.IsListOccluded(1, hidden));

    // The far wall is 15 away, and 1 is added. Through the door, from X 4 to 6 at Z 10, the view
    // widens to X 2 to 8 at Z 20. It never comes to the closet door at X 10.
    EXPECT_NEAR(Look({5, 1, 5}, {5, 1, 20}), 16, 0.01f) << "through the door, up to the end of the room";
    EXPECT_EQ(HiddenZones(), Numbers{2});
    EXPECT_FALSE(house.IsListOccluded(1, hidden));
    // The number of a list isn't its rank: the first list is 1, but the second is 4.
    EXPECT_TRUE(house.IsListOccluded(4, hidden)) << "the closet alone";
    EXPECT_FALSE(house.IsListOccluded(0, hidden)) << "there is no list 0";
    EXPECT_FALSE(house.IsListOccluded(77, hidden));

    // Seen from (2, 8), the first door leaves Z 12 to 16 open along X 10, and the closet door, Z
    // 13 to 15, lies within that.
    Look({2, 1, 8}, {9, 1, 15});
    EXPECT_EQ(HiddenZones(), Numbers{}) << "through both doors";
    // Looking along X from the middle of the room, the view is only 1 wide to either side at X 6,
    // so the door to the hall at Z 10 is out of sight.
    Look({5, 1, 14}, {10, 1, 14});
    EXPECT_EQ(HiddenZones(), Numbers{0});
}

TEST_F(Occluders, ALowWallHidesNothingUnlessItIsFar) {
    OccluderWriter low = House();
    // The walls are now lower than the eye, which is at height 1, so the camera sees over them and
    // the answer is the full far clip.
    for (Vec3f& point : low.zones.points) point.y = 0.5f;
    LoadRecord(house, low);
    EXPECT_EQ(Look({5, 1, 5}, {5, 1, 0}), FarClip);
    // Only the ground plan grows, to a hall 200 deep; the walls stay 0.5 high. At 49 the wall
    // still hides nothing, at 51 it does, so the limit lies between the two.
    for (Vec3f& point : low.zones.points) point.x *= 20, point.z *= 20;
    LoadRecord(house, low);
    EXPECT_EQ(Look({100, 1, 49}, {100, 1, 0}), FarClip);
    EXPECT_NEAR(Look({100, 1, 51}, {100, 1, 0}), 52, 0.01f) << "the wall, and one more";
}

TEST_F(Occluders, TheDoorOfAClosedRoomIsAWall) {
    OccluderWriter shut = House();
    // Zone 1 is the room. The camera looks straight at its door, but the view ends as it would at
    // a wall: 5 to the door and 1 more. The middle of the room counts as hidden.
    shut.zones.zones[1].flags = 2; // closed
    LoadRecord(house, shut);
    EXPECT_NEAR(Look({5, 1, 5}, {5, 1, 20}), 6, 0.01f);
    EXPECT_TRUE(Occluder_Z::IsOccludedPoint(view, {5, 15}));
}

TEST_F(Occluders, WithoutAZoneOrAViewHideNothing) {
    LoadRecord(house, House());
    Look({5, 1, 5}, {5, 1, 20});
    // X 50 is outside all three zones. The answer is -1, and hidden keeps what the look before
    // left in it, so a caller must test the answer before using those bits.
    EXPECT_EQ(Look({50, 1, 5}, {5, 1, 5}), -1.0f);
    EXPECT_EQ(HiddenZones(), Numbers{2}) << "the hidden zones are unchanged";

    Look({5, 1, 5}, {5, 1, 0});
    // The corners are changed directly, and the occluder is called without Look, which would write
    // them anew. Unlike a camera outside the zones, this case does clear the hidden zones that the
    // look before had set.
    for (Vec3f& corner : camera.GetFrustrum().Corners) corner = {5, 1, 0};
    EXPECT_EQ(house.Occlusion(camera, view, hidden), 0.0f) << "a view without width";
    EXPECT_EQ(HiddenZones(), Numbers{});

    OccluderWriter broken = House();
    // Side 3 of the hall is its door, and 3 is one past the last zone. The house loaded before
    // must be gone after this.
    broken.zones.zones[0].sides[3].neighbour = 3;
    LoadCutRecord(house, broken, 0);
    EXPECT_EQ(house.GetNbZones(), 0);
}

/// Compares the occluder with plain rays. The occluder must not hide a position that no wall covers. With few
/// exceptions, it must hide a position if walls cover both the position and the four points around it.
TEST_F(Occluders, SeeWhatRaysSee) {
    LoadRecord(house, House());
    // This is the plain layout, used only for the rays below, and it covers up the fixture's house
    // of the same name. Look still works with the loaded one.
    const OccluderWriter house = House();
    const auto isCovered = [&](const Vec2f& from, const Vec2f& to) {
        // Tells on which side of the line from a to b a point lies, by the sign of the cross
        // product.
        const auto side = [](const Vec2f& a, const Vec2f& b, const Vec2f& p) {
            return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) > 0;
        };
        for (const ZoneWriter::Zone& zone : house.zones.zones)
            for (const Side& wall : zone.sides) {
                const Vec3f &p = house.zones.points[wall.from], &q = house.zones.points[wall.to];
                const Vec2f a(p.x, p.z), b(q.x, q.z);
                // Two lines cross when each has its ends on different sides of the other. Passages
                // are left out, since one can see through them.
                if (wall.kind == Wall && side(a, b, from) != side(a, b, to) && side(from, to, a) != side(from, to, b))
                    return true;
            }
        return false;
    };
    s32 seed = -1;
    s32 nbSeen = 0, nbCovered = 0, nbMissed = 0;
    for (s32 look = 0; look < 200; ++look) {
        // Odd looks start in the hall; even ones start anywhere from Z 1 to 19, so in the hall or
        // the room.
        const Vec3f from(1 + 8 * ran1(&seed), 1, 1 + (look & 1 ? 8 : 18) * ran1(&seed));
        // Z 10 is the line between hall and room; too close to it, a ray would run almost along
        // the wall.
        if (std::abs(from.z - 10) < 0.5f) continue;
        const Vec3f at(20 * ran1(&seed) - 5, 1, 30 * ran1(&seed) - 5);
        if (Look(from, at) < 0) continue;
        Vec3f direction = at - from;
        direction.Normalize();
        for (s32 i = 0; i < 50; ++i) {
            const Vec2f p(16 * ran1(&seed), 20 * ran1(&seed));
            const Vec3f way(p.x - from.x, 0, p.y - from.z);
            // The product is the length times the cosine of the angle, so 0.75 keeps points within
            // about 41 degrees of the middle. The view reaches 45.
            if (way * direction < way.GetNorm() * 0.75f) continue; // only points well inside the view count
            const Vec2f d(0.1f, 0.1f);
            const bool occluded = Occluder_Z::IsOccludedRect(view, p - d, p + d);
            // A strict rule without exceptions: the position itself can be seen, so neither the
            // small rectangle nor the small sphere around it may be called hidden.
            if (!isCovered({from.x, from.z}, p)) {
                ++nbSeen;
                EXPECT_FALSE(occluded) << "from " << from.x << " " << from.z << " to " << p.x << " " << p.y;
                EXPECT_FALSE(Occluder_Z::IsOccludedSphere(view, {{p.x, 1, p.y}, 0.1f}));
                continue;
            }
            const Vec2f corners[] = {{-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
            bool whollyCovered = true;
            // The corners are 0.2 away but the tested rectangle reaches only 0.1, which leaves a
            // margin for walls that end close to the position.
            for (const Vec2f& corner : corners) whollyCovered &= isCovered({from.x, from.z}, p + corner * 0.2f);
            if (!whollyCovered) continue;
            ++nbCovered;
            nbMissed += !occluded || !Occluder_Z::IsOccludedSphere(view, {{p.x, 1, p.y}, 0.1f});
        }
    }
    // Many samples are skipped above, so these counts make sure that enough of both kinds were
    // really compared.
    EXPECT_GT(nbSeen, 500);
    EXPECT_GT(nbCovered, 500);
    EXPECT_LT(nbMissed, nbCovered / 100) << "a few lie across the edge of the view";
}

// ---- Camera zones

namespace {
/// A lawn of three zones side by side, each 4 wide. Each long side of the middle one has its own set of camera
/// settings.
CameraZoneWriter Lawn() {
    // The first set belongs to the side at X 4, from point 1 to 6, and the second to the side at X
    // 8, from point 2 to 5. The first zone has no set, the middle one has both, and the third
    // lists five to go past what a zone may have.
    return {
        .zones = {.points = {{0, 0, 0}, {4, 0, 0}, {8, 0, 0}, {12, 0, 0}, {12, 0, 8}, {8, 0, 8}, {4, 0, 8}, {0, 0, 8}},
                  .zones = {{9, {{0, 1}, {1, 6}, {6, 7}, {7, 0}}},
                            {9, {{1, 2}, {2, 5}, {5, 6}, {6, 1}}},
                            {9, {{2, 3}, {3, 4}, {4, 5}, {5, 2}}}}},
        .sets = {{.heading = 0, .fov = 1, .height = 1, .distance = 2, .far = 10, .last = 1, .from = 1, .to = 6},
                 {.heading = 0, .fov = 2, .height = 5, .distance = 6, .far = 50, .last = 2, .from = 2, .to = 5}},
        .setsOfZone = {{}, {0, 1}, {0, 1, 0, 1, 0}}};
}
} // namespace

TEST_F(Zones, CamerasBlendTheSetsOfTheSidesAroundThem) {
    CameraZone_Z& lawn = Make<CameraZone_Z>("CameraZone_Z");
    LoadRecord(lawn, Lawn());
    CameraZoneData_Z data;
    EXPECT_FALSE(lawn.GetCameraZoneData({2, 0, 2}, data)) << "no set";
    EXPECT_FALSE(lawn.GetCameraZoneData({10, 0, 2}, data)) << "too many sets";
    ASSERT_TRUE(lawn.GetCameraZoneData({5, 0, 2}, data));
    EXPECT_EQ(data.zone, 1);
    EXPECT_EQ(data.object.Get(), &lawn);

    CameraZoneInterpolData_Z camera;
    // The position is at X 5, so the first set weighs 3/4 and the second 1/4. The height is 0.75 *
    // 1 + 0.25 * 5 = 2, the distance 0.75 * 2 + 0.25 * 6 = 3 and the far value 0.75 * 10 + 0.25 *
    // 50 = 20.
    ASSERT_TRUE(lawn.GetCameraZoneInterpol({5, 0, 2}, {5, 1, 2}, data, camera));
    EXPECT_TRUE(camera.follows);
    EXPECT_THAT(camera.position, IsAt(5, 2, 2 + 3)) << "1 from one side, 3 from the other: a quarter of the second set";
    EXPECT_NEAR(camera.far, 20, 1e-3f);
    EXPECT_NEAR(camera.fov, 1.25f + 0.0873f, 1e-3f);
    // The values 1 and 2 of the two sets go in whole, not by their weights.
    EXPECT_NEAR(camera.values[4], 1 + 1 + 2, 1e-3f) << "these values add up";

    // Exactly on one of the zone's sides, only the settings of that side count.
    ASSERT_TRUE(lawn.GetCameraZoneInterpol({4, 0, 2}, {4, 1, 2}, data, camera));
    EXPECT_NEAR(camera.far, 10, 1e-3f);
}

TEST_F(Zones, ACameraKeepsItsDistanceBetweenSetsThatPullOppositeWays) {
    CameraZoneWriter record = Lawn();
    // Both sets refer to point 1 at (4, 0, 0). One pulls the camera to it, the other just as far
    // the other way, to (8, 0, 3).
    record.sets[0].flags = TriggerFlag::AtPoint, record.sets[1].flags = TriggerFlag::Opposite;
    record.sets[0].point = record.sets[1].point = 1;
    CameraZone_Z& lawn = Make<CameraZone_Z>("CameraZone_Z");
    LoadRecord(lawn, record);
    // Halfway between the sides both sets weigh the same, so the offsets (-2, -1.5) and (2, 1.5)
    // cancel out. A plain mean would put the camera on the position itself. The distance they
    // share, the root of 4 + 2.25 = 2.5, is kept, and the camera stands that far along Z.
    const Vec3f middle(6, 0, 1.5f);
    CameraZoneData_Z data;
    CameraZoneInterpolData_Z camera;
    ASSERT_TRUE(lawn.GetCameraZoneData(middle, data) && lawn.GetCameraZoneInterpol(middle, middle, data, camera));
    EXPECT_THAT(camera.position, IsAt(6, 0, 1.5f + 2.5f));
}

TEST_F(Zones, ACameraCanStandAtThePointOfASet) {
    CameraZoneWriter record = Lawn();
    record.sets[0].flags = TriggerFlag::AtPoint;
    record.sets[0].point = 3;
    // With a single set there is nothing to blend, so the results below come from this set alone.
    record.setsOfZone[1] = {0};
    CameraZone_Z& lawn = Make<CameraZone_Z>("CameraZone_Z");
    LoadRecord(lawn, record);
    const auto cameraAt = [&](const Vec3f& position) {
        CameraZoneData_Z data;
        CameraZoneInterpolData_Z camera;
        EXPECT_TRUE(lawn.GetCameraZoneData(position, data));
        EXPECT_TRUE(lawn.GetCameraZoneInterpol(position, position, data, camera));
        return camera.position;
    };
    EXPECT_THAT(cameraAt({5, 2, 3}), IsAt(12, 0, 0));
    // The flag switches the set's point off while the game runs: the camera goes back to 1 above
    // and 2 behind the position. Reset returns to the flags of the record.
    lawn.EnableTriggerFlag(0, TriggerFlag::AtPointOff);
    EXPECT_THAT(cameraAt({5, 2, 3}), IsAt(5, 3, 5)) << "the set's own heading, height and distance";
    lawn.Reset();
    EXPECT_EQ(lawn.GetTriggerFlag(0), TriggerFlag::AtPoint);
}

TEST_F(Zones, TwoZonesHoldACameraThatDoesntMove) {
    CameraZone_Z& post = Make<CameraZone_Z>("CameraZone_Z");
    // The zones only carry the set here, and the position, 500 away, doesn't matter. The camera
    // stands at point 2, where the set's side ends, and looks at point 0, the set's own point.
    LoadRecord(post, CameraZoneWriter{
                         .zones = {.points = {{0, 0, 0}, {4, 0, 0}, {4, 3, 4}, {0, 0, 4}},
                                   .zones = {{9, {{0, 1}, {1, 2}, {2, 3}, {3, 0}}}, {9, {{0, 1}, {1, 2}, {2, 0}}}}},
                         .sets = {{.fov = 1, .far = 30, .from = 1, .to = 2, .point = 0}},
                         .setsOfZone = {{0}, {0}}});
    CameraZoneData_Z data;
    CameraZoneInterpolData_Z camera;
    ASSERT_TRUE(post.GetCameraZoneData({500, 0, 0}, data)) << "at any place";
    ASSERT_TRUE(post.GetCameraZoneInterpol({500, 0, 0}, {}, data, camera));
    EXPECT_FALSE(camera.follows);
    EXPECT_THAT(camera.position, IsAt(4, 3, 4));
    EXPECT_THAT(camera.lookAt, IsAt(0, 0, 0));
    // From (4, 3, 4) to the origin: 16 + 9 + 16 = 41 under the root. The height of 3 is the
    // difference in Y alone.
    EXPECT_NEAR(camera.distance, std::sqrt(41.0f), 1e-3f);
    EXPECT_EQ(camera.height, 3.0f);
    EXPECT_EQ(camera.far, 30.0f);
}
