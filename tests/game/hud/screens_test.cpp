// What covers the game: the loading screen, the screens for disc errors, and what lies over a movie.
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "GlobalInGameDatas_G.h"
#include "Language_Z.h"
#include "LoadingDraw_C.h"
#include "Movie_Z.h"
#include "PermanentDraw.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "SystemDatas_Z.h"
#include "disc.h"
#include "host_settings.h"
#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

/// The fraction of a rectangle's pixels whose colour passes the test.
template <class Test>
f32 Share(const television::Picture& picture, const HudRect& rect, Test test) {
    // Counts whole pixels, without the right and lower edges, and divides by the area of the
    // rectangle. So the rectangle needs whole numbers, must lie within the picture and can't be
    // empty.
    s32 count = 0;
    for (u32 y = u32(rect.yMin); y < u32(rect.yMax); ++y)
        for (u32 x = u32(rect.xMin); x < u32(rect.xMax); ++x) count += test(picture.At(x, y));
    return f32(count) / (rect.Width() * rect.Height());
}
// The tests get a pixel's red, green and blue. A sum below 8 still counts as black, so a slight
// deviation does no harm.
bool IsBlack(const u8* c) { return c[0] + c[1] + c[2] < 8; }
bool IsWhite(const u8* c) { return c[0] > 200 && c[1] > 200 && c[2] > 200; }
// Even a dark red passes, as long as there is hardly any green or blue. The lower limit of 20
// keeps black out.
bool IsRed(const u8* c) { return c[0] > 20 && c[1] + c[2] < 8; }
// Blue must stay below 200 here and above it in IsWhite, so no pixel counts as both.
bool IsGold(const u8* c) { return c[0] > 200 && c[1] > 140 && c[2] < 200; }

constexpr HudRect TopOfScreen = {0, 0, 640, 100}, Middle = {160, 174, 480, 306};

TEST(LoadingScreen, ShowsTheLevelsPictureAndNameWithACoinThatSpinsAndThenGoes) {
    constexpr HudRect Caption = {220, 28, 420, 64}, Coin = {32, 412, 64, 444}, Word = {72, 412, 200, 444};
    LevelPlay play("GUTTER");
    DrawLoadingText = true; // as the main menu leaves it
    ASSERT_TRUE(play.Run("PlayLevel SHED"));
    // The drive is slowed down only once the picture has arrived. The rest of the level then takes
    // long enough for all the looks below.
    ASSERT_TRUE(play.Until([] { return gData.SystemDatas->GetMaterialByName(Name_Z("LOADING_BITMAP")).IsValid(); }));
    setDriveDelay(150);
    const auto wait = [&](f32 seconds) {
        // The end is worked out once, when the lambda is made, and each check compares the clock
        // with it.
        play.Until([end = GetAbsoluteTime() + seconds] { return GetAbsoluteTime() >= end; });
    };
    wait(0.55f);
    const auto loading = play.Look("loading");
    EXPECT_LT(Share(loading, Middle, IsBlack), 0.1f);
    EXPECT_GT(Share(loading, Caption, IsWhite), 0.03f);
    EXPECT_GT(Share(loading, Word, IsWhite), 0.03f);
    // These start at the opposite ends of what Share can give, so the first look replaces both.
    f32 most = 0, least = 1;
    // Eight looks, 0.14 seconds apart, cover about a second of the spin. The coin must be seen
    // once from the front, with much gold, and once nearly from its edge, with almost none.
    for (s32 i = 0; i < 8; ++i, wait(0.14f)) {
        const f32 gold = Share(play.Look(), Coin, IsGold);
        most = Max(most, gold), least = Min(least, gold);
    }
    EXPECT_GT(most, 0.25f);
    EXPECT_LT(least, 0.05f);

    // Without this the rest of the level would go on loading slowly.
    setDriveDelay(0);
    ASSERT_TRUE(play.UntilIn("SHED"));
    // Gives the caption and the word time to leave the screen after the level has begun.
    play.Seconds(0.7f);
    const auto level = play.Look("loaded");
    EXPECT_LT(Share(level, Caption, IsWhite) + Share(level, Word, IsWhite), 0.01f);
}

