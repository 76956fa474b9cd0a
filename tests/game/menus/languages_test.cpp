// Plays the game in each of its languages. If the environment variable PICTURES names a folder, pictures of the menus
// and boxes in every language are written there.
#include "DVXGameMgr_G.h"
#include "GlobalInGameDatas_G.h"
#include "Language_Z.h"
#include "MemoryCardManager_C.h"
#include "MissionPlay.h"
#include "Phrase.h"
#include <gmock/gmock.h>

namespace {

// A language with its own name, as the options show it, and its wording of text 102.
struct Spoken {
    LanguageEnum_Z language;
    const char *name, *shed;
};
// The order is the one in which the options step through the languages. The last test finds its
// row by counting presses, so a new order here would break it.
constexpr Spoken Languages[] = {
    {LangEnglish, "English", "The shed"},     {LangFrench, "Français", "La remise"},
    {LangSpanish, "Español", "El cobertizo"}, {LangGerman, "Deutsch", "Der Schuppen"},
    {LangItalian, "Italiano", "Il capanno"},  {LangDutch, "Nederlands", "De schuur"},
};

const MenuBox& Box() { return MenuManager_G::OfFirstGame()->GetBox(); }

} // namespace

struct InEachLanguage : testing::TestWithParam<Spoken> {};

TEST_P(InEachLanguage, AMissionIsPlayedAndWon) {
    // The command that sets the language is passed along with the mission, so the language is in
    // place before the first text is shown.
    MissionPlay race("GARDEN", "MISSION_TIMECOUNT1", "SetLanguage " + std::to_string(GetParam().language));
    const auto look = [&](const char* what) { race.play.Look(GetParam().name + std::string("_") + what); };
    ASSERT_EQ(GetLanguage(false), GetParam().language);
    EXPECT_EQ(GetLanguageForWAVE(), GetParam().language);

    ASSERT_TRUE(race.WalkIn() && race.menu.UntilOpen()) << race;
    look("task");
    ASSERT_TRUE(race.UntilStarted() && race.play.Seconds(0.5f)) << race;
    race.menu.Press(PadButton::Start);
    ASSERT_TRUE(race.menu.UntilOpen());
    look("pause");
    for (const Phrase page : {Phrase::Options, Phrase::Controls}) {
        ASSERT_TRUE(race.menu.Choose(Say(page)) && race.menu.UntilOpen());
        EXPECT_STREQ(Box().heading, Say(page));
        look(page == Phrase::Options ? "options" : "controls");
        race.menu.Press(PadButton::B);
    }
    // The presses of B in the loop only lead from a page back to the pause menu; this one closes
    // the menu itself.
    race.menu.Press(PadButton::B);
    // Starts 0.3 to one side of INTER and walks to 0.4 on the other, so he is sure to pass through
    // it before he turns to FINISH.
    race.nib.PutAt(Place("INTER") + Vec3f(0.3f, -0.25f, 0), VEC3F_LEFT);
    ASSERT_TRUE(race.nib.WalkTo(Place("INTER") + Vec3f(-0.4f, 0, 0))) << race;
    race.nib.PutAt(Place("FINISH") + Vec3f(0, -0.25f, 0.3f), -VEC3F_FRONT);
    race.nib.SteerTo("FINISH");
    ASSERT_TRUE(race.UntilWon()) << race;
    EXPECT_TRUE(race.play.Until([] { return std::strstr(Hud()->GetAnnouncement(), Say(Phrase::WellDone)); })) << race;
    look("won");
    EXPECT_TRUE(race.GoOn()) << race;
}

// The tests are named by number because GoogleTest wants plain letters and digits in a name, which
// "Français" would not give.
INSTANTIATE_TEST_SUITE_P(Disc, InEachLanguage, testing::ValuesIn(Languages),
                         [](const auto& tested) { return "Language" + std::to_string(tested.param.language); });

TEST(Language, ChangesAtOnceInTheOptionsOfALevelButNotWithASave) {
    LevelPlay play("SHED");
    MenuPlayer menu(play);
    u8 saved[MemoryCardManager_C::PayloadSize] = {};
    // The save is made while the game is still in English, so loading it later could bring English
    // back.
    ASSERT_GT(Profile().SaveDataToBuffer(saved), 0);

    menu.Press(PadButton::A);
    menu.Press(PadButton::Start);
    ASSERT_TRUE(menu.UntilOpen() && menu.Choose("Options"));
    // Changes the language so often that the buffer for texts would be full if it still held the old ones.
    for (s32 i = 1; i <= 31; ++i) {
        menu.Press(PadButton::Right);
        // The count starts at English, index 0, and wraps after six: press 6 gives English again,
        // and press 31 gives 31 % 6 = 1, French, on which the checks below rely.
        const Spoken& now = Languages[size_t(i) % std::size(Languages)];
        ASSERT_EQ(Box().lines[0].setting.Get(), std::string(now.name));
        ASSERT_STREQ(TT(102), now.shed);
        ASSERT_STREQ(Box().heading, Say(Phrase::Options));
    }
    EXPECT_EQ(Profile().GetCurrentLanguage(), LangFrench);

    // The save holds another language than the one just chosen, and the player's choice must win.
    ASSERT_TRUE(Profile().LoadDataFromBuffer(saved, false, true));
    EXPECT_EQ(Profile().GetCurrentLanguage(), LangFrench);
    EXPECT_STREQ(TT(102), "La remise");

    ASSERT_TRUE(play.Run("InitGameMgr; SetLanguageAuto")) << "the start-up script does this, too";
    EXPECT_EQ(Profile().GetCurrentLanguage(), LangFrench);
}
