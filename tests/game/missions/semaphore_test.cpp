/*
 * Plays the semaphore mission of the level STUDY: waits for a prompt, gives a signal with a button
 * or the sticks, and follows the cutscenes that the signals start. The fixture is both the played
 * mission and a watcher that looks after a frame at which cutscene is playing, so a test can check
 * their order as one string. SendRunner needs a mission that StartSignals has started, because it
 * reads the wanted signal from it. Tests that rewrite the mission's text do so before he walks in.
 */
#include "InGamePlayer_G.h"
#include "Interruptions.h"
#include "Mission_Semaphore.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "Strip.h"
#include "WinGallery.h"
#include <gmock/gmock.h>

namespace {

constexpr u16 Buttons[] = {Pad::A, Pad::B, Pad::X, Pad::Y};
constexpr const char* Volume1 = "MISSION_SEMAPHORE1";
// Ends with a semicolon because the tests append their own commands straight to it. It names no
// signal cutscene and no watcher, so each text built from it has to bring the RTC and ENEMY lines
// it needs.
const std::string Course = "DONTASKFORSAVE;DUMMYEND SIGNAL_EXIT;RTC_PERSO TIN_LADYBIRD;";

PageSemaphore& Page() { return MissionTemplate_G::HeroHud()->semaphore; }
bool Asks() { return !Page().caption.IsEmpty(); }
bool IsRunnerOnHerWay() { return RtcScriptAgent_G::GetPlaying() != nullptr; }

bool StartSignals(MissionPlay& played) { return played.Start(-VEC3F_FRONT); }

/// Gives the next signal, which sends the ladybird on its way.
bool SendRunner(MissionPlay& played) {
    // Waits for the caption to go and then to come back, so a prompt that is already on the screen
    // isn't used and the press falls at the beginning of a fresh one. If either wait fails, no
    // button is pressed.
    if (!played.play.Until([] { return !Asks(); }) || !played.play.Until(Asks)) return false;
    played.nib.Press(Buttons[played.Running<Mission_Semaphore>()->GetWantedSignal().button]);
    return played.play.Until(IsRunnerOnHerWay, 30);
}

/// Records in `seen` which of the cutscenes SUGAR_A, SUGAR_B and SUGAR_C start, by their last letters.
struct Semaphore : testing::Test, MissionPlay, Play::Watcher {
    Semaphore() : MissionPlay("STUDY", Volume1) { play.watchers.push_back(this); }
    // The list holds a bare pointer to this fixture, so it has to be taken out before the fixture
    // is gone.
    ~Semaphore() override { std::erase(play.watchers, this); }
    void AfterFrame() override {
        const RtcScriptAgent_G* now = RtcScriptAgent_G::GetPlaying();
        // The exchange stores the present cutscene and returns the one of the last call. Equal
        // pointers mean that nothing has changed, and null means that one has just ended, so a
        // cutscene adds its letter once, however many frames it plays.
        if (std::exchange(playing, now) == now || !now) return;
        for (char letter : {'A', 'B', 'C'})
            if (now->GetRtcName() == Name_Z((std::string("SUGAR_") + letter).c_str())) seen += letter;
    }
    const Mission_Semaphore::Signal& Wanted() const { return Running<Mission_Semaphore>()->GetWantedSignal(); }

