// Sounds, spoken lines and music, from the disc to the mixer's output.
#include "ABC_Agent.h"
#include "AramManager_Z.h"
#include "Console_Z.h"
#include "GCSoundManager_Z.h"
#include "Listening.h"
#include "TestDisc.h"
#include "World.h"
#include "console_os.h"
#include <gmock/gmock.h>
extern "C" {
#include <libavcodec/avcodec.h>
}

using testing::HasSubstr;

namespace {

constexpr f32 Step = 0.04f;
constexpr s32 NoTrack = SoundManager_Z::NoTrack;
constexpr size_t Block = MusicWriter::BlockSamples;
/// With these pitches, whole waves fit into a block.
constexpr double LeftPitch = 250, RightPitch = 375;
/// The peak of a Sine that plays as music. At full volume it would be 0.5, but the sound manager plays music 7.6 dB
/// lower, which is a factor of 0.417.
constexpr double MusicPeak = 0.5 * 0.417;
// What each side gets of a sound in the middle, one divided by the root of two. A Sine with its
// peak of 0.5 is heard at 0.354 on both.
constexpr double Centred = 0.707;
constexpr double Click = 0.012;
/// The largest click that a loop may make, as a fraction of the tone's peak. A small click is allowed, because the
/// loop's first frame is stored without a predictor. A real jump in the wave would be as large as the tone.
constexpr double LoopClickOfPeak = 0.3;

std::string Music(size_t blocks, double left = LeftPitch, u32 nbMarkers = 0) {
    return MusicWriter{Sine(left, blocks * Block), Sine(RightPitch, blocks * Block), SampleRate, nbMarkers}.ToBytes();
}

std::string Bank() {
    std::string lips;
    // The line TT 320 lasts 4 seconds and has 120 lip values, 30 a second, each twice its index.
    // Value 91 is thus 182 and belongs to about 3.03 seconds.
    for (s32 i = 0; i < 120; ++i) lips += char(2 * i);
    return BankWriter{{{"TT 320", Sine(500, 4 * SampleRate), lips},
                       {"TT 321", Sine(500, SampleRate / 2)},
                       {"TT 322", Sine(500, 100), "", 0}}}
        .ToBytes();
}

std::string Scrambled(std::string bytes, size_t from) {
    // The bytes before from stay whole. The seed is fixed, so the noise is the same in each run,
    // and u32 arithmetic wraps by definition. The highest 8 bits are taken: the first step gives
    // 1'015'568'748, whose top byte is 60.
    for (u32 chance = 1; from < bytes.size(); ++from)
        bytes[from] = char((chance = chance * 1664525 + 1013904223) >> 24);
    return bytes;
}

constexpr s32 msg_spoken = 77;
class Speaker : public ABC_Agent {
    AGENT_Z(Speaker, ABC_Agent);
};

struct Sounding : testing::Test {
    // The sound manager comes up last, when gData already offers memory and files. Reports are
    // caught from the start, so a complaint from any Init is kept too.
    Sounding() {
        captureReports(&report, &complaints);
        gData.XRamMgr = &memory;
        memory.Init();
        gData.StreamMgr = &files;
        files.Init();
        gData.SoundMgr = &console;
        console.Init();
        startRecording();
    }
    ~Sounding() override {
        stopRecording();
        console.Shut();
        gData.SoundMgr = nullptr;
        gData.XRamMgr = nullptr;
        gData.StreamMgr = nullptr;
        captureReports(nullptr);
    }

