/*
 * Checks on a real file system that HostFile and hostPath keep names inside the user folder and
 * that a save replaces its target only when close() succeeds. The fixture points the shared host
 * settings at a user folder inside its own temporary folder; the tests plant files there, act
 * through HostFile and read the outcome back from disk.
 */
#include "FullDisk.h"
#include "TemporaryFolder.h"
#include "host_files.h"
#include "host_settings.h"
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace {

namespace fs = std::filesystem;

class HostFiles : public testing::Test {
protected:
    // This body runs after folder is constructed, although the member is declared below, so its
    // path is ready here.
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

TEST_F(HostFiles, AWrittenFileReplacesTheOldOneWhenItIsClosed) {
    folder.Write("user/save.txt", "old");
    HostFile file;
    // The upper-case name has to land in the existing save.txt, since the checks below read that
    // spelling.
    ASSERT_TRUE(file.openToWrite("SAVE.TXT"));
    EXPECT_EQ(file.write("new!", 4), 4u);
    EXPECT_EQ(folder.Read("user/save.txt"), "old");
    EXPECT_TRUE(file.close());
    EXPECT_EQ(folder.Read("user/save.txt"), "new!");
    EXPECT_FALSE(fs::exists(folder.path / "user/save.txt.new"));

    ASSERT_TRUE(file.openToRead("Save.txt"));
    EXPECT_EQ(file.size(), 4);
    char bytes[32];
    // Starting at offset 1 of 4 bytes leaves 3, so asking for 32 gives 3.
    EXPECT_EQ(file.seek(1, SEEK_SET), 1);
    EXPECT_EQ(file.read(bytes, 32), 3u) << "a short read answers how much there was";
}

TEST_F(HostFiles, AFullDiskLeavesTheOldFile) {
    folder.Write("user/save.txt", "old");
    HostFile file;
    ASSERT_TRUE(file.openToWrite("save.txt"));
    file.write("new!", 4);
    {
        // The inner scope limits the full disk to close() and ends it before the folder is
        // checked.
        const FullDisk full(3);
        EXPECT_FALSE(file.close());
    }
    EXPECT_EQ(folder.Read("user/save.txt"), "old");
    EXPECT_FALSE(fs::exists(folder.path / "user/save.txt.new"));
}

TEST_F(HostFiles, NothingIsWrittenThroughPlantedLinksAndPipes) {
    const fs::path letter = folder.path / "letter", planted = folder.path / "home/save.txt.new";
    folder.Write("letter", "Dear Nib");
    folder.Write("home/save.txt", "old");
    fs::create_directory_symlink("home", folder.path / "user"); // the user folder itself may be a link
    const auto save = [](const char* name) {
        HostFile file;
        return file.openToWrite(name) && file.write("new!", 4) == 4 && file.close();
    };
    void (*const plants[])(const fs::path& at, const fs::path& letter) = {
        [](const fs::path& at, const fs::path& to) { fs::create_symlink(to, at); },
        [](const fs::path& at, const fs::path& to) { fs::create_hard_link(to, at); },
        [](const fs::path& at, const fs::path&) { mkfifo(at.c_str(), 0600); },
        [](const fs::path& at, const fs::path&) { fs::create_directory(at); },
    };
    for (const auto plant : plants) {
        folder.Write("home/save.txt", "old");
        // Each save must free this name again: create_hard_link, for one, throws if the previous
        // plant is still there.
        plant(planted, letter);
        EXPECT_TRUE(save("save.txt"));
        EXPECT_EQ(folder.Read("home/save.txt"), "new!");
        EXPECT_EQ(folder.Read("letter"), "Dear Nib");
    }

    // Through this link, out/letter would be the letter beside home, outside the user folder.
    fs::create_directory_symlink("..", folder.path / "home/out");
    EXPECT_FALSE(save("out/letter"));
    // Unlike the empty folder planted above, this one holds a file, so the save has to fail and
    // leave the last round's text.
    folder.Write("home/save.txt.new/theirs", "");
    EXPECT_FALSE(save("save.txt"));
    EXPECT_EQ(folder.Read("letter"), "Dear Nib");
    EXPECT_EQ(folder.Read("home/save.txt"), "new!");
}

} // namespace
