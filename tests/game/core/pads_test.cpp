// Which player has which pad: with any set of controllers, whichever of them starts the game, and when a controller is
// pulled out and comes back in another port.
#include "EndMissionVolumeAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "Hero.h"
#include "MenuPlayer.h"
#include "MissionManager_G.h"
#include "Mission_Multi_Race.h"
#include "PaddleChecker_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "host_events.h"
#include "host_settings.h"
#include <SDL.h>
#include <gmock/gmock.h>

namespace {

// Simulates three controllers and a keyboard, and checks which of two players holds which port,
// how the game asks for a missing pad, and which presses reach the menu. The tests plug, press and
// push on a port, let some frames run so that the game can react, and then read the holder with
// PadOf and the menu with Box. Plugs, sticks and wishes for a pad last until something changes
// them. The loops therefore withdraw the wishes and set the plugs anew before each case.
constexpr u32 First = 0, Second = 1, Third = 2, Keys = KeyboardPort;
// These are indices of players, not ports. A player without a pad has port -1.
constexpr s32 Nib = 0, Tallow = 1;

const MenuBox& Box() { return MenuManager_G::OfFirstGame()->GetBox(); }
s32 PadOf(s32 player) { return PaddleChecker().GetPlayerPad(player); }

// The loop ends before the keyboard's port, so the keyboard stays as it is, and an empty list
// pulls out every controller.
void PlugOnly(const std::vector<u32>& ports) {
    for (u32 port = 0; port < Keys; ++port) plugPad(port, std::ranges::count(ports, port) ? SIStandard : SINone);
}

/// Plugs the pad in, if it isn't, and presses A. The player gets the pad, and the menu ignores the press.
void ExpectBack(MenuPlayer& menu, u32 pad, s32 player) {
    // The state is noted before the pad is plugged in, so that a change by the plug or by the
    // press would show below.
    const s32 lit = Box().selected;
    const std::vector<std::string> lines = menu.Lines();
    plugPad(pad, SIStandard);
    menu.Press(PadButton::A, pad);
    EXPECT_EQ(PadOf(player), s32(pad));
    EXPECT_EQ(menu.Lines(), lines) << "the menu ignores the press";
    EXPECT_EQ(Box().selected, lit);
    EXPECT_FALSE(Box().waitsForPad);
    EXPECT_STREQ(Box().hint, "");
}

} // namespace

TEST(SinglePlayer, GoesOnWithAnyPadThatHeTouches) {
    LevelPlay play("MENU02");
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.UntilOpen());
    // One menu serves all cases. Each begins and ends with the first line selected, which the next
    // case relies on.
    const struct {
        u32 begins, pulled, back;
    } cases[] = {{First, First, Keys}, {First, First, First}, {Second, Second, First}, {Third, Third, Keys}};
    for (const auto& [begins, pulled, back] : cases) {
        SCOPED_TRACE(testing::Message() << begins << " comes back as " << back);
        // This takes away the pad that the player still holds from the case before. Otherwise the
        // box wouldn't wait for one.
        PaddleChecker().SetPlayerWanted(Nib, false);
        PaddleChecker().SetPlayerWanted(Nib, true);
        PlugOnly({begins});
        play.Frames(2);
        EXPECT_TRUE(Box().waitsForPad);
        ExpectBack(menu, begins, Nib);
        menu.Press(PadButton::Up, begins);
        // Up on the first line wraps around to the last.
        EXPECT_EQ(Box().selected, Box().lines.GetSize() - 1) << "the last line leaves the game";
        plugPad(pulled, SINone);
        play.Frames(2);
        EXPECT_TRUE(Box().waitsForPad);
        ExpectBack(menu, back, Nib);
        menu.Press(PadButton::Down, back);
        EXPECT_EQ(Box().selected, 0);
    }

    // In the main menu, a player who holds nothing on his pad can take any other, and its first press counts.
    PlugOnly({First, Second});
    for (const u32 pad : {Keys, First, Second, First}) {
        const s32 lit = Box().selected;
        menu.Press(PadButton::Down, pad);
        EXPECT_EQ(PadOf(Nib), s32(pad));
        EXPECT_EQ(Box().selected, lit + 1);
        EXPECT_EQ(gData.InputMgr->AreKeysShown(), pad == Keys);
    }
    // The keyboard takes over from the first controller, whose stick then no longer counts until
    // it has been back at its centre.
    menu.Press(PadButton::Up, Keys);
    const s32 lit = Box().selected;
    movePadStick(First, 0, 56);
    play.Seconds(0.4f);
    EXPECT_EQ(Box().selected, lit) << "the controller only lies on its stick";
    movePadStick(First, 0, 0);
    play.Frames(5);
    movePadStick(First, 0, 56);
    // The time is long enough for the stick to count as put down. That is why the keyboard can
    // take over next, although the stick is still pushed.
    play.Seconds(11);
    EXPECT_NE(Box().selected, lit) << "the controller in use moves the selection";
    ExpectBack(menu, Keys, Nib);
    movePadStick(First, 0, 0);
}

