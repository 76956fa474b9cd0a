/*
 * Plays short animations on a small figure and checks where its bones stand, which messages its
 * agent hears, and what happens to sounds, materials, parts and morphs. A test that plays a move
 * first calls Build, then hands over a record from an AnimationWriter, either to the player itself
 * or through the agent with its queue and layers. Run then moves the world on in eighths of a
 * second. Many tests share one stride in which the hips cover one unit in one second, so that the
 * x of a bone tells the time within the move.
 */
#include "Figures.h"
#include "MaterialWriter.h"
#include "Material_Z.h"
#include "SoundManager_Z.h"
#include "TrackMessage_Z.h"
#include "VectorMatchers.h"

using testing::ElementsAre;

namespace {

struct Players : Figures {
    // HIPS stands one unit above BASE and TETE one unit above HIPS, so at rest TETE is at (0, 2,
    // 0). A bone takes its parent by index, so parents come first.
    const SkeletonWriter figure{.bones = {{"BASE"}, {"HIPS", 0, {0, 1, 0}}, {"TETE", 1, {0, 1, 0}}}};

    /// The hips go from x = 0 to 1 in a second.
    static AnimationWriter Stride(u16 flags = 0, const Keys<MessageWriter>& messages = {}) {
        // Both tangents equal the slope from key to key, which makes the curve a straight line: at
        // 0.25 s, x is 0.25.
        const Vec3f way = VEC3F_RIGHT;
        const CurveKeys<Vec3f> keys = {{0, {0, 1, 0}, way, way}, {1, {1, 1, 0}, way, way}};
        return {
            .flags = flags,
            .bones = {{.name = "TAIL"}, {.name = "HIPS", .translation = keys, .messages = messages}, {.name = "TETE"}}};
    }
    // The figure has no TAIL, and the move has no track for BASE. Tracks therefore have to find
    // their bones by name, not by their place in the list.
    static AnimationWriter Holding(const char* bone, const Vec3f& place) {
        return {.bones = {{.name = "TAIL"}, {.name = bone, .translation = {{0, place}}}}};
    }
    // An eighth is exact in binary, so sums of steps carry no rounding error and times can be
    // compared with EXPECT_EQ.
    void Run(s32 eighths) { world.Run(eighths, 0.125f); }
    bool Plays(s32 layer = 0) const { return player->GetLayer(layer).animation.IsValid(); }
};

} // namespace

TEST_F(Players, LoopAndSendEachMessageOnceARound) {
    Build(figure);
    agent->SetAnimHdlAndMsg(Add(Stride(AnimationFlag::Loops, {{0, {200}}, {0.95f, {201, 5}}})), 202, 0, 0);
    Run(4); // the first animation never blends
    EXPECT_THAT(At("TETE"), IsAt(0.5f, 2, 0));
    Run(6);
    EXPECT_THAT(At("TETE"), IsAt(0.25f, 2, 0));
    // Now 4 + 6 + 7 = 17 eighths have passed, which is two rounds and an eighth. The end message
    // 202 still comes only once, after the first round.
    Run(7);
    EXPECT_THAT(agent->Heard(), ElementsAre(200, 201, 200, 202, 201));
    // The record belongs to the message heard last, 201, which has the value 5 and sits in the
    // track of HIPS.
    EXPECT_EQ(agent->record.value, 5u);
    EXPECT_EQ(agent->record.bone, &Bone("HIPS"));
}

TEST_F(Players, TurnBonesByEitherKindOfKey) {
    Build(figure);
    const f32 quarter = 1.5707963f;
    AnimationWriter move{.bones = {{.name = "HIPS", .angles = {{0, VEC3F_NULL}, {1, {0, 0, quarter}}}}}};
    player->SetAnim(Add(move), 0, false, 0);
    Run(8);
    // A quarter turn about z takes the offset of TETE from (0, 1, 0) to (-1, 0, 0), and HIPS
    // itself stays at y = 1.
    EXPECT_THAT(At("TETE"), IsAt(-1, 1, 0));
    move.bones[0].rotation = {{0, QUAT_NULL}, {0.5f, Quat(quarter, VEC3F_RIGHT)}};
    move.bones[0].scale = {{0, VEC3F_ONE}, {0.5f, VEC3F_ONE * 2}};
    player->SetAnim(Add(move), 0, false, 0);
    // The modifier is added to the scale of the move: 2 - 1.5 = 0.5. The turn about x points TETE
    // along z, so it ends half a unit in front of HIPS.
    player->GetModifiers().Add({.scale = VEC3F_ONE * -1.5f, .id = BoneId::Hips});
    // Five eighths lie past the last rotation and scale keys at 0.5, whose values hold from there
    // on.
    Run(5);
    EXPECT_THAT(At("TETE"), IsAt(0, 1, 0.5f));
}

