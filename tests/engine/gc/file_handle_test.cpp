/*
 * Checks how FileHdl_Z opens, reads, seeks and writes files, and how it reports trouble with the
 * disc. The fixture supplies a disc with a start-up script and one data file, and gData.GameFlags
 * decides whether names are looked up there or in the write folder first. Faults set on the drive
 * affect the calls that follow, so their order within a test matters.
 */
#include "FileHdl_Z.h"
#include "Globals_Z.h"
#include "TestDisc.h"
#include <gtest/gtest.h>

namespace {

class FileHandle : public testing::Test {
protected:
    FileHandle() { gData.GameFlags = GameFlag::FilesFromDisc; }
    // The flags are global and would otherwise carry over into later tests.
    ~FileHandle() override { gData.GameFlags = 0; }

    TestDisc disc{{{"User.tsc", "SetDBPath DATA"}, {"Data/Cellar.dgc", "0123456789abcdef"}}};
};

TEST_F(FileHandle, AnyPartOfAFileCanBeReadAndNothingAroundIt) {
    FileHdl_Z file;
    ASSERT_TRUE(file.Open("Data\\Cellar.dgc", FileMode::Read));
    EXPECT_EQ(file.GetSize(), 16);

    // The dashes show which bytes a read has touched, and the ninth byte keeps the text
    // terminated.
    char bytes[9] = "--------";
    EXPECT_EQ(file.Seek(5, SeekFrom::Start), 5);
    EXPECT_EQ(file.Read(bytes, 3), 3);
    EXPECT_STREQ(bytes, "567-----");
    // Two bytes before the end of 16 is 14. A read of 8 from there gets just "ef", and the 7 of
    // the earlier read stays in the third place. At the end, a read answers 0 and not -1.
    EXPECT_EQ(file.Seek(-2, SeekFrom::End), 14);
    EXPECT_EQ(file.Read(bytes, 8), 2);
    EXPECT_STREQ(bytes, "ef7-----");
    EXPECT_EQ(file.Read(bytes, 8), 0);
}

TEST_F(FileHandle, AMissingFileAndAnUnreadableDiscAreToldApart) {
    FileHdl_Z file;
    EXPECT_FALSE(file.Open("SHED.DGC", FileMode::Read));
    EXPECT_EQ(file.GetError(), FileFailed);

    ASSERT_TRUE(file.Open("USER.TSC", FileMode::Read));
    setDriveFault(DriveStatus::WrongDisc);
    char byte;
    EXPECT_EQ(file.Read(&byte, 1), -1);
    EXPECT_EQ(file.GetError(), DiscWrong);
    EXPECT_FALSE(file.Open("SHED.DGC", FileMode::Read));
    EXPECT_EQ(file.GetError(), DiscWrong) << "the right disc may hold it";
}

TEST_F(FileHandle, FilesAreWrittenToTheWriteFolderAndScriptsMayComeFromThere) {
    FileHdl_Z file;
    ASSERT_TRUE(file.Open("USER.TSC", FileMode::Write));
    EXPECT_EQ(file.Write("Pause", 5), 5);
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(disc.ReadWritten("USER.TSC"), "Pause");
    EXPECT_FALSE(file.Open("..\\USER.TSC", FileMode::Write));

    // The size tells which copy was opened: 14 is the script on the disc, 5 the "Pause" written
    // above. The last case shows that a file missing from the write folder is still found on the
    // disc.
    const struct {
        u32 flags;
        const char* name;
        s32 size;
    } cases[] = {
        {GameFlag::FilesFromDisc, "User.tsc", 14},
        {GameFlag::FilesFromDisc | GameFlag::ScriptsFromHost, "User.tsc", 5},
        {0, "User.tsc", 5},
        {0, "Data\\Cellar.dgc", 16},
    };
    for (const auto& c : cases) {
        gData.GameFlags = c.flags;
        ASSERT_TRUE(file.Open(c.name, FileMode::Read)) << c.name << " with " << c.flags;
        EXPECT_EQ(file.GetSize(), c.size) << c.name << " with " << c.flags;
    }
}

TEST_F(FileHandle, CheckDiskSaysWhenTheDiscIsBack) {
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscOk);
    setDriveFault(DriveStatus::CoverOpen);
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscCoverOpen);
    // Asking a second time gives the same answer, so the check itself doesn't clear the fault.
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscCoverOpen);
    setDriveFault(DriveStatus::Ready);
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscOk);

    failNextReads(4);
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscOk) << "the fifth attempt works";
    // Five failures use up the five attempts of one call. None are left for the next call, which
    // succeeds.
    failNextReads(5);
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscRetry);
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscOk);
}

TEST(CheckDisk, ADiscWithoutTheStartUpScriptIsTheWrongOne) {
    // Made without the fixture, whose disc does hold the script.
    TestDisc disc({{"HOLIDAY.JPG", "..."}});
    EXPECT_EQ(FileHdl_Z::CheckDisk(), DiscWrong);
}

} // namespace
