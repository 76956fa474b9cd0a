// Ropes of all shapes, which the tests hang in the attic.
#include "ActionHelper_G.h"
#include "ExpectInvariant.h"
#include "Message_G.h"
#include "NibPlay.h"
#include "Restage.h"
#include "Ropes.h"
#include "Ropes_G.h"
#include "ScriptManager_G.h"

namespace {

// This rope is 2 units long and has its middle at the place where it is hung.
const SplineWriter Straight = {.through = {{-1, 0, 0}, {1, 0, 0}}};
// The tests search within 0.3 units of this place, 20 units up, so they find the ropes that they
// hang there and not those of the attic.
constexpr Vec3f Far(0, 20, 0);

// The result is null when no rope of this kind is within 0.3 units.
ObjRopes_G* RopeAt(const Vec3f& place, ROPE_TYPE kind = ROPE_TYPE::Balance) {
    return Ropes().GetNearestRopeFromPos(place, nullptr, 0.3f, kind, nullptr, true);
}

} // namespace

using Ropework = NibPlay;

TEST_F(Ropework, ARopeAheadBeatsANearerOneBehindAndHiddenRopesDontCount) {
    Node_Z& ahead = AddRope("AHEAD", Far + VEC3F_FRONT * 0.25f, Straight, "EQUILIBRE");
    AddRope("BEHIND", Far + VEC3F_BACK * 0.1f, Straight, "equilibre;VISION");
    // The ladder passes right through the place of the search, so it would win if its kind didn't
    // matter.
    AddRope("LADDER", Far, Straight, "CLIMB");
    const auto found = [](const Vec3f* direction, bool best) {
        // If nothing is found, the point keeps its zero. None of the values expected below is 0,
        // so that can't pass for a find.
        Vec3f point = VEC3F_NULL;
        Ropes().GetNearestRopeFromPos(Far, direction, 0.3f, ROPE_TYPE::Balance, &point, best);
        return point.z;
    };
    EXPECT_FLOAT_EQ(found(nullptr, true), -0.1f);
    // Without best, the search returns the rope that was added first, although the other one is
    // nearer.
    EXPECT_FLOAT_EQ(found(nullptr, false), 0.25f);
    EXPECT_FLOAT_EQ(found(&VEC3F_FRONT, true), 0.25f);
    // The place is 0.05 past the end at x = 1 and about 0.11 from the end of the nearer rope. That
    // is well within 0.3, so it is refused for lying beyond the end and not for its distance.
    EXPECT_EQ(RopeAt(Far + VEC3F_RIGHT * 1.05f), nullptr) << "this place is beyond the ends of the ropes";
    const Node_Z* marked = AddRope("MARKED", Far * 2, Straight, "CLIMB;ADDHELPER 0.25").GetHeadSon();
    // The helper sits a quarter of the way along: -1 + 0.25 * 2 = -0.5.
    EXPECT_NEAR(ActionHelper().GetActionHelper(marked)->GetPos().x, -0.5f, 0.02f);

    ahead.Hide(true);
    play.Frame();
    // With the rope ahead hidden, the one behind is found although the direction is still given. A
    // direction sets an order among the ropes but doesn't exclude any.
    EXPECT_FLOAT_EQ(found(&VEC3F_FRONT, true), -0.1f);
}

TEST_F(Ropework, AnInvalidRopeIsOnlySceneryAndTheLogSaysWhy) {
    AddRope("FRAYED", Far, Straight, "EQUILIBRE;RADIUS");
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("RADIUS lacks its value"));
    // Both points are the same, so this rope has no length.
    AddRope("KNOT", Far, {.through = {VEC3F_NULL, VEC3F_NULL}}, "EQUILIBRE");
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("a rope needs a length"));
    EXPECT_EQ(RopeAt(Far), nullptr);
}

