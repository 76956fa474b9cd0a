// Cutscenes that the disc doesn't have, played in its levels.
#include "ArchiveWriter.h"
#include "Audience.h"
#include "ClassManager_Z.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "Language_Z.h"
#include "LevelData_G.h"
#include "MenuPlayer.h"
#include "Message_G.h"
#include "Notes.h"
#include "RtcWriter.h"
#include "Rtc_Z.h"
#include "ScriptManager_G.h"
#include "TrackMessage_Z.h"
#include "console_os.h"
#include "event_log.h"

using namespace RtcMessage;
using testing::Contains;
using testing::HasSubstr;

namespace {

using Script = std::vector<MessageWriter>;

// Gives a node a slot number. Later messages of the script refer to the node by that number.
MessageWriter SlotFor(u32 slot, const char* name) { return {.id = SetSlot, .value = slot, .name = name}; }
MessageWriter About(s32 id, const char* name, u32 value = 0) { return {.id = id, .value = value, .name = name}; }
MessageWriter Much(s32 id, f32 amount, u32 value = 0) { return {.id = id, .value = value, .volume = amount}; }
// Packs two numbers of 16 bits into the value of a message: Halves(700, 431) is 431 * 65536 + 700.
// Both must be below 65536, or the low one spills into the high one.
constexpr u32 Halves(u32 low, u32 high) { return high << 16 | low; }

struct Scripted : NibPlay {
    using NibPlay::NibPlay;

    /// Plays a cutscene called TEST. The messages of `script` come at its start, those of `later` at their own times.
    /// Before a cutscene in the first slot begins, all others must be over.
    RtcScriptAgent_G& Start(const Script& script, const Keys<MessageWriter>& later = {}, s32 slot = 0) {
        EXPECT_TRUE(slot > 0 || play.Until([] { return !ScriptMgr().GetRtcScriptAgent(); }));
        // The film is used again by every Start of a test. Only its messages are cleared; a
        // duration, animations or tracks that a test has set stay for its next cutscenes.
        film.messages.clear();
        for (const MessageWriter& message : script) InsertKey(film.messages, 0, message);
        for (const auto& key : later) InsertKey(film.messages, key.time, key.value);
        // The cutscene is built as a loader would do it: first its record, then its links, then
        // EndLoad. Only then can the game take it into a slot.
        const Rtc_ZHdl rtc(gData.ClassMgr->NewObject(Name_Z("Rtc_Z"), Name_Z("TEST")));
        LoadRecord(*rtc.Get(), film);
        const ByteWriter links = LinkBlock("TEST");
        DataReader_Z in = ReadFrom(links);
        rtc.Get()->LoadLinks(in);
        rtc.Get()->EndLoad();

        Game_Z& game = *PlayedGame().Get();
        // Makes room up to this slot. With slot 1, the cutscene in slot 0 can go on beside the new
        // one.
        game.SetNbRtc(slot + 1);
        game.SetRtc(slot, rtc, Name_Z("RtcScriptAgent_G"));
        game.StartRtc(slot, 0);
        return *ScriptMgr().GetRtcScriptAgent(slot);
    }
    f32 SecondsUntil(auto condition) {
        // Measures in the game's own time. If the condition isn't met the test fails, but a time
        // is still returned.
        const f32 start = ScriptMgr().GetTime();
        EXPECT_TRUE(play.Until(condition)) << nib;
        return ScriptMgr().GetTime() - start;
    }
    static bool BoxIsGone() { return IsHidden("BOX"); }
    CameraCommand Shot() const { return CameraMove_G::Of(PlayedGame().Get())->GetMode(); }
    static bool HasEffect(u32 flag) { return gData.MainRdr->IsEffectFlag(flag); }

    /// Sets how the level plays the cutscene TEST.
    void SetMode(const std::string& mode) {
        // The old entries must go first, or the level would keep an earlier mode for TEST. This
        // also removes the level's other cutscenes, so a test that needs one has to add it
        // afterwards.
        CurrentLevel()->Rtcs.Empty();
        ASSERT_TRUE(play.Run(std::string("AddRTC ") + CurrentLevel()->LevelName.Get() + " TEST " + mode + " CHECK"));
    }

    RtcWriter film{.duration = 5};
};

struct ScriptedInTheShed : Scripted {
    ScriptedInTheShed() : Scripted("SHED") {}
};

struct ScriptedInTheGutter : Scripted {
    ScriptedInTheGutter() : Scripted("GUTTER") {}
};

} // namespace