    /// Runs the sounds for a while, and answers what was heard.
    Recording Run(f32 seconds) {
        // Drops what was recorded earlier, so the answer covers just this run. The empty braces at
        // the end build a Recording, which collects what was heard since.
        takeRecording();
        // Rounded, because a quotient such as 0.2 / 0.04 may fall just short of 5 and would lose a
        // step.
        for (s32 frames = s32(std::lround(seconds / Step)); frames > 0; --frames) {
            files.Update(Step);
            sounds.Update(Step);
            frameEnded();
            waitForRetrace();
            waitForRetrace();
        }
        return {};
    }
    Sound_ZHdl Load(const std::string& bytes) {
        const Sound_ZHdl sound(world.Create("Sound_Z", ("SOUND" + std::to_string(++nbSounds)).c_str()));
        DataReader_Z in(bytes.data(), u32(bytes.size()));
        sound.Get()->Load(in);
        return sound;
    }
    // The wave is made for SampleRate, and rate only tells how fast to play it. At half the rate,
    // 0.25 seconds of 500 Hz become half a second of 250 Hz.
    Sound_ZHdl Tone(f32 seconds, u8 flags = 0, u32 rate = SampleRate) {
        return Load(ByteWriter(SoundWriter{Sine(500, size_t(seconds * SampleRate)), rate, flags}).GetBytes());
    }
    s32 NbUsed() const {
        s32 count = 0;
        for (s32 i = 0; i < SoundManager_Z::NbTracks; ++i) count += sounds.GetTrack(i).used;
        return count;
    }
    void Do(const char* line) { EXPECT_TRUE(gData.Cons->InterpCommandLine(line)) << line; }
    void OpenBank() {
        Do("OpenSBF lines");
        Run(0.2f);
    }