TEST(SinglePlayer, GetsTheKeyboardAfterHisControllerWasPutDownOnItsSticks) {
    LevelPlay play("SHED");
    MenuPlayer menu(play);
    PlugOnly({First, Second});
    menu.Press(PadButton::Y, First);
    // In the main menu this press would have brought the second controller into use. In a level
    // the player keeps the one that he has.
    menu.Press(PadButton::Y, Second);
    EXPECT_EQ(PadOf(Nib), s32(First)) << "the second controller is a spare one";
    movePadStick(First, 0, 56);
    play.Frames(2);
    // Both sticks stay as they are from here on, so that only the passing time can make a
    // difference.
    movePadCStick(First, 40, 0);
    for (s32 second = 0; second < 8; ++second) {
        play.Seconds(1);
        menu.Press(PadButton::Y, Keys);
        ASSERT_EQ(PadOf(Nib), s32(First)) << "he may be running, and have touched the key by accident";
    }
    // The presses in the loop cover the first eight seconds. With these three, the sticks have
    // been still for more than eleven, and the same key now gets him the keyboard.
    play.Seconds(3);
    menu.Press(PadButton::Y, Keys);
    EXPECT_EQ(PadOf(Nib), s32(Keys));
}

/// Each case is about one player or two. Its steps say what happens to the pads, and who has which pad afterwards.
TEST(PlayerWithAPad, KeepsItWhileHeUsesItEvenIfAnotherIsTouched) {
    LevelPlay play("MENU02");
    const MenuPlayer menu(play);
    ASSERT_TRUE(menu.IsOpen());
    // The last three are deflections of a stick. In the case of the worn stick, falling back from
    // 19 to 17 doesn't count as letting go, so the next push to 19 doesn't win the pad back.
    constexpr s32 Nobody = -1, Trembles = 17, Pushed = 19, Full = 56;
    struct Step {
        u32 pad;
        bool isPressed; ///< whether a button is down
        s32 stick;
        // The default lets the steps of cases with one player leave Tallow out.
        s32 nib, tallow = Nobody;
    };
    // The first two numbers are the pads that the players hold before the steps. In the first
    // case, Nib runs with the first controller when a key goes down, and keeps his pad. He keeps
    // it too when he lets go of the stick while the key is still down. Only a new press of the key
    // gets him the keyboard, and the next push of the stick brings the controller back.
    const struct {
        const char* name;
        s32 nib, tallow;
        std::vector<u32> plugged;
        std::vector<Step> steps;
    } cases[] = {
        {"leans on the keyboard while he runs",
         First,
         Nobody,
         {First},
         {{First, false, Full, First},
          {Keys, true, 0, First},
          {First, false, 0, First},
          {Keys, false, 0, First},
          {Keys, true, 0, Keys},
          {First, false, Full, First}}},
        {"a controller lies on its stick when it is plugged in",
         Keys,
         Nobody,
         {},
         {{First, false, Full, Keys}, {First, false, 0, Keys}, {First, false, Full, First}}},
        {"a controller is put down on its stick",
         Keys,
         Nobody,
         {First},
         {{First, false, Full, First}, {Keys, true, 0, Keys}, {Keys, false, 0, Keys}}},
        {"a worn stick",
         Keys,
         Nobody,
         {First},
         {{First, false, Pushed, First},
          {Keys, true, 0, Keys},
          {Keys, false, 0, Keys},
          {First, false, Trembles, Keys},
          {First, false, Pushed, Keys}}},
        {"a spare controller, then the keyboard",
         First,
         Keys,
         {First, Second, Third},
         {{Second, true, 0, First, Second}, {Keys, true, 0, First, Keys}}},
        {"a spare controller while Tallow paddles",
         First,
         Keys,
         {First, Second, Third},
         {{Keys, false, Full, First, Keys}, {Second, true, 0, First, Keys}, {Keys, false, 0, First, Keys}}},
        {"three controllers and the keyboard",
         First,
         Second,
         {First, Second, Third},
         {{Third, true, 0, First, Second}, {Keys, true, 0, First, Second}}},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        for (const s32 player : {Nib, Tallow}) PaddleChecker().SetPlayerWanted(player, false);
        // Without this, a stick or button left over from the case before would count as a touch in
        // this one.
        releaseScriptedPads();
        PlugOnly(row.plugged);
        play.Frames(2);
        const s32 pads[] = {row.nib, row.tallow};
        for (const s32 player : {Nib, Tallow}) {
            if (pads[player] == Nobody) continue;
            // The players are made to want a pad one after the other, so when Y is pressed, only
            // this one is without a pad.
            PaddleChecker().SetPlayerWanted(player, true);
            pressPadButtons(u32(pads[player]), PadButton::Y);
            play.Frames(3);
            releasePadButtons(u32(pads[player]), PadButton::Y);
            play.Frames(3);
        }
        for (const Step& step : row.steps) {
            // The number of the step comes from its address in the vector, so the loop has to take
            // the steps by reference.
            SCOPED_TRACE(testing::Message() << "step " << &step - row.steps.data());
            plugPad(step.pad, SIStandard);
            // A step sets both the stick and the button of its own pad, and leaves the other pads
            // as they were. This is how Tallow keeps paddling on the keyboard while the second
            // controller is pressed.
            movePadStick(step.pad, step.stick, 0);
            step.isPressed ? pressPadButtons(step.pad, PadButton::Y) : releasePadButtons(step.pad, PadButton::Y);
            play.Frames(5);
            EXPECT_EQ(PadOf(Nib), step.nib);
            EXPECT_EQ(PadOf(Tallow), step.tallow);
        }
    }
}

