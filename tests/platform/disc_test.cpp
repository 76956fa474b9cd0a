/*
 * A temporary folder plays the disc, and the tests look up, open and read its files through the
 * DVD calls. The fixture writes the files, points the settings at the folder and then calls
 * DVDInit, so tests that build another folder must call DVDInit again. A lookup gives an entry
 * number, opening turns it into a DVDFileInfo, and a read is started on that and followed with
 * DVDGetCommandStatus. Drive faults, delays and refused reads are set from outside to play a
 * failing drive.
 */
#include "TemporaryFolder.h"
#include "clock.h"
#include "console_os.h"
#include "disc.h"
#include "event_log.h"
#include "host_settings.h"
#include "worker_threads.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;

/// A disc with a start-up script of 10 bytes and a level of 2.5 MB, in a drive with a virtual clock.
class Disc : public testing::Test {
protected:
    Disc() {
        startClock(ClockMode::Virtual, 50);
        folder.Write("game/User.tsc", "0123456789");
        folder.Write("game/World/Attic.dgc", std::string(2'500'000, 'r'));
        folder.Write("secret.txt", "not on the disc");
        hostSettings().disc = folder.path / "game";
        DVDInit();
    }
    // The fault belongs to the drive and not to the fixture, so it would meet the next test if it
    // stayed set.
    ~Disc() override { setDriveFault(DriveStatus::Ready); }

    DVDFileInfo open(const char* name) {
        DVDFileInfo file;
        EXPECT_TRUE(DVDFastOpen(DVDConvertPathToEntrynum(name), &file)) << name;
        return file;
    }

    TemporaryFolder folder;
    char buffer[64] = {};
};

TEST_F(Disc, NamesAreFoundInAnyLetterCaseAndNeverOutsideTheDisc) {
    const s32 room = DVDConvertPathToEntrynum("WORLD/ATTIC.DGC");
    ASSERT_GE(room, 0);
    // Doubled slashes, backslashes and dots lead to the same entry. A ".." at the root stays at
    // the root, so the last name finds the level too.
    for (const char* name : {"./world/attic.dgc", "/WORLD//ATTIC.DGC", "World\\Attic.dgc", "World/../WORLD/attic.dgc",
                             "../../world/attic.dgc"})
        EXPECT_EQ(DVDConvertPathToEntrynum(name), room) << name;
    for (const char* name : {"../secret.txt", "WORLD", "SHED.DGC", ""})
        EXPECT_EQ(DVDConvertPathToEntrynum(name), -1) << name;

    DVDFileInfo file;
    // A failed lookup gives -1, so opening must turn that number down.
    EXPECT_FALSE(DVDFastOpen(-1, &file));
}

TEST_F(Disc, FoldersMayBeLinksAndCirclesOfLinksEnd) {
    namespace fs = std::filesystem;
    const fs::path disc = folder.path / "variant";
    fs::create_directories(disc / "own");
    fs::create_directory_symlink(folder.path / "game/World", disc / "world");
    // This link leads out to the folder that holds the disc itself. Following it would make
    // secret.txt part of the disc.
    fs::create_directory_symlink(folder.path, disc / "own/back");
    // World now leads back to the disc, which leads to World again. Following this without a check
    // would give paths without end.
    fs::create_directory_symlink(disc, folder.path / "game/World/round");
    fs::create_symlink("nowhere", disc / "dangling");
    folder.Write("variant/z.txt", "the last");
    folder.Write("variant/.git/index", "no part of it");
    hostSettings().disc = disc;
    DVDInit();
    EXPECT_GE(DVDConvertPathToEntrynum("WORLD/ATTIC.DGC"), 0);
    EXPECT_GE(DVDConvertPathToEntrynum("Z.TXT"), 0);
    for (const char* name : {"OWN/BACK/SECRET.TXT", ".GIT/INDEX"})
        EXPECT_EQ(DVDConvertPathToEntrynum(name), -1) << name;
}