TEST_F(Ropework, ARopeForWhichThereIsLittleRoomIsWholeOrMissingButHarmless) {
    Node_Z& holder = AddRope("LONG", Far, {.through = {{-2, 0, 0}, {0, 0.5f, 0}, {2, 0, 0}}}, "EQUILIBRE");
    const ExpectInvariant outOfMemory;
    bool isThere = false;
    // Each round leaves 100 more than the last, from 0 up to 7900, so that memory runs out at
    // different points while the rope is built. The block inside ends the shortage before the rope
    // is used.
    for (u32 left = 0; left < 8000; left += 100) {
        Ropes().Minimize();
        {
            const FullHeap full(left);
            Ropes().ParseHierarchy(holder, false);
        }
        ObjRopes_G* rope = RopeAt(Far + Vec3f(-1.5f, 0.1f, 0));
        isThere = rope != nullptr;
        ColRopeInfo_G place;
        // The rope may be missing, and its position may not be found, so both are tested before
        // any weight is put on it.
        if (rope && rope->GetRopePos(0.5f, place, 0)) rope->PressDown(place, 1);
        play.Frame();
    }
    // This is the answer of the last round, the one with the most room. If the rope were missing
    // even then, the rounds would have shown nothing about whole ropes.
    EXPECT_TRUE(isThere);
    play.TakeComplaints();
}

TEST_F(Ropework, ASlackRopeIsPulledIntoTwoStraightHalvesAndComesBackAlsoFromRest) {
    AddRope("SLACK", Far, {.through = Straight.through, .sag = 0.2f}, "EQUILIBRE;RIGIDITE 0;FROTTEMENTS 6");
    ObjRopes_G& rope = *RopeAt(Far);
    ColRopeInfo_G middle;
    const auto settle = [&](bool loaded) {
        // The 300 steps of 0.04 s give the rope 12 s to come to rest. The place is fetched again
        // in each step, because the rope moves under the load.
        for (s32 i = 0; i < 300; ++i) {
            rope.GetRopePos(0.5f, middle, 0);
            loaded ? rope.PressDown(middle, 1) : rope.LetGo();
            rope.Swing(0.04f);
        }
        return Far.y - middle.position.y;
    };
    const f32 half = rope.length / 2;
    // Each half is the long side of a right triangle whose level side is 1, from an end to the
    // middle. If half were 1.025, the middle would hang 0.225 below the ends.
    EXPECT_NEAR(settle(true), std::sqrt(half * half - 1), 0.02f) << "no vertex lies right under the load";
    EXPECT_NEAR(settle(false), 0.2f, 0.003f);
}

TEST_F(Ropework, NibRunsRoundALoopAndFallsWhenItIsRemoved) {
    const SplineWriter loop = {{{0.4f, 0, 0}, {0, 0, 0.4f}, {-0.4f, 0, 0}, {0, 0, -0.4f}}, true};
    Node_Z& holder = AddRope("LOOP", {-0.5f, 0.3f, -2}, loop, "EQUILIBRE;CANFALL NO");
    Begin({-0.1f, 0, -2.2f});
    ASSERT_TRUE(Mover()->ForcePlayerOnNearestRope());
    // He gets on just before the point where the loop closes. RopePos is below 0.3 later on, so he
    // has crossed that seam, where it jumps from 1 back to 0.
    ASSERT_GT(Mover()->RopePos, 0.8f);
    // He is steered the way he faces in each frame, so the stick follows the curve.
    ASSERT_TRUE(play.Until([&] { return nib.Steer(nib.Front()), nib.Position().z > -1.7f; })) << nib;
    EXPECT_EQ(nib.GetState(), State::WALKBEAMRUN);
    EXPECT_LT(Mover()->RopePos, 0.3f);

    Ropes().ParseHierarchy(holder, true);
    // He has one frame to notice that the rope under him is gone.
    EXPECT_TRUE(Reaches(State::FALL, 1)) << nib;
}