TEST_F(Players, BlendFromTheCurrentPose) {
    Build(figure);
    player->SetAnim(Add(Holding("HIPS", {-1.5f, 1, 0})), 0, true, 0);
    // The blend aims at where the stride will be when the blend ends, x = 0.5, and not at its
    // first pose. Halfway through, the hips are at -1.5 + 0.75 * 2 = 0.
    const SeqAnim_Z stride{.animation = Add(Stride()), .blendDuration = 0.5f};
    player->SetAnim(stride, 0);
    Run(2);
    EXPECT_THAT(At("HIPS"), IsAt(0, 1, 0)); // three quarters of the way from -1.5 to 0.5
    EXPECT_EQ(player->GetCurTime(0), 0.25f);
    // The layer's own time stands at 0 while the blend runs; GetCurTime counts the time spent
    // blending.
    EXPECT_EQ(player->GetLayer(0).time, 0);
    Run(3);
    // Two and three eighths make 0.625, so the time of the blend counts as time of the move.
    EXPECT_THAT(At("HIPS"), IsAt(0.625f, 1, 0));

    // A change without a blend takes effect at once, even in the middle of another blend.
    player->SetAnim(stride, 0);
    // The move starts at 0.25 s, and the bones are there without a Run.
    player->SetAnim(stride.animation, 0, false, 0.25f);
    EXPECT_THAT(At("HIPS"), IsAt(0.25f, 1, 0));
    player->SetAnim(Add(Stride(AnimationFlag::NeverBlends)), 0, true, 0);
    EXPECT_THAT(At("HIPS"), IsAt(0, 1, 0));
    // A start at the very end leaves nothing to play, so the layer is empty at once.
    player->SetAnim(stride.animation, 0, false, 1);
    EXPECT_FALSE(Plays());
}

TEST_F(Players, RepeatTheSectionBetweenMarkers) {
    Build(figure);
    const auto marked = [&](f32 from, f32 to, u32 count = 1) {
        return Add(Stride(0, {{from, {TrackMessage::LoopStart}}, {to, {TrackMessage::LoopEnd, count}}}));
    };
    const auto eighthsOf = [&](const Animation_ZHdl& move) {
        player->SetAnim(move, 0, false, 0);
        s32 count = 0;
        // The limit of 50 ends the loop if a section were repeated without end.
        for (; Plays() && count < 50; ++count) Run(1);
        return count;
    };
    // A move of one second takes nine steps: eight to reach its end, and one more after which it
    // no longer plays. Repeating the half second from 0.3 to 0.8 once adds four, which makes 13.
    EXPECT_EQ(eighthsOf(marked(0.3f, 0.8f)), 13);
    for (const u32 count : {0u, 1u, 2u, 500u})
        EXPECT_EQ(eighthsOf(marked(0.3f, 0.3f, count)), 9) << "a section of no length takes no time, " << count;

    player->SetAnim(marked(0.3f, 0.8f), 0, false, 0);
    // The first step goes from 0.25 to 0.375 and passes the start marker. The second goes from
    // 0.75 to 0.875 and passes the end marker, but a jump in time forgets the section, so the move
    // doesn't go back. The third shows that time can also be set backwards.
    for (const f32 time : {0.25f, 0.75f, 0.125f}) {
        player->SetCurTime(time);
        Run(1);
        EXPECT_THAT(At("HIPS"), IsAt(time + 0.125f, 1, 0));
    }
}

TEST_F(Players, SendTheRemainingMessagesOfAMoveThatIsCutShort) {
    Build(figure);
    player->SetAnim(
        Add(Stride(0, {{0.1f, {TrackMessage::StrikeOn}}, {0.8f, {TrackMessage::StrikeOff}}, {0.9f, {200, 9}}})), 0,
        false, 0);
    // A quarter of a second passes StrikeOn at 0.1, but neither StrikeOff nor message 200.
    Run(2);
    EXPECT_TRUE(Bone("HIPS").HasBoneFlag(BoneFlag::Strikes));
    // With true, the messages still to come are sent. StrikeOff acts on the bone within the call,
    // while the agent hears 200 in the next frame.
    agent->ClearAllAnims(true);
    EXPECT_FALSE(Bone("HIPS").HasBoneFlag(BoneFlag::Strikes));
    Run(1);
    EXPECT_THAT(agent->Heard(), ElementsAre(200));
    EXPECT_GE(agent->param, AnimationManager_Z::MaxRegMessages);
    EXPECT_EQ(agent->record.value, 9u);
}

