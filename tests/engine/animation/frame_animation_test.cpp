/*
 * Plays animations that move a node, send notes and give orders to each other, then checks the
 * position, visibility, colour or messages that result. A test writes a record, often Rising with
 * notes or orders added, and hands it to Load. Run steps through frames of an eighth of a second
 * unless told otherwise: clocks and messages first, then poses, then the world. Where Rising moves
 * the node, Height reads as the animation's time in seconds. SetAnimOnTime and PlayThrough reach a
 * pose without running frames.
 */
#include "AnimFrameWriter.h"
#include "AnimFrame_Z.h"
#include "GameLevel.h"
#include "HFog_Z.h"
#include "Light_Z.h"
#include "Listener.h"
#include "MaterialAnim_Z.h"
#include "Omni_Z.h"
#include "SplineWriter.h"
#include "Spline_Z.h"
#include "TrackMessage_Z.h"
#include "VectorMatchers.h"

using namespace AnimFrameFlag;
using testing::ElementsAre;

namespace {

struct NodeAnimations : testing::Test {
    NodeAnimations() { root.AddSon(Node_ZHdl(lift.GetHandle()), false); }

    /// Rises by one unit a second, for two seconds.
    static AnimFrameWriter Rising(u16 flags) {
        // Both tangents equal the whole way of 2 between the keys, which straightens the cubic
        // into a line. Other tangents would give the same ends, but the heights in between would
        // no longer match the time.
        const Vec3f way(0, 2, 0);
        return {.node = "SHED>LIFT",
                .duration = 2,
                .flags = flags,
                .translation = {{0, VEC3F_NULL, way, way}, {2, way, way, way}}};
    }
    AnimFrame_Z& Load(const AnimFrameWriter& record, const char* name = "FIRST") {
        const AnimFrame_ZHdl loaded(gData.ClassMgr->NewResource(Name_Z("AnimFrame_Z"), Name_Z(name)));
        LoadRecord(*loaded.Get(), record);
        all.push_back(loaded.Get());
        // Names of other animations are looked up at the end of loading. Repeating this for the
        // earlier ones lets them find an animation that was loaded after them.
        for (AnimFrame_Z* animation : all) animation->EndLoad();
        return *loaded.Get();
    }
    void Run(s32 frames, f32 dt = 0.125f) {
        for (s32 i = 0; i < frames; ++i) {
            // Every clock moves before any pose is applied, so an animation started by an order
            // can show its pose in the same frame. The order within the list matters too: an order
            // reaches an animation further down before that one's own clock has moved.
            for (AnimFrame_Z* animation : all) animation->UpdateMessage(dt);
            for (AnimFrame_Z* animation : all) animation->Update();
            world.Run(1, dt);
        }
    }
    f32 Height() const { return lift.GetWorldTranslation().y; }

    World world{64 << 20};
    Node_Z& root = world.AddNode("ROOT");
    Node_Z& lift = NewNode("SHED", "LIFT");
    std::vector<AnimFrame_Z*> all;
};

} // namespace

TEST_F(NodeAnimations, LoopAndSendEachNoteOnceARound) {
    Listener& listener = Listener::On(world, lift);
    AnimFrameWriter record = Rising(Playing);
    record.notes = {{0, {.id = 200}}, {1.95f, {.id = 201, .value = 7}}};
    AnimFrame_Z& animation = Load(record);
    Run(2, 0.95f);
    EXPECT_THAT(listener.Heard(), ElementsAre(200));
    // The clock stood at 1.9, so 0.2 more takes it past the end at 2 and round to 0.1, over the
    // note at 1.95 and then the one at 0.
    animation.UpdateMessage(0.2f); // advances the clock; the next Run only applies the pose
    Run(1);
    EXPECT_NEAR(Height(), 0.1f, 1e-4f);
    // The clock passes 201 before 200, but Listen asks for ids in rising order, so Heard lists
    // them by id and not by time. For the same reason the last record kept is that of 201.
    EXPECT_THAT(listener.Heard(), ElementsAre(200, 201));
    EXPECT_EQ(listener.record.value, 7u);
    EXPECT_EQ(listener.record.node.Get(), &lift);
}

