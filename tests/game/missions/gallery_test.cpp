/*
 * Plays the shooting gallery, from the walk to the booth to a win, a loss or a death, and checks
 * its targets, its sight and its page on the screen. The fixture starts the mission through
 * StartGallery, then picks a target with FirstPlace and aims and throws with ThrowAt. WaveLog
 * watches from the side and notes each wave as it is set up. The running game exists only between
 * start and end, while the page belongs to the hero's display and can be read afterwards too.
 */
#include "InGamePlayer_G.h"
#include "Interruptions.h"
#include "Material_Z.h"
#include "Mission_ShootTarget.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "Strip.h"
#include "WinGallery.h"
#include "WinHeist.h"
#include <gmock/gmock.h>
#include <set>

namespace {

bool StartGallery(MissionPlay& played) { return StartStationAlone(played, -VEC3F_FRONT); }

struct Gallery : testing::Test, MissionPlay {
    Gallery() : MissionPlay("STUDY", "MISSION_SHOOTTARGET1") {}
    // Call this only while the gallery runs, and don't keep the result over a restart: it is
    // dereferenced without a check.
    Mission_ShootTarget& Game() const { return *Running<Mission_ShootTarget>(); }
    static PageShootTarget& Page() { return MissionTemplate_G::HeroHud()->shootTarget; }
    // Counts up until a place fits and has no other end, so the board has to hold such a target.
    // If places 0 and 1 are decoys and 2 is wanted, true gives 2 and false gives 0.
    s32 FirstPlace(bool wanted) const {
        s32 place = 0;
        while (Game().IsWanted(place) != wanted) ++place;
        return place;
    }
    // True means that the throw was made, not that it hit; the callers wait for the effect
    // themselves.
    bool ThrowAt(const Node_Z& target) {
        if (!AimAt(play, nib, target)) return false;
        nib.Press(Pad::A);
        return true;
    }
};

/// Notes what each wave of targets looks like when it is set up.
struct WaveLog : Play::Watcher {
    void AfterFrame() override {
        const auto* gallery = Missions().GetActive<Mission_ShootTarget>();
        // Lets each wave through once: with two waves noted, it waits until two are done and the
        // third has its targets. Place 4 has to be filled because its target is read below.
        if (!gallery || gallery->GetWavesDone() != s32(boards.size()) || !gallery->GetOccupant(4)) return;
        // Turns the position of the target into the number of the board: x near -1 gives 0, near 0
        // gives 1 and near 1 gives 2.
        boards.push_back(1 + s32(std::lround(gallery->GetOccupant(4)->GetWorldTranslation().x)));
        wanted.insert(gallery->GetListTargetMatByIndex(gallery->GetWavesDone()).Get());
        s32 shown = 0, toHit = 0;
        for (s32 place = 0; place < Mission_ShootTarget::NbPlaces; ++place) {
            shown += !gallery->GetOccupant(place)->HasFlag(NodeFlag::Hidden);
            toHit += gallery->IsWanted(place);
        }
        EXPECT_EQ(shown, 9);
        EXPECT_EQ(toHit, 3);
    }
    std::vector<s32> boards;
    std::set<const Material_Z*> wanted;
};

TEST_F(Gallery, IsWonAfterFiveWavesAndLeavesTheHeroUnhurt) {
    const s32 health = ScriptMgr().PlayerSave.Health;
    WaveLog waves;
    play.watchers.push_back(&waves);
    const bool won = [&] {
        Strip film(play, "gallery", 40);
        return StartGallery(*this) && WinGallery(play, nib);
    }();
    // The log is a local variable and play outlives it, so its address has to go before the
    // assertion below can leave the test.
    std::erase(play.watchers, &waves);
    ASSERT_TRUE(won && GoOn()) << *this;
    EXPECT_THAT(waves.boards, testing::ElementsAre(1, 2, 1, 0, 1));
    // A set keeps equal materials once, so five entries mean that no two waves asked for the same
    // picture.
    EXPECT_EQ(waves.wanted.size(), 5u);
    EXPECT_EQ(ScriptMgr().PlayerSave.Health, health);
    EXPECT_TRUE(IsHidden("PEA_CUP"));
    EXPECT_TRUE(nib.Rest() && nib.WalkTo({0.3f, 0, -2.5f})) << *this;
    EXPECT_FALSE(Page().IsVisible());
    play.Look("gallery_after");
}

TEST_F(Gallery, DropsOnlyWantedTargetsAndCountsTheWavesInItsBar) {
    ASSERT_TRUE(StartGallery(*this)) << *this;
    EXPECT_TRUE(IsHidden("BOOTH_CURTAIN2"));
    const Node_Z& decoy = *Game().GetOccupant(FirstPlace(false));
    const Vec3f hook = decoy.GetWorldTranslation();
    ASSERT_TRUE(ThrowAt(decoy) && play.Until([&] { return Game().GetSoundIsPlaying(105); }, 60)) << *this;
    play.Look("gallery_start");
    play.Seconds(0.2f);
    // A decoy may be hit, but it has to hang exactly as high as before the throw.
    EXPECT_EQ(decoy.GetWorldTranslation().y, hook.y);

    for (s32 left = 3; left > 0; --left) {
        ASSERT_EQ(Page().wanted.count, left);
        // Searched again in each round, since the card that was just dropped is no longer wanted.
        const Node_Z& card = *Game().GetOccupant(FirstPlace(true));
        ASSERT_TRUE(ThrowAt(card) && play.Until([&] { return card.HasFlag(NodeFlag::Hidden); })) << *this;
    }
    play.Seconds(2);
    play.Look("gallery_second");
    // Boards count from 0 and firing places from 1: the second wave is at board 2, so he stands at
    // FIRING_PLACE3. The restart below brings him back to board 1 and FIRING_PLACE2.
    EXPECT_NEAR(nib.DistanceTo("FIRING_PLACE3"), 0, 0.01f);
    EXPECT_FALSE(Page().GetItem(PageShootTarget::DoneItem)->hidden);
    EXPECT_FALSE(Page().GetItem(PageShootTarget::HighlightItem + 1)->hidden);
    EXPECT_EQ(Page().GetItem(PageShootTarget::IconItem + 2)->quad.color.r, 0);

    nib.Stick(0.7f, 0.7f);
    play.Seconds(1.8f);
    // The stick is held long enough for the sight to reach its limits, where it has to stop.
    EXPECT_NEAR(Page().sightRect.Centre().x, 0.85f, 1e-4f);
    EXPECT_NEAR(Page().sightRect.Centre().y, 0.1f, 1e-4f);

    ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost() && menu.Choose("Again") && UntilStarted()) << *this;
    play.Frames(2);
    EXPECT_TRUE(Page().GetItem(PageShootTarget::DoneItem)->hidden);
    EXPECT_NEAR(nib.DistanceTo("FIRING_PLACE2"), 0, 0.01f);
}