TEST_F(Disc, AMazeOfLinkedFoldersIsReadOnlyInPart) {
    namespace fs = std::filesystem;
    // Each of the twelve folders links to all twelve, itself included. That makes 12 files reached
    // directly, 144 through one link and 1,728 through two, so the search has to stop somewhere.
    constexpr const char* Names[] = {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j", "k", "l"};
    for (const char* from : Names) {
        folder.Write("maze/" + std::string(from) + "/file", "there");
        // The link's target is relative to the folder that holds it: "../b" inside maze/a means
        // maze/b.
        for (const char* to : Names)
            fs::create_symlink(fs::path("..") / to, folder.path / "maze" / from / ("to-" + std::string(to)));
    }
    hostSettings().disc = folder.path / "maze";
    std::string problems;
    captureReports(nullptr, &problems);
    DVDInit();
    captureReports(nullptr);
    EXPECT_THAT(problems, HasSubstr("only the nearest"));
    EXPECT_GE(DVDConvertPathToEntrynum("L/TO-A/FILE"), 0);
}

TEST_F(Disc, AReadPastTheEndIsFilledWithZeros) {
    DVDFileInfo script = open("USER.TSC");
    EXPECT_EQ(script.length, 10u);
    std::fill(std::begin(buffer), std::end(buffer), '?');
    // From offset 3 the file has 7 bytes left, so 25 of the 32 are zeros. The 33rd byte must keep
    // its question mark.
    ASSERT_TRUE(DVDReadAsyncPrio(&script, buffer, 32, 3, 2));
    EXPECT_EQ(DVDGetCommandStatus(&script), DriveStatus::Ready);
    EXPECT_EQ(std::string(buffer, 33), "3456789" + std::string(25, '\0') + "?");
    EXPECT_FALSE(DVDReadAsyncPrio(&script, buffer, 32, 32, 2)) << "nothing there at all";
}

TEST_F(Disc, AReadUnderAnOpenCoverEndsWhenItsOwnerAsksAgain) {
    DVDFileInfo script = open("USER.TSC");
    setDriveFault(DriveStatus::CoverOpen);
    ASSERT_TRUE(DVDReadAsyncPrio(&script, buffer, 10, 0, 2));
    EXPECT_EQ(DVDGetCommandStatus(&script), DriveStatus::CoverOpen);

    // The read was accepted under the open cover. Its bytes arrive during the next
    // DVDGetCommandStatus, not when the fault ends.
    setDriveFault(DriveStatus::Ready);
    EXPECT_EQ(buffer[0], '\0') << "the bytes are not there yet";
    EXPECT_EQ(DVDGetCommandStatus(&script), DriveStatus::Ready);
    EXPECT_STREQ(buffer, "0123456789");
}

TEST_F(Disc, IsMissingWhileItsFolderIsAwayButNotForOneMissingFile) {
    namespace fs = std::filesystem;
    const fs::path game = folder.path / "game", away = folder.path / "away";
    // Asks for the status after a failed opening. That is how a game tells a lost disc (NoDisc)
    // from a single missing file (Ready).
    const auto statusWithoutLevel = [] {
        DVDFileInfo level;
        EXPECT_FALSE(DVDFastOpen(DVDConvertPathToEntrynum("WORLD/ATTIC.DGC"), &level));
        return DVDGetCommandStatus(&level);
    };
    DVDFileInfo music = open("USER.TSC");
    fs::rename(game, away);
    EXPECT_EQ(DVDGetCommandStatus(&music), DriveStatus::Ready) << "what is open doesn't stop the game";
    EXPECT_EQ(statusWithoutLevel(), DriveStatus::NoDisc);
    fs::create_directory(game); // a drive is mounted here, usually
    EXPECT_EQ(statusWithoutLevel(), DriveStatus::NoDisc);
    fs::remove(game);
    fs::rename(away, game);
    open("WORLD/ATTIC.DGC");
    fs::remove(game / "World/Attic.dgc");
    EXPECT_EQ(statusWithoutLevel(), DriveStatus::Ready);
}

TEST_F(Disc, AClosedFilesReadWritesNothingAnyMore) {
    DVDFileInfo script = open("USER.TSC");
    setDriveFault(DriveStatus::NoDisc);
    ASSERT_TRUE(DVDReadAsyncPrio(&script, buffer, 10, 0, 2));
    // The owner may reuse its buffer once the file is closed, so closing has to drop the waiting
    // read.
    DVDClose(&script);
    setDriveFault(DriveStatus::Ready);
    EXPECT_EQ(DVDGetCommandStatus(&script), DriveStatus::Ready);
    EXPECT_EQ(buffer[0], '\0');
}

TEST_F(Disc, AScratchFailsAGivenNumberOfReads) {
    DVDFileInfo script = open("USER.TSC");
    // A scratched read is accepted and fails in its status. A refused one, further below, already
    // fails in the call.
    failNextReads(2);
    for (const DriveStatus wanted : {DriveStatus::Retry, DriveStatus::Retry, DriveStatus::Ready}) {
        ASSERT_TRUE(DVDReadAsyncPrio(&script, buffer, 10, 0, 2));
        EXPECT_EQ(DVDGetCommandStatus(&script), wanted);
    }
    refuseNextReads(1);
    EXPECT_FALSE(DVDReadAsyncPrio(&script, buffer, 10, 0, 2));
    EXPECT_TRUE(DVDReadAsyncPrio(&script, buffer, 10, 0, 2));
}

TEST_F(Disc, ASlowDriveIsBusyForAsLongAsItsMegabytesTake) {
    DVDFileInfo room = open("WORLD/ATTIC.DGC");
    std::vector<char> bytes(room.length);
    // The delay counts per megabyte of 1,048,576 bytes: 2,500,000 bytes are 2.38 MB, or 23.8
    // retraces, which end at the 24th. Yielding in the loop lets the virtual clock go on.
    setDriveDelay(10);
    ASSERT_TRUE(DVDReadAsyncPrio(&room, bytes.data(), room.length, 0, 2));
    while (DVDGetCommandStatus(&room) == DriveStatus::Busy) OSYieldThread();
    EXPECT_EQ(retraceCount(), 24u) << "2.38 MB at 10 retraces each";
    EXPECT_EQ(bytes.back(), 'r');
}

TEST_F(Disc, TheLogListsOpenedAndMissingFiles) {
    switchLog(LogKind::Files, true);
    open("USER.TSC");
    DVDConvertPathToEntrynum("ICON.TPL");
    switchLog(LogKind::Files, false);
    open("USER.TSC");
    const auto events = takeLoggedEvents();
    ASSERT_EQ(events.size(), 2u);
    // An opened file is logged under its name in the host's folder, a missing one as it was asked
    // for.
    EXPECT_EQ(events[0].text, "open User.tsc");
    EXPECT_EQ(events[1].text, "missing ICON.TPL");
}

} // namespace