TEST(DiscError, InALevelIsShownInARedBoxInSilenceAndPlayGoesOnWithinASecond) {
    LevelPlay play("ATTIC");
    DrawLoadingText = true;
    setDriveFault(DriveStatus::CoverOpen);
    ASSERT_TRUE(play.Until([] { return PermanentDrawCurError == DiscCoverOpen; }))
        << "the next read for the music notices it";
    const auto screen = play.Look("cover-open");
    // Exactly 1 means that every pixel is black, so nothing of the level shows around the box.
    EXPECT_EQ(Share(screen, TopOfScreen, IsBlack), 1);
    EXPECT_GT(Share(screen, Middle, IsRed), 0.5f);
    EXPECT_GT(Share(screen, Middle, IsWhite), 0.02f);
    EXPECT_TRUE(ScriptMgr().IsPaused());
    EXPECT_EQ(gData.SoundMgr->GetMuteState(), u32(MuteMask::All));

    // The `~` is where the text breaks into a new line.
    EXPECT_STREQ(PermanentDraw::GetErrorText(DiscWrong), "Please insert the disc for~Nib in the attic.");
    // An error number without a text of its own gets text 423.
    EXPECT_STREQ(PermanentDraw::GetErrorText(FileError_Z(9)), TT(423));
    // Even with this filler under 420, the message for the open cover must still say what is
    // wrong.
    AddString(420, "Empty text");
    EXPECT_THAT(PermanentDraw::GetErrorText(DiscCoverOpen).Get(), HasSubstr("Disc Cover is open"));

    setDriveFault(DriveStatus::Ready);
    // The error goes first and the scripts may go on some frames later, so each wait has its own
    // limit.
    EXPECT_TRUE(play.Until([] { return PermanentDrawCurError == 0; }, Play::FramesIn(1.1f)));
    EXPECT_TRUE(play.Until([] { return !ScriptMgr().IsPaused(); }, Play::FramesIn(1.1f)));
    EXPECT_EQ(gData.SoundMgr->GetMuteState(), 0u);
}

TEST(DiscError, AtADoorLastsUntilTheDiscFolderIsBack) {
    LevelPlay play("ATTIC");
    // The path is copied, so the folder can be given back its old name at the end.
    const std::filesystem::path disc = hostSettings().disc, away = disc.string() + "-away";
    std::filesystem::rename(disc, away);
    ASSERT_TRUE(play.Run("PlayLevel SHED") && play.Until([] { return PermanentDrawCurError == DiscNone; }));
    // The level is asked for only once. The load has to wait out these three seconds and then
    // finish by itself when the folder is back.
    play.Seconds(3);
    std::filesystem::rename(away, disc);
    EXPECT_TRUE(play.UntilIn("SHED"));
}

TEST(DiscError, BeforeAnythingIsLoadedIsShownInTheBuiltInFont) {
    Play play(SAMPLE_DISC);
    // The fault is there from the start, so the message has to be drawn before the disc has given
    // any font.
    setDriveFault(DriveStatus::NoDisc);
    ASSERT_TRUE(play.Until([] { return PermanentDrawCurError == DiscNone; }));
    const auto screen = play.Look("no-disc");
    EXPECT_EQ(Share(screen, TopOfScreen, IsBlack), 1);
    EXPECT_GT(Share(screen, Middle, IsWhite), 0.02f);
    // The fault is set outside of `play`, so the test takes it back itself.
    setDriveFault(DriveStatus::Ready);
}

TEST(MovieOverlay, SubtitlesAndTheLogoComeAtTheirTimesUnlessTheyAreSwitchedOff) {
    // The disc's script ends by starting the movie, so no level is needed. The disc is declared
    // before `play`, which runs from its path, and so outlives it.
    const SampleDisc disc(SampleDisc::EndingIn("KillFade\nPlayMOVie VIDEOS\\PAL\\HELLO"));
    Play play(disc.path);
    const PermanentDraw& overlay = ScriptMgr().GetPermanentDraw();
    // Waits for the movie's own time instead of counting frames. Until the movie has started there
    // is none, hence the check for null.
    const auto reaches = [&](f32 time) {
        return play.Until([=] {
            const MovieManipulator_Z* movie = gData.MovieMgr->GetMovie(nullptr).Get();
            return movie && movie->GetCurTime() >= time;
        });
    };
    ASSERT_TRUE(reaches(0.3f));
    // The times lie between the changes: nothing at 0.3, text 430 at 1, text 431 at 3, and at 6
    // the logo without a subtitle.
    EXPECT_EQ(overlay.GetSubtitle(), nullptr);
    ASSERT_TRUE(reaches(1));
    EXPECT_STREQ(overlay.GetSubtitle(), TT(430));
    ASSERT_TRUE(reaches(3));
    EXPECT_STREQ(overlay.GetSubtitle(), TT(431));
    EXPECT_GT(Share(play.Look("subtitle"), {120, 380, 520, 470}, IsWhite), 0.01f);
    EXPECT_FALSE(overlay.IsLogoShown());

    ASSERT_TRUE(reaches(6));
    EXPECT_EQ(overlay.GetSubtitle(), nullptr);
    EXPECT_GT(Share(play.Look("logo"), {220, 250, 420, 360}, IsGold), 0.1f);
    // The setting for subtitles also governs the logo, which must go while the movie is still
    // running.
    Profile().GetConfig().subtitles = false;
    play.Frames(2);
    EXPECT_FALSE(overlay.IsLogoShown());
    EXPECT_EQ(play.complaints, "");
}