/// Some launchers add a virtual twin to a controller, and some desktops turn its buttons into keys.
TEST(PressThatArrivesTwice, CountsOnce) {
    LevelPlay play("MENU02");
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.UntilOpen());
    PlugOnly({First, Second, Third});
    for (const u32 twin : {Second, Keys})
        for (const s32 delay : {0, 2}) {
            SCOPED_TRACE(testing::Message() << "pad " << twin << " repeats it " << delay << " frames later");
            // The echo can be another button than the press. With a delay of 0, both arrive before
            // the next frame runs.
            const auto pressTwice = [&](u16 button, u16 echo) {
                pressPadButtons(First, button);
                play.Frames(delay);
                pressPadButtons(twin, echo);
                play.Frame();
                // The wish to pause is read one frame after the echo, while the buttons are still
                // down.
                const bool pauses = PaddleChecker().MustPause(Nib);
                play.Frames(3);
                // Each pad releases both buttons, whichever of them it had pressed.
                for (const u32 pad : {First, twin}) releasePadButtons(pad, button | echo);
                play.Frames(3);
                return pauses;
            };
            for (const s32 player : {Nib, Tallow}) PaddleChecker().SetPlayerWanted(player, false);
            PaddleChecker().SetPlayerWanted(Nib, true);
            pressTwice(PadButton::Y, PadButton::Y); // gets him the pad
            const s32 lit = Box().selected;
            pressTwice(PadButton::Down, PadButton::Down);
            // If the echo counted as well, the selection would have moved by two lines.
            EXPECT_EQ(Box().selected, lit + 1);

            // Tallow now lacks a pad, so the echo could do two kinds of harm: pause the game, or
            // give him the twin of Nib's controller.
            PaddleChecker().SetPlayerWanted(Tallow, true);
            EXPECT_FALSE(pressTwice(PadButton::Y, PadButton::Start)) << "a pause";
            EXPECT_EQ(PadOf(Tallow), -1);
            // A press on a pad that repeats nobody's gets him that pad.
            menu.Press(PadButton::Y, Third);
            EXPECT_EQ(PadOf(Tallow), s32(Third));
        }
}

