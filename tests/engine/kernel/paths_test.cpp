/*
 * These tests convert paths between the data base form, which starts with DB: and separates
 * folders by '>', and the form of the system, and they resolve and split system paths. The fixture
 * fixes the data folder, so the expected results can be written out. Unusual paths are still
 * converted but leave a message in the console's buffer.
 */
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Paths_Z.h"
#include "World.h"
#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

class Paths : public testing::Test {
protected:
    Paths() {
        CopyText(gData.DataBasePath, "D:\\DATA");
        // The tests read the messages back from the console's buffer afterwards.
        gData.ProgramFlags |= ProgramFlag::KeepMessages;
    }
    std::string ToSystem(const char* path) {
        PathKDBToSys(path, out, sizeof out);
        return out;
    }
    std::string ToDataBase(const char* path) {
        PathSysToDB(path, out, sizeof out);
        return out;
    }
    std::string Absolute(const char* path, const char* base) {
        GetAbsoluteFromPath(path, out, sizeof out, base);
        return out;
    }

    World world;
    char out[256];
};

TEST_F(Paths, ADataBasePathLeadsIntoTheDataFolderAndBack) {
    EXPECT_EQ(ToSystem("DB:>WORLD>ATTIC.DGC"), "D:\\DATA\\WORLD\\ATTIC.DGC");
    // Without the DB: prefix only the separators change, and the path stays relative.
    EXPECT_EQ(ToSystem("WORLD>ATTIC.DGC"), "WORLD\\ATTIC.DGC");
    EXPECT_EQ(ToDataBase("D:\\DATA\\WORLD\\ATTIC.DGC"), "DB:>WORLD>ATTIC.DGC");
    EXPECT_EQ(ToDataBase(""), "");
    EXPECT_STREQ(gData.Cons->GetMessageBuffer(), "");

    // DATA2 begins with the same letters as the data folder but is a different one, so the
    // comparison must not stop at the common prefix.
    EXPECT_EQ(ToDataBase("D:\\DATA2\\SHED.DGC"), "D:>DATA2>SHED.DGC");
    EXPECT_THAT(gData.Cons->GetMessageBuffer(), HasSubstr(">? File Access Outside DB Path D:\\DATA2\\SHED.DGC"));
}

TEST_F(Paths, ANameThatSomeSystemsCantHoldIsReportedAndUsed) {
    EXPECT_EQ(ToSystem("DB:>CAF\xE9.TSC"), "D:\\DATA\\CAF\xE9.TSC");
    EXPECT_THAT(gData.Cons->GetMessageBuffer(), HasSubstr("Macintosh non supported file name : DB:\\CAF\xE9.TSC"));
}

TEST_F(Paths, ACopyInTheApplicationFolderHasItsFoldersInItsName) {
    String_Z<256> copy;
    // The drive is dropped and each backslash becomes '#', which makes one file name of the whole
    // path. When the call returns false, the result holds the path in the data folder.
    EXPECT_TRUE(PathKDBToApp("DB:>BIK>INTRO.BIK", copy, false));
    EXPECT_STREQ(copy, ".\\#DATA#BIK#INTRO.BIK");
    EXPECT_FALSE(PathKDBToApp("DB:>BIK>INTRO.BIK", copy, true));
    EXPECT_STREQ(copy, "D:\\DATA\\BIK\\INTRO.BIK");
}

TEST_F(Paths, RelativeFoldersAreResolvedAgainstABase) {
    // What follows the last backslash of the base is taken off first, then each leading ".."
    // removes one more folder. From "C:\A\B\", two of them lead to "C:\". With a third there is
    // nothing left to remove, and the path comes back as it was.
    const struct {
        const char *path, *base, *absolute;
    } cases[] = {
        {"..\\X", "C:\\A\\B\\", "C:\\A\\X"},
        {"..\\X", "C:\\A\\B", "C:\\X"}, // B is taken for a file
        {"..\\..\\X", "C:\\A\\B\\", "C:\\X"},
        {"..\\..\\..\\X", "C:\\A\\B\\", "..\\..\\..\\X"}, // no folder is left
        {".\\X", ".\\", ".\\X"},
        {"X\\.\\Y", ".\\", ".\\.\\Y"},
        {"DATA", "C:\\A\\", "C:\\A\\DATA"},
        {"D:\\DATA", "C:\\A\\", "D:\\DATA"},
        {"\\\\HOST\\DATA", "C:\\A\\", "\\\\HOST\\DATA"},
        {"..", "C:\\A\\", ".."},
    };
    for (const auto& c : cases) EXPECT_EQ(Absolute(c.path, c.base), c.absolute) << c.path << " from " << c.base;
}

TEST_F(Paths, APathIsSplitIntoDriveFolderNameAndExtension) {
    // Each part keeps its punctuation, so the four joined together give the path again. Only the
    // last dot of the file name starts the extension; a dot in a folder name, as in V1.2, does not
    // count.
    const struct {
        const char *path, *drive, *dir, *name, *ext;
    } cases[] = {
        {"D:\\DATA\\V1.2\\ATTIC.OLD.DGC", "D:", "\\DATA\\V1.2\\", "ATTIC.OLD", ".DGC"},
        {"DATA\\V1.2\\README", "", "DATA\\V1.2\\", "README", ""},
        {"USER.TSC", "", "", "USER", ".TSC"},
    };
    for (const auto& c : cases) {
        const SplitPath_Z parts(c.path);
        EXPECT_STREQ(parts.drive, c.drive) << c.path;
        EXPECT_STREQ(parts.dir, c.dir) << c.path;
        EXPECT_STREQ(parts.name, c.name) << c.path;
        EXPECT_STREQ(parts.ext, c.ext) << c.path;
    }
}

} // namespace