TEST_F(Scripted, EachWaitHoldsTheScriptForItsTime) {
    const f32 letters = f32(std::strlen(TT(431)));
    // In Text the low half is the time in milliseconds and the high half the number of the text.
    // In WaitAnim they are the slot of the actor and the index of the animation. For Dialog, a
    // text of 50 letters would take 1 + 2 * 0.03 * 50 = 4 s.
    const struct {
        MessageWriter wait;
        f32 seconds;
    } cases[] = {
        {{Wait, 500}, 0.5f},
        {{Text, Halves(700, 431)}, 0.675f},
        {About(Dialog, "NIB", 431), 1 + 2 * 0.03f * letters}, // the time to read the text, which has no recorded speech
        {{RtcMessage::Fade, u32(RtcFade::ThroughBlack)}, 0.3f},
        {{WaitAnim, Halves(1, 0)}, 0.7f},
    };
    film.animations = {"NIB>MOVE_58"};
    for (const auto& [wait, seconds] : cases) {
        // The box shows how far the script has come: it is hidden before the wait and shown again
        // after it. That it is gone at once proves that the messages before the wait don't take
        // any time.
        Start({SlotFor(1, "NIB"), About(HideNode, "BOX"), wait, About(UnHideNode, "BOX"), {EndOfScript}});
        EXPECT_TRUE(BoxIsGone() && RtcScriptAgent_G::IsPlayingANonInteractiveRtc());
        EXPECT_FALSE(RtcScriptAgent_G::IsPlayingAMaxRtc());
        // Starting and ending take about 0.04 s on top of the wait itself.
        EXPECT_NEAR(SecondsUntil(IsOver), seconds + 0.04f, 0.08f) << wait.id;
        EXPECT_FALSE(BoxIsGone());
    }
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("TT 431"));
    ExpectHandedBack(play, nib);
}

TEST_F(Scripted, APlacedActorIsThereWhenTheNextShotStarts) {
    const Vec3f eye = nib.Camera().GetWorldTranslation();
    Start({SlotFor(1, "NIB"),
           SlotFor(2, "RUG"),
           About(PlaceActor, "NIB", 2),
           About(HideNode, "BOX"),
           {CameraForced, Halves(1, 2)},
           {Wait, 200},
           {CameraGame},
           {EndOfScript}});
    EXPECT_TRUE(BoxIsGone()) << "the script doesn't wait after it has placed an actor";
    EXPECT_LT(nib.DistanceTo("RUG"), 0.01f);
    ASSERT_TRUE(play.Until(IsOver));
    play.Frames(1);
    // Read one frame after the end and again 0.04 s later: a camera that glided back would have
    // moved in between. It must also be more than 0.5 from where it started, because the hero now
    // stands on the rug.
    const Vec3f first = nib.Camera().GetWorldTranslation();
    play.Seconds(0.04f);
    EXPECT_LT((nib.Camera().GetWorldTranslation() - first).GetNorm(), 0.01f)
        << "the camera jumps back to the game at once";
    EXPECT_GT((first - eye).GetNorm(), 0.5f);
    ExpectHandedBack(play, nib);
}

TEST_F(Scripted, AHeroOnHisWayToHisCheckpointStaysWhereHeIsPlaced) {
    for (const char* mode : {"INGAME", "INGAMEACTIVPLAYER"})
        for (s32 framesGone : {1, 5}) {
            SetMode(mode);
            // The state CHECKPOINT would carry the hero off and darken the screen. The cutscene
            // begins 1 or 5 frames into it and must stop both, so after 1.2 s he is still on the
            // rug and the screen is clear.
            Mover()->ForceCurrentState(State::CHECKPOINT);
            play.Frames(framesGone);
            Start({SlotFor(2, "RUG"), About(PlaceActor, "NIB", 2), {Wait, 1500}, {EndOfScript}});
            play.Seconds(1.2f);
            EXPECT_LT(nib.DistanceTo("RUG"), 0.01f) << mode;
            EXPECT_EQ(Hud()->GetFadeLevel(), 0) << mode;
            ASSERT_TRUE(play.Until(IsOver));
            ExpectHandedBack(play, nib);
            // Flips the flag after each pass, so the passes with 5 frames run with the other
            // setting. After four passes it is back where it was.
            gData.GameFlags ^= GameFlag::TwoRetraces;
        }
}