TEST(PlayerWhoStartsInALevel, IsAskedForAnotherPadWhenHisIsPulledOut) {
    LevelPlay play("SHED");
    MenuPlayer menu(play);
    PlugOnly({First, Second});
    menu.Press(PadButton::Y, First);
    plugPad(First, SINone);
    // The menu opens by itself when the pad is gone; nobody presses Start.
    ASSERT_TRUE(menu.UntilOpen());
    ExpectBack(menu, Second, Nib);
    EXPECT_FALSE(gData.InputMgr->AreKeysShown());
}

TEST(GameInTheBackground, IsPausedUnlessControllersOrKeysStillWorkThere) {
    LevelPlay play("SHED");
    MenuPlayer menu(play);
    const auto pauses = [&](const char* inBackground, bool keysArrive = false) {
        // The priority lets this value win over one from the environment or from an earlier call.
        SDL_SetHintWithPriority(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, inBackground, SDL_HINT_OVERRIDE);
        hostSettings().headless = false;           // as if somebody could see the window
        SDL_HideWindow(SDL_GL_GetCurrentWindow()); // takes the focus from it, if SDL has given it any
        // The event is also pushed by hand, because a window that never had the focus doesn't lose
        // it by being hidden.
        SDL_Event loss = {.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}};
        SDL_PushEvent(&loss);
        SDL_Event press = {.key = {.type = SDL_KEYDOWN}};
        // The key comes after the loss in the queue, as a sign that the keyboard still reaches the
        // game.
        if (keysArrive) SDL_PushEvent(&press);
        takeHostEvents();
        const bool isPaused = play.Until(MenuPlayer::IsOpen, Play::FramesIn(0.8f));
        // The window and the setting are put back, so that the next call can hide the window
        // again.
        SDL_ShowWindow(SDL_GL_GetCurrentWindow());
        hostSettings().headless = true;
        return isPaused;
    };
    EXPECT_FALSE(pauses("1"));
    EXPECT_FALSE(pauses("0", true)) << "without a window manager, SDL may not know that the window has the focus";
    EXPECT_TRUE(pauses("0"));
    ASSERT_TRUE(menu.UntilOpen());
    menu.Press(PadButton::B);
    // One loss of focus pauses the game once, so the menu stays closed after the player has left
    // it.
    EXPECT_FALSE(play.Until(MenuPlayer::IsOpen, Play::FramesIn(0.8f)));
}