TEST_F(Players, SwitchTheDynamicsBelowABoneOnAndOff) {
    Build(figure);
    // The messages sit in the track of HIPS. They reach TETE below it, but not its parent BASE.
    player->SetAnim(Add(Stride(0, {{0.1f, {TrackMessage::DynamicsOn}}, {0.5f, {TrackMessage::DynamicsOff}}})), 0, false,
                    0);
    Run(2);
    EXPECT_TRUE(Bone("TETE").HasBoneFlag(BoneFlag::DynamicOn));
    EXPECT_FALSE(Bone("BASE").HasBoneFlag(BoneFlag::DynamicOn));
    Run(3);
    EXPECT_FALSE(Bone("TETE").HasBoneFlag(BoneFlag::DynamicOn));
}

TEST_F(Players, FadeOutALoopingSoundEvenWhenCutShort) {
    Build(figure);
    Load<Sound_Z>("Sound_Z", "HUM", ByteWriter().U32(8000).U32(0).U8(SoundFlag::Looping).U8(0));
    const MessageWriter start{TrackMessage::StartSound, 0, "HUM", PlayFlag::AnyRange};
    player->SetAnim(Add(Stride(0, {{0.1f, start}, {0.9f, {TrackMessage::StopSound, 0, "HUM"}}})), 0, false, 0);
    Run(2);
    const Track_Z& track = gData.SoundMgr->GetTrack(0);
    // The checks that follow mean something only if the sound has started, so the test ends here
    // if it hasn't.
    ASSERT_EQ(track.node.Get(), &node);
    EXPECT_FALSE(track.HasFlag(TrackFlag::FadingOut));
    // The move is cut at 0.25 s, long before its StopSound at 0.9. A looping sound has no end of
    // its own, so it would go on if that message were lost.
    agent->ClearAllAnims(true);
    EXPECT_TRUE(track.HasFlag(TrackFlag::FadingOut));
}

TEST_F(Players, GiveBonesBackToTheBaseWhenAnOverlayGoes) {
    Build(figure, AgentFlag::MixesAnimations);
    agent->SetSeq({.animation = Add(Stride(AnimationFlag::Loops))}, 0);
    agent->SetSeq({.animation = Add(Holding("TETE", {0, 3, 0}))}, 1);
    Run(2);
    // The overlay holds TETE three units above HIPS, which the base has moved to (0.25, 1, 0).
    EXPECT_THAT(At("TETE"), IsAt(0.25f, 4, 0));
    agent->ClearAnim(1, true);
    Run(1);
    // The stride has no keys for TETE, so the bone must get its rest place back, one unit above
    // HIPS; otherwise it would keep the place from the overlay.
    EXPECT_THAT(At("TETE"), IsAt(0.375f, 2, 0));
}

TEST_F(Players, PlayAQueueWithOneEndMessageEach) {
    Build(figure);
    const Animation_ZHdl looping = Add(Stride(AnimationFlag::Loops));
    // A looping move has no end, so `once` is needed for the queue to go on after the first round.
    agent->SetSeq({.animation = looping, .endMessage = 200, .once = true}, 0);
    agent->AddSeq({.animation = looping, .endMessage = 201}, 0);
    // SetNextSeq replaces what is waiting, which is why 201 is never heard.
    agent->SetNextSeq({.animation = Add(Stride()), .endMessage = 202, .endParam = 3}, 0);
    // There is no animation 7, so none of these calls changes the queue.
    agent->SetAnimAndMsg(7, 203);
    agent->AddAnimAndMsg(7, 203, 0, 0);
    agent->SetNextAnim(7, 0);
    Run(12);
    EXPECT_THAT(agent->Heard(), ElementsAre(200));
    // Heard gives only what has come since it was last asked, so 200 isn't in the second list.
    Run(12);
    EXPECT_THAT(agent->Heard(), ElementsAre(202));
    EXPECT_EQ(agent->param, 3);
    EXPECT_FALSE(Plays());

    const Animation_ZHdl once = Add(Stride());
    agent->ClearAllAnims(false);
    agent->SetSeq({.animation = once}, 0);
    // Seven moves can wait behind the one that plays. 201 to 207 fill these places; 208 and then
    // 209 each replace the last, so 207 and 208 are never heard.
    for (s32 i = 1; i <= 9; ++i) agent->AddSeq({.animation = once, .endMessage = 200 + i}, 0);
    Run(100);
    EXPECT_THAT(agent->Heard(), ElementsAre(201, 202, 203, 204, 205, 206, 209));
}