TEST_F(NodeAnimations, RestAtTheirEndAndStartAgainUnlessSingle) {
    for (const bool single : {false, true}) {
        // The list drops the animation of the earlier round, which would otherwise go on moving
        // the same lift.
        all.clear();
        AnimFrame_Z& animation = Load(Rising(single ? Once | Single : Once), single ? "SINGLE" : "ONCE");
        animation.DoStart(0, 0, -1);
        // Twenty frames are 2.5 seconds, half a second more than the animation lasts, so it has
        // come to rest at 2.
        Run(20);
        EXPECT_EQ(Height(), 2);
        animation.DoStart(0, 0, -1);
        Run(4);
        // Four frames after the second start, the plain one is at 0.5 on its way up again. The
        // Single one ignores the start and stays at its end.
        EXPECT_EQ(Height(), single ? 2 : 0.5f);
        animation.ResetAnim();
        Run(4);
        EXPECT_NEAR(Height(), 0, 1e-4f);
        // After the reset even the Single one accepts a start. The lift stands at 0.25, the time
        // given to Start, although Stop follows before a frame has run.
        animation.Start(0.25f);
        animation.Stop(0);
        Run(4);
        EXPECT_EQ(Height(), 0.25f);
    }
}

TEST_F(NodeAnimations, WaitOutADelayLongerThanThemselves) {
    Listener& listener = Listener::On(world, lift);
    AnimFrameWriter record = Rising(Once);
    record.notes = {{0, {.id = 200}}};
    AnimFrame_Z& animation = Load(record);
    for (s32 round = 0; round < 2; ++round) {
        const f32 before = Height();
        animation.DoStart(3, 0, -1);
        // The 24 frames use up the delay of 3 seconds exactly, and two more bring the lift to
        // 0.25. In the second round it waits at 2, where the first round left it, so the delay
        // must not touch the pose. The note at 0 belongs to the start of the movement, not of the
        // delay.
        Run(24);
        EXPECT_EQ(Height(), before);
        EXPECT_THAT(listener.Heard(), ElementsAre());
        Run(2);
        EXPECT_EQ(Height(), 0.25f);
        Run(20);
        EXPECT_THAT(listener.Heard(), ElementsAre(200));
    }
}

TEST_F(NodeAnimations, StartSuspendAndStopEachOther) {
    AnimFrame_Z& rising = Load(Rising(0));
    NewNode("SHED", "CLOCK");
    const AnimFrame_Z& clock = Load({.node = "SHED>CLOCK",
                                     .duration = 9,
                                     .flags = Playing,
                                     .orders = {{0.2f, {"FIRST", KeyStartStop_Z::Start}},
                                                {0.7f, {"FIRST", KeyStartStop_Z::Suspend}},
                                                {1.7f, {"FIRST", KeyStartStop_Z::Start}},
                                                {2.2f, {"CLOCK", KeyStartStop_Z::Stop}}}},
                                    "CLOCK");
    // The clock goes first, so its orders count in the frame that sends them. Started in frame 2
    // and suspended in frame 6, the lift moves in frames 2 to 5, which gives 0.5. Started again in
    // frame 14, it moves in 11 of the next 12 frames.
    std::swap(all[0], all[1]);
    Run(12);
    EXPECT_NEAR(Height(), 0.5f, 1e-4f);
    Run(12);
    EXPECT_NEAR(Height(), 0.5f + 11 * 0.125f, 1e-4f);
    EXPECT_TRUE(rising.IsRunning());
    EXPECT_FALSE(clock.IsRunning());
    // The clock reaches 2.25 in the frame that stops it, but its time is put just behind the order
    // at 2.2.
    EXPECT_NEAR(clock.GetTime(), 2.201f, 1e-5f);
}

TEST_F(NodeAnimations, ThatRestartEachOtherAtOnceDoNotHang) {
    for (const auto& [name, other] : {std::pair("FIRST", "SECOND"), std::pair("SECOND", "FIRST")}) {
        AnimFrameWriter record = Rising(Playing);
        // Each stops and starts the other at time 0, so every start leads to another one at the
        // same moment. Carrying them out without a limit would never end.
        record.orders = {{0, {other, KeyStartStop_Z::Stop}}, {0, {other, KeyStartStop_Z::Start}}};
        Load(record, name);
    }
    Run(2);
    // Two frames are 0.25 seconds of normal play. A greater height would mean that the restarts
    // had moved the clock as well.
    EXPECT_LT(Height(), 0.3f);
}

