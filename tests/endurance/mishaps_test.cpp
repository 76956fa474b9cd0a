// Random play in each level, and trouble with the disc, the card, the controller and the reset button at random
// moments.
#include "ClassManager_Z.h"
#include "Endurance.h"
#include "MenuPlayer.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "console_os.h"
#include "disc.h"
#include "memory_card.h"
#include <epoxy/gl.h>

namespace {

// A single NaN or infinity in either position makes the sum not finite, so one check covers the
// hero and the camera.
void ExpectNumbers(const Hero& nib) {
    const Node_Z* camera = gData.MainRdr->GetViewport(0).GetCamera().Get();
    if (!nib.Exists() || !camera) return;
    ASSERT_TRUE(std::isfinite(nib.Position().GetNorm2() + camera->GetWorldTranslation().GetNorm2())) << nib;
}

struct RandomPlayer : testing::TestWithParam<std::string> {};

/// Each turn plays for a minute.
TEST_P(RandomPlayer, BreaksNothingAndCausesNoErrors) {
    TakeTurns(1, [&](Turn& turn) {
        LevelPlay play(GetParam(), "CheckUnlock");
        Hero nib(play);
        // ASSERT_TRUE in ExpectNumbers leaves only that function, so the loop has to ask for the
        // failure itself. Ten visits of six seconds make the minute.
        for (s32 visit = 0; visit < 10 && !HasFatalFailure(); ++visit) {
            turn.DropHimSomewhere(nib);
            if (!turn.Mash(play, Play::FramesIn(6), [&] { ExpectNumbers(nib); })) break; // the program has ended
        }
    });
}

// The name of the level becomes part of the test's name, so it must be unique and have only
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(In, RandomPlayer, testing::ValuesIn(PlayedLevels()),
                         [](const auto& row) { return row.param; });

// One kind of trouble: happens starts it and isOver ends it. Both are plain function pointers, so
// their lambdas can't capture anything, and the folder of the card has to come as an argument.
struct Mishap {
    const char* name;
    void (*happens)();
    void (*isOver)(const std::filesystem::path& card);
};

const Mishap Mishaps[] = {
    {"the cover opens", [] { setDriveFault(DriveStatus::CoverOpen); },
     [](const auto&) { setDriveFault(DriveStatus::Ready); }},
    {"the disc is changed", [] { setDriveFault(DriveStatus::WrongDisc); },
     [](const auto&) { setDriveFault(DriveStatus::Ready); }},
    {"the disc is dirty", [] { failNextReads(3); }, [](const auto&) {}},
    {"the controller is pulled", [] { plugPad(0, SINone); }, [](const auto&) { plugPad(0, SIStandard); }},
    {"the card is pulled", [] { pullCard(0); }, [](const auto& card) { insertCard(0, card); }},
    {"reset is pressed", pressResetButton, [](const auto&) { releaseResetButton(); }},
};

// Console lines, one of which is under way when the mishap strikes.
constexpr const char* Doings[] = {"PlayLevel SHED", "Save", "AskMenuSave 0 MENU_SAVE", "DPlayRtc INTRO",
                                  "PlayMOVie VIDEOS\\PAL\\HELLO"};

/// Answers all menus and skips all cutscenes, until Nib obeys the controller.
bool GetsBackToThePlay(LevelPlay& play, Hero& nib) {
    for (s32 tries = 0; tries < 60; ++tries) {
        // Standing isn't enough, because he may also stand while the game is paused. Even tries
        // press B and odd ones A, so that menus which need either button get it.
        if (!play.Until(nib.Stands(), Play::FramesIn(0.6f)) || ScriptMgr().IsPaused()) {
            nib.Press(tries % 2 ? Pad::A : Pad::B);
            continue;
        }
        // A jump within three frames proves that the controller reaches him. Otherwise the next
        // try begins.
        nib.Press(Pad::A);
        if (play.Until(nib.IsIn(State::JUMP), 3)) return true;
    }
    return false;
}

TEST(Mishaps, DuringLoadingSavingMoviesAndCutscenesLeaveTheGamePlayable) {
    TakeTurns(8, [](Turn& turn) {
        const TemporaryFolder card;
        LevelPlay play("ATTIC");
        Hero nib(play);
        insertCard(0, card.path);
        play.Frames(5);
        const char* doing = turn.OneOf(Doings);
        const Mishap& mishap = turn.OneOf(Mishaps);
        std::cout << doing << ": " << mishap.name << std::endl;
        setDriveDelay(turn.Below(20));

        PushLine("%s", doing);
        // Half of the turns strike within frames 0 to 9 and the others within 0 to 69, so the
        // first moments are hit more often.
        play.Frames(s32(turn.Below(turn.OneIn(2) ? 10 : 70)));
        mishap.happens();
        // The mishap lasts 1 to 40 frames, never 0.
        play.Frames(1 + s32(turn.Below(40)));
        mishap.isOver(card.path);
        // A reset ends the program, so there is nothing more to play.
        if (play.Frames(30)) {
            EXPECT_TRUE(GetsBackToThePlay(play, nib)) << nib << MenuPlayer::Text();
        }
        play.TakeComplaints();
        // The delay belongs to the drive and not to this play, so it would carry over into
        // whatever runs next.
        setDriveDelay(0);
    });
}

// What the program holds at one moment. Textures and buffers start at 0 because CountHoldings adds
// them up one by one.
struct Holdings {
    s32 blocks, handles, textures = 0, buffers = 0;
    bool operator==(const Holdings&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Holdings& h) {
        return out << h.blocks << " blocks, " << h.handles << " handles, " << h.textures << " textures, " << h.buffers
                   << " buffers";
    }
};

// OpenGL has no call that lists its objects, so this asks about each name from 1 to 262143. The
// answers are 0 or 1 and can simply be added. Objects with higher names wouldn't be counted.
Holdings CountHoldings() {
    constexpr GLuint HighestName = 1 << 18;
    Holdings holdings = {MemManager.GetNbAlloc(), gData.ClassMgr->GetNbLive()};
    for (GLuint name = 1; name < HighestName; ++name)
        holdings.textures += glIsTexture(name), holdings.buffers += glIsBuffer(name);
    return holdings;
}

TEST(Levels, LeaveNothingBehind) {
    LevelPlay play("MENU02");
    // One round visits each level and ends in MENU02, so that both counts are taken in the same
    // place.
    const auto goRound = [&] {
        for (const std::string& level : PlayedLevels()) {
            EXPECT_TRUE(play.GoTo(level) && play.Frames(5)) << level;
            play.Look(); // loads the textures that are in view
        }
        EXPECT_TRUE(play.GoTo("MENU02") && play.Seconds(1));
        return CountHoldings();
    };
    // The first round is the measure for the others. Things that are loaded once and then kept are
    // already in it, so only what grows from round to round fails the test.
    const Holdings before = goRound();
    TakeTurns(1, [&](Turn&) { EXPECT_EQ(goRound(), before); });
    std::cout << before << std::endl;
}

} // namespace