    const RtcScriptAgent_G* playing = nullptr;
    std::string seen;
};

TEST_F(Semaphore, IsWonAfterThreePassesAndTheLastHasItsOwnEnding) {
    ASSERT_TRUE(play.Until([&] { return IsHandedBack(); }));
    nib.PutAt({-6, 0, -1.55f}, -VEC3F_FRONT);
    play.Look("semaphore_before");
    {
        Strip film(play, "semaphore", 15);
        ASSERT_TRUE(WinSemaphore(play, nib) && GoOn()) << *this;
    }
    // Three passes of two cutscenes each: A and B, again A and B, then A and C, where C takes the
    // place of the last B.
    EXPECT_EQ(seen, "ABABAC");
    EXPECT_TRUE(IsHidden("SUGAR_LUMP"));
    EXPECT_TRUE(nib.Rest() && nib.WalkTo({-5.6f, 0, -2.6f})) << *this;
    EXPECT_FALSE(PreloadedRtcs_G::FindAgent("SUGAR_A"));
    play.Look("semaphore_after");
}

TEST_F(Semaphore, AWrongButtonBlocksTheRightOneButNotTheSticks) {
    ScriptMgr().PlayerSave.Health = 1;
    ASSERT_TRUE(StartSignals(*this) && play.Until([] { return !Asks(); })) << *this;
    nib.Press(Buttons[Wanted().button]);
    play.Frames(4);
    play.Look("semaphore_watched");
    ASSERT_TRUE(play.Until(Asks));
    EXPECT_EQ(seen, "") << "nothing counts while the owl looks";

    // The next button in the table is a wrong one whatever is wanted, since the remainder wraps
    // round: for index 3 it is (3 + 1) % 4 = 0. It uses up this prompt, so the right button after
    // it must start nothing.
    nib.Press(Buttons[(Wanted().button + 1) % 4]);
    EXPECT_FALSE(Asks());
    nib.Press(Buttons[Wanted().button]);
    ASSERT_TRUE(play.Until(Asks));
    EXPECT_EQ(seen, "");
    play.Look("semaphore_asks");
    EXPECT_FALSE(MainPlayer()->GetPlayerHud()->life.IsVisible()) << "nothing can hurt him here";

    // Signals with one arm, and then with the other. Each arm stays where its stick has put it.
    constexpr Vec2f Sticks[] = {{-1, 0}, {-0.6f, 0.6f}, {0, 1}, {0.6f, 0.6f}, {1, 0}};
    const Vec2f left = Sticks[s32(Wanted().left)], right = Sticks[s32(Wanted().right)];
    const Vec3f firstView = nib.Camera().GetWorldTranslation();
    nib.Press(Buttons[(Wanted().button + 1) % 4]);
    nib.Stick(left.x, left.y);
    play.Frames(3);
    nib.LetGo();
    nib.CStick(right.x, right.y);
    ASSERT_TRUE(play.Until(IsRunnerOnHerWay)) << *this;
    nib.LetGo();
    ASSERT_TRUE(play.Until(Asks));
    play.Frames(3);
    EXPECT_LT((Place("SUGAR_LUMP").Where() - Vec3f(-6, 0, -3.8f)).HGetNorm(), 0.02f)
        << "the ladybird waits by the book";
    EXPECT_NEAR(nib.Camera().GetWorldTranslation().x - firstView.x, 0.15f, 0.02f) << "the cutscene moves the camera";
}

TEST_F(Semaphore, CanStartInTheMiddleOfAPassAndWithoutItsOptionalParts) {
    FindNode("DEF_SEMOBJ")->Remove(true, true);
    Rewrite(Volume1, Course + "POS_RTC SUGAR_START;RTC SUGAR_A;RTC SUGAR_B;ENEMY OWL;NB_RATS 1;SEMA_DOG");
    ASSERT_TRUE(StartSignals(*this) && SendRunner(*this)) << *this;
    EXPECT_TRUE(IsHidden("OWL"));
    ASSERT_TRUE(WinSemaphore(play, nib)) << *this;
    // Five letters, not six: the first pass begins with its second cutscene, and the others are A
    // and B. The last one ends with B as well, because this text names no other ending.
    EXPECT_EQ(seen, "BABAB");
    EXPECT_FALSE(IsHidden("OWL"));
}

TEST_F(Semaphore, ACutsceneCanTurnTheHeroAndAResetInItRestartsTheMission) {
    ASSERT_TRUE(StartSignals(*this) && SendRunner(*this)) << *this;
    RtcScriptAgent_G& run = *RtcScriptAgent_G::GetPlaying();
    Node_Z& actor = *run.RetrieveNodeRtcNode(Name_Z("RAT_01"), false).Get();
    actor.SetName(Name_Z("RAT_01"), false);
    EXPECT_FALSE(MissionTemplate_G::HideUnHideObjectInRtc(run.GetRtcName(), Name_Z("OWL"), false))
        << "the owl isn't an actor of this cutscene";
    EXPECT_TRUE(MissionTemplate_G::HideUnHideObjectInRtc(run.GetRtcName(), Name_Z("RAT_01"), false) &&
                actor.HasFlag(NodeFlag::Hidden));

    // The first message creates a runner in the level. From then on, the hero no longer looks at the cutscene's figure,
    // but where the second message says.
    const auto say = [&](s32 id, const char* node, const char* name = "") {
        RegMessage_Z message;
        message.id = id;
        message.name = Name_Z(name);
        message.node = Node_ZHdl(FindNode(node)->GetHandle());
        run.NodeMessage(message, false);
    };
    say(RtcMessage::SemaphoreRunner, "SUGAR_START", "TIN_LADYBIRD");
    say(RtcMessage::SemaphoreFace, "Plot1");
    Vec3f towards = Place("Plot1").Where() - nib.Position();
    towards.CHNormalize();
    EXPECT_TRUE(play.Until([&] { return nib.Front() * towards > 0.9f; }, 20)) << nib;

    ASSERT_TRUE(ResetGame() && Settle()) << *this;
    ASSERT_TRUE(SendRunner(*this)) << *this;
    // The second A shows that the reset has gone back to the first signal. Had the mission gone on
    // where it was, the next letter would be B.
    EXPECT_EQ(seen, "AA");
}

TEST_F(Semaphore, NeedsItsCutscenesButNeitherAStageNorACamera) {
    const std::pair<const char*, const char*> cases[] = {
        {"POS_RTC SUGAR_START;ENEMY OWL", "a cutscene"},
        {"POS_RTC SUGAR_START;RTC SUGAR_A;LASTRTC SALT;ENEMY OWL", "the cutscene SALT"},
        {"POS_RTC SUGAR_START;RTC AWAKE;ENEMY OWL", "an active player in AWAKE"}};
    for (const auto& [text, lacking] : cases) {
        Rewrite(Volume1, Course + text);
        ASSERT_TRUE(WalkIn(-VEC3F_FRONT) && GoOn() && nib.WalkTo({-6, 0, -2})) << *this;
        EXPECT_FALSE(Running());
        // Taking the complaints out leaves the list empty, so the next case is judged by its own
        // complaints.
        EXPECT_THAT(std::exchange(play.complaints, ""), testing::HasSubstr(std::string("SEMAPHORE1 lacks ") + lacking));
    }

    FindNode("SUGAR_START")->GetParent()->GetByName(Name_Z("CAMERA_POS"), false).Get()->SetName(Name_Z("GONE"), false);
    Rewrite(Volume1, Course + "RTC SUGAR_A;RTC SUGAR_B;ENEMY OWL;ENEMY SLEEPER");
    ASSERT_TRUE(StartSignals(*this) && SendRunner(*this)) << *this;
    EXPECT_THAT(std::exchange(play.complaints, ""),
                testing::AllOf(testing::HasSubstr("the node CAMERA_POS"), testing::HasSubstr("the line POS_RTC")));
    ASSERT_TRUE(play.Until(Asks)) << *this;
    EXPECT_TRUE(IsHidden("OWL") && !IsHidden("SLEEPER")) << "the next watcher has taken over";
}

INSTANTIATE_TEST_SUITE_P(Semaphore, Interruptions,
                         testing::Values(MissionCase{.level = "STUDY", .mission = Volume1, .start = StartSignals}));

} // namespace