TEST_F(Scripted, ACutsceneThatEndsAtOnceLeavesTheCameraActive) {
    // A track with node -1 has no camera to film with, which causes the complaint below.
    // EndOfScript comes at the very start, so the cutscene is over before Start returns.
    film.cameraTracks = {{.node = -1}};
    Start({{EndOfScript}});
    EXPECT_TRUE(IsOver());
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("a camera that isn't there"));
    play.Seconds(0.5f);
    EXPECT_TRUE(CameraMove_G::Of(PlayedGame().Get())->IsActive());
    ExpectHandedBack(play, nib);
}

TEST_F(Scripted, ATextThatLastsAMinuteCanBeSkipped) {
    // 60'000 ms still fit into the low half, whose highest value is 65'535.
    RtcScriptAgent_G& agent = Start({{Text, Halves(60'000, 431)}, About(HideNode, "BOX"), {Wait, 1000}, {EndOfScript}});
    play.Frames(5);
    EXPECT_FALSE(BoxIsGone());
    // The first message ends the text, and the script goes on to hide the box and wait. The second
    // arrives during that wait of 1 s and must not shorten it.
    for (s32 times = 0; times < 2; ++times) {
        ScriptMgr().Send(msg_rtc_skip_text, &agent);
        play.Frames(3);
        EXPECT_TRUE(BoxIsGone() && Runs()) << "skipping a text ends no other wait";
    }
}

TEST_F(Scripted, MessagesControlTheCameraTheScreenAndTheHero) {
    // The inner lambda copies `shot`, because the parameter is gone by the time the condition is
    // called.
    const auto is = [&](CameraCommand shot) { return [=, this] { return Shot() == shot; }; };
    // Slot 1 is the hero and slot 2 the note in every case. In the fourth case two more camera
    // messages follow CameraForced, and the shot must still be the forced one.
    const struct {
        Script script;
        std::function<bool()> seen;
    } cases[] = {
        {{About(CameraDialog, "NEAR", Halves(1, 2))}, is(CameraCommand::Dialog)},
        {{{CameraSmooth}, About(CameraFocus, "FAR", 1)}, is(CameraCommand::Focus)},
        {{{CameraCut}, {CameraTravelling, 1}}, is(CameraCommand::Travelling)},
        {{{CameraForced, Halves(1, 2)}, {CameraChase, 1}, {CameraForceTrav, 1}}, is(CameraCommand::Forced)},
        {{{Orient, Halves(1, 2)}}, [&] { return nib.Front().x > 0.95f; }},
        {{About(Orient, "CAMERA", 1)},
         [&] { return nib.Front() * (nib.Camera().GetWorldTranslation() - nib.Position()) > 0.3f; }},
        {{{CountDown, 3}}, [] { return Hud()->IsCountingDown(); }},
        {{Much(DepthOfField, -1)}, [] { return !HasEffect(EffectFlag::DepthOfField); }},
        {{Much(Effect, 0, u32(RtcEffect::Bloom))}, [] { return !HasEffect(EffectFlag::Bloom); }},
        {{Much(Effect, 0.5f, u32(RtcEffect::Grey))}, [] { return HasEffect(EffectFlag::ColorFilter); }},
        {{{RtcMessage::Fade, u32(RtcFade::ToWhite)}, {Wait, 900}, {RtcMessage::Fade, u32(RtcFade::FromWhite)}},
         [] { return Hud()->GetFadeState() == FADE::White; }},
        // For almost a second after a cutscene has started, the controller's motors do nothing.
        {{{Wait, 1000}, Much(Effect, 0, u32(RtcEffect::Rumble))}, [] { return !takeLoggedEvents().empty(); }},
        {{SlotFor(3, "CP1_PENNANT"), {StartKeyFrame, 3}},
         [] { return FindNode("CP1_PENNANT")->GetWorldTranslation().y > 0.1f; }},
    };
    plugPad(0, SIStandard); // a standard controller has motors
    switchLog(LogKind::Motors, true);
    // Copies the case, so that the script can be extended here without changing the table.
    for (auto [script, seen] : cases) {
        script.insert(script.begin(), {SlotFor(1, "NIB"), SlotFor(2, "NOTE")});
        // The wait of 3 s keeps the cutscene alive for longer than the 2.8 s in which the effect
        // must be seen. Otherwise the end of the cutscene could undo it first.
        script.insert(script.end(), {{Wait, 3000}, {CameraGame}, {EndOfScript}});
        RtcScriptAgent_G& agent = Start(script);
        // The two slots come first, so script[2] is the first message of the case itself.
        EXPECT_TRUE(play.Until(seen, Play::FramesIn(2.8f))) << script[2].id;
        agent.SkipRtc();
    }
    switchLog(LogKind::Motors, false);
    ExpectHandedBack(play, nib);
}

TEST_F(Scripted, MessagesSwitchLampsShowCreaturesAndSmoothAnimations) {
    Object_Z& light = *FindNode("BULB")->GetObject();
    light.EnableFlag(ObjectFlag::Preferred);
    // Shown beforehand, so that it is the start of the cutscene that hides it.
    FindNode("PEG2")->Hide(false);
    RtcScriptAgent_G& agent = Start({{OmnisOff},
                                     Much(AnimSmoothing, 0.1f),
                                     Much(RtcMessage::Sound, 0),
                                     {Wait, 600},
                                     Much(AnimSmoothing, -1),
                                     SlotFor(1, "RUG"),
                                     About(PlaceVehicle, "BOX", 1)},
                                    {{0.3f, {OmnisOn}}, {0.3f, {UnHideAllCreatures}}});
    EXPECT_FALSE(light.HasFlag(ObjectFlag::SwitchedOn));
    EXPECT_TRUE(IsHidden("PEG2"));
    EXPECT_EQ(agent.AnimSmoothing, 0.1f);
    // By now the keys at 0.3 s have acted and the wait of 0.6 s is over, so the smoothing of -1
    // has brought back the usual value.
    play.Seconds(0.8f);
    EXPECT_TRUE(light.HasFlag(ObjectFlag::SwitchedOn));
    EXPECT_FALSE(IsHidden("PEG2"));
    EXPECT_EQ(agent.AnimSmoothing, RtcScriptAgent_G::UsualSmoothing);
    EXPECT_TRUE(Runs()) << "nothing ends the wait for a vehicle";
    agent.SkipRtc();
    ExpectHandedBack(play, nib);
}

TEST_F(Scripted, LaterMessagesActAtTheirTimeOrWaitForTheirTurn) {
    // HideNode acts at 0.2 s although the script is still waiting. Waits queue up instead: the
    // second starts when the first ends at 0.6 s and lasts until 1.6 s, and the countdown and the
    // end come after it. Seen from the moment the box goes, that is about 1.45 s.
    Start({SlotFor(1, "NIB"), {Wait, 600}}, {{0.2f, About(HideNode, "BOX")},
                                             {0.2f, {TrackMessage::Dialog, 331}}, // the script doesn't wait for its end
                                             {0.2f, {Wait, 1000}},
                                             {0.2f, {CountDown, 3}},
                                             {0.3f, {EndOfScript}}});
    EXPECT_NEAR(SecondsUntil(Runs), 0.4f, 0.05f) << "its speech is loaded first";
    EXPECT_NEAR(SecondsUntil(BoxIsGone), 0.2f, 0.05f);
    EXPECT_FALSE(Hud()->IsCountingDown());
    EXPECT_NEAR(SecondsUntil(IsOver), 1.45f, 0.1f);
    EXPECT_TRUE(Hud()->IsCountingDown());
}

TEST_F(Scripted, ASkipPutsWalkersOnTheirMarksUnlessItIsForbidden) {
    const Script walk = {
        SlotFor(1, "NIB"), SlotFor(2, "RUG"), About(Goto, "NIB", Halves(2, 50)), {WaitGoto, 1}, {EndOfScript}};
    film.duration = 1.4f;
    // The button is down before each of the three cutscenes starts, and a skip takes effect after
    // about 1 s.
    nib.Hold(Pad::A);
    // The skip point at 0.5 s is already past when the press has lasted long enough, so the
    // cutscene runs for its full 1.4 s.
    Start(walk, {{0.5f, {SkippableUntil}}});
    EXPECT_GT(SecondsUntil(IsOver), 1.35f) << "the skip point has passed";
    // Here the skip point would still lie ahead, but NotSkippable forbids it. The hero is left on
    // his way, more than 0.6 from the mark.
    Start(walk, {{0, {NotSkippable}}, {1.3f, {SkippableUntil}}});
    EXPECT_GT(SecondsUntil(IsOver), 1.35f);
    EXPECT_GT(nib.DistanceTo("RUG"), 0.6f);

    // Now the skip works at about 1.05 s. It must put the hero on the mark that he hasn't reached
    // yet, so that a skipped scene ends like one that was watched.
    Start(walk, {{1.3f, {SkippableUntil}}});
    EXPECT_NEAR(SecondsUntil(IsOver), 1.05f, 0.06f);
    EXPECT_LT(nib.DistanceTo("RUG"), 0.01f);
    ExpectHandedBack(play, nib);
}

TEST_F(Scripted, AClosedWindowSkipsItOnlyIfTheGameCantPauseOtherwise) {
    MenuPlayer menu(play);
    for (const bool canPause : {false, true}) {
        SetMode(canPause ? "INGAMEACTIVPLAYER" : "INGAME");
        // The unsaved glow is what makes the menu offer to save first.
        CurrentLevel()->Advancement.CollectedBits.Set(0); // a glow that hasn't been saved
        Start({{Wait, 4000}, {EndOfScript}});             // has no skip point
        closeWindow();
        ASSERT_TRUE(menu.UntilOpen());
        EXPECT_THAT(menu.Lines(), Contains("Save first"));
        ASSERT_TRUE(menu.Choose("Back") && menu.Choose("Resume") && play.Seconds(0.2f));
        // In the mode INGAME the player has no other way to pause, so the closed window has ended
        // the cutscene by the time the menu shuts. In the other mode the window only pauses it,
        // and it goes on.
        EXPECT_EQ(Runs(), canPause);
        EXPECT_TRUE(nib.Agent().GetPlayerHud()->IsShown(InGamePlayer_G::InGame));
    }
}

TEST_F(Scripted, AScriptWaitsForTheWalkerThatItNamesAndThenFreesIt) {
    Begin({-2.6f, 0, -2.9f});
    const CreaturesMove_G& peg = *AgentCast<Creatures_G>(FindNode("PEG2")->GetAgent().Get())->GetMover();
    const Vec3f mark = Place("GLOW14").Where();
    // Longer than the 10 s allowed below, so the box can't be gone merely because the cutscene has
    // ended.
    film.duration = 11;
    Start({SlotFor(1, "NIB"),
           SlotFor(2, "PEG2"),
           SlotFor(3, "GLOW14"),
           About(Goto, "NIB", Halves(3, 100)),
           About(Goto, "PEG2", Halves(3, 100)),
           {WaitGoto, 2},
           About(HideNode, "BOX"),
           {Wait, 300},
           {EndOfScript}});
    // Both walk to the same mark, and the wait names slot 2. The peg can't get closer than about
    // 0.45 with Nib standing there, and that has to count as arrived.
    EXPECT_LT(SecondsUntil(BoxIsGone), 10) << "the wait ends although Nib already stands on the mark";
    EXPECT_NEAR((peg.GetPos() - mark).HGetNorm(), 0.45f, 0.1f);
    EXPECT_EQ(peg.CurrentState, State::WAITRTC);
    ASSERT_TRUE(play.Until(IsOver) && play.Frames(3));
    EXPECT_NE(peg.CurrentState, State::WAITRTC);
}

TEST_F(Scripted, AnActorsMoveContinuesOnlyTheCutsceneThatWaitsForIt) {
    SetMode("INGAMEACTIVPLAYER");
    // The first cutscene waits for time, the second for the hero's animation. When the animation
    // ends, the box must go and the trunk must stay: the end of a move may not push on the other
    // script.
    Start({{Wait, 4000}, About(HideNode, "TRUNK"), {EndOfScript}});
    SetMode("INGAME");
    film.animations = {"NIB>MOVE_58"};
    Start({SlotFor(1, "NIB"), {WaitAnim, Halves(1, 0)}, About(HideNode, "BOX"), {Wait, 300}, {EndOfScript}}, {}, 1);
    EXPECT_NEAR(SecondsUntil(BoxIsGone), 0.74f, 0.08f);
    EXPECT_FALSE(IsHidden("TRUNK"));
}

TEST_F(Scripted, ACutsceneThatIsKeptCanPlayAgain) {
    RtcScriptAgent_G& agent = Start({{Wait, 400}, {EndOfScript}}, {{4, {Wait, 2000}}});
    // Keeps the agent after the end, so the reference stays good for the second pass and StartRtc
    // can start it again.
    agent.ShutAtEnd = false;
    for (s32 pass = 0; pass < 2; ++pass) {
        if (pass > 0) PlayedGame().Get()->StartRtc(0, 0);
        play.Seconds(0.2f);
        // A second start 0.2 s into the wait of 0.4 s must change nothing. The time isn't set
        // back, and what is left is about 0.2 s and the usual 0.04.
        PlayedGame().Get()->StartRtc(0, 0);
        EXPECT_GT(agent.GetCurTime(), 0.1f) << "it is still playing, so it doesn't start again";
        EXPECT_NEAR(SecondsUntil(IsOver), 0.24f, 0.08f);
        play.Frames(5);
    }
}

TEST_F(Scripted, ACutsceneEndsEvenWithoutItsActorMarkOrText) {
    // The cutscene's own length is the last resort. Messages for an actor that isn't there are
    // passed over at once, while a wait that can't be fulfilled for one who is there ends with the
    // film, at 1.5 s.
    film.duration = 1.5f;
    constexpr f32 AtOnce = 0.1f, AtItsEnd = 1.6f;
    const struct {
        Script script;
        f32 seconds;
    } cases[] = {
        {{SlotFor(1, "NOBODY"), {PlayAnim, 1}, {CameraFocus, 1}, {Orient, 1}, {WaitAnim, 1}}, AtOnce},
        {{About(Goto, "NOBODY"), About(Dialog, "NOBODY", 431), About(PlaceActor, "NOBODY"), {WaitGoto, 1}}, AtOnce},
        {{SlotFor(1, "NIB"), SlotFor(2, "NOWHERE"), About(PlaceActor, "NIB", 2), About(Goto, "NIB", 2), {WaitGoto, 1}},
         AtItsEnd},
        {{SlotFor(1, "NIB"), SlotFor(32, "NIB"), About(Dialog, "NIB", 59'999), {WaitAnim, Halves(1, 9)}, {Orient, ~0u}},
         AtItsEnd},
    };
    for (auto [script, seconds] : cases) {
        script.insert(script.begin(), {RtcMessage::Strips, 1});
        script.insert(script.end(), {{RtcMessage::Strips, 0}, {EndOfScript}});
        Start(script);
        EXPECT_LT(SecondsUntil(IsOver), seconds);
        // Each case has to report what it missed. The hero must not have moved either, since he
        // had nowhere to go.
        EXPECT_THAT(play.TakeComplaints(), HasSubstr("there is no"));
        EXPECT_LT(nib.DistanceTo("Plot1"), 0.01f);
    }
    ExpectHandedBack(play, nib);
}

TEST_F(Scripted, EffectsOnNodesEndWithTheCutscene) {
    // An existing node is the box of the level itself, not one that the film brings along.
    film.nodes = {{.name = "BOX", .resource = "ATTIC>BOX", .existing = true}};
    film.nodeTracks = {{.node = 0,
                        .messages = {{0.1f, About(StartParticles, "FX_GLOW")},
                                     {0.2f, About(PauseParticles, "FX_GLOW")},
                                     {0.3f, About(ResetParticles, "FX_GLOW")},
                                     {0.3f, About(StartParticles, "NO_EFFECT")},
                                     {0.3f, {SemaphoreRunner}}}}};
    const auto agents = [] { return PlayedGame().Get()->GetNodeAgents().GetSize(); };
    const s32 before = agents();
    Start({{Wait, 500}, {EndOfScript}});
    play.Seconds(0.4f);
    // One agent more, for FX_GLOW: pausing and resetting it don't remove it, and an effect that
    // doesn't exist adds none. The end of the cutscene must take it away again.
    EXPECT_EQ(agents(), before + 1);
    ASSERT_TRUE(play.Until(IsOver));
    EXPECT_EQ(agents(), before);
}

TEST_F(Scripted, TheHeroCanActAndDieDuringACutsceneIfItsLevelAllowsIt) {
    const struct {
        const char* mode;
        State atItsEnd;
    } cases[] = {{"INGAMEACTIVPLAYER", State::DEATHBLUR},    {"INGAMEACTIVPLAYERRTCCAM", State::DEATHBLUR},
                 {"INGAMEACTIVPLAYER", State::IMPACT},       {"INGAMEACTIVPLAYER", State::IMPACTFALL},
                 {"INGAMEACTIVPLAYER", State::TELEPORTFALL}, {"INGAMEACTIVPLAYERRTCCAM", State::DROWN}};
    for (const auto& [mode, atItsEnd] : cases) {
        SetMode(mode);
        Begin(OpenFloor, VEC3F_RIGHT);
        // Set anew in each case, so that six deaths in a row don't use up the lives.
        const s32 lives = ScriptMgr().PlayerSave.Lives = 2;
        Start({{Wait, 3500}, {EndOfScript}});
        EXPECT_FALSE(RtcScriptAgent_G::IsPlayingANonInteractiveRtc() || gData.Cons->IsFlagEnable(ConsoleFlag::Wait));
        EXPECT_TRUE(nib.WalkTo(OpenFloor + Vec3f(0.4f, 0, 0)) && Runs()) << nib;

        // The comparison gives 1 for DEATHBLUR, so that the blow kills him in the usual way. In
        // the other cases his health is 0 and the state is forced on him.
        Health() = atItsEnd == State::DEATHBLUR;
        if (Health() > 0)
            Hit(CreatureEvent::Blow);
        else
            Mover()->ForceCurrentState(atItsEnd);
        ASSERT_TRUE(Reaches(atItsEnd) && play.Frames(2) && Runs()) << nib;
        // The first two cases let the cutscene run out beside the death. The others end it by
        // hand, and two frames later he must still be in his state: the end of a cutscene may not
        // interrupt his dying.
        if (atItsEnd != State::DEATHBLUR) RtcScriptAgent_G::GetPlaying()->End();
        play.Frames(2);
        EXPECT_EQ(nib.GetState(), atItsEnd);
        ASSERT_TRUE(play.Until(IsOver) && Reaches(State::CHECKPOINT)) << nib;
        ExpectHandedBack(play, nib);
        EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives - 1);
        // He must have stopped flashing before the next case can hit him again.
        ASSERT_TRUE(play.Until([&] { return !Mover()->Flashing; }));
    }
}

TEST_F(Scripted, ACutsceneDuringPlayLeavesTheNextOneAloneWhenItEnds) {
    // True while the screen shows another camera than the game's own.
    const auto isFilmed = [] {
        return gData.MainRdr->GetViewport(0).GetCamera() != PlayedGame().Get()->GetCameraNode(0);
    };
    const struct {
        const char* next;
        std::function<bool()> goesOn;
    } cases[] = {{"INTRO", isFilmed}, {"OPENING", Says("gone dark")}};
    SetMode("INGAMEACTIVPLAYERRTCCAM");
    film.duration = 20;
    film.cameraTracks = {{.node = -1}};
    for (const auto& [next, goesOn] : cases) {
        // Lasts 20 s, so that it is still running when the next one starts. It ends when the test
        // says so.
        RtcScriptAgent_G& agent = Start({{Wait, 19'000}, {EndOfScript}});
        ASSERT_TRUE(play.Run(std::string("AddRTC ATTIC ") + next + " INGAME NOCHECK"));
        ASSERT_TRUE(play.Run(std::string("StackPlayRtc ATTIC ") + next) && play.Until(goesOn)) << next;
        // The older cutscene ends while the newer one plays. It may not give back the camera, the
        // controls or the hero, which by now belong to the newer one.
        agent.End();
        play.Frames(3);
        EXPECT_TRUE(goesOn() && Runs() && gData.Cons->IsFlagEnable(ConsoleFlag::Wait)) << next;
        EXPECT_FALSE(nib.Stands()()) << nib;
        RtcScriptAgent_G::GetPlaying()->End();
        ASSERT_TRUE(play.UntilIn("ATTIC"));
        ExpectHandedBack(play, nib);
    }
    play.TakeComplaints(); // the camera track of the test's own cutscene has no node
}

TEST_F(ScriptedInTheGutter, ADeathMeanwhileIsShownOnceTheScreenIsBlack) {
    SetMode("INGAMEACTIVPLAYER");
    // SetMode has emptied the list of the level's cutscenes, so the one for this death has to be
    // added after it.
    ASSERT_TRUE(play.Run("AddRTC GUTTER DTH_HEAL INGAME NOCHECK"));
    Start({{Wait, 2500}, {EndOfScript}});
    Health() = 1;
    Hit(CreatureEvent::Blow);
    // The cutscene still runs when he falls, but no longer has to when he reaches DEATHEND. By
    // then the screen must be fully dark.
    ASSERT_TRUE(Reaches(State::DEATHBLUR) && Runs() && Reaches(State::DEATHEND)) << nib;
    EXPECT_EQ(Hud()->GetFadeLevel(), 1);
}

TEST_F(Scripted, AnActorThatWasHiddenOrSentAwayIsFreeAfterwards) {
    // In the third case the film ends after 1 s, while the hero may still be on his way to the
    // rug. He must be handed back in each case, even if the script never showed him again or
    // stopped him.
    const struct {
        const char* mode;
        Script script;
    } cases[] = {
        {"INGAME", {About(HideNode, "NIB"), About(HideNode, "PEG1"), {Wait, 300}, {EndOfScript}}},
        {"INGAMEACTIVPLAYER", {About(HideNode, "NIB")}}, // no EndOfScript: the cutscene runs for its full length
        {"INGAMEACTIVPLAYER", {SlotFor(1, "RUG"), About(Goto, "NIB", Halves(1, 100))}},
    };
    film.duration = 1;
    FindNode("PEG2")->Hide(false);
    for (const auto& [mode, script] : cases) {
        SetMode(mode);
        Start(script);
        ASSERT_TRUE(play.Until(IsOver));
        ExpectHandedBack(play, nib);
        EXPECT_FALSE(IsHidden("PEG1"));
        EXPECT_TRUE(IsHidden("PEG2")) << "it was hidden before";
    }
}

TEST_F(Scripted, AHeroWhoDiedGoesBackToTheStartAfterACutscene) {
    for (const State dying : {State::DEATHEND, State::IMPACT, State::IMPACTFALL}) {
        // Read in each pass, because each of the three deaths costs a life.
        const s32 lives = ScriptMgr().PlayerSave.Lives;
        Begin(OpenFloor);
        Health() = 0;
        // He is already dying when the cutscene starts. Its end must not put him back on his feet
        // where he is: he has to go to the start and pay with a life.
        Mover()->ForceCurrentState(dying);
        play.Frames(2);
        Start({{Wait, 300}, {EndOfScript}});
        ASSERT_TRUE(play.Until(IsOver));
        ExpectHandedBack(play, nib);
        EXPECT_LT(nib.DistanceTo("Plot1"), Hero::Near) << nib;
        EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives - 1);
    }
}

TEST_F(ScriptedInTheShed, WhatIsBrokenOrTakenIsntShownAgain) {
    const auto show = [&](const char* thing) {
        // UnHideNode would normally show the thing. For one that has been broken or taken in the
        // meantime it must have no effect.
        Start({About(HideNode, thing), About(UnHideNode, thing), {EndOfScript}});
        return play.Until(IsOver);
    };
    ASSERT_TRUE(show("VASE1"));
    EXPECT_TRUE(!IsHidden("VASE1") && IsHidden("VASE1_GLOW")) << "the glow is still in the vase";
    AgentOf<IT_Break>(FindNode("VASE1"))->Break(false);
    ASSERT_TRUE(show("VASE1"));
    EXPECT_TRUE(IsHidden("VASE1") && !IsHidden("VASE1_GLOW"));
    AgentOf<IT_COLLECT_G>(FindNode("VASE1_GLOW"))->Collected(nullptr, true);
    // Both are tried again after the glow was taken: the vase must stay broken, and its glow must
    // not come back to be collected twice.
    ASSERT_TRUE(show("VASE1") && show("VASE1_GLOW"));
    EXPECT_TRUE(IsHidden("VASE1") && IsHidden("VASE1_GLOW"));
}

TEST_F(ScriptedInTheShed, TheScriptWaitsForTheMoveOfAThing) {
    film.animations = {"NIB>MOVE_58"};
    // Slot 1 holds a thing instead of an actor. The wait takes as long as it does for the hero:
    // 0.7 s for the animation and about 0.04 s around it.
    Start({SlotFor(1, "SPRING1"), {WaitAnim, Halves(1, 0)}, {EndOfScript}});
    EXPECT_NEAR(SecondsUntil(IsOver), 0.74f, 0.08f);
}

TEST_F(ScriptedInTheShed, ASpringThrowsTheHeroAgainAfterACutsceneInTheAir) {
    for (const char* mode : {"INGAME", "INGAMEACTIVPLAYERRTCCAM"}) {
        SetMode(mode);
        // Dropped from 0.2 above, he lands on the spring and is thrown. The cutscene then cuts
        // into the jump, and afterwards the spring has to work again.
        nib.PutAt(Place("SPRING1") + VEC3F_UP * 0.2f);
        ASSERT_TRUE(Reaches(State::BUMPERSJUMP)) << nib;
        Start({{Wait, 100}, {EndOfScript}});
        ASSERT_TRUE(play.Until(IsOver));
        EXPECT_TRUE(Reaches(State::BUMPERSLINK)) << mode << nib;
    }
}