TEST_F(Players, ChangeMaterialsPartsAndMorphs) {
    const Material_Z& skin = Load<Material_Z>("Material_Z", "SKIN", MaterialWriter());
    const ObjectDatas_Z& hat = Load<ObjectDatas_Z>("MeshData_Z", "HAT", MeshDataWriter());
    SkeletonWriter dressed = figure;
    dressed.materials = {"SKIN"}, dressed.datas = {{"HAT"}}, dressed.morphs = {"SMILE"};
    Build(dressed);
    AnimationWriter move = Stride(0, {{0, {.id = TrackMessage::MaterialColor, .value = 0xFF3300, .name = "SKIN"}}});
    move.materials = {{.name = "SKIN", .emissive = {{0, VEC3F_NULL}, {1, {0, 1, 0}}}}};
    // The figure has neither SCARF nor FROWN. The move has to play all the same.
    move.parts = {{"HAT", {{0, 0}, {0.9f, 1}}}, {"SCARF"}};
    move.morphs = {{"SMILE", {{0, 0}, {1, 1}}}, {"FROWN", {{0, 1}}}};
    player->SetAnim(Add(move), 0, false, 0);
    Run(4);
    // The bytes of 0xFF3300 are red, green and blue: 0x33 is 51, and 51 / 255 = 0.2.
    EXPECT_THAT(skin.GetDiffuse(), IsAt(1, 0.2f, 0));
    EXPECT_THAT(skin.GetEmissive(), IsAt(0, 0.5f, 0));
    // A part keeps the value of its last key until the next one: at 0.5 s that is the 0 from the
    // start, as the 1 comes only at 0.9.
    EXPECT_TRUE(hat.HasFlag(ObjectDataFlag::Hidden));
    EXPECT_EQ(skel->GetMorphTargetObject(gData.AnimMgr->GetMeshByName(Name_Z("SMILE"))).Weight, 0.5f);
    agent->ClearAllAnims(true);
    EXPECT_FALSE(hat.HasFlag(ObjectDataFlag::Hidden));
}

TEST_F(Players, TellWhenAMessageComes) {
    AnimationWriter record = Stride(0, {{0.2f, {200}}, {0.6f, {200}}});
    record.bones[2].messages = {{0.4f, {201}}};
    const Animation_Z& move = *Add(record).Get();
    // With -1 no bone is singled out. The search starts at 0.3, so it skips the 200 at 0.2. Where
    // nothing is found the result is -1, which can't be the time of a message.
    EXPECT_EQ(move.GetTimeFromMessage(200, -1, 0.3f), 0.6f);
    EXPECT_EQ(move.GetTimeFromMessage(201, BoneId::Hips, 0), 0.4f);
    EXPECT_EQ(move.GetTimeFromMessage(200, BoneId::Head, 0), -1);
    EXPECT_EQ(move.GetTimeFromMessage(200, BoneId::Link, 0), -1);
}

TEST_F(Players, MoveThoughAPartNamesKeysOfAnEmptyTrack) {
    Build(figure);
    AnimationWriter move = Stride();
    move.parts = {{"HAT"}};
    ByteWriter record = move;
    record.SetU32(record.GetSize() - 4 - 4, 0x00000001); // the index of the hat's first key, and the number of its keys
    const Animation_ZHdl loaded = Add(Stride());
    // The changed bytes are loaded over an animation that was made from a good record, so its
    // handle can be used as before.
    LoadRecord(*loaded.Get(), record);
    player->SetAnim(loaded, 0, false, 0);
    Run(4);
    EXPECT_THAT(At("TETE"), IsAt(0.5f, 2, 0));
}

TEST_F(Players, StandStillWithADamagedMove) {
    Build(figure);
    AnimationWriter unsorted = Stride();
    // The first key now comes after the second, which stays at 1, so the times no longer rise.
    unsorted.bones[1].translation[0].time = 2;
    ByteWriter outside = Stride();
    outside.SetU32(outside.GetSize() - 12 - 20, 0x00010002); // the head's translation: two keys from index 1 on, though
                                                             // the track ends there
    const Animation_ZHdl move = Add(Stride());
    for (const ByteWriter& record : {ByteWriter(unsorted), outside}) {
        LoadCutRecord(*move.Get(), record, 0);
        player->SetAnim(move, 0, true, 0);
        Run(2);
        EXPECT_FALSE(Plays());
        // This is the rest pose: a damaged record must not move any bone, not even for the first
        // step.
        EXPECT_THAT(At("TETE"), IsAt(0, 2, 0));
    }
}