TEST_F(Ropework, NibWalksNoFasterOnAScaledRope) {
    f32 ways[2];
    for (const s32 scale : {1, 2}) {
        // The place is divided by the scale, because scaling the holder multiplies it again. Both
        // ropes then have their middle at the same place in the attic.
        Node_Z& holder = AddRope(scale == 1 ? "PLAIN" : "LARGE", Vec3f(2, 0.1f, -0.5f) / f32(scale), Straight,
                                 "EQUILIBRE;CANFALL NO;NOCOLLIDE");
        holder.SetScale(f32(scale));
        holder.Changed();
        holder.Update();
        Begin({1.5f, 0, -0.5f}, VEC3F_RIGHT);
        ASSERT_TRUE(Mover()->ForcePlayerOnNearestRope());
        nib.Steer(VEC3F_RIGHT);
        ASSERT_TRUE(Reaches(State::WALKBEAMRUN, 20) && play.Frames(3)) << nib;
        const Vec3f from = nib.Position();
        play.Frames(5);
        ways[scale - 1] = (nib.Position() - from).GetNorm();
        Ropes().ParseHierarchy(holder, true);
        nib.LetGo();
    }
    // Two ways of length 0 would also be equal, so he must be seen to move at all.
    EXPECT_GT(ways[0], 0.02f);
    EXPECT_NEAR(ways[1], ways[0], 0.05f * ways[0]);
}

TEST_F(Ropework, AThingOnARopeStopsNibUnlessTheRopesTextSaysNoCollide) {
    for (const bool passes : {false, true}) {
        Node_Z& holder =
            AddRope(passes ? "THROUGH" : "AGAINST", {2, 0.1f, -0.5f}, {.through = {{-0.7f, 0, 0}, {0.5f, 0, 0}}},
                    passes ? "EQUILIBRE;CANFALL NO;NOCOLLIDE" : "EQUILIBRE;CANFALL NO");
        Begin({1.5f, 0, -0.5f}, VEC3F_RIGHT);
        ASSERT_TRUE(Mover()->ForcePlayerOnNearestRope());
        nib.Steer(VEC3F_RIGHT);
        // The rope goes on to x = 2.5, so reaching 2 depends on the thing in his way and not on
        // the end of the rope. Until() tells whether he got there within 1.2 s.
        EXPECT_EQ(play.Until([&] { return nib.Position().x > 2; }, Play::FramesIn(1.2f)), passes) << nib;
        Ropes().ParseHierarchy(holder, true);
    }
}

TEST_F(Ropework, ARopeLeadsNibAlongAWallButNotThroughTheNextOne) {
    constexpr f32 Wall = 4, Beside = 3.95f; // how far the attic's walls are from its middle, and how far the rope is
    const Vec3f ways[] = {VEC3F_LEFT, VEC3F_FRONT, VEC3F_RIGHT, VEC3F_BACK};
    for (s32 i = 0; i < 4; ++i) {
        // The rope runs from 0.6 before the wall ahead to 0.6 behind it, 0.05 away from the wall
        // at his side. He has to stop 0.06 before the wall, although the rope goes on.
        const Vec3f &way = ways[i], corner = way * Wall + ways[(i + 1) % 4] * Beside + VEC3F_UP * 0.6f;
        AddRope("CORNER" + std::to_string(i), corner, {.through = {way * -0.6f, way * 0.6f}}, "EQUILIBRE;CANFALL NO");
        nib.PutAt(corner - way * 0.4f, way);
        ASSERT_TRUE(Mover()->ForcePlayerOnNearestRope());
        nib.Steer(way);
        play.Seconds(0.8f);
        EXPECT_NEAR(nib.Position() * way, Wall - 0.06f, 0.02f) << nib;
        nib.LetGo();
    }
}

TEST_F(Ropework, ARopeLeadsNibAlongTwoBoxesThatTouch) {
    constexpr f32 Beside = -3.27f; // 0.03 units in front of the boxes, so that his body touches them
    // The second box is moved up against the first. He starts at x = 0.4 and has to get past -0.3,
    // so he goes over the joint between them.
    MoveNode("SEWING_BOX2", {-0.2f, 0.14f, -3.65f});
    AddRope("ALONG_BOXES", {0, 0.1f, Beside}, Straight, "EQUILIBRE;CANFALL NO");
    nib.PutAt({0.4f, 0.1f, Beside}, VEC3F_LEFT);
    ASSERT_TRUE(Mover()->ForcePlayerOnNearestRope());
    nib.Steer(VEC3F_LEFT);
    EXPECT_TRUE(play.Until([&] { return nib.Position().x < -0.3f; }, Play::FramesIn(1.2f))) << nib;
}

