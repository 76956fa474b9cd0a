// The music of levels, and sounds that follow things.
#include "ClassManager_Z.h"
#include "Game_SoundMgr.h"
#include "Hero.h"
#include "ItemMgr_G.h"
#include "MusicManager_G.h"
#include "SampleDisc.h"
#include "SoundManager_Z.h"
#include <gmock/gmock.h>

namespace {

bool Plays(const char* tune) {
    String_Z<256> name;
    for (s32 i = 0; i < SoundManager_Z::NbTracks; ++i)
        if (gData.SoundMgr->GetTrackName(i, name) && std::strstr(name, tune)) return true;
    return false;
}

/// Seconds until the condition holds; 99 when it doesn't within eight seconds.
template <class Condition>
f32 TimeUntil(Play& play, Condition condition) {
    s32 frames = -1;
    return play.Until([&] { return ++frames, condition(); }, Play::FramesIn(8)) ? f32(frames) / f32(Play::FramesIn(1))
                                                                                : 99;
}

std::vector<const Track_Z*> EmitterTracks() {
    std::vector<const Track_Z*> found;
    for (s32 i = 0; i < SoundManager_Z::NbTracks; ++i) {
        const Track_Z& track = gData.SoundMgr->GetTrack(i);
        if (track.used && track.node.IsValid() && track.node.Get()->GetObject() &&
            track.node.Get()->GetObject()->GetName() == Name_Z("IT_SOUND"))
            found.push_back(&track);
    }
    return found;
}

constexpr s32 Roll = 1;

class Listener : public ABC_Agent {
    AGENT_Z(Listener, ABC_Agent, &Listener::Listen);

public:
    static constexpr s32 JingleOver = 300;
    virtual void Listen() { heard += Message(JingleOver); }
    s32 heard = 0;
};

} // namespace

TEST(Music, ChangesWithThePlaceAndReturnsAfterJinglesAndCutscenes) {
    LevelPlay play("SHED");
    MusicManager_G& music = MusicMgr();
    const auto silent = [] { return !gData.SoundMgr->IsMusicPlaying(); };
    ASSERT_TRUE(play.Until([] { return Plays("SHED"); }));

    // When the hero comes to another place, the old tune fades out first.
    EXPECT_EQ(music.AddMusicName("gutter"), music.AddMusicName("GUTTER"));
    music.SetMusicZone(music.AddMusicName("GUTTER"));
    EXPECT_NEAR(TimeUntil(play, [] { return Plays("GUTTER"); }), 0.85f, 0.1f);

    // The hero sets out for a third place, but turns back. The tune of the second place fades out, starts again, and
    // then keeps playing.
    music.SetMusicZone(music.AddMusicName("ATTIC"));
    ASSERT_TRUE(play.Frames(5));
    music.SetMusicZone(music.AddMusicName("GUTTER"));
    ASSERT_TRUE(play.Until(silent) && play.Until([] { return Plays("GUTTER"); }));
    EXPECT_FALSE(play.Until(silent, Play::FramesIn(1.5f)));

    // A jingle starts at once, and sends a message at its end.
    RegisterAgents<Listener>();
    Listener& listener = *Handle_Z<Listener>(gData.ClassMgr->NewObject("Listener")).Get();
    listener.ActivateCategory(cat_default);
    music.PlayJingle(Jingle_Z::Success, &listener, Listener::JingleOver);
    EXPECT_LT(TimeUntil(play, [] { return Plays("SUCCESS"); }), 0.1f);
    EXPECT_GT(TimeUntil(play, silent), 1.5f);
    EXPECT_EQ(listener.heard, 0);
    EXPECT_NEAR(TimeUntil(play, [] { return Plays("GUTTER"); }), 2.15f, 0.15f);
    EXPECT_EQ(listener.heard, 1);

    // A jingle that is cancelled fades out.
    music.PlayJingle(Jingle_Z::Failed, &listener, Listener::JingleOver);
    play.Frames(10);
    music.PlayJingle(Jingle_Z::None);
    EXPECT_NEAR(TimeUntil(play, silent), 0.4f, 0.1f);
    EXPECT_EQ(listener.heard, 2);

    // SetRtcMusic stops the music. It stays silent until the cutscene starts its own tune, however long that takes.
    ASSERT_TRUE(play.Run("SetRtcMusic attic"));
    play.Seconds(2.2f);
    EXPECT_TRUE(silent());
    music.StartRtcMusic();
    play.Frames(10);
    EXPECT_TRUE(Plays("ATTIC"));
    music.SkipRtcMusic();
    EXPECT_NEAR(TimeUntil(play, silent), 0.2f, 0.1f);
    EXPECT_NEAR(TimeUntil(play, [] { return Plays("GUTTER"); }), 2.15f, 0.15f);

    ASSERT_TRUE(play.Run("SetRtcSBF nowhere") && play.Frames(5));
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("SOUNDS\\DIALOG\\01\\EPI\\NOWHERE"));
}

