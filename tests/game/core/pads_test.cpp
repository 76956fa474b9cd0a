// Who plays with what: whatever there is, whoever begins, and whatever is pulled out and comes back elsewhere.
#include "EndMissionVolumeAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "Hero.h"
#include "MenuPlayer.h"
#include "MissionManager_G.h"
#include "Mission_Multi_Race.h"
#include "PaddleChecker_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include <gmock/gmock.h>

namespace {

constexpr u32 First = 0, Second = 1, Third = 2, Keys = KeyboardPort;
constexpr s32 Nib = 0, Tallow = 1;

const MenuBox& Box() { return MenuManager_G::OfFirstGame()->GetBox(); }
s32 PadOf(s32 player) { return PaddleChecker().GetPlayerPad(player); }

void PlugOnly(const std::vector<u32>& ports) {
    for (u32 port = 0; port < Keys; ++port) plugPad(port, std::ranges::count(ports, port) ? SIStandard : SINone);
}

/// A press that would choose the lit line only brings his pad back.
void ExpectBack(MenuPlayer& menu, u32 pad, s32 player) {
    const s32 lit = Box().selected;
    const std::vector<std::string> lines = menu.Lines();
    plugPad(pad, SIStandard);
    menu.Press(PadButton::A, pad);
    EXPECT_EQ(PadOf(player), s32(pad));
    EXPECT_EQ(menu.Lines(), lines) << "it is no answer";
    EXPECT_EQ(Box().selected, lit);
    EXPECT_FALSE(Box().waitsForPad);
    EXPECT_STREQ(Box().hint, "");
}

} // namespace

TEST(WhoPlaysAlone, GoesOnWithWhateverHeTouches) {
    LevelPlay play("MENU02");
    play.FillPixels(false);
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.UntilOpen());
    const struct {
        u32 begins, pulled, back;
    } cases[] = {{First, First, Keys}, {First, First, First}, {Second, Second, First}, {Third, Third, Keys}};
    for (const auto& [begins, pulled, back] : cases) {
        SCOPED_TRACE(testing::Message() << begins << " comes back as " << back);
        PaddleChecker().SetPlayerWanted(Nib, false);
        PaddleChecker().SetPlayerWanted(Nib, true);
        PlugOnly({begins});
        play.Frames(2);
        EXPECT_TRUE(Box().waitsForPad);
        ExpectBack(menu, begins, Nib);
        menu.Press(PadButton::Up, begins);
        EXPECT_EQ(Box().selected, Box().lines.GetSize() - 1) << "it leaves the game";
        plugPad(pulled, SINone);
        play.Frames(2);
        EXPECT_TRUE(Box().waitsForPad);
        ExpectBack(menu, back, Nib);
        menu.Press(PadButton::Down, back);
        EXPECT_EQ(Box().selected, 0);
    }

    // He takes the other thing up whenever he likes, and the first press counts.
    PlugOnly({First});
    for (const u32 pad : {Keys, First, Keys, First}) {
        const s32 lit = Box().selected;
        menu.Press(PadButton::Down, pad);
        EXPECT_EQ(PadOf(Nib), s32(pad));
        EXPECT_EQ(Box().selected, lit + 1);
        EXPECT_EQ(gData.InputMgr->AreKeysShown(), pad == Keys);
    }
}

TEST(WhoRaceForTwo, EachHasHisOwnAndGetsAnotherForIt) {
    Play play(SAMPLE_DISC);
    MenuPlayer menu(play);
    const Hero nib(play), tallow(play, 1);
    ASSERT_TRUE(menu.UntilOpen() && menu.ChooseExtra("Race for two"));
    ASSERT_TRUE(play.Until([] { return Missions().GetActive<Mission_Multi_Race>(); }, 2000)) << play.complaints;
    ASSERT_TRUE(play.Until([&] { return menu.Press(PadButton::Start), menu.IsOpen(); })) << "to begin it anew";

    const struct {
        const char* name;
        std::vector<u32> plugged;
        u32 begins;
        const char* request;
        std::vector<u32> touched;
        s32 nib, tallow;
        s32 loses;
        u32 back;
    } cases[] = {
        {"two controllers", {First, Second}, First, "Tallow: press", {Second}, First, Second, Tallow, Third},
        {"a key before", {First, Second}, Keys, "Tallow: press", {First, Second}, Second, First, Nib, Second},
        {"a key meanwhile", {First, Second}, First, "Tallow: press", {Keys, Second}, First, Second, Nib, Keys},
        {"the keyboard joins", {Second}, Second, "Who takes the keyboard?", {Keys}, Second, Keys, Nib, First},
        {"a controller joins", {First}, Keys, "Tallow: press", {First}, Keys, First, Tallow, Second},
        {"a controller comes", {}, Keys, "Tallow needs a controller", {Second}, Keys, Second, Tallow, Second},
    };
    enum class When { Racing, Paused, Over };
    for (const auto& row : cases)
        for (const When when : {When::Racing, When::Paused, When::Over}) {
            SCOPED_TRACE(testing::Message() << row.name << ", " << s32(when));
            for (const s32 player : {Nib, Tallow}) PaddleChecker().SetPlayerWanted(player, false);
            PlugOnly(row.plugged);
            PaddleChecker().SetPlayerWanted(Nib, true);
            play.Frames(2);
            menu.Press(PadButton::A, row.begins);
            Missions().RestartMissionAfterMenu(*ScriptMgr().GetMission("REGATTA", "MISSION_MULTI_RACE1"));
            MenuManager_G::OfFirstGame()->KillMenu();
            ASSERT_TRUE(play.Until([] { return PaddleChecker().GetPlayer(Tallow).wanted; }));
            for (s32 turn = 0; turn < (when == When::Racing ? 3 : 1); ++turn) {
                play.Seconds(1);
                EXPECT_THAT(Hud()->GetAnnouncement(), testing::HasSubstr(row.request)) << "it doesn't change";
            }
            for (const u32 pad : row.touched) {
                plugPad(pad, SIStandard);
                menu.Press(PadButton::A, pad);
            }
            EXPECT_EQ(PadOf(Nib), row.nib);
            EXPECT_EQ(PadOf(Tallow), row.tallow);
            ASSERT_TRUE(play.Until([&] { return !nib.Agent().RaftFlags[RaftFlag::Locked]; }));

            const s32 stays = row.loses == Nib ? Tallow : Nib, pulled = PadOf(row.loses), kept = PadOf(stays);
            if (when == When::Paused) menu.Press(PadButton::Start, u32(pulled));
            if (when == When::Over)
                Missions().EnterEndMissionVolume(
                    *AgentCast<EndMissionVolumeAgent_G>(FindNode("FINISH")->GetAgent().Get()), nib.Agent());
            if (when != When::Racing) {
                ASSERT_TRUE(menu.UntilOpen());
            }
            movePadStick(u32(kept), 0, -56); // he paddles on
            plugPad(u32(pulled), SINone);
            ASSERT_TRUE(menu.UntilOpen());
            EXPECT_EQ(Box().selected, 0) << "nobody has chosen";
            EXPECT_FALSE(Box().waitsForPad) << "the other can leave";
            const bool isKeyboardFree = kept != s32(Keys) && pulled != s32(Keys);
            if (when != When::Over) {
                EXPECT_THAT(Box().hint.Get(),
                            testing::HasSubstr(isKeyboardFree ? ": press Space" : ": press a button"));
            }
            movePadStick(u32(kept), 0, 0);
            play.Frames(3);
            ExpectBack(menu, row.back, row.loses);
            EXPECT_EQ(PadOf(stays), kept);
        }
    EXPECT_EQ(play.complaints, "");
}