TEST(TwoPlayers, EachHaveAPadAndGetAnotherWhenItIsPulledOut) {
    Play play(SAMPLE_DISC);
    MenuPlayer menu(play);
    const Hero nib(play), tallow(play, 1);
    ASSERT_TRUE(menu.UntilOpen() && menu.ChooseExtra("Race for two"));
    ASSERT_TRUE(play.Until([] { return Missions().GetActive<Mission_Multi_Race>(); }, 2000)) << play.complaints;
    // Start is pressed anew at each check until the menu opens, as the race may not accept it at
    // first.
    ASSERT_TRUE(play.Until([&] { return menu.Press(PadButton::Start), menu.IsOpen(); }))
        << "the race can start again from the pause menu";

    // Starts the race again with these controllers. Only Nib wants a pad when the button is
    // pressed, so he gets the one that begins. It returns once the race itself has asked for a pad
    // for Tallow, who has none yet.
    const auto begin = [&](const std::vector<u32>& plugged, u32 begins) {
        for (const s32 player : {Nib, Tallow}) PaddleChecker().SetPlayerWanted(player, false);
        PlugOnly(plugged);
        PaddleChecker().SetPlayerWanted(Nib, true);
        play.Frames(2);
        menu.Press(PadButton::A, begins);
        Missions().RestartMissionAfterMenu(*ScriptMgr().GetMission("REGATTA", "MISSION_MULTI_RACE1"));
        MenuManager_G::OfFirstGame()->KillMenu();
        EXPECT_TRUE(play.Until([] { return PaddleChecker().GetPlayer(Tallow).wanted; }));
    };
    // The request depends on what is left for Tallow. With a free controller, he is told to press
    // something. If Nib has the only controller, the game asks who is on the keyboard. If Nib has
    // the keyboard and nothing is plugged in, Tallow needs a controller. In the second case Nib
    // begins on the keyboard, but both controllers are touched, and the keyboard ends up with
    // neither player.
    const struct {
        const char* name;
        std::vector<u32> plugged;
        u32 begins;
        const char* request;
        // These are pressed in this order, and plugged in first where they aren't yet.
        std::vector<u32> touched;
        s32 nib, tallow;
        // The player whose controller is pulled out, and below it the port where he comes back. He
        // never is the one on the keyboard, which can't be unplugged here.
        s32 loses;
        u32 back;
    } cases[] = {
        {"two controllers", {First, Second}, First, "Tallow: press", {Second}, First, Second, Tallow, Third},
        {"the race is chosen with the keyboard",
         {First, Second},
         Keys,
         "Tallow: press",
         {First, Second},
         Second,
         First,
         Nib,
         Second},
        {"a key is pressed first", {First, Second}, First, "Tallow: press", {Keys, Second}, First, Second, Nib, Keys},
        {"the keyboard joins", {Second}, Second, "Who's on the keyboard?", {Keys}, Second, Keys, Nib, First},
        {"a controller joins", {First}, Keys, "Tallow: press", {First}, Keys, First, Tallow, Second},
        {"a controller is plugged in", {}, Keys, "Tallow needs a controller", {Second}, Keys, Second, Tallow, Second},
    };
    enum class When { Racing, Paused, Over };
    for (const auto& row : cases)
        for (const When when : {When::Racing, When::Paused, When::Over}) {
            SCOPED_TRACE(testing::Message() << row.name << ", " << s32(when));
            begin(row.plugged, row.begins);
            // While racing, the request is watched for three seconds to see that it stays. One
            // look is enough for the other two.
            for (s32 turn = 0; turn < (when == When::Racing ? 3 : 1); ++turn) {
                play.Seconds(1);
                EXPECT_THAT(Hud()->GetAnnouncement(), testing::HasSubstr(row.request)) << "the request doesn't change";
            }
            for (const u32 pad : row.touched) {
                plugPad(pad, SIStandard);
                menu.Press(PadButton::A, pad);
            }
            EXPECT_EQ(PadOf(Nib), row.nib);
            EXPECT_EQ(PadOf(Tallow), row.tallow);
            // The raft is held until the players have their pads. The steps below need a race that
            // is under way.
            ASSERT_TRUE(play.Until([&] { return !nib.Agent().RaftFlags[RaftFlag::Locked]; }));

            // Both ports have to be read before the plug is pulled, since the loser has none
            // afterwards.
            const s32 stays = row.loses == Nib ? Tallow : Nib, pulled = PadOf(row.loses), kept = PadOf(stays);
            if (when == When::Paused) menu.Press(PadButton::Start, u32(pulled));
            // Nib crosses the finish here, whichever player is going to lose his pad.
            if (when == When::Over)
                Missions().EnterEndMissionVolume(
                    *AgentCast<EndMissionVolumeAgent_G>(FindNode("FINISH")->GetAgent().Get()), nib.Agent());
            if (when != When::Racing) {
                ASSERT_TRUE(menu.UntilOpen());
            }
            movePadStick(u32(kept), 0, -56); // the other player keeps paddling
            plugPad(u32(pulled), SINone);
            ASSERT_TRUE(menu.UntilOpen());
            // The other player's stick is still held back for paddling. It would have moved the
            // selection if the menu had listened to it.
            EXPECT_EQ(Box().selected, 0) << "nobody has moved the selection";
            EXPECT_FALSE(Box().waitsForPad) << "the other player can use the menu";
            // For example, when the ports are 0 and 1, the loser can take the keyboard and is told
            // to press Space. When the other player is on the keyboard, only a controller can
            // help.
            const bool isKeyboardFree = kept != s32(Keys) && pulled != s32(Keys);
            if (when != When::Over) {
                EXPECT_THAT(Box().hint.Get(),
                            testing::HasSubstr(isKeyboardFree ? ": press Space" : ": plug in a controller"));
            }
            movePadStick(u32(kept), 0, 0);
            play.Seconds(0.12f); // a press that comes sooner counts as an echo of the other player's
            ExpectBack(menu, row.back, row.loses);
            EXPECT_EQ(PadOf(stays), kept);
            // Closing and opening the menu with Start is tried only while the race is still on.
            if (when == When::Over) continue;
            // The first Start closes the menu and must not open it again by itself. The second one
            // shows that the new pad can pause the game.
            menu.Press(PadButton::Start, row.back);
            play.Seconds(0.4f);
            EXPECT_FALSE(menu.IsOpen()) << "the game isn't paused a second time";
            menu.Press(PadButton::Start, row.back);
            ASSERT_TRUE(menu.UntilOpen());
        }

    // Both pads are unplugged at once, as when they share a receiver. The game asks for them one after the other, by
    // the players' names. As soon as the first player has a pad, he can continue the game.
    begin({First, Second}, First);
    // Tallow gets the second controller, and with it the raft comes free.
    menu.Press(PadButton::A, Second);
    ASSERT_TRUE(play.Until([&] { return !nib.Agent().RaftFlags[RaftFlag::Locked]; }));
    // The first round swaps the controllers, and the second swaps them back. The checks after the
    // loop rely on Nib having the first and Tallow the second.
    for (const auto& [nibs, tallows] : {std::pair{Second, First}, {First, Second}}) {
        PlugOnly({});
        ASSERT_TRUE(menu.UntilOpen());
        // Unlike above, no player is left who could use the menu, so it waits.
        EXPECT_TRUE(Box().waitsForPad);
        EXPECT_THAT(Box().hint.Get(), testing::StartsWith("Nib: "));
        plugPad(nibs, SIStandard);
        menu.Press(PadButton::A, nibs);
        EXPECT_THAT(Box().hint.Get(), testing::StartsWith("Tallow: "));
        // Nib closes the menu although Tallow still has no pad. The request then moves from the
        // menu's hint to the announcement in the race.
        menu.Press(PadButton::Start, nibs);
        play.Seconds(0.4f);
        EXPECT_FALSE(menu.IsOpen()) << "the game isn't paused a second time";
        EXPECT_THAT(Hud()->GetAnnouncement(), testing::StartsWith("Tallow: "));
        play.Look("race_request");
        plugPad(tallows, SIStandard);
        menu.Press(PadButton::Y, tallows);
        EXPECT_EQ(PadOf(Nib), s32(nibs));
        EXPECT_EQ(PadOf(Tallow), s32(tallows));
    }

    for (const u16 button : {PadButton::Start, PadButton::Z}) {
        menu.Press(button, Second);
        ASSERT_TRUE(menu.UntilOpen());
        menu.Press(PadButton::B, Second);
        EXPECT_FALSE(menu.IsOpen()) << "whoever opens a menu can close it";
    }

    // The keyboard still pauses the game, although neither player uses it. A spare controller doesn't.
    plugPad(Third, SIStandard);
    // Nib holds his stick, so he is using his controller and a touch of another pad doesn't take
    // it from him.
    movePadStick(First, 0, 56);
    for (const u32 spare : {Third, Keys}) {
        for (const u16 button : {PadButton::A, PadButton::B, PadButton::Z}) menu.Press(button, spare);
        EXPECT_FALSE(menu.IsOpen());
        // A button that is down on Nib's controller must not keep the keyboard's Start from
        // pausing the game.
        pressPadButtons(First, PadButton::Y); // at the same time
        menu.Press(PadButton::Start, spare);
        releasePadButtons(First, PadButton::Y);
        EXPECT_EQ(menu.IsOpen(), spare == Keys);
        EXPECT_EQ(PadOf(Nib), s32(First));
    }
    // The keyboard comes last in the loop, so the menu that it opened is still there.
    ASSERT_TRUE(menu.UntilOpen());
    menu.Press(PadButton::Start | PadButton::B, Keys); // Escape
    EXPECT_FALSE(menu.IsOpen());
    // Checked at the end, so that it covers all the races above.
    EXPECT_EQ(play.complaints, "");
}