TEST(Emitters, PlayWhileTheyAreAskedForAndRiseInPitchTowardsTheHero) {
    LevelPlay play("SHED");
    Hero nib(play);
    Game_SoundMgr& sounds = *GameSoundMgr();
    const Agent_ZHdl chip = ItemMgr()->UseItem(Name_Z("CHIP"));
    const auto askAt = [&](f32 z, bool fadeIn = false, f32 range = 150) {
        chip.Get()->GetNode().Get()->SetFromWorldTrans(nib.Position() + VEC3F_FRONT * z);
        chip.Get()->GetNode().Get()->Update();
        sounds.PlaySoundWithAgent(chip, Roll, 1, 1, fadeIn, false, range);
        play.Frame();
    };

    // This sound is requested in one frame only. It keeps its volume for half a second, and then fades out.
    askAt(1);
    ASSERT_EQ(EmitterTracks().size(), 1u);
    const Track_Z* track = EmitterTracks()[0];
    const f32 full = track->volumeFactor;
    EXPECT_GE(full, 0.8f);
    play.Seconds(0.45f);
    EXPECT_EQ(track->volumeFactor, full);
    play.Seconds(0.55f);
    EXPECT_NEAR(track->volumeFactor, full / 2, 0.03f);
    EXPECT_NEAR(TimeUntil(play, [] { return EmitterTracks().empty(); }), 0.55f, 0.1f);

    // This sound is requested in every frame, while its source comes nearer at a fifth of the speed of sound. It fades
    // in.
    askAt(90, true);
    ASSERT_EQ(EmitterTracks().size(), 1u);
    track = EmitterTracks()[0];
    EXPECT_LT(track->volumeFactor, 0.05f);
    const f32 atRest = f32(track->frequency), step = 60 / f32(Play::FramesIn(1));
    f32 z = 90;
    while (z > 15) askAt(z -= step);
    EXPECT_GE(track->volumeFactor, 0.8f);
    EXPECT_NEAR(f32(track->frequency) / atRest, 1.25f, 0.02f);

    // When the source jumps to another position, the sound has its normal pitch. A request with another audible range
    // gets an emitter of its own.
    askAt(1), askAt(1);
    EXPECT_NEAR(f32(track->frequency) / atRest, 1, 0.01f);
    askAt(1, false, 20);
    EXPECT_EQ(EmitterTracks().size(), 2u);

    // A creature's sound follows the creature, without further requests.
    ASSERT_TRUE(play.Until([] { return EmitterTracks().empty(); }));
    sounds.PlaySoundWithAgent(Agent_ZHdl(nib.Agent().GetHandle()), Roll, 1, 1, false, false, 150);
    nib.PutAt(nib.Position() + VEC3F_BACK * 0.5f);
    play.Frames(3);
    EXPECT_LT(nib.DistanceTo(EmitterTracks().at(0)->node.Get()->GetWorldTranslation()), 0.01f);
}
