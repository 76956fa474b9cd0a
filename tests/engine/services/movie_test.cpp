// Movies: the sample's and some of the test's own.
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GCMovie_Z.h"
#include "Language_Z.h"
#include "Listening.h"
#include "MovieWriter.h"
#include "Play.h"
#include "Renderer_Z.h"
#include "clock.h"
#include "controllers.h"
#include "disc.h"
#include "video_output.h"
#include <gmock/gmock.h>

namespace {

constexpr char Uncompressed = 1, Mp3 = 0x55;

/// The same movie, but its sound tracks claim to have this many samples a second, and this format.
std::string WithSound(std::string movie, u32 rate, char format) {
    // Places count from the chunk's name. The name and the size take 4 bytes each, so the format
    // is at 8. After 2 bytes of format and 2 of channel count, the rate is at 12.
    constexpr size_t Format = 8, Rate = 12; // places in the description of a track
    // A track whose format byte is not 1 stays as it is.
    for (size_t at = movie.find("strf"); at != movie.npos; at = movie.find("strf", at + 1))
        if (movie[at + Format] == Uncompressed) {
            std::memcpy(&movie[at + Rate], &rate, sizeof rate);
            movie[at + Format] = format;
        }
    return movie;
}

/// A movie of a few kilobytes whose index claims that each of its sound tracks has half a gigabyte.
std::string WithHugeIndex() {
    std::string movie = MovieWriter{.nbFrames = 1, .tracks = std::vector<Samples>(30)}.ToBytes();
    // The flags follow the name, the size and three words of the header: 8 + 12 = 20. An index
    // entry has four words, and its last, at 12, is the length of the piece it points to.
    constexpr size_t Flags = 20, Entries = 8, EntrySize = 16, Kind = 2, Length = 12;
    constexpr char MustUseIndex = 0x20;
    constexpr u32 HalfAGigabyte = 0x1FFFFF00;
    movie[movie.find("avih") + Flags] |= MustUseIndex;
    // The third letter of an entry's name is w for sound, so other entries keep their true
    // lengths.
    for (size_t entry = movie.find("idx1") + Entries; entry + EntrySize <= movie.size(); entry += EntrySize)
        if (movie[entry + Kind] == 'w') std::memcpy(&movie[entry + Length], &HalfAGigabyte, sizeof HalfAGigabyte);
    return movie;
}

/// A Bink movie of a few kilobytes with an hour of silence.
std::string WithLongSilence() {
    constexpr u32 Size = 10'000, Sound = 8'000, Rate = 18, UsesCosines = 0x1000 << 16, Start = 64, IsKey = 1;
    constexpr u32 Picture[] = {0x694B4942, Size - 8, 1, Size, 1, 64, 48, 25, 1, 0};
    // Picture takes 40 bytes and the first six words here take 24, so the frame begins at 64. That
    // is why the last word, the length of the frame's sound, already belongs to the frame itself.
    constexpr u32 TrackAndIndex[] = {1, 65'536, Rate | UsesCosines, 0, Start | IsKey, Size, Sound};
    std::string movie(Size, '\0');
    std::memcpy(&movie[0], Picture, sizeof Picture);
    std::memcpy(&movie[sizeof Picture], TrackAndIndex, sizeof TrackAndIndex);
    return movie;
}

/// A disc with the sample's movies and some of the test's own. Its script starts none of them.
struct MovieDisc : TemporaryFolder {
    MovieDisc() {
        for (const char* name : {"VIDEOS", "MUSIC", "TRTEXT", "ICON.TPL", "OPENING.BNR"})
            std::filesystem::copy(std::filesystem::path(SAMPLE_DISC) / name, path / name,
                                  std::filesystem::copy_options::recursive);
        // Fifty frames last two seconds. The first track has 300 Hz and the second 500 Hz, so the
        // pitch tells which of them is heard.
        const std::string tones =
            MovieWriter{.nbFrames = 50, .tracks = {Sine(300, 64'000), Sine(500, 64'000)}}.ToBytes();
        Write("TONES.BIK", tones);
        Write("SLOW.BIK", WithSound(tones, 1, Uncompressed));
        Write("FAST.BIK", WithSound(tones, 900'000'000, Uncompressed));
        Write("MP3.BIK", WithSound(tones, SampleRate, Mp3));
        Write("LONG.BIK", MovieWriter{.nbFrames = 12, .tracks = {Sine(300, 300 * SampleRate)}}.ToBytes());
        Write("CUT.BIK", tones.substr(0, tones.size() / 4));
        // A playlist in FFmpeg's own syntax that names a good movie. A reader that went by the
        // contents alone would open TONES.BIK and play it.
        Write("TEXT.BIK", "ffconcat version 1.0\nfile TONES.BIK\n");
        // A complete movie in another format: a picture of 16 by 16 takes 256 bytes of brightness
        // and twice 64 of colour, 384 in all.
        Write("OTHER.BIK", "YUV4MPEG2 W16 H16 F25:1\nFRAME\n" + std::string(384, '\x80'));
        Write("INDEX.BIK", WithHugeIndex());
        Write("SILENCE.BIK", WithLongSilence());
        Write("USER.TSC", "#SET STARTED\n");
    }
};

struct Movies : testing::Test {
    ~Movies() override {
        releaseScriptedPads();
        setDriveFault(DriveStatus::Ready);
        stopRecording();
    }
    // The pushed command runs only when the script goes on, so WENT_ON appears once the movie no
    // longer holds it up. Times in the tests count from just before the movie's command.
    void Start(const char* line) {
        play.Frames(3);
        startedAt = ticks();
        EXPECT_TRUE(gData.Cons->InterpCommandLine(line));
        gData.Cons->PushCommand("#SET WENT_ON");
    }
    double Seconds() const { return double(ticks() - startedAt) / TicksPerSecond; }
    void PlayUntil(double seconds) {
        play.Until([&] { return Seconds() >= seconds; });
    }
    /// Waits until the movie has ended, and answers the time at which the script continued.
    double PlayToTheEnd() {
        EXPECT_TRUE(play.Until([] { return gData.Cons->IsVar("WENT_ON"); }));
        // Start may be called again in the same test, and a variable left from this movie would
        // end the next wait at once.
        gData.Cons->UnVar("WENT_ON");
        EXPECT_FALSE(gData.MovieMgr->IsPlaying());
        EXPECT_TRUE(gData.MainRdr->IsEffectFlag(EffectFlag::VSync));
        return Seconds();
    }
    void PressAt(double seconds) {
        PlayUntil(seconds);
        pressPadButtons(0, PadButton::A);
        play.Frames(3);
        releasePadButtons(0, PadButton::A);
    }
    /// The number of the movie's frame that is on the screen. The movie NIB shows this number in a corner, as a row of
    /// eight lamps: one for each bit.
    static s32 ShownFrame() {
        const Picture picture = shownPicture();
        s32 number = 0;
        // Lamp 0 is read at x = 10 * 5 / 3 = 16 and lamp 7 at 66 * 5 / 3 = 110. Lamps 3 and 4
        // alone give 8 + 16 = 24. A dark screen gives 0.
        for (u32 bit = 0; bit < 8; ++bit) number |= (picture.At((10 + 8 * bit) * 5 / 3, 410)[0] > 110) << bit;
        return number;
    }

    MovieDisc disc;
    Play play{disc.path};
    u64 startedAt = 0;
};

} // namespace

TEST(MovieLayout, BarsFillTheRestOfTheScreen) {
    // A 16:9 movie on a 4:3 screen keeps 480 * (4/3) / (16/9) = 360 lines, which leaves 60 above
    // and below. The reverse case leaves 80 of the 640 columns at each side.
    const struct {
        f32 movie, screen;
        u32 flags;
        f32 left, top;
    } cases[] = {{4 / 3.0f, 4 / 3.0f, 0, 0, 0},
                 {16 / 9.0f, 4 / 3.0f, 0, 0, 60},
                 {4 / 3.0f, 16 / 9.0f, 0, 80, 0},
                 {4 / 3.0f, 16 / 9.0f, MovieFlag::FillWidth, 0, 0}};
    for (const auto& [movie, screen, flags, left, top] : cases) {
        const MovieLayout_Z layout = LayOutMovie({{0, 0}, {640, 480}}, movie, screen, flags);
        EXPECT_NEAR(layout.picture.min.x, left, 0.01);
        EXPECT_NEAR(layout.picture.max.y, 480 - top, 0.01);
        EXPECT_NEAR(layout.bars[0].max.x * layout.bars[0].max.y, left * 480 + top * 640, 1);
        const Vec2f secondBar = layout.bars[1].max - layout.bars[1].min;
        // For 60 lines that is 61 * 640 = 39'040. Without bars the second one still covers one
        // line, 640.
        EXPECT_NEAR(secondBar.x * secondBar.y, left > 0 ? (left + 1) * 480 : (top + 1) * 640, 1) << "one pixel more";
    }
}

TEST(CautionMovie, IsChosenByLanguageAndRegion) {
    EXPECT_STREQ(GetCautionMoviePath(LangPortuguese, true), "VIDEOS\\PAL\\Caution_UK");
    EXPECT_STREQ(GetCautionMoviePath(LangGerman, false), "VIDEOS\\NTSC\\Caution_DE");
    EXPECT_STREQ(GetCautionMoviePath(-1, false), "VIDEOS\\NTSC\\Caution_US");
}

TEST_F(Movies, TheScriptWaitsForAMovieThatAnOpenCoverInterrupts) {
    play.SetDrawing(true);
    Start("PlayMOVie VIDEOS\\PAL\\NIB");
    PlayUntil(1);
    EXPECT_NEAR(ShownFrame(), 24, 1);
    EXPECT_EQ(shownPicture().At(320, 55)[2], 0);
    EXPECT_GT(shownPicture().At(320, 65)[2], 30);

    setDriveFault(DriveStatus::CoverOpen);
    s32 last = 0;
    // After the fault the movie goes on for a while. The comma takes the frame's number before
    // each look at the error, so last is the highest frame shown by then.
    ASSERT_TRUE(
        play.Until([&] { return last = std::max(last, ShownFrame()), gData.MovieMgr->GetLastError() != DiscOk; }));
    PlayUntil(2.6);
    EXPECT_EQ(gData.MovieMgr->GetLastError(), DiscCoverOpen);
    EXPECT_TRUE(gData.MovieMgr->IsPlaying());

    setDriveFault(DriveStatus::Ready);
    // During the interruption the lamps read 0. The first other number must follow last, so that
    // no part of the movie is lost.
    ASSERT_TRUE(play.Until([] { return ShownFrame() != 0; }));
    EXPECT_NEAR(ShownFrame(), last + 1, 1);
    const double resumed = Seconds();
    startRecording();
    // NIB has 100 frames at 25 a second. With last = 30, for example, 2.8 seconds remain.
    EXPECT_NEAR(PlayToTheEnd() - resumed, (100 - last) / 25.0, 0.15);
    EXPECT_GT(Recording().left.Peak(), 0.1) << "Nib says the title";
    EXPECT_EQ(play.complaints, "");
}

TEST_F(Movies, AButtonFadesAMovieOutButNotAtOnce) {
    play.SetDrawing(true);
    Start("PlayMOVie VIDEOS\\PAL\\NIB");
    PressAt(0.3);
    PlayUntil(0.9);
    const s32 sky = shownPicture().At(320, 65)[2];
    // Half brightness at 1.55 and the end at 2.05 place the start of a one-second fade near 1.05,
    // though the button was pressed at 0.3.
    PlayUntil(1.55);
    EXPECT_NEAR(shownPicture().At(320, 65)[2], sky / 2, 4);
    EXPECT_NEAR(PlayToTheEnd(), 2.05, 0.1);

    Start("PlayCautionMovie");
    PressAt(0.3);
    EXPECT_NEAR(PlayToTheEnd(), 1.55, 0.08);
}

TEST_F(Movies, APauseHoldsPictureAndSoundAndASkipFadesAtOnce) {
    Start("PlayMOVie TONES");
    PlayUntil(0.5);
    const MovieManipulator_ZHdl movie = gData.MovieMgr->GetMovie("TONES");
    gData.MovieMgr->Pause(true);
    const f32 pausedAt = movie.Get()->GetCurTime();
    gData.ClassMgr->CheckHandles();
    startRecording();
    PlayUntil(1);
    EXPECT_EQ(Recording().left.Peak(), 0);
    ASSERT_TRUE(movie.IsValid());
    EXPECT_EQ(movie.Get()->GetCurTime(), pausedAt);

    gData.MovieMgr->Pause(false);
    PlayUntil(1.3);
    EXPECT_GT(Recording().left.Peak(), 0.05);
    EXPECT_NEAR(movie.Get()->GetCurTime(), pausedAt + 0.3f, 0.06f);
    // Unlike a button, this starts the fade at once: 1.3 + 0.2 = 1.5, and a little for the script
    // to continue.
    gData.MovieMgr->Skip(0.2f);
    EXPECT_NEAR(PlayToTheEnd(), 1.55, 0.08);
}

TEST_F(Movies, TheLanguageChoosesTheSoundTrack) {
    // TONES has two tracks. Language 1 takes the second, at 500 Hz, and language 5, for which
    // there is no track, takes the first.
    for (const auto& [language, pitch] : {std::pair{1, 500.0}, {5, 300.0}}) {
        SetLanguage(LangEnglish, -1, language, LangEnglish);
        play.Frames(10);
        Start("PlayMOVie TONES");
        PressAt(0.1);
        startRecording();
        PlayUntil(1.8);
        const Recording heard;
        EXPECT_NEAR(heard.left.Pitch(), pitch, 0.5);
        EXPECT_LT(heard.right.WorstClick(pitch), 0.001);
        EXPECT_NEAR(PlayToTheEnd(), 2, 0.1) << "the button came too early";
    }
}

TEST_F(Movies, AMovieEndsWithItsLastPictureHoweverLongItsSoundIs) {
    Start("PlayMOVie LONG");
    // Five minutes of sound stand beside 12 frames. With a slow drive, waiting for all the sound
    // would show in the time.
    setDriveDelay(50);
    EXPECT_LT(PlayToTheEnd(), 10) << "reading all of it takes half a minute";
}

TEST_F(Movies, SoundThatCannotBePlayedIsLeftOut) {
    for (const char* line : {"PlayMOVie SLOW", "PlayMOVie FAST", "PlayMOVie MP3"}) {
        Start(line);
        startRecording();
        EXPECT_NEAR(PlayToTheEnd(), 2, 0.1) << line;
        EXPECT_EQ(Recording().left.Peak(), 0) << line;
    }
    EXPECT_THAT(play.complaints, testing::HasSubstr("MP3.BIK has sound that can't be decoded"));
}

TEST_F(Movies, ASmallMovieTakesLittleMemory) {
    // Linux gives this peak in kilobytes. Unlike the present size, it also shows memory that was
    // freed again before the movie ended.
    const auto mostMegabytes = [&] {
        const std::string status = disc.Read("/proc/self/status"), label = "VmHWM:";
        return std::atoi(&status[status.find(label) + label.size()]) / 1024;
    };
    for (const char* line : {"PlayMOVie INDEX", "PlayMOVie SILENCE"}) {
        std::ofstream("/proc/self/clear_refs") << 5; // forgets the peak so far
        const s32 before = mostMegabytes();
        Start(line);
        PlayToTheEnd();
        EXPECT_LT(mostMegabytes(), before + 100) << line;
    }
}

TEST_F(Movies, AMovieThatCannotBePlayedEndsWithOneMessage) {
    for (const char* line : {"PlayMOVie NOTHING", "PlayMOVie TEXT", "PlayMOVie OTHER", "PlayMOVie CUT"}) {
        play.complaints.clear();
        Start(line);
        EXPECT_LT(PlayToTheEnd(), 0.7) << line;
        EXPECT_EQ(std::ranges::count(play.complaints, '\n'), 1) << play.complaints;
        EXPECT_EQ(gData.MovieMgr->GetLastError(), DiscOk);
    }
    gData.Cons->InterpCommandLine("DisableMOvie");
    EXPECT_FALSE(gData.MovieMgr->Play("TONES", 0));
    EXPECT_FALSE(gData.MovieMgr->IsPlaying());
}