// ---- The same moments in the console's resolution and in a finer one

/// The average difference between two pictures, compared in squares of 1/40 of the width. It is large when a thing is
/// in another place.
f32 Difference(const television::Picture& coarse, const television::Picture& fine) {
    // A square is 16 pixels wide in a picture of 640 by 480 and 32 in one of 1280 by 960, so both
    // give the same 1200 squares. Sizes that aren't multiples of 40 and 30 would lose their last
    // pixels to the division.
    constexpr u32 Columns = 40, Rows = 30;
    const auto mean = [](const television::Picture& picture, u32 column, u32 row, u32 channel) {
        const u32 width = picture.width / Columns, height = picture.height / Rows;
        u32 sum = 0;
        for (u32 y = row * height; y < (row + 1) * height; ++y)
            for (u32 x = column * width; x < (column + 1) * width; ++x) sum += picture.At(x, y)[channel];
        // The mean wipes out fine detail, which may differ between the two sizes, but keeps the
        // place of larger things.
        return f32(sum) / f32(width * height);
    };
    f32 sum = 0;
    for (u32 row = 0; row < Rows; ++row)
        for (u32 column = 0; column < Columns; ++column)
            for (u32 channel = 0; channel < 3; ++channel)
                sum += Abs(mean(coarse, column, row, channel) - mean(fine, column, row, channel));
    // Averaged over 3600 values, the result is in colour steps from 0 to 255; the test allows less
    // than 2.
    return sum / (Columns * Rows * 3);
}

TEST(FinerScreen, ShowsTheSamePictureWithMorePixels) {
    LevelPlay play("ATTIC");
    const auto compare = [&play](const std::string& what) {
        const auto coarse = play.Look(what);
        // The new size needs a frame to take effect. The scene keeps running in between, so the
        // two pictures are close in time but not of the same frame.
        hostSettings().windowSize = WindowSize{1280, 960};
        play.Frames(1);
        const auto fine = play.Look(what + "-fine");
        // Back to the usual size, or the next coarse picture would be a fine one.
        hostSettings().windowSize.reset();
        EXPECT_EQ(coarse.width, 640u);
        EXPECT_EQ(fine.width, 1280u);
        EXPECT_LT(Difference(coarse, fine), 2) << what;
    };
    play.Seconds(1); // his health and the counter slide in
    compare("glow"); // bloom, flares and shadows
    // Each state is undone before the next one is set, so a failed pair points to one cause.
    gData.MainRdr->EnableEffectFlag(EffectFlag::RadialBlur | EffectFlag::SpecialVision);
    compare("visions");
    gData.MainRdr->DisableEffectFlag(EffectFlag::RadialBlur | EffectFlag::SpecialVision);
    gData.MainRdr->InitViewport(2);
    compare("split");
    gData.MainRdr->InitViewport(1);
    Hud()->StartStripOn(0.1f, 0.12f);
    // The strips need some frames to come in before they can be compared.
    play.Frames(10);
    compare("strips");
    setDriveFault(DriveStatus::CoverOpen);
    ASSERT_TRUE(play.Until([] { return PermanentDrawCurError == DiscCoverOpen; }));
    compare("error");
    setDriveFault(DriveStatus::Ready);
    // The error must be over before the movie starts, or its screen would cover the movie.
    ASSERT_TRUE(play.Until([] { return PermanentDrawCurError == 0; }));
    ASSERT_TRUE(play.Run("PlayMOVie VIDEOS\\PAL\\HELLO") && play.Seconds(0.8f));
    compare("movie");
}

} // namespace