TEST_F(Ropework, StepsOnARopeSoundAsItsTextSays) {
    for (const auto& [word, step] :
         {std::pair("SOUND_METAL", 58), {"SOUND_TERRE", 55}, {"SOUND_BOIS", 52}, {"SOUND_WATER", 61}}) {
        Node_Z& holder = AddRope(word, {0, 0.2f, -2}, Straight, std::string("EQUILIBRE;") + word);
        Begin({-0.7f, 0, -2}, VEC3F_RIGHT);
        ASSERT_TRUE(Mover()->ForcePlayerOnNearestRope());
        // He was put on the rope without a jump, so the test sends the message of a landing that
        // makes the step sound.
        ScriptMgr().Send(msg_landed, &nib.Agent());
        EXPECT_TRUE(play.Until([this, sound = step] { return Hears(sound); }, 5)) << word << ": " << nib;
        // The sound named in the rope's text replaces the usual one and isn't added to it.
        EXPECT_FALSE(Hears(Sound::StepRope)) << word;
        Ropes().ParseHierarchy(holder, true);
    }
}

TEST_F(Ropework, WithTestCollisionsNoRopeIsCaughtThroughTheFloor) {
    // The rope is 0.1 below the floor. The first path is 0.1 above the floor and the second 0.2
    // below it, so both are within 0.3 of the rope, but the floor lies between the rope and the
    // first path alone.
    const Vec3f below(0, -0.1f, -2), path[] = {below + VEC3F_UP * 0.2f}, pathBelow[] = {below + VEC3F_DOWN * 0.1f};
    Vec3f point;
    const auto isCaught = [&](std::span<const Vec3f> way) {
        return Ropes().GetNearestRopeFromArrayPos(way, nullptr, 0.3f, ROPE_TYPE::Pole, point, true) != nullptr;
    };
    for (const bool tests : {false, true}) {
        Node_Z& holder = AddRope(tests ? "SEEN" : "FELT", below, Straight, tests ? "POLE;TESTCOLLISIONS" : "POLE");
        EXPECT_EQ(isCaught(path), !tests);
        EXPECT_TRUE(isCaught(pathBelow));
        Ropes().ParseHierarchy(holder, true);
    }
}

TEST_F(Ropework, WithFadeAlphaAThinRopeIsFainterInTheDistance) {
    Begin({0, 0, -2.6f}, VEC3F_RIGHT);
    const auto redOf = [&](const char* name, const std::string& more) {
        // He looks along x and the rope runs along z, so it lies across the picture and the middle
        // column has to cross it.
        Node_Z& holder = AddRope(name, {2, 0.4f, -2.6f}, {.through = {{0, 0, -0.6f}, {0, 0, 0.6f}}},
                                 "CLIMB;TEXTURE TWINE;GOURAUD 255 0 0;RADIUS 0.6" + more);
        const Picture seen = play.Look(name);
        Ropes().ParseHierarchy(holder, true);
        // Red minus green is 0 for any grey, so the largest difference in the column belongs to
        // the red rope.
        s32 red = 0;
        for (u32 y = 0; y < seen.height; ++y)
            red = Max(red, seen.At(seen.width / 2, y)[0] - seen.At(seen.width / 2, y)[1]);
        return red;
    };
    const s32 plain = redOf("ROPE_PLAIN", ""), faded = redOf("ROPE_FADED", ";FADEALPHA");
    EXPECT_LT(faded, plain * 3 / 4);
    // The rope must be fainter but still there. If plain were 160, faded would have to be between
    // 21 and 119.
    EXPECT_GT(faded, plain / 8);
}