TEST_F(NodeAnimations, ThatEachStartTheNextOneTwiceDoNotHang) {
    for (s32 i = 0; i < 40; ++i) {
        const std::string name = std::to_string(i), next = std::to_string(i + 1);
        AnimFrameWriter record = Rising(Playing);
        // Every animation starts the next one twice. If each start passed on its own orders in
        // full, the work would double at every link, to about 2 to the power of 40 at the end of
        // the chain.
        for (const u32 action :
             {KeyStartStop_Z::Stop, KeyStartStop_Z::Start, KeyStartStop_Z::Stop, KeyStartStop_Z::Start})
            record.orders.push_back({0, {next, action}});
        Load(record, name.c_str());
    }
    Run(2);
    EXPECT_TRUE(all.back()->IsRunning());
}

TEST_F(NodeAnimations, CanStartEachOtherInALongChain) {
    constexpr s32 Works = 5'000, Length = 60'000; // a chain of more than 10,000 is cut off
    for (s32 i = 0; i < Length; ++i) {
        const std::string name = std::to_string(i), next = std::to_string(i + 1);
        // Load isn't used here because it ends the loading of the whole list each time. With
        // 60,000 links that would be about 1.8 billion calls, so EndLoad follows once after the
        // loop.
        const AnimFrame_ZHdl link(gData.ClassMgr->NewResource(Name_Z("AnimFrame_Z"), Name_Z(name.c_str())));
        LoadRecord(*link.Get(), AnimFrameWriter{.node = "SHED>LIFT",
                                                .duration = 9,
                                                .flags = u16(i == 0 ? Playing : Once),
                                                .orders = {{0, {next, KeyStartStop_Z::Start}}}});
        all.push_back(link.Get());
    }
    for (AnimFrame_Z* animation : all) animation->EndLoad();
    // Only link 0 plays by itself. The start has to travel through 5,000 links within this single
    // frame, while the far longer rest of the chain must not bring the program down.
    Run(1);
    EXPECT_TRUE(all[Works]->IsRunning());
}

TEST_F(NodeAnimations, JumpToATimeWithTheEffectsOfTheirNotesButWithoutSounds) {
    Node_Z& gate = NewNode("SHED", "GATE");
    AnimFrameWriter record = Rising(Once);
    record.notes = {{0, {TrackMessage::ShowNode, 0, "SHED>GATE"}},
                    {0.5f, {TrackMessage::StartSound, 0, "SHED>GATE"}},
                    {1, {TrackMessage::HideNode, 0, "SHED>GATE"}},
                    {1, {TrackMessage::StartMaterial, 0, "SHED>GATE"}}}; // a node, not a material animation
    AnimFrame_Z& animation = Load(record);
    // The jump passes the notes at 0, 0.5 and 1 in order, so the gate is shown and then hidden,
    // and the later note decides. The last note names a node where a material animation is
    // expected, and must do no harm.
    animation.SetAnimOnTime(1.5f);
    EXPECT_THAT(lift.GetTranslation(), IsAt(0, 1.5f, 0));
    EXPECT_TRUE(gate.HasFlag(NodeFlag::Hidden));
    // No frame has run, so the swap is needed to make the new records readable. Number 0 went to
    // ShowNode. HideNode has number 1, which shows that the sound between them was left out and
    // took no number.
    gData.AnimMgr->SwapMsgArray();
    EXPECT_EQ(gData.AnimMgr->GetRegMessage(1).id, TrackMessage::HideNode);
    animation.ResetAnim();
    EXPECT_FALSE(gate.HasFlag(NodeFlag::Hidden));
}

TEST_F(NodeAnimations, ShowOnlyTheNodesThatTheyHaveHidden) {
    Node_Z &gate = NewNode("SHED", "GATE"), &secret = NewNode("SHED", "SECRET");
    // This node is hidden before the animation plays. Its own HideNode note changes nothing there,
    // so ShowHidden must leave the node as it is.
    secret.Hide(false);
    AnimFrameWriter record = Rising(Once);
    record.notes = {{1, {TrackMessage::HideNode, 0, "SHED>GATE"}}, {1, {TrackMessage::HideNode, 0, "SHED>SECRET"}}};
    AnimFrame_Z& animation = Load(record);
    animation.SetAnimOnTime(1.5f);
    EXPECT_TRUE(gate.HasFlag(NodeFlag::Hidden));
    animation.ShowHidden();
    EXPECT_TRUE(!gate.HasFlag(NodeFlag::Hidden) && secret.HasFlag(NodeFlag::Hidden));

    animation.SetAnimOnTime(1.5f);
    // Once somebody else has shown the gate, the animation no longer answers for it. The later
    // Hide is not its own, and ShowHidden must not undo it.
    gate.UnHide(false); // as another animation or the game may do
    Run(1);
    gate.Hide(false);
    animation.ShowHidden();
    EXPECT_TRUE(gate.HasFlag(NodeFlag::Hidden));
}

