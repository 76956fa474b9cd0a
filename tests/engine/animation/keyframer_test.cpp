/*
 * Feeds stored tracks to the keyframers and checks what they answer between, at and beyond their
 * keys. Record writes the bytes in the layout that a kind of track expects, LoadRecord reads them,
 * and the test asks for values at chosen times. The value tracks come first, in plain and packed
 * forms, then rotations, then tracks of messages, which answer with a list for a span of time.
 * MessageTrackTest loads one such track for its tests, and two of them load another record in its
 * place.
 */
#include "Keyframer_Z.h"
#include "Records.h"
#include "VectorMatchers.h"
#include "World.h"
#include <gtest/gtest.h>
#include <vector>

namespace {

/// A stored track, key by key.
struct Record : ByteWriter {
    explicit Record(u32 count) { U32(count); }
    // Some kinds of track store flags before the count and others don't, so a test has to pick the
    // constructor that fits its track.
    Record(u16 flags, u32 count) { U16(flags).U32(count); }

    Record& Word(u32 value) { return U32(value), *this; }
    Record& Floats(std::initializer_list<f32> values) {
        for (f32 value : values) F32(value);
        return *this;
    }
    Record& Shorts(std::initializer_list<s32> values) {
        for (s32 value : values) S16(s16(value));
        return *this;
    }
};

struct KeyframerTest : testing::Test {
    World world;
};

TEST_F(KeyframerTest, FollowsItsKeysAndAnswersTheNextHint) {
    KeyframerVec2fLinear_Z track;
    LoadRecord(track, Record(0, 3).Floats({0, 0, 1}).Floats({1, 10, 2}).Floats({2, 30, 3}));
    Vec2f out;
    struct {
        f32 time, value;
        s32 hint, next;
    } cases[] = {
        {0.5f, 5, 1, 1},  {1, 10, 1, 2},    {1.5f, 20, 1, 2},
        {9, 30, 1, 3},    {0.5f, 30, 2, 3}, // a hint that is too late: the search only goes forward, to the last key
        {0.5f, 30, 7, 3},                   // a hint from a longer track
    };
    for (auto& c : cases) {
        // The answer is the hint for the next call: the index of the key that follows the time, or
        // the number of keys once the time is past the last one.
        EXPECT_EQ(track.GetValue(c.time, out, c.hint), c.next) << c.time;
        EXPECT_EQ(out.x, c.value) << c.time;
    }
    track.GetDerivate(1.5f, out);
    // The slope between the last two keys is (30 - 10) / 1 = 20. At the last key nothing follows,
    // and it is 0.
    EXPECT_EQ(out.x, 20.0f);
    track.GetDerivate(2.0f, out);
    EXPECT_EQ(out.x, 0.0f);

    // A step track holds each value until the next key, so its slope is 0 everywhere.
    track.Flags = KeyTrackFlag::Step;
    track.GetValue(0.5f, out);
    EXPECT_EQ(out.x, 0.0f);
    track.GetDerivate(0.5f, out);
    EXPECT_EQ(out.x, 0.0f);
}

TEST_F(KeyframerTest, AnEmptyTrackAnswersNothingAndTwoKeysAtOneTimeAreAJump) {
    KeyframerFlag_Z track;
    u32 out = 77;
    // Without keys the output keeps what the caller had put there, so a default can be set before
    // the call.
    EXPECT_EQ(track.GetValue(1, out), 1);
    EXPECT_EQ(out, 77u);
    LoadRecord(track, Record(3).Floats({0}).Word(5).Floats({1}).Word(6).Floats({1}).Word(7));
    track.GetValue(0.9f, out);
    EXPECT_EQ(out, 5u);
    // Two keys share time 1, and the later one wins from that time on. Just before it the first
    // key's 5 still holds.
    track.GetValue(1, out);
    EXPECT_EQ(out, 7u);
}

TEST_F(KeyframerTest, CurvesAreCubicAndTellWhetherTheyRise) {
    KeyframerFloat_Z track;
    LoadRecord(track, Record(0, 3).Floats({0, 0, 0, 0}).Floats({2, 1, 0, -4}).Floats({4, 1, 4, 0}));
    f32 out;
    bool rising;
    track.GetValue(1, out, rising);
    EXPECT_EQ(out, 0.5f);
    EXPECT_TRUE(rising);
    track.GetValue(0.5f, out);
    // A quarter of the way with flat tangents gives 3/16 - 2/64 = 0.15625, where a straight line
    // would give 0.25.
    EXPECT_EQ(out, 0.15625f);
    // The second part starts and ends at 1 but leaves with a tangent of -4, so it dips below 1 and
    // is still falling here.
    track.GetValue(2.2f, out, rising);
    EXPECT_LT(out, 1.0f);
    EXPECT_FALSE(rising);
}

TEST_F(KeyframerTest, EveryStoredFormIsReadToItsEnd) {
    f32 number;
    Vec3f vector;
    Vec4f four;

    KeyframerFloatComp_Z curve;
    // Packed numbers count steps of 1/4096. So 4096 is read as 1, and the smallest short, -32768,
    // as -8.
    LoadRecord(curve, Record(0, 1).Floats({0}).Shorts({4096, 0, 0, 0}));
    curve.GetValue(0, number);
    EXPECT_EQ(number, 1.0f);

    KeyframerFloatLinearComp_Z linear;
    LoadRecord(linear, Record(0, 1).Floats({0}).Shorts({-32768, 0}));
    linear.GetValue(0, number);
    EXPECT_EQ(number, -8.0f);

    KeyframerVec3fComp_Z place;
    LoadRecord(place, Record(0, 1).Floats({0}).Shorts({4096, 8192, -4096, 0, 0, 0, 0, 0, 0, 0}));
    place.GetValue(0, vector);
    EXPECT_THAT(vector, IsAt(1, 2, -1));

    KeyframerVec4fLinear_Z colour;
    LoadRecord(colour, Record(0, 2).Floats({0, 1, 1, 1, 0.5f}).Floats({1, 1, 1, 1, 0.5f}));
    colour.GetValue(0.5f, four);
    // In this form the fourth part is interpolated by nobody: it is 1 between keys, although both
    // keys hold 0.5. The packed form below does interpolate it.
    EXPECT_EQ(four.w, 1.0f) << "between keys";
    colour.GetValue(1, four);
    EXPECT_EQ(four.w, 0.5f) << "at a key";

    KeyframerVec4fLinearComp_Z packed;
    LoadRecord(packed, Record(0, 2).Floats({0}).Shorts({0, 0, 0, 0}).Floats({1}).Shorts({0, 0, 0, 4096}));
    packed.GetValue(0.5f, four);
    EXPECT_EQ(four.w, 0.5f);

    // Only the second key holds its value until the next one. Each key's own flag decides this, not the track's.
    KeyframerExtVec3f_Z frames;
    // Key times are counted in sixtieths of a second, so the keys lie at 0, 0.5 and 1. At 0.25 the
    // value is halfway from 0 to 2. At 0.75 the second key still holds its 2.
    Record record(KeyTrackFlag::Step, 3);
    record.Shorts({0, 0}).Floats({0, 0, 0, 0, 0, 0, 0, 0, 0});
    record.Shorts({30, KeyExtVec3f_Z::Step}).Floats({2, 0, 0, 0, 0, 0, 0, 0, 0});
    record.Shorts({60, 0}).Floats({4, 0, 0, 0, 0, 0, 0, 0, 0});
    LoadRecord(frames, record);
    frames.GetValue(0.25f, vector);
    EXPECT_EQ(vector.x, 1.0f);
    frames.GetValue(0.75f, vector);
    EXPECT_EQ(vector.x, 2.0f);

    KeyframerFloatLinear_Z steps; // of 1/4096 each
    steps.Keys.Add();
    steps.Keys[0].time = 0;
    // The key holds whole steps, not the number itself: 200 / 4096 = 0.048828125.
    steps.Keys[0].value = 200;
    steps.GetValue(0, number);
    EXPECT_EQ(number, 0.048828125f);
}

TEST_F(KeyframerTest, RotationsTurnTheShortWay) {
    // The track ends in a quarter turn around Y, stored as a quaternion or as its negative. Both are the same rotation,
    // but a plain interpolation to the negative would turn backwards by three quarters.
    for (const s32 part : {1414, -1414}) {
        KeyframerRot_Z track;
        // Parts are stored in steps of 1/2000, and 1414 stands for the 0.707 of a quarter turn.
        // Half of it is an eighth of a turn, which gives the nose equal x and z.
        LoadRecord(track, Record(2).Floats({0}).Shorts({0, 0, 0, 2000}).Floats({1}).Shorts({0, part, 0, part}));
        Quat q;
        track.GetValue(0.5f, q);
        const Vec3f nose = q * VEC3F_FRONT;
        EXPECT_NEAR(nose.x, 0.7071f, 0.002f) << part;
        EXPECT_NEAR(nose.z, 0.7071f, 0.002f) << part;
    }
}

TEST_F(KeyframerTest, RotationsAreStoredInStepsOrAsAngles) {
    KeyRot_Z key;
    key.Set(Quat(1, -1, 0, 0));
    EXPECT_EQ(key.x, 2000);
    // -2000 + 0.5 is -1999.5, and cutting that leaves -1999. For x, 2000.5 is cut to 2000.
    EXPECT_EQ(key.y, -1999) << "cut towards zero after half a step";

    KeyframerBezierRot_Z angles;
    Record record(2);
    // The second key is half a turn around Y, so the middle is a quarter turn and the front points
    // along x.
    record.Floats({0, 0, 0, 0, 0, 0, 0, 0, 0, 0}).Floats({1, 0, Pi, 0, 0, 0, 0, 0, 0, 0});
    LoadRecord(angles, record);
    Quat q;
    angles.GetValue(0.5f, q);
    EXPECT_THAT(q * VEC3F_FRONT, IsAt(1, 0, 0));
}

TEST_F(KeyframerTest, APartOfTheKeysCanBeATrackOfItsOwn) {
    KeyframerVec3fComp_Z shared;
    shared.SetReserve(4);
    for (s32 i = 0; i < 4; ++i) {
        KeyVec3fComp_Z key;
        // The times run 0, 1, 0, 1, so the four keys form two tracks of two keys, one behind the
        // other.
        key.time = f32(i % 2);
        key.Set(Vec3f(f32(i), 9, 0), VEC3F_NULL, VEC3F_NULL);
        shared.Keys.Add(key);
    }
    Vec3f out;
    // The first two arguments are the start and the number of the keys. The answer counts from
    // that start: 1 is the second key of the part, and 2 means that the time is past its end.
    // There the last key of the part holds, not the next track's first.
    EXPECT_EQ(shared.GetCctValue(2, 2, 0.5f, out), 1);
    EXPECT_THAT(out, IsAt(2.5f, 8, 0)); // a packed key can't hold more than 8
    EXPECT_EQ(shared.GetCctValue(0, 2, 5, out), 2);
    EXPECT_THAT(out, IsAt(1, 8, 0));
}

struct MessageTrackTest : KeyframerTest {
    KeyframerMessage_Z track;
    RegMessage_Z room[8];

