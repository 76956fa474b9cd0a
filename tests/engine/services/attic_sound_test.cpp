// The sounds of the sample's attic.
#include "Camera_Z.h"
#include "Console_Z.h"
#include "Listening.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "SoundManager_Z.h"
#include "WorldManager_Z.h"
#include "disc.h"
#include <gtest/gtest.h>

namespace {

// Each test begins with music already playing and the recorder running. Stopping the recorder and
// setting the drive back to Ready on the way out matters even after a failed assertion, which can
// leave a test with the cover still open.
struct AtticSound : testing::Test {
    AtticSound() {
        EXPECT_TRUE(play.Until([] { return gData.SoundMgr->IsMusicPlaying(); }) && play.Frames(5));
        startRecording();
    }
    ~AtticSound() override {
        stopRecording();
        setDriveFault(DriveStatus::Ready);
    }

    static Node_ZHdl Metronome() {
        return gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(Name_Z("ATTIC")))
            ->GetNodeByName(Name_Z("METRONOME"));
    }
    /// Puts the camera at `offset` from the metronome, looking along +Z.
    void Stand(const Vec3f& offset) {
        const Viewport_Z& viewport = gData.MainRdr->GetViewport(0);
        const Vec3f place = Metronome().Get()->GetWorldTranslation() + offset;
        viewport.GetCamera().Get()->SetFromWorldTrans(place);
        // The target is one unit along +Z from the new place, not from the metronome, so the view
        // direction stays the same for every offset.
        viewport.GetCameraObject()->SetTarget(place + Vec3f(0, 0, 1));
        viewport.GetCamera().Get()->Update();
        play.Frames(4);
    }
    /// The track of the metronome's sound; null while it is silent.
    static const Track_Z* Hum() {
        for (s32 i = 0; i < SoundManager_Z::NbTracks; ++i)
            if (gData.SoundMgr->GetTrack(i).node == Metronome()) return &gData.SoundMgr->GetTrack(i);
        return nullptr;
    }
    Recording Listen(f32 seconds) {
        // Drops what was recorded before this call. The returned Recording takes again as it is
        // built, so it holds just the frames played here.
        takeRecording();
        play.Seconds(seconds);
        return {};
    }

    EnginePlay play;
};

} // namespace

TEST_F(AtticSound, TheMetronomeIsHeardFromItsPlace) {
    gData.Cons->InterpCommandLine("StopMUsic");
    World_Z& attic = *Metronome().Get()->GetWorld();
    // With the music stopped and this animation gone, neither can add to the peaks; the exact zero
    // at the end depends on that.
    attic.RemoveAnimation(attic.GetAnimationOnNode(attic.GetNodeByName(Name_Z("AIR"))));
    Stand({0.15f, 0.2f, -0.6f});
    ASSERT_TRUE(play.Until(Hum, 40));
    if (std::getenv("PICTURES")) {
        gData.ProgramFlags |= ProgramFlag::DebugSound;
        play.Frames(7);
        play.Look("metronome");
    }

    // The camera looks along +Z, so +X is on its left. Here it stands to the left of the metronome, and hears it on the
    // right.
    Stand({0.3f, 0.1f, -0.1f});
    const Recording near = Listen(0.72f);
    EXPECT_GT(near.right.Peak(), 0.1);
    EXPECT_GT(near.right.Peak(), 4 * near.left.Peak());

    Stand({0, 0, -6.2f});
    EXPECT_EQ(Listen(0.72f).left.Peak(), 0);
}

TEST_F(AtticSound, AnOpenCoverSilencesTheTuneUntilItCloses) {
    gData.Cons->InterpCommandLine("OpenSBF \\MUSIC\\DIALOG\\01");
    play.Frames(3);
    EXPECT_TRUE(gData.Cons->InterpCommandLine("PlayDIalog 330"));
    EXPECT_GT(Listen(0.4f).left.Peak(), 0.07);
    setDriveFault(DriveStatus::CoverOpen);
    ASSERT_TRUE(play.Until([] { return gData.SoundMgr->GetMuteState() == MuteMask::All; }, Play::FramesIn(1.2f)));
    play.Frames(2);
    // Read while muted, as the base for the last check. Had the tune run on through the 0.2 s of
    // silence, it would end near time + 0.6, outside the 0.1 allowed around time + 0.4.
    const f32 time = gData.SoundMgr->GetMusicTime();
    EXPECT_EQ(Listen(0.2f).left.Peak(), 0);
    setDriveFault(DriveStatus::Ready);
    ASSERT_TRUE(play.Until([] { return gData.SoundMgr->GetMuteState() == 0; }, Play::FramesIn(3.2f)));
    EXPECT_GT(Listen(0.4f).left.Peak(), 0.02);
    EXPECT_NEAR(gData.SoundMgr->GetMusicTime(), time + 0.4f, 0.1f);
    EXPECT_EQ(play.complaints, "");
}