TEST_F(NodeAnimations, PlayThroughAtOnceWithTheAnimationsThatTheyStart) {
    Node_Z& gate = NewNode("SHED", "GATE");
    NewNode("SHED", "DRUM");
    Load({.node = "SHED>DRUM",
          .duration = 1,
          .flags = Once,
          .notes = {{0.5f, {TrackMessage::HideNode, 0, "SHED>GATE"}}}},
         "DRUM");
    AnimFrameWriter record = Rising(Once);
    record.orders = {{1, {"DRUM", KeyStartStop_Z::Start}}};
    AnimFrame_Z& animation = Load(record);
    // DRUM hides the gate only at 0.5 of its own time. The gate is hidden without a frame having
    // run, so DRUM too has been played to its end within this call.
    animation.PlayThrough();
    EXPECT_THAT(lift.GetTranslation(), IsAt(0, 2, 0));
    EXPECT_TRUE(gate.HasFlag(NodeFlag::Hidden));
    // The frames afterwards must not start the movement again or carry it further.
    Run(4);
    EXPECT_EQ(Height(), 2);
}

TEST_F(NodeAnimations, FollowAPathNoseFirstUnderATurnedParent) {
    Spline_Z& path = *Spline_ZHdl(world.Create("Spline_Z", "PATH")).Get();
    LoadRecord(path, SplineWriter{.through = {{0, 0, 0}, {2, 0, 0}, {4, 0, 0}}});
    Node_Z& carrier = NewNode("SHED", "PATH");
    carrier.SetObject(&path);
    carrier.SetTranslation({0, 1, 0});
    carrier.InitNode();
    // The lift's parent is turned by one radian but the path isn't. The lift has to land on the
    // path in the world, so the parent's turn must be taken out of its own position.
    root.SetRotation(Quat(1.0f, VEC3F_UP));
    root.Changed();
    root.Update();
    const auto nose = [&] { return lift.GetWorldRotation() * VEC3F_FRONT; };

    AnimFrameWriter record{.node = "SHED>LIFT", .duration = 2, .flags = Playing, .follow = {{"SHED>PATH"}}};
    Load(record);
    Run(1);
    EXPECT_THAT(lift.GetWorldTranslation(), IsAt(4, 1, 0)); // without keys for its progress, it is at the path's end
    EXPECT_THAT(nose(), IsAt(root.GetRotation() * VEC3F_FRONT));

    all.clear();
    record.follow[0].lookAhead = 0.1f;
    // Progress runs from 0 to 1 in the first second and back in the next. After four frames it is
    // 0.5, the middle of a path of length 4, so x is 2. After twelve the lift is on its way back,
    // and with a look-ahead its nose points where it is going.
    record.progress = {{0, 0, 1, 1}, {1, 1, 1, -1}, {2, 0, -1, -1}};
    Load(record, "THERE_AND_BACK");
    Run(4);
    EXPECT_THAT(lift.GetWorldTranslation(), IsAt(2, 1, 0));
    EXPECT_THAT(nose(), IsAt(1, 0, 0));
    Run(8);
    EXPECT_THAT(nose(), IsAt(-1, 0, 0));
}

TEST_F(NodeAnimations, ColourAndSwitchLights) {
    AnimFrameWriter record = Rising(Playing);
    record.color = record.ambient = {{0, VEC3F_NULL}, {2, {1, 0.5f, 0}}};
    record.notes = {{0.5f, {TrackMessage::LightOff}}};
    Load(record);
    Light_Z& sun = *Handle_Z<Light_Z>(world.Create("Light_Z", "SUN")).Get();
    const LightData_ZHdl light(world.Create("LightData_Z", "SUN"));
    lift.SetObject(&sun);
    lift.SetObjectDatas(light);
    // Eight frames are one second, half of the animation, so both colours are half of their last
    // key. The note at 0.5 has switched the light off by then.
    Run(8);
    const LightValues_Z& values = light.Get()->Values;
    EXPECT_THAT(values.Color, IsAt(0.5f, 0.25f, 0));
    EXPECT_THAT(values.Ambient, IsAt(0.5f, 0.25f, 0));
    EXPECT_THAT(values.Position, IsAt(0, 1, 0));
    EXPECT_EQ(Height(), 0); // the light has moved, not its node
    EXPECT_FALSE(values.Flags & ObjectFlag::SwitchedOn);

    Omni_Z& lamp = *Handle_Z<Omni_Z>(world.Create("Omni_Z", "LAMP")).Get();
    lift.SetObject(&lamp);
    Run(4);
    EXPECT_THAT(lamp.GetEffectiveColor(), IsAt(0.75f, 0.375f, 0));
    // With this kind of light the node itself moves, unlike with the one above. It is at 1.5 after
    // twelve frames, and the colour at three quarters.
    EXPECT_EQ(Height(), 1.5f);
}

