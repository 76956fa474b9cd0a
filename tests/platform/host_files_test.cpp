#include "TemporaryFolder.h"
#include "host_files.h"
#include "host_settings.h"
#include <gtest/gtest.h>

namespace {

class HostFiles : public testing::Test {
protected:
    HostFiles() { hostSettings().userFolder = folder.path / "user"; }
    TemporaryFolder folder;
};

TEST_F(HostFiles, NoNameLeadsOutOfTheUserFolder) {
    for (const char* name :
         {"/etc/passwd", "C:\\SAVE.TXT", "..\\SAVE.TXT", "SHOTS/../../SAVE.TXT", "\\SAVE.TXT", "", "."}) {
        HostFile file;
        EXPECT_FALSE(file.openToWrite(name)) << name;
    }
    EXPECT_EQ(hostPath(".\\SHOTS\\ONE.TGA"), folder.path / "user/SHOTS/ONE.TGA");
}

TEST_F(HostFiles, AWrittenFileTakesItsPlaceWhenItIsClosed) {
    folder.Write("user/save.txt", "old");
    HostFile file;
    ASSERT_TRUE(file.openToWrite("SAVE.TXT"));
    EXPECT_EQ(file.write("new!", 4), 4u);
    EXPECT_EQ(folder.Read("user/save.txt"), "old");
    EXPECT_TRUE(file.close());
    EXPECT_EQ(folder.Read("user/save.txt"), "new!");
    EXPECT_FALSE(std::filesystem::exists(folder.path / "user/save.txt.new"));

    ASSERT_TRUE(file.openToRead("Save.txt"));
    EXPECT_EQ(file.size(), 4);
    char bytes[32];
    EXPECT_EQ(file.seek(1, SEEK_SET), 1);
    EXPECT_EQ(file.read(bytes, 32), 3u) << "a short read says so";
}

TEST_F(HostFiles, AFullDiskLeavesTheOldFile) {
    folder.Write("user/save.txt", "old");
    std::filesystem::create_symlink("/dev/full", folder.path / "user/save.txt.new");
    HostFile file;
    ASSERT_TRUE(file.openToWrite("save.txt"));
    file.write("new!", 4);
    EXPECT_FALSE(file.close());
    EXPECT_EQ(folder.Read("user/save.txt"), "old");
}

} // namespace