    // CUT and NOISE are good for 90'000 bytes, which holds the first block but not all of the
    // second, so they are expected to play for one block. SHORT has too little even for its
    // description.
    TestDisc disc{{"THREE.VAI", Music(3)},
                  {"ONE.VAI", Music(1, 500)},
                  {"MARKED.VAI", Music(2, LeftPitch, 1)},
                  {"EMPTY.VAI", Music(0)},
                  {"SHORT.VAI", Music(1).substr(0, 100)},
                  {"CUT.VAI", Music(3).substr(0, 90'000)},
                  {"NOISE.VAI", Scrambled(Music(3), 90'000)},
                  {"LINES.SGC", Bank()},
                  {"NOISE.SGC", Scrambled(Bank(), 0)}};
    World world;
    AramManager_Z memory;
    StreamManager_Z files;
    GCSoundManager_Z console;
    SoundManager_Z& sounds = console;
    std::string report, complaints;
    s32 nbSounds = 0;
};

} // namespace

TEST(Adpcm, AnotherDecoderGetsTheSameSamples) {
    const AdpcmCoefficients weights = {0,    0,     1920, 0,   3680, -1664, 3136, -1760,
                                       3904, -1920, -900, 700, 4000, -2000, 1,    2};
    std::string frames = Scrambled(std::string(4096, 0), 0);
    // Each frame begins with a byte that names the pair of weights and the scale. The mask keeps
    // the pair within 0 to 7, the eight pairs above, and clears bit 2, so the scale is at most 11.
    for (size_t i = 0; i < frames.size(); i += AdpcmFrameBytes) frames[i] &= 0x7B;

    const AVCodec* codec = avcodec_find_decoder(AV_CODEC_ID_ADPCM_THP);
    AVCodecContext* other = avcodec_alloc_context3(codec);
    av_channel_layout_default(&other->ch_layout, 1);
    other->sample_rate = SampleRate;
    // FFmpeg expects the 16 weights as big-endian words, 32 bytes, with room for padding behind
    // them. They must be there before the decoder is opened.
    other->extradata = static_cast<u8*>(av_mallocz((other->extradata_size = 32) + AV_INPUT_BUFFER_PADDING_SIZE));
    for (size_t i = 0; i < weights.size(); ++i)
        other->extradata[2 * i] = u8(weights[i] >> 8), other->extradata[2 * i + 1] = u8(weights[i]);
    AVPacket* packet = av_packet_alloc();
    av_new_packet(packet, s32(frames.size()));
    std::ranges::copy(frames, packet->data);
    AVFrame* theirs = av_frame_alloc();
    ASSERT_EQ(avcodec_open2(other, codec, nullptr), 0);
    ASSERT_EQ(avcodec_send_packet(other, packet), 0);
    ASSERT_EQ(avcodec_receive_frame(other, theirs), 0);

    std::vector<s16> ours;
    AdpcmHistory history;
    // A frame is 16 nibbles, of which the first two are its header, so it gives 14 samples. The
    // high nibble comes first: the shift moves the wanted one to the top, and shifting back
    // extends its sign. From 0xF1 come -1 and then 1.
    for (size_t nibble = 0; nibble < 2 * frames.size(); ++nibble)
        if (nibble % 16 >= 2)
            ours.push_back(
                history.decode(weights, u8(frames[nibble / 16 * 8]), s8(frames[nibble / 2] << 4 * (nibble % 2)) >> 4));
    const auto* first = reinterpret_cast<const s16*>(theirs->data[0]);
    EXPECT_TRUE(ours == std::vector<s16>(first, first + theirs->nb_samples));
    av_frame_free(&theirs), av_packet_free(&packet), avcodec_free_context(&other);
}

TEST_F(Sounding, ASoundIsHeardAtItsPitchAndThenFreesItsTrack) {
    const Sound_ZHdl sound = Tone(0.25f, 0, SampleRate / 2);
    EXPECT_EQ(sounds.PlaySound(sound, 0), 0);
    const Recording heard = Run(0.4f);
    EXPECT_NEAR(heard.left.Pitch(), 250, 1);
    EXPECT_NEAR(heard.left.Peak(), 0.5 * Centred, 0.02);
    EXPECT_NEAR(heard.right.Peak(), 0.5 * Centred, 0.02);
    // The sound lasts 0.5 seconds, so its track is taken after 0.4 and free after 0.6.
    EXPECT_EQ(NbUsed(), 1);
    Run(0.2f);
    EXPECT_EQ(NbUsed(), 0);

    std::set<u32> rates;
    for (s32 i = 0; i < 20; ++i)
        rates.insert(sounds.GetTrack(sounds.PlaySound(sound, PlayFlag::RandomPitch)).frequency);
    EXPECT_GT(rates.size(), 10u);
    EXPECT_GE(*rates.begin(), 15'199u);
    EXPECT_LE(*rates.rbegin(), 16'000u);
    sounds.SetRandomFreqScale(-0.5f, 0.5f);
    EXPECT_EQ(sounds.GetTrack(sounds.PlaySound(sound, PlayFlag::RandomPitch)).frequency, 24'000u);
}

TEST_F(Sounding, ALoopGoesOnWithoutAClickUntilItFades) {
    // A tenth of a second holds exactly 50 waves of 500 Hz, so the end of the loop meets its
    // beginning.
    const Sound_ZHdl loop = Tone(0.1f, SoundFlag::Looping);
    const Node_ZHdl node(world.AddNode("FAN").GetHandle());
    EXPECT_EQ(sounds.PlaySound(loop, 0, node), NoTrack) << "no camera is near";
    const s32 track = sounds.PlaySound(loop, PlayFlag::AnyRange, node);
    Run(0.08f);
    sounds.StopSound(loop, node, 0.5f);
    EXPECT_EQ(sounds.PlaySound(loop, PlayFlag::AnyRange, node), track) << "playing it again ends the fade";
    EXPECT_LT(Run(1).left.WorstClick(500), LoopClickOfPeak * 0.5 * Centred);

    sounds.SetPitchRatio(1.5f, loop, node);
    sounds.SetVolumeFactor(0.5f, loop, node);
    Run(0.08f);
    const Recording changed = Run(0.4f);
    EXPECT_NEAR(changed.left.Pitch(), 750, 2);
    EXPECT_NEAR(changed.left.Peak(), 0.5 * Centred * 0.305, 0.01);

    sounds.StopSound(loop, node, 0.4f);
    Run(0.36f);
    EXPECT_EQ(NbUsed(), 1);
    Run(0.12f);
    EXPECT_EQ(NbUsed(), 0);

    sounds.PlaySound(loop, PlayFlag::AnyRange, node);
    const s32 shot = sounds.PlaySound(Tone(1), PlayFlag::AnyRange, node);
    sounds.StopSoundOnNode(node, true);
    EXPECT_TRUE(NbUsed() == 1 && sounds.GetTrack(shot).used);
}

TEST_F(Sounding, TheOldestOneShotGivesWayToANewSound) {
    const Sound_ZHdl loop = Tone(0.1f, SoundFlag::Looping), shot = Tone(1);
    for (s32 i = 0; i < 30; ++i) sounds.PlaySound(loop, 0);
    // With 30 loops these two fill all 32 tracks. Both names become true further down, when the
    // first track is stopped and taken again one step later: it then has the later start.
    const s32 younger = sounds.PlaySound(shot, 0), older = sounds.PlaySound(shot, 0);
    Run(Step);
    sounds.StopSound(younger);
    ASSERT_EQ(sounds.PlaySound(shot, 0), younger);
    Run(Step);
    EXPECT_EQ(sounds.PlaySound(shot, 0), older) << "though its track comes after the other's";
    EXPECT_EQ(sounds.PlaySound(shot, 0), younger);
    EXPECT_EQ(sounds.PlaySound(shot, 0), NoTrack) << "sounds that started in this frame stay";
    EXPECT_THAT(gData.Cons->GetMessageBuffer(), HasSubstr("Not enough free track"));
    EXPECT_STREQ(sounds.GetUsedTrackString(), "Snd Tracks: 32/32 (1)");

    world.Delete(loop);
    EXPECT_EQ(NbUsed(), 2) << "a sound that is deleted stops";
}

TEST_F(Sounding, AMissingVoiceCostsOnlyItsTrack) {
    Do("PlayMUsic three");
    sounds.PlaySound(Tone(1), 0);
    dropVoice(1);
    EXPECT_FALSE(sounds.IsMusicPlaying());
    // The first tone still has one of the two voices. Music needs more than the one that is left,
    // and its failed start must not keep that one, because the next tone gets it and the tone
    // after that gets none.
    limitVoices(2);
    Do("PlayMUsic three");
    EXPECT_FALSE(sounds.IsMusicPlaying());
    EXPECT_NE(sounds.PlaySound(Tone(1), 0), NoTrack);
    EXPECT_EQ(sounds.PlaySound(Tone(1), 0), NoTrack);
    EXPECT_EQ(NbUsed(), 2);
}

TEST_F(Sounding, ADamagedSoundIsReportedAndNeverPlays) {
    const std::string good = ByteWriter(SoundWriter{Sine(500, 1400)}).GetBytes();
    // Replaces four bytes of the good sound and leaves its length alone, so that such a sound
    // differs from a good one in a single place.
    const auto with = [&good](size_t at, u32 value) {
        return std::string(good).replace(at, 4, ByteWriter().U32(value).GetBytes());
    };
    for (const std::string& bad : {good.substr(0, 500), with(4, 95), with(18, 0), with(26, 5000), with(30, 1600),
                                   with(34, 1u << 31), Scrambled(good, 200)}) {
        complaints.clear();
        EXPECT_EQ(sounds.PlaySound(Load(bad), 0), NoTrack);
        EXPECT_EQ(std::ranges::count(complaints, '\n'), 1) << complaints;
    }
    EXPECT_EQ(sounds.PlaySound(Sound_ZHdl(world.AddNode("NO_SOUND").GetHandle()), 0), NoTrack);
}

TEST_F(Sounding, MusicLoopsWithoutAClickEachChannelOnItsSide) {
    setDriveDelay(200);
    for (const auto& [line, pitch] : {std::pair{"PlayMUsic three", LeftPitch}, {"PlayMUsic one", 500.0}}) {
        Do(line);
        // Leaves out the beginning. The 7 seconds that follow go round the three blocks more than
        // twice and the single block more than seven times, with a slow drive throughout.
        Run(0.8f);
        const Recording heard = Run(7);
        EXPECT_NEAR(heard.left.Pitch(), pitch, 0.05);
        EXPECT_NEAR(heard.right.Pitch(), RightPitch, 0.05);
        EXPECT_NEAR(heard.left.Peak(), MusicPeak, 0.01);
        EXPECT_LT(heard.left.WorstClick(pitch), LoopClickOfPeak * MusicPeak);
        EXPECT_LT(heard.right.WorstClick(RightPitch), LoopClickOfPeak * MusicPeak);
        EXPECT_LT(sounds.GetMusicTime(), 3.0 * Block / SampleRate);
    }
    EXPECT_EQ(NbUsed(), 1);
}

TEST_F(Sounding, MusicEndsAtItsEndOrWhereItIsDamaged) {
    // A block lasts about 0.9 seconds: three blocks are 2.69 and two are 1.79. MARKED ends after
    // one round although its command doesn't forbid the loop. CUT and NOISE stop after their one
    // good block.
    const struct {
        const char* line;
        f32 lasts;
        const char* says;
    } cases[] = {
        {"PlayMUsic three NO_LOOP", 2.69f, ""},
        {"PlayMUsic marked", 1.79f, ""},
        {"PlayMUsic empty", 0, ""},
        {"PlayMUsic cut", 0.9f, "cut short"},
        {"PlayMUsic noise", 0.9f, "damaged"},
        {"PlayMUsic short", 0, "LoadMusic GetInfos Error SHORT"},
        {"PlayMUsic nothing", 0, "LoadMusic GetInfos Error NOTHING"},
    };
    for (const auto& [line, lasts, says] : cases) {
        SCOPED_TRACE(line);
        Do(line);
        f32 time = 0;
        // Goes step by step, so that no noise louder than the music slips through. The limit of 5
        // seconds ends the loop even if the music doesn't stop.
        for (; sounds.IsMusicPlaying() && time < 5; time += Step) EXPECT_LT(Run(Step).left.Peak(), MusicPeak + 0.01);
        EXPECT_NEAR(time, lasts + 0.12f, 0.13f);
        EXPECT_THAT(report + gData.Cons->GetMessageBuffer(), HasSubstr(says));
        EXPECT_EQ(NbUsed(), 0);
    }
}

TEST_F(Sounding, OnePieceOfMusicFadesIntoTheNext) {
    Do("PlayMUsic three");
    Run(0.4f);
    // One second out, then one second in. The windows measured below lie around 0.5 and 1.5
    // seconds, the middle of each fade, where 0.31 of the peak is expected.
    sounds.PlayMusic("ONE", PlayFlag::Loop, 1, 1);
    Run(0.48f);
    EXPECT_NEAR(Run(Step).left.Peak(), MusicPeak * 0.31, 0.015);
    Run(0.96f);
    const Recording rising = Run(Step);
    EXPECT_NEAR(rising.left.Pitch(), 500, 5);
    EXPECT_NEAR(rising.left.Peak(), MusicPeak * 0.31, 0.02);

    sounds.PlayMusic("MARKED", 0, 0.5f, 3);
    Run(0.2f);
    Do("PlayMUsic three");
    Run(0.8f);
    const Recording kept = Run(0.2f);
    EXPECT_NEAR(kept.left.Pitch(), LeftPitch, 1) << "music that starts at once cancels fades and queued music";
    EXPECT_NEAR(kept.left.Peak(), MusicPeak, 0.01);

    sounds.StopMusic(0.2f);
    Run(0.28f);
    EXPECT_FALSE(sounds.IsMusicPlaying());
}

TEST_F(Sounding, MutingPausesStreamsAndLeavesPreparedOnesAlone) {
    OpenBank();
    Do("PlayMUsic three");
    // Loads the line on a track of its own but doesn't start it.
    const s32 prepared = sounds.LoadStreamSound("TT 320");
    Run(0.4f);
    sounds.SetMuteState(MuteMask::All & ~MuteMask::Music);
    EXPECT_GT(Run(0.2f).left.Peak(), 0.1);
    sounds.SetMuteState(MuteMask::All);
    // Lets the mute take effect first, so that exact silence and an unmoving time can be asked
    // for.
    Run(0.08f);
    const f32 time = sounds.GetMusicTime();
    EXPECT_EQ(Run(1).left.Peak(), 0);
    EXPECT_EQ(sounds.GetMusicTime(), time);
    sounds.SetMuteState(0);
    EXPECT_NEAR(Run(0.4f).left.Peak(), MusicPeak, 0.01) << "the prepared line is still silent";
    EXPECT_EQ(sounds.PlayStreamSound("TT 320", 0), prepared);
}

TEST_F(Sounding, ALineIsSpokenToItsEndAndMovesTheLips) {
    RegisterAgents<Speaker>();
    const Handle_Z<Speaker> speaker(world.Create("Speaker", "NIB"));
    const Node_ZHdl node(world.AddNode("HEAD").GetHandle());
    Do("OpenSBF lines");
    EXPECT_EQ(sounds.PlayStreamSound("TT 320", 0), NoTrack) << "the bank is still loading";
    Run(0.2f);
    EXPECT_NEAR(sounds.GetStreamSoundDuration("tt 320"), 4, 0.001);

    ASSERT_NE(sounds.PlayStreamSound("TT 320", 0, node, nullptr, speaker, msg_spoken), NoTrack);
    Run(0.2f);
    // 0.2 + 2.84 = 3.04 seconds, and 3.04 * 30 = 91.2, so the lips are at value 91. After 0.96
    // more the line has had its 4 seconds and still counts as playing; its message comes only once
    // it has ended.
    EXPECT_LT(Run(2.84f).left.WorstClick(500), Click);
    EXPECT_NEAR(sounds.GetLipSyncFromStream(node), 2 * 91 / 255.0, 0.001);
    EXPECT_NEAR(Run(0.96f).left.Pitch(), 500, 0.5);
    EXPECT_TRUE(sounds.IsStreamPlaying("TT 320"));
    EXPECT_FALSE(speaker.Get()->FlushMessage(msg_spoken));
    Run(0.16f);
    EXPECT_FALSE(sounds.IsAnyStreamPlaying());
    EXPECT_EQ(sounds.GetLipSyncFromStream(node), -1);
    EXPECT_TRUE(speaker.Get()->FlushMessage(msg_spoken));
    EXPECT_FALSE(speaker.Get()->FlushMessage(msg_spoken));

    Do("PlayDIalog 321");
    EXPECT_NEAR(Run(0.68f).left.Peak(), 0.5 * Centred, 0.02) << "the bank's file is still open";
    EXPECT_EQ(NbUsed(), 0);
}

TEST_F(Sounding, BanksReplaceEachOtherAndBadOnesAreEmpty) {
    // Twice as many banks as files may be open: if each bank kept its file, they would run out.
    // The line started at the end of a round must also stop when the next bank opens.
    for (s32 i = 0; i < 2 * StreamManager_Z::MaxOpen; ++i) {
        OpenBank();
        EXPECT_EQ(NbUsed(), 0);
        Do("PlayDIalog 320");
    }
    EXPECT_EQ(sounds.LoadStreamSound("TT 322"), NoTrack) << "it has no sample rate";
    EXPECT_THAT(gData.Cons->GetMessageBuffer(), HasSubstr("Dialog Load error ! File not found : TT 322"));
    for (const char* line : {"OpenSBF noise", "OpenSBF nothing"}) {
        complaints.clear();
        Do(line);
        Run(0.2f);
        EXPECT_EQ(std::ranges::count(complaints, '\n'), 1) << complaints;
        // The good bank had this line. Its refusal shows that a bad bank takes the place of the
        // one before.
        EXPECT_FALSE(gData.Cons->InterpCommandLine("PlayDIalog 320"));
    }
}