    /// Keys at 0, 0.1, 0.5, 0.9, 1, 1.5 and 2. Each has two messages: the id of one is the key's index, that of the
    /// other is 20.
    MessageTrackTest() {
        Record record(7);
        s32 id = 0;
        for (f32 time : {0.0f, 0.1f, 0.5f, 0.9f, 1.0f, 1.5f, 2.0f})
            record.Floats({time})
                .Word(2)
                .Word(u32(id++))
                .Word(5)
                .Word(0)
                .Floats({1})
                .Word(0)
                .Word(20)
                .Word(6)
                .Word(0)
                .Floats({1})
                .Word(0);
        LoadRecord(track, record);
    }
    /// The times of the messages with id 20 in a span.
    std::vector<f32> Times(f32 from, f32 to) {
        MessageList_Z list{room, 8};
        track.GetValue(from, to, 2.0f, list, 20);
        std::vector<f32> times;
        for (s32 i = 0; i < list.count; ++i) times.push_back(room[i].time);
        return times;
    }
};

TEST_F(MessageTrackTest, ASpanIncludesItsStartAndTheEndOfThePeriod) {
    using Is = std::vector<f32>;
    // The key at 1.0 is left for the span that starts there. If both spans had it, two frames in a
    // row would send the same message.
    EXPECT_EQ(Times(0.5f, 1.0f), (Is{0.5f, 0.9f}));
    EXPECT_EQ(Times(0.95f, 2.0f), (Is{1.0f, 1.5f, 2.0f}));
    // A start later than the end means that the time has gone round, so the span runs to the
    // period's end and on from 0.
    EXPECT_EQ(Times(1.5f, 0.2f), (Is{1.5f, 2.0f, 0.0f, 0.1f})) << "round the end";
    EXPECT_EQ(Times(0.6f, 0.7f), (Is{}));
    EXPECT_EQ(Times(3.0f, 0.1f), (Is{0.0f})) << "from beyond the end";
}

TEST_F(MessageTrackTest, AFullListDropsTheRest) {
    MessageList_Z list{room, 3};
    // Keys 4 to 6 have six messages for three places. They are filled in order with ids 4, 20 and
    // 5, and the rest is dropped.
    track.GetCctValue(4, 3, 0, 2, 2, list);
    EXPECT_EQ(list.count, 3);
    EXPECT_EQ(room[0].id, 4);
    EXPECT_EQ(room[2].id, 5);
}

TEST_F(MessageTrackTest, FindsByIdAndValue) {
    Message_Z pattern;
    pattern.id = 20;
    pattern.value = 6;
    RegMessage_Z found;
    EXPECT_TRUE(track.Get(0.2f, 2, 2, pattern, found));
    EXPECT_EQ(found.time, 0.5f);
    // Value 5 does occur in the track, but only in messages with other ids. Id and value must
    // match in the same message.
    pattern.value = 5;
    EXPECT_FALSE(track.Get(0, 2, 2, pattern, found));
}

TEST_F(MessageTrackTest, SomeMessagesNameAResourceAndKeepIt) {
    Record record(1);
    record.Floats({0}).Word(2);
    // From this id on, a stored name takes the place of the number that other messages have as
    // their value.
    for (const char* name : {"DOOR", "NOBODY"}) record.S32(Message_Z::FirstLink).Name(name).U32(0).F32(1).U32(0);
    LoadRecord(track, record);
    Message_Z& door = track.Keys[0].messages[0];
    EXPECT_FALSE(door.GetLink().IsValid()) << "not before all is loaded";

    BaseObject_ZHdl target = gData.ClassMgr->NewResource(Name_Z("Node_Z"), Name_Z("DOOR"));
    track.EndLoad();
    EXPECT_EQ(door.GetLink(), target);
    // A name that nobody bears leaves its message without a link, and loading goes on.
    EXPECT_FALSE(track.Keys[0].messages[1].GetLink().IsValid());
    gData.ClassMgr->ClearMark();
    track.MarkHandles();
    // The mark is what shows that the track holds on to its target, so MarkHandles has to pass
    // through the links of the messages.
    EXPECT_TRUE(gData.ClassMgr->IsMarked(target));
}

TEST_F(MessageTrackTest, ADamagedCountLeavesAnEmptyTrack) {
    // The record promises over two billion keys and holds a single number. The load has to fail
    // without keeping any key.
    Record record(0x7FFFFFFF);
    record.Floats({1});
    DataReader_Z in = ReadFrom(record);
    track.Load(in);
    EXPECT_TRUE(in.IsFailed());
    EXPECT_TRUE(track.IsEmpty());
}

} // namespace