TEST_F(Gallery, HasASightThatGlidesAsFarAt60FramesASecondAsAt30) {
    ASSERT_TRUE(StartGallery(*this)) << *this;
    const auto place = [] { return Page().sightRect.Centre().x; };
    // Measures how far the sight glides on after the stick is let go. It first goes to the left
    // and then past the middle, so that both runs let go at about the same place and speed. The
    // second frame is twice as long as the first.
    const auto glideWith = [&](const char* frame) {
        play.Run(frame);
        nib.Stick(-1, 0);
        play.Until([&] { return place() < 0.2f; });
        nib.Stick(1, 0);
        play.Until([&] { return place() > 0.5f; });
        nib.LetGo();
        play.Frames(2); // the game reacts this much later
        const f32 from = place();
        play.Seconds(1);
        return place() - from;
    };
    EXPECT_NEAR(glideWith("SetFrame 0.83333"), glideWith("SetFrame 1.66667"), 0.01f);
}

TEST_F(Gallery, StartsWithEmptyHands) {
    Record().Now().Opened = true;
    Volume().GetNode().Get()->UnHide(true);
    nib.PutAt(Place("WATCH_HATBOX") + VEC3F_FRONT * -0.2f);
    nib.Press(Pad::X);
    ASSERT_TRUE(play.Until(nib.Carries("WATCH_HATBOX"))) << *this;
    nib.SteerTo("MISSION_SHOOTTARGET1");
    // The volume has to take the hero over first; until then he is simply walking with the box.
    ASSERT_TRUE(play.Until([&] { return !IsHandedBack(); }) && UntilStarted()) << *this;
    EXPECT_FALSE(nib.Carries("WATCH_HATBOX")());
    play.Look("gallery_empty_hands");
}

TEST_F(Gallery, EndsWithADeathAndThenClearsTheBoardsAndFreesTheCamera) {
    ASSERT_TRUE(StartGallery(*this)) << *this;
    // Taken before the death, because Game needs a running mission and the check of the board
    // comes after its end.
    const Node_Z& card = *Game().GetOccupant(0);
    ASSERT_TRUE(Die() && GoOn()) << *this;
    play.Seconds(0.5f);
    EXPECT_FALSE(Running());
    EXPECT_LT(card.GetWorldTranslation().y, -1);
    EXPECT_GT((nib.Camera().GetWorldTranslation() - Place("CAMERA_POS1").Where()).GetNorm(), 0.5f);
}

TEST_F(Gallery, NeedsAMomentBetweenTwoThrows) {
    ASSERT_TRUE(StartGallery(*this)) << *this;
    const auto throws = [&] {
        // Silences the last throw, whose sound could otherwise pass for a new one. The second
        // press comes after 0.1 seconds and is refused, the third about 0.3 after the first and is
        // accepted.
        Game().StopSound(32);
        nib.Press(Pad::A);
        return Game().GetSoundIsPlaying(32);
    };
    EXPECT_TRUE(throws());
    play.Seconds(0.1f);
    EXPECT_FALSE(throws());
    play.Seconds(0.2f);
    EXPECT_TRUE(throws());
}

TEST_F(Gallery, DoesNotStartWithoutWhatItNeeds) {
    Record().Now().Opened = true;
    Volume().GetNode().Get()->UnHide(false);
    for (const char* name : {"DEF_OBJ_TARGET", "DEF_PERSO_POS", "DEF_TARGETPOS_SET2", "CAMERA_POS1"}) {
        Node_Z& node = *FindNode(name);
        node.SetName(Name_Z("GONE"), false);
        // He walks out again, so that the next round can start with another entry.
        ASSERT_TRUE(WalkIn(-VEC3F_FRONT) && GoOn() && nib.WalkTo({0, 0, -2})) << *this;
        EXPECT_FALSE(Running());
        EXPECT_THAT(std::exchange(play.complaints, ""),
                    testing::AllOf(testing::HasSubstr("MISSION_SHOOTTARGET1 lacks"), testing::HasSubstr(name)));
        // Restored before the next round, so that one thing at a time is gone and the complaint
        // names the right one.
        node.SetName(Name_Z(name), false);
    }
}

INSTANTIATE_TEST_SUITE_P(Gallery, Interruptions,
                         testing::Values(MissionCase{
                             .level = "STUDY", .mission = "MISSION_SHOOTTARGET1", .start = StartGallery}));

} // namespace