TEST_F(NodeAnimations, SwitchTheFogOfTheNodesBelow) {
    Load({.node = "SHED>LIFT",
          .duration = 2,
          .flags = Playing,
          .notes = {{0.5f, {TrackMessage::LightOn}}, {1, {TrackMessage::LightOff}}}});
    const HFogData_ZHdl mist(world.Create("HFogData_Z", "MIST"));
    lift.SetObject(Object_ZHdl(world.Create("HFog_Z", "MIST")).Get());
    lift.SetObjectDatas(mist);
    const Node_Z& rider = world.AddNode("RIDER", &lift);
    // Each round runs 0.625 seconds. The first passes the note at 0.5 and switches the fog on, the
    // second passes the one at 1 and switches it off.
    for (HFogData_Z* expected : {mist.Get(), static_cast<HFogData_Z*>(nullptr)}) {
        // The flag is cleared first, so finding it set after the frames proves that this round's
        // note asked for new lighting. SetLighting then hands the fog down to the rider.
        root.DisableFlag(NodeFlag::LightingStale);
        Run(5);
        ASSERT_TRUE(root.HasFlag(NodeFlag::LightingStale));
        root.SetLighting(nullptr, nullptr, false);
        EXPECT_EQ(rider.GetHFog(), expected);
        EXPECT_EQ(root.GetFirstHFog(), expected);
    }
}

TEST_F(NodeAnimations, StartAndStopMaterials) {
    MaterialAnim_Z& glow =
        *MaterialAnim_ZHdl(gData.ClassMgr->NewResource(Name_Z("MaterialAnim_Z"), Name_Z("GLOW"))).Get();
    Load({.node = "SHED>LIFT",
          .duration = 2,
          .flags = Playing,
          .notes = {{0, {TrackMessage::StartMaterial, 0, "GLOW"}}, {1, {TrackMessage::StopMaterial, 0, "GLOW"}}}});
    // The clock now stands at 1, but a span leaves out its own end. The note at 1 is sent in the
    // ninth frame, so the material still plays here.
    Run(8);
    EXPECT_TRUE(glow.HasState(MaterialAnimFlag::Playing));
    Run(1);
    EXPECT_FALSE(glow.HasState(MaterialAnimFlag::Playing));
}

TEST_F(NodeAnimations, StandStillWhenTheirRecordIsDamaged) {
    // In turn: a first key that lies after the second one, a position that isn't a number, and a
    // duration without end. Even an explicit start must not move the lift with any of them.
    const std::function<void(AnimFrameWriter&)> damages[] = {
        [](AnimFrameWriter& w) { w.translation[0].time = 3; },
        [](AnimFrameWriter& w) { w.translation[1].value.x = NAN; },
        [](AnimFrameWriter& w) { w.duration = INFINITY; },
    };
    AnimFrame_Z& animation = Load(Rising(Playing));
    for (const auto& damage : damages) {
        AnimFrameWriter record = Rising(Playing);
        damage(record);
        LoadCutRecord(animation, record, 0);
        animation.EndLoad();
        animation.ResetAnim();
        animation.Start(1);
        Run(2);
        EXPECT_THAT(lift.GetWorldTranslation(), IsAt(0, 0, 0));
    }
    // A loop may have a duration of 0.
    Load({.node = "SHED>LIFT", .duration = 0, .flags = Playing}, "EMPTY");
    // Every step goes past the end of such a loop, and there is no period to take away from the
    // time. The clock has to stay at 0.
    Run(2);
    EXPECT_EQ(all.back()->GetTime(), 0);
}
